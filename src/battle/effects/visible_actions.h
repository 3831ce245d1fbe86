#pragma once

#include "engine/space.h"

#include <vector>

namespace eng {
class Object;
}

namespace lumivex {

struct BattleState;
struct BotActor;
class DashTrails;
class SkillClips;
class Vfx;

/// What lasts on somebody for a while.
enum class VisibleBuff { Shield, BossShield, Speed, Conduction, Rage, FireAura, LightningAura };

/// Between two waves of an aura.
inline constexpr float kFireAuraSeconds = 0.9f, kLightningAuraSeconds = 1.65f;
/// How far these skills reach enemies, in metres from the hero.
inline constexpr float kTransferBlastRange = 8, kFireAuraRange = 5, kBarrierBlastRange = 5;

/// What heroes and bots do in sight of everybody: the clip, sound and effects of each action are one row of a
/// table, and so are the effects of each buff. The client that runs a hero or bot shows his actions and tells
/// the room of them; the others show the same row on his copy. An action is the id of a skill or one of
/// `VisibleAction` (`net/room_actions.h`). Damage, heals and pushes are left to the caller.
class VisibleActions {
public:
    VisibleActions(BattleState& state, Vfx& vfx, SkillClips& clips, DashTrails& trails)
        : _state(state), _vfx(vfx), _clips(clips), _trails(trails) {}

    /// Every action with a row.
    static std::vector<int> All();

    /// A skill that the hero casts, of which `SkillAction` tells the room.
    void ShowCast(int skillId);
    /// Anything else that the hero does.
    void Perform(int action);
    /// Only tells of what the hero has shown in a way of his own.
    void Tell(int action);
    /// What a bot does. Some actions have a target.
    void Perform(BotActor& bot, int action, const glm::vec3& target = eng::kZero);
    /// What another client's hero or bot has done, on its copy.
    void Repeat(BotActor& copy, int action, const glm::vec3& target = eng::kZero);

    /// One for each host and buff: a second call replaces the first.
    void ShowBuff(eng::Object* host, VisibleBuff buff, float seconds);
    void HideBuff(const eng::Object* host, VisibleBuff buff);
    /// Starts the actor's timer, too. The longer time stays.
    void GiveBuff(BotActor& actor, VisibleBuff buff, float seconds);
    void EndShield(BotActor& actor);

private:
    struct Figure;

    Figure Hero() const;
    void Show(const Figure& by, int action, const glm::vec3& target);
    void ShowOnEnemies(const Figure& by, int action);
    void PlaySound(const Figure& by, int action) const;
    void KeepAura(eng::Object& host, VisibleBuff aura, float seconds);

    BattleState& _state;
    Vfx& _vfx;
    SkillClips& _clips;
    DashTrails& _trails;
};

} // namespace lumivex
