/*
 * Runs one battle with two or three clients and checks that hits, placed things, stealth,
 * captures, deaths and scores reach all of them. Act carries out a command in the process of the
 * player it is sent to, and its "look" returns a Sight as JSON. Soon fetches a new Sight from
 * every player before it asks its condition, and Of and EverybodySees read these stored copies, so
 * they are as old as the last look. Each test calls Start first, which fills the room, waits for
 * the battle and begins the count of toasts and stealth effects.
 */
#include "battle/arena/ground.h"
#include "battle/battle_controller.h"
#include "battle/combat/actor_damage.h"
#include "battle/combat/combat_facade.h"
#include "battle/feeds/feeds_facade.h"
#include "battle/feeds/scoreboard_feed.h"
#include "battle/skills/bot_skills.h"
#include "battle/skills/item_use.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/touch_input.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "content/game_mode.h"
#include "content/occupation.h"
#include "engine/geometry.h"
#include "engine/record.h"
#include "models/animation/skeleton_animator.h"
#include "models/effects/vfx_instance.h"
#include "progression/growth/skill_ids.h"
#include "tests/support/game_fixture.h"
#include "tests/support/run_until.h"
#include "tests/support/second_client.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <optional>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

namespace lumivex {
namespace {

// Goes into the bots' timers and cooldowns. It is far longer than the 30 seconds that Soon waits
// by default, so they don't run out in the middle of a check.
constexpr float kForever = 1000;

/// What one player sees of the fight.
struct Sight {
    // SeesHidden is true if the own hero or any other actor is in stealth, so one flag serves the
    // one who hides and the one who looks on. SeesHurtBot is about bots alone.
    bool InBattle = false, Alive = false, OtherAlive = false, Slowed = false, SeesHidden = false,
         SeesHurtBot = false;
    int RemotePlayers = 0;
    float Hp = 0;
    /// The clips of the own hero and of the first other.
    std::string Pose, OtherPose;
    std::vector<std::string> Placed;
    // Counts different effects since "listen", not those that are visible now, so it never falls
    // during a test.
    int EndsOfStealth = 0;           ///< effects so far
    std::vector<std::string> Toasts; ///< so far
    std::vector<std::string> Table;  ///< kills, deaths, assists and score of everybody
};
ENG_RECORD(Sight, InBattle, Alive, OtherAlive, Slowed, SeesHidden, SeesHurtBot, RemotePlayers, Hp, Pose,
           OtherPose, Placed, EndsOfStealth, Toasts, Table)

LumivexBattleController& Battle() { return *LumivexBattleController::Instance(); }

// Holds ids, so an effect that several looks find is counted once. Describe is what fills it: an
// effect is counted if a look comes while it is in the scene, and so the tests keep looking while
// they wait.
std::set<int> endsOfStealth;
std::vector<std::string> toasts;

// Joins the base clip and the action clip, so a change in either makes a different pose. Without
// an animator the pose is empty.
std::string PoseOf(const PdeSkeletonAnimator* animator) {
    if (!animator) return "";
    return std::string(animator->ActiveClipName()) + " " + std::string(animator->ActiveActionClipName());
}

/// The colour is that of its glow.
std::string LookOf(const PlacedDeployable& placed) {
    // A single effect with "red" in its name is enough. Everything else is called blue, even a
    // thing without effects, so a trap that glows red reads "Bẫy Nổ, red".
    const auto effects = placed.Go->getAllInSubtree<PdeVfxInstance>(true);
    const bool isRed = std::ranges::any_of(
        effects, [](const auto& effect) { return effect->object().name().find("red") != std::string::npos; });
    return placed.DisplayName + (isRed ? ", red" : ", blue");
}

std::vector<std::string> DescribeTable() {
    std::vector<ScoreboardRowData> rows, others;
    Battle().Feeds().Scores().FillScoreboardRows(rows, others);
    // Both lists become one and are sorted as text, so two clients that list the sides in a
    // different order still have equal tables.
    rows.insert(rows.end(), others.begin(), others.end());
    std::vector<std::string> table;
    for (const ScoreboardRowData& row : rows)
        table.push_back(
            fmt::format("{} {}/{}/{} {}", row.Name, row.Kills, row.Deaths, row.Assists, row.Score));
    std::ranges::sort(table);
    return table;
}

// Takes the picture that "look" sends. It isn't a pure reading, because it also adds newly found
// ends of stealth to the set.
Sight Describe() {
    const BattleState& state = Battle().State();
    Sight sight{.InBattle = GameDriver::screen() == ScreenState::Battle,
                .Alive = state.Vitals->PlayerAlive,
                .Slowed = state.Status->PlayerSlowTimer > 0,
                .SeesHidden = state.Status->StealthTimer > 0,
                .Hp = state.Vitals->PlayerHp,
                .Pose = PoseOf(state.Body->PlayerAnimator),
                .Toasts = toasts};
    for (const BotActor& actor : *state.Actors) {
        sight.SeesHidden |= actor.StealthTimer > 0;
        sight.SeesHurtBot |= !actor.IsRemoteOnlinePlayer && actor.Hp < actor.MaxHp;
        // The counter is raised for every remote player, but only the first, who finds it at zero,
        // fills OtherAlive and OtherPose. With two players that is simply the opponent or partner.
        if (actor.IsRemoteOnlinePlayer && sight.RemotePlayers++ == 0) {
            sight.OtherAlive = actor.Alive;
            sight.OtherPose = PoseOf(actor.Animator);
        }
    }
    for (const DeployablePtr& placed : state.Field->Deployables) sight.Placed.push_back(LookOf(*placed));
    // The table stays empty until the battle screen is up.
    if (sight.InBattle) sight.Table = DescribeTable();
    if (state.Match->BattleRoot) {
        for (const auto& effect : state.Match->BattleRoot->getAllInSubtree<PdeVfxInstance>(true)) {
            if (effect->object().name().find("hiding_end") != std::string::npos)
                endsOfStealth.insert(effect->object().id());
        }
    }
    sight.EndsOfStealth = static_cast<int>(endsOfStealth.size());
    return sight;
}

// The coordinates are relative to the capture centre, so (0, 0) is the same spot for every client
// and (0, -8) is eight away from it.
glm::vec3 OnGround(float x, float z) {
    const BattleState& state = Battle().State();
    return SnapGroundLocal(state, state.Arena->CaptureCenter + glm::vec3(x, 0, z), state.Arena->FloorY,
                           kFreeGroundSearch);
}

/// The host's first bot on that side does nothing but this.
void CastAsBot(BattleTeam side, Occupation occupation, int slot, bool hasTarget) {
    // Takes the first bot of the side, moves it to the capture centre and gives it the occupation
    // whose skill is wanted; both changes stay. If a target is asked for, the bot is its own.
    // Without a bot on that side it throws, so the test doesn't wait for a skill that nobody
    // casts.
    for (BotActor& bot : *Battle().Staging().Actors) {
        if (bot.IsRemoteOnlinePlayer || bot.Team != side) continue;
        bot.Root->setPosition(OnGround(0, 0));
        bot.Occupation = occupation;
        Battle().Skills().OfBots().CastBotClassSkill(bot, slot, hasTarget ? bot.Root.get() : nullptr);
        return;
    }
    throw std::runtime_error("no bot on that side");
}

/// None of the host's bots walks, shoots or casts.
void CalmBots() {
    for (BotActor& bot : *Battle().Staging().Actors) {
        if (bot.IsRemoteOnlinePlayer) continue;
        bot.SpurtWindupTimer = bot.FireTimer = bot.BotDodgeRollCd = bot.BotWeaponSwapCd = kForever;
        // A burst that has already begun would go on in spite of the long FireTimer.
        bot.BurstShotsRemaining = 0;
        bot.SkillCds = {kForever, kForever};
        // Without the protection the bots can be hurt from now on. "protectBots" gives it back
        // where a test needs it.
        bot.SpawnProtection = 0;
    }
}

/// The opponents' bot kills the one on the host's side.
void KillAlliedBot() {
    // The sides are seen from the client that runs this, so it has to be sent to the host. Both
    // sides need a bot, because both pointers are used without a check; a team battle with two
    // bots provides them. With more, the last of each side would be taken.
    BotActor *killer = nullptr, *victim = nullptr;
    for (BotActor& bot : *Battle().Staging().Actors) {
        if (!bot.IsRemoteOnlinePlayer) (bot.IsAlly() ? victim : killer) = &bot;
    }
    Battle().Combat().ToActors().ApplyBotDamage(
        *victim, {.Damage = 900000, .AttackerName = killer->Name, .AttackerBot = killer->Ref()});
}

/// Fires at what the bots have placed, as long as it stands.
void ShootAtPlaced() {
    BattleState& state = Battle().Staging();
    // Each call aims anew and keeps the trigger held, so it has to be repeated while the thing
    // stands. The call that finds nothing left lets go of the trigger.
    state.Input->FireHeld = !state.Field->Deployables.empty();
    if (!state.Input->FireHeld) return;
    const glm::vec3 target = state.Field->Deployables[0]->Go->position() + eng::kUp * 0.3f;
    const glm::vec3 aim = glm::normalize(target - state.Aim->MainCamera->object().position());
    state.Aim->Yaw = eng::yawOf(aim);
    // The direction is normalized, so asin gets a value from -1 to 1. Looking up is a negative
    // pitch: aim.y = 0.5 gives -30 degrees.
    state.Aim->Pitch = -glm::degrees(std::asin(aim.y));
}

// Runs in the process of the player who is asked. Numbers arrive as text, and a missing or
// malformed one throws. "look" alone has an answer; the other commands return an empty string.
std::string Act(const std::vector<std::string>& command) {
    const std::string& verb = command.at(0);
    const auto number = [&](std::size_t index) { return std::stoi(command.at(index)); };
    BattleState& state = Battle().Staging();
    if (verb == "look") return eng::toJson(Describe());
    if (verb == "listen") {
        // The subscription is static because it has to outlive this call: toasts arrive later and
        // are read by "look". Both records are emptied first, so what came before "listen" doesn't
        // count.
        static eng::Subscription heard;
        toasts.clear();
        endsOfStealth.clear();
        heard = state.Events->OnSupplyPickupToast.subscribe(
            [](const std::string& toast) { toasts.push_back(toast); });
    } else if (verb == "stand") {
        Teleport(*state.Body->PlayerGo, state.Body->PlayerCc,
                 OnGround(std::stof(command.at(1)), std::stof(command.at(2))));
        state.Vitals->PlayerSpawnProtection = 0;
    } else if (verb == "calm") {
        CalmBots();
    } else if (verb == "protectBots") {
        for (BotActor& actor : *state.Actors) {
            if (!actor.IsRemoteOnlinePlayer) actor.SpawnProtection = 30;
        }
    } else if (verb == "botCasts") {
        CastAsBot(BattleTeam{number(1)}, Occupation{number(2)}, number(3), number(4) != 0);
    } else if (verb == "killAlliedBot") {
        KillAlliedBot();
    } else if (verb == "shootAtPlaced") {
        ShootAtPlaced();
    } else if (verb == "throw") {
        Battle().Skills().Items().ThrowTacticalGrenadeModel("grenade_01");
    } else if (verb == "selectWeapon") {
        Battle().Weapons().Slots().SwitchToWeaponSlot(number(1), true);
    } else {
        throw std::invalid_argument("unknown command " + verb);
    }
    return "";
}
// Offers Act under the name that the shorter Do uses when no script is given.
[[maybe_unused]] const bool kOffered = SecondClient::offer("act", Act);

/// The bots belong to the host, in the second process. The guest is this one. There may be a third.
class CombatOnEveryScreen : public GameTest, public testing::WithParamInterface<int> {
protected:
    // The parameter is the delay of the room's messages, so each test runs with prompt and with
    // late news.
    CombatOnEveryScreen() { service.DelayRoomMessages(GetParam()); }

    // The values are indexes into _sights, and loops run from 0 to _players. The third has to stay
    // last, because he is missing in a battle of two.
    enum Player { kHost, kGuest, kThird };
    std::string Do(int player, const std::string& script, const std::vector<std::string>& command) {
        // The guest's commands are carried out right here. The third client exists only after
        // Start was called with three players, so nothing may be sent to him otherwise.
        if (player == kGuest) return SecondClient::callHere(script, command);
        return (player == kHost ? _host : *_third).call(script, command);
    }
    std::string Do(int player, const std::vector<std::string>& command) { return Do(player, "act", command); }
    void All(const std::string& script, const std::vector<std::string>& command) {
        for (int player = 0; player < _players; ++player) Do(player, script, command);
    }

    void Start(GameMode mode, const char* map, int bots, int players = 2) {
        // Set before anything else, because All, Soon and EverybodySees ask how many clients there
        // are.
        _players = players;
        enterLobby("binh", Occupation::Gunner);
        _host.enterLobby("anna", Occupation::Gunner);
        if (players > 2) _third.emplace(service.Url()).enterLobby("chi", Occupation::Gunner);
        const std::string roomId = Do(kHost, "play",
                                      {"create", map, std::to_string(static_cast<int>(mode)),
                                       std::to_string(bots), std::to_string(players)});
        All("play", {"join", roomId});
        Do(kHost, "play", {"start"});
        // Everybody has to see all the others, not just the battle: with three players each client
        // waits for two remote ones. A failed assertion leaves only this method, so the tests wrap
        // the call in ASSERT_NO_FATAL_FAILURE.
        ASSERT_TRUE(Soon([&] {
            return EverybodySees(
                [&](const Sight& sight) { return sight.InBattle && sight.RemotePlayers == players - 1; });
        }));
        All("play", {"fight"});
        service.Advance(10); // The room counts down, too.
        // Comes last, so toasts and effects from the start of the match aren't counted.
        All("act", {"listen"});
    }

    const Sight& Of(int player) const { return _sights[player]; }
    bool EverybodySees(const std::function<bool(const Sight&)>& holds) const {
        // Entries beyond _players are never filled and have to be left out.
        return std::all_of(_sights.begin(), _sights.begin() + _players, holds);
    }
    // The condition is asked after each round of looks and may itself act, as the shooting below
    // does. When time runs out, the failure shows the last Sight of every player.
    testing::AssertionResult Soon(const std::function<bool()>& holds, double maxSeconds = 30) {
        const auto look = [&] {
            for (int player = 0; player < _players; ++player) {
                // Starts from an empty Sight, so nothing from the previous look remains.
                _sights[player] = {};
                eng::json::readValue(eng::json::Document(Do(player, {"look"})).root(), _sights[player]);
            }
            return holds();
        };
        if (runUntil(look, maxSeconds)) return testing::AssertionSuccess();
        testing::AssertionResult failure = testing::AssertionFailure();
        for (int player = 0; player < _players; ++player)
            failure << "\nplayer " << player << " " << eng::toJson(_sights[player]);
        return failure;
    }
    /// Whatever comes a little later, too.
    void LookOn(double seconds) {
        // The condition never holds, so the whole time passes. Meanwhile the looks go on, which
        // refreshes the sights and catches late effects.
        ASSERT_FALSE(Soon([] { return false; }, seconds));
    }

private:
    SecondClient _host{service.Url()};
    std::optional<SecondClient> _third;
    int _players = 2;
    std::array<Sight, 3> _sights;
};

TEST_P(CombatOnEveryScreen, WhatBotsPlaceInAFreeForAllIsHostileToEverybody) {
    ASSERT_NO_FATAL_FAILURE(Start(GameMode::FreeForAll, "LEVEL13", 1, 3));
    // Puts the players side by side, eight away from the bot, and has it cast. Each screen must
    // then show exactly one placed thing, so the one before has to be gone by now.
    const auto place = [&](Occupation occupation, const char* look) {
        const char* places[]{"-2", "0", "2"};
        for (const int player : {kHost, kGuest, kThird}) Do(player, {"stand", places[player], "-8"});
        Do(kHost, {"calm"});
        // Side 0 and slot 1; the last word gives the Assassin a target and the Guardian none.
        Do(kHost, {"botCasts", "0", std::to_string(NumberOf(occupation)), "1",
                   occupation == Occupation::Assassin ? "1" : "0"});
        EXPECT_TRUE(Soon([&] {
            return EverybodySees(
                [&](const Sight& sight) { return sight.Placed == std::vector<std::string>{look}; });
        }));
    };
    for (const int shooter : {kHost, kGuest, kThird}) {
        for (const auto& [occupation, look] :
             {std::pair(Occupation::Assassin, "Bẫy Nổ, red"), {Occupation::Guardian, "Bình Máu Địch, red"}}) {
            SCOPED_TRACE(std::string(look) + ", shot at by player " + std::to_string(shooter));
            place(occupation, look);
            // Every look is followed by another shot with a corrected aim. It is over when the
            // thing has vanished from all three screens, not just from the shooter's.
            EXPECT_TRUE(Soon(
                [&] {
                    Do(shooter, {"shootAtPlaced"});
                    return EverybodySees([](const Sight& sight) { return sight.Placed.empty(); });
                },
                8));
            // Once nothing stands, this releases the trigger before the next round.
            Do(shooter, {"shootAtPlaced"});
        }
    }

    place(Occupation::Assassin, "Bẫy Nổ, red");
    All("act", {"stand", "0", "0"});
    // These values are from the looks that saw the trap placed, when nobody stood on it yet. They
    // are copied because the next look overwrites the sights.
    const std::array before{Of(kHost).Hp, Of(kGuest).Hp, Of(kThird).Hp};
    EXPECT_TRUE(Soon([&] {
        return EverybodySees([](const Sight& sight) { return sight.Slowed && sight.Placed.empty(); });
    }));
    // Everybody has to lose more than 100 on his own screen: from 5000, for example, to less than
    // 4900. It is asked apart from the slowing, since the two needn't arrive together.
    EXPECT_TRUE(Soon([&] {
        return Of(kHost).Hp < before[0] - 100 && Of(kGuest).Hp < before[1] - 100 &&
               Of(kThird).Hp < before[2] - 100;
    }));
}

TEST_P(CombatOnEveryScreen, WhoeverLeavesStealthShowsItOnceAndOnlyThen) {
    ASSERT_NO_FATAL_FAILURE(Start(GameMode::TeamBattle, "LEVEL13", 2));
    Do(kHost, {"calm"});
    All("act", {"stand", "0", "-8"});
    // How many ends each screen must have shown before the current case. The count goes on through
    // all six cases.
    int ends = 0;
    const auto play = [&](const char* name, const std::function<void()>& hide,
                          const std::function<void()>& act) {
        SCOPED_TRACE(name);
        hide();
        // The pointer to the member serves as the condition and yields its value for each Sight.
        // If somebody doesn't see the stealth, only this case ends.
        ASSERT_TRUE(Soon([&] { return EverybodySees(&Sight::SeesHidden); }));
        LookOn(0.5);
        // Half a second of hiding must not have shown the effect yet.
        EXPECT_TRUE(EverybodySees([&](const Sight& sight) { return sight.EndsOfStealth == ends; }));
        act();
        EXPECT_TRUE(Soon([&] {
            // Checked in every look, because the effect has to appear together with the end of
            // stealth. In the third case, with ends at 2, a screen must count 2 while it sees
            // somebody hidden and 3 as soon as it doesn't.
            for (const int player : {kHost, kGuest})
                EXPECT_EQ(Of(player).EndsOfStealth, ends + (Of(player).SeesHidden ? 0 : 1)) << player;
            return !Of(kHost).SeesHidden && !Of(kGuest).SeesHidden;
        }));
        // Gives a second effect time to appear; it would make the count too high in the check that
        // follows.
        LookOn(0.7);
        ++ends;
        EXPECT_TRUE(EverybodySees([&](const Sight& sight) { return sight.EndsOfStealth == ends; }))
            << Of(kHost).EndsOfStealth << " and " << Of(kGuest).EndsOfStealth << " for " << ends;
    };
    const auto hideBot = [&] {
        Do(kHost, {"botCasts", "1", std::to_string(NumberOf(Occupation::Assassin)), "0", "0"});
    };
    const auto shoot = [&] { Do(kGuest, "play", {"shoot", "bot", "10"}); };
    // Nothing is done here, so stealth has to end by itself within the 30 seconds of Soon.
    play("a bot whose time is up", hideBot, [] {});
    play("a bot that is hit", hideBot, shoot);
    // Comes after the bot that is hit, because the protection isn't taken away again.
    play("a bot that nothing can hurt", hideBot, [&] {
        Do(kHost, {"protectBots"});
        shoot();
    });
    const auto cast = [this](int skillId) {
        // The id is captured by value, since the returned function runs after cast has ended.
        return [this, skillId] { Do(kHost, "perform", {"cast", std::to_string(skillId)}); };
    };
    play("a player who lays a trap", cast(kSkillStealth), cast(kSkillTrap));
    play("a player who dashes", cast(kSkillStealth), cast(kSkillDash));
    play("a player who is hit", cast(kSkillStealth), [&] { Do(kGuest, "play", {"shoot", "member", "100"}); });
}

TEST_P(CombatOnEveryScreen, EachCaptureOfTheZoneIsToldOnce) {
    ASSERT_NO_FATAL_FAILURE(Start(GameMode::Domination, "LEVEL1", 0));
    const std::string blue = "Đội Xanh đã chiếm cứ điểm! Hãy bảo vệ điểm chiếm!",
                      red = "Đội Đỏ đã chiếm cứ điểm! Mau phản công giành lại!";
    // The lists grow like the toasts themselves. After both rounds the host must have red, blue
    // and the guest blue, red, as each is told from his own side.
    std::vector<std::string> ofHost, ofGuest;
    for (const int captor : {kGuest, kHost}) {
        Do(captor, {"stand", "0", "0"});
        // The other one is sent twenty away from the centre, so the captor stands there alone.
        Do(captor == kHost ? kGuest : kHost, {"stand", "0", "-20"});
        ofHost.push_back(captor == kHost ? blue : red);
        ofGuest.push_back(captor == kGuest ? blue : red);
        EXPECT_TRUE(Soon([&] { return Of(kHost).Toasts == ofHost && Of(kGuest).Toasts == ofGuest; }));
        // Whole lists are compared again after a while, so a toast that is repeated late is
        // noticed as well.
        LookOn(1.5);
        EXPECT_EQ(Of(kHost).Toasts, ofHost);
        EXPECT_EQ(Of(kGuest).Toasts, ofGuest);
    }
}

TEST_P(CombatOnEveryScreen, TheDeadStayDownWhenTheirWeaponChanges) {
    ASSERT_NO_FATAL_FAILURE(Start(GameMode::TeamBattle, "LEVEL13", 0));
    for (const int victim : {kGuest, kHost}) {
        SCOPED_TRACE(victim);
        const int killer = victim == kHost ? kGuest : kHost;
        // The weapon comes back into the hand after the throw.
        Do(victim, {"throw"});
        Do(killer, "play", {"shoot", "member", "900000"});
        // Both screens have to show the death before the poses are taken, or a living pose would
        // become the measure.
        ASSERT_TRUE(Soon([&] { return !Of(victim).Alive && !Of(killer).OtherAlive; }));
        // Copies, because later looks overwrite the sights. The victim's own pose and the one the
        // killer sees are followed separately, since their clips may differ.
        const std::string pose = Of(victim).Pose, seen = Of(killer).OtherPose;
        EXPECT_NE(pose.find("/dea"), std::string::npos) << pose;
        Do(victim, {"selectWeapon", "1"});
        // On a busy machine he may return to life meanwhile.
        const auto standUpDead = [&] {
            return (!Of(victim).Alive && Of(victim).Pose != pose) ||
                   (!Of(killer).OtherAlive && Of(killer).OtherPose != seen);
        };
        EXPECT_FALSE(Soon(standUpDead, 1.2))
            << pose << " became " << Of(victim).Pose << ", " << seen << " became " << Of(killer).OtherPose;
        // He has to be back on both screens, because in the second round he is the killer.
        ASSERT_TRUE(Soon([&] { return Of(victim).Alive && Of(killer).OtherAlive; }));
    }
}

TEST_P(CombatOnEveryScreen, AnAssistIsInEveryTable) {
    ASSERT_NO_FATAL_FAILURE(Start(GameMode::TeamBattle, "LEVEL13", 2));
    Do(kHost, {"calm"});
    Do(kGuest, "play", {"shoot", "bot", "100"});
    // The row reads kills, deaths, assists. The space at the end closes the number, so "0/0/10 "
    // wouldn't pass for one assist; the score after it is left open.
    const auto hasAssist = [](const std::string& row) { return row.starts_with("binh 0/0/1 "); };
    // His hit is under way.
    ASSERT_TRUE(Soon([&] { return Of(kHost).SeesHurtBot; }));
    Do(kHost, {"killAlliedBot"});
    // Equal tables alone aren't enough, as they are also equal before the kill; the assist has to
    // be in them.
    EXPECT_TRUE(Soon([&] {
        return Of(kHost).Table == Of(kGuest).Table && std::ranges::any_of(Of(kHost).Table, hasAssist);
    }));
}

INSTANTIATE_TEST_SUITE_P(Milliseconds, CombatOnEveryScreen, testing::Values(0, 200));

} // namespace
} // namespace lumivex
