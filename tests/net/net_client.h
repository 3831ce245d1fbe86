#pragma once

#include "content/data_manager.h"
#include "engine/clock.h"
#include "engine/log.h"
#include "engine/store.h"
#include "net/cloud_service.h"
#include "net/net_outside.h"
#include "net/net_settings.h"
#include "net/network_manager.h"
#include "progression/game_systems.h"
#include "tests/support/preferences_in_memory.h"
#include "tests/support/run_until.h"
#include "tests/support/temp_folder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <optional>
#include <string>
#include <vector>

namespace lumivex {

/// The managers that the network code needs, started in the game's order on a device of their own.
class NetClientTest : public testing::Test {
protected:
    NetClientTest() {
        // Nothing listens on this port, so that no test reaches a service that a developer runs.
        CurrentNetSettings().SetServiceUrl("http://127.0.0.1:1");
    }
    ~NetClientTest() override {
        EndGame();
        eng::clocks::fixFrameTime(0);
        CurrentNetSettings() = {};
        OutsideOfNet() = {};
    }

    /// With empty preferences and an empty data folder.
    void StartGame(bool withContent = false) {
        preferences.reset();
        preferences.emplace();
        eng::files::setFolders(dataFolder.emplace().path(), LUMIVEX_PACKAGE);
        eng::resources::refresh();
        StartManagers(withContent);
    }
    void StartManagers(bool withContent) {
        const eng::Ref<eng::Object> root = eng::Object::create("root");
        if (withContent) root->add<LumivexDataManager>();
        network = root->add<LumivexNetworkManager>();
        cloud = &LumivexCloudOnlineService::EnsureExists();
        player = root->add<LumivexGameSystems>();
        Listen(cloud->Events().ToastRequested, [this](const std::string& text) { toasts.push_back(text); });
        Listen(network->Events().OnStatusLog,
               [this](const std::string& text) { statusLines.push_back(text); });
    }
    /// As the program does it when it ends.
    static void EndGame() {
        eng::clearScene();
        EXPECT_TRUE(eng::detail::finishBackgroundWork(10000));
    }
    template <class Event, class Handler> void Listen(Event& event, Handler handler) {
        subscriptions.push_back(event.subscribe(std::move(handler)));
    }
    /// Lets that much frame time pass at once.
    static void PassSeconds(float seconds, float frameTime = 0.05f) {
        eng::clocks::fixFrameTime(frameTime);
        for (float passed = 0; passed < seconds - frameTime / 2; passed += frameTime) eng::runFrame();
        eng::clocks::fixFrameTime(0);
    }

    eng::LogCapture log;
    std::optional<TempFolder> dataFolder;
    std::optional<PreferencesInMemory> preferences;
    eng::Ref<LumivexNetworkManager> network;
    eng::Ref<LumivexCloudOnlineService> cloud;
    eng::Ref<LumivexGameSystems> player;
    std::vector<std::string> toasts;
    std::vector<std::string> statusLines;
    std::vector<eng::Subscription> subscriptions;
};

} // namespace lumivex
