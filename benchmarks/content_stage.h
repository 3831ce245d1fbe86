/*
 * Starts the platform offscreen and puts a content manager and a camera aimed at the origin into
 * the scene; the destructor clears the whole scene, including objects that the benchmark added.
 */
#pragma once

#include "content/data_manager.h"
#include "engine/platform.h"
#include "engine/render.h"
#include "tests/support/temp_folder.h"

/// The game's content on an empty stage, rendered at 640 by 360 pixels.
class ContentStage {
public:
    ContentStage() {
        eng::StartOptions options;
        options.width = 640;
        options.height = 360;
        options.offscreen = true;
        // Outlives the single stage, so later stages reuse the folder.
        static const TempFolder data;
        options.dataFolder = data.path();
        options.packageFolder = LUMIVEX_PACKAGE;
        eng::startPlatform(options);
        eng::Object::create("Content")->add<lumivex::LumivexDataManager>();
        const auto camera = eng::Object::create("Camera");
        camera->add<eng::Camera>();
        camera->setPosition({0, 30, -50});
        camera->lookAt({0, 0, 0});
    }
    ~ContentStage() { eng::clearScene(); }
};
