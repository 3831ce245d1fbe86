/*
 * Starts and stops clips on two layers: the base clip, which SetBaseClip replaces, and an action
 * blended over it, which TriggerActionOverlay, StartAction and TriggerWeaponShootOverlay replace.
 * The play methods look a clip up, often through a list of fallbacks, and hand the result on;
 * finding none leaves the current base clip in place. Action requests make sure of a base clip
 * before they start, so there is a pose to blend over. When an action that is still clearly
 * showing is replaced, a snapshot of the pose is usually taken to fade from.
 */
#include "content/catalogs/weapon_classes.h"
#include "content/weapon_class.h"
#include "models/animation/face_expression.h"
#include "models/animation/name_rules.h"
#include "models/animation/resolved_clips.h"
#include "models/animation/skeleton_animator.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdlib>

/// Playback requests from owners; the per-frame step applies them.
namespace lumivex {

namespace {

constexpr float kCrossfadeDuration = 0.155f, kPhaseRunCrossfadeDuration = 0.095f;
constexpr float kMinWeight = 0.05f;

// The first match wins, so a fall overrides the weapon, and a name with words from two groups
// takes the earlier one. Names that match nothing are spread by the seed: 6 is divisible by 3 and
// gives dead_by_smg, while 4 gives 4 % 7 + 1, so death_style_5.
std::string DeathClip(std::string_view killer, bool byFall, int styleSeed) {
    const std::string name = eng::lower(killer);
    if (byFall || HasAny(name, {"beiju", "fall"})) return "dead_by_fall";
    if (HasAny(name, {"knive", "stick", "saw", "melee"})) return "dead_by_knife";
    if (HasAny(name, {"sniper"})) return "dead_by_sniper";
    if (HasAny(name, {"shotgun"})) return "dead_by_shotgun";
    if (HasAny(name, {"shield"})) return "dead_by_shield";
    if (HasAny(name, {"bow", "grenade", "rpg", "mk18"})) return "dead_by_bow_and_grenade";
    // Widened before the sign is dropped, because the lowest int has no positive counterpart in
    // its own type.
    const std::int64_t style = std::llabs(styleSeed);
    return style % 3 == 0 ? "dead_by_smg" : fmt::format("death_style_{}", style % 7 + 1);
}

} // namespace

void PdeSkeletonAnimator::SetBaseClip(const ClipRecord& clip, bool loop, bool immediate,
                                      bool preserveNormalizedPhase) {
    // A failed lookup arrives here as a null clip and changes nothing, which lets callers pass
    // their result on unchecked.
    if (!clip || Rig.BoneTransforms.empty()) return;
    const bool crossfade = !immediate && _baseClip;
    // Asking again for the clip that is playing touches neither its time nor its loop flag, so the
    // request can be repeated every frame without restarting it.
    if (clip != _baseClip) {
        float phase = 0;
        if (preserveNormalizedPhase && _baseClip && _baseClip->Duration() > 0.02f)
            phase = eng::repeat(_baseTime / _baseClip->Duration(), 1);
        // The outgoing state must be saved before the assignments below overwrite it. The old clip
        // itself is kept only for a fade; an immediate change drops it.
        _blendFrom = _lastPureBone;
        _prevLiveClip = crossfade ? _baseClip : nullptr;
        _prevLiveTime = _baseTime;
        _prevLiveLoop = _baseLoop;
        _prevLiveSpeed = _playbackSpeed;

        _baseClip = clip;
        _baseLoop = loop;
        _baseTime = phase * clip->Duration();
        _activeCrossfadeDur = preserveNormalizedPhase ? kPhaseRunCrossfadeDuration : kCrossfadeDuration;
        _crossfadeTimer = crossfade ? _activeCrossfadeDur : 0;
    }
    if (crossfade) return;
    // Without a fade the new pose is produced at once by a step of zero length, and joint
    // smoothing restarts so that it does not ease out of the old pose.
    _hasSmoothedJointState = false;
    StepAnimation(0);
}

void PdeSkeletonAnimator::PlayWeaponState(std::string_view clipShortName, bool loop,
                                          bool preserveNormalizedPhase) {
    // Only running clips may keep a second direction blended in; another clip would be mixed with
    // the leftover legs of a run.
    if (!clipShortName.starts_with("stdrun")) {
        _locoSecondaryClip = nullptr;
        _locoSecondaryWeight = 0;
    }
    const ClipRecord clip = ResolveWeaponStateClip(clipShortName, &_lastRunUsedFallbackForward);
    SetBaseClip(clip, loop, !_baseClip, preserveNormalizedPhase);
}

void PdeSkeletonAnimator::PlayCustomClipPath(std::string_view virtualAnimPath, bool loop) {
    SetBaseClip(LoadOrGetClip(virtualAnimPath), loop, !_baseClip);
}

bool PdeSkeletonAnimator::PlayDirectVirtualClip(std::string_view virtualAnimPath, bool loop, bool immediate,
                                                float playbackSpeed, std::string_view queuedLoopAfter) {
    const ClipRecord clip = LoadOrGetClip(virtualAnimPath);
    if (!clip) return false;
    _playbackSpeed = eng::clampLow(playbackSpeed, 0.25f, 3.5f);
    // A looping clip has no end for another to follow, so the queue is used only after a clip that
    // plays once.
    QueuedLoopVirtualClipPath = loop ? std::string_view() : queuedLoopAfter;
    SetBaseClip(clip, loop, immediate);
    return true;
}

void PdeSkeletonAnimator::PlayDirectAvatarClip(std::string_view avatarClipShortName, bool loop) {
    SetBaseClip(LoadFirstClip({AvatarClipPath(avatarClipShortName), AvatarClipPath("idlea")}), loop,
                !_baseClip);
}

void PdeSkeletonAnimator::PlayFlyState(std::string_view flyClipShortName) {
    const std::string name = flyClipShortName.empty() ? "fly" : eng::lower(eng::trim(flyClipShortName));
    SetBaseClip(
        LoadFirstClip({WeaponClipPath("fly", name), ChibiClipPath(name), ChibiClipPath("fly_forward_0"),
                       WeaponClipPath("fly", "fly"), WeaponClipPath("fly", "fly01")}),
        true, !_baseClip);
}

// Drops the action at once, without a fade. A caller that wants one takes the snapshot first, as
// CancelActiveGestureIfInterrupted does.
void PdeSkeletonAnimator::ClearAction() {
    _actionClip = nullptr;
    _actionBlend = 0;
    _actionLockLegsWhenMoving = false;
}

void PdeSkeletonAnimator::StopRunning() {
    _locoSecondaryClip = nullptr;
    _locoSecondaryWeight = 0;
    _motion.isLocomotionMoving = false;
    _motion.locoMoveBlend = 0;
}

void PdeSkeletonAnimator::Stand() {
    StopRunning();
    // Without this, the next UpdateLocomotion would go on from the old direction and could keep
    // running until it had shrunk.
    _motion.smoothedLocalMoveDir = {};
    PlayWeaponState("stdidle");
}

void PdeSkeletonAnimator::PlayAvatarShowroomIdle(std::string_view poseKey) {
    SetInCombatStance(false);
    InAimReadyPosture = false;
    _aimReadyUpperBlend = 0;
    _playingShowroomMenuFlourish = false;
    ClearAction();
    StopRunning();
    _motion.lowerBodyYawDeg = _motion.targetLowerBodyYawDeg = 0;

    const std::string key(poseKey), lowerKey = eng::lower(eng::trim(poseKey));
    const std::string idle = AvatarClipPath("idlea");
    ClipRecord clip;
    // The gaddi and card_ prefixes match in any letter case, while the other keys must match
    // exactly. A key known to no branch is tried as an avatar clip, then as a gesture.
    if (eng::startsWithCaseless(key, "gaddi")) {
        _playingGaddiVariant = false;
        _gaddiVariantCounter = 0;
        clip =
            LoadFirstClip({fmt::format("animation/character/indie/gaddi/{}.anim.cache", lowerKey),
                           "animation/character/indie/gaddi/gaddi_idle.anim.cache", AvatarClipPath("idleb")});
    } else if (key.empty() || key == "stdidlemenu" || key == "weapon" || key == "battleidle") {
        clip = ResolvePreferredBaseIdleClip();
    } else if (key == "victory" || key == "mvp") {
        clip =
            LoadFirstClip({ChibiClipPath(key == "mvp" ? "gameover_victory_mvp" : "gameover_victory_normal"),
                           GestureClipPath("gesture_congratulate"), GestureClipPath("gesture_salute"),
                           AvatarClipPath("danceb"), idle});
    } else if (key == "defeat" || key == "svp") {
        clip = LoadFirstClip(
            {ChibiClipPath(key == "svp" ? "gameover_defeat_svp" : "gameover_defeat_normal"), idle});
    } else if (key == "avatar_room" || key == "idlea") {
        _avatarRoomIdleCycle = 0;
        clip = LoadFirstClip({idle, ChibiClipPath("all_lobby_no_weapon"), AvatarClipPath("idleb")});
    } else if (eng::startsWithCaseless(key, "card_")) {
        clip = LoadFirstClip({fmt::format("animation/character/card/{}.anim.cache", eng::lower(key)), idle});
    } else {
        clip = LoadFirstClip({AvatarClipPath(key), GestureClipPath(key), idle, AvatarClipPath("idleb")});
    }
    SetBaseClip(clip, true, true);
    StepAnimation(0.016f);
}

bool PdeSkeletonAnimator::PlayLxChibiDeathClip(std::string_view killerWeaponOrIcon, bool byFall,
                                               int styleSeed) {
    if (Rig.IsNonHumanSkeleton) return false;
    // The gesture, the action and the run end before the lookup, so they stay ended even when it
    // finds nothing and false is returned.
    CancelActiveGestureIfInterrupted();
    ClearAction();
    StopRunning();
    const ClipRecord clip = LoadFirstClip(
        {ChibiClipPath(DeathClip(killerWeaponOrIcon, byFall, styleSeed)), ChibiClipPath("death_standard")});
    if (!clip) return false;
    _playbackSpeed = 1;
    SetBaseClip(clip, false);
    return true;
}

bool PdeSkeletonAnimator::PlayLxChibiMatchEndClip(bool isVictory, bool isMvpOrSvp) {
    if (Rig.IsNonHumanSkeleton) return false;
    ClearAction();
    StopRunning();
    // The special ending depends on the side: a win gives gameover_victory_mvp, a loss
    // gameover_defeat_svp.
    const ClipRecord clip =
        LoadOrGetClip(ChibiClipPath(fmt::format("gameover_{}_{}", isVictory ? "victory" : "defeat",
                                                !isMvpOrSvp ? "normal"
                                                : isVictory ? "mvp"
                                                            : "svp")));
    if (!clip) return false;
    SetInCombatStance(false);
    _playbackSpeed = 1;
    SetBaseClip(clip, true);
    return true;
}

void PdeSkeletonAnimator::EnsureBaseClip() {
    if (!_baseClip) PlayWeaponState("stdidle");
}

// Goes from the most specific source to the most general: for human rolls the spin clips, then the
// weapon's own set, then its family. After that the skeletons part: a non-human one falls back to
// its set's conjuring or shooting clip whatever name was asked for, while a human one tries the
// shared sets in the listed order.
ClipRecord PdeSkeletonAnimator::FindOverlayClip(std::string_view name) const {
    const std::string& set = WeaponAnimSet;
    const std::string_view family = ResolveWeaponFamily8WayFallback(set);
    const auto ofSet = [&](std::string_view from) {
        ClipRecord clip = LoadOrGetClip(WeaponClipPath(from, name));
        return clip || name != "stdshoot" ? clip : LoadOrGetClip(WeaponClipPath(from, "stdshoot1"));
    };
    const bool human = !Rig.IsNonHumanSkeleton;
    ClipRecord clip;
    if (human && name.starts_with("stdroll")) clip = ResolveLxChibiSpinClip(name);
    if (!clip) clip = ofSet(set);
    if (!clip && family != set) clip = ofSet(family);
    if (clip) return clip;
    if (!human)
        return LoadFirstClip({WeaponClipPath(set, "stdconjure"), WeaponClipPath(set, "stdshoot"),
                              WeaponClipPath("boss_01_01", name)});
    clip = ResolveLxChibiWeaponActionClip(name);
    if (clip) return clip;
    return LoadFirstClip({WeaponClipPath("skill_anim", name), GestureClipPath(name), ChibiClipPath(name),
                          WeaponClipPath("throwdropitem", name), WeaponClipPath("knives_01", name),
                          WeaponClipPath("knives_sh05", name), WeaponClipPath("bow_01", name),
                          WeaponClipPath("smg_01", name), WeaponClipPath("fly", name)});
}

void PdeSkeletonAnimator::TakeActionBlend(const ActionBlend& blend) {
    _actionFullBody = blend.fullBody;
    _actionSpeed = eng::clampLow(blend.speedMultiplier, 0.35f, 3.0f);
    _actionLockLegsWhenMoving = blend.lockLegsWhenMoving;
    // The floor equals the weight a fresh action starts with, so the start never lies above the
    // maximum.
    _actionMaxWeight = eng::clampLow(blend.maxBlendWeight, kMinWeight, 1.0f);
}

void PdeSkeletonAnimator::TriggerActionOverlay(std::string_view clipShortName, const ActionBlend& blend) {
    if (LiesDead()) return;
    EnsureBaseClip();
    // Bots call this on every shot and landing, and the search tries up to a dozen paths.
    static ResolvedClips overlays;
    const std::string key = WeaponStateKey(clipShortName);
    const ClipRecord* known = overlays.Current().find(key);
    const ClipRecord clip = known ? *known : FindOverlayClip(clipShortName);
    if (!clip) return;
    // Only hits are remembered; a clip that was not found is searched for again on the next call.
    if (!known) overlays.Current().set(key, clip);
    const bool roll = clip->Is(ClipTrait::Roll);
    // An action that is showing is replaced from a snapshot at a raised weight, so rapid repeats
    // do not dip to the base pose. With a maximum of 0.5, repeating the same clip keeps at least
    // 0.86 * 0.5 = 0.43 and a different clip 0.36. A roll skips this and starts from the minimum
    // weight.
    if (!roll && _actionClip && _actionBlend > 0.08f) {
        SnapshotCurrentPoseForActionRetrigger();
        const float fraction = clip == _actionClip ? 0.86f : 0.72f;
        _actionBlend =
            std::max(_actionBlend, fraction * eng::clampLow(blend.maxBlendWeight, kMinWeight, 1.0f));
    } else {
        _actionBlend = kMinWeight;
    }
    _actionClip = clip;
    _actionTime = 0;
    TakeActionBlend(blend);

    // A full-body action still counts as upper-body while the actor runs with free legs, and gets
    // the slower default fades. Times of zero or less select the defaults, of which a roll has the
    // shortest.
    const bool upperOnly = !blend.fullBody || (_motion.isLocomotionMoving && !blend.lockLegsWhenMoving);
    _actionBlendInReal = blend.blendIn > 0 ? blend.blendIn : roll ? 0.035f : upperOnly ? 0.115f : 0.075f;
    _actionBlendOutReal = blend.blendOut > 0 ? blend.blendOut : roll ? 0.065f : upperOnly ? 0.185f : 0.155f;
    // The lower body is straightened without easing. SetRollYawOffset has to be called before the
    // roll is triggered for its offset to be taken over here.
    if (roll) {
        _motion.lowerBodyYawDeg = _motion.targetLowerBodyYawDeg = 0;
        _currentRollYawOffsetDeg = _rollYawOffsetDeg;
    }
}

void PdeSkeletonAnimator::TriggerActionClipPath(std::string_view virtualAnimPath, const ActionBlend& blend) {
    EnsureBaseClip();
    StartAction(LoadOrGetClip(virtualAnimPath), blend);
}

// For callers that have already chosen the clip. Unlike TriggerActionOverlay it treats rolls and
// repeats like other clips, carries over at least 78 percent of the maximum weight, and raises a
// fade time of zero to 0.01 s where the other would pick a default.
void PdeSkeletonAnimator::StartAction(const ClipRecord& clip, const ActionBlend& blend) {
    if (!clip) return;
    if (_actionClip && _actionBlend > 0.08f) {
        SnapshotCurrentPoseForActionRetrigger();
        _actionBlend = std::max(_actionBlend, 0.78f * eng::clampLow(blend.maxBlendWeight, kMinWeight, 1.0f));
    } else {
        _actionBlend = kMinWeight;
    }
    _actionClip = clip;
    _actionTime = 0;
    TakeActionBlend(blend);
    _actionBlendInReal = std::max(blend.blendIn, 0.01f);
    _actionBlendOutReal = std::max(blend.blendOut, 0.01f);
}

/// Called for every shot.
const ClipRecord& PdeSkeletonAnimator::ShotClip() {
    // The found clip is kept in Facts, so later shots can skip the search; an empty entry is
    // searched for again. The smg_01 shot comes last, for sets whose family has none either.
    ClipRecord& shot = Facts().shot;
    if (shot) return shot;
    const std::string_view family = ResolveWeaponFamily8WayFallback(WeaponAnimSet);
    shot = LoadFirstClip({WeaponClipPath(WeaponAnimSet, "stdshoot"),
                          WeaponClipPath(WeaponAnimSet, "stdshoot1"), WeaponClipPath(family, "stdshoot"),
                          WeaponClipPath(family, "stdshoot1"), WeaponClipPath("smg_01", "stdshoot")});
    return shot;
}

void PdeSkeletonAnimator::TriggerWeaponShootOverlay(WeaponClass weaponClass, float fireIntervalSec,
                                                    float speedMultiplier) {
    const bool continuous = weaponClass == WeaponClass::Smg || weaponClass == WeaponClass::MachineGun ||
                            weaponClass == WeaponClass::Sprayer;
    EnsureBaseClip();
    const ClipRecord clip = ShotClip();
    if (!clip) return;

    // The fade and the keep-alive both outlast the gap between two shots, so automatic fire does
    // not sink back in between: with shots 0.2 s apart they are 0.42 s and 0.5 s.
    const float fadeOut = continuous ? std::max(2.1f * fireIntervalSec, 0.22f) : 0.2f;
    if (continuous) _continuousShootKeepAliveTimer = std::max(2.5f * fireIntervalSec, 0.32f);
    // While a burst is still showing, a new shot leaves the clip's time running, since a restart
    // at every shot would show only its first frames.
    const bool refreshed = continuous && clip == _actionClip && _actionBlend > 0.12f;
    if (!refreshed) {
        if (_actionClip && _actionBlend > 0.08f && !_actionClip->Is(ClipTrait::Roll))
            SnapshotCurrentPoseForActionRetrigger();
        _actionClip = clip;
        _actionTime = 0;
    }
    const float slowest = refreshed ? 0.85f : continuous ? 0.95f : 0.96f;
    const float fastest = refreshed ? 1.85f : continuous ? 1.65f : 1.24f;
    _actionFullBody = _actionLockLegsWhenMoving = false;
    _actionSpeed = eng::clampLow(speedMultiplier, slowest, fastest);
    _actionBlendInReal = 0.018f;
    _actionBlendOutReal = fadeOut;
    _actionMaxWeight = 1;
    // Firing skips most of the fade-in: the weight jumps to at least 0.86, so even a single shot
    // shows.
    _actionBlend = std::max(_actionBlend, refreshed ? 0.96f : 0.86f);
}

void PdeSkeletonAnimator::NotifyContinuousFireStopped() {
    const bool spinsDown = eng::startsWithCaseless(WeaponAnimSet, "machinegun_08") ||
                           eng::startsWithCaseless(WeaponAnimSet, "machinegun_09");
    // Winding down may replace a shot or fill an empty action layer, but it does not cut short
    // another kind of action.
    if (spinsDown && (!_actionClip || _actionClip->Is(ClipTrait::Shoot)))
        TriggerActionOverlay(
            "stdshootstop",
            {.speedMultiplier = 1.05f, .blendIn = 0.06f, .blendOut = 0.16f, .maxBlendWeight = 0.88f});
}

void PdeSkeletonAnimator::TriggerGrenadeThrowAction(Occupation occupation) {
    // Other players throw with their weapon in hand, whose own clip would show a shot or a slash.
    const bool holdsGrenade = eng::startsWithCaseless(WeaponAnimSet, "grenade_");
    const ClipRecord thrown =
        LoadFirstClip({holdsGrenade ? WeaponClipPath(WeaponAnimSet, "stdshoot") : std::string(),
                       WeaponClipPath("grenade_01", "stdshoot"), WeaponClipPath("grenade_52", "stdshoot")});
    if (thrown) {
        EnsureBaseClip();
        return StartAction(thrown, {.speedMultiplier = 1.06f, .blendIn = 0.04f, .blendOut = 0.14f});
    }
    const Occupation kind = occupation > Occupation::None ? occupation : EffectiveOccupation();
    constexpr const char* clips[] = {"hv_shoot_grenade", "pt_shoot_grenade", "st_shoot_grenade"};
    const bool petal = !_activeWeaponModelId.empty() && IsMechanicalPetalGrenadeModel(_activeWeaponModelId);
    // The range test comes before the index, as the table has only three entries. Without such a
    // clip the throw ends as the ordinary stdshoot overlay.
    const ClipRecord own = kind <= Occupation::Assassin && !petal
                               ? LoadOrGetClip(ChibiClipPath(clips[NumberOf(kind)]))
                               : nullptr;
    if (!own) return TriggerActionOverlay("stdshoot", {.speedMultiplier = 1.1f});
    EnsureBaseClip();
    StartAction(own,
                {.speedMultiplier = 1.08f, .blendIn = 0.04f, .blendOut = 0.14f, .maxBlendWeight = 0.95f});
}

bool PdeSkeletonAnimator::PlayOriginalGesture(std::string_view gestureKey) {
    const std::string key = eng::lower(eng::trim(gestureKey));
    if (key.empty()) return false;
    const std::string path = key.starts_with("animation/") ? key
                             : key.starts_with("dance")    ? AvatarClipPath(key)
                                                           : GestureClipPath(key);
    ClipRecord clip = LoadFirstClip({path, AvatarClipPath(key), ChibiClipPath(key)});
    if (!clip) return false;
    // A clip from elsewhere plays as a gesture, as a private copy under the gesture's name.
    if (!eng::equalCaseless(clip->Name, path)) clip = RenamedClip(*clip, path);
    _continuousShootKeepAliveTimer = 0;
    _playingShowroomMenuFlourish = false;
    EnsureBaseClip();
    StartAction(clip, {.fullBody = true, .blendIn = 0.08f, .blendOut = 0.16f});

    if (const auto face = object().get<FaceExpression>()) {
        // The first matching group sets the face: pity or help gives 2 and 2, and a key in no
        // group keeps 1 and 0. The expression is given at least 1.6 s, even for a shorter clip.
        int eyes = 1, mouth = 0;
        if (HasAny(key, {"pity", "help"}))
            eyes = mouth = 2;
        else if (HasAny(key, {"defiance", "charge"}))
            eyes = mouth = 3;
        else if (HasAny(key, {"disdain"}))
            mouth = 2;
        face->SetExpressionState(eyes, mouth, std::max(clip->Duration(), 1.6f));
    }
    return true;
}

bool PdeSkeletonAnimator::TriggerAvatarTryOnReaction(std::string_view reactionKey) {
    const std::string key = eng::lower(eng::trim(reactionKey));
    if (key.empty()) return false;
    const std::string path = key.starts_with("card_")
                                 ? fmt::format("animation/character/card/{}.anim.cache", key)
                                 : AvatarClipPath(key);
    const ClipRecord clip = LoadFirstClip({path, AvatarClipPath("character_change")});
    if (!clip) return false;
    EnsureBaseClip();
    StartAction(clip, {.fullBody = true, .lockLegsWhenMoving = true, .blendIn = 0.06f, .blendOut = 0.16f});
    return true;
}

void PdeSkeletonAnimator::SnapshotCurrentPoseForActionRetrigger() {
    if (Rig.BoneTransforms.empty()) return;
    _actionRetriggerFrom = _lastPureBone;
    _actionRetriggerTimer = kActionRetriggerCrossfadeDur;
}

void PdeSkeletonAnimator::CancelActiveGestureIfInterrupted() {
    if (!IsGestureActionActive()) return;
    SnapshotCurrentPoseForActionRetrigger();
    ClearAction();
    _crossfadeTimer = _activeCrossfadeDur = 0.14f;
    // With no live clip to fade from, the blend starts from the pose frozen below. That pose is
    // read from the bones as they stand, so the gesture is still part of it; a null bone is
    // skipped and keeps its earlier entry.
    _prevLiveClip = nullptr;
    for (std::size_t i = 0; i < Rig.BoneTransforms.size(); ++i) {
        if (const eng::Object* bone = Rig.BoneTransforms[i])
            _blendFrom.Set(i, bone->localPosition(), bone->localRotation());
    }
}

void PdeSkeletonAnimator::TriggerProceduralRecoilImpulse(float strength) {
    // Kicks add up to a ceiling: at strength 1 each adds 0.55, so two give 1.1 and a third stops
    // at 1.35 if nothing has died away in between.
    _motion.proceduralRecoilKick = eng::clampLow(
        _motion.proceduralRecoilKick + 0.55f * eng::clampLow(strength, 0.25f, 1.8f), 0.0f, 1.35f);
}

void PdeSkeletonAnimator::SetRollYawOffset(float yawOffsetDeg) {
    _rollYawOffsetDeg = eng::clampLow(yawOffsetDeg, -50.0f, 50.0f);
    // A roll under way keeps its offset. Otherwise a request near zero brings the applied one back
    // by 20 degrees per call, so 50 degrees take three calls.
    if (std::abs(yawOffsetDeg) < 0.01f && !IsRollActionActive())
        _currentRollYawOffsetDeg = eng::moveTowardsAngle(_currentRollYawOffsetDeg, 0, 20);
}

void PdeSkeletonAnimator::TriggerMeleeSpin(float sign) {
    // Called again, the spin starts over with its full time; a sign of zero counts as positive.
    _meleeSpinTimer = _meleeSpinDuration = 0.34f;
    _meleeSpinSign = sign >= 0 ? 1.0f : -1.0f;
}

} // namespace lumivex
