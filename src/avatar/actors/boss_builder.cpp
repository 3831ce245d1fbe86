/*
 * Builds a boss or minion from a mesh id. The id is reduced to a boss token, and token, stage and
 * archetype select a model key that names the mesh, the skeleton and, if available, the clip set.
 * With a working skeleton the actor gets an animator, a skinned mesh, limb weapons and perhaps a
 * wing, then starts its entrance. Otherwise it is just a static model.
 */
#include "avatar/actors/boss_builder.h"

#include "avatar/parts/rigged_mesh.h"
#include "content/archive_store.h"
#include "content/data_manager.h"
#include "content/formats/parsed_mesh.h"
#include "models/animation/skeleton_animator.h"
#include "models/model_factory.h"

#include <fmt/format.h>

namespace lumivex {

namespace {

constexpr std::string_view kFirstBoss = "boss_01_01";

const ArchiveStore& Archives() { return LumivexDataManager::Instance()->Archives(); }
std::string MeshOf(std::string_view key) {
    return fmt::format("mesh/character/thirdperson/boss/{}/mesh", key);
}
bool HasBoss(std::string_view key) { return Archives().HasPdeEntry(MeshOf(key) + ".mesh.cache"); }
// The idle clip stands for the whole set: a set without it is not used.
bool HasIdle(std::string_view clipSet) { return Archives().HasPdeEntry(WeaponClipPath(clipSet, "stdidle")); }

/// "boss_02_01" of "mesh/character/thirdperson/boss/boss_02_01/mesh".
std::string TokenOf(std::string_view meshId) {
    const std::vector<std::string> parts = eng::split(eng::lower(NormalArchivePath(meshId)), '/');
    // The token is the fifth part of the path, after "boss". Any other path, an empty one
    // included, yields the first boss.
    return parts.size() > 4 && parts[3] == "boss" ? parts[4] : std::string(kFirstBoss);
}

// An override of 1 or 2 counts only if its mesh exists; otherwise the boss decides, as with -1.
// Boss "boss_04_01" at stage 2 gets the second minion, at stage 3 the first.
std::string MinionKey(std::string_view token, int stage, int archetype) {
    constexpr const char *first = "boss01_001_monster_01", *second = "boss02_001_monster_01",
                         *third = "boss03_001_monster_01";
    if (archetype == 0) return first;
    if (archetype == 1 && HasBoss(second)) return second;
    if (archetype == 2 && HasBoss(third)) return third;
    const bool evenFourth = token.starts_with("boss_04") && stage % 2 == 0;
    if ((token.starts_with("boss_02") || evenFourth) && HasBoss(second)) return second;
    if (token.starts_with("boss_03") && HasBoss(third)) return third;
    return first;
}

// The first boss has three looks, for stages 1, 2 and 3 upward. Others switch once: "boss_02_01"
// becomes "boss_02_02" from stage 2. If that mesh does not exist, the token itself is kept.
std::string BossKey(const std::string& token, int stage) {
    std::string key = token;
    if (token.starts_with("boss_01"))
        key = stage > 2 ? "boss_01_03" : stage == 2 ? "boss_01_02" : kFirstBoss;
    else if (stage > 1 && token.size() > 3 && token.ends_with("_01"))
        key = token.substr(0, token.size() - 3) + "_02";
    return HasBoss(key) ? key : token;
}

// Returns false if the mesh is absent, empty or cannot be attached; the caller then falls back to
// a static model.
bool AddSkinnedMesh(eng::Object& root, const PdeSkeletonAnimator& animator, const std::string& key) {
    const auto parsed = LumivexDataManager::Instance()->Archives().LoadParsedMesh(MeshOf(key));
    if (!parsed || parsed->Submeshes.empty()) return false;
    const auto body = AttachRiggedMesh(root, animator, *parsed, MakeOwnMaterials(*parsed), key);
    if (body) body->setName("BossSkinnedMesh");
    return body;
}

void AddStaticModel(eng::Object& root, const std::string& key) {
    if (const auto model = InstantiateModel(MeshOf(key))) model->setParent(&root, eng::Keep::Local);
}

/// The first boss grows wings with its stages.
void AddStageWing(eng::Object& root, const PdeSkeletonAnimator& animator, int stage) {
    const std::string path = fmt::format(
        "mesh/character/thirdperson/avatar/indie/wing/mesh_wing{}_indie_lod0", stage > 2 ? 20 : 19);
    const auto wing = Archives().HasPdeEntry(path + ".mesh.cache") ? InstantiateModel(path) : nullptr;
    if (!wing) return;
    const BoneRig& rig = animator.Rig;
    // Tries the back bone, then the chest, then bone 1, and keeps the root if there is none of
    // these.
    eng::Object* parent = &root;
    if (eng::Object* back = rig.Bone(rig.SkeletonData->BoneIndex("back_b")))
        parent = back;
    else if (eng::Object* chest = rig.Bone(rig.SkeletonData->BoneIndex("chest")))
        parent = chest;
    else if (rig.BoneCount() > 1)
        parent = rig.Bone(1);
    wing->setName("BossStageWing");
    wing->setParent(parent, eng::Keep::Local);
    wing->setLocalScale(1.45f);
}

} // namespace

BuiltActor BuildAnimatedBossOrMonster(std::string_view meshId, int bossStage, bool isMonsterMinion,
                                      int minionArchetypeOverride) {
    const std::string token = TokenOf(meshId);
    const std::string key =
        isMonsterMinion ? MinionKey(token, bossStage, minionArchetypeOverride) : BossKey(token, bossStage);
    std::string skeleton = fmt::format("skeleton/{}.skel.cache", key);
    // Later stages of the first boss may lack a skeleton of their own and then share that of its
    // first stage.
    if (!Archives().HasPdeEntry(skeleton) && key.starts_with("boss_01"))
        skeleton = fmt::format("skeleton/{}.skel.cache", kFirstBoss);

    BuiltActor actor;
    actor.Root = eng::Object::create(isMonsterMinion ? "MonsterMinion" : "BossActor");
    eng::Object& root = *actor.Root;
    const auto animator = root.add<PdeSkeletonAnimator>();
    if (!animator->InitializeFromPde(skeleton)) {
        // Removing the animator leaves actor.Animator null, which tells the owner that nothing can
        // be animated. Wing, weapons and clips are skipped, as they need the rig.
        eng::destroy(animator.get());
        AddStaticModel(root, key);
        return actor;
    }
    actor.Animator = animator;
    // Prefers the model's own clips, then those of the boss it came from, then the first boss's.
    // It must be set before a state is played below.
    animator->WeaponAnimSet = HasIdle(key) ? key : HasIdle(token) ? token : std::string(kFirstBoss);
    if (!AddSkinnedMesh(root, *animator, key)) AddStaticModel(root, key);
    animator->PlayWeaponState("stdidle");
    if (!isMonsterMinion && key.starts_with("boss_01") && bossStage > 1)
        AddStageWing(root, *animator, bossStage);
    AttachBossOrMonsterLimbWeapons(&root, animator, key, bossStage, isMonsterMinion);
    // The entrance runs as a full-body overlay above the idle started earlier. The small step
    // advances the animation once before the owner gets the actor.
    animator->TriggerActionOverlay("stdborn", {.fullBody = true});
    animator->StepAnimation(0.02f);
    return actor;
}

} // namespace lumivex
