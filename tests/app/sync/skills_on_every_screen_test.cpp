/*
 * Checks that a skill, an item or a bot's skill has the same outcome on three clients in one
 * match. Each client obeys the same text commands in Perform, and "look" answers with its battle
 * state as a Screen in JSON. The fixture sends roles and marks to all three, since each process
 * keeps its own copy, then stages the field, lets one client cast and polls all screens. Effects
 * are read from the client that owns the target, while health, buffs and placed things are
 * compared across the screens.
 */
#include "battle/actors/actors_facade.h"
#include "battle/actors/hero_buffs.h"
#include "battle/arena/ground.h"
#include "battle/battle_controller.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/stuck_arrows.h"
#include "battle/skills/bot_skills.h"
#include "battle/skills/item_use.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/touch_input.h"
#include "battle/view/battle_camera.h"
#include "battle/view/view_facade.h"
#include "battle/weapons/weapon_specs.h"
#include "content/occupation.h"
#include "engine/geometry.h"
#include "engine/record.h"
#include "models/effects/vfx_instance.h"
#include "net/cloud/live_room.h"
#include "net/cloud/room_finder.h"
#include "net/cloud_service.h"
#include "progression/game_systems.h"
#include "progression/growth/skill_catalog.h"
#include "progression/growth/skill_ids.h"
#include "tests/support/game_fixture.h"
#include "tests/support/run_until.h"
#include "tests/support/second_client.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <functional>
#include <optional>
#include <ostream>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace lumivex {
namespace {

// Starting at half leaves room in both directions, so that healing shows as well as harm.
constexpr float kMaxHp = 20000, kStartHp = 10000;
// Longer than any wait in a case, so a timer set to this does not run out during one.
constexpr float kForever = 1000;

/// Who stands on the stage. The first four are on the host's side.
enum Role { kHost, kThird, kAllyBot, kCastingBot, kGuest, kEnemyBot, kRoles };
// Indexed by Role, so the names must keep the order of the enum.
constexpr const char* kRoleNames[kRoles]{"the host",        "the third", "the allied bot",
                                         "the casting bot", "the guest", "the enemy's bot"};
// Works by the order of Role: whoever is put before kGuest counts as the host's side.
bool IsOnHostSide(int role) { return role < kGuest; }

/// What a skill or item leaves on the field.
struct Thing {
    std::string Kind;
    // Seen from the client that describes it, so the same trap is allied on one screen and hostile
    // on another.
    bool IsAllied = false;
    // Zero where the kind has no such value: zones have no health, and an arrow's smoke has
    // neither.
    float Life = 0, Hp = 0;
    glm::vec3 Place{0};
};
ENG_RECORD(Thing, Kind, IsAllied, Life, Hp, Place)

/// The stage as one client has it.
struct Screen {
    bool InBattle = false;
    int Team = 0;
    // Sides are relative to the client, so the guest's list differs from the host's. The fixture
    // takes the ids from the host alone.
    std::vector<int> Bots; ///< synced ids: two of the local side, then one of the opponents
    // By role.
    std::vector<float> Hp;
    std::vector<glm::vec3> Places;
    // An empty text stands both for an untouched target and for one that belongs to another
    // client.
    std::vector<std::string> Feels; ///< of those that belong to this client, what has been done to them
    std::vector<std::string> Shows; ///< the buffs that this client shows on them
    std::vector<Thing> Placed;
};
ENG_RECORD(Screen, InBattle, Team, Bots, Hp, Places, Feels, Shows, Placed)

LumivexBattleController& Battle() { return *LumivexBattleController::Instance(); }
LumivexCloudOnlineService& Cloud() { return *LumivexCloudOnlineService::Instance(); }

/// Given by the test: the room slots of the players and the synced ids of the bots, and the places.
std::vector<int> members(kRoles, -1);
// Filled by "mark" on every client before "stage", which moves the actors here and later measures
// pushes from here.
std::vector<glm::vec3> marks(kRoles, eng::kZero);

bool IsBot(int role) { return role == kAllyBot || role == kCastingBot || role == kEnemyBot; }
// Bots are ruled out first, because their synced ids are numbered apart from the room slots and
// could equal one.
bool IsOwnHero(int role) { return !IsBot(role) && members[role] == Cloud().Room().LocalRoomSlotId(); }
// Gives null for an actor this client does not have. The local hero is not looked up here: Look
// and Stage handle him through the battle state.
BotActor* ActorOf(int role) {
    ActorList& actors = *Battle().Staging().Actors;
    return IsBot(role) ? actors.FindSyncedNpc(members[role]) : actors.FindRemotePlayer(members[role]);
}

// Gives one word for each effect, or an empty text for an untouched target, which EverybodyIsReady
// relies on. The margin of 30 keeps small changes out: 10020 is nothing yet, 10031 is "healed" and
// 9969 is "hurt".
std::string Feeling(float hp, bool shielded, bool fast, bool slowed, bool pushed) {
    std::string felt;
    if (hp > kStartHp + 30) felt += "healed ";
    if (hp < kStartHp - 30) felt += "hurt ";
    if (shielded) felt += "shielded ";
    if (fast) felt += "fast ";
    if (slowed) felt += "slowed ";
    if (pushed) felt += "pushed ";
    return felt;
}

// These words are what the Look of a BuffCase is searched for, so both must change together.
std::string Buffs(bool shielded, bool fast, bool hidden, bool raging) {
    std::string shown;
    if (shielded) shown += "shielded ";
    if (fast) shown += "fast ";
    if (hidden) shown += "hidden ";
    if (raging) shown += "raging ";
    return shown;
}

std::vector<Thing> DescribePlaced(const BattleState& state) {
    const BattleField& field = *state.Field;
    std::vector<Thing> things;
    const auto add = [&](const char* kind, BattleTeam team, float life, float hp, const glm::vec3& place) {
        things.push_back({kind, team == BattleTeam::Local, life, hp, place});
    };
    // A trap is tested first, then gas; whatever is neither counts as a bottle.
    for (const DeployablePtr& each : field.Deployables) {
        add(each->IsTrap       ? "trap"
            : each->IsGasCloud ? "gas"
                               : "bottle",
            each->OwnerTeam, each->Life, each->Hp, each->Go->position());
    }
    for (const ActiveMagneticFieldZone& zone : field.MagneticFieldZones)
        add("magnetic field", zone.OwnerTeam, zone.Remaining, 0, zone.Center);
    // Smoke is reported as allied whoever made it, which is why the test of sides leaves out kinds
    // that begin with "smoke".
    for (const ActiveSmokeCoverZone& zone : field.SmokeCoverZones)
        add("smoke", BattleTeam::Local, zone.Remaining, 0, zone.Center);
    // The smoke of an arrow is found by the name of its effect in the view's tree, so renaming
    // that effect would make it vanish from the description. BattleRoot must exist, which Describe
    // checks first.
    for (const auto& effect : state.Match->BattleRoot->getAllInSubtree<PdeVfxInstance>(true)) {
        if (effect->object().name().find("guardian_smoke_arrow") != std::string::npos)
            add("smoke of an arrow", BattleTeam::Local, 0, 0, effect->object().position());
    }
    return things;
}

// Adds exactly one entry to each of the four lists, even for a missing actor, so that an index
// stays a role. Describe must therefore call it for all roles in order.
void Look(Screen& screen, int role) {
    const BattleState& state = Battle().State();
    // Height is ignored, and up to 0.6 from the mark counts as standing still.
    const auto isPushed = [&](const glm::vec3& position) {
        return eng::flatDistance(position, marks[role]) > 0.6f;
    };
    if (IsOwnHero(role)) {
        const HeroStatus& status = *state.Status;
        const glm::vec3 position = state.Body->Position();
        screen.Hp.push_back(state.Vitals->PlayerHp);
        screen.Places.push_back(position);
        // Either of the two slowing timers is enough to count as slowed.
        screen.Feels.push_back(Feeling(
            state.Vitals->PlayerHp, state.Vitals->PlayerShield > 0, status.SpeedBoostTimer > 0,
            std::max(status.PlayerSlowTimer, status.PlayerMagneticSlowTimer) > 0, isPushed(position)));
        screen.Shows.push_back(Buffs(state.Vitals->PlayerShield > 0, status.SpeedBoostTimer > 0,
                                     status.StealthTimer > 0, status.OverdriveTimer > 0));
        return;
    }
    // A missing actor is given zero health and the origin as its place, so a stage can't pass as
    // ready without it.
    const BotActor* actor = ActorOf(role);
    screen.Hp.push_back(actor ? actor->Hp : 0);
    screen.Places.push_back(actor ? actor->Root->position() : eng::kZero);
    // Only the host speaks for the bots. Heroes of other players are left to their own clients, so
    // their entry here stays empty.
    const bool isOwn = actor && IsBot(role) && Cloud().Room().IsLocalPlayerAuthoritativeRoomHost();
    screen.Feels.push_back(isOwn ? Feeling(actor->Hp, actor->HasShield(), actor->SpeedTimer > 0,
                                           std::max(actor->AegisSlowTimer, actor->MagneticSlowTimer) > 0,
                                           isPushed(actor->Root->position()))
                                 : "");
    // The shield of an actor run elsewhere may be known here only by its aura, so either sign
    // counts.
    screen.Shows.push_back(actor
                               ? Buffs(actor->HasShield() || actor->RemoteShieldAuraGo, actor->SpeedTimer > 0,
                                       actor->StealthTimer > 0, actor->OverdriveTimer > 0)
                               : "");
}

std::string Describe() {
    const BattleState& state = Battle().State();
    Screen screen{.InBattle = GameDriver::screen() == ScreenState::Battle,
                  .Team = static_cast<int>(Cloud().Room().LocalRoomTeam())};
    // Outside a battle the lists stay empty, so whoever reads them by role has to wait for
    // InBattle first.
    if (!screen.InBattle || !state.Match->BattleRoot) return eng::toJson(screen);
    screen.Placed = DescribePlaced(state);
    // Each pass takes the first bot of its team that is not in the list yet. With local bots 4 and
    // 7, the first pass takes 4, the second skips it and takes 7, and the third takes an opponent.
    for (const BattleTeam team : {BattleTeam::Local, BattleTeam::Local, BattleTeam::Opponents}) {
        for (const BotActor& actor : *state.Actors) {
            if (actor.IsRemoteOnlinePlayer || actor.Team != team ||
                std::ranges::count(screen.Bots, actor.SyncedNpcId) > 0)
                continue;
            screen.Bots.push_back(actor.SyncedNpcId);
            break;
        }
    }
    for (int role = 0; role < kRoles; ++role) Look(screen, role);
    return eng::toJson(screen);
}

/// A bot that does nothing but stand.
void Hold(BotActor& bot) {
    // Attacks, dodges and weapon changes are put off beyond the end of the case.
    bot.SpurtWindupTimer = bot.FireTimer = bot.BotDodgeRollCd = bot.BotWeaponSwapCd = kForever;
    // A burst already begun would go on in spite of the timers.
    bot.BurstShotsRemaining = 0;
    bot.SkillCds = {kForever, kForever};
    // Speed left from the last case would carry the bot off his mark and look like a push.
    bot.BlastKnockbackVel = bot.SmoothedHorizVel = bot.SmoothedMoveInput = eng::kZero;
    // A bot that died in the last case has to stand again, and without protection, or he could not
    // be hurt.
    bot.Alive = true;
    bot.SpawnProtection = 0;
}

/// Everybody stands on his mark, with half of his health unless he is unhurt, and nothing is left of the last
/// case.
void Stage(bool unhurt) {
    // Current health is 10000 either way and only the maximum differs: 10000 of 10000 when unhurt,
    // otherwise 10000 of 20000. The readiness check can so use one number for both.
    const float maxHp = unhurt ? kStartHp : kMaxHp;
    BattleState& state = Battle().Staging();
    // The objects are destroyed before the lists are cleared, since the lists are how they are
    // reached here.
    for (const DeployablePtr& placed : state.Field->Deployables) eng::destroy(placed->Go);
    state.Field->Deployables.clear();
    for (const auto& zone : state.Field->MagneticFieldZones) eng::destroy(zone.RootGo);
    state.Field->MagneticFieldZones.clear();
    for (const auto& zone : state.Field->SmokeCoverZones) eng::destroy(zone.RootGo);
    state.Field->SmokeCoverZones.clear();
    Battle().Ordnance().ResetForMatch();
    // Takes off the boss skill that an earlier case may have equipped, so that it has no part in
    // this one.
    LumivexGameSystems::Instance()->EquippedBossSkillIndex = -1;
    Battle().Actors().Buffs().EndAllOnDeath();
    state.Vitals->PlayerMaxHp = maxHp;
    state.Vitals->PlayerHp = kStartHp;
    state.Vitals->PlayerSpawnProtection = 0;
    state.Match->PreMatchCountdownRemaining = 0;
    state.Motion->BlastKnockbackVel = state.Motion->SmoothedHorizVel = eng::kZero;
    state.Aim->Yaw = state.Aim->Pitch = state.Motion->CharacterBodyYaw = 0;
    // Bots are placed and healed by the host alone. The other clients clear what they show and
    // wait for his values to arrive.
    const bool isHost = Cloud().Room().IsLocalPlayerAuthoritativeRoomHost();
    for (BotActor& actor : *state.Actors) {
        actor.EndPoison();
        actor.ShieldHp = actor.ShieldTimer = actor.SpeedTimer = actor.OverdriveTimer = 0;
        // A hidden actor keeps a last moment of stealth, so it runs out in the game's own update
        // instead of being cut off here: 5 becomes 0.001, while 0 stays 0.
        actor.StealthTimer = std::min(actor.StealthTimer, 0.001f);
        actor.AegisSlowTimer = actor.MagneticSlowTimer = 0;
        if (!isHost || actor.IsRemoteOnlinePlayer) continue;
        Hold(actor);
        // The room has five bots but only three have roles. The others are sent to a base, away
        // from the marks. This needs "roles" to have been given before.
        if (std::ranges::count(members, actor.SyncedNpcId) == 0)
            actor.Root->setPosition(state.Arena->RedBasePos);
    }
    for (int role = 0; role < kRoles; ++role) {
        // Each client moves its own hero, so "stage" has to reach all three.
        if (IsOwnHero(role)) Teleport(*state.Body->PlayerGo, state.Body->PlayerCc, marks[role]);
        if (!isHost || !IsBot(role)) continue;
        // Not checked for null: the host must know every bot that has a role.
        BotActor& bot = *ActorOf(role);
        bot.MaxHp = maxHp;
        bot.Hp = kStartHp;
        bot.Root->setPositionAndRotation(marks[role], eng::kIdentity);
    }
}

void CastAsHero(int skillId) {
    BattleState& state = Battle().Staging();
    LumivexGameSystems& player = *LumivexGameSystems::Instance();
    // The id must be one that the catalog knows, as the result is used unchecked.
    const Occupation occupation = FindSkillDef(skillId)->Occupation;
    state.Setup->SelectedOccupation = occupation;
    // The skill is learnt, put into the first slot of its occupation and freed of its cooldown,
    // whatever the player had there before.
    player.SkillLevelsById[skillId] = 3;
    player.EquippedActiveSkills[occupation][0] = skillId;
    state.Loadout->SkillCooldowns[0] = 0;
    // Nothing is queued for this one. It gets stored damage to pass on, and the game's own update
    // does the rest.
    if (skillId == kSkillTransfer) {
        state.Status->StoredTransferDmg = 1000;
        return;
    }
    // Dash and the arrow rain are given a weapon to go with them, knives for the one and a bow for
    // the other.
    if (skillId == kSkillDash)
        state.Loadout->WeaponSlots[1] = CreateSlotFromSpec({}, "mesh/weapon/knives_01/rv1_lod0");
    if (skillId == kSkillArrowRain)
        state.Loadout->WeaponSlots[1] = CreateSlotFromSpec({}, "mesh/weapon/bow_01/rv1_lod0");
    // Zero is the slot filled above. The cast itself happens when the game next reads its input,
    // not in this call.
    state.Input->SkillQueued = 0;
}

// Runs in the process of the client it is meant for. Arguments are read with at(), so a command
// that is too short throws instead of reading past its end. Only "look" and "create" have an
// answer; the others return an empty text.
std::string Perform(const std::vector<std::string>& command) {
    const std::string& verb = command.at(0);
    const auto number = [&](std::size_t index) { return std::stoi(command.at(index)); };
    BattleState& state = Battle().Staging();
    if (verb == "look") return Describe();
    if (verb == "create") {
        const RoomCreateRequest request{.roomName = "Kỹ năng",
                                        .category = "practice",
                                        .engineMode = GameMode::TeamBattle,
                                        .mapIndex = FindMapIndexByCode("LEVEL13").value(),
                                        .maxPlayers = 8,
                                        .botCount = 5};
        return Await(Cloud().Finder().CreateOnlineRoomAsync(request)).roomId;
    }
    if (verb == "join") {
        if (!Await(Cloud().Room().ConnectRoomWebSocketAsync(command.at(1), "practice", GameMode::TeamBattle,
                                                            0, "")))
            throw std::runtime_error("the room refused");
    } else if (verb == "start") {
        Cloud().Room().SendRoomStartMatchAsync(-1, "", GameMode::Any);
    } else if (verb == "roles") {
        // The verb is at index 0, so the number for a role is one further along.
        for (int role = 0; role < kRoles; ++role) members[role] = number(role + 1);
    } else if (verb == "mark") {
        // The two numbers are x and z. Each client adds them to its own arena's centre and finds
        // the ground there.
        const glm::vec3 offset(std::stof(command.at(2)), 0, std::stof(command.at(3)));
        marks[number(1)] = SnapGroundLocal(state, state.Arena->CaptureCenter + offset, state.Arena->FloorY,
                                           kFreeGroundSearch);
    } else if (verb == "stage") {
        Stage(number(1) != 0);
    } else if (verb == "cast") {
        CastAsHero(number(1));
    } else if (verb == "learnAegis") {
        LumivexGameSystems::Instance()->SkillLevelsById[kSkillHealingAegis] = number(1);
    } else if (verb == "gas") {
        Battle().Ordnance().Placed().SpawnGasPoisonCloud(state.Body->Position(), 100, BattleTeam::Local,
                                                         true);
    } else if (verb == "throw") {
        // The camera is updated at once, because the throw follows in this same call and would
        // otherwise meet the view of the last frame.
        state.Aim->Pitch = 50;
        Battle().View().Camera().UpdateCamera(1);
        Battle().Skills().Items().ThrowTacticalGrenadeModel(command.at(1));
    } else if (verb == "smokeArrow") {
        // The arrow lands nine metres along z, the way the caster looks after staging.
        Battle().Ordnance().Arrows().SpawnEmbeddedSurfaceArrow(
            {.HitPos = state.Body->Position() + eng::kForward * 9.0f}, {.BlastRadius = 5,
                                                                        .SmokeArrowSkillLv = 3,
                                                                        .OwnerTeam = BattleTeam::Local,
                                                                        .IsFromLocalPlayer = true});
    } else if (verb == "bossSkill") {
        LumivexGameSystems& player = *LumivexGameSystems::Instance();
        player.EquippedBossSkillIndex = number(1);
        player.BossSkillLevels[number(1)] = 3;
        // This leaves the caster 4000 of 20000. He reads as "hurt" himself, which spoils nothing,
        // as Play does not judge the caster.
        state.Vitals->PlayerHp = 0.2f * kMaxHp;
    } else if (verb == "breakBarrier") {
        // With so little time left, the armed barrier's shield runs out almost at once in the
        // game's own update.
        state.Status->BossBarrierArmed = true;
        state.Status->ShieldTimer = 0.01f;
    } else if (verb == "botCast") {
        // Sent to the host only, as the bots are his.
        BotActor& bot = *ActorOf(kCastingBot);
        bot.Occupation = Occupation{number(1)};
        // Nobody stands as far away as an assassin dashes.
        const eng::Ref<eng::Object> target = eng::Object::create("Target");
        // The target is a bare object straight ahead of the bot, and it exists only for the length
        // of the call.
        target->setPosition(bot.Root->position() + bot.Root->forward() * std::stof(command.at(3)));
        Battle().Skills().OfBots().CastBotClassSkill(bot, number(2), target);
        eng::destroy(target);
    } else if (verb == "hitPlaced") {
        // Works on a copy, since a hit that destroys a thing may take it out of the field's list
        // during the loop.
        const std::vector<DeployablePtr> placed = state.Field->Deployables;
        for (const DeployablePtr& each : placed)
            Battle().Ordnance().Placed().DamageDeployable(each, number(1), true, each->Go->position());
    } else {
        throw std::invalid_argument("unknown command " + verb);
    }
    return "";
}
[[maybe_unused]] const bool kOffered = SecondClient::offer("perform", Perform);

/// What is done to those around the caster.
struct SkillCase {
    // More than a label: Play raises the aegis skill for the name "StrengthenedBeacon".
    const char* Name;
    std::vector<std::string> Command; ///< of the caster, or of the host for his bot
    // One of the words that Feeling writes, searched for as part of the text.
    const char* Effect;
    // Allies and Enemies mean all of them, OneAlly means exactly one, and SomeEnemies means at
    // least one.
    enum Targets { Allies, Enemies, OneAlly, SomeEnemies } On;
    // Stages everybody at full health instead of half.
    bool OnUnhurt = false;
};

std::vector<std::string> Skill(int id) { return {"cast", std::to_string(id)}; }
std::vector<std::string> BossSkill(int index) { return {"bossSkill", std::to_string(index)}; }
/// With a target that many metres ahead.
std::vector<std::string> OfBot(Occupation occupation, int slot, int target = 2) {
    // The order is the one "botCast" reads: occupation, slot, then distance.
    return {"botCast", std::to_string(NumberOf(occupation)), std::to_string(slot), std::to_string(target)};
}
// The distance chooses between cases that share a slot: a guardian's slot 1 gives a shockwave at 2
// metres and a healing bottle at 9.
constexpr int kFar = 9;

// A skill with two effects has two rows, since a case looks for one word only. The trap, for
// instance, is cast once for "hurt" and once for "slowed".
const SkillCase kOfPlayers[]{
    {"Cure", Skill(kSkillCure), "healed", SkillCase::Allies},
    {"Shockwave", Skill(kSkillShockwave), "pushed", SkillCase::Enemies},
    {"HealingBeacon", Skill(kSkillHealingBeacon), "healed", SkillCase::Allies},
    {"StrengthenedBeacon", Skill(kSkillHealingBeacon), "slowed", SkillCase::Enemies},
    {"ArrowVolley", Skill(kSkillArrowRain), "hurt", SkillCase::SomeEnemies},
    {"Shield", Skill(kSkillShield), "shielded", SkillCase::Allies},
    {"SpeedBoost", Skill(kSkillGallop), "fast", SkillCase::Allies},
    {"Transfer", Skill(kSkillTransfer), "hurt", SkillCase::Enemies},
    {"Dash", Skill(kSkillDash), "hurt", SkillCase::Enemies},
    {"Trap", Skill(kSkillTrap), "hurt", SkillCase::Enemies},
    {"SlowingTrap", Skill(kSkillTrap), "slowed", SkillCase::Enemies},
    {"Conduction", Skill(kSkillConduction), "healed", SkillCase::OneAlly},
    {"Overreaction", Skill(kSkillOverreaction), "hurt", SkillCase::Enemies},
    {"OverreactionOnUnhurt", Skill(kSkillOverreaction), "hurt", SkillCase::Enemies, true},
    {"GasCloud", {"gas"}, "hurt", SkillCase::Enemies},
    {"MagneticField", {"throw", "grenade_93"}, "slowed", SkillCase::Enemies},
    {"BurningAura", BossSkill(kBossSkillFire), "hurt", SkillCase::Enemies},
    {"RegenerationField", BossSkill(kBossSkillLightning), "healed", SkillCase::Allies},
    {"AcceleratingField", BossSkill(kBossSkillLightning), "fast", SkillCase::Allies},
    {"BreakingBarrier", {"breakBarrier"}, "hurt", SkillCase::Enemies},
};
// Cast on the host's client by the casting bot, so allies here are the host's side.
const SkillCase kOfBots[]{
    {"GroupHeal", OfBot(Occupation::Guardian, 0), "healed", SkillCase::Allies},
    {"Shockwave", OfBot(Occupation::Guardian, 1), "pushed", SkillCase::Enemies},
    {"HealingBottle", OfBot(Occupation::Guardian, 1, kFar), "healed", SkillCase::Allies},
    {"Trap", OfBot(Occupation::Assassin, 1), "hurt", SkillCase::Enemies},
    {"SlowingTrap", OfBot(Occupation::Assassin, 1), "slowed", SkillCase::Enemies},
    {"Dash", OfBot(Occupation::Assassin, 1, kFar), "hurt", SkillCase::SomeEnemies},
    {"Conduction", OfBot(Occupation::Chemist, 0), "healed", SkillCase::Allies},
};

/// What everybody sees on the caster.
struct BuffCase {
    // A word from Buffs, looked for on the caster as every client shows him.
    const char* Look;
    int SkillId;
    std::vector<std::string> OfBot;
};
const BuffCase kBuffs[]{
    {"shielded", kSkillShield, OfBot(Occupation::Gunner, 0)},
    {"fast", kSkillGallop, OfBot(Occupation::Gunner, 1)},
    {"hidden", kSkillStealth, OfBot(Occupation::Assassin, 0)},
    {"raging", kSkillOverreaction, OfBot(Occupation::Chemist, 1)},
};

/// What stays on the field.
struct ThingCase {
    // Must be spelt exactly as DescribePlaced writes it.
    const char* Kind;
    std::vector<std::string> OfPlayer, OfBot; ///< empty where bots have none
};
const ThingCase kThings[]{
    {"trap", Skill(kSkillTrap), OfBot(Occupation::Assassin, 1)},
    {"bottle", Skill(kSkillHealingBeacon), OfBot(Occupation::Guardian, 1, kFar)},
    {"gas", {"gas"}, {}},
    {"magnetic field", {"throw", "grenade_93"}, {}},
    {"smoke", {"throw", "grenade_92"}, {}},
    {"smoke of an arrow", {"smokeArrow"}, {}},
};

/// The host and the third client are one side, the guest is the other. The guest is this process.
class SkillsOnEveryScreen : public GameTest, public testing::WithParamInterface<Role> {
protected:
    // Room messages arrive late in all these tests, so the clients have to come to agree despite
    // the delay.
    SkillsOnEveryScreen() { service.DelayRoomMessages(200); }
    const Role caster = GetParam();

    void SetUp() override {
        enterLobby("binh");
        _host.enterLobby("anna");
        _third.enterLobby("chi");
        const std::string roomId = Do(kHost, {"create"});
        // Joining in this order gives the host slot 1, the guest 2 and the third client 3, which
        // the ids below depend on.
        for (const int player : {kHost, kGuest, kThird}) Do(player, {"join", roomId});
        Do(kHost, {"start"});
        ASSERT_TRUE(Soon([&] { return Of(kHost).InBattle && Of(kGuest).InBattle && Of(kThird).InBattle; }));
        // The groups of allies and enemies rest on the host and the third client being on one
        // team.
        ASSERT_EQ(Of(kHost).Team, Of(kThird).Team);
        ASSERT_TRUE(Soon([&] { return Of(kHost).Bots.size() == 3; }));
        // Copied, as the next poll overwrites the screens.
        const std::vector<int> bots = Of(kHost).Bots;
        // The slots are given in the order of joining.
        const int ids[kRoles]{1, 3, bots[0], bots[1], 2, bots[2]};
        // The first word is the verb, and the ids follow in the order of Role.
        std::vector<std::string> roles{"roles"};
        for (const int member : ids) roles.push_back(std::to_string(member));
        All(roles);
    }

    // The guest's commands run directly in this process, the others' in theirs. Roles of heroes
    // serve as player numbers; bots are not valid here.
    std::string Do(int player, const std::vector<std::string>& command) {
        if (player == kGuest) return Perform(command);
        return (player == kHost ? _host : _third).call("perform", command);
    }
    void All(const std::vector<std::string>& command) {
        for (const int player : {kHost, kThird, kGuest}) Do(player, command);
    }
    // A bot has no client of his own, so his commands go to the host.
    void Cast(const std::vector<std::string>& command) { Do(IsBot(caster) ? kHost : caster, command); }
    // Holds the last look only. It changes when Soon polls, not when a command is sent.
    const Screen& Of(int player) const { return _screens[player]; }

    // Every poll asks all three clients before it tests the condition, so the condition sees looks
    // taken close together. Each screen is emptied first, so that nothing of the last look
    // remains.
    testing::AssertionResult Soon(const std::function<bool()>& holds, double maxSeconds = 30) {
        const auto look = [&] {
            for (const int player : {kHost, kThird, kGuest}) {
                _screens[player] = {};
                eng::json::readValue(eng::json::Document(Do(player, {"look"})).root(), _screens[player]);
            }
            return holds();
        };
        if (runUntil(look, maxSeconds)) return testing::AssertionSuccess();
        return testing::AssertionFailure()
               << "host  " << eng::toJson(Of(kHost)) << "\nthird " << eng::toJson(Of(kThird)) << "\nguest "
               << eng::toJson(Of(kGuest));
    }

    /// The caster looks along z, his enemies before him.
    void Stage(bool unhurt = false) {
        // All clients need every mark, since a push is measured by whichever of them owns the
        // target.
        const auto place = [&](int role, const glm::vec2& at) {
            All({"mark", std::to_string(role), std::to_string(at.x), std::to_string(at.y)});
        };
        // Three places each are enough. With the guest casting there is one ally and three
        // enemies; with the casting bot there are three allies and two enemies; with the host, two
        // and two.
        const glm::vec2 beside[]{{-2, -0.3f}, {2, -0.3f}, {-3, -1}},
            before[]{{-0.6f, 2.1f}, {0.6f, 2.1f}, {0, 2.5f}};
        int ally = 0, enemy = 0;
        for (int role = 0; role < kRoles; ++role) {
            if (role == caster)
                place(role, {0, 0});
            else if (role == kCastingBot)
                place(role, {0, -14});
            else if (IsOnHostSide(role) == IsOnHostSide(caster))
                place(role, beside[ally++]);
            else
                place(role, before[enemy++]);
        }
        // Tried up to three times, six seconds each, and only the third failure ends the case.
        const auto stage = [&] {
            All({"stage", unhurt ? "1" : "0"});
            return Soon([&] { return EverybodyIsReady(); }, 6);
        };
        // A hit of the last case may still be under way.
        if (!stage() && !stage()) ASSERT_TRUE(stage());
    }

    // Places are compared with the host's screen and not with the marks. That everybody is near
    // his mark follows from the empty Feels, which would otherwise say "pushed". The lists are
    // full only in battle, which SetUp waits for.
    bool EverybodyIsReady() const {
        for (int role = 0; role < kRoles; ++role) {
            for (const int player : {kHost, kThird, kGuest}) {
                if (std::abs(Of(player).Hp[role] - kStartHp) > 1 ||
                    eng::flatDistance(Of(player).Places[role], Of(kHost).Places[role]) > 0.1f ||
                    !Of(player).Feels[role].empty() || !Of(player).Shows[role].empty())
                    return false;
            }
        }
        return true;
    }

    // Asks the client that owns the target, as the others leave this entry empty. Being shown as
    // hurt elsewhere is left to ScreensAgree.
    bool Feels(int role, const char* effect) const {
        return Of(IsBot(role) ? kHost : role).Feels[role].find(effect) != std::string::npos;
    }
    bool EverybodySees(const std::function<bool(const Screen&)>& holds) const {
        return holds(Of(kHost)) && holds(Of(kThird)) && holds(Of(kGuest));
    }

    // The host's health is the measure for both others, with 2 points to spare for rounding and
    // timing.
    bool ScreensAgree() const {
        for (int role = 0; role < kRoles; ++role) {
            for (const int player : {kThird, kGuest}) {
                if (std::abs(Of(player).Hp[role] - Of(kHost).Hp[role]) > 2) return false;
            }
        }
        return true;
    }

    void Play(const SkillCase& skill) {
        SCOPED_TRACE(skill.Name);
        // Sent for every case, so that the level raised for one beacon does not last into the
        // next.
        All({"learnAegis", std::string_view(skill.Name) == "StrengthenedBeacon" ? "5" : "0"});
        ASSERT_NO_FATAL_FAILURE(Stage(skill.OnUnhurt));
        // With the guest casting at enemies, the targets are the host, the third client and the
        // allied bot, and the enemy's bot must stay untouched.
        const bool onAllies = skill.On == SkillCase::Allies || skill.On == SkillCase::OneAlly;
        std::vector<int> targets, others;
        for (int role = 0; role < kRoles; ++role) {
            if (role == caster || role == kCastingBot) continue;
            const bool isAlly = IsOnHostSide(role) == IsOnHostSide(caster);
            (isAlly == onAllies ? targets : others).push_back(role);
        }
        Cast(skill.Command);
        const auto isReached = [&](int role) { return Feels(role, skill.Effect); };
        const auto areReached = [&] {
            const auto count = std::ranges::count_if(targets, isReached);
            // Exactly one: a conduction that reaches two allies fails as surely as one that
            // reaches none.
            if (skill.On == SkillCase::OneAlly) return count == 1;
            return skill.On == SkillCase::SomeEnemies ? count > 0 : count == std::ssize(targets);
        };
        EXPECT_TRUE(Soon(areReached, 12)) << "not " << skill.Effect;
        EXPECT_TRUE(Soon([&] { return ScreensAgree(); }, 12)) << "the screens show different health";
        // Asked again after the screens agree, because a second ally could have been reached since
        // the first count.
        EXPECT_TRUE(skill.On != SkillCase::OneAlly || areReached()) << "too many are " << skill.Effect;
        // Checked last, so that an effect on the wrong side has had the time of both waits to
        // show.
        for (const int role : others) EXPECT_FALSE(isReached(role)) << kRoleNames[role] << " too";
    }

private:
    SecondClient _host{service.Url()}, _third{service.Url()};
    // Indexed by role, hence the full size, though only the places of the three players are
    // filled.
    std::array<Screen, kRoles> _screens;
};

TEST_P(SkillsOnEveryScreen, DoTheSameToABotAnAllyAndAnEnemy) {
    // The tables differ in length and so in type. As spans they can stand on both sides of the
    // choice below.
    const std::span<const SkillCase> ofBots(kOfBots), ofPlayers(kOfPlayers);
    for (const SkillCase& skill : IsBot(caster) ? ofBots : ofPlayers) Play(skill);
}

TEST_P(SkillsOnEveryScreen, ShowOnTheCaster) {
    for (const BuffCase& buff : kBuffs) {
        SCOPED_TRACE(buff.Look);
        ASSERT_NO_FATAL_FAILURE(Stage());
        Cast(IsBot(caster) ? buff.OfBot : Skill(buff.SkillId));
        EXPECT_TRUE(Soon(
            [&] {
                // The caster's buff must be visible to himself, to his side and to his opponents
                // in the same poll.
                return EverybodySees([&](const Screen& screen) {
                    return screen.Shows[caster].find(buff.Look) != std::string::npos;
                });
            },
            5));
    }
}

TEST_P(SkillsOnEveryScreen, LeaveTheSameOnTheFieldWhichAnybodyCanShootDown) {
    for (const ThingCase& thing : kThings) {
        // Gas, grenades and smoke arrows have no bot command, so the bot passes over them.
        if (IsBot(caster) && thing.OfBot.empty()) continue;
        SCOPED_TRACE(thing.Kind);
        ASSERT_NO_FATAL_FAILURE(Stage());
        Cast(IsBot(caster) ? thing.OfBot : thing.OfPlayer);
        // There must be exactly one thing on each screen. Remaining life may differ by less than a
        // second's worth, since the news travels late, but health must be equal.
        const auto isLikeOnHost = [&](const Screen& screen) {
            if (screen.Placed.size() != 1 || Of(kHost).Placed.size() != 1) return false;
            const Thing &here = screen.Placed[0], &there = Of(kHost).Placed[0];
            return here.Kind == thing.Kind && std::abs(here.Life - there.Life) < 1 && here.Hp == there.Hp &&
                   eng::flatDistance(here.Place, there.Place) < 0.6f;
        };
        EXPECT_TRUE(Soon([&] { return EverybodySees(isLikeOnHost); }, 5));
        for (const int player : {kHost, kThird, kGuest}) {
            // A screen without exactly one thing passes here, as the check above has already
            // failed for it.
            const bool isAllied = IsOnHostSide(player) == IsOnHostSide(caster);
            EXPECT_TRUE(Of(player).Placed.size() != 1 || std::string_view(thing.Kind).starts_with("smoke") ||
                        Of(player).Placed[0].IsAllied == isAllied)
                << kRoleNames[player];
        }
        // What has no health can't be shot down, so the case ends here.
        if (Of(kHost).Placed.empty() || Of(kHost).Placed[0].Hp == 0) continue;
        // Once the host shoots, once another guest.
        const int enemy = IsOnHostSide(caster)                     ? kGuest
                          : thing.Kind == std::string_view("trap") ? kHost
                                                                   : kThird;
        // Taken before the shot, so the expected rest does not depend on how fast the hit arrives:
        // 300 would have to become 200 on every screen.
        const float left = Of(kHost).Placed[0].Hp - 100;
        Do(enemy, {"hitPlaced", "100"});
        EXPECT_TRUE(Soon(
            [&] {
                return EverybodySees([&](const Screen& screen) {
                    return screen.Placed.size() == 1 && screen.Placed[0].Hp == left;
                });
            },
            5));
        // The second hit is far larger and has to remove the thing from all screens, this time
        // within a second.
        Do(enemy, {"hitPlaced", "5000"});
        EXPECT_TRUE(Soon(
            [&] { return EverybodySees([](const Screen& screen) { return screen.Placed.empty(); }); }, 1));
    }
}

std::string CasterName(const testing::TestParamInfo<Role>& info) {
    // In the order of Role. The name becomes part of the test's name, so a role added to the list
    // below needs a proper one here first.
    constexpr const char* kNames[kRoles]{"TheHost", "AFriendOfHis", "", "ABot", "AnOpponent"};
    return kNames[info.param];
}
// One caster for each way an effect can travel: from the host, from another client on his side,
// from an opponent, and from a bot that the host runs.
INSTANTIATE_TEST_SUITE_P(CastBy, SkillsOnEveryScreen, testing::Values(kHost, kThird, kGuest, kCastingBot),
                         CasterName);

} // namespace
} // namespace lumivex
