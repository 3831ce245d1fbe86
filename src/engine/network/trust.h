#pragma once

#include <string>

namespace eng::detail {

/// The file given to `setTrustedCertificates`, or empty for the system's authorities.
std::string trustedCertificates();

} // namespace eng::detail
