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
    void Clear() { _entries.clear(), _bytes = 0; }

    std::uint64_t Bytes() const { return _bytes; }
    void SetLimit(std::uint64_t bytes);

private:
    struct Entry {
        eng::Ref<eng::Texture> texture;
        std::uint64_t bytes = 0, asked = 0;
    };
    void Forget();

    std::unordered_map<std::string, Entry> _entries;
    std::uint64_t _bytes = 0, _limit = 256ull << 20, _asked = 0;
};
CompositedTextures& CompositedCache();

/// A colour inside a key: "RGBA(0.808, 0.647, 0.529, 1.000)".
std::string ColorKey(const eng::Color& color);
/// A key suffix that distinguishes appearances with the same card number and revision. Other players control
/// some of the input, so it must be collision-resistant.
std::string LookDigest(std::string_view everything);

} // namespace lumivex
