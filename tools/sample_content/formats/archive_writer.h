#pragma once

#include "engine/store.h"

#include <map>
#include <string>
#include <string_view>

namespace sample {

/// Writes ".pde" archives: add entries, then build the file.
class ArchiveWriter {
public:
    /// Adds an entry's bytes as stored in the archive; ".cache" entries must already be wrapped (see
    /// cache_file.h). Replaces an entry of the same path. Throws std::invalid_argument for a path that the
    /// format can't hold.
    void Add(std::string_view path, eng::Bytes bytes);
    bool Has(std::string_view path) const { return _entries.contains(std::string(path)); }
    const std::map<std::string, eng::Bytes>& Entries() const { return _entries; }

    /// The whole file.
    eng::Bytes Build() const;

private:
    std::map<std::string, eng::Bytes> _entries;
};

} // namespace sample
