#pragma once

#include "tests/support/game_driver.h"
#include "tools/local_service/service.h"

#include <gtest/gtest.h>

#include <string>
#include <string_view>

/// The service starts before the game and ends after it.
struct WithLocalService {
    local_service::Service service{{.keepReceived = true}};
};

/// End-to-end tests: the whole game on its login screen, against a service of its own.
///
///     TEST_F(Shop, SellsAWeapon) {
///         enterLobby();
///         tap("NavTab_3");
///         picture("shop");
///     }
class GameTest : public testing::Test, protected WithLocalService, protected GameDriver {
protected:
    GameTest() : GameDriver(service.Url()) {}

    /// Saves build/pictures/NAME.png, and fails the test for each of `visualFaults` at that size.
    eng::Bitmap picture(const std::string& name, int width = kWidth, int height = kHeight);
    /// The same at 16:9, 20:9 and 4:3.
    void pictures(const std::string& name);

    /// How many requests to this path, or socket messages that contain this text, the service has received.
    int received(std::string_view pathOrPartOfMessage) const;
    /// Runs frames until the toast contains this; on failure it tells what the toast says instead.
    static testing::AssertionResult toastSays(std::string_view part);
};
