/*
 * Shows ping and frame rate on a small pill in the lobby that does not take touches. Build creates
 * the label that the other two methods work on, and until then both return without doing anything.
 * The caller hands in the elapsed time and an already smoothed frame rate, while the ping is
 * looked up here.
 */
#include "ui/lobby/ping_badge.h"

#include "engine/text.h"
#include "settings/player_settings.h"
#include "ui/shell/live_ping.h"
#include "ui/widgets/builders.h"

#include <algorithm>

namespace lumivex {

using namespace eng;

namespace {

constexpr float kRefreshSeconds = 0.4f;
constexpr int kMinShownFps = 15, kDefaultFpsCap = 120;
constexpr int kSlowFromMs = 81, kBadFromMs = 156;
constexpr Color kGood{0.38f, 0.96f, 0.44f, 0.98f}, kSlow{1, 0.82f, 0.24f, 0.98f},
    kBad{1, 0.36f, 0.32f, 0.98f};

} // namespace

void PingBadge::Build(Object& panel) {
    const Ref<Image> pill = AddCard("LobbyLivePingPill", &panel,
                                    {.At = {0.012f, 0.838f, 0.148f, 0.876f},
                                     .Fill = {0.08f, 0.09f, 0.11f, 0.88f},
                                     .Outline = {0.84f, 0.68f, 0.3f, 0.5f},
                                     .Thickness = 1,
                                     .TakesTouches = false});
    _lobbyPingFpsTxt =
        AddLabel("LobbyPingTxt", &pill->object(), "● Ping: 22ms  •  120 FPS",
                 {.At = {0.04f, 0.06f, 0.96f, 0.94f}, .Size = 11, .Ink = InkGreen, .Fit = {8, 11}});
}

// The stored label is a child of the pill, so switching its parent hides card and text together.
void PingBadge::SetVisible(bool visible) {
    if (_lobbyPingFpsTxt) _lobbyPingFpsTxt->object().parent()->setActive(visible);
}

void PingBadge::UpdateLobbyPingBadgeLive(float dt, float smoothedFps) {
    if (!_lobbyPingFpsTxt) return;
    _lobbyPingUiTimer -= dt;
    if (_lobbyPingUiTimer > 0) return;
    // The timer starts at zero, so the first call after Build replaces the sample text at once.
    _lobbyPingUiTimer = kRefreshSeconds;
    const int ping = ResolveLiveNetworkPingMs();
    const int cap = std::max(LumivexSettings::Instance().TargetFps, kDefaultFpsCap);
    // With a target of 60 up to 120 can show, with a target of 144 up to 144; a stall at 4 shows
    // as 15.
    const int fps = std::clamp(roundEven(smoothedFps), kMinShownFps, cap);
    _lobbyPingFpsTxt->setText(format("● Ping: {0}ms  •  {1} FPS", ping, fps));
    // A ping of 80 is green, 81 to 155 yellow, and 156 or more red.
    SetTextColor(_lobbyPingFpsTxt, ping < kSlowFromMs ? kGood : ping < kBadFromMs ? kSlow : kBad);
}

} // namespace lumivex
