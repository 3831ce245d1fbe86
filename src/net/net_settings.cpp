/*
 * Fills the network settings from a JSON text, normally the packaged one, and hands out the single
 * instance that the rest of the network code uses. Each setting is taken on its own, so one
 * unusable value does not keep the others from applying. Code that copies a setting keeps the old
 * value, so the package has to be loaded before such copies are made.
 */
#include "net/net_settings.h"

#include "engine/log.h"
#include "engine/network.h"
#include "engine/record.h"
#include "engine/store.h"
#include "engine/text.h"

#include <algorithm>
#include <optional>

namespace lumivex {
namespace {

// Optional members keep an absent key apart from one that is present with the value 0.
struct SettingsFile {
    std::optional<std::string> serviceUrl;
    std::optional<std::string> desKeyBase64;
    std::optional<std::uint32_t> clientOutXorInit;
    std::optional<std::uint32_t> clientInXorInit;
    std::optional<std::uint8_t> clientSeedByte;
};
ENG_RECORD(SettingsFile, serviceUrl, desKeyBase64, clientOutXorInit, clientInXorInit, clientSeedByte)

} // namespace

bool NetSettings::SetServiceUrl(std::string_view url) {
    const std::optional<eng::Url> parsed = eng::parseUrl(url);
    // Requiring the target "/" rejects an address with a path, since callers append their own to
    // the origin.
    if (!parsed || parsed->target != "/" || (parsed->scheme != "http" && parsed->scheme != "https"))
        return false;
    if (url.ends_with('/')) url.remove_suffix(1);
    // The rest is cut from the original text and begins with "://", so host and port stay as
    // written; https plus the rest becomes wss plus the same rest.
    const std::string afterScheme(url.substr(parsed->scheme.size()));
    HttpBaseUrl = parsed->scheme + afterScheme;
    WsBaseUrl = (parsed->secure() ? "wss" : "ws") + afterScheme;
    ServiceHost = parsed->host;
    return true;
}

void NetSettings::Read(std::string_view json) {
    SettingsFile file;
    try {
        file = eng::fromJson<SettingsFile>(json).value_or(SettingsFile());
    } catch (const eng::JsonError& error) {
        eng::logWarning("[LumivexNet] The network settings are not valid JSON: {}", error.what());
        // Nothing has been assigned yet, so malformed JSON leaves all settings as they were.
        return;
    }
    if (file.serviceUrl && !SetServiceUrl(*file.serviceUrl))
        eng::logWarning("[LumivexNet] The setting serviceUrl is not an http or https origin");
    if (file.desKeyBase64) {
        const std::optional<eng::Bytes> key = eng::fromBase64(*file.desKeyBase64);
        // The size is checked first because the copy writes as many bytes as were decoded into a
        // fixed array.
        if (key && key->size() == FixedDesKey.size())
            std::copy(key->begin(), key->end(), FixedDesKey.begin());
        else
            eng::logWarning("[LumivexNet] The setting desKeyBase64 does not hold eight bytes");
    }
    ClientOutXorInit = file.clientOutXorInit.value_or(ClientOutXorInit);
    ClientInXorInit = file.clientInXorInit.value_or(ClientInXorInit);
    ClientSeedByte = file.clientSeedByte.value_or(ClientSeedByte);
}

NetSettings& CurrentNetSettings() {
    static NetSettings settings;
    return settings;
}

void LoadPackagedNetSettings() {
    if (const std::optional<std::string> json = eng::resources::text("net_settings"))
        CurrentNetSettings().Read(*json);
}

} // namespace lumivex
