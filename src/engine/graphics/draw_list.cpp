/*
 * Collects what one camera can show, sorts it and merges neighbours into draws, with the uniform
 * bytes that they refer to by offset. `prepare` runs the stages on one shared `State`: renderers
 * become items with object data, sort entries for the camera and two shadow maps point at those
 * items, and `finish` turns each sorted list into draws. Renderers without a mesh path write their
 * own vertices through `patch` or `quads` and submit them with `add`, while collection is running.
 * Bone rows are assigned before batching because batching compares them, and they become byte
 * offsets at the very end. Nothing here issues a GL call; the result is plain data that stays in
 * the state until the next `prepare`.
 */
#include "engine/graphics/draw_list.h"

#include "engine/clock.h"
#include "engine/display.h"
#include "engine/graphics/draw_state.h"
#include "engine/graphics/world.h"
#include "engine/particles.h"
#include "engine/scene/callbacks.h"
#include "engine/scene/scene.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <numeric>

namespace eng::gfx {
namespace {

using State = DrawList::State;

// GLM matrices are column-major, so a row takes one component from each column. Three rows suffice
// for an affine transform, since its fourth is 0, 0, 0, 1.
glm::vec4 row(const glm::mat4& m, int i) { return {m[0][i], m[1][i], m[2][i], m[3][i]}; }

/// Sort keys that order distances, farthest first.
std::uint64_t backToFront(float distance) {
    // The bits of a positive float already rise with its value. Setting their sign bit puts them
    // above the negatives, whose bits are flipped because they run the other way.
    std::uint32_t bits = std::bit_cast<std::uint32_t>(distance);
    bits = bits & 0x80000000u ? ~bits : bits | 0x80000000u;
    // The final inversion makes far sort first: distance 1 has the bits 0x3f800000 and gives
    // 0x407fffff, while distance 2 has 0x40000000 and gives the smaller 0x3fffffff.
    return ~bits & 0xffffffffu;
}

/// Sorts by queue first. In queues up to 2500, surfaces are grouped by material and mesh; above that, they
/// are sorted back to front, with ties broken by age.
std::uint64_t orderKey(const ResolvedMaterial& resolved, const Item& item, float distance) {
    // The queue takes the bits from 51 up, so it outweighs everything else. The 32 bits of
    // distance fill 19 to 50, just below it.
    const std::uint64_t queue = static_cast<std::uint64_t>(resolved.queue) << 51;
    if (resolved.queue > 2500) return queue | backToFront(distance) << 19;
    // The low two bits tell cutout and skinned variants of a shader apart, so that draws which
    // need the same variant end up together.
    const std::uint64_t program = static_cast<std::uint64_t>(resolved.shader) * 4 +
                                  (resolved.cutout ? 2 : 0) + (item.bones != kNoBones ? 1 : 0);
    // Material and mesh numbers are cut to 14 bits here. Two that differ by 16384 get the same
    // bits, which can cost some batching but can't merge them wrongly, since `sameSurface`
    // compares the full values.
    const std::uint64_t mesh = item.device ? static_cast<std::uint64_t>(item.device->number()) & 0x3fffu : 0;
    // From the top: program at bit 45, material at 31, mesh at 17, first index at 1 and the
    // mirrored flag at 0. Widening one field means moving those above it.
    return queue | program << 45 | static_cast<std::uint64_t>(item.material & 0x3fffu) << 31 | mesh << 17 |
           (static_cast<std::uint64_t>(item.firstIndex) & 0xffffu) << 1 | (item.mirrored ? 1 : 0);
}

/// Shadow passes ignore colour: materials differ only by their cutouts.
std::uint64_t casterKey(const ResolvedMaterial& resolved, const Item& item) {
    // Patches have no device and count as mesh 0.
    const std::uint64_t mesh =
        item.device ? static_cast<std::uint64_t>(item.device->number()) & 0xffffffu : 0;
    // Solid materials all give 0 in the material field, so one mesh in different materials stays
    // adjacent and can become one shadow draw. A cutout uses its index plus 1, which keeps
    // material 0 distinct from solid.
    return static_cast<std::uint64_t>(item.bones != kNoBones) << 63 |
           static_cast<std::uint64_t>(resolved.cutout ? item.material + 1 : 0) << 45 | mesh << 20 |
           (item.firstIndex & 0xfffffu);
}

/// The requested properties of an object.
struct Passes {
    // The object touches the camera's frustum.
    bool seen = false;
    // One flag for each shadow map, with the same index as `shadows.maps` and `State::casters`.
    std::array<bool, 2> casts{};
    bool any() const { return seen || casts[0] || casts[1]; }
};

// An object outside the view can still throw a shadow into it, so the shadow tests don't depend on
// `seen`.
Passes passesFor(const State& state, const Renderer& renderer, const Bounds& bounds, int layer) {
    Passes result;
    result.seen = state.view.frustum.touches(bounds);
    // The size is tested first: the shadow light is dereferenced just when there are shadow maps.
    if (state.shadows.size && renderer.castsShadow() &&
        (state.lighting.shadowLight()->layerMask & layerBit(layer)) != 0) {
        result.casts[0] = state.shadows.maps[0].casters.touches(bounds);
        result.casts[1] = state.shadows.needsCoarseMap(bounds);
    }
    return result;
}

// Stores the item once and lists its index in each pass that wants it. The same item can thus
// appear in the camera's list and in both shadow lists.
void addItem(State& state, const Passes& passes, const Item& item, float distance, bool facesAway = false) {
    const ResolvedMaterial& resolved = state.materials[item.material];
    const auto index = static_cast<std::uint32_t>(state.items.size());
    state.items.push_back(item);
    // Back-face rejection applies to the camera alone. The shadow lists below still get the item,
    // because a side turned from the camera may face the light.
    if (passes.seen && !(facesAway && resolved.state.cull == Cull::Back))
        state.seen.push_back({orderKey(resolved, item, distance), index});
    // Transparent surfaces cast no shadow, whether they are transparent by queue or by blending.
    if (resolved.queue > 2500 || resolved.blended) return;
    for (std::size_t i = 0; i < 2; ++i) {
        if (passes.casts[i]) state.casters[i].push_back({casterKey(resolved, item), index});
    }
}

/// Unlit surfaces that many effects consist of; see EffectBatch.
bool isEffect(const ResolvedMaterial& material) {
    return (material.shader == ShaderKind::VfxAdditive || material.shader == ShaderKind::Sprite) &&
           material.state.cull == Cull::None;
}

/// A small mesh as a patch, so that it can share a draw call with other effects.
void addEffect(State& state, const Passes& passes, Item item, float distance, const glm::mat4& transform,
               std::size_t submesh) {
    // The vertices are moved to world space on the CPU, so that effects with different transforms
    // can share a draw. This copying is why `addParts` limits it to small meshes.
    const Mesh::Data& data = item.mesh->data();
    item.firstVertex = static_cast<std::uint32_t>(state.vertices.size());
    item.vertexCount = static_cast<std::uint32_t>(data.positions.size());
    for (std::size_t i = 0; i < data.positions.size(); ++i) {
        Vertex vertex = vertexOf(data, i);
        vertex.position = transformPoint(transform, vertex.position);
        state.vertices.push_back(vertex);
    }
    // Mesh indices count from the mesh's own first vertex; adding `firstVertex` makes them refer
    // to the shared array. With 100 vertices already there, index 2 becomes 102. The item's index
    // count stays that of the mesh part.
    item.firstIndex = static_cast<std::uint32_t>(state.indices.size());
    for (const std::uint32_t index : data.submeshes[submesh])
        state.indices.push_back(item.firstVertex + index);
    // A null device marks the item as a patch: `finish` sends such items to `finishPatches`.
    item.mesh = nullptr;
    item.device = nullptr;
    addItem(state, passes, item, distance);
}

/// `transform` applies to all its vertices; it is null if several bones skin them.
void addParts(State& state, const Renderer& renderer, const Mesh& mesh, MeshDevice& device,
              const Passes& passes, Item item, const Bounds& bounds, const glm::mat4* transform) {
    // Meshes above this size stay on the GPU and are drawn as ordinary instances, even with an
    // effect material.
    constexpr std::size_t kMaxEffectVertices = 64;
    const float distance = state.view.distance(bounds.center);
    const auto& materials = renderer.materials();
    const auto& parts = device.parts();
    const bool small = transform && mesh.data().positions.size() <= kMaxEffectVertices;
    // Parts and materials are paired by position. A surplus of either is ignored, and so is a part
    // with no material or no indices.
    for (std::size_t i = 0; i < parts.size() && i < materials.size(); ++i) {
        const Material* material = materials[i];
        if (!material || parts[i].indexCount == 0) continue;
        item.mesh = &mesh;
        item.device = &device;
        item.firstIndex = static_cast<std::uint32_t>(parts[i].firstIndex);
        item.indexCount = static_cast<std::uint32_t>(parts[i].indexCount);
        item.material = state.materials.indexOf(*material, renderer.overrides());
        if (small && isEffect(state.materials[item.material])) {
            addEffect(state, passes, item, distance, *transform, i);
            continue;
        }
        addItem(state, passes, item, distance,
                transform && parts[i].facesAway(*transform, bounds, state.view));
    }
}

// Appends the object's data and returns its index, which its items keep. All parts of a mesh share
// one entry, so anything that differs by material, such as fog, is added later to a copy.
std::uint32_t addObject(State& state, const Renderer& renderer, const Bounds& bounds, int layer, bool seen,
                        const glm::mat4& matrix, std::uint32_t flags) {
    ObjectData data{row(matrix, 0), row(matrix, 1), row(matrix, 2), glm::uvec4(0)};
    if (renderer.receivesShadow()) flags |= kShadowed;
    // The flags lie from bit 16 up in `lights.x`. An object that merely casts shadows skips the
    // choice of lights, as its colour isn't drawn.
    data.lights = seen ? state.lighting.on(layer, bounds, flags) : glm::uvec4(flags << 16, 0, 0, 0);
    state.objects.push_back(data);
    return static_cast<std::uint32_t>(state.objects.size() - 1);
}

void collect(State& state, const MeshRenderer& renderer, int layer) {
    const Mesh* mesh = renderer.mesh();
    if (!mesh) return;
    const glm::mat4& matrix = renderer.object().localToWorld();
    const Bounds bounds = transformed(matrix, mesh->bounds());
    const Passes passes = passesFor(state, renderer, bounds, layer);
    // Leaving before `addObject` keeps the object data free of entries that no pass would use.
    if (!passes.any()) return;
    // Small objects are lit like the characters that carry them.
    const float size = std::max({bounds.extents.x, bounds.extents.y, bounds.extents.z});
    Item item{};
    item.object =
        addObject(state, renderer, bounds, layer, passes.seen, matrix, size < 0.7f ? kCharacter : 0);
    item.bones = kNoBones;
    item.mirrored = mirrors(matrix);
    addParts(state, renderer, *mesh, MeshDevice::of(*mesh), passes, item, bounds, &matrix);
}

/// The bone that stands for the place of the posed mesh, or null.
const Object* firstBone(const SkinnedRenderer& renderer, const SkinUse& skin) {
    // Without a skin the index equals the bone count, which is out of range and so yields null, as
    // does a skin index beyond the renderer's bones.
    const std::size_t bone = skin.bones.empty() ? renderer.bones().size() : skin.bones[0];
    return bone < renderer.bones().size() ? renderer.bones()[bone].get() : nullptr;
}

/// Whether the posed mesh may be in sight, judged by where its first bone is and how far it last reached.
/// That costs much less than the pose, which is still taken now and then, since animations change their
/// reach.
bool mayBeSeen(const State& state, const SkinnedRenderer& renderer, const SkinUse& skin, int layer) {
    constexpr int kFramesBetween = 16;
    const Object* bone = firstBone(renderer, skin);
    // A true result only means that the pose must be taken. The renderer's id shifts its turn, so
    // that renderers with different ids don't all refresh in the same one of 16 frames.
    if (!bone || renderer.reach() < 0 || (frameNumber() + renderer.id()) % kFramesBetween == 0) return true;
    // The margin of half the reach allows for movement since it was measured: a reach of 4 is
    // tested as a box with extents of 6 around the bone.
    return passesFor(state, renderer, {bone->position(), glm::vec3(renderer.reach() * 1.5f)}, layer).any();
}

void collect(State& state, const SkinnedRenderer& renderer, int layer) {
    const Mesh* mesh = renderer.mesh();
    if (!mesh) return;
    MeshDevice& device = MeshDevice::of(*mesh);
    const SkinUse& skin = device.skin();
    const bool skinned = !skin.bones.empty();
    // This test must come before `take`, the costly step that it exists to avoid.
    if (!mayBeSeen(state, renderer, skin, layer)) return;
    const Bounds bounds = skinned ? state.pose.take(renderer, *mesh, skin)
                                  : transformed(renderer.object().localToWorld(), mesh->bounds());
    // Centre distance plus the length of the extents bounds the box from the bone: a centre 1 away
    // with extents (2, 2, 1) gives 1 + 3 = 4. It is stored before the pass test, so that a pose
    // out of sight refreshes it too.
    if (const Object* bone = firstBone(renderer, skin))
        renderer.setReach(glm::distance(bone->position(), bounds.center) + glm::length(bounds.extents));
    const Passes passes = passesFor(state, renderer, bounds, layer);
    if (!passes.any()) return;
    // A renderer's own setting wins; 0 means the general quality setting.
    const int bones = renderer.bonesPerVertex() ? renderer.bonesPerVertex() : quality().bonesPerVertex;
    Item item{};
    item.bones = kNoBones;
    if (skinned) {
        item.bones = static_cast<std::uint32_t>(state.skeletons.size());
        // Records where the rows start in `boneRows` and how many there are, three for each
        // matrix: 20 matrices give 60 rows. The final row stays 0 until `placeSkeletons` assigns
        // it.
        state.skeletons.push_back({device.number(), static_cast<std::uint32_t>(state.boneRows.size()),
                                   static_cast<std::uint32_t>(state.pose.matrices().size() * 3), 0});
        // Copied now, because `state.pose` is shared and the next skinned renderer takes its pose
        // into it.
        for (const glm::mat4& m : state.pose.matrices()) {
            for (int i = 0; i < 3; ++i) state.boneRows.push_back(row(m, i));
        }
    }
    item.mirrored = skinned ? state.pose.mirrored() : mirrors(renderer.object().localToWorld());
    item.object = addObject(state, renderer, bounds, layer, passes.seen, renderer.object().localToWorld(),
                            kCharacter | (bones <= 2 ? kTwoBones : 0u));
    const auto& pose = state.pose.matrices();
    // A single bone moves the whole mesh rigidly, so its matrix can serve as the transform. That
    // permits the back-face test and, for small effects, conversion to a patch.
    addParts(state, renderer, *mesh, device, passes, item, bounds,
             skinned && pose.size() == 1 ? &pose[0] : nullptr);
}

// Returns an aligned offset for a uniform block. With an alignment of 256 and 300 bytes used, a
// block of 100 bytes starts at 512 and leaves 612 used.
std::uint32_t reserve(State& state, std::size_t bytes) {
    const auto step = static_cast<std::size_t>(limits().uniformAlignment);
    const std::size_t at = (state.uniformBytes + step - 1) / step * step;
    state.uniformBytes = at + bytes;
    // The buffer grows but doesn't shrink, and growing may move it. Keep offsets rather than
    // pointers across calls.
    if (state.uniforms.size() < state.uniformBytes) state.uniforms.resize(state.uniformBytes);
    return static_cast<std::uint32_t>(at);
}
// `bytes` must not point into `state.uniforms`, which `reserve` may reallocate before the copy.
std::uint32_t appendUniforms(State& state, const void* bytes, std::size_t count) {
    const std::uint32_t at = reserve(state, count);
    std::memcpy(state.uniforms.data() + at, bytes, count);
    return at;
}

/// Draws can bind bones only at aligned rows.
std::uint32_t rowStep() {
    // An alignment of 256 bytes is 16 rows of 16 bytes. Row 37 is then bound from row 32, and the
    // draw finds its bones 5 rows in.
    return static_cast<std::uint32_t>(static_cast<std::size_t>(limits().uniformAlignment) /
                                      sizeof(glm::vec4));
}
/// The row from which a draw binds the bones that begin there.
std::uint32_t boundRow(std::uint32_t row) { return row - row % rowStep(); }

/// Equal meshes are adjacent, so that one draw call can skin many of them.
void placeSkeletons(State& state) {
    // Sorts indices rather than the skeletons themselves, since items refer to skeletons by
    // position. Equal meshes keep the order in which they were collected.
    state.skeletonOrder.resize(state.skeletons.size());
    std::iota(state.skeletonOrder.begin(), state.skeletonOrder.end(), 0u);
    std::sort(state.skeletonOrder.begin(), state.skeletonOrder.end(), [&](std::uint32_t a, std::uint32_t b) {
        const int x = state.skeletons[a].mesh, y = state.skeletons[b].mesh;
        return x != y ? x < y : a < b;
    });
    std::uint32_t row = 0;
    for (const std::uint32_t i : state.skeletonOrder) {
        Skeleton& skeleton = state.skeletons[i];
        // A draw sees `kBoneRows` rows from its aligned start. If the skeleton would run past
        // them, it moves to the next aligned row: with steps of 16, from row 37 to 48.
        if (row % rowStep() + skeleton.count > kBoneRows) row = boundRow(row) + rowStep();
        skeleton.row = row;
        row += skeleton.count;
    }
}

// Whether `b` can be another instance in a draw that begins with `a`. Device and first index
// identify the mesh part; winding must match because it is set for the whole draw.
bool sameSurface(const State& state, const Item& a, const Item& b, bool shadow) {
    if (a.device != b.device || a.firstIndex != b.firstIndex || a.mirrored != b.mirrored ||
        (a.bones == kNoBones) != (b.bones == kNoBones))
        return false;
    if (a.bones != kNoBones) {
        const Skeleton &first = state.skeletons[a.bones], &last = state.skeletons[b.bones];
        // All instances read bones through the one range bound for the first, so later skeletons
        // must lie wholly inside it. This needs the rows from `placeSkeletons`.
        if (last.row < first.row || last.row + last.count > boundRow(first.row) + kBoneRows) return false;
    }
    // The depth of solid surfaces doesn't depend on their material, so shadow passes can mix them.
    // Cutouts still need their own.
    return a.material == b.material ||
           (shadow && !state.materials[a.material].cutout && !state.materials[b.material].cutout);
}

std::uint32_t fogFlag(const ResolvedMaterial& material) { return material.queue >= 2000 ? kFogged << 16 : 0; }

/// Collects the effects that one draw call can show. Nearly every effect has a texture and a material of its
/// own.
class EffectBatch {
public:
    // Textures of successive batches follow one another in one list, and this batch's begin at its
    // present end. The effect data is scratch space that is cleared here, so finish one batch
    // before starting the next.
    EffectBatch(State& state, const Item& first)
        : _state(state), _material(state.materials[first.material]),
          _firstTexture(state.effectTextures.size()) {
        state.effects.clear();
    }

    /// False if the effect doesn't fit in; else its vertices refer to its data.
    bool add(const Item& item) {
        const ResolvedMaterial& material = _state.materials[item.material];
        if (!isEffect(material) || material.state.depthWrite != _material.state.depthWrite) return false;
        const Texture* texture = material.textures[0];
        auto& textures = _state.effectTextures;
        const auto known =
            std::find(textures.begin() + static_cast<std::ptrdiff_t>(_firstTexture), textures.end(), texture);
        // Slots count from the batch's own first texture. An unknown texture gets the next free
        // slot: with three textures from position 10 on, the search ends at 13 and gives slot 3.
        const auto slot = static_cast<std::size_t>(known - textures.begin()) - _firstTexture;
        const EffectData data = describe(material, item, slot);
        auto& effects = _state.effects;
        // Just the latest entry is compared, which catches runs of equal effects, such as several
        // quads in one material, without a search.
        const bool repeated = !effects.empty() && effects.back() == data;
        // With software rendering, every texture that a shader may sample has a cost.
        if (slot == (limits().software ? 1 : kEffectTextures) ||
            (!repeated && effects.size() == kObjectsPerDraw))
            return false;
        if (known == textures.end()) textures.push_back(texture);
        if (!repeated) effects.push_back(data);
        const auto number = static_cast<float>(effects.size() - 1);
        // Each vertex carries the number of its entry in the effect data, replacing what `uv2.x`
        // held. Vertices must therefore be uploaded after batching.
        for (Vertex& vertex : std::span(_state.vertices).subspan(item.firstVertex, item.vertexCount))
            vertex.uv2.x = number;
        return true;
    }

    // Copies the scratch data into the uniforms. The nonzero texture count also tells
    // `writeUniforms` that this draw needs no material block.
    void finish(Draw& draw) const {
        draw.firstTexture = static_cast<std::uint32_t>(_firstTexture);
        draw.textures = static_cast<std::uint32_t>(_state.effectTextures.size() - _firstTexture);
        draw.objects =
            appendUniforms(_state, _state.effects.data(), _state.effects.size() * sizeof(EffectData));
    }

private:
    EffectData describe(const ResolvedMaterial& material, const Item& item, std::size_t slot) const {
        // The slot shares `options` with these flags and has the bits below 8. A sprite in slot 3
        // gets 3 + 256 + 512 = 771.
        constexpr std::uint32_t kHasTexAlpha = 1 << 8, kUseAlphaBlend = 1 << 9, kLuminanceTint = 1 << 10;
        const auto number = [&](int at) { return material.values[static_cast<std::size_t>(at)].x; };
        const auto option = [&](int at, std::uint32_t bit) { return number(at) > 0.5f ? bit : 0; };
        EffectData data;
        data.color = material.values[kSlotColor];
        data.textureTransform = material.values[kSlotMainTexSt];
        // Intensity, pull, bias and an unused 0. Sprites keep the neutral intensity 1 and pull 0;
        // the other effect shader replaces both below.
        data.look = {1, 0, number(kSlotBias), 0};
        data.flags = _state.objects[item.object].lights.x | fogFlag(material);
        data.options = static_cast<std::uint32_t>(slot);
        if (material.shader == ShaderKind::Sprite) {
            data.options |= kHasTexAlpha | kUseAlphaBlend;
            return data;
        }
        data.look.x = number(kSlotIntensity);
        data.look.y = number(kSlotViewZPull);
        data.options |= option(kSlotHasTexAlpha, kHasTexAlpha) | option(kSlotUseAlphaBlend, kUseAlphaBlend) |
                        option(kSlotLuminanceTint, kLuminanceTint);
        return data;
    }

    State& _state;
    const ResolvedMaterial& _material;
    std::size_t _firstTexture;
};

/// Draws the patch at `begin` together with those after it that look alike or are effects too. Returns where
/// the next draw begins.
std::size_t finishPatches(State& state, const std::vector<State::Order>& order, std::size_t begin,
                          std::vector<Draw>& draws) {
    const Item& first = state.items[order[begin].item];
    const ResolvedMaterial& material = state.materials[first.material];
    Draw draw{.firstIndex = static_cast<std::uint32_t>(state.patchIndices.size()),
              .instances = 1,
              .bones = kNoBones,
              .material = first.material};
    const bool effect = isEffect(material);
    // A copy, so that the fog flag of this material doesn't leak into other items of the same
    // object.
    ObjectData object = state.objects[first.object];
    object.lights.x |= fogFlag(material);
    std::optional<EffectBatch> effects;
    if (effect) effects.emplace(state, first);
    std::size_t end = begin;
    // The first patch fits its own batch, so at least one is consumed and the caller's loop
    // advances.
    for (; end < order.size(); ++end) {
        const Item& item = state.items[order[end].item];
        if (item.device) break;
        // Ordinary patches share a single `ObjectData`, hence the equal lights and flags. Effects
        // carry theirs in `EffectData` instead.
        if (effect ? !effects->add(item)
                   : item.material != first.material ||
                         state.objects[item.object].lights != state.objects[first.object].lights)
            break;
        const auto from = state.indices.begin() + static_cast<std::ptrdiff_t>(item.firstIndex);
        // Indices are copied in sorted order, which makes the batch one contiguous range. They
        // already refer to the shared vertex array and need no adjustment.
        state.patchIndices.insert(state.patchIndices.end(), from, from + item.indexCount);
    }
    draw.indexCount = static_cast<std::uint32_t>(state.patchIndices.size()) - draw.firstIndex;
    if (effect)
        effects->finish(draw);
    else
        draw.objects = appendUniforms(state, &object, sizeof(object));
    draws.push_back(draw);
    return end;
}

/// Adjacent items with the same surface are batched into one draw call.
void finish(State& state, std::vector<State::Order>& order, std::vector<Draw>& draws, bool shadow) {
    // Sorting first is what makes batching work: the loop below looks at direct neighbours alone.
    std::sort(order.begin(), order.end());
    for (std::size_t i = 0; i < order.size();) {
        const Item& first = state.items[order[i].item];
        if (!first.device) {
            i = finishPatches(state, order, i, draws);
            continue;
        }
        std::size_t end = i + 1;
        while (end < order.size() && end - i < kObjectsPerDraw &&
               sameSurface(state, first, state.items[order[end].item], shadow)) {
            ++end;
        }
        const std::size_t instances = end - i;
        // Still a row, not yet a byte offset; `placeBones` converts it.
        const std::uint32_t bones =
            first.bones == kNoBones ? kNoBones : boundRow(state.skeletons[first.bones].row);
        Draw draw{first.mesh,
                  first.device,
                  first.firstIndex,
                  first.indexCount,
                  static_cast<std::uint32_t>(instances),
                  reserve(state, instances * sizeof(ObjectData)),
                  bones,
                  first.material,
                  first.mirrored};
        // This pointer holds because nothing in the loop reserves uniforms, which could move the
        // buffer.
        std::byte* to = state.uniforms.data() + draw.objects;
        for (std::size_t k = 0; k < instances; ++k, to += sizeof(ObjectData)) {
            const Item& item = state.items[order[i + k].item];
            ObjectData data = state.objects[item.object];
            if (item.bones != kNoBones)
                data.row0.x = static_cast<float>(state.skeletons[item.bones].row - bones);
            data.lights.x |= fogFlag(state.materials[item.material]);
            std::memcpy(to, static_cast<const void*>(&data), sizeof(data));
        }
        draws.push_back(draw);
        i = end;
    }
}

void describeCamera(State& state) {
    const View& view = state.view;
    const Environment& settings = environment();
    CameraData& c = state.camera;
    const auto color = [](const Color& from) { return glm::vec4(from.r, from.g, from.b, 0); };
    c.worldToClip = view.worldToClip;
    c.eye = {view.position, view.orthographic ? 0 : 1};
    // The time wraps at 36000 to keep its fractions: a float of that size still has steps of about
    // 0.004, and larger values would get coarser.
    c.viewDirection = {view.forward, static_cast<float>(std::fmod(gameTime(), 36000.0))};
    c.skyLight = color(settings.skyLight);
    c.equatorLight = color(settings.equatorLight);
    c.groundLight = color(settings.groundLight);
    c.fogColor = color(settings.fogColor);
    // `color` leaves w at 0, which stands for no fog; the branches set 1 for linear and 2 for
    // exponential squared.
    c.fog = glm::vec4(0);
    if (settings.fog == FogKind::Linear) {
        c.fogColor.w = 1;
        // Storing the inverse range saves a division in the shader. Fog from 20 to 100 gives 1/80
        // = 0.0125, and the minimum of 0.001 avoids dividing by zero when start and end coincide.
        c.fog = {settings.fogEnd, 1 / std::max(settings.fogEnd - settings.fogStart, 0.001f), 0, 0};
    } else if (settings.fog == FogKind::ExponentialSquared) {
        c.fogColor.w = 2;
        c.fog.x = settings.fogDensity;
    }
    c.pixels = {view.width, view.height, 1.0f / static_cast<float>(view.width),
                1.0f / static_cast<float>(view.height)};
    c.depthRange = {view.nearPlane, view.farPlane, 0, 0};

    const ShadowMaps& shadows = state.shadows;
    c.shadow = {shadows.strength, shadows.soft ? 1 : 0,
                shadows.size ? 1.0f / static_cast<float>(shadows.size) : 0, shadows.end};
    for (int i = 0; i < 2; ++i) {
        const ShadowMaps::Map& map = shadows.maps[static_cast<std::size_t>(i)];
        c.shadowMatrices[static_cast<std::size_t>(i)] = map.worldToMap;
        // Soft shadow edges sample further to the sides.
        const float reach = shadows.soft ? 2.2f : 1.2f;
        // Each map has a pair of offsets, scaled by its texel because a coarser map needs more
        // distance against self-shadowing. With a texel of 0.05, a normal bias of 0.4 and soft
        // edges, the first is 0.05 * 2.6 = 0.13.
        c.shadowOffsets[i * 2] = map.texel * (reach + shadows.normalBias);
        c.shadowOffsets[i * 2 + 1] = shadows.bias * 0.4f + map.texel * 0.8f;
    }

    const Material* sky = settings.sky;
    // Without these sky properties, the colours come from the ambient light, with the horizon
    // halfway between sky and equator.
    c.skyTop = sky && sky->has("_SkyTop") ? sky->vector("_SkyTop") : c.skyLight;
    c.skyHorizon =
        sky && sky->has("_SkyHorizon") ? sky->vector("_SkyHorizon") : (c.skyLight + c.equatorLight) * 0.5f;

    for (std::size_t i = 0; i < state.lighting.count(); ++i) {
        c.lightPositions[i] = state.lighting.position(i);
        c.lightColors[i] = state.lighting.color(i);
    }
    // The number of lights travels in the first colour's w. It must follow the loop, which
    // overwrites that component.
    c.lightColors[0].w = static_cast<float>(state.lighting.count());
}

// Needs the final draw lists, sky included, since it writes blocks just for the materials that
// they use.
void writeUniforms(State& state) {
    describeCamera(state);
    state.cameras[0] = appendUniforms(state, &state.camera, sizeof(CameraData));
    // Shadow passes use the same camera data with the map's projection. Without shadows, entries 1
    // and 2 aren't written.
    for (std::size_t i = 0; i < 2 && state.shadows.size; ++i) {
        CameraData sun = state.camera;
        sun.worldToClip = state.shadows.maps[i].worldToClip;
        state.cameras[i + 1] = appendUniforms(state, &sun, sizeof(CameraData));
    }
    // A second version of the camera's block, identical but for this w. `describeCamera` sets it
    // back to 0 next time.
    state.camera.depthRange.w = 1;
    state.cameras[3] = appendUniforms(state, &state.camera, sizeof(CameraData));
    for (const auto* draws : {&state.draws, &state.shadowDraws[0], &state.shadowDraws[1]}) {
        for (const Draw& draw : *draws) {
            ResolvedMaterial& material = state.materials[draw.material];
            // An offset of 0 means not written yet. No material can get that offset, because the
            // camera's block is reserved first. Draws that share a material share its block.
            if (draw.textures || material.uniforms) continue; // effects have their values in their own data
            material.uniforms = appendUniforms(state, material.values.data(), sizeof(material.values));
        }
    }
}

void placeBones(State& state) {
    if (state.skeletons.empty()) return;
    // Rows rise along `skeletonOrder`, so its last skeleton marks the end of all rows.
    const Skeleton& last = state.skeletons[state.skeletonOrder.back()];
    const std::uint32_t at = reserve(state, (last.row + last.count) * sizeof(glm::vec4));
    for (const Skeleton& skeleton : state.skeletons) {
        // Moves rows from the order of collection to their assigned places, which may have gaps
        // where a skeleton was pushed to an aligned row.
        std::memcpy(state.uniforms.data() + at + skeleton.row * sizeof(glm::vec4),
                    static_cast<const void*>(state.boneRows.data() + skeleton.collected),
                    skeleton.count * sizeof(glm::vec4));
    }
    const auto move = [&](std::vector<Draw>& draws) {
        for (Draw& draw : draws) {
            if (draw.bones != kNoBones)
                draw.bones = at + draw.bones * static_cast<std::uint32_t>(sizeof(glm::vec4));
        }
    };
    move(state.draws);
    for (auto& draws : state.shadowDraws) move(draws);
}

/// The sky is drawn after all opaque geometry, which skips occluded pixels, but before transparent geometry.
void addSky(State& state) {
    const Material* sky = environment().sky;
    if (!sky) return;
    static const PropertyOverrides kNone;
    const Ref<Mesh> sphere = shapeMesh(Shape::Sphere);
    MeshDevice& device = MeshDevice::of(*sphere);
    const float size = state.view.farPlane * 1.6f;
    ObjectData data;
    for (int i = 0; i < 3; ++i) {
        // Builds a uniform scale with the camera's position as translation, so the sphere moves
        // along with the camera and its surface is never approached.
        glm::vec4& row = i == 0 ? data.row0 : i == 1 ? data.row1 : data.row2;
        row = glm::vec4(0);
        row[i] = size;
        row.w = state.view.position[i];
    }
    data.lights.x = 255;
    const MeshDevice::Part& part = device.parts()[0];
    const Draw draw{sphere,
                    &device,
                    static_cast<std::uint32_t>(part.firstIndex),
                    static_cast<std::uint32_t>(part.indexCount),
                    1,
                    appendUniforms(state, &data, sizeof(data)),
                    kNoBones,
                    state.materials.indexOf(*sky, kNone),
                    false};
    // The camera is inside the sphere and sees its back faces, which must not be culled.
    state.materials[draw.material].state.cull = Cull::None;
    // If no draw is transparent, the search ends at the end and the sky comes last.
    const auto firstTransparent = std::find_if(state.draws.begin(), state.draws.end(), [&](const Draw& d) {
        return state.materials[d.material].blended || !state.materials[d.material].state.depthWrite;
    });
    state.draws.insert(firstTransparent, draw);
}

// Clearing the vectors keeps their memory for the next frame. `uniforms` isn't cleared; resetting
// `uniformBytes` lets it be overwritten.
void empty(State& state) {
    state.items.clear();
    state.seen.clear();
    state.objects.clear();
    state.boneRows.clear();
    state.skeletons.clear();
    state.vertices.clear();
    state.indices.clear();
    state.patchIndex = 0;
    state.draws.clear();
    state.patchIndices.clear();
    state.effectTextures.clear();
    state.uniformBytes = 0;
    for (auto& casters : state.casters) casters.clear();
    for (auto& draws : state.shadowDraws) draws.clear();
    state.materials.clear(gameTime());
}

void collectAll(State& state, DrawList& list) {
    World& all = world();
    const auto version = [&] { return all.renderers.added() + detail::scene().layerChanges; };
    const int versionBefore = version();
    // If the version is unchanged and no renderer is on a layer of this camera, the walk over all
    // renderers can be skipped.
    if (all.usedLayersVersion == versionBefore && (all.usedLayers & state.view.layerMask) == 0) return;
    std::uint32_t usedLayers = 0;
    for (const Renderer* renderer : all.renderers.all()) {
        const int layer = renderer->object().layer();
        // Noted before any filter, because the result also serves cameras with other layer masks.
        usedLayers |= layerBit(layer);
        if ((state.view.layerMask & layerBit(layer)) == 0 || !renderer->activeAndEnabled()) continue;
        switch (renderer->rendererKind()) {
        case RendererKind::Mesh:
            collect(state, static_cast<const MeshRenderer&>(*renderer), layer);
            break;
        case RendererKind::SkinnedMesh:
            collect(state, static_cast<const SkinnedRenderer&>(*renderer), layer);
            break;
        case RendererKind::Particles:
            // Up to half of a battle's systems are between two bursts.
            if (static_cast<const ParticleSystem&>(*renderer).count() == 0) break;
            [[fallthrough]];
        default: {
            // `DrawList::bounds` returns this during the callback, so it must be set first.
            state.bounds = renderer->worldBounds();
            if (state.bounds.extents == glm::vec3(0) ||
                !passesFor(state, *renderer, state.bounds, layer).any())
                break;
            detail::callBack("draw", const_cast<Renderer&>(*renderer),
                             [&](Component&) { renderer->draw(list); });
            break;
        }
        }
    }
    all.usedLayers = usedLayers;
    // Stores the version from before the walk. If a draw callback adds a renderer or changes a
    // layer, the versions differ and the next camera walks again.
    all.usedLayersVersion = versionBefore;
}

} // namespace

DrawList::DrawList() : _state(std::make_unique<State>()) {}
DrawList::~DrawList() = default;

const View& DrawList::view() const { return _state->view; }
const Bounds& DrawList::bounds() const { return _state->bounds; }
// Counts surfaces in view before batching, without shadows or the sky, whereas `drawCalls` counts
// the batched draws of all passes.
int DrawList::surfaces() const { return _state->surfaces; }
int DrawList::drawCalls() const {
    return static_cast<int>(_state->draws.size() + _state->shadowDraws[0].size() +
                            _state->shadowDraws[1].size());
}

void DrawList::prepare(const Camera& camera) {
    State& state = *_state;
    // The order matters from here on: the view feeds the lights, and both feed the shadow maps;
    // collection tests against all three. Skeleton rows must exist before `finish`, and the sky
    // needs the finished list to find its place.
    empty(state);
    state.view = View::of(camera);
    state.lighting.gather(state.view);
    state.shadows = ShadowMaps::of(state.view, state.lighting.shadowLight());

    collectAll(state, *this);

    state.surfaces = static_cast<int>(state.seen.size());
    placeSkeletons(state);
    finish(state, state.seen, state.draws, false);
    for (std::size_t i = 0; i < 2; ++i) finish(state, state.casters[i], state.shadowDraws[i], true);
    if (camera.clear == Clear::Sky) addSky(state);
    writeUniforms(state);
    placeBones(state);
}

// Reserves space for one patch. Fill the spans before asking for another, which may move the
// arrays, and number the indices from 0 within the patch. Negative counts are treated as 0.
Patch DrawList::patch(int vertices, int indices) {
    State& state = *_state;
    const std::size_t firstVertex = state.vertices.size();
    state.patchIndex = state.indices.size();
    state.patchVertex = static_cast<std::uint32_t>(firstVertex);
    state.vertices.resize(firstVertex + static_cast<std::size_t>(std::max(vertices, 0)));
    state.indices.resize(state.patchIndex + static_cast<std::size_t>(std::max(indices, 0)));
    return {std::span(state.vertices).subspan(firstVertex),
            std::span(state.indices).subspan(state.patchIndex)};
}

std::span<Vertex> DrawList::quads(int count) {
    const Patch storage = patch(count * 4, count * 6);
    std::uint32_t corner = 0;
    for (std::size_t i = 0; i < storage.indices.size(); corner += 4) {
        // Two triangles share the diagonal from corner 0 to 3, so callers must put corners 0 and 3
        // opposite each other. The second quad gets 4, 6, 7, 4, 7, 5.
        for (const std::uint32_t k : {0u, 2u, 3u, 0u, 3u, 1u}) storage.indices[i++] = corner + k;
    }
    return storage.vertices;
}

void DrawList::add(const Renderer& renderer, const Bounds& bounds, const PatchOptions& options) {
    State& state = *_state;
    const auto& materials = renderer.materials();
    const auto index = static_cast<std::size_t>(std::max(options.material, 0));
    const Material* material = index < materials.size() ? materials[index].get() : nullptr;
    // Returning here leaves the patch pending, so a later call with a usable material can still
    // submit it.
    if (!material || state.indices.size() == state.patchIndex) return;
    // Turns the patch's own numbering into positions in the shared array: with its first vertex at
    // 100, index 3 becomes 103.
    if (state.patchVertex) {
        for (std::size_t i = state.patchIndex; i < state.indices.size(); ++i)
            state.indices[i] += state.patchVertex;
    }
    const int layer = renderer.object().layer();
    const Passes passes = passesFor(state, renderer, bounds, layer);
    Item item{};
    item.firstIndex = static_cast<std::uint32_t>(state.patchIndex);
    item.indexCount = static_cast<std::uint32_t>(state.indices.size() - state.patchIndex);
    item.firstVertex = state.patchVertex;
    // The patch is taken to extend to the end of the vertices, so it must be added before the next
    // one is begun.
    item.vertexCount = static_cast<std::uint32_t>(state.vertices.size()) - state.patchVertex;
    item.bones = kNoBones;
    // The identity matrix means that patch vertices are expected in world space.
    item.object =
        addObject(state, renderer, bounds, layer, passes.seen, glm::mat4(1), options.soft ? kSoft : 0);
    item.material = state.materials.indexOf(*material, renderer.overrides());
    // A caller may give its own sort distance, for instance to order patches that share a centre.
    addItem(state, passes, item, options.distance.value_or(state.view.distance(bounds.center)));
    state.patchIndex = state.indices.size(); // a second call without a new patch adds nothing
}

} // namespace eng::gfx
