/*
 * Drives the infection mode from the countdown through the outbreak to the end of the match. The
 * regular update leads: at zero it has bots turned into mutants, later it drops supply crates,
 * counts both sides into the score, makes the local player a hero when few humans are left and
 * finishes the match when one side is gone. The host converts, counts and decides, while a guest
 * runs the timers and reads the score. ResetForMatch matters because the hero's stick overwrites a
 * slot of the loadout.
 */
#include "battle/modes/zombies.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/actor_factory.h"
#include "battle/actors/actor_kinds.h"
#include "battle/actors/actors_facade.h"
#include "battle/actors/hero_buffs.h"
#include "battle/actors/hero_hands.h"
#include "battle/actors/prop_fitting.h"
#include "battle/arena/ground.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/match_end.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/props.h"
#include "battle/effects/vfx.h"
#include "battle/effects/visible_actions.h"
#include "battle/modes/pickups.h"
#include "battle/modes/roster.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/state/synced_id.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapon_specs.h"
#include "battle/weapons/weapons_facade.h"
#include "content/catalogs/model_catalog.h"
#include "content/data_manager.h"
#include "content/weapon_class.h"
#include "net/battle_room.h"
#include "net/room_actions.h"

#include <algorithm>
#include <string>
#include <utility>

namespace lumivex {

namespace {

constexpr float kSupplyDropInterval = 26;
// Compared with the number of all pickups, not just of the crates made here.
constexpr std::size_t kMaxSupplies = 6;
// Counted from zero: the toast for the player calls it slot 3.
constexpr int kHeroWeaponSlot = 2;

/// Shows the living of both sides as the score. Returns the mutants that live or wait to respawn.
int CountSides(BattleState& state) {
    // A mutant that is down but not executed for good is missing from the score yet counts in the
    // result. With one alive, one waiting and one executed, the score shows 1 and the function
    // returns 2.
    int humans = state.Vitals->PlayerAlive ? 1 : 0, livingMutants = 0, remainingMutants = 0;
    for (const BotActor& actor : *state.Actors) {
        if (!actor.IsMutant) {
            // A living bot that is neither a mutant nor an ally counts for no side.
            if (actor.Alive && actor.IsAlly()) ++humans;
            continue;
        }
        if (actor.Alive) ++livingMutants;
        if (!actor.PermanentlyExecuted) ++remainingMutants;
    }
    state.Match->ScoreBlue = humans;
    state.Match->ScoreRed = livingMutants;
    return remainingMutants;
}

/// The beaten ones stay in the list.
bool HasMutants(const BattleState& state) {
    for (const BotActor& actor : *state.Actors) {
        if (actor.IsMutant) return true;
    }
    return false;
}

// The ModelId is also the mark by which ResetForMatch recognises the stick in the slot.
WeaponSlotDef HeroStick() {
    return {.DisplayName = "Đại Lực Thủy Thủ (Hero)",
            .ModelId = std::string(kHeroStickId),
            .WeaponClass = WeaponClass::Knives,
            .KillIconPath = std::string(kKillIconClaw),
            .BaseDamage = 1250,
            .FireRate = 2.2f,
            .BaseMagSize = 1,
            .CurrentAmmo = 1,
            .ReloadSeconds = 0.5f,
            .Range = 3.3f};
}

} // namespace

void Zombies::ResetForMatch() {
    WeaponSlotDef& slot = _state.Loadout->WeaponSlots[kHeroWeaponSlot];
    // Puts the old weapon back just if the stick is still there, so a slot that has been refitted
    // meanwhile keeps its new weapon. The stored copy is dropped in either case.
    if (_replacedWeapon && slot.ModelId == kHeroStickId) slot = *_replacedWeapon;
    _replacedWeapon.reset();
}

void Zombies::UpdateAuthenticZombieModeLifecycle(float dt) {
    if (_state.Match->IsMatchEnded) return;
    ZombieGoal& goal = _state.Goals->Zombies;
    // A guest takes the beginning, the counts and the end from the host.
    const bool decides = IsRoomAuthority(_state);
    if (!goal.ZombieInfectionStarted) {
        // On a guest the countdown stops at zero and waits there, since the next line lets the
        // host alone start the outbreak.
        goal.ZombiePreInfectionCountdown = std::max(0.0f, goal.ZombiePreInfectionCountdown - dt);
        if (decides && goal.ZombiePreInfectionCountdown <= 0.01f) TriggerAuthenticZombieOutbreak();
    } else {
        goal.ZombieSupplyDropTimer -= dt;
        if (goal.ZombieSupplyDropTimer <= 0) {
            // Set before the drop, which may be refused, so a map full of pickups waits another 26
            // s for the next try.
            goal.ZombieSupplyDropTimer = kSupplyDropInterval;
            SpawnZombieAirDropSupplyCrate();
        }
    }

    // A host may leave before his successor, who has just joined, has seen his mutants.
    if (decides && goal.ZombieInfectionStarted && !HasMutants(_state)) ConvertMothers();
    // On a guest the zero means unknown, not beaten, which is why the test for the end asks for
    // decides first.
    const int remainingMutants = decides ? CountSides(_state) : 0;
    // Before the outbreak there are no mutants, and the test below would take that for a finished
    // match.
    if (!goal.ZombieInfectionStarted) return;
    const int humans = _state.Match->ScoreBlue;
    // The condition can hold for many frames; the function itself lets the change through once.
    if (humans <= MostHeroes(_state.Setup->SelectedZombieSubMode)) TransformLocalPlayerIntoZombieHero();
    // The argument looks at the mutants alone, so it is true even if the last human fell in the
    // same frame as the last mutant.
    if (decides && (remainingMutants == 0 || humans == 0)) _combat.End().FinishMatch(remainingMutants == 0);
}

// The flag is set first, so a second call does nothing. On a guest this brings the flag, the
// morale, the sound and the toast, but converts nobody.
void Zombies::TriggerAuthenticZombieOutbreak() {
    ZombieGoal& goal = _state.Goals->Zombies;
    if (goal.ZombieInfectionStarted) return;
    goal.ZombieInfectionStarted = true;
    goal.ZombiePreInfectionCountdown = 0;
    ++goal.ZombieSurvivorMoraleStacks; // A late joiner has counted the victims already.

    if (IsRoomAuthority(_state)) {
        ConvertMothers();
        // Refreshes the score at once, so that it doesn't go on counting the new mutants as
        // humans.
        CountSides(_state);
    }
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayBossCue(true);
    _state.Events->OnSupplyPickupToast.raise(
        _state.Setup->SelectedZombieSubMode == kZombieWerewolfNight
            ? "ĐÊM HUYẾT NGUYỆT: Người Sói đã biến hình săn mồi!"
            : "BÙNG PHÁT SINH HÓA: Thủ Lĩnh Zombie đã xuất hiện! Sĩ khí chiến binh +12%!");
}

// Wants one bot from a list of up to five actors and two from a longer one; the first becomes the
// Mother, the second a Follower. With eight plain bots, entries 0 and 1 of the list are taken.
void Zombies::ConvertMothers() {
    const int wanted = _state.Actors->Count() > 5 ? 2 : 1;
    int converted = 0;
    const auto infect = [&](BotActor& bot) {
        _actors.Factory().InfectSurvivor(bot, converted++ == 0 ? Infection::Mother : Infection::Follower);
    };
    for (int i = 0; i < _state.Actors->Count() && converted < wanted; ++i) {
        BotActor& actor = _state.Actors[i];
        if (!actor.IsMutant && !actor.IsRemoteOnlinePlayer) infect(actor);
    }
    // One converted bot is enough even where two were wanted. New bots are made just if there was
    // none to convert and no mutant exists. Their ids are built from 0 and then 1, since converted
    // is read before infect raises it.
    if (converted > 0 || HasMutants(_state)) return;
    // The members of a room stay human. If they have taken every place, the mutants come in addition.
    while (converted < wanted)
        infect(_participants.CreateBot(SyncedIdOfBot(RoomTeam::Blue, converted), RandomArenaPoint(_state)));
}

void Zombies::SpawnZombieAirDropSupplyCrate() {
    if (!_state.Match->BattleRoot || _pickups.All().size() >= kMaxSupplies) return;
    const glm::vec3 point = RandomArenaPoint(_state);
    const eng::Ref<eng::Object> crate = eng::Object::create("ZombieSupplyCrate3D", _state.Match->BattleRoot);
    crate->setPosition(point);

    // If neither prop can be had, a plain cube stands in, so the crate can still be seen.
    eng::Ref<eng::Object> model = InstantiateFirstProp({kTreasureChestModel, "mesh/prop/energy/capsule"});
    if (!model) model = CreateColoredShape(eng::Shape::Cube, "Crate", nullptr, eng::Color());
    model->setParent(crate, eng::Keep::Local);
    model->setLocalPosition({0, 0.08f, 0});
    _effects.Fx().SpawnAuthenticPcVfx(kBlueGlowVfx, point + eng::kUp * 0.12f,
                                      {.Parent = crate, .Scale = 0.85f, .Loop = true, .Life = 25});

    _pickups.Add({.Kind = SupplyKind::Ammo,
                  .Label = "Hòm Tiếp Tế Chống Zombie (Đầy Đạn + 20% Sát Thương)",
                  .Go = crate,
                  .BasePos = point,
                  .BoostsDamage = true});
    _state.Events->OnSupplyPickupToast.raise("Hòm Tiếp Tế đã xuất hiện trên bản đồ!");
}

// The order matters: overdrive ends before the health is raised, the magazines are filled before
// the stick takes its slot, and the event follows the exchange so that its listeners find the new
// weapon.
void Zombies::TransformLocalPlayerIntoZombieHero() {
    HeroVitals& vitals = *_state.Vitals;
    eng::Object* hero = _state.Body->PlayerGo;
    // Without a body the flag stays unset, so a later update can try again.
    if (_state.Goals->Zombies.IsLocalPlayerZombieHero || !vitals.PlayerAlive || !hero) return;
    _state.Goals->Zombies.IsLocalPlayerZombieHero = true;

    // Its end would take the health that it has lent from what he gets now.
    if (_state.Status->OverdriveTimer > 0) _actors.Buffs().EndOverdrive();
    // Full health with a maximum of at least 4800: a maximum of 3000 rises to 4800, one of 6000
    // stays.
    vitals.PlayerHp = vitals.PlayerMaxHp = std::max(vitals.PlayerMaxHp, 4800.0f);
    _actors.Buffs().BeginShield(1600, 45);
    auto& slots = _state.Loadout->WeaponSlots;
    for (int slot = 0; slot < kBattleWeaponSlots; ++slot)
        slots[slot].CurrentAmmo = _weapons.Slots().GetEffectiveMagSize(slot);
    auto* content = LumivexDataManager::Instance();
    // If the stick has no usable mesh, he keeps his weapon and _replacedWeapon stays empty, which
    // leaves ResetForMatch nothing to restore.
    if (content && content->Models().HasValidWeaponMesh(kHeroStickId)) {
        _replacedWeapon = std::exchange(slots[kHeroWeaponSlot], HeroStick());
        // Just the weapon in hand needs its model changed now.
        if (_state.Loadout->ActiveWeaponSlot == kHeroWeaponSlot) _actors.Hands().MountActiveWeapon();
        // The HUD reads the slots' icons only on this event.
        _state.Events->OnWeaponSwitched.raise(_state.Loadout->ActiveWeaponSlot,
                                              _state.Loadout->ActiveWeaponName());
        if (BattleRoom* room = ConnectedRoom(_state)) room->SendRoomSyncAppearance();
    }

    _effects.Actions().Perform(VisibleAction::kSaviourRises);
    _state.Events->OnSupplyPickupToast.raise(
        "CHÚA CỨU THẾ GIÁNG LÂM! +85% Sát thương, Khiên 1600 & Gậy Hero Ô 3 kết liễu vĩnh viễn Zombie!");
}

} // namespace lumivex
