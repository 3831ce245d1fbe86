/*
 * Gives tests a full set of catalogs over one archive held in memory. Construction sets the listed
 * configurations to blank text and mounts the archive; a test then adds entries with Have and
 * texts with Configure before it loads the catalogs it needs. The texts live outside the fixture,
 * so the destructor sets them again.
 */
#pragma once

#include "content/archive_store.h"
#include "content/catalogs/card_catalog.h"
#include "content/catalogs/game_texts.h"
#include "content/catalogs/item_grades.h"
#include "content/catalogs/model_catalog.h"
#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/weapon_mechanics.h"
#include "content/catalogs/wing_catalog.h"
#include "content/configuration.h"
#include "content/maps/map_catalog.h"
#include "engine/log.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace lumivex {

/// All catalogs over an archive in memory, with no configuration but what a test gives.
class Catalogs : public testing::Test {
protected:
    Catalogs() {
        const auto folder = std::filesystem::temp_directory_path() / "lumivex_catalogs_test";
        eng::files::setFolders(folder.string(), folder.string());
        ConfigureAll(" ");
        archives.EnsureVirtualPdeMounted();
    }
    ~Catalogs() override { ConfigureAll(""); }

    static void ConfigureAll(const std::string& json) {
        // A configuration that isn't on this list would keep what an earlier test gave it.
        for (const char* name :
             {"game_text_id_to_text", "game_text_vi_vn", "avatar_cards", "avatar_parts",
              "pc_avatar_part_templates", "authentic_item_grades", "shop_config", "weapon_mechanics",
              "wing_flight_profiles", "map_logic_spawns", "tovarek_maps"})
            Configure(name, json);
    }

    static void Configure(const std::string& name, std::string json) {
        SetVirtualConfigText(name + ".json", std::move(json));
    }
    /// Makes an entry known; most catalogs only ask whether it exists.
    void Have(std::string_view path, std::uint32_t size = 1) {
        archives.EnsureVirtualPdeMounted().RegisterCatalogEntry(path, size);
    }
    void HaveWeapon(const std::string& folder) { Have("mesh/weapon/" + folder + "/rv1_lod0.mesh.cache"); }
    /// An entry with content.
    void Have(std::string_view path, eng::ByteView payload) {
        // The 33 zero bytes take the place of the header that a cache entry has before its
        // payload.
        eng::ByteWriter stored;
        stored.zeros(33).add(payload);
        archives.EnsureVirtualPdeMounted().MountVirtualRaw("", path, stored.take());
    }

    // Members are constructed in this order and later ones are given the earlier, so a catalog has
    // to stay below those it takes.
    ArchiveStore archives;
    ModelCatalog models{archives};
    GameTexts texts{archives, models};
    WingCatalog wings;
    ItemGrades grades{wings};
    ShopCatalog shop{models, texts, grades};
    WeaponMechanics weapons{shop, grades, wings};
    CardCatalog cards{archives, texts};
    MapCatalog maps{archives, texts};
};

} // namespace lumivex
