#pragma once

#include "engine/store.h"
#include "tests/support/temp_folder.h"

/// An empty data folder and an empty package for one test.
class GameFolders {
public:
    GameFolders() { eng::files::setFolders(_root / "user", _root / "package"); }

    /// Writes a file below the data folder, or below the package folder; folders are made.
    std::string User(const std::string& name, eng::ByteView bytes) const {
        return Write(_root / "user", name, bytes);
    }
    std::string Package(const std::string& name, eng::ByteView bytes) const {
        const std::string file = Write(_root / "package", name, bytes);
        eng::resources::refresh();
        return file;
    }

private:
    static std::string Write(const std::string& folder, const std::string& name, eng::ByteView bytes) {
        const std::string file = eng::files::path(folder, name);
        eng::files::createFolders(file.substr(0, file.find_last_of('/')));
        eng::files::write(file, bytes);
        return file;
    }

    TempFolder _root;
};
