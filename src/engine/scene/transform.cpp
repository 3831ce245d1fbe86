/*
 * Converts between local and world transforms and caches the world matrix. Setters store local
 * values, or pass the position to a driver, and mark the subtree's matrices stale; a later read
 * rebuilds them. World setters first convert into the parent's space and then use the local ones.
 * World rotation is composed from the local quaternions rather than taken from the matrix, so
 * scale doesn't distort it.
 */
#include "engine/scene/transform.h"

#include "engine/object.h"
#include "engine/scene/scene.h"

namespace eng {

using detail::SceneAccess;

// Matrices are computed lazily on read, ancestors first. So all ancestors of a fresh matrix are fresh, all
// descendants of a stale one are stale, and a change propagates only to matrices read since the last change:
// the bones of a pose cost one comparison each.

void Object::transformChanged() {
    if (!_matrixStale) SceneAccess::markSubtreeStale(*this);
}

void SceneAccess::markSubtreeStale(Object& object) {
    // Set before the observers are told, so that one reading the matrix right away gets a rebuilt
    // one.
    object._matrixStale = true;
    if (object._transformObservers > 0) {
        for (Component* component : object._components) {
            if (component->_traits.observesTransform) component->transformChanged();
        }
    }
    for (Object* child : object._children) {
        // A stale child's descendants are stale already, so its whole branch can be skipped.
        if (!child->_matrixStale) markSubtreeStale(*child);
    }
}

void Object::refreshMatrix() const {
    const glm::mat3 turn = glm::mat3_cast(_localRotation);
    const glm::vec3 x = turn[0] * _localScale.x, y = turn[1] * _localScale.y, z = turn[2] * _localScale.z;
    const glm::vec3 p = localPosition();
    if (_parent) {
        // Reading the parent's matrix refreshes it first if it is stale, and so on up to the root.
        // The products below leave out the terms for the constant bottom row. With a parent at x =
        // 10 scaled by 2, a local x of 3 ends up at 2 * 3 + 10 = 16.
        const glm::mat4& m = _parent->localToWorld();
        _localToWorld[0] = m[0] * x.x + m[1] * x.y + m[2] * x.z;
        _localToWorld[1] = m[0] * y.x + m[1] * y.y + m[2] * y.z;
        _localToWorld[2] = m[0] * z.x + m[1] * z.y + m[2] * z.z;
        _localToWorld[3] = m[0] * p.x + m[1] * p.y + m[2] * p.z + m[3];
    } else {
        _localToWorld = {glm::vec4(x, 0), glm::vec4(y, 0), glm::vec4(z, 0), glm::vec4(p, 1)};
    }
    _matrixStale = false;
    // Counts rebuilds, not changes: several setter calls without a read between them add one at
    // the next read.
    ++_transformVersion;
}

glm::vec3 Object::drivenLocalPosition() const { return _positionDriver->localPosition(); }

void Object::setLocalPosition(const glm::vec3& position) {
    if (_positionDriver)
        _positionDriver->setLocalPosition(position);
    else
        _localPosition = position;
    transformChanged();
}

void Object::setLocalRotation(const glm::quat& rotation) {
    // Blended and stored rotations are seldom exactly normalized, and the matrix would scale by it.
    const float length = glm::dot(rotation, rotation);
    // `length` is the squared length, which saves the root in the usual case. A quaternion of
    // length 2 gives 4 and is scaled by 1/2. Zero, infinite and NaN lengths can't be normalized
    // and fall back to the identity.
    if (std::abs(length - 1) <= 1e-6f)
        _localRotation = rotation;
    else
        _localRotation = length > 0 && std::isfinite(length) ? rotation * (1 / std::sqrt(length)) : kIdentity;
    transformChanged();
}

void Object::setLocalScale(const glm::vec3& scale) {
    _localScale = scale;
    transformChanged();
}

void Object::setLocal(const glm::vec3& position, const glm::quat& rotation) {
    setLocalPosition(position);
    setLocalRotation(rotation);
}

glm::vec3 Object::position() const { return glm::vec3(localToWorld()[3]); }

glm::quat Object::rotation() const {
    glm::quat turned = _localRotation;
    // Ancestors are multiplied on the left, nearest first, giving root * ... * parent * local.
    for (const Object* at = _parent; at; at = at->_parent) turned = at->_localRotation * turned;
    return turned;
}

// Column lengths carry no sign, so a root scaled by -2 on x reports 2.
glm::vec3 Object::worldScale() const {
    const glm::mat3 m(localToWorld());
    return {glm::length(m[0]), glm::length(m[1]), glm::length(m[2])};
}

void Object::setPosition(const glm::vec3& position) {
    setLocalPosition(_parent ? _parent->pointToLocal(position) : position);
}

void Object::setRotation(const glm::quat& rotation) {
    // Solves parent * local = wanted for the local rotation by removing the parent's world
    // rotation on the left.
    setLocalRotation(_parent ? glm::inverse(_parent->rotation()) * rotation : rotation);
}

void Object::setPositionAndRotation(const glm::vec3& position, const glm::quat& rotation) {
    setPosition(position);
    setRotation(rotation);
}

glm::vec3 Object::pointToWorld(const glm::vec3& p) const { return transformPoint(localToWorld(), p); }
glm::vec3 Object::pointToLocal(const glm::vec3& p) const { return transformPoint(worldToLocal(), p); }
glm::vec3 Object::vectorToWorld(const glm::vec3& v) const { return transformVector(localToWorld(), v); }
glm::vec3 Object::vectorToLocal(const glm::vec3& v) const { return transformVector(worldToLocal(), v); }

// Multiplied on the right, the rotation turns about the object's own axes; `turnInWorld`
// multiplies on the left and turns about the world's.
void Object::turn(const glm::vec3& degrees) { setLocalRotation(_localRotation * euler(degrees)); }
void Object::turnInWorld(const glm::vec3& degrees) { setRotation(euler(degrees) * rotation()); }
void Object::lookAt(const glm::vec3& point, const glm::vec3& up) {
    setRotation(lookRotation(point - position(), up));
}

void SceneAccess::setDriver(Object& object, PositionDriver* driver, Rectangle* rectangle) {
    object._positionDriver = driver;
    object._rectangle = rectangle;
    // Attaching or detaching a driver can move the object without a setter call, so the cached
    // matrices must be dropped here.
    object.transformChanged();
}

void detail::setPositionDriver(Object& object, PositionDriver* driver, Rectangle* rectangle) {
    SceneAccess::setDriver(object, driver, rectangle);
}

void detail::transformChanged(Object& object) { SceneAccess::transformChanged(object); }

const std::vector<Object*>& detail::childrenOf(const Object& object) { return SceneAccess::children(object); }
const std::vector<Component*>& detail::componentsOf(const Object& object) {
    return SceneAccess::components(object);
}

} // namespace eng
