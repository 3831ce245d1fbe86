/*
 * Moves an upright capsule through solid geometry by a displacement and writes the result back to
 * the character's object. The geometry around the whole path is gathered once; a walk then pushes
 * the capsule out of overlaps, rises, slides horizontally, tries to climb a step if that was
 * blocked, and finally sinks onto the ground. The walk holds the capsule by value and only points
 * at the geometry, so a copy of it is a cheap trial that can be kept or dropped.
 */
#include "engine/physics/collider_set.h"

#include <algorithm>
#include <cmath>

namespace eng {

namespace {

using shapes::Capsule;
using shapes::Contact;
using shapes::Vec;

constexpr double kTiny = 1e-5;
constexpr Vec kUpward{0, 1, 0};

/// All solid geometry around one move, collected once: the move tests it several times.
class NearbyGeometry {
public:
    // Both ends of the query are the same point, so it finds what overlaps one box around the
    // whole move. `startAt` has to come first, because solids around the start centre are left
    // out.
    void collect(const CharacterController& character, const Vec& center, const Vec& halfSize) {
        _pieces.clear();
        _capsules.clear();
        const QueryFilter everything{kAllLayers, false};
        for (const ColliderSet::Placed* placed :
             ColliderSet::all().along(center, center, halfSize, everything)) {
            if (placed->collider->object().isBelow(&character.object())) continue;
            if (const auto* mesh = std::get_if<MeshTransform>(&placed->shape)) {
                collectMesh(*mesh, center, halfSize);
            } else if (const auto* box = std::get_if<shapes::Box>(&placed->shape)) {
                if (box->holds(_feet.center)) continue; // a character that starts inside a crate can leave it
                for (const shapes::Triangle& triangle : box->triangles()) add(triangle);
            } else if (const auto* capsule = std::get_if<Capsule>(&placed->shape)) {
                // A capsule around the start centre is left out too. This also covers the
                // character's own capsule, whose distance to its own centre is 0.
                if (shapes::gap({_feet.center, Vec(0), 0}, *capsule).distance < capsule->radius) continue;
                _capsules.push_back(*capsule);
            }
        }
    }
    void startAt(const Capsule& body) { _feet = body; }

    struct Obstacle {
        Contact contact;
        double steepness = 0; ///< the y of the normal used for ground tests
    };
    std::optional<Obstacle> firstHit(const Capsule& body, const Vec& direction, double length) const {
        std::optional<Obstacle> first;
        const auto consider = [&](const std::optional<Contact>& contact, double up) {
            if (!contact) return;
            // An edge is shared by the flat top and the wall below it; it supports the character like the
            // top.
            const double steepness =
                contact->normal.y > 0 ? std::max(contact->normal.y, up) : contact->normal.y;
            // The -1 lets the first contact through. After that, contacts within kTiny count as
            // simultaneous and the larger steepness wins: of hits at 0.500000 and 0.500004, a
            // floor is preferred to a wall whichever is tested first.
            const double later = first ? contact->distance - first->contact.distance : -1;
            if (later < -kTiny || (later < kTiny && steepness > first->steepness))
                first = Obstacle{*contact, steepness};
        };
        const Vec reach = glm::abs(body.half) + body.radius, end = body.center + direction * length;
        const Vec low = glm::min(body.center, end) - reach, high = glm::max(body.center, end) + reach;
        for (const Piece& piece : _pieces) {
            if (!piece.touches(low, high)) continue;
            // Shortens the sweep to the nearest hit so far, plus kTiny so that a tie with a
            // flatter surface is still found.
            const double furthest = first ? first->contact.distance + kTiny : length;
            if (const auto contact = shapes::sweepSolid(body, direction, furthest, piece.triangle))
                consider(contact, piece.up);
        }
        for (const Capsule& capsule : _capsules) consider(shapes::sweep(body, direction, length, capsule), 0);
        return first;
    }

    /// The vector that resolves the deepest overlap; zero if there is none.
    Vec depenetration(const Capsule& body) const {
        Vec out(0);
        double deepest = kTiny;
        // The gap starts at the capsule's core segment, so a radius of 0.5 at distance 0.4
        // overlaps by 0.1. The vector between the nearest points is rescaled to that depth; at
        // almost zero distance it has no usable direction.
        const auto consider = [&](const shapes::Gap& gap, double reach) {
            if (gap.distance <= 1e-9 || reach - gap.distance <= deepest) return;
            deepest = reach - gap.distance;
            out = (gap.onAxis - gap.onOther) * (deepest / gap.distance);
        };
        const Vec reach = glm::abs(body.half) + body.radius;
        for (const Piece& piece : _pieces) {
            if (piece.touches(body.center - reach, body.center + reach))
                consider(shapes::gap(body, piece.triangle), body.radius);
        }
        for (const Capsule& capsule : _capsules)
            consider(shapes::gap(body, capsule), body.radius + capsule.radius);
        return out;
    }

private:
    void collectMesh(const MeshTransform& mesh, const Vec& center, const Vec& halfSize) {
        _near.clear();
        // Finds the box in mesh space that encloses the turned world box, by adding each world
        // axis's absolute contribution. Turned by 45 degrees about y, half sizes of 1 become 1.41
        // along x and z.
        const glm::dmat3 turn(mesh.toMesh);
        const Vec half =
            glm::abs(turn[0]) * halfSize.x + glm::abs(turn[1]) * halfSize.y + glm::abs(turn[2]) * halfSize.z;
        const Vec position(mesh.toMesh * glm::dvec4(center, 1));
        mesh.tree->along(position, position, half, _near);
        for (const TriangleTree::Triangle* triangle : _near) add(mesh.inWorld(*triangle));
    }

    struct Piece {
        shapes::Triangle triangle;
        Vec low, high;
        double up; ///< how much its face points up or down
        bool touches(const Vec& from, const Vec& to) const {
            return low.x <= to.x && high.x >= from.x && low.y <= to.y && high.y >= from.y && low.z <= to.z &&
                   high.z >= from.z;
        }
    };
    void add(const shapes::Triangle& t) {
        _pieces.push_back({t, glm::min(t.a, glm::min(t.b, t.c)), glm::max(t.a, glm::max(t.b, t.c)),
                           std::abs(glm::normalize(t.normal()).y)});
    }

    Capsule _feet;
    std::vector<Piece> _pieces;
    std::vector<Capsule> _capsules;
    std::vector<const TriangleTree::Triangle*> _near;
};

/// One move of the capsule. It keeps the skin's width between itself and every surface, so that it slides
/// over the inner edges of floors and walls without touching them.
class Walk {
public:
    // The slope limit in degrees becomes a smallest normal y: at 45 degrees, ground needs at least
    // 0.707.
    Walk(const NearbyGeometry& nearby, const Capsule& body, double skin, double slopeLimit)
        : _nearby(&nearby), _body(body), _skin(skin), _minGroundNormalY(std::cos(glm::radians(slopeLimit))) {}

    const Vec& position() const { return _body.center; }
    /// The height of the ground that `moveDown` last hit.
    double ground() const { return _ground; }
    double foot() const { return _body.center.y - _body.half.y - _body.radius; }

    void leaveOverlaps() {
        // Resolving the deepest overlap may cause another, as in a narrow gap, so the pushes are
        // limited.
        for (int i = 0; i < 6; ++i) {
            const Vec out = _nearby->depenetration(_body);
            if (out == Vec(0)) return;
            _body.center += out;
        }
    }

    void moveUp(double height) { advance(kUpward, height); }

    /// Slides along walls and up walkable slopes. Returns true if blocked by something too steep.
    bool slide(Vec displacement) {
        bool blocked = false;
        std::optional<Vec> wall;
        for (int i = 0; i < 5; ++i) {
            const double length = glm::length(displacement);
            if (length < kTiny) break;
            const Vec direction = displacement / length;
            const auto obstacle = advance(direction, length);
            if (!obstacle) break;
            displacement = direction * (length - _advanced);
            const Vec& normal = obstacle->contact.normal;
            if (normal.y >= _minGroundNormalY) { // uphill: preserve the horizontal speed
                // Picks the y that makes the displacement perpendicular to the normal. With normal
                // (-0.6, 0.8, 0) and 1 unit along x, y becomes 0.6 / 0.8 = 0.75.
                displacement.y = -(normal.x * displacement.x + normal.z * displacement.z) / normal.y;
                continue;
            }
            blocked = true;
            // From here on the surface is treated as a vertical wall, so a steep slope can't lift
            // the character.
            displacement.y = 0;
            const Vec side(normal.x, 0, normal.z);
            const double steep = glm::length(side);
            if (steep < kTiny) break;
            const Vec away = side / steep;
            // Removes just the part heading into the wall: (1, 0, 1) against a wall facing (-1, 0,
            // 0) leaves (0, 0, 1).
            displacement -= away * std::min(glm::dot(displacement, away), 0.0);
            // The way along the new wall leads back into the previous one, so further passes would
            // bounce between them.
            if (wall && glm::dot(displacement, *wall) < -kTiny * kTiny) break; // a corner
            wall = away;
        }
        return blocked;
    }

    /// Comes to rest on walkable ground and slides down anything steeper. Returns true if it hit ground.
    bool moveDown(double depth) {
        Vec displacement(0, -depth, 0);
        const double start = _body.center.y;
        std::optional<Vec> slope;
        for (int i = 0; i < 5; ++i) {
            const double length = glm::length(displacement);
            if (length < kTiny) break;
            const Vec direction = displacement / length;
            const auto obstacle = advance(direction, length);
            if (!obstacle) return false;
            const Vec& normal = obstacle->contact.normal;
            // Tests the steepness and not the normal, so that the rim of a step supports the
            // capsule. On the first pass the body is lifted if it is too close: with a skin of
            // 0.08 and flat ground at 0.05, by 0.03.
            if (obstacle->steepness >= _minGroundNormalY) {
                // Sliding over an edge may have brought it closer than the skin width.
                if (i == 0)
                    _body.center.y += std::clamp(_skin / normal.y - obstacle->contact.distance, 0.0, _skin);
                _ground = obstacle->contact.point.y;
                return true;
            }
            displacement = direction * (length - _advanced);
            // Takes out the part that presses into the slope: falling by (0, -1, 0) onto normal
            // (0.8, 0.6, 0) leaves (0.48, -0.64, 0).
            displacement -= normal * std::min(glm::dot(displacement, normal), 0.0);
            if (slope && glm::dot(displacement, *slope) < 0) { // along the crease between two slopes
                const Vec crease = glm::cross(*slope, normal);
                const double size = glm::dot(crease, crease);
                displacement = size > kTiny ? crease * (glm::dot(displacement, crease) / size) : Vec(0);
            }
            slope = normal;
        }
        // For a depth of 0.2, sinking less than 0.02 counts. A depth of 0 gives false, so a climb
        // that could not rise is rejected.
        return start - _body.center.y < depth * 0.1; // wedged in: counts as grounded
    }

    bool standing() const {
        const auto below = _nearby->firstHit(_body, -kUpward, _skin * 1.1 + 0.005);
        return below && below->steepness >= _minGroundNormalY;
    }

private:
    // Moves the body up to the skin's width from the first obstacle and stores the distance in
    // `_advanced` for the callers. The obstacle is returned only if it shortened the move.
    std::optional<NearbyGeometry::Obstacle> advance(const Vec& direction, double length) {
        // Surfaces hit at an angle are kept at the skin's width too, which is further along the path.
        constexpr double flattestAngle = 0.1;
        auto obstacle = _nearby->firstHit(_body, direction, length + _skin / flattestAngle);
        _advanced = length;
        if (obstacle) {
            // The skin is measured along the normal, so along the path it is divided by the cosine
            // between them. With a skin of 0.08 and a hit at 0.5, a head-on path has 0.42 free,
            // and one with a cosine of 0.5 has 0.34.
            const double facing = std::max(-glm::dot(direction, obstacle->contact.normal), flattestAngle);
            const double free = std::max(obstacle->contact.distance - _skin / facing, 0.0);
            if (free < length)
                _advanced = free;
            else
                obstacle.reset();
        }
        _body.center += direction * _advanced;
        return obstacle;
    }

    const NearbyGeometry* _nearby;
    Capsule _body;
    double _skin, _minGroundNormalY, _advanced = 0, _ground = 0;
};

} // namespace

void CharacterController::move(const glm::vec3& delta) {
    if (!activeAndEnabled() || !isFinite(delta) || glm::length(delta) < minMoveDistance) return;
    const Capsule body = placedCapsule(*this);
    if (!std::isfinite(body.center.x + body.center.y + body.center.z + body.half.y + body.radius)) return;

    // Kept between moves so that its lists keep their capacity; moves therefore have to run one at
    // a time.
    static NearbyGeometry nearby;
    const double gap = std::max(skin, 0.001f), step = std::max(stepHeight, 0.0f);
    const Vec displacement(delta);
    nearby.startAt(body);
    // Geometry outside this box is invisible to the rest of the move. The 11 gaps include the 10
    // that `advance` looks ahead (gap / 0.1).
    nearby.collect(*this, body.center + displacement * 0.5,
                   glm::abs(displacement) * 0.5 + glm::abs(body.half) + body.radius * 2 + step + gap * 11);

    Walk walk(nearby, body, gap, slopeLimit);
    walk.leaveOverlaps();
    if (displacement.y > 0) walk.moveUp(displacement.y);

    const Vec level(displacement.x, 0, displacement.z);
    const double length = glm::length(level);
    if (length > kTiny) {
        const Walk before = walk;
        const bool blocked = walk.slide(level);
        if (blocked && displacement.y <= 0 && step > 0) {
            // Repeats the move from a raised position, then sinks by as much as it rose, which may
            // be less than a step under a ceiling. It fails if it finds no ground, ground more
            // than a step above the old foot, or no gain in height. `reach` can exceed the move:
            // with a gap of 0.08, a move of 0.01 is retried with 0.16.
            const auto climb = [&](double reach) {
                Walk over = before;
                over.moveUp(step);
                const double risen = over.position().y - before.position().y;
                over.slide(level * (reach / length));
                if (!over.moveDown(risen) || over.ground() - before.foot() > step) return false;
                if (over.position().y <= before.position().y + kTiny) return false;
                // `level` isn't normalised, so the progress comes out multiplied by `length`, and
                // so is the tolerance. The climb replaces the slide only if it gets further.
                const double gained = glm::dot(over.position() - walk.position(), level);
                if (gained > kTiny * length) walk = over;
                return gained > kTiny * length;
            };
            // At high frame rates, short moves end within the skin width before the step, so extend them over
            // it.
            if (!climb(length) && length < gap * 2) climb(gap * 2);
        }
    }
    bool hitGround = false;
    if (displacement.y < 0) hitGround = walk.moveDown(-displacement.y);
    // A rising character isn't grounded even right above the floor. A level move has no fall that
    // could hit ground, so the probe decides.
    _grounded = displacement.y <= 0 && (hitGround || walk.standing());

    const Vec moved = walk.position() - body.center;
    if (moved != Vec(0)) object().setPosition(object().position() + glm::vec3(moved));
}

} // namespace eng
