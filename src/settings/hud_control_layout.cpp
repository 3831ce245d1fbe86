/*
 * Keeps the arrangement of the HUD controls: a map in memory, backed by four preference keys per
 * control. Loading fills the map and saving writes it back, while edits and presets change the map
 * first and reach the preferences through `SaveAndApply`. Before a preset replaces the player's
 * own layout, that layout is copied to a second set of keys, from which `TakeUpOwnHudLayout` can
 * bring it back.
 */
#include "settings/hud_control_layout.h"

#include "engine/space.h"
#include "engine/store.h"
#include "settings/player_settings.h"

#include <algorithm>

namespace lumivex {

namespace {

/// In the order of `kHudControlKeys`.
constexpr std::array<std::string_view, kHudControlKeys.size()> kNames{
    "Nút Bắn Phải (360°)", "Nút Bắn Trái (360°)", "Nút Nhảy", "Nút Ngắm (ADS)", "Nạp Đạn", "Nhào Lộn",
    "Đổi Vũ Khí", "Bay Cánh", "Kích Nổ Nỏ", "Mic Thoại", "Loa Thoại", "Cài Đặt", "Tạm Dừng", "Xem Trước 3D",
    "Bảng Điểm K/D", "Tố Cáo / Vote Kick", "Động Tác Gốc", "Bản Đồ Nhỏ", "Tỷ Số & Giờ Trận",
    "Thanh Máu & Khiên", "Ô Vũ Khí 1", "Ô Vũ Khí 2", "Ô Vũ Khí 3", "Ô Vật Phẩm 4", "Ô Vật Phẩm 5",
    "Ô Vật Phẩm 6", "Kỹ Năng 1", "Kỹ Năng 2", "Kỹ Năng 3", "Kỹ Năng 4",
    // The leading space is part of the name.
    " Thanh Bị Động & Boss", "Cần Di Chuyển"};

// Rows for the controls that a fixed preset moves; the others stay at the default layout. Numbers
// 0 and 3 have no rows, so applying them yields the plain defaults.
constexpr struct {
    int preset;
    std::string_view id;
    HudControlLayout layout;
} kPresets[] = {
    {1, "fire", {-42, 118, 1.12f, 1}},    {1, "ads", {-110, 4, 1, 1}},
    {1, "jump", {8, -154, 1.04f, 1}},     {2, "fire", {-74, 152, 1.16f, 0.94f}},
    {2, "ads", {-165, 66, 1.08f, 0.96f}}, {2, "jump", {4, -120, 1.08f, 1}},
    {2, "roll", {86, 4, 1, 1}},
};

// Applied both to edits and to stored values, so the map holds layouts within these limits. A
// scale of 3 becomes 1.85, and the lower limit for alpha keeps a control from vanishing.
HudControlLayout Clamped(const HudControlLayout& layout) {
    return {eng::clampLow(layout.OffsetX, -2600.0f, 2600.0f),
            eng::clampLow(layout.OffsetY, -1800.0f, 1800.0f), eng::clampLow(layout.Scale, 0.55f, 1.85f),
            eng::clampLow(layout.Alpha, 0.25f, 1.0f)};
}

/// The number of the player's own layout. Earlier versions marked it with 2 as well.
constexpr int kOwnPreset = 3, kFirstOwnPreset = 2;

// Gives `LX_HUD_fire_OX` for "fire", and `LX_HUD_own_fire_OX` for its copy put aside.
std::string KeyOf(std::string_view id, const char* part) { return "LX_HUD_" + std::string(id) + part; }

/// Where a control's own layout is kept while a fixed preset is in use.
std::string AsideOf(std::string_view id) { return "own_" + std::string(id); }

// Tests whether a key exists, not its value, so a control stored at offset 0, 0 counts as placed.
bool IsPlaced(std::string_view id) {
    return eng::preferences().has(KeyOf(id, "_OX")) || eng::preferences().has(KeyOf(id, "_OY"));
}

// Missing parts fall back to the default layout: no offset, full size, full opacity.
HudControlLayout StoredLayout(std::string_view id) {
    const eng::Preferences& stored = eng::preferences();
    return Clamped({stored.getFloat(KeyOf(id, "_OX"), 0), stored.getFloat(KeyOf(id, "_OY"), 0),
                    stored.getFloat(KeyOf(id, "_SC"), 1), stored.getFloat(KeyOf(id, "_AL"), 1)});
}

void StoreLayout(std::string_view id, const HudControlLayout& layout) {
    eng::Preferences& stored = eng::preferences();
    stored.setFloat(KeyOf(id, "_OX"), layout.OffsetX);
    stored.setFloat(KeyOf(id, "_OY"), layout.OffsetY);
    stored.setFloat(KeyOf(id, "_SC"), layout.Scale);
    stored.setFloat(KeyOf(id, "_AL"), layout.Alpha);
}

bool IsSlot(std::string_view id) { return id.starts_with("wpnslot") || id.starts_with("itemslot"); }

} // namespace

// For an unknown control the result is a view of the caller's own text, valid only as long as that
// text. "hotbar" is named here because it isn't in `kHudControlKeys`.
std::string_view GetHudControlDisplayName(std::string_view id) {
    if (id.empty()) return "Nút HUD";
    if (id == "hotbar") return "Thanh Vũ Khí";
    const auto at = std::find(kHudControlKeys.begin(), kHudControlKeys.end(), id);
    return at == kHudControlKeys.end() ? id : kNames[static_cast<std::size_t>(at - kHudControlKeys.begin())];
}

void LumivexSettings::LoadHudControls() {
    // Earlier versions moved all slots together as one "hotbar".
    const bool hotbar = IsPlaced("hotbar");
    for (const std::string_view id : kHudControlKeys) {
        // A slot follows the old hotbar until it has offsets of its own. The next save writes
        // those for every slot, which ends the inheritance.
        const bool followsHotbar = hotbar && IsSlot(id) && !IsPlaced(id);
        _customHudControls.insert_or_assign(std::string(id), StoredLayout(followsHotbar ? "hotbar" : id));
    }
}

void LumivexSettings::SaveHudControls() const {
    // Writes all listed controls, with the defaults for one that isn't in the map. Ids outside the
    // list are not stored.
    for (const std::string_view id : kHudControlKeys) StoreLayout(id, GetHudControl(id));
}

HudControlLayout LumivexSettings::GetHudControl(std::string_view id) const {
    const auto at = _customHudControls.find(id);
    return at == _customHudControls.end() ? HudControlLayout{} : at->second;
}

void LumivexSettings::SetHudControl(std::string_view id, float offsetX, float offsetY, float scale,
                                    float alpha, bool markCustomPreset) {
    if (id.empty()) return;
    _customHudControls.insert_or_assign(std::string(id), Clamped({offsetX, offsetY, scale, alpha}));
    // An edit by the player turns the layout into their own. Presets pass false to keep their
    // number.
    if (markCustomPreset) HudLayoutPreset = kOwnPreset;
}

// Changes memory only; the stored keys stay until the next save.
void LumivexSettings::ResetHudControls() {
    _customHudControls.clear();
    for (const std::string_view id : kHudControlKeys) _customHudControls.emplace(id, HudControlLayout{});
    HudLayoutPreset = 0;
    FireButtonScale = 1;
    HudButtonAlpha = 0.96f;
}

void LumivexSettings::PutOwnHudLayoutAside() const {
    // With preset 0 or 1 in use there is nothing to put aside, and an earlier copy must not be
    // overwritten.
    if (HudLayoutPreset < kFirstOwnPreset) return;
    for (const std::string_view id : kHudControlKeys) StoreLayout(AsideOf(id), GetHudControl(id));
}

void LumivexSettings::TakeUpOwnHudLayout() {
    for (const std::string_view id : kHudControlKeys) {
        const std::string aside = AsideOf(id);
        // From preset 2 upwards the layout in use already counts as the player's own, so the copy
        // is just erased. Below that, the copy replaces the layout in use if there is one.
        if (HudLayoutPreset < kFirstOwnPreset && IsPlaced(aside))
            _customHudControls.insert_or_assign(std::string(id), StoredLayout(aside));
        for (const char* part : {"_OX", "_OY", "_SC", "_AL"}) eng::preferences().erase(KeyOf(aside, part));
    }
    // Set after the loop, which still tests the previous number.
    HudLayoutPreset = kOwnPreset;
    SaveAndApply();
}

void LumivexSettings::ApplyHudLayoutPreset(int preset) {
    // Must precede the reset, which overwrites both the map and the preset number that this call
    // reads.
    PutOwnHudLayoutAside();
    ResetHudControls();
    HudLayoutPreset = std::clamp(preset, 0, kOwnPreset);
    for (const auto& [number, id, layout] : kPresets) {
        // Compares the number as passed, not the clamped one. A preset of 5 is stored as 3 and
        // matches no row.
        if (number == preset)
            SetHudControl(id, layout.OffsetX, layout.OffsetY, layout.Scale, layout.Alpha, false);
    }
    SaveAndApply();
}

} // namespace lumivex
