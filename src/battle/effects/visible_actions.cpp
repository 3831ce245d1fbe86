/*
 * Turns an action number into what is seen and heard of it: a clip, a sound, up to two effects on
 * whoever acts and one on enemies in range. Constant tables hold the looks, and `Show` plays them
 * for the local hero, bots and copies of other players alike, once each is reduced to a `Figure`.
 * The hero enters by `ShowCast` or `Perform`; other actors go through `Repeat`, which also starts
 * auras and the buffs of bots. Telling the room is a separate step after showing. Buffs are timed
 * effects held by `Vfx` and found again by host and path.
 */
#include "battle/effects/visible_actions.h"

#include "audio/sound_synthesizer.h"
#include "battle/effects/dash_trails.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/skill_clips.h"
#include "battle/effects/vfx.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "content/game_mode.h"
#include "content/weapon_class.h"
#include "models/animation/skeleton_animator.h"
#include "models/effects/vfx_instance.h"
#include "net/battle_room.h"
#include "net/room_actions.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace lumivex {

namespace {

// Body and Hand hang the effect on the actor, so it moves along. Ground starts at the actor's root
// and Target at the point passed with the action, and both stay where they were spawned.
enum class Place { Body, Hand, Ground, Target };

struct EffectLook {
    // An empty path marks an unused slot, which `Show` skips.
    std::string_view Path;
    float Scale = 1, Height = 0;
    float Life = 0; ///< seconds; 0 keeps the effect's own
    Place At = Place::Body;
    bool Loop = false;
};

struct ActionLook {
    int Action = 0;
    std::string_view Clip; ///< a mode of `SkillClips`
    std::array<EffectLook, 2> Effects{};
    EffectLook OnEnemies{}; ///< on each one in range
    // Zero leaves out the search for enemies, so `OnEnemies` needs a range above it.
    float Range = 0;
};

constexpr std::string_view kGenericCast = "stance_buff";

// Rows are found by their number, and the first match wins, so a second row for the same action
// would go unseen. A row with an empty clip is silent too, since `Show` plays sound and clip
// together: the start of a dash only spawns its effects. The fire aura has no effect on the actor
// here, as `Repeat` keeps that part alive as a buff; its row only marks the enemies in range.
constexpr ActionLook kActions[] = {
    {kSkillCure, kGenericCast, {{{kHealVfx}}}},
    {kSkillShockwave, "shock_pulse", {{{.Path = kShockwaveVfx, .Height = 0.35f}}}},
    {kSkillArrowRain, "bow_volley", {{{.Path = kBowGlowVfx, .Scale = 1.05f, .At = Place::Hand}}}},
    {kSkillHealingBeacon, "throw_item"},
    {kSkillShield, kGenericCast},
    {kSkillGallop, kGenericCast},
    {.Action = kSkillTransfer,
     .Clip = "transfer",
     .Effects = {{{.Path = kTransferReleaseVfx, .Scale = 1.05f, .Height = 0.45f, .At = Place::Ground}}},
     .OnEnemies = {.Path = "vfx/vfx_p_transfer_receive.vfx.cache", .Scale = 0.9f, .Height = 0.65f},
     .Range = kTransferBlastRange},
    {kSkillStealth,
     kGenericCast,
     {{{.Path = kStealthVfx, .Scale = 0.92f, .Height = 0.25f, .Life = 0.85f, .At = Place::Ground}}}},
    {kSkillDash,
     "assassin_spurt",
     {{{.Path = kDashCastVfx, .Scale = 0.88f, .Height = 0.58f, .Life = 0.78f},
       {.Path = kKnifeTrailVfx, .Scale = 0.78f, .Life = 0.42f, .At = Place::Hand, .Loop = true}}}},
    {VisibleAction::kDashStart,
     "",
     {{{.Path = kDashAccelerateVfx, .Scale = 0.92f, .Height = 0.18f, .Life = 0.42f},
       {.Path = kKnifeTrailVfx, .Scale = 0.92f, .Life = 0.46f, .At = Place::Hand, .Loop = true}}}},
    {VisibleAction::kDashSlash, "dash_slash"},
    {kSkillTrap, "throw_item"},
    {kSkillConduction, kGenericCast},
    {kSkillOverreaction, "bio_overreaction", {{{.Path = kClawScratchVfx, .Height = 0.65f}}}},
    {kSkillRegenerationField, ""}, // only keeps its aura
    {.Action = kSkillFireAura,
     .OnEnemies = {.Path = kBurnVfx, .Scale = 0.85f, .Height = 0.15f, .Life = 0.85f},
     .Range = kFireAuraRange},
    {.Action = kSkillBarrier,
     .Effects =
         {{{.Path = kBossShockwaveVfx, .Scale = 0.95f, .Height = 0.25f, .Life = 1.45f, .At = Place::Ground},
           {.Path = "vfx/vfx_boss4_bomself.vfx.cache", .Height = 0.74f, .Life = 1.45f, .At = Place::Ground}}},
     .OnEnemies = {.Path = "vfx/vfx_boss4_shockwave_receive.vfx.cache", .Scale = 0.92f, .Height = 0.65f},
     .Range = kBarrierBlastRange},
    {VisibleAction::kSaviourRises,
     "",
     {{{.Path = kHeroBirthVfx, .Scale = 1.05f, .Height = 0.25f, .Life = 2.5f}}}},
    {VisibleAction::kMedicine, "skill_eat", {{{.Path = kHealVfx, .Scale = 0.95f, .Height = 0.22f}}}},
    {VisibleAction::kRollLeft, "roll_left", {{{.Path = kRollSmokeVfx, .Scale = 0.85f, .At = Place::Ground}}}},
    {VisibleAction::kRollRight,
     "roll_right",
     {{{.Path = kRollSmokeVfx, .Scale = 0.85f, .At = Place::Ground}}}},
    {VisibleAction::kClaw, "claw", {{{.Path = kClawScratchVfx, .Scale = 0.9f, .At = Place::Target}}}},
    {VisibleAction::kMotherTread,
     "",
     {{{.Path = "vfx/vfx_ringleader_tread.vfx.cache", .Scale = 0.92f, .Height = 0.1f, .At = Place::Ground}}}},
    {VisibleAction::kGardenerShriek,
     "",
     {{{.Path = "vfx/vfx_gardener_shriek.vfx.cache", .Scale = 0.95f, .Height = 0.9f}}}},
    {VisibleAction::kFishermanMeal,
     "",
     {{{.Path = "vfx/vfx_fisherman_eatfish.vfx.cache", .Scale = 0.92f, .Height = 0.8f}}}},
};
/// What a newer client casts.
constexpr ActionLook kUnknownSkill{
    -1, kGenericCast, {{{.Path = kHealVfx, .Scale = 0.88f, .Height = 0.4f, .Life = 1}}}};

struct BuffLook {
    std::array<EffectLook, 2> Effects;
    // Null where the buff has no timer on the actor; `GiveBuff` then takes the seconds as given.
    float BotActor::*Timer = nullptr; ///< which the buff starts
};
/// By `VisibleBuff`.
constexpr BuffLook kBuffs[] = {
    {{{{.Path = kShieldVfx, .Height = kShieldVfxHeight}}}},
    {{{{.Path = kBossShieldVfx, .Scale = 1.25f, .Height = 1.45f}}}},
    {{{{.Path = kSpeedBoostVfx}}}, &BotActor::SpeedTimer},
    {{{{.Path = kConductionVfx}}}},
    {{{{.Path = kOverreactionVfx}, {.Path = kOverreactionGlowVfx, .Scale = 0.95f, .Height = 0.45f}}},
     &BotActor::OverdriveTimer},
    {{{{.Path = kFireAuraVfx, .Scale = 1.02f}}}},
    {{{{.Path = kLightningAuraVfx, .Scale = 1.08f}}}},
};

/// What a bot's skill gives it. The buffs of heroes depend on their levels.
struct BotBuff {
    int SkillId;
    VisibleBuff Buff;
    float Seconds;
    std::string_view Clip; ///< where it has one of its own
};
// Only bots are looked up here. Conduction, for example, lasts 8 seconds on a bot and plays
// "skill_eat" instead of the generic cast in its action row; the other three name no clip and keep
// the row's.
constexpr BotBuff kBotBuffs[] = {
    {kSkillShield, VisibleBuff::Shield, 8.5f},
    {kSkillGallop, VisibleBuff::Speed, 4.5f},
    {kSkillConduction, VisibleBuff::Conduction, 8, "skill_eat"},
    {kSkillOverreaction, VisibleBuff::Rage, 5.5f},
};

// Never comes back empty: an action without a row gets the generic cast and a heal effect, so it
// is still seen.
const ActionLook& LookOf(int action) {
    const auto* look = std::ranges::find(kActions, action, &ActionLook::Action);
    return look == std::end(kActions) ? kUnknownSkill : *look;
}

// The enum value is the index, unchecked, so the rows of `kBuffs` must keep the order of
// `VisibleBuff`, and a new buff needs its row at the same place.
const BuffLook& LookOf(VisibleBuff buff) { return kBuffs[static_cast<int>(buff)]; }

// Null means that the action gives a bot no buff.
const BotBuff* BotBuffOf(int action) {
    const auto* buff = std::ranges::find(kBotBuffs, action, &BotBuff::SkillId);
    return buff == std::end(kBotBuffs) ? nullptr : buff;
}

} // namespace

// Read from the table itself, so a new row is listed without further work. `kUnknownSkill` stands
// apart from the table and isn't included.
std::vector<int> VisibleActions::All() {
    std::vector<int> all;
    for (const ActionLook& look : kActions) all.push_back(look.Action);
    return all;
}

/// Whoever acts.
struct VisibleActions::Figure {
    eng::Object* Root;
    PdeSkeletonAnimator* Animator;
    // May be null; effects meant for the hand then hang on the root.
    eng::Object* Hand;
    BattleTeam Team;
    // With both false, it is the copy of another player's hero.
    bool IsLocalHero = false, IsBot = false;

    static Figure Of(const BotActor& actor) {
        return {.Root = actor.Root,
                .Animator = actor.Animator,
                .Hand = actor.RightWeaponSocket,
                .Team = actor.Team,
                .IsBot = !actor.IsRemoteOnlinePlayer};
    }
};

// Reads the body anew for each action, so a hero that was rebuilt in between is picked up.
VisibleActions::Figure VisibleActions::Hero() const {
    const HeroBody& body = *_state.Body;
    return {.Root = body.PlayerGo,
            .Animator = body.PlayerAnimator,
            .Hand = body.PlayerWeaponSocket,
            .Team = BattleTeam::Local,
            .IsLocalHero = true};
}

// Shows only: nothing is sent, and no buff or timer starts. The same goes for the showing half of
// the hero's `Perform`.
void VisibleActions::ShowCast(int skillId) { Show(Hero(), skillId, {}); }

void VisibleActions::Perform(int action) {
    Show(Hero(), action, {});
    Tell(action);
}

// Sends just the action number and leaves the other fields of `VisibleAction` at their defaults.
// Outside a shared room nothing is sent.
void VisibleActions::Tell(int action) {
    if (IsSharedRoom(_state)) _state.Outside->Room->SendRoomWorldActionVfx(VisibleAction{action});
}

// Shows through `Repeat`, so a bot's shield, buffs and auras start here as well. The message needs
// an id of zero or more to name the bot by, a shared room, and this client to be the room's
// authority.
void VisibleActions::Perform(BotActor& bot, int action, const glm::vec3& target) {
    Repeat(bot, action, target);
    const bool isOwn = bot.SyncedNpcId < 0; // such as the visitors of a park
    if (!isOwn && IsSharedRoom(_state) && IsRoomAuthority(_state))
        _state.Outside->Room->SendRoomWorldActionVfx(VisibleAction{action, bot.SyncedNpcId, target});
}

void VisibleActions::Repeat(BotActor& actor, int action, const glm::vec3& target) {
    // The aura calls below dereference the root, so an absent actor has to leave here.
    if (!actor.IsPresent()) return;
    // The end of a shield has no row. Passed on to `Show`, it would play the generic cast of an
    // unknown skill.
    if (action == VisibleAction::kShieldEnds) return EndShield(actor);
    const Figure figure = Figure::Of(actor);
    Show(figure, action, target);
    if (action == kSkillFireAura) KeepAura(*actor.Root, VisibleBuff::FireAura, kFireAuraSeconds);
    if (action == kSkillRegenerationField)
        KeepAura(*actor.Root, VisibleBuff::LightningAura, kLightningAuraSeconds);
    if (action == VisibleAction::kClaw) actor.RadarFireTimer = 2.2f;
    const BotBuff* buff = figure.IsBot ? BotBuffOf(action) : nullptr;
    if (!buff) return;
    // The shield is worth 28% of full health, 280 points for a bot with 1000. `GiveBuff` then only
    // adds the effect, because the shield's row names no timer.
    if (buff->Buff == VisibleBuff::Shield) actor.BeginShield(actor.MaxHp * 0.28f, buff->Seconds);
    GiveBuff(actor, buff->Buff, buff->Seconds);
}

void VisibleActions::Show(const Figure& by, int action, const glm::vec3& target) {
    if (!by.Root) return;
    const ActionLook& look = LookOf(action);
    const BotBuff* buff = by.IsBot ? BotBuffOf(action) : nullptr;
    if (!look.Clip.empty()) {
        PlaySound(by, action);
        // A bot's own clip replaces the row's only inside this branch, so a row without a clip
        // plays none even if `kBotBuffs` names one.
        _clips.PlayHumanPcSkillAnimation(by.Animator, buff && !buff->Clip.empty() ? buff->Clip : look.Clip,
                                         by.IsLocalHero);
    }
    for (const EffectLook& effect : look.Effects) {
        if (effect.Path.empty()) continue;
        eng::Object* host = effect.At == Place::Hand && by.Hand ? by.Hand : by.Root;
        const bool follows = effect.At == Place::Body || effect.At == Place::Hand;
        // The height is added along the world's up axis, however the host is turned. A claw effect
        // starts at the target point but still takes its rotation from the actor.
        const glm::vec3 from = effect.At == Place::Target ? target : host->position();
        const eng::Ref<eng::Object> shown =
            _vfx.SpawnAuthenticPcVfx(effect.Path, from + eng::kUp * effect.Height,
                                     {.Rotation = host->rotation(),
                                      .Parent = follows ? host : nullptr,
                                      .Scale = effect.Scale,
                                      .Loop = effect.Loop,
                                      .Life = effect.Life});
        // Only the local hero's dash effects are handed to `_trails`; those of others are left to
        // the life set in their rows.
        if (by.IsLocalHero && (action == kSkillDash || action == VisibleAction::kDashStart))
            _trails.RegisterSpurtTrailVfx(shown);
    }
    if (look.Range > 0) ShowOnEnemies(by, action);
}

// The effects get no parent, so they stay where each enemy stood when the action was shown.
void VisibleActions::ShowOnEnemies(const Figure& by, int action) {
    const ActionLook& look = LookOf(action);
    const EffectLook& effect = look.OnEnemies;
    const glm::vec3 center = by.Root->position();
    const auto show = [&](const eng::Object& enemy) {
        // Measured between root positions with height included, and the limit itself counts: at a
        // range of 8, an enemy exactly 8 away is marked.
        if (glm::distance(enemy.position(), center) <= look.Range)
            _vfx.SpawnAuthenticPcVfx(effect.Path, enemy.position() + eng::kUp * effect.Height,
                                     {.Scale = effect.Scale, .Life = effect.Life});
    };
    const bool isFreeForAll = _state.Setup->SelectedGameMode == GameMode::FreeForAll;
    for (const BotActor& actor : *_state.Actors) {
        // A free-for-all ignores teams, so without the comparison of roots an actor would be
        // marked as its own enemy.
        if (actor.IsPresent() && actor.Root.get() != by.Root && (isFreeForAll || actor.Team != by.Team))
            show(*actor.Root);
    }
    // The local hero is reached through `Body` and tested on his own. The team check also leaves
    // him out when he is the one acting, since `Hero` puts him on the local team.
    if (by.Team != BattleTeam::Local && _state.Vitals->PlayerAlive && _state.Body->PlayerGo)
        show(*_state.Body->PlayerGo);
}

/// Heroes are heard, their medicine close by. Of the bots' skills only a shockwave close by is: there are too
/// many.
void VisibleActions::PlaySound(const Figure& by, int action) const {
    constexpr float kEarshot = 24;
    auto* sound = MobileSoundSynthesizer::Instance();
    if (!sound) return;
    if (by.IsLocalHero) return sound->PlaySkillById(action);
    const float distance = glm::distance(by.Root->position(), _state.Body->Position());
    // A claw sounds like a knife from bots and players alike, a dash slash only from players. A
    // bot's slash falls through to the last branch and stays silent.
    if (action == VisibleAction::kClaw || (action == VisibleAction::kDashSlash && !by.IsBot)) {
        sound->PlayWeaponFire(WeaponClass::Knives, distance);
    } else if (action == VisibleAction::kMedicine) {
        if (distance <= kEarshot) sound->PlayMedicineUse(false, false);
    } else if (!by.IsBot || (action == kSkillShockwave && distance <= kEarshot)) {
        sound->PlaySkillOfOther(action, distance);
    }
}

void VisibleActions::ShowBuff(eng::Object* host, VisibleBuff buff, float seconds) {
    for (const EffectLook& effect : LookOf(buff).Effects)
        _vfx.AttachTimedPcBuffVfx(host, effect.Path, seconds, effect.Scale, eng::kUp * effect.Height);
}

void VisibleActions::HideBuff(const eng::Object* host, VisibleBuff buff) {
    for (const EffectLook& effect : LookOf(buff).Effects) _vfx.ClearTimedPcBuffVfx(host, effect.Path);
}

void VisibleActions::GiveBuff(BotActor& actor, VisibleBuff buff, float seconds) {
    // The longer time is written to both the timer and `seconds`, so the effect ends with the
    // buff. With 6 seconds of speed left, a new 4.5 gives 6 for both.
    if (const auto timer = LookOf(buff).Timer) actor.*timer = seconds = std::max(actor.*timer, seconds);
    // The frames of other players tell of their shields.
    if (buff != VisibleBuff::Shield || !actor.IsRemoteOnlinePlayer) ShowBuff(actor.Root, buff, seconds);
}

/// It lasts as long as its hero goes on telling of its waves.
void VisibleActions::KeepAura(eng::Object& host, VisibleBuff aura, float seconds) {
    // The margin of 60% bridges a late wave: fire waves come 0.9 seconds apart and keep the aura
    // for 1.44, lightning waves 1.65 apart and keep it for 2.64.
    const float untilNextWave = 1.6f * seconds;
    // Prolonging spares the running effect a restart at each wave. A new one is attached only if
    // none is found or `Prolong` returns false. Looking for the first effect is enough, as both
    // auras have just one.
    const auto running = _vfx.FindTimedPcBuffVfx(&host, LookOf(aura).Effects[0].Path);
    if (!running || !running->get<PdeVfxInstance>()->Prolong(untilNextWave))
        ShowBuff(&host, aura, untilNextWave);
}

// Hides both kinds of shield, because the caller doesn't say which one the actor has.
void VisibleActions::EndShield(BotActor& actor) {
    actor.ShieldHp = actor.ShieldTimer = 0;
    for (const VisibleBuff shield : {VisibleBuff::Shield, VisibleBuff::BossShield})
        HideBuff(actor.Root, shield);
}

} // namespace lumivex
