/*
 * Without a cloud client, 0 counts as unmeasured and 22 is shown.
 */
#include "ui/shell/live_ping.h"

#include "net/cloud_service.h"

namespace lumivex {

int ResolveLiveNetworkPingMs() {
    const LumivexCloudOnlineService* cloud = LumivexCloudOnlineService::Instance();
    return ShownPingMs(cloud ? cloud->LastPingMs() : 0);
}

} // namespace lumivex
