#include "engine/store.h"
#include "tools/local_service/clock.h"
#include "tools/local_service/room.h"

namespace local_service {
namespace {

constexpr std::uint8_t kPlayerStateKind = 1, kNpcSnapshotKind = 3;
constexpr std::size_t kMinStateBytes = 28, kMaxStateBytes = 64, kMinSnapshotBytes = 4,
                      kMaxSnapshotBytes = 355;
constexpr std::size_t kSlotOffset = 1, kFlagsOffset = 4, kHealthOffset = 21, kMaxHealthOffset = 23;
constexpr std::uint8_t kAliveFlag = 1;

constexpr double kKillCreditSeconds = 2;
constexpr int kTeamBattlePointsToWin = 100, kFreeForAllKillsToWin = 30;

} // namespace

void Room::HandleBinary(int accountId, std::string_view frame) {
    Member* sender = ByAccount(accountId);
    if (!sender) return;
    const eng::ByteReader bytes(eng::bytesOf(frame));
    const auto kind = bytes.at<std::uint8_t>(0);
    const bool isState = kind == kPlayerStateKind && frame.size() >= kMinStateBytes &&
                         frame.size() <= kMaxStateBytes &&
                         bytes.at<std::uint8_t>(kSlotOffset) == sender->slotId;
    const bool isSnapshot = kind == kNpcSnapshotKind && frame.size() >= kMinSnapshotBytes &&
                            frame.size() <= kMaxSnapshotBytes && IsHost(*sender);
    if (!isState && !isSnapshot) return;
    for (const Member& member : _members) {
        if (&member != sender) member.peer->Send(frame, true);
    }
    if (isState) ReadVitals(*sender, frame);
}

/// Only a member's own client knows his rolls, shields and defence, so only it decides whether he dies.
void Room::ReadVitals(Member& sender, std::string_view frame) {
    const eng::ByteReader bytes(eng::bytesOf(frame));
    sender.hp = bytes.at<std::uint16_t>(kHealthOffset);
    sender.maxHp = std::max<int>(bytes.at<std::uint16_t>(kMaxHealthOffset), 1);
    const bool alive = (bytes.at<std::uint8_t>(kFlagsOffset) & kAliveFlag) != 0;
    if (std::exchange(sender.alive, alive) && !alive) ReportDeath(sender);
}

void Room::ReportDeath(Member& victim) {
    Hit hit{.attackerName = "Kẻ Địch", .attackerTeam = OtherTeam(victim.team)};
    if (victim.lastHit && _clock.SecondsSince(victim.lastHit->time) <= kKillCreditSeconds)
        hit = *victim.lastHit;
    victim.lastHit.reset();
    victim.hp = 0;
    ++victim.deaths;
    CreditKill(hit.attackerSlot, hit.attackerTeam);
    BroadcastDamage(hit, victim, 0);
    EndMatchIfDecided();
}

void Room::RelayHit(Member& sender, const Incoming& message) {
    Member* target = BySlot(message.Get<int>("targetSlot"));
    const bool fromBot = message.Get<bool>("fromBot");
    if (!target || target == &sender || !target->alive || (fromBot && !IsHost(sender))) return;
    const int damage = ClampAmount(message.Get<int>("damage"));
    target->hp = std::max(target->hp - damage, 1);
    target->lastHit = Hit{.attackerSlot = fromBot ? 0 : sender.slotId,
                          .attackerName = fromBot ? message.Text("botName") : sender.charName,
                          .attackerTeam = fromBot ? message.Int("botTeam", kBlue, kRed) : sender.team,
                          .isCrit = message.Get<bool>("isCrit"),
                          .isHeadshot = message.Get<bool>("isHeadshot"),
                          .weaponRes = message.Text("weaponRes", kMaxResourceLength),
                          .time = _clock.Now()};
    BroadcastDamage(*target->lastHit, *target, damage);
}

void Room::BroadcastDamage(const Hit& hit, const Member& target, int damage) const {
    Broadcast(AddScores(Outgoing::OfType("player_damaged")
                            .Add("attackerSlot", hit.attackerSlot)
                            .Add("attackerName", hit.attackerName)
                            .Add("targetSlot", target.slotId)
                            .Add("targetName", target.charName)
                            .Add("damage", damage)
                            .Add("newHp", target.hp)
                            .Add("isCrit", hit.isCrit)
                            .Add("isHeadshot", hit.isHeadshot)
                            .Add("killed", !target.alive)
                            .Add("weaponRes", hit.weaponRes)));
}

void Room::RelayNpcHit(Member& sender, const Incoming& message) {
    _members.front().peer->SendText(Outgoing::OfType("npc_damaged")
                                        .Copy<int>(message, {"npcIndex", "damage", "partIdx"})
                                        .Copy<bool>(message, {"isCrit", "isHeadshot"})
                                        .Copy<std::string>(message, {"weaponRes"})
                                        .Add("attackerSlot", sender.slotId)
                                        .Add("attackerName", sender.charName)
                                        .Text());
}

void Room::RelayNpcKill(Member& sender, const Incoming& message) {
    if (!IsHost(sender)) return;
    CreditKill(message.Get<int>("killerSlot"), message.Int("killerTeam", kBlue, kRed));
    Broadcast(AddScores(Outgoing::OfType("npc_killed")
                            .Copy<int>(message, {"npcIndex", "killerSlot", "killerTeam", "victimTeam"})
                            .Copy<bool>(message, {"isCrit", "isHeadshot"})
                            .Copy<std::string>(message, {"killerName", "victimName", "weaponRes"})));
    EndMatchIfDecided();
}

void Room::RelayRespawn(Member& sender, const Incoming& message) {
    sender.alive = true;
    sender.hp = sender.maxHp;
    Broadcast(Outgoing::OfType("player_respawned")
                  .Copy<float>(message, {"posX", "posY", "posZ", "yaw"})
                  .Add("slotId", sender.slotId)
                  .Add("team", sender.team)
                  .Add("hp", sender.hp)
                  .Add("maxHp", sender.maxHp),
              &sender);
}

void Room::RelayKnockback(Member& sender, const Incoming& message) {
    const Member* target = BySlot(message.Get<int>("targetSlot"));
    if (!target) return;
    target->peer->SendText(Outgoing::OfType("player_knockback")
                               .Copy<int>(message, {"targetSlot", "skillId"})
                               .Copy<float>(message, {"dirX", "dirY", "dirZ", "force", "lift"})
                               .Add("attackerSlot", sender.slotId)
                               .Text());
}

void Room::RelayAllyBuff(Member& sender, const Incoming& message) {
    const Member* target = BySlot(message.Get<int>("targetSlot"));
    if (!target) return;
    target->peer->SendText(Outgoing::OfType("ally_skill_buff")
                               .Copy<int>(message, {"targetSlot", "skillId", "value"})
                               .Copy<float>(message, {"duration"})
                               .Add("attackerSlot", sender.slotId)
                               .Text());
}

void Room::RelayAction(Member& sender, const Incoming& message) {
    Broadcast(Outgoing::OfType("action_vfx")
                  .Copy<std::string>(message, {"kind", "extra"})
                  .Copy<int>(message, {"skillId", "wpnSlot"})
                  .Copy<float>(message, {"posX", "posY", "posZ", "dirX", "dirY", "dirZ"})
                  .Add("slotId", sender.slotId),
              &sender);
}

void Room::SyncObjectives(Member& sender, const Incoming& message) {
    _meta.scoreBlue = std::max(_meta.scoreBlue, message.Get<int>("scoreBlue"));
    _meta.scoreRed = std::max(_meta.scoreRed, message.Get<int>("scoreRed"));
    _meta.bossStage = std::max(_meta.bossStage, message.Get<int>("bossStage"));
    _meta.bossHpRatio = std::clamp(message.Get("bossHpRatio", _meta.bossHpRatio), 0.0f, 1.0f);
    if (std::string objectives = message.Get<std::string>("objectiveJson"); !objectives.empty())
        _meta.objectiveJson = std::move(objectives);
    Broadcast(AddScores(Outgoing::OfType("objective_sync")
                            .Copy<int>(message, {"bossStage"})
                            .Copy<float>(message, {"bossHpRatio"})
                            .Copy<std::string>(message, {"objectiveJson", "eventTag"})),
              &sender);
    EndMatchIfDecided();
}

void Room::SyncHealth(Member& sender, const Incoming& message) {
    sender.hp = message.Int("hp", 1, kMaxHealth, sender.hp);
    sender.maxHp = message.Int("maxHp", 1, kMaxHealth, sender.maxHp);
}

void Room::CreditKill(int killerSlot, int killerTeam) {
    if (Member* killer = BySlot(killerSlot)) ++killer->kills;
    if (_meta.engineMode != mode::kTeamBattle && _meta.engineMode != mode::kFreeForAll) return;
    int& score = killerTeam == kRed ? _meta.scoreRed : _meta.scoreBlue;
    score = ClampAmount(std::int64_t{score} + 1);
}

void Room::EndMatchIfDecided() {
    const auto hasWon = [](const Member& member) { return member.kills >= kFreeForAllKillsToWin; };
    if ((_meta.engineMode == mode::kTeamBattle &&
         std::max(_meta.scoreBlue, _meta.scoreRed) >= kTeamBattlePointsToWin) ||
        (_meta.engineMode == mode::kFreeForAll && std::ranges::any_of(_members, hasWon)))
        EndMatch();
}

Outgoing& Room::AddScores(Outgoing& message) const {
    return message.Add("scoreBlue", _meta.scoreBlue).Add("scoreRed", _meta.scoreRed);
}

} // namespace local_service
