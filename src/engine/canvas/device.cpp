/*
 * Uploads a canvas's render data to OpenGL and draws it. `CanvasBuffers::draw` picks the next
 * buffer set, sends the vertex ranges and record rows that differ from what that set last
 * received, then issues one indexed call per draw that has a program. Each vertex carries the
 * index of a record in a float texture, so record values can change without rewriting vertices.
 * Programs, quad indices and the glyph texture are shared by all canvases. Everything is tied to a
 * device generation and starts anew when that changes.
 */
#include "engine/canvas/device.h"

#include "engine/canvas/glyph_atlas.h"
#include "engine/canvas/shader.h"
#include "engine/graphics/texture_device.h"

#include <fmt/format.h>

#include <algorithm>
#include <string>
#include <utility>

namespace eng::canvas {
namespace {

// Records fill the texture row by row: record 40 lies in row 1 at position 8, starting at texel 8
// * `kRecordTexels`.
constexpr int kRecordsPerRow = 32;
constexpr GLsizei kRowTexels = kRecordsPerRow * kRecordTexels;
constexpr GLsizeiptr kQuadBytes = 4 * sizeof(DeviceVertex);
// Unit 0 holds the records, so slot n of a draw is bound to unit n + 1.
constexpr int kRecordUnit = 0, kFirstTextureUnit = 1;

/// What all canvases share.
struct Shared {
    int generation = -1;
    /// Which of them a draw call needs. A hardware GPU changes programs for masks only, since their code
    /// takes half of the largest one.
    struct Variant {
        bool tried = false;
        std::unique_ptr<gfx::Program> program;
        int canvasToClip = -1;
    };
    // Three texture counts, with and without masks, with and without smoothing.
    std::array<Variant, 12> variants;
    GLuint quadIndices = 0;
    int quads = 0;
    GLuint glyphs = 0;
    int atlasSize = 0;

    /// False while there is nothing to draw with.
    bool ready() {
        if (!gfx::ready()) return false;
        // Names from an earlier device mean nothing to the new one, so they are forgotten, and
        // everything is created again on demand.
        if (generation != gfx::deviceGeneration()) {
            *this = {};
            generation = gfx::deviceGeneration();
            glyphAtlas().setMaxSize(std::min(gfx::limits().textureSize, 4096));
        }
        // Without a program for a default draw, the whole canvas is skipped.
        return variantFor({}).program != nullptr;
    }

    const Variant& variantFor(const Draw& draw) {
        const bool hardware = !simpleDraws();
        const bool masks = draw.masks, smoothing = hardware || draw.smoothing;
        const std::size_t textureVariant = hardware || draw.textureCount > 2 ? 2
                                           : draw.textureCount > 1           ? 1
                                                                             : 0;
        // With simple draws, two textures and masks but no smoothing give 1 * 4 + 2 + 0 = 6. On
        // hardware only 9 and, with masks, 11 occur.
        Variant& variant = variants[textureVariant * 4 + (masks ? 2 : 0) + (smoothing ? 1 : 0)];
        // Marked before the build, so a failed one is not repeated each frame; its program stays
        // null and `draw` skips it.
        if (std::exchange(variant.tried, true)) return variant;
        const std::string fragment =
            fmt::format("#define TEXTURES {}\n#define MASKS {:d}\n#define SMOOTHING {:d}\n{}",
                        std::array{1, 2, 8}[textureVariant], masks, smoothing, kFragmentShader);
        variant.program = gfx::Program::build("canvas", kVertexShader, fragment, kSamplers);
        if (variant.program) variant.canvasToClip = variant.program->uniform("canvasToClip");
        return variant;
    }

    /// Two triangles per quad, enough for the largest canvas.
    void ensureQuads(int wanted) {
        if (quads >= wanted) return;
        // Half as much again leaves room to grow: 5000 wanted quads make 7500. The indices of
        // existing quads stay the same, so one buffer serves canvases of every size.
        quads = std::max(wanted + wanted / 2, 4096);
        std::vector<std::uint32_t> indices;
        indices.reserve(static_cast<std::size_t>(quads) * 6);
        // Corners 0, 1, 2 and 2, 3, 0 form the two triangles. A lone triangle repeats its last
        // corner, so its second one has corners 2 and 3 in the same place and covers nothing.
        for (std::uint32_t v = 0, end = static_cast<std::uint32_t>(quads) * 4; v < end; v += 4)
            indices.insert(indices.end(), {v, v + 1, v + 2, v + 2, v + 3, v});
        if (!quadIndices) glGenBuffers(1, &quadIndices);
        // The index buffer binding belongs to the bound vertex array; without this, the calls
        // below would change that of some canvas.
        glBindVertexArray(0);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, quadIndices);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indices.size() * sizeof(indices[0])),
                     indices.data(), GL_STATIC_DRAW);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
    }

    GLuint atlasTexture() {
        GlyphAtlas& atlas = glyphAtlas();
        const GlyphAtlas::Rows rows = atlas.takeChanges();
        if (!glyphs) {
            glGenTextures(1, &glyphs);
            // Forces a complete upload into the new texture, even if the atlas reports no changed
            // rows.
            atlasSize = 0;
        }
        if (rows.first == rows.end && atlasSize == atlas.size()) return glyphs;
        gfx::bindTextureName(gfx::kWorkUnit, GL_TEXTURE_2D, glyphs);
        const auto size = static_cast<GLsizei>(atlas.size());
        // A new atlas size needs new storage and all of its data; otherwise the changed rows
        // suffice.
        if (atlasSize != atlas.size()) {
            glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, size, size, 0, GL_RED, GL_UNSIGNED_BYTE,
                         atlas.coverage().data());
            for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
                glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
            for (const GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
                glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
            // Coverage reads as white with that alpha, like any texture.
            for (const GLenum color : {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B})
                glTexParameteri(GL_TEXTURE_2D, color, GL_ONE);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
            atlasSize = atlas.size();
        } else {
            // Coverage is one byte per texel: rows 10 to 14 of an atlas 1024 wide start at byte
            // 10240 and span four rows.
            glTexSubImage2D(GL_TEXTURE_2D, 0, 0, rows.first, size, rows.end - rows.first, GL_RED,
                            GL_UNSIGNED_BYTE,
                            atlas.coverage().data() + static_cast<std::ptrdiff_t>(rows.first) * size);
        }
        return glyphs;
    }
};

Shared& shared() {
    static auto& all = *new Shared;
    return all;
}

} // namespace

CanvasBuffers::~CanvasBuffers() {
    // After a device change these names could belong to other objects, so they must not be
    // deleted.
    if (!gfx::ready() || _generation != gfx::deviceGeneration()) return;
    for (const Set& set : _sets) {
        glDeleteVertexArrays(1, &set.array);
        glDeleteBuffers(1, &set.vertices);
        gfx::deleteTexture(set.records, _generation);
    }
}

void CanvasBuffers::writeVertices(const RenderData& renderData, Set& set) {
    if (!set.array) {
        glGenVertexArrays(1, &set.array);
        glGenBuffers(1, &set.vertices);
    }
    glBindBuffer(GL_ARRAY_BUFFER, set.vertices);
    // New storage has undefined contents, so forgetting what was written makes the loop below send
    // every range again. A quarter is kept spare: 1000 quads reserve 1250.
    if (set.quadCapacity < renderData.quadCapacity()) {
        set.quadCapacity = renderData.quadCapacity() + renderData.quadCapacity() / 4;
        glBufferData(GL_ARRAY_BUFFER, set.quadCapacity * kQuadBytes, nullptr, GL_DYNAMIC_DRAW);
        set.written.clear();
    }

    const auto& ranges = renderData.ranges();
    set.written.resize(ranges.size());
    int from = 0; // of the pending staging data, in quads
    const auto send = [&] {
        if (_staging.empty()) return;
        glBufferSubData(GL_ARRAY_BUFFER, from * kQuadBytes,
                        static_cast<GLsizeiptr>(_staging.size() * sizeof(DeviceVertex)), _staging.data());
        _staging.clear();
    };
    // Changed ranges that lie next to each other are gathered into one upload.
    for (std::size_t i = 0; i < ranges.size(); ++i) {
        const RenderData::VertexRange& range = ranges[i];
        const Written wanted{range.first, range.capacity, range.version};
        if (set.written[i] == wanted) continue;
        set.written[i] = wanted;
        // The range does not continue the staged quads, so those go out first. With ranges at 0 (4
        // quads), 4 (2 quads) and 6, of which the middle one is unchanged, 0 + 4 differs from 6
        // and two uploads result.
        if (from + static_cast<int>(_staging.size() / 4) != range.first) {
            send();
            from = range.first;
        }
        const std::size_t begin = _staging.size();
        const Graphic* graphic = range.graphic;
        if (graphic && range.version != 0) {
            // The mesh must fit the range's capacity, since the resize below would cut off the
            // rest.
            const auto& vertices = Access::cachedMesh(*const_cast<Graphic*>(graphic))->vertices;
            _staging.insert(_staging.end(), vertices.begin(), vertices.end());
            // The record has the same index as the range. It is set on the staged copy, and the
            // cached mesh stays untouched.
            for (std::size_t v = begin; v < _staging.size(); ++v)
                _staging[v].record = static_cast<std::uint32_t>(i);
        }
        // Unused capacity is drawn too, as degenerate quads.
        _staging.resize(begin + static_cast<std::size_t>(range.capacity) * 4, DeviceVertex{});
    }
    send();
    // A new screen is written as a whole, the frames after it only where they differ.
    constexpr std::size_t kMaxKeptVertices = 1 << 16;
    if (_staging.capacity() > kMaxKeptVertices) _staging = {};
}

void CanvasBuffers::writeRecords(const RenderData& renderData, Set& set) {
    const auto& records = renderData.records();
    // Rounded up: 33 records take two rows.
    const int rows = (static_cast<int>(records.size()) + kRecordsPerRow - 1) / kRecordsPerRow;
    if (!set.records) glGenTextures(1, &set.records);
    gfx::bindTextureName(gfx::kWorkUnit, GL_TEXTURE_2D, set.records);
    // As with the vertices, new storage invalidates what is known. Eight rows reserve 8 + 2 + 4 =
    // 14. Nearest filtering keeps neighbouring values from being mixed.
    if (set.recordRows < rows) {
        set.recordRows = rows + rows / 4 + 4;
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, kRowTexels, set.recordRows, 0, GL_RGBA, GL_FLOAT, nullptr);
        for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
            glTexParameteri(GL_TEXTURE_2D, filter, GL_NEAREST);
        set.known.clear();
    }
    const std::size_t padded = static_cast<std::size_t>(rows) * kRecordsPerRow;
    // Taken before the resize: rows added by it hold default records that were never uploaded, so
    // they must be sent even if they compare equal.
    const std::size_t knownRows = set.known.size() / kRecordsPerRow;
    set.known.resize(padded);
    // Start of the pending run of changed rows, or -1 for none.
    int first = -1;
    const auto send = [&](int end) {
        if (first < 0) return;
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, first, kRowTexels, end - first, GL_RGBA, GL_FLOAT,
                        set.known.data() + static_cast<std::size_t>(first) * kRecordsPerRow);
        first = -1;
    };
    for (int row = 0; row < rows; ++row) {
        const std::size_t begin = static_cast<std::size_t>(row) * kRecordsPerRow;
        // The last row may be partly filled. Only real records are compared and copied, while
        // uploads cover whole rows, which is why `known` is padded.
        const std::size_t end = std::min(begin + kRecordsPerRow, records.size());
        const auto from = records.begin() + static_cast<std::ptrdiff_t>(begin);
        const auto to = records.begin() + static_cast<std::ptrdiff_t>(end);
        const auto known = set.known.begin() + static_cast<std::ptrdiff_t>(begin);
        if (static_cast<std::size_t>(row) < knownRows && std::equal(from, to, known)) {
            // An unchanged row ends the run: if rows 2, 3 and 5 changed, rows 2 to 3 go in one
            // upload and row 5 in another.
            send(row);
            continue;
        }
        // Copied first, because `send` reads from `known`.
        std::copy(from, to, known);
        if (first < 0) first = row;
    }
    send(rows);
}

void CanvasBuffers::draw(const RenderData& renderData, const glm::mat4& canvasToClip) {
    Shared& all = shared();
    if (!all.ready()) return;
    // Sets from an earlier device are dropped without deleting their names.
    if (_generation != gfx::deviceGeneration()) {
        _sets = {};
        _generation = gfx::deviceGeneration();
    }
    // Taking the sets in turn avoids writing to buffers that the GPU may still be reading for the
    // previous frame. Each set therefore remembers its own contents.
    Set& set = _sets[_currentSet];
    _currentSet = (_currentSet + 1) % _sets.size();
    // Must precede the binding of this set's vertex array, as it may unbind the current one.
    all.ensureQuads(renderData.quadCapacity());
    writeVertices(renderData, set);
    writeRecords(renderData, set);

    glBindVertexArray(set.array);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, all.quadIndices);
    const auto attribute = [](GLuint location, GLint count, std::size_t offset) {
        glEnableVertexAttribArray(location);
        glVertexAttribPointer(location, count, GL_FLOAT, GL_FALSE, sizeof(DeviceVertex),
                              gfx::bufferOffset(offset));
    };
    // The attribute pointers refer to the buffer bound to `GL_ARRAY_BUFFER`, which `writeVertices`
    // left bound.
    attribute(0, 2, offsetof(DeviceVertex, position));
    attribute(1, 2, offsetof(DeviceVertex, uv));
    glEnableVertexAttribArray(2);
    // Normalized, so bytes from 0 to 255 arrive as 0 to 1.
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(DeviceVertex),
                          gfx::bufferOffset(offsetof(DeviceVertex, color)));
    glEnableVertexAttribArray(3);
    // The integer variant passes the index on exactly, without conversion to float.
    glVertexAttribIPointer(3, 1, GL_UNSIGNED_INT, sizeof(DeviceVertex),
                           gfx::bufferOffset(offsetof(DeviceVertex, record)));

    gfx::DrawState state;
    state.blend = gfx::kPremultiplied;
    gfx::setState(state);
    gfx::bindTextureName(kRecordUnit, GL_TEXTURE_2D, set.records);
    const gfx::Program* used = nullptr;
    for (const Draw& draw : renderData.draws()) {
        const Shared::Variant& variant = all.variantFor(draw);
        if (!variant.program) continue;
        // Uniforms belong to a program, so the matrix is set again after every switch.
        if (used != variant.program.get()) {
            used = variant.program.get();
            used->use();
            gfx::Program::set(variant.canvasToClip, canvasToClip);
        }
        for (int slot = 0; slot < draw.textureCount; ++slot) {
            // The atlas slot has no texture of its own; fetching the shared one also uploads
            // pending glyph changes before it is bound.
            if (slot == draw.glyphs)
                gfx::bindTextureName(kFirstTextureUnit + slot, GL_TEXTURE_2D, all.atlasTexture());
            else
                gfx::bindTexture(kFirstTextureUnit + slot, draw.textures[static_cast<std::size_t>(slot)]);
        }
        // Six indices of four bytes per quad: quad 10 starts at byte 240. The indices there
        // already point to vertices 40 to 43.
        const auto offset = static_cast<std::uintptr_t>(draw.firstQuad) * 6 * sizeof(std::uint32_t);
        glDrawElements(GL_TRIANGLES, draw.quads * 6, GL_UNSIGNED_INT, gfx::bufferOffset(offset));
    }
    // Keeps later index buffer bindings from altering this set's vertex array.
    glBindVertexArray(0);
}

} // namespace eng::canvas
