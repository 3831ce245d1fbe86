/*
 * Puts the settings window together in the safe area of the root canvas and links it to the
 * settings store, the battle and the HUD editor. Opening picks a page and drops the old scroll
 * position; the rebuild then creates a new overlay, hands it to the modal shell and fills in
 * header, navigation, page and bottom bar. Page builders that alter what is shown get a callback
 * to that rebuild, so their changes come back here and are drawn from the stored values. The
 * chosen tab and the scroll keeper carry over from one overlay to the next.
 */
#include "ui/settings/settings_modal.h"

#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "engine/text.h"
#include "settings/player_settings.h"
#include "ui/mobile_ui_manager.h"
#include "ui/rooms/room_state.h"
#include "ui/routes/hud.h"
#include "ui/settings/hud_customizer.h"
#include "ui/shell/content_updates.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/root_canvas.h"
#include "ui/shell/toast_stack.h"
#include "ui/sprites/circular_hud.h"
#include "ui/sprites/silhouettes.h"
#include "ui/widgets/list_rows.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace lumivex {

using namespace eng;

namespace {

// The order must match `SettingsPage`, because the navigation uses one index both for the label
// and for the page it opens.
constexpr std::array<std::string_view, 5> kPageLabels{"GIAO DIỆN", "ĐIỀU KHIỂN", "ĐỘ NHẠY",
                                                      "ÂM THANH & ĐỒ HOẠ", "TÀI KHOẢN"};
constexpr int kPageCount = static_cast<int>(kPageLabels.size());

// The icon is a child of the disc, so its anchors are fractions of the disc and not of the rail.
void AddGear(Object* rail) {
    const Ref<Image> disc =
        AddIcon("TopGearDisc", rail, GetV48MinimapCircleMaskSprite(), {0.1f, 0.892f, 0.9f, 0.98f});
    disc->setColor(ColCardActive);
    // The archive may have no such image; the built-in silhouette then takes its place.
    const Ref<Sprite> art = ArchiveSprite({"ui/skinf/skin_menu_2_setup.tga"});
    AddIcon("GearIc", &disc->object(), art ? art : GetV48ActionSilhouetteSprite("gear"),
            {0.14f, 0.14f, 0.86f, 0.86f});
}

} // namespace

// The callback must not run while the account page is being constructed: the tab and the scroll
// keeper are declared after `_account` and do not exist yet. It also holds `this`, so the modal
// has to stay at its address.
SettingsModal::SettingsModal(MobileUIManager& ui, HudCustomizer& customizer)
    : _ui(ui), _customizer(customizer), _account(ui, [this] { Rebuild(); }) {}

// With five pages, 9 becomes 4 (`Account`), while -1 leaves the tab alone. The scroll is reset
// before the rebuild, since the rebuild attaches the new list to it.
void SettingsModal::OpenSettingsModal(int forceTab) {
    if (forceTab >= 0) _settingsModalTab = static_cast<SettingsPage>(std::min(forceTab, kPageCount - 1));
    _listScroll.Reset();
    Rebuild();
}

void SettingsModal::Rebuild() {
    const Ref<Rectangle> safeArea = _ui.Root().SafeAreaRect();
    // Without a safe area nothing is built, but a tab chosen by `OpenSettingsModal` is kept for
    // the next call.
    if (!safeArea) return;
    const Ref<Image> overlay =
        CreateImage("V532SettingsOverlay", &safeArea->object(), {0.05f, 0.06f, 0.09f, 0.94f});
    overlay->rectangle().stretch();
    DimPastSafeArea(*overlay);
    _ui.Modals().Adopt(overlay->object());
    // The overlay has just been added, so the toasts have to move behind it in the child order to
    // be drawn above it.
    if (const Ref<Rectangle> toasts = _ui.Toasts().Stack()) toasts->object().moveToLast();

    Object& shell = AddCard("SettingsRoyalShell", &overlay->object(),
                            {.At = {0.015f, 0.02f, 0.985f, 0.98f},
                             .Fill = {0.115f, 0.096f, 0.082f, 0.98f},
                             .Outline = {0.88f, 0.7f, 0.32f, 0.96f},
                             .Thickness = 2.2f})
                        ->object();
    BuildHeader(shell);
    BuildNavigation(shell);
    BuildPage(AddCard("SettingsContentBox", &shell,
                      {.At = {0.3f, 0.142f, 0.978f, 0.876f},
                       .Fill = {0.085f, 0.078f, 0.072f, 0.94f},
                       .Outline = {0.56f, 0.44f, 0.24f, 0.82f},
                       .Thickness = 1.3f})
                  ->object());
    BuildBottomBar(shell);
}

void SettingsModal::BuildHeader(Object& shell) {
    AddLabel("SettingsTitle", &shell, "Cài đặt",
             {.At = {0.082f, 0.892f, 0.42f, 0.978f}, .Size = 24, .Ink = InkGold, .Align = Align::MiddleLeft});
    AddLabel("SettingsVerTag", &shell, literal(ActiveVersionBadgeText()),
             {.At = {0.56f, 0.902f, 0.915f, 0.968f}, .Size = 11, .Align = Align::MiddleRight});
    // Closing here stores the settings as well, so it does not work as a cancel.
    const Ref<Button> close = CreateCleanCloseButton("CloseSettingsBtn", &shell, false, [] {
        LumivexSettings::Instance().SaveAndApply();
        CloseActiveModal();
    });
    SetAnchors(close, {0.93f, 0.895f, 0.982f, 0.975f});
}

void SettingsModal::BuildNavigation(Object& shell) {
    Object* rail = &AddCard("LeftGearDiamondRail", &shell,
                            {.At = {0.008f, 0.015f, 0.068f, 0.985f}, .Fill = {0.08f, 0.068f, 0.06f, 0.96f}})
                        ->object();
    AddGear(rail);
    for (int page = 0; page < kPageCount; ++page) {
        const bool shown = page == static_cast<int>(_settingsModalTab);
        const float top = 0.84f - 0.095f * static_cast<float>(page), bottom = top - 0.078f;
        AddLabel(format("Diamond_{0}", page), rail, shown ? "◆" : "◇",
                 {.At = {0.05f, bottom, 0.95f, top},
                  .Size = shown ? 18 : 13,
                  .Ink = shown ? InkGold : InkWhite.withAlpha(0.85f)});
        // A tap goes through `OpenSettingsModal` and not `Rebuild`, so the new page starts without
        // the scroll position of the old one. `page` is captured by value because the loop
        // variable is gone by then.
        const LabeledButton button = AddButton(format("SettingsNav_{0}", page), &shell, kPageLabels[page],
                                               {.At = {0.08f, bottom, 0.285f, top},
                                                .Fill = shown ? ColGoldDark : ColCardGlass,
                                                .Border = shown ? ColGold : kWhite,
                                                .Size = 13,
                                                .Fit = {9, 14}},
                                               [this, page] {
                                                   PlayUiTab();
                                                   OpenSettingsModal(page);
                                               });
        PlaceLabelLeft(button, {0.09f, 0.05f, 0.95f, 0.95f});
        if (!shown) continue;
        AddOutline(&button.Face->object(), ColGold, 1.8f);
        button.Label->setStyle(FontStyle::BoldItalic);
    }
}

void SettingsModal::BuildPage(Object& box) {
    const RebuildSettingsPage rebuild = [this] { Rebuild(); };
    // The list is made only by the pages that scroll; the layout page places its cards straight
    // into the box. `margin` counts from both ends: 0.03 gives 0.03 to 0.97. Attaching each new
    // list to `_listScroll` is what carries the scroll position over a rebuild.
    const auto createList = [&](float margin, float spacing) -> Object& {
        const Ref<Object> list = CreateScrollVertical(&box, {0.025f, margin, 0.975f, 1 - margin}, spacing);
        _listScroll.Attach(*list);
        return *list;
    };
    // There is no default case, so a new `SettingsPage` value needs its own case here, or its box
    // stays empty.
    switch (_settingsModalTab) {
    case SettingsPage::HudLayout:
        return BuildHudLayoutPage(box, rebuild, [this] { _customizer.OpenHudCustomizerOverlay(); });
    case SettingsPage::Controls:
        return BuildControlsPage(createList(0.03f, 7), rebuild);
    case SettingsPage::Sensitivity:
        return BuildSensitivityPage(createList(0.05f, 10));
    case SettingsPage::SoundAndGraphics:
        return BuildSoundAndGraphicsPage(createList(0.03f, 8), rebuild);
    case SettingsPage::Account:
        return _account.Build(createList(0.03f, 8));
    }
}

// The left place holds either the way out of a battle or the reset, so the defaults cannot be
// restored from here during a battle.
void SettingsModal::BuildBottomBar(Object& shell) {
    constexpr float kBottom = 0.032f, kTop = 0.118f;
    if (_ui.Screen() == ScreenState::Battle) {
        AddActionButton("LeaveBattleFromCfgBtn", &shell, "Rời trận",
                        {.At = {0.085f, kBottom, 0.255f, kTop}, .WarmBronze = true},
                        [this] { LeaveBattle(); });
    } else {
        AddButton("ResetCfg", &shell, "Khôi phục mặc định",
                  {.At = {0.085f, kBottom, 0.285f, kTop}, .Fill = ColCardActive, .Border = ColGold}, [this] {
                      // The reset has to come first: the texture quality is read from the
                      // settings, and so are the rows that the rebuild draws.
                      LumivexSettings::Instance().ResetToDefaults();
                      ApplyChosenTextureQuality();
                      Rebuild();
                      ShowToast("Đã khôi phục cài đặt mặc định!");
                  });
    }
    AddButton(
        "CheckForLiveHotfixBtn", &shell, "Kiểm tra Cập nhật",
        {.At = {0.435f, kBottom, 0.615f, kTop}, .Fill = ColCardActive, .Border = ColCyan, .Fit = {9, 12}},
        [] {
            PlayUiClick();
            CloseActiveModal();
            RunInteractivePatchCheck();
        });
    _account.AddAccountButton(shell, kBottom, kTop);
    // Saves first, so that the HUD and the textures are brought in line with the values just
    // stored.
    AddActionButton("SaveCfg", &shell, "✓ Lưu & Đóng", {.At = {0.81f, kBottom, 0.978f, kTop}}, [] {
        LumivexSettings::Instance().SaveAndApply();
        ApplySettingsToHud();
        ApplyChosenTextureQuality();
        CloseActiveModal();
        ShowToast("Đã lưu cài đặt hệ thống!");
    });
}

void SettingsModal::LeaveBattle() {
    PlayUiClick();
    CloseActiveModal();
    const LumivexBattleController* battle = LumivexBattleController::Instance();
    // The match state is read before `LeaveMatchFromSettings` runs. A missing battle counts as
    // abandoned, and so does a match that has not ended; only an ended match gives false.
    _ui.Rooms().AbandonedBattleMidMatch = !battle || !battle->State().Match->IsMatchEnded;
    LeaveMatchFromSettings(_ui);
    ShowScreen(ScreenState::Lobby);
}

} // namespace lumivex
