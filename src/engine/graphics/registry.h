#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

namespace eng::gfx {

/// All live objects of one type, in creation order. Adding and removing are cheap; a removal leaves a gap
/// until the next iteration.
template <class T> class Registry {
public:
    void add(T* item) { _items.push_back(item); }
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

private:
    std::vector<T*> _items;
    bool _gaps = false;
};

} // namespace eng::gfx
