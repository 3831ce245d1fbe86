/*
 * Decides which grade, from 2 to 5, an item has. The loader fills AuthenticItemGrades, and the
 * resolver tries that table under several spellings of the item, then infers a grade from a wing's
 * battle force, the shop's first matching record or the number that ends the weapon folder. The
 * first step that succeeds decides, so moving a step changes its precedence. Wing data and shop
 * records that aren't loaded yet are simply passed over, which can give a different grade.
 */
#include "content/catalogs/item_grades.h"

#include "content/catalogs/item_names.h"
#include "content/catalogs/name_parts.h"
#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/text_scan.h"
#include "content/catalogs/weapon_classes.h"
#include "content/catalogs/wing_catalog.h"
#include "content/configuration.h"

namespace lumivex {

namespace {

// Each limit is the highest force of the grade below it: 174 gives 3, 175 gives 4.
int GradeOfBattleForce(int force) { return force > 209 ? 5 : force > 174 ? 4 : force > 139 ? 3 : 2; }

int GradeOfNumber(int number) { return number <= 3 ? 2 : number <= 14 ? 3 : number <= 36 ? 4 : 5; }

} // namespace

void ItemGrades::LoadAuthenticItemGrades() {
    AuthenticItemGrades.clear();
    const std::string json = TryReadConfigText("authentic_item_grades.json").value_or("");
    TextScan scan(json);
    while (scan.Find("\"")) {
        const std::string_view start = scan.Rest();
        const std::optional<std::string_view> quoted = scan.Until('"');
        if (!quoted) break;
        const std::string_view digits = scan.Take(':') ? scan.Digits() : std::string_view();
        // Keys are found at any depth, without parsing the structure. In
        // {"grades":{"ring05_indie":4}} no digits follow "grades", so scanning resumes at its
        // closing quote; the text between the strings fails likewise, and then "ring05_indie" is
        // read with its 4.
        if (quoted->empty() || digits.empty()) {
            // The quote that ended this string may begin the next one.
            scan.Return(start.substr(quoted->size()));
            continue;
        }
        const std::string key = eng::lower(eng::trim(*quoted));
        const std::optional<int> grade = eng::parseInt(digits);
        // Grades out of range are pulled in, 1 to 2 and 9 to 5; a number that can't be parsed
        // drops its entry.
        if (!key.empty() && grade) AuthenticItemGrades.set(key, *grade < 3 ? 2 : std::min(*grade, 5));
    }
}

int ItemGrades::ResolveItemAuthenticGrade(std::string_view resourceOrPath, int fallbackGrade) const {
    const int fallback = std::clamp(fallbackGrade, 2, 5);
    const std::string raw = NormalName(resourceOrPath);
    if (raw.empty()) return fallback;

    // Holds the result of the latest lookup. The || chains below stop at the first hit, so it
    // isn't null where it is dereferenced.
    const int* grade = nullptr;
    const auto inTable = [&](std::string_view key) {
        return (grade = AuthenticItemGrades.find(key)) != nullptr;
    };
    if (inTable(raw)) return *grade;
    std::string plain = raw;
    DropHexSuffix(plain);
    if (plain != raw && inTable(plain)) return *grade;

    if (Contains(raw, "wing")) {
        const std::string token = ExtractWingToken(raw);
        if (!token.empty()) {
            if (inTable(token) || inTable(token + "_indie")) return *grade;
            const int* force = _wings.WingTokenBattleForce.find(token);
            if (force && *force >= 1) return GradeOfBattleForce(*force);
        }
    }
    if (Contains(raw, "ring")) {
        std::string ring = eng::replaceAll(WithoutExtension(FileName(raw)), "mesh_", "");
        // "mesh_ring05_indie_l_lod0" has become "ring05_indie" after this, so both hands share a
        // grade.
        if (!DropEnd(ring, "_l_lod0")) DropEnd(ring, "_r_lod0");
        if (inTable(ring) || inTable(ring + "_indie") || inTable(eng::replaceAll(ring, "_indie", "")))
            return *grade;
    }
    const std::string folder = ExtractWeaponFolderToken(raw);
    if (!folder.empty() && inTable(folder)) return *grade;
    if (Shop) {
        for (const ShopItemRecord& record : Shop->ShopItems) {
            // Only the first record that fits counts: if its grade is below 2, the search ends and
            // the number decides.
            if (!record.IsFor(raw, folder)) continue;
            if (record.Grade >= 2) return std::min(record.Grade, 5);
            break;
        }
    }
    const int number = TrailingNumber(folder);
    return number >= 0 ? GradeOfNumber(number) : fallback;
}

} // namespace lumivex
