#pragma once

#include "engine/texture.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>

namespace lumivex {

/// Caches textures composed from avatar art. A key includes every input, so an edited appearance has a new
/// key. Above a memory limit, the least recently used textures that no hero uses are evicted.
class CompositedTextures {
public:
    /// Null for an unknown or destroyed texture. Keys are case-insensitive.
    eng::Ref<eng::Texture> Find(std::string_view key);
    void Keep(std::string_view key, eng::Texture* texture);
    void Clear() { _entries.clear(); }

    /// A texture with several keys counts once.
    std::uint64_t Bytes() const;
    void SetLimit(std::uint64_t bytes);

private:
    struct Entry {
        eng::Ref<eng::Texture> texture;
        std::uint64_t asked = 0;
    };
    void Forget();

    std::unordered_map<std::string, Entry> _entries;
    /// Room for the heroes and mutants of a full match at the highest quality.
    std::uint64_t _limit = 128ull << 20;
    std::uint64_t _asked = 0;
};
CompositedTextures& CompositedCache();

/// A colour inside a key: "RGBA(0.808, 0.647, 0.529, 1.000)".
std::string ColorKey(const eng::Color& color);
/// A key suffix that distinguishes appearances with the same card number and revision. Other players control
/// some of the input, so it must be collision-resistant.
std::string LookDigest(std::string_view everything);

} // namespace lumivex
