/*
 * Prepares a skeleton for playback, reacts to weapon and stance changes, and reports on the
 * running action. Setup builds the rig first, because the grip refresh samples an idle clip
 * against it. A new weapon stores its set, drops the old grips, measures new ones and then
 * restarts the base clip where that clip depends on the weapon. A free function starts clips on
 * the animators found below a weapon socket.
 */
#include "models/animation/skeleton_animator.h"

#include "content/data_manager.h"

#include <fmt/format.h>

#include <algorithm>

namespace lumivex {

PdeSkeletonAnimator::PdeSkeletonAnimator() {
    // No two actors breathe or sway in sync.
    _actorPhaseOffset = static_cast<float>(id() % 997) * 0.0193f;
}
PdeSkeletonAnimator::~PdeSkeletonAnimator() = default;

bool PdeSkeletonAnimator::InitializeFromPde(std::string_view skelVirtualPath) {
    const bool human = eng::endsWithCaseless(skelVirtualPath, "basemodel.skel.cache");
    Rig.IsNonHumanSkeleton = !human;
    SkeletonRecord skeleton = LoadOrGetSkeleton(skelVirtualPath);
    if (!skeleton) return false;
    Rig = BuildBoneRig(object(), std::move(skeleton), human);

    // The pose buffers start with one entry per bone, since Pose::Set writes by bone index without
    // growing the vectors.
    const Pose rest{Rig.SkeletonData->RestLocalPositions, Rig.SkeletonData->RestLocalRotations};
    _blendFrom = _lastPureBone = _smoothedJoint = _actionRetriggerFrom = rest;
    _hasSmoothedJointState = false;
    _facts.contentVersion = 0;
    PrewarmWeaponAnimSet(WeaponAnimSet);
    RefreshCachedWeaponGripFromIdle();
    return true;
}

void PdeSkeletonAnimator::RefreshCachedWeaponGripFromIdle() {
    if (!Rig.SkeletonData || Rig.IsNonHumanSkeleton) return;
    const auto idleOf = [](std::string_view set) { return LoadOrGetClip(WeaponClipPath(set, "stdidle")); };
    // Tries the weapon's own set, then its family's substitute, then a general idle. If none
    // loads, the previous grips stay.
    ClipRecord idle = idleOf(WeaponAnimSet);
    if (!idle) idle = idleOf(ResolveWeaponFamily8WayFallback(WeaponAnimSet));
    if (!idle) idle = ResolvePreferredBaseIdleClip();
    if (idle) _grips.RefreshCachedWeaponGripFromIdle(Rig, SampleOf(idle, 0), Facts().held);
}

void PdeSkeletonAnimator::SetWeaponAnimFolderFromModel(std::string_view weaponModelId) {
    const bool sameModel = eng::equalCaseless(weaponModelId, _activeWeaponModelId);
    _activeWeaponModelId = weaponModelId;
    const std::string set = ResolveWeaponAnimFolder(weaponModelId);
    PrewarmWeaponAnimSet(set);
    // Selecting the same weapon again must not restart the running clip, so only a missing right
    // grip is measured.
    if (sameModel && eng::equalCaseless(WeaponAnimSet, set)) {
        if (!_grips.HasRightGrip()) RefreshCachedWeaponGripFromIdle();
        return;
    }
    WeaponAnimSet = set;
    // The refresh overwrites a grip only if the idle gives a plausible one, so the old weapon's
    // grip must be dropped first.
    _grips.Forget();
    RefreshCachedWeaponGripFromIdle();
    _locoSecondaryClip = nullptr;
    _locoSecondaryWeight = 0;

    // The dead keep their death clip through a weapon change. A run continues at its current phase
    // in the new set.
    if (!_baseClip || LiesDead()) return;
    if (!_baseClip->Is(ClipTrait::ThirdPerson) && !_baseClip->Is(ClipTrait::Chibi)) return;
    if (!_inCombatStance && _baseClip->Is(ClipTrait::Lobby))
        PlayAvatarShowroomIdle("stdidlemenu");
    else if (_baseClip->Is(ClipTrait::Running))
        PlayWeaponState(_lastRunClip, true, true);
    else
        PlayWeaponState("stdidle", _baseLoop);
}

void PdeSkeletonAnimator::SetInCombatStance(bool inCombat) {
    if (inCombat == _inCombatStance) return;
    _inCombatStance = inCombat;
    if (!Rig.SkeletonData) return;
    RefreshCachedWeaponGripFromIdle();
    if (inCombat && _baseClip && _baseClip->Is(ClipTrait::Chibi)) PlayWeaponState("stdidle", _baseLoop);
}

bool PdeSkeletonAnimator::LiesDead() const { return _baseClip && _baseClip->Is(ClipTrait::Death); }

bool PdeSkeletonAnimator::ActionRuns(ClipTrait trait) const {
    return _actionClip && _actionClip->Is(trait) && _actionTime < _actionClip->Duration();
}

bool PdeSkeletonAnimator::IsFullBodyActionLockingLegs() const {
    return _actionClip && _actionFullBody && (_actionLockLegsWhenMoving || !_motion.isLocomotionMoving);
}

float PdeSkeletonAnimator::ActiveActionRemaining() const {
    if (!_actionClip) return 0;
    // Clip seconds become real seconds: a 1.2 s clip, 0.4 s in and at speed 2, has 0.4 s left. The
    // floor of 0.1 prevents division by zero.
    return std::max((_actionClip->Duration() - _actionTime) / std::max(_actionSpeed, 0.1f), 0.0f);
}

void TriggerEquippedWeaponPropClip(const eng::Object* weaponSocket, std::string_view actionState, bool loop,
                                   float speed) {
    if (!weaponSocket || actionState.empty()) return;
    constexpr std::string_view mark = "_PropKey_";
    for (const auto& animator : weaponSocket->getAllInSubtree<PdeSkeletonAnimator>()) {
        const std::string& name = animator->object().name();
        // The text after the mark names the clip folder, so a_PropKey_b gives b.
        const std::size_t key = name.find(mark);
        std::string folder;
        if (key != std::string::npos)
            folder = name.substr(key + mark.size());
        else if (eng::containsCaseless(name, "grenade"))
            folder = "grenade_52";
        else
            continue;
        const auto path = [&](std::string_view clip) {
            return fmt::format("animation/prop/thirdperson/male/{}/{}.anim.cache", folder, clip);
        };
        // A one-shot action gets a looping idle beneath it, to which the prop returns when the
        // action ends.
        animator->PlayDirectVirtualClip(path(loop ? actionState : "idle"), true, false);
        if (!loop)
            animator->TriggerActionClipPath(
                path(actionState),
                {.fullBody = true, .speedMultiplier = speed, .blendIn = 0.05f, .blendOut = 0.12f});
    }
}

} // namespace lumivex
