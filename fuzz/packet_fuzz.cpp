/*
 * Runs arbitrary bytes through the packet reader, the light Lua parser and the frame codec. The
 * room list's names must be valid UTF-8, and a built frame must announce its payload's size.
 */
#include "engine/text.h"
#include "net/sockets/game_packets.h"
#include "net/sockets/lua_light_parser.h"
#include "net/sockets/packet_codec.h"

#include <cstdlib>

using namespace lumivex;

/// Any payload reads as some packet with well-formed texts, and a frame's length reads back.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const eng::ByteView payload(data, size);
    const GamePacket packet = ReadGamePacket(payload);
    if (const auto* rooms = std::get_if<RoomListUpdate>(&packet)) {
        for (const LobbyRoomEntry& room : *rooms) {
            if (!eng::validUtf8(room.RoomName) || !eng::validUtf8(room.HostName)) std::abort();
        }
    }

    const std::string text = eng::textOf(payload);
    // These results are dropped: the parser only has to cope with the text.
    LuaLightParser::IsOk(text);
    LuaLightParser::ExtractInt(text, "gp", 0);
    LuaLightParser::ExtractString(text, "error", "");
    LuaLightParser::ParseCharacterList(text);

    VleCodec::TryDecode(payload);
    // The size test comes first, so payloads above the frame limit are never built into a frame.
    if (size <= kMaxFramePayload && VleCodec::TryDecode(BuildVleFrame(payload))->value != size) std::abort();
    return 0;
}
