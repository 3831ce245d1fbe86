#pragma once

#include "content/data_manager.h"
#include "engine/store.h"
#include "tests/support/temp_folder.h"

/// The content store over the sample package, with a data folder and preferences of its own. Made at the
/// first call and kept for the whole run.
inline lumivex::LumivexDataManager& SampleContent() {
    static const TempFolder folder;
    static eng::Preferences preferences("");
    static const eng::Ref<lumivex::LumivexDataManager> content = [] {
        eng::files::setFolders(folder.path(), LUMIVEX_PACKAGE);
        eng::replacePreferences(&preferences);
        return eng::Object::create("Content")->add<lumivex::LumivexDataManager>();
    }();
    return *content;
}
