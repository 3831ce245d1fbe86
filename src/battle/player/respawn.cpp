/*
 * Takes the hero from his death to his return. While the respawn timer runs, the body drops and is
 * then hidden. When it ends, one frame ends leftover buffs, restores health, weapons and looks,
 * places him at a spawn point and announces him. The announcement must come last because it sends
 * the new position and yaw.
 */
#include "battle/player/respawn.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/actors_facade.h"
#include "battle/actors/hero_buffs.h"
#include "battle/arena/ground.h"
#include "battle/arena/spawns.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "content/game_mode.h"
#include "content/teams.h"
#include "models/animation/skeleton_animator.h"
#include "net/battle_room.h"

namespace lumivex {

void Respawn::Update(float dt) {
    HeroVitals& vitals = *_state.Vitals;
    // This timer covers the visible body and runs beside the respawn timer; the longer of the two
    // doesn't hold up the other.
    if (vitals.PlayerDeathVisualTimer > 0) {
        vitals.PlayerDeathVisualTimer -= dt;
        DropBody(_state, *_state.Body->PlayerGo, _state.Motion->VerticalVel, dt);
        if (vitals.PlayerDeathVisualTimer <= 0) _state.Body->PlayerGo->setActive(false);
    }
    vitals.RespawnTimer -= dt;
    if (vitals.RespawnTimer > 0) return;
    // Needed even if the body was never hidden by the timer above, as other code may have done it;
    // on an active object it changes nothing.
    _state.Body->PlayerGo->setActive(true);
    _actors.Buffs().EndAllOnDeath(); // What has begun since.
    RestoreVitals();
    RestoreLoadout();
    RestoreLook();
    PlaceAtSpawn();
    Announce();
}

// Runs after the buffs have ended, so health is filled to the maximum that holds without them.
void Respawn::RestoreVitals() {
    HeroVitals& vitals = *_state.Vitals;
    vitals.PlayerAlive = true;
    vitals.PlayerDeathVisualTimer = 0;
    vitals.PlayerHp = vitals.PlayerMaxHp;
    vitals.PlayerSpawnProtection = kHeroSpawnProtectionSeconds;
    vitals.IsOutOfBoundsWarning = false;
}

void Respawn::RestoreLoadout() {
    HeroLoadout& loadout = *_state.Loadout;
    loadout.SharedRpgFireCooldownTimer = 0;
    loadout.SkillCooldowns = {};
    _weapons.Slots().RefillAllMagazines();
    // Clears the progress toward the next regenerated round, which would otherwise carry over into
    // a full magazine.
    for (WeaponSlotDef& weapon : loadout.WeaponSlots) weapon.SlotRegenAccum = 0;
}

void Respawn::RestoreLook() {
    const HeroBody& body = *_state.Body;
    // Stealth that ended with the hero's death has left these two hidden.
    if (body.PlayerContactShadow) body.PlayerContactShadow->setActive(true);
    if (body.BattlePet) body.BattlePet->setActive(true);
}

void Respawn::PlaceAtSpawn() {
    const RespawnPoint spawn = SelectAuthenticRespawnPoint(_state, BattleTeam::Local);
    const float yaw = eng::eulerAngles(spawn.Facing).y;
    // The body is moved with its controller, and before the records below are set to match the new
    // place.
    Teleport(*_state.Body->PlayerGo, _state.Body->PlayerCc, spawn.Position);
    _state.Body->PlayerGo->setRotation(spawn.Facing);

    HeroMotion& motion = *_state.Motion;
    // The flight ceiling is measured from `SafeSpawnRefY`. The peak starts at the same height, so
    // the way from the place of death doesn't count as a fall.
    motion.SafeSpawnRefY = motion.AirbornePeakY = spawn.Position.y;
    motion.CharacterBodyYaw = yaw;
    motion.WasAirborneForFall = false;
    motion.BlastLaunchAirTimer = 0;
    // Nothing fades while the hero is dead: the blast that killed him would still throw him.
    motion.SmoothedHorizVel = motion.BlastKnockbackVel = motion.MeleeLungeVel = eng::kZero;
    motion.VerticalVel = 0;

    HeroAim& aim = *_state.Aim;
    aim.Yaw = yaw;
    aim.DisplayRecoilPitch = aim.DisplayRecoilYaw = aim.PendingRecoilClimbPitch = 0;
    // Drops look input that is still waiting, which would turn him away from the spawn's facing.
    aim.PendingLookYaw = aim.PendingLookPitch = 0;
    // Starts the camera pivot at the new height instead of letting it glide there from the old
    // one.
    aim.SmoothedCamPivotY = spawn.Position.y;
}

void Respawn::Announce() {
    const HeroBody& body = *_state.Body;
    if (body.PlayerAnimator) body.PlayerAnimator->PlayWeaponState("stdidle");
    _effects.Fx().AttachTimedPcBuffVfx(body.PlayerGo, kProtectionHaloVfx, kHeroSpawnProtectionSeconds, 0.84f);
    if (MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance()) sound->PlayRevive();

    BattleRoom* room = ConnectedRoom(_state);
    // Without a connected room, or in Park mode, the return stays local.
    if (!room || _state.Setup->SelectedGameMode == GameMode::Park) return;
    room->SendRoomPlayerRespawn(body.Position(), _state.Aim->Yaw);
    room->SendBinaryBattleState(FrameOfStandingHero(_state));
}

} // namespace lumivex
