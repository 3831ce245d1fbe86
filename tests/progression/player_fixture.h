/*
 * Supplies the player, the stored preferences and the time that the progression tests work on. The
 * constructor fixes the clock and starts a player; a test changes that player directly, and
 * restart() then shows what was really saved, because the store outlives the player. The macros at
 * the end check the success flag and the message of one request.
 */
#pragma once

#include "content/catalogs/card_catalog.h"
#include "content/catalogs/shop_catalog.h"
#include "content/data_manager.h"
#include "engine/clock.h"
#include "engine/random.h"
#include "engine/store.h"
#include "progression/cards/avatar_cards.h"
#include "progression/game_systems.h"
#include "progression/profiles/class_profiles.h"
#include "progression/profiles/class_slots.h"
#include "progression/weapons/arsenal.h"
#include "tests/support/game_folders.h"
#include "tests/support/preferences_in_memory.h"

#include <gtest/gtest.h>

#include <cstdlib>

/// A fresh player for each test: in-memory preferences, a frozen clock and a seeded random generator.
class PlayerTest : public ::testing::Test {
protected:
    // Time zone and clock are set before the player starts, because its start values depend on the
    // date. The clock reads `now` at each call, so a test moves time by changing that field.
    PlayerTest() {
        setenv("TZ", "UTC", 1);
        eng::clocks::replaceUnixMillis([this] { return now; });
        start();
    }
    // The scene goes first, while the random generator handed to the player still exists. The
    // clock function is replaced after that, as it holds a pointer to this fixture.
    ~PlayerTest() override {
        eng::clearScene();
        eng::clocks::replaceUnixMillis({});
    }

    void start() {
        player = eng::Object::create("LumivexGameSystems")->add<lumivex::LumivexGameSystems>(&chance).get();
        heard = player->OnSystemsChanged.subscribe([this] { ++changes; });
    }
    /// Ends the program and starts it again on what was stored.
    void restart() {
        // The old player must be gone before start(), since a second one beside it would remove
        // itself. Pointers and references into the old player are invalid from here on.
        eng::destroyNow(&player->object());
        start();
    }
    /// An empty content store, to be filled by the test.
    lumivex::LumivexDataManager& addContent() {
        auto& content = *eng::Object::create("LumivexDataManager")->add<lumivex::LumivexDataManager>();
        content.Shop().ShopItems.clear();
        content.Cards().AvatarCards.clear();
        return content;
    }

    lumivex::WeaponRef give(const char* resource, int grade = 2, int refit = 0) {
        lumivex::NewWeapon weapon;
        weapon.Sid = 777;
        weapon.Resource = resource;
        weapon.DisplayName = resource;
        weapon.Grade = grade;
        weapon.RefitLevel = refit;
        return player->Weapons().AddWeaponInstance(weapon);
    }

    std::int64_t now = 1'760'000'000'000; ///< the 9th of a month
    GameFolders folders;                  ///< without any content
    PreferencesInMemory store;
    eng::Random chance{7};
    lumivex::LumivexGameSystems* player = nullptr;
    eng::Subscription heard;
    // Counts from the first start() and is not reset by restart().
    int changes = 0;
};

/// One request and what it answers.
#define EXPECT_REFUSED(request, message)                                                                     \
    do {                                                                                                     \
        const lumivex::Outcome outcome = request;                                                            \
        EXPECT_FALSE(outcome.Success);                                                                       \
        EXPECT_EQ(outcome.Message, message);                                                                 \
    } while (false)
// The request is evaluated once and kept, because running it again for the second check would
// change the player twice.
#define EXPECT_DONE(request, message)                                                                        \
    do {                                                                                                     \
        const lumivex::Outcome outcome = request;                                                            \
        EXPECT_TRUE(outcome.Success);                                                                        \
        EXPECT_EQ(outcome.Message, message);                                                                 \
    } while (false)
