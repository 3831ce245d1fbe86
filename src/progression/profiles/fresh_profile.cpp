/*
 * Builds the starting profile of a class from constant tables: its weapons, active skills, skill
 * levels, badges and cards. The same function serves the initial setup of all classes and the
 * reset of a single one. It returns a profile without storing it, but it does draw instance ids
 * from the arsenal, so two calls are not interchangeable. The player's fields are not touched
 * here; a class has to be loaded before they show the new profile.
 */
#include "progression/growth/skill_catalog.h"
#include "progression/profiles/class_profile.h"
#include "progression/profiles/class_profiles.h"
#include "progression/weapons/arsenal.h"

namespace lumivex {
namespace {

// One row of the table below, turned into an owned weapon for the class it names.
struct FirstWeapon {
    lumivex::Occupation Occupation;
    int Sid;
    const char* Resource;
    const char* DisplayName;
    int Subtype;
    int Grade;
    bool Starter; ///< equipped, and never removed
};
// The order of rows within a class becomes the order of its weapons and of its equipped slots.
// Each class has three starters; Guardian has three spare weapons and the others two.
constexpr FirstWeapon kFirstWeapons[] = {
    {Occupation::Guardian, 20001, "mesh/weapon/smg_01/rv1_lod0", "Tiểu Liên AK74", 1, 2, true},
    {Occupation::Guardian, 20002, "mesh/weapon/shotgun_01/rv1_lod0", "Shotgun M37", 4, 2, true},
    {Occupation::Guardian, 20003, "mesh/weapon/bow_01/rv1_lod0", "Hợp Cung", 12, 2, true},
    {Occupation::Guardian, 21001, "mesh/weapon/smg_02/rv1_lod0", "Phôi SMG-02 (Lục)", 1, 2, false},
    {Occupation::Guardian, 21002, "mesh/weapon/smg_06/rv1_lod0", "Phôi SMG-06 (Lam)", 1, 3, false},
    {Occupation::Guardian, 21003, "mesh/weapon/shotgun_06/rv1_lod0", "Phôi Shotgun-06 (Lam)", 4, 3, false},
    {Occupation::Gunner, 20101, "mesh/weapon/machinegun_01/rv1_lod0", "Súng Máy DP", 3, 2, true},
    {Occupation::Gunner, 20102, "mesh/weapon/rpg_01/rv1_lod0", "Cuồng Bạo RPG", 11, 2, true},
    {Occupation::Gunner, 20103, "mesh/weapon/shield_01/rv1_lod0", "Khiên Chiến Đấu", 13, 2, true},
    {Occupation::Gunner, 21004, "mesh/weapon/machinegun_06/rv1_lod0", "Phôi MG-06 (Lam)", 3, 3, false},
    {Occupation::Gunner, 21005, "mesh/weapon/rpg_02/rv1_lod0", "Phôi RPG-02 (Lục)", 11, 2, false},
    {Occupation::Assassin, 20201, "mesh/weapon/sniperrifle_01/rv1_lod0", "Súng Ngắm M200", 2, 2, true},
    {Occupation::Assassin, 20202, "mesh/weapon/pistol_01/rv1_lod0", "Súng Lục TARGET", 5, 2, true},
    {Occupation::Assassin, 20203, "mesh/weapon/knives_01/rv1_lod0", "Dao Sắt", 6, 2, true},
    {Occupation::Assassin, 21006, "mesh/weapon/sniperrifle_06/rv1_lod0", "Phôi Sniper-06 (Lam)", 2, 3, false},
    {Occupation::Assassin, 21007, "mesh/weapon/pistol_02/rv1_lod0", "Phôi Lục-02 (Lục)", 5, 2, false},
    {Occupation::Chemist, 20301, "mesh/weapon/grenadelauncher_01/rv1_lod0", "Phóng Lựu M32", 14, 2, true},
    {Occupation::Chemist, 20302, "mesh/weapon/sprayer_01/rv1_lod0", "Máy Phun Khói Cầm Tay", 15, 2, true},
    {Occupation::Chemist, 20303, "mesh/weapon/crossbow_01/rv1_lod0", "Nỏ Thường", 16, 2, true},
    {Occupation::Chemist, 21008, "mesh/weapon/grenadelauncher_02/rv1_lod0", "Phôi M32-02 (Lục)", 14, 2,
     false},
    {Occupation::Chemist, 21009, "mesh/weapon/sprayer_06/rv1_lod0", "Phôi Phun Độc-06 (Lam)", 15, 3, false},
};

// Each class has four entries, with -1 where it starts with fewer skills.
const PerClass<std::vector<int>> kFirstActiveSkills{
    {{0, 3, 9, 14}, {1, 4, -1, -1}, {2, 11, 13, -1}, {38, 42, -1, -1}}};

} // namespace

CharacterSlotIsolatedProfile ClassProfiles::BuildFreshIsolatedProfile(Occupation occ) {
    // Clamped first, because the class is used below both to select rows and as an index.
    occ = ClampOccupation(occ);
    CharacterSlotIsolatedProfile profile;
    profile.Occupation = occ;
    profile.BossSkillLevels = {1, 0, 0, 0};
    // Ids are appended below, so anything the field holds by default would push the starters out
    // of the first slots.
    profile.EquippedWeaponIds.clear();
    for (const FirstWeapon& first : kFirstWeapons) {
        if (first.Occupation != occ) continue;
        auto weapon = std::make_shared<OwnedWeaponInstance>();
        // The id is assigned before the weapon is equipped, since the equipped list refers to
        // weapons by id only.
        weapon->InstanceId = _arsenal.NextInstanceId();
        weapon->Sid = first.Sid;
        weapon->Resource = first.Resource;
        weapon->DisplayName = first.DisplayName;
        weapon->Subtype = first.Subtype;
        // The weapon is limited to this class, whatever its subtype.
        weapon->OccupationMask = MaskOf(occ);
        weapon->Grade = first.Grade;
        weapon->IsStarter = first.Starter;
        // For Guardian this adds the ids of the weapons with Sid 20001, 20002 and 20003; 21001 to
        // 21003 only go into the bag. The id must be read before the pointer is moved into the
        // list.
        if (first.Starter) profile.EquippedWeaponIds.push_back(weapon->InstanceId);
        profile.Weapons.push_back(std::move(weapon));
    }
    profile.ActiveSkillSlots = kFirstActiveSkills[occ];
    // Ids and levels are parallel lists: the level at an index belongs to the skill at the same
    // index. Adding both in one place keeps them the same length.
    const auto learn = [&](int skillId, int level) {
        profile.SkillIds.push_back(skillId);
        profile.SkillLvs.push_back(level);
    };
    for (const OfficialSkillDef* skill : GetSkillsForOccupation(occ)) learn(skill->Id, 1);
    // Special skills are listed from the start but at level 0, whereas the regular skills of the
    // class begin at 1.
    for (const int skillId : OccupationSpecialSkillRosters[occ]) learn(skillId, 0);
    profile.OwnedBadges = {"badge08", "badge01"};
    profile.OwnedCardSids = {100167, 100049, 100052, 100053, 100047, 100048, 100168, 100169,
                             99001,  99002,  99003,  99004,  99005,  99032,  99033};
    return profile;
}

// Replaces the profiles of all classes, so whatever they held is lost. A stored save has to be
// read after this, not before.
void ClassProfiles::InitializeIsolatedCharacterProfiles() {
    _player._activeProfileOcc = Occupation::Guardian;
    for (const Occupation occ : kOccupations) _player._charProfiles[occ] = BuildFreshIsolatedProfile(occ);
}

} // namespace lumivex
