/*
 * Parses the rules text and lays its sections over the loaded content one after another, mostly by
 * writing into the catalogs' own records. The content store and the text last applied are
 * remembered together, so a repeated check with nothing new costs a read and a comparison. A full
 * reload saves the profile, restores the built-in skills, drops caches, loads content and rules
 * again, and then loads the profile back; that order keeps unsaved progress and stops old rules
 * from piling up under new ones. One shared HotfixInfo gathers the header and the counts along the
 * way.
 */
#include "updates/hotfix/hotfix_engine.h"

#include "content/archive_store.h"
#include "content/catalogs/game_texts.h"
#include "content/catalogs/wing_catalog.h"
#include "content/configuration.h"
#include "content/data_manager.h"
#include "content/maps/map_catalog.h"
#include "content/maps/map_nav_data.h"
#include "content/sprites/sprite_library.h"
#include "engine/log.h"
#include "engine/text.h"
#include "engine/texture.h"
#include "models/animation/animation_library.h"
#include "models/effects/effect_overrides.h"
#include "models/effects/vfx_player.h"
#include "net/net_settings.h"
#include "progression/game_systems.h"
#include "progression/growth/skill_catalog.h"
#include "progression/profiles/class_profiles.h"
#include "updates/hotfix/hotfix_sections.h"
#include "updates/json_fields.h"
#include "updates/patches/patch_updater.h"
#include "updates/updates_outside.h"

#include <algorithm>
#include <exception>

namespace lumivex {
namespace {

/// The rules that the loaded content carries.
struct RulesInForce {
    // Both have to match for the rules to count as in force: a new content store carries none of
    // them, even when the text is the same.
    eng::Ref<LumivexDataManager> Content;
    std::string Text;
};
RulesInForce inForce;

/// While one exists, applying the rules doesn't set the hero up again: a full reload does it once, at its
/// end.
class ReloadScope {
public:
    // The flag is not a counter, so scopes must not nest: the end of an inner one would clear it
    // for the outer one too. The destructor clears it as well when an exception leaves the reload.
    ReloadScope() { _active = true; }
    ReloadScope(const ReloadScope&) = delete;
    ReloadScope& operator=(const ReloadScope&) = delete;
    ~ReloadScope() { _active = false; }
    static bool Active() { return _active; }

private:
    static inline bool _active = false;
};

// The version is read before anything is changed, so one that cannot be converted ends the
// application with the content untouched.
void ApplyHeader(const JsonValue& rules, HotfixInfo& info) {
    AssignIfGiven(info.AppliedVersion, ReadInteger(rules["version"]));
    AssignIfGiven(info.PatchLabel, rules["patch_label"].TextForm());
    AssignIfGiven(info.PatchTitle, rules["patch_title"].TextForm());
    AssignIfGiven(info.PatchNotes, rules["patch_notes"].TextForm());
    AssignIfGiven(info.MotdBanner, rules["motd_banner"].TextForm());
    AssignIfGiven(info.MaintenanceMode, rules["maintenance_mode"].Flag());
}

// The ordinary skills are searched before the special ones, and the first match wins. Text that is
// not a number gives an empty id, which equals no skill's id. The pointer leads into the list
// itself, so changes through it last, and it must not be kept while the list may grow.
OfficialSkillDef* FindSkill(std::string_view idText) {
    const std::optional<int> id = eng::parseInt(idText);
    for (std::vector<OfficialSkillDef>* skills : {&AllOfficialSkills(), &AllSpecialSkills()}) {
        for (OfficialSkillDef& skill : *skills) {
            if (skill.Id == id) return &skill;
        }
    }
    return nullptr;
}

bool SkillIconExists(const std::string& icon, SpriteLibrary& sprites) {
    return sprites.LoadUiSprite("ui/skinf/lobby/" + icon + ".tga") ||
           eng::resourceSprite("CustomIcons/" + icon) || eng::resourceTexture("CustomIcons/" + icon);
}

void ApplySkill(const JsonValue& entry, OfficialSkillDef& skill, SpriteLibrary& sprites) {
    AssignIfGiven(skill.Name, entry["name"].TextForm());
    // A blank icon counts as not given. A name that leads to no image is refused, since taking it
    // would cost the skill the icon it has.
    if (const std::string icon = ReadTrimmedText(entry["icon"]); !icon.empty()) {
        if (SkillIconExists(icon, sprites))
            skill.IconName = icon;
        else
            eng::logWarning("[Hotfix] Ignored missing skill icon override '{}' for skill {}; keeping '{}'.",
                            icon, skill.Id, skill.IconName);
    }
    AssignIfGiven(skill.ShortDesc, entry["short_desc"].TextForm());
    const std::vector<JsonValue>& cooldowns = entry["cooldowns"].Items();
    // The shorter list sets the limit, so surplus cooldowns are ignored and levels without one
    // keep theirs. A null skips its level: [null, 8] changes only index 1.
    for (std::size_t level = 0; level < std::min(cooldowns.size(), skill.CooldownByLv.size()); ++level)
        AssignIfGiven(skill.CooldownByLv[level], ReadNumber(cooldowns[level]));
}

void ApplySkills(const JsonValue& overrides, SpriteLibrary& sprites, HotfixInfo& info) {
    info.LastPatchedSkillCount = 0;
    for (const JsonValue::Member& entry : overrides.Members()) {
        OfficialSkillDef* const skill = FindSkill(entry.Key);
        // An unknown id or an entry that is not an object is passed over and not counted. A known
        // skill counts even when its entry changes no field.
        if (!skill || !entry.Value.IsObject()) continue;
        ApplySkill(entry.Value, *skill, sprites);
        ++info.LastPatchedSkillCount;
    }
}

void ApplyEffects(const JsonValue& overrides, HotfixInfo& info) {
    // Clearing first leaves the effects with the overrides of the current rules alone, so one that
    // was dropped from the file ends here. If a value below fails to convert, the entries before
    // it stay set and the later ones are missing.
    PdeVfxPlayer::ClearHotfixOverrides();
    info.LastPatchedVfxCount = 0;
    for (const JsonValue::Member& entry : overrides.Members()) {
        const JsonValue& fields = entry.Value;
        if (!fields.IsObject()) continue;
        // A fresh override for each entry means that a key left out takes the default, not what an
        // earlier file gave for the same effect.
        HotfixVfxOverride change;
        AssignIfGiven(change.RedirectPath, fields["redirect"].TextForm());
        AssignIfGiven(change.ScaleMul, ReadNumber(fields["scale_mul"]));
        AssignIfGiven(change.AlphaMul, ReadNumber(fields["alpha_mul"]));
        AssignIfGiven(change.HdrMul, ReadNumber(fields["hdr_mul"]));
        AssignIfGiven(change.HardLifeSec, ReadNumber(fields["hard_life"]));
        AssignIfGiven(change.ForceOneShot, fields["force_one_shot"].Flag());
        AssignIfGiven(change.YOffset, ReadNumber(fields["y_offset"]));
        PdeVfxPlayer::SetHotfixOverride(entry.Key, change);
        ++info.LastPatchedVfxCount;
    }
}

// The old redirects go first, as with the effects. An entry without a text form sets nothing.
void ApplyClipRedirects(const JsonValue& redirects) {
    ClearHotfixAnimRedirects();
    for (const JsonValue::Member& entry : redirects.Members()) {
        if (const auto target = entry.Value.TextForm()) SetHotfixAnimRedirect(entry.Key, *target);
    }
}

void ApplyWings(const JsonValue& overrides, WingCatalog& wings) {
    for (const JsonValue::Member& entry : overrides.Members()) {
        // Keys are trimmed and lowered, so " WingA " and "winga" lead to the same entry. Nothing
        // is cleared beforehand here: the two maps also serve wings that the rules don't mention.
        const std::string token = eng::lower(eng::trim(entry.Key));
        if (const auto profile = entry.Value["profile"].TextForm())
            wings.WingTokenToProfileName.set(token, *profile);
        if (const auto force = ReadInteger(entry.Value["battle_force"]))
            wings.WingTokenBattleForce.set(token, *force);
    }
}

void ApplyPosition(const JsonValue& list, glm::vec3& position) {
    const std::vector<JsonValue>& axes = list.Items();
    // An absent or short list leaves the position alone, so a point is never half replaced.
    if (axes.size() < 3) return;
    // A null axis becomes 0 and does not keep its old value: [5, null, 7] gives (5, 0, 7). All
    // three are read before the assignment, so a value that fails to convert leaves the position
    // whole.
    position = {ReadNumber(axes[0]).value_or(0), ReadNumber(axes[1]).value_or(0),
                ReadNumber(axes[2]).value_or(0)};
}

void ApplyMapSpawns(const JsonValue& overrides, MapCatalog& maps) {
    for (const JsonValue::Member& entry : overrides.Members()) {
        const MapNavRef map = maps.MapNavDatabase.get(entry.Key);
        // Rules can move the points of a known map but cannot add a map.
        if (!map) continue;
        ApplyPosition(entry.Value["capture_center"], map->CaptureCenter);
        ApplyPosition(entry.Value["blue_base"], map->BlueBase);
        ApplyPosition(entry.Value["red_base"], map->RedBase);
        AssignIfGiven(map->FloorY, ReadNumber(entry.Value["floor_y"]));
    }
}

// The sections run in a fixed order within one try block of the caller, so a failure in one leaves
// those before it applied and those after it untouched.
void ApplyAllRules(const JsonValue& rules, LumivexDataManager& content, HotfixInfo& info) {
    ApplyHeader(rules, info);
    content.Texts().ApplyLiveTexts(rules["text_overrides"]);
    ApplyWeaponAndShopRules(rules, content, info);
    ApplySkills(rules["skill_overrides"], content.Sprites(), info);
    ApplyEffects(rules["vfx_overrides"], info);
    ApplyClipRedirects(rules["anim_redirects"]);
    ApplyWings(rules["wing_overrides"], content.Wings());
    ApplyMapSpawns(rules["map_spawn_overrides"], content.Maps());
    // The list is read to its end before the live catalog is handed over, so a chest value that
    // throws leaves the current chests in place.
    ApplyLiveChestCatalogFromHotfix(ReadHotfixChestCatalog(rules["chest_catalog"]));
    eng::logInfo("[Hotfix-v2] Applied hotfix_rules v{} ({}): {} weapons, {} skills, {} VFX.",
                 info.AppliedVersion, info.PatchTitle, info.LastPatchedWeaponCount,
                 info.LastPatchedSkillCount, info.LastPatchedVfxCount);

    const UpdatesOutside& outside = OutsideOfUpdates();
    // A full reload loads the profile after the rules, so setting the hero up here would be early.
    // In a battle the hero is left as he is.
    if (!ReloadScope::Active() && !outside.InBattle()) outside.ApplyOccupationDefaults();
}

// A file that cannot be read counts as empty text, the same as an emptied one.
std::string ReadRules() { return TryReadConfigText("hotfix_rules.json").value_or(""); }

// Runs either the whole set of sections or the shop's part over freshly parsed rules. Exceptions
// end here with a warning, so callers go on with whatever was applied.
void ApplyRules(const std::string& text, void (*apply)(const JsonValue&, LumivexDataManager&, HotfixInfo&)) {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (!content) return;
    const JsonValue rules = PdeMiniJson::Deserialize(text);
    // Text that holds no object changes nothing, which also means that earlier rules are not taken
    // back by it.
    if (!rules.IsObject()) return;
    try {
        apply(rules, *content, LumivexHotfixEngine());
    } catch (const std::exception& error) {
        eng::logWarning("[Hotfix-v2] Failed to apply hotfix_rules.json: {}", error.what());
    }
}

} // namespace

HotfixInfo& LumivexHotfixEngine() {
    static HotfixInfo info;
    return info;
}

void ApplyHotfixToDataManager() {
    // Recorded before the rules are applied, so a file that fails halfway is not tried again at
    // every check. Another try needs a new text or a new content store.
    inForce = {LumivexDataManager::Instance(), ReadRules()};
    ApplyRules(inForce.Text, ApplyAllRules);
}

bool ApplyHotfixIfChanged() {
    const LumivexDataManager* const content = LumivexDataManager::Instance();
    // The text is read only when the store is still the same one; a new store needs the rules in
    // any case.
    if (!content || (inForce.Content == content && inForce.Text == ReadRules())) return false;
    ApplyHotfixToDataManager();
    return true;
}

// Leaves the record of the rules in force as it is, so a changed file is still noticed by
// ApplyHotfixIfChanged and then applied in full.
void ApplyHotfixShopRules() { ApplyRules(ReadRules(), ApplyWeaponAndShopRules); }

void ReloadContentFromMemory() {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (!content) return;
    // The load renews the catalogs under an unchanged text, so the record has to be emptied for
    // the check below to apply the rules. Where the load has applied them itself, it has filled
    // the record again and the check finds nothing to do.
    inForce = {};
    content->Archives().ReloadCatalogAndConfigsFromVirtualPde();
    // The running game has applied them at the end of the load.
    ApplyHotfixIfChanged();
}

static void ReloadContentAndRules(bool remountDiskArchives) {
    // Lasts until this function returns, so the caller's own hero setup comes after it.
    const ReloadScope scope;
    // The rules change the built-in skills in place.
    RestoreBuiltInSkills();
    // Compares the rules in force with the file as it is now, and so must run before the record is
    // emptied below.
    if (!eng::blank(inForce.Text) && eng::blank(ReadRules())) {
        // Applying an emptied file would leave the old rules' effects and clips as they are.
        LumivexHotfixEngine() = {};
        // An empty object passes the check that blank text fails, and takes every section through
        // its clearing steps with no entries to add.
        ApplyRules("{}", ApplyAllRules);
    }
    PdeVfxPlayer::ClearCaches();
    ClearAnimationFiles();
    inForce = {};
    if (!remountDiskArchives)
        ReloadContentFromMemory();
    else if (LumivexDataManager* const content = LumivexDataManager::Instance())
        content->Archives().RemountAndReloadAll();
    // Needed for the remount, after which the rules may not be in force yet. After a reload from
    // memory the record matches and this does nothing.
    ApplyHotfixIfChanged();
}

void FullHotReloadAllSystems(bool remountDiskArchives) {
    LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    // The profile is loaded over the active fields below, which would lose their unsaved changes.
    if (systems) systems->SyncActiveCharacterProfile(true);

    ReloadContentAndRules(remountDiskArchives);

    if (systems) {
        // The rules have just renamed and regraded owned weapons, which the profile has to keep too.
        systems->SyncActiveCharacterProfile(false);
        // A character that is still being created has them nowhere else.
        const int gender = systems->SelectedGender;
        const PerClass<int> forms = systems->SelectedDefaultForms;
        systems->Profiles().LoadProfileIntoActiveRuntime(systems->ActiveProfileOccupation());
        systems->SelectedGender = gender;
        systems->SelectedDefaultForms = forms;
    }
    const UpdatesOutside& outside = OutsideOfUpdates();
    // Follows the loading of the profile, so that the hero is set up from the fields just loaded,
    // and comes before the listeners are told.
    if (!outside.InBattle()) outside.ApplyOccupationDefaults();
    outside.OnLiveHotfixApplied();
}

std::string ActiveVersionBadgeText() {
    int patch = LumivexHotfixEngine().AppliedVersion;
    // The version of the applied rules goes first, and the updater's number fills in when there is
    // none. With 0 from the rules and 7 from the updater the badge shows #7; with both below 1 it
    // shows the client's version alone.
    if (const LumivexPatchUpdater* const updater = LumivexPatchUpdater::Instance(); updater && patch < 1)
        patch = updater->LatestAssetVersion;
    if (patch < 1) return eng::format("v{0}", kClientVersion);
    return eng::format("v{0} • Bản Vá Live #{1}", kClientVersion, patch);
}

} // namespace lumivex
