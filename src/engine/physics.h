#pragma once

#include "engine/mesh.h"
#include "engine/object.h"

#include <functional>
#include <span>
#include <vector>

/// Queries against colliders, and the character controller. Nothing is simulated.
///
/// Every query sees the current state of the scene. Triangles are one-sided: rays and casts hit front faces
/// only, so wall tests cast in both directions. Boxes, spheres and capsules that contain the start point are
/// not reported. Results are unordered.
namespace eng {

enum class ColliderKind { Mesh, Box, Sphere, Capsule, Character };

namespace detail {
struct PlacedCollider;
}

/// Follows the object's whole transform. Only enabled ones on active objects are hit.
class Collider : public Component {
public:
    ColliderKind kind() const { return _kind; }
    bool trigger() const { return _trigger; }
    void setTrigger(bool trigger) { _trigger = trigger; }
    /// Also when inactive.
    virtual Bounds worldBounds() const = 0;

    void becameEnabled() override;
    void becameDisabled() override;
    void transformChanged() override;

protected:
    explicit Collider(ColliderKind kind) : _kind(kind) {}
    ~Collider() override;

private:
    ColliderKind _kind;
    bool _trigger = false;
    detail::PlacedCollider* _placed = nullptr;
};

/// Adding one throws std::runtime_error for a mesh without usable triangles.
class MeshCollider final : public Collider {
public:
    explicit MeshCollider(Mesh* mesh);
    const Ref<Mesh>& mesh() const { return _mesh; }
    Bounds worldBounds() const override;

private:
    Ref<Mesh> _mesh;
};

class BoxCollider final : public Collider {
public:
    BoxCollider(const glm::vec3& center = {}, const glm::vec3& size = glm::vec3(1))
        : Collider(ColliderKind::Box), _center(center), _size(size) {}
    const glm::vec3& center() const { return _center; }
    const glm::vec3& size() const { return _size; }
    void set(const glm::vec3& center, const glm::vec3& size);
    Bounds worldBounds() const override;

private:
    glm::vec3 _center, _size;
};

/// Its radius follows the largest axis of the scale.
class SphereCollider final : public Collider {
public:
    SphereCollider(const glm::vec3& center = {}, float radius = 0.5f)
        : Collider(ColliderKind::Sphere), _center(center), _radius(radius) {}
    const glm::vec3& center() const { return _center; }
    float radius() const { return _radius; }
    void set(const glm::vec3& center, float radius);
    Bounds worldBounds() const override;

private:
    glm::vec3 _center;
    float _radius;
};

/// Along the object's y; the height includes both round ends.
class CapsuleCollider final : public Collider {
public:
    CapsuleCollider(const glm::vec3& center = {}, float radius = 0.5f, float height = 2)
        : Collider(ColliderKind::Capsule), _center(center), _radius(radius), _height(height) {}
    const glm::vec3& center() const { return _center; }
    float radius() const { return _radius; }
    float height() const { return _height; }
    void set(const glm::vec3& center, float radius, float height);
    Bounds worldBounds() const override;

private:
    glm::vec3 _center;
    float _radius, _height;
};

/// Moves a capsule through the world: slides along walls, climbs steps, stops under ceilings and rests on the
/// ground. It collides with BOTH sides of triangles. To teleport: disable, set the position, enable.
class CharacterController final : public Collider {
public:
    CharacterController(const glm::vec3& center = {}, float radius = 0.5f, float height = 2)
        : Collider(ColliderKind::Character), _center(center), _radius(radius), _height(height) {}
    const glm::vec3& center() const { return _center; }
    float radius() const { return _radius; }
    float height() const { return _height; }
    void set(const glm::vec3& center, float radius, float height);

    // These may be changed at any time.
    float stepHeight = 0.3f, slopeLimit = 45, skin = 0.08f, minMoveDistance = 0.001f;

    void move(const glm::vec3& delta);
    /// Whether the last move ended on the ground.
    bool grounded() const { return _grounded; }
    Bounds worldBounds() const override;

private:
    glm::vec3 _center;
    float _radius, _height;
    bool _grounded = false;
};

struct Hit {
    float distance = 0;
    glm::vec3 point{0}, normal{0};
    Ref<Collider> collider;

    Ref<Object> object() const { return collider ? Ref<Object>(&collider->object()) : Ref<Object>(); }
};

struct QueryFilter {
    std::uint32_t layerMask = ~layerBit(layers::kIgnoredByQueries);
    bool triggers = false;
};

/// The nearest hit; false without one.
bool raycast(const Ray& ray, float distance, Hit& hit, const QueryFilter& filter = {});
bool raycast(const Ray& ray, float distance, const QueryFilter& filter = {});
bool linecast(const glm::vec3& from, const glm::vec3& to, Hit& hit, const QueryFilter& filter = {});
bool linecast(const glm::vec3& from, const glm::vec3& to, const QueryFilter& filter = {});
/// Whether `accepts` takes any hit. It gets them in no order, and the search ends with the first that it
/// takes, so this is cheaper than finding the nearest. It must not query itself.
using HitTest = std::function<bool(const Hit&)>;
bool raycastAny(const Ray& ray, float distance, const HitTest& accepts, const QueryFilter& filter = {});
/// The same in both directions, so that the backs of surfaces count too.
bool linecastAny(const glm::vec3& from, const glm::vec3& to, const HitTest& accepts,
                 const QueryFilter& filter = {});
/// Every front face crossed, including several of one collider. Writes into the caller's buffer without
/// allocating; surplus hits are dropped, the farthest first.
int raycastAll(const Ray& ray, float distance, std::span<Hit> hits, const QueryFilter& filter = {});
std::vector<Hit> raycastAll(const Ray& ray, float distance, const QueryFilter& filter = {});

/// Casts report the distance that the centre travels; one that starts in contact reports 0 and a normal
/// opposite to the motion. The all-hits variants report, per collider, the first contact for each surface
/// normal.
bool sphereCast(const Ray& ray, float radius, float distance, Hit& hit, const QueryFilter& filter = {});
int sphereCastAll(const Ray& ray, float radius, float distance, std::span<Hit> hits,
                  const QueryFilter& filter = {});
std::vector<Hit> sphereCastAll(const Ray& ray, float radius, float distance, const QueryFilter& filter = {});

/// A capsule is the centres of its two end spheres and the radius.
bool capsuleCast(const glm::vec3& a, const glm::vec3& b, float radius, const glm::vec3& direction,
                 float distance, Hit& hit, const QueryFilter& filter = {});
int capsuleCastAll(const glm::vec3& a, const glm::vec3& b, float radius, const glm::vec3& direction,
                   float distance, std::span<Hit> hits, const QueryFilter& filter = {});
/// Any contact, either side.
int capsuleOverlap(const glm::vec3& a, const glm::vec3& b, float radius, std::span<Ref<Collider>> found,
                   const QueryFilter& filter = {});
bool capsuleOverlaps(const glm::vec3& a, const glm::vec3& b, float radius, const QueryFilter& filter = {});

} // namespace eng
