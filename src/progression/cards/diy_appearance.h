#pragma once

#include "progression/cards/diy_profile.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

namespace eng {
class Random;
}

namespace lumivex {

class LumivexDataManager;

/// The appearance edited by the appearance screens. Changes are saved through the usual operations; only
/// randomizing raises an event itself.
class DiyAppearance {
public:
    DiyAppearance(PlayerState& player, PlayerChanges& changes, eng::Random& chance)
        : _player(player), _changes(changes), _random(chance) {}

    CustomAvatarDiyProfile& AvatarDiy() { return GetClassDiy(_player.ActiveDiyOccupation); }
    CustomAvatarDiyProfile& GetClassDiy(Occupation occ) { return _player.ClassDiyProfiles[occ]; }
    void ResetClassDiyToDefault(Occupation occ) { GetClassDiy(occ).ClearAll(); }

    // The tokens of four parts of `AvatarDiy`; setting one also dyes it.
    std::string CustomHairOverride() { return AvatarDiy().GetToken(7); }
    std::string CustomHelmetOverride() { return AvatarDiy().GetToken(8); }
    std::string CustomOuterwearOverride() { return AvatarDiy().GetToken(10); }
    std::string CustomTrousersOverride() { return AvatarDiy().GetToken(11); }
    void SetCustomHairOverride(std::string_view token) { SetDyed(7, token); }
    void SetCustomHelmetOverride(std::string_view token) { SetDyed(8, token); }
    void SetCustomOuterwearOverride(std::string_view token) { SetDyed(10, token); }
    void SetCustomTrousersOverride(std::string_view token) { SetDyed(11, token); }

    /// Does nothing without a content store.
    void RandomizeChibiDiy(LumivexDataManager* content);

private:
    void SetDyed(int partType, std::string_view token) {
        AvatarDiy().SetPart(partType, token, _player.CustomDyeColor);
    }

    PlayerState& _player;
    PlayerChanges& _changes;
    eng::Random& _random;
};

} // namespace lumivex
