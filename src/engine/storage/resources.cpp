/*
 * Finds package files by kind and extension-less path in an index held in memory, then reads them
 * from disk. Each lookup goes through one function, which checks the path, takes the lock and
 * fills the index if needed. A refresh just marks the index as outdated, so the next lookup does
 * the scan. File contents are read after the lock is released and aren't kept here.
 */
#include "engine/log.h"
#include "engine/store.h"

#include <filesystem>
#include <map>
#include <mutex>
#include <system_error>

namespace eng::resources {
namespace {

namespace fs = std::filesystem;

struct Ending {
    std::string_view ending;
    Kind kind;
};
/// If two files differ only in their extension, the first in this list wins.
constexpr Ending kEndings[] = {
    {".json", Kind::Text}, {".txt", Kind::Text},  {".bytes", Kind::Bytes}, {".ttf", Kind::Font},
    {".png", Kind::Image}, {".jpg", Kind::Image}, {".wav", Kind::Sound},
};

/// An index of the package, built on the first lookup, so that a miss never touches the disk.
struct Index {
    std::mutex lock;
    bool read = false;
    // The kind is part of the key, so an image and a sound may share a name.
    std::map<std::pair<Kind, std::string>, std::string, std::less<>> files;

    // The caller must hold the lock.
    void fill() {
        // Set before the scan, so a missing folder gives an empty index and isn't scanned again
        // until refresh().
        read = true;
        files.clear();
        const std::string folder = files::path(files::packageFolder(), "resources");
        std::error_code error;
        for (fs::recursive_directory_iterator at(folder, error), end; !error && at != end;
             at.increment(error)) {
            // A separate code, so that one unreadable entry is skipped without ending the scan.
            std::error_code ignored;
            if (!at->is_regular_file(ignored)) continue;
            const std::string full = at->path().string();
            for (const Ending& e : kEndings) {
                if (!full.ends_with(e.ending)) continue;
                // The 1 is for the slash: in "/p/resources/ui/a.png" the name starts at 13 and is
                // 21 - 13 - 4 = 4 long, "ui/a".
                const std::size_t from = folder.size() + 1;
                std::string name = full.substr(from, full.size() - from - e.ending.size());
                // A new key gives an empty string. Otherwise the order in the list decides,
                // whatever order the folder is scanned in.
                std::string& known = files[{e.kind, std::move(name)}];
                if (known.empty() || orderOf(full) < orderOf(known)) known = full;
            }
        }
    }

private:
    // Ends only for a file with a listed ending, which fill() has checked.
    static std::size_t orderOf(std::string_view file) {
        std::size_t order = 0;
        while (!file.ends_with(kEndings[order].ending)) ++order;
        return order;
    }
};
Index& index() {
    // Never destroyed, so lookups still work while other statics are destroyed at exit.
    static auto* const made = new Index;
    return *made;
}

// Two dots are refused anywhere, so "a..b" is refused as well.
bool allowed(std::string_view path) {
    return !path.starts_with('/') && path.find('\\') == std::string_view::npos &&
           path.find("..") == std::string_view::npos;
}

/// The file for a path, or an empty name.
std::string fileOf(std::string_view path, Kind kind) {
    if (!allowed(path)) {
        logWarning("[Resources] refused the path \"{}\"", path);
        return {};
    }
    Index& all = index();
    const std::lock_guard lock(all.lock);
    if (!all.read) all.fill();
    const auto found = all.files.find(std::pair<Kind, std::string>(kind, path));
    return found == all.files.end() ? std::string() : found->second;
}

} // namespace

bool has(std::string_view path, Kind kind) { return !fileOf(path, kind).empty(); }

std::optional<std::string> text(std::string_view path) {
    const std::string file = fileOf(path, Kind::Text);
    return file.empty() ? std::nullopt : files::readText(file);
}

std::optional<Bytes> bytes(std::string_view path, Kind kind) {
    const std::string file = fileOf(path, kind);
    return file.empty() ? std::nullopt : files::read(file);
}

void refresh() {
    const std::lock_guard lock(index().lock);
    index().read = false;
}

} // namespace eng::resources
