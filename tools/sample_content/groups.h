#pragma once

/// The sample content, one function per group of files. To add a group: write `groups/your_group.cpp`,
/// declare its function here, and add it to a list of `groups.cpp`. Groups run concurrently, so they must not
/// modify shared state.
namespace sample {

class Package;

/// The resource folder of the built-in UI art.
inline constexpr const char* kArtFolder = "RivivOri/";

void MakePalette(Package& package);
void MakeSkeletons(Package& package);
void MakeHeroClips(Package& package);
void MakeHeroActions(Package& package);
void MakeBossClips(Package& package);
void MakeHeroBodies(Package& package);
void MakeHeroParts(Package& package);
void MakeWeapons(Package& package);
void MakeWings(Package& package);
void MakePets(Package& package);
void MakeRankItems(Package& package);
void MakeRankIcons(Package& package);
void MakeBosses(Package& package);
void MakeBossEffects(Package& package);
void MakeSkillEffects(Package& package);
void MakeMutants(Package& package);
void MakeProps(Package& package);
void MakeMaps(Package& package);
void MakeMapImages(Package& package);
void MakeHudImages(Package& package);
void MakeSkillIcons(Package& package);
void MakeItemIcons(Package& package);
void MakeWorkshopParts(Package& package);
void MakeCollectionImages(Package& package);
void MakeLobbyIcons(Package& package);
void MakeWorkshopIcons(Package& package);
void MakeHubPlates(Package& package);
void MakeLoadingPlates(Package& package);
void MakeGestureIcons(Package& package);
void MakeEffectTextures(Package& package);
void MakeEffects(Package& package);
void MakeCombatEffects(Package& package);
void MakeAvatarPartList(Package& package);
void MakeAvatarCards(Package& package);
void MakePartTemplates(Package& package);
void MakePartIcons(Package& package);
void MakeWeaponIcons(Package& package);
void MakeCues(Package& package);
void MakeMusic(Package& package);
void MakeMenuImages(Package& package);

} // namespace sample
