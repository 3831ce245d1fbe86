/*
 * Works on UTF-8 text by letters: it decodes and encodes code points, measures and cuts in UTF-16
 * units, changes case, composes accents, compares without case and trims. Code points are read
 * through `next`, which turns malformed bytes into U+FFFD, and written through `appendUtf8`. Case
 * changes search sorted runs, while composing splits letters up, sorts their marks and joins them
 * again with hash maps built on first use and shared from then on. The caseless comparisons try
 * plain bytes first and build `folded` keys only where accents or non-ASCII letters can change the
 * answer.
 */
#include "engine/text/letters.h"
#include "engine/text.h"

#include <algorithm>
#include <iterator>
#include <unordered_map>

namespace eng {
namespace {

constexpr char32_t kReplacement = 0xfffd;

/// Decodes the code point at `at` and advances past it. Each invalid byte sequence counts as one character.
char32_t next(std::string_view text, std::size_t& at) {
    const auto byte = [&](std::size_t i) { return static_cast<std::uint8_t>(text[i]); };
    // At least one byte is consumed on every call, so loops over malformed text still end. `at`
    // must be below the size on entry.
    const std::uint8_t first = byte(at++);
    if (first < 0x80) return first;
    int more = 0;
    char32_t letter = 0;
    std::uint8_t low = 0x80,
                 high = 0xbf; // valid range of the second byte; excludes overlong forms and surrogates
    if (first >= 0xc2 && first <= 0xdf) {
        more = 1;
        // For é, 0xc3 0xa9, this leaves 0x03, and the loop below makes 0x03 << 6 | 0x29 = 0xe9.
        letter = first & 0x1f;
    } else if (first >= 0xe0 && first <= 0xef) {
        more = 2;
        letter = first & 0x0f;
        if (first == 0xe0) low = 0xa0;
        if (first == 0xed) high = 0x9f;
    } else if (first >= 0xf0 && first <= 0xf4) {
        more = 3;
        letter = first & 0x07;
        if (first == 0xf0) low = 0x90;
        if (first == 0xf4) high = 0x8f;
    } else {
        // Continuation bytes, 0xc0, 0xc1 and bytes above 0xf4 can't start a letter.
        return kReplacement;
    }
    for (; more > 0; --more) {
        // The offending byte is not consumed but decoded afresh by the next call, so in 0xc3 0x41
        // the "A" survives.
        if (at >= text.size() || byte(at) < low || byte(at) > high) return kReplacement;
        letter = letter << 6 | (byte(at++) & 0x3f);
        // The narrowed range applies to the second byte only.
        low = 0x80;
        high = 0xbf;
    }
    return letter;
}

bool ascii(std::string_view text) {
    return std::all_of(text.begin(), text.end(), [](char c) { return static_cast<signed char>(c) >= 0; });
}

char lowerAscii(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }
char upperAscii(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c; }

// Finds the first run that ends at or after the letter, which needs the runs sorted and free of
// overlaps. A letter in a gap, or between the steps of a run, comes back unchanged: 0x0102 becomes
// 0x0103 by the run from 0x0100, but 0x0101 stays.
template <std::size_t N> char32_t otherCase(const detail::CaseRun (&runs)[N], char32_t letter) {
    const auto* run = std::lower_bound(std::begin(runs), std::end(runs), letter,
                                       [](const detail::CaseRun& r, char32_t l) { return r.last < l; });
    if (run == std::end(runs) || letter < run->first || (letter - run->first) % run->step != 0) return letter;
    // A negative offset wraps around in unsigned arithmetic and still lands right: 0x0178 - 121 =
    // 0xff.
    return letter + run->offset;
}

template <std::size_t N>
std::string changeCase(std::string_view text, const detail::CaseRun (&runs)[N], char (*plain)(char)) {
    std::string out;
    out.reserve(text.size());
    for (std::size_t at = 0; at < text.size();) {
        if (static_cast<signed char>(text[at]) >= 0) {
            out += plain(text[at++]);
            continue;
        }
        const std::size_t from = at;
        const char32_t letter = next(text, at);
        const char32_t changed = otherCase(runs, letter);
        // Copying the source bytes keeps malformed sequences as they were; encoding the decoded
        // letter would turn them into U+FFFD.
        if (changed == letter)
            out.append(text, from, at - from);
        else
            appendUtf8(out, changed);
    }
    return out;
}

int rankOf(char32_t letter) {
    if (letter < 0x300 || letter > 0x36f) return 0;
    for (const detail::MarkRank& r : detail::kMarkRanks) {
        if (letter >= r.first && letter <= r.last) return r.rank;
    }
    return 0;
}

/// Composition and decomposition tables.
struct MarkedLetters {
    std::unordered_map<std::uint64_t, char32_t> whole; ///< by mark and base letter
    // By composed letter: its base, which may carry a mark itself, and the mark taken off.
    std::unordered_map<char32_t, std::pair<char32_t, char32_t>> parts;

    MarkedLetters() {
        for (const detail::Marked& m : detail::kMarked) {
            // Stops at the terminating zero of `plain`, so `marked` must be just as long.
            for (int i = 0; m.plain[i]; ++i) {
                whole[std::uint64_t{m.mark} << 32 | m.plain[i]] = m.marked[i];
                parts[m.marked[i]] = {m.plain[i], m.mark};
            }
        }
    }
    static const MarkedLetters& all() {
        // Never destroyed, so it can still be used while other static objects are torn down.
        static const auto* made = new MarkedLetters;
        return *made;
    }
};

/// 0 when there is no such letter.
char32_t withMark(char32_t letter, char32_t mark) {
    const auto& whole = MarkedLetters::all().whole;
    const auto found = whole.find(std::uint64_t{mark} << 32 | letter);
    return found == whole.end() ? 0 : found->second;
}

// Recurses into the base until it has no parts, so marks come out innermost first: ậ splits into ạ
// and U+0302, then ạ into a and U+0323, giving a, U+0323, U+0302.
void appendDecomposed(std::u32string& out, char32_t letter) {
    const auto& parts = MarkedLetters::all().parts;
    const auto found = parts.find(letter);
    if (found == parts.end()) {
        // Deprecated Vietnamese tone marks map to the standard ones.
        out += letter == 0x340 ? U'\u0300' : letter == 0x341 ? U'\u0301' : letter;
        return;
    }
    appendDecomposed(out, found->second.first);
    out += found->second.second;
}

/// Combining marks begin with 0xcc or 0xcd in UTF-8; a string without them is composed already.
bool hasMarks(std::string_view text) {
    // 0xcd also begins U+0370 to U+037f, which are no marks; such text merely takes the slower
    // path.
    return text.find('\xcc') != std::string_view::npos || text.find('\xcd') != std::string_view::npos;
}

/// A comparison key that ignores case and normalization form.
std::string folded(std::string_view text) {
    // Recomposed, since some letters exist only in lower case.
    return hasMarks(text) ? composed(lower(composed(text))) : lower(text);
}

bool equalPlain(std::string_view a, std::string_view b) {
    return a.size() == b.size() && std::equal(a.begin(), a.end(), b.begin(),
                                              [](char x, char y) { return lowerAscii(x) == lowerAscii(y); });
}

bool isSpace(char32_t c) {
    return (c >= 0x09 && c <= 0x0d) || c == 0x20 || c == 0x85 || c == 0xa0 || c == 0x1680 ||
           (c >= 0x2000 && c <= 0x200a) || c == 0x2028 || c == 0x2029 || c == 0x202f || c == 0x205f ||
           c == 0x3000;
}

} // namespace

void appendUtf8(std::string& text, char32_t letter) {
    // Surrogates and values beyond Unicode have no UTF-8 form.
    if (letter > 0x10ffff || (letter >= 0xd800 && letter < 0xe000)) letter = kReplacement;
    const auto add = [&](char32_t byte) { text += static_cast<char>(byte); };
    if (letter < 0x80) {
        add(letter);
    } else if (letter < 0x800) {
        add(0xc0 | letter >> 6);
        add(0x80 | (letter & 0x3f));
    } else if (letter < 0x10000) {
        add(0xe0 | letter >> 12);
        add(0x80 | (letter >> 6 & 0x3f));
        add(0x80 | (letter & 0x3f));
    } else {
        add(0xf0 | letter >> 18);
        add(0x80 | (letter >> 12 & 0x3f));
        add(0x80 | (letter >> 6 & 0x3f));
        add(0x80 | (letter & 0x3f));
    }
}

std::u32string toUtf32(std::string_view text) {
    std::u32string out;
    // A letter takes at least one byte, so the byte count is always enough.
    out.reserve(text.size());
    for (std::size_t at = 0; at < text.size();) out += next(text, at);
    return out;
}

std::string fromUtf32(std::u32string_view text) {
    std::string out;
    out.reserve(text.size());
    for (const char32_t letter : text) appendUtf8(out, letter);
    return out;
}

bool validUtf8(std::string_view text) {
    for (std::size_t at = 0; at < text.size();) {
        if (static_cast<signed char>(text[at]) >= 0) {
            ++at;
            continue;
        }
        const std::size_t from = at;
        // A literal U+FFFD in the input is valid, and three bytes long.
        if (next(text, at) == kReplacement && text.substr(from, 3) != "\xef\xbf\xbd") return false;
    }
    return true;
}

int length16(std::string_view text) {
    int units = 0;
    // Letters above 0xffff are surrogate pairs in UTF-16 and count twice; a malformed sequence
    // counts once, as U+FFFD.
    for (std::size_t at = 0; at < text.size();) units += next(text, at) > 0xffff ? 2 : 1;
    return units;
}

std::string left16(std::string_view text, int units) { return part16(text, 0, units); }

// Cuts between whole letters only: one whose surrogate pair straddles either edge is left out.
// With "a😀b", start 0 and 2 units give "a", and start 2 and 2 units give "b". A negative start
// counts as 0 without shortening the length.
std::string part16(std::string_view text, int start, int units) {
    if (units <= 0) return {};
    // In 64 bits, so that a huge `units` can't overflow the sum.
    const std::int64_t first = std::max(start, 0), end = first + units;
    std::int64_t position = 0;
    std::size_t from = text.size(), at = 0;
    while (at < text.size()) {
        const std::size_t here = at;
        // `here` only grows, so the minimum keeps the first letter at or behind the start.
        if (position >= first) from = std::min(from, here);
        const int size = next(text, at) > 0xffff ? 2 : 1;
        if (position + size > end) {
            at = here;
            break;
        }
        position += size;
    }
    return from < at ? std::string(text.substr(from, at - from)) : std::string();
}

std::string composed(std::string_view text) {
    // Text without marks returns byte for byte, whereas the path below re-encodes malformed bytes
    // as U+FFFD.
    if (!hasMarks(text)) return std::string(text);
    // Decompose first: a letter may carry one mark already and get another of a lower rank.
    std::u32string letters;
    for (const char32_t letter : toUtf32(text)) appendDecomposed(letters, letter);
    std::u32string out;
    out.reserve(letters.size());
    for (std::size_t i = 0; i < letters.size();) {
        std::size_t end = i + 1;
        while (end < letters.size() && rankOf(letters[end]) != 0) ++end;
        // Text may open with a mark that has no base; that mark is then sorted along with the
        // rest.
        const std::size_t marks = rankOf(letters[i]) != 0 ? i : i + 1;
        std::stable_sort(letters.begin() + static_cast<std::ptrdiff_t>(marks),
                         letters.begin() + static_cast<std::ptrdiff_t>(end),
                         [](char32_t a, char32_t b) { return rankOf(a) < rankOf(b); });
        char32_t base = letters[i];
        const std::size_t position = out.size();
        out += base;
        int blocked = 0; // the rank of the last uncomposed mark, which blocks others of the same rank
        for (std::size_t m = i + 1; m < end; ++m) {
            const int rank = rankOf(letters[m]);
            // x, U+0301, U+0307 stays as it is: no letter joins x and U+0301, and that mark then
            // blocks U+0307 of equal rank, although ẋ exists.
            const char32_t whole = rank > blocked ? withMark(base, letters[m]) : 0;
            if (whole) {
                base = whole;
            } else {
                out += letters[m];
                blocked = rank;
            }
        }
        // The base was only a placeholder until all marks of its group had been tried.
        out[position] = base;
        i = end;
    }
    return fromUtf32(out);
}

std::string lower(std::string_view text) { return changeCase(text, detail::kLower, lowerAscii); }
// Maps one letter to one letter, so ß, which has no single capital in the table, stays.
std::string upper(std::string_view text) { return changeCase(text, detail::kUpper, upperAscii); }

bool equalCaseless(std::string_view a, std::string_view b) {
    if (equalPlain(a, b)) return true;
    // No non-ASCII letter folds to ASCII, so if either side is pure ASCII the failed plain
    // comparison is final.
    return !ascii(a) && !ascii(b) && folded(a) == folded(b);
}

bool containsCaseless(std::string_view text, std::string_view part) {
    if (part.empty()) return true;
    // Marks rule out the byte search: "cafe" followed by U+0301 is "café" and must not contain
    // "cafe".
    if (ascii(part) && !hasMarks(text)) {
        return std::search(text.begin(), text.end(), part.begin(), part.end(),
                           [](char x, char y) { return lowerAscii(x) == lowerAscii(y); }) != text.end();
    }
    return folded(text).find(folded(part)) != std::string::npos;
}

bool startsWithCaseless(std::string_view text, std::string_view start) {
    if (ascii(start) && !hasMarks(text))
        return text.size() >= start.size() && equalPlain(text.substr(0, start.size()), start);
    return folded(text).starts_with(folded(start));
}

bool endsWithCaseless(std::string_view text, std::string_view end) {
    if (ascii(end) && !hasMarks(text))
        return text.size() >= end.size() && equalPlain(text.substr(text.size() - end.size()), end);
    return folded(text).ends_with(folded(end));
}

std::string trim(std::string_view text) {
    // Most strings end in ASCII and needn't be scanned for wide spaces.
    const auto plain = [](char c) { return static_cast<signed char>(c) >= 0; };
    // Only an ASCII byte is a letter by itself. The last byte of à is 0xa0 and must not pass for a
    // no-break space.
    while (!text.empty() && plain(text.back()) && isSpace(static_cast<char32_t>(text.back())))
        text.remove_suffix(1);
    std::size_t first = 0;
    // `first` moves only after a space was decoded, so it stops in front of the first other
    // letter.
    for (std::size_t at = 0; at < text.size() && isSpace(next(text, at));) first = at;
    text.remove_prefix(first);
    if (text.empty() || plain(text.back())) return std::string(text);

    std::size_t last = 0;
    for (std::size_t at = 0; at < text.size();) {
        // Scans forwards and remembers the end of the last letter that is no space.
        if (!isSpace(next(text, at))) last = at;
    }
    return std::string(text.substr(0, last));
}

bool blank(std::string_view text) {
    for (std::size_t at = 0; at < text.size();) {
        if (!isSpace(next(text, at))) return false;
    }
    return true;
}

} // namespace eng
