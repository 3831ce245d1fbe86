/*
 * Feeds arbitrary text to the JSON reader for a record with numbers, texts, lists, an optional and
 * a nested record, then checks that writing, reading and writing again gives the same text.
 */
#include "engine/record.h"

#include <cstdlib>

struct Inner {
    std::string Name;
    double Number = 0;
};
ENG_RECORD(Inner, Name, Number)
struct Outer {
    std::string a;
    std::int64_t b = 1;
    std::uint64_t c = 2;
    std::uint8_t d = 3;
    float e = 4;
    bool f = true;
    std::vector<Inner> g;
    std::optional<Inner> h;
    std::vector<std::string> i;
    glm::vec3 j{0};
};
ENG_RECORD(Outer, a, b, c, d, e, f, g, h, i, j)

/// What was read can be written, and reads back as the same.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // Only JsonError counts as a refusal; another exception type escapes and ends the run.
    try {
        const auto record = eng::fromJson<Outer>({reinterpret_cast<const char*>(data), size});
        if (!record) return 0;
        const std::string text = eng::toJson(*record);
        if (eng::toJson(*eng::fromJson<Outer>(text)) != text) std::abort();
    } catch (const eng::JsonError&) {
    }
    return 0;
}
