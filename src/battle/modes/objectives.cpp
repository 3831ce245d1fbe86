/*
 * Passes each frame to the rules of the selected mode and runs the boss arena itself. In the arena
 * the blue score is checked first, as the number of stages beaten. After that the gondola swings
 * and a countdown sets off a shockwave around the bosses present. A press of the HUD's button is
 * only queued here, to be used up when a mode offers the button through OfferObjectiveButton.
 */
#include "battle/modes/objectives.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/boss_stages.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/hero_damage.h"
#include "battle/combat/match_end.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/modes/domination.h"
#include "battle/modes/flags.h"
#include "battle/modes/treasure.h"
#include "battle/modes/zombies.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "battle/state/weapon_titles.h"
#include "content/game_mode.h"
#include "engine/clock.h"

#include <cmath>

namespace lumivex {

namespace {

constexpr float kShockwaveInterval = 8.5f, kShockwaveRadius = 8.5f;
constexpr int kShockwaveDamage = 210;

std::string_view ShockwaveVfx(BossFamily family) {
    switch (family) {
    case BossFamily::HeatSlayer:
        return "vfx/vfx_b2_shock_1.vfx.cache";
    case BossFamily::EnergyCore:
        return "vfx/vfx_b3_electric_field.vfx.cache";
    case BossFamily::LavaLord:
        return "vfx/vfx_boss4_earthquake.vfx.cache";
    default:
        return "vfx/vfx_boss_shockwave.vfx.cache";
    }
}

} // namespace

void Objectives::UpdateModeObjectives(float dt) {
    // Without a hero object no mode's rules run, and the boss countdown stands still too.
    if (!_state.Body->PlayerGo) return;
    switch (_state.Setup->SelectedGameMode) {
    case GameMode::Domination:
        _rules.CapturePoint.Update(dt);
        break;
    case GameMode::CaptureTheFlag:
        _rules.Flagpoles.UpdateCtfDuoQiObjectives(dt);
        break;
    case GameMode::Treasure:
        _rules.Chest.UpdateTreasureSnatchObjectives(dt);
        break;
    case GameMode::Zombie:
        _rules.Infection.UpdateAuthenticZombieModeLifecycle(dt);
        break;
    default:
        if (IsBossMode(*_state.Setup)) UpdateBossArena(dt);
    }
}

void Objectives::RequestObjectiveInteract() { _state.Input->ObjectiveInteractQueued = true; }

void Objectives::UpdateBossArena(float dt) {
    BossGoal& raid = _state.Goals->Boss;
    // A guest sees no boss die by this client's rules; the host's score tells him of the last one.
    if (_state.Match->ScoreBlue >= raid.BossMaxStages) return _combat.End().FinishMatch(true);
    // The place is computed from the clock and not added up frame by frame, so it can't drift: 8.5
    // to either side of the offset point, with a full swing in about 14 seconds.
    if (raid.Boss02GondolaGo) {
        const auto swing = static_cast<float>(8.5 * std::sin(0.45 * eng::gameTime()));
        raid.Boss02GondolaGo->setPosition(_state.Arena->CaptureCenter + kGondolaOffset + eng::kRight * swing);
    }

    // One countdown serves the whole arena, so bosses pulse together. It restarts at the full
    // interval, which drops any overshoot: at -0.1 the next wave still comes 8.5 seconds later.
    raid.BossShockwaveTimer -= dt;
    if (raid.BossShockwaveTimer > 0) return;
    raid.BossShockwaveTimer = kShockwaveInterval;
    for (BotActor& boss : *_state.Actors) {
        if (!boss.IsBoss || !boss.IsPresent()) continue;
        const glm::vec3 position = boss.Root->position();
        _effects.Fx().SpawnAuthenticPcVfx(ShockwaveVfx(ResolveActiveBossFamilyIndex(*_state.Setup)),
                                          position + eng::kUp * 0.25f, {.Scale = 0.95f});
        if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayBossCue(true);
        // The distance includes height, so a hero high enough above the boss is out of reach. Only
        // the local hero is tested; the wave does nothing to bots.
        if (_state.Vitals->PlayerAlive &&
            glm::distance(_state.Body->Position(), position) <= kShockwaveRadius)
            _combat.ToHero().ApplyDamageToPlayer(kShockwaveDamage, boss.Name, kKillIconRocket, position,
                                                 boss.Ref());
    }
}

} // namespace lumivex
