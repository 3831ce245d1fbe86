#pragma once

#include "engine/ui.h"

#include <string_view>

namespace lumivex {

class RootCanvas;

/// The overlay with title, tip and progress that covers the screen while a map loads. It blocks all touches.
class LoadingOverlay {
public:
    explicit LoadingOverlay(RootCanvas& root) : _root(root) {}

    void BuildLoadingOverlay();
    /// Covers the screen without being stretched. Without art the picture stays.
    void SetArt(eng::Sprite* art);
    void Show(std::string_view title);
    void Hide();
    bool Visible() const { return _overlay && _overlay->active(); }
    /// 0 to 1. A suffix follows the percentage.
    void SetBattleLoadingProgress(float progress, std::string_view detailSuffix = {});

    // Null before it is built.
    eng::Ref<eng::Image> FullscreenFrame;
    eng::Ref<eng::Text> Title, Tip, Percent;

private:
    RootCanvas& _root;
    eng::Ref<eng::Object> _overlay;
    eng::Ref<eng::Image> _background, _fill;
};

} // namespace lumivex
