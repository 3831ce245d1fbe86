#pragma once

#include "engine/canvas/cached_mesh.h"
#include "engine/canvas/tree.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

/// A canvas's render data: the layout of its vertices on the GPU, each graphic's record, and the draw calls.
///
/// Vertices stay on the GPU. Each graphic has a range of them, in draw order, and a separate record with its
/// transform, tint, clip and texture. Moving, scaling or fading therefore updates a few values, and a changed
/// text only its own range. A draw call binds up to eight textures, and a mask begins a new one.
namespace eng::canvas {

inline constexpr int kTexturesPerDraw = 8;
inline constexpr int kRecordTexels = 6;

/// Describes a graphic or, with different field meanings, a mask; see the shader.
struct Record {
    std::array<glm::vec4, kRecordTexels> texels{};
    bool operator==(const Record&) const = default;
};

struct Draw {
    int firstQuad = 0, quads = 0;
    /// Null means white; the glyph atlas is `glyphs`.
    std::array<const Texture*, kTexturesPerDraw> textures{};
    int textureCount = 0;
    int glyphs = -1;
    bool masks = false, smoothing = false; ///< whether any of it needs these features
};

/// Whether draw calls are limited to what a simple shader can draw. With software rendering, every texture
/// that a shader may sample has a cost. Tests set it explicitly to cover both paths; if unset, the device
/// decides.
bool simpleDraws();
void setSimpleDraws(std::optional<bool> simple);

class CanvasBuffers;

struct RenderData {
    Tree tree;

    /// Lays out the canvas and rebuilds out-of-date meshes.
    void prepare(Canvas& canvas);
    /// Computes records and draw calls for a camera with that layer mask.
    void assemble(const Canvas& canvas, std::uint32_t layerMask);
    /// Draws what was assembled. The matrix transforms canvas units, relative to the centre, to clip space.
    void submit(const glm::mat4& canvasToClip);

    const std::vector<Draw>& draws() const { return _draws; }

    // Used by the GPU buffers.

    /// One graphic's vertex range. Temporarily hidden graphics keep theirs, so that showing them again moves
    /// nothing.
    struct VertexRange {
        Ref<Graphic> graphic;
        int first = 0, capacity = 0; ///< quads
        int version = 0;
        int lastShown = 0;
    };
    const std::vector<VertexRange>& ranges() const { return _ranges; }
    const std::vector<Record>& records() const { return _records; }
    int quadCapacity() const { return _quadCapacity; }

    RenderData();
    ~RenderData();

private:
    struct Visible {
        const TreeItem* shown;
        CachedMesh* cachedMesh;
    };
    void collect(std::uint32_t layerMask);
    bool rangesStillFit();
    void layOutRanges();
    void addToDraw(const Visible& item);
    void alignToPixels(const TreeItem& shown, CachedMesh& cachedMesh, Transform& transform) const;
    void ensureDraw(const VertexRange& range, const Texture* texture, bool glyphs, int mask, bool smoothing);
    int textureSlot(const Texture* texture, bool glyphs);
    int maskRecord(int mask);

    const int _number;
    glm::vec2 _pixels{1}; ///< of the canvas, while it is assembled
    float _scale = 1;
    std::vector<Visible> _visible;
    std::vector<VertexRange> _ranges;
    std::vector<Record> _records; ///< for the vertex ranges, then for the masks of each draw
    std::vector<Draw> _draws;
    std::vector<int> _maskRecords;
    std::size_t _masksUsed = 0;
    int _quadCapacity = 0, _pass = 0;
    std::unique_ptr<CanvasBuffers> _device;
};

} // namespace eng::canvas
