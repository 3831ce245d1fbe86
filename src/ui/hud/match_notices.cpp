/*
 * Builds four notices on the match panel once and afterwards only switches them on and off and
 * refills them. Each build method stores the objects that its update method later uses, so it has
 * to run first. The updates set the visibility before anything else, and texts and digits are
 * filled in only while their notice is showing. HideAll covers just the respawn overlay and the
 * warning at the map's edge; the other two notices follow their own updates.
 */
#include "ui/hud/match_notices.h"

#include "battle/state/battle_state.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/view/scope.h"
#include "engine/ui_events.h"
#include "ui/palette.h"

namespace lumivex::hud {

namespace {

// Fractions of the countdown group. Two digits meet at its middle, each 0.38 wide, while a lone
// digit is centred and a little larger at 0.44.
constexpr Placement kTensDigit{0.12f, 0.08f, 0.5f, 0.92f}, kOnesDigit{0.5f, 0.08f, 0.88f, 0.92f},
    kSingleDigit{0.28f, 0.06f, 0.72f, 0.94f};

} // namespace

void MatchNotices::BuildShieldGuardTag(eng::Object& panel) {
    const ImageRef tag = AddImage("ShieldGuardTag", &panel, {0.39f, 0.235f, 0.61f, 0.275f}, ColCardActive);
    _shieldGuardTag = ObjectOf(Hidden(Blocking(Outlined(tag, ColCyan, 1.3f))));
    AddText("SgTxt", _shieldGuardTag, {}, "ĐỠ KHIÊN • GIẢM 45% SÁT THƯƠNG",
            {.Size = 12, .FitMin = 9, .FitMax = 12});
}

void MatchNotices::BuildCountdown(eng::Object& panel) {
    _countdown = AddGroup("PreMatchCountdown", &panel, {0.38f, 0.56f, 0.62f, 0.84f});
    _countdownTens = AddHudIcon("CdTens", _countdown, kTensDigit, nullptr);
    _countdownOnes = AddHudIcon("CdOnes", _countdown, kOnesDigit, nullptr);
    _countdown->setActive(false);
}

void MatchNotices::BuildOutOfBoundsWarning(eng::Object& panel) {
    const ImageRef card =
        AddHudCard("OobWarning", &panel, {0.32f, 0.615f, 0.68f, 0.665f}, {0.72f, 0.06f, 0.08f, 0.88f});
    _outOfBounds = ObjectOf(Hidden(Outlined(card, ColGold, 1.5f)));
    AddText("OobTxt", _outOfBounds, {0.03f, 0.08f, 0.97f, 0.92f},
            "CẢNH BÁO: SẮP RỜI BẢN ĐỒ — RƠI RA NGOÀI SẼ TỬ VONG!",
            {.Size = 12, .Tint = InkGold, .FitMin = 9, .FitMax = 12});
}

void MatchNotices::BuildRespawnOverlay(eng::Object& panel) {
    _respawnOverlay = ObjectOf(Blocking(AddScreenDim("RespawnOvl", panel, {0, 0, 0, 0.55f})));
    _respawnText = AddText("RespTxt", _respawnOverlay, {}, "Hồi sinh sau 3s", {.Size = 32, .Tint = InkGold});
}

void MatchNotices::UpdateCountdown(const BattleState& state) {
    _countdown->setActive(state.Match->IsInPreMatchCountdown());
    if (!_countdown->active()) return;
    const int seconds = state.Match->PreMatchCountdownSecondsDisplay();
    // 12 puts 1 and 2 side by side; 7 hides the tens and moves the ones to the middle. The count
    // has to stay below 100, because seconds / 10 is used as a single digit.
    Show(_countdownTens, seconds > 9);
    SetIcon(_countdownTens, _countdownDigits.Digit(seconds / 10));
    SetIcon(_countdownOnes, _countdownDigits.Digit(seconds % 10));
    Place(_countdownOnes->rectangle(), seconds > 9 ? kOnesDigit : kSingleDigit);
}

void MatchNotices::UpdateShieldGuardTag(const Frame& frame) {
    _shieldGuardTag->setActive(frame.Sight == WeaponScopeOverlayMode::ShieldGuard);
}

void MatchNotices::UpdateRespawnOverlay(const BattleState& state) {
    // Has to be read before the next line switches the overlay off. A shown overlay with a living
    // hero occurs only in the one update that notices the respawn.
    const bool respawned = _respawnOverlay->active() && state.Vitals->PlayerAlive;
    _respawnOverlay->setActive(!state.Vitals->PlayerAlive);
    // Thumbs that already rest on the controls again.
    if (respawned) eng::pressBeneath(*_respawnOverlay);
    if (!state.Vitals->PlayerAlive)
        _respawnText.Format("ĐÃ HẠ GỤC! HỒI SINH SAU {0}s...", Ceiling(state.Vitals->RespawnRemaining()));
}

void MatchNotices::UpdateOutOfBoundsWarning(const BattleState& state) {
    // The warning needs a living hero and the respawn overlay a dead one, so for the same state
    // the updates never show both.
    _outOfBounds->setActive(state.Vitals->IsOutOfBoundsWarning && state.Vitals->PlayerAlive);
}

void MatchNotices::HideAll() {
    _respawnOverlay->setActive(false);
    _outOfBounds->setActive(false);
}

} // namespace lumivex::hud
