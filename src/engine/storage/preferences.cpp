/*
 * Keeps settings in memory and saves them to an SQLite table from a background thread. A setter
 * updates the values at once and records the change; at the end of a frame the recorded changes
 * move under a mutex to the writer thread, which commits them in one transaction. What fails to be
 * written stays with the writer and is merged with later changes. The values and the current
 * frame's changes are used without a lock, so one thread must make the calls that touch them. The
 * global store is made on first use and again when the data folder changes.
 */
#include "engine/log.h"
#include "engine/scene/frame_hooks.h"
#include "engine/store.h"

#include <fmt/format.h>

#include <sqlite3.h>

#include <atomic>
#include <condition_variable>
#include <limits>
#include <memory>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <thread>
#include <unordered_map>
#include <utility>
#include <variant>

namespace eng {
namespace {

/// Strings are shared between memory and writer: the profile is long and is set often.
using Value = std::variant<int, float, std::shared_ptr<const std::string>>;

// The transparent hash, together with std::equal_to<>, lets a lookup take a string_view without
// building a std::string.
struct Hash {
    using is_transparent = void;
    std::size_t operator()(std::string_view key) const { return std::hash<std::string_view>()(key); }
};
template <class V> using ByKey = std::unordered_map<std::string, V, Hash, std::equal_to<>>;
/// An empty value erases the key.
using Changes = ByKey<std::optional<Value>>;

/// The on-disk table. Errors are SQLite codes; SQLITE_OK means success.
class Table {
public:
    ~Table() { close(); }

    // Returns the first error, since each later step is skipped once one fails. The handle may
    // exist even then; close() releases it.
    int open(const std::string& file) {
        // The writer calls this again after a failed open, so what is left of the earlier attempt
        // must go first.
        close();
        // A relative name that begins with "file:" would be read as a URI.
        int error = sqlite3_open((file.starts_with('/') ? file : "./" + file).c_str(), &_database);
        // The lock is taken before anything is read and kept until the end: two programs never share a
        // folder.
        for (const char* line : {"PRAGMA locking_mode=EXCLUSIVE", "PRAGMA journal_mode=WAL",
                                 "PRAGMA synchronous=NORMAL", "PRAGMA wal_autocheckpoint=256",
                                 "CREATE TABLE IF NOT EXISTS entries(key TEXT PRIMARY KEY, value)"}) {
            if (error == SQLITE_OK) error = run(line);
        }
        if (error == SQLITE_OK)
            error = sqlite3_prepare_v2(_database, "INSERT OR REPLACE INTO entries VALUES(?,?)", -1, &_set,
                                       nullptr);
        // Prepared last, so a non-null _erase shows that every step of open() succeeded;
        // writable() relies on this.
        if (error == SQLITE_OK)
            error = sqlite3_prepare_v2(_database, "DELETE FROM entries WHERE key=?", -1, &_erase, nullptr);
        return error;
    }

    /// Opens read-only, for a folder that is not writable.
    int openClosed(const std::string& file) {
        close();
        std::string address = "file:";
        // These three characters have a meaning in a URI, so they are escaped: "a?b" becomes
        // "a%3fb".
        for (const char c : file) {
            if (c == '%' || c == '?' || c == '#')
                address += fmt::format("%{:02x}", c);
            else
                address += c;
        }
        // With immutable, SQLite takes no locks and creates no files beside the database, but it
        // doesn't read a write-ahead log either. State::open() checks for one.
        address += "?immutable=1";
        return sqlite3_open_v2(address.c_str(), &_database, SQLITE_OPEN_READONLY | SQLITE_OPEN_URI, nullptr);
    }

    // The statements go first, because sqlite3_close refuses a connection that still has some.
    // Null pointers are accepted, so closing twice does no harm.
    void close() {
        sqlite3_finalize(_set);
        sqlite3_finalize(_erase);
        sqlite3_close(_database);
        _set = _erase = nullptr;
        _database = nullptr;
    }

    // On an error the rows read so far stay in the map, so the caller must clear it.
    int load(ByKey<Value>& into) {
        sqlite3_stmt* rows = nullptr;
        int error = sqlite3_prepare_v2(_database, "SELECT key, value FROM entries", -1, &rows, nullptr);
        // A row resets the error to SQLITE_OK to go on; SQLITE_DONE ends the loop and is turned
        // into success below.
        while (error == SQLITE_OK && (error = sqlite3_step(rows)) == SQLITE_ROW) {
            into.insert_or_assign(text(rows, 0), value(rows));
            error = SQLITE_OK;
        }
        sqlite3_finalize(rows);
        return error == SQLITE_DONE ? SQLITE_OK : error;
    }

    bool writable() const { return _erase != nullptr; }

    /// Writes in a single transaction.
    int store(const Changes& changes) {
        // A failed attempt is rolled back as a whole, so the second one can start again with the
        // same changes.
        if (tryStore(changes) == SQLITE_OK) return SQLITE_OK;
        // On a nearly full disk it is the write-ahead log that takes the space.
        run("PRAGMA wal_checkpoint(TRUNCATE)");
        return tryStore(changes);
    }

private:
    int tryStore(const Changes& changes) {
        int error = run("BEGIN IMMEDIATE");
        for (auto at = changes.begin(); error == SQLITE_OK && at != changes.end(); ++at) {
            sqlite3_stmt* const line = at->second ? _set : _erase;
            // SQLITE_STATIC means that SQLite keeps the pointer and makes no copy. The changes
            // must therefore stay untouched until the bindings are cleared.
            sqlite3_bind_text(line, 1, at->first.data(), static_cast<int>(at->first.size()), SQLITE_STATIC);
            if (at->second) bind(line, *at->second);
            error = sqlite3_step(line);
            if (error == SQLITE_DONE) error = SQLITE_OK;
            // The statement must be reset before it can be bound again. Clearing then drops the
            // pointers into the changes, and a value left from the previous entry.
            sqlite3_reset(line);
            sqlite3_clear_bindings(line);
        }
        if (error == SQLITE_OK) error = run("COMMIT");
        // If BEGIN itself failed, this fails too, and its result is ignored.
        if (error != SQLITE_OK) run("ROLLBACK");
        return error;
    }

    int run(const char* line) { return sqlite3_exec(_database, line, nullptr, nullptr, nullptr); }

    static std::string text(sqlite3_stmt* row, int column) {
        // The text is requested before its size, so that the size is that of the UTF-8 form. Using
        // the size also keeps zero bytes inside a string.
        const auto* characters = reinterpret_cast<const char*>(sqlite3_column_text(row, column));
        return {characters ? characters : "", static_cast<std::size_t>(sqlite3_column_bytes(row, column))};
    }
    static Value value(sqlite3_stmt* row) {
        switch (sqlite3_column_type(row, 1)) {
        case SQLITE_INTEGER:
            return sqlite3_column_int(row, 1);
        case SQLITE_FLOAT:
            return static_cast<float>(sqlite3_column_double(row, 1));
        // SQLite stores a bound NaN as NULL, so this brings back a float that was NaN when it was
        // set.
        case SQLITE_NULL:
            return std::numeric_limits<float>::quiet_NaN(); // how the library interprets one
        default:
            return std::make_shared<const std::string>(text(row, 1));
        }
    }
    // The value column has no declared type, so SQLite doesn't convert what is bound: 1.0f comes
    // back as a float and not as an int, which matters because lookups are strict about the type.
    static void bind(sqlite3_stmt* line, const Value& value) {
        if (const int* whole = std::get_if<int>(&value))
            sqlite3_bind_int(line, 2, *whole);
        else if (const float* real = std::get_if<float>(&value))
            sqlite3_bind_double(line, 2, *real);
        else {
            const std::string& text = *std::get<2>(value);
            sqlite3_bind_text64(line, 2, text.data(), text.size(), SQLITE_STATIC, SQLITE_UTF8);
        }
    }

    sqlite3* _database = nullptr;
    sqlite3_stmt* _set = nullptr;
    sqlite3_stmt* _erase = nullptr;
};

// Just these codes allow the file to be moved away; a locked or unwritable file stays in place.
bool damaged(int error) { return error == SQLITE_CORRUPT || error == SQLITE_NOTADB; }

/// Backs up an unreadable file for possible manual recovery.
void backUpDamaged(const std::string& file) {
    std::string backup;
    // The first free number is taken, so earlier backups are kept.
    int number = 1;
    do backup = fmt::format("{}.damaged-{}", file, number++);
    while (files::exists(backup));
    files::moveOver(file, backup);
    // The log belongs to the damaged database: it may hold its latest writes, and the new database
    // must not find it under its own name.
    if (files::exists(file + "-wal")) files::moveOver(file + "-wal", backup + "-wal");
    logError("[Preferences] {} is damaged and was renamed to {}; starting with an empty one", file, backup);
}

} // namespace

// The calling thread owns values, changes and flushed. The table is used by open() before the
// writer starts and by the writer from then on, so it needs no lock.
struct Preferences::State {
    ByKey<Value> values;
    Changes changes; ///< of the current frame
    // Set by flush(); it lets one frame without changes retry after a failure.
    bool flushed = false;

    // Shared with the writer.
    std::mutex lock;
    // The first wakes the writer, the second those who wait for it to finish.
    std::condition_variable wake, idle;
    Changes waiting;
    // The writer lowers writeRequested when it takes the changes and holds busy while it writes
    // unlocked. Work is done when both are false.
    bool writeRequested = false, busy = false, stopping = false;
    // Atomic because the setters read it without the lock while the writer changes it.
    std::atomic<bool> failed{false};

    Table table;
    std::thread writer;

    void open(const std::string& file) {
        // Measured before the table is opened, because opening creates the file.
        const bool firstStart = files::length(file) <= 0;
        int error = table.open(file);
        if (error == SQLITE_OK) error = table.load(values);
        if (damaged(error)) {
            table.close();
            values.clear();
            backUpDamaged(file);
            error = table.open(file);
        }
        if (error == SQLITE_BUSY) {
            throw std::runtime_error(
                fmt::format("{} is in use: the game is already running with this data folder. "
                            "Close it, or start this one with --data and another folder.",
                            file));
        }
        if (error != SQLITE_OK) {
            logError("[Preferences] {} can't be opened: {}. Nothing new is kept until the folder is writable "
                     "and has free space; --data chooses another one",
                     file, sqlite3_errstr(error));
            // Set before any write is tried, so that setters report from the start that nothing is
            // being saved.
            failed = true;
            values.clear();
            const bool loaded = table.openClosed(file) == SQLITE_OK && table.load(values) == SQLITE_OK;
            if (!loaded) values.clear();
            // Closing makes writable() false, so the writer's first attempt opens the table anew
            // for writing.
            table.close();
            // Saving later must not overwrite anything that this run could not read.
            if (!firstStart && (!loaded || files::length(file + "-wal") > 0)) return;
        }
        // Also reached after a failed open if there was nothing to read, or if all was read and no
        // log is left. Otherwise no writer runs, and changes last as long as this object.
        writer = std::thread([this, file] { write(file); });
    }

    // Runs on the writer thread without the lock. It opens the table again if an earlier open
    // failed, so saving resumes once the folder becomes writable.
    int store(const std::string& file, const Changes& unsaved) {
        const int error = table.writable() ? SQLITE_OK : table.open(file);
        return error == SQLITE_OK ? table.store(unsaved) : error;
    }

    void write(const std::string& file) {
        Changes unsaved; // also what an earlier attempt could not write
        std::unique_lock guard(lock);
        for (;;) {
            wake.wait(guard, [&] { return writeRequested || stopping; });
            // A stop request with unsaved changes left goes on to one last attempt.
            if (!writeRequested && unsaved.empty()) return;
            writeRequested = false;
            busy = true;
            // Newer values replace those that an earlier attempt failed to write.
            for (auto& [key, value] : waiting) unsaved.insert_or_assign(key, std::move(value));
            waiting.clear();
            // Unlocked during the disk work, so that the end of a frame doesn't wait for it.
            guard.unlock();
            // With nothing to save and the table open there is nothing to do. If the table isn't
            // open, an empty store still tries to open it, which can clear the failure.
            const int error = unsaved.empty() && table.writable() ? SQLITE_OK : store(file, unsaved);
            // Only the first of several failures in a row is logged; a success in between allows
            // the next message.
            if (error == SQLITE_OK)
                unsaved.clear();
            else if (!failed)
                logError("[Preferences] writing failed: {}", sqlite3_errstr(error));
            failed = error != SQLITE_OK;
            guard.lock();
            busy = false;
            idle.notify_all();
            // A request that arrived during the write is served before stopping.
            if (stopping && !writeRequested) return;
        }
    }

    /// Passes the frame's changes to the writer; if there are none, the writer retries failed writes.
    void submitChanges() {
        // Without a writer the changes would pile up, so they are dropped; the values stay in
        // memory.
        if (!writer.joinable()) {
            changes.clear();
            return;
        }
        // After a failure, frames without changes retry only if flush() was called, and one call
        // gives one retry.
        if (changes.empty() && !(failed && std::exchange(flushed, false))) return;
        {
            const std::lock_guard guard(lock);
            // If the writer has taken the previous batch, the maps are swapped without copying.
            // Otherwise the frames merge, the later value wins, and both go into the same
            // transaction.
            if (waiting.empty()) {
                waiting.swap(changes);
            } else {
                for (auto& [key, value] : changes) waiting.insert_or_assign(key, std::move(value));
            }
            writeRequested = true;
        }
        changes.clear();
        wake.notify_one();
    }

    // Null both for a missing key and for a value of another type. The pointer is valid until that
    // key is set or erased.
    template <class V> const V* find(std::string_view key) const {
        const auto at = values.find(key);
        return at == values.end() ? nullptr : std::get_if<V>(&at->second);
    }

    // The value counts in memory even if this returns false, which tells that the latest write
    // failed.
    bool set(std::string_view key, Value value) {
        std::string name(key);
        changes.insert_or_assign(name, value);
        values.insert_or_assign(std::move(name), std::move(value));
        return !failed;
    }
};

Preferences::Preferences(const std::string& file) : _state(std::make_unique<State>()) {
    if (!file.empty()) _state->open(file);
}

Preferences::~Preferences() {
    if (!_state->writer.joinable()) return;
    // Hands over what was set since the last endFrame().
    _state->submitChanges();
    {
        // Without the lock the writer could test its condition, miss the notification and sleep
        // on, and the join would never return.
        const std::lock_guard guard(_state->lock);
        _state->stopping = true;
    }
    _state->wake.notify_one();
    _state->writer.join();
}

bool Preferences::has(std::string_view key) const { return _state->values.contains(key); }

int Preferences::getInt(std::string_view key, int missing) const {
    const int* found = _state->find<int>(key);
    return found ? *found : missing;
}

float Preferences::getFloat(std::string_view key, float missing) const {
    const float* found = _state->find<float>(key);
    return found ? *found : missing;
}

std::string Preferences::getText(std::string_view key, std::string_view missing) const {
    const auto* found = _state->find<std::shared_ptr<const std::string>>(key);
    return found ? **found : std::string(missing);
}

// An unchanged value is already on disk or queued for writing.
bool Preferences::setInt(std::string_view key, int value) {
    const int* found = _state->find<int>(key);
    return found && *found == value ? !_state->failed : _state->set(key, value);
}

bool Preferences::setFloat(std::string_view key, float value) {
    const float* found = _state->find<float>(key);
    // NaN never equals itself, so setting it again always queues a write.
    return found && *found == value ? !_state->failed : _state->set(key, value);
}

bool Preferences::setText(std::string_view key, std::string_view value) {
    const auto* found = _state->find<std::shared_ptr<const std::string>>(key);
    return found && **found == value ? !_state->failed
                                     : _state->set(key, std::make_shared<const std::string>(value));
}

bool Preferences::erase(std::string_view key) {
    const auto found = _state->values.find(key);
    if (found == _state->values.end()) return !_state->failed;
    // The key is copied before the entry that holds it is erased.
    _state->changes.insert_or_assign(found->first, std::nullopt);
    _state->values.erase(found);
    return !_state->failed;
}

void Preferences::eraseAll() {
    for (const auto& entry : _state->values) _state->changes.insert_or_assign(entry.first, std::nullopt);
    _state->values.clear();
}

bool Preferences::flush() {
    _state->flushed = true;
    return !_state->failed;
}

void Preferences::endFrame() { _state->submitChanges(); }

// Covers what endFrame() handed over, not the changes of the current frame. It also returns after
// a failed attempt.
void Preferences::wait() {
    std::unique_lock guard(_state->lock);
    _state->idle.wait(guard, [&] { return !_state->writeRequested && !_state->busy; });
}

namespace {

// Not owned: the caller keeps it alive until it is replaced.
Preferences* replacement = nullptr;
std::unique_ptr<Preferences> own;

// While a replacement is set, the player's own store keeps its changes pending.
void storeFrame() {
    if (replacement)
        replacement->endFrame();
    else if (own)
        own->endFrame();
}

} // namespace

Preferences& preferences() {
    static std::string folder;
    detail::frameHooks().storeChanges = storeFrame;
    if (replacement) return *replacement;
    if (!own || folder != files::dataFolder()) {
        // The old store finishes writing and releases its file before the next one opens.
        // References to it end here. If the constructor throws, own stays null and the next call
        // tries again.
        own.reset();
        own = std::make_unique<Preferences>(files::path(files::dataFolder(), "preferences.db"));
        folder = files::dataFolder();
    }
    return *own;
}

void replacePreferences(Preferences* preferences) { replacement = preferences; }

} // namespace eng
