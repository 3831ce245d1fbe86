/*
 * Collects the names and bars to draw above actors and deployables. Actors come first: allies pass
 * once they are present and active, while enemies must also pass IsExposed. Destructible
 * deployables of either side follow, without a test for sight. Figures are copied into the plates
 * but names are only views, so the list has to be refilled rather than kept.
 */
#include "battle/feeds/plate_feed.h"

#include "battle/arena/boss_hit_shapes.h"
#include "battle/arena/combat_rays.h"
#include "battle/arena/visibility.h"
#include "battle/skills/boss_skills.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_status.h"
#include "battle/state/match_progress.h"
#include "battle/view/view_blockers.h"
#include "engine/render.h"

#include <algorithm>

namespace lumivex {

namespace {

bool IsScoutMarked(const BotActor& actor) { return actor.ScoutMarkedTimer > kConditionActiveAbove; }

// Shield points count only while the shield's timer runs, so leftovers show as 0. Outside bosses a
// full shield bar is 35% of the maximum health: 1000 health gives 350. The maxima for health and
// for such shields are at least 1, so a bar can be divided by them.
OverheadActorPlateData PlateOf(const BattleState& state, const BotActor& actor) {
    return {
        .InstanceKey = actor.Root.id(),
        .WorldPos = actor.IsBoss ? GetBossLiveOverheadWorldPos(state, actor)
                                 : actor.Root->position() + eng::kUp * 1.56f,
        .Name = actor.Name,
        .Hp = actor.Hp,
        .MaxHp = std::max(actor.MaxHp, 1.0f),
        .ShieldHp = actor.ShieldTimer > 0 ? actor.ShieldHp : 0,
        .MaxShieldHp = actor.IsBoss ? kBossShieldHp : std::max(0.35f * actor.MaxHp, 1.0f),
        .Team = actor.Team,
        .IsBoss = actor.IsBoss,
        .IsScoutMarked = IsScoutMarked(actor),
    };
}

// Casting DisplayName to a string_view makes both choices views. With a plain std::string the
// result would be a temporary copy, and Name would dangle.
OverheadActorPlateData PlateOf(const PlacedDeployable& deployable) {
    return {
        .InstanceKey = deployable.Go.id(),
        .WorldPos = deployable.Go->position() + eng::kUp * (deployable.IsTrap ? 1.05f : 1.55f),
        .Name = deployable.DisplayName.empty() ? "Vật Phẩm" : std::string_view(deployable.DisplayName),
        .Hp = deployable.Hp,
        .MaxHp = std::max(deployable.MaxHp, 1.0f),
        .Team = deployable.OwnerTeam,
        .IsDeployable = true,
    };
}

} // namespace

int PlateFeed::FillOverheadActorPlates(std::vector<OverheadActorPlateData>& outList) const {
    outList.clear();
    if (!_state.Match->InBattle) return 0;
    for (const BotActor& actor : *_state.Actors) {
        if (!actor.IsPresent() || !actor.Root->activeInHierarchy()) continue;
        if (IsHiddenViewBlocker(*actor.Root)) continue;
        if (!IsEnemyOfLocalPlayer(_state, actor) || IsExposed(actor))
            outList.push_back(PlateOf(_state, actor));
    }
    for (const DeployablePtr& placed : _state.Field->Deployables) {
        if (placed->Destructible && placed->Hp > 0 && placed->Go && placed->Go->activeInHierarchy())
            outList.push_back(PlateOf(*placed));
    }
    return static_cast<int>(outList.size());
}

/// Recently aimed at, hit or marked, and in plain view.
bool PlateFeed::IsExposed(const BotActor& enemy) const {
    // The timers are tested first, so the line of sight is worked out only for an enemy that a
    // reveal or a scout mark already qualifies.
    if (enemy.CrosshairRevealTimer <= 0.01f && !IsScoutMarked(enemy)) return false;
    if (enemy.StealthTimer > 0 || IsEnemyHiddenFromLocalPlayer(_state, enemy)) return false;
    // Without a camera there is no eye to look from, and the tests above decide.
    if (!_state.Aim->MainCamera) return true;
    const glm::vec3 eye = _state.Aim->MainCamera->object().position();
    const glm::vec3 point = enemy.IsBoss     ? GetClosestBossVulnerablePoint(_state, enemy, eye).Point
                            : enemy.HeadBone ? enemy.HeadBone->position()
                                             : enemy.Root->position() + eng::kUp * 1.05f;
    return HasCombatWorldLineOfSight(_state, eye, point, {.TargetRoot = enemy.Root});
}

} // namespace lumivex
