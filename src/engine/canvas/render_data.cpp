/*
 * Turns a canvas's tree of shown graphics into vertex ranges, a record per graphic and a list of
 * draw calls. After prepare has refreshed the meshes, assemble collects what the camera sees, lays
 * out the ranges anew only if they no longer fit, and fills the records; submit passes the result
 * to the GPU buffers. Ranges follow the draw order, so one draw call can cover a run of
 * neighbouring graphics. A cached mesh stores the number of its render data and the index of its
 * range, and both must be kept in step with the ranges.
 */
#include "engine/canvas/render_data.h"

#include "engine/canvas/device.h"
#include "engine/canvas/glyph_atlas.h"
#include "engine/canvas/image_mesh.h"
#include "engine/graphics/texture_device.h"

#include <algorithm>
#include <cmath>

namespace eng::canvas {
namespace {

/// The max number of hidden quads that a draw call includes rather than being split.
constexpr int kMaxGapQuads = 400;
/// The number of frames for which a hidden graphic keeps its vertex range.
constexpr int kHiddenKeepFrames = 900;
// As a texture slot, -1 matches no case in the shader's switches, which then give white for a
// graphic and full coverage for a mask.
constexpr float kNoTexture = -1;

enum RecordFlags { kPremultiplied = 1, kSmoothed = 2 };

bool isText(const CachedMesh& cachedMesh) { return cachedMesh.kind == CachedMesh::Kind::Text; }

std::optional<bool> chosenSimple;

// Numbers start at 1, because 0 in a cached mesh means that it has no range anywhere.
int nextNumber() {
    static int last = 0;
    return ++last;
}

} // namespace

bool simpleDraws() { return chosenSimple.value_or(gfx::limits().software); }
void setSimpleDraws(std::optional<bool> simple) { chosenSimple = simple; }

RenderData::RenderData() : _number(nextNumber()), _device(std::make_unique<CanvasBuffers>()) {}
RenderData::~RenderData() = default;

void RenderData::prepare(Canvas& canvas) {
    const float scale = canvas.scale();
    // When glyphs don't fit, the atlas changes, and texts built before that are rebuilt.
    for (int round = 0; round < 4; ++round) {
        // Refreshing a text can change the atlas generation, which leaves texts refreshed earlier
        // in the same round out of date. The loop ends once a round leaves the generation alone,
        // or after four rounds, so glyphs that never fit together can't keep it running.
        const int generation = glyphAtlas().generation();
        for (const TreeItem& shown : tree.shown) refresh(*shown.graphic, shown.size, scale);
        if (glyphAtlas().generation() == generation) break;
    }
}

void RenderData::collect(std::uint32_t layerMask) {
    _visible.clear();
    // Half the view in canvas units, counted from the centre: 1920 pixels at scale 2 reach from
    // -480 to 480.
    const glm::vec2 half = _pixels / _scale * 0.5f;
    for (const TreeItem& shown : tree.shown) {
        CachedMesh& cachedMesh = *Access::cachedMesh(*shown.graphic);
        const float alpha = shown.alpha * shown.graphic->color().a * shown.graphic->tint().a;
        if (!shown.seen || cachedMesh.vertices.empty() || alpha < 0.002f ||
            !(layerMask & layerBit(shown.graphic->object().layer())) || shown.clip.empty())
            continue;
        // Flat graphics outside the view or their clip are culled; tilted ones are always drawn.
        if (shown.transform.x.z == 0 && shown.transform.y.z == 0) {
            const glm::vec2 middle = shown.transform.point((cachedMesh.low + cachedMesh.high) * 0.5f);
            const glm::vec2 halfSize = (cachedMesh.high - cachedMesh.low) * 0.5f;
            // The upright box around a rotated mesh is larger than the mesh: a square with half
            // size 10, turned by 45 degrees, has an extent of about 14.1. A box that only touches
            // the edge counts as outside.
            const glm::vec2 extent = glm::abs(glm::vec2(shown.transform.x)) * halfSize.x +
                                     glm::abs(glm::vec2(shown.transform.y)) * halfSize.y;
            const glm::vec2 low = middle - extent, high = middle + extent;
            if (high.x <= std::max(shown.clip.low.x, -half.x) ||
                low.x >= std::min(shown.clip.high.x, half.x) ||
                high.y <= std::max(shown.clip.low.y, -half.y) || low.y >= std::min(shown.clip.high.y, half.y))
                continue;
        }
        _visible.push_back({&shown, &cachedMesh});
    }
}

// The layout can stay if the visible meshes have ranges here, in strictly rising order, with
// enough capacity. Gaps left by hidden graphics don't matter. The number is compared first, since
// an entry that belongs to another render data could lie outside these ranges.
bool RenderData::rangesStillFit() {
    int next = 0;
    for (const Visible& item : _visible) {
        const int entry = item.cachedMesh->entry;
        if (item.cachedMesh->renderData != _number || entry < next ||
            _ranges[static_cast<std::size_t>(entry)].capacity < item.cachedMesh->quads())
            return false;
        next = entry + 1;
    }
    return true;
}

// Merges the visible graphics, in draw order, with the hidden ones of the old layout. The index
// next is the first old range not yet passed. A visible graphic whose old range lies ahead first
// pulls in the hidden ones before it and keeps its capacity; one whose range was already passed,
// or that has none here, is placed without moving next.
void RenderData::layOutRanges() {
    std::vector<VertexRange> old = std::move(_ranges);
    _ranges.clear();
    _ranges.reserve(old.size() + _visible.size());
    // Marks the old ranges of visible graphics, so that keepHidden doesn't carry them over a
    // second time.
    std::vector<bool> shown(old.size(), false);
    for (const Visible& item : _visible) {
        if (item.cachedMesh->renderData == _number)
            shown[static_cast<std::size_t>(item.cachedMesh->entry)] = true;
    }
    // Hidden graphics keep their position among the visible ones.
    std::size_t next = 0;
    const auto keepHidden = [&](std::size_t end) {
        for (; next < end; ++next) {
            VertexRange& hidden = old[next];
            if (shown[next] || !hidden.graphic) continue;
            CachedMesh& cachedMesh = *Access::cachedMesh(*hidden.graphic);
            if (cachedMesh.renderData != _number) continue;
            // The age is counted in calls of assemble, and ranges expire only when a new layout is
            // needed anyway. With its number cleared, the mesh gets a new range when it is next
            // visible.
            if (_pass - hidden.lastShown > kHiddenKeepFrames) {
                cachedMesh.renderData = 0;
                continue;
            }
            cachedMesh.entry = static_cast<int>(_ranges.size());
            _ranges.push_back(std::move(hidden));
        }
    };
    for (const Visible& item : _visible) {
        CachedMesh& cachedMesh = *item.cachedMesh;
        // A new text of 20 quads gets 20 + 10 + 16 = 46. At 30 quads it still has 46; at 47 it has
        // outgrown them and gets 47 + 23 + 16 = 86.
        int capacity = cachedMesh.quads();
        if (cachedMesh.renderData == _number && static_cast<std::size_t>(cachedMesh.entry) >= next) {
            const auto at = static_cast<std::size_t>(cachedMesh.entry);
            keepHidden(at);
            next = at + 1;
            capacity = std::max(capacity, old[at].capacity);
        }
        // Texts change length; each time one outgrows its range, the range grows by half.
        if (isText(cachedMesh) && capacity == cachedMesh.quads()) capacity += capacity / 2 + 16;
        cachedMesh.renderData = _number;
        cachedMesh.entry = static_cast<int>(_ranges.size());
        _ranges.push_back({item.shown->graphic, 0, capacity, 0, _pass});
    }
    keepHidden(old.size());

    _quadCapacity = 0;
    for (VertexRange& range : _ranges) {
        range.first = _quadCapacity;
        _quadCapacity += range.capacity;
    }
    // Records are indexed by range, so the old ones no longer apply. When assemble resizes the
    // vector, it fills up with zeroed records, which keep hidden graphics collapsed.
    _records.clear();
}

void RenderData::assemble(const Canvas& canvas, std::uint32_t layerMask) {
    ++_pass;
    _pixels = canvas.pixelSize();
    _scale = canvas.scale();
    collect(layerMask);
    if (!rangesStillFit()) layOutRanges();

    _draws.clear();
    _masksUsed = 0;
    _records.resize(std::max(_records.size(), _ranges.size()));
    for (const Visible& item : _visible) addToDraw(item);
    // Graphics that were just hidden collapse to a point.
    for (std::size_t i = 0; i < _ranges.size(); ++i) {
        // With a zeroed record every vertex lands on the same point. Ranges hidden for longer were
        // blanked in an earlier pass.
        if (_ranges[i].lastShown == _pass - 1) _records[i] = {};
    }
}

// Adds to the last draw call, so ensureDraw must have chosen that one first. The atlas slot keeps
// a null texture and is left out of the search.
int RenderData::textureSlot(const Texture* texture, bool glyphs) {
    Draw& draw = _draws.back();
    if (glyphs) {
        if (draw.glyphs < 0) draw.glyphs = draw.textureCount++;
        return draw.glyphs;
    }
    for (int slot = 0; slot < draw.textureCount; ++slot) {
        if (slot != draw.glyphs && draw.textures[static_cast<std::size_t>(slot)] == texture) return slot;
    }
    draw.textures[static_cast<std::size_t>(draw.textureCount)] = texture;
    return draw.textureCount++;
}

/// Most images and texts are stationary, and those snap to whole pixels for sharp text and even borders.
/// Moving ones are not snapped.
void RenderData::alignToPixels(const TreeItem& shown, CachedMesh& cachedMesh, Transform& transform) const {
    const glm::vec2 axisScale(transform.x.x, transform.y.y);
    // A last position beyond 1e8 stands for a mesh not placed before, which is snapped at once.
    const bool first = cachedMesh.lastPosition.x > 1e8f;
    const bool stationary =
        first || (cachedMesh.lastPosition == transform.at && cachedMesh.lastScale == axisScale);
    // Stored before snapping, because the next pass compares it with an unsnapped position again.
    cachedMesh.lastPosition = transform.at;
    cachedMesh.lastScale = axisScale;
    if (!stationary || !transform.upright() || transform.x.z != 0 || transform.y.z != 0) return;

    // Canvas units start at the centre, pixels at the corner. On a canvas 101 pixels wide the
    // middle is 50.5, so at scale 2 a text at 0.1 lies at pixel 50.7, snaps to 51 and comes back
    // as 0.25.
    const glm::vec2 middle = _pixels * 0.5f;
    const auto toPixels = [&](const glm::vec2& p) { return p * _scale + middle; };
    if (isText(cachedMesh)) {
        if (std::abs(axisScale.x - 1) > 0.001f || std::abs(axisScale.y - 1) > 0.001f) return;
        const glm::vec2 at = (glm::round(toPixels(glm::vec2(transform.at))) - middle) / _scale;
        transform.at.x = at.x;
        transform.at.y = at.y;
        return;
    }
    const glm::vec2 corner = -shown.pivot * shown.size;
    const glm::vec2 low = toPixels(transform.point(corner)),
                    high = toPixels(transform.point(corner + shown.size));
    const glm::vec2 size = high - low;
    if (size.x < 0.01f || size.y < 0.01f) return;
    const glm::vec2 snappedLow = glm::round(low);
    // Both edges are rounded and the size follows: 10.4 to 20.7 becomes 10 to 21, which scales the
    // axis by 11 / 10.3. The minimum of 1 keeps thin lines visible, such as 10.6 to 10.9, where
    // both edges round to 11.
    const glm::vec2 snappedSize = glm::max(glm::round(high) - snappedLow, glm::vec2(1));
    transform.x.x *= snappedSize.x / size.x;
    transform.y.y *= snappedSize.y / size.y;
    const glm::vec2 at = (snappedLow - middle) / _scale - corner * glm::vec2(transform.x.x, transform.y.y);
    transform.at.x = at.x;
    transform.at.y = at.y;
}

namespace {

/// The texture region that may be sampled: neighbouring sprites begin beyond its edge.
glm::vec4 textureBounds(const Graphic& graphic, const CachedMesh& cachedMesh, const Texture* texture) {
    constexpr glm::vec4 kAll(-1e9f, -1e9f, 1e9f, 1e9f);
    if (cachedMesh.kind != CachedMesh::Kind::Image || !texture) return kAll;
    const Ref<Sprite> sprite = static_cast<const Image&>(graphic).sprite();
    const Rect& cut = sprite->rect();
    const glm::vec2 size(texture->width(), texture->height());
    if (cut.width >= size.x && cut.height >= size.y) return kAll;
    // Half a texel inside the cut, so that linear filtering doesn't blend in a neighbour: a cut
    // from 10 to 30 in a texture 100 wide gives 0.105 to 0.295.
    const glm::vec2 low = (glm::vec2(cut.x, cut.y) + glm::vec2(0.5f)) / size;
    const glm::vec2 high = (glm::vec2(cut.right(), cut.top()) - glm::vec2(0.5f)) / size;
    // In a cut narrower than one texel, low would pass high; both then meet in the middle.
    return {glm::min(low, (low + high) * 0.5f), glm::max(high, (low + high) * 0.5f)};
}

/// How many texels one pixel covers.
float texelsPerPixel(const CachedMesh& cachedMesh, const Texture& texture, const Transform& transform,
                     float scale) {
    // Measured on the first quad, so the mesh must not be empty; collect has dropped empty ones.
    // The larger ratio counts: 256 texels across 128 pixels give 2, which is above the limit for
    // smoothing in addToDraw.
    const DeviceVertex &a = cachedMesh.vertices[0], &c = cachedMesh.vertices[2];
    const glm::vec2 texels = glm::abs(c.uv - a.uv) * glm::vec2(texture.width(), texture.height());
    const glm::vec2 pixels = glm::abs(c.position - a.position) *
                             glm::vec2(glm::length(transform.x), glm::length(transform.y)) * scale;
    return std::max(texels.x / std::max(pixels.x, 0.01f), texels.y / std::max(pixels.y, 0.01f));
}

} // namespace

/// Extends the last draw call, or starts a new one if that can't hold the next graphic.
void RenderData::ensureDraw(const VertexRange& range, const Texture* texture, bool glyphs, int mask,
                            bool smoothing) {
    // The textures of all enclosing masks are sampled too.
    int textures = 0;
    for (int at = mask; at >= 0; at = tree.masks[static_cast<std::size_t>(at)].outer) ++textures;
    const bool masks = textures > 0;
    if (!_draws.empty()) {
        Draw& last = _draws.back();
        const auto end = last.textures.begin() + last.textureCount;
        const bool known =
            glyphs ? last.glyphs >= 0 : !texture || std::find(last.textures.begin(), end, texture) != end;
        if (!known) ++textures;
        const bool simple = simpleDraws();
        // A draw call covers one unbroken run of quads, so those in a gap are included and the gap
        // must stay small. A draw call with masks can also take unmasked graphics, but not the
        // other way round. Simple draws need an exact match of both features, and stay at two
        // textures unless they have masks.
        if (last.textureCount + textures <= (simple && !masks ? 2 : kTexturesPerDraw) &&
            range.first - (last.firstQuad + last.quads) <= kMaxGapQuads && (last.masks || !masks) &&
            (!simple || (last.masks == masks && last.smoothing == smoothing))) {
            last.smoothing = last.smoothing || smoothing;
            return;
        }
    }
    _draws.push_back({range.first, 0, {}, 0, -1, masks, smoothing});
    // Mask records contain texture slots, which hold for one draw call only, so the next one needs
    // its own.
    _maskRecords.assign(tree.masks.size(), -1);
}

void RenderData::addToDraw(const Visible& item) {
    const TreeItem& shown = *item.shown;
    CachedMesh& cachedMesh = *item.cachedMesh;
    const bool glyphs = isText(cachedMesh);
    const Ref<Texture> texture = glyphs ? nullptr : shown.graphic->texture();
    VertexRange& range = _ranges[static_cast<std::size_t>(cachedMesh.entry)];
    range.version = cachedMesh.version;
    range.lastShown = _pass;

    Transform transform = shown.transform;
    alignToPixels(shown, cachedMesh, transform);
    int flags = 0;
    if (texture && texture->device().surface) flags |= kPremultiplied;
    if (texture && !texture->hasMips() && texelsPerPixel(cachedMesh, *texture, transform, _scale) > 1.4f)
        flags |= kSmoothed;
    ensureDraw(range, texture, glyphs, shown.mask, (flags & kSmoothed) != 0);
    _draws.back().quads = range.first + cachedMesh.quads() - _draws.back().firstQuad;
    const float slot = texture || glyphs ? static_cast<float>(textureSlot(texture, glyphs)) : kNoTexture;
    const auto mask = static_cast<float>(maskRecord(shown.mask));
    const Color& tint = shown.graphic->tint();

    Record record;
    record.texels[0] = {transform.x, slot};
    record.texels[1] = {transform.y, mask};
    record.texels[2] = {transform.at, static_cast<float>(flags)};
    record.texels[3] = {tint.r, tint.g, tint.b, tint.a * shown.graphic->color().a * shown.alpha};
    record.texels[4] = {shown.clip.low, shown.clip.high};
    record.texels[5] = textureBounds(*shown.graphic, cachedMesh, texture);
    // Looked up only now: maskRecord may have resized the vector, and an earlier reference would
    // dangle.
    _records[static_cast<std::size_t>(cachedMesh.entry)] = record;
}

// Writes a mask's record after those of the masks around it and returns its index, or -1 for no
// mask. Graphics under the same mask share the record within a draw call. The shader follows the
// outer indices from record to record.
int RenderData::maskRecord(int mask) {
    if (mask < 0) return -1;
    if (_maskRecords[static_cast<std::size_t>(mask)] >= 0)
        return _maskRecords[static_cast<std::size_t>(mask)];
    const Mask& shape = tree.masks[static_cast<std::size_t>(mask)];
    const int outer = maskRecord(shape.outer);

    // From the canvas back into the mask's own space, where its image is mapped to the slice grid.
    const glm::vec2 x(shape.transform.x), y(shape.transform.y), at(shape.transform.at);
    // Inverts the two axes: (2, 0) and (0, 4) have the area 8 and give the rows (0.5, 0) and (0,
    // 0.25). A mask collapsed to a line or point gets zero rows instead of a division by zero.
    const float area = x.x * y.y - x.y * y.x;
    const float inverse = std::abs(area) < 1e-12f ? 0 : 1 / area;
    const glm::vec2 rowX(y.y * inverse, -y.x * inverse), rowY(-x.y * inverse, x.x * inverse);
    float slot = kNoTexture;
    ImageGrid grid;
    grid.x = {shape.rect.x, shape.rect.x, shape.rect.right(), shape.rect.right()};
    grid.y = {shape.rect.y, shape.rect.y, shape.rect.top(), shape.rect.top()};
    if (shape.image) {
        if (const Ref<Texture> texture = shape.image->texture())
            slot = static_cast<float>(textureSlot(texture, false));
        if (auto* image = dynamic_cast<Image*>(shape.image)) grid = ImageGrid::of(*image);
    }
    Record record;
    record.texels[0] = {rowX.x, rowX.y, -glm::dot(rowX, at), slot};
    record.texels[1] = {rowY.x, rowY.y, -glm::dot(rowY, at), static_cast<float>(outer)};
    const auto lines = [](const std::array<float, 4>& a) { return glm::vec4(a[0], a[1], a[2], a[3]); };
    record.texels[2] = lines(grid.x);
    record.texels[3] = lines(grid.u);
    record.texels[4] = lines(grid.y);
    record.texels[5] = lines(grid.v);

    // Mask records come after all ranges, so they never overwrite a graphic's record.
    const std::size_t index = _ranges.size() + _masksUsed++;
    if (index >= _records.size()) _records.resize(index + 1);
    _records[index] = record;
    return _maskRecords[static_cast<std::size_t>(mask)] = static_cast<int>(index);
}

void RenderData::submit(const glm::mat4& canvasToClip) {
    if (!_draws.empty()) _device->draw(*this, canvasToClip);
}

} // namespace eng::canvas
