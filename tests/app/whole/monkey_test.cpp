// MONKEY_SEED and MONKEY_ACTIONS select another or a longer run:
//
//     MONKEY_SEED=7 MONKEY_ACTIONS=5000 build/release/tests/app_tests --gtest_filter='MonkeyTest.*'
//
// MONKEY_DRAW_EVERY sets the number of actions between two frames that are drawn.
// The service answers in real time, so two runs of one seed are alike but can drift apart.

#include "battle/battle_controller.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/touch_input.h"
#include "content/catalogs/avatar_card.h"
#include "content/catalogs/item_grades.h"
#include "content/data_manager.h"
#include "engine/clock.h"
#include "engine/log.h"
#include "engine/record.h"
#include "engine/store.h"
#include "engine/text.h"
#include "progression/game_systems.h"
#include "progression/growth/skill_book.h"
#include "progression/profiles/class_profiles.h"
#include "progression/profiles/class_slot.h"
#include "progression/rewards/vip_pass.h"
#include "progression/weapons/weapon_refit.h"
#include "tests/support/expected_failures.h"
#include "tests/support/game_driver.h"
#include "tests/support/monkey.h"
#include "tests/support/peak_memory.h"
#include "tests/support/scripted_client.h"
#include "tools/local_service/service.h"
#include "ui/rooms/mode_tables.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <functional>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

namespace {

using namespace lumivex;

// Only an unset variable gives `missing`; one that is set has to hold a number.
int NumberFromEnvironment(const char* name, int missing) {
    const char* value = std::getenv(name);
    return value ? eng::parseInt(value).value() : missing;
}

LumivexGameSystems& Player() { return *LumivexGameSystems::Instance(); }

// Throws at the first suspicious line. Besides the failures that the engine reports, these words
// count anywhere in a line and in either case, so "Failure" is caught by "fail".
void RequireCleanLog(const std::string& log) {
    const std::vector<std::string> failures = UnexpectedEngineFailures(log);
    if (!failures.empty()) throw std::runtime_error(failures.front());
    for (const std::string& line : eng::split(log, '\n')) {
        for (const std::string_view word : {"fail", "missing", "can't", "refused", "fallback"}) {
            if (eng::containsCaseless(line, word)) throw std::runtime_error("in the log: " + line);
        }
    }
}

void RequireNoDebts() {
    // The index in the message is the position in the list: "material 2 is -1" speaks of
    // LuckGearCount. Zero is allowed.
    const auto require = [](std::string_view what, const auto& amounts) {
        int index = 0;
        for (const int amount : amounts) {
            if (amount < 0) throw std::runtime_error(fmt::format("{} {} is {}", what, index, amount));
            ++index;
        }
    };
    const LumivexGameSystems& p = Player();
    require("currency", std::array{p.LocalGold, p.LocalStars, p.LocalMedals, p.LocalTem});
    require("material", std::array{p.SteelCount, p.CompositeCount, p.LuckGearCount, p.TranslationGearCount,
                                   p.AbrasiveCount, p.PropertyLockCount, p.UnbindCardCount,
                                   p.SocketDrillCount, p.PetFoods, p.ChestKeys, p.CommonBossBookCount});
    require("points", std::array{p.SkillPoints, p.SpecialSkillPoints, p.PlayerExp, p.HonorPoints,
                                 p.ChestGiftPoints, p.ExpeditionStamina});
    require("chest", p.OwnedChestCounts);
    require("key", p.OwnedChestKeyCounts);
    require("boss book", p.BossSkillBookCounts);
    // Each kind of gem has its own list, so the index in the message is the position within that
    // list and does not tell the kind.
    for (const auto& levels : p.OwnedGems) require("gem", levels);
}

/// A rank that belongs to another class shows as a recruit with a veteran's honour.
void RequireEarnedRank() {
    // At tier 1, an honour of 49,999 passes and 50,000 fails. Higher tiers are not checked.
    constexpr int kVeteranHonor = 50'000;
    if (Player().MilitaryRankTier == 1 && Player().HonorPoints >= kVeteranHonor)
        throw std::runtime_error("the hero has lost his rank");
}

/// Called when no finger is down.
void RequireSoundMatch() {
    const BattleState& battle = LumivexBattleController::Instance()->State();
    const auto require = [](bool holds, const char* fault) {
        if (!holds) throw std::runtime_error(fault);
    };
    const bool shown = GameDriver::screen() == ScreenState::Battle;
    // Together with the next check, this demands that the battle screen is shown exactly while a
    // match is on.
    require(shown || !battle.Match->InBattle, "a match goes on behind another screen");
    require(!shown || battle.Match->InBattle, "the battle screen shows no match");
    // Time may stand still only in a paused match that is on the screen.
    require(eng::timeScale() > 0 || (shown && battle.Match->IsPaused), "the game time stands still");
    if (!shown) return;
    // One coordinate that is infinite or not a number spoils the length, so a single check covers
    // all three.
    require(std::isfinite(glm::length(battle.Body->PlayerGo->position())), "the hero is nowhere");
    // Both ends are allowed, as a fallen hero has 0.
    require(battle.Vitals->PlayerHp >= 0 && battle.Vitals->PlayerHp <= battle.Vitals->PlayerMaxHp,
            "the hero's health is out of range");
    require(!battle.Input->FireHeld, "the hero fires although no finger is down");
    require(battle.Input->JoystickMove == glm::vec2(0), "the hero walks although no finger is down");
}

/// The profile, without what loading is meant to change.
std::string Profile() {
    // Reads the exported text back into an envelope, where differences that loading may cause can
    // be evened out. It is called before and after a restart, so each adjustment below has to lead
    // both sides to the same result.
    auto envelope =
        eng::fromJson<AllCharacterProfilesEnvelope>(Player().Profiles().ExportCloudEnvelopeJson());
    // The player chooses the class after each start.
    envelope.value().ActiveOcc = Occupation::Guardian;
    // The creation form edits a look that is saved only with its character.
    for (const Occupation occupation : kOccupations) {
        if (!Player().SavedClassSlots[occupation].Created)
            envelope->Profiles[NumberOf(occupation)].LockedDiyParts.clear();
    }
    // The player's own cards are taken out of each class's list below, so they are added to the
    // text here and are still compared.
    std::vector<int> ownCards;
    std::string ownCardsText;
    for (const CustomCreatedAvatarCardRecord& record : Player().CustomAvatarCards) {
        ownCards.push_back(record.Card->Sid);
        ownCardsText += fmt::format(" card {} with emotion {}", record.Card->Sid, record.EmotionIndex);
    }
    for (CharacterSlotIsolatedProfile& profile : envelope->Profiles) {
        // Every class is handed the starter cards and the player's own ones again.
        std::erase_if(profile.OwnedCardSids, [&](int sid) {
            return sid == 99005 || sid == 99032 || sid == 99033 || std::ranges::count(ownCards, sid) > 0;
        });
        // No character starts without a badge.
        if (profile.EquippedBadgeRes.empty()) profile.EquippedBadgeRes = "badge08";
        // These weapons were read from the exported text, so changing them leaves the player's own
        // untouched.
        for (const WeaponRef& weapon : profile.Weapons) {
            // Loading compares with the catalog, and "any class" includes a retired one.
            FollowCatalogGrade(*weapon, LumivexDataManager::Instance()->Grades().ResolveItemAuthenticGrade(
                                            weapon->Resource, weapon->Grade));
            RemoveRetiredClass(*weapon);
            // Screens fill in the experience of a weapon that was granted with its level.
            EnsureWeaponExpSyncedWithLevel(weapon.get());
        }
    }
    return eng::toJson(*envelope) + ownCardsText;
}

void RequireSameProfile(std::string_view what, const std::string& expected, const std::string& actual) {
    if (actual == expected) return;
    // The first difference lies within or at the end of both texts, so cutting from there or
    // earlier stays in range.
    const auto at = std::ranges::mismatch(expected, actual).in1 - expected.begin();
    // Starts 150 characters before the difference, but not before the text. A difference at 1000
    // shows 850 to 1099; one at 40 shows the text from its beginning.
    const auto from = static_cast<std::size_t>(std::max<std::ptrdiff_t>(0, at - 150));
    throw std::runtime_error(fmt::format("{}\nexpected {}\nfound    {}", what, expected.substr(from, 250),
                                         actual.substr(from, 250)));
}

/// Another player, who is online, keeps rooms open and now and then invites.
class Neighbour {
public:
    /// Opens rooms with these settings in turn.
    Neighbour(const std::string& serviceUrl, const std::string& name, std::vector<std::string> roomSettings)
        : _client(serviceUrl, name), _roomSettings(std::move(roomSettings)) {
        _client.OpenLobby();
        OpenRoom();
    }

    void Act(eng::Random& random) {
        _client.room->Clear();
        // The upper end is left out, so 0 to 4 come up. An invitation, a start and a change of
        // room have one chance in five each, and in the other two cases nothing happens.
        switch (random.range(0, 5)) {
        case 0:
            _client.lobby->Send(
                fmt::format(R"({{"type":"room_invite","targetUsername":"alice","roomId":"{}"}})", _roomId));
            break;
        case 1:
            _client.room->Send(R"({"type":"start_match"})");
            break;
        case 2:
            _client.room->Send(R"({"type":"leave_room"})");
            OpenRoom();
            break;
        default:
            break;
        }
    }

private:
    void OpenRoom() {
        _roomId = _client.Post("/rooms/create", _roomSettings.front()).Text("roomId");
        // The settings just used go to the back, so that the next room takes the following ones. A
        // single entry stays where it is; an empty list is not allowed.
        std::ranges::rotate(_roomSettings, _roomSettings.begin() + 1);
        _client.OpenRoom(_roomId).Take("room_joined");
    }

    ScriptedClient _client;
    std::vector<std::string> _roomSettings;
    std::string _roomId;
};

/// Unlike `GameTest`'s, this service keeps no record of what it receives, which a long run could not afford.
struct WithQuietService {
    local_service::Service service;
};

// Bases are constructed in this order, so the service is running before GameDriver is given its
// address. Destruction goes the other way, and the service outlasts the driver.
class MonkeyTest : public testing::Test,
                   protected DrawsOnMainThread,
                   protected WithQuietService,
                   protected GameDriver {
protected:
    // The members are initialized before this body runs, so _seed has been read by now.
    MonkeyTest() : GameDriver(service.Url()) { eng::random().seed(_seed); }

    int seed() const { return _seed; }
    // range leaves out its upper end, so the count itself is never drawn.
    Occupation anyClass() { return Occupation{_random.range(0, kOccupationCount)}; }

    /// Runs the adventure, then has the monkey find the lobby, and restarts the game.
    void letLoose(const std::function<void()>& adventure) {
        // The checks in `act` report by throwing, so the first fault ends the run and is shown
        // with the seed and the actions that led to it. Coverage and memory are reported either
        // way.
        try {
            adventure();
            actUntilInTheLobby();
            checkRestart();
        } catch (const std::exception& failure) {
            ADD_FAILURE() << failure.what() << "\nMONKEY_SEED=" << _seed << ", last actions:\n"
                          << _monkey.LastActions();
        }
        fmt::print("Actions by place:\n{}", _monkey.Coverage());
        ExpectPeakMemoryWithinBudget();
    }

    void roam() {
        // With 5000 actions, restarts fall due after 1500, 3000 and 4500; the default of 240
        // reaches none here. One that falls due on the creation form is made up for once the form
        // is left, and the next keeps its place.
        int nextRestart = kActionsPerRestart;
        for (int i = 1; i <= _actions; ++i) {
            act();
            // The creation form edits a look that is saved only with its character.
            if (i < nextRestart || screen() == ScreenState::CharSelect) continue;
            checkRestart();
            nextRestart += kActionsPerRestart;
        }
    }

    /// A roaming monkey spends little time in matches, so these are started for it, one mode after another.
    void fight() {
        constexpr int kModes = kPlayedModes.size(), kMaxActionsPerMatch = 150;
        // With eight modes, 240 actions would give 30 for each match, while 5000 would give 625
        // and be held to 150.
        const int actionsPerMatch = std::min(_actions / kModes, kMaxActionsPerMatch);
        // Goes round the modes until the actions are used up and each mode has had its turn.
        // Matches can end early, so one round may not be enough.
        for (int match = 0; _monkey.Actions() < _actions || match < kModes; ++match) {
            equipAtRandom();
            startMatch(kPlayedModes[match % kModes]);
            for (int i = 0; i < actionsPerMatch && screen() == ScreenState::Battle; ++i) act();
            leaveMatch();
        }
    }

private:
    static constexpr int kActionsPerRestart = 1500;

    void act() {
        // Begins before the action and is read after the picture is drawn, so it also covers what
        // the neighbours, the shortened match and the drawing cause.
        const eng::LogCapture log;
        _monkey.Act();
        // Two actions in a hundred bring a neighbour into play, Bob or Carl with equal chance. In
        // 240 actions that is about five times.
        if (_random.chance(0.02f)) (_random.chance(0.5f) ? _bob : _carl).Act(_random);
        shortenMatch();
        if (_monkey.Actions() % _drawEvery == 0) drawPicture(fmt::format("monkey_{}", _seed));
        RequireCleanLog(log.text());
        RequireNoDebts();
        RequireEarnedRank();
        RequireSoundMatch();
    }

    void actUntilInTheLobby() {
        // Each of these actions passes through the same checks. After 5000 without reaching the
        // lobby, the monkey counts as trapped.
        constexpr int kMaxActions = 5000;
        for (int i = 0; !Monkey::Place().starts_with("lobby"); ++i) {
            if (i == kMaxActions) throw std::runtime_error("no way leads back to the lobby");
            act();
        }
    }

    // Returns a reference into the list, which must not be empty. A temporary list lasts only to
    // the end of the calling expression, so callers use the pick at once.
    template <class List> const auto& anyOf(const List& list) {
        return list.at(_random.range(0, static_cast<int>(list.size())));
    }

    void equipAtRandom() {
        LumivexBattleController& battle = *LumivexBattleController::Instance();
        const Occupation occupation = anyClass();
        battle.ApplyOccupationDefaults(occupation);
        LumivexGameSystems& player = Player();
        for (std::string& slot : player.EquippedWeaponInstanceIds[occupation])
            slot = anyOf(player.WeaponInventory)->InstanceId;
        for (int& slot : player.EquippedActiveSkills[occupation])
            slot = anyOf(GetSkillsForOccupation(occupation))->Id;
        // The slots are drawn independently, so one weapon or skill can land in two of them. This
        // is put right before the others are told of the change.
        player.Profiles().EnsureUniqueEquippedSlots(occupation);
        player.Skills().SanitizeEquippedActiveSkills();
        player.NotifyChanged();
        // Applied a second time because the equipment has changed since the first.
        battle.ApplyOccupationDefaults(occupation);
    }

    void startMatch(GameMode mode) {
        LumivexBattleController& battle = *LumivexBattleController::Instance();
        LumivexDataManager* const content = LumivexDataManager::Instance();
        MatchSetup& setup = battle.Setup();
        // The upper end is left out, hence the added 1 to include the last sub-mode. It is drawn
        // for every mode, so the random numbers that follow do not depend on the mode.
        setup.SelectedZombieSubMode = _random.range(kZombieInfection, kZombieWerewolfNight + 1);
        battle.SelectMapByIndex(anyOf(GetMapIndicesForCoreMode(content, mode)));
        setup.SelectedGameMode = mode;
        setup.CustomPracticeRoomMaxPlayers = 0;
        setup.CustomPracticeBotCount = -1;
        // The match and its screen have to change together, as RequireSoundMatch accepts neither
        // without the other. leaveMatch does the same in reverse.
        battle.StartBattle();
        ShowScreen(ScreenState::Battle);
    }

    // Called after each match, whether it is still on or the monkey has already left it.
    static void leaveMatch() {
        LumivexBattleController::Instance()->EnterShowroomMode();
        ShowScreen(ScreenState::Lobby);
    }

    /// Countdowns and matches would otherwise outlast the monkey's patience, and it would see no result.
    void shortenMatch() {
        if (screen() != ScreenState::Battle) return;
        MatchProgress& match = *LumivexBattleController::Instance()->Staging().Match;
        // The minimum only ever shortens: a countdown of 3 becomes 0.5, and one of 0.2 stays.
        match.PreMatchCountdownRemaining = std::min(match.PreMatchCountdownRemaining, 0.5f);
        // A chance of 1.5 percent for each action cuts a match short at about nine in ten over 150
        // actions, while some still run on for longer.
        if (_random.chance(0.015f)) match.MatchTimeRemaining = std::min(match.MatchTimeRemaining, 1.0f);
    }

    static void checkRestart() {
        EndVipTrial(Player()); // as each sign-in does
        // Taken after the trial has ended and before the restart, so that the trial's end does not
        // show up as a difference.
        const std::string before = Profile();
        restart();
        RequireSameProfile("a restart changed the profile", before, Profile());
    }

    // The seed is declared first because the generator and the monkey below are initialized from
    // it.
    const int _seed = NumberFromEnvironment("MONKEY_SEED", 1);
    const int _actions = NumberFromEnvironment("MONKEY_ACTIONS", 240);
    // At least 1, since `act` divides by it.
    const int _drawEvery = std::max(1, NumberFromEnvironment("MONKEY_DRAW_EVERY", 100));
    // The inverted seed gives these choices a sequence apart from the monkey's, which starts from
    // the seed itself.
    eng::Random _random{~static_cast<std::uint64_t>(_seed)};
    // Bob's rooms alternate between the two settings, while Carl has a single one with a password.
    // Both are online before a test signs in.
    Neighbour _bob{service.Url(),
                   "bob",
                   {R"({"category":"practice","engineMode":8,"maxPlayers":4})",
                    R"({"category":"practice","maxPlayers":4})"}};
    Neighbour _carl{
        service.Url(), "carl", {R"({"category":"boss","engineMode":4,"maxPlayers":4,"password":"1234"})"}};
    // Whatever time the monkey lets pass also moves the service's clock, so that the two keep
    // step.
    Monkey _monkey{{.seed = static_cast<std::uint64_t>(_seed),
                    .account = "alice",
                    .timePassed = [this](float seconds) { service.Advance(seconds); }}};
};

TEST_F(MonkeyTest, ANewAccountSurvives) {
    signIn("alice", true);
    // An odd seed starts with a character; an even one has to find its way through the creation form.
    if (seed() % 2 != 0) createCharacter("alice", anyClass());
    letLoose([this] { roam(); });
}

TEST_F(MonkeyTest, AGrownAccountSurvives) {
    enterLobby("alice", anyClass());
    growAccount();
    letLoose([this] { roam(); });
}

TEST_F(MonkeyTest, AMatchOfEveryModeSurvives) {
    // fight draws weapons from the inventory, so the account needs some before it begins.
    enterLobby();
    growAccount();
    letLoose([this] { fight(); });
}

} // namespace
