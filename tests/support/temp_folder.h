/*
 * Gives a test a uniquely named folder and removes it, with all it contains, at the end of the
 * scope.
 */
#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

/// An empty folder that is deleted with its owner.
class TempFolder {
public:
    TempFolder() {
        std::string name = (std::filesystem::temp_directory_path() / "lumivex-XXXXXX").string();
        // `mkdtemp` replaces the six X in place, so it needs a writable string.
        _path = mkdtemp(name.data());
    }
    ~TempFolder() {
        // With an error code a failed removal doesn't throw out of the destructor.
        std::error_code ignored;
        std::filesystem::remove_all(_path, ignored);
    }
    TempFolder(const TempFolder&) = delete;
    TempFolder& operator=(const TempFolder&) = delete;

    const std::string& path() const { return _path; }
    std::string operator/(const std::string& name) const { return _path + "/" + name; }

private:
    std::string _path;
};
