#pragma once

#include <string>

/// The hotfix engine: applies the live rules of "hotfix_rules.json" on top of the loaded content. Applying
/// the same rules again changes nothing. Main thread only.
namespace lumivex {

/// What the rules said about themselves. A key that a file leaves out keeps its value.
struct HotfixInfo {
    std::string MotdBanner;
    bool MaintenanceMode = false;
    int AppliedVersion = 0;
    std::string PatchLabel, PatchTitle, PatchNotes;
    int LastPatchedWeaponCount = 0, LastPatchedSkillCount = 0, LastPatchedVfxCount = 0;
};
HotfixInfo& LumivexHotfixEngine();

/// Nothing happens without a content store or rules. A value that cannot be converted is logged and ends the
/// application; what was applied before it stays.
void ApplyHotfixToDataManager();
/// Does so unless the loaded content already carries these rules. True when they were applied.
bool ApplyHotfixIfChanged();
/// Only the rules about weapons, rings and the shop, for whoever has just rebuilt the shop catalog.
void ApplyHotfixShopRules();

/// Mounts what was downloaded into memory and loads the catalogs, the configuration and the rules again.
void ReloadContentFromMemory();
/// Rebuilds all content after a patch, and everything that the player sees of it. Not for use in a battle.
void FullHotReloadAllSystems(bool remountDiskArchives);

/// The client's version, with the number of the live patch when there is one.
std::string ActiveVersionBadgeText();

} // namespace lumivex
