#include "progression/stored_record.h"

#include "engine/log.h"

#include <fmt/format.h>

namespace lumivex {

void KeepUnreadableText(std::string_view key, std::string_view text) {
    eng::Preferences& store = eng::preferences();
    std::string aside;
    int number = 0;
    do aside = fmt::format("{}_unreadable_{}", key, ++number);
    while (store.has(aside) && store.getText(aside) != text);
    store.setText(aside, text);
    store.flush();
    eng::logWarning("[Preferences] {} can't be read and starts afresh; its text is kept as {}", key, aside);
}

} // namespace lumivex
