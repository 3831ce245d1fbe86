/*
 * Loads font files with FreeType, measures and rasterizes their glyphs, and finds for each
 * character a glyph in a chain of files. Measuring uses unscaled font units divided by the units
 * per em, so it is independent of the pixel size that drawing sets. Both load into the single
 * glyph slot of the FreeType face, so a result must be read before the next load. Files and named
 * fonts are cached by path, and chains share the files.
 */
#include "engine/canvas/typeface.h"

#include "engine/log.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <cmath>

namespace eng {
namespace canvas {
namespace {

// Never closed: fonts of static objects may be destroyed after everything else.
FT_Library library() {
    static FT_Library all = [] {
        FT_Library made = nullptr;
        // Logged once and not retried, as the static is initialized only once; `FontFile::open`
        // then returns null for every font.
        if (FT_Init_FreeType(&made) != 0) logError("[Canvas] The font library doesn't start");
        return made;
    }();
    return all;
}

FT_Face faceOf(void* face) { return static_cast<FT_Face>(face); }

/// The stroke width added by bold, and the slant of italic.
constexpr float kBoldWeight = 0.045f;
/// The fraction of that applied to horizontal strokes; with more, Vietnamese diacritics merge with each other
/// and their letters.
constexpr float kHorizontalBoldFraction = 0.25f;
constexpr float kItalicSlant = 0.21f;
/// Small strokes cover only parts of pixels, which reads as thin and grey. In pixels; advances stay as they
/// are.
float smallTextWeight(float pixelSize) { return std::clamp((19 - pixelSize) * 0.06f, 0.0f, 0.42f); }
/// Between two digits of the widest kind.
constexpr float kDigitGap = 0.075f;

/// Metrics are queried at the font's own resolution.
constexpr FT_Int32 kPlain = FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP;

} // namespace

std::shared_ptr<FontFile> FontFile::open(Bytes bytes, float weight) {
    FT_Face face = nullptr;
    // FreeType doesn't copy this memory but reads from it as long as the face lives, so the file
    // object has to own the bytes.
    if (!library() || bytes.empty() ||
        FT_New_Memory_Face(library(), bytes.data(), static_cast<FT_Long>(bytes.size()), 0, &face) != 0)
        return nullptr;
    // Drawing needs outlines, and the metrics are divided by the units per em. No `FontFile` owns
    // the face yet, so it is closed here.
    if (!FT_IS_SCALABLE(face) || face->units_per_EM == 0) {
        FT_Done_Face(face);
        return nullptr;
    }
    // The bytes keep their address when the vector moves.
    return std::shared_ptr<FontFile>(new FontFile(std::move(bytes), weight, face));
}

FontFile::FontFile(Bytes bytes, float weight, void* face)
    : _bytes(std::move(bytes)), _weight(weight), _face(face) {
    // Numbers start at 1 and aren't reused when a file is destroyed, unlike addresses.
    static int count = 0;
    _number = ++count;
}
// Runs before the members are destroyed, so the face is closed while its bytes still exist.
FontFile::~FontFile() { FT_Done_Face(faceOf(_face)); }

unsigned FontFile::glyph(char32_t letter) const { return FT_Get_Char_Index(faceOf(_face), letter); }

float FontFile::advance(unsigned glyph) const {
    if (FT_Load_Glyph(faceOf(_face), glyph, FT_LOAD_NO_SCALE) != 0) return 0;
    const auto units = static_cast<float>(faceOf(_face)->units_per_EM);
    const float advance = static_cast<float>(faceOf(_face)->glyph->metrics.horiAdvance) / units;
    // An emboldened glyph needs more room: a weight of 0.05 adds 0.03. Glyphs without an advance,
    // such as combining marks, must stay at 0 or they would push the next letter away.
    return advance > 0 ? advance + _weight * 0.6f : advance;
}

FontFile::Extent FontFile::extent(unsigned glyph) const {
    if (FT_Load_Glyph(faceOf(_face), glyph, FT_LOAD_NO_SCALE) != 0) return {};
    const auto units = static_cast<float>(faceOf(_face)->units_per_EM);
    const FT_Glyph_Metrics& metrics = faceOf(_face)->glyph->metrics;
    return {static_cast<float>(metrics.horiBearingX) / units, static_cast<float>(metrics.width) / units};
}

bool FontFile::blank(unsigned glyph) const {
    // A glyph that fails to load counts as blank too.
    return FT_Load_Glyph(faceOf(_face), glyph, FT_LOAD_NO_SCALE) != 0 ||
           faceOf(_face)->glyph->outline.n_points == 0;
}

void FontFile::draw(unsigned glyph, const GlyphStyle& style, GlyphBitmap& into) const {
    // Reset first, so that every early return leaves an empty bitmap.
    into.width = into.height = 0;
    into.coverage.clear();
    FT_Face face = faceOf(_face);
    const auto toFixed26Dot6 = [](float pixels) { return static_cast<FT_Pos>(std::lround(pixels * 64)); };
    // At 72 dpi a point is a pixel. Sizes are in 64ths, so 14.5 pixels become 928, and the minimum
    // of 64 is one pixel.
    if (FT_Set_Char_Size(face, 0, std::max<FT_Pos>(toFixed26Dot6(style.pixelSize), 64), 72, 72) != 0 ||
        FT_Load_Glyph(face, glyph, kPlain) != 0 || face->glyph->format != FT_GLYPH_FORMAT_OUTLINE)
        return;

    FT_Outline& outline = face->glyph->outline;
    const float weight = _weight + (style.bold ? kBoldWeight : 0);
    // At 14 pixels, bold without a file weight adds 0.045 * 14 + 0.30 = 0.93 pixels, which rounds
    // to 60 units.
    const FT_Pos emboldening = toFixed26Dot6(weight * style.pixelSize + smallTextWeight(style.pixelSize));
    if (emboldening > 0) {
        // 60 units sideways give 15 vertically.
        const auto higher = static_cast<FT_Pos>(static_cast<float>(emboldening) * kHorizontalBoldFraction);
        FT_Outline_EmboldenXY(&outline, emboldening, higher);
        // It grows to the right and up only.
        FT_Outline_Translate(&outline, -emboldening / 2, -higher / 2);
    }
    if (style.italic) {
        // In 16.16 fixed point. x grows by 0.21 * y, so the baseline stays in place and a point 10
        // pixels above it moves 2.1 pixels to the right.
        FT_Matrix lean{0x10000, static_cast<FT_Fixed>(kItalicSlant * 0x10000), 0, 0x10000};
        FT_Outline_Transform(&outline, &lean);
    }
    // 0.3 of the weight is half of the 0.6 that `advance` adds, which centres the glyph in its
    // wider advance. The shift must precede rendering, since a fraction of a pixel changes the
    // coverage.
    FT_Outline_Translate(&outline, toFixed26Dot6(style.shift + _weight * 0.3f * style.pixelSize), 0);
    if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) != 0) return;

    const FT_Bitmap& bitmap = face->glyph->bitmap;
    into.width = static_cast<int>(bitmap.width);
    into.height = static_cast<int>(bitmap.rows);
    into.left = face->glyph->bitmap_left;
    into.top = face->glyph->bitmap_top;
    into.coverage.resize(static_cast<std::size_t>(bitmap.width) * bitmap.rows);
    for (unsigned row = 0; row < bitmap.rows; ++row) {
        // FreeType's rows are `pitch` bytes apart, which can exceed the width; the copy packs them
        // without gaps.
        std::copy_n(bitmap.buffer + static_cast<std::ptrdiff_t>(row) * bitmap.pitch, bitmap.width,
                    into.coverage.begin() + static_cast<std::ptrdiff_t>(row) * bitmap.width);
    }
}

namespace {

/// Symbols that the monochrome emoji face lacks, and their substitutes.
char32_t substitute(char32_t letter) {
    switch (letter) {
    case 0x1f534: // red circle
    case 0x1f7e2: // green circle
        return 0x25cf;
    case 0x1f9cd: // a person standing
        return 0x1f6b9;
    default:
        return 0;
    }
}

/// Zero-width, invisible characters: joiners, variation selectors and directional marks.
bool invisible(char32_t letter) {
    // The last conditions add the soft hyphen and control characters, line breaks included. `find`
    // exempts the tab.
    return (letter >= 0x200b && letter <= 0x200f) || (letter >= 0x202a && letter <= 0x202e) ||
           (letter >= 0x2060 && letter <= 0x206f) || (letter >= 0xfe00 && letter <= 0xfe0f) ||
           letter == 0xfeff || letter == 0xad || letter < 0x20;
}

} // namespace
} // namespace canvas

const canvas::GlyphShape& Font::Face::find(char32_t letter, canvas::GlyphShape& into) {
    into = {};
    // Set before the search, so that a character without any glyph is also cached and not searched
    // again.
    into.known = true;
    into.blank = true;
    if (canvas::invisible(letter) && letter != '\t') return into;
    if (letter == '\t' || letter == 0xa0) {
        // This nested lookup ends at once, since a space is neither of the two. A space of 0.25
        // makes a tab of 1.
        into.advance = shape(' ').advance * (letter == '\t' ? 4.0f : 1.0f);
        return into;
    }
    // Each candidate is tried in all files before the next one, so a substitute from the last file
    // still wins over the letter itself in the first.
    for (const char32_t wanted : {canvas::substitute(letter), letter, U'\ufffd', U'?'}) {
        if (wanted == 0) continue;
        for (const auto& file : files) {
            const unsigned glyph = file->glyph(wanted);
            if (glyph == 0) continue;
            into.file = file.get();
            into.glyph = glyph;
            into.advance = file->advance(glyph);
            into.blank = file->blank(glyph);
            if (letter < '0' || letter > '9') return into;
            // All digits are centred in the advance of the widest, or counters would jitter.
            if (_digitAdvance < 0) {
                // Measured once per face, from the file that supplied the first digit requested.
                // It uses the visible widths, not the advances.
                for (char32_t digit = '0'; digit <= '9'; ++digit)
                    _digitAdvance = std::max(_digitAdvance, file->extent(file->glyph(digit)).width);
                _digitAdvance += canvas::kDigitGap;
            }
            const canvas::FontFile::Extent extent = file->extent(glyph);
            // If the widest digit is 0.5, the advance is 0.575. A digit 0.2 wide that starts at
            // 0.1 gets an inset of 0.1875 - 0.1 = 0.0875, leaving 0.1875 free on both sides.
            into.inset = (_digitAdvance - extent.width) * 0.5f - extent.left;
            into.advance = _digitAdvance;
            return into;
        }
    }
    // Not even a question mark was found: the character stays blank with no advance.
    return into;
}

Font::Font(std::string_view name, std::shared_ptr<Face> face) : Asset(name), _face(std::move(face)) {}

namespace {

constexpr std::string_view kTextFont = "Fonts/LumivexVN", kDisplayFont = "Fonts/LumivexDisplayVN";
constexpr std::string_view kFallbackFonts[] = {kTextFont, "Fonts/Signs", "Fonts/Emoji"};
/// Titles are rounder and heavier than in their font file.
constexpr float kDisplayWeight = 0.05f;

std::shared_ptr<canvas::FontFile> fontFile(std::string_view path) {
    // Never destroyed, so it remains usable while other statics are being destroyed.
    static auto& known = *new std::unordered_map<std::string, std::shared_ptr<canvas::FontFile>>;
    const auto found = known.find(std::string(path));
    if (found != known.end()) return found->second;
    auto bytes = resources::bytes(path, resources::Kind::Font);
    if (!bytes) return nullptr;
    auto file = canvas::FontFile::open(std::move(*bytes), path == kDisplayFont ? kDisplayWeight : 0);
    // Failures aren't remembered; the next request tries to load the file again.
    if (file) known.emplace(path, file);
    return file;
}

std::shared_ptr<Font::Face> chainFrom(std::string_view first) {
    std::vector<std::shared_ptr<canvas::FontFile>> files;
    if (auto file = fontFile(first)) files.push_back(std::move(file));
    for (const std::string_view path : kFallbackFonts) {
        // Already at the front. Files that don't load are left out, so the chain may be shorter or
        // even empty.
        if (path == first) continue;
        if (auto file = fontFile(path)) files.push_back(std::move(file));
    }
    return std::make_shared<Font::Face>(std::move(files));
}

} // namespace

Ref<Font> resourceFont(std::string_view path) {
    static auto& known = *new std::unordered_map<std::string, Ref<Font>>;
    const auto found = known.find(std::string(path));
    if (found != known.end() && found->second) return found->second;
    // Without this check an unknown path would yield a font made only of fallbacks. The file is
    // cached now, so `chainFrom` doesn't load it again.
    if (!fontFile(path)) return {};
    // "Fonts/Signs" is named "Signs". Without a slash, `npos + 1` wraps to 0 and the whole path is
    // the name.
    return known[std::string(path)] = new Font(path.substr(path.rfind('/') + 1), chainFrom(path));
}

Ref<Font> defaultFont() {
    static auto& font = *new Ref<Font>;
    // Has its own face and glyph cache, but shares the font files with the fonts from
    // `resourceFont`.
    if (!font) font = new Font("LegacyRuntime", chainFrom(kTextFont));
    return font;
}

} // namespace eng
