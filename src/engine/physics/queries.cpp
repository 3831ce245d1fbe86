/*
 * Answers ray, sphere and capsule queries against the collider set. The public functions validate
 * their arguments into a path in doubles, fetch candidate colliders from the set, and test each
 * one's exact shape: meshes through their triangle tree in mesh space, boxes and capsules
 * directly. Casts feed a collector that either fills a list or keeps the nearest hits in the
 * caller's buffer, and its shrinking limit shortens the later tests. The scratch lists are shared
 * between calls, so queries have to run one at a time.
 */
#include "engine/physics.h"

#include "engine/physics/collider_set.h"

#include <algorithm>
#include <cmath>

namespace eng {

namespace {

using shapes::Capsule;
using shapes::Contact;
using shapes::Vec;

/// Collects hits: all of them, or the nearest that the caller's buffer holds.
class Hits {
public:
    explicit Hits(std::span<Hit> buffer) : _buffer(buffer) {}
    // In this mode the limit stays infinite, so a hit isn't dropped for being far away.
    explicit Hits(std::vector<Hit>& list) : _list(&list) {}

    /// A hit further away than this would be dropped.
    double limit() const { return _limit; }
    bool nearestOnly() const { return _buffer.size() == 1; }
    int count() const { return _list ? static_cast<int>(_list->size()) : _count; }

    void add(const ColliderSet::Placed& placed, const Contact& contact) {
        // Written as a negation so that a NaN distance is dropped too.
        if (!(contact.distance < _limit)) return;
        Hit hit{static_cast<float>(contact.distance), glm::vec3(contact.point), glm::vec3(contact.normal),
                placed.collider};
        if (_list) {
            _list->push_back(std::move(hit));
            return;
        }
        // Once the buffer is full, a new hit replaces the farthest and lowers the limit: a buffer
        // of two holding 5 and 3 has limit 5, and after a hit at 4 it holds 4 and 3 with limit 4.
        // The buffer isn't sorted by distance.
        if (_count < static_cast<int>(_buffer.size()))
            _buffer[static_cast<std::size_t>(_count++)] = std::move(hit);
        else
            *farthest() = std::move(hit);
        if (_count == static_cast<int>(_buffer.size())) _limit = farthest()->distance;
    }

private:
    std::span<Hit>::iterator farthest() const {
        return std::max_element(_buffer.begin(), _buffer.end(),
                                [](const Hit& a, const Hit& b) { return a.distance < b.distance; });
    }

    std::span<Hit> _buffer;
    std::vector<Hit>* _list = nullptr;
    int _count = 0;
    double _limit = HUGE_VAL;
};

/// The validated arguments of any query, in doubles.
struct Cast {
    Vec from{0}, direction{0};
    double length = 0;

    // The direction may have any finite length but zero; it is normalised so that `at` takes world
    // distances. A path of length zero is allowed.
    static std::optional<Cast> make(const glm::vec3& from, const glm::vec3& direction, float length) {
        const double size = glm::length(Vec(direction));
        if (!isFinite(from) || !std::isfinite(size) || !std::isfinite(length) || size <= 0 || length < 0)
            return {};
        return Cast{Vec(from), Vec(direction) / size, length};
    }
    Vec at(double t) const { return from + direction * t; }
    Vec end() const { return at(length); }
};

// The lists below are kept between queries, so that a query allocates nothing once they have grown.

void castOnMesh(const Cast& ray, const ColliderSet::Placed& placed, const MeshTransform& transform,
                Hits& hits) {
    static std::vector<TriangleTree::Crossing> crossings;
    crossings.clear();
    // A crossed edge reports both its triangles.
    const double same = 1e-4 / std::max(ray.length, 1e-4);
    // The tree measures crossings as fractions of the segment, which scale doesn't change, so
    // world distances are divided by the ray's length. For a ray of 10, `same` is 0.00001 and a
    // limit of 4 becomes about 0.4. If just the nearest hit is wanted, the search depth shrinks to
    // `same`.
    transform.tree->cross(
        Vec(transform.toMesh * glm::dvec4(ray.from, 1)), Vec(transform.toMesh * glm::dvec4(ray.end(), 1)),
        hits.limit() / std::max(ray.length, 1e-4) + same, hits.nearestOnly() ? same : HUGE_VAL, crossings);
    for (std::size_t i = 0; i < crossings.size(); ++i) {
        const double t = crossings[i].distance;
        const auto isSame = [&](const TriangleTree::Crossing& other) {
            return std::abs(other.distance - t) < same;
        };
        // Skips a crossing if an earlier entry lies at the same distance, so a ray through a
        // shared edge gives one hit.
        if (std::any_of(crossings.begin(), crossings.begin() + static_cast<std::ptrdiff_t>(i), isSame))
            continue;
        // `add` would drop it anyway; this saves computing the normal.
        if (t * ray.length >= hits.limit()) continue;
        hits.add(placed,
                 {t * ray.length, ray.at(t * ray.length), transform.normalInWorld(*crossings[i].triangle)});
    }
}

void castRay(const Cast& ray, Hits& hits, const QueryFilter& filter) {
    for (ColliderSet::Placed* placed : ColliderSet::all().along(ray.from, ray.end(), Vec(0), filter)) {
        std::optional<Contact> contact;
        if (const auto* mesh = std::get_if<MeshTransform>(&placed->shape)) {
            // A mesh can give several hits on one ray, so it adds them itself; a box or capsule
            // gives at most one contact.
            castOnMesh(ray, *placed, *mesh, hits);
        } else if (const auto* box = std::get_if<shapes::Box>(&placed->shape)) {
            contact = shapes::cast(ray.from, ray.direction, ray.length, *box);
        } else if (const auto* capsule = std::get_if<Capsule>(&placed->shape)) {
            contact = shapes::cast(ray.from, ray.direction, ray.length, *capsule);
        }
        if (contact) hits.add(*placed, *contact);
    }
}

/// Whether `accepts` takes any hit of this collider.
bool anyHit(const Cast& ray, const ColliderSet::Placed& placed, const HitTest& accepts) {
    const auto accepted = [&](double distance, const Vec& normal) {
        return accepts(
            {static_cast<float>(distance), glm::vec3(ray.at(distance)), glm::vec3(normal), placed.collider});
    };
    if (const auto* mesh = std::get_if<MeshTransform>(&placed.shape)) {
        static std::vector<TriangleTree::Crossing> crossings;
        // If the nearest crossing is refused, the second pass starts over, so `accepts` may see
        // that crossing twice. The two crossings of a shared edge aren't merged here either.
        const auto anyWithin = [&](double depth) {
            crossings.clear();
            mesh->tree->cross(Vec(mesh->toMesh * glm::dvec4(ray.from, 1)),
                              Vec(mesh->toMesh * glm::dvec4(ray.end(), 1)), 1, depth, crossings);
            return std::any_of(
                crossings.begin(), crossings.end(), [&](const TriangleTree::Crossing& crossing) {
                    return accepted(crossing.distance * ray.length, mesh->normalInWorld(*crossing.triangle));
                });
        };
        // The first crossing usually decides, and with a negative depth the search ends there.
        return anyWithin(-1) || (!crossings.empty() && anyWithin(HUGE_VAL));
    }
    std::optional<Contact> contact;
    if (const auto* box = std::get_if<shapes::Box>(&placed.shape))
        contact = shapes::cast(ray.from, ray.direction, ray.length, *box);
    else if (const auto* capsule = std::get_if<Capsule>(&placed.shape))
        contact = shapes::cast(ray.from, ray.direction, ray.length, *capsule);
    return contact && accepted(contact->distance, contact->normal);
}

/// The first contact for each face direction of one collider.
class ContactsByNormal {
public:
    void clear() { _contacts.clear(); }
    void add(const Contact& contact) {
        constexpr double sameFacing = 0.99984769; // cosine of 1 degree
        for (Contact& known : _contacts) {
            // Triangles facing within about one degree of each other count as one surface, so a
            // capsule landing on a level floor of many triangles reports just its nearest contact.
            if (glm::dot(known.normal, contact.normal) < sameFacing) continue;
            if (contact.distance < known.distance) known = contact;
            return;
        }
        _contacts.push_back(contact);
    }
    void report(const Cast& path, const ColliderSet::Placed& placed, Hits& hits) const {
        bool touching = false;
        for (Contact contact : _contacts) {
            // Contacts at the very start become a single hit that faces against the direction of
            // travel, however many surfaces are touched. Contacts further along are still reported
            // with their own normals.
            if (contact.distance <= 0) {
                if (std::exchange(touching, true)) continue;
                contact.normal = -path.direction;
            }
            hits.add(placed, contact);
        }
    }

private:
    std::vector<Contact> _contacts;
};

/// Adds the triangles of a mesh that a moving capsule may hit.
std::span<const TriangleTree::Triangle* const> near(const Capsule& capsule, const Vec& path,
                                                    const MeshTransform& transform) {
    // The returned span points into this list and lasts until the next call.
    static std::vector<const TriangleTree::Triangle*> triangles;
    triangles.clear();
    const glm::dmat3 turn(transform.toMesh), rows = glm::transpose(turn);
    // Along a mesh axis, the transformed sphere reaches as far as the length of that matrix row
    // times the radius: for a mesh scaled by 2 the rows have length 0.5, so radius 1 becomes 0.5.
    // The segment adds its own extent.
    const Vec half = glm::abs(turn * capsule.half) +
                     Vec(glm::length(rows[0]), glm::length(rows[1]), glm::length(rows[2])) * capsule.radius;
    const Vec from(transform.toMesh * glm::dvec4(capsule.center, 1));
    // The box is grown slightly, so that rounding doesn't lose triangles that just touch it.
    transform.tree->along(from, from + turn * path, half * 1.0001 + 1e-5, triangles);
    return triangles;
}

void castCapsule(const Cast& path, const Capsule& capsule, Hits& hits, const QueryFilter& filter) {
    static ContactsByNormal contacts;
    const Vec reach = glm::abs(capsule.half) + capsule.radius;
    for (ColliderSet::Placed* placed : ColliderSet::all().along(path.from, path.end(), reach, filter)) {
        contacts.clear();
        const auto firstHit = [&](const shapes::Triangle& triangle) {
            // A contact beyond the limit would be dropped later, so the sweep needn't look further
            // than that.
            const double length = std::min(path.length, hits.limit());
            if (const auto contact = shapes::sweepFront(capsule, path.direction, length, triangle))
                contacts.add(*contact);
        };
        if (const auto* mesh = std::get_if<MeshTransform>(&placed->shape)) {
            for (const TriangleTree::Triangle* triangle : near(capsule, path.direction * path.length, *mesh))
                firstHit(mesh->inWorld(*triangle));
        } else if (const auto* box = std::get_if<shapes::Box>(&placed->shape)) {
            // A solid that holds the start centre is ignored, the same rule that character
            // movement follows, so a cast can begin inside one.
            if (box->holds(capsule.center)) continue;
            for (const shapes::Triangle& triangle : box->triangles()) firstHit(triangle);
        } else if (const auto* standing = std::get_if<Capsule>(&placed->shape)) {
            if (shapes::gap({capsule.center, Vec(0), 0}, *standing).distance < standing->radius) continue;
            if (const auto contact = shapes::sweep(capsule, path.direction, path.length, *standing))
                contacts.add(*contact);
        }
        contacts.report(path, *placed, hits);
    }
}

bool touches(const Capsule& capsule, const PlacedShape& shape) {
    const auto sweepTriangle = [&](const shapes::Triangle& triangle) {
        return shapes::gap(capsule, triangle).distance <= capsule.radius;
    };
    if (const auto* mesh = std::get_if<MeshTransform>(&shape)) {
        // With no path, `near` returns the triangles around the capsule where it stands. Only the
        // surface is tested, so a capsule deep inside a closed mesh doesn't touch it.
        const auto triangles = near(capsule, Vec(0), *mesh);
        return std::any_of(triangles.begin(), triangles.end(),
                           [&](const auto* triangle) { return sweepTriangle(mesh->inWorld(*triangle)); });
    }
    if (const auto* box = std::get_if<shapes::Box>(&shape)) {
        const auto triangles = box->triangles();
        // The centre test catches a capsule that lies wholly inside, further than its radius from
        // the faces.
        return box->holds(capsule.center) || std::any_of(triangles.begin(), triangles.end(), sweepTriangle);
    }
    if (const auto* other = std::get_if<Capsule>(&shape))
        return shapes::gap(capsule, *other).distance <= capsule.radius + other->radius;
    return false;
}

std::optional<Capsule> capsuleBetween(const glm::vec3& a, const glm::vec3& b, float radius) {
    if (!isFinite(a) || !isFinite(b) || !std::isfinite(radius) || radius < 0) return {};
    // The ends become a centre and a half segment: from y 0 to y 2, centre 1 and half 1. Equal
    // ends give a zero half, which is a sphere.
    return Capsule{(Vec(a) + Vec(b)) * 0.5, (Vec(b) - Vec(a)) * 0.5, radius};
}

// `Hits` is passed by value but refers to the caller's buffer or list, so the results arrive
// there. Invalid arguments count as no hit.
int castRay(const Ray& ray, float distance, Hits hits, const QueryFilter& filter) {
    if (const auto path = Cast::make(ray.origin, ray.direction, distance)) castRay(*path, hits, filter);
    return hits.count();
}

int castCapsule(const std::optional<Capsule>& capsule, const glm::vec3& direction, float distance, Hits hits,
                const QueryFilter& filter) {
    if (!capsule) return 0;
    // `make` checks and normalises the arguments; the path then starts at the exact centre, not at
    // the one rounded to float here.
    if (const auto path = Cast::make(glm::vec3(capsule->center), direction, distance))
        castCapsule({capsule->center, path->direction, path->length}, *capsule, hits, filter);
    return hits.count();
}

} // namespace

bool raycast(const Ray& ray, float distance, Hit& hit, const QueryFilter& filter) {
    // A buffer of one keeps the nearest hit.
    return raycastAll(ray, distance, {&hit, 1}, filter) > 0;
}

bool raycast(const Ray& ray, float distance, const QueryFilter& filter) {
    Hit hit;
    return raycast(ray, distance, hit, filter);
}

bool raycastAny(const Ray& ray, float distance, const HitTest& accepts, const QueryFilter& filter) {
    const auto path = Cast::make(ray.origin, ray.direction, distance);
    if (!path) return false;
    const auto found = ColliderSet::all().along(path->from, path->end(), Vec(0), filter);
    // This stops at the first collider with an accepted hit, which need not be the nearest.
    return std::any_of(found.begin(), found.end(),
                       [&](const ColliderSet::Placed* placed) { return anyHit(*path, *placed, accepts); });
}

bool linecastAny(const glm::vec3& from, const glm::vec3& to, const HitTest& accepts,
                 const QueryFilter& filter) {
    const float length = glm::distance(from, to);
    // A collider is tried along the segment and, if refused, from the other end; distances in the
    // second try count from `to`. Equal points give no direction and so return false. One lookup
    // serves both paths, as they cover the same segment.
    const auto path = Cast::make(from, to - from, length), back = Cast::make(to, from - to, length);
    if (!path || !back) return false;
    const auto found = ColliderSet::all().along(path->from, path->end(), Vec(0), filter);
    return std::any_of(found.begin(), found.end(), [&](const ColliderSet::Placed* placed) {
        return anyHit(*path, *placed, accepts) || anyHit(*back, *placed, accepts);
    });
}

bool linecast(const glm::vec3& from, const glm::vec3& to, Hit& hit, const QueryFilter& filter) {
    // The segment's length is the range, so hits past `to` are out of reach. Equal points fail
    // validation and give false.
    return raycast(Ray(from, to - from), glm::length(to - from), hit, filter);
}

bool linecast(const glm::vec3& from, const glm::vec3& to, const QueryFilter& filter) {
    Hit hit;
    return linecast(from, to, hit, filter);
}

int raycastAll(const Ray& ray, float distance, std::span<Hit> hits, const QueryFilter& filter) {
    return hits.empty() ? 0 : castRay(ray, distance, Hits(hits), filter);
}

std::vector<Hit> raycastAll(const Ray& ray, float distance, const QueryFilter& filter) {
    std::vector<Hit> hits;
    castRay(ray, distance, Hits(hits), filter);
    return hits;
}

bool sphereCast(const Ray& ray, float radius, float distance, Hit& hit, const QueryFilter& filter) {
    return sphereCastAll(ray, radius, distance, {&hit, 1}, filter) > 0;
}

int sphereCastAll(const Ray& ray, float radius, float distance, std::span<Hit> hits,
                  const QueryFilter& filter) {
    // A sphere is a capsule whose ends coincide.
    return capsuleCastAll(ray.origin, ray.origin, radius, ray.direction, distance, hits, filter);
}

std::vector<Hit> sphereCastAll(const Ray& ray, float radius, float distance, const QueryFilter& filter) {
    std::vector<Hit> hits;
    castCapsule(capsuleBetween(ray.origin, ray.origin, radius), ray.direction, distance, Hits(hits), filter);
    return hits;
}

bool capsuleCast(const glm::vec3& a, const glm::vec3& b, float radius, const glm::vec3& direction,
                 float distance, Hit& hit, const QueryFilter& filter) {
    return capsuleCastAll(a, b, radius, direction, distance, {&hit, 1}, filter) > 0;
}

int capsuleCastAll(const glm::vec3& a, const glm::vec3& b, float radius, const glm::vec3& direction,
                   float distance, std::span<Hit> hits, const QueryFilter& filter) {
    // An empty buffer would leave `Hits` without a farthest hit to replace.
    if (hits.empty()) return 0;
    return castCapsule(capsuleBetween(a, b, radius), direction, distance, Hits(hits), filter);
}

int capsuleOverlap(const glm::vec3& a, const glm::vec3& b, float radius, std::span<Ref<Collider>> found,
                   const QueryFilter& filter) {
    const auto capsule = capsuleBetween(a, b, radius);
    if (!capsule) return 0;
    std::size_t count = 0;
    const Vec reach = glm::abs(capsule->half) + capsule->radius;
    for (ColliderSet::Placed* placed :
         ColliderSet::all().along(capsule->center, capsule->center, reach, filter)) {
        // Tested before writing, so an empty span gives 0 and a full one ends the search; the
        // count can't exceed the span's size.
        if (count == found.size()) break;
        if (touches(*capsule, placed->shape)) found[count++] = placed->collider;
    }
    return static_cast<int>(count);
}

bool capsuleOverlaps(const glm::vec3& a, const glm::vec3& b, float radius, const QueryFilter& filter) {
    // Room for a single collider ends the search at the first overlap.
    Ref<Collider> found;
    return capsuleOverlap(a, b, radius, {&found, 1}, filter) > 0;
}

} // namespace eng
