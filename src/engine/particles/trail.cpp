/*
 * Builds ribbons for moving trails and for fixed lines. A trail gathers points as its object
 * moves, ages them in advance() and drops them from the old end. Drawing copies the points into a
 * shared work buffer, measures the distance along them, derives width and colour from it and hands
 * the result to drawRibbon. Lines take the same path with points set from outside and no ageing.
 */
#include "engine/trail.h"

#include "engine/graphics/draw_list.h"
#include "engine/graphics/registry.h"
#include "engine/particles/ribbon.h"
#include "engine/particles/simulation.h"

#include <algorithm>

namespace eng {

namespace {

gfx::Registry<TrailRenderer>& trails() {
    static auto& all = *new gfx::Registry<TrailRenderer>; // see particles/system.cpp
    return all;
}

/// Cleared and refilled for each ribbon.
std::vector<detail::RibbonPoint>& workPoints() {
    // A single buffer serves all ribbons, so a second call empties what the first caller still
    // holds.
    static auto& points = *new std::vector<detail::RibbonPoint>;
    points.clear();
    return points;
}

/// Sets each point's normalized distance along the ribbon, 0..1.
void measure(std::vector<detail::RibbonPoint>& points, bool closed) {
    // Points at 0, 1 and 3 get 0, 1/3 and 1. In a closed ribbon the closing edge counts too, so
    // the last point stays below 1. That case needs at least one point, and a ribbon without
    // length keeps zeros.
    float length = 0;
    for (std::size_t i = 0; i < points.size(); ++i) {
        if (i > 0) length += glm::distance(points[i - 1].position, points[i].position);
        points[i].along = length;
    }
    if (closed) length += glm::distance(points.back().position, points.front().position);
    if (length <= 0) return;
    for (auto& point : points) point.along /= length;
}

template <class Points, class PositionOf>
Bounds around(const Points& points, float width, PositionOf position) {
    // Needs at least one point, which the callers check.
    Bounds bounds(position(points.front()), glm::vec3(0));
    for (const auto& point : points) bounds.include(position(point));
    bounds.extents += width * 0.5f;
    return bounds;
}

} // namespace

TrailRenderer::TrailRenderer(Material* material) : Renderer(RendererKind::Trail) {
    if (material) setMaterial(material);
    setCastsShadow(false);
    trails().add(this);
}
TrailRenderer::~TrailRenderer() { trails().remove(this); }

void TrailRenderer::clear() { _points.clear(); }

void TrailRenderer::add(std::span<const glm::vec3> points) {
    for (const glm::vec3& position : points) {
        if (isFinite(position)) _points.push_back({position, 0});
    }
    // The next distance is measured from the object, even if the added points lie elsewhere.
    _lastPosition = object().position();
}

// Tells whether the object has left its last recorded place, so that the ribbon needs an extra
// point to reach it.
bool TrailRenderer::ahead() const {
    return emitting && !_points.empty() && glm::distance(object().position(), _lastPosition) > 1e-3f;
}

void TrailRenderer::advance(float seconds) {
    // Written this way round, the test also rejects NaN.
    if (!(seconds > 0)) return;
    for (Point& point : _points) point.age += seconds;
    // The newest expired point is kept while the ribbon still extends from it.
    std::size_t old = 0;
    // Points are stored oldest first, so the expired ones come first. With a time of 1 and ages
    // 1.4, 1.1 and 0.6, only the first goes.
    while (old < _points.size() && _points[old].age >= time &&
           (old + 1 == _points.size() || _points[old + 1].age >= time)) {
        ++old;
    }
    _points.erase(_points.begin(), _points.begin() + static_cast<std::ptrdiff_t>(old));
    if (!emitting) return;
    const glm::vec3 now = object().position();
    // The lower limit keeps a resting object from adding a point every frame when minDistance is
    // 0.
    if (_points.empty() || glm::distance(now, _lastPosition) >= std::max(minDistance, 1e-3f)) add(now);
}

Bounds TrailRenderer::worldBounds() const {
    const bool head = ahead();
    if (_points.size() + (head ? 1 : 0) < 2) return {object().position(), glm::vec3(0)};
    const float widest = width * (widthCurve.empty() ? 1 : std::abs(widthCurve.high()));
    Bounds bounds = around(_points, widest, [](const Point& point) { return point.position; });
    if (head) bounds.include(Bounds(object().position(), glm::vec3(widest * 0.5f)));
    return bounds;
}

void TrailRenderer::draw(gfx::DrawList& list) const {
    auto& ribbon = workPoints();
    const auto put = [&](const glm::vec3& position) { ribbon.emplace_back(position, 0.0f, 0.0f, Color()); };
    if (ahead()) put(object().position());
    // Runs from the newest point to the oldest, so the curves start at the object.
    for (std::size_t i = _points.size(); i-- > 0;) put(_points[i].position);
    if (ribbon.size() < 2) return;
    // The tail is interpolated between the oldest point, which has expired, and the next.
    if (_points.size() > 1 && _points[0].age > time) {
        // With a time of 1 and ages 1.1 and 0.6, the tail lies (1 - 0.6) / 0.5 = 80% of the way to
        // the expired point, and so it shrinks smoothly.
        const float span = _points[0].age - _points[1].age;
        if (span > 0)
            ribbon.back().position =
                lerp(_points[1].position, _points[0].position, (time - _points[1].age) / span);
    }
    measure(ribbon, false);
    // At least one stored point exists here, since the head supplies at most one of the two
    // required. The newest age fades the whole ribbon once no points are added.
    const float left = time > 0 ? 1 - _points.back().age / time : 0;
    const float strength = smoothstep(left * 2);
    for (auto& point : ribbon) {
        point.width = width * (widthCurve.empty() ? 1 : widthCurve.at(point.along));
        point.color = color.at(point.along);
        point.color.a *= strength;
    }
    detail::drawRibbon(list, *this, list.bounds(), ribbon, cornerVertices);
}

void TrailRenderer::becameDisabled() {
    if (!object().activeInHierarchy()) clear(); // it would stretch to wherever the object appears again
}

void detail::advanceTrails(float seconds) {
    for (TrailRenderer* trail : trails().all()) {
        if (!trail->destroyed() && trail->object().activeInHierarchy()) trail->advance(seconds);
    }
}

LineRenderer::LineRenderer(Material* material) : Renderer(RendererKind::Line) {
    if (material) setMaterial(material);
    setCastsShadow(false);
}

Bounds LineRenderer::worldBounds() const {
    if (points.size() < 2) return {object().position(), glm::vec3(0)};
    const glm::mat4& matrix = object().localToWorld();
    return around(points, std::max(startWidth, endWidth),
                  [&](const glm::vec3& point) { return worldSpace ? point : transformPoint(matrix, point); });
}

void LineRenderer::draw(gfx::DrawList& list) const {
    auto& ribbon = workPoints();
    for (const glm::vec3& point : points)
        ribbon.emplace_back(worldSpace ? point : object().pointToWorld(point), 0.0f, 0.0f, Color());
    if (ribbon.size() < 2) return;
    measure(ribbon, closed);
    for (auto& point : ribbon) {
        // The corners of a closed square lie at 0, 0.25, 0.5 and 0.75, so none reaches the end
        // width or colour.
        point.width = lerp(startWidth, endWidth, point.along);
        point.color = lerp(startColor, endColor, point.along);
    }
    detail::drawRibbon(list, *this, list.bounds(), ribbon, cornerVertices, closed);
}

} // namespace eng
