/*
 * Fills the settings pages with rows and cards that show the stored values and write a new one
 * back when used. Most handlers follow one path: set the field, call `SaveAndApply`, push the
 * value to the HUD, the textures or the battle where that is needed, and rebuild the page last so
 * that it shows the new state. Sliders leave out the rebuild. Mute and voice speaker are the
 * exception: their state is held by the sound and voice controllers, not by the settings. Handlers
 * run long after the builder has returned, so they capture copies.
 */
#include "ui/settings/settings_pages.h"

#include "audio/voice_chat_controller.h"
#include "battle/battle_controller.h"
#include "battle/state/hero_loadout.h"
#include "battle/view/graphics_tier.h"
#include "battle/view/view_facade.h"
#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"
#include "engine/text.h"
#include "models/item_icons.h"
#include "settings/player_settings.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/hud.h"
#include "ui/settings/settings_rows.h"
#include "ui/sprites/circular_hud.h"
#include "ui/widgets/cell_grid.h"
#include "ui/widgets/list_rows.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

using namespace eng;

namespace {

// The index of the last card, not a count: loops over the cards run up to and including it.
constexpr int kCustomLayoutCard = 2;
constexpr int kQualityTiers = 5;
// Must stay in the order of the labels in `AddFrameRateRows`, since the picked index is looked up
// here.
constexpr std::array kFrameRates{30, 60, 90, 120};
constexpr Color kSchematicFill{0.07f, 0.08f, 0.11f, 0.96f};

struct LayoutCard {
    std::string_view Title, Subtitle;
};
// Indexed by the layout preset that the settings store, so the order of the cards is part of the
// stored meaning.
constexpr std::array<LayoutCard, 3> kLayoutCards{{
    {"GIAO DIỆN 2 NGÓN", "Dùng ngón cái tay phải và ngón cái tay trái để bắn"},
    {"GIAO DIỆN 3 NGÓN", "Dùng ngón cái tay phải và ngón trỏ tay trái để bắn"},
    {"GIAO DIỆN TÙY CHỈNH", "Tự tạo giao diện phù hợp nhất cho bạn (32 nút full màn)"},
}};

// Centre and radius are fractions of the schematic; the radius is measured along its width.
struct Circle {
    float X, Y, Radius;
};
// An entry with one circle stays in place in both layouts, because the second defaults to the
// first. `MLeftFire` gives two and moves from (0.14, 0.38) to (0.36, 0.84).
struct SchematicCircle {
    std::string_view Name, Text;
    Circle TwoFingers;
    Circle ThreeFingers = TwoFingers;
};
// `MAds` moves down in the second layout because `MLeftFire` takes the spot next to its first one.
// Later entries are drawn after earlier ones.
constexpr SchematicCircle kSchematic[] = {
    {"MMap", "Bản\nđồ", {0.16f, 0.82f, 0.13f}},
    {"MLeftFire", "Bắn\ntrái", {0.14f, 0.38f, 0.1f}, {0.36f, 0.84f, 0.1f}},
    {"MAds", "⊕", {0.4f, 0.78f, 0.07f}, {0.36f, 0.58f, 0.07f}},
    {"MMove", "Di\nchuyển", {0.32f, 0.18f, 0.13f}},
    {"MSwap", "ĐỔI\nSÚNG", {0.76f, 0.8f, 0.15f}},
    {"MSk1", "SK1", {0.62f, 0.58f, 0.08f}},
    {"MSk2", "SK2", {0.76f, 0.53f, 0.08f}},
    {"MSk3", "SK3", {0.9f, 0.6f, 0.08f}},
    {"MFire", "BẮN\nPHẢI", {0.74f, 0.3f, 0.14f}},
};

/// How a setting maps to the whole numbers of its slider.
struct SliderScale {
    // Slider steps for a stored value of 1: at 50, a stored 1.5 is shown as 75.
    float StepsPerUnit;
    SliderRange Shown;
    float Min, Max; ///< of the stored value
};
// The slider starts at 1 and not 0, and step 1 gives 1 / 100 = 0.01, the smallest value that is
// stored.
constexpr SliderScale kGyroScale{.StepsPerUnit = 100, .Shown = {1, 100}, .Min = 0.01f, .Max = 1};
constexpr SliderScale kLookScale{.StepsPerUnit = 50, .Shown = {1, 100}, .Min = 0.02f, .Max = 3};
// Unlike the other two scales, this one reaches 0, so a volume can be turned down fully.
constexpr SliderScale kVolumeScale{.StepsPerUnit = 100, .Shown = {0, 100}, .Min = 0, .Max = 1};

LumivexSettings& Settings() { return LumivexSettings::Instance(); }

// Outside a battle there is no controller and nothing to do.
void ApplyBattleGraphicsTier() {
    if (LumivexBattleController* battle = LumivexBattleController::Instance())
        battle->View().Tier().ApplyEffectiveBattleGraphicsTier();
}

/// Adds rows that are each bound to one field of the settings.
class BoundRows {
public:
    // Keeps its own copy of the callback and passes a further copy to each handler, so the
    // handlers outlive this object. The list is needed only while rows are being added.
    BoundRows(Object& list, RebuildSettingsPage rebuild) : _list(&list), _rebuild(std::move(rebuild)) {}

    // The member pointer serves for reading the shown value now and for writing the new one later,
    // so both always concern the same field.
    void Switch(std::string_view id, std::string_view title, bool SettingValues::*field) const {
        BuildSwitchRow(_list, id, title, Settings().*field, Store<bool>(field));
    }
    /// The options are "Tắt", "Bật".
    void ReversedSwitch(std::string_view id, std::string_view title, bool SettingValues::*field) const {
        // The row reports the index of an option, so pick 1 ("Bật") is turned into true and pick 0
        // into false. Swapping the labels would invert the setting.
        BuildOriginalGameSegmentRow(_list, id, title, {"Tắt", "Bật"}, Settings().*field ? 1 : 0,
                                    [store = Store<bool>(field)](int pick) { store(pick == 1); });
    }
    /// The field holds the index of the option.
    void Choice(std::string_view id, std::string_view title, const std::vector<std::string_view>& options,
                int SettingValues::*field) const {
        // A stored 7 with three options marks the last one, index 2; the stored value itself
        // changes only when an option is picked. `options` must not be empty, or the upper bound
        // would be -1, below the lower.
        const int chosen = std::clamp(Settings().*field, 0, static_cast<int>(options.size()) - 1);
        BuildOriginalGameSegmentRow(_list, id, title, options, chosen, Store<int>(field));
    }

private:
    // Makes the handler shared by the bound rows. The rebuild comes last because it reads the
    // settings again to draw the page.
    template <class T> std::function<void(T)> Store(T SettingValues::*field) const {
        return [field, rebuild = _rebuild](T value) {
            Settings().*field = value;
            Settings().SaveAndApply();
            rebuild();
        };
    }

    Object* _list;
    RebuildSettingsPage _rebuild;
};

// Converts in both directions with one scale. With `kLookScale` a stored 1.5 is shown as 75, and
// moving to 80 stores 80 / 50 = 1.6. The shown number is clamped to the slider's range, so a
// stored value outside it puts the handle at the nearest end without being changed. There is no
// rebuild, which would replace the slider while it is being dragged.
void AddBoundSlider(Object& list, std::string_view id, std::string_view title, float SettingValues::*field,
                    const SliderScale& scale) {
    const int shown =
        std::clamp(roundEven(Settings().*field * scale.StepsPerUnit), scale.Shown.Min, scale.Shown.Max);
    BuildOriginalGameSliderRow(&list, id, title, scale.Shown, shown, [field, scale](int steps) {
        // The cast comes before the division, so the fraction is kept.
        Settings().*field = std::clamp(static_cast<float>(steps) / scale.StepsPerUnit, scale.Min, scale.Max);
        Settings().SaveAndApply();
    });
}

// Turns centre and radius into anchors, with the height stretched by 1.15. `MMap` at (0.16, 0.82)
// with radius 0.13 spans 0.03 to 0.29 across and about 0.67 to 0.97 upwards. A new entry has to
// keep its centre 1.15 radii away from the upper and lower edge to stay inside the schematic.
void MiniCircle(Object* schematic, std::string_view name, std::string_view text, const Circle& at) {
    const float halfHeight = 1.15f * at.Radius;
    const Ref<Image> circle =
        AddIcon(name, schematic, GetV48FrostedCircleButtonSprite(false),
                {at.X - at.Radius, at.Y - halfHeight, at.X + at.Radius, at.Y + halfHeight});
    circle->setColor({0.18f, 0.24f, 0.36f, 0.88f});
    AddOutline(&circle->object(), {0.62f, 0.76f, 0.92f, 0.8f}, 1.2f);
    AddLabel("Txt", &circle->object(), text, {.Size = 8, .Fit = {6, 9}});
}

void DrawSchematic(Object* schematic, bool threeFingers) {
    // Added before the circles so that it lies beneath them.
    AddCard("LeftThumbZone", schematic, {.At = {0, 0, 0.48f, 1}, .Fill = {0.75f, 0.82f, 0.94f, 0.22f}});
    for (const SchematicCircle& circle : kSchematic)
        MiniCircle(schematic, circle.Name, circle.Text,
                   threeFingers ? circle.ThreeFingers : circle.TwoFingers);
}

Ref<Image> AddLayoutCard(Object& box, int index) {
    // A stored preset above 2 also marks the custom card.
    const bool selected = index == std::min(Settings().HudLayoutPreset, kCustomLayoutCard);
    const Ref<Image> card =
        AddCard(format("HudLayoutCard_{0}", index), &box,
                {.At = RailCell(index, 3, {0.03f, 0.1f, 0.97f, 0.92f}, 0.022f),
                 .Fill = selected ? Color(0.22f, 0.17f, 0.11f, 0.98f) : Color(0.14f, 0.13f, 0.12f, 0.95f),
                 .Outline = selected ? Color(1, 0.84f, 0.24f, 1) : Color(0.46f, 0.38f, 0.24f, 0.8f),
                 .Thickness = selected ? 2.6f : 1.2f});
    // Ends at 0.26 of the card's height; the schematic that `BuildHudLayoutPage` adds begins at
    // 0.28, so the two do not overlap.
    Object* footer = &AddCard("CardFooter", &card->object(),
                              {.At = {0.03f, 0.02f, 0.97f, 0.26f}, .Fill = {0.1f, 0.09f, 0.08f, 0.94f}})
                          ->object();
    AddLabel("Title", footer, kLayoutCards[index].Title,
             {.At = {0.03f, 0.52f, 0.97f, 0.94f},
              .Ink = selected ? InkGold : InkWhite,
              .Font = FontStyle::BoldItalic});
    AddLabel("Sub", footer, kLayoutCards[index].Subtitle,
             {.At = {0.05f, 0.08f, 0.95f, 0.52f}, .Size = 10, .Fit = {7, 10}, .Font = FontStyle::Normal});
    return card;
}

void DrawWheelStyle(Object* card, Sprite* weapon) {
    Object* wheel =
        &AddIcon("MiniWheel", card, GetV48FrostedCircleButtonSprite(true), {0.3f, 0.26f, 0.7f, 0.95f})
             ->object();
    // Arc, weapon and count are placed in the ring, so its rectangle has to be as round as its image.
    const Ref<Object> ring = CreateFullscreenPanel("Ring", wheel);
    ring->add<AspectFitter>();
    const Ref<Image> arc = AddIcon("GoldArc", ring, GetV48FrostedCircleButtonSprite(false), {});
    arc->setColor(ColGold);
    // Shows 45 percent of the ring in gold, starting from the fill's origin and going clockwise.
    arc->setFill(Image::Fill::Clockwise, 0.45f);
    AddIcon("Gun", ring, weapon, {0.16f, 0.3f, 0.84f, 0.8f});
    AddLabel("Am", ring, "30", {.At = {0.24f, 0.14f, 0.7f, 0.4f}, .Align = Align::LowerLeft});
}

// Draws six slots in a row, the first with a gold outline as the chosen one.
void DrawRowStyle(Object* card, Sprite* weapon) {
    constexpr int kSlots = 6;
    for (int i = 0; i < kSlots; ++i) {
        Object* slot = &AddCard(format("MiniSlot_{0}", i), card,
                                {.At = RailCell(i, kSlots, {0.04f, 0.4f, 0.96f, 0.78f}, 0.012f),
                                 .Fill = kSchematicFill,
                                 .Outline = i == 0 ? ColGold : Color(0.62f, 0.76f, 0.92f, 0.7f),
                                 .Thickness = 1.2f})
                            ->object();
        // The first `kBattleWeaponSlots` slots show the weapon and the rest a star. If the sprite
        // could not be found, each slot gets a star.
        if (weapon && i < kBattleWeaponSlots)
            AddIcon("G", slot, weapon, {0.08f, 0.08f, 0.92f, 0.92f});
        else
            AddLabel("Star", slot, "★", {.Size = 16, .Ink = InkGold});
    }
}

// The card index is the stored style: 0 draws the wheel and 1 the row. Another stored value would
// mark neither card. Both previews share one weapon sprite.
void AddSwitcherStyleCards(Object& list, const RebuildSettingsPage& rebuild) {
    constexpr std::array<std::string_view, 2> kLabels{"Theo đường tròn", "Theo hàng ngang"};
    const Ref<Object> holder = AddListPanel("WpnSwitcherStyleCards", &list, 148);
    const Ref<Sprite> weapon = ResolveWeaponIconSprite("smg_01");
    for (int style = 0; style < 2; ++style) {
        const bool selected = Settings().WeaponSwitcherStyle == style;
        const Ref<Image> card =
            AddCard(format("StyleCard_{0}", style), holder,
                    {.At = RailCell(style, 2, {0.005f, 0.02f, 0.995f, 0.98f}, 0.02f),
                     .Fill = selected ? Color(0.24f, 0.18f, 0.11f, 0.98f) : Color(0.14f, 0.13f, 0.12f, 0.94f),
                     .Outline = selected ? Color(1, 0.84f, 0.22f, 1) : Color(0.45f, 0.38f, 0.24f, 0.78f),
                     .Thickness = selected ? 2.5f : 1.1f});
        (style == 0 ? DrawWheelStyle : DrawRowStyle)(&card->object(), weapon);
        AddLabel("StyleLbl", &card->object(), kLabels[style],
                 {.At = {0.04f, 0.03f, 0.96f, 0.24f}, .Ink = selected ? InkGold : InkWhite});
        // The HUD is updated right away, after the style has been stored and before the page is
        // rebuilt, without waiting for the save button.
        MakeTappable(*card, [style, rebuild] {
            PlayUiClick();
            Settings().WeaponSwitcherStyle = style;
            Settings().SaveAndApply();
            ApplySettingsToHud();
            rebuild();
        });
    }
}

void AddSoundRows(Object& list, const RebuildSettingsPage& rebuild) {
    const MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance();
    // The row shows sound on, while the synthesizer stores muted, so the value is negated both
    // here and in the handler. Without a synthesizer the row shows on.
    BuildSwitchRow(&list, "RowSoundMaster", "Âm thanh tổng & Nhạc nền", !sound || !sound->Muted,
                   [rebuild](bool on) {
                       // Looked up again, because the handler runs later than the lookup above.
                       if (auto* synthesizer = MobileSoundSynthesizer::Instance()) synthesizer->SetMuted(!on);
                       rebuild();
                   });
    AddBoundSlider(list, "RowBgmVol", "Âm lượng Nhạc nền (BGM)", &SettingValues::BgmVolume, kVolumeScale);
    AddBoundSlider(list, "RowSfxVol", "Âm lượng Hiệu ứng (SFX)", &SettingValues::SfxVolume, kVolumeScale);
    const Ref<LumivexVoiceChatController> voice = LumivexVoiceChatController::EnsureInstance();
    BuildSwitchRow(&list, "RowVoiceSpk", "Loa Voice Chat Tổ Đội", voice && voice->SpeakerEnabled,
                   [voice, rebuild](bool on) {
                       // The controller can only be toggled here, so the wanted state is compared
                       // first; otherwise a call with the present state would flip it. The rebuild
                       // then shows the state the controller really has.
                       if (voice && voice->SpeakerEnabled != on) voice->ToggleSpeaker();
                       rebuild();
                   });
}

void AddFrameRateRows(Object& list, const RebuildSettingsPage& rebuild) {
    // A stored rate that is not in the table, such as 75, marks the first option, 30 FPS, but
    // stays stored until an option is picked. Pick 2 stores 90.
    const auto rate = std::ranges::find(kFrameRates, Settings().TargetFps);
    BuildOriginalGameSegmentRow(
        &list, "RowFpsCap", "Giới hạn khung hình (FPS)", {"30 FPS", "60 FPS", "90 FPS", "120 FPS"},
        rate == kFrameRates.end() ? 0 : static_cast<int>(rate - kFrameRates.begin()), [rebuild](int pick) {
            Settings().TargetFps = kFrameRates[pick];
            Settings().SaveAndApply();
            rebuild();
        });
    BuildSwitchRow(&list, "RowAutoAdaptFps", "Tự tối ưu mượt cho máy yếu", Settings().AutoAdaptiveFps,
                   [rebuild](bool on) {
                       Settings().AutoAdaptiveFps = on;
                       // A drop left from the time the adaptation was on would otherwise remain
                       // with nothing to adapt it, so it is cleared before the tier is applied to
                       // the battle.
                       if (!on) Settings().RuntimeAdaptiveTierDrop = 0;
                       Settings().SaveAndApply();
                       ApplyBattleGraphicsTier();
                       rebuild();
                   });
    // The temporary is gone after this statement; the handler works on its own copies.
    BoundRows(list, rebuild).Switch("RowShowFps", "Hiện chỉ số FPS & Ping", &SettingValues::ShowFpsCounter);
}

// Adds a button for each tier from 0 to 4, and its index is the stored quality. The stored tier is
// drawn as an action button, the others as plain ones, and all share one handler, so tapping the
// chosen tier applies it again.
void AddQualityRow(Object& list, const RebuildSettingsPage& rebuild) {
    const Ref<Object> row = AddSettingsRowCard(&list, "RowGfxQuality", 52);
    for (int tier = 0; tier < kQualityTiers; ++tier) {
        const std::string name = format("Gfx_{0}", tier);
        const std::string_view label = LumivexSettings::GetQualityDisplayName(tier);
        const Anchors at = RailCell(tier, kQualityTiers, {0.02f, 0.14f, 0.98f, 0.86f}, 0.01f);
        // The quality is set before both apply calls, as `ApplyChosenTextureQuality` takes it from
        // the settings and not from an argument. The tier drop is reset too, so a fresh choice
        // does not start with an old reduction.
        const auto choose = [tier, rebuild] {
            Settings().GraphicsQuality = tier;
            Settings().RuntimeAdaptiveTierDrop = 0;
            Settings().SaveAndApply();
            ApplyChosenTextureQuality();
            ApplyBattleGraphicsTier();
            rebuild();
        };
        if (tier == Settings().GraphicsQuality)
            AddActionButton(name, row, label, {.At = at, .Size = 12}, choose);
        else
            AddButton(name, row, label,
                      {.At = at, .Fill = kSettingsOptionFill, .Border = ColTextDim, .Size = 11}, choose);
    }
}

} // namespace

// Callers have to store the quality first. Without a data manager the call does nothing.
void ApplyChosenTextureQuality() {
    if (LumivexDataManager* content = LumivexDataManager::Instance())
        content->Sprites().ApplyRuntimeTextureQuality(Settings().GraphicsQuality);
}

void BuildHudLayoutPage(Object& box, const RebuildSettingsPage& rebuild,
                        const std::function<void()>& openCustomizer) {
    for (int index = 0; index <= kCustomLayoutCard; ++index) {
        const Ref<Image> card = AddLayoutCard(box, index);
        Object* schematic = &AddCard("SchematicPreview", &card->object(),
                                     {.At = {0.03f, 0.28f, 0.97f, 0.97f}, .Fill = kSchematicFill})
                                 ->object();
        // The custom card has no schematic circles and is not tappable itself; only its button
        // leads on.
        if (index == kCustomLayoutCard) {
            AddActionButton("OpenHudCustomizerBtn", schematic, "CHỈNH SỬA",
                            {.At = {0.16f, 0.4f, 0.84f, 0.6f}, .Size = 15, .WarmBronze = true},
                            [openCustomizer] {
                                // Runs before the editor opens, because the editor writes its
                                // changes straight into the settings.
                                Settings().TakeUpOwnHudLayout();
                                openCustomizer();
                            });
            continue;
        }
        // Card 1 is the layout for three fingers, card 0 the one for two.
        DrawSchematic(schematic, index == 1);
        MakeTappable(*card, [index, rebuild] {
            PlayUiClick();
            Settings().ApplyHudLayoutPreset(index);
            rebuild();
            ShowToast(format("Đã áp dụng {0}!", kLayoutCards[index].Title));
        });
    }
}

// Rows whose setting needs nothing beyond saving go through `rows`; those that must also reach the
// HUD at once have handlers of their own.
void BuildControlsPage(Object& list, const RebuildSettingsPage& rebuild) {
    const BoundRows rows(list, rebuild);
    AddSectionHeader(&list, "Hỗ trợ ngắm bắn");
    rows.Switch("RowAimAssist", "Hỗ trợ ngắm", &SettingValues::AimAssist);
    rows.Switch("RowAutoFire", "Tự động bắn", &SettingValues::AutoFire);
    rows.Switch("RowSniperHold", "Súng ngắm giữ mở tâm, thả bắn",
                &SettingValues::SniperHoldToScopeReleaseToFire);

    AddSectionHeader(&list, "Cài đặt cơ bản");
    // The row says fixed while the setting says floating, so the value is negated when shown and
    // when stored. A plain `Switch` could neither do that nor update the HUD.
    BuildSwitchRow(&list, "RowFixedMove", "Cố định nút di chuyển", !Settings().JoystickFloating,
                   [rebuild](bool fixed) {
                       Settings().JoystickFloating = !fixed;
                       Settings().SaveAndApply();
                       ApplySettingsToHud();
                       rebuild();
                   });
    rows.Switch("RowFixedAim", "Cố định nút ngắm", &SettingValues::FixedAimScopeButton);
    rows.Switch("RowRotFire", "Xoay khi bắn", &SettingValues::RotateWhileFiring);
    rows.Switch("RowVibrate", "Rung", &SettingValues::VibrationEnabled);
    // The position of an option is what gets stored, so reordering the options would change the
    // meaning of settings already saved. The same holds for the gyro mode below.
    rows.Choice("RowAutoSwitchWpn", "Tự động đổi súng", {"Trước-sau", "Vòng tròn", "Tắt"},
                &SettingValues::AutoWeaponSwitchMode);

    AddSectionHeader(&list, "Chọn cách đổi vũ khí");
    AddSwitcherStyleCards(list, rebuild);

    AddSectionHeader(&list, "Con quay hồi chuyển (Gyro 4 hướng)");
    rows.Choice("RowGyroMode", "Con quay hồi chuyển", {"Luôn bật", "Bật khi bắn", "Tắt"},
                &SettingValues::GyroMode);
    rows.ReversedSwitch("RowGyroInvH", "Đảo ngược Gyro ngang (Trái/Phải)",
                        &SettingValues::GyroInvertHorizontal);
    rows.ReversedSwitch("RowGyroInvV", "Đảo ngược Gyro dọc (Lên/Xuống)", &SettingValues::GyroInvertVertical);
    AddBoundSlider(list, "RowGyroVert", "Độ nhạy Gyro dọc", &SettingValues::GyroVerticalSens, kGyroScale);
    AddBoundSlider(list, "RowGyroHoriz", "Độ nhạy Gyro ngang", &SettingValues::GyroHorizontalSens,
                   kGyroScale);
}

// Takes no rebuild callback, as it holds nothing but sliders.
void BuildSensitivityPage(Object& list) {
    AddSectionHeader(&list, "Độ nhạy");
    AddBoundSlider(list, "RowSensLook", "Độ nhạy xoay màn hình", &SettingValues::LookSensitivity, kLookScale);
    AddBoundSlider(list, "RowSensFire", "Độ nhạy khi bắn", &SettingValues::FiringSensitivity, kLookScale);
    AddBoundSlider(list, "RowSensAds", "Độ nhạy khi ngắm", &SettingValues::AdsSensitivity, kLookScale);
}

void BuildSoundAndGraphicsPage(Object& list, const RebuildSettingsPage& rebuild) {
    AddSectionHeader(&list, "Âm thanh & Giọng nói");
    AddSoundRows(list, rebuild);
    AddSectionHeader(&list, "Đồ hoạ 3D & Tần số quét 120 FPS");
    AddFrameRateRows(list, rebuild);
    AddQualityRow(list, rebuild);
}

} // namespace lumivex
