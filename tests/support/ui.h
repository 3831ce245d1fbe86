#pragma once

#include "audio/sound_synthesizer.h"
#include "content/data_manager.h"
#include "engine/input.h"
#include "engine/store.h"
#include "engine/ui.h"
#include "tests/support/pictures.h"
#include "ui/mobile_ui_manager.h"
#include "ui/shell/online_link.h"
#include "ui/shell/root_canvas.h"

#include <string>
#include <vector>

/// A cloud service that is signed in and writes down what it is asked for.
class FakeOnline : public lumivex::OnlineLink {
public:
    bool authenticated = true, roomOpen = true, lobbyOpen = true;
    std::string roomId;
    std::vector<std::string> asked;

    bool IsOnlineAuthenticated() const override { return authenticated; }
    void SaveProfileToCloud() override { asked.push_back("save"); }
    bool IsRoomWsConnected() const override { return roomOpen; }
    std::string ActiveOnlineRoomId() const override { return roomId; }
    void SendRoomSyncAppearance() override { asked.push_back("appearance"); }
    void SendRoomMatchEnded() override { asked.push_back("match ended"); }
    void SendRoomSetReady(bool ready) override { asked.push_back(ready ? "ready" : "not ready"); }
    void DisconnectRoomWebSocket() override {
        asked.push_back("leave room");
        roomOpen = false;
    }
    bool IsLobbyWsConnected() const override { return lobbyOpen; }
    void RequestLobbyRoomsRefresh() override { asked.push_back("rooms"); }
};

/// The interface with the game's fonts, signed in. `start` builds it.
class UiTest : public PictureTest {
protected:
    void SetUp() override {
        PictureTest::SetUp();
        eng::Object::create("store")->add<lumivex::LumivexDataManager>();
        eng::Object::create("sound")->add<lumivex::MobileSoundSynthesizer>();
        ui = eng::Object::create("ui")->add<lumivex::MobileUIManager>();
        ui->SetOnline(&online);
    }
    void start() {
        ui->InitializeUiSystem();
        setSize(320, 180); // small, since every frame is drawn
    }
    /// One frame after the other, each 1/60 s.
    static void run(float seconds) {
        for (float t = 0; t < seconds - 0.001f; t += 1 / 60.0f) eng::runFrame();
    }
    static void tap(const glm::vec2& pixel) {
        eng::feed::touch(0, eng::TouchPhase::Began, pixel);
        eng::runFrame();
        eng::feed::touch(0, eng::TouchPhase::Ended, pixel);
        eng::runFrame();
    }
    static void tap(eng::Object& object) {
        const auto corners = object.get<eng::Rectangle>()->worldCorners();
        const eng::Ref<eng::Canvas> canvas = object.get<eng::Rectangle>()->canvas();
        tap(eng::worldToScreen((corners[0] + corners[2]) * 0.5f, canvas ? canvas->camera().get() : nullptr));
    }
    eng::Ref<eng::Object> found(std::string_view name) const {
        return ui->Root().CanvasObject()->findInSubtree(name);
    }

    FakeOnline online;
    eng::Ref<lumivex::MobileUIManager> ui;
};
