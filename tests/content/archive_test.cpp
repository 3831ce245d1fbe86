/*
 * Checks the archive reader on archives that the sample writer builds in memory. A test adds
 * entries, may damage the built bytes with Patch, then saves them and reads them back. The cache
 * tests need no file: they hand packed bytes to UnpackCache, and for damaged input they compare it
 * with a slow second unpacker written here. Random data comes from fixed seeds, so a failing round
 * fails again.
 */
#include "content/archive_store.h"
#include "content/pde_format.h"
#include "engine/log.h"
#include "tests/support/game_folders.h"
#include "tools/sample_content/formats/archive_writer.h"
#include "tools/sample_content/formats/cache_file.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>

using namespace lumivex;

namespace {

eng::Bytes Bytes(std::string_view text) { return {text.begin(), text.end()}; }

eng::Bytes Numbers(std::size_t count) {
    eng::Bytes bytes(count);
    // The second term shifts the pattern by one every 4096 bytes: byte 0 is 0 and byte 4096 is 1,
    // so neighbouring stretches differ.
    for (std::size_t i = 0; i < count; ++i) bytes[i] = static_cast<std::uint8_t>(i * 7 + i / 4096);
    return bytes;
}

/// Overwrites plain bytes in an encoded file.
template <class T> void Patch(eng::Bytes& file, std::int64_t offset, T value) {
    std::uint8_t plain[sizeof(T)];
    std::memcpy(plain, &value, sizeof(T));
    // The keystream depends on the position, so it gets the same offset the bytes are written to.
    // The type of the value sets how many bytes change.
    pde::ApplyKeystream(plain, offset);
    std::memcpy(file.data() + offset, plain, sizeof(T));
}

struct Archive : testing::Test {
    GameFolders folders;
    std::string Save(const eng::Bytes& file) { return folders.User("test.pde", file); }
};

TEST_F(Archive, FindsAndReadsWhatWasWritten) {
    sample::ArchiveWriter writer;
    const eng::Bytes large = Numbers(5'000'000); // crosses into the second segment
    writer.Add("mesh/weapon/smg_01/rv1_lod0.mesh.cache", sample::StoredCache(Bytes("12345678payload")));
    writer.Add("ui/Icons/A.tga", Bytes("a picture"));
    writer.Add("ui/sky.tga.cache", sample::PackedCache(Numbers(3000)));
    writer.Add("large.bin", large);
    writer.Add(std::string(119, 'n'), Bytes("long"));
    for (int i = 0; i < 100; ++i) writer.Add("many/" + std::to_string(i), Bytes(std::to_string(i)));

    const PdeArchiveReader reader(Save(writer.Build()));
    const auto read = [&](std::string_view path, bool strip = false) {
        const auto bytes = reader.ReadEntryUnpacked(reader.Find(path), strip);
        return bytes ? eng::textOf(*bytes) : "none";
    };
    EXPECT_EQ(reader.Entries().size(), 105u);
    EXPECT_EQ(read("\\Mesh\\WEAPON\\smg_01\\rv1_lod0.mesh"), "12345678payload");
    // Stripping drops the first eight unpacked bytes, but only from cache entries: the plain
    // picture below comes back whole.
    EXPECT_EQ(read("mesh/weapon/smg_01/rv1_lod0.mesh", true), "payload");
    EXPECT_EQ(read(" /ui/icons/a.tga", true), "a picture");
    EXPECT_EQ(read("ui/sky.dds"), eng::textOf(Numbers(3000)));
    EXPECT_EQ(read("large.bin"), eng::textOf(large));
    EXPECT_EQ(read(std::string(119, 'N')), "long");
    EXPECT_EQ(read("many/77"), "77");
    EXPECT_EQ(read("many/100"), "none");
    EXPECT_EQ(reader.Find(" "), nullptr);
}

TEST_F(Archive, FollowsScatteredChains) {
    sample::ArchiveWriter writer;
    writer.Add("a", Numbers(3 * pde::kBlockSize));
    writer.Add("b", Bytes("behind"));
    eng::Bytes file = writer.Build();
    // "a" lies in blocks 1 to 3, "b" in 4: let "a" continue with 4. The top bit of an entry means nothing.
    Patch(file, 1 * 4, 0x8000'0004u);
    // Block 2 still leads to 3, which makes the chain 1, 4, 2, 3. The size ends the read after
    // three blocks: the old first one, then "b", then the old second one.
    Patch(file, 4 * 4, 2u);
    const PdeArchiveReader reader(Save(file));
    const auto bytes = reader.ReadEntryUnpacked(reader.Find("a"), false);
    ASSERT_TRUE(bytes);
    const eng::Bytes whole = Numbers(3 * pde::kBlockSize);
    EXPECT_EQ(eng::textOf(eng::ByteView(*bytes).subspan(pde::kBlockSize, 6)), "behind");
    EXPECT_TRUE(
        std::equal(bytes->begin() + 2 * pde::kBlockSize, bytes->end(), whole.begin() + pde::kBlockSize));
}

TEST_F(Archive, DamagedArchivesYieldFewerEntriesAndALogLine) {
    sample::ArchiveWriter writer;
    writer.Add("dir/file", Bytes("below"));
    writer.Add("huge", Bytes("x"));
    writer.Add("sound", Bytes("fine"));
    writer.Add("unused", Bytes("x"));
    eng::Bytes file = writer.Build();
    // Records start one block into the file, behind the block table, in the order dir, huge,
    // sound, unused. Block numbers count from there, so the root is block 0.
    const auto record = [](int i, int field) {
        return std::int64_t{pde::kBlockSize} + i * pde::kRecordSize + field;
    };
    // The directory leads back to the root with the size of a whole root, again and again.
    Patch(file, record(0, 120), 0u);
    Patch(file, record(0, 124), pde::kBlockSize);
    Patch(file, record(1, 124), 0xFFFF'FFF0u);
    Patch(file, record(3, 0), std::uint8_t{3});
    // Must exist before the reader, which logs while it is constructed.
    const eng::LogCapture log;
    const PdeArchiveReader reader(Save(file));
    EXPECT_TRUE(reader.Find("sound"));
    EXPECT_FALSE(reader.Find("huge"));
    EXPECT_FALSE(reader.Find("unused"));
    EXPECT_FALSE(reader.Find("dir/file"));
    // Each trip round the loop would list the root's files once more, so the bound shows that the
    // reader stops.
    EXPECT_LT(reader.Entries().size(), 40u);
    EXPECT_TRUE(log.contains("left out"));

    EXPECT_THROW(PdeArchiveReader("/nowhere.pde"), std::runtime_error);
    EXPECT_THROW(PdeArchiveReader(Save(Bytes("too short"))), std::runtime_error);
}

TEST(CacheEntries, RoundTripThroughThePacker) {
    std::mt19937 random(5);
    // Sizes 9, 10 and 11 surround a limit: the unpacker below takes grouped literals only while p
    // <= size - 10, so never for 9, but at p = 0 for 10.
    for (const std::size_t size : {1u, 9u, 10u, 11u, 30u, 200u, 255u, 256u, 4'000u, 300'000u}) {
        for (const unsigned variety : {1u, 3u, 40u, 256u}) {
            eng::Bytes data(size);
            for (std::size_t i = 0; i < size; ++i) {
                // Runs, repeats from near and far, and noise.
                const unsigned kind = random() % 16;
                // Copies from 1 or 300 bytes back, hence i > 300; a distance of 1 builds runs.
                data[i] = i > 300 && kind < 12 ? data[i - 1 - random() % 2 * 299]
                                               : static_cast<std::uint8_t>(random() % variety);
            }
            const eng::Bytes packed = sample::PackedCache(data);
            ASSERT_EQ(PdeArchiveReader::UnpackCache(packed, false), data) << size << " of " << variety;
            ASSERT_LE(packed.size(), size + 33);
            const eng::Bytes rest(data.begin() + static_cast<std::ptrdiff_t>(std::min<std::size_t>(8, size)),
                                  data.end());
            ASSERT_EQ(PdeArchiveReader::UnpackCache(packed, true), rest);
        }
    }
}

/// The unpacking rules word by word: bytes one at a time, every copy in steps of three.
eng::Bytes UnpackedPlainly(eng::ByteView in, std::int64_t size) {
    // Literals before the next copy, from the low four flags: the zero bits below the lowest 1, so
    // binary 1000 gives 3 and 0000 gives 4. Odd indexes don't occur, as a set lowest flag means a
    // copy.
    constexpr int limits[16] = {4, 0, 1, 0, 2, 0, 1, 0, 3, 0, 1, 0, 2, 0, 1, 0};
    eng::Bytes out(static_cast<std::size_t>(size) + 16);
    const auto room = static_cast<std::int64_t>(out.size());
    const auto copy = [&](std::int64_t from, std::int64_t to) { out.at(to) = out.at(from); };
    std::size_t at = 0;
    std::int64_t p = 0;
    std::uint32_t control = 1, fetch = 0;
    const auto load = [&](std::uint32_t& value) {
        if (at + 4 > in.size()) return false;
        std::memcpy(&value, &in[at], 4);
        return true;
    };
    for (;;) {
        // The highest set bit of a control word marks its end: once the flags below it are shifted
        // out, 1 is left and the next word is due. A damaged word of 0 never becomes 1, so the
        // rest of the input counts as literals.
        if (control == 1) {
            if (!load(control)) break;
            at += 4;
        }
        // Four bytes are needed even for a one-byte code, so the last bytes of the input are left
        // to the tail loop.
        if (!load(fetch)) break;
        if (control & 1) {
            // The low two bits choose the form. 0x0146 ends in binary 10: offset 0x146 >> 6 = 5,
            // length 1 + 3 = 4, two bytes used.
            std::int64_t offset = (fetch & 0xFF) >> 2, length = 3;
            std::size_t used = 1;
            if ((fetch & 3) == 1) offset = (fetch & 0xFFFF) >> 2, used = 2;
            if ((fetch & 3) == 2) offset = (fetch & 0xFFFF) >> 6, length = (fetch >> 2 & 15) + 3, used = 2;
            if ((fetch & 3) == 3) offset = fetch >> 7 & 0x1FFFF, length = (fetch >> 2 & 31) + 2, used = 3;
            // Has to follow the line above, which matches too: a length field of zero there means
            // this longer form.
            if ((fetch & 127) == 3) offset = fetch >> 15, length = (fetch >> 7 & 255) + 3, used = 4;
            // Each step writes four bytes but counts for three, one byte after the other, so a
            // copy may read what it has just written. A step outside the buffer is skipped, yet p
            // still moves by the whole length.
            for (std::int64_t step = 0; step < length; step += 3) {
                const std::int64_t from = p - offset + step, to = p + step;
                if (from < 0 || from + 3 >= room || to + 3 >= room) continue;
                for (int i = 0; i < 4; ++i) copy(from + i, to + i);
            }
            p += length;
            at += used;
            control >>= 1;
        } else {
            if (p > size - 10) break;
            std::memcpy(&out.at(p), &fetch, 4);
            const int count = limits[control & 15];
            p += count;
            at += static_cast<std::size_t>(count);
            control >>= count;
        }
    }
    // Takes every byte as a literal without looking at the flags, but still counts them, to skip
    // the four bytes of each control word.
    while (p < size && at < in.size()) {
        if (control == 1) {
            control = 1u << 31;
            at += 4;
        } else {
            out.at(p++) = in[at++];
            control >>= 1;
        }
    }
    out.resize(static_cast<std::size_t>(size));
    return out;
}

TEST(CacheEntries, UnpackDamagedOnesByTheSameRules) {
    std::mt19937 random(9);
    eng::Bytes data(3'000);
    for (std::size_t i = 0; i < data.size(); ++i) {
        data[i] = i > 40 && random() % 8 ? data[i - 1 - random() % 40] : static_cast<std::uint8_t>(random());
    }
    const eng::Bytes sound = sample::PackedCache(data);
    for (int round = 0; round < 3'000; ++round) {
        eng::Bytes packed = sound;
        for (unsigned damage = random() % 6; damage > 0; --damage) {
            // The 33 header bytes are spared; only the payload is hit.
            packed[33 + random() % (packed.size() - 33)] = static_cast<std::uint8_t>(random());
        }
        if (random() % 2) packed.resize(34 + random() % (packed.size() - 34));
        const std::uint32_t size = random() % 2 ? 3'000 : random() % 6'000;
        std::memcpy(packed.data() + 29, &size, 4);
        // The best code makes 258 bytes from 4, or 64.5 per byte, hence 65.
        if (size > packed.size() * 65) continue; // More than any payload of that length can hold.
        ASSERT_EQ(PdeArchiveReader::UnpackCache(packed, false),
                  UnpackedPlainly(eng::ByteView(packed).subspan(33), size))
            << round;
    }
}

TEST(CacheEntries, RejectInvalidData) {
    const auto message = [](std::size_t size, std::uint8_t flag, std::uint32_t unpacked = 0) {
        eng::Bytes raw(size);
        if (size > 32) {
            raw[24] = flag;
            std::memcpy(raw.data() + 29, &unpacked, 4);
        }
        try {
            return std::to_string(PdeArchiveReader::UnpackCache(raw, false).size());
        } catch (const std::runtime_error& error) {
            return std::string(error.what());
        }
    };
    EXPECT_EQ(message(33, 0), "Cache data too short");
    EXPECT_EQ(message(40, 0x4D), "Unknown PDE cache flag 0x4D");
    // Flag 0x4C means stored: 40 - 33 = 7 bytes come back, and the size field of 0 is ignored.
    EXPECT_EQ(message(40, 0x4C), "7");
    EXPECT_EQ(message(40, 0x6F, 100), "100"); // an early end leaves zeros
    // Even 10'000 is refused for seven bytes of payload, though the round trip unpacks 300'000:
    // the limit depends on the input length.
    for (const std::uint32_t size : {0xFFFF'FFFFu, 500u << 20, 10'000u})
        EXPECT_NE(message(40, 0x6F, size).find("too large"), std::string::npos) << size;
}

TEST(ArchiveInMemory, HoldsGroupsUntilTheyAreEvicted) {
    PdeArchiveReader archive;
    archive.RegisterCatalogEntry("ui/known.tga", 12);
    archive.MountVirtualRaw("lobby", "/UI\\a.tga", Bytes("first"));
    archive.MountVirtualRaw("lobby", "ui/A.tga", Bytes("second"));
    EXPECT_EQ(archive.Entries().size(), 2u);
    EXPECT_EQ(archive.ReadEntryUnpacked(archive.Find("ui/known.tga"), false), std::nullopt);
    EXPECT_EQ(eng::textOf(*archive.ReadEntryUnpacked(archive.Find("ui/a.tga"), false)), "second");
    EXPECT_EQ(archive.EvictVirtualGroup("lobby"), 1);
    EXPECT_EQ(archive.EvictVirtualGroup("lobby"), 0);
    // Eviction drops only the bytes; the entry stays known with the size of "second", 6.
    ASSERT_TRUE(archive.Find("ui/a.tga"));
    EXPECT_EQ(archive.Find("ui/a.tga")->Size, 6u);
    EXPECT_EQ(archive.ReadEntryUnpacked(archive.Find("ui/a.tga"), false), std::nullopt);
}

} // namespace
