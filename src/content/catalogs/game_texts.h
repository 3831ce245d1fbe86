#pragma once

#include "engine/text.h"

#include <optional>
#include <string>
#include <string_view>

namespace lumivex {

class ArchiveStore;
class JsonValue;
class ModelCatalog;
class ShopCatalog;

/// The table of game texts, and the names of items that depend on the archives or the shop. Names derived
/// from a resource alone are in item_names.h.
class GameTexts {
public:
    GameTexts(const ArchiveStore& archives, const ModelCatalog& models)
        : _archives(archives), _models(models) {}

    /// By text id.
    eng::OrderedMap<std::string> VietnameseTexts;
    /// Names of rings by canonical key that replace the built-in ones; written by live rules and the cloud.
    eng::OrderedMap<std::string> RingDisplayOverrides;
    /// Names that the live rules give to weapons, by folder.
    eng::OrderedMap<std::string> WeaponDisplayOverrides;
    /// The shop registers itself here, so that its records can supply names.
    const ShopCatalog* Shop = nullptr;

    /// From "game_text_id_to_text.json", "game_text_vi_vn.json" and the live rules; the later ones overwrite.
    void LoadGameTexts();
    /// From an object of texts by id.
    void ApplyLiveTexts(const JsonValue& overrides);

    /// Returns the fallback, else the key itself, for texts that are missing, Chinese, or themselves ids.
    std::string Translate(std::string_view key,
                          std::optional<std::string_view> fallback = std::nullopt) const;

    std::string FriendlyWeaponTitleVi(std::string_view folder, int subType) const;
    /// The id of a wing mesh that exists, if any does.
    std::string ResolveVerifiedWingMeshId(std::string_view wingTokenOrPath) const;
    /// The name that every screen shows for an item.
    std::string ResolveShopItemDisplayByResource(std::string_view resOrPath, std::string_view fallback) const;

private:
    const ArchiveStore& _archives;
    const ModelCatalog& _models;
};

} // namespace lumivex
