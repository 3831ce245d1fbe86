/*
 * Lays out a practice course in front of the hero and leads him through six steps, from moving to
 * touching a reward chest. Building picks the most open direction and sets targets, gate and chest
 * along it at 6.2, 13.2 and 19.5 units. After that, each frame refreshes the prompt, tests the
 * current step and moves on by at most one. `TutorialGoal` holds the step, its timer, the target
 * count and the built objects, so the course has to be built before progress is updated. The last
 * step pays the rewards and ends the match as won.
 */
#include "battle/modes/tutorial.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/prop_fitting.h"
#include "battle/arena/ground.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/match_end.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/props.h"
#include "battle/effects/vfx.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "engine/geometry.h"
#include "engine/physics.h"
#include "progression/game_systems.h"
#include "progression/wallet.h"

#include <algorithm>
#include <array>

namespace lumivex {

namespace {

/// Values of `TutorialGoal::TutorialStep`.
enum Step { kStepMove, kStepAim, kStepFire, kStepFly, kStepSkill, kStepChest };

// The prompt for aiming names 3 targets in its text, and the row in `BuildTargets` is centred for
// exactly three, so both depend on this number.
constexpr int kTargets = 3;
// Directions that are free for at least this distance count as equally open.
constexpr float kProbeLength = 18;

// Rewritten on each update, because the shooting prompt contains the number of targets left. A
// step outside the six leaves the old text in place.
void WritePrompt(TutorialGoal& course) {
    std::string& prompt = course.TutorialPromptText;
    switch (course.TutorialStep) {
    case kStepMove:
        prompt = "BƯỚC 1/6: Kéo Joystick bên trái để di chuyển nhân vật tiến lên sân tập!";
        break;
    case kStepAim:
        prompt = "BƯỚC 2/6: Vuốt màn hình bên phải để xoay tâm ngắm vào 3 Bia Tập Bắn!";
        break;
    case kStepFire:
        prompt = eng::format("BƯỚC 3/6: Bấm BẮN / ỐNG NGẮM hạ gục {0} Bia Tập Bắn để mở Cổng Gỗ!",
                             course.TutorialTargetsAlive);
        break;
    case kStepFly:
        prompt = "BƯỚC 4/6: Bấm nút BAY để bung Cánh 3D bay qua Cổng Gỗ!";
        break;
    case kStepSkill:
        prompt = "BƯỚC 5/6: Chạm Ô Vũ Khí đổi súng hoặc bấm KỸ NĂNG để thi triển chiêu thức!";
        break;
    case kStepChest:
        prompt = "BƯỚC 6/6: Chạm Rương Kho Báu Tân Thủ phía trước để nhận quà & hoàn tất!";
        break;
    default:
        break;
    }
}

eng::Ref<eng::Object> PlacePropOrCube(std::string_view model, eng::Object* parent, const glm::vec3& position,
                                      const glm::vec3& facing) {
    eng::Ref<eng::Object> prop = InstantiatePropNoCollider(model);
    // The cube stands in for a model that can't be had, so the gate and the chest still exist as
    // goals for their steps.
    if (!prop) prop = CreateColoredShape(eng::Shape::Cube, "Cube", nullptr, eng::Color());
    prop->setParent(parent, eng::Keep::Local);
    // Set after the parent, since attaching with `Keep::Local` would otherwise shift a position
    // that was already placed in the world.
    prop->setPositionAndRotation(position, eng::lookRotation(facing));
    return prop;
}

void AddTargetModels(eng::Object& target) {
    if (const auto stand = InstantiatePropNoCollider("mesh/prop/guntarget/obbase"))
        stand->setParent(&target, eng::Keep::Local);
    if (const auto board = InstantiatePropNoCollider("mesh/prop/guntarget/obtarger06")) {
        board->setParent(&target, eng::Keep::Local);
        board->setLocalPosition({0, 0.85f, 0});
        return;
    }
    // Only a missing board is replaced by the disc; a missing stand is simply left out. The
    // quarter turn about the x axis makes the flat face look along the target's forward direction.
    const auto disc = CreateColoredShape(eng::Shape::Cylinder, "Disc", &target, {0.95f, 0.28f, 0.24f, 1});
    disc->setLocal(eng::kUp, eng::euler(90, 0, 0));
    disc->setLocalScale({0.95f, 0.08f, 0.95f});
}

} // namespace

std::string_view GetTutorialHintKey(const BattleState& state) {
    if (!state.Match->IsNoviceTutorialBattle) return {};
    constexpr std::array<std::string_view, 6> kKeys{"move", "aim", "fire", "fly", "skill", "chest"};
    const int step = state.Goals->Tutorial.TutorialStep;
    // Steps 0 to 4 pick their own key. Anything else falls back to "chest", so the index stays
    // inside the array: 5, 7 and -1 all give "chest".
    return kKeys[step >= kStepMove && step < kStepChest ? step : kStepChest];
}

void Tutorial::BuildNoviceTutorialCourse() {
    eng::Object* hero = _state.Body->PlayerGo;
    // Checked before the course is reset, so a call without hero or battle root changes nothing.
    if (!hero || !_state.Match->BattleRoot) return;
    TutorialGoal& course = _state.Goals->Tutorial;
    course = {};
    course.TutorialTargetsAlive = kTargets;
    WritePrompt(course);

    // Chosen before anything is built, so the probing rays can't hit the course's own pieces.
    const glm::vec3 forward = MostOpenDirection();
    // Aim, body and object get the same angle; otherwise the hero would look one way and stand
    // another.
    _state.Aim->Yaw = _state.Motion->CharacterBodyYaw = eng::yawOf(forward);
    hero->setRotation(eng::euler(0, _state.Aim->Yaw, 0));
    BuildTargets(hero->position(), forward);
    BuildGate(hero->position(), forward);
    BuildChest(hero->position(), forward);
}

// Sends twelve rays, 30 degrees apart, and takes the direction with the longest free way. The
// first ray points to the arena's centre, or along the hero's own facing if he stands within half
// a unit of it.
glm::vec3 Tutorial::MostOpenDirection() const {
    const eng::Object& hero = *_state.Body->PlayerGo;
    const glm::vec3 toCenter = eng::flat(_state.Arena->CaptureCenter - hero.position());
    const glm::vec3 preferred =
        eng::normalizeSafe(eng::lengthSquared(toCenter) < 0.25f ? hero.forward() : toCenter);

    glm::vec3 best = preferred;
    // Below any possible distance, so the first ray is accepted even if it is blocked at once.
    float longest = -1;
    for (int degrees = 0; degrees < 360; degrees += 30) {
        const glm::vec3 direction = eng::euler(0, static_cast<float>(degrees), 0) * preferred;
        eng::Hit hit;
        const bool blocked = eng::raycast({hero.position() + eng::kUp * 0.95f, direction}, kProbeLength, hit);
        const float free = blocked ? hit.distance : kProbeLength;
        // Ties keep the earlier direction. If the ray to the centre is free for 9 units and those
        // at 30 and 60 degrees for 18, the one at 30 wins.
        if (free <= longest) continue;
        longest = free;
        best = direction;
    }
    return best;
}

// Used for each piece separately, because the ground may have another height at each of their
// distances.
glm::vec3 Tutorial::GroundAt(const glm::vec3& point) const {
    return SnapGroundLocal(_state, point, _state.Arena->FloorY, kFreeGroundSearch);
}

void Tutorial::BuildTargets(const glm::vec3& start, const glm::vec3& forward) {
    TutorialGoal& course = _state.Goals->Tutorial;
    const glm::vec3 right = glm::cross(eng::kUp, forward);
    for (int i = 0; i < kTargets; ++i) {
        const auto target =
            eng::Object::create(eng::format("TutorialTarget_{0}", i), _state.Match->BattleRoot);
        // For `i` = 0, 1 and 2 the sideways offsets are -1.9, 0 and 1.9. The targets face back
        // towards the hero.
        target->setPositionAndRotation(
            GroundAt(start + forward * 6.2f + right * (1.9f * static_cast<float>(i - 1))),
            eng::lookRotation(-forward));
        AddTargetModels(*target);
        course.TutorialTargets.push_back(target);
        // `TutorialObjects` collects all pieces of the course, while `TutorialTargets` holds only
        // these three.
        course.TutorialObjects.push_back(target);
    }
}

void Tutorial::BuildGate(const glm::vec3& start, const glm::vec3& forward) {
    TutorialGoal& course = _state.Goals->Tutorial;
    // The point midway between the two wings, which also serves as a goal of the flying step. The
    // wings stand 1.15 units to either side of it.
    course.TutorialWaypointPos = GroundAt(start + forward * 13.2f);
    const glm::vec3 center = course.TutorialWaypointPos + eng::kUp * 0.05f;
    const glm::vec3 toRight = glm::cross(eng::kUp, forward) * 1.15f;
    eng::Object* root = _state.Match->BattleRoot;
    course.TutorialGateLeft =
        PlacePropOrCube("mesh/prop/gate/novdoorwood_l", root, center - toRight, forward);
    course.TutorialGateRight =
        PlacePropOrCube("mesh/prop/gate/novdoorwood_r", root, center + toRight, forward);
    course.TutorialObjects.push_back(course.TutorialGateLeft);
    course.TutorialObjects.push_back(course.TutorialGateRight);
}

void Tutorial::BuildChest(const glm::vec3& start, const glm::vec3& forward) {
    const glm::vec3 position = GroundAt(start + forward * 19.5f);
    const auto chest = PlacePropOrCube(kTreasureChestModel, _state.Match->BattleRoot, position, -forward);
    chest->setName("TutorialRewardChest");
    chest->setLocalScale(1.35f);
    // Attached after the chest has been scaled, and with `Keep::World`, so the beacon keeps its
    // own size and place instead of growing by 1.35.
    _effects.Fx()
        .CreateVfxBeaconQuad(position + eng::kUp * 0.14f,
                             {"vfx/textures/halo_life.dds", {1, 0.85f, 0.22f, 0.92f}, 4.8f})
        ->setParent(chest, eng::Keep::World);
    _state.Goals->Tutorial.TutorialChestTr = chest;
    _state.Goals->Tutorial.TutorialObjects.push_back(chest);
}

void Tutorial::UpdateTutorialProgress(float dt, const glm::vec2& move, const glm::vec2& look) {
    if (!_state.Match->IsNoviceTutorialBattle) return;
    TutorialGoal& course = _state.Goals->Tutorial;
    // Counts from the start of the step, including this frame, and goes back to 0 when the next
    // one begins.
    course.TutStepTimer += dt;
    WritePrompt(course);
    if (!IsStepDone(move, look)) return;
    if (course.TutorialStep == kStepChest) {
        Complete();
        return;
    }
    // The gate's own cue marks the end of the shooting.
    auto* sound = MobileSoundSynthesizer::Instance();
    if (sound && course.TutorialStep != kStepFire) sound->PlayUiClick();
    course.TutStepTimer = 0;
    ++course.TutorialStep;
}

// Judges the current step from this frame's input and state. An unknown step is never done, so the
// course would stay there.
bool Tutorial::IsStepDone(const glm::vec2& move, const glm::vec2& look) const {
    const TutorialGoal& course = _state.Goals->Tutorial;
    const auto distanceTo = [&](const glm::vec3& point) {
        return glm::distance(_state.Body->Position(), point);
    };
    switch (course.TutorialStep) {
    case kStepMove: {
        const auto& spawns = _state.Arena->BlueSpawns;
        const bool leftSpawn = !spawns.empty() && distanceTo(spawns.front()) >= 2.2f;
        // The stick has to be moved in this very frame. The timer runs with or without input, so
        // after 0.9 seconds one frame of movement is enough; before that the hero must be 2.2
        // units from the first blue spawn.
        return glm::length(move) > 0.25f && (course.TutStepTimer >= 0.9f || leftSpawn);
    }
    case kStepAim:
        // Passes by itself after 3 seconds, even without any look input.
        return glm::length(look) > 2 || course.TutStepTimer >= 3;
    case kStepFire:
        return course.TutorialTargetsAlive <= 0;
    case kStepFly: {
        const WingState& wing = _state.Motion->Wing;
        // Walking to the gate is enough as well, so a player who doesn't use the wings can still
        // go on.
        return wing.IsWingFlying || wing.IsGliding || distanceTo(course.TutorialWaypointPos) <= 2.2f;
    }
    case kStepSkill:
        // Looks at the present state, not at a change: a weapon chosen earlier, or a cooldown
        // still running from an earlier skill, completes the step at once.
        return _state.Loadout->ActiveWeaponSlot != 0 ||
               std::ranges::max(_state.Loadout->SkillCooldowns) > 0.05f;
    case kStepChest:
        return course.TutorialChestTr && distanceTo(course.TutorialChestTr->position()) <= 3.4f;
    default:
        return false;
    }
}

// Without the game systems there are no rewards, but the match still ends as won. Listeners are
// notified once, after all amounts have been added.
void Tutorial::Complete() {
    if (auto* systems = LumivexGameSystems::Instance()) {
        systems->HasCompletedNovicePrompt = true;
        Earn(systems->LocalGold, 5000);
        Earn(systems->BronzeKeys(), 2);
        Earn(systems->SilverKeys(), 1);
        systems->NotifyChanged();
    }
    // From here on `UpdateTutorialProgress` returns at once, so a later frame can't pay the
    // rewards again while the hero still stands at the chest.
    _state.Match->IsNoviceTutorialBattle = false;
    _combat.End().FinishMatch(true);
}

} // namespace lumivex
