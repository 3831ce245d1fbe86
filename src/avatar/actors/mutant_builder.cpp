/*
 * Builds the mutants of the zombie mode and the hero who hunts them. A row of a constant table
 * gives weapon, skin, head mesh, clothes and extras. Skin and clothes go into a temporary avatar
 * card for the card dresser, while the head mesh and extras are attached directly afterwards. The
 * skeleton has to be loaded before either step, and the weapon sockets follow it. If the skeleton
 * can't be loaded, the actor still gets its ring, sockets and weapon, but no body and no idle
 * animation.
 */
#include "avatar/actors/mutant_builder.h"

#include "avatar/actors/weapon_mount.h"
#include "avatar/art_folder.h"
#include "avatar/card_dresser.h"
#include "avatar/parts/skinned_part.h"
#include "content/archive_store.h"
#include "content/catalogs/model_catalog.h"
#include "content/data_manager.h"
#include "models/model_factory.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

namespace lumivex {

namespace {

struct Layer {
    const char* name;
    int order;
};
/// Mesh paths are relative to the avatar folder.
struct MutantAppearance {
    const char* weapon;
    const char* skin;
    const char* headMesh; ///< helmet or hair
    // Unused entries keep a null name and are skipped by CardOf, so a row may list fewer than four
    // layers.
    std::array<Layer, 4> dress{};
    // Unused entries stay null and are skipped when the meshes are attached.
    std::array<const char*, 2> extras{};
};

constexpr const char* kMossSkin = "mosszombie_skin";
constexpr const char* kPlainMutantSkin = "jiangshishouling_skin";

// The position of a row is the archetype number, so moving a row changes which mutant that number
// yields. The clamp in the builder takes its upper limit from the size of this table.
constexpr MutantAppearance kMutants[] = {
    {.weapon = "knives_sh04",
     .skin = kPlainMutantSkin,
     .headMesh = "head/helmet/mesh_jiangshishouling_helmet",
     .extras = {"trinket/upperbody/mesh_jiangshishouling_trinket02_lod0",
                "trinket/lowerbody/mesh_jiangshishouling_trinket01_lod0"}},
    {.weapon = "knives_sh02",
     .skin = kMossSkin,
     .headMesh = "head/hair/mesh_jiangshiyuanding_hair_lod0",
     .dress = {{{"shoes/jiangshiyuanding_shoes", 12},
                {"outerwear/jiangshiyuanding_outerwear", 20},
                {"glove/jiangshiyuanding_glove", 28}}},
     .extras = {"trinket/upperbody/mesh_jiangshiyuanding_trinket_lod0"}},
    {.weapon = "knives_sh01",
     .skin = kPlainMutantSkin,
     .headMesh = "head/helmet/mesh_jiangshikg_helmet_lod0",
     .dress = {{{"shoes/jiangshikg_shoes", 12},
                {"outerwear/jiangshikg_outerwear", 20},
                {"glove/jiangshikg_glove", 28}}},
     .extras = {"trinket/upperbody/mesh_jiangshikg_trinket_lod0"}},
    {.weapon = "knives_sh03",
     .skin = kMossSkin,
     .headMesh = "head/helmet/mesh_jiangshiyf_helmet",
     .dress = {{{"outerwear/jiangshiyf_outerwear", 20}}},
     .extras = {"trinket/lowerbody/mesh_jiangshiyf_trinket01_lod0"}},
    {.weapon = "knives_sh05",
     .skin = "langren_skin",
     .headMesh = "head/helmet/mesh_langren_helmet_lod0",
     .extras = {"trinket/upperbody/mesh_langren_trinket_lod0"}},
    {.weapon = "knives_sh06",
     .skin = "langren02_skin",
     .headMesh = "head/helmet/mesh_langren02_helmet_lod0",
     .extras = {"trinket/upperbody/mesh_langren02_trinket_lod0"}}};
constexpr MutantAppearance kHunter{"stick_sh01",
                                   "onecolor_skin",
                                   "head/helmet/mesh_zombiehunter_helmet_lod0",
                                   {{{"outerwear/zombiehunter_underwear", 5},
                                     {"trousers/zombiehunter_trousers", 10},
                                     {"shoes/zombiehunter_shoes", 15},
                                     {"glove/zombiehunter_glove", 25}}},
                                   {"trinket/upperbody/mesh_zombiehunter_trinket01_lod0",
                                    "trinket/upperbody/mesh_zombiehunter_trinket02_lod0"}};

AvatarCardDefinition CardOf(const MutantAppearance& appearance, int archetype, bool hunter) {
    AvatarCardDefinition card;
    // Uses the archetype as it was passed, before clamping: 3 gives 995003, and 9 gives 995009
    // although it looks like row 5. The unsigned addition keeps an extreme archetype from
    // overflowing a signed int.
    card.Sid = hunter ? 995100 : static_cast<int>(995000u + static_cast<unsigned>(archetype));
    card.DisplayName = hunter ? "Chúa Cứu Thế" : "Zombie Sinh Hóa";
    card.Grade = 5;
    card.Skin.Name = appearance.skin;
    const auto& archives = LumivexDataManager::Instance()->Archives();
    // The moss skin is used only if its texture is in the archives; otherwise the mutant wears the
    // plain skin. The other skins are taken without such a check.
    if (card.Skin.Name == kMossSkin && !archives.HasPdeEntry(AvatarArt("skin/tex_", kMossSkin, "_c.dds")))
        card.Skin.Name = kPlainMutantSkin;
    card.Eye.Name = "jiangshilieren_eye";
    for (const Layer& layer : appearance.dress) {
        if (!layer.name) continue;
        AvatarPartSpec part;
        part.Name = layer.name;
        part.Order = layer.order;
        card.DressLayers.push_back(part);
    }
    return card;
}

} // namespace

BuiltMutant BuildAnimatedZombieOrHeroActor(int mutantArchetype, bool isHeroHunter,
                                           const eng::Color& ringColor) {
    const auto& models = LumivexDataManager::Instance()->Models();
    // Out-of-range numbers take the nearest row: -2 becomes 0 and 9 becomes 5. The hunter has an
    // appearance of his own and ignores the number.
    const int kind = std::clamp(mutantArchetype, 0, static_cast<int>(std::size(kMutants)) - 1);
    const MutantAppearance& appearance = isHeroHunter ? kHunter : kMutants[kind];

    BuiltMutant actor;
    // Settled before anything is built, because the animation folder and the mounted mesh must
    // both come from the same id. Only the hunter's stick has a substitute; a mutant's weapon id
    // is used as it stands.
    actor.MeleeWeaponId =
        isHeroHunter && !models.HasValidWeaponMesh(appearance.weapon) ? "knives_47" : appearance.weapon;
    actor.Root = eng::Object::create(isHeroHunter ? std::string("LumivexHeroHunter")
                                                  : fmt::format("LumivexMutant_{}", mutantArchetype));
    eng::Object& root = *actor.Root;
    AddTeamRing(root, ringColor, 0.96f);
    actor.Animator = root.add<PdeSkeletonAnimator>();
    PdeSkeletonAnimator& animator = *actor.Animator;
    animator.CharacterOccupation = Occupation{99};
    const bool hasSkeleton = animator.InitializeFromPde("skeleton/basemodel.skel.cache");
    animator.SetWeaponAnimFolderFromModel(actor.MeleeWeaponId);

    if (hasSkeleton) {
        const AvatarCardDefinition card = CardOf(appearance, mutantArchetype, isHeroHunter);
        // The empty wing id and the false flag leave out wings and everything that belongs to the
        // local player: custom appearance, dye, rings and badge.
        BuildCardOntoCharacter(&root, &animator, &card, {}, false);
        // The temporary card names no helmet, hair or trinkets, so these meshes are attached here,
        // on top of the dressed body.
        for (const char* mesh : {appearance.headMesh, appearance.extras[0], appearance.extras[1]}) {
            if (mesh)
                AttachSkinnedMeshPart(root, animator, AvatarArt(mesh), {.AllowSecondaryClothWeights = true});
        }
    }
    // Also runs without a skeleton, since the sockets then get fixed positions on the root.
    const WeaponSockets sockets = CreateWeaponSockets(root, animator);
    actor.WeaponSocketR = sockets.Right;
    actor.WeaponSocketL = sockets.Left;
    // Level 0 is below 10, the first level with a refit glow, so these weapons have none.
    EquipWeaponOnSockets(sockets.Right, sockets.Left, actor.MeleeWeaponId, 0);
    // Comes after the weapon is mounted, so that the weapon is part of the hierarchy it walks
    // through.
    EnableShadowsRecursive(&root);
    if (hasSkeleton) animator.PlayWeaponState("stdidle");
    return actor;
}

} // namespace lumivex
