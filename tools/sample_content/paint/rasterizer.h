#pragma once

#include "tools/sample_content/formats/mesh_file.h"

#include "engine/space.h"
#include "engine/texture.h"

#include <functional>
#include <vector>

/// A small software renderer for images of models: icons, minimaps and map previews.
namespace sample {

struct View {
    glm::vec3 eye{0}, right{1, 0, 0}, up{0, 1, 0}, forward{0, 0, 1};
    /// The half extents of the view: in metres for an orthographic view, otherwise at a distance of one
    /// metre.
    glm::vec2 halfExtent{1};
    bool perspective = false;

    static View LookingAt(const glm::vec3& eye, const glm::vec3& target, const glm::vec2& halfExtent,
                          bool perspective);
    /// x and y from -1 to 1 across the image, z the depth in metres.
    glm::vec3 Project(const glm::vec3& point) const;
};

/// The nearest surface behind a pixel.
struct Fragment {
    const MeshPiece* piece = nullptr; ///< null where nothing was drawn
    float depth = 1e9f;
    glm::vec3 position{0}, normal{0, 1, 0};
    glm::vec2 uv{0};
};

/// The tone that a piece was painted with at that place, and its colour in the common palette.
Tone ToneOf(const Fragment& fragment);
eng::Color PaletteColor(const Fragment& fragment);

/// Refers to the mesh, which must outlive it. Collision-only pieces are skipped.
class Raster {
public:
    Raster(const MeshFile& mesh, const View& view, int width, int height);

    /// Whether another surface lies between a point and the viewer; with a view from the sun, a shadow test.
    bool Hides(const glm::vec3& point, float bias) const;
    /// Shades every fragment and averages squares of `samples` pixels. `position` runs from -1 to 1.
    eng::Bitmap Resolve(int samples,
                        const std::function<eng::Color(const Fragment&, glm::vec2 position)>& shade) const;

private:
    void DrawTriangle(const MeshPiece& piece, const std::uint32_t* corners,
                      const std::vector<glm::vec3>& projected);

    View _view;
    int _width, _height;
    std::vector<Fragment> _fragments;
};

} // namespace sample
