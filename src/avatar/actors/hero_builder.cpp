#include "avatar/actors/hero_builder.h"

#include "avatar/actors/weapon_mount.h"
#include "avatar/card_dresser.h"
#include "avatar/companions/pet_companion.h"
#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "models/model_factory.h"
#include "progression/game_systems.h"
#include "progression/weapons/arsenal.h"

namespace lumivex {

namespace {

constexpr const char* kSkeleton = "skeleton/basemodel.skel.cache";
constexpr const char* kPlainBody = "mesh/character/thirdperson/avatar/basemodel/body01";

void Dress(eng::Object& root, PdeSkeletonAnimator& animator, const HeroLook& look, bool hasSkeleton) {
    const CardCatalog& cards = LumivexDataManager::Instance()->Cards();
    AvatarCardRef card = look.ExplicitCard ? look.ExplicitCard : cards.OverrideDraftAvatarCard;
    const bool ownLook = look.IsLocalPlayer && !card;
    if (!card)
        card = cards.GetDefaultCardForOccupation(look.Occupation, look.AvatarCardIndex, look.GenderOverride,
                                                 look.FormOverride);
    if (hasSkeleton && card)
        BuildCardOntoCharacter(&root, &animator, card.get(), look.WingMeshId, ownLook);
    else if (const auto body = InstantiateModel(kPlainBody))
        body->setParent(&root, eng::Keep::Local);
}

void AddPet(eng::Object& root) {
    const LumivexGameSystems* player = LumivexGameSystems::Instance();
    if (!player || player->EquippedPetId.empty() || !player->OwnedPets.contains(player->EquippedPetId))
        return;
    const auto pet = SpawnAnimatedPet(player->EquippedPetId, player->PetLevel);
    if (!pet) return;
    pet->setParent(&root, eng::Keep::Local);
    pet->setLocalPosition({0.52f, 0.04f, -0.14f});
    pet->setLocalScale(1);
}

int RefitLevelOf(const HeroLook& look) {
    if (look.WeaponRefitLevel >= 0) return look.WeaponRefitLevel;
    LumivexGameSystems* player = look.IsLocalPlayer ? LumivexGameSystems::Instance() : nullptr;
    if (!player) return 0;
    const auto& activeSlot = BattleOfHeroes().ActiveWeaponSlot;
    return player->Weapons().GetEffectiveVisualRefitLevel(look.Occupation,
                                                          eng::clampLow(activeSlot ? activeSlot() : 0, 0, 2));
}

} // namespace

BuiltActor BuildAnimatedChibiHero(const HeroLook& look) {
    BuiltActor hero;
    hero.Root = eng::Object::create("LumivexChibiHero");
    eng::Object& root = *hero.Root;
    if (look.ShowTeamRing) AddTeamRing(root, look.TeamColor, 0.92f);
    hero.Animator = root.add<PdeSkeletonAnimator>();
    PdeSkeletonAnimator& animator = *hero.Animator;
    animator.CharacterOccupation = look.Occupation;
    const bool hasSkeleton = animator.InitializeFromPde(kSkeleton);
    animator.SetWeaponAnimFolderFromModel(look.WeaponId);

    Dress(root, animator, look, hasSkeleton);
    if (look.IsLocalPlayer) AddPet(root);
    const WeaponSockets sockets = CreateWeaponSockets(root, animator);
    hero.WeaponSocketR = sockets.Right;
    hero.WeaponSocketL = sockets.Left;
    hero.MuzzleTip = EquipWeaponOnSockets(sockets.Right, sockets.Left, look.WeaponId, RefitLevelOf(look));
    EnableShadowsRecursive(&root);
    if (!hasSkeleton) return hero;
    if (look.WeaponId.empty())
        animator.PlayDirectAvatarClip("idlea", true);
    else
        animator.PlayWeaponState("stdidle");
    return hero;
}

} // namespace lumivex
