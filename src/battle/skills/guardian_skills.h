/*
 * Declares the guardian's casts and the services they work through; only the arrow volley is split
 * further, into describing its arrow and showing the shot.
 */
#pragma once

#include "engine/space.h"

namespace lumivex {

struct BattleState;
struct ProjectileLaunch;
class AreaSkills;
class Crosshair;
class EffectsFacade;
class HeroHands;
class OrdnanceFacade;

/// What the guardian's active skills do once `SkillCasting` has allowed the cast.
class GuardianSkills {
public:
    struct Dependencies {
        EffectsFacade& Effects;
        Crosshair& Targeting;
        HeroHands& Hands;
        OrdnanceFacade& Ordnance;
        AreaSkills& Area;
    };
    GuardianSkills(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    void CastCure(int level);
    void CastShockwave(int level);
    void CastArrowVolley(int level);
    void CastHealingBeacon(int level);

private:
    void ShowVolley(const ProjectileLaunch& arrow, const glm::vec3& muzzle, const glm::vec3& direction);
    ProjectileLaunch DescribeVolleyArrow() const;

    BattleState& _state;
    // A copy of the struct, but its members are references: the struct passed in may be a
    // temporary, while the services must outlive this object.
    Dependencies _uses;
};

} // namespace lumivex
