#pragma once

#include <memory>

namespace eng {

/// Owns one value that lives elsewhere, so that a header needs only the value's declaration. It is copied
/// with its owner, and as constant as its owner.
template <class T> class Indirect {
public:
    Indirect() : _value(std::make_unique<T>()) {}
    Indirect(const Indirect& other) : _value(std::make_unique<T>(*other)) {}
    Indirect& operator=(const Indirect& other) {
        if (this != &other) **this = *other;
        return *this;
    }
    ~Indirect() = default;

    T& operator*() { return *_value; }
    const T& operator*() const { return *_value; }
    T* operator->() { return _value.get(); }
    const T* operator->() const { return _value.get(); }
    /// An element of the value.
    template <class Key> auto& operator[](const Key& key) { return (*_value)[key]; }
    template <class Key> const auto& operator[](const Key& key) const { return (*_value)[key]; }

private:
    std::unique_ptr<T> _value;
};

} // namespace eng
