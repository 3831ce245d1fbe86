/*
 * Feeds the same bytes to three kinds of network code: the readers of text messages, the round
 * trip meter and the packing of player frames. Malformed JSON may be refused by its own exception,
 * while any other exception ends the run. Values that do get through must be finite or within
 * their limits, or the program aborts.
 */
#include "engine/store.h"
#include "net/account/login_reply.h"
#include "net/cloud/cloud_records.h"
#include "net/cloud/round_trip_meter.h"
#include "net/lobby_protocol.h"
#include "net/player_state_frame.h"
#include "net/room_protocol.h"

#include <cmath>
#include <cstdlib>

namespace {

using namespace lumivex;

// Overloads choose the check: vectors and floats must be finite, an optional is judged by its
// content if it has any, and every other type passes.
template <class T> bool IsUsable(const T&) { return true; }
bool IsUsable(const glm::vec3& value) { return eng::isFinite(value); }
bool IsUsable(float value) { return std::isfinite(value); }
template <class T> bool IsUsable(const std::optional<T>& value) { return !value || IsUsable(*value); }

/// The battle puts them into transforms.
constexpr auto CheckFloats = [](auto message) {
    VisitMessageFields<MessageSender::Service>(message, [](const char*, const auto& value) {
        if (!IsUsable(value)) std::abort();
    });
};

void ReadText(std::string_view text) {
    ScanLoginReply(text);
    try {
        ReadServiceMessage<LobbyMessages>(text, CheckFloats);
        ReadServiceMessage<RoomMessages>(text, CheckFloats);
        ReadCloudRecord<CloudBootstrapResponseDto>(text);
        ReadCloudRecord<CloudProfileSaveResponseDto>(text);
        ReadCloudRecord<CloudClaimResponseDto>(text);
        ReadCloudRecord<CloudAuctionResponseDto>(text);
    } catch (const eng::JsonError&) {
    }
}

// The ping is built first, so that the meter has one under way when the bytes are offered as
// pongs. Whatever they claim, the reported value has to stay within 4 to 499.
void MeasurePongs(eng::ByteView bytes) {
    RoundTripMeter meter;
    meter.BuildBinaryPing();
    meter.TryMeasureBinaryPongRttOnSocketThread(bytes);
    meter.TryMeasureSocketThreadPongRtt(eng::textOf(bytes));
    const eng::ByteReader reader(bytes);
    meter.TryMeasureMainThreadFallbackPongRtt(reader.at<std::int32_t>(0), reader.at<std::int64_t>(4));
    if (meter.LastPingMs() < 4 || meter.LastPingMs() > 499) std::abort();
}

void PackFrame(eng::ByteView bytes) {
    eng::ByteReader reader(bytes);
    // Braced initializers run from left to right, so the fields take consecutive bytes: the
    // occupation 0 to 3, the pitch 16 to 19, the velocity 20 to 31. Reordering them changes what a
    // saved input means.
    const PlayerStateFrame state{.occ = Occupation{reader.i32()},
                                 .wpnSlot = reader.i32(),
                                 .hp = reader.i32(),
                                 .maxHp = reader.i32(),
                                 .aimPitchDeg = reader.f32(),
                                 .velocity = {reader.f32(), reader.f32(), reader.f32()}};
    PlayerStateBytes frame;
    PackPlayerStateFrame(state, reader.i32(), RoomTeam::Blue, frame);
    const eng::ByteReader packed(frame);
    // Both values are widened to int before std::abs, so even -128 gives 128 and is caught. Huge
    // or non-finite input floats must therefore be limited while packing.
    if (std::abs(packed.at<std::int8_t>(25)) > 120 || std::abs(packed.at<std::int16_t>(26)) > 32000)
        std::abort();
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const eng::ByteView bytes(data, size);
    ReadText(eng::textOf(bytes));
    MeasurePongs(bytes);
    PackFrame(bytes);
    return 0;
}
