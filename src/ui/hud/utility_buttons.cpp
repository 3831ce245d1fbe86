/*
 * Builds the round buttons at the top of the battle HUD, the voice chat controls and the line with
 * version, frame rate and ping. Both button groups go through CreateTopUtilityCircleBtn, which
 * registers a button by key and hands its tap to a caller's action or to a local function. Camera
 * and voice taps change state elsewhere, and the Update methods read that state back to tint the
 * buttons. Each class needs its Build before its Update, which uses the stored widgets unchecked.
 */
#include "ui/hud/utility_buttons.h"

#include "audio/voice_chat_controller.h"
#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/view/battle_camera.h"
#include "battle/view/view_facade.h"
#include "engine/text.h"
#include "net/net_settings.h"
#include "settings/player_settings.h"
#include "ui/hud/control_registry.h"
#include "ui/mobile_ui_manager.h"
#include "ui/palette.h"
#include "ui/routes/settings.h"
#include "ui/shell/live_ping.h"
#include "ui/sprites/circular_hud.h"
#include "ui/sprites/silhouettes.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <utility>

namespace lumivex::hud {

using eng::Align;

namespace {

constexpr Color kGoodPing{0.42f, 0.94f, 0.36f, 0.95f};

// What differs between the round buttons; the defaults fit a plain one at the top right.
// Designated initializers have to follow this order of fields, so moving a field breaks the
// callers below.
struct CircleButton {
    std::string_view Name, Key;
    glm::vec2 Corner = kTopRight, Position{0};
    float Size = 48;
    Color Tint{1, 1, 1, 0.9f};
    bool DoubleRing = false;
    std::string_view IconName = "Ic";
    SpriteRef Icon;
    Placement IconPlacement = Inset(0.19f);
};

ImageRef CreateTopUtilityCircleBtn(eng::Object& panel, HudControlRegistry& controls, const CircleButton& look,
                                   std::function<void()> onTap) {
    ImageRef disc = AddHudIcon(look.Name, &panel, At(look.Corner, look.Position, glm::vec2(look.Size)),
                               GetV48FrostedCircleButtonSprite(look.DoubleRing), look.Tint);
    // The registry gets the disc's rectangle, so a lookup by key yields the whole button, not just
    // its icon.
    controls.RegisterHudControl(look.Key, &disc->rectangle());
    AddHudIcon(look.IconName, ObjectOf(disc), look.IconPlacement, look.Icon);
    MakeGuardedButton(*disc, std::move(onTap));
    return disc;
}

void ToggleFrontPreview() {
    PlayUiClick();
    // The click sounds even without a battle; only the camera switch needs one.
    if (auto* battle = LumivexBattleController::Instance())
        battle->View().Camera().ToggleFrontPreviewCamera();
}

void OpenReportPage() {
    PlayUiClick();
    OpenMatchReportAndVoteKickModal();
}

void ToggleMicrophone() {
    // The toast goes by the mode that the tap returns: above 0 reads as on, 0 or less as off.
    const int mode = LumivexVoiceChatController::EnsureInstance()->ToggleMicModeTap();
    PlayUiClick();
    ShowToast(mode > 0 ? "Đã BẬT Mic Voice Chat Đội!" : "Đã TẮT Mic Voice Chat!");
}

void ToggleSpeaker() {
    LumivexVoiceChatController& voice = *LumivexVoiceChatController::EnsureInstance();
    // Toggled before SpeakerEnabled is read, so the toast tells the new state.
    voice.ToggleSpeaker();
    PlayUiClick();
    ShowToast(voice.SpeakerEnabled ? "Đã BẬT Loa Voice Đội!" : "Đã TẮT Loa Voice Đội!");
}

} // namespace

// The callbacks are copied into the buttons, so the caller's Actions need not outlive this call.
void UtilityButtons::Build(eng::Object& panel, HudControlRegistry& controls, const Actions& actions) {
    const auto add = [&](const CircleButton& look, std::function<void()> onTap) {
        return CreateTopUtilityCircleBtn(panel, controls, look, std::move(onTap));
    };
    const auto symbol = GetV48ActionSilhouetteSprite;
    // The first five stand in a row running left from the corner, 54 to 56 units apart, which
    // leaves gaps of 6 or 7 between discs of 48 and 50. The sixth starts a second row 58 units
    // lower.
    add({.Name = "HudCfgBtn",
         .Key = "cfg",
         .Position = {-228, -38},
         .Size = 50,
         .Tint = kWhite,
         .DoubleRing = true,
         .IconName = "GearIc",
         .Icon = symbol("gear"),
         .IconPlacement = Inset(0.17f)},
        [] { OpenSettingsModal(); });
    add({.Name = "PauseBtn", .Key = "pause", .Position = {-284, -38}, .Icon = symbol("pause")},
        actions.Pause);
    // Kept because its tint follows the camera state; the references to the other buttons are
    // dropped here.
    _frontPreview =
        add({.Name = "FrontPreviewBtn", .Key = "preview", .Position = {-338, -38}, .Icon = symbol("eye")},
            ToggleFrontPreview);
    add({.Name = "TabKdBtn", .Key = "tabkd", .Position = {-392, -38}, .Icon = symbol("kd_bars")},
        actions.ToggleScoreboard);
    add({.Name = "ReportHudBtn",
         .Key = "report",
         .Position = {-446, -38},
         .Tint = {1, 0.72f, 0.68f, 0.94f},
         .Icon = symbol("report_shield")},
        OpenReportPage);
    const SpriteRef salute = ArchiveSprite("ui/skinf/lobby/gesture_salute.tga");
    add({.Name = "EmoteHudBtn",
         .Key = "emote",
         .Position = {-228, -96},
         .Tint = {1, 0.96f, 0.82f, 0.95f},
         .IconName = "EmoteIc",
         .Icon = salute ? salute : symbol("eye"),
         .IconPlacement = {0.14f, 0.16f, 0.86f, 0.88f}},
        actions.ToggleGestures);
}

void UtilityButtons::Update(const BattleState& state) {
    _frontPreview->setColor(state.Aim->IsFrontPreviewCameraActive ? kToggledOn : kWhite.withAlpha(0.88f));
}

void VoiceControls::Build(eng::Object& panel, HudControlRegistry& controls) {
    constexpr Color kTint{1, 1, 1, 0.88f};
    // Creates the controller now; Update only looks it up and does nothing while there is none.
    LumivexVoiceChatController::EnsureInstance();
    _microphone = CreateTopUtilityCircleBtn(panel, controls,
                                            {.Name = "VoiceMicBtn",
                                             .Key = "mic",
                                             .Corner = kTopLeft,
                                             .Position = {252, -40},
                                             .Tint = kTint,
                                             .IconName = "MicIc",
                                             .Icon = GetV48ActionSilhouetteSprite("mic")},
                                            ToggleMicrophone);
    _speaker = CreateTopUtilityCircleBtn(panel, controls,
                                         {.Name = "VoiceSpkBtn",
                                          .Key = "spk",
                                          .Corner = kTopLeft,
                                          .Position = {308, -40},
                                          .Tint = kTint,
                                          .IconName = "SpkIc",
                                          .Icon = GetV48ActionSilhouetteSprite("speaker")},
                                         ToggleSpeaker);

    const ImageRef pill = AddImage("VoiceActivePill", &panel, At(kTopLeft, {338, -26}, {132, 28}, kTopLeft),
                                   {0.05f, 0.14f, 0.22f, 0.88f});
    _pill = ObjectOf(Hidden(Outlined(pill, ColEmerald, 1.2f)));
    _talker = AddText("VoiceTxt", _pill, {0.06f, 0.26f, 0.94f, 0.94f}, "VOICE ĐỘI",
                      {.Size = 10, .Align = Align::MiddleLeft, .FitMin = 8, .FitMax = 10});
    const ImageRef track =
        Blocking(AddImage("LvlTrack", _pill, {0.06f, 0.08f, 0.94f, 0.22f}, {0.02f, 0.05f, 0.09f, 0.9f}));
    _level = Blocking(AddFill("LvlFill", ObjectOf(track), {}, {.Tint = ColEmerald}));
}

void VoiceControls::Update() {
    const LumivexVoiceChatController* voice = LumivexVoiceChatController::Instance();
    if (!voice) return;
    const bool sending = voice->IsTransmitting();
    _microphone->setColor(sending ? Color(0.36f, 1, 0.62f, 0.98f) : kWhite.withAlpha(0.82f));
    _speaker->setColor(voice->SpeakerEnabled ? Color(0.68f, 0.94f, 1, 0.94f)
                                             : Color(0.62f, 0.66f, 0.72f, 0.56f));
    // The pill needs both a level above 0.08 and a speaker's label, so a faint or nameless voice
    // keeps it hidden.
    _pill->setActive(voice->CurrentVoiceLevel > 0.08f && !voice->ActiveSpeakerLabel.empty());
    if (!_pill->active()) return;
    // One pill serves both directions: the prefix and the bar's colour tell the player's own
    // transmission from an incoming voice.
    _talker.Format("{0}{1}", std::string_view(sending ? "MIC • " : "LOA • "),
                   Untrusted{voice->ActiveSpeakerLabel});
    _level->setFillAmount(voice->CurrentVoiceLevel);
    _level->setColor(sending ? ColEmerald : ColCyan);
}

void StatusLine::Build(eng::Object& panel) {
    // Sample text until the first shown Update, which replaces it at once because the countdown
    // starts at 0.
    _text = AddText("FpsPing", &panel, At(kTopLeft, {12, -4}, {296, 18}, kTopLeft),
                    eng::format("v{0}  FPS: 120  Ping: 22ms", kClientVersion),
                    {.Size = 11, .Align = Align::MiddleLeft});
}

void StatusLine::Update(const Frame& frame, float smoothedFps) {
    constexpr float kRefreshSeconds = 0.25f;
    const LumivexSettings& settings = LumivexSettings::Instance();
    const bool shown = settings.ShowFpsCounter && !frame.Scoped;
    Show(&_text.Widget(), shown);
    if (!shown) return;
    // Counts only while the line is shown. With frames of 0.1 s it goes 0.25, 0.15, 0.05, -0.05,
    // so the text changes on the third frame; the overrun is dropped, not carried over.
    _secondsToRefresh -= frame.Dt;
    if (_secondsToRefresh > 0) return;
    _secondsToRefresh = kRefreshSeconds;
    // A measured 9 shows as 15, and 140 with a target of 60 as 120. The upper bound is at least
    // 120, which keeps it above the lower one as std::clamp requires.
    const int fps = std::clamp(eng::roundEven(smoothedFps), 15, std::max(settings.TargetFps, 120));
    const int ping = ResolveLiveNetworkPingMs();
    _text.Format("v{0}  FPS: {1}  Ping: {2}ms", std::string_view(kClientVersion), fps, ping);
    // Up to 80 ms is green, 81 to 155 yellow, and from 156 red.
    _text.SetColor(ping <= 80   ? kGoodPing
                   : ping > 155 ? Color(1, 0.38f, 0.32f, 0.98f)
                                : Color(1, 0.84f, 0.24f, 0.96f));
}

} // namespace lumivex::hud
