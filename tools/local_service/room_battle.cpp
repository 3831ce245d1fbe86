/*
 * Relays the fighting between clients and keeps the score without simulating anything. Hits arrive
 * as text and are noted in the target's lastHit; the death itself comes when the victim's own
 * state frame drops the alive flag. ReportDeath then credits the noted hit, tells everybody and
 * ends the match if the goal is reached. Bots have no client, so the host speaks for them, and
 * their hits, kills and snapshots are refused from anybody else. The sender's slot is taken from
 * his member entry or checked against it.
 */
#include "engine/store.h"
#include "net/match_claims.h"
#include "tools/local_service/clock.h"
#include "tools/local_service/room.h"

namespace local_service {
namespace {

// A fall 1.5 s after a hit is still the attacker's kill.
constexpr double kKillCreditSeconds = 2;

} // namespace

void Room::HandleBinary(int accountId, std::string_view frame) {
    Member* sender = ByAccount(accountId);
    if (!sender) return;
    const eng::ByteReader bytes(eng::bytesOf(frame));
    const auto kind = bytes.at<std::uint8_t>(0);
    // The slot is read only after the size has been checked, and it must be the sender's own, so
    // nobody moves another's hero.
    const bool isState = kind == kFrameKindPlayerState && frame.size() >= kMinPlayerStateFrameSize &&
                         frame.size() <= kMaxPlayerStateFrameSize &&
                         bytes.at<std::uint8_t>(PlayerStateLayout::Slot) == sender->slotId;
    const bool isSnapshot = kind == kFrameKindNpcSnapshot && frame.size() >= kMinNpcSnapshotSize &&
                            frame.size() <= kMaxNpcSnapshotSize && IsHost(*sender);
    if ((!isState && !isSnapshot) || !sender->frames.Take()) return;
    for (const Member& member : _members) {
        if (&member != sender) member.peer->Send(frame, true);
    }
    // After the relay, so the others are sent the state in which he dies before the report of the
    // death.
    if (isState) ReadVitals(*sender, frame);
}

/// Only a member's own client knows his rolls, shields and defence, so only it decides whether he dies.
void Room::ReadVitals(Member& sender, std::string_view frame) {
    const eng::ByteReader bytes(eng::bytesOf(frame));
    sender.hp = bytes.at<std::uint16_t>(PlayerStateLayout::Health);
    sender.maxHp = std::max<int>(bytes.at<std::uint16_t>(PlayerStateLayout::MaxHealth), 1);
    sender.Hear();
    AwaitState(sender, kMaxStateSilence);
    // Only the step from alive to dead is a death; frames that repeat it change nothing. The
    // allowance is asked last, so it is spent on nothing else.
    const bool alive = (bytes.at<std::uint8_t>(PlayerStateLayout::ActionFlags) & kActionAlive) != 0;
    // What happens just after the end no longer counts.
    if (std::exchange(sender.alive, alive) && !alive && !IsWaiting() && sender.deathReports.Take())
        ReportDeath(sender);
}

bool Room::WasJustHit(const Member& member) const {
    return member.lastHit && _clock.SecondsSince(member.lastHit->time) <= kKillCreditSeconds;
}

void Room::ReportDeath(Member& victim) {
    // Without a recent hit nobody gets the kill, since slot 0 finds no member, but the other side
    // can still get its point in modes where kills decide.
    Hit hit{.attackerName = "Kẻ Địch", .attackerTeam = OtherTeam(victim.team), .targetName = victim.charName};
    if (WasJustHit(victim)) hit = *victim.lastHit;
    victim.lastHit.reset();
    victim.hp = 0;
    ++victim.deaths;
    // The death is reported even if the credit is refused. The credit comes first so that the
    // message carries the new score, and EndMatchIfDecided last so that the result follows the
    // death.
    CreditKill(hit.attackerSlot, hit.attackerTeam);
    BroadcastDamage(hit, victim, 0);
    EndMatchIfDecided();
}

void Room::Handle(Member& sender, const RoomCombatHit& hit) {
    Member* target = BySlot(hit.targetSlot);
    const bool fromBot = hit.fromBot.value_or(false);
    if (!target || !target->alive || (fromBot && !IsHost(sender))) return;
    if (target == &sender && !fromBot) {
        // The others read of his fall what he reads, unless somebody has earned the kill.
        const bool inMap = hit.weaponRes == RoomCombatHit::kHardLanding;
        if (!WasJustHit(sender))
            sender.lastHit = Hit{.attackerName = inMap ? "Rơi Từ Trên Cao" : sender.charName,
                                 .attackerTeam = OtherTeam(sender.team),
                                 .targetName = inMap ? sender.charName : "Rơi Khỏi Bản Đồ",
                                 .weaponRes = CleanText(hit.weaponRes, kMaxResourceLength),
                                 .time = _clock.Now()};
        return;
    }
    const RoomTeam attackerTeam =
        fromBot ? KnownRoomTeam(hit.botTeam.value_or(OtherTeam(target->team))) : sender.team;
    // The last hit gets the kill.
    if (hit.damage <= 0 || !AreOpponents(attackerTeam, target->team)) return;
    // ReportDeath reads this later. Slot 0 marks a bot, for which no kill count is kept.
    target->lastHit = Hit{.attackerSlot = fromBot ? 0 : sender.slotId,
                          .attackerName = fromBot ? CleanText(hit.botName.value_or("")) : sender.charName,
                          .attackerTeam = attackerTeam,
                          .targetName = target->charName,
                          .isCrit = hit.isCrit,
                          .isHeadshot = hit.isHeadshot,
                          .weaponRes = CleanText(hit.weaponRes, kMaxResourceLength),
                          .toxin = hit.toxin,
                          .time = _clock.Now()};
    // The host only names the bot that has killed him.
    if (target == &sender) return;
    const int damage = ClampAmount(hit.damage);
    // Stops at 1, since only his own client reports his death: 300 health and a hit of 500 leave 1
    // until his next state.
    target->hp = std::max(target->hp - damage, 1);
    BroadcastDamage(*target->lastHit, *target, damage);
}

void Room::BroadcastDamage(const Hit& hit, const Member& target, int damage) const {
    // The killed flag follows from the target: ReadVitals has cleared alive before ReportDeath
    // gets here, while after a plain hit it is still set.
    Broadcast(RoomCombatDamage{.attackerSlot = hit.attackerSlot,
                               .attackerName = hit.attackerName,
                               .targetSlot = target.slotId,
                               .targetName = hit.targetName,
                               .damage = damage,
                               .newHp = target.hp,
                               .isCrit = hit.isCrit,
                               .isHeadshot = hit.isHeadshot,
                               .killed = !target.alive,
                               .weaponRes = hit.weaponRes,
                               .toxin = hit.toxin,
                               .scoreBlue = _meta.scoreBlue,
                               .scoreRed = _meta.scoreRed});
}

void Room::Handle(Member& sender, RoomNpcHit hit) {
    hit.attackerSlot = sender.slotId;
    hit.attackerName = sender.charName;
    Host().peer->SendText(Outgoing::Of(hit).Text());
}

void Room::Handle(Member& sender, RoomNpcKill kill) {
    if (IsWaiting() || !IsHost(sender) || !_botDeaths.Take()) return;
    for (std::string* name : {&kill.killerName, &kill.victimName}) *name = CleanText(*name);
    const RoomTeam killerTeam = KnownRoomTeam(kill.killerTeam);
    // A refused kill between opponents isn't shown at all, while one that isn't between opponents
    // is passed on without credit.
    if (AreOpponents(killerTeam, KnownRoomTeam(kill.victimTeam)) && !CreditKill(kill.killerSlot, killerTeam))
        return;
    kill.scoreBlue = _meta.scoreBlue;
    kill.scoreRed = _meta.scoreRed;
    Broadcast(kill);
    EndMatchIfDecided();
}

void Room::Handle(Member& sender, RoomRespawn respawn) {
    // Set here so that his next death is again a step from alive to dead.
    sender.alive = true;
    respawn.hp = respawn.maxHp = sender.hp = sender.maxHp;
    respawn.slotId = sender.slotId;
    respawn.team = sender.team;
    Broadcast(respawn, &sender);
}

void Room::Handle(Member& sender, RoomKnockback knockback) {
    knockback.attackerSlot = sender.slotId;
    if (const Member* target = BySlot(knockback.targetSlot))
        target->peer->SendText(Outgoing::Of(knockback).Text());
}

void Room::Handle(Member& sender, RoomAllyBuff buff) {
    buff.attackerSlot = sender.slotId;
    if (const Member* target = BySlot(buff.targetSlot)) target->peer->SendText(Outgoing::Of(buff).Text());
}

void Room::Handle(Member& sender, RoomActionVfx action) {
    action.slotId = sender.slotId;
    Broadcast(action, &sender);
}

void Room::Handle(Member& sender, RoomObjectiveSync objective) {
    if (IsWaiting()) return;
    if (!IsHost(sender)) {
        // The host takes note of the flag and tells the others.
        if (_meta.engineMode == GameMode::CaptureTheFlag) {
            objective.scoreBlue = _meta.scoreBlue;
            objective.scoreRed = _meta.scoreRed;
            return Host().peer->SendText(Outgoing::Of(objective).Text());
        }
        if (_meta.engineMode != GameMode::Treasure) return;
        LimitToOwnDeeds(sender, objective);
    }
    // Scores only rise here, and an impossible claim becomes 0: at 12, a claim found impossible
    // leaves 12. The result also goes back into the message, so the others receive the room's
    // numbers.
    _meta.scoreBlue = objective.scoreBlue = std::max(_meta.scoreBlue, PossibleScore(objective.scoreBlue));
    _meta.scoreRed = objective.scoreRed = std::max(_meta.scoreRed, PossibleScore(objective.scoreRed));
    _meta.bossStage = std::max(_meta.bossStage, objective.bossStage);
    _meta.bossHpRatio = std::clamp(objective.bossHpRatio.value_or(_meta.bossHpRatio), 0.0f, 1.0f);
    // Empty means no news. The last text is kept, as Meta() gives it to whoever joins later.
    if (!objective.objectiveJson.empty()) _meta.objectiveJson = objective.objectiveJson;
    Broadcast(objective, &sender);
    EndMatchIfDecided();
}

/// The treasure that he finds is on his screen alone, and so is the chest on his back.
void Room::LimitToOwnDeeds(Member& guest, RoomObjectiveSync& objective) {
    constexpr int kFind = 50;
    const bool isRed = guest.team == RoomTeam::Red;
    int &own = isRed ? objective.scoreRed : objective.scoreBlue,
        &others = isRed ? objective.scoreBlue : objective.scoreRed;
    // Each step of 50 costs one find. From 100, a claim of 230 needs three finds and gives 230;
    // with one find left it gives 150.
    int score = isRed ? _meta.scoreRed : _meta.scoreBlue;
    while (score < own && guest.finds.Take()) score += kFind;
    own = std::min(own, score);
    // The caller keeps the greater score, so 0 leaves the other side's unchanged.
    others = 0;
    if (objective.objectiveJson.empty()) return;

    const int carrier = Incoming(objective.objectiveJson).Get("treasureCarrierSlot", 0);
    const bool carried = std::exchange(guest.carriesChest, carrier == guest.slotId);
    // His text passes when he has the chest or has just put it down. For slot 3, carriers 3 and
    // then 0 pass, but a second 0 or a 5 is cleared.
    if (!guest.carriesChest && (!carried || carrier != 0)) objective.objectiveJson.clear();
}

int Room::PossibleScore(int claimed) const {
    return IsPossibleScore(_meta.engineMode, claimed, SecondsPlayed()) ? claimed : 0;
}

void Room::Handle(Member& sender, const RoomSkillState& state) {
    // At least 1, so this message can't kill; that takes a state frame.
    sender.hp = std::clamp(state.hp.value_or(sender.hp), 1, kMaxHealth);
    sender.maxHp = std::clamp(state.maxHp.value_or(sender.maxHp), 1, kMaxHealth);
}

/// Where sides fight each other, nobody hurts his own.
bool Room::AreOpponents(RoomTeam attacker, RoomTeam victim) const {
    return attacker != victim || !HasSides() || _meta.engineMode == GameMode::FreeForAll;
}

bool Room::CreditKill(int killerSlot, RoomTeam killerTeam) {
    constexpr float kClockTolerance = 2;
    Member* killer = BySlot(killerSlot);
    if (DoKillsDecide(_meta.engineMode)) {
        const float seconds = SecondsPlayed();
        int& score = killerTeam == RoomTeam::Red ? _meta.scoreRed : _meta.scoreBlue;
        // Up to 2 s before the countdown ends a kill is not too early: -1.5 s passes this test, -3
        // s doesn't. All checks come before the first change, so a refusal leaves nothing half
        // counted. A bot has no count to check.
        if (seconds < -kClockTolerance || (killer && !IsPossibleKillCount(killer->kills + 1, seconds)) ||
            (_meta.engineMode == GameMode::TeamBattle && PossibleScore(score + 1) == 0))
            return false;
        score = ClampAmount(std::int64_t{score} + 1);
    }
    if (killer) ++killer->kills;
    return true;
}

void Room::EndMatchIfDecided() {
    const int goal = ScoreToWin(_meta.engineMode);
    const auto hasWon = [goal](const Member& member) { return member.kills >= goal; };
    // Only these two modes end by reaching a goal here; the others end through IsMatchOver.
    if ((_meta.engineMode == GameMode::TeamBattle && std::max(_meta.scoreBlue, _meta.scoreRed) >= goal) ||
        (_meta.engineMode == GameMode::FreeForAll && std::ranges::any_of(_members, hasWon)))
        EndMatch();
}

} // namespace local_service
