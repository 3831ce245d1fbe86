/*
 * Checks how traps, healing beacons and gas clouds that already stand on the field reach another
 * member of a room. One fixture plays both sides in turn: it starts as host, places deployables
 * and collects the messages sent, then starts again as guest and raises those messages as if they
 * had come over the net. The cases cover faithful copies, no duplicates on repeated telling,
 * telling again after a return, the sending rate, and removal by owner.
 */
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/state/battle_field.h"
#include "net/room_actions.h"
#include "progression/growth/skill_ids.h"
#include "tests/battle/sync/online_match.h"

#include <gtest/gtest.h>

#include <cmath>
#include <utility>
#include <vector>

namespace lumivex {
namespace {

/// Two members in turn: what the one has told is received as the other.
class StandingDeployables : public testing::Test, protected OnlineMatch {
protected:
    using OnlineMatch::Run;

    Deployables& Placed() { return Battle().Ordnance().Placed(); }
    // The tests index this list in order of placement, and expect a guest's copies to stand in the
    // order of the messages received.
    std::vector<DeployablePtr>& All() { return State().Field->Deployables; }

    // Takes the sent messages and leaves the list empty, so a later count starts from zero.
    std::vector<RoomActionVfx> Told(float seconds) {
        Placed().TellStanding();
        Run(seconds);
        return std::exchange(Room.Sent<RoomActionVfx>(), {});
    }
    void Receive(std::vector<RoomActionVfx> messages) {
        // The slot is overwritten for each message, so what is passed here counts as the other
        // member's, whoever sent it.
        for (RoomActionVfx& message : messages) {
            message.slotId = OtherSlot();
            Room.OnRemotePlayerWorldActionVfx.raise(message);
        }
    }
};

TEST_F(StandingDeployables, AreShownOnceToWhoeverHasCome) {
    StartAs(kHost);
    Placed().PlaceTrap({.Position = {20, 0, 0}, .SkillLevel = 2});
    Placed().PlaceTrap({.Position = {21, 0, 0}});
    Placed().PlaceHealingBeacon({.Position = {-20, 0, 0}, .SkillLevel = 3, .HealingAegisLevel = 2});
    Placed().PlaceTrap(
        {.Owner = DeployableOwner::Bot, .OwnerTeam = BattleTeam::Opponents, .Position = {0, 0, 20}});
    Placed().SpawnGasPoisonCloud({0, 0, -20}, 100, BattleTeam::Local, true);
    Placed().DamageDeployable(All()[0], 100, false, {});
    Run(5);
    const std::vector<DeployablePtr> originals = All();
    // Drops whatever the placing and the five seconds have sent, so that only the answer to
    // TellStanding is counted.
    Room.Sent<RoomActionVfx>().clear();
    const std::vector<RoomActionVfx> told = Told(2);
    EXPECT_EQ(told.size(), originals.size());

    StartAs(kGuest);
    ReceiveFrame(Standing({30, 0, 30}));
    // The first round creates the copies; the next two must recognise them and add nothing.
    for (int repeat = 0; repeat < 3; ++repeat) {
        Receive(told);
        ASSERT_EQ(All().size(), originals.size());
        for (std::size_t i = 0; i < originals.size(); ++i) {
            const PlacedDeployable &copy = *All()[i], &original = *originals[i];
            EXPECT_EQ(std::pair(copy.IsTrap, copy.IsGasCloud),
                      std::pair(original.IsTrap, original.IsGasCloud));
            EXPECT_NE(copy.OwnerTeam, original.OwnerTeam) << "the guest is the host's opponent";
            EXPECT_LT(glm::distance(copy.Go->position(), told[i].pos.value()), 0.2f);
            // The originals went on running during Told(2), hence the tolerance.
            EXPECT_NEAR(copy.Life, original.Life, 2);
            EXPECT_EQ(copy.Hp, original.Hp);
            EXPECT_TRUE(copy.IsReplica());
        }
    }
    // The trap took a hit of 100 before the telling, so 120 is what it had left, not the Hp of a
    // new one.
    EXPECT_EQ(All()[0]->Hp, 120);
    EXPECT_EQ(All()[2]->HealingAegisLevel, 2);
}

TEST_F(StandingDeployables, AreNoSecondCopyOfWhatWasSeenPlaced) {
    const SkillAction cast{
        .SkillId = kSkillTrap, .Level = 1, .Position = {20, 0, 0}, .Direction = eng::kForward};
    StartAs(kHost);
    // The others see each a little beside its place.
    for (const float z : {1.85f, 2.1f}) Placed().PlaceTrap({.Position = {20, 0, z}});
    const std::vector<RoomActionVfx> told = Told(1);
    StartAs(kGuest);
    ReceiveFrame(Standing({30, 0, 30}));
    // Both casts are identical, while the told traps stand 0.25 apart at z 1.85 and 2.1; each must
    // still be matched to a trap already seen.
    Receive({cast, cast});
    ASSERT_EQ(All().size(), 2u);
    Receive(told);
    Receive(told);
    EXPECT_EQ(All().size(), 2u);
}

TEST_F(StandingDeployables, AreToldToWhoeverComesBack) {
    StartAs(kHost);
    Placed().PlaceTrap({.Position = {20, 0, 0}});
    for (const std::size_t count : {1, 2}) {
        for (int frame = 0; frame < 40; ++frame) {
            ReceiveFrame(Standing({30, 0, 30}));
            Frames();
        }
        // The list is not emptied between rounds: one message after the first, two once the guest
        // has been away and back. TellStanding is not called here, so the telling has to start by
        // itself.
        EXPECT_EQ(Room.Sent<RoomActionVfx>().size(), count);
        const CloudRoomMemberDto guest = Room.members.back();
        Room.members.pop_back();
        // Raised while the guest is missing; the return itself raises no event.
        Room.OnRoomRosterUpdated.raise();
        Room.members.push_back(guest);
    }
}

TEST_F(StandingDeployables, AreToldSlowlyEnoughForTheOthers) {
    StartAs(kHost);
    for (int i = 0; i < 30; ++i) Placed().PlaceTrap({.Position = {20, 0, i - 15}});
    EXPECT_LE(Told(1).size(), 4u);
    Run(8);
    // Told(1) removed its share, so the sum is 30 only if exactly 4 went out in the first second
    // and the other 26 in the next eight.
    EXPECT_EQ(Room.Sent<RoomActionVfx>().size() + 4, 30u);
}

TEST_F(StandingDeployables, GoWithTheirOwnerAndWithTheMatchThatIsForgotten) {
    const auto place = [&] {
        StartAs(kGuest);
        ReceiveFrame(Standing({30, 0, 30}));
        ReceiveFrame(Standing({30, 0, 30}), 3);
        Placed().PlaceTrap({.Position = {20, 0, 0}});
        Receive({FieldAction{.What = kSkillTrap, .OwnerTeam = RoomTeam::Red, .Position = {0, 0, 20}},
                 SkillAction{.SkillId = kSkillHealingBeacon, .Level = 1, .Position = {0, 0, -20}}});
        // Raised directly, because Receive would replace slot 3 with the other member's.
        RoomActionVfx ofThird = SkillAction{.SkillId = kSkillTrap, .Level = 1, .Position = {-20, 0, 0}};
        ofThird.slotId = 3;
        Room.OnRemotePlayerWorldActionVfx.raise(ofThird);
        EXPECT_EQ(All().size(), 4u);
    };
    place();
    Placed().RemoveThoseFrom(kHost);
    // Both of the host's messages go, the field action included; the own trap and that of slot 3
    // stay.
    ASSERT_EQ(All().size(), 2u);
    EXPECT_EQ(All()[1]->FromSlot, 3);
    place();
    Placed().RemoveOthers();
    ASSERT_EQ(All().size(), 1u);
    EXPECT_TRUE(All()[0]->IsFromLocalPlayer());
}

} // namespace
} // namespace lumivex
