/*
 * Builds the bar at the top of the lobby and fills it with the player's data. Build lays out the
 * character, the currencies, the shortcuts and the exit button from left to right, with
 * placeholder texts, and keeps references to the parts that change. Refresh later writes the
 * current name, rank, power, amounts and crown into those parts and creates nothing, so it can run
 * as often as the state changes; before Build it does nothing. The exit button leads to the class
 * selection, with a question first if a character exists.
 */
#include "ui/lobby/lobby_header.h"

#include "battle/state/battle_queries.h"
#include "battle/state/match_setup.h"
#include "engine/text.h"
#include "models/item_icons.h"
#include "net/network_manager.h"
#include "net/network_state.h"
#include "progression/game_systems.h"
#include "progression/growth/military_rank.h"
#include "progression/player_limits.h"
#include "progression/profiles/class_slots.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/combat_power.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/ranking.h"
#include "ui/routes/settings.h"
#include "ui/routes/shop.h"
#include "ui/routes/social.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/seasonal_theme.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/item_widgets.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <iterator>

namespace lumivex {

using namespace eng;

namespace {

// Open is a plain function pointer, so an entry takes a function or a lambda without captures. A
// lambda serves where the call needs an argument, such as the chest's 0.
struct Shortcut {
    std::string_view Name, Label, Icon, FallbackIcon;
    void (*Open)();
};
/// The words of a label are joined by a no-break space.
constexpr Shortcut kShortcuts[] = {
    {"BtnMilRank", "Quân\u00A0Hàm", "ui/skinf/skin_menu_2_junxian.tga", "ui/skinf/skin_junxian_icon_14.tga",
     OpenMilitaryRankModal},
    {"BtnFriend", "Bạn\u00A0Bè", "ui/skinf/skin_menu_2_friend.tga", "ui/skinf/skin_menu_info.tga",
     OpenPcFriendsModal},
    {"BtnSign", "Điểm\u00A0Danh", "ui/skinf/skin_menu_2_sign.tga", "ui/skinf/skin_sign_icon03.tga",
     OpenPcDailySignInModal},
    {"BtnGuild", "Bang\u00A0Hội", "ui/skinf/skin_menu_guild.tga", "ui/skinf/skin_menu_2_junxian.tga",
     OpenGuildModal},
    {"BtnChest", "Rương\u00A0Báu", "ui/skinf/skin_common_online_award.tga", "ui/skinf/lobby/baoxiang_jin.tga",
     [] { OpenPcChestMachineModal(0); }},
    {"BtnMis", "Nhiệm\u00A0Vụ", "ui/skinf/skin_menu_mission.tga", "ui/skinf/skin_common_xunzhang.tga",
     OpenMissionsModal},
    {"BtnCode", "Mã\u00A0Quà", "ui/skinf/skin_menu_2_huodong.tga", "ui/skinf/skin_common_xingbi.tga",
     OpenOnlineGiftcodeModal},
    {"BtnMail", "Hộp\u00A0Thư", "ui/skinf/skin_menu_2_mail.tga", "ui/skinf/skin_menu_2_mail_new.tga",
     OpenMailModal},
    {"BtnCfg", "Cài\u00A0Đặt", "ui/skinf/skin_menu_2_setup.tga", "ui/skinf/skin_common_weaponup_icon.tga",
     [] { OpenSettingsModal(); }},
};

// The count comes from the table, so a new entry gets its place on the rail without a change here.
// The rail ends at 0.955, just before the exit button at 0.959.
void BuildShortcuts(Object& header) {
    constexpr int kCount = static_cast<int>(std::size(kShortcuts));
    for (int i = 0; i < kCount; ++i) {
        const Shortcut& shortcut = kShortcuts[i];
        float x0 = 0, x1 = 0;
        GetSymmetricalRailAnchors(i, kCount, 0.502f, 0.955f, 0.0025f, x0, x1);
        const LabeledButton button = AddButton(
            shortcut.Name, &header, shortcut.Label,
            {.At = {x0, 0.06f, x1, 0.94f}, .Border = {0.98f, 0.93f, 0.8f, 1}, .Fit = {9, 12}}, shortcut.Open);
        AttachAuthenticButtonIcon(button.Button, button.Label,
                                  ArchiveSprite({shortcut.Icon, shortcut.FallbackIcon}), true);
    }
}

// Left is a fraction of the header, while TextRight is a fraction of the pill itself.
struct CurrencyPill {
    std::string_view Name, TextName, Placeholder;
    float Left;
    TextInk Ink;
    std::string_view Icon, FallbackIcon;
    float TextRight = 0.99f;
};

// Returns the amount's label, which the caller keeps for Refresh. The pills start 0.062 apart and
// are 0.06 wide, which leaves a gap of 0.002 between them.
Ref<Text> AddCurrencyPill(Object& header, const CurrencyPill& pill) {
    constexpr float kWidth = 0.06f;
    Object* area = &AddTouchArea(pill.Name, &header, {pill.Left, 0.14f, pill.Left + kWidth, 0.86f})->object();
    AddIcon("Ic", area, ArchiveSprite({pill.Icon, pill.FallbackIcon}), {0.02f, 0.14f, 0.31f, 0.86f});
    return AddLabel(pill.TextName, area, pill.Placeholder,
                    {.At = {0.33f, 0.1f, pill.TextRight, 0.9f},
                     .Ink = pill.Ink,
                     .Align = Align::MiddleLeft,
                     .Fit = {9, 13}});
}

// The slot's name counts only if the slot has been created and the name isn't blank; otherwise the
// active character's name is asked for, with the default name handed along.
std::string CharacterName(LumivexGameSystems& systems, Occupation occ) {
    const SavedClassCharacterSlot& slot = systems.Slots().GetSavedClassSlot(occ);
    return slot.Created && !blank(slot.Name) ? slot.Name : ActiveCharacterName(kDefaultPlayerName);
}

/// A sprite that doesn't load leaves the previous one.
void ReplaceIcon(Image* icon, Sprite* sprite) {
    if (sprite) SetIcon(icon, sprite);
}

} // namespace

// The card is made first, as everything else is its child and is placed in fractions of it.
void LobbyHeader::Build(Object& panel) {
    Object& header =
        AddCard(
            "LobbyHeader", &panel,
            {.At = {0.01f, 0.88f, 0.99f, 0.992f}, .Fill = ColBgDeep, .Outline = ColGold, .Thickness = 1.8f})
            ->object();
    // The seasonal theme gets a pointer to the strip. It reaches a little above the header, to
    // 1.012, and takes no touches, so the buttons under its lower edge still get them.
    _ui.Season().LobbyChristmasFrostStripGo = &AddCard("LobbyChristmasFrostRim", &header,
                                                       {.At = {0.012f, 0.945f, 0.988f, 1.012f},
                                                        .Fill = {0.93f, 0.98f, 1, 0.86f},
                                                        .TakesTouches = false})
                                                   ->object();
    BuildCharacter(header);
    BuildCurrencies(header);
    BuildShortcuts(header);
    // Replaces the place that the close button was created with, so that it stands to the right of
    // the shortcuts.
    SetAnchors(CreateCleanCloseButton("BtnOut", &header, true, [this] { Exit(); }),
               {0.959f, 0.08f, 0.996f, 0.92f});
}

// The texts and the class badge set here are placeholders until the first Refresh. The rank icon
// starts with no sprite, and stays that way for as long as none can be loaded for the rank.
void LobbyHeader::BuildCharacter(Object& header) {
    _hdrRankIcon = AddIcon("HdrRankIcon", &header, nullptr, {0.008f, 0.08f, 0.048f, 0.92f});
    // The icon and the rank's label below open the same dialog. Neither has a press transition, as
    // they are parts of the header and not drawn as buttons.
    MakeTappable(*_hdrRankIcon, OpenMilitaryRankModal, Button::Transition::None);
    _hdrClassIcon = AddIcon("HdrClassIcon", &header, LoadOfficialClassBadgeSprite(Occupation::Guardian),
                            {0.051f, 0.5f, 0.074f, 0.92f});
    _hdrPlayerName = AddLabel(
        "HdrName", &header, kDefaultPlayerName,
        {.At = {0.077f, 0.48f, 0.192f, 0.94f}, .Size = 17, .Align = Align::MiddleLeft, .Fit = {11, 17}});
    // Markup in a player's name is shown as plain characters and can't change how the header
    // looks.
    _hdrPlayerName->setReadsTags(false);
    _hdrPlayerName->setOverflowsDown(false);
    _hdrRankLabel = AddLabel("HdrRank", &header, "Hộ Vệ • Tân Binh",
                             {.At = {0.051f, 0.08f, 0.192f, 0.48f},
                              .Size = 12,
                              .Ink = InkGold,
                              .Align = Align::MiddleLeft,
                              .Fit = {9, 12}});
    MakeTappable(*_hdrRankLabel, OpenMilitaryRankModal, Button::Transition::None);

    // The touch area is the button and the crown is its child, so Refresh can change the picture
    // without touching the handler.
    const Ref<Image> vip = AddTouchArea("HdrVipBtn", &header, {0.196f, 0.12f, 0.228f, 0.88f});
    MakeTappable(*vip, OpenVipModal);
    _hdrVipCrownImg = AddIcon("VipIc", &vip->object(), ArchiveSprite({"ui/skinf/skin_vip_lv1.tga"}),
                              {0.04f, 0.04f, 0.96f, 0.96f});
    _hdrPowerTxt = AddLabel(
        "HdrPower", &header, "Lực\u00A0Chiến: 4,250",
        {.At = {0.23f, 0.14f, 0.32f, 0.86f}, .Size = 12, .Align = Align::MiddleLeft, .Fit = {9, 13}});
}

// The three pills differ only in their data.
void LobbyHeader::BuildCurrencies(Object& header) {
    _hdrGoldTxt = AddCurrencyPill(header, {.Name = "PillGold",
                                           .TextName = "HdrGold",
                                           .Placeholder = "250,000",
                                           .Left = 0.322f,
                                           .Ink = InkWhite,
                                           .Icon = "ui/skinf/skin_common_jinbi.tga"});
    _hdrTemTxt = AddCurrencyPill(header, {.Name = "PillTem",
                                          .TextName = "HdrTem",
                                          .Placeholder = "12,500",
                                          .Left = 0.384f,
                                          .Ink = InkWhite,
                                          .Icon = "ui/skinf/skin_common_duihuanquan.tga",
                                          .FallbackIcon = "ui/skinf/duihuanquan.tga"});
    // The narrower text keeps a long amount off the shortcuts, whose rail begins at 0.502: it ends
    // at 0.446 + 0.9 × 0.06 = 0.5, where the usual 0.99 would take it to about 0.505. This label
    // is also the last part that Refresh needs, so it has to stay the last one assigned.
    _hdrStarTxt = AddCurrencyPill(header, {.Name = "PillStar",
                                           .TextName = "HdrStar",
                                           .Placeholder = "18,000",
                                           .Left = 0.446f,
                                           .Ink = InkGold,
                                           .Icon = "ui/skinf/skin_common_xingbi.tga",
                                           .TextRight = 0.9f}); // The shortcuts begin there.
}

void LobbyHeader::Refresh(LumivexGameSystems& systems, const MatchSetup& setup) {
    // The star label is assigned after all the other parts used here, so if it exists, they do
    // too.
    if (!_hdrStarTxt) return;
    // Clamped because the value is used below as an index into OccNames.
    const Occupation occ = ClampOccupation(setup.SelectedOccupation);
    const MilitaryRankInfo& rank = systems.Rank().GetCurrentRankInfo();
    _hdrPlayerName->setText(CharacterName(systems, occ));
    _hdrRankLabel->setText(format("{0} • {1}", OccNames[occ], rank.Name));
    ReplaceIcon(_hdrClassIcon, LoadOfficialClassBadgeSprite(occ));
    // The tier is written with at least two digits: tier 3 gives skin_junxian_icon_03.tga. If that
    // sprite doesn't load, the former icon stays while the label already names the new rank.
    ReplaceIcon(_hdrRankIcon, ArchiveSprite({format("ui/skinf/skin_junxian_icon_{0:00}.tga", rank.Tier)}));
    // The power depends on the selected card as well as on the class, so a change of either needs
    // a Refresh.
    _hdrPowerTxt->setText(format("Lực\u00A0Chiến: {0:N0}",
                                 CombatPower(systems, setup.SelectedOccupation, SelectedCardSid(setup))));
    // The amounts are shortened to fit the narrow pills, while the power above is written out in
    // full.
    _hdrGoldTxt->setText(ShortAmount(systems.LocalGold));
    _hdrStarTxt->setText(ShortAmount(systems.LocalStars));
    _hdrTemTxt->setText(ShortAmount(systems.LocalTem));
    // A trial has its own crown, whatever the level. Otherwise the level is clamped so that the
    // name stays within the known range: -1 gives skin_vip_lv0.tga, and a level above the highest
    // gives the highest crown.
    const std::string crown = systems.IsVipTrial ? "ui/skinf/skin_vip_temp.tga"
                                                 : format("ui/skinf/skin_vip_lv{0}.tga",
                                                          std::clamp(systems.VipLevel, 0, kMaxVipLevel));
    ReplaceIcon(_hdrVipCrownImg, ArchiveSprite({crown}));
}

// One sign of a character is enough for the question, either a created slot or an active character
// in the network state. Each source is checked for null first, so a missing one simply doesn't
// count. With neither, there is nothing to leave and the class selection opens at once.
void LobbyHeader::Exit() {
    PlayUiClick();
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    LumivexNetworkManager* network = LumivexNetworkManager::Instance();
    if ((systems && systems->Slots().HasAnyCreatedCharacter()) ||
        (network && network->State().ActiveCharacter))
        OpenConfirmReturnToClassSelectModal();
    else
        ShowScreen(ScreenState::CharSelect);
}

// Only asks; the screen changes in the handler of the confirming button. Both buttons close the
// dialog.
void LobbyHeader::OpenConfirmReturnToClassSelectModal() {
    const Ref<Object> body =
        _ui.Modals().CreateModalShell("Đổi Class", Anchors::Spans({0.25f, 0.75f}, {0.27f, 0.73f}));
    AddCard(
        "ConfirmWell", body,
        {.Fill = {0.12f, 0.135f, 0.165f, 0.97f}, .Outline = {0.62f, 0.48f, 0.26f, 0.8f}, .Thickness = 1.3f});
    AddLabel("ConfirmMsg", body, "Bạn đã tạo nhân vật rồi.\nBạn có chắc muốn về màn hình Chọn Class không?",
             {.At = {0.06f, 0.48f, 0.94f, 0.86f}, .Size = 17});
    AddLabel("ConfirmSub", body, "(Nhân vật, súng & trang bị đã được lưu an toàn vào ô Class hiện tại.)",
             {.At = {0.06f, 0.3f, 0.94f, 0.46f}, .Ink = InkGold, .Font = FontStyle::Normal});
    // Captures nothing, so it stays valid after this method has returned and can be copied into
    // the other handler.
    const auto stay = [] {
        PlayUiClick();
        CloseActiveModal();
    };
    // Holds a copy of stay, because the tap comes when the local variable is gone. The dialog is
    // closed before the screen changes, so it isn't left open over the class selection.
    const auto leave = [stay] {
        stay();
        ShowScreen(ScreenState::CharSelect);
    };
    AddActionButton("ConfirmClassSwitchBtn", body, "ĐỒNG Ý ĐỔI CLASS", {.At = {0.06f, 0.08f, 0.48f, 0.25f}},
                    leave);
    // The bronze look sets staying apart from the confirming button beside it.
    AddActionButton("StayInLobbyBtn", body, "Ở LẠI SẢNH",
                    {.At = {0.52f, 0.08f, 0.94f, 0.25f}, .WarmBronze = true}, stay);
}

} // namespace lumivex
