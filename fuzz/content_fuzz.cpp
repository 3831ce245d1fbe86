// Builds: content/formats/parsed_mesh.cpp content/formats/half_float.cpp content/formats/picture_decoder.cpp
// Builds: content/maps/level_visuals_reader.cpp content/maps/map_facts_reader.cpp
// Builds: content/pde_mini_json.cpp engine/text/*.cpp engine/space.cpp
// Builds: engine/storage/files.cpp engine/storage/resources.cpp
#include "content/formats/parsed_mesh.h"
#include "content/formats/picture_decoder.h"
#include "content/maps/map_script.h"
#include "content/pde_mini_json.h"

#include <cstdlib>

/// The first byte chooses the reader. None of them may fail.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size == 0) return 0;
    const eng::ByteView bytes{data + 1, size - 1};
    const std::string text = eng::textOf(bytes);
    switch (data[0] % 6) {
    case 0: {
        const auto mesh = lumivex::ParseBinaryMesh(bytes);
        if (!mesh) break;
        for (const auto& piece : mesh->Submeshes) {
            for (const int corner : piece.Triangles) {
                if (corner < 0 || static_cast<std::size_t>(corner) >= piece.Vertices.size()) std::abort();
            }
        }
        break;
    }
    case 1:
        lumivex::Downscale(lumivex::TryDecodeDds(bytes), 64);
        break;
    case 2:
        lumivex::Downscale(lumivex::TryDecodeTga(bytes), 64);
        break;
    case 3: {
        lumivex::MapLevelRecord record;
        lumivex::TryParseLua51MapScript(bytes, record);
        break;
    }
    case 4:
        lumivex::ParseLevelVisuals(bytes, "level13", [](std::string_view) { return true; });
        break;
    default: {
        const lumivex::JsonValue value = lumivex::PdeMiniJson::Deserialize(text);
        for (const auto& member : value.Members()) member.Value.Integer();
        eng::OrderedMap<std::string> pairs;
        lumivex::ParseSimpleJsonDictionaryText(text, pairs, true);
        lumivex::ExtractJsonVersionInt(text);
    }
    }
    return 0;
}
