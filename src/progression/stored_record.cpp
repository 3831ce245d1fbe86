/*
 * Moves preference text that can't be parsed or used out of harm's way.
 */
#include "progression/stored_record.h"

#include "engine/log.h"

#include <fmt/format.h>

namespace lumivex {

void KeepUnreadableText(std::string_view key, std::string_view text) {
    eng::Preferences& store = eng::preferences();
    std::string backupKey;
    int number = 0;
    // Stops at a free key or one that already holds this text, so repeated loads add no copies.
    do backupKey = fmt::format("{}_unreadable_{}", key, ++number);
    while (store.has(backupKey) && store.getText(backupKey) != text);
    store.setText(backupKey, text);
    store.flush();
    eng::logWarning("[Preferences] {} can't be read and starts afresh; its text is kept as {}", key,
                    backupKey);
}

} // namespace lumivex
