#pragma once

#include "battle/arena/combat_rays.h"
#include "battle/arena/navigation.h"
#include "battle/arena/visibility.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "content/maps/map_nav_data.h"
#include "content/teams.h"
#include "engine/geometry.h"
#include "engine/random.h"
#include "engine/render.h"
#include "tests/support/battle_match.h"

#include <cmath>
#include <limits>

namespace lumivex {

/// Plays the local hero through the touch input: it walks to the mode's objective or to the nearest enemy,
/// shoots whom it sees and presses the objective button. Only its view is turned directly.
class ScriptedHero {
public:
    explicit ScriptedHero(BattleMatch& match) : _state(match.State()) {}

    /// Keeps the hero at full health and lets it fire three times as fast without ever reloading.
    void MakeChampion() {
        _champion = true;
        for (WeaponSlotDef& weapon : _state.Loadout->WeaponSlots) weapon.FireRate *= 3;
    }

    /// Makes the hero aim beside its enemies most of the time, as a player of average skill does.
    void MakeAverage() { _aimError = 0.75f; }

    /// Makes it miss most of the time at any distance.
    void MakePoor() { _aimError = 1.6f; }

    /// Before each frame.
    void Play() {
        if (_champion && _state.Vitals->PlayerAlive) {
            _state.Vitals->PlayerHp = _state.Vitals->PlayerMaxHp;
            _state.Loadout->ActiveWeapon().CurrentAmmo = _state.Loadout->ActiveWeapon().BaseMagSize;
        }
        const BotActor* visible = NearestEnemy(true);
        if (visible) LookAt(visible->Root->position() + eng::kUp * (0.55f * visible->HitHeight) + AimError());
        Fire(visible != nullptr);
        WalkTo(Goal());

        const ObjectivePrompt& prompt = _state.Goals->Prompt;
        _state.Input->ObjectiveInteractQueued = prompt.CanPlayerInteractObjective &&
                                                !prompt.IsPlayerChannelingObjective &&
                                                !_state.Goals->Treasure.PlayerCarryingTreasure;
    }

    /// The camera stands beside the hero, so a few frames of this bring the crosshair onto the point.
    void LookAt(const glm::vec3& point) {
        const eng::Object& camera = _state.Aim->MainCamera->object();
        const glm::vec3 wanted = glm::normalize(point - camera.position());
        const auto pitchOf = [](const glm::vec3& direction) { return -glm::degrees(std::asin(direction.y)); };
        _state.Aim->Yaw += 0.7f * eng::deltaAngle(eng::yawOf(camera.forward()), eng::yawOf(wanted));
        _state.Aim->Pitch += 0.7f * (pitchOf(wanted) - pitchOf(camera.forward()));
    }

    /// Lets go of the button now and then, for weapons that fire once per press.
    void Fire(bool wanted) { _state.Input->FireHeld = wanted && ++_fireFrames % 8 != 0; }

    /// Along the bots' waypoints where a wall is in the way.
    void WalkTo(const glm::vec3& goal) {
        const glm::vec3 position = _state.Body->Position();
        glm::vec3 next = goal;
        auto& path = _navigator.PathWaypoints;
        if (_state.Arena->ActiveMapNav &&
            IsBotWallBetweenPoints(_state, position + eng::kUp, goal + eng::kUp)) {
            if (path.empty() || ++_walkFrames % 60 == 0)
                ComputeWaypointPath(_state, _navigator, position, goal);
            if (!path.empty()) next = _state.Arena->ActiveMapNav->Waypoints[path.front()].Position;
            if (!path.empty() && eng::flatDistance(position, next) < 1.5f) path.pop_front();
        } else {
            path.clear();
        }
        const glm::vec3 direction =
            eng::euler(0, -_state.Aim->Yaw, 0) *
            SteerBotDirectionAroundObstacles(_state, _navigator, position, next - position);
        const bool arrived = eng::flatDistance(position, goal) < 1;
        _state.Input->JoystickMove = arrived ? glm::vec2(0) : glm::vec2(direction.x, direction.z);
    }

private:
    glm::vec3 AimError() {
        constexpr int kFramesPerCorrection = 8;
        if (_aimError > 0 && ++_aimFrames % kFramesPerCorrection == 0)
            _aimOffset = _random.insideSphere() * _aimError;
        return _aimOffset;
    }

    const BotActor* NearestEnemy(bool visibleOnly) const {
        const glm::vec3 hero = _state.Body->Position();
        const BotActor* nearest = nullptr;
        float best = visibleOnly ? 45 : std::numeric_limits<float>::max();
        for (const BotActor& actor : *_state.Actors) {
            if (!actor.IsPresent() || !IsEnemyOfLocalPlayer(_state, actor) || actor.SpawnProtection > 0)
                continue;
            const glm::vec3 position = actor.Root->position();
            // A boss counts as nearer than its minions, who never run out.
            const float distance = glm::distance(hero, position) - (actor.IsBoss ? 30.0f : 0.0f);
            if (distance >= best) continue;
            if (visibleOnly && !HasCombatWorldLineOfSight(_state, hero + eng::kUp, position + eng::kUp))
                continue;
            nearest = &actor;
            best = distance;
        }
        return nearest;
    }

    glm::vec3 Goal() const {
        const ModeGoals& goals = *_state.Goals;
        if (_state.Setup->SelectedGameMode == GameMode::Domination) return _state.Arena->CaptureCenter;
        for (const CtfFlagpoleState& pole : goals.Flags.CtfPoles) {
            if (pole.OwnerTeam != GoalOwner::Local) return pole.Position;
        }
        if (goals.Treasure.PlayerCarryingTreasure) return goals.Treasure.BlueTreasureVaultGo->position();
        if (goals.Treasure.TreasureChestGo && goals.Treasure.TreasureChestGo->active())
            return goals.Treasure.TreasureChestGo->position();

        const glm::vec3 hero = _state.Body->Position();
        const BotActor* enemy = NearestEnemy(false);
        if (!enemy) return hero;
        const bool inRange = enemy == NearestEnemy(true) && glm::distance(hero, enemy->Root->position()) < 12;
        return inRange ? hero : enemy->Root->position();
    }

    BattleState& _state;
    BotActor _navigator; ///< only holds the path
    bool _champion = false;
    float _aimError = 0;
    glm::vec3 _aimOffset{0};
    eng::Random _random{1};
    int _fireFrames = 0, _walkFrames = 0, _aimFrames = 0;
};

} // namespace lumivex
