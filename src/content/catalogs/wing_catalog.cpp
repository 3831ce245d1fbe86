/*
 * Loads the flight profiles of wings and works out how one particular wing flies. Loading parses
 * each profile into a spec with limits applied and maps wing tokens to profile names. Resolving
 * starts from a copy of the token's profile, adds a label and a battle force, and then replaces
 * many flight values with those tuned for the kind of wing. Battle forces are looked up at each
 * resolve, so they may arrive after the profiles.
 */
#include "content/catalogs/wing_catalog.h"

#include "content/catalogs/item_names.h"
#include "content/catalogs/json_values.h"
#include "content/configuration.h"
#include "engine/log.h"
#include "engine/space.h"

namespace lumivex {

namespace {

/// The default flight profiles of wings, unless the file overrides them.
constexpr std::pair<std::string_view, std::string_view> kKnownProfiles[] = {
    {"wing19", "wing-boost"}, {"wing20", "wing-boost"},  {"wing24", "device"},
    {"wing25", "device"},     {"wing46", "board-fly04"}, {"wing47", "board-fly05"},
};

/// One number of a list, if the list is long enough.
float Item(const JsonValue& object, std::string_view key, std::size_t index, std::size_t needed, float def) {
    // `needed` is the length the whole list must have: with 2, a list of one number yields the
    // default even for index 0.
    const std::vector<JsonValue>& items = object[key].Items();
    return items.size() >= needed ? FloatOf(items[index]).value_or(def) : def;
}

void ReadRise(const JsonValue& rise, WingFlightSpec& spec) {
    spec.RiseHeight = GetFlt(rise, "height", 2.6f);
    spec.RiseTime = eng::clampLow(GetFlt(rise, "time", 0.8f), 0.08f, 1.5f);
    spec.RiseV0X = GetFlt(rise, "forwardSpeed", 2);
    if (rise["v0"].Items().size() >= 2) {
        spec.RiseV0X = Item(rise, "v0", 0, 2, spec.RiseV0X);
        spec.RiseV0Y = std::max(Item(rise, "v0", 1, 2, spec.RiseV0Y), 2.5f);
    } else {
        const float t = std::max(spec.RiseTime, 0.1f);
        const float gravity = GetFlt(rise, "gravity", -16.9f);
        // Solves height = v * t + gravity * t * t / 2 for v. The defaults give (2.6 + 5.408) / 0.8
        // = 10.01, which lies within the limits.
        spec.RiseV0Y = eng::clampLow((spec.RiseHeight - gravity * t * t / 2) / t, 6.0f, 14.5f);
        spec.RiseA0Y = gravity;
    }
    // Listed accelerations come last, so they replace the gravity above without changing the speed
    // already derived from it.
    spec.RiseA0Y = Item(rise, "a0", 1, 2, spec.RiseA0Y);
    spec.RiseAAY = Item(rise, "aa", 1, 2, spec.RiseAAY);
    spec.IsCloakOrLevitate = !spec.IsBoard && (spec.RiseA0Y >= 0 || spec.RiseAAY > 0.1f);
}

void ReadGlide(const JsonValue& glide, WingFlightSpec& spec) {
    spec.GlideSpeed = std::max(GetFlt(glide, "glideSpeed", 6.5f), 4.5f);
    spec.FallSpeed = std::max(GetFlt(glide, "fallSpeed", 1.2f), 0.8f);
    spec.FinalVerticalSpeed = GetFlt(glide, "finalVerticalSpeed", 0);
    spec.FlightSpeed = std::max(GetFlt(glide, "flightSpeed", 8), 6.5f);
    spec.Duration = std::max(GetFlt(glide, "duration", 8), 2.5f);
    // Spreads the gain in speed over the duration: from 6.5 to 8 in 8 seconds is about 0.19. The
    // floor keeps it positive when the flight speed is below the glide speed.
    spec.FlightAccel = std::max((spec.FlightSpeed - spec.GlideSpeed) / std::max(spec.Duration, 1.0f), 0.1f);
}

void ReadFly(const JsonValue& fly, WingFlightSpec& spec) {
    const float speed = std::max(Item(fly, "v0", 0, 1, 8), 0.0f);
    spec.FlightAccel = std::max(Item(fly, "aa", 0, 1, spec.FlightAccel), 0.0f);
    if (spec.IsTakeoffOnly) {
        spec.FlightSpeed = spec.GlideSpeed = 0.65f;
        spec.Duration = std::max(GetFlt(fly, "time", 1), 0.8f);
    } else {
        spec.FlightSpeed = std::max(speed, 7.5f);
        spec.GlideSpeed = std::max(speed, 7.0f);
        spec.Duration = std::max(GetFlt(fly, "time", 8), 3.0f);
    }
    // This kind of profile doesn't sink, so the spec's default fall speed of 2 has to be cleared.
    spec.FallSpeed = spec.FinalVerticalSpeed = 0;
}

WingFlightSpec ReadProfile(const std::string& name, const JsonValue& profile) {
    WingFlightSpec spec;
    spec.ProfileName = name;
    spec.Cooldown = GetFlt(profile, "cooldown", 15);
    spec.FlyAnimation = GetStr(profile, "flyAnimation", "fly");
    spec.TakeoffAnimation = GetStr(profile, "takeoffAnimation", "stdjumpup");
    // These flags come before the sections, because ReadRise reads IsBoard and ReadFly reads
    // IsTakeoffOnly.
    spec.IsTakeoffOnly = eng::equalCaseless(name, "takeoff-only");
    spec.IsBoard = eng::startsWithCaseless(name, "board");
    spec.IsPoweredHorizontal = !profile["fly"].Absent() && !spec.IsTakeoffOnly;
    if (profile["rise"].IsObject()) ReadRise(profile["rise"], spec);
    // A profile with both sections takes its flight values from the glide one; "fly" then only
    // counts for IsPoweredHorizontal.
    if (profile["glideToFlight"].IsObject())
        ReadGlide(profile["glideToFlight"], spec);
    else if (profile["fly"].IsObject())
        ReadFly(profile["fly"], spec);
    return spec;
}

/// The effective flight values for this kind of wing, which override its own. `t` is its strength, 0 to 1.
void Tune(WingFlightSpec& spec, std::string_view name, std::string_view token, float t) {
    // Strength 0 gives the first value and 1 the second. Values that a branch doesn't set stay as
    // the profile had them.
    const auto between = [t](float weak, float strong) { return eng::lerp(weak, strong, t); };
    // ResolveWingFlightSpec has just set this flag to the opposite of IsTakeoffOnly, so this
    // branch is for take-off-only wings. Boards are tested next, ahead of the names.
    if (!spec.IsPoweredHorizontal) {
        const bool springs = token == "wing15";
        spec.RiseHeight = springs ? 4.35f : 4;
        spec.RiseTime = springs ? 0.78f : 0.82f;
        spec.RiseV0Y = springs ? 13.4f : 12.9f;
        spec.Duration = springs ? 0.85f : 1.05f;
        spec.GlideSpeed = spec.FlightSpeed = springs ? 0.55f : 0.65f;
        spec.Cooldown = springs ? 18 : 16;
    } else if (spec.IsBoard) {
        spec.RiseTime = 0.18f;
        spec.GlideSpeed = between(8.8f, 9.5f);
        spec.FlightAccel = 3.2f;
        spec.FlightSpeed = between(10.2f, 11);
        spec.Duration = between(8.4f, 9.2f);
        spec.Cooldown = between(15, 14);
    } else if (name == "cloak") {
        spec.RiseTime = 1.2f;
        spec.GlideSpeed = between(7.8f, 8.4f);
        spec.FlightAccel = 2.4f;
        spec.FlightSpeed = between(8.6f, 9.5f);
        spec.Duration = between(7.8f, 9);
        spec.Cooldown = between(17.5f, 15);
    } else if (name.starts_with("device")) {
        spec.RiseTime = 1.08f;
        spec.GlideSpeed = between(8.2f, 8.9f);
        spec.FlightAccel = 2.85f;
        spec.FlightSpeed = between(9.2f, 10.3f);
        spec.Duration = between(8, 9.5f);
        spec.Cooldown = between(16.5f, 14.5f);
    } else if (name == "glide") {
        spec.RiseTime = 0.78f;
        spec.GlideSpeed = 6.2f;
        spec.FallSpeed = 2;
        spec.FinalVerticalSpeed = -0.65f;
        spec.FlightSpeed = 7.6f;
        spec.Duration = 5.2f;
        spec.Cooldown = 19;
    } else {
        spec.RiseTime = 0.8f;
        spec.GlideSpeed = between(7.1f, 7.8f);
        spec.FallSpeed = between(1.35f, 1.05f);
        spec.FinalVerticalSpeed = 0;
        spec.FlightSpeed = between(7.9f, 8.9f);
        spec.Duration = between(6.6f, 8.8f);
        // The gain is (7.9 - 7.1) / 6.6, about 0.12, at strength 0 and 1.1 / 8.8 = 0.125 at
        // strength 1, so with these numbers the floor of 0.2 decides.
        spec.FlightAccel =
            std::max((spec.FlightSpeed - spec.GlideSpeed) / std::max(spec.Duration, 1.0f), 0.2f);
        spec.Cooldown = between(18.5f, 15.2f);
    }
}

} // namespace

float WingFlightSpec::EnergyCost() const {
    // Drains the 100 units over the flight time: 8 seconds cost 12.5 a second. A take-off-only
    // wing also counts its rise, so 0.85 + 0.78 seconds cost about 61 a second.
    return 100 / std::max(Duration + (IsTakeoffOnly ? RiseTime : 0), 1.2f);
}

// A full refill takes 45% of the cooldown: 16 seconds give 7.2, or about 13.9 units a second.
float WingFlightSpec::EnergyRecover() const { return 100 / std::max(Cooldown * 0.45f, 3.5f); }

std::string_view ResolveWingMechanismLabelVi(std::string_view profileName, std::string_view wingTok) {
    // "board" has to match exactly, while devices and horizontal profiles match by prefix.
    // ResolveWingFlightSpec passes plain "board" for wing46 and wing47.
    const std::string name = eng::lower(eng::trim(profileName));
    if (name == "takeoff-only")
        return eng::equalCaseless(eng::trim(wingTok), "wing15") ? "Lò Xo Bật Cao (Đứng)"
                                                                : "Tên Lửa Phóng Đứng";
    if (name == "board") return "Ván Trượt Đệm Từ";
    if (name == "cloak") return "Áo Choàng Khinh Không";
    if (name.starts_with("device")) return "Động Cơ Phản Lực";
    if (name == "glide") return "Cánh Lượn Hạ Độ Cao";
    if (name.starts_with("horizontal")) return "Lướt Ngang Tốc Độ";
    return "Vỗ Cánh Thăng Thiên";
}

void WingCatalog::LoadWingFlightProfiles() {
    WingFlightProfiles.clear();
    WingTokenToProfileName.clear();
    try {
        const auto text = TryReadConfigText("wing_flight_profiles.json");
        const JsonValue root = PdeMiniJson::Deserialize(text.value_or(""));
        if (!root.IsObject()) return;
        for (const auto& [name, profile] : root["profiles"].Members()) {
            if (profile.IsObject()) WingFlightProfiles.set(name, ReadProfile(name, profile));
        }
        for (const auto& [token, profile] : root["wings"].Members()) {
            if (const auto name = profile.TextForm()) WingTokenToProfileName.set(token, *name);
        }
        // add keeps the entries that the file has just set, so these defaults must come after
        // them.
        for (const auto& [token, name] : kKnownProfiles) WingTokenToProfileName.add(token, std::string(name));
    } catch (const std::exception& error) {
        eng::logWarning("[Data] Failed to parse wing_flight_profiles.json: {}", error.what());
    }
}

WingFlightSpec WingCatalog::ResolveWingFlightSpec(std::string_view wingIdOrToken) const {
    const std::string token = ExtractWingToken(wingIdOrToken);
    const std::string* own = token.empty() ? nullptr : WingTokenToProfileName.find(token);
    std::string name = "wing-boost";
    WingFlightSpec spec;
    const std::string_view ownName = own ? std::string_view(*own) : "wing-boost";
    // The first profile that exists wins. If none does, the spec keeps its member defaults under
    // the name "wing-boost".
    for (const std::string_view candidate :
         {ownName, std::string_view("wing-boost"), std::string_view("glide")}) {
        const WingFlightSpec* profile = WingFlightProfiles.find(candidate);
        if (!profile) continue;
        // Works on a copy, because the tuning below would otherwise change the shared profile.
        spec = profile->Clone();
        name = candidate;
        break;
    }
    // These two fly as boards whatever their profile says; the label, the default force and Tune
    // rely on it.
    if (token == "wing46" || token == "wing47") {
        spec.IsBoard = spec.IsPoweredHorizontal = true;
        spec.FlyAnimation = token == "wing46" ? "fly04" : "fly05";
        name = "board";
    }
    spec.ProfileName = name;
    spec.MechanismLabelVi = ResolveWingMechanismLabelVi(name, token);

    const int* force = WingTokenBattleForce.find(token);
    if (force && *force >= 1)
        spec.BattleForce = *force;
    else
        spec.BattleForce = spec.IsTakeoffOnly ? 95 : spec.IsBoard ? 246 : 180;
    spec.IsPoweredHorizontal = !spec.IsTakeoffOnly;
    // A force of 150 or less is strength 0, and 252 or more is 1. The default of 180 gives 30 /
    // 102, about 0.29, which puts a "wing-boost" flight speed near 8.2, between 7.9 and 8.9.
    Tune(spec, eng::lower(name), token, eng::clamp01(static_cast<float>(spec.BattleForce - 150) / 102));
    return spec;
}

} // namespace lumivex
