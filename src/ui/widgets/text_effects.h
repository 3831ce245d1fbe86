#pragma once

#include "engine/ui_mesh.h"

#include <span>
#include <vector>

/// The cartoon style of the game's texts. Both are added by `CreateText`, the gradient first: the outline
/// then copies coloured glyphs.
namespace lumivex {

/// A dark outline and a drop shadow: shifted copies of every glyph beneath it. They fade with the text.
class UiCartoonTextOutline final : public eng::MeshEffect {
public:
    // Change freely, then call `setDirty`.
    eng::Color OutlineColor{0.04f, 0.12f, 0.3f, 0.94f};
    eng::Color ShadowColor{0.01f, 0.04f, 0.14f, 0.65f};
    float OutlineWidth = 1.25f; ///< canvas units
    glm::vec2 ShadowOffset{0, -1.6f};

    void modifyMesh(std::vector<eng::UiVertex>& triangles) override;

private:
    void AppendShifted(const glm::vec2& offset, const eng::Color& color);
    // Reused, so that a rebuild allocates nothing.
    std::vector<eng::UiVertex> _src, _out;
};

/// A top-to-bottom gradient over the whole text or, where it has several lines, over each glyph. It replaces
/// the text's own colour and keeps its opacity.
class UiOmbreTextGradient final : public eng::MeshEffect {
public:
    // Change freely, then call `setDirty`.
    eng::Color TopColor{1, 1, 1, 1};
    eng::Color BottomColor{0.82f, 0.94f, 1, 1};

    void modifyMesh(std::vector<eng::UiVertex>& triangles) override;

private:
    void Tint(std::span<eng::UiVertex> vertices, float from, float height) const;
};

} // namespace lumivex
