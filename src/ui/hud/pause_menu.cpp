/*
 * Shows a menu over the battle and holds the battle paused while it is open. Opening and closing
 * switch the overlay and the pause together, and both work without a battle. Build must come
 * first, since they use the overlay it creates.
 */
#include "ui/hud/pause_menu.h"

#include "audio/sound_synthesizer.h"
#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/state/touch_input.h"
#include "ui/hud/hud_label.h"
#include "ui/mobile_ui_manager.h"
#include "ui/palette.h"
#include "ui/rooms/room_state.h"
#include "ui/routes/settings.h"
#include "ui/shell/modal_shell.h"
#include "ui/sprites/frosted.h"
#include "ui/widgets/ui_cues.h"

namespace lumivex::hud {

void PauseMenu::Build(eng::Object& panel) {
    _overlay = ObjectOf(Blocking(AddScreenDim("PauseOvl", panel, {0.02f, 0.06f, 0.16f, 0.76f})));
    eng::Object* card = ObjectOf(Blocking(
        AddSliced("PauseCard", _overlay, {0.29f, 0.2f, 0.71f, 0.8f}, kWhite, GetLuxuryModalFrameSprite())));
    AddText("PT", card, {0.09f, 0.835f, 0.84f, 0.935f}, "TẠM DỪNG TRẬN ĐẤU",
            {.Size = 21, .Tint = InkGold, .Align = eng::Align::MiddleLeft, .FitMin = 14, .FitMax = 21});
    const ButtonRef close = CreateCleanCloseButton("PClose", card, false, [this] { Close(); });
    Place(*close->object().rectangle(), {0.865f, 0.838f, 0.942f, 0.932f});
    AddGlossyButton("PResume", card, {0.14f, 0.59f, 0.86f, 0.74f},
                    {ColEmerald, kWhite, "TIẾP TỤC CHIẾN ĐẤU", 16}, [this] { Close(); });
    // Doesn't close the menu, so the battle stays paused while the settings are open.
    AddGlossyButton("PSet", card, {0.14f, 0.39f, 0.86f, 0.54f},
                    {ColCardActive, ColCyan, "CÀI ĐẶT ĐỒ HỌA & NÚT BẮN", 15}, [] { OpenSettingsModal(); });
    const GlossyButton exit =
        AddGlossyButton("PExit", card, {0.14f, 0.17f, 0.86f, 0.32f},
                        {ColCrimson, kWhite, "RỜI TRẬN VỀ SẢNH", 16}, [this] { LeaveBattle(); });
    // Only when the icon exists does the label give up its left 18% to make room for it.
    if (const SpriteRef door = ArchiveSprite("ui/skinf/skin_playgame_exit_normal.tga")) {
        AddHudIcon("ExitIc", ObjectOf(exit.Button), {0.06f, 0.16f, 0.18f, 0.84f}, door);
        Place(exit.Label->rectangle(), {0.18f, 0.06f, 0.94f, 0.94f});
    }
}

void PauseMenu::Open() {
    _overlay->setActive(true);
    // Stops the reload sound, which would otherwise play on over a paused battle.
    PlayCue(&MobileSoundSynthesizer::CancelReloadAudio);
    if (auto* battle = LumivexBattleController::Instance()) battle->SetPaused(true);
}

void PauseMenu::Close() {
    _overlay->setActive(false);
    if (auto* battle = LumivexBattleController::Instance()) {
        // A finger that went on swiping under the menu would turn the view by its whole way at once.
        battle->Input().SwipeLookDelta = {};
        // Resumes only after the swipe has been cleared, so no running frame sees the old value.
        battle->SetPaused(false);
    }
}

// Close comes first so that the battle isn't left paused when it enters the showroom. Whether the
// match had ended is read before that switch, while the state is still that of the match. With no
// battle at all, leaving counts as abandoning.
void PauseMenu::LeaveBattle() {
    LumivexBattleController* battle = LumivexBattleController::Instance();
    Close();
    _rooms.AbandonedBattleMidMatch = !battle || !battle->State().Match->IsMatchEnded;
    if (battle) battle->EnterShowroomMode();
    ShowScreen(ScreenState::Lobby);
}

} // namespace lumivex::hud
