/*
 * Builds the shop's records in two passes that share one Seen. The first parses each item of the
 * configuration into a ConfiguredItem, picks its tab and name, filters it by the rules of that tab
 * and turns it into a record. The second walks the weapon models and adds each playable folder
 * that the first pass did not claim. The model catalog must therefore be built before a load.
 * Records cache their lower-case resource and folder token on first use.
 */
#include "content/catalogs/shop_catalog.h"

#include "content/catalogs/game_texts.h"
#include "content/catalogs/item_grades.h"
#include "content/catalogs/item_names.h"
#include "content/catalogs/model_catalog.h"
#include "content/catalogs/name_parts.h"
#include "content/catalogs/weapon_classes.h"
#include "content/configuration.h"
#include "content/pde_mini_json.h"

#include <unordered_set>

namespace lumivex {

namespace {

constexpr int kWeapon = 2; ///< item type
constexpr int kHiddenSubtype = 99;
constexpr int kHiddenOccupation = 32;
constexpr int kFirstCompletedSid = 29100;

// Only JSON numbers are accepted: the text "5" gives the fallback, as does a number that cannot be
// read as an integer.
int IntegerOr(const JsonValue& value, int missing) {
    return value.IsNumber() ? value.Integer().value_or(missing) : missing;
}

/// One item of the file, with the values derived from its prices.
struct ConfiguredItem {
    int sid, type, subtype, occupation, grade;
    std::string resource, display;
    bool hiddenByGm, hiddenByGrade, forSale, chestOnly;
    bool priced = false, onSale = false;
    int price = 0;

    explicit ConfiguredItem(const JsonValue& item) {
        sid = IntegerOr(item["sid"], 0);
        resource = eng::trim(item["resource"].Text());
        type = IntegerOr(item["type"], kWeapon);
        subtype = IntegerOr(item["subtype"], 0);
        occupation = IntegerOr(item["occupation"], -1);
        // Falls back to the resource, so that must be read first. RingName relies on this when it
        // rejects names equal to the resource.
        display = item["display"].IsText() ? eng::trim(item["display"].Text()) : resource;
        grade = IntegerOr(item["grade"], 3);
        hiddenByGm = item["hiddenByGm"].Flag().value_or(false);
        hiddenByGrade = item["hiddenByGrade"].Flag().value_or(false);
        // Anything except "N" or "n" leaves the item for sale.
        forSale = !eng::equalCaseless(eng::trim(item["isSell"].Text()), "N");
        chestOnly = item["chestOnly"].Flag().value_or(false);
        // An item hidden only by its grade gets its original values back. With subtype 99 and
        // origSubtype 5 it becomes subtype 5 and passes the hidden-weapon test in AddConfigured;
        // without a usable original it stays at 99 and hidden.
        if (hiddenByGrade && !hiddenByGm) {
            const int shownSubtype = IntegerOr(item["origSubtype"], subtype);
            const int shownOccupation = IntegerOr(item["origOccupation"], occupation);
            if (subtype == kHiddenSubtype && shownSubtype >= 1) subtype = shownSubtype;
            if (occupation == kHiddenOccupation) occupation = shownOccupation;
        }
        ReadPrices(item["prices"].Items());
    }

    /// The first price that is valid, in gold unless it is the very first offer.
    void ReadPrices(const std::vector<JsonValue>& offers) {
        priced = !offers.empty();
        for (std::size_t i = 0; i < offers.size(); ++i) {
            if (!offers[i].IsObject()) continue;
            const int offered = IntegerOr(offers[i]["price"], 0);
            // The first offer counts in any currency, later ones only in currency 1, which is also
            // assumed when none is given. Prices 0, 50 in currency 2 and 300 in currency 1 give
            // 300.
            if (price < 1 && offered >= 1 && (i == 0 || IntegerOr(offers[i]["currency"], 1) == 1))
                price = offered;
            // One offer with a nonzero sell state puts the item on sale, and a missing state
            // counts as 1.
            onSale = onSale || IntegerOr(offers[i]["sellState"], 1) != 0;
        }
        // Without a valid price this may leave zero or less, which AddConfigured replaces with a
        // computed price.
        if (price < 1 && priced) price = IntegerOr(offers[0]["price"], 0);
    }
};

// Weapons in such folders are marked as chest-only by both passes.
bool EventChestFolder(std::string_view folder) { return folder.ends_with("_62") || folder.ends_with("_88"); }

/// A code rather than a name: capital letters, digits and "_" only.
bool IsCode(std::string_view text) {
    return !text.empty() &&
           text.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_") == std::string_view::npos;
}

// Used on translated names too: a result that still begins with "id_" is a key and not a readable
// name.
bool IsTextId(std::string_view text) { return eng::startsWithCaseless(text, "id_"); }

// Tries the special name, the translated display text, the text key of the folder and last a
// generated title. A candidate is passed over when it is empty, still a text key or contains CJK
// characters; the display text must not be a bare code either.
std::string WeaponName(const GameTexts& texts, const ConfiguredItem& item, const std::string& folder) {
    if (auto name = TryResolveSpecialWeaponVietnameseName(item.resource)) return *name;
    std::string name = texts.Translate(item.display, FriendlyItemTitle(item.resource, item.display));
    if (!name.empty() && !IsTextId(name) && !ContainsCjk(name) && !IsCode(name)) return name;
    name = texts.Translate("id_datalist_" + folder, "");
    if (!name.empty() && !IsTextId(name) && !ContainsCjk(name)) return name;
    // Subtype 99 only marks the weapon as hidden, so its real subtype is derived from the
    // resource.
    return texts.FriendlyWeaponTitleVi(item.resource, item.subtype == kHiddenSubtype
                                                          ? ResolveWeaponSubTypeFromId(item.resource)
                                                          : item.subtype);
}

std::string RingName(const GameTexts& texts, const ConfiguredItem& item) {
    if (!item.display.empty() && !ContainsCjk(item.display)) {
        std::string name = texts.Translate(item.display, item.display);
        // A generic title or an echo of the resource is rejected here so that the canonical name
        // below gets its turn.
        if (!name.empty() && !IsTextId(name) && !eng::startsWithCaseless(name, "Nhẫn Chiến Thuật RING") &&
            !ContainsCjk(name) && !eng::equalCaseless(name, item.resource))
            return name;
    }
    if (auto name = TryResolveCanonicalRingVietnameseName(item.resource)) return *name;
    return FriendlyItemTitle(item.resource, item.display);
}

std::string NameOf(const GameTexts& texts, const ConfiguredItem& item, ShopItemKind tab,
                   const std::string& folder) {
    if (tab == ShopItemKind::Weapon) return WeaponName(texts, item, folder);
    if (tab == ShopItemKind::Ring) return RingName(texts, item);
    // A wing without a canonical name falls through to the general translation.
    if (tab == ShopItemKind::Wing) {
        if (auto wing = TryResolveCanonicalWingVietnameseName(item.resource)) return *wing;
    }
    return texts.Translate(item.display, FriendlyItemTitle(item.resource, item.display));
}

} // namespace

void ShopItemRecord::Remember() const {
    // The cache is checked against the current Resource, so callers may assign that field
    // directly. An empty folder token does not count as cached and is worked out again on each
    // call.
    if (_named == Resource && !_folder.empty()) return;
    _named = Resource;
    _lower = eng::lower(Resource);
    _folder = ExtractWeaponFolderToken(Resource);
}

bool ShopItemRecord::IsFor(std::string_view resource, std::string_view weaponFolder) const {
    Remember();
    return _lower == resource || _folder == weaponFolder;
}

// The reference points into the cache, so its text changes once Resource is changed and the record
// is queried again.
const std::string& ShopItemRecord::LowerResource() const {
    Remember();
    return _lower;
}

const std::string& ShopItemRecord::FolderToken() const {
    Remember();
    return _folder;
}

// Words in the resource outrank the numbers: a weapon-type item with "ring" in its name is a ring.
// Without such a word, type 2 with subtype 99 is a weapon, while type 2 with subtype 103 is a
// prop.
ShopItemKind ClassifyShopTab(int type, int subtype, std::string_view res) {
    const std::string name = eng::lower(res);
    if (Contains(name, "wing")) return ShopItemKind::Wing;
    if (Contains(name, "ring")) return ShopItemKind::Ring;
    if (Contains(name, "badge")) return ShopItemKind::Badge;
    for (const std::string_view chest : {"baoxiang", "yaoshi", "libao"}) {
        if (Contains(name, chest)) return ShopItemKind::Chest;
    }
    return type == kWeapon && subtype < 100 ? ShopItemKind::Weapon : ShopItemKind::Prop;
}

ShopCatalog::ShopCatalog(const ModelCatalog& models, GameTexts& texts, ItemGrades& grades)
    : _models(models), _texts(texts), _grades(grades) {
    // Both objects hold a plain pointer to this catalog and must outlive it, since the destructor
    // resets that pointer. A copy would reset it too early, hence the deleted copy operations.
    _texts.Shop = this;
    _grades.Shop = this;
}

ShopCatalog::~ShopCatalog() {
    _texts.Shop = nullptr;
    _grades.Shop = nullptr;
}

/// What has been seen so far in one load.
struct ShopCatalog::Seen {
    std::unordered_set<int> sids;
    std::unordered_set<std::string> weaponFolders, rings;
};

void ShopCatalog::LoadShopCatalogFromConfig() {
    ShopItems.clear();
    LoadedNames.clear();
    _texts.RingDisplayOverrides.clear();
    _texts.WeaponDisplayOverrides.clear();
    Seen seen;
    const JsonValue root = PdeMiniJson::Deserialize(TryReadConfigText("shop_config.json").value_or(""));
    for (const auto& category : root["shop"]["categories"].Members()) {
        for (const JsonValue& item : category.Value["items"].Items()) AddConfigured(item, seen);
    }
    // Has to run last, as it fills in only the folders that the configured items have not claimed.
    AddWeaponsOfArchives(seen);
}

void ShopCatalog::AddConfigured(const JsonValue& value, Seen& seen) {
    if (!value.IsObject()) return;
    ConfiguredItem item(value);
    // The first item with a given sid wins. The sid is used up even if the resource turns out to
    // be empty.
    if (item.sid <= 0 || !seen.sids.insert(item.sid).second || item.resource.empty()) return;

    const ShopItemKind tab = ClassifyShopTab(item.type, item.subtype, item.resource);
    // Normalizing first lets different spellings of one ring meet in the duplicate check below.
    if (tab == ShopItemKind::Ring) item.resource = NormalizeCanonicalRingKey(item.resource);
    if (item.resource.empty()) return;
    const std::string folder = ExtractWeaponFolderToken(item.resource);
    const std::string name = NameOf(_texts, item, tab, folder);
    // Stands before the filters because hidden and unsold items return early and would lose their
    // names. Rings get in through the weapon type, not through their tab.
    if (item.type == kWeapon || tab == ShopItemKind::Badge) LoadedNames.add(folder, name);
    if (item.hiddenByGm || (item.type == kWeapon && item.subtype == kHiddenSubtype)) {
        // A hidden weapon must not be re-added as one missing from the file.
        if (item.type == kWeapon && tab == ShopItemKind::Weapon) seen.weaponFolders.insert(folder);
        return;
    }

    ShopItemRecord record;
    record.ChestOnly = item.chestOnly;
    if (tab == ShopItemKind::Weapon) {
        // The insertion comes last in the condition, so a weapon rejected by the first two tests
        // does not claim its folder. Of several valid entries for one folder, the first stays.
        if (IsDeletedSamuraiWeaponFolder(folder) || !_models.HasValidWeaponMesh(item.resource) ||
            !seen.weaponFolders.insert(folder).second)
            return;
        // A weapon that is not for sale is kept as chest-only, whereas rings, badges and props are
        // dropped in that case.
        record.ChestOnly = item.chestOnly || !item.forSale || EventChestFolder(folder);
    } else if (tab == ShopItemKind::Ring) {
        // The key is claimed before the sale checks, so a first entry that is not sold also keeps
        // out later duplicates. Rings hidden by grade need no offer with an active sell state.
        if (!seen.rings.insert(item.resource).second) return;
        if (!item.forSale || (item.priced && !item.hiddenByGrade && !item.onSale)) return;
    } else if (tab == ShopItemKind::Badge || tab == ShopItemKind::Prop) {
        if (!item.forSale || (item.priced && !item.onSale)) return;
    } else {
        // Wings and chests are left here; wings are chest-only whatever the file says.
        record.ChestOnly = tab == ShopItemKind::Wing || item.chestOnly || !item.forSale;
    }

    const bool graded = tab == ShopItemKind::Weapon || tab == ShopItemKind::Wing || tab == ShopItemKind::Ring;
    record.Sid = item.sid;
    record.Type = item.type;
    record.Subtype = item.subtype;
    record.OccupationMask = item.occupation;
    record.ShopTab = tab;
    record.NameKey = item.display;
    record.Grade =
        graded ? _grades.ResolveItemAuthenticGrade(item.resource, item.grade) : std::clamp(item.grade, 1, 5);
    record.DisplayName = name;
    record.Resource = std::move(item.resource);
    // Prices of 1 or less are replaced. Grade 3 with sid 10 gives 1260 + 90 + 450 = 1800; grade 1
    // with sid 9 would give 870 and is raised to 1200.
    record.GoldPrice =
        item.price > 1 ? item.price : std::max(record.Grade * 420 + record.Sid % 9 * 90 + 450, 1200);
    ShopItems.push_back(std::move(record));
}

void ShopCatalog::AddWeaponsOfArchives(Seen& seen) {
    // Only weapons that are added use up an id, in the order of the model ids. A weapon's sid can
    // therefore shift when one before it appears or disappears.
    int sid = kFirstCompletedSid;
    for (const ModelCatalogItem& model : _models.AllModels) {
        if (model.Category != "weapon") continue;
        const std::string folder = ExtractWeaponFolderToken(model.Id);
        // A folder usually holds several meshes; claiming it at the first one gives a single
        // record and spares the others the checks below.
        if (folder.empty() || IsDeletedSamuraiWeaponFolder(folder) ||
            !seen.weaponFolders.insert(folder).second)
            continue;
        const bool partOfWeapon = Contains(folder, "bullet") || Contains(folder, "arrow") ||
                                  folder.starts_with("fca_") || folder.starts_with("ba0");
        if (partOfWeapon || !_models.HasValidWeaponMesh(folder)) continue;

        ShopItemRecord record;
        record.Sid = sid++;
        record.Type = kWeapon;
        record.Subtype = ResolveWeaponSubTypeFromId(folder);
        record.OccupationMask = -1;
        record.ShopTab = ShopItemKind::Weapon;
        record.NameKey = record.Resource = folder;
        record.DisplayName = TryResolveSpecialWeaponVietnameseName(folder).value_or(
            _texts.FriendlyWeaponTitleVi(folder, record.Subtype));
        LoadedNames.add(folder, record.DisplayName);
        record.Grade = _grades.ResolveItemAuthenticGrade(folder, IsSpecialOrOtherWeapon(folder, -1) ? 4 : 3);
        // Grade 3 with sid 29100 gives 1560 + 200 + 600 = 2360, as 29101 % 7 is 2.
        record.GoldPrice = std::max(record.Grade * 520 + (record.Sid + 1) % 7 * 100 + 600, 1200);
        record.ChestOnly = EventChestFolder(folder);
        ShopItems.push_back(std::move(record));
    }
}

} // namespace lumivex
