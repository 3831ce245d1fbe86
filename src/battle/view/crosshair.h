#pragma once

#include "battle/state/actor_ref.h"
#include "engine/space.h"

namespace lumivex {

class BattleCamera;
struct BattleState;

/// A point on the aim ray.
struct CrosshairPoint {
    glm::vec3 Point{0};
    float Distance = 0; ///< the whole range when nothing is hit
};

/// The ray through the crosshair, and what lies on it. The ray starts at the camera; everything between the
/// camera and the hero is ignored.
class Crosshair {
public:
    Crosshair(BattleState& state, BattleCamera& camera) : _state(state), _camera(camera) {}

    /// `syncCameraFirst` is for a shot: it moves the camera to this frame's angles and hero position, and
    /// ends the view of the hero's front.
    eng::Ray GetExactCrosshairAimRay(const glm::vec3& fallbackOrigin, bool syncCameraFirst);
    /// The distance along the ray from which hits count.
    float NearLimit(const eng::Ray& aimRay) const;

    /// Once per frame, after the camera has moved.
    void RefreshCrosshairEnemyTarget(float dt);
    /// For automatic fire. The range counts from the hero.
    bool HasEnemyInCrosshair(float range);
    CrosshairPoint ResolveCrosshairTargetPoint(const eng::Ray& aimRay, float maxDist);

    /// The target can be damaged where the crosshair is.
    bool HasCrosshairTargetEnemy() const { return _hasDamageableTarget; }
    /// Null without a target; don't keep it beyond the frame.
    const BotActor* CurrentCrosshairTargetEnemy() const { return _target.lock().get(); }
    /// 0 armour, 1 body, 2 weak point; -1 without a target.
    int CurrentCrosshairBossPartKind() const { return _bossPartKind; }

    void ClearTarget() {
        _target.reset();
        _hasDamageableTarget = false;
        _bossPartKind = -1;
    }

private:
    eng::Ray HeroAimRay();

    BattleState& _state;
    BattleCamera& _camera;
    ActorRef _target;
    bool _hasDamageableTarget = false;
    int _bossPartKind = -1;
};

} // namespace lumivex
