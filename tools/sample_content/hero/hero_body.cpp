/*
 * Models the hero's body and head as blended distance fields, turns them into meshes, and gives
 * the vertices texture coordinates and bone weights. The part number stored with each shape is a
 * Limb cast to int; it later selects the UV region in AreaOf and the bone chain in WeightOf.
 * HeroHead keeps one shared head model, which the head mesh and the face patches both sample, so
 * the patches lie on the same surface. Skinned attaches the full bone list that the weights index.
 */
#include "tools/sample_content/hero/hero_body.h"

#include "engine/space.h"
#include "tools/sample_content/hero/hero_skeleton.h"

#include <algorithm>
#include <cmath>

namespace sample {

namespace {

SdfModel MakeHead() {
    SdfModel head;
    head.Blend(0.09f).Part(static_cast<int>(Limb::Head));
    head.Ball({0, 1.06f, -0.015f}, {0.19f, 0.182f, 0.178f});
    head.Ball({0, 0.985f, 0.012f}, {0.172f, 0.122f, 0.158f});
    return head;
}

SdfModel MakeBody() {
    SdfModel body;
    body.Blend(0.035f).Part(static_cast<int>(Limb::Torso));
    body.Limb({0, 0.735f, -0.005f}, 0.07f, {0, 0.88f, -0.015f}, 0.052f);
    body.Ball({0, 0.655f, 0}, {0.108f, 0.1f, 0.082f});
    body.Ball({0, 0.535f, 0}, {0.096f, 0.11f, 0.082f});
    // A turned-down collar up to the chin, and the jacket's hem flares like a bell.
    body.Blend(0.025f).Field(
        [](const glm::vec3& p) {
            const float radius = glm::length(glm::vec2(p.x, p.z * 1.08f));
            const float y = eng::clampLow(p.y, 0.352f, 0.52f);
            // The wall's radius shrinks from 0.136 at the hem to 0.136 - 0.062 = 0.074 at y =
            // 0.52. y must be limited to that range first, since pow with a fractional exponent
            // gives NaN for a negative base.
            const float wall = 0.136f - 0.062f * std::pow((y - 0.352f) / 0.168f, 0.8f);
            return glm::length(glm::vec2(std::max(radius - wall, 0.0f), p.y - y)) - 0.014f +
                   std::min(std::max(radius - wall, std::fabs(p.y - 0.436f) - 0.084f), 0.0f);
        },
        {-0.17f, 0.32f, -0.17f}, {0.17f, 0.54f, 0.17f});
    body.Blend(0.02f).Ring({0, 0.806f, -0.008f}, 0.061f, 0.029f, {-10, 0, 0});
    for (const float side : {-1.0f, 1.0f}) {
        const auto at = [&](float x, float y, float z) { return glm::vec3(side * x, y, z); };
        body.Blend(0.045f).Part(static_cast<int>(Limb::Arm));
        body.Strand({at(0.085f, 0.695f, 0), at(0.16f, 0.717f, 0), at(0.28f, 0.72f, 0), at(0.372f, 0.72f, 0)},
                    {0.044f, 0.043f, 0.041f, 0.046f});
        body.Blend(0.008f).Part(static_cast<int>(Limb::Hand));
        body.Ring(at(0.418f, 0.72f, 0), 0.037f, 0.0135f, {0, 0, 90});
        body.Blend(0.018f).Ball(at(0.47f, 0.718f, 0.002f), {0.052f, 0.037f, 0.045f});
        body.Limb(at(0.452f, 0.715f, 0.035f), 0.017f, at(0.478f, 0.715f, 0.062f), 0.0135f);

        body.Blend(0.02f).Part(static_cast<int>(Limb::Leg));
        body.Strand({at(0.064f, 0.35f, 0), at(0.072f, 0.18f, 0.004f), at(0.073f, 0.148f, 0)},
                    {0.062f, 0.053f, 0.051f});
        body.Blend(0.008f).Part(static_cast<int>(Limb::Foot));
        body.Ring(at(0.074f, 0.122f, -0.002f), 0.043f, 0.0145f);
        body.Blend(0.03f).Limb(at(0.074f, 0.1f, -0.004f), 0.048f, at(0.075f, 0.05f, 0), 0.05f);
        body.Ball(at(0.078f, 0.036f, 0.04f), {0.057f, 0.05f, 0.082f});
    }
    // Soles are flat.
    body.Blend(0.008f).Subtract().Field([](const glm::vec3& p) { return p.y - 0.002f; }, {}, {});
    return body;
}

/// Wraps once around an axis, with 0.5 at the front; seen from outside, the texture is not mirrored.
float Around(float left, float front) { return 0.5f + std::atan2(left, front) / eng::kTwoPi; }

// from may exceed to, which flips the direction: the head runs from 1.245 down to 0.86, so its top
// gives 0 and its bottom 1. Values beyond either end stay at the region's edge.
float Fraction(float from, float to, float x) { return eng::clamp01((x - from) / (to - from)); }

/// A point's coordinates around and along its limb.
glm::vec2 LimbUv(int part, const glm::vec3& p) {
    const Limb limb = static_cast<Limb>(part);
    const SkinArea& area = AreaOf(limb);
    const bool arm = limb == Limb::Arm || limb == Limb::Hand, leg = limb == Limb::Leg || limb == Limb::Foot;
    const float out = std::fabs(p.x);
    const float around = arm   ? Around(p.y - 0.72f, p.z)
                         : leg ? Around(out - 0.07f, p.z - (limb == Limb::Foot ? 0.02f : 0))
                               : Around(-p.x, p.z);
    return {around, Fraction(area.from, area.to, arm ? out : p.y)};
}

/// The texture distortion around the limb at the midpoint of an edge, in metres.
float LimbUvDistortion(int part, const glm::vec3& a, const glm::vec3& b) {
    const float from = LimbUv(part, a).x, to = LimbUv(part, b).x, middle = LimbUv(part, (a + b) * 0.5f).x;
    // Between u = 0.98 and 0.02 the plain average would be 0.5, half a turn off, and the edge
    // would look hugely distorted.
    if (std::fabs(to - from) > 0.5f) return 0; // across the seam at the back
    const bool trunk = part == static_cast<int>(Limb::Torso) || part == static_cast<int>(Limb::Head);
    // The factors turn a share of one turn into metres: 0.7 is the circumference at a radius of
    // about 0.11, 0.3 at about 0.05.
    return std::fabs(middle - (from + to) * 0.5f) * (trunk ? 0.7f : 0.3f);
}

glm::vec2 TextureUv(int part, const glm::vec2& fraction) {
    // Low mip levels of the skin blend neighbouring regions, so stay away from the border.
    constexpr float kMargin = 0.006f;
    const SkinArea& area = AreaOf(static_cast<Limb>(part));
    const glm::vec2 low(area.left + kMargin, area.top + kMargin),
        high(area.right - kMargin, area.bottom - kMargin);
    return low + (high - low) * fraction;
}

/// Bones along a limb; weights blend from one to the next.
struct Chain {
    // At from, this bone has taken over half of the weight; the change is spread over blend,
    // centred there. Links must be listed by rising from.
    struct Link {
        float from;
        const char* bone;
        float blend = 0.03f;
    };
    std::vector<Link> links;

    void Add(eng::BoneWeight& weight, std::size_t& used, float at, float fraction) const {
        for (std::size_t i = 0; i < links.size(); ++i) {
            const auto passed = [&](std::size_t k) {
                return k >= links.size() ? 0.0f
                                         : eng::smoothstep((at - links[k].from) / links[k].blend + 0.5f);
            };
            // A link holds what has passed its start minus what has passed the next one's, so the
            // shares add up to 1. The first link has no start and covers everything before the
            // second.
            const float here = (i == 0 ? 1 : passed(i)) - passed(i + 1);
            if (here * fraction < 0.004f || used == 4) continue;
            weight.bone[used] = static_cast<std::uint16_t>(HeroBoneIndex(links[i].bone));
            weight.weight[used++] = here * fraction;
        }
    }
};

eng::BoneWeight WeightOf(Limb limb, const glm::vec3& p) {
    const bool left = p.x < 0;
    const Chain spine{{{0, "back_a"}, {0.5f, "back_b"}, {0.6f, "chest"}, {0.765f, "neck"}, {0.84f, "head"}}};
    const Chain arm{{{0, left ? "shoulder_l" : "shoulder_r"},
                     {0.135f, left ? "arm_l" : "arm_r", 0.09f},
                     {0.28f, left ? "elbow_l" : "elbow_r"},
                     {0.425f, left ? "hand_l" : "hand_r"}}};
    const Chain leg{{{-1, "hip"},
                     {-0.325f, left ? "leg_l" : "leg_r"},
                     {-0.18f, left ? "knee_l" : "knee_r"},
                     {-0.085f, left ? "ankle_l" : "ankle_r"}}};
    eng::BoneWeight weight{{}, {0, 0, 0, 0}};
    std::size_t used = 0;
    const float out = std::fabs(p.x);
    if (limb == Limb::Leg || limb == Limb::Foot) {
        const float toes = limb == Limb::Foot ? eng::smoothstep((p.z - 0.075f) / 0.03f + 0.5f) : 0;
        leg.Add(weight, used, -p.y, 1 - toes);
        if (toes > 0 && used < 4) {
            weight.bone[used] = static_cast<std::uint16_t>(HeroBoneIndex(left ? "toe_l" : "toe_r"));
            weight.weight[used] = toes;
        }
    } else {
        // The shoulder lies where arm and chest blend into each other.
        const float arms = p.y > 0.6f ? eng::smoothstep((out - 0.075f) / 0.05f) : 0;
        // At out = 0.1 and p.y = 0.72, arms is 0.5: the chest gets 0.5, the shoulder about 0.48
        // and the arm about 0.02. Either chain blends at most two bones at one point, so the four
        // slots suffice.
        if (arms > 0) arm.Add(weight, used, out, arms);
        if (arms < 1) spine.Add(weight, used, p.y, 1 - arms);
    }
    float sum = 0;
    for (const float fraction : weight.weight) sum += fraction;
    // Shares below 0.004 were dropped, so the rest is scaled back to a total of 1.
    for (float& fraction : weight.weight) fraction /= sum;
    return weight;
}

MeshFile Skinned(Shape shape) {
    MeshFile mesh;
    mesh.bones = HeroBoneNames();
    mesh.pieces.emplace_back();
    mesh.pieces.back().shape = std::move(shape);
    return mesh;
}

} // namespace

// Rows follow the order of Limb, whose value is the index.
const SkinArea& AreaOf(Limb limb) {
    static constexpr SkinArea kAreas[] = {
        {0, 0, 1, 0.30f, 1.245f, 0.86f},       {0, 0.30f, 1, 0.62f, 0.85f, 0.335f},
        {0, 0.62f, 0.25f, 1, 0.10f, 0.42f},    {0.25f, 0.62f, 0.5f, 1, 0.405f, 0.525f},
        {0.5f, 0.62f, 0.75f, 1, 0.34f, 0.12f}, {0.75f, 0.62f, 1, 1, 0.14f, 0}};
    return kAreas[static_cast<std::size_t>(limb)];
}

const SdfModel& HeroHead() {
    static const SdfModel head = MakeHead();
    return head;
}

// Replaces any weights the shape had: every vertex gets full weight on this bone, which must exist
// in the skeleton.
MeshFile OnBone(MeshFile mesh, const char* bone) {
    mesh.bones = HeroBoneNames();
    const auto index = static_cast<std::uint16_t>(HeroBoneIndex(bone));
    for (MeshPiece& piece : mesh.pieces)
        piece.shape.weights.assign(piece.shape.positions.size(), {{index}, {1, 0, 0, 0}});
    return mesh;
}

MeshFile HeroBodyMesh() {
    const SdfModel body = MakeBody();
    DecimationLimits limits;
    limits.drift = LimbUvDistortion;
    SegmentedShape skin = body.TriangulateParts(0.0165f, limits);
    // Weights are pushed in the order of the positions, so index i means the same vertex in both.
    // This has to happen before Mapped gets the shape.
    for (const glm::vec3& p : skin.shape.positions)
        skin.shape.weights.push_back(WeightOf(static_cast<Limb>(body.PartAt(p)), p));
    return Skinned(Mapped(skin, LimbUv, TextureUv));
}

MeshFile HeroHeadMesh() {
    return OnBone(Skinned(Mapped(HeroHead().TriangulateParts(0.019f), LimbUv, TextureUv)), "head");
}

MeshFile FacePatchMesh(const FacePatch& patch) {
    // Large quads are enough, as the head is smooth there; they stay clear of its triangles.
    constexpr float kAbove = 0.0012f;
    const int steps = std::max(eng::roundEven(patch.half * 2 / 0.026f), 2);
    Shape shape;
    for (int row = 0; row <= steps; ++row) {
        for (int column = 0; column <= steps; ++column) {
            const glm::vec2 delta = glm::vec2(column, row) / static_cast<float>(steps) * 2.0f - 1.0f;
            glm::vec3 p(patch.middle + delta * patch.half, 0.25f);
            // Marches from in front of the face along -z until the distance to the head equals
            // kAbove. Each step covers 90 % of what remains, and a negative remainder moves the
            // point back out. The patch must lie within the head's outline, or there is no surface
            // to stop at.
            for (int i = 0; i < 60; ++i) p.z -= (HeroHead().Distance(p) - kAbove) * 0.9f;
            shape.positions.push_back(p);
            shape.normals.push_back(HeroHead().Normal(p));
            shape.uv.emplace_back(0.5f + 2.2f * p.x, patch.v - patch.perMetre * (p.y - patch.middle.y));
        }
    }
    for (int row = 0; row < steps; ++row) {
        for (int column = 0; column < steps; ++column) {
            const auto at = static_cast<std::uint32_t>(row * (steps + 1) + column);
            // With 4 steps the first quad has the corners 0, 1, 6 and 5 and splits into 0, 1, 6
            // and 0, 6, 5, both wound the same way.
            const std::uint32_t above = at + steps + 1;
            for (const std::uint32_t corner : {at, at + 1, above + 1, at, above + 1, above})
                shape.triangles.push_back(corner);
        }
    }
    return OnBone(Skinned(std::move(shape)), "head");
}

} // namespace sample
