#include "tests/battle/sync/hostile_member.h"

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <string>

using namespace lumivex;

/// The first byte chooses mode and seat; the others are the messages that a running match receives.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size < 2) return 0;
    // Never destroyed: the engine's own statics may be gone by then.
    static OnlineMatch* const match = std::make_unique<OnlineMatch>().release();
    const int seat = data[0] < 128 ? OnlineMatch::kHost : OnlineMatch::kGuest;
    match->StartAs(seat, kPlayedModes[data[0] % kPlayedModes.size()], 2);
    const std::string fault = HostileMember(*match, {data + 1, size - 1}).Play();
    if (fault.empty()) return 0;
    std::fprintf(stderr, "%s\n", fault.c_str());
    std::abort();
}
