#pragma once

#include "progression/chests/chest_catalog.h"

#include <memory>
#include <string>
#include <string_view>

namespace lumivex {

struct ChestMachineView;
struct ChestOutcome;
class LumivexGameSystems;
class MobileUIManager;

/// What the buttons of one build of the chest machine do with its selected chest. Popups keep it alive for
/// their follow-ups, after the machine's widgets are gone.
class ChestActions : public std::enable_shared_from_this<ChestActions> {
public:
    ChestActions(MobileUIManager& ui, LumivexGameSystems& player, ChestMachineView& view,
                 bool isModalContext);

    LumivexGameSystems& Player() const { return _player; }
    const PcChestCatalogEntry& Chest() const { return ChestAt(*_catalog, _chestIndex); }
    lumivex::Occupation Occupation() const { return _occupation; }
    // These two are 0 once live rules have withdrawn the chest.
    int OwnedChests() const;
    int OwnedKeys() const;

    /// Reopens the dialog, or rebuilds the lobby's panel.
    void RefreshMachine() const;
    /// Opens 1 or 10 chests, or offers the chests or keys that are missing.
    void Open(int count) const;
    void ClaimMilestone(int milestone) const;
    void OpenBuyKeyPromptModal() const;

private:
    /// Live rules may have moved the chest since the machine was built, or withdrawn it; then this is -1.
    int Index() const { return FindPcChestCatalogIndexByCode(Chest().Code); }
    std::string KeyPrice(const PcChestCatalogEntry& chest, int count) const;
    void OpenAgain(int count) const;
    void AskForChests(int requiredCount, std::string_view request) const;
    void ShowDrops(int count, const ChestOutcome& outcome, bool offerOpenAgain) const;
    void OpenBuyChestInShopPromptModal(int requiredCount) const;
    void BuyKeys(int count, std::string_view shownPrice) const;

    MobileUIManager& _ui;
    LumivexGameSystems& _player;
    ChestMachineView& _view;
    std::shared_ptr<const ChestCatalog> _catalog;
    int _chestIndex;
    lumivex::Occupation _occupation = lumivex::Occupation::Guardian;
    bool _isModalContext;
};

} // namespace lumivex
