#pragma once

#include "engine/ui.h"
#include "ui/widgets/weapon_slot_visuals.h"

#include <array>

namespace lumivex {

class LumivexDataManager;
class LumivexGameSystems;
struct BattleState;
struct LobbyState;

/// What the hero wears and holds, beside him on the lobby's stage: five accessory slots and three weapon
/// slots.
class StageSlots {
public:
    explicit StageSlots(LobbyState& lobby) : _lobby(lobby) {}

    void Build(eng::Object& stage);
    void Refresh(LumivexGameSystems& systems, LumivexDataManager& content, const BattleState& battle);

private:
    struct AccessoryView {
        eng::Ref<eng::Image> Box, Icon;
        eng::Ref<eng::Text> Label;
    };
    struct WeaponView {
        eng::Ref<eng::Image> Icon;
        eng::Ref<eng::Text> Name;
    };

    void BuildStageAccessorySlot(eng::Object& stage, int index);
    void BuildWeaponSlot(eng::Object& stage, int slot);
    void RefreshAccessories(const LumivexGameSystems& systems, LumivexDataManager& content);

    LobbyState& _lobby;
    std::array<AccessoryView, 5> _accessories;
    std::array<WeaponView, 3> _weapons;
    WeaponSlotHighlights _highlights{0.98f};
};

} // namespace lumivex
