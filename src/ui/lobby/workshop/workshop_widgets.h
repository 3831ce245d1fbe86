#pragma once

#include "ui/lobby/workshop/workshop_types.h"
#include "ui/shell/result_popup.h"
#include "ui/widgets/item_widgets.h"

#include <functional>
#include <string>
#include <string_view>

/// What the workshops share. A control that stores a page or a toggle rebuilds the panel itself; the fields
/// it is given must outlive the panel.
namespace lumivex {

// Weapons

inline constexpr float kSmallBadgeSize = 16;

/// None for an id that isn't in the list.
WeaponRef FindListed(const WeaponList& weapons, std::string_view instanceId);
/// Empty for none.
std::string InstanceIdOf(const WeaponRef& weapon);
bool HasRefitProgress(const OwnedWeaponInstance& weapon);
/// "Name (+3)".
std::string NameWithLevel(const OwnedWeaponInstance& weapon, int level);
/// The icon and the level badge inside a slot.
void AddWeaponImage(eng::Object* slot, const OwnedWeaponInstance& weapon, int level, float badgeSize);

struct PedestalStyle {
    Anchors At;
    int Level = 0; ///< the level to show, which may be a preview
    eng::Color Border = ColGold;
    bool Selected = true;
};
/// A large square slot; without a weapon it is dimmed and shows a plus.
eng::Ref<eng::Image> CreateSquareFittedWeaponPedestal(std::string_view name, eng::Object* parent,
                                                      const OwnedWeaponInstance* weapon,
                                                      const PedestalStyle& style,
                                                      std::function<void()> onClick = {});

struct WeaponGridStyle {
    int Columns = 3, Rows = 3;
    std::string SelectedId;
    eng::Color SelectedOutline = ColGold;
};
/// Fills a titled column with one page of weapons and a pager. `page` is clamped, and written by the pager.
/// The panel is rebuilt after `onSelect`.
void BuildWorkshopWeaponGridPage(eng::Object* box, const WeaponList& weapons, const WeaponGridStyle& style,
                                 int& page, const std::function<void(const OwnedWeaponInstance&)>& onSelect);

// Materials

inline constexpr std::string_view kCompositeIconPath = "ui/skinf/lobby/wim_composite.tga";
inline constexpr std::string_view kCookingOilIconPath = "ui/skinf/lobby/intensify_translation.tga";

struct MaterialCell {
    std::string_view Name, Label, IconPath;
    int Have = 0, Need = 0;
    bool* Toggle = nullptr;  ///< flipped by a check box; none has no box
    std::string_view BuyKey; ///< a literal for `TryBuyWorkshopMaterial`; empty can't be bought here
};
void BuildWorkshopMaterialCell(const LobbyServices& game, eng::Object* parent, const Anchors& at,
                               const MaterialCell& cell);

// Frames

/// The dark frame of a machine with the forge behind its contents.
eng::Object* AddMachineFrame(std::string_view name, eng::Object& panel, float top, float forgeAlpha);
struct ColumnTitle {
    std::string_view Text;
    eng::Color Accent = ColGold;
    std::string_view Name = "Title";
    BestFit Fit{9, 11};
};
/// A box with a centred title in its top tenth.
eng::Object* AddTitledColumn(std::string_view name, eng::Object* machine, const Anchors& at,
                             const ColumnTitle& title);
/// "◀ 1/3 ▶" at the foot of a column. `page` must be in range.
void AddColumnPager(eng::Object* column, int& page, int pages);
/// A button of a row of which one is chosen.
void AddChoiceButton(std::string_view name, eng::Object* parent, std::string_view label, bool chosen,
                     ButtonStyle style, std::function<void()> onClick);

struct SuccessOverlay {
    ResultKind Kind;
    std::string_view Name;
    Anchors At;
    std::string_view Art, FallbackArt;
    std::string_view Text; ///< shown without art
    int TextSize;
};
/// Builds nothing unless the pop-up of that kind is running.
void BuildSuccessOverlay(ResultPopup& popup, eng::Object* parent, const SuccessOverlay& overlay);

// Cards

/// Whose gems the hero fights with; -1 without cards.
int ResolveActiveAvatarCardSid(const LobbyServices& game);
/// The owned cards and the active one, in catalog order.
CardList ListWorkshopCards(const LobbyServices& game);
/// None for a sid that isn't in the list.
const AvatarCardDefinition* FindListed(const CardList& cards, int sid);
/// The chosen card, else the one whose gems the hero fights with. That isn't a choice to store: the workshop
/// follows him when he wears another card.
const AvatarCardDefinition* FindTargetCard(const LobbyServices& game, const CardList& cards, int chosenSid);
/// The first card with another sid, or none.
const AvatarCardDefinition* FirstOtherCard(const CardList& cards, int sid);

} // namespace lumivex
