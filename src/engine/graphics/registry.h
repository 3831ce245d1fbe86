#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

namespace eng::gfx {

/// All live objects of one type, in creation order. Adding and removing are cheap; a removal leaves a gap
/// until the next iteration.
template <class T> class Registry {
public:
    void add(T* thing) { _things.push_back(thing); }
    void remove(T* thing) {
        // The most recently created are usually destroyed first.
        const auto found = std::find(_things.rbegin(), _things.rend(), thing);
        if (found == _things.rend()) return;
        *found = nullptr;
        _gaps = true;
    }
    const std::vector<T*>& all() {
        if (_gaps) std::erase(_things, nullptr);
        _gaps = false;
        return _things;
    }

private:
    std::vector<T*> _things;
    bool _gaps = false;
};

} // namespace eng::gfx
