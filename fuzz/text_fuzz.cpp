/*
 * Checks laws of the text functions on arbitrary bytes: parts join up again, encodings reverse,
 * and normalising twice changes nothing more. Each law goes through one helper that aborts when it
 * fails.
 */
#include "engine/text.h"

#include <cstdio>
#include <cstdlib>

namespace {
// The default argument is evaluated at the call, so the message names the line of the failed
// check.
void expect(bool good, int line = __builtin_LINE()) {
    if (good) return;
    std::fprintf(stderr, "text_fuzz.cpp:%d does not hold\n", line);
    std::abort();
}
} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    using namespace eng;
    if (size < 2) return 0;
    // The first byte is a cut from 0 to 255 and the rest is the text, hence the minimum of two
    // bytes.
    const int cut = data[0];
    const std::string_view text(reinterpret_cast<const char*>(data) + 1, size - 1);
    const std::string left = left16(text, cut);
    expect(length16(left) <= cut && text.starts_with(left));
    // The rest starts at the length really taken, which may be less than the cut.
    const std::string rest = part16(text, length16(left));
    expect(left + rest == text);
    expect(fromUtf32(toUtf32(text)) == text || !validUtf8(text));
    const std::string whole = composed(text);
    expect(composed(whole) == whole);
    expect(lower(lower(text)) == lower(text));
    expect(!validUtf8(text) || (equalCaseless(text, whole) && containsCaseless(text, whole)));
    expect(trim(trim(text)) == trim(text));
    expect(percentDecoded(percentEncoded(text)) == text);
    expect(join(split(text, ','), ",") == text);
    for (const std::string& shown : {format(text, 1234567, -0.5f, text), format("{0}{1:N0}", text, cut)})
        expect(shown.size() < 100 * size + 1000);
    if (const auto number = parseDouble(text)) expect(parseDouble(shortest(*number)) == number);
    if (const auto number = parseFloat(text)) expect(parseFloat(shortest(*number)) == number);
    return 0;
}
