#pragma once

#include "engine/canvas/drawn.h"
#include "engine/canvas/tree.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

/// What a canvas looks like: which vertices lie where on the device, what each graphic's record says, and the
/// draw calls.
///
/// Vertices stay on the device. Each graphic has a stretch of them, in drawing order, and a record beside
/// them with its place, tint, clip and texture; so what moves, scales or fades costs a few numbers, and a
/// changed text only its own stretch. A draw call takes up to eight textures and goes on across masks.
namespace eng::canvas {

inline constexpr int kTexturesPerDraw = 8;
inline constexpr int kRecordTexels = 6;

/// Of a graphic or, with other meanings, of a mask; see the shader.
struct Record {
    std::array<glm::vec4, kRecordTexels> texels{};
    bool operator==(const Record&) const = default;
};

struct Draw {
    int firstQuad = 0, quads = 0;
    /// None is white; the letters' texture is `letters`.
    std::array<const Texture*, kTexturesPerDraw> textures{};
    int textureCount = 0;
    int letters = -1;
    bool masks = false, smoothing = false; ///< some of it needs that
};

/// Whether a draw call holds only what a simple program can draw: where the processor draws, every texture
/// that a program may look at costs. Checks choose it themselves, to see both ways; none asks the device.
bool simpleDraws();
void setSimpleDraws(std::optional<bool> simple);

class PictureDevice;

struct Picture {
    Tree tree;

    /// Lays the canvas out and builds the meshes that aren't the present ones.
    void prepare(Canvas& canvas);
    /// Works out records and draw calls for a camera with that layer mask.
    void assemble(const Canvas& canvas, std::uint32_t layerMask);
    /// Draws what was assembled. The matrix turns canvas units from the middle into clip space.
    void submit(const glm::mat4& canvasToClip);

    const std::vector<Draw>& draws() const { return _draws; }

    // For the device.

    /// One graphic's stretch. Those that are hidden for a while keep theirs, so that showing them again moves
    /// nothing.
    struct Stretch {
        Ref<Graphic> graphic;
        int first = 0, room = 0; ///< quads
        int version = 0;
        int lastShown = 0;
    };
    const std::vector<Stretch>& stretches() const { return _stretches; }
    const std::vector<Record>& records() const { return _records; }
    int quadRoom() const { return _quadRoom; }

    Picture();
    ~Picture();

private:
    struct Visible {
        const Shown* shown;
        Drawn* drawn;
    };
    void collect(std::uint32_t layerMask);
    bool inPlace();
    void layOutStretches();
    void addToDraw(const Visible& item);
    void alignToPixels(const Shown& shown, Drawn& drawn, Place& place) const;
    void needDraw(const Stretch& stretch, const Texture* texture, bool letters, int mask, bool smoothing);
    int textureSlot(const Texture* texture, bool letters);
    int maskRecord(int mask);

    const int _number;
    glm::vec2 _pixels{1}; ///< of the canvas, while it is assembled
    float _scale = 1;
    std::vector<Visible> _visible;
    std::vector<Stretch> _stretches;
    std::vector<Record> _records; ///< of the stretches, then of the masks of each draw
    std::vector<Draw> _draws;
    std::vector<int> _maskRecords;
    std::size_t _masksUsed = 0;
    int _quadRoom = 0, _pass = 0;
    std::unique_ptr<PictureDevice> _device;
};

} // namespace eng::canvas
