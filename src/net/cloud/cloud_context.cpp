/*
 * Keeps the session count and the account data that the cloud features share. A ticket holds the
 * count at the time of its making, so raising it in `BeginSession` or `Shutdown` makes replies to
 * older requests recognisable as stale.
 */
#include "net/cloud/cloud_context.h"

#include "engine/log.h"
#include "engine/store.h"
#include "progression/game_systems.h"
#include "progression/social/online_world.h"

#include <exception>

namespace lumivex {

// The mode holds for this drain only. The previous one is put back afterwards, so a drain started
// inside another leaves the outer one's mode for `RunGuarded` as it was.
void CloudActionQueue::Drain(Failures failures) {
    const Failures outer = std::exchange(_failures, failures);
    _queue.drain();
    _failures = outer;
}

void CloudActionQueue::RunGuarded(const std::function<void()>& read) const {
    try {
        read();
    } catch (const std::exception& failure) {
        if (_failures == Failures::Log) eng::logWarning("[CloudOnline] {}", failure.what());
    }
}

void CloudContext::BeginSession(std::string token, std::string username) {
    ++_session;
    _awaitingProfile = true;
    State.AuthToken = std::move(token);
    SetUsername(std::move(username));
}

void CloudContext::Shutdown() {
    ++_session;
    State.IsOnlineAuthenticated = false;
}

void CloudContext::SetUsername(std::string username) {
    State.Username = std::move(username);
    if (LumivexGameSystems* const systems = LumivexGameSystems::Instance())
        systems->Online->Username = State.Username;
}

void CloudContext::ApplyServerChristmasThemeFlag(bool enabled) {
    eng::preferences().setFlag("lx_cfg_christmas_theme", enabled);
    Events.ChristmasThemeReceived.raise(enabled);
}

void CloudContext::TakeServerConfig(const CloudServerConfigDto& config) {
    State.LiveServerConfig = config;
    ApplyServerChristmasThemeFlag(config.christmasTheme);
}

} // namespace lumivex
