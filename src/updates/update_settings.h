#pragma once

#include <string>

namespace lumivex {

/// Where content updates come from.
struct UpdateSettings {
    std::string PortalBaseUrl; ///< the cloud service
    std::string ManifestUrl;   ///< http, https or file
    std::string FallbackCdnBaseUrl;
    std::string PortalOriginUrl; ///< of the page that hosts a browser build
};

/// Derived from the cloud service's address, except where the package's "net_settings.json" names
/// `manifestUrl`, `cdnBaseUrl` or `portalOriginUrl`.
UpdateSettings LoadUpdateSettings();

} // namespace lumivex
