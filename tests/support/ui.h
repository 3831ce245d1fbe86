#pragma once

#include "audio/sound_synthesizer.h"
#include "content/data_manager.h"
#include "engine/input.h"
#include "engine/store.h"
#include "engine/ui.h"
#include "net/cloud/cloud_state.h"
#include "net/cloud_service.h"
#include "net/net_settings.h"
#include "tests/support/pictures.h"
#include "ui/mobile_ui_manager.h"
#include "ui/shell/root_canvas.h"

#include <string>
#include <vector>

/// The interface with the game's fonts, signed in. `start` builds it.
class UiTest : public PictureTest {
protected:
    void SetUp() override {
        PictureTest::SetUp();
        eng::Object::create("store")->add<lumivex::LumivexDataManager>();
        eng::Object::create("sound")->add<lumivex::MobileSoundSynthesizer>();
        ui = eng::Object::create("ui")->add<lumivex::MobileUIManager>();
        // Signed in without a service: nothing listens on this port, and the client's frame does not run.
        lumivex::CurrentNetSettings().SetServiceUrl("http://127.0.0.1:1");
        cloud = &lumivex::LumivexCloudOnlineService::EnsureExists();
        cloud->setEnabled(false);
        cloud->State().IsOnlineAuthenticated = true;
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

    eng::Ref<lumivex::LumivexCloudOnlineService> cloud;
    eng::Ref<lumivex::MobileUIManager> ui;
};
