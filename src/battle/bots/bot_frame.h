#pragma once

namespace lumivex {

struct BattleState;
struct BotActor;
struct BotFrameRates;
struct BotStep;
class ActorLife;
class ActorStatus;
class BotBody;
class BotChoices;
class BotFire;
class BotMoves;
class BotTargets;
class MutantClaws;
class SkillsFacade;
class SyncFacade;

/// The frame of every actor: its status, its behaviour where this client runs it, its death and respawn.
class BotFrame {
public:
    struct Steps {
        ActorStatus& Status;
        BotTargets& Targets;
        BotFire& Fire;
        BotChoices& Choices;
        MutantClaws& Claws;
        BotMoves& Moves;
        BotBody& Body;
    };

    BotFrame(BattleState& state, ActorLife& life, SkillsFacade& skills, SyncFacade& sync, const Steps& steps)
        : _state(state), _life(life), _skills(skills), _sync(sync), _steps(steps) {}

    /// Actors that appear meanwhile act from the next frame on. The order turns round every frame: the list
    /// holds one side after the other, and whoever acts first has an advantage.
    void UpdateBots(float dt);

    void ResetForMatch() { _lastActsFirst = false; }

private:
    void UpdateDead(BotActor& actor, float dt, bool simulatedHere);
    void Simulate(BotActor& bot, const BotFrameRates& rates);
    /// False when the bot's frame ends without its body moving.
    bool Behave(BotStep& step);

    BattleState& _state;
    ActorLife& _life;
    SkillsFacade& _skills;
    SyncFacade& _sync;
    Steps _steps;
    bool _lastActsFirst = false;
};

} // namespace lumivex
