/*
 * Builds a hero with each featured wing and each shop weapon, then compares the resulting scene
 * objects with what the catalogs say. A wing is judged twice: by the label of its flight, and by
 * the hero's pose half a second into the fly clip. Weapons must show a round where they need one
 * and an effect at refit level 20. Each round destroys its hero at the end, so that they don't
 * pile up in the scene.
 */
#include "avatar/wings/wing_flap.h"
#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/wing_catalog.h"
#include "progression/chests/chest_catalog.h"
#include "tests/avatar/hero_stage.h"

#include <algorithm>
#include <string>
#include <utility>

namespace lumivex {
namespace {

/// What players can own, over the archives that the build has written.
class Collection : public HeroStage {
protected:
    static LumivexDataManager& Content() { return *LumivexDataManager::Instance(); }
    /// The kind of flight that a wing's name promises.
    static std::string FlightOf(std::string_view name) {
        // The first row whose key occurs anywhere in the name wins, so the order of rows decides
        // for a name with two keys. A name that matches no row counts as flapping wings.
        constexpr std::pair<std::string_view, std::string_view> kinds[] = {
            {"Áo Choàng", "Áo Choàng Khinh Không"},
            {"Quạt", "Động Cơ Phản Lực"},
            {"Động Cơ", "Động Cơ Phản Lực"},
            {"Tên Lửa", "Động Cơ Phản Lực"},
            {"Ván", "Ván Trượt Đệm Từ"},
            {"Bàn Đạp", "Ván Trượt Đệm Từ"},
            {"Đĩa Bay", "Ván Trượt Đệm Từ"},
            {"Thảm", "Ván Trượt Đệm Từ"},
            {"Chiến Thuyền", "Ván Trượt Đệm Từ"},
            {"Chổi", "Lướt Ngang Tốc Độ"},
            {"Lò Xo", "Lò Xo Bật Cao (Đứng)"},
        };
        const auto kind = std::ranges::find_if(
            kinds, [&](const auto& row) { return name.find(row.first) != std::string_view::npos; });
        return std::string(kind == std::end(kinds) ? "Vỗ Cánh Thăng Thiên" : kind->second);
    }
};

TEST_F(Collection, WingsFlyAsTheirNamesSay) {
    for (const PcChestFeaturedWing& wing : BuildAll40FeaturedWings()) {
        const WingFlightSpec flight = Content().Wings().ResolveWingFlightSpec(wing.WingId);
        EXPECT_EQ(flight.MechanismLabelVi, FlightOf(wing.Name)) << wing.WingId << " " << wing.Name;

        const BuiltActor hero = BuildAnimatedChibiHero({.WingMeshId = wing.WingId});
        const auto flap = hero.Root->getInSubtree<WingFlapAnimator>(true);
        ASSERT_TRUE(flap) << wing.WingId;
        hero.Animator->PlayFlyState(flap->OwnerFlyClip);
        Step(*hero.Animator, 0.5f);
        const auto& rig = hero.Animator->Rig;
        // The y of the up vector shrinks as the chest leans: 1 is upright and 0.95 is a lean of
        // about 18 degrees. Only board riders may stay above that.
        const float upright = rig.Bone(rig.SkeletonData->BoneIndex("chest"))->up().y;
        EXPECT_EQ(upright > 0.95f, flight.IsBoard) << wing.Name << ": " << upright;
        eng::destroy(hero.Root.get());
    }
}

TEST_F(Collection, WeaponsAreLoadedAndGlow) {
    int loaded = 0, glowing = 0;
    for (const ShopItemRecord& item : Content().Shop().ShopItems) {
        if (item.ShopTab != ShopItemKind::Weapon) continue;
        const std::string& folder = item.FolderToken();
        const BuiltActor hero = BuildAnimatedChibiHero({.WeaponId = folder, .WeaponRefitLevel = 20});
        if (folder.starts_with("bow") || folder.starts_with("crossbow") || folder.starts_with("rpg")) {
            EXPECT_TRUE(hero.WeaponSocketR->find("WeaponMagazineOrAmmoMesh")) << folder;
            ++loaded;
        }
        // The effect may be a part of its own or hang below an attachment part; an attachment
        // without children does not count.
        const auto& parts = hero.WeaponSocketR->child(0)->children();
        EXPECT_TRUE(std::ranges::any_of(parts, [](const auto& part) {
            return part->name() == "WeaponRefitVfx" ||
                   (part->name().find("Attach_") != std::string::npos && part->childCount() > 0);
        })) << folder;
        ++glowing;
        eng::destroy(hero.Root.get());
    }
    // Both counters rise even when an expectation above fails, so these bounds only ensure that
    // the catalog offered enough weapons to look at.
    EXPECT_GT(loaded, 15);
    EXPECT_GT(glowing, 80);
}

} // namespace
} // namespace lumivex
