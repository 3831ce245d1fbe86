/*
 * Builds the lobby tab that holds the bag, two skill pages and the boss mastery. The current page
 * is kept in the lobby state: a build reads it and hands the panel to the matching builder, while
 * a tap on the strip stores another page and asks for a rebuild. The strip stands above the skill
 * and boss pages; the bag is built without it.
 */
#include "ui/lobby/depot/depot_tab.h"

#include "engine/text.h"
#include "ui/lobby/depot/skills_panel.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/lobby_services.h"
#include "ui/sprites/sprite_kit.h"
#include "ui/widgets/item_widgets.h"
#include "ui/widgets/ui_cues.h"

#include <array>

namespace lumivex {

using namespace eng;

namespace {

struct SubTab {
    DepotPage Page;
    std::string_view Label;
};
constexpr std::array<SubTab, 4> kSubTabs{{{DepotPage::Bag, "← Về Túi Đồ"},
                                          {DepotPage::JobSkills, "Kỹ Năng Nghề"},
                                          {DepotPage::SpecialSkills, "K.Năng Đặc Biệt"},
                                          {DepotPage::BossMastery, "Tinh Thông Boss"}}};

} // namespace

void DepotTab::BuildTab1DepotAndSkills(Object& panel) {
    const std::optional<LobbyServices> game = FindLobbyServices();
    if (!game) return;
    // A reference into the lobby state, so the default case below corrects the stored page and not
    // a local copy.
    DepotPage& page = _ui.Lobby().Depot.SubTab;
    switch (page) {
    case DepotPage::JobSkills:
    case DepotPage::SpecialSkills:
        BuildSubTabStrip(panel);
        BuildSkillsPanel(*game, panel, page == DepotPage::SpecialSkills, _skillScroll);
        break;
    case DepotPage::BossMastery:
        BuildSubTabStrip(panel);
        _reactor.BuildV531PcTinhThongBossReactorTab(*game, panel);
        break;
    default:
        page = DepotPage::Bag;
        _bag.BuildV539ModernCohesiveBagPanel(*game, panel);
    }
}

void DepotTab::BuildSubTabStrip(Object& panel) {
    constexpr int kCount = kSubTabs.size();
    for (int i = 0; i < kCount; ++i) {
        const DepotPage page = kSubTabs[i].Page;
        // The strip is left out on the bag page, so its bag entry is always a way back and never
        // the current page.
        const bool back = page == DepotPage::Bag, shown = page == _ui.Lobby().Depot.SubTab;
        AddButton(format("DepotSub_{0}", static_cast<int>(page)), &panel, kSubTabs[i].Label,
                  {.At = RailCell(i, kCount, {0.02f, 0.892f, 0.98f, 0.985f}, 0.008f),
                   .Fill = back    ? ColEmerald
                           : shown ? ColGoldDark
                                   : ColCardGlass,
                   .Border = back || shown ? kWhite : ColGold,
                   .Size = 13,
                   .Fit = {9, 13}},
                  [this, page] {
                      PlayUiTab();
                      _ui.Lobby().Depot.SubTab = page;
                      // Both skill pages share this scroll, so it is reset before the rebuild
                      // attaches it to another list.
                      _skillScroll.Reset();
                      RebuildLobbyRightContent();
                  });
    }
}

} // namespace lumivex
