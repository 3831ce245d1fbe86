#pragma once

#include "progression/profiles/class_profile.h"

#include <array>
#include <string>
#include <vector>

namespace lumivex {

/// Writes the envelope's JSON. The player is written at every change, in a battle at every kill, and nearly
/// all of the text is weapons that did not change: each weapon's text is kept and made again only when the
/// weapon differs from the one it was made of.
class EnvelopeWriter {
public:
    /// The same text as `eng::toJson(envelope)`; it lives until the next call.
    const std::string& Write(const AllCharacterProfilesEnvelope& envelope);

private:
    struct Written {
        OwnedWeaponInstance Weapon;
        std::string Text;
    };
    void WriteWeapons(const WeaponList& weapons, std::vector<Written>& written);

    std::array<std::vector<Written>, 4> _written;
    std::string _text;
};

} // namespace lumivex
