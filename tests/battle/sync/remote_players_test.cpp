/*
 * Checks how the host's match shows and treats the other player, who exists only through room
 * messages. Each test starts with a fresh match, changes the roster or raises frames and actions
 * as slot 2, lets time run, and then looks at the actor, the hero and the scene. Roster edits take
 * effect when OnRoomRosterUpdated is raised, while frames and actions are delivered directly. A
 * recurring rule is that copies of the other player's shots, gas, traps and shells are for show:
 * damage to the hero comes in a message of its own.
 */
#include "battle/effects/effects_facade.h"
#include "battle/effects/shot_visuals.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_field.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/weapon_titles.h"
#include "content/occupation.h"
#include "engine/geometry.h"
#include "engine/render.h"
#include "models/animation/skeleton_animator.h"
#include "models/effects/vfx_instance.h"
#include "net/room_actions.h"
#include "progression/growth/skill_ids.h"
#include "tests/battle/sync/online_match.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <limits>
#include <set>
#include <string>
#include <tuple>
#include <utility>

namespace lumivex {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Comparisons such as x > limit are false for it, so a plain range check can let it through.
constexpr float kNan = std::numeric_limits<float>::quiet_NaN();

// Both bases have a Run, and the using declaration picks the match's own, which lets time pass.
class RemotePlayer : public testing::Test, protected OnlineMatch {
protected:
    using OnlineMatch::Run;

    RemotePlayer() { StartAs(kHost); }

    // Sit puts slot 2 second in the list.
    CloudRoomMemberDto& Member() { return Room.members[1]; }
    // Overwrites the slot, so that callers need not name the sender.
    void Act(RoomActionVfx action) {
        action.slotId = kGuest;
        Room.OnRemotePlayerWorldActionVfx.raise(action);
    }
    void ReportKill() {
        Room.OnRemoteCombatDamage.raise({.attackerSlot = kHost, .targetSlot = kGuest, .killed = true});
    }
    Projectiles& Flying() { return Battle().Ordnance().Flying(); }

    // Bound before the constructor's body calls StartAs, so State() must go on returning the same
    // object after a start.
    BattleState& state = State();
};

TEST_F(RemotePlayer, IsRebuiltOnlyForOtherLooks) {
    const int firstModel = Other().Root.id();
    // Health and position are set here so that the rebuild further down can be seen to keep them.
    Other().Hp = 700;
    ReceiveFrame({.wpnSlot = 1, .pos = {3, 0, 4}});
    Run(0.5f);
    // None of these three alters the looks, so the model's id must stay the same while the name is
    // updated.
    Member().kills = Member().rankTier = 5;
    Member().charName = "Bảo";
    Room.OnRoomRosterUpdated.raise();
    EXPECT_EQ(Other().Root.id(), firstModel);
    EXPECT_EQ(Other().Name, "Bảo");

    // A new occupation does alter the looks. The paths name no model, so the weapon falls back to
    // one for the Gunner and the wing to none, and the refit of 99 is cut to 20.
    Member().occ = Occupation::Gunner;
    Member().weapon0 = "../../secret";
    Member().wingId = "/etc/passwd";
    Member().refit1 = 99;
    Room.OnRoomRosterUpdated.raise();
    EXPECT_EQ(Other().Root->name(), "OnlinePeer_Slot2_1");
    EXPECT_LT(glm::distance(Other().Root->position(), {3, 0, 4}), 0.01f);
    // The frame chose weapon slot 1, and that choice outlives the rebuild.
    EXPECT_EQ(Other().WeaponModelId, "mesh/weapon/rpg_01/rv1_lod0");
    EXPECT_EQ(Other().RemoteWeaponIds[0], "mesh/weapon/machinegun_01/rv1_lod0");
    EXPECT_EQ(Other().RemoteWingId, "");
    EXPECT_THAT(Other().RemoteWeaponRefits, ElementsAre(0, 20, 0));
    EXPECT_EQ(Other().Hp, 700);
    EXPECT_EQ(Other().Kills, 5);

    ReportKill();
    // A roster change must not bring a dead player's model back into view.
    Member().gender = 1;
    Room.OnRoomRosterUpdated.raise();
    EXPECT_FALSE(Other().Root->active());
}

TEST_F(RemotePlayer, AppearsWithItsFirstFrameOrRosterEntry) {
    // Slot 6 is not in the roster, so the actor gets a name made from its number. The frame claims
    // 900 health of at most 350; the expected 500 is neither, so the receiver applies bounds of
    // its own.
    ReceiveFrame({.occ = Occupation::Assassin, .actionFlags = kActionAlive, .hp = 900, .maxHp = 350}, 6);
    const BotActor& early = *state.Actors->FindRemotePlayer(6);
    EXPECT_EQ(early.Name, "Chiến Binh #6");
    EXPECT_EQ(early.WeaponModelId, "mesh/weapon/sniperrifle_01/rv1_lod0");
    EXPECT_EQ(early.Hp, 500);
    // The reference taken above is read again, so the frame must change that same actor.
    ReceiveFrame({.occ = Occupation::Chemist}, 6);
    EXPECT_EQ(early.Occupation, Occupation::Chemist);

    // The hero's own slot, a frame cut to 24 bytes and a yaw that is not a number must create
    // nobody. Two actors remain: slots 2 and 6.
    ReceiveFrame({}, kHost);
    ReceiveFrame({}, 7, 24);
    ReceiveFrame({.yaw = kNan}, 8);
    EXPECT_EQ(state.Actors->Count(), 2);

    // For an Assassin a maximum of 1200 is raised to 1900, while 3000 is kept for the other
    // member. Occupation 7 is taken as Guardian.
    Room.members.push_back({.slotId = 3, .occ = Occupation::Assassin, .maxHp = 1200});
    Room.members.push_back({.slotId = 4, .occ = Occupation{7}, .maxHp = 3000});
    Room.OnRoomRosterUpdated.raise();
    EXPECT_EQ(state.Actors->FindRemotePlayer(3)->MaxHp, 1900);
    EXPECT_EQ(state.Actors->FindRemotePlayer(4)->MaxHp, 3000);
    EXPECT_EQ(state.Actors->FindRemotePlayer(4)->Occupation, Occupation::Guardian);
}

TEST_F(RemotePlayer, RunsSmoothlyBetweenFewFramesAndSnapsOverALongDistance) {
    constexpr float kStep = 1.0f / 60, kSpeed = 4;
    SetFrameTime(kStep);
    for (int frame = 0; frame < 120; ++frame) {
        const float x = kSpeed * kStep * static_cast<float>(frame);
        // One frame in three is sent, 20 a second, each 0.2 further on. The match has to fill the
        // two steps between.
        if (frame % 3 == 0)
            ReceiveFrame({.actionFlags = kActionAlive | kActionMoving,
                          .pos = {x, 0, 0},
                          .yaw = 90,
                          .velocity = {kSpeed, 0, 0}});
        const float before = Other().Root->position().x;
        Frames();
        // The first second is left for the motion to settle.
        if (frame < 60) continue;
        // The pace must stay between 2 and 6, so neither a halt between frames nor a jump at their
        // arrival passes.
        EXPECT_NEAR((Other().Root->position().x - before) / kStep, kSpeed, kSpeed / 2) << frame;
        EXPECT_NEAR(Other().Root->position().x, x, 0.5f);
    }
    EXPECT_GT(Other().Root->forward().x, 0.999f);
    EXPECT_THAT(Other().Animator->ActiveClipName(), HasSubstr("run"));

    // 28 bytes leave out the velocity. The last frame put him at 7.8, three steps ago, so covering
    // 2.2 in 0.05 seconds would give 44; the expected 14 shows that the estimate is limited.
    ReceiveFrame(Standing({10, 0, 0}), kGuest, 28);
    EXPECT_NEAR(Other().RemoteNetVel.x, 14, 0.001f) << "estimated from a short frame";
    // Some 30 units away, he must be there after one frame, with no speed left over from the jump.
    ReceiveFrame(Standing({-20, 0, 0}));
    Frames();
    EXPECT_EQ(Other().Root->position(), glm::vec3(-20, 0, 0));
    EXPECT_EQ(Other().SmoothedHorizVel, eng::kZero);
}

TEST_F(RemotePlayer, ShowsItsShotsAtItsWeaponsRateAndHurtsNobodyWithThem) {
    Member().weapon0 = "mesh/weapon/rpg_01/rv1_lod0";
    Member().weapon1 = "mesh/weapon/shotgun_01/rv1_lod0";
    Room.OnRoomRosterUpdated.raise();
    PlaceHero({0, 0, 16});
    struct Case {
        int Slot, Shots;
        bool Tracer;
    };
    // A message tells of each rocket.
    for (const Case& c : {Case{0, 0, false}, Case{1, 4, true}, Case{2, 5, false}}) {
        // A second of standing lets the timer and tracers of the previous case run out.
        ReceiveFrame(Standing(eng::kZero));
        Run(1);
        int shots = 0;
        bool tracer = false;
        for (int frame = 0; frame < 40; ++frame) {
            ReceiveFrame({.wpnSlot = c.Slot, .actionFlags = kActionAlive | kActionFiring});
            // The timer counts down between shots, so a rise across one frame marks a new shot.
            const float timer = Other().RemoteShootFxTimer;
            Frames();
            shots += Other().RemoteShootFxTimer > timer ? 1 : 0;
            tracer |= Battle().Effects().Shots().ActiveBulletVisualCount() > 0;
        }
        EXPECT_EQ(std::pair(shots, tracer), std::pair(c.Shots, c.Tracer)) << c.Slot;
        ReceiveFrame(Standing(eng::kZero));
    }
    // The hero stood before the muzzle in all three cases.
    EXPECT_EQ(state.Vitals->PlayerHp, state.Vitals->PlayerMaxHp);
}

TEST_F(RemotePlayer, FliesWithEmptyHands) {
    // Ends with false again, to see that the weapon comes back after the flight.
    for (const bool flies : {false, true, false}) {
        ReceiveFrame(Standing(eng::kZero, kActionAlive | (flies ? kActionFlying : 0)));
        Run(0.1f);
        EXPECT_EQ(Other().RightWeaponSocket->worldScale() == eng::kZero, flies);
    }
}

TEST_F(RemotePlayer, RollsTheWayThatHeGoes) {
    for (const auto& [way, clip] : {std::pair(eng::kForward, "forward"),
                                    {eng::kRight, "right"},
                                    {-eng::kForward, "back"},
                                    {-eng::kRight, "left"},
                                    {eng::kZero, "forward"}}) {
        // Turns the way from his own axes into the world's, so the clip must be chosen by where he
        // faces. A zero direction counts as forward.
        Act(RollAction{.Direction = Other().Root->rotation() * way});
        EXPECT_THAT(std::string(Other().Animator->ActiveActionClipName()),
                    HasSubstr(std::string("stdroll") + clip));
    }

    ReceiveFrame(Standing(eng::kZero, kActionAlive | kActionStealth));
    // Stealth must have taken effect before the effects are counted.
    Frames();
    const std::size_t effects = PdeVfxInstance::ActiveInstances().size();
    Act(RollAction{});
    EXPECT_EQ(PdeVfxInstance::ActiveInstances().size(), effects) << "dust would give him away";
}

TEST_F(RemotePlayer, ShowsShieldAndStealthExceptInThePark) {
    ReceiveFrame(Standing(eng::kZero, kActionAlive | kActionShielded));
    Frames();
    EXPECT_TRUE(Other().RemoteShieldAuraGo);
    // The shield flag is still set; stealth must hide the aura regardless.
    ReceiveFrame(Standing(eng::kZero, kActionAlive | kActionShielded | kActionStealth));
    Run(1);
    EXPECT_FALSE(Other().RemoteShieldAuraGo);
    EXPECT_TRUE(Other().StealthCurrentlyFullHidden);
    ReceiveFrame(Standing(eng::kZero));
    Frames();
    EXPECT_FALSE(Other().StealthCurrentlyFullHidden);

    // Starts a second match. In the park even the red player counts as an ally, and neither his
    // shield nor his firing is shown.
    StartAs(kHost, GameMode::Park);
    ReceiveFrame(Standing(eng::kZero, kActionAlive | kActionShielded | kActionFiring));
    Frames();
    EXPECT_TRUE(Other().IsAlly());
    EXPECT_FALSE(Other().MuzzleTip || Other().RemoteShieldAuraGo);
    EXPECT_EQ(Other().RadarFireTimer, 0);
}

TEST_F(RemotePlayer, ShowsNothingOfAnInvisibleEnemyWhateverItChanges) {
    const glm::vec3 farAway(0, 0, 30);
    // Looks the actor up at each call, as a roster change may have replaced its model.
    const auto visibleParts = [&] {
        const auto renderers = Other().Root->getAllInSubtree<eng::Renderer>(false);
        return std::ranges::count_if(renderers, [](const auto& renderer) { return renderer->enabled(); });
    };
    PlayerStateFrame frame = Standing(farAway, kActionAlive | kActionStealth);
    // The changes add up: weapon slot 1 stays chosen when the wing is added. New parts must come
    // out hidden as well.
    const std::function<void()> changes[] = {[] {}, [&] { frame.wpnSlot = 1; },
                                             [&] {
                                                 Member().wingId = "wing12";
                                                 Room.OnRoomRosterUpdated.raise();
                                             }};
    for (const auto& change : changes) {
        change();
        ReceiveFrame(frame);
        Run(0.2f);
        EXPECT_EQ(visibleParts(), 0);
    }
    // Shows that the zero counts above came from hiding and not from a model without parts.
    ReceiveFrame(Standing(farAway));
    Run(0.2f);
    EXPECT_GT(visibleParts(), 10);
}

TEST_F(RemotePlayer, StaysDeadWhileOldFramesArrive) {
    // After a kill, frames that call him alive are taken for late ones until a frame says that he
    // is dead or, should none come, until 1.7 seconds have passed.
    const std::function<void()> endsOfDoubt[] = {[&] { ReceiveFrame(Standing(eng::kZero, 0)); },
                                                 [&] { Run(1.7f); }};
    for (const auto& endDoubt : endsOfDoubt) {
        ReportKill();
        ReceiveFrame(Standing(eng::kZero));
        EXPECT_FALSE(Other().Alive);
        endDoubt();
        // Alive without health does not count as a return.
        ReceiveFrame({.actionFlags = kActionAlive, .hp = 0});
        EXPECT_FALSE(Other().Alive);
        ReceiveFrame(Standing(eng::kZero));
        EXPECT_TRUE(Other().Alive && Other().Root->active());
    }

    ReportKill();
    // A respawn at a position that is not a number is ignored as a whole, so he stays dead.
    Room.OnRemotePlayerRespawned.raise({.slotId = kGuest, .maxHp = 2800, .pos = {kNan, 0, 0}});
    EXPECT_FALSE(Other().Alive);
    // A respawn message needs no waiting time: he is back at once, and the next frame's health is
    // believed.
    Room.OnRemotePlayerRespawned.raise({.slotId = kGuest, .maxHp = 2800, .pos = {5, 0, 5}, .yaw = 90});
    EXPECT_EQ(Other().Hp, 2800);
    EXPECT_EQ(Other().SpawnProtection, 3);
    Run(0.5f);
    EXPECT_EQ(Other().Root->position(), glm::vec3(5, 0, 5));
    ReceiveFrame(Standing({5, 0, 5}));
    EXPECT_EQ(Other().Hp, 2000);
}

TEST_F(RemotePlayer, KillsAreAnnouncedOnceFromEachPointOfView) {
    const std::string icon(kKillIconDefault);
    // Neither slot is in the roster, yet the kill is announced under made-up names and the score
    // is taken over.
    Room.OnRemoteCombatDamage.raise({.attackerSlot = 5, .targetSlot = 6, .killed = true, .scoreRed = 4});
    EXPECT_THAT(Kills, ElementsAre(Kill{"Chiến Binh #5", "Chiến Binh #6", BattleTeam::Local, icon}));
    EXPECT_EQ(state.Match->ScoreRed, 4);

    // The hero's own match works out his health: about 300 is taken off, and the newHp of 1 is not
    // adopted.
    Room.OnRemoteCombatDamage.raise({.attackerSlot = kGuest, .targetSlot = kHost, .damage = 300, .newHp = 1});
    EXPECT_NEAR(state.Vitals->PlayerHp, state.Vitals->PlayerMaxHp - 300, 30) << "less the hero's defence";
    EXPECT_EQ(state.Vitals->LastIncomingHitWorldPos, Other().Root->position());
    // This blow kills the hero, which is announced at once. The report of the same death that
    // follows must add neither a second announcement nor a second kill.
    Room.OnRemoteCombatDamage.raise(
        {.attackerSlot = kGuest, .attackerName = "Bình", .targetSlot = kHost, .damage = 9000});
    Room.OnRemoteCombatDamage.raise({.attackerSlot = kGuest, .targetSlot = kHost, .killed = true});
    EXPECT_EQ(Kills.size(), 2u);
    EXPECT_EQ(Other().Kills, 1);

    bool revenge = false;
    const auto banner = state.Events->OnKillBannerDetailed.subscribe(
        [&](const KillBannerEvent& kill) { revenge = kill.IsRevenge; });
    // The victim is the one who killed the hero just before, hence revenge.
    ReportKill();
    EXPECT_TRUE(revenge);
    EXPECT_EQ(std::tuple(state.Match->Kills, Other().Deaths, Kills.back().Victim), std::tuple(1, 1, "Bình"));
}

TEST_F(RemotePlayer, AnAllysDeathIsAnnouncedAsTheOpponentsKill) {
    Member().team = RoomTeam::Blue;
    Room.OnRoomRosterUpdated.raise();
    // The message gives the killer a name but no slot, so his side has to follow from that of his
    // victim.
    Room.OnRemoteCombatDamage.raise(
        {.attackerName = "Sói Vương", .targetSlot = kGuest, .targetName = "Bình", .killed = true});
    EXPECT_THAT(Kills,
                ElementsAre(Kill{"Sói Vương", "Bình", BattleTeam::Opponents, std::string(kKillIconDefault)}));
}

TEST_F(RemotePlayer, SeesTheGasThatHurtsHim) {
    // Placing a cloud sends an action. The test borrows its kind and id and plays them back as the
    // other player's, so both directions must agree on the format.
    Battle().Ordnance().Placed().SpawnGasPoisonCloud({9, 0, 9}, 100, BattleTeam::Local, false);
    const RoomActionVfx sent = Room.Sent<RoomActionVfx>().back();
    state.Field->Deployables.clear();

    // For gas, the weapon slot carries the sender's team.
    Act({.kind = sent.kind,
         .skillId = sent.skillId,
         .wpnSlot = static_cast<int>(RoomTeam::Red),
         .pos = state.Body->Position()});
    ASSERT_EQ(state.Field->Deployables.size(), 1u);
    EXPECT_TRUE(state.Field->Deployables[0]->IsGasCloud);
    EXPECT_EQ(state.Field->Deployables[0]->OwnerTeam, BattleTeam::Opponents);
    Run(2);
    EXPECT_EQ(state.Vitals->PlayerHp, state.Vitals->PlayerMaxHp) << "its owner's client reports the damage";
    EXPECT_EQ(Room.Sent<RoomActionVfx>().size(), 1u) << "a copy is not passed on";
}

TEST_F(RemotePlayer, ExplodesItsShellsWhenItsClientSaysSo) {
    // Shells start downwards at 6 with a gravity of 16. From a height of 3 they land after about
    // 0.34 seconds, from 2 after 0.25.
    const auto launch = [&](ExplosionKind kind, const glm::vec3& start) {
        Act(LaunchAction{.Model = "grenadelauncher_02",
                         .Start = start,
                         .Velocity = {0, -6, 0},
                         .Explosion = static_cast<int>(kind),
                         .Gravity = -16,
                         .Radius = 4});
    };
    const auto explosions = [] {
        return std::ranges::count_if(PdeVfxInstance::ActiveInstances(), [](const auto& effect) {
            return effect && effect->VfxPath.find("explosion") != std::string::npos;
        });
    };
    launch(ExplosionKind::Rocket, HeroPosition() + eng::kUp * 3.0f);
    // The rocket has landed beside the hero and waits for word from its client. If none comes, it
    // has to vanish within two more seconds.
    Run(0.5f);
    ASSERT_EQ(Flying().Active().size(), 1u);
    EXPECT_LT(Flying().Active()[0].Pos.y, 0.1f) << "only its client knows whom it hits";
    EXPECT_EQ(explosions(), 0);
    EXPECT_TRUE(RunUntil([&] { return Flying().Active().empty(); }, 2)) << "the word may be lost";

    // Lets effects of the first shell fade, since explosions are expected to number 0 again below.
    Run(3);
    launch(ExplosionKind::LauncherShell, {5, 2, 5});
    Run(3);
    ASSERT_EQ(Flying().Active().size(), 1u) << "it lies where it has fallen";
    EXPECT_EQ(explosions(), 0);
    // The very spot, but the wrong kind. The next blast is one unit off with the right kind, and
    // that one removes the shell.
    Act(BlastAction{static_cast<int>(ExplosionKind::Rocket), -1, {5, 0, 5}});
    EXPECT_EQ(Flying().Active().size(), 1u) << "something else has exploded";
    Act(BlastAction{static_cast<int>(ExplosionKind::LauncherShell), -1, {6, 0, 5}});
    EXPECT_TRUE(Flying().Active().empty());
    EXPECT_GT(explosions(), 0);
    // Nothing is expected of an unknown kind except that the match survives it.
    Act({.kind = "blast", .skillId = 99, .pos = eng::kZero});
}

TEST_F(RemotePlayer, ThrowsAndPlacesCopiesThatLeaveTheHerosHealthAlone) {
    ReceiveFrame(Standing(eng::kZero));
    Run(0.5f);
    // Of the four throws two fly. A direction of length 1 gets the usual throw, 18 ahead and 4.5
    // up, while {0, 6, 8} is taken as the velocity itself. Values that are not finite cancel a
    // throw.
    Act({.kind = "GRENADE", .extra = "../x", .dir = glm::vec3{0, 0, 1}});
    Act({.kind = "grenade", .dir = glm::vec3{0, 6, 8}});
    Act({.kind = "grenade", .dir = glm::vec3{kNan, 0, 1}});
    Act({.kind = "grenade", .dir = glm::vec3{0, 6, 8}, .explosion = 0, .gravity = kNan});
    const auto flying = Flying().Active();
    ASSERT_EQ(flying.size(), 2u);
    EXPECT_EQ(flying[0].Velocity, glm::vec3(0, 4.5f, 18));
    EXPECT_EQ(flying[0].WeaponModelKey, "grenade_01");
    EXPECT_EQ(flying[1].Velocity, glm::vec3(0, 6, 8));

    // The level comes as text, and 9 is cut to 5.
    Act({.kind = "skill", .skillId = kSkillStealth, .extra = "9"});
    EXPECT_EQ(Other().StealthSkillLevel, 5);
    // Text that is no number still gives a trap, with a power between those for 0 and 7.
    for (const auto& [level, power] : {std::pair("7", 700), std::pair("x", 560), std::pair("0", 450)}) {
        Act({.kind = "skill",
             .skillId = kSkillTrap,
             .extra = level,
             .pos = glm::vec3{0, 0, 10},
             .dir = glm::vec3{0, 0, 1}});
        EXPECT_EQ(state.Field->Deployables.back()->PowerValue, power);
    }
    EXPECT_EQ(Other().StealthTimer, 0);
    // The trap lies 1.85 ahead of the position sent, along the direction: 10 + 1.85.
    EXPECT_NEAR(state.Field->Deployables.back()->Go->position().z, 11.85f, 0.001f);
    // Close enough to set the traps off; they disappear without costing him health.
    PlaceHero({0, 0, 11});
    Run(4);
    EXPECT_TRUE(state.Field->Deployables.empty());
    EXPECT_EQ(state.Vitals->PlayerHp, state.Vitals->PlayerMaxHp);
}

TEST_F(RemotePlayer, BuffsTheHeroOnlyAsAnAlly) {
    state.Vitals->PlayerHp = 1000;
    // Slot 2 is still an enemy and slot 9 is nobody.
    for (const int sender : {kGuest, 9}) Room.OnRemoteAllySkillBuff.raise({sender, kSkillCure, 400, 0});
    EXPECT_EQ(state.Vitals->PlayerHp, 1000);

    Member().team = RoomTeam::Blue;
    state.Status->PlayerWoundTimer = 3;
    // The wound weakens the cure: of 400 points 280 arrive, which is 70 percent.
    Room.OnRemoteAllySkillBuff.raise({kGuest, kSkillCure, 400, 0});
    EXPECT_EQ(state.Vitals->PlayerHp, 1280);
    // A strength of 5 and no duration are replaced by 100 points and 12 seconds.
    Room.OnRemoteAllySkillBuff.raise({kGuest, kSkillShield, 5, 0});
    EXPECT_EQ(std::pair(state.Vitals->PlayerShield, state.Status->ShieldTimer), std::pair(100.0f, 12.0f));
    Room.OnRemoteAllySkillBuff.raise({kGuest, kSkillGallop, 0, 7});
    EXPECT_EQ(state.Status->SpeedBoostTimer, 7);
}

TEST_F(RemotePlayer, PushesTheHeroUnlessHeIsProtected) {
    const RoomKnockback push{kGuest, kHost, kSkillShockwave, {2, 5, 0}, 15, 2.5f};
    state.Loadout->ActiveWeapon().ModelId = "mesh/weapon/Shield_43/rv1_lod0";
    // Three pushes that must do nothing: from an unknown slot, with an absurd lift, and during
    // spawn protection.
    Room.OnRemotePlayerKnockback.raise({9, kHost, kSkillShockwave, push.dir, 15, 2.5f});
    Room.OnRemotePlayerKnockback.raise({kGuest, kHost, kSkillShockwave, push.dir, 15, 1e30f});
    state.Vitals->PlayerSpawnProtection = 1;
    Room.OnRemotePlayerKnockback.raise(push);
    EXPECT_EQ(state.Motion->BlastKnockbackVel, eng::kZero);

    state.Vitals->PlayerSpawnProtection = 0;
    // With the shield in hand, 15 and 2.5 come down to 4.914 and 1.05. The direction's height is
    // dropped, so the push goes along x alone.
    Room.OnRemotePlayerKnockback.raise(push);
    EXPECT_NEAR(glm::distance(state.Motion->BlastKnockbackVel, {4.914f, 0, 0}), 0, 0.001f);
    EXPECT_FLOAT_EQ(state.Motion->VerticalVel, 1.05f);

    const glm::vec3 pushed = state.Motion->BlastKnockbackVel;
    Room.OnRemotePlayerKnockback.raise(push);
    EXPECT_EQ(state.Motion->BlastKnockbackVel, pushed) << "he is still in the air";
}

TEST_F(RemotePlayer, CanNotFloodTheMatch) {
    constexpr int kFrames = 200;
    std::set<int> models, weapons;
    std::size_t mostFlying = 0;
    for (int frame = 0; frame < kFrames; ++frame) {
        // Twenty of each message per frame make 4000 in all, far above each limit checked below.
        for (int i = 0; i < 20; ++i) {
            Act({.kind = "skill", .skillId = kSkillTrap, .pos = glm::vec3{20, 0, 20}});
            Act({.kind = "grenade", .extra = std::string(200, 'x') + std::to_string(i)});
            ReceiveFrame({.wpnSlot = i % 2, .actionFlags = kActionAlive, .pos = {3, 0, 4}, .hp = 2000});
            Member().refit0 = i;
            Room.OnRoomRosterUpdated.raise();
            // Sets of ids count every object that was ever created, not just those still there.
            models.insert(Other().Root.id());
            for (const eng::Ref<eng::Object>& child : Other().RightWeaponSocket->children())
                weapons.insert(child.id());
        }
        for (const ActiveProjectile& grenade : Flying().Active())
            ASSERT_EQ(grenade.WeaponModelKey, "grenade_01") << "an endless name is no model";
        // Measured before the frame runs, when the most grenades are in the air.
        mostFlying = std::max(mostFlying, Flying().Active().size());
        Frames();
    }
    EXPECT_LE(state.Field->Deployables.size(), 64u);
    EXPECT_LE(mostFlying, 50u);
    EXPECT_LE(models.size(), 5u);
    EXPECT_LE(weapons.size(), 200u) << "four changes a second, of a few objects each";

    // Changes held back by the limit must not be lost: the last refit sent was 19.
    Run(6);
    EXPECT_EQ(Other().RemoteWeaponRefits[0], 19) << "the latest looks are shown in the end";
}

} // namespace
} // namespace lumivex
