/*
 * Reads the text of a socket message into the one flat record that serves both sockets.
 */
#include "net/cloud/ws_envelope.h"

#include "net/cloud/cloud_records.h"

#include <utility>

namespace lumivex {

// The macro knows only the fields named here, so a new field of the struct must be added to this
// list as well.
ENG_RECORD(WsEnvelopeHeader, type, seq, clientTs, serverTs, sender, text, message, reason, onlineCount, item,
           chats, rooms, parks, onlinePlayers, fromUsername, fromName, roomId, roomNo, roomName, category,
           engineMode, mapIndex, mapTitle, serverConfig, yourSlotId, yourTeam, hotJoinActive, meta, members,
           username, charName, rankTier, attackerSlot, attackerName, targetSlot, targetName, damage, newHp,
           isCrit, isHeadshot, killed, weaponRes, scoreBlue, scoreRed, bossStage, bossHpRatio, objectiveJson,
           eventTag, slotId, kind, skillId, wpnSlot, extra, posX, posY, posZ, dirX, dirY, dirZ, yaw, team, hp,
           maxHp, npcIndex, partIdx, winnerTeam, killerSlot, killerName, killerTeam, victimName, victimTeam,
           fromBot, force, lift, value, duration, assetVersion, patchTitle)

WsEnvelopeHeader ReadWsEnvelope(std::string_view rawJson) {
    std::optional<WsEnvelopeHeader> envelope = ReadCloudRecord<WsEnvelopeHeader>(rawJson);
    // Moving out of the local optional spares a copy of the lists and texts; the fallback is
    // recognised by its empty `type`.
    return envelope ? std::move(*envelope) : WsEnvelopeHeader();
}

} // namespace lumivex
