/*
 * Turns structs listed with `ENG_RECORD` into JSON and back, and pins down the exact text and the
 * treatment of bad input. `Profile` has one field of each supported kind, and many of its defaults
 * differ from zero, so a field that kept its default can be told from one that was cleared. A
 * single unfit value costs only its own field, while text that is not well-formed JSON throws.
 */
#include "engine/record.h"

#include <gtest/gtest.h>

#include <limits>

namespace records {

enum class Grade { Common, Rare = 3 };

struct Gem {
    std::string Name;
    int Level = 1;
};
ENG_RECORD(Gem, Name, Level)

struct Profile {
    std::string Title;
    int Gold = -1;
    std::int64_t Seen = 0;
    std::uint64_t Mask = 0;
    std::uint8_t Slot = 7;
    float Rate = 0.5f;
    double Exact = 0;
    bool Muted = true;
    Grade Best = Grade::Common;
    glm::vec3 Place{0};
    glm::quat Turn{1, 0, 0, 0};
    eng::Color Tint;
    std::vector<Gem> Gems;
    Gem Main;
    std::optional<std::string> Line;
    std::optional<Gem> Extra;
};
ENG_RECORD(Profile, Title, Gold, Seen, Mask, Slot, Rate, Exact, Muted, Best, Place, Turn, Tint, Gems, Main,
           Line, Extra)

#define TEN(p)                                                                                               \
    p##0 = 0, p##1 = 1, p##2 = 2, p##3 = 3, p##4 = 4, p##5 = 5, p##6 = 6, p##7 = 7, p##8 = 8, p##9 = 9
#define NAMES(p) p##0, p##1, p##2, p##3, p##4, p##5, p##6, p##7, p##8, p##9
struct Long {
    // Eight groups of ten give 80 fields. Each starts with its digit, so `a1` is 1 and `h9` is 9.
    int TEN(a), TEN(b), TEN(c), TEN(d), TEN(e), TEN(f), TEN(g), TEN(h);
};
ENG_RECORD(Long, NAMES(a), NAMES(b), NAMES(c), NAMES(d), NAMES(e), NAMES(f), NAMES(g), NAMES(h))

TEST(Record, WritesFieldsInOrderAndReadsThemBack) {
    Profile p;
    p.Title = "Đội \"Xanh\"\n\x01\\";
    p.Gold = 24;
    p.Seen = std::numeric_limits<std::int64_t>::min();
    p.Mask = std::numeric_limits<std::uint64_t>::max();
    p.Rate = 0.1f;
    // The sum is not the double nearest to 0.3 and needs all 17 digits in the text, while the
    // float 0.1 must come out as plain 0.1.
    p.Exact = 0.1 + 0.2;
    p.Best = Grade::Rare;
    // JSON has no NaN, so `z` is written as 0.
    p.Place = {1, -2.5f, std::numeric_limits<float>::quiet_NaN()};
    p.Gems = {{"Ruby", 3}, {}};
    // Set but empty, and written as "". `Extra` stays unset and is written like a default `Gem`.
    p.Line = "";
    const std::string text = eng::toJson(p);
    EXPECT_EQ(text, "{\"Title\":\"Đội \\\"Xanh\\\"\\n\\u0001\\\\\",\"Gold\":24,\"Seen\":-9223372036854775808,"
                    "\"Mask\":18446744073709551615,\"Slot\":7,\"Rate\":0.1,\"Exact\":0.30000000000000004,"
                    "\"Muted\":true,\"Best\":3,\"Place\":{\"x\":1,\"y\":-2.5,\"z\":0},"
                    "\"Turn\":{\"x\":0,\"y\":0,\"z\":0,\"w\":1},\"Tint\":{\"r\":1,\"g\":1,\"b\":1,\"a\":1},"
                    "\"Gems\":[{\"Name\":\"Ruby\",\"Level\":3},{\"Name\":\"\",\"Level\":1}],"
                    "\"Main\":{\"Name\":\"\",\"Level\":1},\"Line\":\"\","
                    "\"Extra\":{\"Name\":\"\",\"Level\":1}}");
    // The three bytes in front are a UTF-8 byte order mark, which the reader must skip.
    const auto back = eng::fromJson<Profile>("\xef\xbb\xbf" + text);
    ASSERT_TRUE(back);
    // Texts are compared because the NaN came back as 0, so the structs themselves differ.
    EXPECT_EQ(eng::toJson(*back), text);
    EXPECT_EQ(back->Exact, p.Exact);
}

TEST(Record, KeepsDefaultsForUnreadableFields) {
    // Names are case-sensitive, so "gold" is unknown. The numbers lie just or far outside their
    // types: 256 for 8 bits, 1e39 for a float, 1e999 for a double, -1 for an unsigned field. 2.4E1
    // is accepted for an integer, as its value is exactly 24.
    const auto p = eng::fromJson<Profile>(
        R"({"gold":5,"Gold":99999999999,"Slot":256,"Rate":1e39,"Exact":1e999,"Muted":null,"Title":7,)"
        R"("Gems":{},"Main":[],"Extra":5,"Line":null,"Unknown":{"a":[1,2]},"Seen":2.4E1,"Mask":-1})");
    ASSERT_TRUE(p);
    EXPECT_EQ(p->Gold, -1);
    EXPECT_EQ(p->Slot, 7);
    EXPECT_EQ(p->Rate, 0.5f);
    EXPECT_EQ(p->Exact, 0);
    EXPECT_TRUE(p->Muted);
    EXPECT_EQ(p->Title, "");
    EXPECT_TRUE(p->Gems.empty());
    EXPECT_FALSE(p->Extra);
    EXPECT_FALSE(p->Line);
    EXPECT_EQ(p->Seen, 24);
    EXPECT_EQ(p->Mask, 0u);
}

TEST(Record, EightyFields) {
    Long all;
    // The last field in the list, so it survives only if the macro reaches the end.
    all.h9 = 1234;
    const auto back = eng::fromJson<Long>(eng::toJson(all));
    EXPECT_EQ(back->h9, 1234);
    EXPECT_EQ(back->a1, 1);
}

TEST(Record, EmptyGivesNoneAndMalformedThrows) {
    EXPECT_FALSE(eng::fromJson<Gem>(""));
    EXPECT_FALSE(eng::fromJson<Gem>(" \n"));
    EXPECT_FALSE(eng::fromJson<Gem>("null"));
    const auto nested = [](int depth) {
        // The object counts as one level and the arrays as the rest: depth 3 gives {"x":[[]]}.
        // `Gem` has no "x", so the limit of 64 holds for skipped values too.
        return "{\"x\":" + std::string(depth - 1, '[') + std::string(depth - 1, ']') + "}";
    };
    EXPECT_TRUE(eng::fromJson<Gem>(nested(64)));
    for (const std::string& wrong : {std::string("{"), std::string("{\"Name\":\"a}"), std::string("{} x"),
                                     std::string("<html>"), nested(65), nested(100'000)})
        EXPECT_THROW(eng::fromJson<Gem>(wrong), eng::JsonError) << wrong.substr(0, 20);
}

TEST(Record, BrokenTextsStayReadable) {
    // The name ends after two bytes of a three-byte UTF-8 character. Both together become one
    // replacement character, and the field behind it is unharmed.
    const auto back = eng::fromJson<Gem>(eng::toJson(Gem{"a\xe1\xbb", 2}));
    EXPECT_EQ(back->Name, "a\ufffd");
    EXPECT_EQ(back->Level, 2);
}

} // namespace records
