#pragma once

#include "engine/object.h"
#include "ui/widgets/kept_scroll.h"

#include <memory>
#include <string>

namespace lumivex {

class MobileUIManager;
struct PlayerState;

struct ChestMachineView {
    std::string SelectedChest; ///< its code; the first chest if this one isn't listed
    bool RewardsDrawerOpen = true;
    int RewardPage = 0;
    bool OpeningGlow = false; ///< from an opening until another chest is selected
};

/// The kinds of chests that the machine offers to this player.
int CountListedChests(const PlayerState& player);

/// Where chests are opened: the list of chests, the chamber, the gift track and the rewards drawer. It is
/// shown in the pets tab and as a dialog.
class ChestMachinePanel {
public:
    explicit ChestMachinePanel(MobileUIManager& ui) : _ui(ui) {}

    void BuildPcChestMachinePanel(eng::Object& parent, bool isModalContext);
    /// A negative index keeps the selection.
    void OpenPcChestMachineModal(int initialChestIdx);

    /// Takes effect with the next build.
    ChestMachineView View;

private:
    using Actions = std::shared_ptr<const class ChestActions>;

    void Select(const std::string& code);
    void SelectListedChest(const PlayerState& player);
    void BuildChestList(eng::Object& parent, const Actions& actions);
    void BuildGiftBar(eng::Object& parent, const Actions& actions) const;
    void BuildChamber(eng::Object& parent, const Actions& actions);
    void BuildRewardsDrawer(eng::Object& parent, const Actions& actions);

    MobileUIManager& _ui;
    KeptScroll _listScroll;
};

} // namespace lumivex
