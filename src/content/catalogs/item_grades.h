#pragma once

#include "engine/text.h"

#include <string_view>

namespace lumivex {

class ShopCatalog;
class WingCatalog;

/// Grades of items, 2 to 5: from a table if it lists the item, otherwise inferred from the item's data.
class ItemGrades {
public:
    explicit ItemGrades(const WingCatalog& wings) : _wings(wings) {}

    /// By item key, 2 to 5. Live rules and the cloud write into it.
    eng::OrderedMap<int> AuthenticItemGrades;
    /// The shop registers itself here, so that its records can supply grades.
    const ShopCatalog* Shop = nullptr;

    /// Loads "authentic_item_grades.json".
    void LoadAuthenticItemGrades();

    int ResolveItemAuthenticGrade(std::string_view resourceOrPath, int fallbackGrade) const;

private:
    const WingCatalog& _wings;
};

} // namespace lumivex
