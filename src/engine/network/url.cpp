/*
 * Splits an address into scheme, host, port and target, and holds the certificate file that secure
 * connections trust. Parsing either yields a complete `Url` or nothing. The file name is
 * process-wide and guarded by a lock, since the network thread reads it during a TLS handshake.
 */
#include "engine/network.h"
#include "engine/network/trust.h"
#include "engine/text.h"

#include <algorithm>
#include <arpa/inet.h>
#include <mutex>

namespace eng {
namespace {

std::mutex trustLock;
std::string trustFile;

bool isHostCharacter(char c) {
    return std::isalnum(static_cast<unsigned char>(c)) || c == '.' || c == '-' || c == '_' || c == ':';
}

} // namespace

bool Url::loopback() const {
    constexpr std::uint32_t kLoopbackNetwork = 127;
    in_addr address{};
    if (inet_pton(AF_INET, host.c_str(), &address) == 1)
        return ntohl(address.s_addr) >> 24 == kLoopbackNetwork;
    return host == "::1" || equalCaseless(host, "localhost");
}

std::optional<Url> parseUrl(std::string_view text) {
    if (std::ranges::any_of(text, [](unsigned char c) { return c <= ' ' || c == 0x7f; })) return std::nullopt;
    const std::size_t schemeEnd = text.find("://");
    if (schemeEnd == std::string_view::npos) return std::nullopt;
    Url url;
    url.scheme = lower(text.substr(0, schemeEnd));
    if (!url.secure() && url.scheme != "http" && url.scheme != "ws") return std::nullopt;

    text = text.substr(schemeEnd + 3);
    // The fragment is for the client only and is never sent.
    text = text.substr(0, text.find('#'));
    std::string_view host = text.substr(0, text.find_first_of("/?"));
    url.target = text.substr(host.size());
    if (!url.target.starts_with('/')) url.target.insert(0, "/");

    url.port = url.secure() ? 443 : 80;
    // In "[::1]:8080" the last colon starts the port; "[::1]" ends with a bracket, so its colons
    // belong to the address.
    if (const std::size_t colon = host.rfind(':'); colon != std::string_view::npos && !host.ends_with(']')) {
        // An unreadable port becomes 0, which the range check below refuses.
        url.port = parseInt(host.substr(colon + 1)).value_or(0);
        host = host.substr(0, colon);
    }
    if (host.starts_with('[') && host.ends_with(']')) host = host.substr(1, host.size() - 2);
    if (host.empty() || !std::ranges::all_of(host, isHostCharacter) || url.port < 1 || url.port > 65535)
        return std::nullopt;
    url.host = host;
    return url;
}

std::string withoutQuery(std::string_view url) { return std::string(url.substr(0, url.find('?'))); }

void setTrustedCertificates(const std::string& pemFile) {
    const std::lock_guard lock(trustLock);
    trustFile = pemFile;
}

std::string detail::trustedCertificates() {
    const std::lock_guard lock(trustLock);
    return trustFile;
}

} // namespace eng
