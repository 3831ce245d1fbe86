#pragma once

#include "net/cloud/cloud_records.h"

#include <string>

namespace lumivex {

class LumivexGameSystems;

/// Saves the played class into its profile, then gathers everything that the service stores.
CloudProfileSaveRequestDto BuildProfileSaveRequest(LumivexGameSystems& systems, const std::string& username);

} // namespace lumivex
