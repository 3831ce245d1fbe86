/*
 * Turns the name of a skill into an animation clip and plays it on a hero's animator.
 * PlayHumanPcSkillAnimation picks the clip from fixed tables, or works it out from the weapon set
 * for the bow volley and the assassin's dash, and can note the result in the battle probes. The
 * local hero is told from the others by comparing animator pointers, which decides whose weapon
 * takes part. The free functions at the end try clips in order of preference and check the
 * archives before settling on one.
 */
#include "battle/effects/skill_clips.h"

#include "battle/state/actor_list.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "content/archive_store.h"
#include "content/catalogs/name_parts.h"
#include "content/data_manager.h"
#include "engine/text.h"
#include "models/animation/skeleton_animator.h"
#include "models/animation/weapon_sets.h"

#include <algorithm>

namespace lumivex {

namespace {

// Path is a full archive path in kSkillClips and kGenericCast but a bare clip name in kSetClips,
// because the two kinds go to different animator calls. An entry in the wrong table would hand the
// animator the wrong kind of name.
struct SkillClip {
    std::string_view Mode, Path;
    ActionBlend Blend;
};

constexpr std::string_view kCatchClip = "animation/character/thirdperson/male/skill_anim/stdcatch.anim.cache";
constexpr ActionBlend kPulseBlend{.speedMultiplier = 1.35f, .blendIn = 0.03f, .blendOut = 0.12f};
constexpr SkillClip kSkillClips[] = {
    {"skill_eat",
     "animation/character/thirdperson/male/skill_anim/stdeat.anim.cache",
     {.speedMultiplier = 1.25f, .blendIn = 0.04f, .blendOut = 0.14f}},
    {"shock_pulse", kCatchClip, kPulseBlend},
    {"skill_tread", kCatchClip, kPulseBlend},
    {"bio_overreaction",
     "animation/character/thirdperson/male/skill_anim/stdoutcry.anim.cache",
     {.speedMultiplier = 1.22f, .blendIn = 0.04f, .blendOut = 0.14f}},
    {"throw_item",
     "animation/character/thirdperson/male/throwdropitem/throwdropitem.anim.cache",
     {.speedMultiplier = 1.12f, .blendIn = 0.05f, .blendOut = 0.14f}},
    {"dash_slash",
     "animation/character/thirdperson/male/knives_01/stdspurt2.anim.cache",
     {.fullBody = true, .speedMultiplier = 1.05f, .blendIn = 0.05f, .blendOut = 0.12f}},
    {"transfer",
     "animation/character/lx_chibi/pt_transfer_custom.anim.cache",
     {.speedMultiplier = 1.25f, .blendIn = 0.03f, .blendOut = 0.12f}},
};
constexpr ActionBlend kRollBlend{.fullBody = true,
                                 .speedMultiplier = 1.15f,
                                 .lockLegsWhenMoving = true,
                                 .blendIn = 0.03f,
                                 .blendOut = 0.06f};
/// Those that the set of the weapon in the hands has.
constexpr SkillClip kSetClips[] = {
    {"roll_left", "stdrollleft", kRollBlend},
    {"roll_right", "stdrollright", kRollBlend},
    {"claw", "stdshoot", {}},
};
// Stands outside kSkillClips because it has no mode of its own; it is what plays when the lookup
// there fails.
constexpr SkillClip kGenericCast{
    {}, kCatchClip, {.speedMultiplier = 1.32f, .blendIn = 0.04f, .blendOut = 0.14f}};
constexpr ActionBlend kDashBlend{.fullBody = true,
                                 .speedMultiplier = 1.3f,
                                 .lockLegsWhenMoving = true,
                                 .blendIn = 0.02f,
                                 .blendOut = 0.1f};

// Without a data manager no clip counts as present, so the resolvers below end at their last
// fallback.
bool HasClip(std::string_view path) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    return content && content->Archives().HasPdeEntry(path);
}

std::string_view AnimSetOf(const PdeSkeletonAnimator* anim) {
    return anim ? std::string_view(anim->WeaponAnimSet) : "";
}

} // namespace

// The clip is worked out even when there is no animator, so the probe can still be filled in.
// Special modes are tested first, then the clips of the weapon set, then the fixed paths; an
// unknown mode ends at the generic cast.
void SkillClips::PlayHumanPcSkillAnimation(PdeSkeletonAnimator* anim, std::string_view mode,
                                           bool recordForPlayer) {
    std::string path;
    if (mode == "bow_volley") {
        path = PlayBowVolley(anim);
    } else if (mode == "assassin_spurt") {
        // Another hero's clip follows from his own animation set, not from the local hero's weapon.
        const bool isLocalHero = anim == _state.Body->PlayerAnimator.get();
        path = ResolveLxChibiSpurtAnimPath(anim, isLocalHero ? _state.Loadout->ActiveWeapon().ModelId : "");
        if (anim) anim->TriggerActionClipPath(path, kDashBlend);
    } else if (const auto* ofSet = std::ranges::find(kSetClips, mode, &SkillClip::Mode);
               ofSet != std::end(kSetClips)) {
        // The probe gets just the bare name here, such as "stdrollleft", not the path within the
        // weapon's set.
        path = ofSet->Path;
        if (anim) anim->TriggerActionOverlay(path, ofSet->Blend);
    } else {
        const auto* own = std::ranges::find(kSkillClips, mode, &SkillClip::Mode);
        const SkillClip& clip = own != std::end(kSkillClips) ? *own : kGenericCast;
        path = clip.Path;
        if (anim) anim->TriggerActionClipPath(path, clip.Blend);
    }
    if (recordForPlayer) _state.Probes->DebugLastSkillAnimClip = std::move(path);
}

// Plays the body's overlay and the bow's own "shoot" clip together. The returned path serves as
// the record of what was played; the animator itself is given only "stdshoot".
std::string SkillClips::PlayBowVolley(PdeSkeletonAnimator* anim) const {
    if (anim)
        anim->TriggerActionOverlay("stdshoot",
                                   {.speedMultiplier = 0.92f, .blendIn = 0.03f, .blendOut = 0.14f});
    // Another hero's volley must not loose the bow in the local hero's hands.
    if (anim == _state.Body->PlayerAnimator.get())
        TriggerEquippedWeaponPropClip(_state.Body->PlayerWeaponSocket, "shoot", false, 1);
    else if (anim)
        TriggerEquippedWeaponPropClip(WeaponSocketOf(*anim), "shoot", false, 1);
    // A missing animator and an empty set name are treated alike: both report the clip of
    // "smg_01".
    const std::string_view set = AnimSetOf(anim);
    return WeaponClipPath(set.empty() ? "smg_01" : set, "stdshoot");
}

// Finds the actor that owns this very animator, by address. An animator that belongs to no actor
// in the list yields null.
const eng::Object* SkillClips::WeaponSocketOf(const PdeSkeletonAnimator& actorAnimator) const {
    for (const BotActor& actor : *_state.Actors) {
        if (actor.Animator.get() == &actorAnimator) return actor.RightWeaponSocket;
    }
    return nullptr;
}

void SkillClips::PlayAuthenticSkillAnim(std::string_view animPath, bool fullBody, float speedMultiplier,
                                        bool lockLegsWhenMoving) {
    // Recorded before the animator is checked, so the probe shows the request even when nothing
    // can play.
    _state.Probes->DebugLastSkillAnimClip = animPath;
    if (!_state.Body->PlayerAnimator) return;
    _state.Body->PlayerAnimator->TriggerActionClipPath(animPath, {.fullBody = fullBody,
                                                                  .speedMultiplier = speedMultiplier,
                                                                  .lockLegsWhenMoving = lockLegsWhenMoving,
                                                                  .blendIn = 0.05f,
                                                                  .blendOut = 0.12f});
}

// Takes the first candidate that both suits the weapon and exists in the archives, so the order of
// the list is the order of preference. The weapon's model and its animation set are searched as
// one lower-case key: model "Saw_A" with set "knives_08" gives "saw_a|knives_08". The two general
// dashes suit every weapon, and a knife clip is the last resort.
std::string ResolveLxChibiSpurtAnimPath(const PdeSkeletonAnimator* anim, std::string_view activeModelId) {
    const std::string key = eng::lower(eng::format("{0}|{1}", activeModelId, AnimSetOf(anim)));
    const std::pair<bool, const char*> candidates[] = {
        {Contains(key, "knives_08") || Contains(key, "saw"),
         "animation/character/lx_chibi/phidot_maycua_satthu.anim.cache"},
        {Contains(key, "knives_47") || Contains(key, "luoihai"),
         "animation/character/lx_chibi/phidot_luoihai.anim.cache"},
        {true, "animation/character/lx_chibi/st_spurt_custom.anim.cache"},
        {true, "animation/character/lx_chibi/st_spurt.anim.cache"},
    };
    // Suiting is not enough: if the clip for "knives_47" is absent from the archives, the search
    // moves on to the general dashes.
    for (const auto& [suits, path] : candidates) {
        if (suits && HasClip(path)) return path;
    }
    return ResolveKnifeSpurtAnimPath(anim, "stdspurt1");
}

// A set such as "smg_01" goes straight to "knives_01", as does a knife set that lacks the clip.
// That last path is returned without a check, so the caller gets a path in any case, but not proof
// that the clip exists.
std::string ResolveKnifeSpurtAnimPath(const PdeSkeletonAnimator* anim, std::string_view clipName) {
    if (const std::string_view set = AnimSetOf(anim); eng::startsWithCaseless(set, "knives")) {
        if (std::string path = WeaponClipPath(set, clipName); HasClip(path)) return path;
    }
    return WeaponClipPath("knives_01", clipName);
}

} // namespace lumivex
