/*
 * Checks the rules behind the room screens by calling them directly, without taps or a service:
 * which mode and maps belong together, which artwork a loading match shows, which rows the lists
 * contain, and how bots are spread over two sides. The inputs are small hand-made lists in which
 * nearly each entry stands for one rule. The expected values are compared column by column, so
 * both the order and the number of rows count. Only the map and artwork test needs the game's
 * content and therefore the game fixture; the others pass a null content manager where one is
 * asked for.
 */
#include "battle/state/match_setup.h"
#include "content/data_manager.h"
#include "content/maps/map_catalog.h"
#include "progression/social/friend_records.h"
#include "progression/social/online_world.h"
#include "tests/support/game_fixture.h"
#include "ui/rooms/battle_entry.h"
#include "ui/rooms/invites.h"
#include "ui/rooms/mode_tables.h"
#include "ui/rooms/practice_room.h"
#include "ui/rooms/practice_rows.h"
#include "ui/rooms/squad_browser.h"
#include "ui/sprites/ui_art.h"

#include <gmock/gmock.h>

#include <set>

namespace {

using namespace lumivex;
using testing::ElementsAre;
using testing::IsEmpty;

// Takes one field out of each row by a pointer to member and keeps the order of the rows, so that
// ElementsAre also notices a missing or doubled row.
template <class Row, class Field> auto Column(const std::vector<Row>& rows, Field Row::*field) {
    std::vector<Field> values;
    for (const Row& row : rows) values.push_back(row.*field);
    return values;
}

CloudRoomDto Listed(std::string id, std::string category, int players, int places) {
    CloudRoomDto room;
    room.roomId = std::move(id);
    room.category = std::move(category);
    room.curPlayers = players;
    room.maxPlayers = places;
    return room;
}

TEST(ModeTables, GameTypesOutsideTheTableAreTeamBattles) {
    // Types 0 to 3 and 8 to 10 each map to a mode of their own, and 13 is zombies again. The gaps
    // 4, 7 and 14 and the largest byte, 255, must fall back to the team battle.
    const std::pair<int, GameMode> cases[] = {
        {0, GameMode::TeamBattle}, {1, GameMode::Domination},  {2, GameMode::CaptureTheFlag},
        {3, GameMode::Treasure},   {4, GameMode::TeamBattle},  {7, GameMode::TeamBattle},
        {8, GameMode::FreeForAll}, {9, GameMode::BossRaid},    {10, GameMode::Zombie},
        {13, GameMode::Zombie},    {14, GameMode::TeamBattle}, {255, GameMode::TeamBattle}};
    for (const auto& [gameType, mode] : cases)
        EXPECT_EQ(PcGameTypeToCoreEngineMode(static_cast<std::uint8_t>(gameType)), mode) << gameType;
    // Park gets the badge "Đấu Đội" and zombie sub-mode 5 the plain label. A null content manager
    // gives an empty list of maps.
    EXPECT_EQ(GetCoreModeFullBadgeVi(GameMode::Park), "Đấu Đội");
    EXPECT_EQ(GetCoreModeShortLabelVi(GameMode::Zombie, 5), "Zombie");
    EXPECT_THAT(GetMapIndicesForCoreMode(nullptr, GameMode::TeamBattle), IsEmpty());
}

using RoomContent = GameTest;

TEST_F(RoomContent, ModesOfferTheirOwnMapsAndLoadingArtwork) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    // A set sorts the codes and drops repeats, so these checks don't depend on the order in which
    // maps are offered. Each index must be a valid one, as the map is dereferenced unchecked.
    const auto codes = [content](const std::vector<int>& maps) {
        std::set<std::string> all;
        for (const int map : maps) all.insert(MapLevelAt(content, map)->Code);
        return all;
    };
    EXPECT_THAT(codes(GetZombieMapIndicesForSubMode(content, 1)),
                ElementsAre("LEVEL38", "LEVEL39", "LEVEL40"));
    EXPECT_THAT(codes(GetZombieMapIndicesForSubMode(content, 2)), ElementsAre("LEVEL43", "LEVEL44"));
    // Sub-mode 5 has the three maps of sub-mode 1 and two more, but not those of sub-mode 2.
    EXPECT_THAT(codes(GetZombieMapIndicesForSubMode(content, 5)),
                ElementsAre("LEVEL38", "LEVEL39", "LEVEL40", "LEVEL41", "LEVEL42"));
    for (const GameMode mode : {GameMode::FreeForAll, GameMode::Bla}) {
        const auto offered = codes(GetMapIndicesForCoreMode(content, mode));
        EXPECT_FALSE(offered.empty());
        for (const char* code : {"LEVEL15", "LEVEL38", "LEVEL10001"})
            EXPECT_FALSE(offered.contains(code)) << code;
    }

    struct Case {
        GameMode mode;
        int map;
        const char *name, *art;
    };
    // The first two cases share a map, so the mode alone makes the difference. A negative index
    // stands for no single map: with -3 a display name of "LÂU ĐÀI" decides, and only without a
    // name does the index, where -2 and -3 give different pictures.
    const Case cases[] = {
        {GameMode::Zombie, FindMapIndexByCode(content, "level2"), "", "ui_v533_load_boss_arena"},
        {GameMode::TeamBattle, FindMapIndexByCode(content, "level2"), "", "ui_v533_load_oriental"},
        {GameMode::TeamBattle, -3, "LÂU ĐÀI", "ui_v533_load_skyfortress"},
        {GameMode::TeamBattle, -2, "", "ui_v533_load_oriental"},
        {GameMode::TeamBattle, -3, "", "ui_v533_load_caribbean"}};
    for (const Case& c : cases) {
        const MatchSetup setup{.SelectedGameMode = c.mode,
                               .SelectedMapIndex = c.map,
                               .SelectedMapDisplayName = c.name,
                               .ActiveParkChannelName = ""};
        const auto art = ResolveV533MatchLoadingArtworkSprite(setup, content);
        // The artwork is tested for null first; if neither sprite could be loaded, two nulls would
        // compare equal and pass.
        EXPECT_TRUE(art && art == LoadV508UiSprite(c.art)) << c.art;
    }
}

TEST(PracticeRows, MergeThreeSourcesAndListATwinOnce) {
    // Only the third room gets a row: the first is no practice room and the second has no players.
    // "PRACTICE" shows that case doesn't matter. Its 5 players of 1 place are shown as 2/2, since
    // a room has at least two places and the players are cut to fit.
    std::vector<CloudRoomDto> cloud{Listed("boss-1", "boss", 1, 4), Listed("empty", "practice", 0, 8),
                                    Listed("Twin", "PRACTICE", 5, 1)};
    cloud[2].status = RoomStatus::Countdown;
    std::vector<LobbyRoomEntry> server(2);
    // The same room as "Twin" apart from case, so it is left out and the cloud's row stays.
    server[0].CloudRoomId = "TWIN";
    // Only the low part of the id is displayed: 0x30007 becomes 7. Game type 8 is free-for-all by
    // the table above, which the filter below relies on.
    server[1].RoomUid = 0x30007;
    server[1].GameType = 8;
    server[0].CurrentPlayers = server[1].CurrentPlayers = 3;
    const std::vector<PracticeRoomRef> local{std::make_shared<V508PracticeRoomModel>()};
    local[0]->RoomNumber = 150;
    local[0]->EngineMode = GameMode::Bla;
    PracticeRoomSources sources{cloud, server, local};

    const auto rows = BuildCombinedPracticeRoomRows(sources, GameMode::Any, nullptr);
    // Cloud rooms are numbered from 101 by their place in the unfiltered list, so the third one is
    // 103 although two before it are hidden. Server rows follow, then local ones with their own
    // number.
    EXPECT_THAT(Column(rows, &CombinedRoomDisplayRow::DisplayNo), ElementsAre(103, 7, 150));
    EXPECT_THAT(Column(rows, &CombinedRoomDisplayRow::PlayersText), ElementsAre("2/2", "3/2", "1/16"));
    EXPECT_THAT(Column(rows, &CombinedRoomDisplayRow::StatusText), ElementsAre("Đếm ngược", "Chờ", "Chờ"));
    const auto numbers = [&](GameMode filter) {
        return Column(BuildCombinedPracticeRoomRows(sources, filter, nullptr),
                      &CombinedRoomDisplayRow::DisplayNo);
    };
    EXPECT_THAT(numbers(GameMode::FreeForAll), ElementsAre(7));
    EXPECT_THAT(numbers(GameMode::Bla), ElementsAre(150));
    // The lambda holds the sources by reference and sees this change. Once signed in, only the
    // cloud's rooms are listed.
    sources.SignedIn = true;
    EXPECT_THAT(numbers(GameMode::Any), ElementsAre(103));
}

TEST(PracticeSides, BotsFillBothSidesEvenlyAroundThePlayers) {
    struct Case {
        int places;
        MapSide side;
        int bots, redMembers, red, blue;
    };
    // The player counts beside the red members. With 6 places, a blue player and 3 red members,
    // only 2 of 5 bots fit, and both go to blue for 3 to 3. With 8 places and 3 people on red, all
    // 3 bots go to blue. Without bots the sides stay uneven, as people are not moved: 2 to 0.
    const Case cases[] = {
        {16, MapSide::Red, 15, 0, 8, 8}, {2, MapSide::Red, 1, 0, 1, 1},  {4, MapSide::Blue, 3, 0, 2, 2},
        {6, MapSide::Blue, 5, 3, 3, 3},  {16, MapSide::Red, 1, 0, 1, 1}, {16, MapSide::Blue, 1, 0, 1, 1},
        {16, MapSide::Red, 3, 0, 2, 2},  {8, MapSide::Red, 3, 2, 3, 3},  {4, MapSide::Red, 0, 1, 2, 0}};
    for (const Case& c : cases) {
        V508PracticeRoomModel room;
        room.MaxPlayers = c.places;
        room.PlayerTeam = c.side;
        room.SimulatedBotCount = c.bots;
        CloudRoomMemberDto red;
        red.team = RoomTeam::Red;
        const auto sides = ArrangePracticeSides(room, std::vector(c.redMembers, red));
        EXPECT_EQ(std::pair(sides.Red.Count(), sides.Blue.Count()), std::pair(c.red, c.blue))
            << c.places << " places, " << c.bots << " bots";
    }
}

TEST(SquadRows, ListOpenBossRoomsThatPassTheFilter) {
    // Rooms a and b drop out, being a practice room and an empty one. A squad has two to four
    // places: 7 of 10 becomes 4/4, and 1 of 1 becomes 1/2.
    std::vector<CloudRoomDto> rooms{Listed("a", "practice", 1, 4), Listed("b", "boss", 0, 4),
                                    Listed("c", "BOSS", 7, 10), Listed("d", "boss", 1, 1)};
    rooms[2].hostName = "Thần Sấm";
    rooms[2].zombieSubMode = 2;
    const auto numbers = [&](const SquadFilter& filter) {
        return Column(BuildExpeditionRoomRows(rooms, filter, nullptr), &ExpeditionRoomRow::Number);
    };
    EXPECT_THAT(Column(BuildExpeditionRoomRows(rooms, {}, nullptr), &ExpeditionRoomRow::Players),
                ElementsAre("4/4", "1/2"));
    // The host filter ignores outer spaces and case, also for Vietnamese letters, and matches a
    // part of "Thần Sấm". The numbers again count from 101 over the unfiltered list.
    EXPECT_THAT(numbers({.Host = " SẤM "}), ElementsAre(103));
    // Room c has sub-mode 2 and so isn't of normal difficulty, which leaves only d.
    EXPECT_THAT(numbers({.Map = "bản boss", .Wanted = SquadFilter::Difficulty::Normal}), ElementsAre(104));
    EXPECT_THAT(numbers({.Map = "khác"}), IsEmpty());
}

TEST(InviteRows, ListEverybodyOnceAndNeverThePlayer) {
    std::vector<PcFriendEntry> friends(3);
    // Friend 0 has an account besides his name; the other two have only a name, which then serves
    // as their key. "ALICE" is thus the player herself in other letters and gets no row.
    friends[0].Name = "Bob";
    friends[0].Account = "bob2";
    friends[1].Name = "ALICE";
    friends[2].Name = "Dao";
    friends[2].Online = false;
    friends[2].StatusLabel.clear();
    const auto player = [](const char* account, const char* character, const char* screen) {
        return CloudOnlinePlayerBriefDto{account, character, Occupation::Guardian, 1, screen, ""};
    };
    // Characters may share their names, also with the player's own one.
    const std::vector online{player("eve", "bob", "Lobby"), player("alice", "X", "Lobby"),
                             player("carl", "X", "Lobby"),  player("BOB2", "Dao", "Battle"),
                             player("fay", "", "Battle"),   player("", "?", "Lobby")};
    // Friends come first, then the other players online. BOB2 is friend 0 by account, so he gets
    // no second row but lends him the status "in battle"; his character's name, Dao, must not make
    // the offline friend Dao look online. eve stays although her character is called like a
    // friend, and carl although his shares the player's. fay has no character name and is shown by
    // account, and the entry without an account is dropped.
    const auto rows = BuildInviteRows(friends, online, "alice");
    EXPECT_THAT(Column(rows, &InviteRow::AccountKey), ElementsAre("bob2", "Dao", "eve", "carl", "fay"));
    EXPECT_THAT(Column(rows, &InviteRow::Name), ElementsAre("Bob", "Dao", "bob", "X", "fay"));
    EXPECT_THAT(Column(rows, &InviteRow::Status),
                ElementsAre("Đang trong trận", "Ngoại tuyến", "Người chơi Online tại Sảnh",
                            "Người chơi Online tại Sảnh", "Đang trong trận"));
}

} // namespace
