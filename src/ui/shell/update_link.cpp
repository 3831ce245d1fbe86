#include "ui/shell/update_link.h"

#include "net/net_settings.h"

namespace lumivex {

std::string ActiveVersionBadgeText() { return std::string("v") + kClientVersion; }

eng::Task<bool> PassVersionGateAsync() { co_return true; }

void RunInteractivePatchCheck() {}

void RequestPackGroupInBackground(std::string_view) {}

} // namespace lumivex
