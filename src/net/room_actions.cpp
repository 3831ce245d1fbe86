#include "net/room_actions.h"

#include "progression/growth/skill_ids.h"

#include <algorithm>

namespace lumivex {

namespace {

constexpr std::string_view kDetailMark = "+";

/// The first number of the text.
int LevelIn(std::string_view text) {
    constexpr int kUnknownLevel = 3, kMaxLevel = 5;
    const auto level = eng::parseInt(text.substr(0, text.find(kDetailMark)));
    return std::clamp(level.value_or(kUnknownLevel), 1, kMaxLevel);
}

int DetailIn(std::string_view text) {
    const std::size_t mark = text.find(kDetailMark);
    if (mark == std::string_view::npos) return 0;
    return std::max(eng::parseInt(text.substr(mark + 1)).value_or(0), 0);
}

DeployableTarget TargetOf(const RoomActionVfx& m) {
    return {m.skillId, m.wpnSlot, m.pos.value_or(eng::kZero)};
}

} // namespace

SkillAction::operator RoomActionVfx() const {
    std::string text = Bow;
    if (Bow.empty() && Level > 0) text = std::to_string(Level);
    if (Bow.empty() && Detail > 0) text.append(kDetailMark).append(std::to_string(Detail));
    return {.kind = Kind,
            .skillId = SkillId,
            .wpnSlot = WeaponSlot,
            .extra = std::move(text),
            .pos = Position,
            .dir = Direction};
}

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

DeployableHitAction::operator RoomActionVfx() const {
    return {.kind = Kind,
            .skillId = Target.SkillId,
            .wpnSlot = Target.OwnerSlot,
            .extra = std::to_string(Damage),
            .pos = Target.Position};
}

DeployableHitAction DeployableHitAction::Of(const RoomActionVfx& m) {
    return {TargetOf(m), eng::parseInt(m.extra.value_or("")).value_or(0)};
}

DeployableDestroyedAction::operator RoomActionVfx() const {
    RoomActionVfx message = DeployableHitAction{Target};
    message.kind = Kind;
    return message;
}

DeployableDestroyedAction DeployableDestroyedAction::Of(const RoomActionVfx& m) { return {TargetOf(m)}; }

} // namespace lumivex
