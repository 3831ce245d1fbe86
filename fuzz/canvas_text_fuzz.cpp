
/*
 * Lays out arbitrary text with settings taken from the input, then checks that the lines are in
 * order and within the glyphs. A second part checks the escaping by counting glyphs with tags on
 * and off.
 */
#include "engine/canvas/text_layout.h"

#include <cstdio>
#include <cstdlib>

namespace {
// The default argument is evaluated at the call, so the message names the line of the failed
// check.
void expect(bool good, int line = __builtin_LINE()) {
    if (good) return;
    std::fprintf(stderr, "canvas_text_fuzz.cpp:%d does not hold\n", line);
    std::abort();
}
} // namespace

/// Any text from other players can be laid out, and contains no tag once it is escaped.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    using namespace eng;
    // Three bytes are settings, and at least one is left for the text.
    if (size < 4) return 0;
    static Font::Face face({});
    canvas::TextSetting setting;
    setting.face = &face;
    setting.fontSize = static_cast<float>(data[0] % 40 + 1);
    setting.bestFitMax = data[1] % 60;
    setting.overflowsDown = data[2] & 1;
    const std::string_view text(reinterpret_cast<const char*>(data) + 3, size - 3);
    canvas::TextLayout layout;
    layout.read(text, setting);
    layout.arrange(setting, {data[1], data[2]});
    int end = 0;
    for (const auto& line : layout.lines()) {
        expect(line.first >= end && line.end >= line.first);
        end = line.end;
    }
    expect(end <= static_cast<int>(layout.glyphs().size()));

    // Only the final <b> is a tag. With tags off its three characters become glyphs, hence the
    // difference of exactly 3; a tag surviving in the escaped text would make it larger.
    const std::string shown = "<" + literal(text) + "<b>";
    layout.read(shown, setting);
    const std::size_t read = layout.glyphs().size();
    setting.tags = false;
    layout.read(shown, setting);
    expect(layout.glyphs().size() == read + 3);
    return 0;
}
