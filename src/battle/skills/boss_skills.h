#pragma once

#include "engine/space.h"

#include <optional>
#include <string_view>

namespace eng {
class Object;
}

namespace lumivex {

struct BattleState;
struct BotActor;
struct RoomActionVfx;
class HeroDamage;
class PdeSkeletonAnimator;
class Projectiles;
class Vfx;
class VisibleActions;

inline constexpr float kBossShieldHp = 3200;

/// In the order of the boss's cycle.
enum class BossSkillKind { Volley = 0, Shockwave = 1, Ultimate = 2, Shield = 3 };

/// The first of the skill's clips that the animator's set has, else "stdshoot". The animator may be none.
std::string_view ResolveAuthenticBossSkillClip(const PdeSkeletonAnimator* anim, BossSkillKind kind);

/// Where its rockets leave.
glm::vec3 BossMuzzle(const BotActor& boss);

/// The skill cycle of a raid boss and its rockets, with the effects of its family. The guests of a room play
/// copies of what the host reports. Their rockets hurt nobody, since the host reports the hits, but a
/// shockwave and an ultimate hurt the hero of each client that shows them.
class BossSkills {
public:
    BossSkills(BattleState& state, Vfx& vfx, VisibleActions& actions, HeroDamage& heroDamage,
               Projectiles& projectiles)
        : _state(state), _vfx(vfx), _actions(actions), _heroDamage(heroDamage), _projectiles(projectiles) {}

    /// Every frame for each living boss. A skill that is due waits for a target within 60 m.
    void UpdateBossRaidCombatSkills(BotActor& boss, const eng::Object* target, float bestDist, float dt);
    /// Without a target the skill is aimed straight ahead.
    void CastBossRaidSkillVisual(BotActor& boss, const eng::Object* target, BossSkillKind kind);
    void CastSkillAt(BotActor& boss, const std::optional<glm::vec3>& target, BossSkillKind kind);
    void LaunchRocket(BotActor& boss, const glm::vec3& muzzle, const glm::vec3& target);

private:
    struct Cast;

    bool IsCopy() const;
    void Report(const RoomActionVfx& action) const;
    void CastVolley(const Cast& cast);
    void CastShockwave(const Cast& cast);
    void CastUltimate(const Cast& cast);
    void CastShield(const Cast& cast);
    void Show(std::string_view effect, const glm::vec3& point, float scale,
              const glm::quat& rotation = eng::kIdentity);
    void HurtHeroNear(const Cast& cast, const glm::vec3& center, float radius, int damage);

    BattleState& _state;
    Vfx& _vfx;
    VisibleActions& _actions;
    HeroDamage& _heroDamage;
    Projectiles& _projectiles;
};

} // namespace lumivex
