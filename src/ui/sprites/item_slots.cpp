/*
 * Draws the square wells behind items and a plain white shape to lay over them. Grade and state
 * are first turned into a set of colours and depths; the pixel function then layers rim, trim line
 * and well by distance from the edge. The battlefield slot prepares its set in raritySlot and
 * colours the well in fill, while the bag slot picks one of three fixed looks and adds the grade's
 * accent. The two treat grade 1 differently: the battlefield slot draws it as 2, the bag slot as
 * ungraded.
 */
#include "ui/sprites/item_slots.h"

#include "ui/palette.h"

#include <fmt/format.h>

namespace lumivex {

namespace {

// All that one battlefield slot needs, worked out once before the pixel loop. rimFrom and trimFrom
// are signed depths, where rim and trim end going inward, so trimFrom has to be the lower of the
// two.
struct RaritySlot {
    bool graded, active;
    Color rarity, trim, rimDark, rimLight, bottom, middle, top;
    float rimFrom, trimFrom, glow;
};

// While active, the trim is gold whatever the grade, and the grade shows in the well instead: the
// bottom colour takes 0.52 of the rarity against 0.3 when idle. With graded false the rarity
// colour is looked up but affects nothing.
RaritySlot raritySlot(int grade, bool active, bool graded) {
    RaritySlot s{};
    s.graded = graded;
    s.active = active;
    s.rarity = ResolveAuthenticRarityColor(grade);
    if (active) {
        s.trim = {1, 0.9f, 0.42f, 1};
        s.rimDark = {0.92f, 0.62f, 0.12f, 1};
        s.rimLight = {1, 0.95f, 0.48f, 1};
        s.bottom = graded ? Mix({0.16f, 0.12f, 0.06f}, s.rarity, 0.52f) : Color(0.2f, 0.15f, 0.07f);
        s.middle = {0.21f, 0.16f, 0.08f, 0.98f};
        s.top = {0.3f, 0.23f, 0.11f, 0.97f};
        s.rimFrom = -4.2f, s.trimFrom = -6.2f, s.glow = 0.22f;
    } else {
        s.trim = graded ? Mix(s.rarity, {0.95f, 0.92f, 0.84f}, 0.1f).withAlpha(0.82f)
                        : Color(0.32f, 0.31f, 0.29f, 0.55f);
        s.rimDark = {0.2f, 0.18f, 0.15f, 0.95f};
        s.rimLight = {0.5f, 0.43f, 0.31f, 0.94f};
        s.bottom = graded ? Mix({0.075f, 0.082f, 0.096f}, s.rarity, 0.3f) : Color(0.075f, 0.082f, 0.096f);
        s.middle = {0.086f, 0.094f, 0.11f, 0.93f};
        s.top = {0.118f, 0.128f, 0.148f, 0.91f};
        s.rimFrom = -2.1f, s.trimFrom = -3.9f, s.glow = 0.15f;
    }
    // Set after both branches because the bottom colour may come from a mix or from a literal
    // without alpha; this gives every slot the same opacity there.
    s.bottom.a = 0.97f;
    return s;
}

// u runs left to right and v bottom to top. The two gradient legs meet in the middle colour at v =
// 0.48, so there is no visible step.
Color fill(const RaritySlot& s, float u, float v) {
    Color c = v <= 0.48f ? Mix(s.bottom, s.middle, clamp01(v / 0.48f))
                         : Mix(s.middle, s.top, clamp01((v - 0.48f) / 0.52f));
    if (s.graded) {
        // A round glow centred a little below the middle, at v = 0.38. It is strongest there, at
        // the slot's glow share, and reaches 0 about 0.59 of the width away.
        const float x = 2 * (u - 0.5f), y = 2 * (v - 0.38f);
        c = Mix(c, s.rarity, clamp01(s.glow * clamp01(1 - 0.85f * std::sqrt(x * x + y * y))));
        // A bar of the grade's colour along the bottom, rows 10 and below. It is full up to v =
        // 0.04 and tapers over 0.08 at each end: at u = 0.16 the end factor is 0.5, so the share
        // is 0.39.
        if (u > 0.12f && u < 0.88f && v < 0.085f) {
            const float ends = clamp01(std::min(u - 0.12f, 0.88f - u) / 0.08f);
            c = Mix(c, s.rarity, clamp01(ends * clamp01((0.085f - v) / 0.045f) * 0.78f));
        }
    }
    return v > 0.72f ? MixRgb(c, {1, 0.96f, 0.88f}, clamp01((v - 0.72f) * 0.16f)) : c;
}

} // namespace

SpriteRef GetHarmonizedBattlefieldRaritySlotSprite(int grade, bool isActive) {
    // Grade 1 becomes 2 and 9 becomes 5, so the name and the colours agree and such grades share
    // one picture. Anything at or below 0 becomes 0, which is also when the slot counts as
    // ungraded.
    const int effective = grade <= 0 ? 0 : eng::clampLow(grade, 2, 5);
    const std::string key = fmt::format("harm_slot_v524_{}_{}", effective, isActive ? 1 : 0);
    return CachedSprite(key, [&] {
        const RaritySlot slot = raritySlot(effective, isActive, grade >= 1);
        constexpr RoundBox box{63.5f, 63.5f, 48.5f, 48.5f, 14};
        const auto draw = [&](int x, int y) {
            const float d = box(Number(x), Number(y));
            if (d > 0.9f) return kTransparent;
            const float u = Number(x) / 127, v = Number(y) / 127,
                        light = clamp01(0.65f * v + 0.35f * (1 - u));
            const auto rim = [&] { return Mix(slot.rimDark, slot.rimLight, light); };
            const auto trim = [&] { return slot.trim.scaled(0.72f + 0.28f * light); };
            const auto well = [&] { return fill(slot, u, v); };
            const auto inside = [&] { return BlendBands(box.beyond(d, slot.trimFrom), trim, well); };
            return Faded(BlendBands(box.beyond(d, slot.rimFrom), rim, inside), clamp01((0.9f - d) * 1.15f));
        };
        // The corner arcs end 15 pixels in and the grade bar is lower than that, so both lie
        // within the 18-pixel border and keep their thickness when the slot is resized.
        return CutSprite(DrawBitmap(128, 128, draw), key, {{18, 18, 18, 18}});
    });
}

SpriteRef GetV539BagSquareSlotSprite(int grade, bool selected, bool locked) {
    const std::string key = fmt::format("bagslot_{}_{}_{}", grade, selected ? 1 : 0, locked ? 1 : 0);
    return CachedSprite(key, [&] {
        // slope and level say how strongly the grade tints the well: slope in the lowest 0.32 of
        // the height, level above it.
        struct Look {
            Color rimBottom, rimTop, fillBottom, fillTop;
            float rimFrom, innerFrom, slope, level;
        };
        static constexpr Look chosen{.rimBottom = {0.96f, 0.68f, 0.12f, 1},
                                     .rimTop = {1, 0.96f, 0.52f, 1},
                                     .fillBottom = {0.18f, 0.13f, 0.05f, 0.99f},
                                     .fillTop = {0.32f, 0.24f, 0.1f, 0.99f},
                                     .rimFrom = -5,
                                     .innerFrom = -7,
                                     .slope = 0.65f,
                                     .level = 0.12f};
        static constexpr Look shut{.rimBottom = {0.18f, 0.2f, 0.23f, 0.85f},
                                   .rimTop = {0.28f, 0.3f, 0.34f, 0.85f},
                                   .fillBottom = {0.06f, 0.07f, 0.08f, 0.78f},
                                   .fillTop = {0.08f, 0.09f, 0.11f, 0.78f},
                                   .rimFrom = -3.2f,
                                   .innerFrom = -5.2f,
                                   .slope = 0.42f,
                                   .level = 0.03f};
        static constexpr Look plain{.rimBottom = {0.44f, 0.3f, 0.13f, 0.96f},
                                    .rimTop = {0.76f, 0.56f, 0.26f, 0.96f},
                                    .fillBottom = {0.045f, 0.05f, 0.062f, 0.99f},
                                    .fillTop = {0.085f, 0.095f, 0.115f, 0.98f},
                                    .rimFrom = -3.2f,
                                    .innerFrom = -5.2f,
                                    .slope = 0.42f,
                                    .level = 0.03f};
        // Selected wins over locked for frame and fill, but locked wins for the accent. A slot
        // that is both gets the gold frame with no grade colour.
        const Look& style = selected ? chosen : (locked ? shut : plain);
        const bool graded = grade >= 2;
        const Color accent = locked   ? Color(0.2f, 0.22f, 0.25f, 0.85f)
                             : graded ? ResolveAuthenticRarityColor(grade)
                                      : Color(0.42f, 0.34f, 0.22f, 0.95f);
        // Unselected slots mix the accent into a dark base, more strongly from grade 2 up, so the
        // inner line is where the grade stands out most.
        const Color inner = selected ? Color(1, 0.92f, 0.44f, 1)
                                     : Mix({0.14f, 0.12f, 0.1f, 1}, accent, graded ? 0.62f : 0.35f);
        constexpr RoundBox box{43.5f, 43.5f, 31.5f, 31.5f, 11};
        const auto draw = [&](int x, int y) {
            const float d = box(Number(x), Number(y)), v = Number(y) / 87;
            if (d > 0.75f) return kTransparent;
            const auto rim = [&] { return Mix(style.rimBottom, style.rimTop, clamp01(v)); };
            const auto line = [&] { return inner; };
            const auto well = [&] {
                const Color c = Mix(style.fillBottom, style.fillTop, clamp01(v));
                if (!graded || locked) return c;
                // For a plain slot at v = 0.1 the share is 0.42 * 0.22, about 0.09.
                return Mix(c, accent, clamp01(v < 0.32f ? style.slope * (0.32f - v) : style.level));
            };
            const auto inside = [&] { return BlendBands(box.beyond(d, style.innerFrom), line, well); };
            return Faded(BlendBands(box.beyond(d, style.rimFrom), rim, inside), clamp01((0.75f - d) * 1.4f));
        };
        return CutSprite(DrawBitmap(88, 88, draw), key, {{16, 16, 16, 16}});
    });
}

SpriteRef GetSlotShadeSprite() {
    constexpr std::string_view name = "SlotShade";
    return CachedSprite(name, [name] {
        constexpr RoundBox box{63.5f, 63.5f, 43.5f, 43.5f, 18};
        const auto draw = [box](int x, int y) {
            // Alpha alone carries the shape: 1 from half a pixel inside the edge, 0.5 on it, 0
            // from half a pixel outside.
            return kWhite.withAlpha(clamp01(0.5f - box(Number(x), Number(y))));
        };
        return CutSprite(DrawBitmap(128, 128, draw), name);
    });
}

} // namespace lumivex
