/*
 * Reads, writes, lists and moves files on a POSIX system, and keeps the program's data and package
 * folders. Whole-file writes and copies go through `writeThrough`, which fills a temporary file
 * and renames it over the target. Reads go through a `Reader`, which owns a handle to a regular
 * file. A `Writer` instead appends through a buffer while holding an exclusive lock. Failures come
 * back as false, null or an empty optional, and those of writing and moving are mostly logged as
 * well.
 */
#include "engine/log.h"
#include "engine/store.h"
#include "engine/text.h"

#include <fmt/format.h>

#include <atomic>
#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <system_error>

namespace eng::files {
namespace {

namespace fs = std::filesystem;

struct Folders {
    std::string data, package;
};
// Built on first use, so it is ready even for callers that run during static initialization.
Folders& folders() {
    static Folders all;
    return all;
}

std::string ownDataFolder() {
    const auto variable = [](const char* name) {
        const char* value = std::getenv(name);
        return std::string(value ? value : "");
    };
    // A relative value is ignored, as the folder would then depend on the working directory.
    if (const std::string base = variable("XDG_DATA_HOME"); base.starts_with('/'))
        return path(base, "lumivex");
    std::string home = variable("HOME");
    if (home.empty()) { // As under some service managers and in containers.
        if (const passwd* user = ::getpwuid(::getuid())) home = user->pw_dir;
    }
    return path(home.empty() ? "." : home, ".local/share/lumivex");
}

// Going back to the last star is enough, since an earlier star gains nothing by taking more. For
// "abab" and "*ab" the pattern runs out after two characters; the star then takes "a", then "ab",
// and the rest matches.
bool matches(std::string_view name, std::string_view pattern) {
    // On a mismatch the last star consumes one more character.
    std::size_t n = 0, p = 0, star = std::string_view::npos, taken = 0;
    while (n < name.size()) {
        if (p < pattern.size() && pattern[p] == '*') {
            star = p++;
            taken = n;
        } else if (p < pattern.size() && pattern[p] == name[n]) {
            ++p;
            ++n;
        } else if (star != std::string_view::npos) {
            p = star + 1;
            n = ++taken;
        } else {
            return false;
        }
    }
    // What remains of the pattern may only be stars, which match nothing.
    return pattern.find_first_not_of('*', p) == std::string_view::npos;
}

// A single call may write only part of the bytes or be interrupted by a signal, so it loops over
// the rest.
bool writeAll(int handle, ByteView bytes) {
    while (!bytes.empty()) {
        const ssize_t done = ::write(handle, bytes.data(), bytes.size());
        if (done < 0 && errno == EINTR) continue;
        if (done <= 0) return false;
        bytes = bytes.subspan(static_cast<std::size_t>(done));
    }
    return true;
}

// Reports `errno` as the failed call left it. It returns false so that callers can log and fail in
// one statement.
bool refused(const char* what, const std::string& file) {
    logWarning("[Files] {} {}: {}", what, file, std::generic_category().message(errno));
    return false;
}

// A read-only handle will do, because fsync flushes the file's data whichever handle wrote it.
bool reachedDisk(const std::string& file) {
    const int handle = ::open(file.c_str(), O_RDONLY | O_CLOEXEC);
    if (handle < 0) return false;
    const bool synced = ::fsync(handle) == 0;
    ::close(handle);
    return synced;
}

/// A name beside `file` that no other writer uses.
std::string temporaryName(const std::string& file) {
    // The counter separates writers within this process, the process id separates processes.
    static std::atomic<int> count{0};
    return fmt::format("{}.{}-{}.tmp", file, ::getpid(), ++count);
}

bool writeThrough(const std::string& file, const std::function<bool(int)>& fill) {
    // A device or pipe is written into; renaming over it would replace it.
    if (std::error_code missing; fs::is_other(file, missing)) {
        const int handle = ::open(file.c_str(), O_WRONLY | O_CLOEXEC);
        if (handle < 0) return refused("can't write", file);
        const bool filled = fill(handle);
        return (::close(handle) == 0 && filled) || refused("can't write", file);
    }
    // In the same folder, so that the rename stays within one file system and swaps the file in
    // one step. Others see the old content or the new, never half of it.
    const std::string beside = temporaryName(file);
    const int handle = ::open(beside.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0644);
    if (handle < 0) return refused("can't write", file);
    // The content must be on disk before the rename, or a loss of power could leave the new name
    // with missing data.
    bool ok = fill(handle) && ::fsync(handle) == 0;
    // The close comes first in the condition so that it also runs after a failure.
    ok = ::close(handle) == 0 && ok;
    if (ok && ::rename(beside.c_str(), file.c_str()) == 0) return true;
    refused("can't write", file);
    ::unlink(beside.c_str());
    return false;
}

} // namespace

// The first call picks and creates the default folder if none was set. The reference stays valid,
// but its content changes with a later `setFolders`.
const std::string& dataFolder() {
    if (folders().data.empty()) setFolders({}, folders().package);
    return folders().data;
}

const std::string& packageFolder() { return folders().package; }

void setFolders(std::string data, std::string package) {
    folders() = {data.empty() ? ownDataFolder() : std::move(data), std::move(package)};
    createFolders(folders().data);
    resources::refresh();
}

std::string path(std::string_view folder, std::string_view name) {
    while (folder.size() > 1 && folder.ends_with('/')) folder.remove_suffix(1);
    while (name.starts_with('/')) name.remove_prefix(1);
    // Slashes at the seam have been trimmed to none here and exactly one is put back, so "a//" and
    // "/b" give "a/b". The root stays "/".
    if (folder.empty()) return std::string(name);
    return std::string(folder).append(folder == "/" ? "" : "/").append(name);
}

// True only for regular files; a folder counts as missing.
bool exists(const std::string& file) { return length(file) >= 0; }

// -1 means missing or not a regular file, which keeps an empty file, 0, distinct.
std::int64_t length(const std::string& file) {
    struct stat found {};
    return ::stat(file.c_str(), &found) == 0 && S_ISREG(found.st_mode) ? std::int64_t{found.st_size} : -1;
}

// Matches without regard to case. A folder that can't be opened gives an empty list, and sorting
// makes the order independent of the file system.
std::vector<std::string> list(const std::string& folder, std::string_view pattern) {
    std::vector<std::string> names;
    const std::string wanted = lower(pattern);
    std::error_code error;
    for (fs::directory_iterator at(folder, error), end; !error && at != end; at.increment(error)) {
        std::string name = at->path().filename().string();
        // A separate error code, so that one entry that can't be examined is skipped without
        // ending the loop.
        std::error_code ignored;
        if (at->is_regular_file(ignored) && matches(lower(name), wanted)) names.push_back(std::move(name));
    }
    std::sort(names.begin(), names.end());
    for (std::string& name : names) name = path(folder, name);
    return names;
}

// All or nothing: the size is taken at opening, and a file that has shrunk since then fails.
std::optional<Bytes> read(const std::string& file) {
    const auto reader = Reader::open(file);
    if (!reader) return std::nullopt;
    Bytes bytes(static_cast<std::size_t>(reader->length()));
    if (!reader->read(0, bytes)) return std::nullopt;
    return bytes;
}

std::optional<std::string> readText(const std::string& file) {
    const auto reader = Reader::open(file);
    if (!reader) return std::nullopt;
    std::string text(static_cast<std::size_t>(reader->length()), '\0');
    if (!reader->read(0, {reinterpret_cast<std::uint8_t*>(text.data()), text.size()})) return std::nullopt;
    // Drops the UTF-8 byte order mark, which would otherwise be part of the first word.
    if (text.starts_with("\xef\xbb\xbf")) text.erase(0, 3);
    return text;
}

bool write(const std::string& file, ByteView bytes) {
    return writeThrough(file, [&](int handle) { return writeAll(handle, bytes); });
}

bool remove(const std::string& file) { return ::unlink(file.c_str()) == 0; }

bool copyOver(const std::string& from, const std::string& to) {
    const auto reader = Reader::open(from);
    if (!reader) return false;
    return writeThrough(to, [&](int handle) {
        // Copies in pieces of 256 KiB to bound the memory used; 600000 bytes go as 262144, 262144
        // and 75712.
        Bytes part(1 << 18);
        for (std::int64_t at = 0; at < reader->length();) {
            part.resize(static_cast<std::size_t>(
                std::min<std::int64_t>(reader->length() - at, static_cast<std::int64_t>(part.size()))));
            if (!reader->read(at, part) || !writeAll(handle, part)) return false;
            at += static_cast<std::int64_t>(part.size());
        }
        return true;
    });
}

bool moveOver(const std::string& from, const std::string& to) {
    // Otherwise the new name could survive a loss of power without the content.
    if (!reachedDisk(from)) return refused("can't move", from);
    if (::rename(from.c_str(), to.c_str()) == 0) return true;
    // A rename can't cross file systems. There the content is copied instead, and the source is
    // removed only once the copy has succeeded.
    if (errno != EXDEV) return refused("can't move", from);
    return copyOver(from, to) && remove(from);
}

bool createFolders(const std::string& folder) {
    std::error_code error;
    fs::create_directories(folder, error);
    // Asks for the outcome rather than using the return value above, which is false for a folder
    // that already exists.
    return fs::is_directory(folder, error);
}

std::unique_ptr<Reader> Reader::open(const std::string& file) {
    const int handle = ::open(file.c_str(), O_RDONLY | O_CLOEXEC);
    if (handle < 0) return nullptr;
    struct stat found {};
    // Checks the opened handle rather than the name, which could meanwhile point to another file.
    if (::fstat(handle, &found) != 0 || !S_ISREG(found.st_mode)) {
        ::close(handle);
        return nullptr;
    }
    return std::unique_ptr<Reader>(new Reader(handle, found.st_size));
}

Reader::~Reader() { ::close(_handle); }

bool Reader::read(std::int64_t position, std::span<std::uint8_t> into) const {
    if (position < 0) return false;
    while (!into.empty()) {
        // `pread` leaves the handle's own position alone, so reads at different places don't
        // disturb each other. Reaching the end early is a failure, with `into` perhaps partly
        // filled.
        const ssize_t done = ::pread(_handle, into.data(), into.size(), position);
        if (done < 0 && errno == EINTR) continue;
        if (done <= 0) return false;
        into = into.subspan(static_cast<std::size_t>(done));
        position += done;
    }
    return true;
}

std::unique_ptr<Writer> Writer::open(const std::string& file, Mode mode) {
    // `O_APPEND` puts each write at the current end. The lock taken next doesn't wait, so a second
    // writer fails at once; it ends when the handle is closed.
    const int handle = ::open(file.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0644);
    if (handle < 0) return refused("can't open", file), nullptr;
    // Truncated only once it is certain that nobody else writes it.
    if (::flock(handle, LOCK_EX | LOCK_NB) != 0 || (mode == Mode::Truncate && ::ftruncate(handle, 0) != 0)) {
        refused("can't open", file);
        ::close(handle);
        return nullptr;
    }
    return std::unique_ptr<Writer>(new Writer(handle));
}

// The result is lost here; call `close` first to learn whether everything was written.
Writer::~Writer() { close(); }

bool Writer::write(ByteView bytes) {
    constexpr std::size_t kBufferSize = 64 << 10;
    if (_handle < 0) return false;
    // The buffer goes out before the new bytes, which keeps them in order: with 60 KiB waiting,
    // another 10 KiB drains the 60 and then waits itself. True means accepted, not yet written.
    if (_buffer.size() + bytes.size() > kBufferSize && !drain()) return false;
    if (bytes.size() > kBufferSize) {
        _failed = _failed || !writeAll(_handle, bytes);
    } else {
        _buffer.insert(_buffer.end(), bytes.begin(), bytes.end());
    }
    return !_failed;
}

// A failure is permanent: part of the data may already be in the file, and later bytes would
// follow a gap.
bool Writer::drain() {
    if (_handle < 0 || _failed) return false;
    _failed = !writeAll(_handle, _buffer);
    _buffer.clear();
    return !_failed;
}

// May be called repeatedly and then returns the same result. The drain's own result can be ignored
// because `_failed` records it.
bool Writer::close() {
    if (_handle < 0) return !_failed;
    drain();
    _failed = ::close(_handle) != 0 || _failed;
    _handle = -1;
    return !_failed;
}

} // namespace eng::files
