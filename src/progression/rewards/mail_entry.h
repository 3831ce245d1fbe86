#pragma once

#include "content/occupation.h"

#include <string>
#include <vector>

namespace lumivex {

struct MailAttachmentItem {
    /// "avatar_card", "weapon", "wing", "ring", "medicine" or "material"; display lists also have "gold",
    /// "tem", "stars", "keys" and "vip".
    std::string Kind = "material";
    int Sid = 0; ///< of the card, or the weapon's shop record
    std::string Resource;
    std::string Name;
    int Grade = 4;
    int RefitLevel = 0;
    int Quantity = 1;
    Occupation TargetOccupation = Occupation::None; ///< the class that receives it
};

struct MailEntry {
    int Id = 0;
    std::string Title;
    std::string Sender;
    std::string Body;
    int GiftGold = 0, GiftTem = 0, GiftStars = 0, GiftKeys = 0;
    int GiftVip = 0; ///< a level
    std::string GiftWeaponRes, GiftWeaponName;
    int GiftWeaponGrade = 4;
    int GiftWeaponRefit = 0;
    std::string GiftWingRes, GiftRingRes;
    std::vector<MailAttachmentItem> Attachments;
    bool IsOnlineServerMail = false;
    bool Claimed = false;
};

} // namespace lumivex
