/*
 * Scores a match in which sides touch gold ingots and deliver a chest to a vault. Each frame
 * handles the ingots first, then at most one state of the chest: on the hero, on another actor or
 * on the ground. `PlayerCarryingTreasure`, `TreasureCarrierBot` and the chest's active flag
 * together select that state, so a handover has to keep them in step. The hero is judged on his
 * own client, while bots pick up and score only on the room authority; otherwise each client would
 * count the same bot again.
 */
#include "battle/modes/treasure.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/treasure_carry.h"
#include "battle/arena/ground.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/match_end.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/modes/objective_zone.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "content/teams.h"
#include "engine/geometry.h"
#include "net/network_manager.h"

namespace lumivex {

namespace {

// The pickup toast has "+50" written into its text, so the two have to change together.
constexpr int kIngotPoints = 50;
/// A chest that lies away from its start point for this long is put back.
constexpr float kReturnSeconds = 25;

// True is passed when the hero's side delivers and also when the hero puts the chest on; false
// when the other side delivers or another actor takes the chest. Without a synthesizer the cue is
// skipped.
void PlayFlagCue(bool scored) {
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayFlagEvent(scored);
}

// The first match in list order wins, not the nearest: with two bots in reach, the one earlier in
// the list is returned even if the other stands closer.
template <class Test> BotActor* FirstPresentActor(ActorList& actors, const Test& standsNear) {
    for (BotActor& actor : actors) {
        if (actor.IsPresent() && standsNear(actor)) return &actor;
    }
    return nullptr;
}

} // namespace

void Treasure::UpdateTreasureSnatchObjectives(float dt) {
    TreasureGoal& treasure = _state.Goals->Treasure;
    // Cleared before the cases below run, so an offer lasts for one frame and the button goes away
    // when nothing renews it.
    _state.Goals->Prompt.CanPlayerInteractObjective = false;
    for (auto ingot = treasure.TreasureIngots.rbegin(); ingot != treasure.TreasureIngots.rend(); ++ingot) {
        if (*ingot && (*ingot)->active()) UpdateIngot(**ingot, dt);
    }

    // Worked out once, before any handover of this frame. An inactive chest is one that is being
    // carried, hence the check of `active()`.
    const bool isOnGround = !treasure.PlayerCarryingTreasure && treasure.TreasureCarrierBot.expired() &&
                            treasure.TreasureChestGo && treasure.TreasureChestGo->active();
    ObjectivePrompt& prompt = _state.Goals->Prompt;
    // Somebody else may have taken the chest while the hero was still putting it on. Channels of
    // other kinds are left running.
    if (!isOnGround && prompt.ObjectiveChannelKind == ObjectiveChannel::EquipTreasure)
        EndObjectiveChannel(prompt);

    // One case per frame: a chest that was just delivered or dropped can't be taken again at once.
    if (treasure.PlayerCarryingTreasure)
        UpdatePlayerCarrier();
    else if (const auto carrier = treasure.TreasureCarrierBot.lock())
        UpdateBotCarrier(*carrier);
    else if (isOnGround)
        UpdateChestOnGround(*treasure.TreasureChestGo, dt);
    // A press made while nothing was on offer is dropped here; kept, it would trigger the next
    // offer as soon as the hero came into reach.
    if (!_state.Goals->Prompt.CanPlayerInteractObjective) _state.Input->ObjectiveInteractQueued = false;
    // The winning points may have come from another member of the room.
    FinishAtWinScore();
}

void Treasure::UpdateIngot(eng::Object& ingot, float dt) {
    ingot.turnInWorld({0, 95 * dt, 0});
    const glm::vec3 position = ingot.position();
    // The hero is tested before the bots and has the longer reach, 2.6 against 2.4, so he gets an
    // ingot that both touch in the same frame.
    if (_state.Vitals->PlayerAlive && glm::distance(_state.Body->Position(), position) < 2.6f) {
        AddObjectiveScore(_state, GoalOwner::Local, kIngotPoints);
        if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayUiEquip();
        _state.Events->OnSupplyPickupToast.raise("Nhặt Vàng (+50 Điểm Đoạt Bảo)!");
        _effects.Fx().SpawnVfxRing(position + eng::kUp * 0.2f,
                                   {"vfx/textures/halo_life.dds", {1, 0.88f, 0.22f, 0.92f}, 2.8f}, 0.45f);
    } else {
        // Every client has ingots of its own. Members score at theirs, and the bots at the host's.
        const bool botsScore = IsRoomAuthority(_state);
        // On a client that isn't the authority the test fails for every actor, so `finder` stays
        // null and the ingot is left where it is.
        const BotActor* finder = FirstPresentActor(*_state.Actors, [&](const BotActor& actor) {
            return botsScore && !actor.IsRemoteOnlinePlayer &&
                   glm::distance(actor.Root->position(), position) <= 2.4f;
        });
        if (!finder) return;
        AddObjectiveScore(_state, OwnerOfTeam(finder->Team), kIngotPoints);
    }
    // Reached only after somebody has scored. The same object is moved and used again, so the
    // number of ingots stays constant.
    ingot.setPosition(RandomArenaPoint(_state));
    FinishAtWinScore();
}

void Treasure::UpdatePlayerCarrier() {
    TreasureGoal& treasure = _state.Goals->Treasure;
    treasure.TreasureCarrierTeam = GoalOwner::Local;
    treasure.TreasureCarrierDisplayName = ActiveCharacterName("Bạn");
    // A dead carrier neither delivers nor gets the drop button, but the carrier's team and name
    // above are still refreshed.
    if (!_state.Vitals->PlayerAlive) return;

    const glm::vec3 hero = _state.Body->Position();
    // Delivery is tested before the drop button is offered, so inside 3.9 units of the vault the
    // hero delivers without a press. Height doesn't count. Without a vault only the drop remains.
    if (treasure.BlueTreasureVaultGo &&
        eng::flatDistance(hero, treasure.BlueTreasureVaultGo->position()) < 3.9f) {
        _carry.ReleasePlayerCarrier();
        _carry.ReturnChest();
        AddObjectiveScore(_state, GoalOwner::Local, kDeliveryPoints);
        PlayFlagCue(true);
        _state.Events->OnSupplyPickupToast.raise(
            "Giao Rương Thành Công (+200 Điểm Đoạt Bảo)! Kho báu đã được thiết lập lại!");
        FinishAtWinScore();
    } else if (OfferObjectiveButton(_state, "THẢ RƯƠNG", kChestIconPath)) {
        _carry.DropTreasureFromPlayer(hero);
    }
}

void Treasure::UpdateBotCarrier(BotActor& carrier) {
    // A carrier who is no longer present loses the chest at once, and no delivery is tested for
    // him in this frame.
    if (!carrier.IsPresent()) {
        _carry.DropTreasureIfCarriedBy(carrier);
        return;
    }
    TreasureGoal& treasure = _state.Goals->Treasure;
    treasure.TreasureCarrierTeam = OwnerOfTeam(carrier.Team);
    treasure.TreasureCarrierDisplayName = carrier.Name;
    // A member's own client knows when he arrives, and the host when a bot does.
    if (carrier.IsRemoteOnlinePlayer || !IsRoomAuthority(_state)) return;
    // Allies deliver to the blue vault and all others to the red one. A missing vault means no
    // delivery, and the carrier keeps the chest.
    const eng::Object* vault = carrier.IsAlly() ? treasure.BlueTreasureVaultGo : treasure.RedTreasureVaultGo;
    if (!vault || eng::flatDistance(carrier.Root->position(), vault->position()) >= 3.8f) return;

    // The caller's locked reference keeps the actor alive through the release, so his team and
    // name can still be read for the score and the toast.
    _carry.ReleaseBotCarrier(&carrier);
    _carry.ReturnChest();
    AddObjectiveScore(_state, OwnerOfTeam(carrier.Team), kDeliveryPoints);
    AnnounceDelivery(carrier);
    FinishAtWinScore();
}

// Gives only the cue and the toast. The points are added separately by the caller, so announcing a
// delivery never changes the score.
void Treasure::AnnounceDelivery(const BotActor& carrier) {
    PlayFlagCue(carrier.IsAlly());
    _state.Events->OnSupplyPickupToast.raise(carrier.Name +
                                             " giao Rương (+200 Điểm)! Kho báu đã thiết lập lại!");
}

void Treasure::UpdateChestOnGround(eng::Object& chest, float dt) {
    TreasureGoal& treasure = _state.Goals->Treasure;
    treasure.TreasureCarrierTeam = GoalOwner::Nobody;
    treasure.TreasureCarrierDisplayName.clear();
    // Time counts only while the chest lies more than 2.5 units from its start point. At 50 frames
    // per second, the 25 seconds take about 1250 such frames.
    if (glm::distance(chest.position(), treasure.TreasureResetPos) > 2.5f) {
        treasure.TreasureGroundIdleTimer += dt;
        if (treasure.TreasureGroundIdleTimer >= kReturnSeconds) {
            treasure.TreasureGroundIdleTimer = 0;
            _carry.ReturnChest();
            _state.Events->OnSupplyPickupToast.raise("Kho báu đã được thiết lập lại ở trung tâm!");
        }
    }

    ObjectivePrompt& prompt = _state.Goals->Prompt;
    // Read after the possible return above, so that reach is measured from where the chest lies
    // now.
    const glm::vec3 position = chest.position();
    // Leaving the circle of 4 units, or dying, cancels the hero's channel. Only then are the bots
    // considered, and they have to come within 2.3 units.
    if (!_state.Vitals->PlayerAlive || eng::flatDistance(_state.Body->Position(), position) > 4) {
        if (prompt.ObjectiveChannelKind == ObjectiveChannel::EquipTreasure) EndObjectiveChannel(prompt);
        // A remote player puts the chest on with his own button, and his client announces it. The host does
        // so for the bots.
        if (!IsRoomAuthority(_state)) return;
        BotActor* finder = FirstPresentActor(*_state.Actors, [&](const BotActor& actor) {
            return !actor.IsRemoteOnlinePlayer && eng::flatDistance(actor.Root->position(), position) <= 2.3f;
        });
        if (finder) GiveChestTo(*finder);
        return;
    }

    // While the hero is in reach, no actor can take the chest.
    if (OfferObjectiveButton(_state, "ĐEO RƯƠNG", kChestIconPath))
        StartObjectiveChannel(prompt, ObjectiveChannel::EquipTreasure, 0.72f);
    // A started channel goes on in later frames without another press, for as long as the hero
    // stays alive and in reach.
    if (prompt.ObjectiveChannelKind != ObjectiveChannel::EquipTreasure) return;
    prompt.ObjectiveChannelText = "Đang đeo rương...";
    if (AdvanceObjectiveChannel(prompt, dt)) CompletePlayerEquipTreasure();
}

// Expects a chest that nobody carries, since it doesn't check for an earlier carrier. The chest
// itself is only deactivated, and a separate model is attached to the actor; the inactive chest
// and the carrier reference make the next update take the carrier's branch.
void Treasure::GiveChestTo(BotActor& actor) {
    TreasureGoal& treasure = _state.Goals->Treasure;
    if (treasure.TreasureChestGo) treasure.TreasureChestGo->setActive(false);
    treasure.TreasureCarrierBot = actor.Ref();
    treasure.TreasureCarrierTeam = OwnerOfTeam(actor.Team);
    treasure.TreasureCarrierDisplayName = actor.Name;
    actor.CarryingTreasure = true;
    actor.CarriedObjectiveVisual = _carry.AttachCarriedTreasureToActor(
        actor.Root, actor.IsRemoteOnlinePlayer ? kRemoteCarriedChestName : "BotCarriedChest3D");
    PlayFlagCue(false);
    const std::string side = actor.IsAlly() ? "<Đội Xanh>" : "<Đội Đỏ>";
    _state.Events->OnSupplyPickupToast.raise(side + " " + actor.Name + " đã Đeo Rương!");
}

// Works without a running channel too, as neither reach nor progress is checked here. Both wing
// flags are cleared, so the hero doesn't go on flying or gliding as he takes the chest.
void Treasure::CompletePlayerEquipTreasure() {
    EndObjectiveChannel(_state.Goals->Prompt);
    _state.Goals->Prompt.ObjectiveChannelProgress01 = 0;
    _state.Motion->Wing.IsWingFlying = _state.Motion->Wing.IsGliding = false;

    TreasureGoal& treasure = _state.Goals->Treasure;
    if (treasure.TreasureChestGo) treasure.TreasureChestGo->setActive(false);
    treasure.PlayerCarryingTreasure = true;
    treasure.TreasureCarrierTeam = GoalOwner::Local;
    treasure.TreasureCarrierDisplayName = ActiveCharacterName("Bạn");
    _carry.AttachCarriedFlagToPlayer();
    PlayFlagCue(true);
    _state.Events->OnSupplyPickupToast.raise("<Đội Xanh> " + treasure.TreasureCarrierDisplayName +
                                             " đeo Rương! Đưa về Rương Xanh căn cứ!");
}

// The argument tells whether blue has won. If both sides have reached the winning score by the
// time of the check, blue gets the match.
void Treasure::FinishAtWinScore() {
    const MatchProgress& match = *_state.Match;
    if (match.ScoreBlue >= kObjectiveWinScore || match.ScoreRed >= kObjectiveWinScore)
        _combat.End().FinishMatch(match.ScoreBlue >= kObjectiveWinScore);
}

} // namespace lumivex
