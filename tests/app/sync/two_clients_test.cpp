/*
 * Plays whole matches between two or three game clients that share one test service, and checks
 * that they agree on scores, owners, bots, kills and results. The guest is this process; the host,
 * and in some tests a third, are reached through the function registered as "play", which takes a
 * verb with arguments and returns text. The same verbs also act on the guest by a direct call. A
 * test first brings the clients into a match, then alternates commands with Soon(), which
 * refreshes the views until a condition holds. The views are snapshots, so what a command changed
 * shows in them only after the next Soon().
 */
#include "audio/sound_synthesizer.h"
#include "avatar/wings/wing_flap.h"
#include "battle/actors/actors_facade.h"
#include "battle/actors/hero_buffs.h"
#include "battle/battle_controller.h"
#include "battle/combat/actor_damage.h"
#include "battle/combat/combat_facade.h"
#include "battle/modes/modes_facade.h"
#include "battle/modes/vote_kick.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "battle/state/weapon_titles.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "content/catalogs/weapon_classes.h"
#include "content/occupation.h"
#include "devhooks/sync_hooks.h"
#include "engine/geometry.h"
#include "engine/record.h"
#include "net/cloud/live_room.h"
#include "net/cloud/room_finder.h"
#include "net/cloud_service.h"
#include "net/match_claims.h"
#include "net/service_clock.h"
#include "progression/game_systems.h"
#include "progression/weapons/arsenal.h"
#include "tests/support/game_fixture.h"
#include "tests/support/run_until.h"
#include "tests/support/second_client.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <ostream>
#include <stdexcept>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

namespace lumivex {
namespace {

/// The match as one client has it. Blue is its own side.
struct View {
    bool InBattle = false, Ended = false, Won = false, Alive = false, OtherAlive = false, Hurt = false,
         TakesObjective = false;
    int Members = 0, RemotePlayers = 0, Blue = 0, Red = 0, Kills = 0, Deaths = 0, BossStage = 0;
    float Clock = 0, BossHpRatio = 0;
    // OtherHero is the position of the remote player found last in the actor list, so it is
    // unambiguous only with two clients.
    glm::vec3 Hero{0}, OtherHero{0};
    // Bots keeps the order of the actor list and includes bosses, since everything but a remote
    // player goes there. BotsAgree() compares by index and relies on that order.
    std::vector<glm::vec3> Bots, Traps;
    std::vector<int> Mutants;          ///< synced ids
    std::vector<GoalOwner> PoleOwners; ///< in the order of the poles
    int LivingBosses = 0;
    std::string Carrier, Wing, Weapon, OtherWing, OtherWeapon;
    RoomTeam Team = RoomTeam::None;
    GoalOwner ZoneOwner = GoalOwner::Nobody;
    float Hp = 0, Shield = 0;
    glm::vec3 HitFrom{0}; ///< where the last hit on the hero came from
    std::string KillIcon; ///< the last of the feed
};
// Views of the other processes arrive as JSON, so a field has to be listed here as well as in the
// struct to reach the test.
ENG_RECORD(View, InBattle, Ended, Won, Alive, OtherAlive, Hurt, TakesObjective, Members, RemotePlayers, Blue,
           Red, Kills, Deaths, BossStage, Clock, BossHpRatio, Hero, OtherHero, Bots, Traps, Mutants,
           PoleOwners, LivingBosses, Carrier, Wing, Weapon, OtherWing, OtherWeapon, Team, ZoneOwner, Hp,
           Shield, HitFrom, KillIcon)

LumivexBattleController& Battle() { return *LumivexBattleController::Instance(); }
LumivexCloudOnlineService& Cloud() { return *LumivexCloudOnlineService::Instance(); }

// Both are written by the listeners that "watchResult" installs and read by Describe(). Each
// process has its own pair, so the host's result never mixes with the guest's.
bool won = false;
std::string killIcon;

// Scores and owners are copied as this client holds them, with itself as blue. Two opponents
// therefore report the same match with the sides exchanged, and the comparisons further down have
// to turn them round. What the initialiser leaves out is filled in by the loops after it.
View Describe() {
    const BattleState& state = Battle().State();
    View view{.InBattle = GameDriver::screen() == ScreenState::Battle,
              .Ended = state.Match->IsMatchEnded,
              .Won = won,
              .Alive = state.Vitals->PlayerHp > 0,
              .Hurt = state.Vitals->PlayerHp < state.Vitals->PlayerMaxHp,
              .TakesObjective = state.Goals->Prompt.IsPlayerChannelingObjective,
              .Members = static_cast<int>(Cloud().Room().ActiveRoomMembers().size()),
              .RemotePlayers = DebugRemoteOnlinePlayersCount(Battle()),
              .Blue = state.Match->ScoreBlue,
              .Red = state.Match->ScoreRed,
              .Kills = state.Match->Kills,
              .Deaths = state.Match->Deaths,
              .BossStage = state.Goals->Boss.BossCurrentStage,
              .Clock = state.Match->MatchTimeRemaining,
              .BossHpRatio = state.Goals->Boss.ActiveBossHpRatio,
              .Hero = state.Body->Position(),
              .Carrier = state.Goals->Treasure.TreasureCarrierDisplayName,
              .Wing = EquippedWingMeshId(),
              .Weapon = state.Loadout->ActiveWeapon().ModelId,
              .Team = Cloud().Room().LocalRoomTeam(),
              .ZoneOwner = state.Goals->Domination.DomOwnerTeam,
              .Hp = state.Vitals->PlayerHp,
              .Shield = state.Vitals->PlayerShield,
              .HitFrom = state.Vitals->LastIncomingHitWorldPos.value_or(eng::kZero),
              .KillIcon = killIcon};
    // The conditional yields a reference: a remote player overwrites OtherHero, while any other
    // actor gets a new entry in Bots.
    for (const BotActor& actor : *state.Actors) {
        (actor.IsRemoteOnlinePlayer ? view.OtherHero : view.Bots.emplace_back()) = actor.Root->position();
        // The ids stay in the order of the actors. Tests compare these lists with ==, so two
        // clients must agree on the order as well as on the ids.
        if (actor.IsMutant) view.Mutants.push_back(actor.SyncedNpcId);
        if (actor.IsBoss && actor.Alive) ++view.LivingBosses;
        if (!actor.IsRemoteOnlinePlayer) continue;
        view.OtherAlive = actor.Alive;
        view.OtherWing = actor.RemoteWingId;
        view.OtherWeapon = actor.WeaponModelId;
    }
    for (const DeployablePtr& placed : state.Field->Deployables) view.Traps.push_back(placed->Go->position());
    for (const CtfFlagpoleState& pole : state.Goals->Flags.CtfPoles)
        view.PoleOwners.push_back(pole.OwnerTeam);
    return view;
}

/// One hit of the hero on the first living "member", "boss" or enemy "bot", if there is one.
void Shoot(const std::string& target, int damage, std::string_view weapon = {}) {
    for (BotActor& actor : *Battle().Staging().Actors) {
        // The order of the checks matters: a remote player is a "member" whatever else is set, and
        // what is neither remote nor a boss counts as "bot".
        const char* kind = actor.IsRemoteOnlinePlayer ? "member" : actor.IsBoss ? "boss" : "bot";
        // kind is a C string, but target is a std::string, so this compares the text and not the
        // pointers. Without a match the loop runs out and nothing is hit, which is why many
        // callers repeat the shot.
        if (!actor.Alive || actor.IsAlly() || kind != target) continue;
        // Cleared so that a target that has just spawned takes the hit too.
        actor.SpawnProtection = 0;
        return Battle().Combat().ToActors().ApplyBotDamage(
            actor, {.Damage = damage, .FromLocalPlayer = true, .WeaponRes = weapon});
    }
}

/// One of the host's bots hits the other side's player.
void HitMemberWithBot() {
    ActorList& actors = *Battle().Staging().Actors;
    BotActor *bot = nullptr, *member = nullptr;
    for (BotActor& actor : actors) {
        if (actor.IsRemoteOnlinePlayer) member = &actor;
        if (!actor.IsRemoteOnlinePlayer && actor.IsAlly()) bot = &actor;
    }
    // Without an allied bot or a remote player nothing happens. The test therefore sends the
    // command again on every look.
    if (!bot || !member) return;
    Battle().Combat().ToActors().ApplyBotDamage(
        *member,
        {.Damage = 40, .AttackerName = bot->Name, .AttackerBot = bot->Ref(), .AttackerTeam = bot->Team});
}

/// Puts the second bot, nearly dead, before the first, which the outbreak has taken.
void OfferSurvivorToMother() {
    // Both lookups are dereferenced at once, so the match must have been started with at least two
    // bots, with the synced ids 0 and 1.
    ActorList& actors = *Battle().Staging().Actors;
    BotActor &mother = *actors.FindSyncedNpc(0), &survivor = *actors.FindSyncedNpc(1);
    // Once the survivor has turned, further calls change nothing, so the test can send this on
    // each look without weakening a mutant.
    if (survivor.IsMutant) return;
    // The mother gets full health so that she outlasts the meeting, and the survivor keeps a
    // single point, so that one hit is enough.
    mother.Hp = mother.MaxHp;
    survivor.Hp = 1;
    survivor.Root->setPosition(mother.Root->position() + mother.Root->forward() * 0.5f);
}

// Moves the body at once instead of walking it there. The 0.3 upwards keeps the hero above ground
// that may lie at the height of the point.
void StandAt(const glm::vec3& point) {
    Battle().Staging().Body->PlayerGo->setPosition(point + eng::kUp * 0.3f);
}

/// Out of reach of the skills that a boss aims at somebody before it, but not of those that spread around it.
void StandBehindBoss() {
    // Without a boss the hero stays where he is. The place is worked out from where the boss
    // stands and looks now, so it has to be chosen anew when the boss turns.
    for (const BotActor& actor : *Battle().State().Actors) {
        if (actor.IsBoss) StandAt(actor.Root->position() - actor.Root->forward() * 8.0f);
    }
}

// Makes the local player the hero first, then strikes down one living enemy bot. Each call deals
// with one mutant at most, so it is repeated until the match ends.
void ExecuteMutants() {
    Battle().Staging().Goals->Zombies.IsLocalPlayerZombieHero = true;
    Shoot("bot", 900000);
}

void KickBot() {
    for (const BotActor& actor : *Battle().State().Actors) {
        // Only the first bot is kicked. Returning straight away also means that the loop does not
        // go on over a list that the kick may have changed.
        if (!actor.IsRemoteOnlinePlayer)
            return Battle().Modes().Votes().ExecuteKickPlayerFromMatch(actor.Name);
    }
}

// The seats cover people and bots together: 2 players and 4 bots ask for a room of 6. value()
// throws for an unknown map code, so a mistyped code fails here and not later as a room that
// nobody can start. Await holds the caller until the service has given the id.
std::string CreateRoom(const std::string& mapCode, GameMode mode, int bots, int players) {
    const RoomCreateRequest request{.roomName = "Đấu tập",
                                    .category = mode == GameMode::BossRaid ? "boss" : "practice",
                                    .engineMode = mode,
                                    .mapIndex = FindMapIndexByCode(mapCode).value(),
                                    .maxPlayers = players + bots,
                                    .botCount = bots};
    return Await(Cloud().Finder().CreateOnlineRoomAsync(request)).roomId;
}

/// What a test can have any client do.
std::string Play(const std::vector<std::string>& command) {
    // at() throws when a command is too short, and stoi does so for text that is no number, so a
    // badly written command does not pass unnoticed.
    const std::string& verb = command.at(0);
    const auto number = [&](std::size_t index) { return std::stoi(command.at(index)); };
    // State() serves for reading, Staging() for changing. The verbs below write straight into the
    // battle state, past the rules of play, to bring about quickly what would take minutes.
    BattleState& state = Battle().Staging();
    if (verb == "look") return eng::toJson(Describe());
    // The mode travels as the decimal number of its enum value, as OpenRoom() writes it.
    if (verb == "create") return CreateRoom(command.at(1), GameMode{number(2)}, number(3), number(4));
    if (verb == "watchResult") {
        // An icon from an earlier match must not satisfy a test that waits for one. The two
        // subscriptions below are static so that they outlive this call; a later "watchResult"
        // assigns new ones to them.
        killIcon.clear();
        static eng::Subscription result;
        result = state.Events->OnMatchFinished.subscribe([](bool localSideWon) { won = localSideWon; });
        static eng::Subscription feed;
        feed = state.Events->OnKillFeed.subscribe(
            [](const auto&, const auto&, BattleTeam, const std::string& icon) { killIcon = icon; });
    } else if (verb == "grow") {
        GameDriver::growAccount();
    } else if (verb == "join") {
        // Waits for the answer, so when this returns the room has accepted the client. Whether the
        // others know of the new member is a separate matter, for which StartTogether() waits.
        if (!Await(Cloud().Room().ConnectRoomWebSocketAsync(command.at(1), "practice", GameMode::TeamBattle,
                                                            0, "")))
            throw std::runtime_error("the room refused");
    } else if (verb == "start") {
        // The request is only sent. The battle begins later, so callers wait until InBattle shows.
        Cloud().Room().SendRoomStartMatchAsync(-1, "", GameMode::Any);
    } else if (verb == "fight") {
        // Only the test's own hits kill a hero this sturdy.
        state.Match->PreMatchCountdownRemaining = state.Vitals->PlayerSpawnProtection = 0;
        // 60000 outlasts the bots' shots but not a staged hit of 900000. The value belongs to the
        // present life, so tests send "fight" again after a respawn.
        state.Vitals->PlayerHp = state.Vitals->PlayerMaxHp = 60000;
    } else if (verb == "walk") {
        // The stick keeps its position until the next "walk", so after 1 the hero goes on until a
        // 0 comes.
        state.Input->JoystickMove = {0, number(1)};
    } else if (verb == "shoot") {
        Shoot(command.at(1), number(2), command.size() > 3 ? command[3] : "");
    } else if (verb == "fall") {
        // One below the kill plane, so that the fall, and no opponent, ends him.
        state.Body->PlayerGo->setPosition(eng::kUp * (state.Arena->KillPlaneY - 1));
    } else if (verb == "botHits") {
        HitMemberWithBot();
    } else if (verb == "shield") {
        Battle().Actors().Buffs().AddShield(static_cast<float>(number(1)), 60, 1500);
    } else if (verb == "botKills") {
        state.Actors[0].Kills = number(1);
    } else if (verb == "score") {
        // Raises the score but never lowers it. When the command is repeated, a score of 995 that
        // has grown past a staged 990 stays 995.
        state.Match->ScoreBlue = std::max(state.Match->ScoreBlue, number(1));
    } else if (verb == "opponentScore") {
        state.Match->ScoreRed = std::max(state.Match->ScoreRed, number(1));
    } else if (verb == "opponentZone") {
        state.Goals->Domination.DomRedRemainingSeconds = 3;
    } else if (verb == "takeZone" || verb == "holdZone") {
        // Both verbs stand the hero in the zone; "holdZone" also shortens the time still to be
        // held to 3 seconds at most. With min a repetition cannot set back a count that has
        // already come down to 1.2.
        StandAt(state.Arena->CaptureCenter);
        float& remaining = state.Goals->Domination.DomBlueRemainingSeconds;
        if (verb == "holdZone") remaining = std::min(remaining, 3.0f);
    } else if (verb == "takePole") {
        // Two beside the first pole, with the interaction queued. The taking itself is done by the
        // frames that follow.
        StandAt(state.Goals->Flags.CtfPoles.at(0).Position + eng::kRight * 2.0f);
        state.Input->ObjectiveInteractQueued = true;
    } else if (verb == "takeChest") {
        StandAt(state.Goals->Treasure.TreasureResetPos + eng::kRight);
        state.Input->ObjectiveInteractQueued = true;
    } else if (verb == "finishTaking") {
        // Fills the progress of a taking that is under way, so that the wait is over. It does not
        // start one, so "takePole" or "takeChest" has to come first.
        state.Goals->Prompt.ObjectiveChannelElapsed = state.Goals->Prompt.ObjectiveChannelDuration;
    } else if (verb == "deliverChest") {
        StandAt(state.Goals->Treasure.BlueTreasureVaultGo->position() + eng::kRight * 2.0f);
    } else if (verb == "fire") {
        state.Input->FireHeld = number(1) != 0;
    } else if (verb == "draw") {
        // Like the other queued inputs, this is a request that a later frame picks up, and nothing
        // has changed yet when the command returns.
        state.Input->SelectWeaponSlotQueued = number(1);
    } else if (verb == "skill") {
        state.Input->SkillQueued = number(1);
    } else if (verb == "hold") {
        // The weapon is added to the arsenal first, because a slot is given an instance and not a
        // resource name. The message at the end tells the room about the changed look, which the
        // other client checks.
        const auto weapon = LumivexGameSystems::Instance()->Weapons().AddWeaponInstance(
            {.Resource = "mesh/weapon/" + command.at(1) + "/rv1_lod0"});
        Battle().Weapons().Slots().EquipWeaponInstanceToSlot(state.Loadout->ActiveWeaponSlot, weapon.get(),
                                                             true);
        Cloud().Room().SendRoomSyncAppearance();
    } else if (verb == "layTrap") {
        Battle().Ordnance().Placed().PlaceTrap(
            {.Position = state.Body->Position() + eng::kRight * std::stof(command.at(1))});
    } else if (verb == "fly") {
        state.Input->WingFlightQueued = true;
    } else if (verb == "outbreak") {
        // Ends the wait before the infection, so that the game itself picks its first mutant.
        state.Goals->Zombies.ZombiePreInfectionCountdown = 0;
    } else if (verb == "offerSurvivor") {
        OfferSurvivorToMother();
    } else if (verb == "executeMutants") {
        ExecuteMutants();
    } else if (verb == "kickBot") {
        KickBot();
    } else if (verb == "endMatch") {
        // Only asks the room to end the match. The room does not accept an end that comes too
        // early, so the tests skip to the last seconds first.
        Cloud().Room().SendRoomMatchEndedAsync();
    } else {
        throw std::invalid_argument("unknown command " + verb);
    }
    // Only "look" and "create" have something to tell; the other verbs answer with an empty text.
    return "";
}
// The call matters and not the value: initialising this constant registers Play() under the name
// by which the other clients are called. It happens during static initialisation, so each process
// that runs this program has it.
[[maybe_unused]] const bool kOffered = SecondClient::offer("play", Play);

// The way back from the JSON that "look" returns.
View ReadView(const std::string& json) {
    View view;
    eng::json::readValue(eng::json::Document(json).root(), view);
    return view;
}

/// The host, of the room's blue team, runs in the second process. The guest is this one. There may be a
/// third.
class TwoClients : public GameTest {
protected:
    std::string Host(const std::vector<std::string>& command) { return _host->call("play", command); }
    // Runs in this process without any transport, so an exception from Play() ends the test
    // directly.
    static std::string Guest(const std::vector<std::string>& command) { return Play(command); }
    // One after the other, the host first. The test with a single chest depends on this order.
    void Both(const std::vector<std::string>& command) {
        Host(command);
        Guest(command);
    }
    void BothTap(const std::string& path) {
        _host->tap(path);
        tap(path);
    }
    void HostTaps(const char* path) { _host->tap(path); }
    static void PlaceGuest(const glm::vec3& position) { StandAt(position); }
    // Destroying the client ends the host's part without a farewell from the test. His view is
    // emptied too, or its old clock would hold up SkipTo(), which waits for the highest of the
    // three. After this Host() must not be called, since the optional is empty.
    void HostQuits() {
        _host.reset();
        host = {};
    }

    /// Waits for a condition on both views, which `host` and `guest` then hold.
    testing::AssertionResult Soon(const std::function<bool()>& holds, double maxSeconds = 60) {
        // The snapshots are taken one after another, so moving heroes are never seen at exactly
        // the same moment. An absent client keeps a default view, with zeros and false. As `holds`
        // runs after each refresh, it may also send commands, and many tests use it to repeat an
        // action until it works.
        const auto look = [&] {
            if (_host) host = ReadView(Host({"look"}));
            if (_third) third = ReadView(Third({"look"}));
            guest = Describe();
            return holds();
        };
        if (runUntil(look, maxSeconds)) return testing::AssertionSuccess();
        return testing::AssertionFailure() << "host " << eng::toJson(host) << "\nguest " << eng::toJson(guest)
                                           << "\nthird " << eng::toJson(third);
    }

    /// Bots fight each other too, so the target may be dead or protected just now.
    testing::AssertionResult GuestShootsBotsUntil(const std::function<bool()>& holds) {
        // The condition comes before the shot, so nothing more is fired once it holds.
        return Soon([&] {
            if (holds()) return true;
            Shoot("bot", 9000);
            return false;
        });
    }

    // The listeners are installed in the lobby, before there is a match, so no kill or result can
    // slip past them. The names given here are the ones that the tests later expect as carrier of
    // the chest.
    void SetUp() override {
        enterLobby("binh", Occupation::Gunner);
        _host->enterLobby("anna");
        Both({"watchResult"});
    }

    // Creates the room and takes only the host into it, which is what the tests with a late joiner
    // need. The number of seats depends on whether there is a third client already, so
    // InviteThird() has to come before this.
    std::string OpenRoom(const std::string& mapCode, GameMode mode, int bots) {
        const std::string roomId = Host({"create", mapCode, std::to_string(static_cast<int>(mode)),
                                         std::to_string(bots), _third ? "3" : "2"});
        Host({"join", roomId});
        return roomId;
    }

    // An ASSERT leaves only the function it stands in, so callers wrap this in
    // ASSERT_NO_FATAL_FAILURE to stop as well. On return everyone is in the battle, with the
    // countdown over and the health raised by "fight".
    void StartTogether(const std::string& mapCode, GameMode mode, int bots) {
        const std::string roomId = OpenRoom(mapCode, mode, bots);
        Guest({"join", roomId});
        if (_third) Third({"join", roomId});
        const int members = _third ? 3 : 2;
        // The start is sent only when both sides count everybody, so that nobody is left out of
        // the battle.
        ASSERT_TRUE(Soon([&] { return host.Members == members && guest.Members == members; }));
        Host({"start"});
        // With two clients the view of the third stays at its default, and false == false lets the
        // condition pass.
        ASSERT_TRUE(
            Soon([&] { return host.InBattle && guest.InBattle && third.InBattle == (members == 3); }));
        ExpectOwnPlaces();
        const View hostBefore = host, guestBefore = guest;
        Both({"fight"});
        if (_third) Third({"fight"});
        ExpectOwnPlaces();
        // ExpectOwnPlaces() has refreshed the views since the snapshot. A hero that is now more
        // than 1 away was moved when the fight began instead of keeping his place.
        EXPECT_LT(glm::distance(hostBefore.Hero, host.Hero), 1);
        EXPECT_LT(glm::distance(guestBefore.Hero, guest.Hero), 1);
    }

    /// Nobody stands inside another.
    void ExpectOwnPlaces() {
        const auto apart = [](const View& a, const View& b) { return glm::distance(a.Hero, b.Hero) > 0.7f; };
        EXPECT_TRUE(Soon(
            [&] { return apart(host, guest) && (!_third || (apart(host, third) && apart(guest, third))); }));
    }

    /// Neither the room nor its members believe in scores and ends that come too early.
    void SkipTo(float secondsLeft) {
        // Adds what the record had left and takes off the time that has passed since it was made.
        // With 5 seconds of countdown, 600 of match, a record 20 seconds old and 150 wanted, the
        // service moves on by 5 + 600 - 20 - 150 = 435. The guest must have received a record
        // before, since the pointer is dereferenced.
        const CloudRoomDto& record = *Cloud().Room().LastRecord();
        service.Advance(record.countdownRemainingSec + record.matchRemainingSec -
                        SecondsSinceServiceTime(record.serverNowMs) - secondsLeft);
        // The room's next record sets all clocks. One that is still under way would undo a staged time.
        Cloud().Room().SendRoomSyncAppearance();
        // The highest clock decides, so everyone present has to have followed. Absent clients
        // count as 0 and do not matter.
        ASSERT_TRUE(Soon([&] { return std::max({host.Clock, guest.Clock, third.Clock}) < secondsLeft + 1; }));
    }

    void ExpectEachSeesTheOtherMove() {
        const View hostBefore = host, guestBefore = guest;
        // The stick goes forward until both have covered 1.5, then back to rest. The second wait
        // is measured from the same starting points, so it normally passes at once.
        for (const char* stick : {"1", "0"}) {
            Both({"walk", stick});
            ASSERT_TRUE(Soon([&] {
                return eng::flatDistance(host.Hero, hostBefore.Hero) > 1.5f &&
                       eng::flatDistance(guest.Hero, guestBefore.Hero) > 1.5f;
            }));
        }
        // With the sticks released both come to a stop, and only then can positions that arrive
        // late match to within 0.2.
        EXPECT_TRUE(Soon([&] {
            return glm::distance(host.OtherHero, guest.Hero) < 0.2f &&
                   glm::distance(guest.OtherHero, host.Hero) < 0.2f;
        }));
    }

    // Each client counts itself as blue, so 99:3 on the guest has to be 3:99 on the host.
    bool ScoresAreMirrored() const { return host.Blue == guest.Red && host.Red == guest.Blue; }

    void ExpectTheGuestWins() {
        ASSERT_TRUE(Soon([&] { return host.Ended && guest.Ended && ScoresAreMirrored(); }));
        EXPECT_TRUE(guest.Won);
        EXPECT_FALSE(host.Won);
    }

    /// For pictures of the host's hero as the guest sees him.
    void StandBesideHost() {
        ASSERT_TRUE(Soon([&] { return glm::distance(guest.OtherHero, host.Hero) < 0.2f; }));
        // He turns to where his first frame has him look.
        run(0.3f);
        BattleState& state = Battle().Staging();
        for (const BotActor& actor : *state.Actors) {
            if (!actor.IsRemoteOnlinePlayer) continue;
            const eng::Object& hero = *actor.Root;
            // A little to his right and slightly behind, facing almost the same way, so that he is
            // in the picture from the side.
            PlaceGuest(hero.position() + hero.right() * 1.8f - hero.forward() * 0.5f);
            state.Aim->Yaw = eng::yawOf(hero.forward()) - 20;
        }
        run(0.5f);
    }

    /// A running bot is a few metres ahead on the host.
    bool BotsAgree() const {
        // Lists of different length are not equal, so this also checks the number of bots. Two
        // empty lists agree, and for that reason tests that depend on bots check the size as well.
        return std::ranges::equal(host.Bots, guest.Bots,
                                  [](const auto& a, const auto& b) { return glm::distance(a, b) < 3; });
    }

    View host, guest, third;

    void InviteThird() {
        _third.emplace(service.Url());
        _third->enterLobby("chi");
        Third({"watchResult"});
    }
    std::string Third(const std::vector<std::string>& command) { return _third->call("play", command); }

private:
    // The host exists from the start of each test, while the third is created by InviteThird()
    // alone. The service belongs to the base class and so is there before its address is needed
    // here.
    std::optional<SecondClient> _host{std::in_place, service.Url()}, _third;
};

// One row of the table that ThreeClients runs through: a mode, a map that suits it, and the
// commands that get the match going and end it.
struct PlayedMode {
    const char* Name;
    const char* Map;
    GameMode Mode;
    /// What the guest does, and does again until it shows, before and after the host quits.
    std::vector<std::vector<std::string>> Begin, Finish;
    int Bots = 0;
};

// GoogleTest finds this by argument-dependent lookup and prints the name of the mode instead of
// the bytes of the struct.
void PrintTo(const PlayedMode& mode, std::ostream* out) { *out << mode.Name; }

// The staged scores leave the last step to real play: a kill, a flag that is held or a chest that
// is delivered. In Treasure 850 is followed by a delivery worth at least 200. Zombie has nothing
// to begin with, because there the host sets off the outbreak, and it brings two bots to be
// infected.
const PlayedMode kPlayedModes[]{
    {"TeamBattle",
     "LEVEL13",
     GameMode::TeamBattle,
     {{"shoot", "member", "900000"}},
     {{"score", "99"}, {"shoot", "member", "900000"}}},
    {"Domination", "LEVEL1", GameMode::Domination, {{"takeZone"}}, {{"holdZone"}}},
    {"CaptureTheFlag", "LEVEL7", GameMode::CaptureTheFlag, {{"takePole"}}, {{"score", "990"}}},
    {"FreeForAll", "LEVEL13", GameMode::FreeForAll, {{"shoot", "member", "900000"}}, {{"endMatch"}}},
    {"BossRaid",
     "LEVEL10001",
     GameMode::BossRaid,
     {{"shoot", "boss", "900000"}},
     {{"shoot", "boss", "900000"}}},
    {"Treasure", "LEVEL19", GameMode::Treasure, {{"takeChest"}}, {{"score", "850"}, {"deliverChest"}}},
    {"Zombie", "LEVEL38", GameMode::Zombie, {}, {{"executeMutants"}}, 2},
};

/// Three clients, the host of whom quits in the middle of the match.
class ThreeClients : public TwoClients, public testing::WithParamInterface<std::tuple<PlayedMode, int>> {
protected:
    // Set in the constructor, and so before SetUp() and before any client enters a room. All
    // messages of the match are under the same delay.
    ThreeClients() { service.DelayRoomMessages(std::get<int>(GetParam())); }
    const PlayedMode& mode = std::get<PlayedMode>(GetParam());

    /// The repetitions are farther apart than a message and its answer.
    testing::AssertionResult GuestPlaysUntil(const std::vector<std::vector<std::string>>& commands,
                                             const std::function<bool()>& holds) {
        // Each round waits up to 2 seconds, so with 20 rounds and the last wait this gives up
        // after about 42. The commands may be repeated safely because scores are only raised and a
        // shot without a target does nothing.
        for (int attempt = 0; attempt < 20; ++attempt) {
            // A dead guest sits out the round but still waits, since he may be back by the next
            // one.
            if (guest.Alive && !guest.Ended) {
                for (const auto& command : commands) Guest(command);
            }
            if (Soon(holds, 2)) return testing::AssertionSuccess();
            // Renews the third's health, which a respawn would have put back to normal.
            if (third.Alive) Third({"fight"});
        }
        // The last wait supplies the failure message with all three views.
        return Soon(holds, 2);
    }

    // In a raid and against zombies all people play together, whatever team the room gave them.
    // Elsewhere the team decides.
    bool OnOneSide(const View& a, const View& b) const {
        return mode.Mode == GameMode::BossRaid || mode.Mode == GameMode::Zombie || a.Team == b.Team;
    }

    /// Scores that are still rising arrive a moment later.
    bool ShowTheSame(const View& a, const View& b, int scoreGap = 0) const {
        const bool together = OnOneSide(a, b);
        // On one side, or when nobody owns it, both must name the same owner. For opponents Local
        // on one view has to be Opponents on the other, and Nobody is no match for either.
        const auto same = [&](GoalOwner mine, GoalOwner other) {
            return together || mine == GoalOwner::Nobody ? mine == other
                                                         : other != mine && other != GoalOwner::Nobody;
        };
        const auto near = [&](int mine, int other) { return std::abs(mine - other) <= scoreGap; };
        // In a free-for-all there are no two sides to exchange, so only the best score is
        // compared: 2:0 on one client and 0:2 on another both give 2. Otherwise blue is held
        // against blue on the same side, and against red for opponents.
        const bool scores =
            mode.Mode == GameMode::FreeForAll
                ? near(std::max(a.Blue, a.Red), std::max(b.Blue, b.Red))
                : near(a.Blue, together ? b.Blue : b.Red) && near(a.Red, together ? b.Red : b.Blue);
        return scores && a.Carrier == b.Carrier && a.BossStage == b.BossStage && a.Mutants == b.Mutants &&
               same(a.ZoneOwner, b.ZoneOwner) && std::ranges::equal(a.PoleOwners, b.PoleOwners, same);
    }

    /// Something has happened that the three must agree on.
    bool HasBegun() const {
        // Each mode shows its beginning in its own way, as a kill, a zone, a chest, a mutant or a
        // pole, so any one of them is enough. Only the guest is asked; whether the others agree is
        // checked afterwards.
        return guest.Kills > 0 || guest.ZoneOwner == GoalOwner::Local || !guest.Carrier.empty() ||
               !guest.Mutants.empty() || std::ranges::count(guest.PoleOwners, GoalOwner::Local) > 0;
    }
};

// The match has to outlive its host: the three agree while he is there, then the remaining two
// play on to the end and must still agree on the result.
TEST_P(ThreeClients, PlayOneAndTheSameMatch) {
    InviteThird();
    ASSERT_NO_FATAL_FAILURE(StartTogether(mode.Map, mode.Mode, mode.Bots));
    if (mode.Mode == GameMode::Zombie) Host({"outbreak"});
    ASSERT_TRUE(GuestPlaysUntil(mode.Begin, [&] { return HasBegun(); }));
    // A held flag goes on scoring while the messages travel, so up to 10 points may lie between
    // two views. After the end the scores stand still, and the last comparison allows no gap.
    const int gap = mode.Mode == GameMode::CaptureTheFlag ? 10 : 0;
    ASSERT_TRUE(Soon([&] { return ShowTheSame(guest, host, gap) && ShowTheSame(guest, third, gap); }));

    HostQuits();
    // Of the two others that each of them saw, one must be left.
    ASSERT_TRUE(Soon([&] { return guest.RemotePlayers == 1 && third.RemotePlayers == 1; }));
    // The free-for-all is ended by request, which the room accepts only near the end. The other
    // modes are decided by play and need time for it.
    SkipTo(mode.Mode == GameMode::FreeForAll ? 25 : 150);
    ASSERT_TRUE(GuestPlaysUntil(mode.Finish, [&] { return guest.Ended && third.Ended; }));
    EXPECT_TRUE(Soon([&] { return ShowTheSame(guest, third); }));
    EXPECT_TRUE(guest.Won);
    // The third shares the victory when he is on the guest's side, but a free-for-all has a single
    // winner.
    EXPECT_EQ(third.Won, mode.Mode != GameMode::FreeForAll && OnOneSide(guest, third));
}
// Seven modes with two delays give 14 tests, with names such as TeamBattle200ms.
INSTANTIATE_TEST_SUITE_P(EveryMode, ThreeClients,
                         testing::Combine(testing::ValuesIn(kPlayedModes), testing::Values(0, 200)),
                         [](const auto& info) {
                             return std::get<PlayedMode>(info.param).Name +
                                    std::to_string(std::get<int>(info.param)) + "ms";
                         });

// The parameter is the delay of the room's messages in milliseconds.
class TwoClientsWithDelay : public TwoClients, public testing::WithParamInterface<int> {
protected:
    TwoClientsWithDelay() { service.DelayRoomMessages(GetParam()); }
};

TEST_P(TwoClientsWithDelay, PlayATeamBattleWithBots) {
    ASSERT_NO_FATAL_FAILURE(StartTogether("LEVEL13", GameMode::TeamBattle, 2));
    ExpectEachSeesTheOtherMove();
    EXPECT_TRUE(Soon([&] { return guest.Bots.size() == 2 && BotsAgree(); }));

    BattleState& state = Battle().Staging();
    // With four kills in a row staged, the guest's next kill is the fifth. The cue is noted at the
    // moment of the banner, before another sound can replace it. The vector is declared before the
    // subscription and so outlives the listener that writes to it.
    state.Match->KillStreak = 4;
    std::vector<std::string> killCues;
    const eng::Subscription kills = state.Events->OnKillStreakBanner.subscribe(
        [&](int) { killCues.push_back(MobileSoundSynthesizer::Instance()->DebugLastSfxKey); });
    ASSERT_TRUE(GuestShootsBotsUntil([&] { return guest.Kills > 0; }));
    EXPECT_EQ(killCues.at(0), "sfx_first_blood") << "no fanfare follows a fifth kill that the host reports";
    Host({"shoot", "member", "900000"});
    EXPECT_TRUE(Soon([&] { return guest.Deaths == 1 && host.Kills == 1 && ScoresAreMirrored(); }));
    // The bots score too, so only a lower bound is known.
    EXPECT_GE(guest.Blue, 1);
    EXPECT_GE(guest.Red, 1);

    SkipTo(300);
    // The guest is red for the host, so this raises what the guest sees as blue. He waits until it
    // has arrived before he adds the deciding kill.
    Host({"opponentScore", "99"});
    ASSERT_TRUE(Soon([&] { return guest.Blue >= 99; }));
    Guest({"shoot", "member", "900000"});
    ExpectTheGuestWins();
    EXPECT_GE(guest.Blue, ScoreToWin(GameMode::TeamBattle));
}

TEST_P(TwoClientsWithDelay, LoseWhatAShieldLeavesAndSeeTheWeaponThatHit) {
    ASSERT_NO_FATAL_FAILURE(StartTogether("LEVEL13", GameMode::TeamBattle, 0));
    Host({"shield", "600"});
    ASSERT_TRUE(Soon([&] { return host.Shield == 600; }));
    // Three hits make 900. The shield takes 600 of it and the remaining 300 come off the 60000
    // that "fight" gave, which leaves 59700. The tolerance of 60 covers the wear.
    for (int hit = 0; hit < 3; ++hit) Guest({"shoot", "member", "300"});
    // What the host wears takes a little of each hit.
    EXPECT_TRUE(Soon([&] { return host.Shield == 0 && std::abs(host.Hp - 59700) < 60; }));

    // The rocket strikes when the hand already holds another weapon.
    ASSERT_NE(ClassifyWeapon(guest.Weapon), WeaponClass::Rpg);
    Guest({"shoot", "member", "900000", "mesh/weapon/rpg_01/rv1_lod0"});
    ASSERT_TRUE(Soon([&] { return host.Deaths == 1 && !host.KillIcon.empty() && !guest.KillIcon.empty(); }));
    EXPECT_EQ(host.KillIcon, ResolveKillWeaponIcon("rpg_01"));
    EXPECT_EQ(guest.KillIcon, host.KillIcon);

    // A fall counts only for a living hero, so the host has to be back first, and the guest must
    // have seen it.
    ASSERT_TRUE(Soon([&] { return host.Alive && guest.OtherAlive; }));
    Host({"fall"});
    EXPECT_TRUE(Soon([&] { return guest.KillIcon == kKillIconFall && host.KillIcon == kKillIconFall; }));
}

TEST_P(TwoClientsWithDelay, AreHitFromWhereTheBotStandsAndHitItWithARocket) {
    ASSERT_NO_FATAL_FAILURE(StartTogether("LEVEL13", GameMode::TeamBattle, 2));
    // The bot runs on while the hit is under way, so the reported origin may be up to 3 away from
    // where the guest sees a bot now.
    EXPECT_TRUE(Soon([&] {
        Host({"botHits"});
        return guest.Hurt && std::ranges::any_of(guest.Bots, [&](const glm::vec3& bot) {
                   return glm::distance(bot, guest.HitFrom) < 3;
               });
    }));
    // The bots' own kills follow each other in the feed.
    const std::string rocket(ResolveKillWeaponIcon("rpg_01"));
    EXPECT_TRUE(Soon([&] {
        Guest({"shoot", "bot", "900000", "mesh/weapon/rpg_01/rv1_lod0"});
        return guest.KillIcon == rocket && host.KillIcon == rocket;
    }));
}

TEST_P(TwoClientsWithDelay, LoseTheBotsThatTheHostKicks) {
    ASSERT_NO_FATAL_FAILURE(StartTogether("LEVEL13", GameMode::TeamBattle, 4));
    ASSERT_TRUE(Soon([&] { return guest.Bots.size() == 4 && BotsAgree(); }));
    Host({"kickBot"});
    EXPECT_TRUE(Soon([&] { return guest.Bots.size() == 3 && BotsAgree(); }));
    // The guest's kick must not last. His list may be one short for a moment, and Soon gives it
    // time to fill up again.
    Guest({"kickBot"});
    EXPECT_TRUE(Soon([&] { return guest.Bots.size() == 3; })) << "the host still has it";
}

TEST_P(TwoClientsWithDelay, PlayFreeForAll) {
    ASSERT_NO_FATAL_FAILURE(StartTogether("LEVEL13", GameMode::FreeForAll, 0));
    ExpectEachSeesTheOtherMove();
    Host({"shoot", "member", "900000"});
    ASSERT_TRUE(Soon([&] { return host.Kills == 1 && guest.Deaths == 1; }));
    // Every round starts with both alive and "fight" sent again, because a respawn brings back the
    // normal health and the protection. The guest ends with two kills against the host's one, so
    // he must win although the host is the one to end the match.
    for (int kills = 1; kills <= 2; ++kills) {
        ASSERT_TRUE(Soon([&] { return host.Alive && guest.Alive && guest.OtherAlive; }));
        Both({"fight"});
        Guest({"shoot", "member", "900000"});
        ASSERT_TRUE(Soon([&] { return guest.Kills == kills && host.Deaths == kills; }));
    }
    SkipTo(25);
    Host({"endMatch"});
    ExpectTheGuestWins();
}

TEST_P(TwoClientsWithDelay, AgreeOnTheBestBotOfAFreeForAllThatOneJoinsLate) {
    OpenRoom("LEVEL13", GameMode::FreeForAll, 2);
    Host({"start"});
    ASSERT_TRUE(Soon([&] { return host.InBattle; }));
    Host({"fight"});
    Host({"botKills", "9"});
    tap("HubPlate_Practice");
    // Waits for the row of the room and until its state no longer reads as waiting, so that the
    // guest enters a match that is already running.
    ASSERT_TRUE(runUntil([] { return shown("RoomRow_0/V_0") && text("RoomRow_0/V_1") != "Chờ"; }));
    tap("BtnEnterRoom");
    // The nine kills belong to a bot and not to a player. The guest must find them as the best
    // score of the others, equal to the host's.
    EXPECT_TRUE(Soon([&] { return guest.InBattle && guest.Red >= 9 && guest.Red == host.Red; }));
}

TEST_P(TwoClientsWithDelay, PlayDomination) {
    ASSERT_NO_FATAL_FAILURE(StartTogether("LEVEL1", GameMode::Domination, 0));
    ExpectEachSeesTheOtherMove();
    Guest({"shoot", "member", "900000"});
    ASSERT_TRUE(Soon([&] { return guest.Kills == 1 && host.Deaths == 1; }));
    SkipTo(300);
    // The guest is blue for himself and red for the host. Each client therefore has a different
    // counter shortened, but both mean the guest's time in the zone.
    Guest({"holdZone"});
    Host({"opponentZone"});
    ExpectTheGuestWins();
}

TEST_P(TwoClientsWithDelay, PlayABossRaid) {
    ASSERT_NO_FATAL_FAILURE(StartTogether("LEVEL10001", GameMode::BossRaid, 0));
    ExpectEachSeesTheOtherMove();
    // Counts the entries in the guest's feed. Three at the end means that each of the three bosses
    // was announced once, neither missed nor repeated.
    int fallen = 0;
    const eng::Subscription feed =
        Battle().Staging().Events->OnKillFeed.subscribe([&](auto...) { ++fallen; });
    for (int stage = 1; stage <= 3; ++stage) {
        ASSERT_TRUE(Soon([&] { return guest.BossStage == stage && BotsAgree(); }));
        // A small hit first, to see the health of the boss match on both sides while it still
        // lives. The large one then ends the stage, and the next round waits for the boss that
        // follows.
        Guest({"shoot", "boss", "5000"});
        ASSERT_TRUE(Soon(
            [&] { return host.BossHpRatio < 1 && std::abs(host.BossHpRatio - guest.BossHpRatio) < 0.001f; }));
        Guest({"shoot", "boss", "900000"});
    }
    ASSERT_TRUE(Soon([&] { return host.Ended && guest.Ended; }));
    EXPECT_EQ(guest.LivingBosses, 0);
    EXPECT_EQ(fallen, 3);
    EXPECT_TRUE(host.Won && guest.Won);
    EXPECT_EQ(guest.Blue, host.Blue);
}

TEST_P(TwoClientsWithDelay, ALateJoinerSeesTheMatchAndTakesItOverWhenTheHostLeaves) {
    OpenRoom("LEVEL13", GameMode::TeamBattle, 2);
    Host({"start"});
    ASSERT_TRUE(Soon([&] { return host.InBattle; }));
    Host({"fight"});
    // Lets the match be well under way before the guest comes. The time skipped here must be
    // missing from the clock that he gets, which the bound of 501 checks below.
    service.Advance(110);
    Host({"score", "40"});

    tap("HubPlate_Practice");
    ASSERT_TRUE(runUntil([] { return shown("RoomRow_0/V_0") && text("RoomRow_0/V_1") != "Chờ"; }));
    tap("BtnEnterRoom");
    ASSERT_TRUE(
        Soon([&] { return guest.InBattle && host.RemotePlayers == 1 && guest.Red >= 40 && BotsAgree(); }));
    EXPECT_LT(guest.Clock, 501);
    Guest({"fight"});

    HostQuits();
    ASSERT_TRUE(Soon([&] { return guest.RemotePlayers == 0; }));
    const std::vector<glm::vec3> left = guest.Bots;
    // One more than the two bots with which the room was opened, now that the host has gone. The
    // size is asserted because the next condition reads entries by index.
    ASSERT_EQ(left.size(), 3u);
    // The guest must now move the bots himself. One of the first two going more than 2 is enough,
    // as the other may be standing or dead.
    EXPECT_TRUE(Soon([&] {
        return glm::distance(guest.Bots[0], left[0]) > 2 || glm::distance(guest.Bots[1], left[1]) > 2;
    }));
    Guest({"score", "99"});
    ASSERT_TRUE(GuestShootsBotsUntil([&] { return guest.Ended; }));
    EXPECT_TRUE(guest.Won);
}

TEST_P(TwoClientsWithDelay, StartApartAndAreBothAttackedInAFreeForAll) {
    // Twice the usual patience, as nobody directs the bots to the two heroes.
    ASSERT_NO_FATAL_FAILURE(StartTogether("LEVEL13", GameMode::FreeForAll, 4));
    // The bots fight each other, too.
    EXPECT_TRUE(Soon([&] { return host.Hurt && guest.Hurt; }, 120));
}

TEST_P(TwoClientsWithDelay, AreBothHurtByTheSkillsOfABoss) {
    ASSERT_NO_FATAL_FAILURE(StartTogether("LEVEL10001", GameMode::BossRaid, 0));
    HeroVitals& vitals = *Battle().Staging().Vitals;
    std::string& skill = Battle().Staging().Probes->DebugLastBossSkillAnimClip;
    // Its shots hurt him too, but not in the frame in which a skill begins.
    EXPECT_TRUE(runUntil(
        [&] {
            // A look counts when a skill was noted and health was lost since the look before. Both
            // are then reset and the hero is put behind the boss again, so one look never inherits
            // from another and he survives as long as it takes.
            const bool hurtBySkill = !skill.empty() && vitals.PlayerHp < vitals.PlayerMaxHp;
            skill.clear();
            vitals.PlayerHp = vitals.PlayerMaxHp;
            StandBehindBoss();
            return hurtBySkill;
        },
        60));
}

TEST_P(TwoClientsWithDelay, TakeOneChestAtTheSameMoment) {
    ASSERT_NO_FATAL_FAILURE(StartTogether("LEVEL19", GameMode::Treasure, 0));
    ASSERT_TRUE(Soon([&] {
        // Only the one who is not taking yet is told to, so that a taking under way is not
        // disturbed until both are at it.
        if (!host.TakesObjective) Host({"takeChest"});
        if (!guest.TakesObjective) Guest({"takeChest"});
        return host.TakesObjective && guest.TakesObjective;
    }));
    // The host's command goes out first, so he finishes first and both must name him, although the
    // guest has completed his taking too.
    Both({"finishTaking"});
    EXPECT_TRUE(Soon([&] { return guest.Carrier == "anna" && host.Carrier == "anna"; }));
}

TEST_P(TwoClientsWithDelay, PlayOnWhileTheHostPausesAndAfterHeGoesToHisCharacters) {
    ASSERT_NO_FATAL_FAILURE(StartTogether("LEVEL13", GameMode::TeamBattle, 2));
    // Each bot has to move more than 2 from where it stood at the call, and none may appear or
    // vanish. The copy is needed because every look replaces guest.Bots.
    const auto botsWalk = [&] {
        const std::vector<glm::vec3> before = guest.Bots;
        return Soon([&] {
            return std::ranges::equal(guest.Bots, before, [](const auto& now, const auto& then) {
                return glm::distance(now, then) > 2;
            });
        });
    };
    HostTaps("PauseBtn");
    ASSERT_TRUE(Soon([&] { return guest.Bots.size() == 2; }));
    EXPECT_TRUE(botsWalk());
    EXPECT_TRUE(Soon([&] { return BotsAgree(); }));

    // Takes the host out of the match through his own settings. The guest has to carry on with the
    // bots, which both move and can be killed without him.
    for (const char* button : {"PSet", "SettingsNav_4", "BtnSwitchCharFromCfg"}) HostTaps(button);
    ASSERT_TRUE(Soon([&] { return guest.RemotePlayers == 0; }));
    EXPECT_TRUE(botsWalk());
    EXPECT_TRUE(GuestShootsBotsUntil([&] { return guest.Kills > 0; }));
}

TEST_P(TwoClientsWithDelay, AGuestTakesAFlagFromTheHostForGood) {
    ASSERT_NO_FATAL_FAILURE(StartTogether("LEVEL7", GameMode::CaptureTheFlag, 0));
    const glm::vec3 start = guest.Hero, pole = Battle().State().Goals->Flags.CtfPoles.at(0).Position;
    ASSERT_TRUE(Soon([&] {
        Host({"takePole"});
        return host.PoleOwners.at(0) == GoalOwner::Local;
    }));
    // Sends the host away from the pole, so that he does not take it back while the guest is at
    // it.
    Host({"takeZone"});
    ASSERT_TRUE(Soon([&] {
        PlaceGuest(pole + eng::kRight * 2.0f);
        Battle().Staging().Input->ObjectiveInteractQueued = true;
        Guest({"finishTaking"});
        return guest.PoleOwners.at(0) == GoalOwner::Local;
    }));
    // The guest leaves as well and a second passes. The flag must stay his with nobody near it,
    // and a late report from the host must not undo that.
    PlaceGuest(start);
    run(1);
    EXPECT_TRUE(Soon([&] { return host.PoleOwners.at(0) == GoalOwner::Opponents; }, 3));
    EXPECT_EQ(guest.PoleOwners.at(0), GoalOwner::Local);
}

TEST_P(TwoClientsWithDelay, FightForOneFlagAndTheLatestToTakeItHasIt) {
    ASSERT_NO_FATAL_FAILURE(StartTogether("LEVEL7", GameMode::CaptureTheFlag, 0));
    // On the other side of the pole from where "takePole" puts the host, so that both are in reach
    // and do not stand in each other.
    PlaceGuest(Battle().State().Goals->Flags.CtfPoles.at(0).Position - eng::kRight * 2.0f);
    for (int duel = 0; duel < 3; ++duel) {
        ASSERT_TRUE(Soon([&] {
            // One step for each look, chosen by the last view: start taking, and once that has
            // begun, finish it.
            Host({host.TakesObjective ? "finishTaking" : "takePole"});
            return guest.PoleOwners.at(0) == GoalOwner::Opponents;
        }));
        // At once, while the host's reports still name himself.
        ASSERT_TRUE(Soon([&] {
            Battle().Staging().Input->ObjectiveInteractQueued = !guest.TakesObjective;
            Guest({"finishTaking"});
            return guest.PoleOwners.at(0) == GoalOwner::Local;
        }));
        EXPECT_TRUE(Soon([&] { return host.PoleOwners.at(0) == GoalOwner::Opponents; }, 3));
    }
    // Time for the last delayed messages to come in. An old one that still names the host must not
    // turn the flag round.
    run(2);
    EXPECT_TRUE(Soon([&] {
        return host.PoleOwners.at(0) == GoalOwner::Opponents && guest.PoleOwners.at(0) == GoalOwner::Local;
    }));
}

TEST_P(TwoClientsWithDelay, ALateJoinerSeesWhoOwnsAFlagpole) {
    OpenRoom("LEVEL7", GameMode::CaptureTheFlag, 0);
    Host({"start"});
    ASSERT_TRUE(Soon([&] { return host.InBattle; }));
    Host({"fight"});
    ASSERT_TRUE(Soon([&] {
        Host({"takePole"});
        return host.PoleOwners.at(0) == GoalOwner::Local;
    }));
    tap("HubPlate_Practice");
    ASSERT_TRUE(runUntil([] { return shown("RoomRow_0/V_0") && text("RoomRow_0/V_1") != "Chờ"; }));
    tap("BtnEnterRoom");
    EXPECT_TRUE(Soon([&] { return guest.InBattle && guest.PoleOwners.at(0) == GoalOwner::Opponents; }));
}

TEST_P(TwoClientsWithDelay, ALateJoinerSeesTheTrapsThatWaitForHim) {
    OpenRoom("LEVEL13", GameMode::TeamBattle, 0);
    Host({"start"});
    ASSERT_TRUE(Soon([&] { return host.InBattle; }));
    // Three different distances, so that each trap can be told from the others when the positions
    // are compared.
    for (const char* distance : {"1", "2", "4"}) Host({"layTrap", distance});
    tap("HubPlate_Practice");
    ASSERT_TRUE(runUntil([] { return shown("RoomRow_0/V_0") && text("RoomRow_0/V_1") != "Chờ"; }));
    tap("BtnEnterRoom");
    EXPECT_TRUE(Soon([&] {
        return std::ranges::equal(host.Traps, guest.Traps, [](const glm::vec3& a, const glm::vec3& b) {
            return glm::distance(a, b) < 0.1f;
        });
    }));
    // The comparison above would also hold for two empty lists, so the number is checked on its
    // own.
    EXPECT_EQ(guest.Traps.size(), 3u);
}

INSTANTIATE_TEST_SUITE_P(Milliseconds, TwoClientsWithDelay, testing::Values(0, 200));

/// The remaining modes are played only with the delay, which is the harder case.
class TwoDistantClients : public TwoClients {
protected:
    TwoDistantClients() { service.DelayRoomMessages(200); }
};

TEST_F(TwoDistantClients, PlayCaptureTheFlag) {
    ASSERT_NO_FATAL_FAILURE(StartTogether("LEVEL7", GameMode::CaptureTheFlag, 0));
    // The guest only stands there and queues nothing, since being near the pole is enough to take
    // it.
    PlaceGuest(Battle().State().Goals->Flags.CtfPoles.at(0).Position + eng::kRight * 2.0f);
    ASSERT_TRUE(Soon([&] {
        return guest.PoleOwners.at(0) == GoalOwner::Local && host.PoleOwners.at(0) == GoalOwner::Opponents &&
               host.Red > 0;
    }));
    SkipTo(300);
    Host({"opponentScore", "995"});
    ExpectTheGuestWins();
}

TEST_F(TwoDistantClients, PlayTreasureSnatch) {
    ASSERT_NO_FATAL_FAILURE(StartTogether("LEVEL19", GameMode::Treasure, 0));
    const TreasureGoal& treasure = Battle().State().Goals->Treasure;
    PlaceGuest(treasure.TreasureResetPos + eng::kRight);
    // Waits until the game offers the chest, so that a single request is enough. The taking then
    // runs its full time, with nothing shortened.
    ASSERT_TRUE(runUntil([] { return Battle().State().Goals->Prompt.CanPlayerInteractObjective; }));
    Battle().Staging().Input->ObjectiveInteractQueued = true;
    ASSERT_TRUE(Soon([&] { return host.Carrier == "binh" && ScoresAreMirrored(); }));

    // Taken after the pick-up, so that only the delivery is measured. It brings at least 200, and
    // a delivery counted twice would bring at least 400, which the upper bound rules out.
    const int before = guest.Blue;
    PlaceGuest(treasure.BlueTreasureVaultGo->position() + eng::kRight * 2.0f);
    ASSERT_TRUE(
        Soon([&] { return host.Carrier.empty() && host.Red >= before + 200 && ScoresAreMirrored(); }));
    EXPECT_LT(host.Red, before + 400) << "the delivery counts once";

    // An ingot that the host has somewhere else.
    SkipTo(300);
    // Staged on the host and awaited on the guest, so that both count from 950 when the ingot adds
    // the rest.
    Host({"opponentScore", "950"});
    ASSERT_TRUE(Soon([&] { return guest.Blue >= 950; }));
    treasure.TreasureIngots.at(0)->setPosition(guest.Hero);
    ExpectTheGuestWins();
}

TEST_F(TwoDistantClients, SurviveTheZombies) {
    ASSERT_NO_FATAL_FAILURE(StartTogether("LEVEL38", GameMode::Zombie, 2));
    Host({"outbreak"});
    // The first mutant must be the bot with the synced id 0, because "offerSurvivor" takes it for
    // the mother.
    ASSERT_TRUE(Soon([&] { return guest.Mutants == std::vector{0} && host.Mutants == guest.Mutants; }));
    ASSERT_TRUE(Soon([&] {
        // Repeated on each look, since the two bots move apart again between the frames.
        Host({"offerSurvivor"});
        return guest.Mutants.size() == 2 && host.Mutants == guest.Mutants;
    }));
    EXPECT_TRUE(Soon([&] { return guest.KillIcon == kKillIconKnife; })) << "he reads who infected whom";
    EXPECT_TRUE(GuestShootsBotsUntil([&] { return guest.Kills > 0; }));

    // Both are the heroes now.
    ASSERT_TRUE(Soon([&] {
        Guest({"executeMutants"});
        return host.Ended && guest.Ended;
    }));
    EXPECT_TRUE(host.Won && guest.Won);
    // Here both are on one side, so the scores have to be equal and not mirrored.
    EXPECT_EQ(std::pair(guest.Blue, guest.Red), std::pair(host.Blue, host.Red));
}

TEST_F(TwoDistantClients, MeetInThePark) {
    BothTap("HubPlate_Park");
    BothTap("BtnParkEnter");
    ASSERT_TRUE(Soon([&] {
        return host.InBattle && guest.InBattle && host.RemotePlayers == 1 && guest.RemotePlayers == 1;
    }));
    ExpectEachSeesTheOtherMove();
    StandBesideHost();
    drawPicture("online_other_player_park");
    tap("BtnLeaveParkNow");
    // When the guest leaves the park, his hero must vanish for the host too.
    EXPECT_TRUE(Soon([&] { return host.RemotePlayers == 0; }));
}

TEST_F(TwoClients, SeeEachOthersEquipmentShotsSkillsAndFlight) {
    // Done before the match starts, so that the host enters it with the equipment that the guest
    // is to see.
    Host({"grow"});
    ASSERT_NO_FATAL_FAILURE(StartTogether("LEVEL13", GameMode::FreeForAll, 0));
    // On a busy machine he may lose his line, and return as a new actor.
    const auto otherShows = [](const std::function<bool(const BotActor&)>& look) {
        // Looks the actor up again on every call instead of keeping a pointer, which would dangle
        // after a return. The check is captured by copy because the parameter is gone by the time
        // the lambda runs.
        return [look] {
            const BotActor* other = Battle().Staging().Actors->FindRemotePlayer(1);
            return other && look(*other);
        };
    };
    ASSERT_TRUE(Soon([&] { return guest.OtherWeapon == host.Weapon && guest.OtherWing == host.Wing; }));
    EXPECT_NE(guest.OtherWing, "");

    StandBesideHost();
    Host({"fire", "1"});
    ASSERT_TRUE(runUntil(otherShows([](const BotActor& other) { return other.RemoteShootFxTimer > 0.11f; })));
    // A tracer lasts a few frames. This puts the picture on the frame of the third shot from now.
    run(5 / 60.0f);
    drawPicture("online_other_player_shooting");

    const std::string firstWeapon = host.Weapon;
    Host({"draw", "2"});
    ASSERT_TRUE(Soon([&] { return host.Weapon != firstWeapon && guest.OtherWeapon == host.Weapon; }));
    // The host still has the trigger held from before, so the newly drawn weapon shoots without
    // another command.
    ASSERT_TRUE(runUntil([] { return !Battle().Ordnance().Flying().Active().empty(); }));
    drawPicture("online_other_player_bow");
    Host({"fire", "0"});

    Host({"hold", "grenade_91"});
    ASSERT_TRUE(Soon([&] { return guest.OtherWeapon.find("grenade_91") != std::string::npos; }));
    Host({"fire", "1"});
    ASSERT_TRUE(runUntil([] {
        return std::ranges::count(Battle().Ordnance().Flying().Active(), ExplosionKind::Grenade,
                                  &ProjectileLaunch::Kind) > 0;
    }));
    Host({"fire", "0"});

    // Messages are counted from here, so only an effect that arrives after this point ends the
    // wait.
    const int actions = received("action_vfx");
    // He casts again when it has cooled down, since a cast during a break is lost.
    ASSERT_TRUE(Soon([&] {
        Host({"skill", "0"});
        return received("action_vfx") > actions;
    }));
    drawPicture("online_other_player_skill");

    Host({"fly"});
    // An actor may have no wings at all, so the pointer is tested before the flight is read.
    ASSERT_TRUE(Soon(otherShows(
        [](const BotActor& other) { return other.WingFlap && other.WingFlap->IsActiveWingFlight; })));
    drawPicture("online_other_player_flying");
}

} // namespace
} // namespace lumivex
