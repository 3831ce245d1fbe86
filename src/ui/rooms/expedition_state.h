#pragma once

#include <string>
#include <vector>

namespace lumivex {

enum class ExpeditionView { Stages, RoomBrowser, CoopRoom };

/// The expedition against a boss. The player is in a team while the view is `CoopRoom`.
struct ExpeditionState {
    ExpeditionView View = ExpeditionView::Stages;
    bool Elite = false;
    int StageIndex = 0; ///< into `AllBossSkills`
    std::string RoomName = "Phòng Viễn Chinh", RoomPassword;
    std::vector<std::string> ChatLog{
        "Vào phòng: Phòng Viễn Chinh",
        "[Hệ thống] Tổ đội tối đa 1-4 người — bấm [GO Bắt đầu] để khiêu chiến Phó Bản Boss!"};
};

} // namespace lumivex
