#pragma once

namespace lumivex {

class ActorsFacade;
class CombatFacade;
class EffectsFacade;
struct BattleState;
struct BotActor;
struct RoomAllyBuff;
struct RoomCombatDamage;
struct RoomKnockback;

/// What other members do to each other and to the local hero: hits, kills, buffs and pushes. The attacker's
/// client and the service have decided them already.
class RemoteCombat {
public:
    RemoteCombat(BattleState& state, EffectsFacade& effects, ActorsFacade& actors, CombatFacade& combat)
        : _state(state), _effects(effects), _actors(actors), _combat(combat) {}

    /// The local hero takes the damage through its own defences, and alone decides whether it dies.
    void HandleRemoteCombatDamagePacket(const RoomCombatDamage& hit);
    /// Only from a member of the local side or the host.
    void HandleRemoteAllySkillBuff(const RoomAllyBuff& buff);
    /// Only from a member of the room.
    void HandleRemotePlayerKnockback(const RoomKnockback& knockback);

private:
    void Kill(BotActor& victim, const RoomCombatDamage& hit);
    void AnnounceKill(const RoomCombatDamage& hit, const BotActor* victim, int localSlot);
    void Heal(const RoomAllyBuff& buff);
    bool IsHeroInPlay() const;

    BattleState& _state;
    EffectsFacade& _effects;
    ActorsFacade& _actors;
    CombatFacade& _combat;
};

} // namespace lumivex
