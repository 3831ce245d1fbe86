#pragma once

#include "progression/chests/chest_catalog.h"
#include "progression/chests/chest_draws.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// The dialogs that show what came out of chests. The player's state has changed before they open.
namespace lumivex {

class ModalShell;

struct ChestResult {
    std::string Title;
    const PcChestCatalogEntry* Chest = nullptr; ///< for its art; read only while the popup is built
    std::string Summary;
    // Both run after the popup has closed; its close button runs neither.
    std::function<void()> OnDone;
    std::function<void()> OnOpenAgain; ///< without it the popup only offers to confirm
};

void OpenChestRichResultPopup(ModalShell& modals, const ChestResult& result,
                              const std::vector<PcChestDropResult>& drops);
/// The same for plain weapons; null entries are skipped.
void OpenChestResultPopup(ModalShell& modals, const ChestResult& result, const WeaponList& drops);

// No screen opens the following two. A treasure chest's tier is 0 bronze, 1 silver or 2 gold.

/// One weapon, with the offer to equip it. Without one it shows the summary.
void OpenChestRewardRevealModal(ModalShell& modals, const WeaponRef& reward, int tier,
                                std::string_view summary);
/// The weapons that a treasure chest can give.
void OpenChestPreviewModal(ModalShell& modals, int tier);

} // namespace lumivex
