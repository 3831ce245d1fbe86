#pragma once

#include "progression/player_state.h"

#include <string_view>

namespace lumivex {

struct WingGrant {
    std::string DurationLabelVi;
    std::string MeshId;
};

/// Wings are owned for ever or until a time, by all classes at once. Nothing watches the clock: a wing that
/// has run out is taken away when somebody asks for wings.
class TimedWings {
public:
    explicit TimedWings(PlayerState& player) : _player(player) {}

    /// Fewer than one day is for ever. Days are added to what is left. No event.
    WingGrant GrantWingWithDuration(std::string_view wingIdOrToken, int days);
    bool HasOwnedWingByToken(std::string_view wingIdOrToken);
    void PruneExpiredWings();
    std::string GetWingRemainingLabelVi(std::string_view wingIdOrToken) const;

    std::vector<WingExpiryRecord> ExportWingExpiriesList() const;
    void ImportWingExpiriesList(const std::vector<WingExpiryRecord>& list);

private:
    PlayerState& _player;
};

} // namespace lumivex
