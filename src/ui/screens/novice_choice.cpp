/*
 * Shows a dialog with two cards side by side, one leading to the tutorial battle and one to the
 * lobby. The look, texts and destination of a card are one row of a constant table, and a single
 * builder turns a row into a card. A press records that the prompt was answered, closes the dialog
 * and then runs the function of the row.
 */
#include "ui/screens/novice_choice.h"

#include "battle/battle_controller.h"
#include "progression/game_systems.h"
#include "progression/profiles/class_slots.h"
#include "ui/mobile_ui_manager.h"
#include "ui/shell/modal_shell.h"
#include "ui/widgets/art_views.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

namespace lumivex {

using namespace eng;

namespace {

// Returns before the screen change when there is no battle controller, so the battle screen is not
// opened without a battle. The battle starts first, then its screen is shown.
void StartTutorial() {
    LumivexBattleController* battle = LumivexBattleController::Instance();
    if (!battle) return;
    battle->StartNoviceTutorialBattle();
    ShowScreen(ScreenState::Battle);
}

void EnterLobby() { ShowScreen(ScreenState::Lobby); }

// The views point at string literals, and Go is a plain function pointer, so the table can be
// built at compile time. A lambda that captures something would not convert to it.
struct Route {
    std::string_view Card;
    Anchors At;
    Color Outline;
    std::string_view Art;
    std::string_view TitleName, Title;
    std::string_view DescriptionName, Description;
    std::string_view ButtonName, ButtonText;
    Color ButtonFill, ButtonBorder;
    void (*Go)();
};
// The anchors leave a margin of 0.03 at the left and right and a gap of 0.03 between the cards,
// from 0.485 to 0.515.
constexpr Route kRoutes[] = {
    {.Card = "NoviceCard",
     .At = {0.03f, 0.05f, 0.485f, 0.85f},
     .Outline = ColCyan,
     .Art = "RivivOri/card_tan_binh",
     .TitleName = "LT",
     .Title = "TÂN BINH — ẢI TÂN THỦ (LEVEL15)",
     .DescriptionName = "LD",
     .Description = "Hướng dẫn 6 bước trực quan: Di chuyển, Xoay tâm, Bắn 3 Bia mở Cổng Gỗ, Bay Cánh 3D & "
                    "Dùng Kỹ Năng nhận +5,000 Vàng + Chìa Khóa!",
     .ButtonName = "GoNovice",
     .ButtonText = "VÀO ẢI TÂN THỦ NGAY",
     .ButtonFill = ColEmerald,
     .ButtonBorder = {},
     .Go = StartTutorial},
    {.Card = "VeteranCard",
     .At = {0.515f, 0.05f, 0.97f, 0.85f},
     .Outline = ColGold,
     .Art = "RivivOri/card_cao_thu",
     .TitleName = "RT",
     .Title = "CAO THỦ — THỰC CHIẾN NGAY",
     .DescriptionName = "RD",
     .Description = "Đã thành thạo điều khiển Lumivex! Bỏ qua hướng dẫn, tiến thẳng vào Sảnh Chính, 49 Bản "
                    "Đồ Chuẩn Gốc & Rương Báu Huyền Thoại!",
     .ButtonName = "GoVeteran",
     .ButtonText = "VÀO SẢNH CHÍNH NGAY",
     .ButtonFill = ColGoldDark,
     .ButtonBorder = ColGold,
     .Go = EnterLobby},
};

void AddRouteCard(Object* body, const Route& route) {
    Object* card =
        &AddCard(route.Card, body,
                 {.At = route.At, .Fill = ColCardActive, .Outline = route.Outline, .Thickness = 2.4f})
             ->object();
    // From the top down the card holds the art, the title, the description and the button. Their
    // vertical ranges only touch and do not overlap, so a taller part needs room from its
    // neighbour.
    const Ref<Object> art = CreateFullscreenPanel("Art", card);
    SetAnchors(art, {0.04f, 0.38f, 0.96f, 0.95f});
    CreateAspectCoverRawImage("Cover", art, resourceSprite(route.Art));
    AddLabel(route.TitleName, card, route.Title,
             {.At = {0.04f, 0.28f, 0.96f, 0.37f}, .Size = 17, .Ink = InkGold});
    AddLabel(route.DescriptionName, card, route.Description,
             {.At = {0.04f, 0.14f, 0.96f, 0.28f}, .Align = Align::UpperCenter, .Font = FontStyle::Normal});
    // Copies the function pointer, because the handler runs long after this call has returned.
    const auto choose = [go = route.Go] {
        // Without the game systems the choice is not recorded, but the route is still taken.
        if (LumivexGameSystems* systems = LumivexGameSystems::Instance())
            systems->Slots().MarkNovicePromptCompleted();
        CloseActiveModal();
        PlayUiClick();
        go();
    };
    AddButton(route.ButtonName, card, route.ButtonText,
              {.At = {0.06f, 0.03f, 0.94f, 0.13f},
               .Fill = route.ButtonFill,
               .Border = route.ButtonBorder,
               .Size = 17},
              choose);
}

} // namespace

void OpenNoviceVsVeteranModal(ModalShell& modals) {
    const Ref<Object> body = modals.CreateModalShell("CHỌN LỘ TRÌNH CHIẾN BINH LUMIVEX",
                                                     Anchors::Spans({0.08f, 0.92f}, {0.08f, 0.92f}));
    for (const Route& route : kRoutes) AddRouteCard(body, route);
}

} // namespace lumivex
