/*
 * Prepares the local hero for a match in two independent parts. ConfigurePlayerStats puts vitals,
 * loadout timers, input and match counters back to their start values and needs no body. SpawnHero
 * builds the body and runs a chain in which BuildBody fills HeroBody and the later steps read the
 * object, the sockets and the animator from it, so it has to come first. ChooseInitialFacing reads
 * the arena through raycasts and changes no state.
 */
#include "battle/match/hero_spawn.h"

#include "audio/sound_synthesizer.h"
#include "avatar/actors/hero_builder.h"
#include "avatar/companions/pet_companion.h"
#include "avatar/wings/wing_flap.h"
#include "battle/actors/actor_factory.h"
#include "battle/actors/actors_facade.h"
#include "battle/actors/item_cooldowns.h"
#include "battle/actors/wing_switch.h"
#include "battle/arena/combat_rays.h"
#include "battle/arena/scenery_names.h"
#include "battle/arena/spawns.h"
#include "battle/effects/dash_trails.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/props.h"
#include "battle/effects/vfx.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/battle_tables.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/touch_input.h"
#include "battle/view/scope.h"
#include "battle/view/view_facade.h"
#include "battle/weapons/melee_contacts.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "content/maps/map_level.h"
#include "content/occupation.h"
#include "engine/geometry.h"
#include "progression/game_systems.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/stat_formulas.h"

#include <algorithm>
#include <span>

namespace lumivex {

namespace {

constexpr float kStartPitch = 6;
/// The guardian's card whose hand burns.
constexpr int kAvengerCardSid = 100184;

// The point that the hero should face at the start: the capture centre, the boss, or the base of
// the other side. A mode without bases is asked for first, so there the centre is taken even if it
// is a boss mode as well.
glm::vec3 FirstTarget(const BattleState& state) {
    const ArenaLayout& arena = *state.Arena;
    if (HasNoBases(state.Setup->SelectedGameMode)) return arena.CaptureCenter;
    if (IsBossMode(*state.Setup)) return arena.BossSpawn;
    return IsLocalPlayerOnRedMapSide(state) ? arena.BlueBasePos : arena.RedBasePos;
}

// The hero's own parts and air walls do not block the view, and neither does a hit that carries no
// object.
bool IsObstacle(const BattleState& state, const eng::Hit& hit) {
    const eng::Object* object = hit.object();
    return object && !IsPartOf(*object, state.Body->PlayerGo) && !IsAirWallName(object->name());
}

// The distance to the nearest obstacle along the ray, or 48 if there is none. The minimum is taken
// over all hits, so their order does not matter.
float FreeDistance(const BattleState& state, const eng::Ray& ray) {
    float free = 48;
    CombatHits hits;
    for (const eng::Hit& hit : std::span(hits).first(eng::raycastAll(ray, free, hits))) {
        if (IsObstacle(state, hit)) free = std::min(free, hit.distance);
    }
    return free;
}

} // namespace

float ChooseInitialFacing(const BattleState& state, const glm::vec3& spawn, const glm::vec3& target) {
    constexpr int kDirections = 16;
    // The most that looking at the target can add to a score, measured in distance. Straight at
    // the target with 10 free scores 13 and beats a direction at a right angle with 12 free, but
    // loses to one with 14. Directions away from the target get no deduction.
    constexpr float kTargetPreference = 3;
    const glm::vec3 offset = eng::flat(target - spawn), eye = spawn + eng::kUp * 1.15f;
    const float distance = glm::length(offset);
    // Closer than 0.5 the offset is not used as a direction, which also avoids a division by zero
    // when the target lies on the spawn point.
    const glm::vec3 wanted = distance > 0.5f ? offset / distance : eng::kForward;

    eng::Hit ahead;
    // Only 65% of the way is checked, kept between 6.5 and 20: a target 20 away is checked for 13,
    // one 40 away for 20 instead of 26. If nothing blocks that stretch, the hero faces the target
    // exactly, or yaw 0 when both points lie within about 0.22 of each other.
    if (!eng::raycast({eye, wanted}, std::clamp(0.65f * distance, 6.5f, 20.0f), ahead) ||
        !IsObstacle(state, ahead))
        return distance * distance > 0.05f ? eng::yawOf(offset) : 0;

    // Scores cannot be negative, so the first direction replaces this start value.
    float bestYaw = 0, bestScore = -1;
    for (int index = 0; index < kDirections; ++index) {
        // The directions are 22.5 degrees apart, so index 4 gives 90 degrees.
        const float yaw = 360.0f * static_cast<float>(index) / kDirections;
        const glm::vec3 direction = eng::forwardOfYaw(yaw);
        const float score = FreeDistance(state, {eye, direction}) +
                            kTargetPreference * std::max(0.0f, glm::dot(direction, wanted));
        // On a tie the earlier direction stays, which is the one with the smaller yaw.
        if (score <= bestScore) continue;
        bestScore = score;
        bestYaw = yaw;
    }
    return bestYaw;
}

// Class, card and mode must have been selected before, since health and match time are derived
// from them.
void HeroSpawn::ConfigurePlayerStats() {
    ResetVitals();
    ResetLoadoutTimers();
    _folders.Weapons.Slots().RefillAllMagazines();
    _folders.Weapons.Melee().CancelSwing();
    _folders.Effects.Trails().ClearSpurtAfterimageGhosts();
    _folders.Actors.Cooldowns().SyncBattleItemSlotCooldownsFromMap();

    // The held button and its copy from the previous frame are cleared together, so that the two
    // do not differ when the match begins.
    _state.Input->FireHeld = _state.Loadout->FireWasHeldPrev = false;
    _folders.View.Sights().CancelAim();

    MatchProgress& match = *_state.Match;
    match.Kills = match.Deaths = match.Assists = match.KillStreak = 0;
    match.ScoreBlue = match.ScoreRed = 0;
    match.MatchTimeRemaining = GetOfficialMatchDurationSeconds(_state.Setup->SelectedGameMode);
}

// Health is the base of the class plus the bonus of the card, and the bonus is left out when no
// game systems exist. The vitals are replaced as a whole, so what is not named here, such as a
// running buff, returns to its default.
void HeroSpawn::ResetVitals() {
    float maxHp = ClassBaseHp(_state.Setup->SelectedOccupation);
    if (auto* systems = LumivexGameSystems::Instance())
        maxHp += systems->Stats().GetBonusMaxHp(SelectedCardSid(*_state.Setup));
    *_state.Vitals = {
        .PlayerHp = maxHp, .PlayerMaxHp = maxHp, .PlayerSpawnProtection = kHeroSpawnProtectionSeconds};
}

// The loadout is reset field by field and not replaced, because the weapon slots and the active
// slot have to stay: BuildBody reads them to put the weapon into the hero's hand.
void HeroSpawn::ResetLoadoutTimers() {
    HeroLoadout& loadout = *_state.Loadout;
    loadout.SkillCooldowns = {};
    loadout.FireTimer = loadout.SharedRpgFireCooldownTimer = 0;
    loadout.MeleeComboStep = 0;
    loadout.MeleeComboWindowTimer = 0;
    loadout.TempBowVisualActive = loadout.TempSpurtKnifeVisualActive = false;
    loadout.TempBowSkillRestoreTimer = loadout.TempSpurtKnifeTimer = 0;
    _state.Probes->DebugLastMeleeWasBackstab = false;
}

// Place must run before ReleasePet, which puts the pet beside the hero's final position. The
// controller is added last, when the body already stands at its spawn point.
void HeroSpawn::SpawnHero() {
    BuildBody();
    AddCardAura();
    Place(HeroStartPoint(_state));
    ReleasePet();
    StartAnimation();
    // The halo lasts as long as the spawn protection that ResetVitals grants, because both use the
    // same constant. Change them together.
    _folders.Effects.Fx().AttachTimedPcBuffVfx(_state.Body->PlayerGo, kProtectionHaloVfx,
                                               kHeroSpawnProtectionSeconds, 0.84f);
    AddCharacterController();
}

void HeroSpawn::BuildBody() {
    const MatchSetup& setup = *_state.Setup;
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    // Without game systems the weapon is shown at refit level 0.
    const int refitLevel = systems ? systems->Weapons().GetEffectiveVisualRefitLevel(
                                         setup.SelectedOccupation, _state.Loadout->ActiveWeaponSlot)
                                   : 0;
    const BuiltActor hero = BuildAnimatedChibiHero({.Occupation = setup.SelectedOccupation,
                                                    .AvatarCardIndex = setup.SelectedAvatarCardIndex,
                                                    .WeaponId = _state.Loadout->EquippedWeaponId(),
                                                    .WingMeshId = MatchWingMeshId(_state),
                                                    .TeamColor = kLocalSideColor,
                                                    .IsLocalPlayer = true,
                                                    .WeaponRefitLevel = refitLevel});
    // Below BattleRoot the hero's animator and effects are also found by MatchFrame when it pauses
    // the scene. The assignment that follows replaces the whole HeroBody, so shadow, pet and
    // controller of a former hero are no longer referred to until the later steps set them again.
    hero.Root->setParent(_state.Match->BattleRoot, eng::Keep::Local);
    *_state.Body = {.PlayerGo = hero.Root,
                    .PlayerAnimator = hero.Animator,
                    .PlayerWeaponSocket = hero.WeaponSocketR,
                    .PlayerLeftWeaponSocket = hero.WeaponSocketL,
                    .PlayerMuzzleTip = hero.MuzzleTip,
                    .PlayerWingFlap = hero.Root->getInSubtree<WingFlapAnimator>(true)};
}

void HeroSpawn::AddCardAura() {
    if (_state.Setup->SelectedOccupation != Occupation::Guardian ||
        SelectedCardSid(*_state.Setup) != kAvengerCardSid)
        return;
    const HeroBody& body = *_state.Body;
    // Two names are tried, for skeletons that name the right hand differently.
    eng::Ref<eng::Object> hand = FindBoneByNames(body.PlayerGo, {"hand_r", "Bip01 R Hand"});
    // With no such bone the effect hangs on the weapon socket, and without a socket on the hero
    // itself, so it has a parent in every case.
    if (!hand) hand = body.PlayerWeaponSocket ? body.PlayerWeaponSocket : body.PlayerGo;
    _folders.Effects.Fx().SpawnAuthenticPcVfx("vfx/vfx_skill_revengeanger.vfx.cache", hand->position(),
                                              {.Parent = hand, .Scale = 0.9f, .Loop = true});
}

// Body, motion, aim and camera height all start from the same point and yaw. If one of them were
// left out, it would begin the match with a value that does not fit where the hero stands.
void HeroSpawn::Place(const glm::vec3& spawn) {
    HeroBody& body = *_state.Body;
    const float yaw = ChooseInitialFacing(_state, spawn, FirstTarget(_state));
    body.PlayerGo->setPositionAndRotation(spawn, eng::euler(0, yaw, 0));
    body.PlayerContactShadow = AttachContactShadowDisc(body.PlayerGo, 1.48f);
    // Updated here once, so that the shadow already lies right before the first frame of the
    // match.
    UpdateContactShadow(_state, body.PlayerContactShadow, body.PlayerGo, spawn, 1.18f);

    HeroMotion& motion = *_state.Motion;
    motion.SafeSpawnRefY = motion.AirbornePeakY = spawn.y;
    motion.LastSafePlayerPos = spawn;
    motion.CharacterBodyYaw = yaw;
    _state.Aim->Yaw = yaw;
    _state.Aim->Pitch = kStartPitch;
    // The smoothed height starts at its goal, so the camera does not glide there from another
    // height.
    _state.Aim->SmoothedCamPivotY = spawn.y;
}

/// In battle the pet follows at its own pace, so it must not be parented to the hero.
void HeroSpawn::ReleasePet() {
    HeroBody& body = *_state.Body;
    // The hero builder leaves the pet somewhere below the hero, so it is looked up by name.
    // Without one, BattlePet stays null and the controller keeps the empty value from BuildBody.
    body.BattlePet = body.PlayerGo->find("CompanionPet3D");
    if (!body.BattlePet) return;
    body.BattlePetCtrl = body.BattlePet->get<PetCompanionController>();
    body.BattlePet->setParent(_state.Match->BattleRoot, eng::Keep::World);
    // Minus the right vector means 0.78 to the hero's left, slightly raised.
    body.BattlePet->setPosition(body.Position() - body.PlayerGo->right() * 0.78f + eng::kUp * 0.12f);
}

void HeroSpawn::StartAnimation() {
    PdeSkeletonAnimator* animator = _state.Body->PlayerAnimator;
    if (!animator) return;
    animator->SetInCombatStance(true);
    animator->PlayWeaponState("stdidle");
    // The handler uses this object, so the subscription is held in one of its own members. It
    // reads the state at the moment of the step: no sound when the hero is dead, while he rolls,
    // or before the controller exists.
    _footsteps = animator->OnFootPlant.subscribe([this](int) {
        if (!_state.Vitals->PlayerAlive || !_state.Body->PlayerCc || _state.Motion->RollTimer > 0) return;
        if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayFootstep();
    });
}

void HeroSpawn::AddCharacterController() {
    constexpr glm::vec3 kCenter{0, 0.67f, 0};
    constexpr float kRadius = 0.28f, kHeight = 1.32f;
    const eng::Ref<eng::CharacterController> mover =
        _state.Body->PlayerGo->add<eng::CharacterController>(kCenter, kRadius, kHeight);
    mover->stepHeight = 0.46f;
    mover->slopeLimit = 62;
    mover->skin = 0.03f;
    mover->minMoveDistance = 0;
    // Stored after the settings are made. From here on the footstep handler lets steps be heard.
    _state.Body->PlayerCc = mover;
}

} // namespace lumivex
