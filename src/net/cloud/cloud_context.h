#pragma once

#include "engine/task.h"
#include "net/cloud/cloud_state.h"

#include <functional>
#include <memory>
#include <string>
#include <utility>

namespace lumivex {

class CloudContext;

/// Every task of a feature takes one before it first waits. It keeps the features alive for the task, and
/// tells whether a reply still belongs to the session that asked for it.
class SessionTicket {
public:
    /// False once another sign-in has begun or the client was destroyed.
    bool IsCurrent() const;

private:
    friend class CloudContext;
    SessionTicket(std::shared_ptr<const CloudContext> context, int session)
        : _context(std::move(context)), _session(session) {}
    std::shared_ptr<const CloudContext> _context;
    int _session;
};

/// Hands work from socket threads to the main thread.
class CloudActionQueue {
public:
    enum class Failures { Log, Ignore };

    /// From any thread.
    void Post(std::function<void()> action) { _queue.post(std::move(action)); }
    /// As `MainQueue::drain`.
    void Drain(Failures failures);
    /// Runs the reader of one message; its failure does not stop the drain.
    void RunGuarded(const std::function<void()>& read) const;

private:
    eng::MainQueue _queue{"[CloudOnline]"};
    Failures _failures = Failures::Log;
};

/// What all features of the cloud client share. It must be owned by a `shared_ptr` that also owns them.
class CloudContext : public std::enable_shared_from_this<CloudContext> {
public:
    CloudState State;
    CloudEvents Events;
    const std::shared_ptr<CloudActionQueue> MainQueue = std::make_shared<CloudActionQueue>();

    /// While one lives, changes of the player's state come from the service and schedule no save.
    class ApplyingScope {
    public:
        explicit ApplyingScope(CloudContext& context) : _context(context) { ++_context._applyingDepth; }
        ~ApplyingScope() { --_context._applyingDepth; }
        ApplyingScope(const ApplyingScope&) = delete;
        ApplyingScope& operator=(const ApplyingScope&) = delete;

    private:
        CloudContext& _context;
    };
    bool IsApplyingCloudState() const { return _applyingDepth > 0; }

    SessionTicket Ticket() const { return {shared_from_this(), _session}; }
    /// Stores the credentials and makes all earlier tickets stale. The local state counts as another
    /// account's until `ProfileApplied` is called.
    void BeginSession(std::string token, std::string username);
    void ProfileApplied() { _awaitingProfile = false; }
    bool IsAwaitingProfile() const { return _awaitingProfile; }
    /// Makes all tickets stale and signs out.
    void Shutdown();

    /// Also tells the player's state, whose friend list is kept per account.
    void SetUsername(std::string username);
    /// Stores the flag and asks the UI to apply it.
    void ApplyServerChristmasThemeFlag(bool enabled);
    /// Replaces `LiveServerConfig` and applies its theme flag.
    void TakeServerConfig(const CloudServerConfigDto& config);

private:
    friend class SessionTicket;
    int _session = 0;
    int _applyingDepth = 0;
    bool _awaitingProfile = false;
};

inline bool SessionTicket::IsCurrent() const { return _context->_session == _session; }

} // namespace lumivex
