/*
 * Parses an effect file into emitters by walking its records one after another. Each record is
 * first located by its strings: a name at the start, then a texture path found by scanning, from
 * which the tail and an optional mesh path are worked out. A FieldReader then moves through the
 * variable-length fields up to the tail, so the reads must keep the order of the file. Colour,
 * opacity and orientation are settled afterwards, once the tail has supplied blending and sheet
 * settings. Numbers that can't be used are replaced or clamped, and unusable records are left out.
 */
#include "models/effects/effect_file.h"

#include "content/formats/ascii_name.h"
#include "engine/text.h"
#include "models/effects/effect_colors.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace lumivex {

namespace {

using eng::clampLow;
using eng::Curve;
using Offset = std::int64_t;

std::uint32_t WordAt(eng::ByteView bytes, Offset offset) {
    return offset < 0 ? 0 : eng::ByteReader(bytes).at<std::uint32_t>(static_cast<std::uint64_t>(offset));
}
// The word is taken as signed before clamping: with a range of 1 to 16, 0xffffffff counts as -1
// and gives 1, not 16.
int SignedAt(eng::ByteView bytes, Offset offset, int low, int high) {
    return clampLow(static_cast<std::int32_t>(WordAt(bytes, offset)), low, high);
}

/// The string, if it is within the file and every byte is printable.
std::optional<std::string_view> Printable(eng::ByteView bytes, Offset offset, Offset length) {
    if (offset < 0 || length < 0 || offset + length > static_cast<Offset>(bytes.size())) return {};
    const std::string_view text{reinterpret_cast<const char*>(bytes.data()) + offset,
                                static_cast<std::size_t>(length)};
    // True for an empty string too, so a length of 0 gives an empty text and not nothing; FindTail
    // needs that for emitters without a shader.
    const bool printable = std::all_of(text.begin(), text.end(), [](char c) { return c >= 32 && c <= 126; });
    return printable ? std::optional(text) : std::nullopt;
}

bool ContainsAny(std::string_view text, std::span<const std::string_view> parts) {
    return std::any_of(parts.begin(), parts.end(),
                       [&](std::string_view part) { return text.find(part) != std::string_view::npos; });
}

/// The offsets of one emitter's sections. The layout is not fully known, so the texture path and tail are
/// found heuristically.
struct Record {
    std::string_view name, shader, texture, mesh;
    Offset fields = 0; ///< after the name
    Offset tail = 0;
    Offset textureAt = 0;
    Offset next = 0; ///< the record after this one
};

std::optional<std::string_view> TextureAt(eng::ByteView bytes, Offset x) {
    const Offset length = WordAt(bytes, x);
    // Five characters are the shortest name with an extension. The 12 covers the length word
    // before the text and the two words after it, the second of which FindRecord reads as the mesh
    // length.
    if (length < 5 || length > 128 || x + length + 12 > static_cast<Offset>(bytes.size())) return {};
    const auto text = Printable(bytes, x + 4, length);
    const bool image = text && (eng::endsWithCaseless(*text, ".dds") || eng::endsWithCaseless(*text, ".tga"));
    return image ? text : std::nullopt;
}

// Tries each possible shader length, since the shader's name ends where the texture's length word
// begins. For a length of 12 the shader's own length word is at texture - 16 and the tail 37 bytes
// before that, at texture - 53. A candidate is taken if that word holds the same length and the
// tail starts with plausible values.
void FindTail(eng::ByteView bytes, Record& record) {
    const Offset texture = record.textureAt;
    for (Offset s = 0; s <= 48; ++s) {
        const Offset length = texture - 4 - s, tail = length - 37;
        // The tail moves back as `s` grows, so no later candidate can fit either.
        if (tail < record.fields + 400) break;
        if (WordAt(bytes, length) != static_cast<std::uint32_t>(s) || WordAt(bytes, tail) > 128) continue;
        // The subtraction is unsigned: 0 wraps to a huge number and fails, so 1 to 32 pass.
        const auto tiles = [&](Offset at) { return WordAt(bytes, at) - 1 < 32; };
        const auto shader = Printable(bytes, length + 4, s);
        if (!shader || !tiles(tail + 4) || !tiles(tail + 8)) continue;
        record.tail = tail;
        record.shader = *shader;
        return;
    }
    // The same position as for an empty shader name.
    record.tail = texture - 41;
}

/// Empty if the file has no further record.
std::optional<Record> FindRecord(eng::ByteView bytes, Offset start) {
    const auto size = static_cast<Offset>(bytes.size());
    if (start + 4 >= size) return {};
    const Offset nameLength = WordAt(bytes, start);
    if (nameLength > 128 || start + 4 + nameLength > size) return {};
    Record record;
    record.fields = start + 4 + nameLength;
    record.name = {reinterpret_cast<const char*>(bytes.data()) + start + 4,
                   static_cast<std::size_t>(nameLength)};

    // The search skips the first 440 bytes of fields, then goes byte by byte, since the path may
    // start at any offset.
    Offset x = record.fields + 440;
    std::optional<std::string_view> texture;
    for (; !texture; ++x) {
        if (x > size - 12) return {};
        texture = TextureAt(bytes, x);
    }
    // The loop steps once more after the hit, so the length word is at x - 1.
    record.textureAt = x - 1;
    record.texture = *texture;
    FindTail(bytes, record);

    // With a 20-character texture whose length word is at 1000, the text ends at 1024, the mesh
    // length is at 1028 and the next record starts at 1032. Only a printable path with a mesh
    // extension moves that start further.
    record.next = record.textureAt + static_cast<Offset>(record.texture.size()) + 12;
    const Offset meshLength = WordAt(bytes, record.next - 4);
    if (meshLength >= 1 && meshLength <= 96) {
        const auto mesh = Printable(bytes, record.next, meshLength);
        if (mesh && (eng::endsWithCaseless(*mesh, ".mesh") || eng::endsWithCaseless(*mesh, ".mesh.cache"))) {
            record.mesh = *mesh;
            record.next += meshLength;
        }
    }
    return record;
}

using OptionalCurve = std::optional<Curve>;
OptionalCurve FirstOf(const OptionalCurve& a, const OptionalCurve& b) { return a ? a : b; }

/// Reads fields one after another up to the tail. One that doesn't fit is skipped and yields its defaults.
class FieldReader {
public:
    FieldReader(eng::ByteView bytes, Offset from, Offset limit) : _bytes(bytes), _at(from), _limit(limit) {}

    struct Number {
        // The value's bits as stored, for fields that hold an integer or a flag; 0 if the field
        // didn't fit.
        std::uint32_t raw = 0;
        float value = 0, variation = 0;
        OptionalCurve first, second;

        int rawLimited(int low, int high) const {
            return clampLow(static_cast<std::int32_t>(raw), low, high);
        }
    };
    struct Vector {
        glm::vec3 value{0};
        OptionalCurve first;
    };

    // A count, then 20 bytes for each key: time, a word that isn't read, value, outgoing and
    // incoming tangent. The cursor moves past the count even when there is no curve, so an absent
    // curve takes 4 bytes.
    OptionalCurve ReadSplineKeys(float minVal, float maxVal) {
        if (!Fits(4)) return {};
        const std::uint32_t count = WordAt(_bytes, _at);
        _at += 4;
        if (count < 1 || count > 64 || !Fits(Offset{count} * 20)) return {};
        std::vector<eng::CurveKey> keys;
        keys.reserve(std::max(count, 2u));
        for (std::uint32_t i = 0; i < count; ++i, _at += 20) {
            // Stands in for an unusable time: keys are spread evenly, so the second of five gets
            // 0.25.
            const float position = static_cast<float>(i) / static_cast<float>(std::max(count - 1, 1u));
            eng::CurveKey key;
            key.time = eng::clamp01(SafeFloat(_bytes, _at, position, 0, 1.2f));
            key.value = SafeFloat(_bytes, _at + 8, 1, minVal, maxVal);
            key.outTangent = SafeFloat(_bytes, _at + 12, 0, -16, 16);
            key.inTangent = SafeFloat(_bytes, _at + 16, 0, -16, 16);
            if (std::abs(key.outTangent) <= 0.001f && std::abs(key.inTangent) <= 0.001f)
                key.outTangent = key.inTangent = 0;
            keys.push_back(key);
        }
        // A single key gets a partner at time 1 with the same value; the reserve above already has
        // room for it.
        if (count == 1) keys.emplace_back(1.0f, keys.front().value);
        return Curve(std::move(keys));
    }

    // Two floats and two curves, at least 16 bytes in the file. If the floats don't fit, the
    // cursor stays put and the default is returned without variation or curves.
    Number ReadAnimFloat(float defVal, float minVal, float maxVal) {
        Number number;
        number.value = defVal;
        if (!Fits(8)) return number;
        number.raw = WordAt(_bytes, _at);
        number.value = SafeFloat(_bytes, _at, defVal, minVal, maxVal);
        number.variation = SafeFloat(_bytes, _at + 4, 0, 0, std::max(maxVal, 1.0f));
        _at += 8;
        number.first = ReadSplineKeys(0, 5.5f);
        number.second = ReadSplineKeys(0, 5.5f);
        return number;
    }

    Vector ReadAnimVec3(float defVal, float minVal, float maxVal) {
        Vector vector;
        vector.value = glm::vec3(defVal);
        if (!Fits(24)) return vector;
        for (int i = 0; i < 3; ++i)
            vector.value[i] = SafeFloat(_bytes, _at + Offset{i} * 4, defVal, minVal, maxVal);
        _at += 24;
        // All six are read even after one is found, because each read moves the cursor to the
        // next.
        for (int i = 0; i < 6; ++i) {
            OptionalCurve curve = ReadSplineKeys(-30, 30);
            if (!vector.first) vector.first = std::move(curve);
        }
        return vector;
    }

    /// A block without curves; returns its start, or nothing if it doesn't fit.
    std::optional<Offset> Skip(Offset size) {
        if (!Fits(size)) return {};
        _at += size;
        return _at - size;
    }
    bool Fits(Offset size) const { return _at + size <= _limit; }
    Offset Position() const { return _at; }

private:
    eng::ByteView _bytes;
    Offset _at, _limit;
};

/// Values that several fields are derived from.
struct Extras {
    glm::vec3 rgb{1};
    bool hasColor = false;
    OptionalCurve red, green, blue, alpha;
    float alphaValue = 1;
};

// Without room for the block, the aspect stays 1 to 1 and `sizeVariation` keeps the caller's
// value. The two stored variations are averaged, so 0.2 and 0.4 give 0.3.
void ReadAspect(eng::ByteView bytes, FieldReader& in, ParsedPdeVfxEmitter& e, float& sizeVariation) {
    const auto at = in.Skip(16);
    if (!at) return;
    e.AspectWidthF319 = SafeFloat(bytes, *at, 1, 0.02f, 50);
    e.AspectHeightF323 = SafeFloat(bytes, *at + 4, 1, 0.02f, 50);
    sizeVariation = (SafeFloat(bytes, *at + 8, 0, 0, 1) + SafeFloat(bytes, *at + 12, 0, 0, 1)) / 2;
    std::array<OptionalCurve, 4> curves;
    for (OptionalCurve& curve : curves) curve = in.ReadSplineKeys(0.01f, 5.5f);
    e.SizeCurveX = FirstOf(curves[0], curves[1]);
    e.SizeCurveY = FirstOf(curves[2], curves[3]);
}

// Reads eight numbers though only five are used, as the colour block begins after the last. The x
// velocity is negated to mirror it, as ReadFields does with the offset.
void ReadMotion(FieldReader& in, ParsedPdeVfxEmitter& e) {
    std::array<FieldReader::Number, 8> speeds;
    for (auto& speed : speeds) {
        speed = in.ReadAnimFloat(0, -60, 60);
        speed.variation = clampLow(speed.variation, 0.0f, 40.0f);
    }
    e.StartVelocity = {-speeds[0].value, 0, speeds[2].value};
    e.ConeSpeed = speeds[1].value;
    e.ConeSpeedVar = speeds[1].variation;
    e.RadialSpeed = speeds[3].value;
    e.GravityY = speeds[4].value;
}

// The colour is at bytes 20 to 31 of the block. Components may go up to 255 here; ApplyColor
// brings them into range through NormalizeVfxColor.
void ReadColor(eng::ByteView bytes, FieldReader& in, Extras& extras) {
    const auto at = in.Skip(44);
    if (!at) return;
    extras.hasColor = true;
    for (int i = 0; i < 3; ++i) extras.rgb[i] = SafeFloat(bytes, *at + 20 + Offset{i} * 4, 1, 0, 255);
    std::array<OptionalCurve, 6> curves;
    for (OptionalCurve& curve : curves) curve = in.ReadSplineKeys(0, 2);
    extras.red = FirstOf(curves[0], curves[1]);
    extras.green = FirstOf(curves[2], curves[3]);
    extras.blue = FirstOf(curves[4], curves[5]);
}

/// An alpha block that ends exactly at the tail, for files whose fields before it have another length.
void FindAlpha(eng::ByteView bytes, Offset from, Offset tail, ParsedPdeVfxEmitter& e, Extras& extras) {
    // For 3 keys the block starts at tail - 76 and its key count is at tail - 64. Larger counts
    // are tried first because a count of 0 is the weakest match: the last tangent of a real curve
    // is also a zero word when it is flat.
    for (int keys = 16; keys >= 0; --keys) {
        const Offset at = tail - 16 - 20 * Offset{keys};
        if (at < from || WordAt(bytes, at + 12) != static_cast<std::uint32_t>(keys)) continue;
        // SafeFloat raises negative numbers to 0 but returns the fallback as it is, so -1 can only
        // mean an unusable number and the search goes on.
        const float alpha = SafeFloat(bytes, at, -1, 0, 15);
        if (alpha < 0) continue;
        extras.alphaValue = alpha;
        e.StartAlphaVar = SafeFloat(bytes, at + 4, 0, 0, 1);
        extras.alpha = FieldReader(bytes, at + 12, tail).ReadSplineKeys(0, 1.5f);
        return;
    }
}

// The first 27 bytes have fixed positions; from there each read starts where the last one ended.
// Removing or reordering a read, even one whose result seems unneeded, shifts the later ones.
Extras ReadFields(eng::ByteView bytes, const Record& record, ParsedPdeVfxEmitter& e) {
    const Offset m = record.fields;
    Extras extras;
    e.SimSpaceWorld = WordAt(bytes, m) != 0;
    e.RenderType = WordAt(bytes, m + 4);
    e.QuotaU8 = static_cast<std::uint32_t>(SignedAt(bytes, m + 8, 1, 160));
    glm::vec3 offset;
    for (int i = 0; i < 3; ++i) offset[i] = SafeFloat(bytes, m + 15 + Offset{i} * 4, 0, -25, 25);

    FieldReader in(bytes, m + 27, record.tail);
    const auto count = in.ReadAnimFloat(1, 0, 300);
    e.EmitCountF27 = count.value;
    e.EmitRateCurve = FirstOf(count.first, count.second);
    // An integer in the place of the float, so its bits are used: read as a float, a stored 3
    // would be almost 0. A missing or zero count becomes 1.
    e.BurstMulU43 = static_cast<std::uint32_t>(in.ReadAnimFloat(1, 0, 64).rawLimited(1, 32));
    e.ConePitchDeg = in.ReadAnimFloat(0, -180, 180).value;
    e.ConeYawDeg = in.ReadAnimFloat(0, -180, 180).value;
    e.ConeSpreadDeg = in.ReadAnimFloat(180, 0, 360).value;
    e.IsOneShotU107 = in.ReadAnimFloat(0, 0, 16).raw != 0;
    e.Duration = in.ReadAnimFloat(0, 0, 30).value;
    e.EmitIntervalF123 = in.ReadAnimFloat(0, 0, 15).value;
    e.StartDelay = in.ReadAnimFloat(0, 0, 1.5f).value;
    const glm::vec3 animated = in.ReadAnimVec3(0, -25, 25).value;
    // The animated offset replaces the fixed one from byte 15 unless it is practically zero.
    if (glm::any(glm::greaterThan(glm::abs(animated), glm::vec3(0.001f)))) offset = animated;
    e.LocalOffset = {-offset.x, offset.y, offset.z};
    e.BoxVolume = glm::abs(in.ReadAnimVec3(1, -30, 30).value);
    if (const auto at = in.Skip(4)) e.OrientModeU267 = WordAt(bytes, *at);
    const auto lifetime = in.ReadAnimFloat(0.7f, 0.035f, 20);
    e.Lifetime = lifetime.value;
    e.LifetimeVar = clampLow(lifetime.variation, 0.0f, 0.8f);
    const auto rotation = in.ReadAnimFloat(0, -720, 720);
    e.StartRotDeg = rotation.value;
    e.StartRotVarDeg = clampLow(rotation.variation, 0.0f, 720.0f);
    e.RotSpeedDeg = in.ReadAnimFloat(0, -1080, 1080).value;

    float sizeVariation = 0;
    ReadAspect(bytes, in, e, sizeVariation);
    const auto size = in.ReadAnimFloat(1, -120, 120);
    // The sign is dropped after clamping, so -2 gives a size of 2 and not 0.
    e.StartSize = std::abs(size.value);
    e.StartSizeVar = clampLow(std::max(size.variation, sizeVariation), 0.0f, 0.75f);
    // An emitter with only per-axis curves gets one of them as its overall curve, y before x;
    // ReadAspect must have run for this.
    e.SizeCurve = FirstOf(FirstOf(size.first, size.second), FirstOf(e.SizeCurveY, e.SizeCurveX));

    ReadMotion(in, e);
    const Offset colorBlock = in.Position();
    ReadColor(bytes, in, extras);
    bool alphaEndsAtTail = false;
    // Without this check a cursor already at the tail would pass for an alpha that ends there.
    if (in.Fits(8)) {
        const auto alpha = in.ReadAnimFloat(1, 0, 15);
        extras.alphaValue = alpha.value;
        e.StartAlphaVar = alpha.variation;
        extras.alpha = FirstOf(alpha.first, alpha.second);
        // Ending exactly at the tail is the sign that the fields before had the expected lengths.
        // Otherwise FindAlpha searches before the tail, but not inside the colour, whose last
        // component ends at byte 32 of its block.
        alphaEndsAtTail = in.Position() == record.tail;
    }
    if (!alphaEndsAtTail) FindAlpha(bytes, colorBlock + 32, record.tail, e, extras);
    return extras;
}

// A stored "\Fire\A.DDS" becomes "vfx/fire/a.dds", while a path that already starts with one of
// the roots keeps it. ApplySheetRules relies on the lower case.
std::string NormalTexturePath(std::string_view stored) {
    std::string path = eng::lower(eng::replaceAll(eng::trim(stored), "\\", "/"));
    path.erase(0, path.find_first_not_of('/'));
    for (const std::string_view root : {"vfx/", "decal/", "mesh/", "ui/"}) {
        if (path.starts_with(root)) return path;
    }
    return "vfx/" + path;
}

/// Textures that are always frame sheets, regardless of their emitters' settings.
void ApplySheetRules(ParsedPdeVfxEmitter& e) {
    static constexpr std::string_view kTwoByTwo[] = {"vfx_bullet_smg",
                                                     "vfx_bullet_machinegun",
                                                     "vfx_bullet_sniperrifle",
                                                     "vfx_bullet_pistol",
                                                     "vfx_bullet_tile",
                                                     "vfx_muzzle_tile_",
                                                     "vfx_muzzle_flash_shotgun_side_",
                                                     "vfx_spark_center",
                                                     "vfx_sparks.dds",
                                                     "vfx_wood_tile",
                                                     "vfx_glass_tiled",
                                                     "vfx_fallout_tile",
                                                     "vfx_cloud_tile",
                                                     "vfx_anim_smoke_02",
                                                     "vfx_anim_fire",
                                                     "vfx_smoke3.dds",
                                                     "vfx_smoke12.dds",
                                                     "vfx_bom3.dds",
                                                     "fx_lavarandom"};
    static constexpr std::string_view kFourByFour[] = {"vfx_anim_ripples", "vfx_lightning_030",
                                                       "vfx_spark_tile"};
    int columns = 1, rows = 1;
    if (ContainsAny(e.TexturePath, kTwoByTwo)) {
        columns = rows = 2;
    } else if (ContainsAny(e.TexturePath, kFourByFour)) {
        columns = rows = 4;
        // With 0 and no animation speed, SetSheet would give each particle one fixed frame instead
        // of playing the sheet.
        if (e.AnimFpsU24 == 0) e.AnimFpsU24 = 1;
    } else if (e.TexturePath.find("vfx_cloud.dds") != std::string::npos) {
        columns = 2;
    }
    // The file's tile counts are only raised, never lowered.
    e.UvTilesX = std::max(e.UvTilesX, columns);
    e.UvTilesY = std::max(e.UvTilesY, rows);
}

void ApplyColor(ParsedPdeVfxEmitter& e, Extras& extras, std::string_view effectPath) {
    if (extras.hasColor) {
        glm::vec3 rgb = extras.rgb;
        // Swaps red and blue and limits the result: {0.2, 0.5, 1} becomes {1, 0.26, 0.12}.
        if (effectPath.find("vfx_s_huoli_red") != std::string_view::npos)
            rgb = {std::max(rgb.b, 0.88f), std::min(rgb.g, 0.26f), std::min(rgb.r, 0.12f)};
        e.ColorRgb = NormalizeVfxColor(rgb.r, rgb.g, rgb.b, e.AlphaBlended, e.HdrIntensityBoost);
    }
    const float alpha = extras.alphaValue;
    // Opacity ends at 1, so additive emitters turn the excess into brightness: an alpha of 4 with
    // a boost of 1 gives 2, and the result stops at 2.35.
    if (!e.AlphaBlended && alpha > 1.05f)
        e.HdrIntensityBoost = clampLow(std::sqrt(alpha) * e.HdrIntensityBoost, 1.0f, 2.35f);
    // Nearly transparent emitters stay so when blended, but additive ones get 0.85: a stored 0.03
    // gives 0.03 or 0.85, and 0.07 gives 0.08 or 0.25.
    if (e.AlphaBlended)
        e.StartAlpha = alpha < 0.06f ? std::max(alpha, 0.02f) : clampLow(alpha, 0.08f, 1.0f);
    else
        e.StartAlpha = alpha < 0.06f ? 0.85f : clampLow(alpha, 0.25f, 1.0f);

    std::vector<ParsedPdeVfxKey> keys;
    if (extras.alpha) {
        for (const eng::CurveKey& key : extras.alpha->keys())
            keys.emplace_back(eng::clamp01(key.time), eng::clamp01(key.value));
    }
    const auto pointer = [](const OptionalCurve& curve) { return curve ? &*curve : nullptr; };
    // TintOf leaves out the base colour when this is set, since the gradient then carries it.
    e.HasDynamicColorGradient = extras.red || extras.green || extras.blue;
    e.AlphaGradient = BuildColorAlphaGradient(keys, pointer(extras.red), pointer(extras.green),
                                              pointer(extras.blue), e.ColorRgb, e.IsOneShotU107);
}

// The order of the tests matters: meshes and trails never lie flat, a horizontal orientation beats
// everything after it, and only slow emitters are judged by name. The exclusions look at the
// effect's path, the matches at the emitter's own name.
bool LiesOnGround(const ParsedPdeVfxEmitter& e, std::string_view effectPath) {
    if (e.RenderType >= 2) return false;
    if (e.OrientModeU267 == 1 || e.OrientModeU267 == 2) return true;
    if (e.RenderType == 1 || std::abs(e.ConeSpeed) >= 1.8f) return false;
    static constexpr std::string_view kNever[] = {"bomself",     "shield",    "crack_energy", "p_transfer",
                                                  "p_tenacity",  "trail",     "mzflash",      "backfire",
                                                  "bullets_out", "atomizing", "bullet_"};
    static constexpr std::string_view kNames[] = {"auteole", "aureole", "dimian", "mianpian"};
    return !ContainsAny(effectPath, kNever) && ContainsAny(eng::lower(e.Name), kNames);
}

ParsedPdeVfxEmitter ReadEmitter(eng::ByteView bytes, const Record& record, std::string_view effectPath) {
    ParsedPdeVfxEmitter e;
    e.Name = AsciiName(std::string(record.name));
    e.ShaderName = record.shader;
    e.MeshPath = record.mesh;
    Extras extras = ReadFields(bytes, record, e);

    const Offset tail = record.tail;
    const std::uint32_t blend = WordAt(bytes, tail);
    e.AlphaBlended = blend == 4 || blend == 16;
    e.UvTilesX = SignedAt(bytes, tail + 4, 1, 16);
    e.UvTilesY = SignedAt(bytes, tail + 8, 1, 16);
    e.AnimSpeedF20 = SafeFloat(bytes, tail + 20, 0, 0, 60);
    e.AnimFpsU24 = WordAt(bytes, tail + 24);
    e.TexturePath = NormalTexturePath(record.texture);
    // Needs the normalized path and the frame rate from the tail; ApplyColor below needs
    // `AlphaBlended`.
    ApplySheetRules(e);
    ApplyColor(e, extras, effectPath);

    // A size of practically 0 without a curve would be invisible, so one is derived from the
    // width: 1 gives 0.45, 2 gives the limit of 0.65.
    if (e.StartSize <= 0.004f && !e.SizeCurve)
        e.StartSize = e.AspectWidthF319 > 0.05f ? clampLow(0.45f * e.AspectWidthF319, 0.18f, 0.65f) : 0.35f;
    // Decided first, as an emitter on the ground isn't upright even with orientation 3.
    e.IsGroundHorizontal = LiesOnGround(e, effectPath);
    e.IsVerticalBillboard = e.RenderType == 0 && !e.IsGroundHorizontal && e.OrientModeU267 == 3;
    return e;
}

} // namespace

// The limits don't apply to the fallback. With a range of 0 to 300, 500 gives 300 but 2,000,000
// gives the fallback.
float SafeFloat(eng::ByteView bytes, std::int64_t offset, float fallback, float minVal, float maxVal) {
    if (offset < 0 || offset + 4 > static_cast<Offset>(bytes.size())) return fallback;
    const auto value = eng::ByteReader(bytes).at<float>(static_cast<std::uint64_t>(offset));
    if (!std::isfinite(value) || std::abs(value) > 1'000'000) return fallback;
    return clampLow(value, minVal, maxVal);
}

std::shared_ptr<const ParsedPdeVfxAsset> ParseVfxCache(std::string_view vfxVirtualPath, eng::ByteView bytes) {
    if (bytes.size() < 16) return nullptr;
    const std::uint32_t count = WordAt(bytes, 8);
    if ((WordAt(bytes, 0) & 0xffffu) == 0 || count < 1 || count > 64) return nullptr;
    auto asset = std::make_shared<ParsedPdeVfxAsset>();
    asset->VirtualPath = vfxVirtualPath;
    const std::string path = eng::lower(vfxVirtualPath);
    Offset at = 12;
    for (std::uint32_t i = 0; i < count; ++i) {
        const auto record = FindRecord(bytes, at);
        // The emitters read so far are kept.
        if (!record) break;
        // Advanced before the checks below, so a damaged record is skipped without ending the
        // walk.
        at = record->next;
        // Shorter ones are damaged.
        if (record->textureAt - record->fields < 500 || record->tail < record->fields + 400) continue;
        asset->Emitters.push_back(ReadEmitter(bytes, *record, path));
    }
    if (asset->Emitters.empty()) return nullptr;
    return asset;
}

} // namespace lumivex
