#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

namespace eng::gfx {

/// All living things of one kind, in the order in which they were made. Adding and removing is cheap; what
/// was removed leaves a gap until the list is next walked.
template <class T> class Registry {
public:
    void add(T* thing) { _things.push_back(thing); }
    void remove(T* thing) {
        // The last ones made are usually the first to go.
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
