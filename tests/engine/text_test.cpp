/*
 * Pins down exact results of the text helpers: number formatting, letter case and composition,
 * UTF-16 positions, parsing, splitting and percent encoding. Further tests cover a map with
 * caseless keys, seeded random numbers and nested log captures. They need no fixture and compare
 * literals, many of them Vietnamese, so this source has to be compiled as UTF-8.
 */
#include "engine/log.h"
#include "engine/random.h"
#include "engine/text.h"

#include <gtest/gtest.h>

#include <set>

namespace {

using namespace eng;

TEST(Format, NumbersAsTheGameShowsThem) {
    struct Case {
        std::string shown, expected;
    };
    // Ties go to the even neighbour: 1234.5 gives 1,234 but 1235.5 gives 1,236. The double written
    // 1.005 lies just below that value, so two places give 1.00. Padding counts digits without the
    // sign, so -7 becomes -007, and # drops a trailing zero that 0 would keep.
    const Case cases[] = {
        {format("{0:N0} Vàng", 1234567), "1,234,567 Vàng"},
        {format("{0:N0}|{0:N0}", -999), "-999|-999"},
        {format("{0:N0}", 1000), "1,000"},
        {format("{0:N0}", -1234567890123), "-1,234,567,890,123"},
        {format("{0:N0}", 1234.5), "1,234"}, // halves to even
        {format("{0:N0}", 1235.5f), "1,236"},
        {format("{0:F0} {1:F0} {2:F0}", 0.5f, 1.5f, 2.5f), "0 2 2"},
        {format("{0:F1} {1:F1}", 0.25f, 0.75f), "0.2 0.8"},
        {format("{0:F2}", 3.14159f), "3.14"},
        {format("{0:F1}", 7), "7.0"},
        {format("{0:F0}", -0.4f), "0"}, // never "-0"
        {format("{0:0}", 41.6f), "42"},
        {format("{0:00}:{1:00}", 7, 5.2f), "07:05"},
        {format("{0:000}", -7), "-007"},
        {format("{0:D2}{1:D2}", 3, 123), "03123"},
        {format("{0:0.0} {0:0.00}", 1.005), "1.0 1.00"},
        {format("{0:0.#} {1:0.#} {2:0.#}", 1.0f, 1.25f, 10), "1 1.2 10"},
        {format("{0:0.##}", 2.5), "2.5"},
        {format("{0} {1} {2} {3}", 24.0f, 0.1f, 0.1, 100000.0f), "24 0.1 0.1 100000"},
    };
    for (const Case& c : cases) EXPECT_EQ(c.shown, c.expected);
}

TEST(Format, ArgumentsAreNeverReadAsPatterns) {
    // Both arguments look like placeholders. They must go in as plain text, which a second pass
    // over the result would break.
    EXPECT_EQ(format("{1}: {0}", "{1:N0}", "<{0}>"), "<{0}>: {1:N0}");
}

TEST(Format, UnknownPlaceholdersAreRefusedInLiteralsAndKeptInOtherPatterns) {
    for (const std::string_view pattern : {"{}", "{a}", "{1}", "{0:Q}", "{0:.1f}", "{0"}) {
        // The 1 is the number of arguments, so {1} is out of range. At run time format() hands
        // such a pattern back unchanged instead of throwing.
        EXPECT_FALSE(detail::isValidPattern(pattern, 1)) << pattern;
        EXPECT_EQ(format(pattern, 5), pattern);
    }
}

TEST(Letters, CaseCoversVietnamese) {
    const std::string small = "àáảãạăằắẳẵặâầấẩẫậđèéẻẽẹêềếểễệìíỉĩịòóỏõọôồốổỗộơờớởỡợùúủũụưừứửữựỳýỷỹỵ";
    const std::string capital = "ÀÁẢÃẠĂẰẮẲẴẶÂẦẤẨẪẬĐÈÉẺẼẸÊỀẾỂỄỆÌÍỈĨỊÒÓỎÕỌÔỒỐỔỖỘƠỜỚỞỠỢÙÚỦŨỤƯỪỨỬỮỰỲÝỶỸỴ";
    EXPECT_EQ(lower(capital), small);
    EXPECT_EQ(upper(small), capital);
    // Characters without a single capital stay as they are: the emoji has none, and ß would become
    // two letters.
    EXPECT_EQ(upper("Đội Xanh 😀 ß"), "ĐỘI XANH 😀 ß");

    // The second spelling builds ạ and ắ from a plain a and combining marks, so comparing them
    // needs composition as well as case folding.
    const std::string composedName = "ĐẠI THẮNG", decomposed = "đa\u0323i tha\u0306\u0301ng";
    EXPECT_TRUE(equalCaseless(composedName, decomposed));
    EXPECT_TRUE(containsCaseless("Trận " + decomposed + "!", "ạI THẮ"));
    EXPECT_TRUE(startsWithCaseless(decomposed, "ĐẠ"));
    EXPECT_TRUE(endsWithCaseless(composedName, "tha\u0306\u0301ng"));
    // Ignoring case doesn't mean ignoring accents.
    EXPECT_FALSE(equalCaseless("thang", "thắng"));
    EXPECT_FALSE(containsCaseless("thắng", "thang"));
    EXPECT_TRUE(containsCaseless("Súng AK-47 vàng", "ak-47"));
}

TEST(Letters, ComposesMarksInAnyOrder) {
    // The base letter with both marks in either order, then each half-composed letter with the
    // mark it lacks.
    for (const char* parts : {"e\u0323\u0302", "e\u0302\u0323", "\u00ea\u0323", "\u1eb9\u0302"})
        EXPECT_EQ(composed(parts), "ệ") << parts;
    // U+0340 is a canonical duplicate of the combining grave accent U+0300 and has to compose like
    // it.
    EXPECT_EQ(composed("u\u031b\u0340"), "ừ");
    EXPECT_EQ(composed("x\u0323 \u0301a"), "x\u0323 \u0301a"); // no such letter: the mark stays
    EXPECT_EQ(composed("Nguyễn 😀"), "Nguyễn 😀");
}

TEST(Letters, PositionsCountUtf16) {
    const std::string text = "aệ😀b";
    // The emoji takes two units in UTF-16: 1 + 1 + 2 + 1 = 5.
    EXPECT_EQ(length16(text), 5);
    EXPECT_EQ(left16(text, 3), "aệ"); // the pair is never split
    EXPECT_EQ(left16(text, 4), "aệ😀");
    EXPECT_EQ(left16(text, 99), text);
    EXPECT_EQ(part16(text, 1, 1), "ệ");
    // The emoji occupies units 2 and 3, so a start at 3 falls inside the pair and the part begins
    // after it.
    EXPECT_EQ(part16(text, 3), "b");
    EXPECT_EQ(part16(text, 9), "");
    EXPECT_EQ(left16(text, 0), "");
    // Invalid bytes count as one character each and can't run past the end.
    EXPECT_EQ(toUtf32("\xe1\xbb"), U"\ufffd");
    // An encoded surrogate and an overlong slash are invalid UTF-8 and give one mark per byte,
    // whereas the cut-off sequence above gives one mark for both its bytes.
    EXPECT_EQ(toUtf32("\xed\xa0\x80 \xc0\xaf"), U"\ufffd\ufffd\ufffd \ufffd\ufffd");
}

TEST(Letters, TrimTakesAllSpaces) {
    EXPECT_EQ(trim(" \t\u00a0\u3000Lâm  Anh\u2003\n"), "Lâm  Anh");
    EXPECT_EQ(trim("\u3000"), "");
    EXPECT_EQ(trim("\u3000ngã \n"), "ngã");
    EXPECT_EQ(trim("  map/arena\u3000 "), "map/arena");
    EXPECT_TRUE(blank("\u00a0 "));
    EXPECT_FALSE(blank(" x"));
}

TEST(Numbers, ParsedWithoutLocale) {
    EXPECT_EQ(parseInt(" +42 "), 42);
    EXPECT_EQ(parseInt("-7"), -7);
    // Parsing takes the whole text or nothing, so trailing letters and inner spaces fail.
    // 2147483648 is one above the largest int.
    for (const char* wrong : {"", "+", "+-4", "4a", "4 2", "2147483648", "1.5", "0x10"})
        EXPECT_FALSE(parseInt(wrong)) << wrong;
    EXPECT_EQ(parseInt64("9223372036854775807"), 9223372036854775807);
    EXPECT_EQ(parseFloat("+1.25"), 1.25f);
    EXPECT_EQ(parseFloat("-.5"), -0.5f);
    EXPECT_EQ(parseDouble("1e-3"), 0.001);
    // A number too small for the type becomes zero, while one too large is refused.
    EXPECT_EQ(parseDouble("1e-999"), 0.0);
    EXPECT_EQ(parseDouble("1e-5000"), 0.0);
    for (const char* wrong :
         {"", "inf", "nan", "1,5", "1e999", "-1E+5000", "--1", "++1", "1.2.3", "0x10", "1e"})
        EXPECT_FALSE(parseDouble(wrong)) << wrong;
    // Fits a double but exceeds the largest float, about 3.4e38.
    EXPECT_FALSE(parseFloat("1e39"));
    // The shortest text still needs enough digits to read back as the same float.
    for (const float number : {0.1f, 1.0e-7f, 16777216.0f, 3.4e38f, -0.015f})
        EXPECT_EQ(parseFloat(shortest(number)), number);
}

TEST(Pieces, SplitJoinReplace) {
    // Empty pieces count, even after the last separator, unless the flag drops them.
    EXPECT_EQ(split("a,,b,", ','), (std::vector<std::string>{"a", "", "b", ""}));
    EXPECT_EQ(split("a,,b,", ',', true), (std::vector<std::string>{"a", "b"}));
    EXPECT_EQ(splitAny("a;b|c", ";|"), (std::vector<std::string>{"a", "b", "c"}));
    EXPECT_EQ(join({"a", "b"}, ", "), "a, b");
    // Matches are taken from the left without overlap: the first two letters become b and the
    // third stays.
    EXPECT_EQ(replaceAll("aaa", "aa", "b"), "ba");
    EXPECT_EQ(replaceAll("abc", "", "x"), "abc");
}

TEST(Pieces, PercentEncoding) {
    // The letter ệ is three bytes in UTF-8, and each is encoded by itself.
    EXPECT_EQ(percentEncoded("a b/ệ~"), "a%20b%2F%E1%BB%87~");
    // A plus stays a plus rather than becoming a space, and lower-case hex digits are accepted.
    EXPECT_EQ(percentDecoded("a%20b%2f%E1%BB%87~+"), "a b/ệ~+");
    EXPECT_EQ(percentDecoded("100%"), "100%");
    EXPECT_EQ(percentDecoded("%zz%4"), "%zz%4");
}

TEST(OrderedMap, CaselessKeysKeepTheirPosition) {
    OrderedMap<int> map{{"Súng", 1}, {"Dao", 2}, {"Lựu đạn", 3}};
    // Replaces the value in place; the key keeps its first spelling, as the order below shows.
    map.set("SÚNG", 9);
    EXPECT_TRUE(map.erase("dao"));
    EXPECT_FALSE(map.add("LỰU ĐẠN", 5));
    map["Mới"] = 4;
    std::string order;
    for (const auto& [key, value] : map) order += format("{0}={1} ", key, value);
    EXPECT_EQ(order, "Súng=9 Lựu đạn=3 Mới=4 ");
    EXPECT_EQ(map.get("mới"), 4);
    EXPECT_EQ(map.get("dao", -1), -1);
}

TEST(Random, RangesAndSeeds) {
    Random random(7);
    std::set<int> seen;
    // Each starts at the opposite end, so the first number drawn already moves them.
    float low = 1, high = 0;
    for (int i = 0; i < 20'000; ++i) {
        // The upper bound is exclusive: 3 must not turn up.
        seen.insert(random.range(-1, 3));
        const float unit = random.unit();
        low = std::min(low, unit);
        high = std::max(high, unit);
        ASSERT_LE(glm::length(random.insideSphere()), 1.0001f);
        ASSERT_LE(glm::length(random.insideDisc()), 1.0001f);
    }
    EXPECT_EQ(seen, (std::set<int>{-1, 0, 1, 2}));
    EXPECT_GE(low, 0.0f);
    EXPECT_LT(low, 0.001f);
    EXPECT_GT(high, 0.999f);
    EXPECT_EQ(random.range(5, 5), 5);
    // An empty or reversed range yields its first argument.
    EXPECT_EQ(random.range(5, 2), 5);
    Random again(7);
    // Seeding a generator that has been used must restart the sequence a new one gives.
    random.seed(7);
    for (int i = 0; i < 10; ++i) EXPECT_EQ(random.next(), again.next());
    EXPECT_EQ(stableHash32("lobby"), 0x1c5a0ed3u);
    EXPECT_EQ(stableHash32(""), 2166136261u);
}

TEST(Log, CaptureSeesItsLinesOnly) {
    logInfo("[Test] before");
    const LogCapture outer;
    {
        // The inner capture doesn't take lines away from the outer one, and its end leaves the
        // outer running.
        const LogCapture inner;
        logWarning("[Test] {} of {}", 1, "two");
        EXPECT_EQ(inner.text(), "[Test] 1 of two\n");
    }
    logError("[Test] after");
    EXPECT_EQ(outer.text(), "[Test] 1 of two\n[Test] after\n");
}

} // namespace
