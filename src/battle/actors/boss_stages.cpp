/*
 * Brings a raid's boss stages into the match: SpawnBossStage records the stage in the shared
 * BossGoal, then creates the boss and its minions through the ActorFactory. The boss family,
 * resolved from the match setup, decides titles, minion kinds and the entrance effect.
 * CatchUpWithStage replays SpawnBossStage for the stages a client lacks and retires the older
 * bosses. Synced ids are derived from stage and slot, with the boss in slot 0 and minions from 1
 * up, so both paths give the same actor the same id.
 */
#include "battle/actors/boss_stages.h"

#include "audio/sound_synthesizer.h"
#include "avatar/actors/boss_builder.h"
#include "battle/actors/actor_factory.h"
#include "battle/actors/actor_kinds.h"
#include "battle/arena/ground.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/state/synced_id.h"
#include "content/archive_store.h"
#include "content/data_manager.h"
#include "content/teams.h"

#include <algorithm>
#include <array>
#include <string>

namespace lumivex {

namespace {

constexpr std::array kMinionTitles{"Drone Hỏa Lực Lam Ma", "Quái Giáp Hắc Ám", "Rối Ném Bom Năng Lượng"};

// The durable slayer leaves the switch and gets its title below, as it alone has three: stage 1,
// stage 2 and everything above.
std::string BossTitle(BossFamily family, int stage) {
    const bool first = stage <= 1;
    switch (family) {
    case BossFamily::HeatSlayer:
        return first ? "Kẻ Đồ Sát Siêu Nhiệt [Ổn Định]" : "Kẻ Đồ Sát Siêu Nhiệt [Quá Tải]";
    case BossFamily::EnergyCore:
        return first ? "Lõi Năng Lượng Nô Lệ" : "Chiến Giáp Nô Lệ Khổng Lồ";
    case BossFamily::LavaLord:
        return first ? "Chúa Tể Dung Nham" : "Chúa Tể Dung Nham [Bạo Nộ]";
    case BossFamily::DepotLeader:
        return eng::format("Thủ Lĩnh Kho Năng Lượng (Đợt {0})", stage);
    case BossFamily::DurableSlayer:
        break;
    }
    if (first) return "Kẻ Đồ Sát Siêu Bền [Bậc I]";
    return stage == 2 ? "Kẻ Đồ Sát Siêu Bền [Bậc II]" : "Kẻ Đồ Sát Siêu Bền [Bậc III]";
}

// The lava lord alternates gunner and knife (0, 1, 0, 1); the depot leader cycles through all
// three (0, 1, 2, 0). The result indexes kMinionTitles, so it must stay within 0 to 2.
int MinionArchetype(BossFamily family, int number) {
    switch (family) {
    case BossFamily::HeatSlayer:
        return kMinionKnife;
    case BossFamily::EnergyCore:
        return kMinionGrenadier;
    case BossFamily::LavaLord:
        return number % 2;
    case BossFamily::DepotLeader:
        return number % 3;
    case BossFamily::DurableSlayer:
        break;
    }
    return kMinionGunner;
}

} // namespace

void BossStages::SpawnBossStage(int stage) {
    BossGoal& boss = _state.Goals->Boss;
    const BossFamily family = ResolveActiveBossFamilyIndex(*_state.Setup);
    // The clamped number is used from here on, so a stage beyond the last builds the last one
    // again.
    const int current = boss.BossCurrentStage = eng::clampLow(stage, 1, boss.BossMaxStages);
    boss.ActiveBossName =
        eng::format("Ải {0}/{1}: {2}", current, boss.BossMaxStages, BossTitle(family, current));
    boss.ActiveBossHpRatio = 1;
    boss.BossShockwaveTimer = 5.5f;
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayBossCue(false);
    // The gondola is stored only once it has been built, so later stages don't build a second one,
    // and a failed attempt is repeated at the next stage.
    if (family == BossFamily::HeatSlayer && !boss.Boss02GondolaGo) SpawnGondola();

    const glm::vec3 spawn = BossSpawnPoint(current);
    _effects.Fx().SpawnAuthenticPcVfx(family == BossFamily::LavaLord ? "vfx/vfx_boss4_embattle.vfx.cache"
                                                                     : "vfx/vfx_boss_changed_2.vfx.cache",
                                      spawn + eng::kUp * 0.2f, {.Scale = 1.05f});
    _factory.CreateBot({.Name = boss.ActiveBossName,
                        .Team = BattleTeam::Opponents,
                        .Spawn = spawn,
                        .Kind = ActorKind::Boss,
                        .Index = current - 1,
                        .BossStage = current,
                        .SyncedId = SyncedIdOfStage(current, 0)});
    SpawnMinions(current);
}

void BossStages::CatchUpWithStage(int stage) {
    // The room's record may have raised the stage's number already, so their bosses are counted.
    int built = 0;
    // Beaten bosses count too, as long as they are still in the list. With one boss built and
    // stage 3 asked for, stages 2 and 3 are spawned.
    for (const BotActor& actor : *_state.Actors) built += actor.IsBoss ? 1 : 0;
    // A stage above the maximum must stop here, because SpawnBossStage would clamp it and create
    // the last boss twice.
    if (built >= stage || stage > _state.Goals->Boss.BossMaxStages) return;
    while (built < stage) SpawnBossStage(++built);
    for (BotActor& actor : *_state.Actors) {
        // Only the boss in slot 0 of the requested stage stays alive. Minions of every stage are
        // left as they are.
        if (!actor.IsBoss || !actor.Alive || actor.SyncedNpcId == SyncedIdOfStage(stage, 0)) continue;
        actor.Hp = 0;
        actor.Alive = false;
        if (actor.Root) actor.Root->setActive(false);
    }
}

void BossStages::SpawnGondola() {
    const std::string model = "mesh/character/thirdperson/boss/boss_02_gondola/mesh";
    auto* content = LumivexDataManager::Instance();
    // The raid goes on without a gondola when the content store or the model's entry is absent.
    if (!content || !content->Archives().HasPdeEntry(model + ".mesh.cache")) return;
    const eng::Ref<eng::Object> gondola = BuildAnimatedBossOrMonster(model, 1, false).Root;
    if (!gondola) return;
    gondola->setName("Boss02LavaGondolaCarrier");
    gondola->setParent(_state.Match->BattleRoot, eng::Keep::Local);
    gondola->setPosition(_state.Arena->CaptureCenter + kGondolaOffset);
    _state.Goals->Boss.Boss02GondolaGo = gondola;
}

// Stage 1 uses the boss spawn, stage 2 the arena's centre and later stages the red base. If no
// walkable ground is found nearby, the raw point is used.
glm::vec3 BossStages::BossSpawnPoint(int stage) const {
    const ArenaLayout& arena = *_state.Arena;
    glm::vec3 point = arena.BossSpawn;
    if (stage == 2) point = arena.CaptureCenter + eng::kUp * 0.25f;
    if (stage >= 3) point = arena.RedBasePos;
    return TrySnapWalkableNear(_state, point,
                               {.RayTop = 3.2f, .RayLength = 9, .IgnoreBaseGrace = true, .MaxClimb = 2.8f})
        .value_or(point);
}

void BossStages::SpawnMinions(int stage) {
    const BossFamily family = ResolveActiveBossFamilyIndex(*_state.Setup);
    const auto& spawns = _state.Arena->RedSpawns;
    // Without red spawns the boss fights alone; this also keeps the modulo below from dividing by
    // zero.
    if (spawns.empty()) return;
    // Stage 2 brings four minions, or six with the depot leader.
    const int count = stage + (family == BossFamily::DepotLeader ? 4 : 2);
    for (int i = 0; i < count; ++i) {
        const int archetype = MinionArchetype(family, i);
        const glm::vec3 point = spawns[static_cast<std::size_t>(i) % spawns.size()];
        // The sideways shift separates minions that share a spawn point. With three points,
        // minions 0 and 3 use the same one but are shifted by -3.3 and +3.3. If the shifted place
        // can't be snapped to walkable ground, the unshifted point is taken.
        const glm::vec3 shifted = point + eng::kRight * ((static_cast<float>(i) - 1.5f) * 2.2f);
        const WalkableSearch search{
            .RayTop = 2.8f, .RayLength = 8, .IgnoreBaseGrace = true, .MaxClimb = 2.6f};
        _factory.CreateBot({.Name = eng::format("{0} #{1}", kMinionTitles[archetype], i + 1),
                            .Team = BattleTeam::Opponents,
                            .Spawn = TrySnapWalkableNear(_state, shifted, search).value_or(point),
                            .Kind = ActorKind::Minion,
                            .Index = stage + i,
                            .BossStage = stage,
                            .MinionArchetype = archetype,
                            .SyncedId = SyncedIdOfStage(stage, i + 1)});
    }
}

// Each model is built only for the loading this causes and destroyed at once, so nothing joins the
// actor list. It starts after BossCurrentStage, so on the last stage it does nothing.
void BossStages::PreloadLaterStages() {
    const BossGoal& boss = _state.Goals->Boss;
    for (int stage = boss.BossCurrentStage + 1; stage <= boss.BossMaxStages; ++stage)
        eng::destroyNow(BuildAnimatedBossOrMonster(_state.Setup->SelectedBossModelId, stage, false).Root);
}

} // namespace lumivex
