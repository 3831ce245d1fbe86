/*
 * Pins down the exact bytes and texts that the client exchanges with its servers, and what its
 * readers make of damaged input. The writers for frames, packets, ciphers and JSON are compared
 * with fixed hex or text. The scanners and readers get short, oversized, duplicate and cut data,
 * and must answer with a default, an empty result or a refusal instead of failing. The tests share
 * no state, and no server is needed.
 */
#include "engine/store.h"
#include "net/account/login_reply.h"
#include "net/cloud/json_message.h"
#include "net/net_settings.h"
#include "net/player_state_frame.h"
#include "net/sockets/ciphers.h"
#include "net/sockets/game_packets.h"
#include "net/sockets/lua_light_parser.h"
#include "net/sockets/packet_codec.h"
#include "net/web_request.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>

using namespace lumivex;
using eng::Bytes;
using testing::ElementsAre;

namespace {

Bytes BytesOf(std::string_view text) { return {text.begin(), text.end()}; }

TEST(PlayerStateFrame, HasTheAgreedLayout) {
    PlayerStateBytes frame;
    // Numbers are little-endian. The position and yaw are four plain floats, then 258 becomes 0201
    // and a maximum of 70000 is limited to 65000, e8fd. The pitch counts half degrees: -12.25
    // gives -24, or e8. Velocity counts hundredths: 500 is limited to 32000, -0.005 gives 0 and
    // 0.015 gives 2.
    PackPlayerStateFrame({.occ = Occupation::Chemist,
                          .wpnSlot = 2,
                          .actionFlags = kActionAlive | kActionShielded,
                          .pos = {1, -2, 0.5f},
                          .yaw = 90,
                          .hp = 258,
                          .maxHp = 70000,
                          .aimPitchDeg = -12.25f,
                          .velocity = {500, -0.005f, 0.015f}},
                         300, RoomTeam::Red, frame);
    EXPECT_EQ(eng::hex(frame), "012c023281"
                               "0000803f000000c00000003f0000b442"
                               "0201e8fd"
                               "e8"
                               "007d00000200");
}

TEST(PlayerStateFrame, LimitsWhatDoesNotFit) {
    constexpr float kInfinity = std::numeric_limits<float>::infinity();
    PlayerStateBytes frame;
    PackPlayerStateFrame(
        {.wpnSlot = 9, .hp = -5, .aimPitchDeg = 70, .velocity = {std::nanf(""), -kInfinity, 0}}, 1,
        RoomTeam::Blue, frame);
    // A weapon slot out of range is sent as 1.
    EXPECT_EQ(frame[3], 1);
    // Offset 21 is where the health starts, after 5 bytes of header and 16 of floats. Health -5
    // becomes 0 and the unset maximum is sent as 1. Pitch 70 is limited to 60 degrees, 0x78 half
    // degrees. NaN becomes 0 and minus infinity becomes -32000.
    EXPECT_EQ(eng::hex(std::span(frame).subspan(21)), "00000100"
                                                      "78"
                                                      "000000830000");
}

TEST(JsonMessage, EscapesAsTheServiceExpects) {
    // The carriage return is dropped, while the tab and the non-ASCII letter pass through
    // unchanged.
    EXPECT_EQ(EscapeJson("a\\b\"c\nd\re\tf ư"), "a\\\\b\\\"c\\nde\tf ư");
    // JSON has no NaN, so it is written as zero with the requested two decimals. The float uses
    // its short form, 0.1, without the digits a conversion to double would add.
    EXPECT_EQ(JsonMessage("t").Fixed("x", std::nanf(""), 2).Float("y", 0.1f).Json(),
              R"({"type":"t","x":0.00,"y":0.1})");
}

TEST(LoginReply, IsScannedNotParsed) {
    // The empty token is passed over for the next one, which ends at the first quote even though a
    // backslash precedes it. An error that is not a string does not count, and forceUpdate matches
    // in any letter case.
    const LoginReply reply = ScanLoginReply(
        R"(junk "token":"" "token" : "ab\"c", "error":5, "clientVersion":"6.0", "buildNumber": 120, "FORCEupdate":TRUE)");
    EXPECT_EQ(reply.token, "ab\\");
    EXPECT_EQ(reply.error, std::nullopt);
    EXPECT_EQ(reply.clientVersion, "6.0");
    EXPECT_EQ(reply.buildNumber, 120);
    EXPECT_TRUE(reply.forceUpdate);

    // The number does not fit an int, the token has no closing quote, and forceUpdate is not
    // recognised with a space before its value.
    const LoginReply other = ScanLoginReply(R"({"buildNumber":99999999999,"forceUpdate": true,"token":"cut)");
    EXPECT_EQ(other.buildNumber, std::nullopt);
    EXPECT_EQ(other.token, std::nullopt);
    EXPECT_FALSE(other.forceUpdate);
}

TEST(HttpDate, IsReadInItsOneForm) {
    // The result is in milliseconds since 1970, and 0 stands for an unreadable date. A different
    // zone, a day that does not exist, a lower-case month and a sign in the year are all refused.
    EXPECT_EQ(ReadHttpDate("Sun, 06 Nov 1994 08:49:37 GMT"), 784'111'777'000);
    for (const char* other : {"", "Sun, 06 Nov 1994 08:49:37 CET", "Sun, 30 Feb 1994 08:49:37 GMT",
                              "Sun, 06 nov 1994 08:49:37 GMT", "Sun, 06 Nov +-94 08:49:37 GMT"})
        EXPECT_EQ(ReadHttpDate(other), 0) << other;
}

TEST(Scanners, SurviveTheLargestReplies) {
    // Two megabytes in one value would exhaust the stack of a matcher that recurses for each
    // character.
    const std::string filler(2 << 20, 'x');
    EXPECT_EQ(ScanLoginReply("\"token\":\"" + filler + "\"").token, filler);
    EXPECT_EQ(LuaLightParser::ExtractString("error = \"" + filler + "\"", "error", ""), filler);
    // About 300000 ids follow without a single complete entry. A scanner that ran to the end of
    // the text for each of them would take far too long.
    std::string ids;
    while (ids.size() < filler.size()) ids += "id = 1 ";
    EXPECT_THAT(LuaLightParser::ParseCharacterList(ids).value(), testing::IsEmpty());
}

TEST(VleCodec, WritesSevenBitGroups) {
    // The low seven bits come first, and the high bit says that more follow: 300 is 2 * 128 + 44,
    // which gives 44 + 128 = 172 and then 2. The last value is the largest that fits four bytes.
    const std::pair<std::uint32_t, Bytes> cases[]{{0, {0}},
                                                  {127, {127}},
                                                  {300, {172, 2}},
                                                  {2097151, {255, 255, 127}},
                                                  {268435455, {255, 255, 255, 127}}};
    for (const auto& [value, expected] : cases) {
        std::array<std::uint8_t, 5> out{};
        EXPECT_EQ(Bytes(out.begin(), out.begin() + VleCodec::Encode(value, out)), expected);
        EXPECT_EQ(VleCodec::TryDecode(expected).value().value, value);
    }
    // A fifth byte is refused, and so is a length whose last byte still announces another.
    EXPECT_FALSE(VleCodec::TryDecode(Bytes{128, 128, 128, 128, 1}));
    EXPECT_FALSE(VleCodec::TryDecode(Bytes{128}));
    // An empty payload still gets its length byte.
    EXPECT_EQ(BuildVleFrame({}), Bytes{0});
    EXPECT_THROW(BuildVleFrame(Bytes(kMaxFramePayload + 1)), std::length_error);
}

TEST(PacketReader, ShortDataReadsAsZeroWithoutMoving) {
    const Bytes three{7, 8, 9};
    LxPacketReader numbers(three);
    // Four bytes are wanted and three are there, so the result is 0 and the next read still gets
    // the 7. The sized string below differs: it uses up the two bytes that are left.
    EXPECT_EQ(numbers.ReadInt(), 0);
    EXPECT_EQ(numbers.ReadByte(), 7);
    EXPECT_EQ(numbers.ReadSizedCString(3), "");
    EXPECT_EQ(numbers.Remaining(), 0u);

    // The first count is -1 and the second claims 9 bytes where 5 are left. Both give an empty
    // string and skip just the count. The sized reads then take their full width, so the b behind
    // the terminator is lost, and the invalid 0xFF becomes a replacement character.
    const Bytes counts{255, 255, 255, 255, 9, 0, 0, 0, 'a', 0, 'b', 'c', 0xFF};
    LxPacketReader texts(counts);
    EXPECT_EQ(texts.ReadString(), "");
    EXPECT_EQ(texts.ReadString(), "");
    EXPECT_EQ(texts.ReadSizedCString(3), "a");
    EXPECT_EQ(texts.ReadSizedCString(2), "c\uFFFD");

    // 150 is 22 plus 1 * 128. Without its second byte, the 22 that was read so far is returned.
    EXPECT_EQ(LxPacketReader(Bytes{150, 1}).ReadPacketOpcode(), 150u);
    EXPECT_EQ(LxPacketReader(Bytes{150}).ReadPacketOpcode(), 22u);
}

// The expected bytes of both ciphers come from other implementations: zlib's CRC table and OpenSSL's des-cfb.
TEST(Ciphers, XorRunsOnOverFrames) {
    // The explicit length keeps the zero byte inside the text.
    Bytes bytes = BytesOf(std::string_view("Lumivex!\0\xff", 10));
    const Bytes plain = bytes;
    std::uint32_t out = XorCodec::SeedState(0x37), in = out;
    EXPECT_EQ(out, 0xb8bda50fu);
    // The state moves on with each byte, so encoding 3 and then 7 bytes must equal one run over
    // all 10. Decoding in one piece from the same start confirms it, and both states end up equal.
    XorCodec::EncodeInPlace(std::span(bytes).first(3), out);
    XorCodec::EncodeInPlace(std::span(bytes).subspan(3), out);
    EXPECT_EQ(eng::hex(bytes), "436b6edb879626e8c60c");
    XorCodec::DecodeInPlace(bytes, in);
    EXPECT_EQ(bytes, plain);
    EXPECT_EQ(in, 0x2d02a3bau);
    EXPECT_EQ(out, in);
}

TEST(Ciphers, DesFeedsBackWholeBlocks) {
    DesCfb64 des({});
    des.SetKey({0x01, 0x23, 0x45, 0x67, 0x89, 0xab, 0xcd, 0xef});
    // The 21 characters fill two blocks of 8 and leave 5 over, so a partial last block is covered
    // too.
    Bytes bytes = BytesOf("Now is the time for a");
    des.EncryptInPlace(bytes);
    EXPECT_EQ(eng::hex(bytes), "9bbb38d7491b1d79999ca2cbc06b1c1f8d1dafdd29");
    // Encrypting has moved the feedback on. Decryption has to start from the same initial vector,
    // or the first block would come out wrong.
    des.ResetIv();
    des.DecryptInPlace(bytes);
    EXPECT_EQ(eng::textOf(bytes), "Now is the time for a");
}

TEST(Ciphers, KeyExchangeAgrees) {
    EXPECT_EQ(Dh64Helper::ComputePublic(0x0102030405060708), 12029063385211465101u);
    // The exponents are generated anew, so no fixed result can be expected; what counts is that
    // both sides reach the same secret.
    const std::uint64_t a = Dh64Helper::GeneratePrivateExponent(), b = Dh64Helper::GeneratePrivateExponent();
    EXPECT_EQ(Dh64Helper::ComputeShared(Dh64Helper::ComputePublic(a), b),
              Dh64Helper::ComputeShared(Dh64Helper::ComputePublic(b), a));
}

TEST(GamePackets, RequestsHaveTheAgreedBytes) {
    // Strings are preceded by their length as a four-byte little-endian number, so "f" becomes
    // 01000000 66.
    EXPECT_EQ(eng::hex(BuildRpcPacket(2, "f", {{"k", "v"}})), "00"
                                                              "02000000"
                                                              "0100000066"
                                                              "010000006b"
                                                              "0100000076"
                                                              "00000000");
    EXPECT_EQ(eng::hex(BuildEnterLobbyPacket(4)), "01"
                                                  "0400000000000000"
                                                  "00000000");
    EXPECT_EQ(eng::hex(BuildCreateRoomPacket("A", 13, 4, 8)), "26"
                                                              "0100000041"
                                                              "00"
                                                              "00000000"
                                                              "0d00000000000000"
                                                              "0408"
                                                              "0500"
                                                              "01000100"
                                                              "00000000"
                                                              "00");
    EXPECT_EQ(eng::hex(BuildChannelLoginPacket(3)), "0000"
                                                    "03000000"
                                                    "0300000000000000");
    // The room number is split into two halves of 16 bits: 327687 is 5 * 65536 + 7, and the low
    // half, 7, goes first.
    EXPECT_EQ(eng::hex(BuildJoinRoomPacket(327687)), "0200"
                                                     "07000000"
                                                     "00000000"
                                                     "05000000"
                                                     "01");
}

TEST(GamePackets, GrantsFallBackToTheServerHost) {
    // Writes a grant field by field in the order the reader expects, then returns what was read
    // from it.
    const auto grant = [](int code, std::string_view host) {
        LxPacketWriter writer;
        writer.WriteByte(3).WriteInt(code).WriteInt(0).WriteShort(-1).WriteString(host);
        const auto read = std::get<ChannelGrant>(ReadGamePacket(writer.ToArray()));
        return std::tuple(read.code, read.host, read.port);
    };
    EXPECT_EQ(grant(0, "a.example"), std::tuple(0, "a.example", 65535));
    EXPECT_EQ(grant(0, "0.0.0.0"), std::tuple(0, "", 65535));
    EXPECT_EQ(grant(7, "a.example"), std::tuple(7, "", 9533));
}

TEST(LuaLightParser, FindsKeysInBothForms) {
    // Keys match in any letter case, with or without brackets and with line breaks around the
    // sign. In the last text a failing ok does not stop the search for a later one.
    for (const char* text : {"ok=1", "{ OK = True }", "[\"ok\"] = 1,", "ok = 0 ok\n=\ntrue"})
        EXPECT_TRUE(LuaLightParser::IsOk(text)) << text;
    // Neither the key nor the value may be just a part of a longer word or number.
    for (const char* text : {"", "ok = 0", "book = 1", "okay = 1", "ok = 10", "ok = trueish", "ok ="})
        EXPECT_FALSE(LuaLightParser::IsOk(text)) << text;

    // The key must match as a whole, so xgp is skipped, and nil is no number, which makes -25 the
    // first hit. In the next check, a number that is too large ends the search with the default,
    // and the later 3 is not used.
    EXPECT_EQ(LuaLightParser::ExtractInt("xgp = 1, gp = nil, [\"gp\"] = -25, gp = 3", "gp", 9), -25);
    EXPECT_EQ(LuaLightParser::ExtractInt("gp = 99999999999, gp = 3", "gp", 9), 9);
    // The two surrogate escapes join into one character, while the single one at the end becomes a
    // replacement character.
    EXPECT_EQ(LuaLightParser::ExtractString(R"(error = "a\"b\\\n\u1ea1\ud83d\ude00\ud83d")", "error", ""),
              "a\"b\\\nạ😀\uFFFD");
    // The escaped quote does not close the string, so the default is returned.
    EXPECT_EQ(LuaLightParser::ExtractString(R"(error = "cut\")", "error", "none"), "none");
}

TEST(LuaLightParser, ListsEachCharacterOnce) {
    const auto list = LuaLightParser::ParseCharacterList(R"({
        {id = 7, x = 1, name = "An", level = 3, occupation = 2},
        {["id"] = 7, ["name"] = "Twice", ["level"] = 1, ["occupation"] = 0},
        {["id"] = 8, ["name"] = "B\"", ["level"] = 30, ["occupation"] = 1}, {id = 9, name = "Cut"})");
    // The second entry repeats id 7 and the first one wins. The last entry has no level or
    // occupation and is left out. The 3500 does not come from the text.
    EXPECT_THAT(list.value(), ElementsAre(testing::FieldsAre(7, "An", 3, Occupation::Assassin, 3500),
                                          testing::FieldsAre(8, "B\"", 30, Occupation::Gunner, 3500)));
    // A level that overflows makes the whole list invalid, which is not the same as an empty list.
    EXPECT_FALSE(
        LuaLightParser::ParseCharacterList(R"(id = 1 name = "A" level = 99999999999 occupation = 0)"));
}

TEST(NetSettings, DeriveEveryAddressFromOneUrl) {
    NetSettings settings;
    settings.Read(
        R"({"serviceUrl":"HTTPS://play.example:8443/","desKeyBase64":"AQIDBAUGBwg=","clientSeedByte":9})");
    // The scheme is lowered, the final slash is dropped and https turns into wss. The port stays
    // in both addresses but not in the host.
    EXPECT_EQ(settings.HttpBaseUrl, "https://play.example:8443");
    EXPECT_EQ(settings.WsBaseUrl, "wss://play.example:8443");
    EXPECT_EQ(settings.ServiceHost, "play.example");
    EXPECT_THAT(settings.FixedDesKey, ElementsAre(1, 2, 3, 4, 5, 6, 7, 8));
    EXPECT_EQ(settings.ClientSeedByte, 9);
    for (const char* url : {"", "play.example", "ws://play.example", "http://play.example/?a=1"})
        EXPECT_FALSE(settings.SetServiceUrl(url)) << url;
    // A refused address must leave the earlier one in place.
    EXPECT_EQ(settings.ServiceHost, "play.example");
}

} // namespace
