/*
 * Builds the update addresses on the cloud service's base address and lets the packaged settings
 * replace three of them, while `PortalBaseUrl` is taken from the service alone.
 */
#include "updates/update_settings.h"

#include "content/catalogs/json_values.h"
#include "engine/store.h"
#include "net/net_settings.h"

namespace lumivex {

UpdateSettings LoadUpdateSettings() {
    const std::string& service = CurrentNetSettings().HttpBaseUrl;
    const JsonValue packaged = PdeMiniJson::Deserialize(eng::resources::text("net_settings").value_or(""));
    return {.PortalBaseUrl = service,
            .ManifestUrl = GetStr(packaged, "manifestUrl", service + "/api/patch/manifest.json"),
            .FallbackCdnBaseUrl = GetStr(packaged, "cdnBaseUrl", service + "/cdn/packs"),
            .PortalOriginUrl = GetStr(packaged, "portalOriginUrl", service)};
}

} // namespace lumivex
