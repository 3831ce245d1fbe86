/*
 * Turns colliders into the world-space shapes that queries test, and registers them with the
 * collider set. A collider joins the set when enabled and leaves it when disabled or destroyed;
 * changes to its transform or size only mark it, and the set later asks for the new shape. Bounds
 * of round shapes come from the same conversions as the shapes, so the two agree.
 */
#include "engine/physics/collider_set.h"

#include <cmath>

namespace eng {

namespace {

using shapes::Vec;

/// Empty unless every number is finite.
std::optional<glm::dmat4> transformOf(const Collider& collider) {
    const glm::mat4& m = collider.object().localToWorld();
    for (int column = 0; column < 4; ++column) {
        if (!isFinite(glm::vec3(m[column]))) return {};
    }
    return glm::dmat4(m);
}

double widest(const glm::dmat4& m) {
    return std::max({glm::length(Vec(m[0])), glm::length(Vec(m[1])), glm::length(Vec(m[2]))});
}

PlacedShape finite(const shapes::Capsule& capsule) {
    // One NaN or infinity anywhere makes the sum non-finite, so a single test covers all the
    // numbers.
    const Vec sum = capsule.center + capsule.half + capsule.radius;
    if (!std::isfinite(sum.x + sum.y + sum.z)) return {};
    return capsule;
}

shapes::Capsule capsuleOf(const glm::dmat4& m, const CapsuleCollider& collider) {
    const Vec up(m[1]);
    const double stretch = glm::length(up);
    const double radius =
        std::abs(collider.radius()) * std::max(glm::length(Vec(m[0])), glm::length(Vec(m[2])));
    // The height includes the round ends: height 2 and radius 0.5 leave a half segment of 0.5.
    // Below twice the radius it becomes a sphere.
    const double half = std::max(std::abs(collider.height()) * stretch / 2 - radius, 0.0);
    return {Vec(m * glm::dvec4(collider.center(), 1)), stretch > 0 ? up * (half / stretch) : Vec(0), radius};
}

shapes::Capsule sphereOf(const glm::dmat4& m, const SphereCollider& collider) {
    // A sphere stays a sphere under uneven scale and takes the largest: radius 0.5 scaled by (1,
    // 2, 1) becomes 1.
    return {Vec(m * glm::dvec4(collider.center(), 1)), Vec(0), std::abs(collider.radius()) * widest(m)};
}

PlacedShape boxOf(const glm::dmat4& m, const BoxCollider& collider) {
    const Vec half = Vec(collider.size()) / 2.0;
    const Vec center(m * glm::dvec4(collider.center(), 1));
    const auto box = shapes::Box::make(center, {Vec(m[0]) * half.x, Vec(m[1]) * half.y, Vec(m[2]) * half.z});
    if (!box || !std::isfinite(center.x + center.y + center.z + half.x + half.y + half.z)) return {};
    return *box;
}

PlacedShape meshOf(const glm::dmat4& m, const MeshCollider& collider) {
    const Ref<Mesh>& mesh = collider.mesh();
    if (!mesh) return {};
    const double volume = glm::determinant(glm::dmat3(m));
    const double edges = glm::length(Vec(m[0])) * glm::length(Vec(m[1])) * glm::length(Vec(m[2]));
    // Comparing with the product of the edge lengths makes the test independent of size. It
    // rejects transforms that flatten the mesh and so have no usable inverse; written as a
    // negation, it rejects NaN too.
    if (!(std::abs(volume) > edges * 1e-9)) return {};
    try {
        // A negative determinant means that the transform mirrors the mesh.
        return MeshTransform{&TriangleTree::of(*mesh), m, glm::inverse(m), volume < 0};
    } catch (const std::exception&) {
        return {}; // the mesh lost its triangles after the collider was created
    }
}

// Adding the absolute axes, each times its half size, gives the upright box that encloses the
// turned one.
Bounds boundsIn(const glm::mat4& m, const glm::vec3& center, const glm::vec3& half) {
    return {transformPoint(m, center), glm::abs(glm::vec3(m[0])) * half.x +
                                           glm::abs(glm::vec3(m[1])) * half.y +
                                           glm::abs(glm::vec3(m[2])) * half.z};
}

} // namespace

PlacedShape placedShape(const Collider& collider) {
    const auto m = transformOf(collider);
    if (!m) return {};
    switch (collider.kind()) {
    case ColliderKind::Mesh:
        return meshOf(*m, static_cast<const MeshCollider&>(collider));
    case ColliderKind::Box:
        return boxOf(*m, static_cast<const BoxCollider&>(collider));
    case ColliderKind::Sphere:
        return finite(sphereOf(*m, static_cast<const SphereCollider&>(collider)));
    case ColliderKind::Capsule:
        return finite(capsuleOf(*m, static_cast<const CapsuleCollider&>(collider)));
    case ColliderKind::Character:
        return finite(placedCapsule(static_cast<const CharacterController&>(collider)));
    }
    return {};
}

/// It stays upright regardless of its object's rotation.
shapes::Capsule placedCapsule(const CharacterController& character) {
    const glm::dmat4 m(character.object().localToWorld());
    const double radius =
        std::abs(character.radius()) * std::max(glm::length(Vec(m[0])), glm::length(Vec(m[2])));
    // This is negative if the height is less than twice the radius; the clamp below then makes a
    // sphere. Height 1.8 and radius 0.3 give 0.6.
    const double half = std::abs(character.height()) * glm::length(Vec(m[1])) / 2 - radius;
    return {Vec(m * glm::dvec4(character.center(), 1)), Vec(0, std::max(half, 0.0), 0), radius};
}

Bounds boundsOf(const shapes::Capsule& capsule) {
    return {glm::vec3(capsule.center), glm::vec3(glm::abs(capsule.half) + capsule.radius)};
}

// The call is qualified because a destructor can't dispatch to derived classes. Without it the set
// would keep a pointer to a dead collider.
Collider::~Collider() { Collider::becameDisabled(); }

void Collider::becameEnabled() {
    if (!_placed) _placed = ColliderSet::all().add(*this);
}

void Collider::becameDisabled() {
    // Clearing the handle makes a second call, such as the destructor's after disabling, do
    // nothing.
    if (_placed) ColliderSet::all().remove(std::exchange(_placed, nullptr));
}

void Collider::transformChanged() {
    if (_placed) ColliderSet::all().moved(_placed);
}

MeshCollider::MeshCollider(Mesh* mesh) : Collider(ColliderKind::Mesh), _mesh(mesh) {
    if (!mesh) throw std::runtime_error("a mesh collider needs a mesh");
    // Asks for the tree now, so that a mesh without usable triangles fails here and not in a
    // query.
    TriangleTree::of(*mesh);
}

Bounds MeshCollider::worldBounds() const {
    const Ref<Mesh> mesh = _mesh;
    const Bounds bounds = mesh ? mesh->bounds() : Bounds();
    return boundsIn(object().localToWorld(), bounds.center, bounds.extents);
}

void BoxCollider::set(const glm::vec3& center, const glm::vec3& size) {
    _center = center;
    _size = size;
    // A new size takes the same path as a movement: the shape is rebuilt before the next query.
    transformChanged();
}

Bounds BoxCollider::worldBounds() const {
    // A negative size would otherwise give negative extents.
    return boundsIn(object().localToWorld(), _center, glm::abs(_size) * 0.5f);
}

void SphereCollider::set(const glm::vec3& center, float radius) {
    _center = center;
    _radius = radius;
    transformChanged();
}

Bounds SphereCollider::worldBounds() const {
    return boundsOf(sphereOf(glm::dmat4(object().localToWorld()), *this));
}

void CapsuleCollider::set(const glm::vec3& center, float radius, float height) {
    _center = center;
    _radius = radius;
    _height = height;
    transformChanged();
}

Bounds CapsuleCollider::worldBounds() const {
    return boundsOf(capsuleOf(glm::dmat4(object().localToWorld()), *this));
}

void CharacterController::set(const glm::vec3& center, float radius, float height) {
    _center = center;
    _radius = radius;
    _height = height;
    transformChanged();
}

Bounds CharacterController::worldBounds() const { return boundsOf(placedCapsule(*this)); }

} // namespace eng
