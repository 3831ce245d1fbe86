#include "avatar/textures/composited_textures.h"

#include "engine/store.h"
#include "engine/text.h"

#include <algorithm>
#include <unordered_set>
#include <vector>

namespace lumivex {

namespace {

std::uint64_t BytesOf(const eng::Texture* texture) {
    if (!texture) return 0;
    // Mip levels take a third more.
    const std::uint64_t pixels = std::uint64_t(texture->width()) * std::uint64_t(texture->height());
    return pixels * 4 * (texture->hasMips() ? 4 : 3) / 3;
}

} // namespace

CompositedTextures& CompositedCache() {
    static CompositedTextures cache;
    return cache;
}

std::string ColorKey(const eng::Color& color) {
    const auto channel = [](float value) {
        // Formats with three decimals, even for values from an untrusted card.
        const int thousandths = eng::roundEven(eng::clampLow(value, -999.0f, 999.0f) * 1000);
        return eng::format("{0}{1}.{2:000}", thousandths < 0 ? "-" : "", std::abs(thousandths) / 1000,
                           std::abs(thousandths) % 1000);
    };
    return eng::format("RGBA({0}, {1}, {2}, {3})", channel(color.r), channel(color.g), channel(color.b),
                       channel(color.a));
}

std::string LookDigest(std::string_view everything) {
    return "_" + eng::sha256(eng::bytesOf(everything)).substr(0, 24);
}

eng::Ref<eng::Texture> CompositedTextures::Find(std::string_view key) {
    const auto at = _entries.find(eng::lower(key));
    if (at == _entries.end()) return {};
    at->second.asked = ++_asked;
    return at->second.texture;
}

void CompositedTextures::Keep(std::string_view key, eng::Texture* texture) {
    if (!texture) return;
    _entries[eng::lower(key)] = {texture, ++_asked};
    Forget();
}

std::uint64_t CompositedTextures::Bytes() const {
    std::unordered_set<const eng::Texture*> counted;
    std::uint64_t bytes = 0;
    for (const auto& [key, entry] : _entries) {
        if (counted.insert(entry.texture.get()).second) bytes += BytesOf(entry.texture);
    }
    return bytes;
}

void CompositedTextures::SetLimit(std::uint64_t bytes) {
    _limit = bytes;
    Forget();
}

void CompositedTextures::Forget() {
    std::uint64_t bytes = Bytes();
    if (bytes <= _limit) return;
    std::unordered_map<const eng::Texture*, int> held; // some have several keys
    for (const auto& [key, entry] : _entries) ++held[entry.texture.get()];
    std::vector<std::pair<std::uint64_t, std::string>> unused;
    for (const auto& [key, entry] : _entries) {
        const bool newest = entry.asked == _asked;
        if (!newest && (!entry.texture || eng::useCount(entry.texture.get()) <= held[entry.texture.get()]))
            unused.emplace_back(entry.asked, key);
    }
    std::ranges::sort(unused);
    for (const auto& [asked, key] : unused) {
        if (bytes <= _limit) return;
        const auto at = _entries.find(key);
        const eng::Texture* texture = at->second.texture;
        if (--held[texture] == 0) bytes -= BytesOf(texture);
        _entries.erase(at);
    }
}

} // namespace lumivex
