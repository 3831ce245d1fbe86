/*
 * Creates the fighters that the game controls and changes them during a match. CreateBot adds an
 * actor to the battle state, lets BuildModel make the model for its kind, and has AdoptModel tie
 * that model to the actor and the battle scene. Infection goes through the same last step:
 * InfectSurvivor picks a mutant, and ConvertBotToAuthenticMutant destroys the old model and adopts
 * the new one on the same actor. References into the old model, such as sockets and bones, are
 * therefore replaced together in AdoptModel.
 */
#include "battle/actors/actor_factory.h"

#include "avatar/actors/boss_builder.h"
#include "avatar/actors/hero_builder.h"
#include "avatar/actors/mutant_builder.h"
#include "avatar/actors/weapon_mount.h"
#include "battle/actors/actor_kinds.h"
#include "battle/arena/ground.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/props.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/vfx.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/battle_tables.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "content/occupation.h"
#include "content/teams.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <utility>

namespace lumivex {

namespace {

constexpr eng::Color kMutantRingColor{0.28f, 0.96f, 0.34f, 1};
constexpr ActorFittings kBossFittings{.BarHeight = 3.8f, .ShadowDiameter = 2.85f};

/// Keeps a team ring near the ground while its actor jumps or is thrown.
class GroundedRing final : public eng::Component {
public:
    eng::Ref<eng::Object> Shadow;

    void lateUpdate() override {
        constexpr float kAboveFeet = 0.02f, kMaxAboveShadow = 0.115f;
        const eng::Ref<eng::Object> actor = object().parent();
        if (!Shadow || !actor) return;
        glm::vec3 position = actor->position();
        // On the ground the ring lies 0.02 above the feet. With the feet 1.5 above the shadow it
        // stops at 0.115 above the shadow, while still following the actor sideways.
        position.y = std::min(position.y + kAboveFeet, Shadow->position().y + kMaxAboveShadow);
        object().setPosition(position);
    }
};

float StartHp(const BotRequest& request, Occupation occupation) {
    switch (request.Kind) {
    case ActorKind::Boss:
        // Any stage other than 1 and 2 gets the highest value.
        return request.BossStage == 1 ? 22000.0f : request.BossStage == 2 ? 32000.0f : 46000.0f;
    case ActorKind::Minion:
        return 2400;
    case ActorKind::Mutant:
        // These values are for mutants that enter the match as such. Infected survivors get theirs
        // in ConvertBotToAuthenticMutant.
        return IsMotherArchetype(request.MutantArchetype) ? 5400.0f : 3200.0f;
    case ActorKind::Hero:
        break;
    }
    return ClassBaseHp(occupation);
}

float BossScale(BossFamily family, int stage) {
    if (family == BossFamily::LavaLord) return stage <= 1 ? 1.08f : 1.18f;
    // Other families grow by 0.12 with each stage: 1 at stage 1, and 1.24 at stage 3.
    return 1 + 0.12f * static_cast<float>(stage - 1);
}

std::string_view MinionWeapon(int archetype) {
    if (archetype == kMinionKnife) return "knives_sh01";
    // An archetype that isn't known gets the machine gun.
    return archetype == kMinionGrenadier ? "ba03monster_grenade_001" : "ba01monster_machinegun";
}

eng::Ref<eng::Object> FindSocket(const BotActor& actor, const eng::Object* weaponBone,
                                 std::string_view name) {
    // Searches below the weapon bone if the rig has one, else the whole model. The actor needs a
    // root for the second case.
    return (weaponBone ? *weaponBone : *actor.Root).find(name);
}

} // namespace

int CardIndexAt(int cardOffset) {
    auto* content = LumivexDataManager::Instance();
    const int cards = content ? static_cast<int>(content->Cards().AvatarCards.size()) : 0;
    // Wraps an offset of any size into the catalog: with 5 cards, 12 gives 2 and -7 gives 2 as
    // well. Without cards the result is -1.
    return cards > 0 ? std::abs(cardOffset) % cards : -1;
}

BotActor& ActorFactory::CreateBot(const BotRequest& request) {
    const int index = std::max(request.Index, 0);
    // The weapon column moves on after a full round of occupations, so bots of one occupation go
    // through three different columns before one repeats.
    const int weaponColumn = index / kOccupationCount % 3;
    const bool isBoss = request.Kind == ActorKind::Boss;

    BotActor& actor = _state.Actors->Add();
    actor.Name = request.Name;
    actor.Team = request.Team;
    actor.SyncedNpcId = request.SyncedId;
    actor.CanonicalServerTeam = request.CanonicalServerTeam;
    // A request without a server team gets one from the side that was set above, so Team has to be
    // assigned first.
    if (actor.CanonicalServerTeam == RoomTeam::None)
        actor.CanonicalServerTeam = actor.IsAlly() ? RoomTeam::Blue : RoomTeam::Red;
    actor.Occupation = OccupationInTurn(index);
    actor.IsBoss = isBoss;
    actor.IsMonsterMinion = request.Kind == ActorKind::Minion;
    actor.MinionArchetype = std::max(request.MinionArchetype, 0);
    actor.IsMutant = request.Kind == ActorKind::Mutant;
    actor.MutantArchetype = actor.IsMutant ? request.MutantArchetype : -1;
    // Set before the model is built, because a hero is built holding this weapon. Minions and
    // mutants have it replaced in BuildModel.
    actor.PrimaryWeaponModelId = ClassBotWeapons[actor.Occupation][weaponColumn];
    actor.SecondaryWeaponModelId = ClassBotSecondaryWeapons[actor.Occupation][weaponColumn];

    const BuiltActor model = BuildModel(actor, request);
    // Copied only now, since BuildModel may have changed the primary weapon.
    actor.WeaponModelId = actor.PrimaryWeaponModelId;
    if (model.Animator) model.Animator->PlayWeaponState("stdidle");
    AdoptModel(actor, model, request.Spawn, isBoss ? kBossFittings : ActorFittings());
    if (actor.IsMutant && actor.Root) {
        // The aura is placed in the world first and keeps that placement when parented, although
        // the mutant's root is already scaled.
        const auto aura = _effects.Fx().CreateVfxBeaconQuad(
            request.Spawn + eng::kUp * 0.2f, {"vfx/textures/vfx_bio1.dds", {0.32f, 1, 0.35f, 0.85f}, 2.8f});
        aura->setName("MutantAura3D");
        aura->setParent(actor.Root, eng::Keep::World);
    }

    actor.Hp = actor.MaxHp = StartHp(request, actor.Occupation);
    actor.Alive = true;
    actor.HitRadius = isBoss ? 1.25f : 0.34f;
    actor.HitHeight = isBoss ? 3.5f : 1.5f;
    // The spawn height serves as the ground height from here on, so the request must give a point
    // at the actor's feet.
    actor.GroundBaseY = actor.FootingY = request.Spawn.y;
    actor.HasGroundBaseY = true;
    actor.BotStuckAnchorPos = request.Spawn;
    actor.PatrolPoint = RandomArenaPoint(_state);

    // Bots start out of step, so that they don't all strafe, shoot and cast at once.
    const auto stagger = static_cast<float>(index % 3);
    // The bot with index 4 has a stagger of 1: it strafes with sign 1, and its skills start at 3.6
    // and 6.2. For index 5 the stagger is 2, the sign -1, and the skills start at 5.0 and 7.8.
    actor.BotFlankSign = actor.StrafeSign = index % 2 == 0 ? 1.0f : -1.0f;
    actor.StrafeTimer = 1.15f;
    actor.FireTimer = 0.45f + 0.16f * static_cast<float>(actor.Occupation);
    actor.SkillCds = {2.2f + 1.4f * stagger, 4.6f + 1.6f * stagger};
    return actor;
}

BuiltActor ActorFactory::BuildModel(BotActor& actor, const BotRequest& request) const {
    // Also writes to the actor: the weapon for minions and mutants, and the card for heroes. The
    // root may be null when it returns, and AdoptModel allows for that.
    const MatchSetup& setup = *_state.Setup;
    switch (request.Kind) {
    case ActorKind::Boss: {
        BuiltActor boss = BuildAnimatedBossOrMonster(setup.SelectedBossModelId, request.BossStage, false);
        if (boss.Root)
            boss.Root->setLocalScale(BossScale(ResolveActiveBossFamilyIndex(setup), request.BossStage));
        return boss;
    }
    case ActorKind::Minion:
        actor.PrimaryWeaponModelId = MinionWeapon(request.MinionArchetype);
        // Minions are built from the same selected boss model id, with the flag set that the boss
        // passes as false. They keep the scale they are built with.
        return BuildAnimatedBossOrMonster(setup.SelectedBossModelId, request.BossStage, true,
                                          request.MinionArchetype);
    case ActorKind::Mutant: {
        const BuiltMutant mutant =
            BuildAnimatedZombieOrHeroActor(request.MutantArchetype, false, kMutantRingColor);
        // Saved here because the return below passes on only the BuiltActor part, which has no
        // melee weapon id.
        actor.PrimaryWeaponModelId = mutant.MeleeWeaponId;
        if (mutant.Root)
            mutant.Root->setLocalScale(IsMotherArchetype(request.MutantArchetype) ? 1.16f : 1.05f);
        return static_cast<const BuiltActor&>(mutant);
    }
    case ActorKind::Hero:
        break;
    }

    // Stored on the actor before building, because the model is made from it. It is -1 without a
    // card catalog.
    actor.AvatarCardIndex = CardIndexAt(request.CardOffset);
    BuiltActor hero =
        BuildAnimatedChibiHero({.Occupation = actor.Occupation,
                                .AvatarCardIndex = actor.AvatarCardIndex,
                                .WeaponId = actor.PrimaryWeaponModelId,
                                .TeamColor = actor.IsAlly() ? kLocalSideColor : kOpponentSideColor,
                                .ShowTeamRing = true});
    // In the social park heroes don't take the combat stance.
    if (hero.Animator && !IsSocialParkMode(setup)) hero.Animator->SetInCombatStance(true);
    return hero;
}

void ActorFactory::AdoptModel(BotActor& actor, const BuiltActor& model, const glm::vec3& position,
                              const ActorFittings& fittings) {
    // Stored before the check for a root, so a model that couldn't be built still clears what the
    // actor held from an earlier one.
    actor.Root = model.Root;
    actor.Animator = model.Animator;
    actor.RightWeaponSocket = model.WeaponSocketR;
    actor.LeftWeaponSocket = model.WeaponSocketL;
    actor.MuzzleTip = model.MuzzleTip;
    eng::Object* root = actor.Root;
    if (!root) return;
    // Parenting comes before the position, which is then set in the world. Scale and rotation
    // given to the root earlier are kept.
    root->setParent(_state.Match->BattleRoot, eng::Keep::Local);
    root->setPosition(position);

    // The HUD draws the health plates; these quads have no material and only carry the bar's state.
    // A boss's bones are searched by parts of their names, so these names must contain none, such as "head".
    const auto bar = CreateBareShape(eng::Shape::Quad, "HpBar", root, nullptr);
    bar->setLocalPosition(eng::kUp * fittings.BarHeight);
    bar->setLocalScale(0.01f);
    bar->setActive(false);
    actor.HpFill = CreateBareShape(eng::Shape::Quad, "HpFill", bar, nullptr);

    actor.HeadBone = actor.Animator ? actor.Animator->Rig.HeadBone : nullptr;
    // Names are searched when there is no animator or its rig has no head bone.
    if (!actor.HeadBone) actor.HeadBone = FindBoneCaseInsensitive(root, {"head", "bip01 head", "bone_head"});
    actor.LeftShoulderBone = FindBoneCaseInsensitive(root, {"shoulder_l", "upperarm_l", "bip01 l upperarm"});
    actor.RightShoulderBone = FindBoneCaseInsensitive(root, {"shoulder_r", "upperarm_r", "bip01 r upperarm"});

    actor.ContactShadow = AttachContactShadowDisc(root, fittings.ShadowDiameter);
    // Places the shadow right away instead of leaving it where it was created until the next
    // update.
    UpdateContactShadow(_state, actor.ContactShadow, root, position, fittings.ShadowDiameter);
    // Heroes are built with a ring on request, and a model without one is simply left alone. The
    // ring needs the shadow as its height reference, so it comes after it.
    if (const auto ring = root->findInSubtree("TeamRing"))
        ring->add<GroundedRing>()->Shadow = actor.ContactShadow;
}

void ActorFactory::SwitchBotActiveWeapon(BotActor& actor, std::string_view newWeaponId) {
    // Mutants keep their melee weapon, and asking for the weapon already in hand does nothing, so
    // callers may repeat the request freely.
    if (!actor.Root || actor.IsMutant || newWeaponId.empty() || !LumivexDataManager::Instance() ||
        eng::equalCaseless(actor.WeaponModelId, newWeaponId))
        return;

    const BoneRig* rig = actor.Animator ? &actor.Animator->Rig : nullptr;
    // Sockets missing from the built model are looked up on first use and then remembered.
    if (!actor.RightWeaponSocket)
        actor.RightWeaponSocket =
            FindSocket(actor, rig ? rig->RightWeaponBone.get() : nullptr, "WeaponSocket_R");
    if (!actor.LeftWeaponSocket)
        actor.LeftWeaponSocket =
            FindSocket(actor, rig ? rig->LeftWeaponBone.get() : nullptr, "WeaponSocket_L");
    // The right socket is required, the left one is optional. Returning before the id changes
    // means a later call for the same weapon tries again instead of being taken as done.
    if (!actor.RightWeaponSocket) return;

    actor.WeaponModelId = newWeaponId;
    actor.MuzzleTip =
        EquipWeaponOnSockets(actor.RightWeaponSocket, actor.LeftWeaponSocket, actor.WeaponModelId, 0);
    // The weapon's parts have just been created, so a stealth look applied earlier doesn't include
    // them yet.
    _effects.Stealth().CoverNewParts(actor);
    // The animation folder follows the weapon, so that the poses match what the actor now holds.
    if (actor.Animator) actor.Animator->SetWeaponAnimFolderFromModel(actor.WeaponModelId);
}

void ActorFactory::ConvertBotToAuthenticMutant(BotActor& actor, int mutantArchetype, std::string newTitle,
                                               bool isMother) {
    if (!LumivexDataManager::Instance() || !_state.Match->BattleRoot) return;
    // Position and rotation are read before the old model is destroyed. An actor without a model
    // appears at the red base.
    const glm::vec3 position = actor.Root ? actor.Root->position() : _state.Arena->RedBasePos;
    const glm::quat rotation = actor.Root ? actor.Root->rotation() : eng::kIdentity;
    eng::destroy(actor.Root);

    const BuiltMutant model = BuildAnimatedZombieOrHeroActor(mutantArchetype, false, kMutantRingColor);
    if (model.Root) {
        // Set before adopting, which changes the position but leaves rotation and scale alone.
        model.Root->setLocalRotation(rotation);
        model.Root->setLocalScale(isMother ? 1.18f : 1.06f);
    }
    AdoptModel(actor, model, position, {.BarHeight = 1.8f, .ShadowDiameter = isMother ? 1.65f : 1.42f});

    actor.Name = std::move(newTitle);
    // Changes the side the actor fights on. Its occupation, synced id and CanonicalServerTeam stay
    // as they were.
    actor.Team = BattleTeam::Opponents;
    actor.IsMutant = true;
    actor.MutantArchetype = mutantArchetype;
    actor.PermanentlyExecuted = false;
    // Only the weapon in hand changes; the primary and secondary ids keep their values, and
    // SwitchBotActiveWeapon refuses mutants from now on.
    actor.WeaponModelId = model.MeleeWeaponId;
    actor.Alive = true;
    // Starts at full health whatever the survivor had left, and with more than CreateBot gives the
    // same kind: 6500 against 5400 for a mother, 3600 against 3200 for others.
    actor.Hp = actor.MaxHp = isMother ? 6500.0f : 3600.0f;
    actor.SpawnProtection = 0;
    actor.FireTimer = 0.35f;

    Vfx& fx = _effects.Fx();
    // Attached to the new root, so the effects have to come after AdoptModel.
    fx.SpawnAuthenticPcVfx(kConductionVfx, position + eng::kUp * 0.4f, {.Parent = actor.Root, .Life = 2.2f});
    if (isMother) {
        fx.SpawnAuthenticPcVfx("vfx/vfx_ringleader_frenzy.vfx.cache", position + eng::kUp * 0.2f,
                               {.Parent = actor.Root, .Scale = 0.95f, .Loop = true, .Life = 18});
    }
}

void ActorFactory::InfectSurvivor(BotActor& survivor, Infection infection) {
    const bool werewolves = _state.Setup->SelectedZombieSubMode == kZombieWerewolfNight;
    // Picks one of three archetypes, which must have consecutive numbers from the gardener on. A
    // number of 4 gives the second, and a negative one gives the gardener.
    const auto inTurn = [](int number) { return kMutantGardener + std::max(number, 0) % 3; };
    survivor.InfectedAs = infection;
    // Mothers and followers return early, so neither raises the morale of the survivors or shows a
    // message.
    if (infection == Infection::Mother) {
        const int mother = werewolves ? kMutantWerewolfMother : kMutantZombieMother;
        return ConvertBotToAuthenticMutant(survivor, mother, std::string(MutantTitle(mother)), true);
    }
    if (infection == Infection::Follower) {
        const int follower = werewolves ? kMutantWerewolf : inTurn(survivor.SyncedNpcId);
        return ConvertBotToAuthenticMutant(survivor, follower, std::string(MutantTitle(follower)), false);
    }

    constexpr int kMaxMoraleStacks = 10, kPercentPerMoraleStack = 12;
    int& morale = _state.Goals->Zombies.ZombieSurvivorMoraleStacks;
    // Counts up to 10 and then stays there, so the message below goes from 12% for the first
    // victim to at most 120%. Three victims make 36%.
    morale = std::min(morale + 1, kMaxMoraleStacks);
    // Copied because the conversion replaces the actor's name, and the message still needs the old
    // one.
    const std::string name = survivor.Name;
    // Adds the occupation to the id, so victims of different occupations tend to become different
    // mutants.
    const int victim =
        werewolves ? kMutantWerewolf : inTurn(NumberOf(survivor.Occupation) + survivor.SyncedNpcId);
    ConvertBotToAuthenticMutant(survivor, victim, (werewolves ? "[Sói] " : "[Nhiễm] ") + name, false);
    _state.Events->OnSupplyPickupToast.raise(
        eng::format("{0} đã bị lây nhiễm! Sĩ khí phe Người +{1}%!", name, kPercentPerMoraleStack * morale));
}

void ActorFactory::PreloadMutants() const {
    const bool werewolves = _state.Setup->SelectedZombieSubMode == kZombieWerewolfNight;
    // The loop below relies on the archetypes of a mode being numbered without gaps from first to
    // last. The range has to cover whatever InfectSurvivor can pick, or a skin would be loaded in
    // the middle of the match.
    const int first = werewolves ? kMutantWerewolfMother : kMutantZombieMother;
    const int last = werewolves ? kMutantWerewolf : kMutantFisherman;
    // The hidden models keep their skins in the cache until the match ends.
    const eng::Ref<eng::Object> hidden = eng::Object::create("PreloadedMutants", _state.Match->BattleRoot);
    // Models placed below an inactive object aren't shown, so they don't have to be hidden one by
    // one.
    hidden->setActive(false);
    for (int archetype = first; archetype <= last; ++archetype) {
        const BuiltMutant mutant = BuildAnimatedZombieOrHeroActor(archetype, false, kMutantRingColor);
        if (mutant.Root) mutant.Root->setParent(hidden, eng::Keep::Local);
    }
}

} // namespace lumivex
