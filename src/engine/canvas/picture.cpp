/*
 * Turns the shown graphics of a canvas into draw calls over one quad buffer. prepare first brings
 * the meshes up to date; assemble then culls, gives visible graphics a range of quads and a record
 * of the same index, and gathers successive ranges into draws; submit hands the result to the
 * device. Ranges follow the tree's order and stay put while order and sizes allow it, so hiding a
 * graphic needs no new layout. Records of masks stand behind those of the ranges and belong to one
 * draw, because they name its texture slots.
 */
#include "engine/canvas/picture.h"

#include "engine/canvas/device.h"
#include "engine/canvas/image_mesh.h"
#include "engine/canvas/letter_atlas.h"
#include "engine/graphics/texture_device.h"

#include <algorithm>
#include <cmath>

namespace eng::canvas {
namespace {

/// The max number of hidden quads that a draw call includes rather than being split.
constexpr int kLongestGap = 400;
/// The number of frames for which a hidden graphic keeps its vertex range.
constexpr int kKeptFor = 900;
constexpr float kNoTexture = -1;

enum RecordFlags { kPremultiplied = 1, kSmoothed = 2 };

bool isText(const Drawn& drawn) { return drawn.kind == Drawn::Kind::Text; }

std::optional<bool> chosenSimple;

// Numbers start at 1, because a Drawn whose picture is 0 belongs to none.
int nextNumber() {
    static int last = 0;
    return ++last;
}

} // namespace

bool simpleDraws() { return chosenSimple.value_or(gfx::limits().software); }
void setSimpleDraws(std::optional<bool> simple) { chosenSimple = simple; }

Picture::Picture() : _number(nextNumber()), _device(std::make_unique<PictureDevice>()) {}
Picture::~Picture() = default;

void Picture::prepare(Canvas& canvas) {
    const float scale = canvas.scale();
    // When glyphs don't fit, the atlas changes, and texts built before that are rebuilt.
    for (int round = 0; round < 4; ++round) {
        const int generation = letterAtlas().generation();
        for (const Shown& shown : tree.shown) refresh(*shown.graphic, shown.size, scale);
        // An unchanged generation means that the texts of this pass share one state of the atlas.
        // The limit on rounds ends the loop even if the texts together need more room than the
        // largest atlas has and clear it again on each pass.
        if (letterAtlas().generation() == generation) break;
    }
}

void Picture::collect(std::uint32_t layerMask) {
    _visible.clear();
    // Half the view in canvas units: 1920 by 1080 pixels at a scale of 2 give 480 by 270.
    const glm::vec2 half = _pixels / _scale * 0.5f;
    for (const Shown& shown : tree.shown) {
        Drawn& drawn = *Access::drawn(*shown.graphic);
        const float alpha = shown.alpha * shown.graphic->color().a * shown.graphic->tint().a;
        if (!shown.seen || drawn.vertices.empty() || alpha < 0.002f ||
            !(layerMask & layerBit(shown.graphic->object().layer())) || shown.clip.empty())
            continue;
        // Flat graphics outside the view or their clip are culled; tilted ones are always drawn.
        if (shown.place.x.z == 0 && shown.place.y.z == 0) {
            const glm::vec2 middle = shown.place.point((drawn.low + drawn.high) * 0.5f);
            const glm::vec2 reach = (drawn.high - drawn.low) * 0.5f;
            // Half the size of the upright box around the turned one: at 45 degrees, a reach of 10
            // by 10 becomes about 14.1 both ways.
            const glm::vec2 extent =
                glm::abs(glm::vec2(shown.place.x)) * reach.x + glm::abs(glm::vec2(shown.place.y)) * reach.y;
            const glm::vec2 low = middle - extent, high = middle + extent;
            if (high.x <= std::max(shown.clip.low.x, -half.x) ||
                low.x >= std::min(shown.clip.high.x, half.x) ||
                high.y <= std::max(shown.clip.low.y, -half.y) || low.y >= std::min(shown.clip.high.y, half.y))
                continue;
        }
        _visible.push_back({&shown, &drawn});
    }
}

// Tells whether the existing ranges still serve: entries must rise, since the buffer is drawn in
// order, and have enough room. Entries 0, 2, 5 pass, with hidden ones between; 0, 5, 2 do not. The
// picture is compared first, because an entry from another picture would index the wrong list.
bool Picture::inPlace() {
    int next = 0;
    for (const Visible& item : _visible) {
        const int entry = item.drawn->entry;
        if (item.drawn->picture != _number || entry < next ||
            _stretches[static_cast<std::size_t>(entry)].room < item.drawn->quads())
            return false;
        next = entry + 1;
    }
    return true;
}

void Picture::layOutStretches() {
    std::vector<Stretch> old = std::move(_stretches);
    _stretches.clear();
    _stretches.reserve(old.size() + _visible.size());
    std::vector<bool> shown(old.size(), false);
    // Marked by old entries, so this has to happen before the steps below renumber them.
    for (const Visible& item : _visible) {
        if (item.drawn->picture == _number) shown[static_cast<std::size_t>(item.drawn->entry)] = true;
    }
    // Hidden graphics keep their position among the visible ones.
    std::size_t next = 0;
    const auto keepHidden = [&](std::size_t end) {
        for (; next < end; ++next) {
            Stretch& hidden = old[next];
            if (shown[next] || !hidden.graphic) continue;
            Drawn& drawn = *Access::drawn(*hidden.graphic);
            if (drawn.picture != _number) continue;
            // Checked only during a new layout, so a hidden range can outlive the limit while the
            // others stay in place.
            if (_pass - hidden.lastShown > kKeptFor) {
                drawn.picture = 0;
                continue;
            }
            drawn.entry = static_cast<int>(_stretches.size());
            _stretches.push_back(std::move(hidden));
        }
    };
    for (const Visible& item : _visible) {
        Drawn& drawn = *item.drawn;
        int room = drawn.quads();
        // A graphic that still stands behind its predecessors keeps its room and brings along the
        // hidden ranges before it. With old entries 0, 1, 2, entry 1 hidden and the new order 2,
        // 0, the result is 1, 2, 0: entry 0 lies before next and gets a new range.
        if (drawn.picture == _number && static_cast<std::size_t>(drawn.entry) >= next) {
            const auto at = static_cast<std::size_t>(drawn.entry);
            keepHidden(at);
            next = at + 1;
            room = std::max(room, old[at].room);
        }
        // Texts change length; each time one outgrows its range, the range grows by half.
        if (isText(drawn) && room == drawn.quads()) room += room / 2 + 16;
        drawn.picture = _number;
        drawn.entry = static_cast<int>(_stretches.size());
        _stretches.push_back({item.shown->graphic, 0, room, 0, _pass});
    }
    keepHidden(old.size());

    _quadRoom = 0;
    for (Stretch& stretch : _stretches) {
        stretch.first = _quadRoom;
        _quadRoom += stretch.room;
    }
    // The indices have changed, so old records would fit the wrong ranges; assemble makes empty
    // ones.
    _records.clear();
}

void Picture::assemble(const Canvas& canvas, std::uint32_t layerMask) {
    ++_pass;
    _pixels = canvas.pixelSize();
    _scale = canvas.scale();
    collect(layerMask);
    if (!inPlace()) layOutStretches();

    _draws.clear();
    _masksUsed = 0;
    _records.resize(std::max(_records.size(), _stretches.size()));
    for (const Visible& item : _visible) addToDraw(item);
    // Those that were shown before and aren't now collapse to a point.
    for (std::size_t i = 0; i < _stretches.size(); ++i) {
        // addToDraw has just stamped the visible ones with _pass, so _pass - 1 marks those that
        // vanished in this very pass. Clearing once is enough, as the record stays empty until
        // they are shown again.
        if (_stretches[i].lastShown == _pass - 1) _records[i] = {};
    }
}

// Works on the last draw, so needDraw must have made sure of a free slot. The letters' slot has no
// texture pointer, which is why the search passes over it.
int Picture::textureSlot(const Texture* texture, bool letters) {
    Draw& draw = _draws.back();
    if (letters) {
        if (draw.letters < 0) draw.letters = draw.textureCount++;
        return draw.letters;
    }
    for (int slot = 0; slot < draw.textureCount; ++slot) {
        if (slot != draw.letters && draw.textures[static_cast<std::size_t>(slot)] == texture) return slot;
    }
    draw.textures[static_cast<std::size_t>(draw.textureCount)] = texture;
    return draw.textureCount++;
}

/// Most images and texts are stationary, and those snap to whole pixels for sharp text and even borders.
/// Moving ones are not snapped.
void Picture::alignToPixels(const Shown& shown, Drawn& drawn, Place& place) const {
    const glm::vec2 reach(place.x.x, place.y.y);
    const bool first = drawn.lastAt.x > 1e8f;
    const bool rests = first || (drawn.lastAt == place.at && drawn.lastReach == reach);
    // Stored before snapping, so that the next pass compares unsnapped positions.
    drawn.lastAt = place.at;
    drawn.lastReach = reach;
    if (!rests || !place.upright() || place.x.z != 0 || place.y.z != 0) return;

    const glm::vec2 middle = _pixels * 0.5f;
    const auto toPixels = [&](const glm::vec2& p) { return p * _scale + middle; };
    if (isText(drawn)) {
        // Texts are shifted but not stretched, as that would blur their letters; scaled ones stay
        // as they are.
        if (std::abs(reach.x - 1) > 0.001f || std::abs(reach.y - 1) > 0.001f) return;
        const glm::vec2 at = (glm::round(toPixels(glm::vec2(place.at))) - middle) / _scale;
        place.at.x = at.x;
        place.at.y = at.y;
        return;
    }
    const glm::vec2 corner = -shown.pivot * shown.size;
    const glm::vec2 low = toPixels(place.point(corner)), high = toPixels(place.point(corner + shown.size));
    const glm::vec2 size = high - low;
    if (size.x < 0.01f || size.y < 0.01f) return;
    const glm::vec2 wholeLow = glm::round(low);
    // Edges at 10.4 and 20.7 become 10 and 21, a stretch of 11 / 10.3. At least one pixel remains,
    // or a thin line could vanish.
    const glm::vec2 wholeSize = glm::max(glm::round(high) - wholeLow, glm::vec2(1));
    place.x.x *= wholeSize.x / size.x;
    place.y.y *= wholeSize.y / size.y;
    const glm::vec2 at = (wholeLow - middle) / _scale - corner * glm::vec2(place.x.x, place.y.y);
    place.at.x = at.x;
    place.at.y = at.y;
}

namespace {

/// The texture region that may be sampled: neighbouring sprites begin beyond its edge.
glm::vec4 textureBounds(const Graphic& graphic, const Drawn& drawn, const Texture* texture) {
    constexpr glm::vec4 kAll(-1e9f, -1e9f, 1e9f, 1e9f);
    if (drawn.kind != Drawn::Kind::Image || !texture) return kAll;
    const Ref<Sprite> sprite = static_cast<const Image&>(graphic).sprite();
    const Rect& cut = sprite->rect();
    const glm::vec2 size(texture->width(), texture->height());
    if (cut.width >= size.x && cut.height >= size.y) return kAll;
    // Half a texel inside the edge, linear filtering doesn't reach the neighbour yet: a sprite
    // from 32 to 48 in a texture 128 wide is bounded by 32.5 / 128 and 47.5 / 128.
    const glm::vec2 low = (glm::vec2(cut.x, cut.y) + glm::vec2(0.5f)) / size;
    const glm::vec2 high = (glm::vec2(cut.right(), cut.top()) - glm::vec2(0.5f)) / size;
    // For a region less than one texel wide the bounds would cross; both then fall on the middle.
    return {glm::min(low, (low + high) * 0.5f), glm::max(high, (low + high) * 0.5f)};
}

/// How many texels one pixel covers.
float texelsPerPixel(const Drawn& drawn, const Texture& texture, const Place& place, float scale) {
    const DeviceVertex &a = drawn.vertices[0], &c = drawn.vertices[2];
    const glm::vec2 texels = glm::abs(c.uv - a.uv) * glm::vec2(texture.width(), texture.height());
    const glm::vec2 pixels =
        glm::abs(c.position - a.position) * glm::vec2(glm::length(place.x), glm::length(place.y)) * scale;
    return std::max(texels.x / std::max(pixels.x, 0.01f), texels.y / std::max(pixels.y, 0.01f));
}

} // namespace

/// Extends the last draw call, or starts a new one if that can't hold the next graphic.
void Picture::needDraw(const Stretch& stretch, const Texture* texture, bool letters, int mask,
                       bool smoothing) {
    // The textures of all enclosing masks are sampled too.
    int textures = 0;
    // Counted as if each mask needed a new slot, even if its texture is in the draw already: a new
    // texture under two nested masks asks for 3.
    for (int at = mask; at >= 0; at = tree.masks[static_cast<std::size_t>(at)].outer) ++textures;
    const bool masks = textures > 0;
    if (!_draws.empty()) {
        Draw& last = _draws.back();
        const auto end = last.textures.begin() + last.textureCount;
        const bool known =
            letters ? last.letters >= 0 : !texture || std::find(last.textures.begin(), end, texture) != end;
        if (!known) ++textures;
        const bool simple = simpleDraws();
        if (last.textureCount + textures <= (simple && !masks ? 2 : kTexturesPerDraw) &&
            stretch.first - (last.firstQuad + last.quads) <= kLongestGap &&
            (!simple || (last.masks == masks && last.smoothing == smoothing))) {
            last.masks = last.masks || masks;
            last.smoothing = last.smoothing || smoothing;
            return;
        }
    }
    _draws.push_back({stretch.first, 0, {}, 0, -1, masks, smoothing});
    // Mask records name slots of one draw, so a new draw starts without them.
    _maskRecords.assign(tree.masks.size(), -1);
}

void Picture::addToDraw(const Visible& item) {
    const Shown& shown = *item.shown;
    Drawn& drawn = *item.drawn;
    const bool letters = isText(drawn);
    const Ref<Texture> texture = letters ? nullptr : shown.graphic->texture();
    Stretch& stretch = _stretches[static_cast<std::size_t>(drawn.entry)];
    stretch.version = drawn.version;
    stretch.lastShown = _pass;

    Place place = shown.place;
    alignToPixels(shown, drawn, place);
    int flags = 0;
    if (texture && texture->device().surface) flags |= kPremultiplied;
    if (texture && !texture->hasMips() && texelsPerPixel(drawn, *texture, place, _scale) > 1.4f)
        flags |= kSmoothed;
    needDraw(stretch, texture, letters, shown.mask, (flags & kSmoothed) != 0);
    // Reaches from the draw's start across hidden ranges and spare room: a start of 100 and 5
    // quads from 130 give 35.
    _draws.back().quads = stretch.first + drawn.quads() - _draws.back().firstQuad;
    const float slot = texture || letters ? static_cast<float>(textureSlot(texture, letters)) : kNoTexture;
    const auto mask = static_cast<float>(maskRecord(shown.mask));
    const Color& tint = shown.graphic->tint();

    Record record;
    record.texels[0] = {place.x, slot};
    record.texels[1] = {place.y, mask};
    record.texels[2] = {place.at, static_cast<float>(flags)};
    record.texels[3] = {tint.r, tint.g, tint.b, tint.a * shown.graphic->color().a * shown.alpha};
    record.texels[4] = {shown.clip.low, shown.clip.high};
    record.texels[5] = textureBounds(*shown.graphic, drawn, texture);
    _records[static_cast<std::size_t>(drawn.entry)] = record;
}

int Picture::maskRecord(int mask) {
    if (mask < 0) return -1;
    if (_maskRecords[static_cast<std::size_t>(mask)] >= 0)
        return _maskRecords[static_cast<std::size_t>(mask)];
    const Mask& shape = tree.masks[static_cast<std::size_t>(mask)];
    // Comes first, as the index of the enclosing mask goes into this record; the chain ends at -1.
    const int outer = maskRecord(shape.outer);

    // From the canvas back into the mask's own space, where its image is mapped to the slice grid.
    const glm::vec2 x(shape.place.x), y(shape.place.y), at(shape.place.at);
    const float area = x.x * y.y - x.y * y.x;
    // A mask squeezed flat has no inverse; zeros then map the whole canvas to one point.
    const float inverse = std::abs(area) < 1e-12f ? 0 : 1 / area;
    // Axes (2, 0) and (0, 4) give the rows (0.5, 0) and (0, 0.25); with the mask at x = 10, canvas
    // x 14 becomes 7 - 5 = 2.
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

    // With 50 ranges, the third mask record gets index 52. The count starts anew in each assemble.
    const std::size_t index = _stretches.size() + _masksUsed++;
    if (index >= _records.size()) _records.resize(index + 1);
    _records[index] = record;
    return _maskRecords[static_cast<std::size_t>(mask)] = static_cast<int>(index);
}

void Picture::submit(const glm::mat4& canvasToClip) {
    if (!_draws.empty()) _device->draw(*this, canvasToClip);
}

} // namespace eng::canvas
