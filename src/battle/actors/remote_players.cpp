/*
 * Creates, rebuilds, rearms and revives the figures of the other members of a room, and judges
 * from their frames whether they still take part and live. A spawn request first finds or adds the
 * actor, making room by removing a bot if needed, and then rebuilds the model only when a text
 * that sums up the appearance has changed. Values sent by members are clamped, replaced or refused
 * before they reach models and paths, and costly steps draw on the allowance of each member.
 * Remote actors share one list with the bots, so both count towards the size of a side.
 */
#include "battle/actors/remote_players.h"

#include "avatar/actors/hero_builder.h"
#include "avatar/actors/weapon_mount.h"
#include "avatar/wings/wing_flap.h"
#include "battle/actors/actor_factory.h"
#include "battle/actors/actor_life.h"
#include "battle/actors/peer_input.h"
#include "battle/actors/treasure_carry.h"
#include "battle/arena/spawns.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/vfx.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/battle_tables.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "content/occupation.h"
#include "engine/clock.h"
#include "engine/text.h"
#include "net/battle_room.h"
#include "net/service_clock.h"
#include "progression/player_limits.h"
#include "progression/weapons/weapon_refit.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <vector>

namespace lumivex {

namespace {

// A row for each class, a column for each weapon slot. The names are folders, which
// ResolveDefaultRemoteWeaponForClass turns into full model paths.
constexpr ClassWeaponTable kDefaultWeaponNames{{{"smg_01", "bow_01", "shield_43"},
                                                {"machinegun_01", "rpg_01", "knives_47"},
                                                {"sniperrifle_01", "pistol_01", "knives_47"},
                                                {"sprayer_01", "crossbow_01", "knives_47"}}};
constexpr int kDefaultRoomSize = 10;
// A member who reports a lower maximum gets the base health of his class instead.
constexpr int kMinMemberMaxHp = 1500;
constexpr float kRespawnProtectionSeconds = 3;

int KnownWeaponSlot(int slot) { return std::clamp(slot, 0, kBattleWeaponSlots - 1); }

// The member's record wins, then the class from his state frame. With neither, the slot number
// decides, so the same slot gets the same class each time.
Occupation OccupationOf(const RemotePlayerRequest& request) {
    if (request.Member) return ClampOccupation(request.Member->occ);
    return request.FrameOccupation == Occupation::None ? OccupationInTurn(request.SlotId)
                                                       : ClampOccupation(request.FrameOccupation);
}

bool NamesAnAsset(std::string_view name) { return !eng::blank(name) && IsSafePeerAssetName(name); }

// Part names come from another client and may become parts of archive paths. A refused part is
// emptied or taken out of its list, and the rest of the card stays usable.
void DropUnsafeParts(AvatarCardDefinition& card) {
    const auto isUnsafe = [](const auto& part) { return !IsSafePeerAssetName(part.Name); };
    for (AvatarPartSpec* part :
         {&card.Skin, &card.Eye, &card.Mouth, &card.Nose, &card.Beard, &card.Hair, &card.Helmet}) {
        if (isUnsafe(*part)) *part = {};
    }
    for (auto* parts : {&card.DressLayers, &card.TrinketsAboveNeck, &card.TrinketsUpper, &card.TrinketsLower})
        std::erase_if(*parts, isUnsafe);
    // The ear also carries positions, where NaN or a huge number would spoil the model as much as
    // a bad name.
    if (isUnsafe(card.Ear) || !IsUsablePeerValue(card.Ear.LeftPos) || !IsUsablePeerValue(card.Ear.RightPos))
        card.Ear = {};
}

/// None for a text that can't be read or that names no parts.
AvatarCardRef OwnCardOf(const CloudRoomMemberDto& member) {
    const AvatarCardRef card = eng::blank(member.avatarJson) ? nullptr : CardFromJson(member.avatarJson);
    if (!card) return nullptr;
    // Must come before the test below, so that a card whose only parts were refused counts as
    // naming none.
    DropUnsafeParts(*card);
    return card->Skin || card->Hair || !card->DressLayers.empty() ? card : nullptr;
}

// Returns -1 for no card. The data manager must exist, which SpawnOrRefreshRemoteOnlinePlayerActor
// checks before it builds.
int CardIndexOfSid(int sid) {
    if (sid <= 0) return -1;
    const auto& cards = LumivexDataManager::Instance()->Cards().AvatarCards;
    const auto found =
        std::ranges::find_if(cards, [sid](const AvatarCardRef& card) { return card && card->Sid == sid; });
    return found == cards.end() ? -1 : static_cast<int>(found - cards.begin());
}

// The actor's class has to be set already, because a missing or refused weapon name is replaced by
// the class default for that slot.
void TakeEquipment(BotActor& actor, const CloudRoomMemberDto& member) {
    const std::array<std::string_view, kBattleWeaponSlots> weapons{member.weapon0, member.weapon1,
                                                                   member.weapon2};
    const std::array refits{member.refit0, member.refit1, member.refit2};
    for (int slot = 0; slot < kBattleWeaponSlots; ++slot) {
        actor.RemoteWeaponIds[slot] = NamesAnAsset(weapons[slot])
                                          ? std::string(weapons[slot])
                                          : ResolveDefaultRemoteWeaponForClass(actor.Occupation, slot);
        actor.RemoteWeaponRefits[slot] = std::clamp(refits[slot], 0, MaxRefitLevel);
    }
    actor.RemoteWingId = NamesAnAsset(member.wingId) ? member.wingId : "";
    actor.AvatarCardIndex = CardIndexOfSid(member.cardSid);
}

void TakeName(BotActor& actor, const CloudRoomMemberDto* member) {
    constexpr int kMaxName = 64;
    // Cut to 64 units, so a long name can't flood the labels. A blank name leaves the earlier one
    // in place, and the numbered name below is used only while there is none.
    if (member && !eng::blank(member->charName)) actor.Name = eng::left16(member->charName, kMaxName);
    if (eng::blank(actor.Name)) actor.Name = eng::format("Chiến Binh #{0}", actor.RemoteOnlineSlotId);
}

void TakeStanding(BotActor& actor, const CloudRoomMemberDto& member) {
    actor.RemoteOnlineUsername = member.username;
    // A rank below 1 counts as not reported and keeps the known one.
    if (member.rankTier >= 1) actor.RemoteRankTier = std::min(member.rankTier, kMaxRankTier);
    RaiseToReported(actor.Kills, member.kills);
    RaiseToReported(actor.Deaths, member.deaths);
}

BotActor& AddRemotePlayer(ActorList& actors, const RemotePlayerRequest& request) {
    const bool reportsHp = request.Member && request.Member->maxHp >= kMinMemberMaxHp;
    BotActor& actor = actors.Add();
    actor.IsRemoteOnlinePlayer = true;
    actor.RemoteOnlineSlotId = request.SlotId;
    actor.Alive = true;
    // Starts at full health: a reported maximum of 2400 is taken over, one of 1400 is not.
    actor.Hp = actor.MaxHp =
        reportsHp ? static_cast<float>(request.Member->maxHp) : ClassBaseHp(OccupationOf(request));
    actor.HitRadius = 0.34f;
    actor.HitHeight = 1.5f;
    // Target and packet time start with the spawn, so the actor has a valid place to stand before
    // his first state frame.
    actor.RemoteNetTargetPos = request.Spawn;
    actor.RemoteNetLastPacketTime = eng::realSeconds();
    return actor;
}

/// The number of actors that a side holds; the local player is no actor.
int SideCapacity(const MatchSetup& setup, BattleTeam team) {
    const int chosen = setup.CustomPracticeRoomMaxPlayers;
    // A size below the minimum counts as not chosen and gives the default.
    const int roomSize = chosen < kMinRoomSize ? kDefaultRoomSize : std::min(chosen, kMaxRoomSize);
    if (HasNoBases(setup.SelectedGameMode)) return roomSize - 1;
    // A room of 10 holds 4 actors beside the local player and 5 against him; a room of 7 holds 2
    // and 4, since the odd place goes to the opponents.
    return team == BattleTeam::Local ? roomSize / 2 - 1 : roomSize - roomSize / 2;
}

} // namespace

// Lists what the model is built from, so two equal texts mean that no rebuild is needed. The card
// text enters by length and hash to keep the result short, and the team because it decides the
// ring's colour. A new field that changes the look must be added here, or members would keep their
// old model.
std::string ComputeRemoteAppearanceSignature(const CloudRoomMemberDto* member, Occupation fallbackOcc,
                                             BattleTeam team) {
    if (!member) return eng::format("fallback_{0}_t{1}", NumberOf(fallbackOcc), static_cast<int>(team));
    const std::size_t cardHash =
        member->avatarJson.empty() ? 0 : std::hash<std::string>{}(member->avatarJson);
    return eng::format("{0}_{1}_{2}_{3}_{4}_{5}_{6}_{7}_{8}_{9}_{10}_{11}_{12}_t{13}",
                       NumberOf(ClampOccupation(member->occ)), member->gender, member->formIdx,
                       member->cardSid, member->avatarJson.size(), cardHash, member->wingId, member->weapon0,
                       member->weapon1, member->weapon2, member->refit0, member->refit1, member->refit2,
                       static_cast<int>(team));
}

std::string ResolveDefaultRemoteWeaponForClass(Occupation occupation, int slot) {
    // A slot outside the table gives the first weapon, not the nearest one: slot 5 leads to column
    // 0.
    const int column = slot == KnownWeaponSlot(slot) ? slot : 0;
    return eng::format("mesh/weapon/{0}/rv1_lod0", kDefaultWeaponNames[occupation][column]);
}

// Returns null when there is no battle to stand in or when the member's allowance forbids a new
// actor. Otherwise the actor returned may still wear his previous look.
BotActor* RemotePlayers::SpawnOrRefreshRemoteOnlinePlayerActor(const RemotePlayerRequest& request) {
    if (!LumivexDataManager::Instance() || !_state.Match->BattleRoot) return nullptr;
    BotActor* actor = _state.Actors->FindRemotePlayer(request.SlotId);
    if (!actor) {
        // Asked before a bot is removed, so a refused member costs nobody a place.
        if (!_allowance.Take(PeerActivity::Look, request.SlotId)) return nullptr;
        // Has to precede the adding, because the count of the side must not include the newcomer
        // yet.
        FreeSlotOnSide(request.Team);
        actor = &AddRemotePlayer(*_state.Actors, request);
    }
    TakeName(*actor, request.Member);
    const Occupation occupation = OccupationOf(request);
    std::string signature = ComputeRemoteAppearanceSignature(request.Member, occupation, request.Team);
    // A new actor has no model, so he passes without paying a second time. If a rebuild is
    // refused, the old signature stays, and the next request tries again.
    if (actor->Root && (actor->AppliedAppearanceSignature == signature ||
                        !_allowance.Take(PeerActivity::Look, request.SlotId)))
        return actor;

    actor->AppliedAppearanceSignature = std::move(signature);
    // Team and class must be stored before the build, which reads them for the ring, the default
    // weapons and the name of the model.
    actor->Team = request.Team;
    actor->Occupation = occupation;
    if (request.Member) TakeStanding(*actor, *request.Member);
    BuildModel(*actor, request);
    return actor;
}

// Removes at most one bot, and only on the client that decides for the room.
void RemotePlayers::FreeSlotOnSide(BattleTeam team) {
    const MatchSetup& setup = *_state.Setup;
    // The others lose the bot with the host's next snapshot.
    if (IsBossMode(setup) || IsSocialParkMode(setup) || !IsRoomAuthority(_state)) return;
    // Where there are no two sides, everybody takes a place from the same ones.
    const bool oneList = HasNoBases(setup.SelectedGameMode);
    int onSide = 0, bots = 0;
    BotActor* lastBot = nullptr;
    for (BotActor& actor : *_state.Actors) {
        // Counts over both sides, as the number of bots asked for is one for the whole match.
        if (!actor.IsRemoteOnlinePlayer) ++bots;
        if (!oneList && actor.Team != team) continue;
        ++onSide;
        // Without its mutants an outbreak would have nobody to fight.
        if (actor.IsRemoteOnlinePlayer || actor.IsBoss || actor.IsMutant) continue;
        // Whoever carries the treasure goes only when there is no other bot.
        if (!lastBot || lastBot->CarryingTreasure || !actor.CarryingTreasure) lastBot = &actor;
    }
    // One bot more than was asked for has stood in for a member who left.
    const bool standsIn = bots > setup.CustomPracticeBotCount;
    // A side of 5 with 5 actors gives up a bot; with 4 it keeps him unless he stands in for
    // somebody. A side full of members has no bot to give, and the newcomer is added anyway.
    if (lastBot && (onSide >= SideCapacity(setup, team) || standsIn)) _uses.Life.Remove(*lastBot);
}

void RemotePlayers::BuildModel(BotActor& actor, const RemotePlayerRequest& request) {
    // A rebuild happens where the figure stands, as the request's spawn point would throw him back
    // to the start.
    const glm::vec3 position = actor.Root ? actor.Root->position() : request.Spawn;
    const glm::quat rotation = actor.Root ? actor.Root->rotation() : eng::kIdentity;
    if (actor.Root) {
        // Effects are cleaned up while the old model still exists, since they may hang on it.
        _uses.Life.CleanupBotEffectsOnDeath(actor);
        eng::destroy(actor.Root);
    }

    // An empty record gives the class's default looks and weapons.
    static const CloudRoomMemberDto kUnlistedMember;
    const CloudRoomMemberDto& member = request.Member ? *request.Member : kUnlistedMember;
    // Fills the weapon and wing ids that the rest of the build reads.
    TakeEquipment(actor, member);
    // A weapon slot already in use outlives the rebuild; a negative one means that none was chosen
    // yet, and then the state frame decides.
    const int heldSlot = KnownWeaponSlot(actor.ActiveRemoteWeaponSlot >= 0 ? actor.ActiveRemoteWeaponSlot
                                                                           : request.FrameWeaponSlot);
    // Nobody holds a weapon in the social park, so stance, clip and model follow from this one
    // flag.
    const bool armed = !IsSocialParkMode(*_state.Setup);
    actor.ActiveRemoteWeaponSlot = heldSlot;
    actor.WeaponModelId = actor.RemoteWeaponIds[armed ? heldSlot : 0];

    const BuiltActor model =
        BuildAnimatedChibiHero({.Occupation = actor.Occupation,
                                .AvatarCardIndex = actor.AvatarCardIndex,
                                .WeaponId = armed ? actor.WeaponModelId : "",
                                .WingMeshId = actor.RemoteWingId,
                                .TeamColor = actor.IsAlly() ? kLocalSideColor : kOpponentSideColor,
                                .ShowTeamRing = true,
                                .WeaponRefitLevel = actor.RemoteWeaponRefits[heldSlot],
                                .GenderOverride = std::clamp(member.gender, 0, 1),
                                .FormOverride = std::clamp(member.formIdx, 0, 2),
                                .ExplicitCard = OwnCardOf(member)});
    model.Root->setName(
        eng::format("OnlinePeer_Slot{0}_{1}", actor.RemoteOnlineSlotId, NumberOf(actor.Occupation)));
    // The position is handed to AdoptModel below, but the rotation has to be restored here.
    model.Root->setLocalRotation(rotation);
    if (PdeSkeletonAnimator* animator = model.Animator) {
        animator->StepThrottleInterval = 0;
        animator->SetInCombatStance(armed);
        if (armed)
            animator->PlayWeaponState("stdidle");
        else
            animator->PlayDirectAvatarClip("idlea", true);
    }
    _uses.Factory.AdoptModel(actor, model, position);
    actor.WingFlap = model.Root->getInSubtree<WingFlapAnimator>(true);
    actor.GroundBaseY = position.y;
    actor.HasGroundBaseY = true;
    // The chest was attached to the previous model, so a carrier needs one on the new model.
    if (actor.CarryingTreasure)
        actor.CarriedObjectiveVisual =
            _uses.Treasure.AttachCarriedTreasureToActor(actor.Root, kRemoteCarriedChestName);
    // The fresh model knows nothing of a running stealth, so a hidden player would show up without
    // this.
    _uses.Effects.Stealth().CoverNewParts(actor);
    // Nothing else would hide the new model of a dead player.
    if (!actor.Alive) model.Root->setActive(false);
}

void RemotePlayers::EquipRemotePlayerWeaponSlot(BotActor& actor, int slot, bool playSwitchAnim) {
    if (IsSocialParkMode(*_state.Setup)) return;
    slot = KnownWeaponSlot(slot);
    // State frames repeat the held slot, so an unchanged one ends here without using up the
    // allowance.
    if (slot == actor.ActiveRemoteWeaponSlot && !actor.WeaponModelId.empty()) return;
    if (!LumivexDataManager::Instance() || !actor.RightWeaponSocket) return;
    // The next state frame asks again.
    if (!_allowance.Take(PeerActivity::WeaponChange, actor.RemoteOnlineSlotId)) return;

    // Stored only after the allowance was granted. If it were stored earlier, a refused change
    // would look done, and the next frame would no longer ask.
    actor.ActiveRemoteWeaponSlot = slot;
    actor.WeaponModelId = actor.RemoteWeaponIds[slot];
    actor.MuzzleTip = EquipWeaponOnSockets(actor.RightWeaponSocket, actor.LeftWeaponSocket,
                                           actor.WeaponModelId, actor.RemoteWeaponRefits[slot]);
    // The new weapon needs the look of a hidden player as well.
    _uses.Effects.Stealth().CoverNewParts(actor);
    if (!actor.Animator) return;
    actor.Animator->SetWeaponAnimFolderFromModel(actor.WeaponModelId);
    if (!playSwitchAnim) return;
    actor.Animator->TriggerActionOverlay("stdchange", {.speedMultiplier = 1.18f});
    // The weapon's own moving parts play beside the body's change clip, at nearly the same speed.
    TriggerEquippedWeaponPropClip(actor.RightWeaponSocket, "change", false, 1.15f);
}

// Applies a respawn message: state first, then the figure, then the effect. Messages about the own
// slot are ignored, because the local hero isn't in the actor list.
void RemotePlayers::HandleRemotePlayerRespawned(const RoomRespawn& respawn) {
    const BattleRoom* room = _state.Outside->Room;
    if (!_state.Match->InBattle || !_state.Match->BattleRoot) return;
    if (room && respawn.slotId == room->LocalRoomSlotId()) return;
    BotActor* actor = _state.Actors->FindRemotePlayer(respawn.slotId);
    // NaN or a far-off position would spread into movement and interpolation, so such a message is
    // dropped whole.
    if (!actor || !IsUsablePeerValue(respawn.pos) || !IsUsablePeerValue(respawn.yaw)) return;

    // The message itself proves the new life, so alive bits in later frames can be believed again.
    _aliveBitIgnoredUntil.erase(respawn.slotId);
    actor->MaxHp = std::max(static_cast<float>(respawn.maxHp), kMinRemoteMaxHp);
    // No reported health means full health. With a maximum of 2000, a report of 0 gives 2000, and
    // so does one of 2500.
    actor->Hp =
        std::clamp(static_cast<float>(respawn.hp >= 1 ? respawn.hp : respawn.maxHp), 1.0f, actor->MaxHp);
    actor->SpawnProtection = kRespawnProtectionSeconds;
    // All targets jump to the new place together; a leftover one would make the figure glide over
    // from where he died.
    actor->RemoteNetTargetPos = actor->RemoteInterpFromPos = actor->RemoteInterpToPos = respawn.pos;
    actor->RemoteNetVel = actor->RemoteInterpFromVel = actor->RemoteInterpToVel = eng::kZero;
    actor->RemoteNetTargetYaw = respawn.yaw;
    // Marks the running interpolation as finished.
    actor->RemoteInterpElapsed = actor->RemoteInterpDuration;
    actor->SmoothedHorizVel = eng::kZero;
    _uses.Life.CleanupBotEffectsOnDeath(*actor);

    Revive(*actor, respawn.pos);
    RefreshOverheadBar(*actor);
    if (!actor->Root) return;
    actor->Root->setRotation(eng::euler(0, respawn.yaw, 0));
    // Holds back only the halo. Health, place and protection are already set, so a member over his
    // limit still respawns correctly.
    if (!_allowance.Take(PeerActivity::Respawn, respawn.slotId)) return;
    _uses.Effects.Fx().AttachTimedPcBuffVfx(actor->Root, kProtectionHaloVfx, kRespawnProtectionSeconds,
                                            0.84f);
}

// The state changes even without a model, so that one built later isn't hidden as dead.
void RemotePlayers::Revive(BotActor& actor, const glm::vec3& position) {
    actor.Alive = true;
    actor.DeathVisualTimer = 0;
    if (!actor.Root) return;
    actor.Root->setPosition(position);
    actor.Root->setActive(true);
    SetOverheadBarShown(actor, true);
    if (actor.Animator) actor.Animator->PlayWeaponState("stdidle");
}

// Tells whether a member counts as present. In doubt the answer is yes: without a connected room
// or a running match, in the social park and after the end, silence means nothing.
bool RemotePlayers::TakesPart(int slotId) const {
    constexpr float kSecondsToArrive = 20;
    constexpr double kMaxSilence = 6;
    const BattleRoom* room = ConnectedRoom(_state);
    const CloudRoomDto* record = room ? room->ActiveRoomMeta() : nullptr;
    if (!record || record->status != RoomStatus::Playing) return true;
    if (IsSocialParkMode(*_state.Setup) || _state.Match->IsMatchEnded) return true;
    // The record is a snapshot, so its age is added. With 600 s in all, 585 left and a record 3 s
    // old, 18 s have been played, which is still within the time to arrive.
    const float secondsPlayed =
        record->matchDurationSec - record->matchRemainingSec + SecondsSinceServiceTime(record->serverNowMs);
    // After the first 20 s a member needs a frame from the last 6 s; one who was never heard
    // counts as absent.
    const auto heard = _heardAt.find(slotId);
    return secondsPlayed < kSecondsToArrive ||
           (heard != _heardAt.end() && eng::realSeconds() - heard->second < kMaxSilence);
}

// Has to be called for each arriving frame, since TakesPart judges by this time alone once the
// match is under way.
void RemotePlayers::NoteFrame(int slotId) { _heardAt[slotId] = eng::realSeconds(); }

// Frames sent before a death can arrive after it and still call the member alive. For as long as
// the corpse lies, ConfirmsAlive doesn't believe them.
void RemotePlayers::DistrustFramesInFlight(int slotId) {
    _aliveBitIgnoredUntil[slotId] = eng::realSeconds() + kRemoteCorpseSeconds;
}

// Returns the alive bit, but false while it is distrusted. A frame that reports him dead ends the
// distrust early, since the sender now knows of the death, and the next alive bit then counts.
// Otherwise it ends with the time set, or with a respawn message.
bool RemotePlayers::ConfirmsAlive(int slotId, bool aliveBit) {
    const auto ignored = _aliveBitIgnoredUntil.find(slotId);
    if (ignored == _aliveBitIgnoredUntil.end()) return aliveBit;
    if (aliveBit && eng::realSeconds() < ignored->second) return false;
    _aliveBitIgnoredUntil.erase(ignored);
    return aliveBit;
}

} // namespace lumivex
