/*
 * Adds three features to the manager it is given, in the fixed order written here.
 */
#include "ui/mobile_ui_manager.h"
#include "ui/rooms/battle_return.h"
#include "ui/screens/class_choice.h"
#include "ui/shell/seasonal_theme.h"

namespace lumivex {

void AddUiFeatures(MobileUIManager& ui) {
    ui.Add<SeasonalTheme>(ui);
    ui.Add<ClassChoice>(ui);
    ui.Add<BattleReturn>(ui);
}

} // namespace lumivex
