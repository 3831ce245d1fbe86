/*
 * Poses a wing on its owner's back once a frame, from flags that the owner sets beforehand.
 * StepFlap aligns the wing with the back bone and updates the effects, then either steps a clip on
 * the wing's skeleton or, without one, moves the whole object by a sine wave. The rest transform
 * has to be captured before the first alignment, because alignment overwrites it and later steps
 * build on the captured values. On the clip path, a change of state looks up the first candidate
 * clip that the archives hold.
 */
#include "avatar/wings/wing_flap.h"

#include "content/archive_store.h"
#include "content/data_manager.h"
#include "engine/clock.h"
#include "engine/particles.h"
#include "engine/trail.h"
#include "models/animation/skeleton_animator.h"
#include "models/effects/vfx_player.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

namespace lumivex {

namespace {

using Names = std::vector<std::string_view>;

/// A wing's clips for each state, of which the first that exists plays, and their speed.
struct StateClips {
    Names names;
    bool loop;
    float speed;
};
const StateClips& ClipsOf(WingMotionState state) {
    // Indexed by WingMotionState, so the rows must stay in the enum's order from ShowroomIdle on.
    // None is -1 and must not be passed in; ChooseState never returns it.
    static const StateClips states[] = {
        {{"showidle", "idle", "idle_an", "jump"}, true, 0.85f},
        {{"idle", "idle_an", "showidle", "jump"}, true, 1},
        {{"idle", "idle_an", "showidle", "jump"}, true, 1.1f},
        {{"jumpup", "jump_up", "fly", "jump", "idle", "idle_an"}, false, 1},
        {{"jumpdown", "jump_down", "jumpupdown", "jump", "fly", "idle", "idle_an"}, true, 1},
        {{"fly", "jumpup", "jump_up", "jump", "idle", "idle_an"}, true, 1.16f},
        {{"regain", "idle", "idle_an"}, false, 1},
    };
    return states[static_cast<std::size_t>(state)];
}

/// The flapping of a rigid wing, which has no skeleton.
struct FlapParameters {
    // The frequency is in radians per second: 13.5 makes about 2.1 beats a second. The bob is a
    // distance, while widen and flatten are fractions of the rest scale.
    float frequency, pitch, bob, widen, flatten;
};
constexpr FlapParameters kFlight{13.5f, 6.3f, 0.04f, 0.12f, 0.07f},
    kAirborne{9.5f, 4.55f, 0.04f, 0.12f, 0.07f}, kWalk{5.2f, 2.275f, 0.014f, 0.04f, 0.02f},
    kRest{3.2f, 2.275f, 0.014f, 0.04f, 0.02f};

/// Trails restart at the wing's current position.
void Restart(eng::Object& effect) {
    for (const auto& trail : effect.getAllInSubtree<eng::TrailRenderer>(true)) trail->clear();
    for (const auto& particles : effect.getAllInSubtree<eng::ParticleSystem>(true)) {
        particles->clear();
        if (eng::playing()) particles->play();
    }
}

} // namespace

void WingFlapAnimator::wake() { CaptureRest(); }
void WingFlapAnimator::lateUpdate() { StepFlap(eng::deltaTime()); }

void WingFlapAnimator::CaptureRest() {
    if (_captured) return;
    _captured = true;
    _baseLocalPos = object().localPosition();
    _baseLocalRot = object().localRotation();
    _baseLocalScale = object().localScale();
}

void WingFlapAnimator::StepFlap(float dt) {
    // Covers a step that comes before wake().
    CaptureRest();
    // A zero or tiny step counts as a frame of 0.016, so the wing keeps moving even then. A hitch
    // of 0.3 advances it by just 0.05.
    dt = dt <= 0.0001f ? 0.016f : eng::clampLow(dt, 0.001f, 0.05f);
    AlignWithOwner();
    const bool inAir = IsActiveWingFlight || IsGlidingOrAirborne;
    // Landing starts the timer at 0.36, less this step. With steps of 0.016 it stays above zero
    // for 22 of them, and ChooseState reports LandingRegain for that long unless the owner leaves
    // the ground again.
    _regainTimer = std::max((_wasFlyingOrAirPrev && !inAir ? 0.36f : _regainTimer) - dt, 0.0f);
    _wasFlyingOrAirPrev = inAir;
    ShowEffects();

    if (!WingSkeleton || (WingAnimFolder.empty() && WingToken.empty())) return FlapProcedurally(dt);
    const WingMotionState state = ChooseState();
    // Starting the clip on a change alone keeps it from restarting every frame. _currentState
    // begins as None, so the first step always looks one up.
    if (state != _currentState) {
        _currentState = state;
        PlayClipOf(state);
    }
    WingSkeleton->StepAnimation(dt * ClipsOf(state).speed);
    // Has to follow the animation step, which writes the bone that this corrects.
    PinRootBone();
}

void WingFlapAnimator::AlignWithOwner() {
    const auto back = object().parent();
    const bool onBone = OwnerCharacterRoot && back && back != OwnerCharacterRoot;
    // A skinned board in flight, a roll, and a clip whose name contains "gaddi" keep the wing at
    // its rest transform, fixed to the bone, instead of the partly upright pose below.
    const bool followsBone = onBone && !(IsHoverboard && IsActiveWingFlight && WingSkeleton) &&
                             !(OwnerCharacterSkeleton &&
                               (OwnerCharacterSkeleton->IsRollActionActive() ||
                                eng::containsCaseless(OwnerCharacterSkeleton->ActiveClipName(), "gaddi")));
    if (!followsBone) {
        object().setLocal(_baseLocalPos, _baseLocalRot);
        return;
    }
    const glm::quat upright = OwnerCharacterRoot->rotation(), bent = back->rotation() * _baseLocalRot;
    if (IsHoverboard && IsActiveWingFlight) {
        const glm::vec3 ahead = eng::projectOnPlane(bent * eng::kForward, eng::kUp);
        // When the bone points almost straight up or down, too little of its heading is left on
        // the ground plane to turn by, so the owner's rotation is used.
        const glm::quat level = glm::dot(ahead, ahead) > 0.01f ? eng::lookRotation(ahead) : upright;
        object().setPositionAndRotation(
            OwnerCharacterRoot->position() + level * glm::vec3(0.1f, 0.52f, -0.14f), level);
        return;
    }
    const float pitch = IsActiveWingFlight && !IsHoverboard ? 10 : IsGlidingOrAirborne ? 5 : 0;
    // Takes a fifth of the way towards the bone's rotation, so the wing sways with the torso but
    // stays close to upright.
    const glm::quat rotation = eng::slerp(upright * eng::euler(pitch, 0, 0), bent, 0.2f);
    object().setPositionAndRotation(back->position() + rotation * glm::vec3(0, 0.028f, -0.066f), rotation);
}

void WingFlapAnimator::ShowEffects() {
    // Without active flight, trails wait for a fall faster than 2, so rising or hovering shows
    // none.
    const bool trails =
        IsInBattle && (IsActiveWingFlight || (IsGlidingOrAirborne && OwnerVerticalVelocity < -2));
    for (const auto& trail : FlightTrailVfxRoots) {
        if (!trail || trail->active() == trails) continue;
        trail->setActive(trails);
        if (trails) Restart(*trail);
    }
    const float size = IsActiveWingFlight || IsGlidingOrAirborne ? 0.98f : IsOwnerMoving ? 0.88f : 0.8f;
    for (const auto& ambient : AmbientEquipVfxRoots) {
        if (ambient) ambient->setLocalScale(size);
    }
}

WingMotionState WingFlapAnimator::ChooseState() const {
    // The checks go by priority: flight, air, landing, then ground. Near the top of a jump, at a
    // velocity of 0.5 for example, the wing already counts as falling. A board in active flight
    // has no ascent state.
    if (IsActiveWingFlight)
        return IsRisePhase && !IsHoverboard ? WingMotionState::JumpAscent : WingMotionState::ActiveFlight;
    if (IsGlidingOrAirborne)
        return OwnerVerticalVelocity > 1.25f ? WingMotionState::JumpAscent : WingMotionState::AirborneFall;
    if (_regainTimer > 0) return WingMotionState::LandingRegain;
    if (!IsInBattle) return WingMotionState::ShowroomIdle;
    return IsOwnerMoving ? WingMotionState::GroundRun : WingMotionState::GroundIdle;
}

void WingFlapAnimator::FlapProcedurally(float dt) {
    const FlapParameters& parameters = IsActiveWingFlight    ? kFlight
                                       : IsGlidingOrAirborne ? kAirborne
                                       : IsOwnerMoving       ? kWalk
                                                             : kRest;
    // The phase is summed up instead of computed from the time, so a change of frequency doesn't
    // make the wing jump.
    _phase += dt * parameters.frequency;
    const float s = std::sin(_phase);
    // Replaces the position set by AlignWithOwner, but keeps its rotation and pitches it further.
    // Alignment sets that rotation anew in each step, so the pitch doesn't build up.
    object().setLocal(_baseLocalPos + glm::vec3(0, parameters.bob * s, 0),
                      object().localRotation() * eng::euler(parameters.pitch * s, 0, 0));
    // In flight at s = 1 the wing is 1.12 times as wide and 0.93 times as deep as at rest.
    object().setLocalScale(_baseLocalScale * glm::vec3(1 + parameters.widen * s, 1 + 0.03f * std::cos(_phase),
                                                       1 - parameters.flatten * s));
}

std::string WingFlapAnimator::ResolveFirstExistingWingClip(const Names& candidates) const {
    LumivexDataManager* content = LumivexDataManager::Instance();
    const std::string& folder = WingAnimFolder.empty() ? WingToken : WingAnimFolder;
    if (!content || folder.empty()) return {};
    for (const std::string_view name : candidates) {
        std::string path = fmt::format("animation/character/indie/wing/{}/{}.anim.cache", folder, name);
        if (content->Archives().HasPdeEntry(path)) return path;
    }
    return {};
}

void WingFlapAnimator::PlayClipOf(WingMotionState state) {
    const StateClips& clips = ClipsOf(state);
    // A copy, because the table in ClipsOf is shared by all wings and the name erased below must
    // stay there for the others.
    Names names = clips.names;
    const std::string folder = eng::lower(eng::trim(WingAnimFolder.empty() ? WingToken : WingAnimFolder));
    // The first four wings look better with their usual idle in a showroom.
    const bool firstFour =
        folder == "wing01" || folder == "wing02" || folder == "wing03" || folder == "wing04";
    if (state == WingMotionState::ShowroomIdle && firstFour) names.erase(names.begin());
    const std::string path = ResolveFirstExistingWingClip(names);
    // When no candidate exists, no clip is started and the state still counts as entered, so the
    // lookup isn't repeated every frame.
    if (!path.empty()) WingSkeleton->PlayCustomClipPath(path, clips.loop);
}

/// Wing clips move the root bone away from the back, or flip it.
void WingFlapAnimator::PinRootBone() {
    const BoneRig& rig = WingSkeleton->Rig;
    const int index = rig.SkeletonData ? rig.SkeletonData->BoneIndex("chest") : -1;
    // Bone() has to give null for -1: this check is what guards the reads of SkeletonData below.
    eng::Object* bone = rig.Bone(index);
    if (!bone) return;
    const glm::vec3& rest = rig.SkeletonData->RestLocalPositions[static_cast<std::size_t>(index)];
    const glm::quat& restRotation = rig.SkeletonData->RestLocalRotations[static_cast<std::size_t>(index)];
    // Measured before the position is reset in the next line. With a rest height of 0.1, a clip
    // height of -0.4 counts as displaced, as it lies below -0.35.
    const bool displaced = rest.y <= 0.4f && bone->localPosition().y < rest.y - 0.45f;
    bone->setLocalPosition(rest.y > 0.4f ? glm::vec3(rest.x, 0, rest.z) : rest);
    // In the remaining cases the rotation from the clip is kept.
    if (displaced || eng::angleBetween(restRotation, eng::kIdentity) > 25)
        bone->setLocalRotation(restRotation);
}

void WingFlapAnimator::TriggerTakeoffBurstVfx() {
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!content || WingToken.empty()) return;
    const std::string path = fmt::format("vfx/vfx_{}_explosion.vfx.cache", WingToken);
    const eng::Object& at = FireSocket ? *FireSocket : object();
    if (content->Archives().HasPdeEntry(path))
        PdeVfxPlayer::Spawn(path, at.position(), at.rotation(), nullptr, 0.95f, false, 1.4f);
}

void WingFlapAnimator::SetTransparentRtVfxSuppressed(bool suppressed) {
    // Ambient effects stay as set here, since ShowEffects only scales them. Trails are decided
    // again by the next StepFlap.
    for (const auto& ambient : AmbientEquipVfxRoots) {
        if (ambient) ambient->setActive(!suppressed);
    }
    for (const auto& trail : FlightTrailVfxRoots) {
        if (trail) trail->setActive(!suppressed && IsActiveWingFlight);
    }
}

} // namespace lumivex
