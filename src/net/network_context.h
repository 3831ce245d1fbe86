#pragma once

#include "engine/task.h"
#include "net/network_state.h"

#include <functional>
#include <memory>
#include <string>

namespace lumivex {

class NetworkContext;

/// The only way in which the receive loops reach the network manager. Copies may be used from any thread,
/// also after the manager is gone.
class NetworkInbox {
public:
    using Action = std::function<void(NetworkContext&)>;

    /// Runs it in the manager's next update. Its failure is logged and does not stop the next one.
    void Post(Action action) const;
    /// Logs the line at once and queues `OnStatusLog`.
    void PostLog(std::string text) const;

private:
    friend class NetworkContext;
    explicit NetworkInbox(NetworkContext& context) : _context(&context) {}

    NetworkContext* _context; ///< used only by actions, which only a living context runs
    std::shared_ptr<eng::MainQueue> _mainThreadActions = std::make_shared<eng::MainQueue>("[NetMainThread]");
};

/// What all features of the network manager share. It must be owned by a `shared_ptr` that also owns them; a
/// task holds `shared_from_this()` while it waits.
class NetworkContext : public std::enable_shared_from_this<NetworkContext> {
public:
    NetworkState State;
    NetworkEvents Events;
    const NetworkInbox Inbox{*this};

    void DrainMainThreadActions() { Inbox._mainThreadActions->drain(); }
    /// Stores gold, stars and stamps here and in the player's state, without a change event. A negative value
    /// stands for an absent one.
    void SyncWalletToGameSystems(int gpVal, int mbVal, int tbVal);
};

} // namespace lumivex
