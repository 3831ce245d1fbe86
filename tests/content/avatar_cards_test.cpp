/*
 * Checks how avatar cards come from tuple strings, card files, the JSON of a single card and the
 * official class defaults. The first tests call the parsing functions with odd or damaged input
 * and look at what remains. The later ones use the Catalogs fixture: they set up art and
 * configuration, then load or build through the card catalog and query it. Loading has to come
 * after the setup it is meant to see.
 */
#include "catalog_fixture.h"
#include "content/catalogs/avatar_card_builder.h"

#include <set>

namespace lumivex {
namespace {

constexpr eng::Color kGrey{0.5f, 0.5f, 0.5f};

TEST(AvatarTuples, StandardParts) {
    EXPECT_TRUE(ParseStandardList("{'x',1,2,1,10,20}").empty()); // five numbers
    // After the name come type, order, colour count, red, green and blue. Entries with too few
    // numbers are dropped without harming the rest. In the last one the word abc is skipped, so 1,
    // 2, 1, 10, 20, 30 remain and the order is 2.
    const auto parts =
        ParseStandardList("{{'hair_a',7,-1,3,300,-5,128},{},{'short',1},{' b ',1,abc,2,1,10,20,30},}");
    ASSERT_EQ(parts.size(), 2u);
    EXPECT_EQ(parts[0].Name, "hair_a");
    EXPECT_EQ(parts[0].Order, -1);
    EXPECT_EQ(parts[0].ColorCount, 3);
    // 300 and -5 are limited to the range of a colour byte, hence 1 and 0.
    EXPECT_EQ(parts[0].C1, eng::Color(1, 0, 128 / 255.0f));
    EXPECT_EQ(parts[0].C2, kGrey);
    EXPECT_EQ(parts[1].Name, "b");
    EXPECT_EQ(parts[1].Order, 2);
    EXPECT_EQ(parts[1].C1, eng::Color(10 / 255.0f, 20 / 255.0f, 30 / 255.0f));
}

TEST(AvatarTuples, Faces) {
    // Each eye has an offset, a rotation and a scale; the colours follow. A scale isn't let below
    // 0.1, so the left 0 and the right -3 both become 0.1.
    const AvatarPartSpec eye =
        ParseEyeSpec("{'e',2,0.1,-0.2,0.3,0,0.9,-0.1,-0.2,-0.3,-3,0.9,2,255,0,0,0,255,0}");
    EXPECT_EQ(eye.LeftOffset, glm::vec2(0.1f, -0.2f));
    EXPECT_EQ(eye.LeftScale, glm::vec2(0.1f, 0.9f));
    EXPECT_EQ(eye.RightRot, -0.3f);
    EXPECT_EQ(eye.RightScale, glm::vec2(0.1f, 0.9f));
    EXPECT_EQ(eye.C2, eng::Color(0, 1, 0));
    EXPECT_FALSE(ParseEyeSpec("{'e',2,0.1,-0.2,0.3,0,0.9,-0.1,-0.2,-0.3,-3,0.9,2,255}"));
    // A mouth has one placement, which fills the left fields; the right scale stays at 1.
    const AvatarPartSpec mouth = ParseFaceSingleSpec("{'m',3,0,-0.04,0,1.9,0.95,1,119,46,45}");
    EXPECT_EQ(mouth.LeftScale, glm::vec2(1.9f, 0.95f));
    EXPECT_EQ(mouth.RightScale, glm::vec2(1));

    std::string ear = "{'ear',5,0,false,0,0,0,0,0.2,0.9,0.01,0,3,4,0,0,0,0,0,-0.2,0.9,0.01,0,0,0,0,0,0,0,0";
    EXPECT_FALSE(ParseEarSpec(ear + "}")); // the word isn't a number
    const AvatarEarSpec ears = ParseEarSpec(ear + ",0,0}");
    // The left ear takes the position written second, but its rotation from the 3 and 4 beside the
    // first. These are scaled to length 1, 3/5 and 4/5, with the sign reversed. A rotation of
    // zeros can't be scaled and gives the identity.
    EXPECT_EQ(ears.LeftPos, glm::vec3(-0.2f, 0.9f, 0.01f));
    EXPECT_EQ(ears.RightPos, glm::vec3(0.2f, 0.9f, 0.01f));
    EXPECT_NEAR(ears.LeftRot.y, -0.6f, 1e-6);
    EXPECT_NEAR(ears.LeftRot.z, -0.8f, 1e-6);
    EXPECT_EQ(ears.RightRot, eng::kIdentity);
    EXPECT_EQ(ears.C1, eng::Color(0.84f, 0.68f, 0.58f));
}

TEST(AvatarCards, LayersAreSortedByOrder) {
    RawCardSpecs parts;
    parts.underwear = "{'u',9,0,0,0,0,0}";
    parts.outerwear = "{'o',10,0,0,0,0,0}";
    parts.trousers = "{'t',11,1,0,0,0,0}";
    parts.glove = "{'g',12,0,0,0,0,0}";
    std::vector<std::pair<std::string, int>> layers;
    // Each kind of clothing maps its order differently: 0 becomes -2 for underwear, 2 for
    // outerwear and 3 for gloves, and the trousers' 1 becomes 10. Names gain a folder, which
    // underwear shares with outerwear.
    const AvatarCardRef card = BuildCardFromRawSpecs(1, "", "", 1, parts);
    for (const AvatarPartSpec& layer : card->DressLayers) layers.emplace_back(layer.Name, layer.Order);
    const std::vector<std::pair<std::string, int>> expected = {
        {"outerwear/u", -2}, {"outerwear/o", 2}, {"glove/g", 3}, {"trousers/t", 10}};
    EXPECT_EQ(layers, expected);
}

TEST(AvatarCards, AFaceUnlessAMaskHidesIt) {
    // No eye is given, so one_eye is the default. The second helmet and robot_skin take it away,
    // while a cap or an empty skin name doesn't.
    const std::tuple<std::string_view, std::string_view, std::string_view> cases[] = {
        {"onecolor_skin", "", "one_eye"},
        {"onecolor_skin", "shenghuanan00_helmet_lod0", ""},
        {"onecolor_skin", "cap", "one_eye"},
        {"robot_skin", "", ""},
        {"", "", "one_eye"},
    };
    for (const auto& [skin, helmet, eye] : cases) {
        const std::string skinTuple = fmt::format("{{'{0}',1,-1,0,0,0,0}}", skin);
        const std::string helmetTuple = fmt::format("{{'{0}',8,-1,0,0,0,0}}", helmet);
        RawCardSpecs parts;
        parts.skin = skinTuple;
        parts.helmet = helmetTuple;
        EXPECT_EQ(BuildCardFromRawSpecs(1, "", "", 1, parts)->Eye.Name, eye) << skin << " " << helmet;
    }
}

TEST(AvatarCards, FromTheFile) {
    const std::string file = R"({"cards": [
      {"sid": 100183, "display": "", "x": {"y": 1}, "grade": 4, "avatar": {
          "immobileUp": "{'up',17,0,0,0,0,0}",
          "hair": "{'h',7,0,1,255,0,0}"
        }
      },
      {"sid": 330000, "display": "too late", "grade": 4, "avatar": {
        }},
      {"sid": 99999999999, "display": "no number", "grade": 4, "avatar": {
        }},
      {"sid": 200007, "display": "", "grade": 2, "avatar": {}
      },
      {"sid": 5, "display": "id_five", "grade": 3, "avatar": {"hair": "{}"
        }}]})";
    // Five cards go in. 330000 and the number too big for 32 bits are left out; an empty avatar or
    // hair tuple doesn't cost a card its place.
    const auto cards = ParseCardsJson(file, nullptr);
    ASSERT_EQ(cards.size(), 3u);
    // With an empty display text, some sids have a name of their own; otherwise the name is made
    // from the number, as for 200007 below.
    EXPECT_EQ(cards[0]->DisplayName, "Chiến Binh Đầu Lâu");
    EXPECT_EQ(cards[0]->Grade, 4);
    EXPECT_EQ(cards[0]->Hair.Name, "h");
    EXPECT_TRUE(cards[0]->TrinketsAboveNeck.empty()); // "immobile" isn't "immobileUp"
    EXPECT_EQ(cards[0]->TrinketsUpper.size(), 1u);
    EXPECT_EQ(cards[1]->DisplayName, "Thẻ Tạo Hình #200007");
    EXPECT_EQ(cards[2]->DisplayName, "id_five");
    const auto named =
        ParseCardsJson(file, [](auto key, auto fallback) { return eng::format("{0}|{1}", key, fallback); });
    EXPECT_EQ(named[2]->DisplayName, "id_five|id_five");
    // 150 characters end inside the first card, before its avatar closes.
    EXPECT_TRUE(ParseCardsJson(file.substr(0, 150), nullptr).empty());
}

TEST(AvatarCards, FromOtherPlayers) {
    AvatarCardDefinition card;
    card.Sid = 950001;
    card.Hair.Name = "h";
    card.DressLayers.resize(3);
    card.Ear.LeftPos = {1, 2, -1.5f};
    const std::string json = eng::toJson(card);
    EXPECT_EQ(json.find(R"({"Sid":950001,"DisplayKey":"","DisplayName":"","Grade":0,"Price":99,)"), 0u)
        << json;
    const AvatarCardRef back = CardFromJson(json);
    ASSERT_TRUE(back);
    // Comparing the texts checks all written fields at once, including the three nameless layers
    // and the ear at -1.5, which is within the limit.
    EXPECT_EQ(eng::toJson(*back), json);
    EXPECT_FALSE(back->Eye);

    // Oversized values are dealt with one by one and the card survives: layers are cut to 64, the
    // overlong name empties the hair, and ear positions are held between -2 and 2.
    card.DressLayers.resize(1000);
    card.Hair.Name = std::string(100'000, 'h');
    card.Ear.RightPos = {0, 1e30f, -40};
    const AvatarCardRef hostile = CardFromJson(eng::toJson(card));
    EXPECT_EQ(hostile->DressLayers.size(), 64u);
    EXPECT_FALSE(hostile->Hair);
    EXPECT_EQ(hostile->Ear.RightPos, glm::vec3(0, 2, -2)) << "ears stay with their hero";
    // Numbers too big for their type don't reject the card; the colour falls back to 0.5.
    EXPECT_EQ(
        CardFromJson(R"({"Hair":{"Name":"h","LeftRot":1e999,"C1":{"r":1e60}},"Sid":99999999999})")->Hair.C1.r,
        0.5f);
    for (const std::string_view broken : {"", "{", "[[[["}) EXPECT_FALSE(CardFromJson(broken)) << broken;
}

using CardCatalogTest = Catalogs;

TEST_F(CardCatalogTest, OfficialCards) {
    cards.BuildOfficialClassDefaultCards();
    std::set<std::string> keys;
    std::set<std::string> looks;
    for (const Occupation occ : kOccupations) {
        for (int gender = 0; gender < 2; ++gender) {
            for (int form = 0; form < 3; ++form) {
                // Slot -1 picks no card from AvatarCards, so occupation, gender and form decide.
                const AvatarCardRef card = cards.GetDefaultCardForOccupation(occ, -1, gender, form);
                ASSERT_TRUE(card);
                keys.insert(card->DisplayKey);
                // The male Chemist wears a helmet and lacks part of the face or hair, so both
                // names together have to tell the 24 cards apart.
                looks.insert(card->Hair.Name + card->Helmet.Name);
                EXPECT_TRUE(card->Skin) << card->DisplayKey;
                EXPECT_GE(card->DressLayers.size(), 3u) << card->DisplayKey;
                EXPECT_FALSE(card->TrinketsLower.empty() && card->TrinketsUpper.empty()) << card->DisplayKey;
                const bool masked = occ == Occupation::Chemist && gender == 0;
                EXPECT_EQ(bool(card->Helmet), masked) << card->DisplayKey;
                EXPECT_EQ(card->Eye && card->Mouth && card->Nose && card->Hair, !masked) << card->DisplayKey;
                EXPECT_EQ(bool(card->Ear), !masked && !(occ == Occupation::Gunner && gender == 0))
                    << card->DisplayKey;
            }
        }
    }
    EXPECT_EQ(keys.size(), 24u);
    EXPECT_EQ(looks.size(), 24u);

    const AvatarCardDefinition& guardian = *cards.OfficialClassDefaultCards[Occupation::Guardian][0];
    EXPECT_EQ(guardian.DisplayName, "Hộ Vệ Nam — Dạng 1");
    EXPECT_EQ(guardian.Sid, 100001);
    EXPECT_EQ(guardian.TrinketsLower[1].Name, "guardman03_trinket_lod0");
    EXPECT_EQ(guardian.TrinketsLower[1].Order, 1);
    EXPECT_FLOAT_EQ(guardian.Ear.LeftPos.x, -0.213327f);
}

TEST_F(CardCatalogTest, TheCardOfAClass) {
    EXPECT_FALSE(cards.GetDefaultCardForOccupation(Occupation::Guardian));
    for (const int sid : {7, 100049, 8}) {
        cards.AvatarCards.push_back(std::make_shared<AvatarCardDefinition>());
        cards.AvatarCards.back()->Sid = sid;
    }
    EXPECT_EQ(cards.GetDefaultCardForOccupation(Occupation::Gunner)->Sid, 100049); // no official cards yet
    EXPECT_EQ(cards.GetDefaultCardForOccupation(Occupation::Chemist)->Sid, 8);

    cards.BuildOfficialClassDefaultCards();
    const auto key = [&](Occupation occ, int slot, int gender, int form) {
        return cards.GetDefaultCardForOccupation(occ, slot, gender, form)->DisplayKey;
    };
    // Form 5 is cut to 2, the highest.
    EXPECT_EQ(key(Occupation::Gunner, -1, 1, 5), "sys_gunner_female_2");
    EXPECT_EQ(key(Occupation{7}, -1, 0, 0), "sys_guardian_male_0");
    EXPECT_EQ(key(Occupation::Assassin, 3, 2, 0), "sys_assassin_female_0"); // slot 3 doesn't exist
    // Slots count from 0 in AvatarCards, and a slot that exists goes before the official cards.
    EXPECT_EQ(cards.GetDefaultCardForOccupation(Occupation::Assassin, 2)->Sid, 8);
    EXPECT_EQ(key(Occupation::Guardian, -1, -1, -1), "sys_guardian_male_0");
    // The callbacks fill in for -1, which meant male and form 0 without them. Their form is
    // limited too, so the Chemist ends at 2.
    cards.SelectedGender = [] { return 1; };
    cards.SelectedDefaultForm = [](Occupation occ) { return NumberOf(occ) * 5; };
    EXPECT_EQ(key(Occupation::Guardian, -1, -1, -1), "sys_guardian_female_0");
    EXPECT_EQ(key(Occupation::Chemist, -1, -1, -1), "sys_bio_female_2");
}

constexpr std::string_view kAvatar = "mesh/character/thirdperson/avatar/";

TEST_F(CardCatalogTest, PartsWithArt) {
    const std::tuple<int, std::string_view, std::string_view> cases[] = {
        {1, "basemodel/tex_a_c.dds", "a"},
        {2, "head/eye/tex_a_c.dds", "A "},
        {5, "head/ear/mesh_a_left.mesh", "a"},
        {7, "head/hair/mesh_a_lod0.mesh.cache", " Custom/A_LOD0"},
        {9, "dress/outerwear/tex_b_c.dds", "b"},
        {13, "dress/shoes/tex_a_c.dds", "a"},
        {14, "decal/tex_a_c.dds", "a"},
        {15, "trinket/custom/mesh_a.mesh.cache", "custom/a"},
        {18, "trinket/lowerbody/mesh_a.mesh", "a"},
    };
    for (const auto& [type, path, token] : cases) {
        // The no before and the yes after show that this one entry decides and that a no isn't
        // remembered. Tokens are trimmed and lowered; hair ignores the custom folder, while type
        // 15 keeps it.
        EXPECT_FALSE(cards.HasValidAvatarPartAsset(type, token)) << path;
        Have(std::string(kAvatar) + std::string(path));
        EXPECT_TRUE(cards.HasValidAvatarPartAsset(type, token)) << path;
    }
    for (const int type : {0, 3, 19}) EXPECT_FALSE(cards.HasValidAvatarPartAsset(type, "a")) << type;
}

TEST_F(CardCatalogTest, PartListsAndTemplates) {
    for (const char* hair : {"a", "b", "c_lod0"})
        Have(std::string(kAvatar) + "head/hair/mesh_" + hair + ".mesh.cache");
    for (const char* skin : {"onecolor_skin", "robot"})
        Have(std::string(kAvatar) + "skin/tex_" + skin + "_c.dds");
    // Type 7 yields b and a: "none", the repeated b, the number 6 and the later "7" : 5 add
    // nothing. Type 8 holds only "none" and gets no list, and 99999999999 is too big for a type.
    Configure("avatar_parts",
              R"({"x": {"7": {"1": "b", "2": "none", "3": "a", "4": "b", "5": 6}}, "8": {"1": "none"},
        "99999999999": {"1": "a"}, "1": {"1": "robot", "2": "OneColor_Skin"}, "7" : 5})");
    // The first item gives three colours, as the count is held between 1 and 3; 51 becomes 0.2 and
    // 102 becomes 0.4. Type 19 and the blank token are ignored.
    Configure("pc_avatar_part_templates", R"({"items": [
        {"pt": 7, "res": " C_LOD0 ", "cc": 7, "r1": 255, "g2": 51, "b3": 102, "et": 2}, {"pt": 7, "res": "c", "cc": 1},
        {"pt": 7, "res": "A", "cc": 0, "r1": 51}, {"pt": 19, "res": "a"}, {"pt": 1, "res": " "},
        {"pt": 1, "res": "robot", "cc": 1, "r1": 255, "g1": 250, "b1": 251},
        {"pt": 1, "res": "onecolor_skin", "cc": 1, "r1": 255, "g1": 255, "b1": 255}]})");
    cards.LoadAvatarParts();
    EXPECT_EQ(cards.AvatarPartsByType.size(), 2u);
    // c_lod0 comes from the templates and goes last. In the next list onecolor_skin goes first,
    // although the file names robot before it.
    EXPECT_EQ(cards.AvatarPartsByType[7], (std::vector<std::string>{"b", "a", "c_lod0"}));
    EXPECT_EQ(cards.AvatarPartsByType[1], (std::vector<std::string>{"onecolor_skin", "robot"}));

    struct Case {
        int type;
        std::string_view token;
        bool found;
        int count;
        eng::Color c1, c2, c3;
        int ear;
    };
    const eng::Color skin(202 / 255.0f, 165 / 255.0f, 146 / 255.0f);
    // Folders before a token are dropped. a_lod0 falls back to a, while c_lod0 and c have
    // templates of their own. Robot's 255, 250, 251 turns into grey, but onecolor_skin may be pure
    // white. Without a template the result is false, yet all outputs are set, with a skin tone for
    // onecolor_pale.
    const Case cases[] = {
        {7, "custom/hair/C_lod0", true, 3, {1, 0, 0}, {0, 0.2f, 0}, {0, 0, 0.4f}, 2},
        {7, "c", true, 1, {0, 0, 0}, kGrey, kGrey, 0},
        {7, "a_lod0", true, 1, {0.2f, 0, 0}, kGrey, kGrey, 0},
        {7, "b", false, 1, kGrey, kGrey, kGrey, 0},
        {1, "onecolor_pale", false, 1, skin, kGrey, kGrey, 0},
        {1, "robot", true, 1, kGrey, kGrey, kGrey, 0},
        {1, "onecolor_skin", true, 1, {1, 1, 1}, kGrey, kGrey, 0},
        {1, "", false, 1, kGrey, kGrey, kGrey, 0},
    };
    for (const Case& c : cases) {
        int count = -1, ear = -1;
        eng::Color c1, c2, c3;
        EXPECT_EQ(cards.TryGetPcAvatarPartTemplate(c.type, c.token, count, c1, c2, c3, ear), c.found)
            << c.token;
        EXPECT_EQ(count, c.count) << c.token;
        EXPECT_TRUE(c1 == c.c1 && c2 == c.c2 && c3 == c.c3) << c.token;
        EXPECT_EQ(ear, c.ear) << c.token;
    }

    Configure("pc_avatar_part_templates", R"({"items": [)");
    const eng::LogCapture log;
    // Loading starts afresh: the broken templates cost c_lod0, which came only from them, while
    // the parts from avatar_parts still load.
    cards.LoadAvatarParts();
    EXPECT_TRUE(log.contains("[Data] Failed to parse pc_avatar_part_templates.json: "));
    EXPECT_EQ(cards.AvatarPartsByType[7], (std::vector<std::string>{"b", "a"}));
}

} // namespace
} // namespace lumivex
