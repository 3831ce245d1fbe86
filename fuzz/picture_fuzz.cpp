// Builds: engine/graphics/picture.cpp
#include "engine/texture.h"

#include <cstdlib>

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const eng::Picture picture = eng::decodePicture({data, size});
    if (picture.width < 0 || picture.height < 0 || picture.width > 4096 || picture.height > 4096)
        std::abort();
    // There is one element per pixel. Negative sides were ruled out above, so the casts cannot
    // wrap.
    if (picture.pixels.size() !=
        static_cast<std::size_t>(picture.width) * static_cast<std::size_t>(picture.height))
        std::abort();
    // Only pictures of up to 65536 pixels, such as 256 by 256, take the slower round trip.
    if (picture.empty() || picture.pixels.size() > 1 << 16) return 0;
    // What was read can be written and read again.
    if (eng::decodePicture(eng::encodePng(picture)).pixels != picture.pixels) std::abort();
    return 0;
}
