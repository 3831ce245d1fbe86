#pragma once

#include "engine/ui.h"

#include <string_view>
#include <vector>

namespace lumivex {

class MobileUIManager;

/// A full-screen editor for the position, size and opacity of every control of the battle HUD. There is no
/// cancel: each change goes into the settings at once and is stored by the next `SaveAndApply`.
class HudCustomizer {
public:
    explicit HudCustomizer(MobileUIManager& ui) : _ui(ui) {}

    void OpenHudCustomizerOverlay();
    bool IsOpen() const { return _arena != nullptr; }

private:
    /// The parents of the previews. They mirror those of the HUD's controls.
    struct Groups {
        eng::Ref<eng::Object> SafeArea, Joystick, RightCluster;
    };
    struct Dock {
        eng::Ref<eng::Rectangle> Rect;
        eng::Ref<eng::Object> Body, Title, CollapseButton, QuickSaveButton;
        eng::Ref<eng::Text> CollapseLabel, Inspector;
        bool Collapsed = false;
    };

    void HideScreenPanels();
    void RestoreScreenPanels();
    void BuildGuides();
    Groups BuildGroups();
    void BuildPreview(int index, const Groups& groups);
    void BuildDock();
    void BuildDockBody();

    void Select(int index);
    void DragControl(int index, const glm::vec2& delta);
    void DragDock(const glm::vec2& delta);
    void AdjustSelected(float scaleStep, float alphaStep);
    void ToggleDock();
    void SyncInspectorAndPreview();

    MobileUIManager& _ui;
    bool _hudEditorRestoresLobby = false, _hudEditorRestoresBattle = false;
    eng::Ref<eng::Object> _arena;
    std::vector<eng::Ref<eng::Image>> _previews; ///< in the order of `kHudControlKeys`
    Dock _dock;
    int _selectedIdx = 0;
};

/// Whether the control lies in the right thumb cluster, which is scaled as a whole.
bool IsRightClusterKey(std::string_view key);

} // namespace lumivex
