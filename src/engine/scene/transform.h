#pragma once

#include <glm/glm.hpp>

#include <vector>

/// Supplies an object's position when it is driven externally: a canvas rectangle derives it from its anchors
/// and its parent's size.
namespace eng {
class Component;
class Object;
class Rectangle;
} // namespace eng

namespace eng::detail {

class PositionDriver {
public:
    /// Called whenever the object's matrix or local position is read and stale.
    virtual glm::vec3 localPosition() const = 0;
    virtual void setLocalPosition(const glm::vec3& position) = 0;

protected:
    ~PositionDriver() = default;
};

/// From now on `driver` drives the position, and `Object::rectangle` returns `rectangle`. Pass null for both
/// to detach.
void setPositionDriver(Object& object, PositionDriver* driver, Rectangle* rectangle);
/// Call when the result of `localPosition` changes: the matrices of the object and its descendants become
/// stale, and their listeners are notified.
void transformChanged(Object& object);

/// The live children in order, without a copy; for traversals that don't modify the hierarchy.
const std::vector<Object*>& childrenOf(const Object& object);
const std::vector<Component*>& componentsOf(const Object& object);

} // namespace eng::detail
