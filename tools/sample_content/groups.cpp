#include "tools/sample_content/groups.h"

#include "tools/sample_content/package.h"

namespace sample {

namespace {

/// In the order of running. A group that draws or lists what others have made stands after them.
constexpr void (*kGroups[])(Package&) = {
    MakePalette,
    MakeSkeletons,
    MakeHeroClips,
    MakeBossClips,
    MakeHeroBodies,
    MakeHeroLooks,
    MakeWeapons,
    MakeWings,
    MakeProps,
    MakePets,
    MakeFinery,
    MakeMaps,
    MakeEffectTextures,
    MakeEffects,
    MakeAvatarPartList,
    MakeAvatarCards,
    MakeHairTemplates,
    MakeCues,
    MakeMusic,
    MakeMenuPictures,
};

} // namespace

Package MakeSampleContent() {
    Package package;
    for (const auto make : kGroups) make(package);
    return package;
}

} // namespace sample
