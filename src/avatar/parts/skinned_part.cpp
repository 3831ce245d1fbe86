/*
 * Skins an archived mesh onto a character and lets parts of it swing on spring bones.
 * AttachSkinnedMeshPart loads the parsed mesh, then asks for a shared render mesh under a key from
 * KeyOf; the builder it passes along does the skinning and adds the spring weights. For those,
 * RuleFor picks a swing function by mesh id, the function turns a rest-pose position into a bone
 * and a fraction, and BlendBoneWeightWithSecondary works that into the vertex. The animator's
 * DebugSecondaryWeightedVertexCount is shared state that also carries the number of changed
 * vertices out of the builder.
 */
#include "avatar/parts/skinned_part.h"

#include "avatar/parts/shared_meshes.h"
#include "content/archive_store.h"
#include "content/catalogs/name_parts.h"
#include "content/data_manager.h"
#include "engine/space.h"
#include "models/animation/skeleton_animator.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>

namespace lumivex {

namespace {

/// Vertices bound to bones that the skeleton lacks follow the head or the hip.
int FallbackBone(std::string_view id, const BoneRig& rig) {
    for (const std::string_view part : {"/head/", "head01", "eye", "mouth", "nose"}) {
        if (Contains(id, part)) return rig.HeadBoneIndex;
    }
    return 2;
}

float Between(float low, float high, float t) { return low + (high - low) * t; }

/// A spring bone and its weight on one vertex.
struct Swing {
    int bone = 0;
    // The spring's share of the vertex. At 0 the vertex stays rigid, which is what a rule means by
    // returning {}.
    float fraction = 0;
};

/// How strongly each kind of part follows its spring, by rest-pose position: y up, +z the front.
namespace swings {

/// 0 in the middle of the head, 1 at its surface.
float HeadDepth(const glm::vec3& p) {
    // Divides the offset from the head's centre by the half-axes of an ellipsoid, so a length of 1
    // lies on its surface. Points further out count as 1.
    const glm::vec3 q = (p - glm::vec3(0, 1.05f, -0.01f)) / glm::vec3(0.175f, 0.205f, 0.195f);
    return eng::smoothstep(std::min(glm::length(q), 1.0f));
}

Swing Hair(const glm::vec3& p) {
    const float f = p.y - 1.05f, z = p.z + 0.01f;
    // Runs from 0.95 * 0.56 = 0.53 in the middle to 1.52 * 0.56 = 0.85 at the surface; the blend
    // later caps it at 0.8.
    float fraction = Between(0.95f, 1.52f, HeadDepth(p)) * 0.56f;
    const bool overFace = z > 0.08f && f > -0.1f && f < 0.2f && std::fabs(p.x) < 0.15f;
    // Leaves 0.08 to 0.13, so strands in front of the face stay almost fixed to the head.
    if (overFace) fraction *= 0.15f;
    return {BoneRig::SecondaryHairTipBoneIdx, fraction};
}

Swing Helmet(const glm::vec3& p) {
    const float f = p.y - 1.05f, z = p.z + 0.01f;
    const float tip = f > 0.24f ? Between(0.24f, 0.46f, eng::smoothstep(f)) * 0.56f : 0;
    const float neck = z < -0.16f || f < -0.18f ? Between(1.08f, 1.55f, HeadDepth(p)) * 0.58f : 0;
    // Where both zones apply, the neck wins: it gives at least 1.08 * 0.58 = 0.63, the tip at most
    // 0.46 * 0.56 = 0.26. The rest of the helmet gets 0.
    return {BoneRig::SecondaryHatTipBoneIdx, std::max(tip, neck)};
}

Swing HeadTrinket(const glm::vec3& p) {
    // Only what lies beyond the sides, below or behind the head swings. It uses the same bone as
    // the hair, so both move together.
    const bool outside = std::fabs(p.x) > 0.18f || p.y - 1.05f < -0.17f || p.z + 0.01f < -0.14f;
    return {BoneRig::SecondaryHairTipBoneIdx, outside ? Between(1, 1.5f, HeadDepth(p)) * 0.6f : 0};
}

Swing Cape(const glm::vec3& p) {
    // Keeps the front and the upper part rigid. At z -0.12, a vertex at y 0.7 is held by the
    // second test, while one at y 0.6 passes both and swings.
    if ((p.y >= 0.5f && p.z >= -0.105f) || (p.y > 0.66f && p.z > -0.14f)) return {};
    return {BoneRig::SecondaryCapeBackBoneIdx,
            eng::clampLow(Between(0.54f, 0.26f, eng::smoothstep(p.y)) * 0.64f, 0.0f, 0.66f)};
}

int HemBone(const glm::vec3& p, float backWidth, float backFrom) {
    // The back strip must be tested first, because the split into left and right below covers
    // every x.
    if (std::fabs(p.x) < backWidth && p.z < backFrom) return BoneRig::SecondaryHemBackBoneIdx;
    return p.x < 0 ? BoneRig::SecondaryHemLBoneIdx : BoneRig::SecondaryHemRBoneIdx;
}

Swing Skirt(const glm::vec3& p) {
    if (p.y >= 0.385f) return {};
    return {HemBone(p, 0.11f, -0.045f), Between(0.385f, 0.15f, eng::smoothstep(p.y)) * 0.68f};
}

Swing BodyHem(const glm::vec3& p) {
    constexpr float low = 0.33f, high = 0.45f;
    const float radius = std::sqrt(p.x * p.x + p.z * p.z);
    if (p.y < low || p.y > high || radius <= 0.13f) return {};
    // Half a sine wave: 0 at both ends of the band, 0.71 at y 0.36 and 1 at y 0.39, so the swing
    // fades out towards the rigid body. Even at the peak the fraction is at most 0.185 * 0.26 =
    // 0.048.
    const float bell = std::sin(eng::kPi * eng::clamp01((p.y - low) / (high - low)));
    return {HemBone(p, 0.09f, -0.05f),
            bell * Between(0.13f, 0.185f, eng::smoothstep(std::min(radius, 1.0f))) * 0.26f};
}

} // namespace swings

// A swing function and the vertices it may touch. The default has no function and means that the
// mesh stays rigid.
struct SwingRule {
    Swing (*of)(const glm::vec3&) = nullptr;
    int bone = -1; ///< only vertices whose primary bone is this one
    bool onHead = false;
};

// The first matching folder wins, after case and slashes are unified. Ids that match nothing get
// the empty rule.
SwingRule RuleFor(std::string_view meshId, const BoneRig& rig) {
    const std::string id = eng::lower(eng::replaceAll(meshId, "\\", "/"));
    if (Contains(id, "/head/hair/")) return {swings::Hair, rig.HeadBoneIndex, true};
    if (Contains(id, "/head/helmet/")) return {swings::Helmet, rig.HeadBoneIndex, true};
    if (Contains(id, "/trinket/aboveneck/") || Contains(id, "/trinket/custom/"))
        return {swings::HeadTrinket, rig.HeadBoneIndex, true};
    if (Contains(id, "/trinket/upperbody/")) return {swings::Cape, rig.ChestBoneIndex};
    if (Contains(id, "/trinket/lowerbody/")) return {swings::Skirt, rig.BackABoneIndex};
    if (id.ends_with("/basemodel/body01")) return {swings::BodyHem, rig.BackABoneIndex};
    return {};
}

/// Everything that makes one mesh differ from another.
std::string KeyOf(std::string_view meshId, const BoneRig& rig, const MeshChanges& changes, bool swings) {
    std::string key = eng::lower(meshId);
    // Appends raw bytes with an explicit size, since they may contain zeros. The key is therefore
    // not printable text.
    const auto add = [&](const void* bytes, std::size_t size) {
        key.append(static_cast<const char*>(bytes), size);
    };
    // The flags are stored as floats so that the array has no padding and its bytes depend on the
    // values alone.
    const std::array<float, 3> numbers{changes.PushOut, changes.FrontFaceDecalOnly ? 1.0f : 0.0f,
                                       swings ? 1.0f : 0.0f};
    add(numbers.data(), sizeof(numbers));
    // Three points fully determine the affine UV transform.
    for (const glm::vec2& position : {glm::vec2(0, 0), glm::vec2(1, 0), glm::vec2(0, 1)}) {
        // No transform gives the same bytes as one that changes nothing, so both cases share a
        // mesh.
        const glm::vec2 moved = changes.UvTransform ? changes.UvTransform(position) : position;
        add(&moved, sizeof(moved));
    }
    const auto& poses = rig.SkinnedRendererBindPoses;
    // Hashes the contents rather than the address, so characters with separate but equal skeletons
    // get the same key.
    const std::size_t bones = std::hash<std::string_view>()(
        std::string_view(reinterpret_cast<const char*>(poses.data()), poses.size() * sizeof(glm::mat4)));
    add(&bones, sizeof(bones));
    return key;
}

} // namespace

// Expects the weights with the strongest first, because the fourth slot is overwritten. The cap of
// 0.8 leaves the original bones at least a fifth of the vertex.
eng::BoneWeight BlendBoneWeightWithSecondary(const eng::BoneWeight& weight, int secBoneIdx, float secWeight) {
    secWeight = std::min(secWeight, 0.8f);
    // The negated comparison also catches NaN, which would otherwise spread to all weights.
    if (!(secWeight > 0.004f)) return weight;
    const auto bone = static_cast<std::uint16_t>(secBoneIdx);
    eng::BoneWeight blended = weight;
    const float sum = weight.weight[0] + weight.weight[1] + weight.weight[2];
    // Without noticeable weights to scale, the division by the sum below would fail or explode.
    if (sum <= 0.0001f) {
        blended.bone[0] = bone;
        blended.weight[0] = secWeight;
        blended.weight[1] = 1 - secWeight;
        return blended;
    }
    // Rescales the three so that the total is 1 again. Weights 0.5, 0.3, 0.1, 0.1 with a spring of
    // 0.4 are scaled by 0.6 / 0.9 and become 0.33, 0.2, 0.07 and 0.4.
    for (std::size_t i = 0; i < 3; ++i) blended.weight[i] *= (1 - secWeight) / sum;
    blended.bone[3] = bone;
    blended.weight[3] = secWeight;
    // Restores the descending order, moving bones along with their weights. The example ends as
    // 0.4, 0.33, 0.2, 0.07, with the spring bone first.
    for (std::size_t i = 0; i < 3; ++i) {
        for (std::size_t k = i + 1; k < 4; ++k) {
            if (blended.weight[k] <= blended.weight[i]) continue;
            std::swap(blended.weight[i], blended.weight[k]);
            std::swap(blended.bone[i], blended.bone[k]);
        }
    }
    return blended;
}

// Run it once per mesh: a second pass would blend again wherever the original bone is still the
// strongest.
void ApplySecondaryHairAndClothWeights(std::string_view virtualMeshId, eng::Mesh& mesh,
                                       PdeSkeletonAnimator& skel) {
    if (!skel.Rig.HasSecondaryClothRig()) return;
    const SwingRule rule = RuleFor(virtualMeshId, skel.Rig);
    // The head rules measure from a centre at y 1.05, so they only suit meshes that sit at about
    // that height.
    if (!rule.of || rule.bone < 0 || (rule.onHead && mesh.bounds().center.y <= 0.55f)) return;
    const auto& positions = mesh.data().positions;
    std::vector<eng::BoneWeight> weights = mesh.data().weights;
    if (weights.empty() || weights.size() != positions.size()) return;
    int changed = 0;
    for (std::size_t i = 0; i < weights.size(); ++i) {
        if (weights[i].bone[0] != rule.bone) continue;
        const Swing swing = rule.of(positions[i]);
        if (swing.fraction <= 0.008f) continue;
        weights[i] = BlendBoneWeightWithSecondary(weights[i], swing.bone, swing.fraction);
        ++changed;
    }
    if (changed == 0) return;
    mesh.setWeights(std::move(weights), mesh.data().bindPoses);
    skel.DebugSecondaryWeightedVertexCount += changed;
}

eng::Ref<eng::Object> AttachSkinnedMeshPart(eng::Object& characterRoot, PdeSkeletonAnimator& skel,
                                            std::string_view virtualMeshId,
                                            const SkinnedPartOptions& options) {
    const BoneRig& rig = skel.Rig;
    if (virtualMeshId.empty() || rig.BoneTransforms.empty()) return {};
    const auto parsed = LumivexDataManager::Instance()->Archives().LoadParsedMesh(virtualMeshId);
    if (!parsed || parsed->Submeshes.empty()) return {};
    const std::string_view name = virtualMeshId.substr(virtualMeshId.find_last_of('/') + 1);
    const MeshBinding binding{rig.SkeletonData->NameToIndex, rig.SkinnedRendererBindPoses,
                              FallbackBone(virtualMeshId, rig)};
    const bool swings = options.AllowSecondaryClothWeights && !options.Changes.FrontFaceDecalOnly;
    // Remembered before the build, so that the builder can return just this mesh's share of the
    // counter.
    const int swinging = skel.DebugSecondaryWeightedVertexCount;
    const PartMesh shared = SharedPartMesh(KeyOf(virtualMeshId, rig, options.Changes, swings), [&] {
        const auto mesh = BuildSkinnedRenderMesh(parsed.get(), binding, name, options.Changes);
        if (mesh && swings) ApplySecondaryHairAndClothWeights(virtualMeshId, *mesh, skel);
        return PartMesh{mesh, skel.DebugSecondaryWeightedVertexCount - swinging};
    });
    if (!shared.Mesh) return {};
    // Gives the same total whether or not the builder ran. From 300 with 120 swinging vertices, a
    // build has already raised the counter to 420, and a shared mesh has left it at 300; both end
    // at 420.
    skel.DebugSecondaryWeightedVertexCount = swinging + shared.SwingingVertices;

    const auto part = eng::Object::create(name, &characterRoot);
    // The paint is not in the mesh key because it only affects these materials, which are made for
    // each part. Differently coloured heroes can thus share the mesh.
    const auto renderer =
        part->add<eng::SkinnedRenderer>(shared.Mesh, MakePartMaterials(*parsed, options.Paint));
    renderer->setBones(rig.SkinnedRendererBones);
    renderer->setRootBone(rig.Bone(rig.BoneCount() > 2 ? 2 : 0));
    renderer->setUpdateOffScreen(true);
    return part;
}

} // namespace lumivex
