/*
 * Checks who takes part in a match: how many bots each side gets, where they stand and what they
 * carry. Most tests set the mode, the side or a room first and then start the match, because the
 * roster is built at the start. Others create a bot through the factory or let the bots run for a
 * while to see what changes.
 */
#include "battle/state/actor_list.h"
#include "battle/state/battle_outside.h"
#include "battle/state/hero_body.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "engine/geometry.h"
#include "tests/battle/modes/mode_test.h"
#include "tests/support/recording_room.h"

#include <cmath>

namespace lumivex {
namespace {

class RosterTest : public ModeTest {
protected:
    // The battle state lives in the base class and outlives the room member, so its pointer to the
    // room is cleared first.
    ~RosterTest() override { state.Outside->Room = nullptr; }

    /// Allies and opponents, without remote players.
    std::pair<int, int> BotsPerSide() const {
        std::pair<int, int> sides;
        for (const BotActor& actor : *state.Actors) {
            if (!actor.IsRemoteOnlinePlayer) ++(actor.IsAlly() ? sides.first : sides.second);
        }
        return sides;
    }
    RecordingRoom room;
};

TEST_F(RosterTest, FillsBothSidesByModeRoomSizeAndBotCount) {
    struct Case {
        GameMode mode;
        int players, bots;
        std::pair<int, int> expected;
    };
    // A bot count of -1 leaves the number to mode and room size. With the hero included, 6 players
    // make 3 against 3, and 40 are cut to 16, or 8 against 8. An explicit count wins over a larger
    // room, but 9 bots in a room of 4 become 3. Boss raid keeps its bots even when 0 are asked
    // for.
    for (const Case& c :
         {Case{GameMode::TeamBattle, 0, -1, {4, 5}}, Case{GameMode::TeamBattle, 6, -1, {2, 3}},
          Case{GameMode::TeamBattle, 40, -1, {7, 8}}, Case{GameMode::TeamBattle, 0, 3, {1, 2}},
          Case{GameMode::TeamBattle, 8, 1, {0, 1}}, Case{GameMode::Treasure, 0, 6, {3, 3}},
          Case{GameMode::FreeForAll, 0, -1, {0, 6}}, Case{GameMode::FreeForAll, 4, 9, {0, 3}},
          Case{GameMode::Zombie, 3, -1, {9, 0}}, Case{GameMode::Zombie, 16, -1, {11, 0}},
          Case{GameMode::BossRaid, 0, 0, {3, 4}}, Case{GameMode::BossRaid, 2, -1, {1, 4}},
          Case{GameMode::Park, 0, -1, {5, 0}}}) {
        match.Start({.Map = kFlatFloor, .Mode = c.mode, .Bots = c.bots, .Players = c.players});
        EXPECT_EQ(BotsPerSide(), c.expected) << static_cast<int>(c.mode) << " " << c.players << " " << c.bots;
    }
}

TEST_F(RosterTest, AlliesStartAtTheHerosEndOnEitherSide) {
    for (const MapSide side : {MapSide::Blue, MapSide::Red}) {
        state.Setup->CustomPracticePlayerTeam = side;
        match.Start();
        for (const BotActor& bot : *state.Actors) {
            // The product is positive when both stand on the same side of x = 0: -25 * -30 is 750,
            // so that bot has to be an ally.
            EXPECT_EQ(bot.Root->position().x * match.HeroPosition().x > 0, bot.IsAlly()) << bot.Name;
            // The server's team follows the side of the map and not the hero: his allies are Blue
            // only when he plays Blue. Ids below 16 belong to Blue.
            EXPECT_EQ(bot.CanonicalServerTeam == RoomTeam::Blue, bot.IsAlly() == (side == MapSide::Blue));
            EXPECT_EQ(bot.SyncedNpcId < 16, bot.CanonicalServerTeam == RoomTeam::Blue);
            EXPECT_TRUE(bot.HeadBone && bot.HpFill && bot.MuzzleTip && bot.ContactShadow) << bot.Name;
            EXPECT_FALSE(bot.Root->getInSubtree<eng::Collider>(true)) << bot.Name;
        }
    }
}

TEST_F(RosterTest, RoomMembersTakeTheBotsPlacesAndARoomMayRefuseBots) {
    // Compared with the usual 4 and 5 bots, the two Red members bring the opponents down to 3,
    // while the allies stay at 4.
    room.members = {{.slotId = 1, .team = RoomTeam::Blue},
                    {.slotId = 2, .team = RoomTeam::Red},
                    {.slotId = 3, .team = RoomTeam::Red}};
    room.meta = CloudRoomDto{.botFallback = true};
    state.Outside->Room = &room;
    match.Start({.Map = kFlatFloor});
    EXPECT_EQ(BotsPerSide(), std::pair(4, 3));
    match.Start({.Map = kFlatFloor, .Bots = 1});
    // Red already has more members, so the single bot joins the allies; without a room it goes to
    // the opponents.
    EXPECT_EQ(BotsPerSide(), std::pair(1, 0));

    room.meta->botFallback = false;
    for (const GameMode mode : {GameMode::TeamBattle, GameMode::FreeForAll, GameMode::Zombie}) {
        match.Start({.Map = kFlatFloor, .Mode = mode});
        EXPECT_EQ(BotsPerSide(), std::pair(0, 0)) << static_cast<int>(mode);
    }
}

TEST_F(RosterTest, TheParksHostsStandBeforeTheHeroAndStayThere) {
    state.Setup->ActiveParkVisitorTargetCount = 40;
    match.Start({.Map = kFlatFloor, .Mode = GameMode::Park});
    // A target of 40 visitors is cut to 14 actors.
    EXPECT_EQ(state.Actors->Count(), 14);
    EXPECT_EQ(state.Match->ScoreBlue, 13);

    const eng::Object& host = *state.Actors[0].Root;
    const glm::vec3 start = host.position();
    EXPECT_NEAR(state.Body->PlayerGo->pointToLocal(start).z, 4.4f, 0.01f);
    // The hero moves 19 units along x. The host must turn that way without leaving its place.
    match.PlaceHero(start + glm::vec3(19, 0, 0));
    StepBots(3, 0.05f);
    EXPECT_LT(eng::flatDistance(host.position(), start), 0.001f);
    EXPECT_GT(host.forward().x, 0.99f);
}

TEST_F(RosterTest, TheIndexChoosesClassWeaponsAndSide) {
    StartAlone(GameMode::TeamBattle);
    BotActor& bot = AddBot(BattleTeam::Opponents, eng::kZero, 5);
    EXPECT_EQ(bot.WeaponModelId, "mesh/weapon/rpg_01/rv1_lod0");
    EXPECT_EQ(bot.MaxHp, 2800);
    EXPECT_EQ(bot.StrafeSign, -1);

    ActorFactory& factory = match.Battle().Actors().Factory();
    // The id tells whether the weapon was rebuilt. Naming the current weapon in other letter case
    // must change nothing, while a real switch has to hang the new muzzle below the bot.
    const int muzzle = bot.MuzzleTip.id();
    factory.SwitchBotActiveWeapon(bot, "MESH/weapon/rpg_01/rv1_lod0");
    EXPECT_EQ(bot.MuzzleTip.id(), muzzle);
    factory.SwitchBotActiveWeapon(bot, bot.SecondaryWeaponModelId);
    EXPECT_EQ(bot.WeaponModelId, "mesh/weapon/machinegun_01/rv1_lod0");
    EXPECT_TRUE(bot.MuzzleTip->isBelow(bot.Root));
}

} // namespace
} // namespace lumivex
