#pragma once

#include <string>
#include <vector>

namespace lumivex {

/// The battlefield party: friends who search for a match together.
struct PartyState {
    bool Joined = false;
    std::string RoomId;
    std::vector<std::string> Members; ///< local mates, listed after the online ones; no screen adds any
    std::vector<std::string> ChatLog{
        "[Hệ thống] Đã vào sảnh Tổ Đội Chiến Trường — chọn Chế độ (Bản đồ Ngẫu Nhiên) & bấm Bắt đầu!",
        "[Mẹo] Bấm [Mời] để triệu tập đồng đội vào 8 ô Danh sách đội trước khi tìm trận."};
};

} // namespace lumivex
