#pragma once

#include "progression/player_clock.h"
#include "progression/player_state.h"
#include "progression/profiles/class_profile.h"

#include <string_view>

namespace lumivex {

struct WingGrant {
    std::string DurationLabelVi;
    std::string MeshId;
};

/// Wings are permanent or time-limited, and shared by all classes. Expiry is lazy: an expired wing is removed
/// when wings are next queried.
class TimedWings {
public:
    TimedWings(PlayerState& player, const PlayerClock& clock) : _player(player), _clock(clock) {}

    /// A duration under one day means permanent. Days are added to the remaining time. Raises no event.
    WingGrant GrantWingWithDuration(std::string_view wingIdOrToken, int days);
    bool HasOwnedWingByToken(std::string_view wingIdOrToken);
    void PruneExpiredWings();
    /// Whether any has expired since the last call, so that the hero may still show it.
    bool TakeExpiry();
    std::string GetWingRemainingLabelVi(std::string_view wingIdOrToken) const;

    std::vector<WingExpiryRecord> ExportWingExpiriesList() const;
    void ImportWingExpiriesList(const std::vector<WingExpiryRecord>& list);

private:
    PlayerState& _player;
    const PlayerClock& _clock;
    bool _anyExpired = false;
};

} // namespace lumivex
