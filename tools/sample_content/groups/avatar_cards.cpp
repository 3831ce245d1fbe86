/*
 * Writes two JSON files from the table of official outfits. MakeAvatarCards combines each row of
 * kCards with an official appearance and form, and replaces the colours inside their part strings.
 * MakePartTemplates leaves the official colours as they are and spreads the fields of each part
 * over named JSON keys. Both rely on the same tuple layout: a quoted token, three numbers, then
 * three colours of three numbers each.
 */
#include "content/catalogs/official_cards_table.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"

#include "engine/text.h"

#include <fmt/format.h>

#include <array>
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace sample {

namespace {

using Rgb = std::uint32_t;
// Colours are 0xRRGGBB. These two are shared by all cards, for shoes, trinkets and the details of
// trousers and gloves.
constexpr Rgb kDark = 0x2A2A34, kLight = 0xF0ECE4;

struct CardColors {
    // The main colour leads on helmet and outerwear, the second on trousers and gloves.
    // MakeAvatarCards unpacks the fields by position, so their order matters.
    Rgb main, second, accent, hair;
};

/// Outfits are indexed like the official ones: male and female for each class.
constexpr struct {
    // The appearance is an index into kOfficialAppearances and the form an index into the forms of
    // that appearance; neither is checked. Names go into the JSON unescaped, so they must not
    // contain double quotes or backslashes.
    int sid, appearance, form, grade;
    std::string_view name;
    CardColors colors;
} kCards[] = {
    {100167, 0, 1, 3, "Hộ Vệ Sông Hồng", {0xC62F36, 0xF2E2BE, 0xFFC83C, 0x2B2730}},
    {100168, 1, 1, 3, "Nữ Vệ Sông Hồng", {0xE2485E, 0xFFF3E4, 0xFFC83C, 0x5A3226}},
    {100049, 2, 1, 3, "Pháo Thủ Tây Nguyên", {0x2F7D5B, 0xF2DAAC, 0xF08A2C, 0x4A2F20}},
    {100047, 3, 1, 3, "Nữ Pháo Thủ Tây Nguyên", {0xD98A2B, 0x5A3424, 0xFFF0C8, 0xB8442C}},
    {100052, 4, 1, 3, "Sát Thủ Sương Đêm", {0x2E3E78, 0x1D2030, 0x6FE0F0, 0xDDE6F5}},
    {100048, 5, 1, 3, "Nữ Sát Thủ Sương Đêm", {0x43327E, 0x201C30, 0xF06EB4, 0xC9B6F5}},
    {100053, 6, 1, 3, "Bác Học Đầm Lầy", {0x3E8C86, 0x26343A, 0xC4F04A, 0x37474F}},
    {100169, 7, 1, 3, "Nữ Bác Học Đầm Lầy", {0xF4F6EE, 0x2A9D8F, 0xFFD04A, 0x2F8F83}},
    {99001, 0, 2, 2, "Lính Mới Phố Cổ", {0x6C8C4A, 0xE8DDB8, 0xD8A23A, 0x6B4428}},
    {99002, 3, 2, 2, "Cô Thợ Rèn", {0x8A5234, 0x3B3F4A, 0xFF9A3C, 0xF0B040}},
    {99003, 4, 2, 2, "Cậu Bé Trăng Rằm", {0xF2B632, 0xB8322E, 0xFFF4D0, 0x23222E}},
    {99004, 7, 2, 2, "Cô Hàng Thuốc", {0xFFF1DC, 0xE0707E, 0x6DBE6A, 0x7A4630}},
    {99005, 1, 2, 4, "Nữ Tướng Mùa Thu", {0xE8681E, 0x5B2A22, 0xFFD45A, 0xF4E3C0}},
    {99032, 2, 2, 4, "Vua Pháo Hoa", {0xB01E3C, 0xFFD45A, 0x2B2238, 0xF2562C}},
    {99033, 5, 2, 4, "Bóng Hoa Đào", {0xFF9EC0, 0xFFF4F6, 0xD8326E, 0x3A2440}},
    {100901, 0, 0, 5, "", {0xF6F8FC, 0x2C58B8, 0xFFC83C, 0xFFD970}},
    {100902, 2, 0, 5, "", {0x2B2A33, 0xFF7A1E, 0xFFC83C, 0xE83A26}},
    {100903, 4, 0, 5, "", {0x1F1B2E, 0xB0203C, 0xFFC83C, 0xF2F2F8}},
    {100904, 6, 0, 5, "", {0x6A3CC8, 0x241C38, 0x5CF0C8, 0x3A2C68}},
};

/// Replaces the last numbers of a part, which are its three colours.
std::string Recolored(std::string_view part, const std::array<Rgb, 3>& colors) {
    // Only the first tuple is changed; from its closing brace on, the text is kept as it is.
    const std::size_t end = part.find('}');
    std::vector<std::string> values = eng::split(part.substr(0, end), ',');
    // Parts that are empty, have no closing brace or hold too few fields for nine colour numbers
    // and a token come back unchanged.
    if (end == std::string_view::npos || values.size() < 10) return std::string(part);
    values.resize(values.size() - 9);
    for (const Rgb color : colors) {
        // Splits a colour into red, green and blue: 0xC62F36 becomes 198, 47, 54.
        for (const int shift : {16, 8, 0}) values.push_back(std::to_string(color >> shift & 0xFF));
    }
    return eng::join(values, ",") + std::string(part.substr(end));
}

// Turns the space-separated tokens of a form into a list of tuples, numbered from 0 in their third
// field. Each tuple ends with a comma, the last one too. The types 17 and 18 are those of upper
// and lower body trinkets in the part list.
std::string Trinkets(const lumivex::OfficialAppearance& appearance, const lumivex::OfficialForm& form,
                     const CardColors& colors) {
    std::string tuples = "{";
    int order = 0;
    for (const std::string& token : eng::split(form.trinkets, ' ')) {
        // A token that already ends in "_lod0" is a full name; others get the usual ending, so "x"
        // becomes "x_trinket_lod0".
        const std::string part =
            fmt::format("{{'{}{}',{},{},{}}}", token, token.ends_with("_lod0") ? "" : "_trinket_lod0",
                        appearance.trinketsOnUpperBody ? 17 : 18, order++, form.trinketColors);
        tuples += Recolored(part, {colors.main, kDark, colors.accent}) + ",";
    }
    return tuples + "}";
}

} // namespace

/// Cards to own, to win and for bots to wear: the official outfits in other colours.
void MakeAvatarCards(Package& package) {
    std::string json = "{\n  \"cards\": [";
    bool first = true;
    for (const auto& card : kCards) {
        const lumivex::OfficialAppearance& appearance = lumivex::kOfficialAppearances[card.appearance];
        const lumivex::OfficialForm& form = appearance.forms[card.form];
        const auto [main, second, accent, hair] = card.colors;
        // The values are pasted between double quotes, which works because the tuples quote their
        // tokens with single ones. An appearance without an ear gets an empty string instead of a
        // tuple with an empty token.
        const std::pair<std::string_view, std::string> parts[] = {
            {"skin", std::string(appearance.skin)},
            {"eye", std::string(form.eye)},
            {"mouth", std::string(form.mouth)},
            {"nose", std::string(appearance.nose)},
            {"ear",
             appearance.ear.empty() ? "" : fmt::format("{{'{}',{}}}", appearance.ear, appearance.earNumbers)},
            {"hair", Recolored(form.hair, {hair, second, accent})},
            {"helmet", Recolored(form.helmet, {main, second, accent})},
            {"trousers", Recolored(appearance.trousers, {second, kDark, main})},
            {"shoes", Recolored(appearance.shoes, {kDark, main, kLight})},
            {"outerwear", Recolored(appearance.outerwear, {main, second, accent})},
            {"glove", Recolored(appearance.glove, {second, accent, kDark})},
            {appearance.trinketsOnUpperBody ? "immobileUp" : "immobileDown",
             Trinkets(appearance, form, card.colors)},
        };
        json += fmt::format("{}\n    {{\"sid\": {}, \"display\": \"{}\", \"grade\": {}, \"avatar\": {{",
                            first ? "" : ",", card.sid, card.name, card.grade);
        first = false;
        // The comma is left out by key, not by position, so "skin" must stay the first part.
        for (const auto& [key, value] : parts)
            json += fmt::format("{}\n      \"{}\": \"{}\"", key == "skin" ? "" : ",", key, value);
        // This is a plain string, not a format, so both braces are written: one closes the avatar,
        // the other the card.
        json += "\n    }}";
    }
    package.ResourceText("ServerConfig/avatar_cards.json", json + "\n  ]\n}\n");
}

/// The colours that hair and clothes start with when a player puts them on: those of the official cards.
void MakePartTemplates(Package& package) {
    constexpr int kUnderwear = 9, kOuterwear = 10, kHair = 7;
    std::vector<std::string> items;
    const auto add = [&](int type, std::string_view part) {
        // {'token',type,order,count,r,g,b,r,g,b,r,g,b}
        const std::vector<std::string> values = eng::splitAny(part, "{},'", true);
        // Four fields and nine colour numbers make 13; an empty or differently built part gets no
        // template.
        if (values.size() != 13) return;
        // Hair is listed only if its mesh is in the package, so this must run after the hair
        // meshes were added. Clothes are not checked.
        if (type == kHair &&
            !package.Meshes().contains("mesh/character/thirdperson/avatar/head/hair/mesh_" + values[0]))
            return;
        std::string item =
            fmt::format("\n    {{\"pt\": {}, \"res\": \"{}\", \"cc\": {}", type, values[0], values[3]);
        // Goes through r1, g1, b1, r2 and so on to b3. For i = 5 the key is "b2" and the value is
        // field 9.
        for (std::size_t i = 0; i < 9; ++i)
            item += fmt::format(", \"{}{}\": {}", "rgb"[i % 3], i / 3 + 1, values[4 + i]);
        items.push_back(item + "}");
    };
    for (const lumivex::OfficialAppearance& appearance : lumivex::kOfficialAppearances) {
        for (const lumivex::OfficialForm& form : appearance.forms) add(kHair, form.hair);
        // The same outerwear is offered twice, here as underwear and below as type 10.
        add(kUnderwear, appearance.outerwear);
        int type = kOuterwear;
        // The order sets the type: outerwear 10, trousers 11, glove 12, shoes 13. The type inside
        // the tuple is not used.
        for (const std::string_view part :
             {appearance.outerwear, appearance.trousers, appearance.glove, appearance.shoes})
            add(type++, part);
    }
    package.ResourceText("ServerConfig/pc_avatar_part_templates.json",
                         "{\n  \"items\": [" + eng::join(items, ",") + "\n  ]\n}\n");
}

} // namespace sample
