#pragma once

#include "content/data_manager.h"

namespace lumivex {

/// A cache of data derived from the archives. It resets when the content store flushes its caches or is
/// replaced. Hold it in a static reference to a heap-allocated instance, so that it outlives the store.
template <class T> class ContentCache {
public:
    T& Get() {
        LumivexDataManager* store = LumivexDataManager::Instance();
        if (const int id = store ? store->id() : 0; id != _store) {
            _value = T();
            _store = id;
            _flushed = store ? store->CachesFlushed.subscribe([this] { _value = T(); }) : eng::Subscription();
        }
        return _value;
    }

private:
    T _value;
    int _store = 0;
    eng::Subscription _flushed;
};

} // namespace lumivex
