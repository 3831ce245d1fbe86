/*
 * Defines construction, copying and destruction here, where the record headers are included. The
 * class header only forward-declares the records, and a vector of them can't be copied or
 * destroyed while their type is incomplete.
 */
#include "progression/player_state.h"

#include "progression/cards/custom_card_record.h"
#include "progression/cards/diy_profile.h"
#include "progression/growth/mission_entry.h"
#include "progression/profiles/class_profile.h"
#include "progression/profiles/class_slot.h"
#include "progression/rewards/mail_entry.h"
#include "progression/social/auction_listing.h"
#include "progression/social/friend_records.h"
#include "progression/social/guild_records.h"
#include "progression/social/online_world.h"

namespace lumivex {

PlayerState::PlayerState() = default;
PlayerState::PlayerState(const PlayerState&) = default;
PlayerState& PlayerState::operator=(const PlayerState&) = default;
PlayerState::~PlayerState() = default;

} // namespace lumivex
