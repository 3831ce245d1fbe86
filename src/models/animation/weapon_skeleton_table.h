/*
 * Lists which weapon models borrow the clips and skeleton of another set. The lookup in
 * weapon_sets.cpp splits each list of models at the spaces and maps every name to the set of its
 * group. It is asked before a model's own folder, so an entry here takes precedence over clips
 * that the model has itself, provided that the set's idle clip exists. Models without an entry are
 * resolved by the archives and by their names.
 */
#pragma once

/// The weapon models that share another weapon's skeleton and clips.
namespace lumivex {

// One row of the table. Both strings are literals, so the table is a compile-time constant and
// nothing has to be freed.
struct WeaponSkeletonGroup {
    // Must be the name of a folder of clips. It is also the skeleton's name, except that the
    // resolver replaces bow_09 with bow_08 and rpg_08 with rpg_09.
    const char* Set;    ///< whose skeleton and clips they use
    // Write the names in lower case, because the key is lowered before the lookup. The set itself
    // is not implied: the row of bow_01 lists only bow_50 and yumi_01.
    const char* Models; ///< folders of weapon models, separated by spaces
};

// Long lists are built from adjacent literals, which the compiler joins without a gap. Each piece
// but the last must therefore end in a space, or "bow_34" and "bow_39" would merge into one
// unknown name. A model belongs in a single row, as the map holds one set for each name. Rows that
// name only themselves matter too: without archives, knives_47 keeps its set through its row,
// whereas the words in its name would lead to knives_01.
inline constexpr WeaponSkeletonGroup kPcAuthoritativeWeaponSkeletonMap[] = {
    {"bow_01", "bow_50 yumi_01"},
    {"bow_08", "bow_05 bow_06 bow_07 bow_08 bow_13 bow_14 bow_16 bow_22 bow_27 bow_28 bow_29 bow_33 bow_34 "
               "bow_39 bow_42 bow_43 bow_44 bow_45 bow_47 ichigoz1_bow"},
    {"bow_09", "bow_09 bow_10 bow_11 bow_15 bow_20 bow_21 bow_25 bow_26 bow_30 bow_32 bow_35 bow_88"},
    {"crossbow_03", "crossbow_88 ichigoz1_crossbow"},
    {"grenade_08", "grenade_08 grenade_13 grenade_22 grenade_29 grenade_33 grenade_34"},
    {"grenade_09",
     "grenade_09 grenade_10 grenade_11 grenade_15 grenade_21 grenade_26 grenade_27 grenade_28 grenade_30 "
     "grenade_31 grenade_36 grenade_38 grenade_44 grenade_45 grenade_88 ichigoz1_grenade"},
    {"grenade_49", "grenade_49"},
    {"grenade_50", "grenade_50"},
    {"grenade_52", "grenade_52 grenade_91 grenade_92 grenade_93"},
    {"grenadelauncher_01", "grenadelauncher_51 grenadelauncher_88 ichigoz1_grenadelauncher"},
    {"knives_01", "knives_49 knives_50 katana_01 knives_48 knives_51 wakizashi_01"},
    {"knives_08",
     "knives_08 knives_11 knives_15 knives_16 knives_22 knives_25 knives_26 knives_29 knives_30 knives_88"},
    {"knives_09",
     "knives_09 knives_10 knives_12 knives_13 knives_14 knives_17 knives_20 knives_21 knives_31 knives_32 "
     "knives_33 knives_34 knives_35 knives_36 knives_38 knives_44 knives_45 ichigoz1_knives"},
    {"knives_47", "knives_47"},
    {"knives_sh01", "knives_sh01"},
    {"knives_sh03", "knives_sh02 knives_sh03"},
    {"knives_sh04", "knives_sh04"},
    {"knives_sh05", "knives_sh05 knives_sh06"},
    {"machinegun_01", "machinegun_51 ichigoz1_machinegun"},
    {"machinegun_08", "machinegun_08 machinegun_11 machinegun_16 machinegun_22 machinegun_24 machinegun_29 "
                      "machinegun_30 machinegun_46"},
    {"machinegun_09", "machinegun_09 machinegun_10 machinegun_15 machinegun_20 machinegun_21 machinegun_26 "
                      "machinegun_27 machinegun_28 machinegun_31 machinegun_32 machinegun_36 machinegun_38 "
                      "machinegun_44 machinegun_45 machinegun_62 machinegun_88"},
    {"pistol_08", "pistol_08 pistol_11 pistol_13 pistol_15 pistol_16 pistol_26 pistol_27 pistol_28 pistol_30 "
                  "pistol_31 pistol_36 pistol_38 pistol_88 ichigoz1_pistol"},
    {"pistol_09", "pistol_09 pistol_10 pistol_12 pistol_14 pistol_17 pistol_20 pistol_21 pistol_33 pistol_34 "
                  "pistol_44 pistol_45"},
    {"rpg_01", "ichigoz1_rpg"},
    {"rpg_08", "rpg_08 rpg_16 rpg_22 rpg_29"},
    {"rpg_09", "rpg_09 rpg_10 rpg_11 rpg_15 rpg_20 rpg_21 rpg_25 rpg_26 rpg_27 rpg_28 rpg_30 rpg_35 rpg_44 "
               "rpg_45 rpg_88"},
    {"shield_09", "shield_09 shield_10 shield_11 shield_13 shield_14 shield_15 shield_20 shield_21 shield_26 "
                  "shield_27 shield_28 shield_30 shield_31 shield_32 shield_33 shield_34 shield_36 shield_38 "
                  "shield_44 shield_45 shield_88 ichigoz1_shield"},
    {"shield_47", "shield_47"},
    {"shotgun_08",
     "shotgun_08 shotgun_10 shotgun_11 shotgun_13 shotgun_15 shotgun_16 shotgun_20 shotgun_26 shotgun_27 "
     "shotgun_28 shotgun_30 shotgun_31 shotgun_36 shotgun_38 shotgun_88 ichigoz1_shotgun"},
    {"shotgun_09", "shotgun_09 shotgun_21 shotgun_39 shotgun_42 shotgun_44 shotgun_45"},
    {"smg_01", "smg_52 ichigoz1_smg"},
    {"smg_08", "smg_08 smg_12 smg_14 smg_16 smg_17 smg_22 smg_23 smg_24 smg_27 smg_28 smg_29 smg_31 smg_33 "
               "smg_34 smg_36 smg_38 smg_44 smg_45 smg_46 smg_51 smg_901"},
    {"smg_09", "smg_09 smg_10 smg_11 smg_15 smg_20 smg_21 smg_26 smg_30 smg_88"},
    {"sniperrifle_01", "sniperrifle_52"},
    {"sniperrifle_08", "sniperrifle_08 sniperrifle_11 sniperrifle_15 sniperrifle_16 sniperrifle_22 "
                       "sniperrifle_24 sniperrifle_26 sniperrifle_27 sniperrifle_28 sniperrifle_29 "
                       "sniperrifle_30 sniperrifle_46 sniperrifle_51 sniperrifle_88"},
    {"sniperrifle_09", "sniperrifle_09 sniperrifle_10 sniperrifle_20 sniperrifle_21 sniperrifle_31 "
                       "sniperrifle_36 sniperrifle_38 sniperrifle_44 sniperrifle_45 ichigoz1_sniperrifle"},
    {"sprayer_01", "sprayer_88 ichigoz1_sprayer"},
    {"stick_sh01", "stick_sh01"},
};

} // namespace lumivex
