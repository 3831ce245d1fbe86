#pragma once

#include "battle/battle_controller.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "content/data_manager.h"
#include "content/game_mode.h"
#include "content/teams.h"
#include "engine/clock.h"
#include "engine/physics.h"
#include "engine/random.h"
#include "engine/store.h"
#include "progression/game_systems.h"
#include "tests/support/preferences_in_memory.h"
#include "tests/support/temp_folder.h"

#include <cmath>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

/// The map that stands for "no file at all": the match then plays on a flat floor of 112 by 112 m.
inline constexpr std::string_view kFlatFloor = "";

struct MatchOptions {
    std::string_view Map = kStartMapCode; ///< a map's code, or `kFlatFloor`
    GameMode Mode = GameMode::TeamBattle;
    lumivex::Occupation Occupation = lumivex::Occupation::Guardian;
    int Bots = -1;             ///< -1 fills the room, 0 leaves the hero alone
    int Players = 0;           ///< the room's size; 0 takes the mode's own
    bool SkipCountdown = true; ///< also ends the hero's spawn protection
};

/// The content store, a fresh player and the battle, stepped with a fixed frame time and a seed:
///
///     BattleMatch match;
///     match.Start({.Map = kFlatFloor, .Bots = 0});
///     match.Input().JoystickMove = {0, 1};
///     match.Run(2);
///
/// It draws nothing, unless a platform runs already: make it inside a `PictureTest` for pictures. Its
/// destructor clears the whole scene. Benchmarks use it too.
class BattleMatch {
public:
    struct Kill {
        std::string Killer, Victim;
        BattleTeam Team = BattleTeam::Opponents;
        std::string Icon;
        bool operator==(const Kill&) const = default;
    };

    explicit BattleMatch(std::uint64_t seed = 1, float frameSeconds = 0.05f) : _random(seed) {
        eng::files::setFolders(_data.path(), LUMIVEX_PACKAGE);
        eng::resources::refresh();
        SetFrameTime(frameSeconds);
        const eng::Ref<eng::Object> root = eng::Object::create("Game");
        root->add<LumivexDataManager>();
        root->add<LumivexGameSystems>();
        _battle = root->add<LumivexBattleController>(&_random);
        Listen(_battle->Events());
        eng::runFrame();
    }
    ~BattleMatch() {
        eng::clearScene();
        eng::clocks::fixFrameTime(0);
    }

    LumivexBattleController& Battle() { return *_battle; }
    BattleState& State() { return _battle->Staging(); }
    MobileTouchInputState& Input() { return _battle->Input(); }
    static LumivexGameSystems& Player() { return *LumivexGameSystems::Instance(); }

    /// Throws for a map code that the content store doesn't know.
    void Select(const MatchOptions& options) {
        MatchSetup& setup = _battle->Setup();
        if (options.Occupation != setup.SelectedOccupation)
            _battle->ApplyOccupationDefaults(options.Occupation);
        if (options.Map == kFlatFloor) {
            setup.SelectedMapIndex = -1;
            setup.SelectedMapSceneId = "mesh/nowhere";
        } else {
            _battle->SelectMapByIndex(FindMapIndexByCode(options.Map).value());
        }
        setup.SelectedGameMode = options.Mode;
        setup.CustomPracticeBotCount = options.Bots;
        setup.CustomPracticeRoomMaxPlayers = options.Players;
    }

    void Start(const MatchOptions& options = {}) {
        Select(options);
        Kills.clear();
        Toasts.clear();
        Won.reset();
        _battle->StartBattle();
        if (!options.SkipCountdown) return;
        State().Match->PreMatchCountdownRemaining = 0;
        State().Vitals->PlayerSpawnProtection = 0;
    }

    void SetFrameTime(float seconds) {
        _frameSeconds = seconds;
        eng::clocks::fixFrameTime(seconds);
    }
    float FrameSeconds() const { return _frameSeconds; }
    void Frames(int count = 1) {
        for (int frame = 0; frame < count; ++frame) eng::runFrame();
    }
    void Run(float seconds) { Frames(FramesIn(seconds)); }
    /// Asks before every frame. False when the time ran out first.
    bool RunUntil(const std::function<bool()>& done, float maxSeconds) {
        for (int left = FramesIn(maxSeconds); left > 0 && !done(); --left) eng::runFrame();
        return done();
    }
    bool RunToEnd(float maxSeconds = 620) {
        return RunUntil([this] { return Won.has_value(); }, maxSeconds);
    }

    glm::vec3 HeroPosition() { return State().Body->Position(); }
    /// Moves the hero and turns it and its view.
    void PlaceHero(const glm::vec3& position, float yaw = 0, float pitch = 0) {
        BattleState& state = State();
        state.Body->PlayerGo->setPositionAndRotation(position, eng::euler(0, yaw, 0));
        state.Aim->Yaw = state.Motion->CharacterBodyYaw = yaw;
        state.Aim->Pitch = pitch;
        state.Aim->SmoothedCamPivotY = state.Motion->AirbornePeakY = position.y;
    }
    /// Makes the hero's damage deterministic: no critical hits, no variance.
    void MakeDamageExact() {
        State().Probes->DebugForceCritRollMode = CritRollMode::Never;
        State().Probes->DebugForceVarianceCenterMode = true;
    }
    /// A solid box in the match's scene.
    eng::Ref<eng::Object> AddBox(const glm::vec3& center, const glm::vec3& size,
                                 std::string_view name = "Box") {
        const eng::Ref<eng::Object> box = eng::createShape(eng::Shape::Cube, name, State().Match->BattleRoot);
        box->setPosition(center);
        box->setLocalScale(size);
        return box;
    }

    // What the battle has announced since the start.
    std::vector<Kill> Kills;
    std::vector<std::string> Toasts;
    std::optional<bool> Won;

private:
    int FramesIn(float seconds) const { return static_cast<int>(std::lround(seconds / _frameSeconds)); }

    void Listen(BattleEvents& events) {
        using Text = const std::string&;
        _subscriptions.push_back(
            events.OnKillFeed.subscribe([this](Text killer, Text victim, BattleTeam team, Text icon) {
                Kills.push_back({killer, victim, team, icon});
            }));
        _subscriptions.push_back(
            events.OnSupplyPickupToast.subscribe([this](Text text) { Toasts.push_back(text); }));
        _subscriptions.push_back(events.OnMatchFinished.subscribe([this](bool won) { Won = won; }));
    }

    TempFolder _data;
    PreferencesInMemory _preferences;
    eng::Random _random;
    float _frameSeconds = 0;
    eng::Ref<LumivexBattleController> _battle;
    std::vector<eng::Subscription> _subscriptions;
};

} // namespace lumivex
