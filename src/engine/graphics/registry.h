#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

namespace eng::gfx {

/// All live objects of one type, in creation order. Adding and removing are cheap; a removal leaves a gap
/// until the next iteration.
template <class T> class Registry {
public:
    void add(T* item) {
        _items.push_back(item);
        ++_added;
    }
    void remove(T* item) {
        // The most recently created are usually destroyed first.
        const auto found = std::find(_items.rbegin(), _items.rend(), item);
        if (found == _items.rend()) return;
        *found = nullptr;
        _gaps = true;
    }
    const std::vector<T*>& all() {
        if (_gaps) std::erase(_items, nullptr);
        _gaps = false;
        return _items;
    }

    /// How many there have ever been.
    int added() const { return _added; }

private:
    std::vector<T*> _items;
    int _added = 0;
    bool _gaps = false;
};

} // namespace eng::gfx
