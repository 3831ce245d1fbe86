/*
 * Loads the avatar cards and the selectable avatar parts, and answers lookups on them.
 * `LoadAvatarCards` parses the card file and then builds the cards of the official table, which
 * `GetDefaultCardForOccupation` prefers over those of the file. `LoadAvatarParts` collects tokens
 * by part type from two configuration texts and offers only those whose art is in a mounted
 * archive, so the archives must be mounted before it runs. The templates it keeps on the way
 * supply the colours that `TryGetPcAvatarPartTemplate` returns.
 */
#include "content/catalogs/card_catalog.h"

#include "content/archive_store.h"
#include "content/catalogs/avatar_card_builder.h"
#include "content/catalogs/game_texts.h"
#include "content/catalogs/name_parts.h"
#include "content/catalogs/official_cards_table.h"
#include "content/catalogs/text_scan.h"
#include "content/configuration.h"
#include "content/occupation.h"
#include "engine/log.h"

#include <fmt/format.h>

namespace lumivex {

namespace {

constexpr int kSkin = static_cast<int>(AvatarPart::Skin);
// With `kSkin` the range of part types that templates may have.
constexpr int kLastPartType = static_cast<int>(AvatarPart::LowerTrinket);

struct PcAvatarPartTemplateDb {
    std::vector<PcAvatarPartTemplateDto> items;
};
ENG_RECORD(PcAvatarPartTemplateDb, items)

/// The art location of a part type; meshes may have two suffixes.
struct PartArt {
    int type;
    std::string_view start; ///< in the avatar folder
    std::string_view end;
    bool mesh;
};
// A type may have several rows, and art found by any one of them is enough. Types 9 and 10 share a
// folder, and an ear is looked up by its left mesh alone. Type 7 with "guardman_hair_lod0" leads
// to "head/hair/mesh_guardman_hair_lod0", to which `HasValidAvatarPartAsset` adds the mesh suffix.
constexpr PartArt kPartArt[] = {
    {1, "skin/tex_", "_c.dds", false},
    {1, "basemodel/tex_", "_c.dds", false},
    {2, "head/eye/tex_", "_c.dds", false},
    {3, "head/mouth/tex_", "_c.dds", false},
    {4, "head/nose/tex_", "_c.dds", false},
    {5, "head/ear/mesh_", "_left", true},
    {6, "head/beard/mesh_", "", true},
    {7, "head/hair/mesh_", "", true},
    {8, "head/helmet/mesh_", "", true},
    {9, "dress/outerwear/tex_", "_c.dds", false},
    {10, "dress/outerwear/tex_", "_c.dds", false},
    {11, "dress/trousers/tex_", "_c.dds", false},
    {12, "dress/glove/tex_", "_c.dds", false},
    {13, "dress/shoes/tex_", "_c.dds", false},
    {14, "decal/tex_", "_c.dds", false},
    {15, "trinket/movable/mesh_", "", true},
    {15, "trinket/custom/mesh_", "", true},
    {16, "trinket/aboveneck/mesh_", "", true},
    {17, "trinket/upperbody/mesh_", "", true},
    {18, "trinket/lowerbody/mesh_", "", true},
};

/// A token as archives and templates spell it.
std::string PlainToken(std::string_view token) {
    // Trimmed and lowered first, so that the prefix is found at the start in any case: "
    // Custom/Hat" becomes "hat".
    std::string plain = eng::lower(eng::trim(token));
    DropStart(plain, "custom/");
    return plain;
}

// The type is part of the key, as in "7:guardman_hair_lod0", so equal tokens of different types
// stay apart.
std::string TemplateKey(int partType, std::string_view token) {
    return eng::format("{0}:{1}", partType, token);
}

// Writes the list form that `ParseStandardList` reads; doubled braces in the format are literal
// ones. The second number, the order, is the trinket's position in the list. `trinketColors` has
// to supply at least four numbers, the count and one colour, since tuples with fewer than six in
// total are dropped.
std::string TrinketTuples(const OfficialAppearance& appearance, const OfficialForm& form) {
    std::string tuples = "{";
    int order = 0;
    for (const std::string& token : eng::split(form.trinkets, ' '))
        tuples +=
            fmt::format("{{'{0}{1}',{2},{3},{4}}},", token, token.ends_with("_lod0") ? "" : "_trinket_lod0",
                        appearance.trinketsOnUpperBody ? 17 : 18, order++, form.trinketColors);
    return tuples + "}";
}

AvatarCardRef OfficialCard(const OfficialAppearance& appearance, int formIndex) {
    const OfficialForm& form = appearance.forms[formIndex];
    // The table keeps the ear's token and numbers apart; here they are joined into one tuple.
    // Without a token the text is empty and the card has no ear.
    const std::string ear = appearance.ear.empty() ? ""
                                                   : "{'" + std::string(appearance.ear) + "'," +
                                                         std::string(appearance.earNumbers) + "}";
    // `parts` only holds views, so this string and `ear` need names that live until the card is
    // built.
    const std::string trinkets = TrinketTuples(appearance, form);
    // Beard and underwear are never set, so official cards have neither.
    RawCardSpecs parts;
    parts.skin = appearance.skin;
    parts.eye = form.eye;
    parts.mouth = form.mouth;
    parts.nose = appearance.nose;
    parts.ear = ear;
    parts.hair = form.hair;
    parts.helmet = form.helmet;
    parts.trousers = appearance.trousers;
    parts.shoes = appearance.shoes;
    parts.outerwear = appearance.outerwear;
    parts.glove = appearance.glove;
    (appearance.trinketsOnUpperBody ? parts.immobileUp : parts.immobileDown) = trinkets;
    // The key counts forms from 0, the shown name from 1.
    return BuildCardFromRawSpecs(appearance.sid, eng::format("sys_{0}_{1}", appearance.keyWords, formIndex),
                                 eng::format("{0} — Dạng {1}", appearance.name, formIndex + 1), 1, parts);
}

eng::Color FromBytes(int r, int g, int b) {
    return {static_cast<float>(r) / 255, static_cast<float>(g) / 255, static_cast<float>(b) / 255};
}

} // namespace

void CardCatalog::LoadAvatarCards() {
    // Without the file the list stays empty, but the official cards are still built.
    AvatarCards.clear();
    if (const auto text = TryReadConfigText("avatar_cards.json")) {
        AvatarCards = ParseCardsJson(*text, [this](std::string_view key, std::string_view fallback) {
            return _texts.Translate(key, fallback);
        });
    }
    BuildOfficialClassDefaultCards();
}

void CardCatalog::BuildOfficialClassDefaultCards() {
    for (const OfficialAppearance& appearance : kOfficialAppearances) {
        auto& forms =
            OfficialClassPresetCards[appearance.occupation][static_cast<std::size_t>(appearance.gender)];
        // Relies on three forms in each row of the table.
        for (int form = 0; form < 3; ++form)
            forms[static_cast<std::size_t>(form)] = OfficialCard(appearance, form);
        // Shares the object of the first form: a change to one would show in the other.
        OfficialClassDefaultCards[appearance.occupation][static_cast<std::size_t>(appearance.gender)] =
            forms[0];
    }
}

AvatarCardRef CardCatalog::GetDefaultCardForOccupation(Occupation occupation, int cardSlotOverride,
                                                       int genderOverride, int formOverride) const {
    // An index into the cards of the file that wins over everything else. One out of range is
    // ignored, and the choice goes on below.
    if (cardSlotOverride >= 0 && static_cast<std::size_t>(cardSlotOverride) < AvatarCards.size())
        return AvatarCards[static_cast<std::size_t>(cardSlotOverride)];
    const Occupation occ = ClampOccupation(occupation);
    // Negative overrides mean "not given": the player's selection decides then, and without a
    // callback it is gender 0 and form 0.
    const bool female = genderOverride >= 0 ? genderOverride != 0 : SelectedGender && SelectedGender() > 0;
    const int chosen = formOverride >= 0 ? formOverride : SelectedDefaultForm ? SelectedDefaultForm(occ) : 0;
    // Keeps the index within the three forms: 5 becomes 2.
    const auto form = static_cast<std::size_t>(eng::clampLow(chosen, 0, 2));
    // From the closest match outwards: the chosen form, the first form for that gender, then the
    // first form for gender 0.
    for (const AvatarCardRef& card :
         {OfficialClassPresetCards[occ][female ? 1 : 0][form], OfficialClassDefaultCards[occ][female ? 1 : 0],
          OfficialClassDefaultCards[occ][0]}) {
        if (card) return card;
    }
    // Null is returned only here, when the file gave no cards either. It also keeps `size() - 1`
    // below from wrapping around.
    if (AvatarCards.empty()) return nullptr;
    constexpr PerClass<int> kSids{100167, 100049, 100052, 100053};
    for (const AvatarCardRef& card : AvatarCards) {
        if (card->Sid == kSids[occ]) return card;
    }
    // Without the sid, the occupation serves as index, capped at the last card: occupation 3 among
    // two cards gives index 1.
    return AvatarCards[std::min(AvatarCards.size() - 1, static_cast<std::size_t>(occ))];
}

void CardCatalog::LoadAvatarParts() {
    AvatarPartsByType.clear();
    PcAvatarPartTemplates.clear();
    // Has to come before the templates: a group replaces the whole list of its type, while
    // templates append to it.
    if (const auto text = TryReadConfigText("avatar_parts.json")) ReadPartGroups(*text);
    try {
        if (const auto text = TryReadConfigText("pc_avatar_part_templates.json")) ReadPartTemplates(*text);
    } catch (const std::exception& error) {
        // A parse error costs only the templates; the tokens from "avatar_parts.json" remain.
        eng::logWarning("[Data] Failed to parse pc_avatar_part_templates.json: {}", error.what());
    }
    // The plain skin comes first wherever skins are offered.
    if (const auto skins = AvatarPartsByType.find(kSkin); skins != AvatarPartsByType.end()) {
        // Every spelling is removed, then the constant's own is put back in front. If its art is
        // missing, the plain skin isn't offered at all.
        std::erase_if(skins->second,
                      [](const auto& token) { return eng::equalCaseless(token, kPlainSkinToken); });
        if (HasValidAvatarPartAsset(kSkin, kPlainSkinToken))
            skins->second.insert(skins->second.begin(), std::string(kPlainSkinToken));
    }
}

/// Groups like `"7": {"a": "guardman_hair_lod0"}`, at any depth.
void CardCatalog::ReadPartGroups(std::string_view json) {
    TextScan scan(json);
    while (scan.Find("\"")) {
        const std::string_view start = scan.Rest();
        const std::string_view type = scan.TakeAll("0123456789");
        // The digits must run right up to the closing quote, so a key such as "7a" isn't taken for
        // a type.
        const bool opens = !type.empty() && scan.Rest().starts_with('"') && scan.Take('"') &&
                           scan.Take(':') && scan.Take('{');
        const std::string_view rest = scan.Rest();
        const std::size_t end = opens ? rest.find_first_of("{}") : std::string_view::npos;
        // An opening brace before the closing one means that this object holds others. The scan
        // goes back to just behind the quote, so that the groups inside are found on their own.
        if (end == std::string_view::npos || rest[end] == '{') {
            scan.Return(start);
            continue;
        }
        scan.Return(rest.substr(end + 1));
        const std::optional<int> partType = eng::parseInt(type);
        if (!partType) continue;
        std::vector<std::string> tokens;
        TextScan group(rest.substr(0, end));
        // Only values are collected; the keys before the colons are ignored. A value that isn't a
        // string is passed over.
        while (group.Find(":")) {
            const std::string_view behind = group.Rest();
            const auto token = group.Quoted();
            if (!token) {
                // Tokens keep the spelling and order of the text; repeats are dropped only if
                // spelled exactly alike.
                group.Return(behind);
            } else if (HasValidAvatarPartAsset(*partType, *token) &&
                       std::find(tokens.begin(), tokens.end(), *token) == tokens.end()) {
                tokens.emplace_back(*token);
            }
        }
        // A later group of the same type replaces an earlier one, unless none of its tokens has
        // art.
        if (!tokens.empty()) AvatarPartsByType[*partType] = std::move(tokens);
    }
}

void CardCatalog::ReadPartTemplates(std::string_view json) {
    const auto templates = eng::fromJson<PcAvatarPartTemplateDb>(json);
    if (!templates) return;
    for (const PcAvatarPartTemplateDto& item : templates->items) {
        if (eng::blank(item.res) || item.pt < kSkin || item.pt > kLastPartType) continue;
        const std::string token = eng::lower(eng::trim(item.res));
        // Stored before the art is checked, so colours can be looked up even for a token that
        // isn't offered.
        PcAvatarPartTemplates.set(TemplateKey(item.pt, token), item);
        std::string shortToken = token;
        DropEnd(shortToken, "_lod0");
        // Filed under the short form too: "hat_lod0" of type 8 can be found as "8:hat_lod0" and
        // "8:hat".
        PcAvatarPartTemplates.add(TemplateKey(item.pt, shortToken), item);
        if (!HasValidAvatarPartAsset(item.pt, token)) continue;
        std::vector<std::string>& tokens = AvatarPartsByType[item.pt];
        // Ignores case because tokens from the groups keep their spelling, while this one is
        // lowered.
        const auto same = [&](const std::string& known) { return eng::equalCaseless(known, token); };
        if (std::none_of(tokens.begin(), tokens.end(), same)) tokens.push_back(token);
    }
}

bool CardCatalog::HasValidAvatarPartAsset(int partType, std::string_view token) const {
    if (eng::blank(token)) return false;
    const std::string plain = PlainToken(token);
    for (const PartArt& art : kPartArt) {
        // A type without a row matches nothing and ends as false.
        if (art.type != partType) continue;
        const std::string path =
            std::string(kAvatarFolder) + std::string(art.start) + plain + std::string(art.end);
        // Either form of a mesh is enough; a texture's row already holds its complete ending.
        const bool exists =
            art.mesh ? _archives.HasPdeEntry(path + ".mesh.cache") || _archives.HasPdeEntry(path + ".mesh")
                     : _archives.HasPdeEntry(path);
        if (exists) return true;
    }
    return false;
}

bool CardCatalog::TryGetPcAvatarPartTemplate(int partType, std::string_view partToken, int& colorCount,
                                             eng::Color& c1, eng::Color& c2, eng::Color& c3,
                                             int& earType) const {
    constexpr eng::Color kGrey{0.5f, 0.5f, 0.5f};
    std::string token = eng::lower(eng::trim(partToken));
    const bool toneSkin =
        partType == kSkin && (token.starts_with("onecolor") || token.starts_with("twocolor"));
    // The outputs are set before the first return, so they hold usable defaults even when the
    // result is false.
    colorCount = 1;
    c1 = toneSkin ? kDefaultSkinColor : kGrey;
    c2 = c3 = kGrey;
    earType = 0;
    if (token.empty()) return false;

    DropStart(token, "custom/");
    // Removes the folder of a dress layer: "trousers/guardman_trousers" is looked up as
    // "guardman_trousers". A slash at the very end is left alone.
    if (const std::size_t slash = token.find('/'); slash != std::string::npos && slash + 1 < token.size())
        token.erase(0, slash + 1);
    const PcAvatarPartTemplateDto* found = PcAvatarPartTemplates.find(TemplateKey(partType, token));
    if (!found) {
        // The lookup tries the token as given, then without "_lod0", then with it, so either
        // spelling finds a template filed under the other.
        DropEnd(token, "_lod0");
        found = PcAvatarPartTemplates.find(TemplateKey(partType, token));
    }
    if (!found) found = PcAvatarPartTemplates.find(TemplateKey(partType, token + "_lod0"));
    if (!found) return false;

    // Limits only the returned count. The test for an untinted skin uses the stored one, so a
    // count of 0 isn't taken for a single colour.
    colorCount = std::clamp(found->cc, 1, 3);
    // A single white colour means an untinted skin.
    const bool untinted = partType == kSkin && !toneSkin && found->cc == 1 && found->r1 >= 250 &&
                          found->g1 >= 250 && found->b1 >= 250;
    // Grey stands for "no tint" here: a single colour of 255, 252, 250 becomes 0.5 in each
    // channel. Skins starting with "onecolor" or "twocolor" keep even white as their colour.
    c1 = untinted ? kGrey : FromBytes(found->r1, found->g1, found->b1);
    if (colorCount >= 2) c2 = FromBytes(found->r2, found->g2, found->b2);
    if (colorCount >= 3) c3 = FromBytes(found->r3, found->g3, found->b3);
    earType = found->et;
    return true;
}

} // namespace lumivex
