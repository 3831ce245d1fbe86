#pragma once

#include "engine/text.h"

#include <string>
#include <string_view>

namespace lumivex {

class JsonValue;

/// How a wing, cape, board or jet flies.
struct WingFlightSpec {
    std::string ProfileName = "wing-boost";
    std::string MechanismLabelVi = "Vỗ Cánh Thăng Thiên";
    int BattleForce = 180;
    float RiseHeight = 2.6f;
    float GlideSpeed = 6.5f;
    float FallSpeed = 2; ///< while gliding
    float FinalVerticalSpeed = 0;
    float FlightSpeed = 9;
    float Duration = 6;
    float Cooldown = 15;
    std::string FlyAnimation = "fly";
    std::string TakeoffAnimation = "stdjumpup";
    bool IsPoweredHorizontal = false;
    bool IsTakeoffOnly = false; ///< the rise only
    bool IsBoard = false;
    bool IsCloakOrLevitate = false;
    float RiseTime = 0.8f;
    float RiseV0X = 2, RiseV0Y = 10; ///< forward and upward speed at take-off
    float RiseA0Y = -15, RiseAAY = 0;
    float FlightAccel = 2.4f;

    float EnergyMax() const { return 100; }
    float EnergyCost() const;    ///< per second of flight
    float EnergyRecover() const; ///< per second on the ground
    WingFlightSpec Clone() const { return *this; }
};

std::string_view ResolveWingMechanismLabelVi(std::string_view profileName, std::string_view wingTok);

/// How every wing flies.
class WingCatalog {
public:
    eng::OrderedMap<WingFlightSpec> WingFlightProfiles;  ///< by profile name
    eng::OrderedMap<std::string> WingTokenToProfileName; ///< live rules write into it
    eng::OrderedMap<int> WingTokenBattleForce; ///< filled with the weapon mechanics, and by live rules

    /// Loads "wing_flight_profiles.json". A broken file is logged; previously loaded data is kept.
    void LoadWingFlightProfiles();

    /// A copy of the wing's profile, tuned by its battle force; the caller may change it.
    WingFlightSpec ResolveWingFlightSpec(std::string_view wingIdOrToken) const;
};

} // namespace lumivex
