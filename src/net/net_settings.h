#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace lumivex {

/// The client's identity, sent with every request.
inline constexpr const char* kClientVersion = "5.4.9";
inline constexpr int kClientBuild = 94;
/// What the update lock asks for when the service refuses this client without naming a build.
inline constexpr int kDefaultRequiredBuild = 95;

/// The values that must match one deployment of the servers.
struct NetSettings {
    /// Origins without a trailing slash. `SetServiceUrl` keeps the three in step.
    std::string HttpBaseUrl = "http://127.0.0.1:8090";
    std::string WsBaseUrl = "ws://127.0.0.1:8090";
    std::string ServiceHost = "127.0.0.1";

    // The ciphers of the two TCP protocols. Both are weak: nothing secret may travel over them.
    std::array<std::uint8_t, 8> FixedDesKey{};
    std::uint32_t ClientOutXorInit = 0;
    std::uint32_t ClientInXorInit = 0;
    std::uint8_t ClientSeedByte = 0;

    /// Takes an http or https origin. False, and nothing changes, for anything else.
    bool SetServiceUrl(std::string_view url);
    /// Takes what a JSON object names of `serviceUrl`, `desKeyBase64`, `clientOutXorInit`, `clientInXorInit`
    /// and `clientSeedByte`. Unusable values are logged and skipped.
    void Read(std::string_view json);
};

/// The settings in use. Main thread only.
NetSettings& CurrentNetSettings();
/// Reads the package's "net_settings.json" into them, when a deployment ships one.
void LoadPackagedNetSettings();

} // namespace lumivex
