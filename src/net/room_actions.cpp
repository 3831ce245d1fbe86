/*
 * Translates typed battle actions to and from RoomActionVfx, the one general message that a room
 * passes around. The conversion operators pack an action into the message's few fields, and the Of
 * functions unpack it again, so the two halves of a pair have to change together. The same field
 * means different things by kind: wpnSlot may hold a weapon slot, a bot, a team or an owner. Of
 * does not check the kind, so the caller has to know it first, as ReadAction does for launches.
 */
#include "net/room_actions.h"

#include "progression/growth/skill_ids.h"

#include <algorithm>

namespace lumivex {

namespace {

constexpr std::string_view kDetailMark = "+";

/// The first number of the text.
int LevelIn(std::string_view text) {
    // Without a mark, find returns npos and the whole text is parsed. "4+2" gives 4, "9" is
    // limited to 5, and text that is no number gives 3.
    constexpr int kUnknownLevel = 3, kMaxLevel = 5;
    const auto level = eng::parseInt(text.substr(0, text.find(kDetailMark)));
    return std::clamp(level.value_or(kUnknownLevel), 1, kMaxLevel);
}

// Reads the number behind the mark: "4+2" gives 2, while "4" or a negative detail gives 0.
int DetailIn(std::string_view text) {
    const std::size_t mark = text.find(kDetailMark);
    if (mark == std::string_view::npos) return 0;
    return std::max(eng::parseInt(text.substr(mark + 1)).value_or(0), 0);
}

// Leaves out a detail of 0, which DetailIn reads back as 0 from the missing mark.
std::string TextOf(int level, int detail) {
    std::string text = std::to_string(level);
    if (detail > 0) text.append(kDetailMark).append(std::to_string(detail));
    return text;
}

DeployableTarget TargetOf(const RoomActionVfx& m) {
    return {m.skillId, m.wpnSlot, m.pos.value_or(eng::kZero)};
}

} // namespace

// Only a hero's grenade, or a launch without an explosion kind, goes out under the launch kind.
// Anything else travels as a VisibleAction with BotId in wpnSlot, so a hero's other projectile
// arrives with BotId -1 and its WeaponSlot as 0.
LaunchAction::operator RoomActionVfx() const {
    const bool isThrownByHero = BotId < 0 && Explosion.value_or(kGrenade) == kGrenade;
    return {.kind = isThrownByHero ? Kind : VisibleAction::Kind,
            .skillId = isThrownByHero ? 0 : VisibleAction::kLaunch,
            .wpnSlot = isThrownByHero ? WeaponSlot : BotId,
            .extra = Model,
            .pos = Start,
            .dir = Velocity,
            .explosion = Explosion,
            .gravity = Gravity,
            .radius = Radius,
            .poisons = Poisons};
}

LaunchAction LaunchAction::Of(const RoomActionVfx& m) {
    const bool isThrownByHero = IsAction<LaunchAction>(m);
    return {.BotId = isThrownByHero ? -1 : m.wpnSlot,
            .WeaponSlot = isThrownByHero ? m.wpnSlot : 0,
            .Model = m.extra.value_or(""),
            .Start = m.pos.value_or(eng::kZero),
            .Velocity = m.dir.value_or(eng::kZero),
            .Explosion = m.explosion,
            .Gravity = m.gravity.value_or(0),
            .Radius = m.radius.value_or(0),
            .Poisons = m.poisons.value_or(false)};
}

// Launches arrive under two kinds, and a VisibleAction counts only with the skill id kLaunch;
// other visible actions give no value.
template <> std::optional<LaunchAction> ReadAction(const RoomActionVfx& message) {
    const bool isLaunch = IsAction<LaunchAction>(message) ||
                          (IsAction<VisibleAction>(message) && message.skillId == VisibleAction::kLaunch);
    return isLaunch ? std::optional(LaunchAction::Of(message)) : std::nullopt;
}

// The text field has room for either the bow or the level. A bow wins, and with neither a bow nor
// a positive level the text stays empty.
SkillAction::operator RoomActionVfx() const {
    return {.kind = Kind,
            .skillId = SkillId,
            .wpnSlot = WeaponSlot,
            .extra = Bow.empty() && Level > 0 ? TextOf(Level, Detail) : Bow,
            .pos = Position,
            .dir = Direction};
}

// For arrow rain the text is the bow, yet LevelIn still parses it, so a bow name that is no number
// yields level 3.
SkillAction SkillAction::Of(const RoomActionVfx& m) {
    const std::string text = m.extra.value_or("");
    return {.SkillId = m.skillId,
            .WeaponSlot = m.wpnSlot,
            .Level = LevelIn(text),
            .Detail = DetailIn(text),
            .Bow = m.skillId == kSkillArrowRain ? text : "",
            .Position = m.pos.value_or(eng::kZero),
            .Direction = m.dir.value_or(eng::kZero)};
}

FieldAction::operator RoomActionVfx() const {
    return {.kind = Kind,
            .skillId = What,
            .wpnSlot = static_cast<int>(OwnerTeam),
            .extra = std::to_string(Level),
            .pos = Position};
}

FieldAction FieldAction::Of(const RoomActionVfx& m) {
    return {m.skillId, RoomTeam{m.wpnSlot}, LevelIn(m.extra.value_or("")), m.pos.value_or(eng::kZero)};
}

// The direction is not a direction here: it carries life, health and number as x, y and z.
StandingAction::operator RoomActionVfx() const {
    return {.kind = Kind,
            .skillId = SkillId,
            .wpnSlot = static_cast<int>(BotTeam),
            .extra = TextOf(Level, AegisLevel),
            .pos = Position,
            .dir = glm::vec3(Life, Hp, Number)};
}

StandingAction StandingAction::Of(const RoomActionVfx& m) {
    constexpr float kMaxNumber = 100000;
    const std::string text = m.extra.value_or("");
    const glm::vec3 numbers = m.dir.value_or(eng::kZero);
    // Limited before the cast, because converting a float beyond the range of int is undefined.
    return {.SkillId = m.skillId,
            .BotTeam = RoomTeam{m.wpnSlot},
            .Level = LevelIn(text),
            .AegisLevel = DetailIn(text),
            .Number = static_cast<int>(std::clamp(numbers.z, 0.0f, kMaxNumber)),
            .Life = numbers.x,
            .Hp = numbers.y,
            .Position = m.pos.value_or(eng::kZero)};
}

DeployableHitAction::operator RoomActionVfx() const {
    return {.kind = Kind,
            .skillId = Target.SkillId,
            .wpnSlot = Target.OwnerSlot,
            .extra = std::to_string(Damage),
            .pos = Target.Position};
}

// Text that is no number counts as a hit with 0 damage.
DeployableHitAction DeployableHitAction::Of(const RoomActionVfx& m) {
    return {TargetOf(m), eng::parseInt(m.extra.value_or("")).value_or(0)};
}

// Reuses the hit's packing so that both messages name their target alike, then replaces the kind.
// Of reads only the target back and ignores the damage text.
DeployableDestroyedAction::operator RoomActionVfx() const {
    RoomActionVfx message = DeployableHitAction{Target};
    message.kind = Kind;
    return message;
}

DeployableDestroyedAction DeployableDestroyedAction::Of(const RoomActionVfx& m) { return {TargetOf(m)}; }

} // namespace lumivex
