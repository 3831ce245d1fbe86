/*
 * Times how archives are opened, searched and unpacked, and how the content manager starts on the
 * sample package. The inputs are synthetic: an archive file written to the temporary folder,
 * virtual bundles in memory, and a fixed mix of mesh, image and text bytes. Both unpacking
 * benchmarks go through one routine that checks the round trip before timing, so their speeds
 * compare the same data. The content start is the one benchmark here that reads the package
 * folder.
 */
#include "benchmarks/target.h"

#include "content/archive_store.h"
#include "content/data_manager.h"
#include "engine/texture.h"
#include "tools/sample_content/formats/archive_writer.h"
#include "tools/sample_content/formats/cache_file.h"
#include "tools/sample_content/formats/mesh_file.h"

#include <fmt/format.h>

#include <cmath>
#include <filesystem>
#include <random>

using namespace lumivex;

namespace {

// The string is the name that the benchmark library gives the run, made of the function, the
// ArgName and the Arg, so a changed argument must be changed here too.
const Target open{"ArchiveOpen/entries:20000", 500};
const Target start{"ContentStart", 3500};

void ArchiveOpen(benchmark::State& state) {
    sample::ArchiveWriter writer;
    for (int i = 0; i < state.range(0); ++i) {
        writer.Add(
            fmt::format("mesh/character/thirdperson/avatar/group{}/mesh_part{}_lod0.mesh.cache", i / 200, i),
            eng::Bytes(200));
    }
    // Building and writing happen once, outside the timed loop; each iteration opens and reads the
    // finished file anew.
    const std::string file = std::filesystem::temp_directory_path() / "lumivex-benchmark.pde";
    eng::files::write(file, writer.Build());
    for (auto _ : state) {
        const PdeArchiveReader reader(file);
        if (reader.Entries().size() != static_cast<std::size_t>(state.range(0)))
            state.SkipWithError("entries are missing");
    }
    std::filesystem::remove(file);
}
BENCHMARK(ArchiveOpen)->ArgName("entries")->Arg(20'000)->Unit(benchmark::kMillisecond);

/// An image that none of sixteen archives has: screens look for icons under a dozen names each.
void EntryMissed(benchmark::State& state) {
    ArchiveStore archives;
    for (int i = 0; i < 16; ++i) {
        eng::ByteWriter bundle;
        bundle.add(std::uint32_t{1'000});
        for (int entry = 0; entry < 1'000; ++entry) {
            const std::string name = fmt::format("ui/skinf/lobby/item{}_{}.tga", i, entry);
            // An entry is its name's length in 16 bits, the name, a 32-bit size of 1 and that
            // single zero byte. The count written first must equal the number of entries that
            // follow.
            bundle.add(static_cast<std::uint16_t>(name.size())).add(name).add(std::uint32_t{1}).zeros(1);
        }
        archives.MountRawVirtualBundleBytes(bundle.take(), fmt::format("bundle{}", i));
    }
    // No bundle holds this name, so the lookup can't end early with a hit.
    for (auto _ : state) benchmark::DoNotOptimize(archives.HasPdeEntry("ui/skinf/lobby/smg_05_indie.tga"));
}
BENCHMARK(EntryMissed)->Unit(benchmark::kMicrosecond);

/// What archives hold: meshes, painted images and texts.
std::vector<eng::Bytes> MixedData() {
    // The fixed seed gives both unpacking benchmarks the same bytes.
    std::mt19937 random(3);
    std::vector<eng::Bytes> all;
    sample::Shape model;
    for (int i = 0; i < 60; ++i) {
        const auto at = static_cast<float>(i);
        model.Add(sample::Ellipsoid({0.1f + 0.01f * at, 0.3f, 0.2f}, 24).Move({std::sin(at), at * 0.1f, 0}));
    }
    all.push_back(sample::PaletteMesh(model).Bytes());

    eng::ByteWriter pixels;
    for (int y = 0; y < 512; ++y) {
        for (int x = 0; x < 512; ++x) {
            // Tiles of 64 pixels with joints 3 pixels wide: x = 130 lies in a joint, since 130 %
            // 64 = 2.
            const bool joint = x % 64 < 3 || y % 64 < 3;
            // Tiles take one of five shades, with a random last step as noise. At x = 140, y = 70
            // the tile is (2, 1), so (2 + 3) % 5 = 0 and the light is 150 or 151. The values stay
            // between 60 and 183, so neither the cast nor the subtraction of 20 below wraps.
            const auto light =
                static_cast<std::uint8_t>(joint ? 60 : 150 + (x / 64 + y / 64 * 3) % 5 * 8 + random() % 2);
            pixels.add(light).add(light).add(static_cast<std::uint8_t>(light - 20)).add(std::uint8_t{255});
        }
    }
    all.push_back(pixels.take());

    std::string text;
    for (int i = 0; i < 6'000; ++i) {
        text +=
            fmt::format("{{\"sid\":{},\"resource\":\"smg_{:02}\",\"type\":2,\"grade\":{},\"price\":{}}},\n",
                        500 + i, random() % 90, 1 + random() % 5, random() % 9'000);
    }
    all.emplace_back(text.begin(), text.end());
    return all;
}

// Packs each piece once and compares what comes out with what went in, then times only the
// unpacking. One iteration unpacks all pieces, so the bytes processed are the unpacked total times
// the iterations.
void Measure(benchmark::State& state, eng::Bytes (*pack)(eng::ByteView),
             eng::Bytes (*unpack)(eng::ByteView)) {
    std::vector<eng::Bytes> packed;
    std::int64_t size = 0, packedSize = 0;
    for (const eng::Bytes& data : MixedData()) {
        packed.push_back(pack(data));
        size += static_cast<std::int64_t>(data.size());
        packedSize += static_cast<std::int64_t>(packed.back().size());
        if (unpack(packed.back()) != data) state.SkipWithError("something else came out");
    }
    for (auto _ : state) {
        for (const eng::Bytes& bytes : packed) benchmark::DoNotOptimize(unpack(bytes));
    }
    state.SetBytesProcessed(state.iterations() * size);
    // Whole percent, rounded down: 2,000,000 bytes packed to 590,000 give 29.
    state.SetLabel(fmt::format("packed to {} %", packedSize * 100 / size));
}

/// At least twice as fast as the ZlibInflate benchmark.
void ArchiveUnpack(benchmark::State& state) {
    Measure(state, sample::PackedCache,
            [](eng::ByteView bytes) { return PdeArchiveReader::UnpackCache(bytes, false); });
}
BENCHMARK(ArchiveUnpack)->Unit(benchmark::kMillisecond);

void ZlibInflate(benchmark::State& state) {
    Measure(state, eng::gzip, [](eng::ByteView bytes) { return *eng::inflate(bytes); });
}
BENCHMARK(ZlibInflate)->Unit(benchmark::kMillisecond);

/// The sample archives mounted, all catalogs built, all configuration read.
void ContentStart(benchmark::State& state) {
    // The data folder stays as it was; only the package folder is set to the sample package,
    // before the first manager is made.
    eng::files::setFolders(eng::files::dataFolder(), LUMIVEX_PACKAGE);
    eng::resources::refresh();
    for (auto _ : state) {
        const auto root = eng::Object::create("root");
        root->add<LumivexDataManager>();
        if (!LumivexDataManager::Instance()->Archives().HasBasePdesAvailable())
            state.SkipWithError("the sample archives are missing");
        // Destroyed at once and within the timed loop, so the next iteration starts a new manager,
        // and tearing the old one down counts too.
        eng::destroyNow(root);
    }
}
BENCHMARK(ContentStart)->Unit(benchmark::kMillisecond);

} // namespace
