#pragma once

#include "progression/profiles/class_profile.h"

#include <array>
#include <string>
#include <vector>

namespace lumivex {

/// Writes the envelope's JSON. The player is written at every change, in a battle at every kill, and nearly
/// all of the text is weapons that did not change: each weapon's text is kept, and made again only when the
/// weapon differs from the one it was made of.
class EnvelopeWriter {
public:
    using Profiles = std::array<CharacterSlotIsolatedProfile, 4>;

    /// The text that `eng::toJson` gives for the envelope with these profiles. It lives until the next call.
    const std::string& Write(const AllCharacterProfilesEnvelope& envelope, const Profiles& profiles);

private:
    struct Written {
        OwnedWeaponInstance Weapon;
        std::string Text;
    };

    template <class Record> void WriteRecord(const Record& record, const Profiles& profiles);
    void WriteWeapons(const WeaponList& weapons);

    std::array<std::vector<Written>, 4> _written;
    std::size_t _profile = 0; ///< the one being written
    std::string _text;
};

} // namespace lumivex
