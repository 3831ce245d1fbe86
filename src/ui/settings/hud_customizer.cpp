/*
 * A full-screen editor in which the player drags the battle controls and changes their size and
 * opacity. Opening it hides the lobby or battle panel, builds a preview for each key inside copies
 * of the HUD's parent areas, and adds a movable dock with the tools. Edits go into the settings,
 * and SyncInspectorAndPreview then redraws the dock's text and the previews from there and lays
 * out the real HUD. The previews are found by the index of their key, so they and the dock must
 * exist before the first sync. Closing the overlay shows the hidden panels again.
 */
#include "ui/settings/hud_customizer.h"

#include "engine/text.h"
#include "models/item_icons.h"
#include "progression/game_systems.h"
#include "progression/items/quick_items.h"
#include "settings/player_settings.h"
#include "ui/hud/control_registry.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/hud.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/root_canvas.h"
#include "ui/shell/safe_area_fit.h"
#include "ui/shell/screen_switch.h"
#include "ui/shell/toast_stack.h"
#include "ui/sprites/art_sheets.h"
#include "ui/sprites/circular_hud.h"
#include "ui/sprites/item_slots.h"
#include "ui/sprites/panels.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/hud_drag_handle.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

// Counts the keys and not the rows of kLooks, so a key without a row still gets a preview.
constexpr int kControlCount = static_cast<int>(kHudControlKeys.size());
// An arena that is not larger than this in both directions is taken to have no usable size, and
// nothing is clamped to it.
constexpr float kMinArenaSize = 100;
// How far the arena reaches beyond the canvas on each side. BuildGroups takes the same amount off
// again.
constexpr float kOverscan = 2;
// Added at each press, not multiplied: a scale of 1 is passed on as 1.08, an alpha of 1 as 0.9 or
// 1.1.
constexpr float kScaleStep = 0.08f, kAlphaStep = 0.1f;

// The parent area of a control. It decides in which space the offset is measured, and the right
// cluster has a scale of its own.
enum class Group { Screen, RightCluster, Joystick };
// Decides the sprite, whether it is sliced, where the label goes and whether the preview lies
// behind the others.
enum class Shape { Circle, DoubleRing, Panel, Minimap, GoldSlot, Slot, SkillOrb, JoystickRing };

// The defaults describe a plain circle on the screen, so a row names just what differs.
struct ControlLook {
    std::string_view Key, Label;
    Group Parent = Group::Screen;
    Shape Frame = Shape::Circle;
};
// Looked up by key, so the order of the rows has no effect; the order of the previews is that of
// kHudControlKeys. If a key occurred twice, the first row would win.
constexpr ControlLook kLooks[] = {
    {"fire", "BẮN PHẢI", Group::RightCluster, Shape::DoubleRing},
    {"leftfire", "BẮN TRÁI", Group::Screen, Shape::DoubleRing},
    {"jump", "NHẢY", Group::RightCluster},
    {"ads", "NGẮM", Group::RightCluster},
    {"reload", "NẠP", Group::RightCluster},
    {"roll", "LĂN", Group::RightCluster},
    {"swap", "ĐỔI SÚNG", Group::RightCluster},
    {"fly", "BAY", Group::RightCluster},
    {"detonate", "KÍCH NỔ", Group::RightCluster, Shape::Panel},
    {"mic", "MIC"},
    {"spk", "LOA"},
    {"cfg", "CÀI ĐẶT"},
    {"pause", "DỪNG"},
    {"preview", "XEM"},
    {"tabkd", "K/D"},
    {"report", "TỐ CÁO"},
    {"emote", "ĐỘNG TÁC"},
    {"radar", "MINI MAP", Group::Screen, Shape::Minimap},
    {"topscore", "TỶ SỐ TRẬN", Group::Screen, Shape::Panel},
    {"vital", "THANH MÁU / GIÁP", Group::Screen, Shape::Panel},
    {"wpnslot0", "Ô SÚNG 1", Group::Screen, Shape::GoldSlot},
    {"wpnslot1", "Ô SÚNG 2", Group::Screen, Shape::Slot},
    {"wpnslot2", "Ô SÚNG 3", Group::Screen, Shape::Slot},
    {"itemslot0", "Ô ITEM 4", Group::Screen, Shape::Slot},
    {"itemslot1", "Ô ITEM 5", Group::Screen, Shape::Slot},
    {"itemslot2", "Ô ITEM 6", Group::Screen, Shape::Slot},
    {"skill0", "SKILL 1", Group::RightCluster, Shape::SkillOrb},
    {"skill1", "SKILL 2", Group::RightCluster, Shape::SkillOrb},
    {"skill2", "SKILL 3", Group::RightCluster, Shape::SkillOrb},
    {"skill3", "SKILL 4", Group::RightCluster, Shape::SkillOrb},
    {"boss", "SKILL BỊ ĐỘNG", Group::Screen, Shape::Panel},
    {"joy", "JOYSTICK", Group::Joystick, Shape::JoystickRing},
};

// The anchors are fractions of the dock, so each size needs its own. The title takes 0.22 of 114,
// about 25 units, when expanded, and 0.8 of 38, about 30 units, when collapsed.
struct DockLayout {
    glm::vec2 Size;
    Anchors Title, Collapse, QuickSave;
    std::string_view CollapseLabel;
};
const DockLayout kExpandedDock{.Size = {680, 114},
                               .Title = {0.025f, 0.74f, 0.68f, 0.96f},
                               .Collapse = {0.75f, 0.73f, 0.87f, 0.95f},
                               .QuickSave = {0.88f, 0.73f, 0.985f, 0.95f},
                               .CollapseLabel = "▲ Thu Gọn"};
const DockLayout kCollapsedDock{.Size = {520, 38},
                                .Title = {0.025f, 0.1f, 0.68f, 0.9f},
                                .Collapse = {0.69f, 0.1f, 0.84f, 0.9f},
                                .QuickSave = {0.85f, 0.1f, 0.985f, 0.9f},
                                .CollapseLabel = "▼ Mở Rộng"};

LumivexSettings& Settings() { return LumivexSettings::Instance(); }

/// A control without a row is a circle on the screen with no label of its own.
ControlLook LookOf(std::string_view key) {
    const auto* look = std::ranges::find(kLooks, key, &ControlLook::Key);
    return look != std::end(kLooks) ? *look : ControlLook{.Key = key, .Label = {}};
}

bool IsFixedAimButton(std::string_view key) { return key == "ads" && Settings().FixedAimScopeButton; }

// The fixed aim button comes first, so that its label tells why it will not move. A key without a
// label is shown in capitals, "abc" as "ABC".
std::string ResolveShortHandleLabel(std::string_view key) {
    if (IsFixedAimButton(key)) return "NGẮM [CỐ ĐỊNH]";
    const std::string_view label = LookOf(key).Label;
    return label.empty() ? upper(key) : std::string(label);
}

SpriteRef ResolvePreviewSprite(std::string_view key) {
    switch (LookOf(key).Frame) {
    // Leaves the switch for the plain circle at the end, which also serves the keys that have no
    // row.
    case Shape::Circle:
        break;
    case Shape::DoubleRing:
        return GetV48FrostedCircleButtonSprite(true);
    case Shape::Panel:
        return GetOmbreCapsuleSprite(OmbreTheme::StarGlass, false);
    case Shape::Minimap:
        return GetV48CircularMinimapBezelSprite();
    case Shape::GoldSlot:
        return GetHarmonizedBattlefieldRaritySlotSprite(0, true);
    case Shape::Slot:
        return GetHarmonizedBattlefieldRaritySlotSprite(0, false);
    case Shape::SkillOrb:
        return GetV48GoldenSkillOrbSprite(false);
    case Shape::JoystickRing:
        return GetV48JoystickRingSprite();
    }
    return GetV48FrostedCircleButtonSprite(false);
}

SpriteRef ResolveSlotPreviewIcon(std::string_view key) {
    // Takes the last character as a digit: "wpnslot2" gives 2. For other keys the number means
    // nothing, and the prefix tests below keep it from being used. The key must not be empty.
    const int slot = key.back() - '0';
    if (key.starts_with("wpnslot")) return HudWeaponSlotIcon(slot);
    if (!key.starts_with("itemslot")) return {};
    // Prefers the icon that the HUD shows now. Without one, the item equipped in that slot
    // supplies it, and with neither the preview gets no icon.
    if (const SpriteRef shown = HudItemSlotIcon(slot)) return shown;
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    const BattleQuickItemDef* item =
        systems ? systems->BattleItems().GetEquippedBattleQuickItem(slot) : nullptr;
    return item ? ResolveIconSprite(*item) : nullptr;
}

// A control that is not registered counts from 0, so its offset alone places the preview, measured
// from the middle of the parent where BuildPreview pins it.
glm::vec2 BasePositionOf(std::string_view key) {
    const HudControl* control = FindHudControl(key);
    return control ? control->BasePos : glm::vec2(0);
}

// Computed anew at each call, because both the screen size and the settings can change while the
// editor is open.
HudScales ScalesOf(MobileUIManager& ui) { return {ui.SafeArea().GetEffectiveScreenSize(), Settings()}; }

// The local scale is not copied; SyncInspectorAndPreview sets it on the previews.
void CopyPlacement(const Rectangle& from, Rectangle& to) {
    to.setAnchors(from.anchorMin(), from.anchorMax());
    to.setPivot(from.pivot());
    to.setSizeDelta(from.sizeDelta());
    to.setAnchoredPosition(from.anchoredPosition());
}

// Both anchors meet in one point, so the size delta is the whole size. The pivot is the same
// point: {1, 0} puts the lower right corner of the rectangle into that of its parent, {0.5, 0.5}
// centers it.
void Pin(Rectangle& rectangle, const glm::vec2& anchor, const glm::vec2& size) {
    rectangle.setAnchors(anchor, anchor);
    rectangle.setPivot(anchor);
    rectangle.setSizeDelta(size);
    rectangle.setAnchoredPosition({0, 0});
}

/// How far the preview has to move in its parent's space so that its center lies well inside the arena.
glm::vec2 EdgeCorrection(const Rectangle& preview, const Rectangle& arena) {
    // The center must stay this far from the edges. In an arena from -500 to 500 it may go to 482,
    // so a center at 495 is moved back by 13. The tolerance keeps rounding errors of the
    // conversion from being added to the offset.
    constexpr float kEdgeMargin = 18, kTolerance = 0.01f;
    const Rect bounds = arena.rect(), own = preview.rect();
    if (bounds.width <= kMinArenaSize || bounds.height <= kMinArenaSize) return {0, 0};
    const glm::vec2 center = localToLocal(preview, {own.x + own.width / 2, own.y + own.height / 2}, arena);
    const glm::vec2 corner(bounds.x, bounds.y);
    const glm::vec2 inside = glm::clamp(center, corner + kEdgeMargin,
                                        corner + glm::vec2(bounds.width, bounds.height) - kEdgeMargin);
    if (std::abs(inside.x - center.x) <= kTolerance && std::abs(inside.y - center.y) <= kTolerance)
        return {0, 0};
    // Both points are converted before they are subtracted, because the parent may be scaled. In a
    // cluster with scale 0.8, a correction of 8 arena units has to be 10 units of the parent.
    return localToLocal(arena, inside, *preview.parent()) - localToLocal(arena, center, *preview.parent());
}

// Shared by the save button of the dock's body and the quick one in its header. Nothing else in
// the editor calls SaveAndApply.
void SaveAndClose() {
    Settings().SaveAndApply();
    CloseActiveModal();
    ShowToast(format("Đã lưu bố cục {0} nút cá nhân toàn màn hình!", kControlCount));
}

} // namespace

// False for an unknown key, since LookOf places it on the screen.
bool IsRightClusterKey(std::string_view key) { return LookOf(key).Parent == Group::RightCluster; }

void HudCustomizer::OpenHudCustomizerOverlay() {
    const Ref<Object> canvas = _ui.Root().CanvasObject();
    if (!canvas) return;
    EnsureAiUiV28SkinsLoaded();
    const Ref<Image> arena = CreateImage("FullScreenHudCustomizer", canvas, {0.02f, 0.06f, 0.14f, 0.98f});
    arena->rectangle().stretch({0, 0}, {1, 1}, glm::vec2(-kOverscan), glm::vec2(kOverscan));
    // The callback makes the panels hidden below visible again when the overlay closes.
    _ui.Modals().Adopt(arena->object(), [this] { RestoreScreenPanels(); });
    // The overlay is the newest child of the canvas and would cover the toasts, one of which
    // explains why the fixed aim button cannot be dragged.
    if (const Ref<Rectangle> toasts = _ui.Toasts().Stack()) toasts->object().moveToLast();
    HideScreenPanels();

    _arena = &arena->object();
    _selectedIdx = 0;
    // BuildPreview appends, so entries left from an earlier opening would shift the indices away
    // from the keys.
    _previews.clear();
    BuildGuides();
    const Groups groups = BuildGroups();
    for (int index = 0; index < kControlCount; ++index) BuildPreview(index, groups);
    BuildDock();
    // Needs the previews and the dock's inspector, so it comes last. Until then the inspector is
    // empty and the previews lack their offsets.
    SyncInspectorAndPreview();
}

// Notes for both panels whether they were visible, so that closing brings back just those. A panel
// that is missing or already hidden stays as it is.
void HudCustomizer::HideScreenPanels() {
    const auto hide = [this](ScreenState screen) {
        const Ref<Object> panel = _ui.Screens().Panel(screen);
        if (!panel || !panel->active()) return false;
        panel->setActive(false);
        return true;
    };
    _hudEditorRestoresLobby = hide(ScreenState::Lobby);
    _hudEditorRestoresBattle = hide(ScreenState::Battle);
}

void HudCustomizer::RestoreScreenPanels() {
    // Reading the flag also clears it, so a second call does not show a panel that was hidden for
    // another reason since.
    if (std::exchange(_hudEditorRestoresLobby, false))
        _ui.Screens().Panel(ScreenState::Lobby)->setActive(true);
    if (std::exchange(_hudEditorRestoresBattle, false))
        _ui.Screens().Panel(ScreenState::Battle)->setActive(true);
}

void HudCustomizer::BuildGuides() {
    constexpr Color kEdge{0.32f, 0.86f, 1, 0.42f}, kGuide{0.36f, 0.82f, 1, 0.18f};
    const auto addLine = [](std::string_view name, Object* parent, const Anchors& at, float thickness,
                            const Color& color) {
        const Ref<Image> line = CreateImage(name, parent, color);
        line->setTouchTarget(false);
        SetAnchors(line, at);
        // Anchors without width make a vertical line: the left edge (0, 0, 0, 1) gets the size
        // delta (8, 0), which is 8 wide and as high as its parent. Anchors of full width get the
        // thickness as height.
        line->rectangle().setSizeDelta(at.Width() == 0 ? glm::vec2(thickness, 0) : glm::vec2(0, thickness));
    };
    const Ref<Image> perimeter = CreateImage("PhysicalScreenPerimeter", _arena, {1, 1, 1, 0.01f});
    perimeter->setTouchTarget(false);
    // An outline effect would fill the nearly transparent image, so the edges are lines. Their outer parts
    // lie in the overscan, which leaves 2 units of each on the screen.
    perimeter->rectangle().stretch();
    // Left, right, bottom and top. Each line is centered on the border of the arena: 4 of its 8
    // units lie outside and 2 more in the overscan.
    for (const Anchors& edge :
         {Anchors(0, 0, 0, 1), Anchors(1, 0, 1, 1), Anchors(0, 0, 1, 0), Anchors(0, 1, 1, 1)})
        addLine("Edge", &perimeter->object(), edge, 8, kEdge);
    addLine("CenterGuideV", _arena, {0.5f, 0, 0.5f, 1}, 1.5f, kGuide);
    addLine("CenterGuideH", _arena, {0, 0.5f, 1, 0.5f}, 1.5f, kGuide);
}

// The previews copy anchors and positions that are relative to the parent of the real control.
// These areas must therefore match the parents in the HUD, or the previews would lie elsewhere
// than the controls.
HudCustomizer::Groups HudCustomizer::BuildGroups() {
    Groups groups;
    // Without the arena's overscan, so that each preview lies exactly where its control will.
    const Ref<Object> screen = CreateFullscreenPanel("PreviewScreen", _arena);
    screen->rectangle()->stretch({0, 0}, {1, 1}, glm::vec2(kOverscan), glm::vec2(-kOverscan));
    groups.SafeArea = CreateFullscreenPanel("PreviewSafeAreaFrame", screen);
    // Without a safe area rectangle the frame keeps filling the whole screen.
    if (const Ref<Rectangle> safeArea = _ui.Root().SafeAreaRect())
        CopyPlacement(*safeArea, *groups.SafeArea->rectangle());

    groups.Joystick = CreateFullscreenPanel("PreviewJoystickZone", groups.SafeArea);
    groups.Joystick->rectangle()->setPivot({0, 0});
    SetAnchors(groups.Joystick, {0.005f, 0.01f, 0.28f, 0.5f});

    groups.RightCluster = CreateFullscreenPanel("PreviewRightCluster", groups.SafeArea);
    Pin(*groups.RightCluster->rectangle(), {1, 0}, {460, 680});
    // The pivot is the lower right corner, so scaling leaves the cluster in the corner of the safe
    // area.
    groups.RightCluster->setLocalScale(ScalesOf(_ui).Cluster);
    return groups;
}

void HudCustomizer::BuildPreview(int index, const Groups& groups) {
    const std::string_view key = kHudControlKeys[index];
    const ControlLook look = LookOf(key);
    const bool isSlot = look.Frame == Shape::Slot || look.Frame == Shape::GoldSlot;
    const Ref<Object>& parent = look.Parent == Group::RightCluster ? groups.RightCluster
                                : look.Parent == Group::Joystick   ? groups.Joystick
                                                                   : groups.SafeArea;
    const Ref<Image> preview = CreateSprite("Drag_" + std::string(key), parent, ResolvePreviewSprite(key));
    // Slots and panels take the proportions of their control, and slicing keeps their borders from
    // being distorted. The round sprites keep their aspect instead.
    const bool sliced = isSlot || look.Frame == Shape::Panel;
    preview->setKind(sliced ? Image::Kind::Sliced : Image::Kind::Simple);
    preview->setKeepsAspect(!sliced);
    // A control that has no rectangle at the moment is shown as a square of 68 units in the middle
    // of its parent, where it can still be selected and dragged.
    const HudControl* control = FindHudControl(key);
    if (control && control->Rect)
        CopyPlacement(*control->Rect, preview->rectangle());
    else
        Pin(preview->rectangle(), {0.5f, 0.5f}, {68, 68});

    Object* object = &preview->object();
    // On a narrow screen a panel would hide a button, which then could not be dragged away.
    if (look.Frame == Shape::Panel) object->moveToFirst();
    AddOutline(object, key.starts_with("itemslot") ? Color(0.28f, 0.92f, 0.78f, 0.9f) : ColCyan, 1.6f);
    if (const SpriteRef icon = ResolveSlotPreviewIcon(key))
        AddIcon("PrevSlotIcon", object, icon, {0.16f, 0.24f, 0.84f, 0.86f})->setAlpha(0.86f);
    const Anchors inCircle(0.14f, 0.16f, 0.86f, 0.84f), inFrame(0.05f, 0.06f, 0.95f, 0.94f);
    // In a slot the label is a strip along the bottom, up to 0.26, as the icon fills the area
    // above it. Other shapes have the label across the middle, with a little more room outside the
    // plain circles.
    AddLabel("Txt", object, ResolveShortHandleLabel(key),
             {.At = isSlot                        ? Anchors(0.05f, 0.04f, 0.95f, 0.26f)
                    : look.Frame == Shape::Circle ? inCircle
                                                  : inFrame,
              .Size = 10,
              .Fit = {7, isSlot ? 10 : 12}});

    const Ref<HudDragHandleWidget> handle = object->add<HudDragHandleWidget>();
    handle->RootCanvas = _ui.Root().Canvas();
    // The handlers capture the index, which leads to both the key and the preview.
    handle->OnSelect = [this, index] { Select(index); };
    handle->OnDraggedDelta = [this, index](const glm::vec2& delta) { DragControl(index, delta); };
    // Must be reached once for each index and in order, because the preview of key i is read as
    // _previews[i].
    _previews.push_back(preview);
}

void HudCustomizer::BuildDock() {
    Object* dock = &AddCard("HudEditFloatingDock", _arena,
                            {.Fill = {0.04f, 0.11f, 0.25f, 0.94f}, .Outline = ColGold, .Thickness = 2})
                        ->object();
    // Drops the handles of an earlier opening and the collapsed state, to match the expanded
    // layout built below.
    _dock = {};
    _dock.Rect = dock->rectangle();
    Pin(*_dock.Rect, {0.5f, 0.5f}, kExpandedDock.Size);
    // Starts above the middle at each opening, because the place to which the player drags the
    // dock is not stored.
    _dock.Rect->setAnchoredPosition({0, 124});
    const Ref<HudDragHandleWidget> handle = dock->add<HudDragHandleWidget>();
    handle->RootCanvas = _ui.Root().Canvas();
    handle->OnDraggedDelta = [this](const glm::vec2& delta) { DragDock(delta); };

    _dock.Title =
        &AddLabel(
             "DockTitle", dock,
             format("CHỈNH NÚT FULL 100% MÀN HÌNH ({0} NÚT) • KÉO TỰ DO RA TẬN 4 CẠNH MÀN HÌNH",
                    kControlCount),
             {.At = {0.022f, 0.74f, 0.74f, 0.96f}, .Size = 11, .Align = Align::MiddleLeft, .Fit = {8, 11}})
             ->object();
    const LabeledButton collapse =
        AddButton("BtnToggleCollapseDock", dock, kExpandedDock.CollapseLabel,
                  {.At = kExpandedDock.Collapse, .Fill = ColCardActive, .Border = ColGold, .Size = 10},
                  [this] { ToggleDock(); });
    _dock.CollapseButton = &collapse.Button->object();
    _dock.CollapseLabel = collapse.Label;
    // A child of the dock and not of its body, so that saving stays possible while the dock is
    // collapsed.
    _dock.QuickSaveButton =
        &AddButton("BtnQuickSaveTop", dock, "✓ Lưu",
                   {.At = kExpandedDock.QuickSave, .Fill = ColEmerald, .Size = 10}, SaveAndClose)
             .Button->object();
    BuildDockBody();
}

void HudCustomizer::BuildDockBody() {
    constexpr float kBottom = 0.07f, kTop = 0.39f;
    // What disappears on collapsing hangs below this one object, so ToggleDock has to switch off
    // nothing else.
    const Ref<Object> body = _dock.Body = CreateFullscreenPanel("DockExpandedBody", &_dock.Rect->object());
    _dock.Inspector = AddLabel(
        "SelInfo", body, "",
        {.At = {0.022f, 0.44f, 0.77f, 0.72f}, .Ink = InkGold, .Align = Align::MiddleLeft, .Fit = {10, 13}});
    const auto addStep = [&](std::string_view name, std::string_view text, const Anchors& at,
                             const Color& border, std::function<void()> step) {
        AddButton(name, body, text, {.At = at, .Fill = ColCardActive, .Border = border, .Size = 11},
                  std::move(step));
    };
    // Adding the count before subtracting 1 keeps the remainder from going negative: with 10 keys,
    // index 0 leads to (0 + 10 - 1) % 10 = 9, the last one. The next button wraps from the last
    // key to the first.
    addStep("PrevKey", "◀ Nút", {0.78f, 0.44f, 0.88f, 0.71f}, ColCyan,
            [this] { Select((_selectedIdx + kControlCount - 1) % kControlCount); });
    addStep("NextKey", "Nút ▶", {0.89f, 0.44f, 0.985f, 0.71f}, ColGold,
            [this] { Select((_selectedIdx + 1) % kControlCount); });
    addStep("SzM", "Cỡ -", {0.02f, kBottom, 0.135f, kTop}, ColCyan,
            [this] { AdjustSelected(-kScaleStep, 0); });
    addStep("SzP", "Cỡ +", {0.145f, kBottom, 0.26f, kTop}, ColGold,
            [this] { AdjustSelected(kScaleStep, 0); });
    addStep("AlM", "Mờ -", {0.27f, kBottom, 0.385f, kTop}, ColCyan,
            [this] { AdjustSelected(0, -kAlphaStep); });
    addStep("AlP", "Rõ +", {0.395f, kBottom, 0.51f, kTop}, ColGold,
            [this] { AdjustSelected(0, kAlphaStep); });
    AddButton("HudResetOne", body, "Reset Nút",
              {.At = {0.52f, kBottom, 0.65f, kTop}, .Border = ColCyan, .Size = 11}, [this] {
                  // No offset and factors of 1 are the neutral layout, which puts the control back
                  // at its base position.
                  Settings().SetHudControl(kHudControlKeys[_selectedIdx], 0, 0, 1, 1);
                  SyncInspectorAndPreview();
              });
    AddButton("HudReset", body, "Mặc Định",
              {.At = {0.66f, kBottom, 0.79f, kTop}, .Fill = ColCrimson, .Size = 11}, [this] {
                  // Affects the controls that are not selected too, which is one reason why the
                  // sync goes through the whole list.
                  Settings().ResetHudControls();
                  SyncInspectorAndPreview();
              });
    AddButton("HudSave", body, "✓ LƯU XONG", {.At = {0.8f, kBottom, 0.985f, kTop}, .Fill = ColEmerald},
              SaveAndClose);
}

void HudCustomizer::Select(int index) {
    _selectedIdx = index;
    SyncInspectorAndPreview();
}

void HudCustomizer::DragControl(int index, const glm::vec2& delta) {
    const std::string_view key = kHudControlKeys[index];
    // Refuses just the dragging; the size and opacity of the fixed button can still be changed in
    // the dock.
    if (IsFixedAimButton(key))
        return ShowToast("Nút Ngắm đang CỐ ĐỊNH — tắt 'Cố Định Nút Ngắm' trong Cài Đặt nếu muốn di chuyển!");
    // The drag is measured outside the cluster, while the offset counts inside its scaled space.
    // At scale 0.8 a drag of 40 becomes an offset of 50, which is 40 again on the screen. The
    // lower bound keeps a tiny scale from blowing up the offset or dividing by zero.
    const float parentScale = IsRightClusterKey(key) ? std::max(ScalesOf(_ui).Cluster, 0.5f) : 1;
    const HudControlLayout layout = Settings().GetHudControl(key);
    glm::vec2 offset = glm::vec2(layout.OffsetX, layout.OffsetY) + delta / parentScale;
    Rectangle& preview = _previews[index]->rectangle();
    // Moves the preview before the correction is computed, because EdgeCorrection measures where
    // the rectangle lies now.
    preview.setAnchoredPosition(BasePositionOf(key) + offset);
    offset += EdgeCorrection(preview, *_arena->rectangle());
    // Stores the distance from the base position, not the position itself, and passes size and
    // opacity on unchanged.
    Settings().SetHudControl(key, offset.x, offset.y, layout.Scale, layout.Alpha);
    SyncInspectorAndPreview();
}

void HudCustomizer::DragDock(const glm::vec2& delta) {
    glm::vec2 position = _dock.Rect->anchoredPosition() + delta;
    const glm::vec2 arena = _arena->rectangle()->size();
    if (arena.x > kMinArenaSize && arena.y > kMinArenaSize) {
        // The farthest the center of the dock may go from the middle: in an arena of 1000 by 600
        // that is 420 and 272. The lower bounds keep the range from turning negative in a small
        // arena, where 200 / 2 - 80 would leave just 20 and 80 is used.
        const glm::vec2 reach(std::max(80.0f, arena.x / 2 - 80), std::max(40.0f, arena.y / 2 - 28));
        position = glm::clamp(position, -reach, reach);
    }
    _dock.Rect->setAnchoredPosition(position);
}

// Both steps go through one call, with 0 for the value that stays. No limit is applied here to
// what is passed to the settings.
void HudCustomizer::AdjustSelected(float scaleStep, float alphaStep) {
    const std::string_view key = kHudControlKeys[_selectedIdx];
    const HudControlLayout layout = Settings().GetHudControl(key);
    Settings().SetHudControl(key, layout.OffsetX, layout.OffsetY, layout.Scale + scaleStep,
                             layout.Alpha + alphaStep);
    SyncInspectorAndPreview();
}

void HudCustomizer::ToggleDock() {
    PlayUiClick();
    _dock.Collapsed = !_dock.Collapsed;
    const DockLayout& layout = _dock.Collapsed ? kCollapsedDock : kExpandedDock;
    _dock.Body->setActive(!_dock.Collapsed);
    // The pivot is the center and the position stays, so the dock shrinks from both sides: going
    // from 114 to 38, its upper and lower edges each move by 38.
    _dock.Rect->setSizeDelta(layout.Size);
    SetAnchors(_dock.Title, layout.Title);
    SetAnchors(_dock.CollapseButton, layout.Collapse);
    SetAnchors(_dock.QuickSaveButton, layout.QuickSave);
    _dock.CollapseLabel->setText(layout.CollapseLabel);
}

void HudCustomizer::SyncInspectorAndPreview() {
    const LumivexSettings& settings = Settings();
    const std::string_view selectedKey = kHudControlKeys[_selectedIdx];
    const HudControlLayout selected = settings.GetHudControl(selectedKey);
    // The index is shown counting from 1, and the factors as whole percentages: a scale of 1.08
    // reads as 108%.
    _dock.Inspector->setText(format("[{0}/{1}] {2}  •  Cỡ {3}%  •  Đậm {4}%  •  Lệch ({5:F0}, {6:F0})",
                                    _selectedIdx + 1, kControlCount, GetHudControlDisplayName(selectedKey),
                                    roundEven(selected.Scale * 100), roundEven(selected.Alpha * 100),
                                    selected.OffsetX, selected.OffsetY));

    const HudScales scales = ScalesOf(_ui);
    // Goes through all previews, since the one selected before has to lose its highlight and a
    // full reset moves them all.
    for (int index = 0; index < kControlCount; ++index) {
        const std::string_view key = kHudControlKeys[index];
        const HudControlLayout layout = settings.GetHudControl(key);
        Image& preview = *_previews[index];
        preview.rectangle().setAnchoredPosition(BasePositionOf(key) +
                                                glm::vec2(layout.OffsetX, layout.OffsetY));
        preview.object().setLocalScale(HudControlScale(key, scales, settings));
        if (index == _selectedIdx) {
            // The lower bound keeps a nearly transparent control visible in the editor: an alpha
            // of 0.1 is shown as 0.35. The stored value is not touched.
            preview.setColor({1, 0.95f, 0.72f, std::clamp(layout.Alpha, 0.35f, 1.0f)});
            AddOutline(&preview.object(), ColGold, 2.6f);
        } else {
            // Slightly fainter than the selected one: an alpha of 1 is shown as 0.92, and 0.2 is
            // raised to 0.28.
            preview.setColor({0.84f, 0.94f, 1, std::clamp(layout.Alpha * 0.92f, 0.28f, 0.95f)});
            AddOutline(&preview.object(), {0.32f, 0.88f, 1, 0.75f}, 1.5f);
        }
    }
    // Brings the real controls in line with the settings after each edit, so that they are in
    // place when the battle panel is shown again.
    ApplyResponsiveHudLayout();
}

} // namespace lumivex
