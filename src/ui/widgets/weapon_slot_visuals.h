#pragma once

#include "content/occupation.h"
#include "engine/ui.h"

#include <array>
#include <optional>

/// The appearance of weapon slots, shared by the lobby's stage, the battle HUD and the item screens.
namespace lumivex {

/// Shows the refit level in the slot's top right corner, at least 26 units wide. Level 0 hides the badge.
void UpdateOrAttachWeaponLvBadge(eng::Object* slotParent, int refitLevel, float sizePx);

/// Gives a slot the frame of a rarity grade; grade 0 is the empty slot.
void PaintRarityFrame(eng::Image* frame, int grade, bool active);

/// The grade of the weapon that the selected class has in a slot.
int EquippedWeaponGrade(int slot);

/// The three weapon slots of one screen: rarity frames, with the active slot enlarged and tagged.
class WeaponSlotHighlights {
public:
    /// Either may be missing.
    struct Slot {
        eng::Ref<eng::Image> Frame;
        eng::Ref<eng::Object> ActiveTag;
        float LayoutScale = 1; ///< multiplies the highlight's own
    };

    explicit WeaponSlotHighlights(float inactiveScale = 1) : _inactiveScale(inactiveScale) {}

    std::array<Slot, 3> Slots;

    /// Cheap enough for every frame: it repaints only when active slot, class or refit levels have changed.
    void RefreshWeaponSlotHighlights();
    /// The next refresh repaints, also for another weapon of the same refit level.
    void Invalidate() { _painted.reset(); }

private:
    struct Painted {
        int ActiveSlot = 0;
        lumivex::Occupation Occupation = lumivex::Occupation::Guardian;
        std::array<int, 3> RefitLevels{};
        bool operator==(const Painted&) const = default;
    };

    float _inactiveScale;
    std::optional<Painted> _painted;
};

} // namespace lumivex
