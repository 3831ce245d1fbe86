/*
 * Builds the catalogs, wires them to each other and loads them in a fixed order. wake() claims the
 * shared instance, lets listeners subscribe and then runs InitializeAll(), which mounts the
 * archives, builds the model catalog and runs the configuration steps. When the archive store
 * reports a reload, the last two are repeated; on a flush, caches are cleared and listeners told.
 */
#include "content/data_manager.h"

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
#include "content/sprites/sprite_library.h"
#include "engine/log.h"
#include "engine/ui_text.h"

namespace lumivex {

namespace {

eng::Ref<LumivexDataManager> instance;

} // namespace

// Members are initialised in the order the header declares them, whatever the order here. Several
// catalogs take references to others, so those must be declared above them. The configuration is
// created in the body, once the catalogs that its steps call exist.
LumivexDataManager::LumivexDataManager(std::function<void(LumivexDataManager&)> connect)
    : _connect(std::move(connect)), _archives(std::make_unique<ArchiveStore>()),
      _models(std::make_unique<ModelCatalog>(*_archives)),
      _texts(std::make_unique<GameTexts>(*_archives, *_models)), _wings(std::make_unique<WingCatalog>()),
      _grades(std::make_unique<ItemGrades>(*_wings)),
      _shop(std::make_unique<ShopCatalog>(*_models, *_texts, *_grades)),
      _weapons(std::make_unique<WeaponMechanics>(*_shop, *_grades, *_wings)),
      _cards(std::make_unique<CardCatalog>(*_archives, *_texts)),
      _maps(std::make_unique<MapCatalog>(*_archives, *_texts)),
      _sprites(std::make_unique<SpriteLibrary>(*_archives)) {
    // Names of maps need the texts, grades of wings the wings' models, and the mechanics everything before
    // them.
    _configuration = std::make_unique<Configuration>(std::vector<Configuration::Step>{
        {"game texts", [this] { _texts->LoadGameTexts(); }},
        {"avatar cards", [this] { _cards->LoadAvatarCards(); }},
        {"avatar parts", [this] { _cards->LoadAvatarParts(); }},
        {"maps", [this] { _maps->LoadMapLevels(); }},
        {"item grades", [this] { LoadItemGrades(); }},
        {"the shop", [this] { _shop->LoadShopCatalogFromConfig(); }},
        {"map navigation", [this] { _maps->LoadMapNavigation(); }},
        {"wing flight", [this] { _wings->LoadWingFlightProfiles(); }},
        {"weapon mechanics", [this] { _weapons->LoadWeaponMechanics(); }},
        {"live rules", [this] { ConfigurationLoaded.raise(); }},
        {"the summary", [this] { LogWhatWasLoaded(); }},
    });
    _archives->OnFlush = [this] {
        _sprites->FlushCaches();
        _maps->FlushCaches();
        CachesFlushed.raise();
    };
    // The models come first, because the item grades step writes into the wing models that this
    // rebuilds.
    _archives->OnReload = [this] {
        _models->BuildModelCatalog();
        _configuration->LoadStreamingConfigs();
    };
}

// Defined here because the header only forward-declares the catalogs, and unique_ptr needs
// complete types to delete them.
LumivexDataManager::~LumivexDataManager() = default;

LumivexDataManager* LumivexDataManager::Instance() { return instance; }

void LumivexDataManager::wake() {
    // A second instance removes itself before it connects or loads anything.
    if (instance && instance != this) {
        eng::destroy(&object());
        return;
    }
    // Set before connecting and loading, so that code called from there can reach Instance().
    // Connecting precedes the load so that listeners hear its first ConfigurationLoaded.
    instance = this;
    if (_connect) _connect(*this);
    InitializeAll();
}

void LumivexDataManager::destroyedNow() {
    _archives->DisposePdeReaders();
    // By now a reference to this instance is null; a reference to another instance is kept.
    if (instance.id() == id()) instance = nullptr;
}

void LumivexDataManager::InitializeAll() {
    if (!instance) instance = this;
    VietnameseFont = eng::resourceFont("Fonts/LumivexVN");
    if (!VietnameseFont) VietnameseFont = eng::defaultFont();
    DisplayFont = eng::resourceFont("Fonts/LumivexDisplayVN");
    // Has to follow the text font, which may itself have been replaced by the default.
    if (!DisplayFont) DisplayFont = VietnameseFont;
    _archives->MountPdeArchivesIfPresent();
    _models->BuildModelCatalog();
    _configuration->LoadStreamingConfigs();
}

void LumivexDataManager::LoadItemGrades() {
    _grades->LoadAuthenticItemGrades();
    for (ModelCatalogItem& wing : _models->WingModels)
        wing.Grade = _grades->ResolveItemAuthenticGrade(wing.Id, 3);
}

// Runs as the last step, after ConfigurationLoaded, so the counts are taken once the catalogs are
// filled.
void LumivexDataManager::LogWhatWasLoaded() const {
    eng::logInfo(
        "[Data] Loaded {} VI strings, {} Cards, {} PartCats, {} 3D Maps, {} MapNavs, {} WeaponSpecs, "
        "{} Shop items.",
        _texts->VietnameseTexts.size(), _cards->AvatarCards.size(), _cards->AvatarPartsByType.size(),
        _maps->MapLevels.size(), _maps->MapNavDatabase.size(), _weapons->WeaponItemMechanics.size(),
        _shop->ShopItems.size());
}

} // namespace lumivex
