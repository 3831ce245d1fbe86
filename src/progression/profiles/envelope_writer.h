#pragma once

#include "progression/profiles/class_profile.h"

#include <array>
#include <string>
#include <vector>

namespace lumivex {

/// Serializes the envelope to JSON. The player is saved on every change (on every kill in a battle), and most
/// of the output is unchanged weapons and cards, so the JSON of each is cached and regenerated only when it
/// changes.
class EnvelopeWriter {
public:
    using Profiles = PerClass<CharacterSlotIsolatedProfile>;

    /// Returns the same string as `eng::toJson` for the envelope with these profiles. It is valid until the
    /// next call.
    const std::string& Write(const AllCharacterProfilesEnvelope& envelope, const Profiles& profiles);

private:
    struct Written {
        OwnedWeaponInstance Weapon;
        std::string Text;
    };

    template <class Record> void WriteRecord(const Record& record, const Profiles& profiles);
    void WriteWeapons(const WeaponList& weapons);
    void WriteCards(const std::vector<CustomCreatedAvatarCardRecord>& cards);

    struct WrittenCard {
        CustomCreatedAvatarCardRecord Card;
        std::string Text;
    };

    PerClass<std::vector<Written>> _written;
    std::vector<WrittenCard> _writtenCards;
    Occupation _profile = Occupation::Guardian; ///< the one being written
    std::string _text;
};

} // namespace lumivex
