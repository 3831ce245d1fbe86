/*
 * Looks up widgets of the login, character and lobby screens by the names of their objects, so
 * stagings can read or press them. Most lookups go through one helper that searches a screen's
 * panel. The names are the only link to the code that builds the screens: if an object is renamed
 * there, its probe quietly returns none or 0.
 */
#include "devhooks/entry_hooks.h"

#include "engine/text.h"
#include "ui/mobile_ui_manager.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/root_canvas.h"
#include "ui/shell/screen_switch.h"

namespace lumivex {

using namespace eng;

namespace {

// Searches the whole subtree of that screen's panel, at any depth. A missing panel and a missing
// name both give none, so the caller can't tell them apart.
template <class T> Ref<T> Widget(MobileUIManager& ui, ScreenState screen, std::string_view name) {
    const Ref<Object> panel = ui.Screens().Panel(screen);
    const Ref<Object> object = panel ? panel->findInSubtree(name) : nullptr;
    return object ? object->get<T>() : nullptr;
}

int CountButtonIcons(MobileUIManager& ui, std::string_view barName) {
    const Ref<Image> bar = Widget<Image>(ui, ScreenState::Lobby, barName);
    if (!bar) return 0;
    int count = 0;
    // Goes through the bar's own children and counts each one at most once. A result of 0 can also
    // mean that the bar itself wasn't found.
    for (const Ref<Object>& button : bar->object().children())
        count += button->find("AuthenticPdeIcon") ? 1 : 0;
    return count;
}

} // namespace

Ref<Sprite> DebugActiveLoginBackdropSprite(MobileUIManager& ui) {
    // The scenic art is held by the root canvas, so this probe needs no panel.
    const Ref<Image> art = ui.Root().LoginScenicArt();
    return art ? art->sprite() : nullptr;
}

Ref<Button> DebugCharFrontPreviewBtn(MobileUIManager& ui) {
    return Widget<Button>(ui, ScreenState::CharSelect, "CharFrontPreviewBtn");
}

Ref<Button> DebugCharPresetBtn(MobileUIManager& ui, int form) {
    return Widget<Button>(ui, ScreenState::CharSelect, format("FormPreset_{0}", form));
}

bool DebugConfirmClassChangeModalActive(MobileUIManager& ui) {
    const Ref<Object> modal = ui.Modals().Active();
    // Another modal may be the active one, so its confirm button is what identifies it.
    return modal && modal->findInSubtree("ConfirmClassSwitchBtn");
}

int DebugVerifiedNavIconCount(MobileUIManager& ui) { return CountButtonIcons(ui, "LobbyNavDock"); }

int DebugVerifiedHdrIconCount(MobileUIManager& ui) { return CountButtonIcons(ui, "LobbyHeader"); }

Ref<Button> DebugStageFrontPreviewBtn(MobileUIManager& ui) {
    return Widget<Button>(ui, ScreenState::Lobby, "StageFrontPreviewBtn");
}

Ref<Button> DebugLobbyEmoteBtn(MobileUIManager& ui) {
    return Widget<Button>(ui, ScreenState::Lobby, "StageEmoteBtn");
}

Ref<Rectangle> DebugGetStageWeaponSlotRect(MobileUIManager& ui, int slot) {
    return Widget<Rectangle>(ui, ScreenState::Lobby, format("StageWpn_{0}", slot));
}

Ref<Text> DebugLobbyPingTxt(MobileUIManager& ui) {
    return Widget<Text>(ui, ScreenState::Lobby, "LobbyPingTxt");
}

} // namespace lumivex
