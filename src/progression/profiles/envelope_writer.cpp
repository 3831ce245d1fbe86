/*
 * Builds the JSON text of an envelope by visiting the fields of each record and appending to one
 * reused buffer. Weapons, cards, the account and the profiles get their own branches; other fields
 * go to the general JSON writer. Cached texts are matched by position, with a separate weapon list
 * per class, so the class being written has to be noted before its profile is visited.
 */
#include "progression/profiles/envelope_writer.h"

#include <tuple>

namespace lumivex {

const std::string& EnvelopeWriter::Write(const AllCharacterProfilesEnvelope& envelope,
                                         const Profiles& profiles) {
    _text.clear();
    WriteRecord(envelope, profiles);
    return _text;
}

template <class Record> void EnvelopeWriter::WriteRecord(const Record& record, const Profiles& profiles) {
    // The opening brace is replaced by a comma after the first field, which gives {"a":1,"b":2}
    // without a check for the last one.
    char before = '{';
    engFields(const_cast<Record&>(record), [&]<class Field>(const char* name, const Field& field) {
        _text.append(1, before).append(1, '"').append(name).append("\":");
        before = ',';
        if constexpr (std::is_same_v<Field, WeaponList>) {
            WriteWeapons(field);
        } else if constexpr (std::is_same_v<Field, std::vector<CustomCreatedAvatarCardRecord>>) {
            WriteCards(field);
        } else if constexpr (std::is_same_v<Field, std::optional<AccountRecord>>) {
            // A missing account is written as a default record, not as null.
            WriteRecord(field ? *field : AccountRecord(), profiles);
        } else if constexpr (std::is_same_v<Field, std::vector<CharacterSlotIsolatedProfile>>) {
            // The profiles come from the argument; the envelope's own list is not read here.
            for (const Occupation occ : kOccupations) {
                // WriteWeapons picks its cache by this, so it must be set before the profile is
                // written.
                _profile = occ;
                _text += occ == kOccupations.front() ? '[' : ',';
                WriteRecord(profiles[occ], profiles);
            }
            _text += ']';
        } else {
            eng::json::writeValue(_text, field);
        }
    });
    _text += '}';
}

void EnvelopeWriter::WriteWeapons(const WeaponList& weapons) {
    std::vector<Written>& written = _written[_profile];
    // Entries belong to positions. If the first of three weapons is removed, the other two move
    // up, differ from what is cached there and are converted again.
    written.resize(weapons.size());
    _text += '[';
    for (std::size_t i = 0; i < weapons.size(); ++i) {
        Written& known = written[i];
        // The cache holds a copy of the weapon, not the pointer, so a change made inside the
        // shared object is noticed. An empty text marks an entry that was never filled.
        if (known.Text.empty() || known.Weapon != *weapons[i])
            known = {*weapons[i], eng::toJson(*weapons[i])};
        if (i > 0) _text += ',';
        _text += known.Text;
    }
    _text += ']';
}

void EnvelopeWriter::WriteCards(const std::vector<CustomCreatedAvatarCardRecord>& cards) {
    // A changed card is another object, so the pointer tells them apart.
    const auto key = [](const CustomCreatedAvatarCardRecord& record) {
        return std::tie(record.Card, record.EmotionIndex, record.OwnerOccupation, record.CreatedIso);
    };
    _writtenCards.resize(cards.size());
    _text += '[';
    for (std::size_t i = 0; i < cards.size(); ++i) {
        WrittenCard& known = _writtenCards[i];
        if (known.Text.empty() || key(known.Card) != key(cards[i])) known = {cards[i], eng::toJson(cards[i])};
        if (i > 0) _text += ',';
        _text += known.Text;
    }
    _text += ']';
}

} // namespace lumivex
