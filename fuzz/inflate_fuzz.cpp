/*
 * Checks that decompression keeps to its size limit, and that gzip and Base64 output decodes back
 * to the bytes it was made from.
 */
#include "engine/store.h"

#include <cstdlib>

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const eng::ByteView bytes(data, size);
    constexpr std::uint64_t kLimit = 1 << 20;
    const auto out = eng::inflate(bytes, kLimit);
    if (out && out->size() > kLimit) std::abort();
    // The limit equals the expected size exactly, so inflating has to accept output that just
    // reaches it.
    const auto same = eng::inflate(eng::gzip(bytes), size);
    if (!same || eng::textOf(*same) != eng::textOf(bytes)) std::abort();
    const auto plain = eng::fromBase64(eng::textOf(bytes));
    if (plain && eng::fromBase64(eng::base64(*plain)) != plain) std::abort();
    return 0;
}
