#pragma once

#include "engine/record.h"
#include "engine/store.h"

#include <optional>
#include <string>
#include <string_view>

namespace lumivex {

/// Copies an unusable stored string to "<key>_unreadable_1" (or the next free number), so that the next save
/// does not destroy what might be recovered by hand, and logs a warning.
void KeepUnreadableText(std::string_view key, std::string_view text);

/// Loads the record stored in the preferences under this key. Empty if it is missing, can't be parsed or is
/// not `usable`; an unusable string is backed up.
template <class Record>
std::optional<Record> ReadStoredRecord(std::string_view key, bool (*usable)(const Record&) = nullptr) {
    const std::string text = eng::preferences().getText(key);
    if (text.empty()) return std::nullopt;
    std::optional<Record> record;
    try {
        record = eng::fromJson<Record>(text);
    } catch (const eng::JsonError&) {
        record.reset();
    }
    if (record && (!usable || usable(*record))) return record;
    KeepUnreadableText(key, text);
    return std::nullopt;
}

} // namespace lumivex
