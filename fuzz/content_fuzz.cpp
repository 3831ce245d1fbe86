/*
 * Runs one content reader per input, chosen by the first byte, on the bytes that follow. Most
 * readers must cope with damaged data by themselves; only the skeleton and clip readers may throw
 * a runtime_error. Parsed meshes are also checked, because a triangle corner outside its vertices
 * would be read out of bounds later.
 */
#include "content/archive_store.h"
#include "content/formats/image_decoder.h"
#include "content/formats/parsed_mesh.h"
#include "content/maps/map_script.h"
#include "content/pde_mini_json.h"
#include "fuzz/content_readers.h"
#include "fuzz/sample_game.h"
#include "models/animation/animation_data.h"

#include <cstdlib>
#include <stdexcept>

namespace {

/// The animation readers refuse a damaged file by an exception, which their library catches.
template <class Read> void Refusable(Read read) {
    try {
        read();
    } catch (const std::runtime_error&) {
        // Refused.
    }
}

} // namespace

/// The first byte chooses the reader. None of them may fail.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size == 0) return 0;
    const eng::ByteView bytes{data + 1, size - 1};
    const std::string text = eng::textOf(bytes);
    // Count is 9, so any byte maps to a reader: 10 % 9 = 1 chooses Dds. Changing the enumeration's
    // order changes which reader a saved input reaches.
    switch (static_cast<ContentReader>(data[0] % static_cast<int>(ContentReader::Count))) {
    case ContentReader::Mesh: {
        const auto mesh = lumivex::ParseBinaryMesh(bytes);
        if (!mesh) break;
        for (const auto& piece : mesh->Submeshes) {
            for (const int corner : piece.Triangles) {
                // The sign is tested first, since a negative corner would turn into a huge number
                // in the cast.
                if (corner < 0 || static_cast<std::size_t>(corner) >= piece.Vertices.size()) std::abort();
            }
        }
        break;
    }
    case ContentReader::Dds:
        // The decoder's result is passed on unchecked, so Downscale also has to accept what a
        // refused image yields.
        lumivex::Downscale(lumivex::TryDecodeDds(bytes), 64);
        break;
    case ContentReader::Tga:
        lumivex::Downscale(lumivex::TryDecodeTga(bytes), 64);
        break;
    case ContentReader::MapScript: {
        lumivex::MapLevelRecord record;
        lumivex::TryParseLua51MapScript(bytes, record);
        break;
    }
    case ContentReader::MapVisuals:
        // Every name is accepted, so that no visual is dropped by the lookup.
        lumivex::ParseLevelVisuals(bytes, "level13", [](std::string_view) { return true; });
        break;
    case ContentReader::Skeleton:
        Refusable([&] { lumivex::ParseSkeletonBytes(bytes); });
        break;
    case ContentReader::Clip:
        Refusable([&] { lumivex::ParseAnimBytes(bytes, "clip"); });
        break;
    case ContentReader::Bundle:
        // Mounting alone doesn't cover reading an entry, so one fixed path is loaded afterwards.
        // An input reaches the unpacking only if its bundle holds that path.
        SampleContent().Archives().MountRawVirtualBundleBytes(bytes, "fuzz");
        SampleContent().Archives().LoadRawUnpacked("mesh/seed.mesh.cache", false);
        break;
    // The remainder is never Count, so this branch serves Json alone.
    default: {
        const lumivex::JsonValue value = lumivex::PdeMiniJson::Deserialize(text);
        // Each member is asked for an integer whatever it holds, so the conversion must cope with
        // text, lists and nested objects.
        for (const auto& member : value.Members()) member.Value.Integer();
        eng::OrderedMap<std::string> pairs;
        lumivex::ParseSimpleJsonDictionaryText(text, pairs, true);
        lumivex::ExtractJsonVersionInt(text);
    }
    }
    return 0;
}
