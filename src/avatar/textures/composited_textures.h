#pragma once

#include "engine/texture.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>

namespace lumivex {

/// Caches textures composed from avatar art. A key includes every input, so an edited appearance has a new
/// key. Above the memory limits, the least recently used textures that no hero uses are evicted.
class CompositedTextures {
public:
    struct Limits {
        /// Enough for the heroes and mutants of a full match at the highest quality.
        std::uint64_t TotalBytes = 128ull << 20;
        /// Portraits and edits leave textures that are rarely needed again.
        std::uint64_t UnusedBytes = 24ull << 20;
    };

    /// Null for an unknown or destroyed texture. Keys are case-insensitive.
    eng::Ref<eng::Texture> Find(std::string_view key);
    void Keep(std::string_view key, eng::Texture* texture);
    /// Evicts all textures that no hero uses.
    void DropUnused() { Evict({.UnusedBytes = 0}); }
    void Clear() { _entries.clear(); }

    /// A texture with several keys counts once.
    std::uint64_t Bytes() const;
    void SetLimits(const Limits& limits);

private:
    struct Entry {
        eng::Ref<eng::Texture> texture;
        std::uint64_t lastUse = 0;
    };
    void Evict(const Limits& limits, const eng::Texture* kept = nullptr);

    std::unordered_map<std::string, Entry> _entries;
    Limits _limits;
    std::uint64_t _useCounter = 0;
};
CompositedTextures& CompositedCache();

/// A colour inside a key: "RGBA(0.808, 0.647, 0.529, 1.000)".
std::string ColorKey(const eng::Color& color);
/// A key suffix that distinguishes appearances with the same card number and revision. Other players control
/// some of the input, so it must be collision-resistant.
std::string AppearanceDigest(std::string_view inputs);

} // namespace lumivex
