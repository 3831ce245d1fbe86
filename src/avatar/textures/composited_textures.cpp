/*
 * Stores composed textures under lower-cased keys and evicts them by memory use. Find and Keep
 * stamp entries from one rising counter, which gives Evict its order of age. Keep and SetLimits
 * both end in Evict, which first merges the keys of each texture, then picks victims and finally
 * removes all their keys at once. ColorKey and AppearanceDigest produce the parts of keys that
 * describe an appearance.
 */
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
    // Four bytes per pixel, times 4/3 with mips or 3/3 without: 1024 x 1024 with mips takes
    // 5,592,405 bytes.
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
        // The sign is written separately because the integer division drops it: -0.25 becomes
        // -250, whose whole part is 0, and is printed as "-0.250".
        return eng::format("{0}{1}.{2:000}", thousandths < 0 ? "-" : "", std::abs(thousandths) / 1000,
                           std::abs(thousandths) % 1000);
    };
    return eng::format("RGBA({0}, {1}, {2}, {3})", channel(color.r), channel(color.g), channel(color.b),
                       channel(color.a));
}

std::string AppearanceDigest(std::string_view inputs) {
    return "_" + eng::sha256(eng::bytesOf(inputs)).substr(0, 24);
}

eng::Ref<eng::Texture> CompositedTextures::Find(std::string_view key) {
    const auto at = _entries.find(eng::lower(key));
    if (at == _entries.end()) return {};
    at->second.lastUse = ++_useCounter;
    return at->second.texture;
}

void CompositedTextures::Keep(std::string_view key, eng::Texture* texture) {
    if (!texture) return;
    _entries[eng::lower(key)] = {texture, ++_useCounter};
    // The new texture is exempt, so it survives even if it exceeds a limit on its own.
    Evict(_limits, texture);
}

std::uint64_t CompositedTextures::Bytes() const {
    std::unordered_set<const eng::Texture*> counted;
    std::uint64_t bytes = 0;
    for (const auto& [key, entry] : _entries) {
        if (counted.insert(entry.texture.get()).second) bytes += BytesOf(entry.texture);
    }
    return bytes;
}

void CompositedTextures::SetLimits(const Limits& limits) {
    _limits = limits;
    Evict(_limits);
}

void CompositedTextures::Evict(const Limits& limits, const eng::Texture* kept) {
    struct Usage {
        const eng::Texture* texture = nullptr;
        int keys = 0;
        std::uint64_t lastUse = 0;
    };
    std::unordered_map<int, Usage> usageById;
    for (const auto& [key, entry] : _entries) {
        if (!entry.texture) continue;
        Usage& usage = usageById[entry.texture.id()];
        // Counts the keys of a texture and takes its latest use under any of them.
        usage = {entry.texture.get(), usage.keys + 1, std::max(usage.lastUse, entry.lastUse)};
    }

    std::uint64_t totalBytes = 0, unusedBytes = 0;
    std::vector<Usage> unused;
    for (const auto& [id, usage] : usageById) {
        totalBytes += BytesOf(usage.texture);
        // The cache itself holds one reference per key. With two keys, a count of 2 means unused,
        // and 3 means that something else holds the texture.
        if (usage.texture == kept || eng::useCount(usage.texture) > usage.keys) continue;
        unusedBytes += BytesOf(usage.texture);
        unused.push_back(usage);
    }

    std::ranges::sort(unused, {}, &Usage::lastUse);
    for (const Usage& usage : unused) {
        // Both limits must be met. If the textures in use alone exceed the total, everything
        // unused goes and the rest stays.
        if (totalBytes <= limits.TotalBytes && unusedBytes <= limits.UnusedBytes) break;
        totalBytes -= BytesOf(usage.texture);
        unusedBytes -= BytesOf(usage.texture);
        // Only marks the texture. Its entries must live until the loop ends, because the pointers
        // in the list are not owners.
        usageById.erase(usage.texture->id());
    }
    std::erase_if(_entries,
                  [&](const auto& entry) { return !usageById.contains(entry.second.texture.id()); });
}

} // namespace lumivex
