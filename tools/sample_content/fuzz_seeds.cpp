/*
 * Builds small samples in memory with the same writers that make the sample content, and stores
 * each as a numbered file in the folder of its fuzz target. The format samples come first, then
 * random room messages, and finally cards taken from a data manager that is pointed at the
 * finished package. That last step changes the global file folders and the scene, so it comes
 * after everything that needs neither.
 */
#include "tools/sample_content/fuzz_seeds.h"

#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "content/game_mode.h"
#include "content/occupation.h"
#include "engine/random.h"
#include "engine/record.h"
#include "tools/sample_content/formats/bundle_file.h"
#include "tools/sample_content/formats/cache_file.h"
#include "tools/sample_content/formats/effect_file.h"
#include "tools/sample_content/formats/image_file.h"
#include "tools/sample_content/formats/lua_script_file.h"
#include "tools/sample_content/formats/mesh_file.h"
#include "tools/sample_content/formats/skeleton_file.h"
#include "tools/sample_content/package.h"

#include "fuzz/content_readers.h"

#include <fmt/format.h>

namespace sample {

void WriteFuzzSeeds(const std::string& packageFolder, const std::string& seedFolder) {
    int count = 0;
    // The counter is shared by all targets, so numbers are unique across folders but not
    // consecutive within one.
    const auto write = [&](std::string_view target, eng::ByteView bytes) {
        WriteFile(seedFolder, fmt::format("{}/sample_{}", target, ++count), bytes);
    };
    // The first byte holds the reader's number and the rest is its input, so the numbering of
    // ContentReader is part of the seed format.
    const auto writeContent = [&](ContentReader reader, eng::ByteView bytes) {
        write("content_fuzz", eng::ByteWriter().add(static_cast<std::uint8_t>(reader)).add(bytes).bytes());
    };

    const eng::Bytes mesh = PaletteMesh(Box(glm::vec3(1), 0)).Bytes();
    const eng::Bytes script = LuaScript()
                                  .Method("SetMapInfo", {0.0, 0.0, 60.0, 80.0})
                                  .Call("SetSunDirection", {glm::vec3(0, 1, 0)})
                                  .Chunk();
    // One mesh serves three purposes: bare for the mesh reader, packed as an archive, and packed
    // as an entry of both bundles.
    const NamedBytes entries{{"mesh/seed.mesh.cache", PackedCache(mesh)}};
    writeContent(ContentReader::Mesh, mesh);
    writeContent(ContentReader::Tga, TgaFile(eng::Bitmap(4, 4)));
    writeContent(ContentReader::MapScript, script);
    writeContent(ContentReader::MapVisuals, script);
    writeContent(ContentReader::Skeleton,
                 SkeletonFile({{.name = "root"}, {.name = "chest", .parent = 0, .position = {0, 1, 0}}}));
    writeContent(ContentReader::Clip, ClipFile({{"root", {{}, {.position = {0, 1, 0}}}}}));
    writeContent(ContentReader::Bundle, PlainBundle(entries));
    const eng::Bytes container =
        ContainerBundle({{"seed.json", {'{', '}'}}}, entries, {{"ui/known.tga", 12}});
    writeContent(ContentReader::Bundle, container);
    write("pack_fuzz", container);
    // The same container again in compressed form, so that seeds exist for both.
    write("pack_fuzz", eng::gzip(container));
    write("archive_fuzz", PackedCache(mesh));
    write("effect_fuzz", EffectFile({{},
                                     {.kind = Emitter::Kind::Trail,
                                      .quota = 8,
                                      .countOverTime = {{0, 1}, {1, 4}},
                                      .sizeOverLife = {{0, 1}, {1, 0}}}}));

    // Without long seeds, the fuzzer would try inputs of a few bytes for hours. One for each mode and seat.
    eng::Random random(1);
    // A fixed seed for the generator makes each run repeat the same bytes. The first byte combines
    // seat and mode: mode 2 gives 2 in one round and 130 in the other. The two rounds stay
    // distinct while there are at most 128 modes.
    for (const std::size_t seat : {0, 128}) {
        for (std::size_t mode = 0; mode < lumivex::kPlayedModes.size(); ++mode) {
            eng::Bytes messages(600);
            for (std::uint8_t& byte : messages) byte = static_cast<std::uint8_t>(random.range(0, 256));
            messages[0] = static_cast<std::uint8_t>(seat + mode);
            write("room_message_fuzz", messages);
        }
    }

    // The folders must be set before the data manager exists, because this is the only place where
    // it learns of the package.
    eng::files::setFolders(eng::files::path(seedFolder, "data"), packageFolder);
    const auto content = eng::Object::create("Content")->add<lumivex::LumivexDataManager>();
    for (const lumivex::Occupation occupation : lumivex::kOccupations)
        write("avatar_card_fuzz",
              eng::bytesOf(eng::toJson(*content->Cards().GetDefaultCardForOccupation(occupation, -1, 0, 0))));
    // Removes the "Content" object, so content must not be used after this.
    eng::clearScene();
}

} // namespace sample
