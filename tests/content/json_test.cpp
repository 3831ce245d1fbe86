/*
 * Checks the two readers for configuration text. The tree reader returns a value for whatever it
 * is given, repairing or zeroing what it can't read, and lookups may be chained through missing
 * members. The pair reader ignores structure and collects each quoted key with a quoted value into
 * a flat map. A small helper for version numbers is checked at the end.
 */
#include "content/pde_mini_json.h"
#include "engine/log.h"

#include <gtest/gtest.h>

using namespace lumivex;

namespace {

TEST(MiniJson, ReadsWhatAConfigurationHolds) {
    // The text starts with a byte order mark and goes on after the closing brace; neither disturbs
    // the result.
    const JsonValue root = PdeMiniJson::Deserialize(
        "\xEF\xBB\xBF {\"shop\":{\"on\":true,\"off\":false,\"none\":null,\"price\":1.50,\"sid\":12,"
        "\"big\":12345678901234567890,\"name\":\"S\\u00fang \\\"A\\\" "
        "\\ud83d\\ude00\\n\",\"list\":[1,[2],{}]}} rest");
    const JsonValue& shop = root["shop"];
    EXPECT_EQ(shop["on"].Flag(), true);
    EXPECT_EQ(shop["off"].Flag(), false);
    EXPECT_TRUE(shop["none"].Absent());
    EXPECT_EQ(shop["none"].TextForm(), std::nullopt);
    EXPECT_EQ(shop["price"].Number(), 1.5);
    // Integers are rounded rather than cut off, so 1.5 reads as 2.
    EXPECT_EQ(shop["price"].Integer(), 2);
    EXPECT_EQ(shop["sid"].Integer(), 12);
    EXPECT_EQ(shop["big"].Number(), 12345678901234567890.0);
    // The number is beyond 64 signed bits: it is still available as a double but not as an
    // integer.
    EXPECT_EQ(shop["big"].Integer64(), std::nullopt);
    EXPECT_EQ(shop["name"].Text(), "Súng \"A\" 😀\n");
    ASSERT_EQ(shop["list"].Items().size(), 3u);
    EXPECT_EQ(shop["list"].Items()[1].Items()[0].Integer(), 2);
    EXPECT_TRUE(root["missing"]["deeper"].Absent());
}

TEST(MiniJson, KeysIgnoreCaseAndTheLastValueKeepsTheFirstPosition) {
    // "Id" and "id" are one member, as are the two spellings of the Vietnamese word. With the 500
    // generated keys that makes 502, since KEY7 only replaces the value of Key7.
    std::string text = "{\"Id\":1,\"ĐỎ\":2,\"id\":3,\"đỏ\":4";
    for (int i = 0; i < 500; ++i) text += ",\"Key" + std::to_string(i) + "\":" + std::to_string(i);
    const JsonValue root = PdeMiniJson::Deserialize(text + ",\"KEY7\":77}");
    ASSERT_EQ(root.Members().size(), 502u);
    EXPECT_EQ(root.Members()[0].Key, "Id");
    EXPECT_EQ(root["iD"].Integer(), 3);
    EXPECT_EQ(root["Đỏ"].Integer(), 4);
    EXPECT_EQ(root["key499"].Integer(), 499);
    EXPECT_EQ(root["key7"].Integer(), 77);
}

TEST(MiniJson, ToleratesMalformedText) {
    const auto list = [](std::string_view text) {
        std::string all;
        const JsonValue value = PdeMiniJson::Deserialize(text);
        for (const JsonValue& item : value.Items()) all += item.TextForm().value_or("?") + " ";
        return all;
    };
    EXPECT_EQ(list("[1 2 3]"), "1 2 3 ");
    EXPECT_EQ(list("[1,x,2"), "1 0 2 ");
    EXPECT_EQ(list("[ố]"), "0 ");
    // After the word "true" each leftover letter is an item of its own that reads as 0, hence
    // three zeros. Above, the several bytes of one Vietnamese letter give a single 0.
    EXPECT_EQ(list("[trueish]"), "True 0 0 0 ");
    // An escape that is cut short or unknown loses its backslash, and a backslash at the very end
    // is kept.
    EXPECT_EQ(list("[\"\\u12\",\"a\\qb\",\"end\\"), "12 aqb end\\ ");
    EXPECT_EQ(list("[--1, 1e999, 5., .5]"), "0 0 5 0.5 ");

    // The colon, the comma and both closing braces are missing, yet the members are found.
    const JsonValue open = PdeMiniJson::Deserialize("{\"a\" 1 \"b\":{\"c\":2");
    EXPECT_EQ(open["a"].Integer(), 1);
    EXPECT_EQ(open["b"]["c"].Integer(), 2);
    for (const char* nothing : {"", " \n\xEF\xBB\xBF", "null"}) {
        const JsonValue value = PdeMiniJson::Deserialize(nothing);
        EXPECT_TRUE(value.Absent()) << nothing;
    }
}

TEST(MiniJson, NestingBeyondTheLimitReadsAsNothing) {
    const std::string deep(100'000, '[');
    const JsonValue endless = PdeMiniJson::Deserialize(deep);
    EXPECT_TRUE(endless.IsList());

    // The bracket inside the string must not be counted while the deep part is skipped; otherwise
    // the outer list would close one level early and lose the 7.
    const JsonValue closed =
        PdeMiniJson::Deserialize("[" + std::string(300, '[') + "\"]\"" + std::string(300, ']') + ",7]");
    ASSERT_EQ(closed.Items().size(), 2u);
    EXPECT_EQ(closed.Items()[1].Integer(), 7);
}

TEST(FlatPairs, CollectsTextsAtAnyDepthAndSkipsBrokenOnes) {
    eng::OrderedMap<std::string> texts{{"kept", "old"}};
    const std::string json =
        R"({"a":"1","n":5,"inner":{"b" : "x\"y\/\x41\u1ea5\101\cA"},"bad":"c:\games","list":["q"],
        "KEPT":"new","esc\"aped":"z","after":"two
lines","open":"never ends)";
    const eng::LogCapture log;
    // With false, entries already in the map win, so "kept" stays "old"; the second call with true
    // replaces it. "bad" holds an invalid escape and is logged and left out, and "n", "list" and
    // "open" aren't complete pairs of texts.
    ParseSimpleJsonDictionaryText(json, texts, false);
    EXPECT_EQ(texts.get("a"), "1");
    EXPECT_EQ(texts.get("b"), "x\"y/AấA\x01");
    EXPECT_EQ(texts.get("kept"), "old");
    EXPECT_EQ(texts.get("after"), "two\nlines");
    EXPECT_EQ(texts.get("aped"), "z"); // a pair may start at any quote
    EXPECT_EQ(texts.size(), 5u);
    EXPECT_TRUE(log.contains("bad"));
    ParseSimpleJsonDictionaryText(json, texts, true);
    EXPECT_EQ(texts.get("kept"), "new");
}

TEST(FlatPairs, AreScannedInLinearTime) {
    // Every quote here looks like the start of a pair that never ends.
    std::string hostile;
    // This makes 2.4 million characters. No clock is read, so a scan that ran to the end from each
    // quote would show only in how long the test takes.
    for (int i = 0; i < 400'000; ++i) hostile += "\"a\":\"\\";
    eng::OrderedMap<std::string> texts;
    ParseSimpleJsonDictionaryText(hostile, texts, true);
    EXPECT_LE(texts.size(), 1u);
}

TEST(JsonVersion, IsTheFirstNumberUnderThatKey) {
    // The key is matched with its case and at any depth. A value that isn't a number is passed
    // over, and one too large for an int gives 0.
    const std::pair<const char*, int> cases[] = {{R"({"maps":{"version" : 12},"version":3})", 12},
                                                 {R"({"Version":4})", 0},
                                                 {R"({"version":"x","version":5})", 5},
                                                 {R"({"version":99999999999})", 0},
                                                 {"", 0}};
    for (const auto& [text, version] : cases) EXPECT_EQ(ExtractJsonVersionInt(text), version) << text;
}

} // namespace
