#pragma once

#include "engine/ui.h"

#include <vector>

/// The triangles of canvas graphics, and effects that rewrite them.
namespace eng {

struct UiVertex {
    glm::vec3 position{0}; ///< canvas units from the pivot
    Pixel color;
    glm::vec2 uv{0};
    glm::vec3 normal{0, 0, -1};
    glm::vec4 tangent{1, 0, 0, -1};
};
/// A mesh with more vertices is truncated.
inline constexpr int kMaxUiVertices = 65'000;

/// Derive from it and add it to the object of a text or image. Each time that mesh is built, the active
/// effects run in order of adding.
class MeshEffect : public Component {
public:
    /// A triangle list to read and replace: six vertices per character of a text. Not called for an empty
    /// one.
    virtual void modifyMesh(std::vector<UiVertex>& triangles) = 0;
    /// To be called after changing what the effect does.
    void setDirty();

    void becameEnabled() override { setDirty(); }
    void becameDisabled() override { setDirty(); }
    void destroyedNow() override { setDirty(); }
};

/// Four recoloured copies at (±distance, ±distance) under the original. They fade with it.
class Outline final : public MeshEffect {
public:
    explicit Outline(const Color& color = {0, 0, 0, 0.5f}, const glm::vec2& distance = {1, -1})
        : _color(color), _distance(distance) {}
    const Color& color() const { return _color; }
    void setColor(const Color& color);
    const glm::vec2& distance() const { return _distance; }
    void setDistance(const glm::vec2& distance);

    void modifyMesh(std::vector<UiVertex>& triangles) override;

private:
    Color _color;
    glm::vec2 _distance;
};

} // namespace eng
