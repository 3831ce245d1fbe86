#pragma once

#include "ui/hud/action_buttons.h"
#include "ui/hud/control_registry.h"
#include "ui/hud/gesture_popup.h"
#include "ui/hud/hit_feedback.h"
#include "ui/hud/hotbar.h"
#include "ui/hud/kill_feed.h"
#include "ui/hud/match_notices.h"
#include "ui/hud/minimap.h"
#include "ui/hud/move_controls.h"
#include "ui/hud/objective_bars.h"
#include "ui/hud/overhead_layer.h"
#include "ui/hud/park_overlay.h"
#include "ui/hud/pause_menu.h"
#include "ui/hud/reticle.h"
#include "ui/hud/scope_overlay.h"
#include "ui/hud/settlement.h"
#include "ui/hud/skill_buttons.h"
#include "ui/hud/status_strips.h"
#include "ui/hud/tab_scoreboard.h"
#include "ui/hud/top_scoreboard.h"
#include "ui/hud/tutorial_banner.h"
#include "ui/hud/utility_buttons.h"
#include "ui/hud/vital_box.h"
#include "ui/hud/vote_kick_banner.h"
#include "ui/hud/weapon_wheel.h"
#include "ui/mobile_ui_manager.h"

namespace lumivex::hud {

/// Every widget group of the HUD. Each builds and updates its own widgets and calls no other group.
struct Groups {
    explicit Groups(MobileUIManager& ui)
        : Map(ui.Toasts()), Pause(ui.Rooms()), Tutorial(Controls), Result(ui.SessionRoutines(), ui.Toasts()),
          Park(ui, Controls), Gestures(ui) {}

    HudControlRegistry Controls;

    // What the match shows.
    OverheadLayer Overhead;
    TopScoreboard TopScore;
    ObjectiveBars Objectives;
    MatchNotices Notices;
    KillFeed Kills;
    KillBanner Medal;
    Minimap Map;
    PassiveStrip Passives;
    BuffStrip Buffs;
    StatusLine Status;
    VitalBox Vitals;
    ScopeOverlay Scope;
    Reticle Sight;
    HitFeedback Hits;

    // What the thumbs operate.
    MoveControls Movement;
    ActionButtons Actions;
    SkillButtons Skills;
    Hotbar Slots;
    WeaponWheel Wheel;
    UtilityButtons Utilities;
    VoiceControls Voice;

    // What covers the battle.
    VoteKickBanner Vote;
    PauseMenu Pause;
    TutorialBanner Tutorial;
    TabScoreboard Scoreboard;
    Settlement Result;
    ParkOverlay Park;
    GesturePopup Gestures;
};

} // namespace lumivex::hud
