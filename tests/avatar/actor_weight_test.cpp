/*
 * Builds heroes, bosses and mutants, adds up the triangles of their meshes and holds each sum
 * below a limit. Heroes have a limit for their average as well, because a match shows many of them
 * together.
 */
#include "avatar/actors/boss_builder.h"
#include "avatar/actors/mutant_builder.h"
#include "content/catalogs/card_catalog.h"
#include "tests/avatar/hero_stage.h"

#include <fmt/format.h>

namespace lumivex {
namespace {

/// A match shows sixteen of them on a phone.
class ActorWeight : public HeroStage {
protected:
    // Skinned and rigid renderers are both counted, since weapons or other attached parts may be
    // either. A mesh used by two renderers counts twice, as it is drawn twice.
    static int Triangles(const eng::Object& root) {
        int sum = 0;
        for (const auto& skinned : root.getAllInSubtree<eng::SkinnedRenderer>())
            sum += skinned->mesh()->triangleCount();
        for (const auto& rigid : root.getAllInSubtree<eng::MeshRenderer>())
            sum += rigid->mesh()->triangleCount();
        return sum;
    }
};

TEST_F(ActorWeight, HeroesBossesAndMutantsStayWithinTheirBudget) {
    int heroes = 0, all = 0;
    for (const auto& genders : LumivexDataManager::Instance()->Cards().OfficialClassPresetCards) {
        for (const auto& forms : genders) {
            for (const AvatarCardRef& card : forms) {
                const BuiltActor hero = BuildAnimatedChibiHero({.WeaponId = "smg_01", .ExplicitCard = card});
                const int triangles = Triangles(*hero.Root);
                EXPECT_LT(triangles, 7200) << card->DisplayKey;
                all += triangles;
                ++heroes;
                // Each hero is destroyed at once, so they don't pile up in the scene.
                eng::destroyNow(hero.Root);
            }
        }
    }
    // At this average sixteen heroes stay below 96,000 triangles. The division needs at least one
    // preset card.
    EXPECT_LT(all / heroes, 6000);
    for (int boss = 1; boss <= 4; ++boss) { // in their first stage
        const std::string mesh = fmt::format("mesh/character/thirdperson/boss/boss_0{}_01/mesh", boss);
        EXPECT_LT(Triangles(*BuildAnimatedBossOrMonster(mesh, 1, false).Root), 8000) << mesh;
    }
    for (int kind = 0; kind < 7; ++kind)
        EXPECT_LT(Triangles(*BuildAnimatedZombieOrHeroActor(kind, kind == 6, {}).Root), 6500) << kind;
}

} // namespace
} // namespace lumivex
