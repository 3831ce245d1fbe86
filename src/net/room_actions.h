#pragma once

#include "content/teams.h"
#include "engine/text.h"
#include "net/room_protocol.h"

#include <optional>
#include <string>
#include <string_view>

/// The kinds of `RoomActionVfx`, with a record for each, which alone knows what the message's fields mean in
/// it. A record becomes the message where one is expected:
///
///     room.SendRoomWorldActionVfx(BossSkillAction{.Skill = skill, .Target = target});
///     room.Send<RoomActionVfx>(SwapAction{.WeaponSlot = 1}); // has no place
///
/// and `ReadAction` turns the message back. The values are then as the other member has sent them.
namespace lumivex {

// Without a place

struct SwapAction {
    static constexpr const char* Kind = "swap";
    int WeaponSlot = 0;

    operator RoomActionVfx() const { return {.kind = Kind, .wpnSlot = WeaponSlot}; }
    static SwapAction Of(const RoomActionVfx& m) { return {m.wpnSlot}; }
};

struct ReloadAction {
    static constexpr const char* Kind = "reload";
    int WeaponSlot = 0;

    operator RoomActionVfx() const { return {.kind = Kind, .wpnSlot = WeaponSlot}; }
};

struct RollAction {
    static constexpr const char* Kind = "roll";
    int WeaponSlot = 0;
    glm::vec3 Direction{0}; ///< none from older clients

    operator RoomActionVfx() const { return {.kind = Kind, .wpnSlot = WeaponSlot, .dir = Direction}; }
    static RollAction Of(const RoomActionVfx& m) { return {m.wpnSlot, m.dir.value_or(eng::kZero)}; }
};

struct GestureAction {
    static constexpr const char* Kind = "gesture";
    int Index = 0; ///< in `OfficialOriginalAvatarGestures`
    int WeaponSlot = 0;

    operator RoomActionVfx() const { return {.kind = Kind, .skillId = Index, .wpnSlot = WeaponSlot}; }
    static GestureAction Of(const RoomActionVfx& m) { return {m.skillId, m.wpnSlot}; }
};

/// Nothing to see: how many assists the sender has in this match.
struct AssistsAction {
    static constexpr const char* Kind = "assists";
    int Count = 0;
    int WeaponSlot = 0;

    operator RoomActionVfx() const { return {.kind = Kind, .skillId = Count, .wpnSlot = WeaponSlot}; }
    static AssistsAction Of(const RoomActionVfx& m) { return {m.skillId, m.wpnSlot}; }
};

// With a place: what a hero throws and casts, what stays on the field, what bots do

/// Something that the hero or a bot of the host's has launched and that flies until a `BlastAction` ends it.
/// Older clients know only the grenades that heroes throw. They ignore all else, which is a `VisibleAction`.
struct LaunchAction {
    static constexpr const char* Kind = "grenade";
    static constexpr int kGrenade = 0; ///< the `ExplosionKind`
    int BotId = -1;                    ///< the synced id of the bot; negative for the hero
    int WeaponSlot = 0;                ///< of the hero
    std::string Model;
    glm::vec3 Start{0};
    glm::vec3 Velocity{0};        ///< or only a direction, of length 1
    std::optional<int> Explosion; ///< its `ExplosionKind`; none from older clients, which don't send the rest
    float Gravity = 0;
    float Radius = 0; ///< of the blast
    bool Poisons = false;

    operator RoomActionVfx() const;
    static LaunchAction Of(const RoomActionVfx& m);
};

/// The hero casts a skill, or one of his passive skills acts.
struct SkillAction {
    static constexpr const char* Kind = "skill";
    int SkillId = 0;
    int WeaponSlot = 0;
    int Level = 0;   ///< 0 isn't told; a received one is from 1 to 5
    int Detail = 0;  ///< a beacon's aegis level, or 1 + the synced id of the bot that gets a life transfer
    std::string Bow; ///< in place of the level: the model with which older clients show a volley of arrows
    glm::vec3 Position{0};
    glm::vec3 Direction{0};

    operator RoomActionVfx() const;
    static SkillAction Of(const RoomActionVfx& m);
};

/// Something that one client alone has placed, such as what its bots or its grenades leave.
struct FieldAction {
    static constexpr const char* Kind = "field";
    /// What thrown items leave. Everything else goes by the id of its skill.
    static constexpr int kSmoke = 301, kMagnetic = 302;
    int What = 0;
    RoomTeam OwnerTeam = RoomTeam::None;
    int Level = 1;
    glm::vec3 Position{0};

    operator RoomActionVfx() const;
    static FieldAction Of(const RoomActionVfx& m);
};

/// A trap, beacon or gas cloud for which the sender's client acts, for whoever has come since it was placed.
/// The others already show it.
struct StandingAction {
    static constexpr const char* Kind = "standing";
    int SkillId = 0;
    RoomTeam BotTeam = RoomTeam::None; ///< none for what the sender himself has placed
    int Level = 1, AegisLevel = 0;
    int Number = 0; ///< tells the sender's apart
    float Life = 0; ///< seconds left
    float Hp = 0;
    glm::vec3 Position{0};

    operator RoomActionVfx() const;
    static StandingAction Of(const RoomActionVfx& m);
};

/// A trap or beacon that the sender has hit.
struct DeployableTarget {
    int SkillId = 0;
    int OwnerSlot = 0; ///< 0 for a bot
    glm::vec3 Position{0};
};

struct DeployableHitAction {
    static constexpr const char* Kind = "field_hit";
    DeployableTarget Target;
    int Damage = 0;

    operator RoomActionVfx() const;
    static DeployableHitAction Of(const RoomActionVfx& m);
};

struct DeployableDestroyedAction {
    static constexpr const char* Kind = "field_destroyed";
    DeployableTarget Target;

    operator RoomActionVfx() const;
    static DeployableDestroyedAction Of(const RoomActionVfx& m);
};

/// The explosion of what the hero or a bot of the host's has launched.
struct BlastAction {
    static constexpr const char* Kind = "blast";
    int Explosion = 0; ///< its `ExplosionKind`
    int BotId = -1;
    glm::vec3 Position{0};

    operator RoomActionVfx() const {
        return {.kind = Kind, .skillId = Explosion, .wpnSlot = BotId + 1, .pos = Position};
    }
    static BlastAction Of(const RoomActionVfx& m) {
        return {m.skillId, m.wpnSlot - 1, m.pos.value_or(eng::kZero)};
    }
};

/// What a bot of the host's does, or what the hero does beside his skills. The others only show it.
struct VisibleAction {
    static constexpr const char* Kind = "bot_buff";
    // What is no skill.
    static constexpr int kLaunch = 500, kShieldEnds = 501, kDashStart = 502, kRollLeft = 503,
                         kRollRight = 504, kClaw = 505, kMotherTread = 506, kGardenerShriek = 507,
                         kFishermanMeal = 508, kDashSlash = 509, kSaviourRises = 510, kMedicine = 511;
    int What = 0;   ///< one of these, or the id of a skill
    int BotId = -1; ///< its synced id; negative for the hero
    glm::vec3 Target{0};

    operator RoomActionVfx() const {
        return {.kind = Kind, .skillId = What, .wpnSlot = BotId, .pos = Target};
    }
    static VisibleAction Of(const RoomActionVfx& m) {
        return {m.skillId, m.wpnSlot, m.pos.value_or(eng::kZero)};
    }
};

struct BossSkillAction {
    static constexpr const char* Kind = "boss_skill";
    int Skill = 0; ///< its `BossSkillKind`
    glm::vec3 Target{0};

    operator RoomActionVfx() const { return {.kind = Kind, .skillId = Skill, .pos = Target}; }
    static BossSkillAction Of(const RoomActionVfx& m) { return {m.skillId, m.pos.value_or(eng::kZero)}; }
};

struct BossRocketAction {
    static constexpr const char* Kind = "boss_rocket";
    glm::vec3 Target{0};

    operator RoomActionVfx() const { return {.kind = Kind, .pos = Target}; }
    static BossRocketAction Of(const RoomActionVfx& m) { return {m.pos.value_or(eng::kZero)}; }
};

/// Whether the message is of one of these kinds.
template <class... Actions> bool IsAction(const RoomActionVfx& message) {
    return (eng::equalCaseless(message.kind, Actions::Kind) || ...);
}

/// Empty for a message of another kind.
template <class Action> std::optional<Action> ReadAction(const RoomActionVfx& message) {
    return IsAction<Action>(message) ? std::optional(Action::Of(message)) : std::nullopt;
}

template <> std::optional<LaunchAction> ReadAction(const RoomActionVfx& message);

} // namespace lumivex
