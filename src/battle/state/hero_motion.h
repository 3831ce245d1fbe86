#pragma once

#include "battle/state/actor_ref.h"
#include "content/catalogs/wing_catalog.h"
#include "engine/space.h"

#include <algorithm>
#include <optional>
#include <string_view>

namespace lumivex {

/// The hero's wings.
struct WingState {
    std::optional<WingFlightSpec> ActiveWingSpec;
    float WingEnergy = 100, WingMaxEnergy = 100;
    bool IsWingFlying = false;
    bool IsGliding = false;
    float WingCooldownRemaining = 0, WingCooldownDuration = 16;
    float WingRiseTimer = 0; ///< left of the take-off
    float WingFlightElapsed = 0;
    bool WingExhaustedUntilLanded = false;
    bool WingButtonLatched = false; ///< the flight goes on without holding the button
    bool WingUsedSinceLastGrounded = false;

    float WingEnergyNormalized() const {
        return WingMaxEnergy <= 0.01f ? 0 : eng::clamp01(WingEnergy / WingMaxEnergy);
    }
    bool IsWingOnCooldown() const {
        return !IsWingFlying && (WingCooldownRemaining > 0.05f || WingExhaustedUntilLanded);
    }
    bool IsWingExhaustedInAir() const { return WingExhaustedUntilLanded; }
    float GetMaxWingFlightDuration() const {
        return ActiveWingSpec ? std::max(ActiveWingSpec->RiseTime + ActiveWingSpec->Duration, 1.0f) : 8.8f;
    }
    float WingFlightTimeRemaining() const {
        return std::max(GetMaxWingFlightDuration() - WingFlightElapsed, 0.0f);
    }
    std::string_view ActiveWingProfileName() const {
        if (!ActiveWingSpec || ActiveWingSpec->ProfileName.empty()) return "wing-boost";
        return ActiveWingSpec->ProfileName;
    }
    std::string_view ActiveWingMechanismLabel() const {
        if (!ActiveWingSpec || ActiveWingSpec->MechanismLabelVi.empty()) return "Vỗ Cánh Thăng Thiên";
        return ActiveWingSpec->MechanismLabelVi;
    }
};

/// The assassin's dash: wind-up, dash, finisher, then a speed bonus.
struct DashState {
    float SpurtWindupTimer = 0, SpurtWindupDuration = 0.28f;
    float SpurtDashTimer = 0, SpurtDashDuration = 0.48f;
    glm::vec3 SpurtDashStartPos{0};
    glm::vec3 SpurtDashDir{0};
    float SpurtPostSpeedTimer = 0, SpurtPostSpeedMaxDur = 2;
    bool SpurtPhase2Pending = false, SpurtPhase2Triggered = false; ///< the finisher is due / has run
    float SpurtTrailTick = 0;
    bool SpurtStealthOpener = false;
    ActorSet SpurtSlicedBots;

    bool IsWindingUpOrDashing() const { return SpurtWindupTimer > 0 || SpurtDashTimer > 0; }
};

/// How the local hero moves.
struct HeroMotion {
    glm::vec3 SmoothedHorizVel{0};
    float VerticalVel = 0;
    float CharacterBodyYaw = 0, BodyYawSmoothVel = 0;
    glm::vec3 MeleeLungeVel{0};

    // Ground and air.
    bool WasGroundedPrev = true;
    float AirborneGraceTimer = 0; ///< since the hero last stood firmly
    float AirbornePeakY = 0;
    bool WasAirborneForFall = false;
    float SafeSpawnRefY = 0;
    glm::vec3 LastSafePlayerPos{0};

    // Blasts.
    glm::vec3 BlastKnockbackVel{0};
    float BlastFallGraceTimer = 0; ///< being in the air is no fall meanwhile
    float BlastLaunchAirTimer = 0; ///< the hero never stands firmly meanwhile
    int RecentBlastStackCount = 0;
    float RecentBlastStackTimer = 0;
    double LastJumpInputTime = -10; ///< game time; a blast soon after it throws the hero higher

    // The dodge roll.
    float RollTimer = 0, RollDuration = 0.56f;
    glm::vec3 RollDir{0};
    float RollCooldownRemaining = 0;

    WingState Wing;
    DashState Dash;
};

} // namespace lumivex
