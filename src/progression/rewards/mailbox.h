#pragma once

#include "progression/player_changes.h"
#include "progression/player_state.h"
#include "progression/rewards/mail_entry.h"

namespace lumivex {

class Arsenal;
class AvatarCards;
class ChestRewards;
class QuickItems;
class RingBox;
class TimedWings;
class VipPass;

/// What a mail shows: its attachments and one item for each gift.
std::vector<MailAttachmentItem> BuildEffectiveMailAttachments(const MailEntry& mail);

/// Mails and the gifts in them.
class Mailbox {
public:
    struct Systems {
        Arsenal& Weapons;
        TimedWings& Wings;
        RingBox& Rings;
        QuickItems& Items;
        AvatarCards& Cards;
        ChestRewards& Bonus;
        VipPass& Vip;
    };
    Mailbox(PlayerState& player, PlayerChanges& changes, const Systems& systems)
        : _player(player), _changes(changes), _systems(systems) {}

    /// Adds the two mails present at every startup.
    void InitializeMails();
    /// Call once per mail. A service mail must be claimed on the service first. `Mails` may reallocate,
    /// invalidating the reference.
    void ClaimMailEntryRewardsLocally(MailEntry& mail);

private:
    void GiveAttachment(const MailEntry& mail, const MailAttachmentItem& item);

    PlayerState& _player;
    PlayerChanges& _changes;
    Systems _systems;
};

} // namespace lumivex
