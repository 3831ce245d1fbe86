/*
 * Plays one battle in two processes, has somebody act in it and compares what the two screens have
 * shown. Commands are lists of strings that Stage carries out in the process that receives them;
 * the guest's process is this one. A Watcher in each process collects new effects, stuck arrows
 * and action clips frame by frame, and its Screen comes back as JSON. ExpectTheSame keeps the
 * order that makes this work: stand, come to rest, watch, act, then poll until nothing is left to
 * explode and neither screen has something that the other lacks.
 */
#include "battle/arena/ground.h"
#include "battle/battle_controller.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/explosion_kind.h"
#include "battle/effects/visible_actions.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/ordnance/stuck_arrows.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/weapons/firing.h"
#include "battle/weapons/weapon_specs.h"
#include "battle/weapons/weapons_facade.h"
#include "content/game_mode.h"
#include "engine/geometry.h"
#include "engine/record.h"
#include "models/animation/skeleton_animator.h"
#include "models/effects/vfx_instance.h"
#include "net/cloud/live_room.h"
#include "net/cloud_service.h"
#include "tests/support/game_fixture.h"
#include "tests/support/run_until.h"
#include "tests/support/second_client.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

/// Everything that somebody does looks the same on another player's screen: each row of the table of actions,
/// and each kind of projectile from its launch to its explosion.
namespace lumivex {
namespace {

// The numbers travel as text in the commands and index the names in RoleName: {"fire", "2",
// "rpg_02"} is a shot by the bot.
enum Role { kHost, kGuest, kBot };

struct SeenEffect {
    std::string Path;
    bool Follows = false; ///< somebody or something
    glm::vec3 Place{0};   ///< where it began
};
ENG_RECORD(SeenEffect, Path, Follows, Place)

struct Screen {
    // Effects and Clips grow from one "watch" to the next, so an effect that has already ended
    // still counts. Unexploded is counted afresh whenever Seen is called.
    std::vector<SeenEffect> Effects;
    std::vector<std::string> Clips; ///< of whoever acts
    int Unexploded = 0;             ///< what flies, lies or sticks
};
ENG_RECORD(Screen, Effects, Clips, Unexploded)

LumivexBattleController& Battle() { return *LumivexBattleController::Instance(); }

// Finds the same person from either side. In the host's process kHost is the own hero and kGuest
// the remote actor; in the guest's process it is the other way round. A bot is a non-remote actor
// in both. The result is null while there is no such actor.
PdeSkeletonAnimator* AnimatorOf(Role role) {
    const auto& room = LumivexCloudOnlineService::Instance()->Room();
    const bool isHost = room.IsLocalPlayerAuthoritativeRoomHost();
    if (role != kBot && isHost == (role == kHost)) return Battle().State().Body->PlayerAnimator;
    for (BotActor& actor : *Battle().Staging().Actors) {
        if (actor.IsRemoteOnlinePlayer == (role != kBot)) return actor.Animator;
    }
    return nullptr;
}

/// Writes down what begins in each frame.
class Watcher final : public eng::Component {
public:
    static constexpr int lateUpdateOrder = 1000;

    void Begin(Role role) {
        _role = role;
        _known.clear();
        _screen = {};
        // What is there already becomes known now, so lateUpdate reports only what begins after
        // this call. The clip that is running is remembered for the same reason.
        for (const auto& effect : PdeVfxInstance::ActiveInstances())
            if (effect) _known.insert(effect->object().id());
        for (const EmbeddedArrowVisual& arrow : Battle().Ordnance().Arrows().Active())
            _known.insert(arrow.Go.id());
        _lastClip = Clip();
    }
    Screen Seen() const {
        Screen screen = _screen;
        const auto arrows = Battle().Ordnance().Arrows().Active();
        // Arrows marked as decor are left out. They would keep the count above zero for as long as
        // they stick, and ExpectTheSame waits for zero.
        screen.Unexploded =
            static_cast<int>(Battle().Ordnance().Flying().Active().size() +
                             std::ranges::count(arrows, false, &EmbeddedArrowVisual::IsNonExplosiveDecor));
        return screen;
    }
    void lateUpdate() override {
        for (const auto& effect : PdeVfxInstance::ActiveInstances()) {
            // The second value of insert tells whether the id is new, so an effect is written down
            // once, in the first frame that finds it and with the place it has then.
            if (!effect || !_known.insert(effect->object().id()).second) continue;
            const eng::Object& object = effect->object();
            // A parent other than the battle's root means that the effect is attached to something
            // that may move, so Missing won't compare its place.
            _screen.Effects.push_back({.Path = effect->VfxPath,
                                       .Follows = object.parent() != Battle().State().Match->BattleRoot,
                                       .Place = object.position()});
        }
        // Arrows share _known with the effects. Their Follows stays false, so their places are
        // compared.
        for (const EmbeddedArrowVisual& arrow : Battle().Ordnance().Arrows().Active()) {
            if (arrow.Go && _known.insert(arrow.Go->id()).second)
                _screen.Effects.push_back({.Path = "stuck", .Place = arrow.Go->position()});
        }
        // A clip counts when the name changes. The empty name between two actions is remembered
        // too, so the same clip played again after a pause is written down again.
        if (const std::string clip = Clip(); clip != _lastClip) {
            _lastClip = clip;
            // Bots also hop, whatever else they do.
            const bool isHop = clip.find("stdjump") != std::string::npos;
            if (!clip.empty() && !isHop) _screen.Clips.push_back(clip);
        }
    }

private:
    std::string Clip() const {
        const PdeSkeletonAnimator* animator = AnimatorOf(_role);
        return animator ? std::string(animator->ActiveActionClipName()) : "";
    }

    Role _role = kHost;
    std::set<int> _known;
    std::string _lastClip;
    Screen _screen;
};

// Each process places its own hero, the host at x = -2 and the guest at x = 2 from the capture
// centre. Health is refilled every time, so the damage of earlier rounds doesn't add up.
void Stand(Role self) {
    BattleState& state = Battle().Staging();
    const auto place = [&](float x, float z) {
        return SnapGroundLocal(state, state.Arena->CaptureCenter + glm::vec3(x, 0, z), state.Arena->FloorY,
                               kFreeGroundSearch);
    };
    state.Vitals->PlayerHp = state.Vitals->PlayerMaxHp = 60000;
    state.Vitals->PlayerSpawnProtection = state.Match->PreMatchCountdownRemaining = 0;
    Teleport(*state.Body->PlayerGo, state.Body->PlayerCc, place(self == kHost ? -2.0f : 2.0f, 0));
    state.Aim->Yaw = state.Aim->Pitch = state.Motion->CharacterBodyYaw = 0;
    // The bots are run by the host, so the guest has nothing more to prepare.
    if (self != kHost) return;
    constexpr float kForever = 10000;
    for (BotActor& bot : *state.Actors) {
        if (bot.IsRemoteOnlinePlayer) continue;
        // With these timers far off the bot doesn't shoot, roll or change weapons of its own
        // accord. Such a clip or effect would be taken for a part of the action under test.
        bot.SpurtWindupTimer = bot.FireTimer = bot.BotDodgeRollCd = bot.BotWeaponSwapCd = kForever;
        bot.SkillCds = {kForever, kForever};
        bot.SpawnProtection = 0;
        bot.Hp = bot.MaxHp = 60000;
        bot.Root->setPositionAndRotation(place(0, -2), eng::kIdentity);
    }
}

BotActor& Bot() {
    for (BotActor& actor : *Battle().Staging().Actors) {
        if (!actor.IsRemoteOnlinePlayer) return actor;
    }
    throw std::runtime_error("there is no bot");
}

/// The weapon holds one round, so the hero has another one in his hands when the room hears of the shot.
void Fire(Role role, const std::string& weapon) {
    BattleState& state = Battle().Staging();
    const glm::vec3 ahead = eng::kForward * 20.0f + eng::kUp * 4.0f;
    if (role == kBot) {
        BotActor& bot = Bot();
        // The order matters: "grenadelauncher_02" also starts with "grenade", so the launcher has
        // to be asked for first. "crossbow_02" doesn't start with "bow" and falls through to the
        // last kind, the only one launched as not explosive.
        const auto kind = weapon.starts_with("rpg")               ? ExplosionKind::Rocket
                          : weapon.starts_with("grenadelauncher") ? ExplosionKind::LauncherShell
                          : weapon.starts_with("grenade")         ? ExplosionKind::Grenade
                          : weapon.starts_with("bow")             ? ExplosionKind::Bow
                                                                  : ExplosionKind::CrossbowBolt;
        return Battle().Ordnance().Flying().SpawnProjectile(
            {.Kind = kind,
             .Start = bot.Root->position() + eng::kUp * 1.5f + eng::kForward,
             .Velocity = ahead,
             .Gravity = -15,
             .SplashRadius = 3,
             .Damage = 1,
             .OwnerTeam = bot.Team,
             .OwnerName = bot.Name,
             .OwnerBot = bot.Ref(),
             .Explosive = kind != ExplosionKind::CrossbowBolt,
             .ProjectileMeshPath = ProjectileMeshOf(kind, weapon),
             .WeaponModelKey = weapon});
    }
    // The hero shoots through the regular trigger. A new slot with one round and a cleared rocket
    // cooldown keep the previous shot from holding this one back.
    HeroLoadout& loadout = *state.Loadout;
    loadout.ActiveWeaponSlot = 0;
    loadout.WeaponSlots[0] = CreateSlotFromSpec({}, "mesh/weapon/" + weapon + "/rv1_lod0");
    loadout.WeaponSlots[0].CurrentAmmo = 1;
    loadout.SharedRpgFireCooldownTimer = 0;
    Battle().Weapons().Trigger().FireWeapon();
}

// "see" is answered before the role is read, because it has no second word and number(1) would
// throw. "watch" has to come before the first "see", since it creates the watcher. Commands that
// only do something return an empty string.
std::string Stage(const std::vector<std::string>& command) {
    static eng::Ref<Watcher> watcher;
    const std::string& verb = command.at(0);
    const auto number = [&](std::size_t index) { return std::stoi(command.at(index)); };
    if (verb == "see") return eng::toJson(watcher->Seen());
    const auto role = static_cast<Role>(number(1));
    if (verb == "clip") return std::string(AnimatorOf(role)->ActiveActionClipName());
    if (verb == "stand") {
        Stand(role);
    } else if (verb == "watch") {
        if (!watcher) watcher = eng::Object::create("Watcher")->add<Watcher>();
        watcher->Begin(role);
    } else if (verb == "perform") {
        VisibleActions& actions = Battle().Effects().Actions();
        role == kBot ? actions.Perform(Bot(), number(2)) : actions.Perform(number(2));
    } else if (verb == "fire") {
        Fire(role, command.at(2));
    } else {
        throw std::invalid_argument("unknown command " + verb);
    }
    return "";
}
// Initialising this constant registers Stage under the name that ExpectTheSame passes to both
// processes. Nothing needs its value.
[[maybe_unused]] const bool kOffered = SecondClient::offer("stage", Stage);

/// The host and its bot are in the second process.
class ActionsOnEveryScreen : public GameTest, public testing::WithParamInterface<Role> {
protected:
    // With messages 100 milliseconds late the two screens can't agree at once, which is why the
    // tests poll.
    ActionsOnEveryScreen() { service.DelayRoomMessages(100); }

    std::string Host(const char* script, const std::vector<std::string>& command) {
        return _host.call(script, command);
    }
    static std::string Guest(const char* script, const std::vector<std::string>& command) {
        return SecondClient::callHere(script, command);
    }

    void SetUp() override {
        enterLobby("binh");
        _host.enterLobby("anna");
        // The last two words ask for one bot and two players. "create" returns the id of the room,
        // which both clients need for joining before the host can start.
        const std::string roomId = Host(
            "play", {"create", "LEVEL13", std::to_string(static_cast<int>(GameMode::TeamBattle)), "1", "2"});
        Host("play", {"join", roomId});
        Guest("play", {"join", roomId});
        Host("play", {"start"});
        // The screens are checked first, so actors are looked up only when both clients are in
        // battle. For the guest kHost is a remote player, so this also waits until he and the bot
        // have animators here.
        ASSERT_TRUE(runUntil([&] {
            return screen() == ScreenState::Battle && _host.screen() == ScreenState::Battle &&
                   AnimatorOf(kHost) && AnimatorOf(kBot);
        }));
        service.Advance(10);
    }

    static Screen Read(const std::string& json) {
        Screen screen;
        eng::json::readValue(eng::json::Document(json).root(), screen);
        return screen;
    }

    /// What one screen shows and the other doesn't. A trail is on its way when a frame begins, so its place
    /// may differ.
    static std::string Missing(const Screen& here, Screen there) {
        // The other screen is passed as a copy and each match is erased from it, so two equal
        // effects here need two there. Clips are merely looked for: played twice here and once
        // there is no difference.
        std::string missing;
        for (const SeenEffect& effect : here.Effects) {
            // A hero's own aura follows his health.
            if (effect.Path == kFireAuraVfx || effect.Path == kLightningAuraVfx) continue;
            // An effect that stands still has to be within 0.35 of its counterpart: 0.3 apart is a
            // match, 0.4 is reported as missing.
            const auto same = std::ranges::find_if(there.Effects, [&](const SeenEffect& other) {
                return other.Path == effect.Path &&
                       (effect.Follows || glm::distance(other.Place, effect.Place) < 0.35f);
            });
            if (same == there.Effects.end())
                missing += "\n  " + eng::toJson(effect);
            else
                there.Effects.erase(same);
        }
        for (const std::string& clip : here.Clips) {
            if (std::ranges::count(there.Clips, clip) == 0) missing += "\n  clip " + clip;
        }
        return missing;
    }

    /// Whoever has emptied a weapon takes another one at once, and sees his hand glow instead of the shot.
    static void DropWhatIsHisOwn(Screen& screen) {
        // What remains to be compared after a shot are effects placed in the arena itself, such as
        // an explosion, and stuck arrows.
        screen.Clips.clear();
        std::erase_if(screen.Effects, [](const SeenEffect& effect) { return effect.Follows; });
    }

    void ExpectTheSame(const std::vector<std::string>& command, bool isShot = false) {
        SCOPED_TRACE(testing::PrintToString(command));
        const std::string role = std::to_string(GetParam());
        Host("stage", {"stand", std::to_string(kHost)});
        Guest("stage", {"stand", std::to_string(kGuest)});
        // The condition never holds, so this simply lets 0.4 seconds pass in which the new places
        // can reach the other screen.
        ASSERT_FALSE(runUntil([] { return false; }, 0.4));
        // Two actions may have the same clip.
        ASSERT_TRUE(runUntil([&] {
            // The watcher notices a clip by its change of name. If the last action's clip were
            // still running, an equal one from the next action would go unnoticed.
            return Host("stage", {"clip", role}).empty() && Guest("stage", {"clip", role}).empty();
        }));
        // Both have to watch before the command is given, or the first effects would already count
        // as known. The bot's commands go to the host.
        Host("stage", {"watch", role});
        Guest("stage", {"watch", role});
        GetParam() == kGuest ? Guest("stage", command) : Host("stage", command);

        Screen host, guest;
        const auto agree = [&] {
            host = Read(Host("stage", {"see"}));
            guest = Read(Guest("stage", {"see"}));
            if (isShot) DropWhatIsHisOwn(host), DropWhatIsHisOwn(guest);
            // Two empty screens agree as well, so without this the check would pass before the
            // action has begun. The guest's clips needn't be asked about: one that he alone has is
            // found by Missing.
            const bool showSomething = !host.Effects.empty() || !guest.Effects.empty() || !host.Clips.empty();
            return showSomething && host.Unexploded == 0 && guest.Unexploded == 0 &&
                   Missing(host, guest).empty() && Missing(guest, host).empty();
        };
        // host and guest keep the last reading, so a failure lists what differed at the end of the
        // 12 seconds. It doesn't end the test; the loop goes on with the next command.
        const bool agreed = runUntil(agree, 12);
        EXPECT_TRUE(agreed) << "only the host sees" << Missing(host, guest) << "\nonly the guest sees"
                            << Missing(guest, host);
    }

private:
    SecondClient _host{service.Url()};
};

TEST_P(ActionsOnEveryScreen, LookTheSame) {
    for (const int action : VisibleActions::All())
        ExpectTheSame({"perform", std::to_string(GetParam()), std::to_string(action)});
}

TEST_P(ActionsOnEveryScreen, FlyAndExplodeAtTheSamePlace) {
    // One weapon for each kind of projectile that Fire tells apart. The final true removes what
    // the shooter sees differently by design.
    for (const char* weapon : {"rpg_02", "bow_02", "crossbow_02", "grenadelauncher_02", "grenade_01"})
        ExpectTheSame({"fire", std::to_string(GetParam()), weapon}, true);
}

std::string RoleName(const testing::TestParamInfo<Role>& info) {
    // The order has to be that of Role, whose value is the index. The bot's run is called
    // Of/ActionsOnEveryScreen.LookTheSame/ABot.
    constexpr const char* kNames[]{"TheHost", "TheGuest", "ABot"};
    return kNames[info.param];
}
INSTANTIATE_TEST_SUITE_P(Of, ActionsOnEveryScreen, testing::Values(kHost, kGuest, kBot), RoleName);

} // namespace
} // namespace lumivex
