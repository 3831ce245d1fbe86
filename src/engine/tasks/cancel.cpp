/*
 * Cancellation as a flag and a list of callbacks, in one state that sources and tokens share under
 * a mutex. Registering and cancelling both take that mutex, so a callback is either listed before
 * the flag is set or run at once by its registrant. Joined sources and timers reach the state
 * through weak pointers and end in the same `cancel`.
 */
#include "engine/task.h"

#include <mutex>

namespace eng {

struct CancelToken::State {
    std::mutex lock;
    bool cancelled = false;
    // Weak, because the subscription owns the function: dropping it unregisters the call.
    std::vector<std::weak_ptr<std::function<void()>>> calls;
    Subscription outer;
};

bool CancelToken::cancelled() const {
    if (!_state) return false;
    const std::lock_guard lock(_state->lock);
    return _state->cancelled;
}

Subscription CancelToken::onCancel(std::function<void()> call) const {
    if (!_state) return {};
    auto entry = std::make_shared<std::function<void()>>(std::move(call));
    {
        const std::lock_guard lock(_state->lock);
        if (!_state->cancelled) {
            // Keeps a long-lived token from collecting the entries of dropped subscriptions.
            std::erase_if(_state->calls, [](const auto& other) { return other.expired(); });
            _state->calls.push_back(entry);
            return Subscription(entry);
        }
    }
    // Outside the lock, since the function may use this token and the mutex is not recursive.
    detail::guarded("a cancelled task", *entry);
    return {};
}

CancelSource::CancelSource() : _token(std::make_shared<CancelToken::State>()) {}

CancelSource CancelSource::joined(const CancelToken& outer, int milliseconds) {
    CancelSource source;
    const std::weak_ptr<CancelToken::State> state = source._token._state;
    // If `outer` is already cancelled, this runs `cancel` immediately, which locks the new state;
    // so the lock below is taken only afterwards.
    Subscription subscription = outer.onCancel([state] {
        if (auto alive = state.lock()) CancelSource(CancelToken(std::move(alive))).cancel();
    });
    {
        const std::lock_guard lock(source._token._state->lock);
        source._token._state->outer = std::move(subscription);
    }
    source.cancelAfter(milliseconds);
    return source;
}

void CancelSource::cancel() const {
    std::vector<std::weak_ptr<std::function<void()>>> calls;
    {
        const std::lock_guard lock(_token._state->lock);
        if (std::exchange(_token._state->cancelled, true)) return;
        calls.swap(_token._state->calls);
    }
    for (const auto& entry : calls) {
        // The strong reference keeps the function alive during the call, even if its subscription
        // goes meanwhile.
        if (const auto call = entry.lock()) detail::guarded("a cancelled task", *call);
    }
}

void CancelSource::cancelAfter(int milliseconds) const {
    // A pending timer does not prolong the state's life.
    const std::weak_ptr<CancelToken::State> state = _token._state;
    detail::after(milliseconds, [state] {
        if (auto alive = state.lock()) CancelSource(CancelToken(std::move(alive))).cancel();
    });
}

} // namespace eng
