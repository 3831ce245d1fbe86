/*
 * Produces the whole sample package in two stages. The independent groups run in parallel, each on
 * a Package of its own, so they need no locks; their results are then merged into one. Only then
 * do the listing groups run, one after another on the merged package, because they look up what is
 * already there.
 */
#include "tools/sample_content/groups.h"

#include "tools/sample_content/in_parallel.h"
#include "tools/sample_content/package.h"

namespace sample {

namespace {

/// Each fills its own package; they run concurrently.
constexpr void (*kGroups[])(Package&) = {
    MakePalette,       MakeSkeletons,  MakeHeroClips,      MakeHeroActions,   MakeBossClips,
    MakeHeroBodies,    MakeHeroParts,  MakeWeapons,        MakeWings,         MakeProps,
    MakePets,          MakeBosses,     MakeBossEffects,    MakeMutants,       MakeRankItems,
    MakeRankIcons,     MakeMaps,       MakeEffectTextures, MakeEffects,       MakeCombatEffects,
    MakeCues,          MakeMusic,      MakeMenuImages,     MakeSkillEffects,  MakeMapImages,
    MakeHudImages,     MakeSkillIcons, MakeItemIcons,      MakeGestureIcons,  MakeLobbyIcons,
    MakeWorkshopIcons, MakeHubPlates,  MakeLoadingPlates,  MakeWorkshopParts, MakeCollectionImages,
};
/// These run sequentially, and list or draw what the others generated.
constexpr void (*kListingGroups[])(Package&) = {
    MakeAvatarPartList, MakeAvatarCards, MakePartTemplates, MakePartIcons, MakeWeaponIcons,
};

} // namespace

// A group that reads another group's files belongs in kListingGroups: in the parallel stage its
// package starts empty.
Package MakeSampleContent() {
    const auto made = InParallel(std::size(kGroups), [](std::size_t i) {
        Package package;
        kGroups[i](package);
        return package;
    });
    Package all;
    for (const auto& package : made) all.Add(*package);
    for (const auto make : kListingGroups) make(all);
    return all;
}

} // namespace sample
