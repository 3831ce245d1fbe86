/*
 * Checks how command-line words become start options, and that Read reports bad input through its
 * returned text.
 */
#include "app/options.h"

#include <gtest/gtest.h>

namespace {

using lumivex::Options;

TEST(StartOptions, AreReadFromTheCommandLine) {
    Options options;
    EXPECT_EQ(options.Read({"--offscreen", "--size", "800x450", "--frames", "3", "--picture", "a b.png",
                            "--data", "/d", "--package", "/p", "--service", "https://play.example"}),
              "");
    EXPECT_TRUE(options.start.offscreen);
    EXPECT_EQ(options.start.width, 800);
    EXPECT_EQ(options.start.height, 450);
    EXPECT_EQ(options.start.frames, 3);
    EXPECT_EQ(options.start.picture, "a b.png");
    EXPECT_EQ(options.start.dataFolder, "/d");
    EXPECT_EQ(options.start.packageFolder, "/p");
    EXPECT_EQ(options.service, "https://play.example");
}

TEST(StartOptions, SayWhatIsWrong) {
    // Each row breaks one rule: an unknown word, a missing value, a size without height, a zero,
    // trailing letters, a number too large, a negative or fractional count, a foreign scheme, an
    // address with a path.
    const std::vector<std::vector<std::string>> wrong{
        {"--sizes", "1x1"},          {"--size"},
        {"--size", "800"},           {"--size", "800x0"},
        {"--size", "800x450px"},     {"--size", "99999999999x450"},
        {"--frames", "-1"},          {"--frames", "1.5"},
        {"--service", "ftp://host"}, {"--service", "http://host/api"}};
    // A new Options for each row keeps one failure from colouring the next.
    for (const auto& arguments : wrong) EXPECT_NE(Options().Read(arguments), "") << arguments.back();
}

} // namespace
