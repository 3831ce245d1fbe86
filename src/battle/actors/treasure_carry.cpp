/*
 * Moves the treasure chest between a carrier's back and the ground. While somebody carries it, a
 * separate model hangs on the carrier. A drop first removes that model and the carrier's marks,
 * then puts the chest object of the shared treasure goal on the ground and shows it. Releasing and
 * placing are separate steps: a release alone leaves the chest object as it was.
 */
#include "battle/actors/treasure_carry.h"

#include "battle/actors/prop_fitting.h"
#include "battle/arena/ground.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/props.h"
#include "battle/effects/vfx.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_body.h"
#include "battle/state/mode_goals.h"
#include "content/teams.h"

namespace lumivex {

namespace {

void ForgetCarrier(TreasureGoal& treasure) {
    treasure.TreasureCarrierTeam = GoalOwner::Nobody;
    treasure.TreasureCarrierDisplayName.clear();
}

} // namespace

eng::Ref<eng::Object> TreasureCarry::AttachCarriedTreasureToActor(eng::Object* actorRoot,
                                                                  std::string_view name) {
    if (!actorRoot) return {};
    eng::Object* bone = FindBoneByNames(actorRoot, {"back_b", "back_a", "chest"});
    // Without one of these bones the chest hangs 0.88 above the root, which then also becomes its
    // parent.
    const glm::vec3 anchor = bone ? bone->position() : actorRoot->position() + eng::kUp * 0.88f;
    eng::Ref<eng::Object> carried = eng::Object::create(name, bone ? bone : actorRoot);
    // Behind the anchor and slightly above it, but turned like the root, so the bone's own
    // rotation doesn't tilt the chest.
    carried->setPositionAndRotation(anchor - actorRoot->forward() * 0.28f + eng::kUp * 0.08f,
                                    actorRoot->rotation());

    // When no prop can be made, a coloured box takes its place, so the carrier still shows a load.
    if (const eng::Ref<eng::Object> model = InstantiateFirstProp({kTreasureChestModel, kStaticChestModel})) {
        CenterPropAtWorldOrigin(*model, *carried, PropAnchor::Center, 0.78f);
    } else {
        CreateColoredShape(eng::Shape::Cube, "Chest", carried, {0.95f, 0.76f, 0.16f, 1})
            ->setLocalScale({0.55f, 0.42f, 0.42f});
    }
    _effects.Fx().SpawnAuthenticPcVfx(kGoldGlowVfx, carried->position(),
                                      {.Parent = carried, .Scale = 0.55f, .Loop = true, .Life = 30});
    return carried;
}

void TreasureCarry::AttachCarriedFlagToPlayer() {
    eng::Ref<eng::Object>& carried = _state.Goals->Treasure.PlayerCarriedFlagVisual;
    // The old model goes first: the field is overwritten next, and ReleasePlayerCarrier finds the
    // model only through it.
    eng::destroy(carried);
    carried = AttachCarriedTreasureToActor(_state.Body->PlayerGo, "PlayerCarriedChest3D");
}

void TreasureCarry::ReleasePlayerCarrier() {
    TreasureGoal& treasure = _state.Goals->Treasure;
    treasure.PlayerCarryingTreasure = false;
    eng::destroy(treasure.PlayerCarriedFlagVisual);
    ForgetCarrier(treasure);
}

void TreasureCarry::ReleaseBotCarrier(BotActor* bot) {
    TreasureGoal& treasure = _state.Goals->Treasure;
    if (bot) {
        bot->CarryingTreasure = false;
        eng::destroy(bot->CarriedObjectiveVisual);
    }
    // Another actor's link stays. A null `bot` matches only a link that is already empty or
    // expired.
    if (treasure.TreasureCarrierBot.lock().get() == bot) treasure.TreasureCarrierBot.reset();
    ForgetCarrier(treasure);
}

void TreasureCarry::ReturnChest() {
    const TreasureGoal& treasure = _state.Goals->Treasure;
    if (!treasure.TreasureChestGo) return;
    treasure.TreasureChestGo->setPosition(treasure.TreasureResetPos);
    treasure.TreasureChestGo->setActive(true);
}

void TreasureCarry::LayChestDown(const glm::vec3& atPos) {
    TreasureGoal& treasure = _state.Goals->Treasure;
    if (!treasure.TreasureChestGo) return;
    treasure.TreasureChestGo->setPosition(
        SnapGroundLocal(_state, atPos, _state.Arena->FloorY, kFreeGroundSearch));
    treasure.TreasureChestGo->setActive(true);
    // The time on the ground counts anew from each drop.
    treasure.TreasureGroundIdleTimer = 0;
}

void TreasureCarry::DropTreasureFromPlayer(const glm::vec3& atPos) {
    ReleasePlayerCarrier();
    LayChestDown(atPos);
    _state.Events->OnSupplyPickupToast.raise("Đã rơi Rương Báu!");
}

void TreasureCarry::DropTreasureFromBot(BotActor* bot, const glm::vec3& atPos) {
    ReleaseBotCarrier(bot);
    LayChestDown(atPos);
}

void TreasureCarry::DropTreasureIfCarriedBy(BotActor& bot) {
    const TreasureGoal& treasure = _state.Goals->Treasure;
    // Either mark is enough: an actor whose flag is off still drops the chest while the goal's
    // link points to it.
    if (!bot.CarryingTreasure && treasure.TreasureCarrierBot.lock().get() != &bot) return;
    DropTreasureFromBot(&bot, bot.Root ? bot.Root->position() : treasure.TreasureResetPos);
}

} // namespace lumivex
