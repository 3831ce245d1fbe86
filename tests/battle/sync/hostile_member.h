/*
 * Feeds a running online match with messages made from a string of bytes and looks for damage to
 * its state. Play drives it: SendOne turns the next bytes into a message and raises it on the
 * room, and FindFault examines the scene, the bots and the hero after some of the messages and at
 * the end. One reader supplies both the choices and the values, so reordering two draws changes
 * what a stored input means. The match must be started and its room seated beforehand, since the
 * room's details, the goals and the actors are read without a check.
 */
#pragma once

#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "battle/sync/objective_sync.h"
#include "engine/text.h"
#include "tests/battle/sync/online_match.h"

#include <array>
#include <limits>
#include <string>
#include <utility>

namespace lumivex {

/// Turns bytes into room messages for a running match. Most values are nearly right, so that they get past
/// the first check; the others are extreme, not finite, or name nothing.
class HostileMember {
public:
    HostileMember(OnlineMatch& match, eng::ByteView bytes)
        : _match(match), _room(match.Room), _bytes(bytes) {}

    /// Delivers all messages, with frames between them. Returns the first damage to the scene, or nothing.
    std::string Play() {
        // SendOne reads at least one byte, so the loop comes to an end.
        while (_bytes.remaining() > 0 && !_bytes.failed()) {
            SendOne();
            // About three messages in four are followed by the next one at once, so several can
            // reach the match within one frame.
            if (_bytes.u8() % 4 != 0) continue;
            _match.Frames();
            if (std::string fault = FindFault(); !fault.empty()) return fault;
            // Must come after FindFault, which would otherwise find the scores already set back to
            // 0.
            PlayOnAfterTheEnd();
        }
        // The last messages may have had no frame yet.
        _match.Frames(2);
        return FindFault();
    }

private:
    /// An ended match stands still and would hide what the remaining messages do.
    void PlayOnAfterTheEnd() {
        MatchProgress& match = *_match.State().Match;
        if (!std::exchange(match.IsMatchEnded, false)) return;
        match.ScoreBlue = match.ScoreRed = 0;
    }

    // Repeating a value in the list raises its odds. The list is built before the index is read,
    // so a draw inside it comes first.
    template <class T, std::size_t N> T Pick(const std::array<T, N>& values) {
        return values[_bytes.u8() % N];
    }
    bool Flag() { return _bytes.u8() % 2 == 0; }
    bool Rarely() { return _bytes.u8() % 8 == 0; }
    // Usually 0 to 3: the two members of the room, and two slots that Sit gives to nobody.
    int Slot() { return Rarely() ? Int() : _bytes.u8() % 4; }

    int Int() {
        using Limits = std::numeric_limits<int>;
        // The rare values lie at the ends of int or near the limits of narrower types: 65536 as a
        // 16-bit health in ReceiveSnapshot becomes 0.
        return Rarely() ? Pick(std::array{Limits::min(), Limits::max(), -1, 128, 255, 65536})
                        : _bytes.u8() % 16;
    }

    float Float() {
        using Limits = std::numeric_limits<float>;
        // A signed byte in quarters: -128 gives -32 and 127 gives 31.75.
        if (!Rarely()) return static_cast<float>(_bytes.i8()) / 4;
        // The f32 is read even if another entry is chosen, so this branch uses four bytes besides
        // its index.
        return Pick(std::array{Limits::quiet_NaN(), Limits::infinity(), Limits::lowest(),
                               Limits::denorm_min(), 0.0f, 1e19f, 99999.0f, -99999.0f, _bytes.f32()});
    }

    // Braces evaluate from left to right, so x, y and z take their bytes in that order.
    glm::vec3 Vector() { return {Float(), Float(), Float()}; }

    std::string Text() {
        if (Rarely()) return _bytes.text(_bytes.u8() % 24);
        return Pick(std::array{"", " ", "3", "-9", "../../etc/passwd", "/dev/zero", "{0}", "grenade_92",
                               "mesh/weapon/rpg_01/rv1_lod0", "mesh/weapon/crossbow_01/rv1_lod0",
                               "mesh/scene/level13",
                               R"({"Skin":{"Name":"../x"},"Hair":{"Name":"none","ColorCount":-7},)"
                               R"("Ear":{"Name":"a","LeftPos":{"x":1e38}},"EmotionIndex":99})"});
    }

    void SendOne() {
        switch (_bytes.u8() % 12) {
        case 0:
            // Slot 0 makes ReceiveFrame use the other member's slot. About one frame in eight is
            // cut to between 0 and 32 bytes.
            return _match.ReceiveFrame(
                {Occupation{Int()}, Int(), _bytes.u8(), Vector(), Float(), Int(), Int(), Float(), Vector()},
                _bytes.u8() % 5, Rarely() ? _bytes.u8() % 33 : kPlayerStateFrameSize);
        case 1:
            return _match.ReceiveSnapshot({{Int(), _bytes.u8(), Vector(), Int(), Int(), Int()}}, Slot());
        case 2: {
            // A proper header, then up to 63 arbitrary bytes. Both handlers get the same packet,
            // so one of them gets a kind meant for the other.
            eng::Bytes packet{Flag() ? kFrameKindPlayerState : kFrameKindNpcSnapshot, OnlineMatch::kHost};
            for (const std::uint8_t byte : _bytes.bytes(_bytes.u8() % 64)) packet.push_back(byte);
            _room.OnRemotePlayerBinaryState.raise(packet);
            return _room.OnRemoteNpcBinarySnapshot.raise(packet);
        }
        case 3:
            return _room.OnRemoteCombatDamage.raise({Slot(), Text(), Slot(), Text(), Int(), Int(), Flag(),
                                                     Flag(), Rarely(), Text(), HitToxin{Int()}, Score(),
                                                     Score()});
        case 4:
            return _room.OnRemotePlayerRespawned.raise(
                {Slot(), RoomTeam{Int()}, Int(), Int(), Vector(), Float()});
        case 5:
            return _room.OnRemoteNpcDamaged.raise(
                {Slot(), Text(), Int(), Int(), Int(), Flag(), Flag(), Text()});
        case 6:
            return _room.OnRemoteNpcKilled.raise({Int(), Slot(), Text(), RoomTeam{Int()}, Text(),
                                                  RoomTeam{Int()}, Flag(), Flag(), Text(), Score(), Score()});
        case 7:
            _room.OnRemotePlayerKnockback.raise({Slot(), Slot(), Int(), Vector(), Float(), Float()});
            return _room.OnRemoteAllySkillBuff.raise({Slot(), Int(), Int(), Float()});
        case 8: {
            const OnlineObjectiveStatePayload payload{
                GoalOwner{Int()}, Float(), Float(), Float(), Slot(),
                Float(),          Float(), Float(), Flag(),  {{Int(), GoalOwner{Int()}, Flag()}}};
            return _match.ReceiveObjective(
                {Score(), Score(), Int(), Float(), Rarely() ? Text() : eng::toJson(payload)});
        }
        case 9:
            // Leaves about one message in 96 to change the roster.
            if (Rarely()) ChangeRoster();
            return;
        default:
            return _room.OnRemotePlayerWorldActionVfx.raise(Action());
        }
    }

    RoomActionVfx Action() {
        // Two kinds, "skill" and "bot_buff", stand twice among the 16 and so come up one time in
        // eight.
        RoomActionVfx action{Slot(),
                             Pick(std::array{"skill", "SKILL", "skill", "grenade", "swap", "roll", "reload",
                                             "", "boss_skill", "boss_rocket", "field", "standing",
                                             "field_hit", "blast", "bot_buff", "bot_buff"}),
                             Flag() ? Int() : Pick(std::array{42, 36, 57, 92, 500, 500, 501, 505}),
                             Int(),
                             Text(),
                             Vector(),
                             Vector()};
        if (!Flag()) return action;
        action.explosion = Int();
        action.gravity = Float();
        action.radius = Float();
        action.poisons = Flag();
        return action;
    }

    /// A huge score ends most matches, so it comes seldom.
    int Score() { return Rarely() && Rarely() ? Int() : 0; }

    void ChangeRoster() {
        // Drawn once, so that a new entry takes the slot just emptied and no two entries share it.
        const int slotId = Slot();
        std::erase_if(_room.members,
                      [&](const CloudRoomMemberDto& member) { return member.slotId == slotId; });
        if (Flag()) {
            _room.members.push_back({.slotId = slotId,
                                     .charName = Text(),
                                     .occ = Occupation{Int()},
                                     .gender = Int(),
                                     .formIdx = Int(),
                                     .rankTier = Int(),
                                     .cardSid = Int(),
                                     .weapon0 = Text(),
                                     .weapon1 = Text(),
                                     .refit0 = Int(),
                                     .wingId = Text(),
                                     .avatarJson = Text(),
                                     .team = RoomTeam{Int()},
                                     .kills = Int(),
                                     .deaths = Int(),
                                     .maxHp = Int()});
        }
        // The event carries nothing, so the room must be complete before it is raised.
        _room.host = Flag();
        _room.meta->bossStage = Int();
        _room.OnRoomRosterUpdated.raise();
    }

    // Later checks overwrite the text, so the last damage found is the one returned.
    std::string FindFault() {
        BattleState& state = _match.State();
        std::string fault;
        state.Match->BattleRoot->forSubtree([&](eng::Object& object) {
            if (!eng::isFinite(object.localPosition()) || !eng::isFinite(object.localRotation()))
                fault = "not finite: " + object.name();
        });
        // Null when nobody carries the chest, and then no actor may have the flag. Otherwise the
        // carrier must have it, and he alone.
        const auto carrier = state.Goals->Treasure.TreasureCarrierBot.lock();
        for (const BotActor& actor : *state.Actors) {
            if (!actor.Root || !std::isfinite(actor.Hp)) fault = "broken actor: " + actor.Name;
            if (actor.CarryingTreasure != (&actor == carrier.get()))
                fault = "a second chest on " + actor.Name;
            if (actor.WeaponModelId.find("..") != std::string::npos) fault = "path " + actor.WeaponModelId;
            if (actor.Kills < 0 || actor.Deaths < 0) fault = "overflow in " + actor.Name;
        }
        if (!std::isfinite(state.Vitals->PlayerHp) || !eng::isFinite(state.Motion->BlastKnockbackVel))
            fault = "broken hero";
        if (state.Match->ScoreBlue < 0 || state.Match->ScoreRed < 0) fault = "overflow in the scores";
        return fault;
    }

    OnlineMatch& _match;
    RecordingRoom& _room;
    eng::ByteReader _bytes;
};

} // namespace lumivex
