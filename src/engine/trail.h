#pragma once

#include "engine/curve.h"
#include "engine/render.h"

#include <span>
#include <vector>

/// Ribbons that face the camera: trails behind moving objects, and lines through given points. Neither casts
/// a shadow unless told.
namespace eng {

/// Follows its object and fades from the tail; one that gets no new points fades as a whole. Curve and
/// gradient run from the head (0) to the tail (1), and so does the texture, once over the whole length.
class TrailRenderer final : public Renderer {
public:
    explicit TrailRenderer(Material* material = nullptr);
    ~TrailRenderer() override;

    // Change freely.
    float time = 5; ///< seconds that a point lives
    float width = 1;
    Curve widthCurve; ///< times the width; without keys 1
    float minDistance = 0.1f;
    int cornerVertices = 0; ///< round the bends
    Gradient color;
    bool emitting = true;

    /// Removes all points; the next one is where the object then is.
    void clear();
    int pointCount() const { return static_cast<int>(_points.size()); }
    /// World positions, the newest last. They age from now on; the object joins when it moves on.
    void add(const glm::vec3& point) { add(std::span(&point, 1)); }
    void add(std::span<const glm::vec3> points);

    /// Follows the object and ages the points; the frame does it.
    void advance(float seconds);
    /// Of size 0 where nothing shows.
    Bounds worldBounds() const override;
    void draw(gfx::DrawList& list) const override;

    struct Point {
        glm::vec3 place{0};
        float age = 0;
    };
    /// The oldest first.
    const std::vector<Point>& points() const { return _points; }

    void becameDisabled() override;

private:
    /// Whether the object stands beyond the newest point.
    bool ahead() const;
    std::vector<Point> _points;
    glm::vec3 _objectWas{0}; ///< when the newest point was set
};

class LineRenderer final : public Renderer {
public:
    explicit LineRenderer(Material* material = nullptr);

    // Change freely.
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
