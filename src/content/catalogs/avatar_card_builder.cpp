/*
 * Turns the text form of avatar cards into card records and reads single cards from JSON.
 * `ParseCardsJson` scans forward through the card file, cuts each card's part strings out of its
 * avatar object and hands them to `BuildCardFromRawSpecs`, which also serves callers that have
 * such strings from elsewhere. Each string holds tuples of a token and numbers; the parsers pick
 * values by their index among the numbers and leave a part nameless, hence absent, when too few
 * are there. The strings are passed as views, so the text behind them has to outlive the build.
 * `CardFromJson` doesn't use the tuples: it reads a finished record and cuts it down to fixed
 * limits.
 */
#include "content/catalogs/avatar_card_builder.h"

#include "content/catalogs/name_parts.h"
#include "content/catalogs/text_scan.h"
#include "engine/text.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace lumivex {

namespace {

// Highest sid taken from the card file. A card above it is still read to its end and then skipped,
// so the cards behind it load.
constexpr int kLastSidOfFile = 329999;

/// Limits for untrusted cards, far above those of any real card.
constexpr std::size_t kPartsPerList = 64, kLettersPerName = 128;
// Each coordinate of an ear's position is held within -2 to 2.
constexpr float kEarReach = 2;
constexpr eng::Color kGrey{0.5f, 0.5f, 0.5f};

/// Tries each occurrence of the key until what follows it can be parsed.
template <class Read>
auto AfterKey(TextScan& scan, std::string_view quotedKey, Read read) -> decltype(read()) {
    // The key's text may also occur as a value, with no colon behind it. After any failed attempt
    // the scan goes back to just behind that occurrence, so a read that consumed too much can't
    // hide the real key.
    while (scan.Find(quotedKey)) {
        const std::string_view behind = scan.Rest();
        if (scan.Take(':')) {
            // Tests the optional, not its content: an empty quoted string counts as found.
            if (auto value = read()) return value;
        }
        scan.Return(behind);
    }
    return std::nullopt;
}

// The digits stay text, so that a number `parseInt` rejects costs `ParseCardsJson` one card and
// not the rest of the file.
std::optional<std::string_view> NumberAfter(TextScan& scan, std::string_view quotedKey) {
    return AfterKey(scan, quotedKey, [&] {
        const std::string_view digits = scan.Digits();
        return digits.empty() ? std::nullopt : std::optional(digits);
    });
}

/// Reads up to a brace at the start of a line; tuple braces never are.
std::optional<std::string_view> RestOfObject(TextScan& scan) {
    const std::string_view text = scan.Rest();
    for (std::size_t brace = text.find('}'); brace != std::string_view::npos;
         brace = text.find('}', brace + 1)) {
        const std::string_view before = text.substr(0, brace);
        const std::size_t lastLetter = before.find_last_not_of(" \t\r\n\f\v");
        const std::size_t spaces = lastLetter == std::string_view::npos ? 0 : lastLetter + 1;
        // Only blanks with a line break among them may stand before the closing brace. In `"hair":
        // "{'a',1}"` the brace follows a digit and is passed over; the one alone on the next line
        // ends the object. An object that closes on the line of its last field isn't recognised as
        // ended there.
        if (before.find('\n', spaces) == std::string_view::npos) continue;
        scan.Return(text.substr(brace + 1));
        return before.substr(0, spaces);
    }
    return std::nullopt;
}

/// "{'token',1,2,3}"
struct Tuple {
    std::string token;
    // Indexes count from the first number behind the token and skip fields that aren't numeric.
    std::vector<float> numbers;

    // A missing number, or one that doesn't fit an int, reads as 0.
    int IntAt(std::size_t index) const {
        return index < numbers.size() ? eng::toInt(numbers[index]).value_or(0) : 0;
    }
    // Not range-checked: callers first make sure that the tuple has more than `index + 1` numbers.
    glm::vec2 Vec2At(std::size_t index) const { return {numbers[index], numbers[index + 1]}; }
};

// A list has a brace of its own around its tuples. Where a brace doesn't open a complete tuple,
// the scan resumes just behind it, so that the next brace is tried too.
std::optional<Tuple> NextTuple(TextScan& scan) {
    while (scan.Find("{")) {
        const std::string_view behind = scan.Rest();
        const std::optional<std::string_view> token = scan.Quoted('\'');
        if (token && !token->empty() && scan.Take(',')) {
            const std::string_view rest = scan.Rest();
            const std::size_t end = rest.find_first_of("{}");
            // The numbers must be followed by a closing brace. Meeting "{" first means that this
            // tuple was never closed; rejecting it keeps the following tuple from being swallowed.
            // A tuple with nothing behind the comma is rejected as well.
            if (end != std::string_view::npos && end > 0 && rest[end] == '}') {
                scan.Return(rest.substr(end + 1));
                return Tuple{eng::trim(*token), ParseNums(rest.substr(0, end))};
            }
        }
        scan.Return(behind);
    }
    return std::nullopt;
}

// Looks at the first tuple only: if that is too short, later ones aren't tried. `minNumbers` has
// to cover every index that the caller reads directly.
std::optional<Tuple> FirstTuple(std::string_view raw, std::size_t minNumbers) {
    TextScan scan(raw);
    std::optional<Tuple> tuple = NextTuple(scan);
    return tuple && tuple->numbers.size() >= minNumbers ? tuple : std::nullopt;
}

/// The count, then up to three colours.
template <class Part> void ReadColors(const Tuple& tuple, std::size_t countAt, Part& part) {
    // Colours lie at `countAt` + 1, + 4 and + 7. Those beyond the count keep the part's own
    // defaults, while those that are counted but cut off become grey through `Rgb255`.
    part.ColorCount = tuple.IntAt(countAt);
    const int first = static_cast<int>(countAt) + 1;
    if (part.ColorCount >= 1) part.C1 = Rgb255(tuple.numbers, first);
    if (part.ColorCount >= 2) part.C2 = Rgb255(tuple.numbers, first + 3);
    if (part.ColorCount >= 3) part.C3 = Rgb255(tuple.numbers, first + 6);
}

glm::vec2 ClampToTenth(const glm::vec2& scale) { return glm::max(scale, glm::vec2(0.1f)); }

// The first number is ignored. {'guardman_trousers',11,1,3,115,139,149} gives order 1, three
// colours and C1 = 115, 139, 149 over 255; C2 and C3 are grey because their numbers are missing.
AvatarPartSpec StandardPart(const Tuple& tuple) {
    AvatarPartSpec part;
    part.Name = tuple.token;
    part.Order = tuple.IntAt(1);
    ReadColors(tuple, 2, part);
    return part;
}

// Negating y and z mirrors the rotation across the x axis, matching the negated x of the ear
// positions. The result has unit length; input that is nearly zero, infinite or NaN gives the
// identity.
glm::quat EarRotation(const std::vector<float>& n, std::size_t at) {
    const glm::quat q = eng::quatXyzw(n[at], -n[at + 1], -n[at + 2], n[at + 3]);
    const float square = glm::dot(q, q);
    const bool validRotation = square > 0.0001f && std::isfinite(square);
    return validRotation ? q / std::sqrt(square) : eng::kIdentity;
}

// Multiplying by ten leaves room for the bias between two orders: with biases from -2 to 3, order
// 1 covers 8 to 13 and order 2 starts at 18. The sum is made in 64 bits and then clamped, since an
// order from the text could overflow an int.
int Times10Plus(int order, int bias) {
    const std::int64_t sum = std::int64_t{order} * 10 + bias;
    return static_cast<int>(
        eng::clampLow<std::int64_t>(sum, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

constexpr std::string_view kGasMask = "shenghuanan";

constexpr std::string_view kDefaultEye =
    "{'one_eye',2,0.164,-0.118,0,0.93,0.93,-0.164,-0.118,0,0.93,0.93,3,15,15,15,20,25,30,65,155,235}";

} // namespace

bool IsMask(std::string_view helmet) { return CoversEars(helmet) || eng::containsCaseless(helmet, kGasMask); }

bool CoversEars(std::string_view helmet) {
    // A name matches anywhere in the token and in any case, so prefixes and suffixes such as
    // "_lod0" don't matter.
    for (const std::string_view mask : {"langwang", "kuloubing", "dayuanshuai", "tinman"}) {
        if (eng::containsCaseless(helmet, mask)) return true;
    }
    return false;
}

std::vector<AvatarCardRef> ParseCardsJson(std::string_view jsonText, const CardTranslator& translator) {
    std::vector<AvatarCardRef> cards;
    TextScan scan(jsonText);
    for (;;) {
        // The scan only moves forward, so each card needs all four keys in this order; the search
        // for a missing one would run on into the next card.
        const auto sidText = NumberAfter(scan, "\"sid\"");
        const auto display = AfterKey(scan, "\"display\"", [&] { return scan.Quoted(); });
        const auto gradeText = NumberAfter(scan, "\"grade\"");
        const auto opened =
            AfterKey(scan, "\"avatar\"", [&] { return scan.Take('{') ? std::optional(true) : std::nullopt; });
        const auto avatar = opened ? RestOfObject(scan) : std::nullopt;
        // The normal end of the file shows up here as a missing key. The cards built so far are
        // kept.
        if (!sidText || !display || !gradeText || !avatar) return cards;

        const std::optional<int> sid = eng::parseInt(*sidText), grade = eng::parseInt(*gradeText);
        // The avatar object has already been consumed, so the next round starts behind this card.
        if (!sid || !grade || *sid > kLastSidOfFile) continue;
        // Without a translator the fixed names of `FriendlyFallbackName` are used only if the
        // display key is empty, through `BuildCardFromRawSpecs`.
        const std::string name =
            translator ? translator(*display, FriendlyFallbackName(*sid, *display)) : std::string(*display);
        // Each search starts at the beginning of the avatar object, so its fields may come in any
        // order.
        const auto field = [&](std::string_view key) { return ExtractField(*avatar, key); };
        RawCardSpecs parts;
        parts.skin = field("skin");
        parts.eye = field("eye");
        parts.mouth = field("mouth");
        parts.nose = field("nose");
        parts.ear = field("ear");
        parts.beard = field("beard");
        parts.hair = field("hair");
        parts.helmet = field("helmet");
        parts.underwear = field("underwear");
        parts.trousers = field("trousers");
        parts.shoes = field("shoes");
        parts.outerwear = field("outerwear");
        parts.glove = field("glove");
        parts.immobile = field("immobile");
        parts.immobileUp = field("immobileUp");
        parts.immobileDown = field("immobileDown");
        cards.push_back(BuildCardFromRawSpecs(*sid, *display, name, *grade, parts));
    }
}

std::string FriendlyFallbackName(int sid, std::string_view key) {
    constexpr std::pair<int, std::string_view> kNames[] = {
        {100182, "Lính Đặc Nhiệm Lục Chiến"}, {100183, "Chiến Binh Đầu Lâu"}, {100901, "Bộ VIP Hộ Vệ"},
        {100902, "Bộ VIP Pháo Thủ"},          {100903, "Bộ VIP Sát Thủ"},     {100904, "Bộ VIP Bác Học Điên"},
    };
    // A known sid wins over the key. With neither, the name is made from the sid.
    for (const auto& [known, name] : kNames) {
        if (known == sid) return std::string(name);
    }
    return key.empty() ? eng::format("Thẻ Tạo Hình #{0}", sid) : std::string(key);
}

AvatarCardRef BuildCardFromRawSpecs(int sid, std::string_view dispKey, std::string_view dispName, int grade,
                                    const RawCardSpecs& parts) {
    auto card = std::make_shared<AvatarCardDefinition>();
    card->Sid = sid;
    card->DisplayKey = dispKey;
    card->DisplayName = dispName.empty() ? FriendlyFallbackName(sid, dispKey) : std::string(dispName);
    card->Grade = grade;
    card->Skin = ParseStandardFirst(parts.skin);
    card->Beard = ParseStandardFirst(parts.beard);
    card->Hair = ParseStandardFirst(parts.hair);
    card->Helmet = ParseStandardFirst(parts.helmet);
    card->Eye = ParseEyeSpec(parts.eye);
    card->Mouth = ParseFaceSingleSpec(parts.mouth);
    card->Nose = ParseFaceSingleSpec(parts.nose);
    card->Ear = ParseEarSpec(parts.ear);
    // Underwear shares the "outerwear" folder; its bias of -2 against 2 paints it below outerwear
    // of the same order.
    AddDressSpecs(card->DressLayers, parts.underwear, "outerwear", -2);
    AddDressSpecs(card->DressLayers, parts.trousers, "trousers", 0);
    AddDressSpecs(card->DressLayers, parts.shoes, "shoes", 1);
    AddDressSpecs(card->DressLayers, parts.outerwear, "outerwear", 2);
    AddDressSpecs(card->DressLayers, parts.glove, "glove", 3);
    // Sorted once all five groups are in. Being stable, the sort keeps the text's order for layers
    // of equal `Order`.
    std::stable_sort(card->DressLayers.begin(), card->DressLayers.end(),
                     [](const AvatarPartSpec& a, const AvatarPartSpec& b) { return a.Order < b.Order; });
    card->TrinketsAboveNeck = ParseStandardList(parts.immobile);
    card->TrinketsUpper = ParseStandardList(parts.immobileUp);
    card->TrinketsLower = ParseStandardList(parts.immobileDown);

    const std::string& skin = card->Skin.Name;
    const bool plainSkin = skin.empty() || eng::startsWithCaseless(skin, "onecolor") ||
                           eng::startsWithCaseless(skin, "twocolor");
    // Needs `Skin`, `Eye` and `Helmet` parsed before. Any other skin, or a mask, leaves a card
    // without eyes as it is.
    if (!card->Eye && plainSkin && !IsMask(card->Helmet.Name)) card->Eye = ParseEyeSpec(kDefaultEye);
    return card;
}

std::string_view ExtractField(std::string_view avatarObjText, std::string_view fieldName) {
    TextScan scan(avatarObjText);
    // The quotes belong to the key, so "immobile" doesn't match "immobileUp".
    const std::string key = "\"" + std::string(fieldName) + "\"";
    return AfterKey(scan, key, [&] { return scan.Quoted(); }).value_or(std::string_view());
}

std::vector<float> ParseNums(std::string_view csv) {
    std::vector<float> numbers;
    while (!csv.empty()) {
        const std::size_t comma = std::min(csv.find(','), csv.size());
        // A skipped field moves the later numbers up: "1,x,2" gives {1, 2}.
        if (const auto number = eng::parseFloat(csv.substr(0, comma))) numbers.push_back(*number);
        csv.remove_prefix(std::min(comma + 1, csv.size()));
    }
    return numbers;
}

eng::Color Rgb255(const std::vector<float>& n, int idx) {
    // All three channels must exist: `idx` 3 needs at least six numbers.
    if (idx < 0 || static_cast<std::size_t>(idx) + 2 >= n.size()) return kGrey;
    const auto channel = [&](int i) { return eng::clamp01(n[idx + i] / 255); };
    return {channel(0), channel(1), channel(2)};
}

std::vector<AvatarPartSpec> ParseStandardList(std::string_view raw) {
    std::vector<AvatarPartSpec> parts;
    TextScan scan(raw);
    while (const std::optional<Tuple> tuple = NextTuple(scan)) {
        // Six numbers reach to the end of the first colour. A shorter tuple is dropped without
        // ending the list.
        if (tuple->numbers.size() >= 6) parts.push_back(StandardPart(*tuple));
    }
    return parts;
}

AvatarPartSpec ParseStandardFirst(std::string_view raw) {
    TextScan scan(raw);
    // Passes over tuples that are too short and takes the first one that is long enough.
    while (const std::optional<Tuple> tuple = NextTuple(scan)) {
        if (tuple->numbers.size() >= 6) return StandardPart(*tuple);
    }
    return {};
}

AvatarPartSpec ParseEyeSpec(std::string_view raw) {
    AvatarPartSpec part;
    // Numbers 1 to 5 place the left eye, 6 to 10 the right one, 11 is the colour count and 12 to
    // 14 are the first colour, hence 15. `kDefaultEye` thus puts the eyes at x 0.164 and -0.164
    // and has three colours.
    if (const std::optional<Tuple> tuple = FirstTuple(raw, 15)) {
        part.Name = tuple->token;
        part.LeftOffset = tuple->Vec2At(1);
        part.LeftRot = tuple->numbers[3];
        part.LeftScale = ClampToTenth(tuple->Vec2At(4));
        part.RightOffset = tuple->Vec2At(6);
        part.RightRot = tuple->numbers[8];
        part.RightScale = ClampToTenth(tuple->Vec2At(9));
        ReadColors(*tuple, 11, part);
    }
    return part;
}

AvatarPartSpec ParseFaceSingleSpec(std::string_view raw) {
    AvatarPartSpec part;
    // One placement in numbers 1 to 5, the colour count at 6 and the first colour at 7 to 9 make
    // ten. The right placement keeps its defaults.
    if (const std::optional<Tuple> tuple = FirstTuple(raw, 10)) {
        part.Name = tuple->token;
        part.LeftOffset = tuple->Vec2At(1);
        part.LeftRot = tuple->numbers[3];
        part.LeftScale = ClampToTenth(tuple->Vec2At(4));
        ReadColors(*tuple, 6, part);
    }
    return part;
}

AvatarEarSpec ParseEarSpec(std::string_view raw) {
    AvatarEarSpec ear;
    if (const std::optional<Tuple> tuple = FirstTuple(raw, 30)) {
        const std::vector<float>& n = tuple->numbers;
        ear.Name = tuple->token;
        ear.LeftPos = {-n[6], n[7], n[8]};
        ear.LeftRot = EarRotation(n, 9);
        ear.RightPos = {-n[17], n[18], n[19]};
        ear.RightRot = EarRotation(n, 20);
        // Stays only when the colour count is below 1. The 30 required numbers end with the first
        // channel of C1, so a counted colour needs 32 or it turns grey.
        ear.C1 = {0.84f, 0.68f, 0.58f};
        ReadColors(*tuple, 28, ear);
    }
    return ear;
}

void AddDressSpecs(std::vector<AvatarPartSpec>& target, std::string_view raw, std::string_view folderTag,
                   int orderBias) {
    // Appends without sorting; the caller sorts after the last group. With the tag "trousers" and
    // bias 0, 'guardman_trousers' of order 1 becomes "trousers/guardman_trousers" of order 10.
    for (AvatarPartSpec& part : ParseStandardList(raw)) {
        part.Name = std::string(folderTag) + "/" + part.Name;
        part.Order = Times10Plus(part.Order, orderBias);
        target.push_back(std::move(part));
    }
}

AvatarCardRef CardFromJson(std::string_view json) {
    const auto limit = [](auto& part) {
        // Clearing makes the part absent, whereas a shortened name would be a different token. The
        // length is counted in bytes.
        if (part.Name.size() > kLettersPerName) part.Name.clear();
    };
    try {
        std::optional<AvatarCardDefinition> card = eng::fromJson<AvatarCardDefinition>(json);
        if (!card) return nullptr;
        for (auto* parts :
             {&card->DressLayers, &card->TrinketsAboveNeck, &card->TrinketsUpper, &card->TrinketsLower}) {
            // Cut before the names are checked; the parts at the end are lost.
            if (parts->size() > kPartsPerList) parts->resize(kPartsPerList);
            std::for_each(parts->begin(), parts->end(), limit);
        }
        for (auto* part :
             {&card->Skin, &card->Eye, &card->Mouth, &card->Nose, &card->Beard, &card->Hair, &card->Helmet})
            limit(*part);
        limit(card->Ear);
        for (glm::vec3* ear : {&card->Ear.LeftPos, &card->Ear.RightPos})
            *ear = glm::clamp(*ear, -kEarReach, kEarReach);
        return std::make_shared<AvatarCardDefinition>(std::move(*card));
    } catch (const eng::JsonError&) {
        return nullptr;
    }
}

} // namespace lumivex
