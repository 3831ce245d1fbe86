#pragma once

#include "engine/object.h"

#include <functional>
#include <memory>

namespace eng {
class Font;
}

/// The content store: what the archives, the configuration files and the built-in resources hold.
namespace lumivex {

class ArchiveStore;    // archive_store.h: mounted archives and bundles, entries by path, parsed meshes
class Configuration;   // configuration.h: configuration texts and the order in which everything is loaded
class ModelCatalog;    // catalogs/model_catalog.h: every mesh of the archives
class GameTexts;       // catalogs/game_texts.h: translations and the names of items
class ItemGrades;      // catalogs/item_grades.h
class ShopCatalog;     // catalogs/shop_catalog.h
class WeaponMechanics; // catalogs/weapon_mechanics.h
class WingCatalog;     // catalogs/wing_catalog.h
class CardCatalog;     // catalogs/card_catalog.h: avatar cards, official presets, parts and their templates
class MapCatalog;      // maps/map_catalog.h: the map table, bounds, spawns, walk masks, script facts
class SpriteLibrary;   // sprites/sprite_library.h: textures and sprites of the interface

/// The facade of the content store. It owns one object per catalog and the order in which they start; each
/// catalog's operations are reached through it: `LumivexDataManager::Instance()->Shop().ShopItems`.
class LumivexDataManager final : public eng::Component {
public:
    /// `connect` runs before anything is loaded: listeners subscribe to the events below there.
    explicit LumivexDataManager(std::function<void(LumivexDataManager&)> connect = {});
    ~LumivexDataManager() override;

    /// Null before startup and after shutdown.
    static LumivexDataManager* Instance();

    void wake() override;
    void destroyedNow() override;

    /// Loads the fonts, mounts the archives, builds the model catalog and loads all configuration.
    void InitializeAll();

    ArchiveStore& Archives() { return *_archives; }
    ModelCatalog& Models() { return *_models; }
    GameTexts& Texts() { return *_texts; }
    ItemGrades& Grades() { return *_grades; }
    ShopCatalog& Shop() { return *_shop; }
    WeaponMechanics& Weapons() { return *_weapons; }
    WingCatalog& Wings() { return *_wings; }
    CardCatalog& Cards() { return *_cards; }
    MapCatalog& Maps() { return *_maps; }
    SpriteLibrary& Sprites() { return *_sprites; }

    eng::Ref<eng::Font> VietnameseFont, DisplayFont;

    /// Raised after every configuration load, so that owners of additional data (hotfix rules, custom cards)
    /// can reapply it.
    eng::Event<> ConfigurationLoaded{"ConfigurationLoaded"};
    /// Everything derived from archive content is stale; listeners must clear their caches.
    eng::Event<> CachesFlushed{"CachesFlushed"};

private:
    void LoadItemGrades();
    void LogWhatWasLoaded() const;

    std::function<void(LumivexDataManager&)> _connect;
    std::unique_ptr<ArchiveStore> _archives;
    std::unique_ptr<Configuration> _configuration;
    std::unique_ptr<ModelCatalog> _models;
    std::unique_ptr<GameTexts> _texts;
    std::unique_ptr<WingCatalog> _wings;
    std::unique_ptr<ItemGrades> _grades;
    std::unique_ptr<ShopCatalog> _shop;
    std::unique_ptr<WeaponMechanics> _weapons;
    std::unique_ptr<CardCatalog> _cards;
    std::unique_ptr<MapCatalog> _maps;
    std::unique_ptr<SpriteLibrary> _sprites;
};

} // namespace lumivex
