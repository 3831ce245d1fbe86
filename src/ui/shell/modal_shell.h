#pragma once

#include "engine/ui.h"
#include "engine/ui_widgets.h"
#include "ui/widgets/anchors.h"

#include <functional>
#include <string_view>

namespace lumivex {

class RootCanvas;

/// The frame of every dialog. One is open at a time: opening one closes the one before.
class ModalShell {
public:
    /// Runs once after the dialog is closed, whatever closed it: a button, another dialog or a screen switch.
    /// A dialog that reopens itself closes its old frame too, so set an "open" flag after creating the new
    /// one.
    using OnClose = std::function<void()>;

    explicit ModalShell(RootCanvas& root) : _root(root) {}

    /// An empty dialog; fill the body it returns. `at` is its box in the safe area, usually written as
    /// `Anchors::Spans({x0, x1}, {y0, y1})`.
    eng::Ref<eng::Object> CreateModalShell(std::string_view title, const Anchors& at, OnClose onClose = {});
    /// The same in frosted glass.
    eng::Ref<eng::Object> CreateFrostedMovementModalShell(std::string_view title, const Anchors& at,
                                                          OnClose onClose = {});
    /// Creates only the dimming layer over the safe area, for a dialog with a frame of its own.
    eng::Ref<eng::Object> CreateDimmedOverlay(std::string_view name, const eng::Color& dim,
                                              OnClose onClose = {});
    /// Makes an overlay with a frame of its own the open dialog. Closing destroys it.
    void Adopt(eng::Object& overlay, OnClose onClose = {});
    /// Safe inside the click of a button of that dialog: it is freed at the end of the frame.
    void CloseActiveModal();
    /// The root object of the open dialog, or null.
    eng::Ref<eng::Object> Active() const { return _active; }
    /// The title of the open dialog; null for one with a frame of its own.
    eng::Ref<eng::Rectangle> Title() const { return _title; }

    /// Raised before each close, also with nothing open, for popups that close together with any dialog.
    eng::Event<> Closing{"Closing"};

private:
    eng::Ref<eng::Object> Open(const eng::Color& dim, const Anchors& box, OnClose onClose);
    eng::Ref<eng::Object> Finish(eng::Object& box, const Anchors& at);

    RootCanvas& _root;
    eng::Ref<eng::Object> _active;
    eng::Ref<eng::Rectangle> _title;
    OnClose _onClose;
};

/// A part of a frosted dialog.
eng::Ref<eng::Image> CreateFrostedMovementSectionCard(std::string_view name, eng::Object* parent,
                                                      const Anchors& at);
/// The glass button that closes a dialog, or exits a location.
eng::Ref<eng::Button> CreateCleanCloseButton(std::string_view name, eng::Object* parent, bool isExitDoor,
                                             std::function<void()> onClick);

} // namespace lumivex
