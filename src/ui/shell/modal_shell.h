#pragma once

#include "engine/ui.h"
#include "engine/ui_widgets.h"

#include <functional>
#include <string_view>

namespace lumivex {

class MobileUIManager;

/// The frame of every dialog. One is open at a time: opening one closes the one before, and closing also ends
/// the search for a match.
class ModalShell {
public:
    explicit ModalShell(MobileUIManager& ui) : _ui(ui) {}

    /// An empty dialog; fill the body it gives. The box spans these fractions of the safe area, widths first.
    eng::Ref<eng::Object> CreateModalShell(std::string_view title, float w0, float w1, float h0, float h1);
    /// The same in frosted glass.
    eng::Ref<eng::Object> CreateFrostedMovementModalShell(std::string_view title, float w0, float w1,
                                                          float h0, float h1);
    /// Safe inside the click of a button of that dialog: it is freed at the end of the frame.
    void CloseActiveModal();
    /// The backdrop of the open one, or none.
    eng::Ref<eng::Object> Active() const { return _active; }

    /// Before each close, also with nothing open: what floats beside a dialog closes with it.
    eng::Event<> Closing{"Closing"};

    // Which special dialog is open.
    bool DebugHudCustomizerActive = false;
    bool DebugConfirmClassChangeModalActive = false;
    bool DebugMilitaryRankModalOpen = false;
    bool DebugV511WorldChatModalOpen = false;
    // The HUD customizer hid this panel and it comes back with its end.
    bool HudEditorRestoresLobby = false, HudEditorRestoresBattle = false;

private:
    eng::Ref<eng::Object> Open(const eng::Color& dim);
    eng::Ref<eng::Object> Finish(eng::Object& box, float x0, float y0, float x1, float y1);
    MobileUIManager& _ui;
    eng::Ref<eng::Object> _active;
};

/// A part of a frosted dialog.
eng::Ref<eng::Image> CreateFrostedMovementSectionCard(std::string_view name, eng::Object* parent, float x0,
                                                      float y0, float x1, float y1);
/// The glass button that closes a dialog, or a door out of a place.
eng::Ref<eng::Button> CreateCleanCloseButton(std::string_view name, eng::Object* parent, bool isExitDoor,
                                             std::function<void()> onClick);

} // namespace lumivex
