#pragma once

#include "content/catalogs/avatar_card.h"
#include "content/occupation.h"
#include "engine/text.h"

#include <array>
#include <functional>
#include <map>
#include <string_view>

namespace lumivex {

class ArchiveStore;
class GameTexts;

/// The root folder of all avatar art.
inline constexpr const char* kAvatarFolder = "mesh/character/thirdperson/avatar/";
/// The skin with a single colour.
inline constexpr std::string_view kPlainSkinToken = "onecolor_skin";

/// Types of parts, as cards, files and the appearance editors number them.
enum class AvatarPart {
    Skin = 1,
    Eye,
    Mouth,
    Nose,
    Ear,
    Beard,
    Hair,
    Helmet,
    Underwear,
    Outerwear,
    Trousers,
    Glove,
    Shoes,
    Decal,
    MovableTrinket,
    AboveNeckTrinket,
    UpperTrinket,
    LowerTrinket,
};
/// The colour by which the part is known: of eyes that of the iris. The first is that of the lashes.
constexpr int MainColorChannel(AvatarPart part) { return part == AvatarPart::Eye ? 2 : 0; }

/// The colours that an editor starts with for a part.
struct PcAvatarPartTemplateDto {
    int pt = 0;      ///< part type
    std::string res; ///< token
    int cc = 0;      ///< number of colours
    int r1 = 0, g1 = 0, b1 = 0, r2 = 0, g2 = 0, b2 = 0, r3 = 0, g3 = 0, b3 = 0;
    int et = 0; ///< type of ear
};
ENG_RECORD(PcAvatarPartTemplateDto, pt, res, cc, r1, g1, b1, r2, g2, b2, r3, g3, b3, et)

/// Avatar cards, the official ones among them, and the parts that players may choose from.
class CardCatalog {
public:
    CardCatalog(const ArchiveStore& archives, const GameTexts& texts) : _archives(archives), _texts(texts) {}

    /// Those of the card file, then the player's own, which the workshop adds, replaces and removes.
    std::vector<AvatarCardRef> AvatarCards;
    PerClass<std::array<std::array<AvatarCardRef, 3>, 2>> OfficialClassPresetCards; ///< class, gender, form
    PerClass<std::array<AvatarCardRef, 2>> OfficialClassDefaultCards;               ///< the first forms
    std::map<int, std::vector<std::string>> AvatarPartsByType;                      ///< tokens that have art
    eng::OrderedMap<PcAvatarPartTemplateDto> PcAvatarPartTemplates; ///< by "7:guardman_hair_lod0"
    /// While set, heroes are built with this card: the showroom uses it to preview a draft.
    AvatarCardRef OverrideDraftAvatarCard;

    /// Loads "avatar_cards.json", then rebuilds the official cards.
    void LoadAvatarCards();
    void BuildOfficialClassDefaultCards();
    /// Loads "avatar_parts.json" and "pc_avatar_part_templates.json".
    void LoadAvatarParts();

    /// The player's choice, for calls that don't specify it. Set by the player state; defaults to male and
    /// the first form.
    std::function<int()> SelectedGender;
    std::function<int(Occupation occupation)> SelectedDefaultForm;
    /// The card that a class wears when no card of the player's is chosen; negative overrides mean not given.
    /// Returns the stored card: clone it before changing it. Null only if there are no cards at all.
    AvatarCardRef GetDefaultCardForOccupation(Occupation occupation, int cardSlotOverride = -1,
                                              int genderOverride = -1, int formOverride = -1) const;

    /// Whether the archives hold art for a token.
    bool HasValidAvatarPartAsset(int partType, std::string_view token) const;
    /// The outputs are always set.
    bool TryGetPcAvatarPartTemplate(int partType, std::string_view partToken, int& colorCount, eng::Color& c1,
                                    eng::Color& c2, eng::Color& c3, int& earType) const;

private:
    void ReadPartGroups(std::string_view json);
    void ReadPartTemplates(std::string_view json);

    const ArchiveStore& _archives;
    const GameTexts& _texts;
};

} // namespace lumivex
