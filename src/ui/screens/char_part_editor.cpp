/*
 * Lets the player step through the parts of a character and color them, writing each edit to the
 * profile of the class being created. An empty token in that profile means "as the preset has it",
 * a special token means "taken off", and a token with "|" holds several pieces at once. Stepping
 * and coloring both compare the profile with the preset's card, store the result and refresh the
 * hero. The selected group, part and color channel live in the editor, and Build brings them into
 * agreement before it draws anything from them.
 */
#include "ui/screens/char_part_editor.h"

#include "avatar/cards/part_pool.h"
#include "content/data_manager.h"
#include "engine/text.h"
#include "progression/cards/diy_profile.h"
#include "progression/game_systems.h"
#include "progression/profiles/class_slots.h"
#include "ui/screens/class_choice.h"
#include "ui/shell/showroom_access.h"
#include "ui/widgets/art_views.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

using enum AvatarPart;

struct PartInfo {
    std::string_view Label, ShortWord;
    bool Optional = false; ///< may also be worn as nothing
};
/// In the order of `AvatarPart`.
constexpr PartInfo kParts[] = {{"Màu Da", "Da"},
                               {"Đôi Mắt", "Mắt"},
                               {"Miệng", "Miệng"},
                               {"Mũi", "Mũi"},
                               {"Đôi Tai", "Tai"},
                               {"Râu", "Râu", true},
                               {"Kiểu Tóc", "Tóc"},
                               {"Mũ / Nón", "Mũ", true},
                               {"Áo Lót", "Áo lót", true},
                               {"Áo Ngoài", "Áo"},
                               {"Quần", "Quần"},
                               {"Găng Tay", "Găng", true},
                               {"Giày", "Giày"},
                               {"Hình Xăm", "Xăm", true},
                               {"PK Đặc Biệt", "PK", true},
                               {"PK Đầu/Kính", "PK", true},
                               {"Giáp Vai/Lưng", "PK", true},
                               {"PK Hông/Đùi", "PK", true}};

// The first part is the one selected when the group is opened. Six parts fill three lines of two.
struct PartGroup {
    std::string_view Label;
    std::array<AvatarPart, 6> Parts;
};
// The order here is the order on screen and need not follow the enum. The three groups hold each
// of the eighteen parts once; a part left out could not be edited.
constexpr std::array<PartGroup, 3> kGroups{{
    {"Màu Da & Khuôn Mặt", {Skin, Eye, Mouth, Nose, Ear, Beard}},
    {"Tóc & Trang Phục", {Hair, Helmet, Outerwear, Underwear, Trousers, Shoes}},
    {"Xăm & Phụ Kiện Gốc", {Glove, Decal, MovableTrinket, AboveNeckTrinket, UpperTrinket, LowerTrinket}},
}};
constexpr int kColorChannels = 3;
constexpr int kSwatchesPerRow = 8;

constexpr int TypeOf(AvatarPart part) { return static_cast<int>(part); }
// Relies on the enum's values being consecutive from Skin on. Subtracting Skin makes the table
// start at 0 whatever number Skin has, but a new part needs its entry at the same position.
const PartInfo& InfoOf(AvatarPart part) { return kParts[TypeOf(part) - TypeOf(Skin)]; }

/// -1 when the pool lacks the token.
int IndexInPool(const std::vector<std::string>& pool, std::string_view token) {
    // Tokens are compared without regard to case, and the first match counts.
    const auto found =
        std::ranges::find_if(pool, [&](const std::string& entry) { return equalCaseless(entry, token); });
    return found == pool.end() ? -1 : static_cast<int>(found - pool.begin());
}

/// The token `delta` steps from the current one. What the preset wears, which may be nothing, is always among
/// them; an optional part may also be taken off.
std::string SteppedToken(std::vector<std::string> tokens, const std::string& ofPreset, std::string current,
                         bool optional, int delta) {
    // With the pool a, b, c, the preset's d and an optional part, the list becomes nothing, d, a,
    // b, c. One step forward from d gives a, one step back gives nothing.
    if (IndexInPool(tokens, ofPreset) < 0) tokens.insert(tokens.begin(), ofPreset);
    // If the preset wears nothing, its empty token already stands for that, and a second entry
    // would make one step appear to do nothing.
    if (optional && !ofPreset.empty()) tokens.emplace(tokens.begin(), kNothingWorn);
    if (current.empty()) current = ofPreset;
    // Of several pieces worn together, the last one is the starting point.
    if (const std::vector<std::string> worn = split(current, '|', true); !worn.empty()) current = worn.back();
    const int size = static_cast<int>(tokens.size());
    // Adding the size keeps the index from going negative: back from the first of five is (0 - 1 +
    // 5) % 5 = 4, the last. A token that isn't in the list counts as the first. The list is never
    // empty, since it contains at least the preset's token.
    return tokens[(std::max(IndexInPool(tokens, current), 0) + delta + size) % size];
}

// The first channel holds the skin's tone. If none was chosen, the palette's first color stands
// in, so its swatch gets the mark.
Color SkinColorOf(Occupation occ) {
    if (const LumivexGameSystems* systems = LumivexGameSystems::Instance()) {
        const auto& parts = systems->ClassDiyProfiles[occ].Parts;
        if (const auto skin = parts.find(TypeOf(Skin)); skin != parts.end()) return skin->second.C1;
    }
    return V539PcSkinTonePaletteColors[0];
}

// The differences of the three channels are added up; alpha doesn't count. Two channels off by
// 0.01 each still match, two channels off by 0.02 each don't. The tolerance spares an exact
// comparison of floats.
bool IsSameTone(const Color& a, const Color& b) {
    return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < 0.03f;
}

// An empty token means that the preset shows through, so the row names the preset: form 2 reads
// "Dạng 3".
std::string RowValue(AvatarPart part, Occupation occ) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return format("Dạng {0}", 1);
    const std::string token = systems->ClassDiyProfiles[occ].GetToken(TypeOf(part));
    if (!token.empty()) return FriendlyDiyPartLabel(part, token, occ, systems->SelectedGender);
    return format("Dạng {0}", systems->Slots().GetSelectedDefaultForm(occ) + 1);
}

/// What the character wears where no part is chosen.
AvatarCardRef PresetCard(LumivexGameSystems& systems, Occupation occ) {
    // Null without the content manager, so callers test the card before they look into it.
    LumivexDataManager* content = LumivexDataManager::Instance();
    return content ? content->Cards().GetDefaultCardForOccupation(occ, -1, systems.SelectedGender,
                                                                  systems.Slots().GetSelectedDefaultForm(occ))
                   : nullptr;
}

void RefreshHero() {
    if (const auto showroom = FindShowroom()) showroom->Stage.RefreshShowroomHero();
}

} // namespace

// The order of the tests matters: a token that joins several pieces would match no pool entry, so
// it is counted first, "a|b" giving "Đang đeo 2 PK". Positions count from 1, and a token outside
// the pool is shown itself, cut to twelve units.
std::string FriendlyDiyPartLabel(AvatarPart part, std::string_view token, Occupation occ, int gender) {
    constexpr int kMaxTokenLength = 12;
    if (token.empty() || token == kNothingWorn) return "Không đeo";
    if (token.find('|') != std::string_view::npos)
        return format("Đang đeo {0} PK", split(token, '|', true).size());
    const std::vector<std::string> pool = GetCreationPartPool(occ, gender, TypeOf(part));
    const int index = IndexInPool(pool, token);
    return index < 0 ? left16(token, kMaxTokenLength)
                     : format("{0} #{1}/{2}", InfoOf(part).ShortWord, index + 1, pool.size());
}

void CharPartEditor::Build(Object& panel) {
    const auto& parts = kGroups[_charDiyCategoryGroup].Parts;
    // The selected part is a public field and can be set from outside, so it may lie outside the
    // open group. The group's first part then takes over, or no row would be marked.
    if (std::ranges::find(parts, CharCustomPartType) == parts.end()) CharCustomPartType = parts.front();
    // The channel returns to the part's main one only if the part changed since the last build;
    // otherwise a rebuild would undo the player's choice. Doing it here covers each way of
    // selecting a part, and it has to come before the channel buttons are drawn.
    if (std::exchange(_coloredPart, CharCustomPartType) != CharCustomPartType)
        _charDiyColorChannel = MainColorChannel(CharCustomPartType);
    AddGroupButtons(panel);
    for (std::size_t i = 0; i < parts.size(); ++i) AddPartRow(panel, static_cast<int>(i), parts[i]);
    AddChannelButtons(panel);
    AddSwatches(panel);
}

void CharPartEditor::AddGroupButtons(Object& panel) {
    for (int group = 0; group < static_cast<int>(kGroups.size()); ++group) {
        const bool selected = group == _charDiyCategoryGroup;
        const float shift = 0.316f * static_cast<float>(group);
        AddButton(format("CharDiyGrp_{0}", group), &panel, kGroups[group].Label,
                  {.At = {0.03f + shift, 0.654f, 0.338f + shift, 0.718f},
                   .Fill = selected ? ColGoldDark : ColCardGlass,
                   .Border = selected ? ColGold : ColCyan,
                   .Fit = {9, 12}},
                  [this, group] { ChooseGroup(group); });
    }
}

void CharPartEditor::AddPartRow(Object& panel, int position, AvatarPart part) {
    const bool selected = part == CharCustomPartType;
    const int line = position / 2;
    const float x0 = position % 2 == 0 ? 0.03f : 0.51f, drop = 0.104f * static_cast<float>(line);
    const Ref<Image> card = AddCard(format("PartRow_{0}", TypeOf(part)), &panel,
                                    {.At = {x0, 0.548f - drop, x0 + 0.46f, 0.642f - drop},
                                     .Fill = selected ? ColCardActive : ColCardGlass,
                                     .Outline = selected ? ColGold : ColCyanDark,
                                     .Thickness = selected ? 2.0f : 1.0f});
    // A tap on the card only selects the part for coloring. The arrows select it too, but also
    // change what is worn.
    MakeTappable(*card, [this, part] {
        CharCustomPartType = part;
        _choice.Changed.raise();
    });
    Object* row = &card->object();
    AddLabel("L", row, format("{0}\n{1}", InfoOf(part).Label, RowValue(part, _choice.CharSelectOcc)),
             {.At = {0.21f, 0.06f, 0.79f, 0.94f},
              .Size = 11,
              .Ink = selected ? InkGold : InkWhite,
              .Fit = {9, 12}});
    AddButton("Prev", row, "◀", {.At = {0.02f, 0.08f, 0.2f, 0.92f}, .Border = ColCyan, .Size = 14},
              [this, part] { StepCharCreationPart(part, -1); });
    AddButton("Next", row, "▶", {.At = {0.8f, 0.08f, 0.98f, 0.92f}, .Border = ColGold, .Size = 14},
              [this, part] { StepCharCreationPart(part, 1); });
}

void CharPartEditor::AddChannelButtons(Object& panel) {
    for (int channel = 0; channel < kColorChannels; ++channel) {
        // Skin takes its color from the first channel alone. The other two buttons stay visible
        // but dimmed and without effect.
        const bool selected = channel == _charDiyColorChannel, locked = IsSkinSelected() && channel > 0;
        const float drop = 0.036f * static_cast<float>(channel);
        const auto choose = [this, channel] {
            PlayUiClick();
            _charDiyColorChannel = channel;
            _choice.Changed.raise();
        };
        const Color border = selected ? ColGold : Color{};
        AddButton(format("CharColorCh_{0}", channel), &panel, format("Màu {0}", channel + 1),
                  {.At = {0.03f, 0.292f - drop, 0.175f, 0.324f - drop},
                   .Fill = selected ? ColGoldDark : ColCardGlass,
                   .Border = locked ? ColTextDim : border,
                   .Size = 10},
                  choose)
            .Button->setInteractable(!locked);
    }
}

void CharPartEditor::AddSwatches(Object& panel) {
    const auto& palette = IsSkinSelected() ? V539PcSkinTonePaletteColors : V531PcAvatarPaletteColors;
    const Color skin = SkinColorOf(_choice.CharSelectOcc);
    for (int i = 0; i < static_cast<int>(palette.size()); ++i) {
        const Color color = palette[i];
        const float x0 = 0.192f + 0.0975f * static_cast<float>(i % kSwatchesPerRow);
        // The second row takes everything from index 8 on, so the layout holds up to sixteen
        // colors. Index 9 is in column 1, at 0.2895.
        const float y0 = i < kSwatchesPerRow ? 0.276f : 0.22f;
        const Ref<Image> swatch =
            CreateSprite(format("CharSw_{0}", i), &panel, GetNeutralWhiteRoundedSwatchSprite());
        swatch->setColor(color);
        SetAnchors(swatch, {x0, y0, x0 + 0.088f, y0 + 0.048f});
        if (IsSkinSelected() && IsSameTone(color, skin))
            AddOutline(&swatch->object(), ColGold, 2.3f);
        else
            AddOutline(&swatch->object(), {1, 1, 1, 0.78f}, 1.1f);
        // The color is captured by value, as the loop's variable is gone when the tap comes.
        MakeTappable(*swatch, [this, color] { ApplyColor(color); });
    }
}

void CharPartEditor::ChooseGroup(int group) {
    PlayUiTab();
    _charDiyCategoryGroup = group;
    // Selecting the first part here is enough; the rebuild then picks the matching color channel.
    CharCustomPartType = kGroups[group].Parts.front();
    _choice.CharFaceZoom = false;
    _choice.ApplyCharSelectShowroomFraming();
    _choice.Changed.raise();
}

// The color goes to the selected part and channel. Without game systems only the click is heard.
void CharPartEditor::ApplyColor(const Color& color) {
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance()) {
        const Occupation occ = _choice.CharSelectOcc;
        const AvatarCardRef preset = PresetCard(*systems, occ);
        const int type = TypeOf(CharCustomPartType);
        CustomAvatarDiyProfile& look = systems->ClassDiyProfiles[occ];
        // A preset with a mask has no eyes or hair to color.
        if (look.GetToken(type).empty() && preset && !PartOfCard(*preset, type) &&
            !InfoOf(CharCustomPartType).Optional) {
            // The color needs a part to sit on, so the first of the pool is put on before the
            // color is set. An optional part is exempt, because there wearing nothing is a valid
            // choice that coloring must not overturn.
            const std::vector<std::string> pool = GetCreationPartPool(occ, systems->SelectedGender, type);
            if (!pool.empty()) look.SetPart(type, pool.front());
        }
        look.SetChannelColor(type, _charDiyColorChannel, color, preset.get());
        RefreshHero();
        // Only the skin's swatches mark the current color.
        if (IsSkinSelected()) _choice.Changed.raise();
    }
    PlayUiClick();
}

// Computes the next token, stores it, and only then refreshes hero and form, which both read the
// profile. Without game systems, content or a pool for the part, the look stays as it is.
void CharPartEditor::StepCharCreationPart(AvatarPart part, int delta) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems || !LumivexDataManager::Instance()) return;
    CharCustomPartType = part;
    const std::vector<std::string> pool =
        GetCreationPartPool(_choice.CharSelectOcc, systems->SelectedGender, TypeOf(part));
    if (pool.empty()) return;
    CustomAvatarDiyProfile& look = systems->ClassDiyProfiles[_choice.CharSelectOcc];
    const AvatarCardRef preset = PresetCard(*systems, _choice.CharSelectOcc);
    // Empty if there is no card or the card lacks the part; the stepping then treats "nothing" as
    // what the preset wears.
    const std::string ofPreset = preset ? PartOfCard(*preset, TypeOf(part)).Name : "",
                      current = look.GetToken(TypeOf(part));
    std::string next = SteppedToken(pool, ofPreset, current, InfoOf(part).Optional, delta);
    // The preset's part is shown as it was, unless it keeps a color that was chosen for it.
    if (equalCaseless(next, ofPreset) && !KeepsColors(current, next)) next.clear();
    // Storing an empty token hands the part back to the preset, so the row shows the preset's
    // number again instead of a place in the pool.
    look.SetPart(TypeOf(part), next);
    // Hair and hats can be judged from near and far alike.
    if (part != Hair && part != Helmet) {
        // Relies on the enum's order, in which eyes, mouth, nose, ears and beard follow one
        // another. Skin lies before them and is shown at full length.
        _choice.CharFaceZoom = part >= Eye && part <= Beard;
        _choice.ApplyCharSelectShowroomFraming();
    }
    RefreshHero();
    PlayCue(&MobileSoundSynthesizer::PlayUiEquip);
    _choice.Changed.raise();
}

} // namespace lumivex
