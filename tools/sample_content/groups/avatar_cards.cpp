#include "content/catalogs/official_cards_table.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"

#include "engine/text.h"

#include <fmt/format.h>

#include <string>
#include <utility>
#include <vector>

namespace sample {

namespace {

/// Outfits are indexed like the official ones: male and female for each class.
constexpr struct {
    int sid, look, form, grade;
    std::string_view name;
} kCards[] = {
    {100167, 0, 1, 3, "Hộ Vệ Sông Hồng"},
    {100168, 1, 1, 3, "Nữ Vệ Sông Hồng"},
    {100049, 2, 1, 3, "Pháo Thủ Tây Nguyên"},
    {100047, 3, 1, 3, "Nữ Pháo Thủ Tây Nguyên"},
    {100052, 4, 1, 3, "Sát Thủ Sương Đêm"},
    {100048, 5, 1, 3, "Nữ Sát Thủ Sương Đêm"},
    {100053, 6, 1, 3, "Bác Học Đầm Lầy"},
    {100169, 7, 1, 3, "Nữ Bác Học Đầm Lầy"},
    {99001, 0, 2, 2, "Lính Mới Phố Cổ"},
    {99002, 3, 2, 2, "Cô Thợ Rèn"},
    {99003, 4, 2, 2, "Cậu Bé Trăng Rằm"},
    {99004, 7, 2, 2, "Cô Hàng Thuốc"},
    {99005, 1, 2, 4, "Nữ Tướng Mùa Thu"},
    {99032, 2, 2, 4, "Vua Pháo Hoa"},
    {99033, 5, 2, 4, "Bóng Hoa Đào"},
    {100901, 0, 0, 5, ""},
    {100902, 2, 0, 5, ""},
    {100903, 4, 0, 5, ""},
    {100904, 6, 0, 5, ""},
};

/// The last numbers of a part are three colours. Swapping red, green and blue gives the same outfit another
/// look without making it ugly.
std::string Recolored(std::string_view part, int turn) {
    const std::size_t end = part.find('}');
    std::vector<std::string> values = eng::split(part.substr(0, end), ',');
    if (end == std::string_view::npos || values.size() < 10) return std::string(part);
    for (std::size_t color = values.size() - 9; color < values.size(); color += 3) {
        for (int i = 0; i < turn; ++i) {
            std::swap(values[color], values[color + 1]);
            std::swap(values[color + 1], values[color + 2]);
        }
    }
    return eng::join(values, ",") + std::string(part.substr(end));
}

std::string Trinkets(const lumivex::OfficialLook& look, const lumivex::OfficialForm& form, int turn) {
    std::string tuples = "{";
    int order = 0;
    for (const std::string& token : eng::split(form.trinkets, ' ')) {
        const std::string part = fmt::format("{{'{}_trinket_lod0',{},{},{}}}", token,
                                             look.trinketsOnUpperBody ? 17 : 18, order++, form.trinketColors);
        tuples += Recolored(part, turn) + ",";
    }
    return tuples + "}";
}

} // namespace

/// Cards to own, to win and for bots to wear: the official outfits in other colours.
void MakeAvatarCards(Package& package) {
    std::string json = "{\n  \"cards\": [";
    bool first = true;
    for (const auto& card : kCards) {
        const lumivex::OfficialLook& look = lumivex::kOfficialLooks[card.look];
        const lumivex::OfficialForm& form = look.forms[card.form];
        const int turn = card.sid % 2 + 1;
        const std::pair<std::string_view, std::string> parts[] = {
            {"skin", std::string(look.skin)},
            {"eye", Recolored(form.eye, turn)},
            {"mouth", std::string(form.mouth)},
            {"nose", std::string(look.nose)},
            {"ear", look.ear.empty() ? "" : fmt::format("{{'{}',{}}}", look.ear, look.earNumbers)},
            {"hair", Recolored(form.hair, turn)},
            {"helmet", Recolored(form.helmet, turn)},
            {"trousers", Recolored(look.trousers, turn)},
            {"shoes", Recolored(look.shoes, turn)},
            {"outerwear", Recolored(look.outerwear, turn)},
            {"glove", Recolored(look.glove, turn)},
            {look.trinketsOnUpperBody ? "immobileUp" : "immobileDown", Trinkets(look, form, turn)},
        };
        json += fmt::format("{}\n    {{\"sid\": {}, \"display\": \"{}\", \"grade\": {}, \"avatar\": {{",
                            first ? "" : ",", card.sid, card.name, card.grade);
        first = false;
        for (const auto& [key, value] : parts)
            json += fmt::format("{}\n      \"{}\": \"{}\"", key == "skin" ? "" : ",", key, value);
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
        if (values.size() != 13) return;
        if (type == kHair &&
            !package.Meshes().contains("mesh/character/thirdperson/avatar/head/hair/mesh_" + values[0]))
            return;
        std::string item =
            fmt::format("\n    {{\"pt\": {}, \"res\": \"{}\", \"cc\": {}", type, values[0], values[3]);
        for (std::size_t i = 0; i < 9; ++i)
            item += fmt::format(", \"{}{}\": {}", "rgb"[i % 3], i / 3 + 1, values[4 + i]);
        items.push_back(item + "}");
    };
    for (const lumivex::OfficialLook& look : lumivex::kOfficialLooks) {
        for (const lumivex::OfficialForm& form : look.forms) add(kHair, form.hair);
        add(kUnderwear, look.outerwear);
        int type = kOuterwear;
        for (const std::string_view part : {look.outerwear, look.trousers, look.glove, look.shoes})
            add(type++, part);
    }
    package.ResourceText("ServerConfig/pc_avatar_part_templates.json",
                         "{\n  \"items\": [" + eng::join(items, ",") + "\n  ]\n}\n");
}

} // namespace sample
