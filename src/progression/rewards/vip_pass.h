#pragma once

#include "progression/outcome.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

#include <array>
#include <string_view>

namespace lumivex {

class ClassProfiles;

inline constexpr PerClass<int> OfficialVip1AvatarCardSids{100901, 100902, 100903, 100904};
inline constexpr PerClass<std::string_view> OfficialVip1AvatarNames{"Bộ VIP Hộ Vệ", "Bộ VIP Pháo Thủ",
                                                                    "Bộ VIP Sát Thủ", "Bộ VIP Bác Học Điên"};

inline constexpr int kMinVipDays = 30;

/// A level above the present one ends the trial, which would hide it.
void SetVipLevel(PlayerState& player, int level);
/// The trial lasts as long as a sign-in.
void EndVipTrial(PlayerState& player);

/// VIP levels 1 to 5 are bought with stars; a trial is free, once.
class VipPass {
public:
    VipPass(PlayerState& player, PlayerChanges& changes, ClassProfiles& profiles)
        : _player(player), _changes(changes), _profiles(profiles) {}

    // Fractions: 0.1 is 10 %.
    float GetVipGoldBonusPct() const;
    float GetVipExpBonusPct() const { return GetVipGoldBonusPct(); }
    /// The number of card flips after a match.
    int GetVipTurnbrandFlips() const;
    /// The column in the privilege table: no VIP, trial, VIP 1 to 5.
    int GetEffectiveVipColumnIndex() const;

    /// -1 is the trial.
    Outcome TryActivateVipLevel(int targetLevelOrMinus1Trial);
    /// Every VIP gets one mail with a card for each class. Returns whether this call sent it. Raises no
    /// event.
    bool EnsureLocalVip1AvatarMailSent();
    /// Takes no payment; no screen offers it.
    Outcome TryRechargeOrExchangePackage(int packageIdx);

private:
    bool OwnsAllVipCards();

    PlayerState& _player;
    PlayerChanges& _changes;
    ClassProfiles& _profiles;
};

} // namespace lumivex
