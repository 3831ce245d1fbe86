#pragma once

#include "content/data_manager.h"

namespace lumivex {

/// Something made from the archives. It is empty again once the content store has flushed its caches, and for
/// another store. Keep one in a static reference to a `new` one, so that it outlives the store.
template <class T> class ContentCache {
public:
    T& Get() {
        LumivexDataManager* store = LumivexDataManager::Instance();
        if (const int id = store ? store->id() : 0; id != _store) {
            _kept = T();
            _store = id;
            _flushed = store ? store->CachesFlushed.subscribe([this] { _kept = T(); }) : eng::Subscription();
        }
        return _kept;
    }

private:
    T _kept;
    int _store = 0;
    eng::Subscription _flushed;
};

} // namespace lumivex
