#pragma once

#include "engine/text/format_pattern.h"

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

/// Strings are UTF-8. Lengths, limits and positions count UTF-16 units, and truncation never splits a
/// character. Keys compare case-insensitively, including Vietnamese letters.
namespace eng {

// Formatting

/// One argument of `format`.
class FormatArgument {
public:
    template <class T>
    requires std::is_arithmetic_v<T> FormatArgument(T value) {
        if constexpr (std::is_floating_point_v<T>)
            _kind = sizeof(T) == 4 ? Kind::Float : Kind::Double, _number = value;
        else
            _integer = static_cast<std::int64_t>(value);
    }
    FormatArgument(std::string_view text) : _kind(Kind::Text), _text(text) {}
    FormatArgument(const std::string& text) : _kind(Kind::Text), _text(text) {}
    FormatArgument(const char* text) : _kind(Kind::Text), _text(text) {}

private:
    friend std::string formatList(std::string_view, std::initializer_list<FormatArgument>);
    enum class Kind { Integer, Float, Double, Text } _kind = Kind::Integer;
    std::int64_t _integer = 0;
    double _number = 0;
    std::string_view _text;
};
std::string formatList(std::string_view pattern, std::initializer_list<FormatArgument> arguments);

/// `format("{0:N0} Vàng", gold)`. Takes {n} with N0, F0 to F2, 0, 00, 000, D2, 0.0, 0.00, 0.#, 0.##. Commas
/// separate thousands and halves round to even, regardless of the locale. Arguments are never read as
/// patterns; never use a string that contains a player's name as the pattern. A literal with an unknown
/// placeholder does not compile; in a pattern built at run time it is printed unchanged.
/// An object, because a function's call with a std::string would be ambiguous beside std::format.
inline constexpr struct {
    template <class... Args>
    std::string operator()(detail::FormatPattern<sizeof...(Args)> pattern, const Args&... args) const {
        return formatList(pattern.text, {FormatArgument(args)...});
    }
} format;

// UTF-16 lengths

int length16(std::string_view text);
/// At most `units` from the start.
std::string left16(std::string_view text, int units);
/// At most `units` from position `start`; empty when that is out of range.
std::string part16(std::string_view text, int start, int units = 1 << 30);
std::u32string toUtf32(std::string_view text); ///< broken bytes become U+FFFD
std::string fromUtf32(std::u32string_view text);
void appendUtf8(std::string& text, char32_t letter);
bool validUtf8(std::string_view text);
/// Composes base letters and combining marks, so that fonts find the glyphs.
std::string composed(std::string_view text);

// Case and space

std::string lower(std::string_view text);
std::string upper(std::string_view text);
bool equalCaseless(std::string_view a, std::string_view b);
bool containsCaseless(std::string_view text, std::string_view part);
bool startsWithCaseless(std::string_view text, std::string_view start);
bool endsWithCaseless(std::string_view text, std::string_view end);
/// All Unicode spaces, both ends.
std::string trim(std::string_view text);
bool blank(std::string_view text);

// Splitting and joining

/// Empty pieces are kept unless told otherwise.
std::vector<std::string> split(std::string_view text, char separator, bool dropEmpty = false);
std::vector<std::string> splitAny(std::string_view text, std::string_view separators, bool dropEmpty = false);
std::string join(const std::vector<std::string>& pieces, std::string_view separator);
std::string replaceAll(std::string_view text, std::string_view what, std::string_view with);

// Numbers, independent of the locale

/// Parses the whole string, allowing surrounding spaces and a leading "+"; empty for anything else or out of
/// range.
std::optional<int> parseInt(std::string_view text);
std::optional<std::int64_t> parseInt64(std::string_view text);
std::optional<float> parseFloat(std::string_view text);
std::optional<double> parseDouble(std::string_view text);
/// The shortest string that round-trips.
std::string shortest(float value);
std::string shortest(double value);

std::string percentEncoded(std::string_view text);
std::string percentDecoded(std::string_view text);

// Ordered containers

/// A map with case-insensitive keys in insertion order. A replaced value keeps its position, which
/// first-match lookups rely on.
template <class V> class OrderedMap {
public:
    using Entry = std::pair<std::string, V>;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<Entry> entries) {
        for (const Entry& entry : entries) set(entry.first, entry.second);
    }

    V* find(std::string_view key) {
        const auto at = _positions.find(lower(key));
        return at == _positions.end() ? nullptr : &_entries[at->second].second;
    }
    const V* find(std::string_view key) const { return const_cast<OrderedMap*>(this)->find(key); }
    bool contains(std::string_view key) const { return find(key) != nullptr; }
    V get(std::string_view key, V missing = {}) const {
        const V* value = find(key);
        if (value) return *value;
        return missing;
    }
    /// Inserts a default value for a missing key.
    V& operator[](std::string_view key) {
        const auto [at, added] = _positions.try_emplace(lower(key), _entries.size());
        if (added) _entries.emplace_back(std::string(key), V{});
        return _entries[at->second].second;
    }
    void set(std::string_view key, V value) { (*this)[key] = std::move(value); }
    /// Keeps an existing value; true if the key was added.
    bool add(std::string_view key, V value) {
        if (contains(key)) return false;
        set(key, std::move(value));
        return true;
    }
    bool erase(std::string_view key) {
        const auto at = _positions.find(lower(key));
        if (at == _positions.end()) return false;
        const std::size_t position = at->second;
        _positions.erase(at);
        _entries.erase(_entries.begin() + static_cast<std::ptrdiff_t>(position));
        for (auto& [name, index] : _positions) {
            if (index > position) --index;
        }
        return true;
    }
    void clear() {
        _positions.clear();
        _entries.clear();
    }
    std::size_t size() const { return _entries.size(); }
    bool empty() const { return _entries.empty(); }
    /// Entries in order; keys as first written.
    auto begin() { return _entries.begin(); }
    auto end() { return _entries.end(); }
    auto begin() const { return _entries.begin(); }
    auto end() const { return _entries.end(); }

private:
    std::vector<Entry> _entries;
    std::unordered_map<std::string, std::size_t> _positions;
};

class OrderedSet {
public:
    OrderedSet() = default;
    OrderedSet(std::initializer_list<std::string_view> entries) {
        for (const std::string_view entry : entries) add(entry);
    }
    /// True when it was not there yet.
    bool add(std::string_view key) { return _map.add(key, true); }
    bool erase(std::string_view key) { return _map.erase(key); }
    bool contains(std::string_view key) const { return _map.contains(key); }
    void clear() { _map.clear(); }
    std::size_t size() const { return _map.size(); }
    bool empty() const { return _map.empty(); }
    std::vector<std::string> values() const {
        std::vector<std::string> all;
        all.reserve(_map.size());
        for (const auto& entry : _map) all.push_back(entry.first);
        return all;
    }

private:
    OrderedMap<bool> _map;
};

} // namespace eng
