#pragma once

#include "content/occupation.h"

#include <string>

namespace lumivex {

struct PcFriendEntry {
    int Id = 0;
    std::string Name;    ///< as the friend was added: an account or one of its characters
    std::string Account; ///< empty until the friend has been seen
    lumivex::Occupation Occupation = lumivex::Occupation::Guardian;
    int Gender = 0, FormIndex = 0; ///< of the class's own outfit
    int Level = 30;
    int MilitaryRankTier = 8;
    int VipLevel = 1;
    int AvatarCardIndex = -1; ///< -1 is the class's own outfit
    std::string WeaponResource = "mesh/weapon/smg_01/rv1_lod0";
    int WeaponRefitLevel = 12;
    bool Online = true;
    std::string StatusLabel = "Đang ở Sảnh Chờ";
    int UnreadWhispers = 0;

    /// Tells players apart. Characters of different players may have the same name.
    const std::string& Key() const { return Account.empty() ? Name : Account; }
};

struct PcFriendRequestEntry {
    int Id = 0;
    std::string Name;
    lumivex::Occupation Occupation = lumivex::Occupation::Guardian;
    int Level = 24;
    int MilitaryRankTier = 5;
    std::string Note = "Kết bạn cùng leo rank nhé!";
};

struct PcWhisperMessage {
    int FriendId = 0;
    std::string SenderName;
    std::string Text;
    std::string TimeLabel; ///< "HH:mm"
    bool IsFromMe = false;
};

} // namespace lumivex
