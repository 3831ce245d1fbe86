#include "ui/mobile_ui_manager.h"
#include "ui/rooms/battle_return.h"
#include "ui/screens/class_choice.h"

namespace lumivex {

void AddUiFeatures(MobileUIManager& ui) {
    ui.Add<ClassChoice>(ui);
    ui.Add<BattleReturn>(ui);
}

} // namespace lumivex
