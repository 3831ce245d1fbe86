/*
 * Draws the roster from top to bottom: two header lines, a card for each class, a row of weapon
 * buttons and the button that enters the lobby. Everything is drawn from the state at the moment
 * of Build, and no built control is updated afterwards. Taps therefore go to ClassChoice, whose
 * Changed event makes the screen draw the panel again. Deleting a character takes a detour through
 * a modal and ends in the creation form for the same class.
 */
#include "ui/screens/class_roster.h"

#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/weapon_titles.h"
#include "content/catalogs/item_names.h"
#include "content/occupation.h"
#include "engine/text.h"
#include "models/item_icons.h"
#include "progression/game_systems.h"
#include "progression/growth/military_rank.h"
#include "progression/profiles/class_profiles.h"
#include "progression/profiles/class_slots.h"
#include "ui/screens/class_choice.h"
#include "ui/shell/modal_shell.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>

namespace lumivex {

using namespace eng;

namespace {

// Fractions of the panel's width, shared by the headers, cards, weapon row and enter button so
// that their edges line up.
constexpr float kLeft = 0.03f, kRight = 0.97f;

// Tiers count from 1 and the ladder from 0: tier 1 reads entry 0, tier 0 is raised to 1, and a
// tier past the end gives the last rank. The ladder must not be empty, or the clamp would have its
// upper bound below its lower one.
const std::string& RankName(const CharacterSlotIsolatedProfile& profile) {
    const std::vector<MilitaryRankInfo>& ladder = MilitaryRankLadder();
    return ladder[std::clamp(profile.MilitaryRankTier, 1, static_cast<int>(ladder.size())) - 1].Name;
}

/// The weapon in the first slot, else the first that the class owns.
WeaponRef MainWeapon(const CharacterSlotIsolatedProfile& profile) {
    for (const WeaponRef& weapon : profile.Weapons) {
        // Null entries are passed over, and the check for an empty list must come before element 0
        // is read.
        if (weapon && !profile.EquippedWeaponIds.empty() &&
            weapon->InstanceId == profile.EquippedWeaponIds[0])
            return weapon;
    }
    // Null when the class owns no weapon, so callers have to check the result.
    return profile.Weapons.empty() ? nullptr : profile.Weapons.front();
}

// A worn wing wins over the count of owned ones. If its name can't be resolved, the upper-case
// token from its id follows the word for wing. With nothing worn, three owned wings give "Đã mua 3
// Cánh".
std::string WingSummary(const CharacterSlotIsolatedProfile& profile) {
    if (const std::string& wing = profile.EquippedWingId; !wing.empty())
        return TryResolveCanonicalWingVietnameseName(wing).value_or("Cánh " + upper(ExtractWingToken(wing)));
    return profile.OwnedWings.empty() ? "Chưa đeo Cánh"
                                      : format("Đã mua {0} Cánh", profile.OwnedWings.size());
}

std::string EquipmentSummary(const CharacterSlotIsolatedProfile& profile) {
    const WeaponRef weapon = MainWeapon(profile);
    // The refit is written from level 1 upwards: level 3 adds " (+3)", level 0 adds nothing. A
    // missing weapon adds nothing either and gets the default name below.
    const std::string refit = weapon && weapon->RefitLevel >= 1 ? format(" (+{0})", weapon->RefitLevel) : "";
    return format("Súng: {0}{1} (Kho {2} khẩu)  •  {3}", weapon ? weapon->DisplayName : "Súng Mặc Định",
                  refit, profile.Weapons.size(), WingSummary(profile));
}

void AddClassArt(Object& card, Occupation occ, bool selected) {
    const Ref<Image> frame = AddCard("ClsPortraitFrame", &card,
                                     {.At = {0.018f, 0.08f, 0.16f, 0.92f},
                                      .Fill = {0.07f, 0.08f, 0.1f, 0.94f},
                                      .Outline = selected ? ColGold : OccColors[occ],
                                      .Thickness = selected ? 1.8f : 1.1f});
    const Ref<Sprite> badge = LoadOfficialClassBadgeSprite(occ),
                      portrait = LoadOfficialClassPortraitSprite(occ);
    // The badge stands in for a portrait that didn't load, so it can appear twice on one card.
    AddIcon("OfficialClassPortrait", &frame->object(), portrait ? portrait : badge,
            {0.06f, 0.06f, 0.94f, 0.94f});
    // Placed on the card and not in the frame, so its anchors are fractions of the card: it starts
    // at 0.172, just right of the frame's edge at 0.16.
    AddIcon("OfficialClassBadge", &card, badge, {0.172f, 0.54f, 0.226f, 0.9f});
}

} // namespace

void ClassRoster::Build(Object& panel) {
    LumivexGameSystems& systems = *LumivexGameSystems::Instance();
    AddLabel("SwitchHdr", &panel, "ĐỔI CLASS & CHỌN NHÂN VẬT ĐỘC LẬP",
             {.At = {kLeft, 0.912f, kRight, 0.98f},
              .Size = 19,
              .Ink = InkGold,
              .Align = Align::MiddleLeft,
              .Fit = {12, 19}});
    AddLabel("SwitchSub", &panel,
             "Mỗi nhân vật lưu riêng Súng đã mua, Cánh, Trang bị & Ngoại hình đã khóa • Vàng, Tem, Sao & "
             "Nguyên liệu giữ chung!",
             {.At = {kLeft, 0.858f, kRight, 0.908f},
              .Size = 12,
              .Align = Align::MiddleLeft,
              .Fit = {9, 12},
              .Font = FontStyle::Normal});
    // The place of a card comes from the number of its class, not from the order of this loop.
    for (const Occupation occ : kOccupations) AddClassCard(panel, systems, occ);
    AddWeaponButtons(panel);
    AddEnterButton(panel, systems);
}

void ClassRoster::AddClassCard(Object& panel, LumivexGameSystems& systems, Occupation occ) {
    // An empty slot never counts as selected, even while CharSelectOcc names its class.
    const bool created = HasCharacter(occ), selected = created && occ == _choice.CharSelectOcc;
    // Each card is 0.148 high and each step 0.162, which leaves a gap of 0.014. Class 0 spans 0.7
    // to 0.848; class 3 drops by 0.486 to 0.214 to 0.362 and so stays above the weapon row, which
    // ends at 0.184.
    const float drop = 0.162f * static_cast<float>(occ);
    CardStyle style{.At = {kLeft, 0.7f - drop, kRight, 0.848f - drop},
                    .Fill = {0.1f, 0.11f, 0.13f, 0.8f},
                    .Outline = {0.38f, 0.34f, 0.26f, 0.65f},
                    .Thickness = selected ? 2.4f : 1.4f};
    if (created) {
        style.Fill = selected ? ColCardActive : Color{0.15f, 0.17f, 0.2f, 0.92f};
        style.Outline = selected ? ColGold : OccColors[occ];
    }
    const Ref<Image> card = AddCard(format("RoleSlotCard_{0}", NumberOf(occ)), &panel, style);
    AddClassArt(card->object(), occ, selected);
    // An empty card isn't tappable as a whole; only its create button reacts. A created card does
    // the same anywhere on it as its select button.
    if (!created) return FillEmptyCard(card->object(), occ);
    MakeTappable(*card, [this, occ] { _choice.PreviewCharacterSlotInCharSelect(occ); });
    FillCreatedCard(card->object(), systems, occ, selected);
}

void ClassRoster::FillCreatedCard(Object& card, LumivexGameSystems& systems, Occupation occ, bool selected) {
    const SavedClassCharacterSlot& slot = systems.Slots().GetSavedClassSlot(occ);
    const CharacterSlotIsolatedProfile& profile = systems.Profiles().PeekCharacterProfile(occ);
    // Gender 0 is written as "Nam" and any other value as "Nữ".
    const std::string title =
        format("[{0}] {1}  •  Lv.{2} ({3} • {4})", upper(OccNames[occ]), literal(slot.Name), slot.Level,
               std::string_view(slot.Gender != 0 ? "Nữ" : "Nam"), RankName(profile));
    AddLabel("RoleName", &card, title,
             {.At = {0.234f, 0.54f, 0.842f, 0.9f},
              .Size = 15,
              .Ink = selected ? InkGold : InkWhite,
              .Align = Align::MiddleLeft,
              .Fit = {11, 15}});
    AddLabel("RoleEquip", &card, EquipmentSummary(profile),
             {.At = {0.174f, 0.27f, 0.842f, 0.54f}, .Size = 12, .Align = Align::MiddleLeft, .Fit = {9, 12}});
    AddLabel("RoleLock", &card, "Ngoại hình gốc đã khóa cố định chuẩn PC",
             {.At = {0.174f, 0.05f, 0.825f, 0.27f},
              .Size = 11,
              .Ink = InkWhite.withAlpha(0.82f),
              .Align = Align::MiddleLeft,
              .Font = FontStyle::Italic});
    // The handler keeps its own copy of the name, because the question is put together at the tap,
    // long after the slot reference of this call has gone.
    AddButton(format("DelSlot_{0}", NumberOf(occ)), &card, "Xóa",
              {.At = {0.855f, 0.54f, 0.98f, 0.88f}, .Fill = {0.54f, 0.16f, 0.2f, 0.92f}, .Size = 11},
              [this, occ, name = slot.Name] { OpenConfirmDeleteCharacterSlotModal(occ, name); });
    AddButton(format("SelSlot_{0}", NumberOf(occ)), &card, selected ? "✓ ĐANG CHỌN" : "CHỌN NV",
              {.At = {0.855f, 0.12f, 0.98f, 0.46f},
               .Fill = selected ? ColEmerald : ColCardGlass,
               .Border = selected ? Color{} : ColGold,
               .Size = 11,
               .Fit = {8, 11}},
              [this, occ] { _choice.PreviewCharacterSlotInCharSelect(occ); });
}

void ClassRoster::FillEmptyCard(Object& card, Occupation occ) {
    const std::string title = upper(OccNames[occ]);
    AddLabel(
        "EmptyClsTitle", &card, title,
        {.At = {0.234f, 0.54f, 0.7f, 0.9f}, .Size = 15, .Ink = OccColors[occ], .Align = Align::MiddleLeft});
    AddLabel("EmptyInfo", &card,
             format("Ô Nhân Vật {0} còn trống — Vũ khí & trang bị độc lập hoàn toàn", OccNames[occ]),
             {.At = {0.174f, 0.12f, 0.7f, 0.52f},
              .Size = 12,
              .Align = Align::MiddleLeft,
              .Fit = {10, 12},
              .Font = FontStyle::Normal});
    // BeginCreating leaves the zoom flag alone and frames the hero, so the flag has to be cleared
    // first or the form could open on the face.
    const auto create = [this, occ] {
        PlayUiClick();
        _choice.CharFaceZoom = false;
        _choice.BeginCreating(occ);
    };
    AddButton(format("CreateNew_{0}", NumberOf(occ)), &card, "+ TẠO " + title,
              {.At = {0.715f, 0.2f, 0.975f, 0.8f}, .Fill = ColEmerald, .Size = 13}, create);
}

void ClassRoster::AddWeaponButtons(Object& panel) {
    const LumivexBattleController* battle = LumivexBattleController::Instance();
    // Null without a battle. The buttons are then still built, but with plain numbered labels and
    // none marked as held.
    const HeroLoadout* loadout = battle ? &*battle->State().Loadout : nullptr;
    for (int slot = 0; slot < kBattleWeaponSlots; ++slot) {
        float x0 = 0, x1 = 0;
        // Fills x0 and x1 with this button's edges, within kLeft to kRight and with 0.012 as the
        // gap.
        GetSymmetricalRailAnchors(slot, kBattleWeaponSlots, kLeft, kRight, 0.012f, x0, x1);
        const bool held = loadout && loadout->ActiveWeaponSlot == slot;
        // Slots count from 0 but are labelled from 1, so slot 0 reads "Ô 1".
        const std::string text =
            loadout ? format("Ô {0}: {1}", slot + 1, ShortWeaponTitle(loadout->WeaponSlots[slot].ModelId))
                    : format("Súng {0}", slot + 1);
        // SwitchHeldWeapon raises no event of its own. Without Changed the gold border would stay
        // on the slot that was held before.
        const auto hold = [this, slot] {
            SwitchHeldWeapon(slot);
            _choice.Changed.raise();
        };
        AddButton(format("RolePrevWpn_{0}", slot), &panel, text,
                  {.At = {x0, 0.128f, x1, 0.184f},
                   .Fill = held ? ColCardActive : ColCardGlass,
                   .Border = held ? ColGold : Color{},
                   .Fit = {9, 12}},
                  hold);
    }
}

void ClassRoster::AddEnterButton(Object& panel, LumivexGameSystems& systems) {
    const SavedClassCharacterSlot& slot = systems.Slots().GetSavedClassSlot(_choice.CharSelectOcc);
    const std::string text = slot.Created ? format("VÀO GAME VỚI {0} ({1})", literal(upper(slot.Name)),
                                                   upper(OccNames[_choice.CharSelectOcc]))
                                          : "HÃY CHỌN NHÂN VẬT ĐÃ TẠO HOẶC TẠO NHÂN VẬT MỚI";
    const LabeledButton enter = AddButton("EnterExistingRoleBtn", &panel, text,
                                          {.At = {kLeft, 0.024f, kRight, 0.114f},
                                           .Fill = slot.Created ? ColGoldDark : ColCardGlass,
                                           .Border = slot.Created ? ColGold : ColTextDim,
                                           .Size = 17});
    enter.Button->setInteractable(slot.Created);
    // With an empty slot chosen, the button stays as a disabled prompt without a handler. The
    // handler reads CharSelectOcc at the tap and not the value from the time of building.
    if (slot.Created)
        enter.Button->clicked.add(
            [this] { _choice.SwitchClassAndEnterCleanMainLobby(_choice.CharSelectOcc); });
}

void ClassRoster::OpenConfirmDeleteCharacterSlotModal(Occupation occ, std::string_view charName) {
    // Clamped first, because the number indexes OccNames below and is captured by the confirm
    // handler.
    occ = ClampOccupation(occ);
    const Ref<Object> body =
        _modals.CreateModalShell("XÁC NHẬN XÓA NHÂN VẬT", Anchors::Spans({0.25f, 0.75f}, {0.26f, 0.74f}));
    const std::string question =
        format("Bạn có chắc muốn xóa nhân vật [{0}] ({1})?\n", literal(charName), OccNames[occ]) +
        "Súng & Cánh riêng của nhân vật này sẽ bị xóa (Vàng/Tem/Sao giữ nguyên).\n"
        "Cũng mất: Thẻ Avatar đã mua, Nhẫn, Huy Hiệu, Thú Cưng, Kỹ Năng, Tinh Thông Boss, Quân Hàm "
        "& thành tích.";
    AddLabel("DelMsg", body, question, {.At = {0.06f, 0.34f, 0.94f, 0.86f}, .Size = 15});
    const auto cancel = [this] {
        PlayUiClick();
        _modals.CloseActiveModal();
    };
    // Holds a copy of cancel, so confirming clicks and closes the modal in the same way. The
    // deletion must come before BeginCreating, which resets the appearance of a slot that is
    // empty. The zoom flag is cleared for the same reason as on the create button.
    const auto confirm = [this, occ, cancel] {
        cancel();
        if (LumivexGameSystems* systems = LumivexGameSystems::Instance())
            systems->Slots().DeleteCharacterSlot(occ);
        _choice.CharFaceZoom = false;
        _choice.BeginCreating(occ);
    };
    AddButton("ConfirmDelBtn", body, "XÓA & TẠO LẠI",
              {.At = {0.08f, 0.07f, 0.48f, 0.24f}, .Fill = ColCrimson, .Size = 14, .Subject = question},
              confirm);
    AddButton("CancelDelBtn", body, "HỦY BỎ",
              {.At = {0.52f, 0.07f, 0.92f, 0.24f}, .Fill = ColCardActive, .Border = ColCyan, .Size = 14},
              cancel);
}

} // namespace lumivex
