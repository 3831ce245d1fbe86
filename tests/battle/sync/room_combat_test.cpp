/*
 * Checks what one client does to heroes, bots and objects that another client owns: damage,
 * deaths, traps, skills, weapons and gestures. One process plays both seats in turn. A test starts
 * a match as host or guest, drives the battle or raises a room event as though the other member
 * had sent it, and then reads the battle state or the messages put into the room. Several tests
 * record a message in one seat, start again in the other and replay it there, so the receiving
 * code is tested with what the sending code really produces.
 */
#include "battle/combat/actor_damage.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/hero_damage.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/visible_actions.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/player/avatar_gestures.h"
#include "battle/player/player_facade.h"
#include "battle/skills/bot_skills.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_field.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "battle/sync/objective_sync.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapon_specs.h"
#include "battle/weapons/weapons_facade.h"
#include "models/animation/skeleton_animator.h"
#include "models/effects/vfx_instance.h"
#include "net/room_actions.h"
#include "progression/growth/skill_ids.h"
#include "tests/battle/sync/online_match.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <string>

namespace lumivex {
namespace {

/// What one client does to what another one owns.
class RoomCombat : public testing::Test, protected OnlineMatch {
protected:
    using OnlineMatch::Run;

    // Raises the action as the other member's. A recorded action may still name the seat it was
    // sent from, which can be the hero's own after a change of seats, so the sender is
    // overwritten. The parameter is a copy, which leaves the caller's recording as it was.
    void ReceiveAction(RoomActionVfx action) {
        action.slotId = OtherSlot();
        Room.OnRemotePlayerWorldActionVfx.raise(action);
    }

    // Bound once per test, although many tests start several matches, so it relies on State()
    // naming the same object after every start.
    BattleState& state = State();
};

// The copy's shield takes the 300 and falls from 800 to 500, yet the message must still carry 300.
// The owner applies the hit to his own shield; a report of what the copy lost in health would be
// 0. Members and bots are reported with different messages, hence the loop over one of each.
TEST_F(RoomCombat, AHitIsReportedFromBeforeTheCopysShield) {
    StartAs(kGuest, GameMode::TeamBattle, 2);
    MakeDamageExact();
    ReceiveFrame(Standing({3, 0, 0}));
    for (BotActor* victim : {&Other(), &Npc(0)}) {
        victim->SpawnProtection = 0;
        victim->BeginShield(800, 12);
        Battle().Combat().ToActors().ApplyBotDamage(*victim, {.Damage = 300, .FromLocalPlayer = true});
        EXPECT_EQ(victim->ShieldHp, 500);
    }
    ASSERT_EQ(Room.Sent<RoomCombatHit>().size(), 1u);
    EXPECT_EQ(Room.Sent<RoomCombatHit>()[0].damage, 300);
    ASSERT_EQ(Room.Sent<RoomNpcHit>().size(), 1u);
    EXPECT_EQ(Room.Sent<RoomNpcHit>()[0].damage, 300);
}

// The same death is raised twice. Before the hero has hit the victim it earns nothing; after his
// hit for 30 it is an assist, because the killer named in it is someone else. The assist then
// travels as a world action, which the second half replays to a guest.
TEST_F(RoomCombat, WhomAnotherKillsAfterTheHerosHitIsAnAssist) {
    StartAs(kHost);
    ReceiveFrame(Standing({3, 0, 0}));
    RoomCombatDamage death;
    death.attackerName = "Hỏa Ngục";
    death.targetSlot = OtherSlot();
    death.killed = true;
    Room.OnRemoteCombatDamage.raise(death);
    EXPECT_EQ(state.Match->Assists, 0);
    Battle().Combat().ToActors().ApplyBotDamage(Other(), {.Damage = 30, .FromLocalPlayer = true});
    Room.OnRemoteCombatDamage.raise(death);
    EXPECT_EQ(state.Match->Assists, 1);
    Frames();
    ASSERT_EQ(Room.Sent<RoomActionVfx>().size(), 1u);
    const RoomActionVfx told = Room.Sent<RoomActionVfx>()[0];
    StartAs(kGuest);
    ReceiveFrame(Standing({3, 0, 0}));
    ReceiveAction(told);
    EXPECT_EQ(Other().Assists, 1);
}

// The first half checks that a poison cloud's hits name their toxin when they are sent, the second
// that the victim's own client applies the resistance.
TEST_F(RoomCombat, WhoeverResistsPoisonResistsThatOfOtherPlayers) {
    StartAs(kHost);
    ReceiveFrame(Standing({20, 0, 0}));
    Battle().Ordnance().Placed().SpawnGasPoisonCloud({20, 0, 0}, 100, BattleTeam::Local, true);
    std::set<std::optional<HitToxin>> told;
    Run(3);
    for (const RoomCombatHit& hit : Room.Sent<RoomCombatHit>()) told.insert(hit.toxin);
    // A set of optionals sorts an empty one first, so this also proves that no hit went out
    // without a toxin.
    EXPECT_THAT(told, testing::ElementsAre(HitToxin::Gas, HitToxin::Poison));

    StartAs(kGuest);
    BattleMatch::Player().EquippedBadgeRes.clear();
    // Returns the health lost to a hit of 100. With the resistance timer running, gas takes 70,
    // poison 0 and a hit without a toxin still 100.
    const auto lose = [&](std::optional<HitToxin> toxin) {
        const float before = state.Vitals->PlayerHp;
        Room.OnRemoteCombatDamage.raise({.targetSlot = kGuest, .damage = 100, .toxin = toxin});
        return before - state.Vitals->PlayerHp;
    };
    EXPECT_EQ(lose(HitToxin::Gas), 100);
    EXPECT_EQ(lose(HitToxin::Poison), 100);
    state.Status->PlayerPoisonResistTimer = 180;
    EXPECT_EQ(lose(HitToxin::Gas), 70);
    EXPECT_EQ(lose(HitToxin::Poison), 0);
    EXPECT_EQ(lose(std::nullopt), 100);
}

// The message holds no position. The receiver finds the bot by the name in it and takes the place
// where its own copy stands, here 8 units behind the hero.
TEST_F(RoomCombat, ABotsHitComesFromWhereItStands) {
    StartAs(kGuest, GameMode::TeamBattle, 2);
    const glm::vec3 behind = HeroPosition() - state.Body->PlayerGo->forward() * 8.0f;
    Npc(0).Root->setPosition(behind);
    RoomCombatDamage hit;
    hit.attackerName = Npc(0).Name;
    hit.targetSlot = kGuest;
    hit.damage = 10;
    Room.OnRemoteCombatDamage.raise(hit);
    EXPECT_EQ(state.Vitals->LastIncomingHitWorldPos, behind);
}

// Both team numbers are tried because in a free-for-all the team in the action must not matter:
// one of the two would otherwise make the trap an ally's on this client.
TEST_F(RoomCombat, InAFreeForAllWhateverBotsPlaceIsHostile) {
    for (const int side : {1, 2}) {
        StartAs(kGuest, GameMode::FreeForAll);
        ReceiveFrame(Standing({20, 0, 0}));
        ReceiveAction(FieldAction{.What = kSkillTrap, .OwnerTeam = RoomTeam{side}, .Position = {-20, 0, 0}});
        ASSERT_EQ(state.Field->Deployables.size(), 1u);
        EXPECT_EQ(state.Field->Deployables[0]->OwnerTeam, BattleTeam::Opponents) << side;
        EXPECT_EQ(state.Field->Deployables[0]->Life, 45) << "a bot's";
    }
}

TEST_F(RoomCombat, NobodyButTheHostCanRemoveWhatHisOwnSideHasPlaced) {
    for (const int seat : {kHost, kGuest}) {
        StartAs(seat);
        ReceiveFrame(Standing({20, 0, 0}));
        // Puts down one trap for the given side, lets the other member report it destroyed, and
        // returns whether it still stands. The reported position is half a unit off in x and z, so
        // the receiver has to match by nearness and not by equality.
        const auto trapStands = [&](BattleTeam team) {
            state.Field->Deployables.clear();
            ReceiveAction(FieldAction{.What = kSkillTrap,
                                      .OwnerTeam = TeamOf(team == BattleTeam::Local ? seat : OtherSlot()),
                                      .Position = {-20, 0, 0}});
            EXPECT_EQ(state.Field->Deployables.size(), 1u);
            ReceiveAction(DeployableDestroyedAction{{.SkillId = kSkillTrap, .Position = {-20.5f, 0, 0.5f}}});
            return !state.Field->Deployables.empty();
        };
        EXPECT_FALSE(trapStands(BattleTeam::Local));
        // The other member is the guest when the hero hosts, and his word doesn't remove a trap of
        // his own side. When the hero is the guest, the same message comes from the host and is
        // obeyed. The hero's own trap, above, goes in both cases.
        EXPECT_EQ(trapStands(BattleTeam::Opponents), seat == kHost);
    }
}

// The cast is recorded on the host and replayed to a guest, whose copy of the same bot must then
// have a shield without having cast anything itself.
TEST_F(RoomCombat, AGuestSeesTheShieldOfABot) {
    StartAs(kHost, GameMode::TeamBattle, 2);
    Npc(1).Occupation = Occupation::Gunner;
    Battle().Skills().OfBots().CastBotClassSkill(Npc(1), 0, nullptr);
    ASSERT_EQ(Room.Sent<RoomActionVfx>().size(), 1u);
    const RoomActionVfx shield = Room.Sent<RoomActionVfx>()[0];
    StartAs(kGuest, GameMode::TeamBattle, 2);
    ReceiveFrame(Standing({3, 0, 0}));
    ReceiveAction(shield);
    EXPECT_TRUE(Npc(1).HasShield());
}

TEST_F(RoomCombat, AGuestSeesABotLeaveStealthOnceAndAtItsEnd) {
    StartAs(kGuest, GameMode::TeamBattle, 2);
    constexpr std::uint8_t kStealthed = 32;
    // Counts the effects under the battle root that mark the end of stealth, so that a copy which
    // leaves and enters it again between two snapshots is noticed even if its timer looks right
    // afterwards.
    const auto puffs = [&] {
        int count = 0;
        for (const auto& effect : state.Match->BattleRoot->getAllInSubtree<PdeVfxInstance>(true))
            count += effect->object().name().find("hiding_end") != std::string::npos ? 1 : 0;
        return count;
    };
    for (int snapshot = 0; snapshot < 100; ++snapshot) {
        ReceiveSnapshot({{.Flags = kAlive | kStealthed}});
        Frames();
        ASSERT_GT(Npc(0).StealthTimer, 0) << snapshot;
        ASSERT_EQ(puffs(), 0) << snapshot;
    }
    // One snapshot without the flag ends the stealth, however much time was left on the copy's own
    // timer.
    ReceiveSnapshot({{.Flags = kAlive}});
    Frames();
    EXPECT_EQ(Npc(0).StealthTimer, 0);
}

TEST_F(RoomCombat, AGuestHearsOfEachCaptureOnceFromTheHost) {
    StartAs(kGuest, GameMode::Domination);
    // Sends an objective as the host words it. Owner and gauge are seen from the blue side, so
    // Opponents with -1 is a capture by the red guest's team, and Local with 1 is a loss.
    const auto receive = [&](GoalOwner owner, float gauge) {
        ReceiveObjective({.objectiveJson = eng::toJson(
                              OnlineObjectiveStatePayload{.domOwner = owner, .domGauge = gauge})});
    };
    const auto captures = [&] {
        return std::ranges::count_if(Toasts, [](const std::string& toast) {
            return toast.find("chiếm cứ điểm") != std::string::npos;
        });
    };
    // The guest is red: the host's opponents are his side. His own copy of the rules is a little ahead.
    PlaceHero(state.Arena->CaptureCenter);
    DominationGoal& zone = state.Goals->Domination;
    zone.DomCaptureGauge = 0.99f;
    // The guest's own rules reach the capture first, but that must stay silent: the toast belongs
    // to the host's report. The step back to Nobody and three equal reports then give one toast in
    // total, not one per report.
    ASSERT_TRUE(RunUntil([&] { return zone.DomOwnerTeam == GoalOwner::Local; }, 2));
    EXPECT_EQ(captures(), 0);
    receive(GoalOwner::Nobody, -0.99f);
    for (int report = 0; report < 3; ++report) {
        receive(GoalOwner::Opponents, -1);
        Frames(5);
    }
    EXPECT_EQ(captures(), 1);
    receive(GoalOwner::Local, 1);
    EXPECT_EQ(captures(), 2);
}

TEST_F(RoomCombat, TheDeadStayDownWhenTheirWeaponChanges) {
    StartAs(kHost);
    ReceiveFrame(Standing({3, 0, 0}));
    RoomCombatDamage hit;
    hit.attackerSlot = kHost;
    hit.targetSlot = kGuest;
    hit.killed = true;
    Room.OnRemoteCombatDamage.raise(hit);
    Battle().Combat().ToHero().ApplyDamageToPlayer(90000, "", "");
    // Both names are copied while the fall is playing, as the checks after the weapon changes need
    // the earlier clip to compare with.
    const std::string fallen(Other().Animator->ActiveClipName());
    const std::string ownFall(state.Body->PlayerAnimator->ActiveClipName());

    // Flags of 0 and no health keep the other player dead, while the new weapon slot gives his
    // copy a reason to play another clip. The hero's own change of slot does the same on this
    // side.
    PlayerStateFrame other = Standing({3, 0, 0}, 0);
    other.hp = 0;
    other.wpnSlot = 1;
    ReceiveFrame(other);
    Battle().Weapons().Slots().SwitchToWeaponSlot(2, true);
    Run(0.3f);
    EXPECT_EQ(Other().Animator->ActiveClipName(), fallen);
    EXPECT_EQ(Other().Animator->ActiveActionClipName(), "");
    EXPECT_EQ(state.Body->PlayerAnimator->ActiveClipName(), ownFall);
    EXPECT_EQ(state.Body->PlayerAnimator->ActiveActionClipName(), "");
}

TEST_F(RoomCombat, AGrenadeFromAWeaponSlotFliesOnEveryScreen) {
    StartAs(kHost);
    state.Loadout->ActiveWeapon() = CreateSlotFromSpec({}, "mesh/weapon/grenade_91/rv1_lod0");
    PlaceHero(HeroPosition(), 0, 30);
    // The trigger is held until the throw has been reported and then released, so the first
    // recorded action is the throw to replay.
    Input().FireHeld = true;
    ASSERT_TRUE(RunUntil([&] { return !Room.Sent<RoomActionVfx>().empty(); }, 2));
    Input().FireHeld = false;
    const RoomActionVfx thrown = Room.Sent<RoomActionVfx>()[0];

    // Seat and start are separate steps here because the host's weapon has to be in the member
    // list before the guest's match is built from it.
    Sit(kGuest);
    Room.members[0].weapon0 = "mesh/weapon/grenade_91/rv1_lod0";
    Start({.Map = kFlatFloor, .Bots = 0, .Players = 2});
    // A firing flag in a frame normally stands for bullets. With a grenade in the slot it must
    // draw none, since the grenade arrives as its own action.
    ReceiveFrame(Standing({0, 0, -20}, kActionAlive | kActionFiring));
    Frames();
    EXPECT_EQ(Battle().Effects().Shots().ActiveBulletVisualCount(), 0) << "it isn't a bullet";
    ReceiveAction(thrown);
    const auto flying = Battle().Ordnance().Flying().Active();
    ASSERT_EQ(flying.size(), 1u);
    EXPECT_EQ(flying[0].Kind, ExplosionKind::Grenade);
    EXPECT_TRUE(flying[0].TumblesLikePetalGrenade && flying[0].IsReplica);
    // The hero stands 3 units from the point of the throw with his spawn protection off, so that
    // the replica's explosion can blind him.
    PlaceHero({thrown.pos->x, 0, thrown.pos->z + 3}, 180);
    state.Vitals->PlayerSpawnProtection = 0;
    EXPECT_TRUE(RunUntil([&] { return state.Status->PlayerConcussBlindTimer > 0; }, 4));
}

TEST_F(RoomCombat, TheVisitorsOfAParkActOnlyOnTheirOwnScreen) {
    StartAs(kHost, GameMode::Park);
    ReceiveFrame(Standing({3, 0, 0}));
    Battle().Effects().Actions().Perform(Npc(0), kSkillCure);
    EXPECT_TRUE(Room.Sent<RoomActionVfx>().empty()) << "the others would take it for the host's";
}

TEST_F(RoomCombat, AGestureIsSeenByTheOthers) {
    StartAs(kHost, GameMode::Park);
    ReceiveFrame(Standing({3, 0, 0}));
    ASSERT_TRUE(Battle().Player().Gestures().TriggerOriginalAvatarGesture("gesture_beck"));
    // A reference to the live list, so the later size check also sees whatever the replay might
    // have sent.
    const std::vector<RoomActionVfx>& sent = Room.Sent<RoomActionVfx>();
    ASSERT_EQ(sent.size(), 1);
    ReceiveAction(sent.front());
    Frames();
    EXPECT_THAT(Other().Animator->ActiveActionClipName(), testing::HasSubstr("gesture_beck"));
    EXPECT_EQ(sent.size(), 1) << "a repeated gesture isn't sent on";
    // Numbers outside the list of gestures only have to be survived; nothing is expected of them.
    for (const int unknown : {-1, 1000}) ReceiveAction(GestureAction{unknown});
}

} // namespace
} // namespace lumivex
