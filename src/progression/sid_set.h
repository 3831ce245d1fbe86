#pragma once

#include <algorithm>
#include <initializer_list>
#include <vector>

namespace lumivex {

/// An insertion-ordered set, sized for a few hundred integers.
class SidSet {
public:
    SidSet() = default;
    SidSet(std::initializer_list<int> values) {
        for (const int value : values) add(value);
    }

    /// Returns true if the value was not already present.
    bool add(int value) {
        if (contains(value)) return false;
        _values.push_back(value);
        return true;
    }
    bool erase(int value) { return std::erase(_values, value) > 0; }
    bool contains(int value) const { return std::ranges::find(_values, value) != _values.end(); }
    void clear() { _values.clear(); }
    int size() const { return static_cast<int>(_values.size()); }
    bool empty() const { return _values.empty(); }
    auto begin() const { return _values.begin(); }
    auto end() const { return _values.end(); }
    const std::vector<int>& values() const { return _values; }

private:
    std::vector<int> _values;
};

} // namespace lumivex
