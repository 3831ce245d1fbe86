/*
 * Builds the battle screen's tree of widgets, then feeds its groups from the running battle. The
 * build fills `_groups`, sets `_panel` and hooks the events. From then on `UpdateBattleHudLive`
 * pushes the battle's state into the groups, while event handlers deal with hits, kills, weapon
 * switches and the end of a match. `_panel` doubles as the sign that the widgets exist. The
 * handlers hold references into `_groups`, so subscriptions have to go before the groups are
 * replaced.
 */
#include "ui/hud/battle_hud.h"

#include "battle/battle_controller.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/view/graphics_tier.h"
#include "battle/view/view_facade.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "progression/game_systems.h"
#include "settings/player_settings.h"
#include "ui/hud/hud_groups.h"
#include "ui/hud/weapon_readout.h"
#include "ui/shell/frame_rate_watch.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/root_canvas.h"
#include "ui/shell/safe_area_fit.h"
#include "ui/shell/toast_stack.h"
#include "ui/widgets/ui_cues.h"

#include <string>
#include <utility>

namespace lumivex {

using eng::Object;

namespace {

constexpr int kWheelStyle = 0; ///< of `LumivexSettings::WeaponSwitcherStyle`

/// True in every frame on a capable device, and once per interval on a low quality tier.
bool IsDue(float& timer, float dt, float interval) {
    constexpr int kLowestUnthrottledTier = 2;
    if (LumivexSettings::Instance().EffectiveQualityTier() >= kLowestUnthrottledTier) return true;
    timer += dt;
    if (timer < interval) return false;
    // The excess over the interval is dropped, so the period is a whole number of frames: with an
    // interval of 0.05 and frames of 0.02 the timer reads 0.02, 0.04, 0.06, and the work is due in
    // every third frame.
    timer = 0;
    return true;
}

} // namespace

// The groups exist from here on, before any widget does, so `Groups()` and `Controls()` can return
// references at any time.
BattleHud::BattleHud(MobileUIManager& ui) : _ui(ui), _groups(std::make_unique<hud::Groups>(ui)) {}
BattleHud::~BattleHud() {
    // Without a panel there is nothing to unhook either, since `HookEvents` stops before it
    // subscribes.
    if (_panel) RemoveWidgets();
}

// Cuts the callbacks before it destroys the widgets they reach. The groups themselves stay; a
// rebuild has to replace them afterwards, as they still refer to the old widgets.
void BattleHud::RemoveWidgets() {
    _subscriptions.clear();
    _ui.Toasts().KillBannerShown = _ui.Toasts().TopBannerShown = nullptr;
    // At once, since the widgets call the groups.
    eng::destroyNow(_panel);
    // Overlays placed in the full-bleed rectangle are not children of the panel, so they need
    // their own removal. Where there is no such rectangle, `BuildOverlays` put them in the panel
    // and they went with it.
    if (const eng::Ref<eng::Rectangle> fullBleed = _ui.Root().BattleFullBleedFx()) {
        for (const eng::Ref<Object>& overlay : fullBleed->object().children()) eng::destroy(overlay);
    }
}

eng::Ref<Object> BattleHud::BuildBattleHudScreen(Object& safeArea) {
    if (_panel) {
        RemoveWidgets();
        _groups = std::make_unique<hud::Groups>(_ui);
        // The new groups have not been hidden for the scope. Were the flag still true,
        // `SwitchScopeLayout` would see no change in a scoped frame and leave them on screen.
        _lastScopedHudSuppressed = false;
    }
    const eng::Ref<Object> panel = hud::AddGroup("BattleHudScreen", &safeArea);
    BuildControls(*panel);
    RaiseControlsAbovePanels();
    BuildOverlays(*panel);
    // Set only now, so that whatever checks `_panel` does nothing while the tree is half built.
    // The next two calls check it too and must come after.
    _panel = panel;
    HookEvents();
    AlignBattleReticleToPhysicalScreenCenter();
    if (LumivexBattleController* battle = LumivexBattleController::Instance())
        _groups->TopScore.SyncTopScoreboardForMode(hud::Frame(*battle, 0));
    return _panel;
}

void BattleHud::BuildControls(Object& panel) {
    hud::Groups& g = *_groups;
    // The battle's weapon-switched event refreshes the cards.
    const auto selectWeapon = [](int slot) {
        // The battle is looked up at each press instead of being captured, because the widgets can
        // be built without one and can outlast it.
        if (auto* battle = LumivexBattleController::Instance())
            battle->Weapons().Slots().SwitchToWeaponSlot(slot, true);
    };
    const auto cycleWeapon = [] {
        if (auto* battle = LumivexBattleController::Instance()) battle->Weapons().Slots().CycleNextWeapon();
    };
    const auto toggleScoreboard = [&g] {
        g.Scoreboard.TogglePinned();
        PlayUiTab();
    };
    const auto toggleGestures = [&g] {
        PlayUiClick();
        g.Gestures.ToggleOriginalGesturePopup();
    };

    g.Overhead.InitializeOverheadAndDamagePools(panel);
    g.Movement.BuildSwipeZone(panel);
    g.Scope.Build(panel);
    g.Notices.BuildShieldGuardTag(panel);
    g.TopScore.Build(panel, g.Controls);
    g.Objectives.Build(panel);
    g.Map.BuildRadar(panel, g.Controls);
    g.Utilities.Build(panel, g.Controls, {[&g] { g.Pause.Open(); }, toggleScoreboard, toggleGestures});
    g.Passives.Build(panel, g.Controls);
    g.Kills.Build(panel);
    g.Status.Build(panel);
    g.Buffs.Build(panel);
    g.Voice.Build(panel, g.Controls);
    g.Actions.BuildLeftFire(panel, g.Controls);
    g.Notices.BuildCountdown(panel);
    g.Sight.Build(panel);
    g.Hits.BuildHitMarker(panel);
    g.Medal.Build(panel);
    g.Notices.BuildOutOfBoundsWarning(panel);
    // The predicate reads the groups when it is called, so it also covers the wheel and the vote
    // banner, which are built further down.
    g.Movement.BuildJoystick(panel, g.Controls, [this](glm::vec2 point) {
        return IsScreenPointOverAnyBattleActionControl(point);
    });
    g.Vitals.Build(panel, g.Controls);
    g.Slots.Build(panel, g.Controls, selectWeapon);
    g.Wheel.Build(panel, cycleWeapon, selectWeapon);
    // Has to come before the skills, which are built inside the cluster: `Cluster()` dereferences
    // a member that is null until then.
    g.Actions.BuildRightCluster(panel, g.Controls, cycleWeapon);
    g.Skills.Build(g.Actions.Cluster(), g.Controls);
    g.Vote.Build(panel);
}

// Settles the final order among siblings. Each raised widget goes above those raised before it, so
// the sequence of calls matters and the vote banner ends on top. What `BuildOverlays` adds later
// lies higher still.
void BattleHud::RaiseControlsAbovePanels() {
    hud::Groups& g = *_groups;
    // The result of `Find` is dereferenced at once, so a key used here must have been registered
    // by `BuildControls`.
    const auto raise = [&](std::string_view key) { g.Controls.Find(key)->Rect->object().moveToLast(); };
    g.Scope.Root().moveToLast();
    g.Objectives.BossBar().moveToLast();
    g.Movement.JoystickZone().moveToLast();
    for (const std::string_view key :
         {"radar", "mic", "spk", "cfg", "pause", "preview", "tabkd", "report", "emote"})
        raise(key);
    g.Slots.Root().moveToLast();
    g.Wheel.Root().moveToLast();
    raise("leftfire");
    // Takes the skill buttons along, since they are children of the cluster.
    g.Actions.Cluster().moveToLast();
    g.Objectives.InteractButton().moveToLast();
    g.Kills.Raise();
    g.Vote.Root().moveToLast();
}

void BattleHud::BuildOverlays(Object& panel) {
    hud::Groups& g = *_groups;
    const eng::Ref<eng::Rectangle> fullBleed = _ui.Root().BattleFullBleedFx();
    g.Hits.BuildOverlays(panel, fullBleed ? fullBleed->object() : panel);
    g.Notices.BuildRespawnOverlay(panel);
    // Whoever is dead may leave, too.
    g.Controls.Find("pause")->Rect->object().moveToLast();
    g.Pause.Build(panel);
    g.Tutorial.Build(panel);
    g.Result.BuildMatchSettlementCardFlipOverlay(
        panel, {[&g] { g.Scoreboard.TogglePinned(); }, [this] { ReturnToLobby(); }});
    // Above the settlement, from which it can be opened.
    g.Scoreboard.BuildTabScoreboardOverlay(panel);
    g.Map.BuildFullTacticalMapOverlay(panel);
}

// Can be called again at any time, for example for a new battle: it drops the old subscriptions
// first, so no handler runs twice. Without a battle it still hooks the settings and the shell.
void BattleHud::HookEvents() {
    _subscriptions.clear();
    if (!_panel) return;
    hud::Groups& g = *_groups;
    if (LumivexBattleController* battle = LumivexBattleController::Instance()) HookBattleEvents(*battle);
    if (LumivexGameSystems* player = LumivexGameSystems::Instance()) {
        // Changes made on other screens are skipped here, because `Enter` syncs the items anyway.
        _subscriptions.push_back(player->OnSystemsChanged.subscribe([this, &g] {
            if (_ui.Screen() == ScreenState::Battle) g.Slots.SyncItems();
        }));
    }
    _subscriptions.push_back(
        LumivexSettings::Instance().OnSettingsChanged.subscribe([this] { ApplySettingsToHud(); }));
    _subscriptions.push_back(_ui.Modals().Closing.subscribe([this] { CloseOriginalGesturePopup(); }));
    // A refit can change both the screen size that the layout scales to and the anchors from which
    // the reticle's centre is computed.
    _subscriptions.push_back(_ui.SafeArea().Refitted.subscribe([this] {
        ApplyResponsiveHudLayout();
        AlignBattleReticleToPhysicalScreenCenter();
    }));
    _ui.Toasts().KillBannerShown = [&g] { return g.Medal.IsShown(); };
    _ui.Toasts().TopBannerShown = [&g] { return g.Objectives.IsTopBarShown() || g.Tutorial.IsShown(); };
}

void BattleHud::HookBattleEvents(LumivexBattleController& battle) {
    using Text = const std::string&;
    hud::Groups& g = *_groups;
    BattleEvents& events = battle.Events();
    // The state lives as long as the events that it holds.
    const BattleState& state = battle.State();
    // Keeps each subscription in `_subscriptions`; clearing that list is what disconnects the
    // battle's handlers.
    const auto on = [this](auto& event, auto handler) {
        _subscriptions.push_back(event.subscribe(std::move(handler)));
    };
    on(events.OnKillFeed, [&g](Text killer, Text victim, BattleTeam team, Text icon) {
        g.Kills.HandleKillFeed(killer, victim, team, icon);
    });
    on(events.OnKillStreakBanner, [&g](int streak) { g.Medal.HandleKillStreak(streak); });
    on(events.OnKillBannerDetailed,
       [&g](const KillBannerEvent& kill) { g.Medal.HandleKillBannerDetailed(kill); });
    on(events.OnHitTarget, [&g](int damage, bool critical) { g.Hits.HandleHitTarget(damage, critical); });
    on(events.OnDamageDealt3D, [&g, &state](glm::vec3 point, int damage, bool critical, bool) {
        g.Overhead.SpawnFloatingDamagePopup(state, point, damage, critical);
    });
    on(events.OnPlayerDamagedDirectional, [&g, &state](const std::optional<glm::vec3>& attacker) {
        g.Hits.HandlePlayerDamagedDirectional(state, attacker);
    });
    on(events.OnPlayerDamaged, [&g, &state] { g.Hits.HandlePlayerDamaged(state); });
    // Closes the scoreboard, the enlarged map and the gesture popup first, so that none of them
    // stays open over the settlement.
    on(events.OnMatchFinished, [&g, &state](bool win) {
        g.Scoreboard.SetPinned(false);
        g.Map.ToggleMinimapZoom(false);
        g.Gestures.CloseOriginalGesturePopup();
        g.Result.HandleMatchFinished(state, win);
    });
    // The slot and the name are ignored, as the sync reads the weapons afresh from the battle's
    // state.
    on(events.OnWeaponSwitched, [this](int, Text) { SyncBattleSkillIconsAndWeaponCards(); });
    // This callback is stored in the battle and not in `_subscriptions`, so it tests its reference
    // to the UI manager before it touches `this`.
    battle.Outside().CrosshairScreenPoint = [this, ui = eng::Ref<MobileUIManager>(&_ui)] {
        return ui ? TryGetCrosshairScreenPoint() : std::nullopt;
    };
}

void BattleHud::ReleaseFireButtons() {
    if (_panel) _groups->Actions.ReleaseFire();
}

void BattleHud::Enter() {
    if (!_panel) return;
    hud::Groups& g = *_groups;
    // Must precede the sync below, which reaches the park overlay through
    // `SyncTopScoreboardForMode`.
    g.Park.ForgetPlayers();
    AlignBattleReticleToPhysicalScreenCenter();
    ApplySettingsToHud();
    SyncBattleSkillIconsAndWeaponCards();
    g.Map.ToggleMinimapZoom(false);
    g.Result.Hide();
    g.Pause.Close();
    g.Notices.HideAll();
    g.Scoreboard.SetPinned(false);
    g.Medal.Hide();
    g.Kills.Clear();
    g.Hits.Reset();
    g.Status.Invalidate();
    // Fills the widgets at once instead of in the next frame. With a `dt` of 0 the low-tier timers
    // do not advance.
    UpdateBattleHudLive(0);
    // The room may have ended the match before the HUD was shown.
    const LumivexBattleController* battle = LumivexBattleController::Instance();
    // Comes last, because `Result.Hide` above would otherwise take the settlement away again.
    if (battle && battle->State().Match->IsMatchEnded)
        g.Result.HandleMatchFinished(battle->State(), battle->State().Match->HasWon);
}

void BattleHud::UpdateBattleHudLive(float dt) {
    LumivexBattleController* battle = LumivexBattleController::Instance();
    if (!_panel || !battle) return;
    hud::Groups& g = *_groups;
    // One frame and one weapon readout are made per update and shared by the groups, so they all
    // show the same moment.
    const hud::Frame frame(*battle, dt);
    const hud::WeaponReadout weapon(frame);
    const BattleState& state = frame.State;

    SyncTopScoreboardForMode(frame);
    g.Utilities.Update(state);
    g.Actions.UpdateDetonate(state);
    g.Notices.UpdateCountdown(state);
    g.Vitals.UpdateHealth(state);
    g.Vitals.UpdateShield(frame);
    g.Sight.UpdateArcs(state, weapon);
    g.Vitals.UpdateReload(weapon);
    g.Sight.UpdateReloadBanner(frame, weapon, g.Scoreboard.IsShown());
    g.Wheel.Update(weapon);
    g.Slots.UpdateWeapons(frame);
    g.Slots.UpdateItems(frame);
    g.Voice.Update();
    SwitchScopeLayout(frame.Scoped);
    g.Scope.UpdateScope(frame);
    g.Sight.UpdateCrosshair(frame);
    g.Scope.UpdateArcSight(frame);
    g.Notices.UpdateShieldGuardTag(frame);
    g.Actions.UpdateWing(state);
    g.Tutorial.Update(state);
    g.Objectives.UpdateBossBar(frame);
    g.Objectives.UpdateFlagStrip(state);
    g.Objectives.UpdateTreasureLine(state);
    g.Objectives.UpdateInteractButton(state);
    g.Objectives.UpdateChannelBar(state);
    g.Buffs.Update(frame);
    g.Skills.Update(frame);
    g.Actions.UpdateRoll(state);
    // On a low tier the strip is refreshed at most ten times a second, and the radar below at most
    // twenty.
    if (IsDue(_lowEndPassiveStripTimer, dt, 0.1f)) g.Passives.RefreshPassiveUnderMapStrip(frame);
    g.Vote.UpdateVoteKickHudBanner(frame);
    g.Actions.UpdateAim(frame);
    g.Slots.RefreshWeaponSlotHighlights();
    g.Notices.UpdateRespawnOverlay(state);
    // Checked in each frame, so a medal raised by an event while the player is dead does not stay.
    if (!state.Vitals->PlayerAlive) g.Medal.Hide();
    g.Hits.UpdateHitMarker(dt);
    g.Hits.UpdateDirectionalHitOverlayVisuals(dt);
    // The full-bleed effects lie outside the panel, so the pause menu and the settlement do not
    // simply cover them; they are switched off instead.
    const bool covered = g.Pause.IsShown() || g.Result.IsShown();
    if (const eng::Ref<eng::Rectangle> fullBleed = _ui.Root().BattleFullBleedFx())
        hud::Show(fullBleed, _ui.Screen() == ScreenState::Battle && !covered);
    g.Hits.UpdateConcussion(state, covered);
    g.Medal.Update(dt);
    g.Kills.Update(dt);
    g.Notices.UpdateOutOfBoundsWarning(state);
    g.Scoreboard.Update(*battle);
    g.Status.Update(frame, _ui.FrameRate().Fps());
    if (IsDue(_lowEndRadarStepTimer, dt, 0.05f)) g.Map.UpdateRadarBlips(*battle);
    g.Overhead.UpdateOverheadAndDamagePools(frame);
}

// Dereferences `_panel`, so callers check it first. When the park overlay reports true, the
// controls are laid out again before the score is synced.
void BattleHud::SyncTopScoreboardForMode(const hud::Frame& frame) {
    if (_groups->Park.SyncV512InParkSocialHudOverlay(*_panel, frame)) ApplyResponsiveHudLayout();
    _groups->TopScore.SyncTopScoreboardForMode(frame);
}

void BattleHud::SwitchScopeLayout(bool scoped) {
    // Stores the new value and goes on only if it differs from the old one. The flag has to be
    // written before the layout below, which reads it to choose the scoped layout and to hide the
    // wheel.
    if (std::exchange(_lastScopedHudSuppressed, scoped) == scoped) return;
    hud::Groups& g = *_groups;
    // The weapon wheel is left out because its visibility also depends on style and mode;
    // `RefreshWeaponSwitcherHudStyle` decides it during the layout.
    for (Object* group : {&g.Buffs.Root(), &g.TopScore.Root(), &g.Vitals.Root(), &g.Slots.Root(),
                          &g.Map.Radar(), &g.Passives.Root()})
        group->setActive(!scoped);
    ApplyResponsiveHudLayout();
}

// Each group that is synced is also updated with a frame of zero length, so the cards are right
// immediately and no animation time passes. The layout follows the syncs, since they may change
// what is on screen.
void BattleHud::SyncBattleSkillIconsAndWeaponCards() {
    LumivexBattleController* battle = LumivexBattleController::Instance();
    if (!_panel || !battle) return;
    hud::Groups& g = *_groups;
    const hud::Frame frame(*battle, 0);
    g.Overhead.ClearFloatingDamagePopups();
    g.Slots.SyncWeapons(frame.State);
    g.Slots.UpdateWeapons(frame);
    g.Wheel.SyncWeapons(frame.State);
    g.Slots.SyncItems();
    g.Slots.UpdateItems(frame);
    g.Skills.Update(frame);
    g.Passives.RefreshPassiveUnderMapStrip(frame);
    g.Map.SyncMapArt(frame.State);
    SyncTopScoreboardForMode(frame);
    ApplyResponsiveHudLayout();
    g.Slots.RefreshWeaponSlotHighlights();
}

void BattleHud::ApplySettingsToHud() {
    if (!_panel) return;
    // Works without a battle too, so layout settings take effect anywhere; only the graphics tier
    // needs one.
    ApplyResponsiveHudLayout();
    if (auto* battle = LumivexBattleController::Instance())
        battle->View().Tier().ApplyEffectiveBattleGraphicsTier();
}

void BattleHud::ApplyResponsiveHudLayout() {
    const glm::ivec2 screen = _ui.SafeArea().GetEffectiveScreenSize();
    // A screen without area gives nothing to scale to, so the last layout is kept.
    if (!_panel || screen.x < 1 || screen.y < 1) return;
    hud::Groups& g = *_groups;
    const LumivexSettings& settings = LumivexSettings::Instance();
    const HudScales scales(screen, settings);
    // Places and scales the controls, so it must run before `AdoptLayout` on the action buttons,
    // which expects them in their final place.
    g.Controls.ApplyUserLayouts(scales, settings, _lastScopedHudSuppressed);
    g.Movement.ConfigureJoystick(settings.JoystickFloating);
    RefreshWeaponSwitcherHudStyle();
    g.Actions.AdoptLayout(scales.Cluster);
    g.Kills.AdoptLayout(_panel->rectangle()->size().y, scales.Cluster,
                        settings.WeaponSwitcherStyle == kWheelStyle);
}

void BattleHud::RefreshWeaponSwitcherHudStyle() {
    const bool wheel = LumivexSettings::Instance().WeaponSwitcherStyle == kWheelStyle;
    const LumivexBattleController* battle = LumivexBattleController::Instance();
    // The wheel is hidden while scoped and in the park mode, whatever the style. Without a battle
    // only the scope counts.
    const bool suppressed = _lastScopedHudSuppressed || (battle && IsSocialParkMode(*battle->State().Setup));
    _groups->Wheel.Root().setActive(wheel && !suppressed);
    // Learns only the style. Hiding the slots while scoped is the work of `SwitchScopeLayout`.
    _groups->Slots.AdoptLayout(wheel);
}

void BattleHud::AlignBattleReticleToPhysicalScreenCenter() {
    if (!_panel) return;
    const eng::Rectangle& safeArea = *_ui.Root().SafeAreaRect();
    // Expresses the screen's centre as a fraction of the safe area. For a centre of 0.5 and
    // anchors from 0.1 to 1 this gives 0.4 / 0.9 = 0.444, left of the area's own middle. The lower
    // bound of 0.001 avoids a division by zero for a collapsed area.
    const glm::vec2 center =
        (hud::kCenter - safeArea.anchorMin()) / glm::max(safeArea.anchorMax() - safeArea.anchorMin(), 0.001f);
    _groups->Sight.AlignTo(center);
    _groups->Hits.AlignTo(center);
    _groups->Scope.AlignTo(center);
}

bool BattleHud::IsScreenPointOverAnyBattleActionControl(const glm::vec2& screenPos) const {
    if (!_panel) return false;
    const hud::Groups& g = *_groups;
    // A hidden widget does not count, even if only a parent is hidden. The margin widens the
    // rectangle, so that a near miss still belongs to the button.
    const auto isOver = [&](const Object& widget, float margin) {
        return widget.activeInHierarchy() &&
               RectContainsScreenPointWithPadding(widget.rectangle(), screenPos, margin);
    };
    return g.Controls.IsScreenPointOverAction(screenPos) || isOver(g.Wheel.Root(), 12) ||
           isOver(g.Objectives.InteractButton(), 8) || isOver(g.Vote.Root(), 6);
}

std::optional<glm::vec2> BattleHud::TryGetCrosshairScreenPoint() const {
    if (!_panel || _ui.Screen() != ScreenState::Battle) return std::nullopt;
    // Converted to float before halving, so an odd size keeps its half: 1081 pixels give 540.5.
    return glm::vec2(_ui.SafeArea().GetEffectiveScreenSize()) / 2.0f;
}

void BattleHud::ReturnToLobby() {
    _groups->Scoreboard.SetPinned(false);
    _groups->Result.Hide();
    // Without a battle there is no showroom to enter, but the lobby is still shown.
    if (LumivexBattleController* battle = LumivexBattleController::Instance()) battle->EnterShowroomMode();
    ShowScreen(ScreenState::Lobby);
}

void BattleHud::ToggleOriginalGesturePopup() { _groups->Gestures.ToggleOriginalGesturePopup(); }
void BattleHud::CloseOriginalGesturePopup() { _groups->Gestures.CloseOriginalGesturePopup(); }

// The reference is good only until the next `BuildBattleHudScreen`, which replaces the groups and
// the registry in them.
const HudControlRegistry& BattleHud::Controls() const { return _groups->Controls; }
eng::Ref<eng::Sprite> BattleHud::WeaponSlotIcon(int slot) const {
    return _panel ? _groups->Slots.WeaponIcon(slot) : nullptr;
}
eng::Ref<eng::Sprite> BattleHud::ItemSlotIcon(int slot) const {
    return _panel ? _groups->Slots.ItemIcon(slot) : nullptr;
}

} // namespace lumivex
