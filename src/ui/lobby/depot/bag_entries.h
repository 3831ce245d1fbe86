#pragma once

#include "content/catalogs/avatar_card.h"
#include "engine/texture.h"
#include "progression/weapons/owned_weapon.h"
#include "ui/lobby/lobby_state.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

struct BattleQuickItemDef;
struct LobbyServices;

enum class V539BagEntryKind {
    Weapon,
    Wing,
    Ring,
    Badge,
    Pet,
    BattleMedicine,
    Material,
    Chest,
    Emotion,
    AvatarCard
};

inline constexpr std::string_view kGestureTitlePrefix = "Động Tác: ";

/// One cell of the bag. Its records are the live ones, so an action through an entry changes the player's
/// state. A weapon, a battle item and a card always have their record.
struct V539BagSlotItem {
    V539BagEntryKind Kind = V539BagEntryKind::Weapon;
    std::string Title;
    std::string SubInfo; ///< may hold color tags
    /// Some icons are rendered from models, so only the cells of the shown page ask. It may give none.
    std::function<eng::Ref<eng::Sprite>()> Icon;
    int Grade = 2;
    bool IsEquipped = false;
    int EquippedSlotHint = -1; ///< the weapon, battle item or ring slot that holds it
    int RefitLevel = 0;
    int StackCount = 0; ///< 0 shows no count
    WeaponRef WeaponInst;
    std::string ResourceId;
    const BattleQuickItemDef* MedicineDef = nullptr;
    int ChestIndex = -1;
    std::string GestureClipKey;
    int AvatarCardListIdx = -1;
    AvatarCardRef AvatarCardDef;

    /// The same for the same thing, however the bag is sorted by then.
    std::string Id() const;
    /// What a button that changes it names; see `Button::setSubject`.
    std::string Subject() const;
};
using BagEntries = std::vector<V539BagSlotItem>;

/// The entries of a folder in display order. It also brings the state up to date, without a change event: it
/// repairs the weapon slots and worn-out weapons, drops expired wings and registers the player's own cards.
BagEntries BuildV539BagEntriesForTab(BagFolder folder, const LobbyServices& game);

/// The gold triangle in the lower left corner of an equipped entry.
eng::Ref<eng::Sprite> GetV539EquippedCornerTriangleSprite();

} // namespace lumivex
