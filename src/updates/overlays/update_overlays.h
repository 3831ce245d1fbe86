#pragma once

#include "engine/object.h"

#include <functional>
#include <string>
#include <string_view>

namespace eng {
class Image;
class Text;
} // namespace eng

/// The three full-screen views of the content updates. Each has a canvas of its own and needs neither the
/// game's interface nor its archives, so it also works at the very first start.
namespace lumivex {

/// The texts and the bar at the bottom of a download screen. Parts that do not exist are skipped.
struct ProgressDock {
    eng::Ref<eng::Text> Title, Detail, Percent;
    eng::Ref<eng::Image> Fill;

    void Show(std::string_view detail, float fraction, bool interrupted) const;
};

/// Covers the screen while a patch sync checks or downloads.
class DownloaderOverlay {
public:
    DownloaderOverlay(std::function<void()> onRetry, std::function<void()> onClose);

    /// Nothing happens while it is open.
    void BuildDownloaderOverlay();
    void DestroyOverlayNow();
    /// May be called while the overlay is closed. The title goes only into `CurrentStatus`.
    void SetUi(std::string_view title, std::string_view detail, float pct, bool showRetry = false,
               bool showSkip = false);

    /// None while it is closed.
    eng::Ref<eng::Object> Root() const { return _root; }
    const ProgressDock& Dock() const { return _dock; }
    /// The last title and detail line.
    const std::string& CurrentStatus() const { return _currentStatus; }

private:
    std::function<void()> _onRetry, _onClose;
    eng::Ref<eng::Object> _root, _retryButton, _closeButton;
    ProgressDock _dock;
    std::string _currentStatus;
};

/// Covers the screen while the packs that the lobby needs are streamed.
class WebBootOverlay {
public:
    /// Nothing happens while it is open. The retry button hides itself before it calls.
    void BuildBootOverlayUi(std::function<void()> onRetry);
    void Destroy();
    /// The stage is not displayed.
    void SetBootUi(std::string_view stage, std::string_view detail, float pct01, bool showRetry);

    eng::Ref<eng::Object> Root() const { return _root; }
    const ProgressDock& Dock() const { return _dock; }
    const std::string& Stage() const { return _stage; }

private:
    eng::Ref<eng::Object> _root, _retryButton;
    ProgressDock _dock;
    std::string _stage;
};

/// Builds the notice that covers every screen of an outdated client, and returns its root.
eng::Ref<eng::Object> BuildNonDismissibleForceUpdateGate(std::function<void()> onQuit);

} // namespace lumivex
