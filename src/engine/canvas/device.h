#pragma once

#include "engine/canvas/render_data.h"
#include "engine/graphics/device.h"

#include <array>
#include <vector>

namespace eng::canvas {

/// The GPU buffers of one canvas. They are triple-buffered so that nothing is overwritten while being drawn;
/// each set applies the changes made since its last use.
class CanvasBuffers {
public:
    CanvasBuffers() = default;
    ~CanvasBuffers();
    CanvasBuffers(const CanvasBuffers&) = delete;
    CanvasBuffers& operator=(const CanvasBuffers&) = delete;

    void draw(const RenderData& renderData, const glm::mat4& canvasToClip);

private:
    struct Written {
        int first = -1, capacity = 0, version = 0;
        bool operator==(const Written&) const = default;
    };
    struct Set {
        GLuint array = 0, vertices = 0, records = 0;
        int quadCapacity = 0, recordRows = 0;
        std::vector<Written> written;
        std::vector<Record> known;
    };
    void writeVertices(const RenderData& renderData, Set& set);
    void writeRecords(const RenderData& renderData, Set& set);

    std::array<Set, 3> _sets;
    std::size_t _currentSet = 0;
    int _generation = -1;
    std::vector<DeviceVertex> _staging;
};

} // namespace eng::canvas
