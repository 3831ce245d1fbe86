#pragma once

#include "engine/input.h"
#include "engine/object.h"
#include "engine/store.h"
#include "tests/support/temp_folder.h"
#include "tools/local_service/service.h"

#include <algorithm>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

/// A local service with a content folder that the test fills while it runs.
struct UpdateServer {
    static constexpr const char* kManifestPath = "/api/patch/manifest.json";

    /// `name` lies below the content folder: "patches/patch_001.pde", "release.json".
    void Publish(const std::string& name, eng::ByteView bytes) const {
        const std::string file = content / name;
        eng::files::createFolders(file.substr(0, file.find_last_of('/')));
        eng::files::write(file, bytes);
    }
    void Publish(const std::string& name, std::string_view text) const { Publish(name, eng::bytesOf(text)); }

    std::vector<local_service::ReceivedItem> RequestsTo(std::string_view path) const {
        std::vector<local_service::ReceivedItem> items = service.Received();
        std::erase_if(items, [&](const local_service::ReceivedItem& item) { return item.path != path; });
        return items;
    }

    TempFolder content;
    local_service::Service service{{.contentFolder = content.path(), .keepReceived = true}};
};

/// Touches the middle of a button on a canvas that lies over everything.
inline void TapOverlayButton(std::string_view name) {
    const eng::Ref<eng::Object> button = eng::findObject(name);
    if (!button) throw std::runtime_error(std::string(name) + " is not shown");
    const glm::vec2 pixel = button->position();
    for (const eng::TouchPhase phase : {eng::TouchPhase::Began, eng::TouchPhase::Ended}) {
        eng::feed::touch(0, phase, pixel);
        eng::runFrame();
    }
}
