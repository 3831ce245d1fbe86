/*
 * Checks the engine's byte tools: gzip and inflate, Base64, digests, the bounds-checked reader and
 * the encrypted store for secrets. Good input has to round-trip or match known answers, while
 * broken input has to be refused through an empty result, a failed flag or an exception. The tests
 * for secrets work on real files in a temporary folder and damage them between calls.
 */
#include "engine/store.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

using namespace eng;

// Takes two digits per byte, so "789c" becomes 0x78, 0x9c; an odd last digit is dropped.
Bytes fromHex(std::string_view text) {
    Bytes out;
    for (std::size_t i = 0; i + 1 < text.size(); i += 2)
        out.push_back(static_cast<std::uint8_t>(std::stoi(std::string(text.substr(i, 2)), nullptr, 16)));
    return out;
}

TEST(Inflate, ReadsWhatGzipWrites) {
    std::string text;
    // 7919 and 1000 share no factor, so the numbers run 0, 919, 838 and so on, and repeat after
    // 1000 of them. That repetition is what gets the packed size below half.
    for (int i = 0; i < 50'000; ++i) text += std::to_string(i * 7919 % 1000);
    const Bytes packed = gzip(bytesOf(text));
    EXPECT_LT(packed.size(), text.size() / 2);
    EXPECT_EQ(textOf(*inflate(packed)), text);
    EXPECT_EQ(textOf(*inflate(gzip({}))), "");
    // A zlib stream, and two gzip files joined.
    EXPECT_EQ(textOf(*inflate(fromHex("789ccb48cdc9c957c84090003a2e067d"))), "hello hello hello");
    Bytes joined = gzip(bytesOf("one "));
    const Bytes second = gzip(bytesOf("two"));
    joined.insert(joined.end(), second.begin(), second.end());
    EXPECT_EQ(textOf(*inflate(joined)), "one two");
}

TEST(Inflate, RefusesBrokenAndTooLongData) {
    const Bytes packed = gzip(Bytes(1'000'000, 'a'));
    EXPECT_TRUE(inflate(packed, 1'000'000));
    // The limit is inclusive: exactly the unpacked size passes, one byte less fails.
    EXPECT_FALSE(inflate(packed, 999'999));
    EXPECT_FALSE(inflate(packed, 0));
    // Cuts at nothing, inside the header, right after its fixed 10 bytes, in the middle of the
    // data and inside the trailer.
    for (const std::size_t kept :
         {std::size_t{0}, std::size_t{1}, std::size_t{10}, packed.size() / 2, packed.size() - 1})
        EXPECT_FALSE(inflate(ByteView(packed).first(kept))) << kept;
    Bytes wrong = packed;
    // A gzip stream ends with four bytes of CRC and four of length, so the sixth byte from the end
    // lies in the CRC.
    wrong[packed.size() - 6] ^= 1; // the checksum
    EXPECT_FALSE(inflate(wrong));
    wrong = packed;
    // The length field must be checked against the real output, not believed.
    std::fill(wrong.end() - 4, wrong.end(), 0xff); // claims 4 GiB
    EXPECT_FALSE(inflate(wrong));
}

TEST(Base64, RoundTrips) {
    const std::pair<const char*, const char*> cases[] = {
        {"", ""},        {"f", "Zg=="},          {"fo", "Zm8="},
        {"foo", "Zm9v"}, {"foobar", "Zm9vYmFy"}, {"\xfb\xff\xfe", "+//+"}};
    for (const auto& [plain, packed] : cases) {
        EXPECT_EQ(base64(bytesOf(plain)), packed);
        EXPECT_EQ(textOf(*fromBase64(packed)), plain);
    }
    // Line breaks and spaces between the characters are skipped.
    EXPECT_EQ(textOf(*fromBase64("Zm9v\r\nYmFy ")), "foobar");
    // Missing, short and excess padding, data after padding, a foreign character, the URL-safe
    // alphabet, and padding alone.
    for (const char* wrong : {"Zg", "Zg=", "Z===", "Zg==Zg==", "Zm9*", "Zm-_", "===="})
        EXPECT_FALSE(fromBase64(wrong)) << wrong;
}

TEST(Digests, KnownAnswers) {
    EXPECT_EQ(sha256(bytesOf("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    Sha256 stream;
    stream.add(bytesOf("a"));
    // An empty piece in the middle must leave the digest as it was.
    stream.add({});
    stream.add(bytesOf("bc"));
    EXPECT_EQ(hex(stream.finish()), sha256(bytesOf("abc")));
    struct Des {
        std::array<std::uint8_t, 8> key, block;
        const char* out;
    };
    const Des cases[] = {
        {{0x13, 0x34, 0x57, 0x79, 0x9B, 0xBC, 0xDF, 0xF1},
         {0x01, 0x23, 0x45, 0x67, 0x89, 0xAB, 0xCD, 0xEF},
         "85e813540f0ab405"},
        {{}, {}, "8ca64de9c1b123a7"}, // a weak key
    };
    for (const Des& c : cases) EXPECT_EQ(hex(desEncryptBlock(c.key, c.block)), c.out);
}

TEST(ByteReader, NeverReadsOutOfBounds) {
    // Eight bytes: the integer at 0, the float at 2, the letters at 6.
    const Bytes bytes = ByteWriter().add(std::uint16_t{0x1234}).add(1.5f).add(std::string_view("ab")).take();
    ByteReader reader(bytes);
    EXPECT_EQ(reader.u16(), 0x1234);
    EXPECT_EQ(reader.f32(), 1.5f);
    EXPECT_FALSE(reader.failed());
    // Two bytes are left where four are needed, so the read gives 0 and sets the failed flag.
    EXPECT_EQ(reader.u32(), 0u);
    EXPECT_TRUE(reader.failed());
    // Little-endian: 'a' is 0x61 and 'b' 0x62. Reads by offset still work after the failure.
    EXPECT_EQ(reader.at<std::uint16_t>(6), 0x6261);
    EXPECT_EQ(reader.at<std::uint16_t>(7), 0);
    // Offset plus size would wrap around here, so a plain sum could pass the bounds check.
    EXPECT_EQ(reader.at<std::uint16_t>(~std::uint64_t{0}), 0);
    ByteReader again(bytes);
    EXPECT_TRUE(again.bytes(~std::uint64_t{0}).empty());
    again.seek(std::uint64_t{1} << 40);
    EXPECT_TRUE(again.failed());
}

class Secrets : public ::testing::Test {
protected:
    // The folder member is built before this body runs, so its path is ready.
    Secrets() { files::setFolders(folder.path(), LUMIVEX_PACKAGE); }
    TempFolder folder;
};

TEST_F(Secrets, StoredEncryptedForTheirOwnerOnly) {
    EXPECT_FALSE(secrets::get("password_lan"));
    EXPECT_TRUE(secrets::set("password_lan", "mật khẩu 123"));
    EXPECT_TRUE(secrets::set("token", "t0ken"));
    EXPECT_TRUE(secrets::set("token", "newer"));
    EXPECT_EQ(secrets::get("password_lan"), "mật khẩu 123");
    EXPECT_EQ(secrets::get("token"), "newer");
    EXPECT_TRUE(secrets::erase("token"));
    EXPECT_FALSE(secrets::get("token"));
    namespace fs = std::filesystem;
    for (const auto& file : fs::directory_iterator(folder.path())) {
        const std::string all = *files::readText(file.path().string());
        // Names are searched for as well as values: neither may be readable on disk.
        EXPECT_EQ(all.find("password"), std::string::npos);
        EXPECT_EQ(all.find("123"), std::string::npos);
    }
    EXPECT_EQ(fs::status(folder / "secrets.key").permissions(),
              fs::perms::owner_read | fs::perms::owner_write);
}

TEST_F(Secrets, ATamperedOrKeylessStoreIsRejected) {
    secrets::set("a", "1");
    Bytes bytes = *files::read(folder / "secrets.bin");
    bytes[20] ^= 1;
    files::write(folder / "secrets.bin", bytes);
    // Damage throws, which sets it apart from a name that was not stored.
    EXPECT_THROW(secrets::get("a"), std::runtime_error);
    EXPECT_FALSE(secrets::erase("a"));
    // Writing starts a new store, so "a" is gone afterwards.
    EXPECT_TRUE(secrets::set("b", "2")); // the player can log in again
    EXPECT_FALSE(secrets::get("a"));
    files::remove(folder / "secrets.key");
    EXPECT_THROW(secrets::get("b"), std::runtime_error);
}

TEST_F(Secrets, RefusedWriteStoresNothing) {
    // A directory in the key's place makes writing the key fail, and then no store may be left
    // without one.
    std::filesystem::create_directory(folder / "secrets.key");
    EXPECT_FALSE(secrets::set("a", "1"));
    EXPECT_FALSE(files::exists(folder / "secrets.bin"));
}

} // namespace
