/*
 * Checks how ParseVfxCache turns the bytes of an effect file into emitters, and how colors and
 * alpha keys become gradients. The sample writer makes a valid file, Read can change some of its
 * bytes before parsing, and the test looks at the emitter that comes out. Byte offsets in the
 * tests therefore depend on the writer's layout: a 12-byte header, the length of the name, the
 * name, then the fields. Limits, damaged files and rules that go by a name or path each have their
 * own tests, and the color functions are called directly.
 */
#include "models/effects/effect_colors.h"
#include "models/effects/effect_file.h"
#include "tools/sample_content/formats/effect_file.h"

#include <gtest/gtest.h>

#include <bit>
#include <cstring>
#include <functional>

namespace {

using lumivex::ParsedPdeVfxEmitter;
using lumivex::ParseVfxCache;

// The path is an input too, since the parser also judges by it: WhatLiesOnTheGround gets another
// result for the same bytes under another path.
constexpr const char* kPath = "vfx/vfx_check.vfx.cache";
/// Where the fields of the only emitter begin, behind a name of one letter.
constexpr std::size_t kFields = 12 + 4 + 1, kTail = kFields + 579;

/// The file as the tool writes it, then one change to its bytes.
ParsedPdeVfxEmitter Read(const sample::Emitter& emitter, const std::function<void(eng::Bytes&)>& change = {},
                         std::string_view path = kPath) {
    // Parses a file with one emitter. A failed parse is reported without ending the test, so the
    // caller then gets a default emitter to go on with.
    eng::Bytes bytes = sample::EffectFile({emitter});
    if (change) change(bytes);
    const auto asset = ParseVfxCache(path, bytes);
    EXPECT_TRUE(asset) << "nothing was read";
    return asset ? asset->Emitters.at(0) : ParsedPdeVfxEmitter();
}
// Makes a change that overwrites bytes at an offset counted from the first field after the name.
// The type of the value sets how many bytes are written, so 0u and 2.0f both replace four. Offsets
// such as 43 are not aligned, hence memcpy, and nothing checks them against the size of the file.
template <class T> std::function<void(eng::Bytes&)> Put(std::size_t offset, T value) {
    return [=](eng::Bytes& bytes) { std::memcpy(bytes.data() + kFields + offset, &value, sizeof(value)); };
}

TEST(EffectFile, EveryFieldIsRead) {
    sample::Emitter from;
    // The second letter takes two bytes in UTF-8, and each byte becomes a question mark of its
    // own.
    from.name = "Vòng";
    // Capitals, backslashes and a leading slash all have to go, and the path gains the vfx folder
    // in front.
    from.texture = "\\Textures\\Glow.DDS";
    from.mesh = "mesh/prop/box.mesh";
    from.kind = sample::Emitter::Kind::Mesh;
    from.stand = sample::Emitter::Stand::Upright;
    from.world = true;
    from.quota = 12;
    from.count = 5;
    from.burst = 3;
    from.pitch = 80;
    from.spread = 40;
    from.duration = 0.4f;
    from.interval = 0.05f;
    from.delay = 0.2f;
    from.offset = {1, 2, 3};
    from.box = {2, 1, 0.5f};
    from.lifetime = 1.5f;
    from.lifetimeVaries = 0.3f;
    from.turn = 90;
    from.turnVaries = 10;
    from.spin = -30;
    from.width = 2;
    from.height = 3;
    from.size = 0.6f;
    from.sizeVaries = 0.2f;
    from.sizeOverLife = {{0, 1, 0, 2}, {0.5f, 2}, {1, 0}};
    from.speed = 4;
    from.speedVaries = 1;
    from.gravity = -9.81f;
    from.drift = {0.5f, 0.25f};
    from.color = {1, 0.5f, 0};
    from.green = {{0, 0}, {1, 1}};
    from.alpha = 0.7f;
    from.alphaOverLife = {{0, 0.2f}, {1, 0.9f}};
    from.covers = true;
    from.columns = 4;
    from.rows = 2;
    from.framesPerSecond = 15;

    const ParsedPdeVfxEmitter e = Read(from);
    EXPECT_EQ(e.Name, "V??ng"); // names are plain letters
    EXPECT_EQ(e.TexturePath, "vfx/textures/glow.dds");
    EXPECT_EQ(e.MeshPath, "mesh/prop/box.mesh");
    EXPECT_EQ(e.RenderType, 2u);
    EXPECT_EQ(e.OrientModeU267, 3u);
    EXPECT_TRUE(e.SimSpaceWorld);
    EXPECT_EQ(e.QuotaU8, 12u);
    EXPECT_EQ(e.EmitCountF27, 5);
    EXPECT_EQ(e.BurstMulU43, 3u);
    EXPECT_EQ(e.ConePitchDeg, 80);
    EXPECT_EQ(e.ConeSpreadDeg, 40);
    EXPECT_TRUE(e.IsOneShotU107);
    EXPECT_EQ(e.Duration, 0.4f);
    EXPECT_EQ(e.EmitIntervalF123, 0.05f);
    EXPECT_EQ(e.StartDelay, 0.2f);
    EXPECT_EQ(e.LocalOffset, glm::vec3(1, 2, 3));
    EXPECT_EQ(e.BoxVolume, glm::vec3(2, 1, 0.5f));
    EXPECT_EQ(e.Lifetime, 1.5f);
    EXPECT_EQ(e.LifetimeVar, 0.3f);
    EXPECT_EQ(e.StartRotDeg, 90);
    EXPECT_EQ(e.StartRotVarDeg, 10);
    EXPECT_EQ(e.RotSpeedDeg, -30);
    EXPECT_EQ(e.AspectWidthF319, 2);
    EXPECT_EQ(e.AspectHeightF323, 3);
    EXPECT_EQ(e.StartSize, 0.6f);
    EXPECT_EQ(e.StartSizeVar, 0.2f);
    ASSERT_TRUE(e.SizeCurve);
    EXPECT_EQ(*e.SizeCurve, eng::Curve({{0, 1, 0, 2}, {0.5f, 2}, {1, 0}}));
    EXPECT_EQ(e.ConeSpeed, 4);
    EXPECT_EQ(e.ConeSpeedVar, 1);
    EXPECT_EQ(e.GravityY, -9.81f);
    // The two drift values are x and z; the vertical part stays 0.
    EXPECT_EQ(e.StartVelocity, glm::vec3(0.5f, 0, 0.25f));
    EXPECT_EQ(e.ColorRgb, eng::Color(1, 0.5f, 0));
    EXPECT_TRUE(e.HasDynamicColorGradient);
    EXPECT_EQ(e.StartAlpha, 0.7f);
    EXPECT_TRUE(e.AlphaBlended);
    EXPECT_EQ(e.UvTilesX, 4);
    EXPECT_EQ(e.UvTilesY, 2);
    EXPECT_EQ(e.AnimFpsU24, 15u);
    // Halfway, green is 0.5 straight from its curve, not multiplied by the color's own 0.5. Alpha
    // runs from 0.2 to 0 and not to the 0.9 of the last key, which gives 0.1; the start alpha of
    // 0.7 is kept apart and has no part in it.
    const eng::Color middle = e.AlphaGradient.at(0.5f);
    EXPECT_EQ(middle.r, 1);
    EXPECT_NEAR(middle.g, 0.5f, 0.01f);
    EXPECT_NEAR(middle.a, 0.1f, 0.01f); // a one-shot fades to zero
}

TEST(EffectFile, SeveralEmittersFollowEachOther) {
    // The mesh path makes the second record longer than the first. The third is found only if the
    // parser knows exactly where the second one ends.
    sample::Emitter first, mesh, last;
    first.name = "a";
    mesh.name = "b";
    mesh.mesh = "mesh/x.mesh.cache";
    last.name = "c";
    last.alphaOverLife = {{0, 1}, {1, 0}};
    const auto asset = ParseVfxCache(kPath, sample::EffectFile({first, mesh, last}));
    ASSERT_TRUE(asset);
    ASSERT_EQ(asset->Emitters.size(), 3u);
    EXPECT_EQ(asset->Emitters[1].MeshPath, "mesh/x.mesh.cache");
    EXPECT_EQ(asset->Emitters[2].Name, "c");
}

// One row of the table: a title, a change to the bytes of a default emitter, and what must hold
// for the emitter read from them.
struct Change {
    const char* name;
    std::function<void(eng::Bytes&)> change;
    std::function<void(const ParsedPdeVfxEmitter&)> check;
};
// GoogleTest finds this by its argument type and prints the title instead of the raw bytes of the
// row.
void PrintTo(const Change& change, std::ostream* out) { *out << change.name; }

class Changed : public testing::TestWithParam<Change> {};
TEST_P(Changed, NumbersAreLimited) { GetParam().check(Read({}, GetParam().change)); }

const auto kNaN = std::numeric_limits<float>::quiet_NaN();
// Out of range values are either drawn to the nearest limit or replaced by a default: a lifetime
// of 1000 becomes 20, but NaN becomes 0.7. A quota with all bits set counts as -1 and gives 1, not
// the upper limit of 160. The float 2.0 read as an integer is 1073741824, so that burst ends at
// its limit of 32.
INSTANTIATE_TEST_SUITE_P(
    EffectFile, Changed,
    testing::Values(
        Change{"no quota", Put(8, 0u), [](const auto& e) { EXPECT_EQ(e.QuotaU8, 1u); }},
        Change{"large quota", Put(8, 500u), [](const auto& e) { EXPECT_EQ(e.QuotaU8, 160u); }},
        Change{"quota with the sign bit", Put(8, 0xffffffffu),
               [](const auto& e) { EXPECT_EQ(e.QuotaU8, 1u); }},
        Change{"a burst that is a float", Put(43, 2.0f),
               [](const auto& e) { EXPECT_EQ(e.BurstMulU43, 32u); }},
        Change{"a lifetime that is no number", Put(271, kNaN),
               [](const auto& e) { EXPECT_EQ(e.Lifetime, 0.7f); }},
        Change{"a lifetime out of range", Put(271, 1e3f), [](const auto& e) { EXPECT_EQ(e.Lifetime, 20); }},
        Change{"a speed beyond reason", Put(383, 2e6f), [](const auto& e) { EXPECT_EQ(e.ConeSpeed, 0); }},
        Change{"no size", Put(351, 0.0f), [](const auto& e) { EXPECT_FLOAT_EQ(e.StartSize, 0.45f); }},
        Change{"bright light", Put(563, 4.0f),
               [](const auto& e) {
                   // The 4 is not passed on as it is: the boost comes out as 2 and the alpha as 1.
                   EXPECT_EQ(e.HdrIntensityBoost, 2);
                   EXPECT_EQ(e.StartAlpha, 1);
               }},
        Change{"light without alpha", Put(563, 0.01f), [](const auto& e) { EXPECT_EQ(e.StartAlpha, 0.85f); }},
        Change{"another kind that covers", Put(579, 16u), [](const auto& e) { EXPECT_TRUE(e.AlphaBlended); }},
        // A curve that claims more keys than fit is skipped, and the rest is still read.
        Change{"a curve of 65 keys", Put(35, 65u),
               [](const auto& e) {
                   EXPECT_FALSE(e.EmitRateCurve);
                   EXPECT_EQ(e.ConeSpreadDeg, 60);
               }}),
    [](const auto& change) {
        // GoogleTest takes only letters, digits and underscores in these names and needs each to
        // be unique, so the titles in the table must differ and hold nothing else but spaces.
        std::string name = change.param.name;
        for (char& c : name) c = c == ' ' ? '_' : c;
        return name;
    });

TEST(EffectFile, DamagedFilesGiveNothing) {
    const eng::Bytes good = sample::EffectFile({sample::Emitter()});
    // Overwrites one 32-bit word of an intact file. The word at 8 counts the emitters, where 0 and
    // 65 are refused, and the one at 12 is the length of the first name.
    const auto with = [&](std::size_t offset, std::uint32_t value) {
        eng::Bytes bytes = good;
        std::memcpy(bytes.data() + offset, &value, 4);
        return ParseVfxCache(kPath, bytes);
    };
    EXPECT_TRUE(ParseVfxCache(kPath, good));
    // 15 bytes end inside the length of the name, which fills bytes 12 to 15.
    EXPECT_FALSE(ParseVfxCache(kPath, eng::ByteView(good).first(15)));
    EXPECT_FALSE(with(0, 0x00010000));
    EXPECT_FALSE(with(8, 0));
    EXPECT_FALSE(with(8, 65));
    EXPECT_FALSE(with(12, 129)) << "a name that long";
    EXPECT_FALSE(with(12, 0xffffffff));
    // Truncated anywhere, it neither fails nor reads beyond the end.
    for (std::size_t length = 0; length < good.size(); ++length) {
        // The copy is exactly as long as the part, so a read beyond it leaves the allocation,
        // where a memory checker can see it.
        const std::vector<std::uint8_t> part(good.begin(),
                                             good.begin() + static_cast<std::ptrdiff_t>(length));
        // Up to kTail, 17 + 579 = 596 bytes, nothing may come out. Beyond that both results are
        // allowed.
        EXPECT_TRUE(!ParseVfxCache(kPath, part) || length > kTail) << length;
    }
}

TEST(EffectFile, AShortRecordIsSkippedAndTheNextOneRead) {
    eng::ByteWriter out;
    // The header promises two emitters. The first has 450 + 4 + 9 + 8 = 471 bytes after its name,
    // fewer than the 579 that lie before kTail.
    out.add(1u).add(0u).add(2u).add(1u).add(std::string_view("x")).zeros(450);
    out.add(9u).add(std::string_view("vfx/a.dds")).zeros(8);
    const eng::Bytes second = sample::EffectFile({sample::Emitter()});
    // The second record comes from a file of its own, whose 12-byte header must not be repeated in
    // the middle.
    out.add(eng::ByteView(second).subspan(12));
    const auto asset = ParseVfxCache(kPath, out.bytes());
    ASSERT_TRUE(asset);
    ASSERT_EQ(asset->Emitters.size(), 1u);
    EXPECT_EQ(asset->Emitters[0].TexturePath, "vfx/textures/vfx_glow.dds");
}

TEST(EffectFile, WhatLiesOnTheGround) {
    sample::Emitter named;
    named.name = "AUREOLE_1";
    // The name marks the emitter as lying on the ground, but only while it is slow: 1 passes and 2
    // does not. The path can also overrule the name.
    named.speed = 1;
    EXPECT_TRUE(Read(named).IsGroundHorizontal);
    EXPECT_FALSE(Read(named, {}, "vfx/vfx_SHIELD.vfx.cache").IsGroundHorizontal);
    named.speed = 2;
    EXPECT_FALSE(Read(named).IsGroundHorizontal);
    sample::Emitter flat;
    flat.stand = sample::Emitter::Stand::Flat;
    EXPECT_TRUE(Read(flat).IsGroundHorizontal);
    // A trail does not count as lying on the ground, even with the flat stand that was enough
    // before.
    flat.kind = sample::Emitter::Kind::Trail;
    EXPECT_FALSE(Read(flat).IsGroundHorizontal);
    sample::Emitter upright;
    upright.stand = sample::Emitter::Stand::Upright;
    EXPECT_TRUE(Read(upright).IsVerticalBillboard);
}

TEST(EffectFile, SomeTexturesAreAlwaysFlipbooks) {
    sample::Emitter e;
    // The emitter sets no columns, rows or frame rate here, so these values follow from the name
    // of the texture.
    e.texture = "vfx/textures/vfx_smoke12.dds";
    EXPECT_EQ(Read(e).UvTilesX, 2);
    e.texture = "vfx/textures/vfx_anim_ripples_2.tga";
    EXPECT_EQ(Read(e).UvTilesY, 4);
    EXPECT_EQ(Read(e).AnimFpsU24, 1u);
    e.texture = "ui/x.dds";
    EXPECT_EQ(Read(e).TexturePath, "ui/x.dds");
}

TEST(EffectColors, Normalized) {
    struct Case {
        glm::vec3 from;
        bool covers;
        eng::Color to;
        float boost;
    };
    // 128 becomes 128 / 255 in the byte range. A color with a peak of 2 is divided by it, and the
    // 2 is kept as boost unless the emitter covers. Nearly black light turns white, while a
    // covering color stays dark.
    for (const Case& c :
         {Case{{255, 128, 0}, false, {1, 128 / 255.0f, 0}, 1}, Case{{2, 1, 0.5f}, false, {1, 0.5f, 0.25f}, 2},
          Case{{2, 1, 0.5f}, true, {1, 0.5f, 0.25f}, 1}, Case{{0.01f, 0.01f, 0}, false, {1, 1, 1}, 1},
          Case{{0.01f, 0.01f, 0}, true, {0.01f, 0.01f, 0}, 1}}) {
        // Starts at 0, which no row expects, so a function that left the boost unset would fail.
        float boost = 0;
        EXPECT_EQ(lumivex::NormalizeVfxColor(c.from.r, c.from.g, c.from.b, c.covers, boost), c.to);
        EXPECT_EQ(boost, c.boost);
    }
}

TEST(EffectColors, LongAlphaListsAreResampled) {
    std::vector<lumivex::ParsedPdeVfxKey> keys;
    for (int i = 0; i < 10; ++i) keys.emplace_back(static_cast<float>(i) / 10, static_cast<float>(i) / 10);
    const auto gradient = [&](bool once) {
        return lumivex::BuildColorAlphaGradient(keys, nullptr, nullptr, nullptr, {}, once);
    };
    const auto looping = gradient(false);
    std::vector<int> taken;
    for (const auto& key : looping.alphas()) taken.push_back(eng::roundEven(key.alpha * 10));
    // Ten keys are reduced to eight by rounding i * 9 / 7: 1.29 gives 1, 2.57 gives 3, and 7.71
    // gives 8. First and last are kept, and keys 2 and 7 drop out.
    EXPECT_EQ(taken, (std::vector<int>{0, 1, 3, 4, 5, 6, 8, 9}));
    // The last key came in at 0.9 and is moved to the end of the gradient.
    EXPECT_EQ(looping.alphas().back().time, 1);
    EXPECT_EQ(gradient(true).alphas().back().alpha, 0);
    keys.clear();
    // Without alpha keys, a one-shot still gets a fade of four keys.
    EXPECT_EQ(gradient(true).alphas().size(), 4u);
}

} // namespace
