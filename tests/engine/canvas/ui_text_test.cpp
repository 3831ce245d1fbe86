/*
 * Checks how text is broken into lines, how tags in it are read, and what glyph and caret lookups
 * return. Some tests drive TextLayout directly, reading a string and then arranging it in a given
 * room. Others put a Text component on the fixture's canvas and look at its mesh, where a visible
 * character takes six vertices, so the size divided by six counts the characters drawn.
 */
#include "engine/canvas/text_layout.h"
#include "engine/text.h"
#include "engine/ui_mesh.h"
#include "tests/engine/canvas/canvas_fixture.h"

#include <gmock/gmock.h>

namespace {

using namespace eng;
using canvas::TextLayout;
using canvas::TextSetting;

struct TextTest : CanvasTest {
    Ref<Text> make(std::string_view text, int size, const glm::vec2& room) const {
        const auto made = Object::create("text", &canvas->object())->add<Text>(text, size);
        made->rectangle().setSizeDelta(room);
        return made;
    }
    /// What each line holds, as it was written.
    static std::vector<std::string> lines(const std::string& text, float width, float height = 1000,
                                          bool cut = false) {
        TextSetting setting;
        setting.face = &defaultFont()->face();
        setting.fontSize = 20;
        setting.overflowsDown = !cut;
        TextLayout layout;
        layout.read(text, setting);
        layout.arrange(setting, {width, height});
        const std::u32string all = toUtf32(text);
        std::vector<std::string> found;
        // A line's first and end count code points of the written text, so the UTF-8 input is
        // widened before slicing; cutting bytes at these offsets would split letters such as Đ.
        for (const TextLayout::Line& line : layout.lines()) {
            found.push_back(fromUtf32(std::u32string_view(all).substr(
                static_cast<std::size_t>(line.first), static_cast<std::size_t>(line.end - line.first))));
        }
        return found;
    }
    static float width(std::string_view text) {
        TextSetting setting;
        setting.face = &defaultFont()->face();
        setting.fontSize = 20;
        TextLayout layout;
        layout.read(text, setting);
        return layout.unwrappedWidth(setting);
    }
};

TEST_F(TextTest, BreaksAtSpacesAndInsideOnlyOverlongWords) {
    using testing::ElementsAre;
    // Measured with the same font and one unit wider than the two words. The space after Xanh
    // doesn't count against the room: it stays at the end of the first line.
    const float room = width("Đội Xanh") + 1;
    EXPECT_THAT(lines("Đội Xanh thắng", room), ElementsAre("Đội Xanh ", "thắng"));
    EXPECT_THAT(lines("Đội\nXanh", room), ElementsAre("Đội", "Xanh"));
    // The rest of a cut word shares its line with what follows: after nghiên and gnghiê, the
    // remaining ng still has room for the next word.
    EXPECT_THAT(lines("nghiêngnghiêng a", width("nghiên") + 1), ElementsAre("nghiên", "gnghiê", "ng a"));
    // No line fits less than one letter, and none is lost.
    EXPECT_THAT(lines("ồ ễ", 2), ElementsAre("ồ ", "ễ"));
    // Too high: the last lines go, the first one stays.
    EXPECT_THAT(lines("a\nb\nc", 100, 55, true), ElementsAre("a", "b"));
    EXPECT_THAT(lines("a\nb\nc", 100, 5, true), ElementsAre("a"));
}

TEST_F(TextTest, ReadsOnlyTheTagsItKnows) {
    const auto letters = [&](std::string_view text) { return make(text, 20, {600, 100})->mesh().size() / 6; };
    EXPECT_EQ(letters("a b\nc"), 3u);
    EXPECT_EQ(letters("<b>a</b><size=30>b</size><color=#FF0000>c</color>"), 3u);
    // An unknown name, a colour not given as hex digits and a tag without its closing bracket
    // print as plain text, brackets included.
    EXPECT_EQ(letters("<Đội>"), 5u);
    EXPECT_EQ(letters("<color=red>"), 11u);
    EXPECT_EQ(letters("<b"), 2u);
    const auto mesh = make("a<color=#FF0000>b</color>c", 20, {600, 100})->mesh();
    EXPECT_EQ(mesh[0].color, (Pixel{255, 255, 255, 255}));
    EXPECT_EQ(mesh[6].color, (Pixel{255, 0, 0, 255}));
    EXPECT_EQ(mesh[12].color, (Pixel{255, 255, 255, 255}));
}

TEST_F(TextTest, TagsFromOtherPlayersPrintLiterally) {
    // Names that are a tag, hold one, or complete one that the line around them begins.
    for (const std::string name : {"<b>x</b>", "<size=90>x", "b>x", "/color>x", "<<b>b>"}) {
        const auto text = make("<" + literal(name), 20, {600, 100});
        // Starts at one for the bracket put in front. The names are ASCII, so counting bytes other
        // than spaces gives the glyphs expected when nothing is taken as a tag.
        std::size_t seen = 1;
        for (const char c : name) seen += c != ' ';
        EXPECT_EQ(text->mesh().size() / 6, seen) << name;
    }
}

TEST_F(TextTest, BestFitIsTheLargestSizeThatFits) {
    const auto text = make("Sẵn sàng", 20, {200, 40});
    text->setBestFit(10, 60);
    const int fitted = text->shownFontSize();
    EXPECT_GT(fitted, 20);
    // Best fit picks the size from the room, so it is off while fits tries sizes of its own. One
    // size above the found one must fail, or it wasn't the largest.
    text->clearBestFit();
    const auto fits = [&](int size) {
        text->setFontSize(size);
        return text->preferredWidth() <= 200.02f && text->preferredHeight() <= 40.02f;
    };
    EXPECT_TRUE(fits(fitted));
    EXPECT_FALSE(fits(fitted + 1));
    text->setBestFit(18, 30);
    text->rectangle().setSizeDelta({20, 10});
    EXPECT_EQ(text->shownFontSize(), 18);
}

TEST_F(TextTest, EveryCharacterOfTheGameHasAGlyph) {
    // clang-format off
    const std::u32string signs = toUtf32("ăâđêôơưĂÂĐÊÔƠƯẤẦẨẪẬẮẰẲẴẶẾỀỂỄỆỐỒỔỖỘỚỜỞỠỢỨỪỬỮỰỲỴỶỸ"
                                         "•—★✓✕×▶◀▲▼▾▸●○◎◌◆◇⚡═→←↔⇄➤☑☐∞⚑↺↻⊕⬆☁🔄📩🔴🟢📢📣🔒🔍🧍🎲");
    // clang-format on
    for (const char* name : {"Fonts/LumivexVN", "Fonts/LumivexDisplayVN", ""}) {
        const Ref<Font> font = *name ? resourceFont(name) : defaultFont();
        ASSERT_TRUE(font) << name;
        // A letter that resolves to the same file and glyph as U+FFFD has no glyph of its own. The
        // empty name in the list selects the default font.
        const auto missing = font->face().shape(0xfffd);
        for (const char32_t letter : signs) {
            const canvas::GlyphShape& shape = font->face().shape(letter);
            EXPECT_TRUE(shape.file && !shape.blank && shape.advance > 0 &&
                        (shape.file != missing.file || shape.glyph != missing.glyph))
                << fromUtf32({&letter, 1});
        }
    }
}

TEST_F(TextTest, CombiningMarksAreDrawnAsOneGlyph) {
    EXPECT_EQ(make("e\u0302\u0301", 20, {600, 100})->mesh().size(), 6u);
}

TEST_F(TextTest, CaretsLieBetweenCharacters) {
    const auto text = make("a😀b", 20, {600, 100});
    // The emoji takes two positions, as in UTF-16, so 2 would lie inside it and is left out.
    EXPECT_LT(text->caret(0).x, text->caret(1).x);
    EXPECT_LT(text->caret(1).x, text->caret(3).x);
    EXPECT_LT(text->caret(3).x, text->caret(4).x);
    for (const int position : {0, 1, 3, 4}) {
        const glm::vec3 at = text->caret(position);
        // A caret is an x and two vertical ends, so this point lies halfway up the bar and just
        // right of it.
        EXPECT_EQ(text->positionAt({at.x + 0.1f, (at.y + at.z) / 2}), position);
    }
}

} // namespace
