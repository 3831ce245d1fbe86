#include "engine/store.h"
#include "net/account/login_reply.h"
#include "net/cloud/cloud_records.h"
#include "net/cloud/round_trip_meter.h"
#include "net/cloud/ws_envelope.h"
#include "net/player_state_frame.h"

#include <cmath>
#include <cstdlib>

namespace {

using namespace lumivex;

void ReadText(std::string_view text) {
    ScanLoginReply(text);
    try {
        // The battle puts these into transforms.
        const WsEnvelopeHeader message = ReadWsEnvelope(text);
        for (const float value :
             {message.posX, message.posY, message.posZ, message.dirX, message.dirY, message.dirZ, message.yaw,
              message.force, message.lift, message.duration, message.bossHpRatio}) {
            if (!std::isfinite(value)) std::abort();
        }
        ReadCloudRecord<CloudBootstrapResponseDto>(text);
        ReadCloudRecord<CloudProfileSaveResponseDto>(text);
        ReadCloudRecord<CloudClaimResponseDto>(text);
        ReadCloudRecord<CloudAuctionResponseDto>(text);
    } catch (const eng::JsonError&) {
    }
}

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
    const PlayerStateFrame state{.occ = reader.i32(),
                                 .wpnSlot = reader.i32(),
                                 .hp = reader.i32(),
                                 .maxHp = reader.i32(),
                                 .aimPitchDeg = reader.f32(),
                                 .velocity = {reader.f32(), reader.f32(), reader.f32()}};
    PlayerStateBytes frame;
    PackPlayerStateFrame(state, reader.i32(), RoomTeam::Blue, frame);
    const eng::ByteReader packed(frame);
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
