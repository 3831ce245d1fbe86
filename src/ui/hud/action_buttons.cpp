/*
 * Builds the touch buttons of the battle and keeps their look in step with the battle's state.
 * Presses travel one way, as flags in MobileTouchInputState or as look deltas, and the update
 * methods read the battle's state back to show counts, cooldowns and energy. BuildRightCluster
 * creates the group that holds all buttons but the left fire button, so it must run before
 * anything else touches them. AdoptLayout and ReleaseFire use both fire buttons without a check
 * and need BuildLeftFire as well.
 */
#include "ui/hud/action_buttons.h"

#include "battle/actors/wing_switch.h"
#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "content/weapon_class.h"
#include "settings/player_settings.h"
#include "ui/hud/control_registry.h"
#include "ui/hud/move_controls.h"
#include "ui/palette.h"
#include "ui/sprites/circular_hud.h"
#include "ui/sprites/silhouettes.h"

#include <algorithm>
#include <utility>

namespace lumivex::hud {

namespace {

using InputFlag = bool MobileTouchInputState::*;

// The pointer to member lets one function serve any request. The input is looked up at each tap
// rather than kept, and a tap without one is ignored.
std::function<void()> Queue(InputFlag request) {
    return [request] {
        if (MobileTouchInputState* input = TouchInput()) input->*request = true;
    };
}

/// A press queues the request, and `level` follows the finger.
void MakeHoldButton(eng::Object& button, InputFlag request, InputFlag level) {
    const auto hold = button.add<HoldButtonWidget>();
    hold->RootCanvas = button.rectangle()->canvas();
    hold->OnAimDragDelta = AddLookDelta;
    // Letting go lowers only the level. The request stays raised, so even a press that is over
    // before the input is next read still counts.
    hold->OnHoldChanged = [request, level](bool held) {
        MobileTouchInputState* input = TouchInput();
        if (!input) return;
        if (held) input->*request = true;
        input->*level = held;
    };
}

// Tests for flight at the moment of the tap, in addition to the button being disabled by
// UpdateRoll, whose state dates from the last update.
void Roll() {
    LumivexBattleController* battle = LumivexBattleController::Instance();
    if (battle && !battle->State().Motion->Wing.IsWingFlying) battle->Input().DodgeRollQueued = true;
}

// Rounds to whole tenths first, with halves going to the even digit: 0.25 becomes 2 tenths and
// shows 0.2s, 0.75 becomes 8 tenths and shows 0.8s.
void ShowTenths(Label& label, float seconds) { label.Format("{0:0.0}s", eng::roundEven(seconds * 10) * 0.1); }

} // namespace

// Applies only in battle and with the fixed scope button chosen in the settings. The fire buttons
// are then locked while aiming and, if snipers fire on release, for as long as a sniper rifle is
// in hand, even before the scope opens.
bool ShouldLockFireButtonDuringScope() {
    const LumivexSettings& settings = LumivexSettings::Instance();
    const LumivexBattleController* battle = LumivexBattleController::Instance();
    if (!settings.FixedAimScopeButton || !battle || !battle->State().Match->InBattle) return false;
    // Looking through a scope implies the aim toggle.
    if (battle->State().Input->AimToggled) return true;
    return settings.SniperHoldToScopeReleaseToFire &&
           battle->State().Loadout->ActiveWeapon().WeaponClass == WeaponClass::SniperRifle;
}

eng::Ref<AimFireHoldWidget> ActionButtons::AddFireButton(std::string_view name, eng::Object& parent,
                                                         const Placement& placement, float iconInset) {
    const ImageRef disc =
        Blocking(AddHudIcon(name, &parent, placement, GetV48FrostedCircleButtonSprite(true)));
    AddHudIcon("BulletIc", ObjectOf(disc), Inset(iconInset), GetV48ActionSilhouetteSprite("bullet45"));
    auto widget = disc->object().add<AimFireHoldWidget>();
    widget->RootCanvas = disc->canvas();
    // The function itself is handed over, not its result, so a change of weapon or setting needs
    // no rebuilding.
    widget->IsButtonPositionLocked = ShouldLockFireButtonDuringScope;
    // Ignores which button changed and asks both, so lifting one thumb doesn't stop the fire while
    // the other still presses. Either button may not be built yet, hence the null checks.
    widget->OnHoldChanged = [this](bool) {
        if (MobileTouchInputState* input = TouchInput())
            input->FireHeld =
                (_leftFire && _leftFire->IsPressed()) || (_rightFire && _rightFire->IsPressed());
    };
    widget->OnAimDragDelta = [](glm::vec2 delta) {
        if (LumivexSettings::Instance().RotateWhileFiring) AddLookDelta(delta);
    };
    return widget;
}

// Needs _cluster as the parent. The button comes back without an action, and the caller adds a
// click or a hold.
ButtonRef ActionButtons::CreateFrostedSilhouetteBtn(HudControlRegistry& controls, const RoundButton& look) {
    const ImageRef disc =
        AddHudIcon(look.Name, _cluster, At(kBottomRight, look.Position, glm::vec2(look.Size)),
                   GetV48FrostedCircleButtonSprite(false));
    controls.RegisterHudControl(look.Key, &disc->rectangle());
    AddHudIcon("Ic", ObjectOf(disc), Inset(look.IconInset), GetV48ActionSilhouetteSprite(look.Silhouette));
    return MakeButton(*disc, {});
}

void ActionButtons::BuildLeftFire(eng::Object& panel, HudControlRegistry& controls) {
    // Its parent is the panel and not the cluster, so the scale set in AdoptLayout doesn't affect
    // it.
    _leftFire = AddFireButton("LeftFireBtn", panel, At(kTopLeft, {122, -154}, {108, 108}), 0.18f);
    controls.RegisterHudControl("leftfire", _leftFire->object().rectangle());
}

void ActionButtons::BuildRightCluster(eng::Object& panel, HudControlRegistry& controls,
                                      std::function<void()> cycleWeapon) {
    const auto addTapButton = [&](const RoundButton& look, std::function<void()> onTap) {
        const ButtonRef button = CreateFrostedSilhouetteBtn(controls, look);
        button->clicked.add(std::move(onTap));
        AttachHudTapDragGuard(button);
    };
    // Created first, because the helpers below attach their buttons to it.
    _cluster = AddGroup("RightThumbCluster", &panel, At(kBottomRight, {0, 0}, {460, 680}, kBottomRight));
    _rightFire = AddFireButton("FireBtn", *_cluster, At(kBottomRight, {-176, 256}, {124, 124}), 0.19f);
    controls.RegisterHudControl("fire", _rightFire->object().rectangle());
    BuildDetonate(controls);
    const ButtonRef jump =
        CreateFrostedSilhouetteBtn(controls, {"JumpBtn", "jump", {-194, 410}, 74, "jump_boot", 0.17f});
    MakeHoldButton(jump->object(), &MobileTouchInputState::JumpQueued, &MobileTouchInputState::JumpHeld);
    BuildRoll(controls);
    addTapButton({"RelBtn", "reload", {-198, 102}, 74, "reload_bullet", 0.17f},
                 Queue(&MobileTouchInputState::ReloadQueued));
    addTapButton({"SwapBtn", "swap", {-300, 148}, 56, "swap_arrows", 0.21f}, std::move(cycleWeapon));
    BuildAim(controls);
    BuildWing(controls);
}

void ActionButtons::BuildDetonate(HudControlRegistry& controls) {
    const GlossyButton made =
        AddGlossyButton("DetonateBtn", _cluster, At(kBottomRight, {-388, 224}, {76, 44}),
                        {ColCrimson, ColGold, "NỔ", 12}, Queue(&MobileTouchInputState::DetonateQueued));
    // The count that UpdateDetonate appends makes the text longer, so it may shrink from 12 to 9.
    made.Label->setBestFit(9, 12);
    _detonate = made.Button;
    _detonateText = Label(made.Label);
    controls.RegisterHudControl("detonate", _detonate->object().rectangle());
    AttachHudTapDragGuard(_detonate);
    // Hidden until UpdateDetonate finds something armed.
    Show(_detonate, false);
}

void ActionButtons::BuildRoll(HudControlRegistry& controls) {
    _roll = CreateFrostedSilhouetteBtn(controls, {"RollBtn", "roll", {-300, 262}, 74, "roll_boot", 0.17f});
    _roll->clicked.add(Roll);
    AttachHudTapDragGuard(_roll);
    _rollCooldown = AddRadialCooldown("RollCdFill", ObjectOf(_roll), {0.02f, 0.05f, 0.1f, 0.72f});
    _rollText = AddText("RollCdTxt", ObjectOf(_roll), {}, "", {.Size = 14, .Tint = InkGold});
}

void ActionButtons::BuildAim(HudControlRegistry& controls) {
    const ButtonRef button =
        CreateFrostedSilhouetteBtn(controls, {"AdsBtn", "ads", {-284, 382}, 56, "ads_scope", 0.2f});
    // Gets no AttachHudTapDragGuard, as the handler itself tells a drag from a tap. It reads _aim
    // only when clicked, so it can be added before _aim is set below.
    button->clicked.add([this] {
        // A fixed button doesn't look around, so whatever ends on it is a tap.
        const bool lookedAround = _aim->WasDragged() && !LumivexSettings::Instance().FixedAimScopeButton;
        MobileTouchInputState* input = TouchInput();
        if (input && !lookedAround) input->AimToggled = !input->AimToggled;
    });
    _aimDisc = button->object().get<eng::Image>();
    _aim = button->object().add<AimFireHoldWidget>();
    _aim->RootCanvas = _aimDisc->canvas();
    _aim->MaxVisualDragRadius = 40;
    _aim->IsButtonPositionLocked = [] { return LumivexSettings::Instance().FixedAimScopeButton; };
    _aim->OnAimDragDelta = [](glm::vec2 delta) {
        if (!LumivexSettings::Instance().FixedAimScopeButton) AddLookDelta(delta);
    };
}

void ActionButtons::BuildWing(HudControlRegistry& controls) {
    _wing = CreateFrostedSilhouetteBtn(controls, {"WingFlyBtn", "fly", {-372, 326}, 54, "wing", 0.2f});
    // Holding starts the flight with a request and keeps the glide flag up until the finger lifts.
    MakeHoldButton(_wing->object(), &MobileTouchInputState::WingFlightQueued,
                   &MobileTouchInputState::WingGlideHeld);
    _wingEnergy = AddFill(
        "WingEnergyRing", ObjectOf(_wing), {},
        {{0.28f, 0.92f, 1, 0.58f}, GetV48FrostedCircleButtonSprite(false), eng::Image::Fill::Clockwise});
    _wingText = AddText("WingStatusTxt", ObjectOf(_wing), {-0.15f, -0.14f, 1.15f, 0.36f}, "",
                        {.Size = 11, .Align = eng::Align::LowerCenter});
}

// Call this once the buttons are at their new places. The scale is set before the rest poses are
// taken, so that they belong to the final layout.
void ActionButtons::AdoptLayout(float clusterScale) {
    _cluster->setLocalScale(clusterScale);
    // A button that missed its new pose would glide back to the old one.
    for (const auto& button : {_leftFire, _rightFire, _aim}) button->SyncRestPose();
}

void ActionButtons::ReleaseFire() {
    _leftFire->Release();
    _rightFire->Release();
    // Cleared directly too, so that the fire stops whether or not Release reports a change through
    // OnHoldChanged.
    if (MobileTouchInputState* input = TouchInput()) input->FireHeld = false;
}

void ActionButtons::UpdateDetonate(const BattleState& state) {
    const int armed = state.Loadout->ActiveRemoteDetonatableCount;
    Show(_detonate, armed > 0);
    if (armed > 0) _detonateText.Format("NỔ ({0})", armed);
}

void ActionButtons::UpdateWing(const BattleState& state) {
    const WingState& wing = state.Motion->Wing;
    Show(_wing, HeroHasWings(state) && !state.Goals->Treasure.PlayerCarryingTreasure);
    _wing->setInteractable(!wing.IsWingOnCooldown() && !wing.WingExhaustedUntilLanded);

    // During a cooldown the ring fills up again: with 3 of 12 seconds left it stands at 1 - 3 / 12
    // = 0.75. The lower bound of 1 for the duration prevents a division by zero.
    if (wing.IsWingOnCooldown()) {
        _wingEnergy->setFillAmount(1 -
                                   wing.WingCooldownRemaining / std::max(wing.WingCooldownDuration, 1.0f));
        _wingEnergy->setColor({0.55f, 0.62f, 0.72f, 0.55f});
    } else {
        _wingEnergy->setFillAmount(wing.WingEnergyNormalized());
        _wingEnergy->setColor(wing.IsWingFlying ? Color(1, 0.82f, 0.22f, 0.82f)
                                                : Color(0.28f, 0.92f, 1, 0.48f));
    }

    const float flightLeft = wing.WingFlightTimeRemaining();
    // The order sets the priority: a hero who is exhausted and on cooldown sees 0.0s, not the
    // cooldown's seconds.
    if (wing.IsWingFlying) {
        ShowTenths(_wingText, flightLeft);
        _wingText.SetColor(ColGold);
    } else if (wing.WingExhaustedUntilLanded) {
        _wingText.Set("0.0s");
        _wingText.SetColor(ColTextDim);
    } else if (wing.IsWingOnCooldown()) {
        // Rounded up, so 2.1 seconds show as 3s and the text doesn't reach 0s while time is left.
        _wingText.Format("{0}s", Ceiling(wing.WingCooldownRemaining));
        _wingText.SetColor({0.86f, 0.92f, 1, 0.96f});
    } else {
        // Shows the flight time left only when the energy is noticeably below full and the time
        // wouldn't round to 0.0s. Otherwise the plain label is back.
        if (wing.WingEnergyNormalized() < 0.98f && flightLeft > 0.05f)
            ShowTenths(_wingText, flightLeft);
        else
            _wingText.Set("BAY");
        _wingText.SetColor(ColCyan);
    }
}

void ActionButtons::UpdateRoll(const BattleState& state) {
    const bool flying = state.Motion->Wing.IsWingFlying;
    const float remaining = state.Motion->RollCooldownRemaining;
    _roll->setInteractable(state.Vitals->PlayerAlive && !flying);
    // In flight the whole button is covered, whatever the cooldown, to match its disabled state.
    const float covered = flying ? 1 : remaining;
    Show(_rollCooldown, covered > 0.005f);
    _rollCooldown->setFillAmount(covered);
    // At 0.05 seconds or less the text would round to 0.0s, so it is emptied instead.
    if (remaining > 0.05f && !flying)
        ShowTenths(_rollText, remaining);
    else
        _rollText.Set("");
}

void ActionButtons::UpdateAim(const Frame& frame) {
    // Lights up for the toggle as well as for an open scope, so either one is enough.
    _aimDisc->setColor(frame.State.Input->AimToggled || frame.Scoped ? kToggledOn : kWhite);
}

} // namespace lumivex::hud
