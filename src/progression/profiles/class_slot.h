#pragma once

#include "content/occupation.h"

#include <string>

namespace lumivex {

/// The character of one class, as the character selection shows it.
struct SavedClassCharacterSlot {
    bool Created = false;
    lumivex::Occupation Occupation = lumivex::Occupation::Guardian;
    std::string Name;
    int Gender = 0;           ///< 1 is female
    int DefaultFormIndex = 0; ///< 0 to 2
    int Level = 1;
};

} // namespace lumivex
