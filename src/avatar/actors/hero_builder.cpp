/*
 * Assembles a hero from an appearance: root, optional team ring, animator, card outfit, pet,
 * weapon sockets and weapon, then an idle clip. The outfit comes from a given or tried-on card,
 * else from the default for the occupation. A static body stands in when there is no skeleton or
 * card. The body texture can also be composed alone, with the same choice of card.
 */
#include "avatar/actors/hero_builder.h"

#include "avatar/actors/weapon_mount.h"
#include "avatar/card_dresser.h"
#include "avatar/companions/pet_companion.h"
#include "avatar/textures/skin_texture.h"
#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "models/model_factory.h"
#include "progression/game_systems.h"
#include "progression/weapons/arsenal.h"

namespace lumivex {

namespace {

constexpr const char* kSkeleton = "skeleton/basemodel.skel.cache";
constexpr const char* kPlainBody = "mesh/character/thirdperson/avatar/basemodel/body01";

/// The given card or the draft that is tried on; else null.
AvatarCardRef ChosenCard(const HeroAppearance& appearance) {
    return appearance.ExplicitCard ? appearance.ExplicitCard
                                   : LumivexDataManager::Instance()->Cards().OverrideDraftAvatarCard;
}

AvatarCardRef DefaultCard(const HeroAppearance& appearance) {
    return LumivexDataManager::Instance()->Cards().GetDefaultCardForOccupation(
        appearance.Occupation, appearance.AvatarCardIndex, appearance.GenderOverride,
        appearance.FormOverride);
}

void Dress(eng::Object& root, PdeSkeletonAnimator& animator, const HeroAppearance& appearance,
           bool hasSkeleton) {
    AvatarCardRef card = ChosenCard(appearance);
    // Must be worked out before the default card is filled in: it is true only for the local
    // player with neither a given nor a tried-on card.
    const bool customized = appearance.IsLocalPlayer && !card;
    if (!card) card = DefaultCard(appearance);
    if (hasSkeleton && card)
        BuildCardOntoCharacter(&root, &animator, card.get(), appearance.WingMeshId, customized);
    else if (const auto body = InstantiateModel(kPlainBody))
        body->setParent(&root, eng::Keep::Local);
}

void AddPet(eng::Object& root) {
    const LumivexGameSystems* player = LumivexGameSystems::Instance();
    // An equipped pet that is no longer owned is not shown.
    if (!player || player->EquippedPetId.empty() || !player->OwnedPets.contains(player->EquippedPetId))
        return;
    const auto pet = SpawnAnimatedPet(player->EquippedPetId, player->PetLevel);
    if (!pet) return;
    pet->setParent(&root, eng::Keep::Local);
    pet->setLocalPosition({0.52f, 0.04f, -0.14f});
    pet->setLocalScale(1);
}

int RefitLevelOf(const HeroAppearance& appearance) {
    // Zero is a real level and is used as given; a negative one asks for a lookup. That lookup is
    // for the local player, and others get 0.
    if (appearance.WeaponRefitLevel >= 0) return appearance.WeaponRefitLevel;
    LumivexGameSystems* player = appearance.IsLocalPlayer ? LumivexGameSystems::Instance() : nullptr;
    if (!player) return 0;
    const auto& activeSlot = BattleOfHeroes().ActiveWeaponSlot;
    // Without a battle callback slot 0 is used, and out-of-range slots are clamped: 5 becomes 2.
    return player->Weapons().GetEffectiveVisualRefitLevel(appearance.Occupation,
                                                          eng::clampLow(activeSlot ? activeSlot() : 0, 0, 2));
}

} // namespace

eng::Ref<eng::Texture> ComposeBodyTexture(const HeroAppearance& appearance) {
    AvatarCardRef card = ChosenCard(appearance);
    if (!card) card = DefaultCard(appearance);
    // No card at all gives a null texture, which callers must expect.
    return card ? BuildBodyAndHeadSkinTexture(*card, true, nullptr, {}) : nullptr;
}

BuiltActor BuildAnimatedChibiHero(const HeroAppearance& appearance) {
    BuiltActor hero;
    hero.Root = eng::Object::create("LumivexChibiHero");
    eng::Object& root = *hero.Root;
    if (appearance.ShowTeamRing) AddTeamRing(root, appearance.TeamColor, 0.92f);
    hero.Animator = root.add<PdeSkeletonAnimator>();
    PdeSkeletonAnimator& animator = *hero.Animator;
    animator.CharacterOccupation = appearance.Occupation;
    const bool hasSkeleton = animator.InitializeFromPde(kSkeleton);
    // Selects the weapon's clip folder before the idle state is played at the end.
    animator.SetWeaponAnimFolderFromModel(appearance.WeaponId);

    Dress(root, animator, appearance, hasSkeleton);
    if (appearance.IsLocalPlayer) AddPet(root);
    const WeaponSockets sockets = CreateWeaponSockets(root, animator);
    hero.WeaponSocketR = sockets.Right;
    hero.WeaponSocketL = sockets.Left;
    hero.MuzzleTip =
        EquipWeaponOnSockets(sockets.Right, sockets.Left, appearance.WeaponId, RefitLevelOf(appearance));
    // Comes after body, pet and weapon are attached, so that the recursion reaches them all.
    EnableShadowsRecursive(&root);
    // Such a hero still has its weapon and a non-null Animator, unlike a boss without a skeleton,
    // but no clip is started.
    if (!hasSkeleton) return hero;
    // Unarmed heroes have no weapon clips to idle with, so a plain avatar clip is played directly.
    if (appearance.WeaponId.empty())
        animator.PlayDirectAvatarClip("idlea", true);
    else
        animator.PlayWeaponState("stdidle");
    return hero;
}

} // namespace lumivex
