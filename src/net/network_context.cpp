/*
 * Carries work from the receive loops to the main thread as queued actions, and copies wallet
 * balances into the network state and the player's state.
 */
#include "net/network_context.h"

#include "engine/log.h"
#include "progression/game_systems.h"

#include <exception>
#include <utility>

namespace lumivex {

void NetworkInbox::Post(Action action) const {
    // The action is moved into the queued closure, so it outlives the caller. The context is
    // touched only when the queue is drained.
    _mainThreadActions->post([context = _context, action = std::move(action)] {
        try {
            action(*context);
        } catch (const std::exception& failure) {
            eng::logWarning("[NetMainThread] {}", failure.what());
        }
    });
}

void NetworkInbox::PostLog(std::string text) const {
    eng::logInfo("[LumivexNet] {}", text);
    Post([text = std::move(text)](NetworkContext& context) { context.Events.OnStatusLog.raise(text); });
}

void NetworkContext::SyncWalletToGameSystems(int gpVal, int mbVal, int tbVal) {
    LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    // Each balance is judged alone: (500, -1, 20) sets gold and stamps and leaves stars. Without
    // game systems only the network copy changes.
    const auto store = [&](int value, int& copy, int PlayerState::*balance) {
        if (value < 0) return;
        copy = value;
        if (systems) systems->*balance = value;
    };
    store(gpVal, State.Gold, &PlayerState::LocalGold);
    store(mbVal, State.Diamond, &PlayerState::LocalStars);
    store(tbVal, State.Tem, &PlayerState::LocalTem);
}

} // namespace lumivex
