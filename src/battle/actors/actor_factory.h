#pragma once

#include "content/teams.h"
#include "engine/space.h"

#include <string>
#include <string_view>

namespace lumivex {

struct BattleState;
struct BotActor;
struct BuiltActor;
class EffectsFacade;

inline constexpr eng::Color kLocalSideColor{0.22f, 0.74f, 0.97f, 1};
inline constexpr eng::Color kOpponentSideColor{0.94f, 0.27f, 0.27f, 1};

enum class Infection;
enum class ActorKind { Hero, Boss, Minion, Mutant };

/// Who is to be created.
struct BotRequest {
    std::string Name;
    BattleTeam Team = BattleTeam::Opponents;
    glm::vec3 Spawn{0};
    ActorKind Kind = ActorKind::Hero;
    int Index = 0;      ///< chooses class, weapons, strafing side and the first skill cooldowns
    int CardOffset = 0; ///< chooses a hero's avatar card
    int BossStage = 1;  ///< of bosses and minions
    int MinionArchetype = -1;
    int MutantArchetype = 0;
    RoomTeam CanonicalServerTeam = RoomTeam::None; ///< `None` derives it from `Team`
    int SyncedId = -1;
};

/// The avatar card that an offset chooses, as an index in the content store's list; -1 without cards.
int CardIndexAt(int cardOffset);

/// The sizes of what is attached to an actor's model.
struct ActorFittings {
    float BarHeight = 1.72f;
    float ShadowDiameter = 1.42f;
};

/// Builds actors and exchanges their models and weapons.
class ActorFactory {
public:
    ActorFactory(BattleState& state, EffectsFacade& effects) : _state(state), _effects(effects) {}

    /// The new actor is the last of the list.
    BotActor& CreateBot(const BotRequest& request);
    /// Nothing when the actor holds that weapon already or has no hand for it. Mutants keep their claws.
    void SwitchBotActiveWeapon(BotActor& actor, std::string_view newWeaponId);
    /// The actor keeps its place in the list, its kills and its timers, and joins the opponents.
    void ConvertBotToAuthenticMutant(BotActor& actor, int mutantArchetype, std::string newTitle,
                                     bool isMother);
    /// Makes him the mutant that every client of the room sees. A victim raises the others' morale.
    void InfectSurvivor(BotActor& survivor, Infection infection);
    /// Loads the mutants' models, so that no frame of the match has to.
    void PreloadMutants() const;

    /// Makes a freshly built model the actor's own: below the battle root at the position, with sockets,
    /// bones, a hidden overhead bar and a contact shadow. The caller has destroyed the old model.
    void AdoptModel(BotActor& actor, const BuiltActor& model, const glm::vec3& position,
                    const ActorFittings& fittings = {});

private:
    BuiltActor BuildModel(BotActor& actor, const BotRequest& request) const;

    BattleState& _state;
    EffectsFacade& _effects;
};

} // namespace lumivex
