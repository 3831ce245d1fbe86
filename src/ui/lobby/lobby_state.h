#pragma once

#include "ui/lobby/lobby_tab.h"

#include <memory>
#include <string>

namespace lumivex {

struct AvatarCardDefinition;

/// A weapon kind filter that lets every kind pass.
inline constexpr int kAllWeaponKinds = -1;

enum class DepotPage { Bag = 0, JobSkills = 2, BossMastery = 3, SpecialSkills = 5 };
enum class BagFolder { Equipment, Items, Emotions, AvatarCards };

struct DepotViewState {
    DepotPage SubTab = DepotPage::Bag;
    BagFolder BagTopTab = BagFolder::Equipment;
    int BagPage = 0;
    // Set by the staging hooks for older content. The bag has folders instead.
    int AccFilter = 0;
    int WeaponSubFilter = kAllWeaponKinds;
};

enum class WorkshopPage { Enhance, Fusion, Inherit, GemInlay, Salvage };

/// The cards chosen in the inherit workshop and in the gem inlay panel: a choice in one holds in the other.
struct CardChoice {
    int TargetSid = -1, SourceSid = -1; ///< -1 for none
    int TargetPage = 0;
    int PickerSid = -1; ///< to whose page the gem panel has turned
};

struct WorkshopViewState {
    WorkshopPage SubTab = WorkshopPage::Enhance;
    /// Instance ids of the chosen weapons; empty is none.
    std::string TargetInstId, MatInstId;
    bool UseOil = false; ///< to take over the material's experience
    CardChoice Cards;

    void RemoveMaterial() {
        MatInstId.clear();
        UseOil = false;
    }
};

struct ShopViewState {
    int Filter = 0; ///< the id of the category
    int WeaponSubFilter = kAllWeaponKinds;
    int Page = 0;
};

enum class AvatarWorkshopState { Deck, Editor, Checkout };

/// The choices of the card studio. The cards tab shows the deck whatever they are.
struct CardStudioState {
    enum class Mode { Cards, Diy };
    Mode AvatarSubMode = Mode::Cards;
    int DiySelectedPartType = 7; ///< an `AvatarPart`
    bool DiyCloseUpCamera = false;
};

struct CardsViewState {
    AvatarWorkshopState Workshop = AvatarWorkshopState::Deck;
    std::shared_ptr<AvatarCardDefinition> DraftCard;
    CardStudioState Studio;
};

/// The last announcement to all players.
struct MegaphoneState {
    std::string Sender = "Hệ Thống";
    std::string Text = "Chào mừng đến với Lumivex VN Online! Chúc các Chiến Binh chiến đấu vui vẻ!";
};

/// The view state of the lobby that more than one folder writes. All else is private to its feature.
struct LobbyState {
    LobbyTab Tab = LobbyTab::Arena;
    DepotViewState Depot;
    WorkshopViewState Workshop;
    ShopViewState Shop;
    CardsViewState Cards;
    MegaphoneState LatestMegaphone;
};

} // namespace lumivex
