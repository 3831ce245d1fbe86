/*
 * Exercises whole-file helpers, the positioned reader, the buffered writer and resource lookup on
 * real files in a temporary folder. The reader and writer tests open a file, check what is refused
 * as well as what works, and compare the length on disk with what was written. The resource test
 * points the package folder at the temporary one, and the fixture puts it back.
 */
#include "engine/log.h"
#include "engine/store.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace {

using namespace eng;

class Files : public ::testing::Test {
protected:
    // The folder setting outlives a test, so the package folder is restored here. This body runs
    // before the temporary folder member is destroyed.
    ~Files() override { files::setFolders(files::dataFolder(), LUMIVEX_PACKAGE); }
    TempFolder folder;
};

TEST_F(Files, WriteReadListMove) {
    EXPECT_TRUE(files::write(folder / "b.TXT", bytesOf("two")));
    EXPECT_TRUE(files::write(folder / "a.txt", bytesOf("\xef\xbb\xbfone")));
    EXPECT_TRUE(files::write(folder / "a.txt.bak", bytesOf("")));
    EXPECT_TRUE(files::createFolders(folder / "x/y.txt"));
    // The pattern must match the whole name, in either case, and the result is sorted. So
    // a.txt.bak is left out here, but found by the next pattern along with a.txt. The folder y.txt
    // inside x isn't listed.
    EXPECT_EQ(files::list(folder.path(), "*.txt"),
              (std::vector<std::string>{folder / "a.txt", folder / "b.TXT"}));
    EXPECT_EQ(files::list(folder.path(), "*A*t*").size(), 2u);
    EXPECT_EQ(files::readText(folder / "a.txt"), "one");
    // The byte order mark counts in the length, 3 + 3 bytes, though readText drops it.
    EXPECT_EQ(files::length(folder / "a.txt"), 6);
    EXPECT_EQ(files::length(folder / "x"), -1);
    EXPECT_FALSE(files::read(folder / "none"));
    EXPECT_FALSE(files::read(folder / "x"));
    EXPECT_TRUE(files::copyOver(folder / "b.TXT", folder / "a.txt"));
    EXPECT_EQ(files::readText(folder / "a.txt"), "two");
    EXPECT_TRUE(files::moveOver(folder / "a.txt", folder / "a.txt.bak"));
    EXPECT_FALSE(files::exists(folder / "a.txt"));
    EXPECT_EQ(files::readText(folder / "a.txt.bak"), "two");
    EXPECT_TRUE(files::remove(folder / "a.txt.bak"));
    EXPECT_FALSE(files::write(folder / "none/a", bytesOf("x")));
    EXPECT_EQ(files::path("a/", "/b"), "a/b");
}

TEST_F(Files, APipeIsWrittenIntoAndNotReplaced) {
    const std::string pipe = folder / "pipe";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    // A reader has to be there first, because opening a pipe for writing blocks without one.
    // O_NONBLOCK lets this open return before there is a writer.
    const int reader = open(pipe.c_str(), O_RDONLY | O_NONBLOCK);
    EXPECT_TRUE(files::write(pipe, bytesOf("image")));
    std::string received(5, ' ');
    EXPECT_EQ(read(reader, received.data(), received.size()), 5);
    close(reader);
    EXPECT_EQ(received, "image");
    EXPECT_TRUE(std::filesystem::is_fifo(pipe));
}

TEST_F(Files, ReaderStaysInsideTheFile) {
    files::write(folder / "f", bytesOf("0123456789"));
    const auto reader = files::Reader::open(folder / "f");
    ASSERT_TRUE(reader);
    Bytes part(4);
    EXPECT_TRUE(reader->read(6, part));
    EXPECT_EQ(textOf(part), "6789");
    // Bytes 7 to 10 would pass the end of the ten-byte file, and the read fails rather than
    // filling part of the buffer.
    EXPECT_FALSE(reader->read(7, part));
    EXPECT_FALSE(reader->read(-1, part));
    EXPECT_FALSE(reader->read(std::int64_t{1} << 40, part));
}

TEST_F(Files, OneWriterAtATime) {
    const std::string file = folder / "f";
    const Bytes large(70'000, 'x');
    {
        const auto writer = files::Writer::open(file, files::Writer::Mode::Append);
        ASSERT_TRUE(writer);
        EXPECT_FALSE(files::Writer::open(file, files::Writer::Mode::Truncate));
        EXPECT_TRUE(writer->write(bytesOf("ab")));
        EXPECT_EQ(files::length(file), 0); // collected
        EXPECT_TRUE(writer->write(large));
        EXPECT_TRUE(writer->write(bytesOf("cd")));
        EXPECT_TRUE(writer->close());
        EXPECT_FALSE(writer->write(bytesOf("ef")));
    }
    auto writer = files::Writer::open(file, files::Writer::Mode::Append);
    writer->write(bytesOf("e"));
    // Dropping a writer without close still writes out what it collected: 2 + 70000 + 2 bytes from
    // before and this one make 70005.
    writer.reset();
    EXPECT_EQ(files::length(file), 70'005);
    EXPECT_TRUE(files::readText(file)->ends_with("xcde"));
    // The writer is gone at the end of this statement; opening in this mode is enough to empty the
    // file.
    files::Writer::open(file, files::Writer::Mode::Truncate);
    EXPECT_EQ(files::length(file), 0);
}

TEST_F(Files, WriterReportsAFullDisk) {
    // On Linux each write to this device fails for lack of space. The byte is still collected at
    // first, so the failure shows at close.
    const auto writer = files::Writer::open("/dev/full", files::Writer::Mode::Append);
    ASSERT_TRUE(writer);
    EXPECT_TRUE(writer->write(bytesOf("x"))); // not asked yet
    EXPECT_FALSE(writer->close());
}

TEST_F(Files, ResourcesByPathAndKind) {
    files::createFolders(folder / "resources/Audio");
    files::write(folder / "resources/Audio/bgm_lobby.wav", bytesOf("sound"));
    files::write(folder / "resources/Audio/bgm_lobby.txt", bytesOf("text"));
    files::write(folder / "resources/Audio/bgm_lobby.json", bytesOf("{}"));
    files::write(folder / "secret.txt", bytesOf("no"));
    files::setFolders(folder.path(), folder.path());
    // With both a .json and a .txt of this name, the .json is taken. Names are given without their
    // extension, which follows from the kind.
    EXPECT_EQ(resources::text("Audio/bgm_lobby"), "{}");
    EXPECT_EQ(textOf(*resources::bytes("Audio/bgm_lobby", resources::Kind::Sound)), "sound");
    EXPECT_FALSE(resources::has("Audio/bgm_lobby", resources::Kind::Image));
    EXPECT_FALSE(resources::has("Audio/bgm_lobby.wav", resources::Kind::Sound));
    EXPECT_FALSE(resources::has("", resources::Kind::Text));

    const LogCapture log;
    // Two of these would leave the resources folder for a file that does exist, the others spell
    // an existing name with a leading slash or a backslash. Each is refused and named in the log.
    for (const char* path : {"../secret", "Audio/../../secret", "/Audio/bgm_lobby", "Audio\\bgm_lobby"}) {
        EXPECT_FALSE(resources::text(path)) << path;
        EXPECT_TRUE(log.contains(path));
    }

    // A miss is not remembered once the folder was read again.
    EXPECT_FALSE(resources::has("new", resources::Kind::Bytes));
    files::write(folder / "resources/new.bytes", bytesOf("1"));
    resources::refresh();
    EXPECT_TRUE(resources::has("new", resources::Kind::Bytes));
}

} // namespace
