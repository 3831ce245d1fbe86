#pragma once

#include <glm/glm.hpp>

#include <vector>

/// Where an object stands when something else than its own numbers decides that: a canvas rectangle follows
/// from its anchors and its parent's size.
namespace eng {
class Component;
class Object;
class Rectangle;
} // namespace eng

namespace eng::detail {

class LocalPlace {
public:
    /// Asked whenever the object's matrix or local position is read and stale.
    virtual glm::vec3 localPosition() const = 0;
    virtual void setLocalPosition(const glm::vec3& position) = 0;

protected:
    ~LocalPlace() = default;
};

/// From now on `place` decides, and `rectangle` is what `Object::rectangle` gives. None for both ends it.
void setLocalPlace(Object& object, LocalPlace* place, Rectangle* rectangle);
/// Call it when the answer of `localPosition` is another one now: the matrices of the object and of
/// everything below become stale, and their followers are told.
void placeChanged(Object& object);

/// The live ones in order, as they stand: for walks over whole trees that change nothing on their way.
const std::vector<Object*>& childrenOf(const Object& object);
const std::vector<Component*>& componentsOf(const Object& object);

} // namespace eng::detail
