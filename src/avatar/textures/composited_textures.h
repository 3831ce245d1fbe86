#pragma once

#include "engine/texture.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>

namespace lumivex {

/// Textures made of avatar art, by keys that hold everything that went into them: an edited look is another
/// key. Beyond a limit of memory the textures that were asked for longest ago and that no hero wears any more
/// are forgotten.
class CompositedTextures {
public:
    /// None for an unknown or destroyed one. Letter case of keys doesn't matter.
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
/// The end of a key that tells looks apart which share card number and revision. Other players write some of
/// them: nobody must be able to hit another's.
std::string LookDigest(std::string_view everything);

} // namespace lumivex
