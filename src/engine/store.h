#pragma once

#include <array>
#include <cstdint>
#include <cstring>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// Persistent storage (preferences, secrets, files), built-in resources, and byte utilities.
namespace eng {

using Bytes = std::vector<std::uint8_t>;
using ByteView = std::span<const std::uint8_t>;
inline ByteView bytesOf(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}
inline std::string textOf(ByteView bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

/// A key-value store of numbers and strings. Reads come from memory; all writes of one frame are committed
/// atomically. A value of another type reads as the default. Flags are ints; any value but 0 is true.
class Preferences {
public:
    /// Backed by one file; an empty name keeps everything in memory. A file that can't be written is still
    /// read.
    explicit Preferences(const std::string& file);
    /// Waits until everything is written.
    ~Preferences();
    Preferences(const Preferences&) = delete;
    Preferences& operator=(const Preferences&) = delete;

    bool has(std::string_view key) const;
    int getInt(std::string_view key, int missing = 0) const;
    float getFloat(std::string_view key, float missing = 0) const;
    std::string getText(std::string_view key, std::string_view missing = {}) const;
    bool getFlag(std::string_view key, bool missing = false) const {
        return getInt(key, missing ? 1 : 0) != 0;
    }
    // False after a failed write; nothing throws.
    bool setInt(std::string_view key, int value);
    bool setFloat(std::string_view key, float value);
    bool setText(std::string_view key, std::string_view value);
    bool setFlag(std::string_view key, bool value) { return setInt(key, value ? 1 : 0); }
    bool erase(std::string_view key);
    void eraseAll();
    /// Requests a write at the end of the frame; repeated calls cost nothing.
    bool flush();

    /// Hands the pending changes to the writer thread; called at the end of each frame.
    void endFrame();
    /// Waits until all that was handed over is on the disk.
    void wait();

private:
    struct State;
    std::unique_ptr<State> _state;
};
/// The player's preferences, in the data folder.
Preferences& preferences();
/// Substitutes another store, for tests; null restores the player's.
void replacePreferences(Preferences* preferences);

/// Passwords and tokens, encrypted in the data folder.
namespace secrets {
/// False on failure; nothing is stored then, and never in plain text.
bool set(std::string_view name, std::string_view value);
/// Null when there is none; throws std::runtime_error when the store can't be read.
std::optional<std::string> get(std::string_view name);
bool erase(std::string_view name);
} // namespace secrets

namespace files {
/// The writable folder of the player's data, and the read-only package folder.
const std::string& dataFolder();
const std::string& packageFolder();
void setFolders(std::string data, std::string package);
/// Joins with one "/".
std::string path(std::string_view folder, std::string_view name);

bool exists(const std::string& file);
/// -1 without one.
std::int64_t length(const std::string& file);
/// Full paths of the files directly in that folder, sorted by name; `*` matches any characters, ignoring
/// case.
std::vector<std::string> list(const std::string& folder, std::string_view pattern);
std::optional<Bytes> read(const std::string& file);
std::optional<std::string> readText(const std::string& file);
/// Atomic: writes a temporary file and renames it.
bool write(const std::string& file, ByteView bytes);
bool remove(const std::string& file);
bool copyOver(const std::string& from, const std::string& to);
bool moveOver(const std::string& from, const std::string& to);
bool createFolders(const std::string& folder);

/// Open for shared reading. All calls may come from any thread, one at a time.
class Reader {
public:
    /// Null when it can't be opened.
    static std::unique_ptr<Reader> open(const std::string& file);
    ~Reader();
    std::int64_t length() const { return _length; }
    /// Reads exactly that many bytes at the position, or returns false.
    bool read(std::int64_t position, std::span<std::uint8_t> into) const;

private:
    Reader(int handle, std::int64_t length) : _handle(handle), _length(length) {}
    int _handle;
    std::int64_t _length;
};

/// The exclusive writer of a file, with a 64 KiB buffer.
class Writer {
public:
    enum class Mode { Append, Truncate };
    static std::unique_ptr<Writer> open(const std::string& file, Mode mode);
    ~Writer();
    bool write(ByteView bytes);
    /// True when the system has taken everything. It may write to the disk later.
    bool close();

private:
    explicit Writer(int handle) : _handle(handle) {}
    bool drain();
    int _handle;
    bool _failed = false;
    Bytes _buffer;
};
} // namespace files

/// Package files, looked up by kind and by path WITHOUT extension. A miss is cheap and is not cached. A path
/// with "..", a leading "/" or a "\" is refused, because some names come from downloads and other players.
namespace resources {
enum class Kind { Text, Bytes, Font, Image, Sound };
bool has(std::string_view path, Kind kind);
std::optional<std::string> text(std::string_view path);
std::optional<Bytes> bytes(std::string_view path, Kind kind = Kind::Bytes);
/// Rescans the folder after files were added.
void refresh();
} // namespace resources

/// Little-endian and bounds-checked: a read past the end returns 0 or an empty value and marks the reader as
/// failed.
class ByteReader {
public:
    explicit ByteReader(ByteView bytes) : _bytes(bytes) {}

    std::uint8_t u8() { return number<std::uint8_t>(); }
    std::uint16_t u16() { return number<std::uint16_t>(); }
    std::uint32_t u32() { return number<std::uint32_t>(); }
    std::uint64_t u64() { return number<std::uint64_t>(); }
    std::int8_t i8() { return number<std::int8_t>(); }
    std::int16_t i16() { return number<std::int16_t>(); }
    std::int32_t i32() { return number<std::int32_t>(); }
    std::int64_t i64() { return number<std::int64_t>(); }
    float f32() { return number<float>(); }
    double f64() { return number<double>(); }
    ByteView bytes(std::uint64_t count) {
        if (count > remaining()) {
            fail();
            return {};
        }
        const ByteView part = _bytes.subspan(_position, static_cast<std::size_t>(count));
        _position += static_cast<std::size_t>(count);
        return part;
    }
    std::string text(std::uint64_t count) { return textOf(bytes(count)); }
    void skip(std::uint64_t count) { bytes(count); }

    std::size_t position() const { return _position; }
    void seek(std::uint64_t position) {
        if (position > _bytes.size())
            fail();
        else
            _position = static_cast<std::size_t>(position);
    }
    std::size_t size() const { return _bytes.size(); }
    std::size_t remaining() const { return _bytes.size() - _position; }
    bool failed() const { return _failed; }

    /// At any offset, without moving; 0 outside.
    template <class T> T at(std::uint64_t offset) const {
        T value{};
        if (offset <= _bytes.size() && sizeof(T) <= _bytes.size() - offset)
            std::memcpy(&value, _bytes.data() + offset, sizeof(T));
        return value;
    }

private:
    template <class T> T number() {
        T value{};
        const ByteView part = bytes(sizeof(T));
        if (!part.empty()) std::memcpy(&value, part.data(), sizeof(T));
        return value;
    }
    void fail() {
        _failed = true;
        _position = _bytes.size();
    }

    ByteView _bytes;
    std::size_t _position = 0;
    bool _failed = false;
};

/// Little-endian, growing.
class ByteWriter {
public:
    template <class T>
    requires std::is_arithmetic_v<T> ByteWriter& add(T value) {
        const auto* from = reinterpret_cast<const std::uint8_t*>(&value);
        _bytes.insert(_bytes.end(), from, from + sizeof(T));
        return *this;
    }
    ByteWriter& add(ByteView bytes) {
        _bytes.insert(_bytes.end(), bytes.begin(), bytes.end());
        return *this;
    }
    ByteWriter& add(std::string_view text) { return add(bytesOf(text)); }
    ByteWriter& zeros(std::size_t count) {
        _bytes.resize(_bytes.size() + count);
        return *this;
    }
    /// Overwrites bytes that were already written.
    template <class T> void put(std::size_t offset, T value) {
        if (offset + sizeof(T) <= _bytes.size()) std::memcpy(_bytes.data() + offset, &value, sizeof(T));
    }
    std::size_t size() const { return _bytes.size(); }
    const Bytes& bytes() const { return _bytes; }
    Bytes take() { return std::move(_bytes); }

private:
    Bytes _bytes;
};

inline constexpr std::uint64_t kInflateLimit = 512ull << 20;
/// Gzip or zlib; none for broken data or more than `limit` bytes.
std::optional<Bytes> inflate(ByteView packed, std::uint64_t limit = kInflateLimit);
Bytes gzip(ByteView bytes);
std::string base64(ByteView bytes);
std::optional<Bytes> fromBase64(std::string_view text);

/// Lower-case hexadecimal.
std::string hex(ByteView bytes);
class Sha256 {
public:
    Sha256();
    ~Sha256();
    void add(ByteView bytes);
    std::array<std::uint8_t, 32> finish();

private:
    void* _context;
};
std::string sha256(ByteView bytes); ///< as hex
void secureRandom(std::span<std::uint8_t> into);
/// One block of the old game socket's cipher.
std::array<std::uint8_t, 8> desEncryptBlock(const std::array<std::uint8_t, 8>& key,
                                            const std::array<std::uint8_t, 8>& block);

} // namespace eng
