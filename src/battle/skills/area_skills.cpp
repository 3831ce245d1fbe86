/*
 * Applies a player's area skills to the actors around him: heals, shields, speed, life transfer
 * and the shockwave. The hero's own cast and the repeated cast of a remote player run through the
 * same methods; a SkillCaster tells them apart. Repeat turns a received action back into such a
 * call, with the strength worked out from level and maximum health. Each method walks the shared
 * actor list, filters by team and distance, changes the actor and passes the result to the senders
 * for the room.
 */
#include "battle/skills/area_skills.h"

#include "battle/arena/boss_hit_shapes.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/props.h"
#include "battle/effects/vfx.h"
#include "battle/effects/visible_actions.h"
#include "battle/skills/skill_steps.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "battle/state/match_setup.h"
#include "engine/geometry.h"
#include "net/room_actions.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>

namespace lumivex {

namespace {

constexpr LevelTable<float> kCureHeal{600, 700, 800, 900, 1000};
constexpr LevelTable<float> kShockwaveEnergy{12, 13, 14, 16, 18};
constexpr LevelTable<float> kShieldAmount{600, 700, 800, 1000, 1200};
constexpr LevelTable<float> kShieldFractionOfMaxHp{0.21f, 0.24f, 0.27f, 0.30f, 0.33f};
constexpr LevelTable<float> kSpeedBoostSeconds{3, 4, 5, 6, 7};
constexpr LevelTable<float> kTransferFactor{0.8f, 0.98f, 1.16f, 1.34f, 1.52f};

constexpr float kBuffRadius = 8, kTransferRadius = 10, kRegenerationRadius = 6.5f;
constexpr float kRegenerationSpeedSeconds = 1.8f;

/// A living actor for which this client speaks.
bool IsConcerned(const SkillCaster& caster, const BotActor& actor) {
    // A remote caster's own client already tells the other players, so a repeated cast skips them
    // and reaches the rest, such as bots. For the hero's own cast the second test lets everyone
    // through.
    return actor.IsPresent() && !(caster.IsRemote && actor.IsRemoteOnlinePlayer);
}

bool IsAllyNear(const SkillCaster& caster, const BotActor& actor, float radius) {
    // The caster himself stands in range too and is told apart by the address of his root object.
    return actor.IsPresent() && actor.Team == caster.Team && actor.Root.get() != &caster.Root &&
           glm::distance(actor.Root->position(), caster.Root.position()) <= radius;
}

} // namespace

float CureHeal(int level) { return AtLevel(kCureHeal, level); }

// The larger of a fixed amount and a share of the caster's health. With 600 points and a share of
// 0.21, a maximum of 2000 gives 420 and so 600, while 4000 gives 840.
float ShieldPoints(int level, float casterMaxHp) {
    const int ofMaxHp = eng::roundEven(casterMaxHp * AtLevel(kShieldFractionOfMaxHp, level));
    return std::max(AtLevel(kShieldAmount, level), static_cast<float>(ofMaxHp));
}

float SpeedBoostSeconds(int level) { return AtLevel(kSpeedBoostSeconds, level); }
float TransferCost(float casterMaxHp) { return casterMaxHp * 0.1f; }
// The heal is a multiple of what the caster pays. At 5000 maximum health the cost is 500; factor
// 0.8 heals 400 and factor 1.52 heals 760.
float TransferHeal(int level, float casterMaxHp) {
    return TransferCost(casterMaxHp) * AtLevel(kTransferFactor, level);
}

// The defaults of SkillCaster supply the local team and a caster who is not remote. The hero's
// object must exist, as it is dereferenced.
SkillCaster HeroAsCaster(const BattleState& state) { return {.Root = *state.Body->PlayerGo}; }

int AreaSkills::DetailOf(int skillId) const {
    if (skillId == kSkillHealingBeacon) return LearnedSpecialSkillLevel(*_state.Setup, kSkillHealingAegis);
    if (skillId != kSkillConduction) return 0;
    const BotActor* ally = FindWeakestAlly();
    // Shifted by one so that 0 can mean "no bot": NPC 0 is announced as 1, and Repeat subtracts it
    // again. An online player as the ally also gives 0, because TransferLife sends him his heal
    // directly.
    return ally && !ally->IsRemoteOnlinePlayer ? 1 + ally->SyncedNpcId : 0;
}

void AreaSkills::Repeat(const BotActor& actor, const SkillAction& cast) {
    if (!actor.Root) return;
    const int level = cast.Level;
    // Marked as remote, which makes IsConcerned pass over the online players.
    const SkillCaster caster{.Root = *actor.Root, .Team = actor.Team, .IsRemote = true};
    switch (cast.SkillId) {
    case kSkillCure:
        return Cure(caster, CureHeal(level));
    case kSkillShield:
        return Shield(caster, ShieldPoints(level, actor.MaxHp));
    case kSkillGallop:
        return SpeedUp(caster, SpeedBoostSeconds(level));
    case kSkillConduction:
        // He has chosen the ally by what his screen shows.
        if (cast.Detail > 0) {
            BotActor* bot = _state.Actors->FindSyncedNpc(cast.Detail - 1);
            // The reach is 1.5 * 10 = 15 here, as the bot may stand elsewhere on this client than
            // on the caster's. Presence and team are still checked.
            if (bot && IsAllyNear(caster, *bot, 1.5f * kTransferRadius))
                TransferLife(*bot, TransferHeal(level, actor.MaxHp));
        }
        return;
    case kSkillRegenerationField:
        return Regenerate(caster, level);
    case kSkillShockwave:
        Push(caster, level);
        return;
    default:
        return;
    }
}

void AreaSkills::Cure(const SkillCaster& caster, float heal) {
    for (BotActor& ally : *_state.Actors) {
        if (!IsConcerned(caster, ally) || !IsAllyNear(caster, ally, kBuffRadius)) continue;
        // A deep wound takes its share off the heal: 600 points at a ratio of 0.4 become 360. The
        // reduced amount is also what is sent.
        const float fraction =
            ally.DeepWoundTimer > kConditionActiveAbove ? 1 - ally.DeepWoundHealReduceRatio : 1;
        HealActor(ally, heal * fraction);
        ShowEffectOn(_effects, *ally.Root, kHealVfx, 0.9f);
        SendBuffToAlly(_state, ally, kSkillCure, heal * fraction, 0);
    }
}

void AreaSkills::Shield(const SkillCaster& caster, float points) {
    for (BotActor& ally : *_state.Actors) {
        if (!IsConcerned(caster, ally) || !IsAllyNear(caster, ally, kBuffRadius)) continue;
        ally.BeginShield(points, kShieldSeconds);
        _effects.Actions().GiveBuff(ally, VisibleBuff::Shield, kShieldSeconds);
        SendBuffToAlly(_state, ally, kSkillShield, points, kShieldSeconds);
    }
}

// Speed has no strength, just a duration, so the amount sent is 0.
void AreaSkills::SpeedUp(const SkillCaster& caster, float seconds) {
    for (BotActor& ally : *_state.Actors) {
        if (!IsConcerned(caster, ally) || !IsAllyNear(caster, ally, kBuffRadius)) continue;
        _effects.Actions().GiveBuff(ally, VisibleBuff::Speed, seconds);
        SendBuffToAlly(_state, ally, kSkillGallop, 0, seconds);
    }
}

/// The first of equals.
BotActor* AreaSkills::FindWeakestAlly() const {
    const SkillCaster hero = HeroAsCaster(_state);
    BotActor* weakest = nullptr;
    for (BotActor& ally : *_state.Actors) {
        // An ally without maximum health is left out before the division below.
        if (!IsAllyNear(hero, ally, kTransferRadius) || ally.MaxHp <= 0) continue;
        // Fractions are compared, not points: 300 of 1000 is weaker than 250 of 500. The strict
        // comparison keeps the earlier ally on a tie.
        if (!weakest || ally.Hp / ally.MaxHp < weakest->Hp / weakest->MaxHp) weakest = &ally;
    }
    return weakest;
}

void AreaSkills::TransferLife(BotActor& ally, float heal) {
    HealActor(ally, heal);
    ShowEffectOn(_effects, *ally.Root, kConductionHealVfx, 0.95f);
    ShowEffectOn(_effects, *ally.Root, kLifeBloodVfx, 0.9f, 0.85f);
    SendBuffToAlly(_state, ally, kSkillConduction, heal, 0);
}

void AreaSkills::Regenerate(const SkillCaster& caster, int level) {
    // Level 1 heals 50 points, level 5 heals 106.
    const auto heal = static_cast<float>(36 + 14 * level);
    for (BotActor& ally : *_state.Actors) {
        if (!IsConcerned(caster, ally) || !IsAllyNear(caster, ally, kRegenerationRadius)) continue;
        // Taking the maximum keeps a longer speed boost that is already running.
        ally.SpeedTimer = std::max(ally.SpeedTimer, kRegenerationSpeedSeconds);
        HealActor(ally, heal);
        eng::Ref<eng::Object> host = FindBoneByNames(ally.Root, {"back_b", "chest"});
        // A model without either bone carries the effect at its root.
        if (!host) host = ally.Root;
        _effects.Fx().SpawnAuthenticPcVfx(kRegenerationVfx, host->position(),
                                          {.Parent = host, .Scale = 0.82f, .Life = 0.75f});
        // Heal and speed go out as two buffs, the second under the id of the speed skill.
        SendBuffToAlly(_state, ally, kSkillRegenerationField, heal, 0);
        SendBuffToAlly(_state, ally, kSkillGallop, 0, kRegenerationSpeedSeconds);
    }
}

int AreaSkills::Push(const SkillCaster& caster, int level) {
    int reached = 0;
    const glm::vec3 origin = caster.Root.position();
    for (BotActor& enemy : *_state.Actors) {
        if (!IsConcerned(caster, enemy) || enemy.Team == caster.Team) continue;
        // A boss is measured to his closest vulnerable point, since his body can reach well away
        // from his root.
        const glm::vec3 point = enemy.IsBoss ? GetClosestBossVulnerablePoint(_state, enemy, origin).Point
                                             : enemy.Root->position();
        if (!ShockwaveReaches(_state, origin, point, enemy.Root)) continue;
        // A boss is not moved, yet his fire is interrupted and he counts as reached.
        if (!enemy.IsBoss) PushBack(caster, enemy, glm::distance(origin, point), level);
        enemy.BurstShotsRemaining = 0;
        // Delays the next shot to at least 0.65 and leaves a longer wait as it is.
        enemy.FireTimer = std::max(enemy.FireTimer, 0.65f);
        ShowShockwaveHit(_effects, *enemy.Root);
        ++reached;
    }
    return reached;
}

void AreaSkills::PushBack(const SkillCaster& caster, BotActor& enemy, float distance, int level) {
    const glm::vec3 direction = ShockwaveDirection(caster.Root, enemy.Root->position());
    const float fraction = ShockwaveFraction(enemy.WeaponModelId);
    const float lift = fraction * (2.55f + 0.08f * static_cast<float>(level - 1));
    // Force fades with distance to 0.74 at the edge of the radius and no further: half the radius
    // gives 1 - 0.13 = 0.87.
    const float falloff = 1 - 0.26f * std::min(distance / kShockwaveRadius, 1.0f);
    const float force = AtLevel(kShockwaveEnergy, level) * falloff * fraction;
    ThrowBack(enemy, direction * (force * 0.78f), lift);
    // Capped after the throw, so that neither it nor a hop already under way can exceed these
    // limits.
    enemy.HopVelY = std::min(enemy.HopVelY, 3.45f);
    enemy.HopOffsetY = std::min(enemy.HopOffsetY, 0.44f);
    // The room gets the force before the factor 0.78 and the lift before the caps.
    SendShockwaveToRoom(_state, enemy, direction, force, lift);
}

} // namespace lumivex
