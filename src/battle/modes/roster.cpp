/*
 * Decides who takes part in a match beside the local hero, on which side and where they start.
 * SpawnBots empties the actor list and chooses by mode. Real members of a shared room come first,
 * because their number decides how many places are left for bots. Except in the park, bots get an
 * id made of a team or stage and a number; for the ordinary ones name, card and side are derived
 * from it. Sides are relative to the local player, while the room's blue and red are the same for
 * everybody.
 */
#include "battle/modes/roster.h"

#include "battle/actors/actor_factory.h"
#include "battle/actors/actors_facade.h"
#include "battle/actors/boss_stages.h"
#include "battle/actors/remote_players.h"
#include "battle/arena/ground.h"
#include "battle/arena/spawns.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_shares.h"
#include "battle/state/free_for_all.h"
#include "battle/state/hero_body.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/synced_id.h"
#include "content/game_mode.h"
#include "content/occupation.h"
#include "content/teams.h"
#include "engine/geometry.h"
#include "net/battle_room.h"

#include <algorithm>
#include <array>
#include <limits>
#include <span>

namespace lumivex {

namespace {

// The size of a team match when the setup names none, and the most survivors of an outbreak. Both
// count the hero.
constexpr int kDefaultTeamMatchSize = 10, kMaxSurvivors = 12;

/// The allies of a boss raid are the first of these.
constexpr std::array kBlueNames{"Hộ Vệ Boulder", "Pháo Thủ Titan", "Sát Thủ Wisp", "Bác Học Quark",
                                "Kỵ Sĩ Bầu Trời"};
constexpr std::array kRedNames{"Hỏa Ngục", "Thợ Săn Lam Ma", "Sói Vương", "Ác Quỷ Đỏ", "Giáp Vẩy Rồng"};
constexpr std::array kSurvivorNames{"Hộ Vệ Boulder", "Pháo Thủ Titan", "Sát Thủ Wisp",
                                    "Bác Học Quark", "Xạ Thủ Ngân Hà", "Kỵ Sĩ Bầu Trời",
                                    "Pháo Đài Thép", "Bóng Ma Đêm",    "Giáp Vẩy Rồng"};
/// The two NPCs come first, so that the visitors' classes begin with the assassin's.
constexpr std::array kVisitorNames{"Sát Thủ Wisp",   "Bác Học Quark",      "Hộ Vệ Boulder",
                                   "Pháo Thủ Titan", "Xạ Thủ Ngân Hà",     "Kỵ Sĩ Bầu Trời",
                                   "Sói Vương",      "Giáp Vẩy Rồng",      "Thiên Sứ Sao",
                                   "Thợ Săn Gió",    "Cung Thủ Ánh Trăng", "Đấu Sĩ Hoàng Kim"};

// The card offsets of the park's two NPCs. SpawnPark and CardOffsetsOfBots share them, so the list
// of cards agrees with who appears.
constexpr std::array kParkHostCards{2, 5};

// The upper bound is the length of kVisitorNames, which SpawnPark indexes without wrapping.
// Raising it needs more names.
int VisitorsOfPark(const MatchSetup& setup) { return std::clamp(setup.ActiveParkVisitorTargetCount, 3, 12); }

/// The bots of a match in which the hero is the only player, by the side whose clothes they wear.
BotShares BotsBesideTheHero(const MatchSetup& setup) {
    const GameMode mode = setup.SelectedGameMode;
    if (mode == GameMode::Park) return {.Blue = VisitorsOfPark(setup)};
    // A negative bot count means that nothing was asked for, and the bots fill the room. With 8
    // places that gives 7; asking for 3 gives 3, and asking for 20 gives 7 again, since one place
    // is the hero's. A size of 0 or 1 counts as not chosen.
    const int chosen = setup.CustomPracticeRoomMaxPlayers, asked = setup.CustomPracticeBotCount;
    const int places = std::min(chosen > 1 ? chosen : kDefaultTeamMatchSize,
                                mode == GameMode::Zombie ? kMaxSurvivors : kMaxRoomSize);
    const int bots = asked < 0 ? places - 1 : std::min(asked, places - 1);
    if (mode == GameMode::Zombie || IsBossMode(setup)) return {.Blue = bots};
    if (mode == GameMode::FreeForAll) return {.Red = bots};
    // The hero is passed as the one human of the chosen side, so that side needs one bot less.
    const bool isRed = setup.CustomPracticePlayerTeam == MapSide::Red;
    return ShareOutBots(bots, places, isRed ? 0 : 1, isRed ? 1 : 0);
}

/// Starts over at the end of the list, which must not be empty.
template <class List> const auto& Cyclic(const List& list, int index) {
    // With five names, index 7 gives the one at 2. The index must not be negative, as the cast
    // would turn it into a huge number.
    return list[static_cast<std::size_t>(index) % list.size()];
}

} // namespace

// Works from the setup alone and creates nobody, so it can be asked before there are any actors.
// The park's hosts come first, then the blue offsets and then the red ones.
std::vector<int> CardOffsetsOfBots(const MatchSetup& setup) {
    const BotShares bots = BotsBesideTheHero(setup);
    std::vector<int> offsets;
    if (setup.SelectedGameMode == GameMode::Park)
        offsets.assign(kParkHostCards.begin(), kParkHostCards.end());
    for (int k = 0; k < bots.Blue; ++k) offsets.push_back(BlueCardOffset(k));
    for (int k = 0; k < bots.Red; ++k) offsets.push_back(RedCardOffset(k));
    return offsets;
}

void Roster::SpawnBots() {
    _state.Actors->Clear();
    const GameMode mode = _state.Setup->SelectedGameMode;
    if (mode == GameMode::Park) {
        SpawnPark();
        return;
    }

    // An outbreak brings in its own members, since all of them are survivors on the hero's side
    // whatever their room team.
    if (mode == GameMode::Zombie) return SpawnSurvivors();
    // This must precede the bots: the members' count fixes the places left and the spawn points
    // already used.
    const Members members = SpawnRoomMembers();
    if (IsBossMode(*_state.Setup))
        SpawnRaidParty();
    else if (mode == GameMode::FreeForAll)
        SpawnFreeForAll(members);
    else
        SpawnTeams(members);
}

void Roster::PreloadLaterActors() {
    if (_state.Setup->SelectedGameMode == GameMode::Zombie) _actors.Factory().PreloadMutants();
    if (IsBossMode(*_state.Setup)) _actors.Bosses().PreloadLaterStages();
}

// Everything but the spawn point follows from the id and the mode. The same id therefore gives the
// same name and card on every client, while the side is worked out for the local player.
BotActor& Roster::CreateBot(int syncedId, const glm::vec3& spawn) {
    const RoomTeam roomTeam = TeamOfSyncedId(syncedId);
    const int number = NumberOfSyncedId(syncedId);
    const bool isBlue = roomTeam == RoomTeam::Blue;
    const GameMode mode = _state.Setup->SelectedGameMode;
    // All bots of a free-for-all are red, and more than the red names.
    const std::span<const char* const> names = mode == GameMode::Zombie || mode == GameMode::FreeForAll
                                                   ? std::span<const char* const>(kSurvivorNames)
                                               : isBlue ? std::span<const char* const>(kBlueNames)
                                                        : std::span<const char* const>(kRedNames);
    return _actors.Factory().CreateBot({.Name = Cyclic(names, number),
                                        .Team = SideOfBots(roomTeam),
                                        .Spawn = spawn,
                                        .Index = number,
                                        .CardOffset = isBlue ? BlueCardOffset(number) : RedCardOffset(number),
                                        .CanonicalServerTeam = roomTeam,
                                        .SyncedId = syncedId});
}

BattleTeam Roster::SideOfBots(RoomTeam roomTeam) const {
    const GameMode mode = _state.Setup->SelectedGameMode;
    if (mode == GameMode::Zombie) return BattleTeam::Local;
    if (mode == GameMode::FreeForAll) return BattleTeam::Opponents;
    // Bots are allies when their team is the hero's. For a red hero the right side is false, so
    // blue bots give false and become opponents, and red bots give true and become allies.
    return (roomTeam == RoomTeam::Blue) == IsLocalPlayerBlue() ? BattleTeam::Local : BattleTeam::Opponents;
}

// Returns 0 when no size was chosen, and each caller then uses its own default. A size of 2 or
// more is capped at the room's maximum.
int Roster::RoomSize() const {
    const int chosen = _state.Setup->CustomPracticeRoomMaxPlayers;
    return chosen >= 2 ? std::min(chosen, kMaxRoomSize) : 0;
}

// The most bots allowed, before the free places are considered. It is never negative, which the
// callers' clamp from 0 relies on.
int Roster::BotCap() const {
    const BattleRoom* room = ConnectedRoom(_state);
    const CloudRoomDto* meta = room ? room->ActiveRoomMeta() : nullptr;
    // A room without bots overrules the local setup, unless it allows them as a fallback.
    if (meta && meta->botCount <= 0 && !meta->botFallback) return 0;
    const int asked = _state.Setup->CustomPracticeBotCount;
    // With no number asked for, the cap is out of the way and only the free places count.
    return asked >= 0 ? asked : std::numeric_limits<int>::max();
}

bool Roster::IsLocalPlayerBlue() const {
    const BattleRoom* room = ConnectedRoom(_state);
    // In a connected room the room's team decides, and anything but red counts as blue. In a boss
    // raid, or without a room, the side of the map does.
    if (room && !IsBossMode(*_state.Setup)) return room->LocalRoomTeam() != RoomTeam::Red;
    return !IsLocalPlayerOnRedMapSide(_state);
}

const std::vector<glm::vec3>& Roster::OwnSpawns() const {
    return IsLocalPlayerOnRedMapSide(_state) ? _state.Arena->RedSpawns : _state.Arena->BlueSpawns;
}

const std::vector<glm::vec3>& Roster::EnemySpawns() const {
    return IsLocalPlayerOnRedMapSide(_state) ? _state.Arena->BlueSpawns : _state.Arena->RedSpawns;
}

// The offset skips points taken by those placed earlier. With two scattered points or fewer it is
// ignored, and bots alternate between the bases: numbers 0 to 3 get blue 1, red 0, blue 2 and red
// 1. Blue's point 0 is thus passed over until the list wraps.
glm::vec3 Roster::ScatteredSpawn(int offset, int number) const {
    const ArenaLayout& arena = *_state.Arena;
    if (arena.FfaArenaSpawns.size() > 2) return Cyclic(arena.FfaArenaSpawns, offset + number);
    return number % 2 == 0 ? Cyclic(arena.BlueSpawns, number / 2 + 1) : Cyclic(arena.RedSpawns, number / 2);
}

// Lists the members who take part, without the local player; it is empty outside a shared room.
// The pointers are borrowed from the room's member list, so they are meant for immediate use and
// not for keeping.
std::vector<const CloudRoomMemberDto*> Roster::OtherMembers() const {
    std::vector<const CloudRoomMemberDto*> others;
    if (!IsSharedRoom(_state)) return others;
    const BattleRoom& room = *ConnectedRoom(_state);
    for (const CloudRoomMemberDto& member : room.ActiveRoomMembers()) {
        if (member.slotId != room.LocalRoomSlotId() && _actors.Peers().TakesPart(member.slotId))
            others.push_back(&member);
    }
    return others;
}

void Roster::SpawnMember(const CloudRoomMemberDto& member, BattleTeam team) {
    _actors.Peers().SpawnOrRefreshRemoteOnlinePlayerActor({.SlotId = member.slotId,
                                                           .Team = team,
                                                           .Spawn = StartPointOfMember(_state, member),
                                                           .Member = &member});
}

void Roster::SpawnReplacementBot(BattleTeam team) {
    // The bots of a free-for-all stay on one side, whoever has left.
    const bool isAlly = team == BattleTeam::Local;
    // Turns a side relative to the hero back into a room team. For a red hero an ally becomes red
    // and an opponent blue. Where both teams' bots share one side the first test fails, and the
    // team is red.
    const bool isBlue =
        SideOfBots(RoomTeam::Blue) != SideOfBots(RoomTeam::Red) && isAlly == IsLocalPlayerBlue();
    const RoomTeam roomTeam = isBlue ? RoomTeam::Blue : RoomTeam::Red;
    // Takes the lowest free number: with 0, 1 and 3 in use the new bot is 2. When the group is
    // full, nobody is added.
    int number = 0;
    while (_state.Actors->FindSyncedNpc(SyncedIdOfBot(roomTeam, number))) ++number;
    if (number < kMaxSyncedGroup)
        CreateBot(SyncedIdOfBot(roomTeam, number), Cyclic(isAlly ? OwnSpawns() : EnemySpawns(), number));
}

void Roster::SpawnSurvivors() {
    int members = 0;
    for (const CloudRoomMemberDto* member : OtherMembers()) {
        SpawnMember(*member, BattleTeam::Local);
        ++members;
    }

    // The capacity leaves out the hero. A room of 8 has 7 places, so two members leave 5 for bots;
    // a room of 20 is cut to 12 and has 11. Sizes up to 3, or none chosen, give 9.
    const int capacity = RoomSize() > 3 ? std::min(RoomSize(), kMaxSurvivors) - 1 : 9;
    const int bots = std::clamp(capacity - members, 0, BotCap());
    for (int k = 0; k < bots; ++k)
        CreateBot(SyncedIdOfBot(RoomTeam::Blue, k), ScatteredSpawn(members + 1, k));
    // Here the score is a headcount of the survivors, including the hero.
    _state.Match->ScoreBlue = members + 1 + bots;
    _state.Match->ScoreRed = 0;
}

void Roster::SpawnPark() {
    const eng::Object* hero = _state.Body->PlayerGo;
    const ArenaLayout& arena = *_state.Arena;
    const auto& spawns = arena.FfaArenaSpawns.empty() ? arena.BlueSpawns : arena.FfaArenaSpawns;
    // Without a hero the hosts gather around the first spawn point, so the list in use must not be
    // empty.
    const glm::vec3 base = hero ? hero->position() : spawns.front();
    const glm::quat facing = hero ? hero->rotation() : eng::kIdentity;

    const auto spawnHost = [&](const char* name, const glm::vec3& offset, int index, int cardOffset) {
        // The offset is turned by the hero's rotation, so the hosts stand in the same place
        // relative to his view whichever way he faces. Snapping then puts them on the floor at
        // that point.
        const glm::vec3 spawn = SnapGroundLocal(_state, base + facing * offset, arena.FloorY, 1.8f);
        BotActor& host = _actors.Factory().CreateBot({.Name = name,
                                                      .Team = BattleTeam::Local,
                                                      .Spawn = spawn,
                                                      .Index = index,
                                                      .CardOffset = cardOffset});
        const glm::vec3 toHero = eng::flat(base - spawn);
        // The test is on the squared distance, about 0.22 in length. Any closer, the direction to
        // the hero would be too short to turn by.
        if (hero && host.Root && glm::dot(toHero, toHero) > 0.05f) host.Root->setForward(toHero);
    };
    spawnHost("[NPC] Quản Lý Công Viên", {-1.6f, 0, 4.4f}, 0, kParkHostCards[0]);
    spawnHost("[NPC] Sứ Giả Quà Pinwheel", {1.8f, 0, 4.8f}, 1, kParkHostCards[1]);

    const int visitors = VisitorsOfPark(*_state.Setup);
    // Visitors take the indices after the two hosts, hence k + 2, while their cards count from 0.
    // The spawn offset of 1 leaves the first scattered point free.
    for (int k = 0; k < visitors; ++k) {
        _actors.Factory().CreateBot({.Name = kVisitorNames[k],
                                     .Team = BattleTeam::Local,
                                     .Spawn = ScatteredSpawn(1, k),
                                     .Index = k + 2,
                                     .CardOffset = BlueCardOffset(k)});
    }
    // Counts the visitors and the hero; the two hosts are left out.
    _state.Match->ScoreBlue = visitors + 1;
    _state.Match->ScoreRed = 0;
}

Roster::Members Roster::SpawnRoomMembers() {
    const bool freeForAll = _state.Setup->SelectedGameMode == GameMode::FreeForAll;
    Members members;
    for (const CloudRoomMemberDto* member : OtherMembers()) {
        const bool red = member->team == RoomTeam::Red;
        // True when both are on the same team: a red member and a red hero compare true with
        // false, a blue pair false with true. In a raid everybody is an ally.
        const bool ally = IsBossMode(*_state.Setup) || red != IsLocalPlayerBlue();
        const BattleTeam side = ally ? BattleTeam::Local : BattleTeam::Opponents;
        SpawnMember(*member, freeForAll ? TeamInFreeForAll(member->slotId) : side);
        ++members.Count;
        // Counted by room team and not by side, as SpawnTeams shares out its bots by blue and red.
        if (red) ++members.OnRedTeam;
    }
    return members;
}

void Roster::SpawnRaidParty() {
    constexpr int kAllyStage = 4; // after the last
    // Bot allies join only outside a connected room. Up to three come, fewer in a small room: a
    // size of 2 leaves place for one. Their spawn points start at 1, which keeps the first one
    // free.
    if (!ConnectedRoom(_state)) {
        const int allies = RoomSize() == 0 ? 3 : std::min(RoomSize() - 1, 3);
        for (int k = 0; k < allies; ++k)
            _actors.Factory().CreateBot({.Name = kBlueNames[k],
                                         .Team = BattleTeam::Local,
                                         .Spawn = Cyclic(OwnSpawns(), 1 + k),
                                         .Index = k,
                                         .CardOffset = BlueCardOffset(k),
                                         .SyncedId = SyncedIdOfStage(kAllyStage, k)});
    }
    _actors.Bosses().SpawnBossStage(1);
}

void Roster::SpawnFreeForAll(const Members& members) {
    const auto& scattered = _state.Arena->FfaArenaSpawns;
    const int capacity = RoomSize() > 0 ? RoomSize() - 1 : 6;
    const int bots = std::clamp(capacity - members.Count, 0, BotCap());
    // The list begins with the points around one base, so the bots are spread over all that the players
    // leave.
    const int players = members.Count + 1;
    // With 20 points, 4 players and 4 bots, 16 points are left and the bots get 4, 8, 12 and 16.
    // Using at least the number of bots keeps each step at 1 or more; with too few points the
    // index wraps. The division is reached only when there are bots.
    const int left = std::max(static_cast<int>(scattered.size()) - players, bots);
    for (int k = 0; k < bots; ++k)
        CreateBot(SyncedIdOfBot(RoomTeam::Red, k), Cyclic(scattered, players + k * left / bots));
}

void Roster::SpawnTeams(const Members& members) {
    const bool localIsBlue = IsLocalPlayerBlue();
    // The hero isn't among the members, so he is added to his own team.
    const int blueHumans = members.Count - members.OnRedTeam + (localIsBlue ? 1 : 0);
    const int redHumans = members.OnRedTeam + (localIsBlue ? 0 : 1);
    const int total = RoomSize() > 0 ? RoomSize() : kDefaultTeamMatchSize;
    const BotShares bots = ShareOutBots(BotCap(), total, blueHumans, redHumans);

    const ArenaLayout& arena = *_state.Arena;
    // Humans are counted as holding the first points of their team's list, so bots start behind
    // them. The lists go by room colour here, not by the hero's own and enemy side.
    for (int k = 0; k < bots.Blue; ++k)
        CreateBot(SyncedIdOfBot(RoomTeam::Blue, k), Cyclic(arena.BlueSpawns, blueHumans + k));
    for (int k = 0; k < bots.Red; ++k)
        CreateBot(SyncedIdOfBot(RoomTeam::Red, k), Cyclic(arena.RedSpawns, redHumans + k));
}

} // namespace lumivex
