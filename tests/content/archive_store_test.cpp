/*
 * Checks which file, bundle or text wins when several sources offer the same name, and how damaged
 * input is turned away. The sample writers build archives and bundles in memory, GameFolders
 * places them as package or user files, and ArchiveStore mounts them. The tests then read entries
 * back by path. Contents name their source, so the text that comes back tells which one took
 * precedence. Configuration texts are read through free functions beside the store.
 */
#include "content/archive_store.h"
#include "content/configuration.h"
#include "content/formats/parsed_mesh.h"
#include "engine/log.h"
#include "tests/support/game_folders.h"
#include "tools/sample_content/formats/archive_writer.h"
#include "tools/sample_content/formats/bundle_file.h"
#include "tools/sample_content/formats/cache_file.h"
#include "tools/sample_content/formats/mesh_file.h"

#include <gtest/gtest.h>

using namespace lumivex;

namespace {

// Within this file a bare Bytes means this function; the container type is written eng::Bytes.
eng::Bytes Bytes(std::string_view text) { return {text.begin(), text.end()}; }

/// An archive whose entries all have the same content, large enough to count as a whole download.
eng::Bytes Archive(std::initializer_list<const char*> paths, std::string_view text) {
    sample::ArchiveWriter writer;
    // One byte more than 1 MiB, the size at which a file is still refused in the test of the base
    // archives. It also adds one entry to the count.
    writer.Add("filler", eng::Bytes(1'048'577));
    for (const char* path : paths) writer.Add(path, Bytes(text));
    return writer.Build();
}

// The folders are declared first, so they exist before the store is constructed and outlive it.
struct Mounting : testing::Test {
    GameFolders folders;
    ArchiveStore store;

    // A missing entry reads as "none", so a test can compare both cases as text.
    std::string Read(std::string_view path) {
        const auto bytes = store.LoadRawUnpacked(path, false);
        return bytes ? eng::textOf(*bytes) : "none";
    }
};

// Paths are numbered by how far up the order they reach: "1" is in the base archive alone, while
// "8" is in every source. Each number thus shows the winner among the sources that hold it.
TEST_F(Mounting, TheLatestArchiveTakesPrecedence) {
    const eng::Bytes everywhere =
        sample::PlainBundle({{"7", Bytes("bundle file")}, {"8", Bytes("bundle file")}});
    folders.Package("data/Lumivex.pde", Archive({"1", "2", "3", "4", "5", "6", "7", "8"}, "base"));
    folders.Package("data/Lumivex_vi_vn.pde", Archive({"2", "3", "4", "5", "6", "7", "8"}, "vietnamese"));
    folders.Package("data/patch_1.pde", Archive({"3", "4", "5", "6", "7", "8"}, "old patch"));
    folders.Package("data/PATCH_2.pde", Archive({"4", "5", "6", "7", "8"}, "new patch"));
    folders.Package(
        "resources/ServerConfig/extra_v542_wings_bundle.bytes",
        sample::PlainBundle({{"5", Bytes("built in")}, {"6", Bytes("built in")}, {"8", Bytes("built in")}}));
    // Shares its file name with the package's patch_1.pde, yet both are mounted: "3" still comes
    // from the package and "6" from here.
    folders.User("PdeData/patch_1.pde", Archive({"6", "7", "8"}, "download"));
    folders.User("HotBundles/a.pak", sample::PlainBundle({{"8", Bytes("pak")}}));
    // Compressed on purpose, since a gzipped bundle has to mount like a plain one.
    folders.User("HotBundles/a.bundle", eng::gzip(everywhere));
    store.MountPdeArchivesIfPresent();

    const std::pair<const char*, const char*> expected[] = {
        {"1", "base"},     {"2", "vietnamese"}, {"3", "old patch"},   {"4", "new patch"},
        {"5", "built in"}, {"6", "download"},   {"7", "bundle file"}, {"8", "pak"}};
    for (const auto& [path, text] : expected) EXPECT_EQ(Read(path), text) << path;
    EXPECT_TRUE(store.HasBasePdesAvailable());
    // Eight numbered entries plus the filler.
    EXPECT_EQ(store.MainPdeEntryCount(), 9);

    // Reloading opens nothing twice, and keeps the order.
    store.RegisterInMemoryOtaHotBundle("news", sample::PlainBundle({{"8", Bytes("in memory")}}));
    // Counted after the in-memory bundle was added, so it is part of the number that must stay the
    // same.
    const int archives = store.PatchPdeCount();
    for (int i = 0; i < 3; ++i) store.ReloadCatalogAndConfigsFromVirtualPde();
    EXPECT_EQ(store.PatchPdeCount(), archives);
    for (const auto& [path, text] : expected)
        EXPECT_EQ(Read(path), *path == '8' ? "in memory" : text) << path;
    store.RemountAndReloadAll();
    EXPECT_EQ(store.PatchPdeCount(), archives);
    EXPECT_EQ(Read("8"), "in memory");

    // The virtual archive takes over: no entries of a main archive and no patches are counted, and
    // entries streamed in can be read at once.
    EXPECT_TRUE(store.EnsureVirtualPdeMounted().IsVirtual());
    EXPECT_EQ(store.MainPdeEntryCount() + store.PatchPdeCount(), 0);
    store.EnsureVirtualPdeMounted().MountVirtualRaw("", "9", Bytes("streamed"));
    EXPECT_EQ(Read("9"), "streamed");
}

// Follows the base archives through too small, incomplete, damaged and deleted files. Both the
// main and the language archive are needed.
TEST_F(Mounting, BaseArchivesCountOnlyWhenTheyCanBeUsed) {
    EXPECT_FALSE(store.HasBasePdesAvailable());
    folders.User("PdeData/Lumivex.pde", eng::Bytes(1'048'576)); // one byte too small
    const std::string package = folders.Package("data/Lumivex.pde", Archive({}, ""));
    // The user copy is too small to count, so the path resolves to the package.
    EXPECT_EQ(store.ResolvePdePath("Lumivex.pde", ""), package);
    EXPECT_FALSE(store.HasBasePdesAvailable());
    folders.Package("data/Lumivex_vi_vn.pde", Archive({}, ""));
    EXPECT_TRUE(store.HasBasePdesAvailable()); // before any mount the files decide

    // Bytes that decode to no directory: the download has to come again, also after a second try.
    const std::string damaged = folders.User("PdeData/Lumivex.pde", [] {
        eng::Bytes file = Archive({}, "");
        // Overwrites bytes 4096 to 8191 and leaves the length alone, so the file still passes the
        // size check and fails when it is opened.
        std::fill_n(file.begin() + 4096, 4096, std::uint8_t{0});
        return file;
    }());
    for (int i = 0; i < 2; ++i) {
        store.RemountAndReloadAll();
        // The intact package copy does not step in while the damaged download exists.
        EXPECT_FALSE(store.HasBasePdesAvailable());
    }
    eng::files::remove(damaged);
    store.RemountAndReloadAll();
    EXPECT_TRUE(store.HasBasePdesAvailable());
    eng::files::remove(package);
    EXPECT_TRUE(store.HasBasePdesAvailable()); // what is open stays usable
}

TEST_F(Mounting, BundlesBringEntriesAndTexts) {
    const auto mount = [this](const eng::Bytes& bytes, const char* tag = "t") {
        return store.MountRawVirtualBundleBytes(bytes, tag);
    };
    // Holds one text, one entry with content, and one that is merely announced with a size of 9.
    const eng::Bytes container = sample::ContainerBundle({{"any/shop.json", Bytes("{}")}},
                                                         {{"ui/a.tga", Bytes("a")}}, {{"ui/later.tga", 9}});
    EXPECT_EQ(mount(container), 1);
    EXPECT_EQ(TryReadConfigText("shop.json"), "{}");
    // An announced entry is known, under upper or lower case, but has nothing to read yet.
    EXPECT_TRUE(store.HasPdeEntry("UI/later.tga"));
    EXPECT_EQ(Read("ui/later.tga"), "none");

    // Tags ignore case, so "T" replaces the bundle mounted as "t".
    EXPECT_EQ(mount(sample::PlainBundle({{"hotconfig/map.JSON", Bytes("[1]")}}), "T"), 1);
    EXPECT_EQ(TryReadConfigText("map.JSON"), "[1]");
    EXPECT_EQ(store.PatchPdeCount(), 1); // the tag's earlier bundle is gone

    // One record over the limit of 20'000 rejects the whole bundle; it is not cut down to the
    // limit.
    sample::NamedBytes many(20'001, {"x", Bytes("1")});
    EXPECT_EQ(mount(sample::PlainBundle(many)), 0);
    many.pop_back();
    EXPECT_EQ(mount(sample::PlainBundle(many)), 20'000);
    EXPECT_EQ(mount(eng::Bytes(20)), 0); // no records
    // Even a bundle without records removes the one mounted earlier under its tag.
    EXPECT_EQ(store.PatchPdeCount(), 0);

    // Every truncation of a container is logged and mounts nothing.
    const eng::LogCapture log;
    for (std::size_t length = 16; length < container.size(); ++length) {
        ASSERT_EQ(mount({container.begin(), container.begin() + static_cast<std::ptrdiff_t>(length)}), 0)
            << length;
    }
    eng::Bytes negative = container;
    // Sets the top byte of the count, which makes it negative when read as a signed number.
    negative[11] = 0xFF; // the count of texts
    EXPECT_EQ(mount(negative), 0);
    eng::Bytes torn = eng::gzip(container);
    // Flips bits in the middle of the compressed data, so that unpacking fails and not the
    // parsing.
    torn[torn.size() / 2] ^= 0x55;
    EXPECT_EQ(mount(torn), 0);
    EXPECT_TRUE(log.contains("Failed to mount virtual bundle t"));
}

// One bundle offers both pictures, and the one in the loading folder keeps its base version while
// the other is replaced.
TEST_F(Mounting, SeasonBundlesDoNotReplaceLoadingPictures) {
    folders.Package("data/Lumivex.pde", Archive({"ui/mapsandbg/loading/a.dds", "ui/b.dds"}, "base"));
    store.MountPdeArchivesIfPresent();
    store.MountRawVirtualBundleBytes(
        sample::PlainBundle({{"ui/mapsandbg/loading/a.dds", Bytes("season")}, {"ui/b.dds", Bytes("season")}}),
        "v526_LX2_samurai");
    EXPECT_EQ(Read("ui/mapsandbg/loading/a.dds"), "base");
    EXPECT_EQ(Read("ui/b.dds"), "season");
}

TEST_F(Mounting, MeshesAreReadOnceUntilTheFlush) {
    sample::ArchiveWriter writer;
    writer.Add("filler", eng::Bytes(1'048'577));
    // Covers both stored forms: a packed cache here and a bare mesh file in the next entry.
    writer.Add("mesh/a.mesh.cache", sample::PackedCache(sample::PaletteMesh(sample::Box({1, 1, 1})).Bytes()));
    writer.Add("mesh/b.mesh", sample::PaletteMesh(sample::Box({1, 1, 1})).Bytes());
    writer.Add("mesh/broken.mesh.cache", Bytes("short"));
    folders.Package("data/Lumivex.pde", writer.Build());
    // Nothing is mounted yet. The failure must not be remembered, since the same name has to load
    // after mounting.
    EXPECT_EQ(store.LoadParsedMesh("mesh/a"), nullptr);
    store.MountPdeArchivesIfPresent();

    // Leading slash, case, backslash and extension are normalized away, so the short name in the
    // next request finds the same object.
    const auto mesh = store.LoadParsedMesh("/MESH\\A.mesh.cache");
    ASSERT_TRUE(mesh);
    EXPECT_EQ(store.LoadParsedMesh("mesh/a"), mesh);
    EXPECT_TRUE(store.LoadParsedMesh("mesh/b"));
    const eng::LogCapture log;
    EXPECT_FALSE(store.LoadParsedMesh("mesh/broken"));
    EXPECT_TRUE(log.contains("[PDE] ParseBinaryMesh skipped mesh/broken: Cache data too short"));
    store.FlushRuntimeAssetCaches();
    // The flush forgets the parsed mesh, so the next request produces a different object.
    EXPECT_NE(store.LoadParsedMesh("mesh/a"), mesh);
}

// Adds one stronger source at a time and leaves the weaker ones in place: beside the data, built
// in, given at run time, then the user's hot file.
TEST_F(Mounting, ConfigurationTextsComeFromTheNewestSource) {
    const auto read = [](const char* name) { return TryReadConfigText(name).value_or("none"); };
    EXPECT_EQ(read("a.json"), "none");
    folders.Package("data/ServerConfig/a.json", Bytes("beside"));
    EXPECT_EQ(read("a.json"), "beside");
    folders.Package("resources/ServerConfig/a.json", Bytes("built in"));
    EXPECT_EQ(read("a.json"), "built in");
    // Names are reduced to their last part and compared without case, so folders in a name have no
    // effect, here or in the "../x/a.json" below.
    SetVirtualConfigText("some\\folder/A.json", "given");
    EXPECT_EQ(read("a.json"), "given");
    folders.User("HotConfig/a.json", Bytes("hot"));
    EXPECT_EQ(read("../x/a.json"), "hot");
    // An empty hot file gives way to the next source that has the text. For b.json there is no
    // other, so the empty text itself is the result.
    folders.User("HotConfig/a.json", {});
    EXPECT_EQ(read("a.json"), "given");
    folders.User("HotConfig/b.json", {});
    EXPECT_EQ(read("b.json"), "");
    // After reduction these leave an empty, blank or dot name, which is neither stored nor found.
    for (const char* refused : {"", " ", ".", "..", "folder/", "a/.."}) {
        SetVirtualConfigText(refused, "x");
        EXPECT_EQ(read(refused), "none") << refused;
    }
}

// The hot file is measured against the built-in one: version 4 loses to 5 and is passed over,
// which lets the given version 6 through. Once the hot file is at 5 it ties with the built-in one,
// is used again, and comes before the given text despite that one's higher number.
TEST_F(Mounting, NewerBuiltInMapDataOverridesOldDownloads) {
    const std::string name = "map_logic_spawns.json";
    folders.User("HotConfig/" + name, Bytes(R"({"version":4})"));
    EXPECT_EQ(TryReadConfigText(name), R"({"version":4})");
    folders.Package("resources/ServerConfig/" + name, Bytes(R"({"version":5})"));
    EXPECT_EQ(TryReadConfigText(name), R"({"version":5})");
    SetVirtualConfigText(name, R"({"version":6})");
    EXPECT_EQ(TryReadConfigText(name), R"({"version":6})");
    folders.User("HotConfig/" + name, Bytes(R"({"version":5,"hot":1})"));
    EXPECT_EQ(TryReadConfigText(name), R"({"version":5,"hot":1})");
}

} // namespace
