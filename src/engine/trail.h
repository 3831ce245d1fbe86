#pragma once

#include "engine/curve.h"
#include "engine/render.h"

#include <span>
#include <vector>

/// Camera-facing ribbons: trails behind moving objects, and lines through given points. Neither casts a
/// shadow by default.
namespace eng {

/// Follows its object and fades from the tail; one that gets no new points fades as a whole. Curve and
/// gradient run from the head (0) to the tail (1), and so does the texture, once over the whole length.
class TrailRenderer final : public Renderer {
public:
    explicit TrailRenderer(Material* material = nullptr);
    ~TrailRenderer() override;

    // These may be changed at any time.
    float time = 5; ///< The lifetime of a point in seconds.
    float width = 1;
    Curve widthCurve; ///< times the width; without keys 1
    float minDistance = 0.1f;
    int cornerVertices = 0; ///< round the bends
    Gradient color;
    bool emitting = true;

    /// Removes all points; the trail restarts at the object's next position.
    void clear();
    int pointCount() const { return static_cast<int>(_points.size()); }
    /// World positions, the newest last. They age from now on; the object's position is appended when it
    /// moves.
    void add(const glm::vec3& point) { add(std::span(&point, 1)); }
    void add(std::span<const glm::vec3> points);

    /// Follows the object and ages the points; called by the frame.
    void advance(float seconds);
    /// Has size 0 when nothing is visible.
    Bounds worldBounds() const override;
    void draw(gfx::DrawList& list) const override;

    struct Point {
        glm::vec3 position{0};
        float age = 0;
    };
    /// The oldest first.
    const std::vector<Point>& points() const { return _points; }

    void becameDisabled() override;

private:
    /// Whether the object has moved past the newest point.
    bool ahead() const;
    std::vector<Point> _points;
    glm::vec3 _lastPosition{0}; ///< when the newest point was set
};

class LineRenderer final : public Renderer {
public:
    explicit LineRenderer(Material* material = nullptr);

    // These may be changed at any time.
    std::vector<glm::vec3> points;
    bool worldSpace = true; ///< else in the object's space
    bool closed = false;
    float startWidth = 1, endWidth = 1;
    Color startColor, endColor;
    int cornerVertices = 0;

    Bounds worldBounds() const override;
    void draw(gfx::DrawList& list) const override;
};

} // namespace eng
