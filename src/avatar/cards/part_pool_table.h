/*
 * Holds the hand-ordered part tokens that the pool builder puts ahead of the catalog's. Eyes,
 * mouths, hair, outerwear and trousers vary by class and gender, while noses are shared by all
 * classes and the helmets stand apart for one case. The data is constant and split into tokens
 * only when a pool is requested.
 */
#pragma once

#include "content/occupation.h"

#include <string_view>

/// Parts that suit a class, offered before all others. Tokens are separated by spaces.
namespace lumivex {

// Rows of the table are picked by the Occupation value, so a new class needs its row at the
// matching position, with the male entry before the female one.
struct ClassParts {
    // Each view is one list whose order is the order of the offer. Where a list spans two adjacent
    // literals, the first must end in a space, or the tokens on both sides of the break would
    // merge into one.
    std::string_view eyes, mouths, hairs, outerwear, trousers;
};

/// By class and gender, male first.
inline constexpr PerClass<ClassParts[2]> kClassParts{{
    {{"guardman_eye one_eye two_eye three_eye", "guardman_mouth one_mouth two_mouth three_mouth",
      "guardman_hair_lod0 guardman01_hair_lod0 guardman02_hair_lod0 guardmans_hair_lod0",
      "guardman_outerwear shenghuanan00_outerwear", "guardman_trousers"},
     {"guardwoman_eye ten_eye shiyi_eye shier_eye", "guardwoman_mouth ten_mouth shiyi_mouth shier_mouth",
      "guardwoman_hair_lod0 guardwoman02_hair_lod0 guardwomans_hair_lod0 guardwomanss_hair_lod0",
      "guardwoman_outerwear shenghuanv03_outerwear", "guardwoman_trousers"}},
    {{"heavyman_eye four_eye five_eye six_eye", "heavyman_mouth six_mouth yugi_mouth haqishangxiao_mouth",
      "heavyman_hair_lod0 heavymans_hair_lod0 heavymanss_hair_lod0 heavymansss_hair_lod0",
      "heavyman_outerwear", "heavyman_trousers"},
     {"heavywoman_eye shiliu_eye shiqi_eye shiba_eye",
      "heavywoman_mouth shiliu_mouth shiqi_mouth shiba_mouth",
      "heavywoman_hair_lod0 heavywomans_hair_lod0 heavywomanss_hair_lod0 heavywomansss_hair_lod0",
      "heavywoman_outerwear", "heavywoman_trousers"}},
    {{"malecommandos_eye seven_eye eight_eye nine_eye",
      "malecommandos_mouth seven_mouth eight_mouth hudiejiemeimei_mouth",
      "malecommandos_hair_lod0 malecommandos02_hair_lod0 malecommandoss_hair_lod0 malecommandosss_hair_lod0",
      "malecommandos_outerwear", "malecommandos_trousers"},
     {"femalecommandos_eye shisan_eye shisi_eye shiwu_eye",
      "femalecommandos_mouth shisan_mouth shisi_mouth shiwu_mouth",
      "femalecommandos_hair_lod0 femalecommandos01_hair_lod0 femalecommandos02_hair_lod0 "
      "femalecommandoss_hair_lod0",
      "femalecommandos_outerwear", "femalecommandos_trousers"}},
    {{"shisi_eye xiaomonv_eye lianggongchunri_eye jujie_eye",
      "chunli_mouth shiwu_mouth usagi_mouth hudiejiemeimei_mouth",
      "guardman_hair_lod0 heavyman_hair_lod0 malecommandos_hair_lod0", "shenghuanan00_outerwear",
      "shenghuanan00_trousers"},
     {"shisi_eye xiaomonv_eye lianggongchunri_eye jujie_eye",
      "chunli_mouth shiwu_mouth usagi_mouth hudiejiemeimei_mouth",
      "shenghuanv02_hair shenghuanv01_hair_lod0 shenghuanv00_hair shenghuanv03_hair",
      "shenghuanv03_outerwear", "femalecommandos_trousers guardwoman_trousers"}},
}};

// Not split by gender: both men's and women's noses are offered to everyone, in this order.
inline constexpr std::string_view kNoses =
    "guardman_nose guardwoman_nose huweinan_nose huweinv_nose jiu_nose anubis_nose chunli_nose";
/// Masks of the male chemist.
inline constexpr std::string_view kChemistHelmets = "shenghuanan00_helmet_lod0 shenghuanan01_helmet_lod0 "
                                                    "shenghuanan02_helmet_lod0 shenghuanan03_helmet_lod0";

} // namespace lumivex
