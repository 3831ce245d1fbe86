/*
 * Chooses the animation clip for a character's weapon, state and action, and falls back step by
 * step when a file is absent. States such as idling and running go through ResolveWeaponStateClip,
 * which asks the animator's own record, then a cache shared by all animators, and lastly
 * FindWeaponStateClip. Rolls, reloads, weapon changes and the lobby have resolvers of their own,
 * which pick by words in the weapon set's name. Everything loads through the animation library,
 * whose version number tells when remembered choices are out of date.
 */
#include "content/archive_store.h"
#include "content/catalogs/weapon_classes.h"
#include "content/data_manager.h"
#include "content/occupation.h"
#include "models/animation/name_rules.h"
#include "models/animation/resolved_clips.h"
#include "models/animation/skeleton_animator.h"

#include <fmt/format.h>

#include <algorithm>

/// Which clip plays for a state of a weapon: the set's own, then the family's, then that of "smg_01", so that
/// a weapon without clips still moves.
namespace lumivex {

namespace {

constexpr std::string_view kBaseSet = "smg_01";
// The states PrewarmWeaponAnimSet loads ahead for a weapon set and its family, so that their first
// use needn't wait for a file.
constexpr const char* kCorePrewarmClips[] = {
    "stdidle",        "stdrunforward",  "stdrunforwardright", "stdrunright",       "stdrunbackright",
    "stdrunback",     "stdrunbackleft", "stdrunleft",         "stdrunforwardleft", "stdjumpup",
    "stdjumpdown",    "stdshoot",       "stdshoot1",          "stdreload",         "stdchange",
    "stdrollforward", "stdrollback",    "stdrollleft",        "stdrollright",
};

/// The straight run that is substituted for a diagonal one; empty for any other state.
std::string_view StraightRun(std::string_view name) {
    // Pure sideways runs count as forward ones: "stdrunleft" gives "stdrunforward", while
    // "stdrunbackleft" gives "stdrunback".
    if (name == "stdrunforwardleft" || name == "stdrunforwardright" || name == "stdrunleft" ||
        name == "stdrunright")
        return "stdrunforward";
    if (name == "stdrunbackleft" || name == "stdrunbackright") return "stdrunback";
    return {};
}

} // namespace

// An occupation set on the character wins; otherwise it is guessed from words in the weapon set's
// name. "sniper_01" gives Assassin, and "smg_01", which matches none of the words, gives Guardian.
Occupation PdeSkeletonAnimator::EffectiveOccupation() const {
    if (CharacterOccupation > Occupation::None) return CharacterOccupation;
    const std::string set = eng::lower(WeaponAnimSet);
    if (Has(set, "sprayer") || Has(set, "crossbow")) return Occupation::Chemist;
    if (Has(set, "machinegun") || Has(set, "rpg") || Has(set, "grenadelauncher") || Has(set, "shield"))
        return Occupation::Gunner;
    return Has(set, "sniper") || Has(set, "pistol") || Has(set, "knive") ? Occupation::Assassin
                                                                         : Occupation::Guardian;
}

// Decided by the weapon model and not by the animation set, and false for non-human skeletons.
// Callers ask this before the two tests below, so a weapon matching several counts as dual blades.
bool PdeSkeletonAnimator::IsDualBladeMeleeActive() const {
    if (Rig.IsNonHumanSkeleton) return false;
    constexpr std::string_view dual[] = {"knives_sh02", "knives_sh03", "knives_sh04", "knives_sh05",
                                         "knives_sh06"};
    return std::any_of(std::begin(dual), std::end(dual), [&](std::string_view name) {
        return eng::containsCaseless(_activeWeaponModelId, name);
    });
}

bool PdeSkeletonAnimator::IsLuoiHaiScytheActive() const {
    return !Rig.IsNonHumanSkeleton && (eng::containsCaseless(_activeWeaponModelId, "knives_47") ||
                                       eng::containsCaseless(_activeWeaponModelId, "luoihai"));
}

bool PdeSkeletonAnimator::IsMayCuaSawActive() const {
    // Either sign is enough: the exact set "knives_08", or a model whose id contains "saw".
    return !Rig.IsNonHumanSkeleton && (eng::equalCaseless(WeaponAnimSet, "knives_08") ||
                                       eng::containsCaseless(_activeWeaponModelId, "saw"));
}

// Returns what is known about the current weapon and rebuilds it when the set, model, occupation
// or content version has changed. Callers therefore go through here and don't read _facts
// directly.
PdeSkeletonAnimator::WeaponFacts& PdeSkeletonAnimator::Facts() {
    const int version = AnimationContentVersion();
    if (_facts.weaponAnimSet != WeaponAnimSet || _facts.modelId != _activeWeaponModelId ||
        _facts.occupation != CharacterOccupation || _facts.contentVersion != version) {
        // Replacing the whole record also empties the list of resolved states, which belonged to
        // the old weapon or content.
        _facts = {
            WeaponAnimSet, _activeWeaponModelId, CharacterOccupation, version, {}, false, false, {}, {}};
        _facts.held = {IsLeftHandPrimaryWeaponSet(WeaponAnimSet), IsTwoHandedForegripWeaponSet(WeaponAnimSet),
                       IsDualBladeMeleeActive()};
        _facts.swaysArms = !IsTwoHandedAnyWeaponSet(WeaponAnimSet);
        _facts.noFlourish = eng::equalCaseless(WeaponAnimSet, "smg_09");
    }
    return _facts;
}

// Builds the key for the cache shared between animators, for example
// "H|PC|occN|smg_01|STD|G|stdidle" with the occupation's number for N. Whatever
// FindWeaponStateClip depends on must be part of it, now the skeleton kind, the set and the state;
// otherwise one character would receive another's clip.
std::string PdeSkeletonAnimator::WeaponStateKey(std::string_view clipShortName) const {
    const char* melee = IsDualBladeMeleeActive()  ? "DUAL"
                        : IsLuoiHaiScytheActive() ? "LH"
                        : IsMayCuaSawActive()     ? "MC"
                                                  : "STD";
    const bool petal = !_activeWeaponModelId.empty() && IsMechanicalPetalGrenadeModel(_activeWeaponModelId);
    return fmt::format("{}|PC|occ{}|{}|{}|{}|{}", Rig.IsNonHumanSkeleton ? "NH" : "H",
                       NumberOf(EffectiveOccupation()), WeaponAnimSet, melee, petal ? "MP" : "G",
                       clipShortName);
}

// Looks in two caches before searching. A null result enters neither, so a state without a clip is
// searched again on the next call. The optional flag reports that a straight run stands in for a
// diagonal or sideways one.
ClipRecord PdeSkeletonAnimator::ResolveWeaponStateClip(std::string_view clipShortName,
                                                       bool* usedFallbackForward) {
    WeaponFacts& facts = Facts();
    // A linear search by the short name, which saves building the key string for states this
    // animator has already used.
    const auto known =
        std::find_if(facts.states.begin(), facts.states.end(),
                     [&](const WeaponFacts::State& state) { return state.name == clipShortName; });
    if (known != facts.states.end()) {
        if (usedFallbackForward) *usedFallbackForward = known->usedFallbackForward;
        return known->clip;
    }

    // Static, so animators with the same key share one search.
    static ResolvedClips states;
    auto& cache = states.Current();
    const std::string key = WeaponStateKey(clipShortName);
    ClipRecord clip;
    bool straight = false;
    if (const ClipRecord* resolved = cache.find(key)) {
        clip = *resolved;
        const std::string_view run = StraightRun(clipShortName);
        // The shared cache holds just the clip, so the flag is recovered from its file name:
        // "stdrunleft" answered by a path ending in "/stdrunforward.anim.cache" means a straight
        // run was substituted.
        straight = !run.empty() && eng::endsWithCaseless(clip->Name, fmt::format("/{}.anim.cache", run));
    } else {
        clip = FindWeaponStateClip(clipShortName, straight);
        if (clip) cache.set(key, clip);
    }
    if (clip) facts.states.push_back({std::string(clipShortName), clip, straight});
    if (usedFallbackForward) *usedFallbackForward = straight;
    return clip;
}

// Searches from the closest match to the most general. The flag is written only where a straight
// run is tried, so the caller must set it to false beforehand.
ClipRecord PdeSkeletonAnimator::FindWeaponStateClip(std::string_view name, bool& usedFallbackForward) const {
    const std::string& set = WeaponAnimSet;
    const std::string_view family = ResolveWeaponFamily8WayFallback(set);
    const auto load = [](std::string_view from, std::string_view clip) {
        return LoadOrGetClip(WeaponClipPath(from, clip));
    };
    const auto loadFamily = [&](std::string_view clip) {
        // A set that is its own family is skipped, as the same file has just been tried.
        return family != set ? load(family, clip) : nullptr;
    };

    ClipRecord clip = load(set, name);
    // Directional runs try the family and the base set early: the right direction from another
    // weapon is preferred to the wrong direction from this one.
    if (!clip && name.starts_with("stdrun")) {
        clip = loadFamily(name);
        if (!clip && family != kBaseSet) clip = load(kBaseSet, name);
    }
    // From here on, related states of the weapon's own set stand in: a numbered shot, the plain
    // idle, the upward jump and the straight run.
    if (!clip && name == "stdshoot") clip = load(set, "stdshoot1");
    if (!clip && name == "stdweaponidle") clip = load(set, "stdidle");
    if (!clip && (name == "stdjumpdown" || name == "stdjump")) clip = load(set, "stdjumpup");
    if (!clip && !StraightRun(name).empty()) {
        clip = load(set, StraightRun(name));
        usedFallbackForward = clip != nullptr;
    }
    if (clip) return clip;
    // The remaining steps use human clips, so a non-human skeleton stops at an idle: its own, or
    // that of "boss_01_01".
    if (Rig.IsNonHumanSkeleton)
        return LoadFirstClip({WeaponClipPath(set, "stdidle"), WeaponClipPath("boss_01_01", "stdidle")});
    const std::string_view wanted = name == "stdweaponidle" ? "stdidle" : name;
    clip = loadFamily(wanted);
    // The family's idle comes before the base set's clip for the wanted state. If a set and its
    // family both lack "stdreload", the family's "stdidle" plays, and the reload of "smg_01" is
    // reached only without that idle.
    if (!clip) clip = loadFamily("stdidle");
    if (clip) return clip;
    return LoadFirstClip({WeaponClipPath(kBaseSet, wanted), WeaponClipPath(set, "stdidle"),
                          WeaponClipPath(kBaseSet, "stdidle"), AvatarClipPath("idlea")});
}

// Tries the set's idle, the family's, the set's menu idle, the base set's and finally an avatar
// clip that needs no weapon.
ClipRecord PdeSkeletonAnimator::ResolvePreferredBaseIdleClip() const {
    return LoadFirstClip({WeaponClipPath(WeaponAnimSet, "stdidle"),
                          WeaponClipPath(ResolveWeaponFamily8WayFallback(WeaponAnimSet), "stdidle"),
                          WeaponClipPath(WeaponAnimSet, "stdidlemenu"), WeaponClipPath(kBaseSet, "stdidle"),
                          AvatarClipPath("idleb")});
}

// Finds the roll clip by direction and weapon. The special weapons come first, and when their clip
// is absent the search continues with the general rules. Null if the final choice doesn't exist
// either; the duration methods then look among the weapon sets.
ClipRecord PdeSkeletonAnimator::ResolveLxChibiSpinClip(std::string_view rollShortName) const {
    if (Rig.IsNonHumanSkeleton || rollShortName.empty()) return nullptr;
    // Stays "forward" for a name with none of the three endings; "stdrollleft" gives "left" and
    // the letter 'l'.
    std::string_view direction = "forward";
    for (const std::string_view word : {"back", "left", "right"}) {
        if (eng::endsWithCaseless(rollShortName, word)) direction = word;
    }
    const char letter = direction[0];
    const std::string set = eng::lower(WeaponAnimSet);

    ClipRecord special;
    if (IsLuoiHaiScytheActive())
        special = LoadOrGetClip(
            ChibiClipPath(letter == 'b' ? "spinb_luoihai" : fmt::format("spin_{}_luoihai", letter)));
    if (!special && IsMayCuaSawActive())
        special = LoadOrGetClip(ChibiClipPath(fmt::format("spin{}_maycua", letter)));
    if (!special && Has(set, "machinegun_08"))
        special = LoadOrGetClip(ChibiClipPath(fmt::format("spin{}_mg2_side", letter)));
    if (special) return special;

    const Occupation occupation = EffectiveOccupation();
    // Grenades carry no occupation in their name, so the character's occupation selects the clip.
    const std::string_view grenade = occupation == Occupation::Assassin   ? "st_spin"
                                     : occupation == Occupation::Guardian ? "hv_smg_spin"
                                                                          : "pt_grenade_spin";
    // Two of the shotgun's clips have a typo in their names.
    const std::string_view shotgun =
        direction == "back" || direction == "left" ? "hv_shogun_spin" : "hv_shotgun_spin";
    // Longer words stand before the shorter ones they contain: "machinegun_08" before
    // "machinegun", "grenadelauncher" before "grenade". Swapping them would hide the special case.
    const std::string_view prefix = FirstMatch(set,
                                               {{"bow", "hv_bow_spin"},
                                                {"shotgun", shotgun},
                                                {"shield", "pt_shield_spin"},
                                                {"rpg", "pt_rpg_spin"},
                                                {"grenadelauncher", "pt_rpg_spin"},
                                                {"machinegun_08", "pt_mg2_spin"},
                                                {"machinegun_09", "pt_mg2_spin"},
                                                {"machinegun_62", "pt_mg2_spin"},
                                                {"machinegun_88", "pt_mg2_spin"},
                                                {"machinegun", "pt_mg1_spin"},
                                                {"grenade", grenade},
                                                {"sniper", "st_spin"},
                                                {"pistol", "st_spin"},
                                                {"knive", "st_spin"},
                                                {"stick", "st_spin"}},
                                               "hv_smg_spin");
    // The direction completes the name: "sniper_01" with "stdrollback" gives "st_spinback".
    return LoadOrGetClip(ChibiClipPath(fmt::format("{}{}", prefix, direction)));
}

// Handles "stdreload" and "stdchange" and returns null for other actions. A reload has no last
// resort in the weapon's own set, unlike most changes, so callers must expect null.
ClipRecord PdeSkeletonAnimator::ResolveLxChibiWeaponActionClip(std::string_view shortAction) const {
    if (Rig.IsNonHumanSkeleton) return nullptr;
    const std::string set = eng::lower(WeaponAnimSet);
    // Tested before the rules for bows, because "crossbow" contains "bow". These weapons use the
    // clips of their own set.
    const bool special = Has(set, "crossbow") || Has(set, "sprayer");
    if (shortAction == "stdreload") {
        if (special) return LoadOrGetClip(WeaponClipPath(WeaponAnimSet, "stdreload"));
        if (Has(set, "bow")) return LoadOrGetClip(ChibiClipPath("hv_reload_bow1"));
        // The numbered machine guns come before the general one, whose word they contain. Each has
        // a specific clip and a common one behind it.
        if (Has(set, "machinegun_08"))
            return LoadFirstClip({ChibiClipPath("reload_mg2side_phaothu"), ChibiClipPath("pt_reload_mg2")});
        if (Has(set, "machinegun_09"))
            return LoadFirstClip({ChibiClipPath("reload_pt_mg2back"), ChibiClipPath("pt_reload_mg2")});
        if (Has(set, "machinegun"))
            return LoadFirstClip({ChibiClipPath("reload_mg1_fix"), ChibiClipPath("pt_reload_mg1")});
        return LoadOrGetClip(ChibiClipPath(FirstMatch(set,
                                                      {{"sniper", "st_reload_sniper"},
                                                       {"pistol", "st_reload_pistol"},
                                                       {"shotgun", "hv_reload_shotgun"},
                                                       {"rpg", "pt_reload_rpg"},
                                                       {"grenadelauncher", "pt_reload_rpg"}},
                                                      "hv_reload_smg")));
    }
    if (shortAction != "stdchange") return nullptr;

    // The set's own change clip: first choice for dual blades, the sole one for the special sets,
    // and the last resort for the general rules below.
    const std::string own = WeaponClipPath(WeaponAnimSet, "stdchange");
    if (IsDualBladeMeleeActive()) return LoadFirstClip({own, WeaponClipPath("knives_sh03", "stdchange")});
    // The scythe and the saw return at once, so without their clip the result is null and not the
    // set's own.
    if (IsLuoiHaiScytheActive()) return LoadOrGetClip(ChibiClipPath("change_luoihai"));
    if (IsMayCuaSawActive()) return LoadOrGetClip(ChibiClipPath("change_maycua_satthu"));
    if (special || set == "stick_sh01") return LoadOrGetClip(own);
    std::string_view name;
    // "grenadelauncher" contains "grenade" and must be kept out here; it gets the change clip of
    // the "rpg" sets further down.
    if (Has(set, "grenade") && !Has(set, "grenadelauncher"))
        name = EffectiveOccupation() == Occupation::Guardian ? "hv_change_grenade" : "change_grenade";
    else if (set == "knives_09")
        name = "change_knife2";
    else if (set == "bow_09")
        name = "change_bow2";
    else
        name = FirstMatch(set,
                          {{"pistol", "change_pistol"},
                           {"shield", "change_shield"},
                           {"bow", "change_bow1"},
                           {"shotgun", "change_shotgun"},
                           {"sniper", "change_sniper"},
                           {"machinegun_08", "changemg2_side"},
                           {"machinegun_09", "change_mg2"},
                           {"machinegun", "change_mg1"},
                           {"rpg", "change_rpg"},
                           {"grenadelauncher", "change_rpg"},
                           {"knive", "change_knife1"}},
                          "change_smg");
    if (ClipRecord clip = LoadOrGetClip(ChibiClipPath(name))) return clip;
    // The side-carried machine gun tries the common clip of its kind before the set's own.
    if (name == "changemg2_side") return LoadFirstClip({ChibiClipPath("change_mg2"), own});
    return LoadOrGetClip(own);
}

// Picks the pose for the lobby in the same order as the weapon changes: dual blades, scythe, saw,
// sets with a menu clip of their own, then words in the set's name. Null for non-human skeletons
// or if the chosen clip is absent.
ClipRecord PdeSkeletonAnimator::ResolveLxChibiLobbyShowroomClip() const {
    if (Rig.IsNonHumanSkeleton) return nullptr;
    const std::string set = eng::lower(WeaponAnimSet), menu = WeaponClipPath(WeaponAnimSet, "stdidlemenu");
    if (IsDualBladeMeleeActive()) return LoadFirstClip({menu, WeaponClipPath("knives_sh03", "stdidlemenu")});
    ClipRecord special;
    if (IsLuoiHaiScytheActive())
        special = LoadFirstClip({ChibiClipPath("lobby_luoihai"), WeaponClipPath("knives_47", "stdidlemenu")});
    if (!special && IsMayCuaSawActive()) special = LoadOrGetClip(ChibiClipPath("lobby_maycua_satthu"));
    // Reached with null for ordinary weapons, and for the scythe or saw when their clips are
    // absent; those go on to the general rules.
    if (special) return special;
    if (Has(set, "crossbow") || Has(set, "sprayer") || set == "stick_sh01") return LoadOrGetClip(menu);
    // If neither clip exists, the table below still matches "machinegun" and gives "pt_lobby_mg1".
    if (Has(set, "machinegun_08"))
        special = LoadFirstClip({ChibiClipPath("pt_lobby_mg2_side_1"), ChibiClipPath("pt_lobby_mg2")});
    else if (Has(set, "machinegun_09"))
        special = LoadFirstClip({ChibiClipPath("pt_lobby_mg2_back"), ChibiClipPath("pt_lobby_mg2")});
    if (special) return special;
    return LoadOrGetClip(ChibiClipPath(FirstMatch(set,
                                                  {{"bow", "hv_lobby_bow"},
                                                   {"shotgun", "hv_lobby_shotgun"},
                                                   {"machinegun", "pt_lobby_mg1"},
                                                   {"rpg", "pt_lobby_rpg"},
                                                   {"grenadelauncher", "pt_lobby_rpg"},
                                                   {"shield", "pt_lobby_shield"},
                                                   {"sniper", "st_lobby_sniper"},
                                                   {"pistol", "st_lobby_pistol"},
                                                   {"knive", "st_lobby_knife"},
                                                   {"grenade", "all_lobby_grenade"}},
                                                  "hv_lobby_smg")));
}

// Seconds a clip lasts, with an explicit path taking precedence over the short name. Rolls try the
// spin clip, the set, the family and the base set; other actions look in the weapon's own set
// alone.
float PdeSkeletonAnimator::GetClipDuration(std::string_view clipShortName,
                                           std::string_view explicitRelativePath) const {
    constexpr float kUsual = 0.7f;
    // An empty path yields null, so callers without one can pass it as it is.
    ClipRecord clip = LoadOrGetClip(explicitRelativePath);
    if (!clip && clipShortName.empty()) return kUsual;
    const bool roll = eng::startsWithCaseless(clipShortName, "stdroll");
    if (!clip && roll) clip = ResolveLxChibiSpinClip(clipShortName);
    if (!clip) clip = LoadOrGetClip(WeaponClipPath(WeaponAnimSet, clipShortName));
    if (!clip && roll)
        clip = LoadFirstClip({WeaponClipPath(ResolveWeaponFamily8WayFallback(WeaponAnimSet), clipShortName),
                              WeaponClipPath(kBaseSet, clipShortName)});
    // Clips too short to time an action are replaced by the usual length: a single frame lasts
    // 0.016 seconds by Duration() and is reported as 0.7.
    return clip && clip->Duration() > 0.05f ? clip->Duration() : kUsual;
}

// Unlike GetClipDuration, this searches the family and base set for every action, raises short
// clips to 0.1 seconds and answers 1 when nothing is found. No idle is substituted, so the length
// belongs to the action itself.
float PdeSkeletonAnimator::GetResolvedActionClipDuration(std::string_view clipShortName) const {
    ClipRecord clip;
    if (eng::startsWithCaseless(clipShortName, "stdroll")) clip = ResolveLxChibiSpinClip(clipShortName);
    if (!clip)
        clip = LoadFirstClip({WeaponClipPath(WeaponAnimSet, clipShortName),
                              WeaponClipPath(ResolveWeaponFamily8WayFallback(WeaponAnimSet), clipShortName),
                              WeaponClipPath(kBaseSet, clipShortName)});
    return clip ? std::max(clip->Duration(), 0.1f) : 1;
}

// Loads a set's usual clips once per content version, for all animators together. The clips are
// not kept here; the library's cache holds them.
void PdeSkeletonAnimator::PrewarmWeaponAnimSet(std::string_view animSet) const {
    static eng::OrderedSet PrewarmedWeaponSets;
    static int version = 0;
    // After a version change the sets are due again, as their paths may now lead to other files.
    if (version != AnimationContentVersion()) PrewarmedWeaponSets.clear();
    version = AnimationContentVersion();
    // Adding comes last in the condition, so a call made before the data manager exists doesn't
    // mark the set as done.
    if (animSet.empty() || !LumivexDataManager::Instance() || !PrewarmedWeaponSets.add(animSet)) return;
    for (const char* fly : {"fly", "jumpfly"}) LoadOrGetClip(WeaponClipPath("fly", fly));
    const std::string_view family = ResolveWeaponFamily8WayFallback(animSet);
    for (const char* clip : kCorePrewarmClips) {
        LoadOrGetClip(WeaponClipPath(animSet, clip));
        // Skipped when the set is its own family, whose clips the line above has just requested.
        if (!eng::equalCaseless(family, animSet)) LoadOrGetClip(WeaponClipPath(family, clip));
    }
}

} // namespace lumivex
