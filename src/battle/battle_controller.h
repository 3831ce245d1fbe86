#pragma once

#include "content/occupation.h"
#include "engine/object.h"

#include <memory>

namespace eng {
class Random;
}

namespace lumivex {

struct BattleEvents;
struct BattleOutside;
struct BattleState;
struct MatchSetup;
struct MobileTouchInputState;
class ActorsFacade;
class BotsFacade;
class CombatFacade;
class EffectsFacade;
class FeedsFacade;
class MatchFacade;
class ModesFacade;
class OrdnanceFacade;
class PlayerFacade;
class ShowroomFacade;
class SkillsFacade;
class ViewFacade;
class WeaponsFacade;

/// The running match, and the lobby's showroom between matches. It holds the shared state and one facade per
/// folder: `LumivexBattleController::Instance()->Weapons().Slots().SwitchToWeaponSlot(…)`.
class LumivexBattleController final : public eng::Component {
public:
    /// The rules draw from the game's own generator where none is given.
    explicit LumivexBattleController(eng::Random* random = nullptr);
    ~LumivexBattleController() override;

    /// None before the start and after the end of the game.
    static LumivexBattleController* Instance();

    void wake() override;
    void start() override;
    void update() override;
    void lateUpdate() override;
    void destroyedNow() override;

    const BattleState& State() const;
    /// What the lobby chooses for the next match.
    MatchSetup& Setup();
    MobileTouchInputState& Input();
    BattleEvents& Events();
    BattleOutside& Outside();
    /// For tests and staging only.
    BattleState& Staging();

    /// Sets up the cameras and the lobby's stage, and selects the start map. It may be called again.
    void EnsureCameraAndShowroom();
    /// Builds the match that `Setup()` describes, also while another one runs.
    void StartBattle();
    /// Selects the tutorial's map and starts its course.
    void StartNoviceTutorialBattle();
    /// Returns to the lobby without the tutorial's reward.
    void SkipNoviceTutorial();
    /// Leaves a running match and shows the lobby's stage.
    void EnterShowroomMode();
    /// Selects a class with its card, weapons and skills.
    void ApplyOccupationDefaults(Occupation occupation);
    /// Call between two accounts. Chosen are the start map and its mode again; the class and its card follow
    /// the player's state.
    void ForgetChoices();
    /// The index wraps both ways.
    void SelectMapByIndex(int index);
    void SetPaused(bool paused);

    EffectsFacade& Effects();
    ViewFacade& View();
    ShowroomFacade& Showroom();
    ActorsFacade& Actors();
    CombatFacade& Combat();
    OrdnanceFacade& Ordnance();
    WeaponsFacade& Weapons();
    SkillsFacade& Skills();
    ModesFacade& Modes();
    PlayerFacade& Player();
    BotsFacade& Bots();
    FeedsFacade& Feeds();
    MatchFacade& Match();

private:
    struct Folders;
    std::unique_ptr<Folders> _folders;
};

} // namespace lumivex
