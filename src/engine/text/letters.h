/*
 * Holds the constant data behind case changes and accent composition, with no code of its own.
 * Case runs are found by binary search and so depend on their order. The composition rows are
 * loaded into hash maps in both directions, for joining and for splitting. The mark ranks decide
 * in which order the marks behind a letter are sorted before joining, and the composition rows
 * have to agree with that order.
 */
#pragma once

/// Case mapping and composition tables for Latin (including all Vietnamese letters), Greek, Cyrillic and
/// full-width Latin.
namespace eng::detail {

/// Every `step`-th code point from `first` to `last` maps to itself plus `offset`.
struct CaseRun {
    // Both ends are included. Runs must ascend and not overlap, because the search looks for the
    // first `last` that isn't below the letter.
    char32_t first, last;
    // A step of 2 suits blocks where capitals and small letters alternate: from 0x0139 with offset
    // 1, 0x0139 becomes 0x013a, while 0x013a is off the step and stays.
    int step, offset;
};
// ASCII is absent because `changeCase` handles it before any lookup. Gaps are deliberate
// exclusions to the search: 0x00d7, the multiplication sign, lies between the first two runs and
// İ, 0x0130, has no entry, so both stay unchanged. Digraphs come in three forms, and both the
// capital 0x01c4 (+2) and the title form 0x01c5 (+1) lead to 0x01c6.
constexpr CaseRun kLower[] = {
    {0x00c0, 0x00d6, 1, 32},   {0x00d8, 0x00de, 1, 32},    {0x0100, 0x012e, 2, 1},
    {0x0132, 0x0136, 2, 1},    {0x0139, 0x0147, 2, 1},     {0x014a, 0x0176, 2, 1},
    {0x0178, 0x0178, 1, -121}, {0x0179, 0x017d, 2, 1},     {0x0181, 0x0181, 1, 210},
    {0x0182, 0x0184, 2, 1},    {0x0186, 0x0186, 1, 206},   {0x0187, 0x0187, 1, 1},
    {0x0189, 0x018a, 1, 205},  {0x018b, 0x018b, 1, 1},     {0x018e, 0x018e, 1, 79},
    {0x018f, 0x018f, 1, 202},  {0x0190, 0x0190, 1, 203},   {0x0191, 0x0191, 1, 1},
    {0x0193, 0x0193, 1, 205},  {0x0194, 0x0194, 1, 207},   {0x0196, 0x0196, 1, 211},
    {0x0197, 0x0197, 1, 209},  {0x0198, 0x0198, 1, 1},     {0x019c, 0x019c, 1, 211},
    {0x019d, 0x019d, 1, 213},  {0x019f, 0x019f, 1, 214},   {0x01a0, 0x01a4, 2, 1},
    {0x01a6, 0x01a6, 1, 218},  {0x01a7, 0x01a7, 1, 1},     {0x01a9, 0x01a9, 1, 218},
    {0x01ac, 0x01ac, 1, 1},    {0x01ae, 0x01ae, 1, 218},   {0x01af, 0x01af, 1, 1},
    {0x01b1, 0x01b2, 1, 217},  {0x01b3, 0x01b5, 2, 1},     {0x01b7, 0x01b7, 1, 219},
    {0x01b8, 0x01b8, 1, 1},    {0x01bc, 0x01bc, 1, 1},     {0x01c4, 0x01c4, 1, 2},
    {0x01c5, 0x01c5, 1, 1},    {0x01c7, 0x01c7, 1, 2},     {0x01c8, 0x01c8, 1, 1},
    {0x01ca, 0x01ca, 1, 2},    {0x01cb, 0x01db, 2, 1},     {0x01de, 0x01ee, 2, 1},
    {0x01f1, 0x01f1, 1, 2},    {0x01f2, 0x01f4, 2, 1},     {0x01f6, 0x01f6, 1, -97},
    {0x01f7, 0x01f7, 1, -56},  {0x01f8, 0x021e, 2, 1},     {0x0220, 0x0220, 1, -130},
    {0x0222, 0x0232, 2, 1},    {0x023a, 0x023a, 1, 10795}, {0x023b, 0x023b, 1, 1},
    {0x023d, 0x023d, 1, -163}, {0x023e, 0x023e, 1, 10792}, {0x0241, 0x0241, 1, 1},
    {0x0243, 0x0243, 1, -195}, {0x0244, 0x0244, 1, 69},    {0x0245, 0x0245, 1, 71},
    {0x0246, 0x024e, 2, 1},    {0x0370, 0x0372, 2, 1},     {0x0376, 0x0376, 1, 1},
    {0x037f, 0x037f, 1, 116},  {0x0386, 0x0386, 1, 38},    {0x0388, 0x038a, 1, 37},
    {0x038c, 0x038c, 1, 64},   {0x038e, 0x038f, 1, 63},    {0x0391, 0x03a1, 1, 32},
    {0x03a3, 0x03ab, 1, 32},   {0x03cf, 0x03cf, 1, 8},     {0x03d8, 0x03ee, 2, 1},
    {0x03f4, 0x03f4, 1, -60},  {0x03f7, 0x03f7, 1, 1},     {0x03f9, 0x03f9, 1, -7},
    {0x03fa, 0x03fa, 1, 1},    {0x03fd, 0x03ff, 1, -130},  {0x0400, 0x040f, 1, 80},
    {0x0410, 0x042f, 1, 32},   {0x0460, 0x0480, 2, 1},     {0x048a, 0x04be, 2, 1},
    {0x04c0, 0x04c0, 1, 15},   {0x04c1, 0x04cd, 2, 1},     {0x04d0, 0x052e, 2, 1},
    {0x1e00, 0x1e94, 2, 1},    {0x1e9e, 0x1e9e, 1, -7615}, {0x1ea0, 0x1efe, 2, 1},
    {0xff21, 0xff3a, 1, 32},
};
// Not a mirror of `kLower`, since several small letters can share a capital: ς, 0x03c2 - 31, and
// σ, 0x03c3 - 32, both give Σ, 0x03a3. Going to upper case and back therefore doesn't restore
// every text. A new pair usually needs an entry in both tables, each at its sorted place.
constexpr CaseRun kUpper[] = {
    {0x00e0, 0x00f6, 1, -32},   {0x00f8, 0x00fe, 1, -32}, {0x00ff, 0x00ff, 1, 121},  {0x0101, 0x012f, 2, -1},
    {0x0133, 0x0137, 2, -1},    {0x013a, 0x0148, 2, -1},  {0x014b, 0x0177, 2, -1},   {0x017a, 0x017e, 2, -1},
    {0x0180, 0x0180, 1, 195},   {0x0183, 0x0185, 2, -1},  {0x0188, 0x0188, 1, -1},   {0x018c, 0x018c, 1, -1},
    {0x0192, 0x0192, 1, -1},    {0x0195, 0x0195, 1, 97},  {0x0199, 0x0199, 1, -1},   {0x019a, 0x019a, 1, 163},
    {0x019e, 0x019e, 1, 130},   {0x01a1, 0x01a5, 2, -1},  {0x01a8, 0x01a8, 1, -1},   {0x01ad, 0x01ad, 1, -1},
    {0x01b0, 0x01b0, 1, -1},    {0x01b4, 0x01b6, 2, -1},  {0x01b9, 0x01b9, 1, -1},   {0x01bd, 0x01bd, 1, -1},
    {0x01bf, 0x01bf, 1, 56},    {0x01c5, 0x01c5, 1, -1},  {0x01c6, 0x01c6, 1, -2},   {0x01c8, 0x01c8, 1, -1},
    {0x01c9, 0x01c9, 1, -2},    {0x01cb, 0x01cb, 1, -1},  {0x01cc, 0x01cc, 1, -2},   {0x01ce, 0x01dc, 2, -1},
    {0x01dd, 0x01dd, 1, -79},   {0x01df, 0x01ef, 2, -1},  {0x01f2, 0x01f2, 1, -1},   {0x01f3, 0x01f3, 1, -2},
    {0x01f5, 0x01f5, 1, -1},    {0x01f9, 0x021f, 2, -1},  {0x0223, 0x0233, 2, -1},   {0x023c, 0x023c, 1, -1},
    {0x023f, 0x0240, 1, 10815}, {0x0242, 0x0242, 1, -1},  {0x0247, 0x024f, 2, -1},   {0x0371, 0x0373, 2, -1},
    {0x0377, 0x0377, 1, -1},    {0x037b, 0x037d, 1, 130}, {0x03ac, 0x03ac, 1, -38},  {0x03ad, 0x03af, 1, -37},
    {0x03b1, 0x03c1, 1, -32},   {0x03c2, 0x03c2, 1, -31}, {0x03c3, 0x03cb, 1, -32},  {0x03cc, 0x03cc, 1, -64},
    {0x03cd, 0x03ce, 1, -63},   {0x03d0, 0x03d0, 1, -62}, {0x03d1, 0x03d1, 1, -57},  {0x03d5, 0x03d5, 1, -47},
    {0x03d6, 0x03d6, 1, -54},   {0x03d7, 0x03d7, 1, -8},  {0x03d9, 0x03ef, 2, -1},   {0x03f0, 0x03f0, 1, -86},
    {0x03f1, 0x03f1, 1, -80},   {0x03f2, 0x03f2, 1, 7},   {0x03f3, 0x03f3, 1, -116}, {0x03f5, 0x03f5, 1, -96},
    {0x03f8, 0x03f8, 1, -1},    {0x03fb, 0x03fb, 1, -1},  {0x0430, 0x044f, 1, -32},  {0x0450, 0x045f, 1, -80},
    {0x0461, 0x0481, 2, -1},    {0x048b, 0x04bf, 2, -1},  {0x04c2, 0x04ce, 2, -1},   {0x04cf, 0x04cf, 1, -15},
    {0x04d1, 0x052f, 2, -1},    {0x1e01, 0x1e95, 2, -1},  {0x1e9b, 0x1e9b, 1, -59},  {0x1ea1, 0x1eff, 2, -1},
    {0xff41, 0xff5a, 1, -32},
};

/// A letter of `plain` followed by `mark` composes to the letter at the same index in `marked`.
struct Marked {
    // Becomes the upper half of the 64-bit lookup key, with the base letter in the lower half.
    char32_t mark;
    // Ends at its terminating zero, which also ends the loading loop. A base may carry a mark
    // already, like Ü under U+0301 for Ǘ.
    const char32_t* plain;
    // Needs one letter for each in `plain`, in the same order. A letter listed twice would be
    // split only into the pair loaded last.
    const char32_t* marked;
};
// The order of the rows is free, but a letter with two marks must stand under the one that is
// sorted last. ậ is listed under U+0302 with the base ạ, since the dot below (220) comes before
// the circumflex (230); a row for â and U+0323 would never be reached, as sorted text offers the
// dot first. With marks of equal rank, the order in the text decides.
constexpr Marked kMarked[] = {
    {0x0300, U"AEIOUaeiouÜüNnĒēŌōWwÂâĂăÊêÔôƠơƯưYy", U"ÀÈÌÒÙàèìòùǛǜǸǹḔḕṐṑẀẁẦầẰằỀềỒồỜờỪừỲỳ"}, // grave accent
    {0x0301, U"AEIOUYaeiouyCcLlNnRrSsZzÜüGgÅåÆæØøÇçĒēÏïKkMmÕõŌōPpŨũWwÂâĂăÊêÔôƠơƯư",
     U"ÁÉÍÓÚÝáéíóúýĆćĹĺŃńŔŕŚśŹźǗǘǴǵǺǻǼǽǾǿḈḉḖḗḮḯḰḱḾḿṌṍṒṓṔṕṸṹẂẃẤấẮắẾếỐốỚớỨứ"},            // acute accent
    {0x0302, U"AEIOUaeiouCcGgHhJjSsWwYyZzẠạẸẹỌọ", U"ÂÊÎÔÛâêîôûĈĉĜĝĤĥĴĵŜŝŴŵŶŷẐẑẬậỆệỘộ"}, // circumflex accent
    {0x0303, U"ANOanoIiUuVvÂâĂăEeÊêÔôƠơƯưYy", U"ÃÑÕãñõĨĩŨũṼṽẪẫẴẵẼẽỄễỖỗỠỡỮữỸỹ"},         // tilde
    {0x0304, U"AaEeIiOoUuÜüÄäȦȧÆæǪǫÖöÕõȮȯYyGgḶḷṚṛ", U"ĀāĒēĪīŌōŪūǕǖǞǟǠǡǢǣǬǭȪȫȬȭȰȱȲȳḠḡḸḹṜṝ"}, // macron
    {0x0306, U"AaEeGgIiOoUuȨȩẠạ", U"ĂăĔĕĞğĬĭŎŏŬŭḜḝẶặ"},                                     // breve
    {0x0307, U"CcEeGgIZzAaOoBbDdFfHhMmNnPpRrSsŚśŠšṢṣTtWwXxYyſ",
     U"ĊċĖėĠġİŻżȦȧȮȯḂḃḊḋḞḟḢḣṀṁṄṅṖṗṘṙṠṡṤṥṦṧṨṩṪṫẆẇẊẋẎẏẛ"},                // dot above
    {0x0308, U"AEIOUaeiouyYHhÕõŪūWwXxt", U"ÄËÏÖÜäëïöüÿŸḦḧṎṏṺṻẄẅẌẍẗ"},   // diaeresis
    {0x0309, U"AaÂâĂăEeÊêIiOoÔôƠơUuƯưYy", U"ẢảẨẩẲẳẺẻỂểỈỉỎỏỔổỞởỦủỬửỶỷ"}, // hook above
    {0x030a, U"AaUuwy", U"ÅåŮůẘẙ"},                                     // ring above
    {0x030b, U"OoUu", U"ŐőŰű"},                                         // double acute accent
    {0x030c, U"CcDdEeLlNnRrSsTtZzAaIiOoUuÜüGgKkƷʒjHh", U"ČčĎďĚěĽľŇňŘřŠšŤťŽžǍǎǏǐǑǒǓǔǙǚǦǧǨǩǮǯǰȞȟ"}, // caron
    {0x030f, U"AaEeIiOoRrUu", U"ȀȁȄȅȈȉȌȍȐȑȔȕ"}, // double grave accent
    {0x0311, U"AaEeIiOoRrUu", U"ȂȃȆȇȊȋȎȏȒȓȖȗ"}, // inverted breve
    {0x031b, U"OoUu", U"ƠơƯư"},                 // horn
    {0x0323, U"BbDdHhKkLlMmNnRrSsTtVvWwZzAaEeIiOoƠơUuƯưYy",
     U"ḄḅḌḍḤḥḲḳḶḷṂṃṆṇṚṛṢṣṬṭṾṿẈẉẒẓẠạẸẹỊịỌọỢợỤụỰựỴỵ"},                // dot below
    {0x0324, U"Uu", U"Ṳṳ"},                                         // diaeresis below
    {0x0325, U"Aa", U"Ḁḁ"},                                         // ring below
    {0x0326, U"SsTt", U"ȘșȚț"},                                     // comma below
    {0x0327, U"CcGgKkLlNnRrSsTtEeDdHh", U"ÇçĢģĶķĻļŅņŖŗŞşŢţȨȩḐḑḨḩ"}, // cedilla
    {0x0328, U"AaEeIiUuOo", U"ĄąĘęĮįŲųǪǫ"},                         // ogonek
    {0x032d, U"DdEeLlNnTtUu", U"ḒḓḘḙḼḽṊṋṰṱṶṷ"},                     // circumflex accent below
    {0x032e, U"Hh", U"Ḫḫ"},                                         // breve below
    {0x0330, U"EeIiUu", U"ḚḛḬḭṴṵ"},                                 // tilde below
    {0x0331, U"BbDdKkLlNnRrTtZzh", U"ḆḇḎḏḴḵḺḻṈṉṞṟṮṯẔẕẖ"},           // macron below
};

/// The combining class. Marks of equal rank keep their order, and a lower rank sorts closer to its base
/// letter; all other characters have rank 0.
struct MarkRank {
    // Both ends are included. The ranges are scanned from the start and the first match wins.
    char32_t first, last;
    // Must be above 0, which stands for "not a mark" and ends a group. In o, U+0323, U+031b the
    // horn (216) moves before the dot (220), so ơ and then ợ can be formed.
    int rank;
};
// 0x034f is left out and so has rank 0: it starts a group of its own, and marks on its two sides
// are never sorted or joined across it. Marks outside 0x0300 to 0x036f would also need wider
// limits in `rankOf` and `hasMarks`, which otherwise pass them by.
constexpr MarkRank kMarkRanks[] = {
    {0x0300, 0x0314, 230}, {0x0315, 0x0315, 232}, {0x0316, 0x0319, 220}, {0x031a, 0x031a, 232},
    {0x031b, 0x031b, 216}, {0x031c, 0x0320, 220}, {0x0321, 0x0322, 202}, {0x0323, 0x0326, 220},
    {0x0327, 0x0328, 202}, {0x0329, 0x0333, 220}, {0x0334, 0x0338, 1},   {0x0339, 0x033c, 220},
    {0x033d, 0x0344, 230}, {0x0345, 0x0345, 240}, {0x0346, 0x0346, 230}, {0x0347, 0x0349, 220},
    {0x034a, 0x034c, 230}, {0x034d, 0x034e, 220}, {0x0350, 0x0352, 230}, {0x0353, 0x0356, 220},
    {0x0357, 0x0357, 230}, {0x0358, 0x0358, 232}, {0x0359, 0x035a, 220}, {0x035b, 0x035b, 230},
    {0x035c, 0x035c, 233}, {0x035d, 0x035e, 234}, {0x035f, 0x035f, 233}, {0x0360, 0x0361, 234},
    {0x0362, 0x0362, 233}, {0x0363, 0x036f, 230},
};

} // namespace eng::detail
