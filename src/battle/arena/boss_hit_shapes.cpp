/*
 * Turns a boss's skeleton into three lists of spheres and answers rays, plate positions and aim
 * points from them. `EnsureBossPartHitboxesCached` lets `SphereBuilder` fill the lists, which live
 * in the actor itself, and the public queries call it before they read them. The spheres are
 * stored relative to bones and brought into the world at each query, so they follow the model
 * without a rebuild. Where spheres give no answer, rays and the plate position fall back to the
 * bounds of the model's meshes.
 */
#include "battle/arena/boss_hit_shapes.h"

#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "engine/geometry.h"
#include "engine/render.h"
#include "engine/text.h"

#include <algorithm>
#include <initializer_list>
#include <limits>
#include <string>

namespace lumivex {

namespace {

using Names = std::initializer_list<std::string_view>;
using Spheres = std::vector<BossBoneHitSphere>;

// Infinity lets a miss take part in `std::min` and in the comparisons of `EvaluateBossPartRayHit`
// without a flag of its own.
constexpr float kNoHit = std::numeric_limits<float>::infinity();
/// A better part that the ray enters this little behind a worse one still counts.
constexpr float kBetterPartSlack = 0.35f;

/// Which bones a rule takes, by their lower-case names.
struct BonePattern {
    // Write these in lower case: `Matches` compares them as they stand with names that were
    // lowered. `Find` lowers its names itself.
    Names StartsWith, Contains, Equals;

    bool Matches(const std::string& name) const {
        return std::ranges::any_of(StartsWith, [&](auto start) { return name.starts_with(start); }) ||
               std::ranges::any_of(Contains, [&](auto part) { return name.find(part) != name.npos; }) ||
               std::ranges::any_of(Equals, [&](auto whole) { return name == whole; });
    }
};

/// Lays out the spheres of one boss on the bones that its model has.
class SphereBuilder {
public:
    // Needs a boss with a root. The builder keeps references to the root and to the actor's lists,
    // so it must not outlive the actor.
    explicit SphereBuilder(const BotActor& boss)
        : _root(*boss.Root), _weakPoints(boss.BossWeakpointSpheres), _body(boss.BossDamageSpheres),
          _armor(boss.BossArmorSpheres) {
        _root.forSubtree([&](eng::Object& bone) { _bones.push_back({&bone, eng::lower(bone.name())}); });
    }

    void Build(BossFamily family) {
        _weakPoints.clear();
        _body.clear();
        _armor.clear();
        switch (family) {
        case BossFamily::HeatSlayer:
            BuildHeatSlayer();
            break;
        case BossFamily::EnergyCore:
        case BossFamily::DepotLeader:
            BuildEnergyCore();
            break;
        case BossFamily::LavaLord:
            BuildLavaLord();
            break;
        case BossFamily::DurableSlayer:
            BuildDurableSlayer();
            break;
        }
        // Every boss ends up with armor. Where no bone gave any, two spheres go 1.85 to either
        // side and 1.15 below the first body sphere's bone, or the root if there is no body
        // sphere.
        if (!_armor.empty()) return;
        eng::Object* anchor = _body.empty() ? &_root : _body.front().Bone.get();
        for (const float side : {-1.0f, 1.0f}) Add(_armor, anchor, 1.25f, {1.85f * side, -1.15f, 0.25f});
    }

private:
    struct Bone {
        eng::Object* Object;
        std::string Name;
    };

    void BuildHeatSlayer() {
        eng::Object* body = Find({"body_up", "chest", "spine"});
        // If no head or neck is found, the sphere goes 3.15 above the body bone, and if that is
        // missing too, 3.15 above the root.
        AddOr(_weakPoints, Find({"head", "Bip01 Head", "neck"}), 1.35f, body, {0, 3.15f, 0.35f});
        AddOr(_body, body, 1.55f, nullptr, {0, 2.05f, 0});
        Add(_body, Find({"LArm02", "LArm01", "LArm", "arm_l"}), 1.3f);
        Add(_body, Find({"RArm02", "RArm01", "RArm", "arm_r"}), 1.3f);
        Add(_armor, Find({"chilun_01", "chilun01"}), 1.45f);
        Add(_armor, Find({"chilun_02", "chilun02"}), 1.45f);
        AddAll(_armor, {.Contains = {"thigh", "calf", "foot"}}, 1.15f);
    }

    void BuildEnergyCore() {
        eng::Object* body = Find({"body_up02", "body_up", "hat02", "chest", "body"});
        AddOr(_weakPoints, Find({"hat04", "hat03", "head"}), 1.5f, body, {0, 3.3f, 0});
        AddOr(_body, body, 1.7f, nullptr, {0, 2.1f, 0});
        Add(_body, Find({"hat02", "hat01"}), 1.45f);
        AddAll(_body, {.StartsWith = {"larm", "rarm"}}, 1.35f);
        // Names in one pattern are alternatives: a bone that satisfies a single entry of any of
        // the three lists is taken.
        AddAll(_armor, {.Contains = {"body_down", "_leg"}, .Equals = {"hlt", "hrt", "hmt"}}, 1.55f);
    }

    void BuildLavaLord() {
        eng::Object* body = Find({"chest", "body_up", "body"});
        AddOr(_weakPoints, Find({"head", "neck"}), 1.85f, body, {0, 3.85f, 0.35f});
        // `AddOr` would drop the offset on a bone that exists. Here the sphere is shifted in both
        // cases, by a small step from the bone or a large one from the root, so `Add` is called
        // directly.
        Add(_body, body ? body : &_root, 1.75f,
            body ? glm::vec3(0, 0.25f, 0.65f) : glm::vec3(0, 2.35f, 0.45f));
        AddAll(_body, {.StartsWith = {"arma"}}, 1.4f);
        Add(_armor, Find({"board_L"}), 2.0f);
        Add(_armor, Find({"board_R"}), 2.0f);
        AddAll(_armor, {.StartsWith = {"armb"}, .Contains = {"thigh", "calf"}}, 1.45f);
    }

    void BuildDurableSlayer() {
        eng::Object* body = Find({"body_up02", "body_up", "chest"});
        AddOr(_weakPoints, Find({"body_up_front01", "head"}), 1.65f, body, {0, 2.55f, 1.25f});
        AddOr(_body, body, 1.75f, nullptr, {0, 2.25f, 0});
        AddAll(_body, {.StartsWith = {"larm", "rarm", "armh"}, .Equals = {"hlt", "hmt", "hrt"}}, 1.45f);
        AddAll(_armor, {.StartsWith = {"fl", "fr", "bl", "br"}, .Contains = {"leg", "calf"}}, 1.5f);
        Add(_armor, Find({"body", "pelvis"}), 1.65f, {0, -0.35f, -1.75f});
    }

    /// A whole name goes before a part of one, an earlier name before a later one.
    eng::Object* Find(Names names) const {
        // The pass over whole names covers the full list before parts are tried. For "body" and
        // "pelvis", a bone named exactly "pelvis" therefore beats one named "body_up". Among bones
        // that fit equally, the first in subtree order wins.
        for (const bool whole : {true, false}) {
            for (const std::string_view name : names) {
                const std::string wanted = eng::lower(name);
                for (const Bone& bone : _bones) {
                    if (whole ? bone.Name == wanted : bone.Name.find(wanted) != std::string::npos)
                        return bone.Object;
                }
            }
        }
        return nullptr;
    }

    static void Add(Spheres& spheres, eng::Object* bone, float radius, const glm::vec3& offset = eng::kZero) {
        // Spheres on one bone with offsets less than 0.2 apart count as the same, and the first
        // keeps its radius. When `BuildEnergyCore` falls back to "hat02" for the body, its sphere
        // of 1.7 stays and the later one of 1.45 is dropped. Only the given list is searched, so a
        // bone can still carry both body and armor.
        const auto sameSphere = [&](const BossBoneHitSphere& known) {
            return known.Bone == bone && eng::distanceSquared(known.LocalOffset, offset) < 0.04f;
        };
        if (bone && std::ranges::none_of(spheres, sameSphere)) spheres.push_back({bone, offset, radius});
    }

    /// On the bone, or where it is missing at an offset from the fallback bone or the root.
    void AddOr(Spheres& spheres, eng::Object* bone, float radius, eng::Object* fallback,
               const glm::vec3& fallbackOffset) const {
        if (bone)
            Add(spheres, bone, radius);
        else
            Add(spheres, fallback ? fallback : &_root, radius, fallbackOffset);
    }

    void AddAll(Spheres& spheres, const BonePattern& pattern, float radius) const {
        // A bone gets one sphere however many entries it matches, and `Add` skips those that an
        // earlier rule already placed.
        for (const Bone& bone : _bones) {
            if (pattern.Matches(bone.Name)) Add(spheres, bone.Object, radius);
        }
    }

    eng::Object& _root;
    // These are the actor's own lists, so `Build` leaves its result there and has nothing to
    // return.
    Spheres &_weakPoints, &_body, &_armor;
    std::vector<Bone> _bones;
};

// The offset is in the bone's space, so it turns with the bone.
glm::vec3 CenterOf(const BossBoneHitSphere& sphere) { return sphere.Bone->pointToWorld(sphere.LocalOffset); }

float NearestEntry(const BodyRay& ray, const Spheres& spheres, float scale) {
    float nearest = kNoHit;
    for (const BossBoneHitSphere& sphere : spheres) {
        if (!sphere.Bone) continue;
        // The model's scale applies to the sphere alone; the ray's extra radius is already a world
        // distance.
        const float radius = scale * sphere.Radius + ray.ExtraRadius;
        const auto entry = TryRaySphereEntry(ray.Ray, ray.MinDist, ray.MaxDist, CenterOf(sphere), radius);
        nearest = std::min(nearest, entry.value_or(kNoHit));
    }
    return nearest;
}

/// Around the solid parts of the model, without its effects.
std::optional<eng::Bounds> ModelBounds(const eng::Object& root) {
    std::optional<eng::Bounds> all;
    for (const eng::Ref<eng::Renderer>& renderer : root.getAllInSubtree<eng::Renderer>()) {
        const eng::RendererKind kind = renderer->rendererKind();
        // Disabled renderers are left out, so hidden parts don't enlarge the box. If nothing
        // remains, the result is empty, not a box of size zero.
        if (!renderer->enabled()) continue;
        if (kind != eng::RendererKind::Mesh && kind != eng::RendererKind::SkinnedMesh) continue;
        if (all)
            all->include(renderer->worldBounds());
        else
            all = renderer->worldBounds();
    }
    return all;
}

BodyHit HitAt(const BodyRay& ray, float distance, BossPart part) {
    return {.Distance = distance,
            .Point = ray.Ray.at(distance),
            .IsHeadshot = part == BossPart::WeakPoint,
            .Part = part};
}

/// Without a sphere in its way a ray still hits the model's box, whose height tells the part.
std::optional<BodyHit> HitModelBounds(const BodyRay& ray, const eng::Object& root) {
    std::optional<eng::Bounds> box = ModelBounds(root);
    // A box with a diagonal of 0.5 or less is too small to stand for a boss. This is checked
    // before widening, so a large `ExtraRadius` can't make up for it.
    if (!box || eng::lengthSquared(box->size()) <= 0.25f) return std::nullopt;
    box->extents += ray.ExtraRadius;
    const std::optional<float> entry = eng::rayEntry(ray.Ray, *box);
    if (!entry || *entry < ray.MinDist || *entry > ray.MaxDist) return std::nullopt;
    // The share is measured on the widened box. If that reaches from 0 to 10, an entry at 7 or
    // higher is a weak point, one from 2.6 up is body, and anything lower is armor.
    const float height = eng::inverseLerp(box->low().y, box->high().y, ray.Ray.at(*entry).y);
    if (height >= 0.7f) return HitAt(ray, *entry, BossPart::WeakPoint);
    return HitAt(ray, *entry, height >= 0.26f ? BossPart::Body : BossPart::Armor);
}

} // namespace

void EnsureBossPartHitboxesCached(const BattleState& state, const BotActor& boss) {
    if (!boss.IsBoss || !boss.Root) return;
    const BossFamily family = ResolveActiveBossFamilyIndex(*state.Setup);
    const bool canBeHurt = !boss.BossWeakpointSpheres.empty() || !boss.BossDamageSpheres.empty();
    // A change of family forces a rebuild, and so do empty weak point and body lists, whatever the
    // flag says. Armor alone doesn't count as built.
    if (boss.BossHitboxesCached && boss.BossFamilyCached == static_cast<int>(family) && canBeHurt) return;
    boss.BossHitboxesCached = true;
    boss.BossFamilyCached = static_cast<int>(family);
    SphereBuilder(boss).Build(family);
}

std::optional<BodyHit> EvaluateBossPartRayHit(const BattleState& state, const BodyRay& anyRay,
                                              const BotActor& boss) {
    if (!boss.IsBoss || !boss.IsPresent() || anyRay.MaxDist <= anyRay.MinDist) return std::nullopt;
    EnsureBossPartHitboxesCached(state, boss);
    const BodyRay ray = anyRay.Normalized();
    // The floor of 0.85 keeps the spheres of a boss that is scaled down from shrinking any
    // further.
    const float scale = std::max(boss.Root->localScale().y, 0.85f);
    const float weakPoint = NearestEntry(ray, boss.BossWeakpointSpheres, scale);
    const float body = NearestEntry(ray, boss.BossDamageSpheres, scale);
    const float armor = NearestEntry(ray, boss.BossArmorSpheres, scale);

    const float vulnerable = std::min(weakPoint, body);
    // Armor wins only when it lies more than the slack in front. With body at 10, armor at 9.6
    // stops the ray, while armor at 9.7 lets it through to the body. If everything was missed,
    // infinity isn't greater than infinity, and the next line handles it.
    if (vulnerable > armor + kBetterPartSlack) return HitAt(ray, armor, BossPart::Armor);
    if (vulnerable == kNoHit) return HitModelBounds(ray, *boss.Root);
    // The same slack favors the weak point over the body: at 10.3 it still beats a body entry at
    // 10.
    if (weakPoint <= body + kBetterPartSlack) return HitAt(ray, weakPoint, BossPart::WeakPoint);
    return HitAt(ray, body, BossPart::Body);
}

glm::vec3 GetBossLiveOverheadWorldPos(const BattleState& state, const BotActor& boss) {
    if (!boss.Root) return eng::kZero;
    EnsureBossPartHitboxesCached(state, boss);
    if (!boss.BossWeakpointSpheres.empty() && boss.BossWeakpointSpheres.front().Bone) {
        const BossBoneHitSphere& head = boss.BossWeakpointSpheres.front();
        return CenterOf(head) + eng::kUp * (head.Radius + 0.65f);
    }
    const std::optional<eng::Bounds> box = ModelBounds(*boss.Root);
    // `extents` is half the size, so this is 0.45 above the top of the box. A tiny box is passed
    // over in favor of the actor's `HitHeight`.
    if (box && eng::lengthSquared(box->size()) > 0.2f)
        return box->center + eng::kUp * (box->extents.y + 0.45f);
    return boss.Root->position() + eng::kUp * (boss.HitHeight + 0.35f);
}

BossAimPoint GetClosestBossVulnerablePoint(const BattleState& state, const BotActor& boss,
                                           const glm::vec3& fromPos) {
    // Without a root the caller gets its own position back, at distance zero.
    if (!boss.Root) return {fromPos};
    EnsureBossPartHitboxesCached(state, boss);
    // This point competes with the spheres: a center replaces it only when strictly nearer to
    // `fromPos`. Otherwise the result is 2.1 above the root, with the part left at body.
    BossAimPoint best{boss.Root->position() + eng::kUp * 2.1f};
    const auto consider = [&](const Spheres& spheres, BossPart part) {
        for (const BossBoneHitSphere& sphere : spheres) {
            if (!sphere.Bone) continue;
            const glm::vec3 center = CenterOf(sphere);
            if (eng::distanceSquared(center, fromPos) < eng::distanceSquared(best.Point, fromPos))
                best = {center, part};
        }
    };
    // Weak points go first, so at equal distance they win over body spheres.
    consider(boss.BossWeakpointSpheres, BossPart::WeakPoint);
    consider(boss.BossDamageSpheres, BossPart::Body);
    return best;
}

} // namespace lumivex
