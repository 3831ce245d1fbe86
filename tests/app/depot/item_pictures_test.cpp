/*
 * Walks through the bag, the skills and the workshop by taps and takes pictures on the way, once
 * on a new account and once on a grown one. The calls within a test build on each other: the page
 * left by one picture is where the taps for the next one start. The tests hold no expectations of
 * their own.
 */
#include "tests/app/depot/depot_fixture.h"

namespace {

/// The parameter tells whether the account owns everything.
class ItemPictures : public ItemScreenTest, public testing::WithParamInterface<bool> {
protected:
    void SetUp() override {
        ItemScreenTest::SetUp();
        if (GetParam()) growAccount();
    }
    // Both sizes show the same state, so "bag_equipment" on the new account gives the names
    // bag_equipment_new_16x9 and bag_equipment_new_4x3.
    void show(const std::string& name, std::initializer_list<std::string_view> taps) {
        for (const std::string_view path : taps) tap(path);
        const std::string file = name + (GetParam() ? "_grown" : "_new");
        picture(file + "_16x9", 1280, 720);
        picture(file + "_4x3", 1024, 768);
    }
};

TEST_P(ItemPictures, Bag) {
    show("bag_equipment", {"NavTab_1"});
    show("weapon_card", {"BagCell_0"});
    show("bag_items", {"Close", "BagFolderTab_1"});
    show("bag_gestures", {"BagFolderTab_2"});
    tap("BagFolderTab_3");
    run(0.3f); // The portraits arrive one in a frame.
    show("bag_cards", {});
}

TEST_P(ItemPictures, Skills) {
    show("skills_job", {"NavTab_1", "BtnBagOpenSkills"});
    show("skills_special", {"DepotSub_5"});
    show("boss_mastery", {"DepotSub_3"});
}

TEST_P(ItemPictures, WeaponWorkshops) {
    show("workshop_enhance", {"NavTab_4", "RightMatBox/WSlot_0_0"});
    tap("EnhSub_1");
    if (GetParam()) tap("DoFuseBtn");
    // Choosing the page again clears the pop-up of the fusion above from the picture.
    show("workshop_fusion", {"EnhSub_1"});
    show("workshop_inherit", {"EnhSub_2"});
    show("workshop_salvage", {"EnhSub_4"});
}

TEST_P(ItemPictures, CardWorkshops) {
    show("workshop_inherit_cards", {"NavTab_4", "EnhSub_2", "InhMode_1"});
    tap("EnhSub_3");
    if (GetParam()) tap("BtnKham");
    show("workshop_gems", {});
    show("workshop_gems_inherit", {"TabKeThua"});
}

INSTANTIATE_TEST_SUITE_P(Accounts, ItemPictures, testing::Bool(),
                         [](const auto& info) { return info.param ? "Grown" : "New"; });

} // namespace
