/*
 * Keeps one character record per class in the player state and mirrors all of them to the device
 * preferences as a single text, which also serves the cloud. Saving a character sets the slot and
 * the selected form together, so both agree. Deleting one also replaces the class's profile and,
 * if that class is active, reloads the player's fields from it. Loading and importing go through
 * the same parser, which matches slots to classes by position.
 */
#include "progression/profiles/class_slots.h"

#include "engine/store.h"
#include "progression/cards/diy_profile.h"
#include "progression/profiles/class_profile.h"
#include "progression/profiles/class_profiles.h"
#include "progression/profiles/class_slot.h"

#include <algorithm>

namespace lumivex {
namespace {

constexpr std::string_view kSlotsKey = "LX_SavedClassSlots_v32";
constexpr std::string_view kNoviceKey = "LX_NovicePromptDone_v36";

} // namespace

bool ClassSlots::HasAnyCreatedCharacter() const {
    return std::ranges::any_of(*_player.SavedClassSlots, &SavedClassCharacterSlot::Created);
}

void ClassSlots::SetSelectedDefaultForm(Occupation occ, int formIdx) {
    _player.SelectedDefaultForms[occ] = std::clamp(formIdx, 0, 2);
    _changes.NotifyChanged();
}

void ClassSlots::SaveCharacterToClassSlot(Occupation occ, std::string_view charName, int gender, int formIdx,
                                          int level) {
    occ = ClampOccupation(occ);
    // The form is clamped once and stored in both places: a form of 5 becomes 2 in the selection
    // and in the slot.
    const int form = _player.SelectedDefaultForms[occ] = std::clamp(formIdx, 0, 2);
    // The whole slot is replaced, so nothing of an earlier character stays. A blank name gets the
    // default one, a gender of 3 becomes 1 and a level of 0 becomes 1.
    _player.SavedClassSlots[occ] = {true,
                                    occ,
                                    eng::blank(charName) ? "ChienBinhVN" : eng::trim(charName),
                                    std::clamp(gender, 0, 1),
                                    form,
                                    std::max(1, level)};
    PersistSavedClassSlots();
    _changes.NotifyChanged();
}

void ClassSlots::ResetClass(Occupation occ) {
    // The class has to be given, as the slot's default would be Guardian for every class. The rest
    // falls back to the defaults: not created, first form, level 1.
    _player.SavedClassSlots[occ] = {.Occupation = occ, .Name = {}};
    _player.SelectedDefaultForms[occ] = 0;
    _player.ClassDiyProfiles[occ].ClearAll();
    _player._charProfiles[occ] = _profiles.BuildFreshIsolatedProfile(occ);
    // The spare weapons were a gift. Whoever sold them would get them again with each new character.
    std::erase_if(_player._charProfiles[occ].Weapons,
                  [](const WeaponRef& weapon) { return !weapon->IsStarter; });
}

void ClassSlots::ResetAppearanceOfEmptySlot(Occupation occ) {
    occ = ClampOccupation(occ);
    if (_player.SavedClassSlots[occ].Created) return;
    _player.SelectedDefaultForms[occ] = 0;
    _player.ClassDiyProfiles[occ].ClearAll();
    // The profile's copy would bring the edits back when the class is loaded.
    _player._charProfiles[occ].LockedDiyParts.clear();
    _changes.NotifyChanged();
}

void ClassSlots::DeleteCharacterSlot(Occupation occ) {
    occ = ClampOccupation(occ);
    ResetClass(occ);
    // The fields still hold the deleted character. Without this load, the next save of the active
    // class would write it back over the fresh profile.
    if (occ == _player._activeProfileOcc) _profiles.LoadProfileIntoActiveRuntime(occ);
    PersistSavedClassSlots();
    _profiles.PersistCharacterProfilesToPrefs();
    _changes.OnSystemsChanged.raise();
}

void ClassSlots::MarkNovicePromptCompleted() {
    _player.HasCompletedNovicePrompt = true;
    eng::preferences().setInt(kNoviceKey, 1);
    eng::preferences().flush();
}

std::string ClassSlots::ExportCloudSlotsString() const {
    std::string text;
    // Slots are written in class order and without a class number, so the position alone tells
    // whose slot it is.
    for (const SavedClassCharacterSlot& slot : *_player.SavedClassSlots) {
        std::string name = slot.Name;
        // Read splits at these two characters, so one inside a name would shift the fields after
        // it. "A|B;C" is stored as "ABC"; the slot itself keeps the full name.
        std::erase_if(name, [](char letter) { return letter == '|' || letter == ';'; });
        if (!text.empty()) text += '|';
        text += eng::format("{0};{1};{2};{3};{4}", slot.Created ? 1 : 0, name, slot.Gender,
                            slot.DefaultFormIndex, slot.Level);
    }
    return text;
}

void ClassSlots::PersistSavedClassSlots() const {
    eng::preferences().setText(kSlotsKey, ExportCloudSlotsString());
    eng::preferences().flush();
}

void ClassSlots::Read(std::string_view text) {
    const std::vector<std::string> pieces = eng::split(text, '|');
    for (std::size_t i = 0; i < std::min(kOccupations.size(), pieces.size()); ++i) {
        const std::vector<std::string> fields = eng::split(pieces[i], ';');
        // A piece with fewer than five fields leaves its slot as it was, and the later ones are
        // still read.
        if (fields.size() < 5) continue;
        // Text that is not a number counts as 0.
        const auto number = [&](int field) { return eng::parseInt(fields[field]).value_or(0); };
        const Occupation occ = kOccupations[i];
        SavedClassCharacterSlot& slot = _player.SavedClassSlots[occ];
        slot = {fields[0] == "1", occ, fields[1], std::clamp(number(2), 0, 1), std::clamp(number(3), 0, 2),
                number(4)};
        // An empty slot overwrites the record but not the selected form. A created one also proves
        // that the novice prompt is behind the player, even if its own key was never stored.
        if (!slot.Created) continue;
        _player.SelectedDefaultForms[occ] = slot.DefaultFormIndex;
        _player.HasCompletedNovicePrompt = true;
    }
}

void ClassSlots::LoadSavedClassSlots() {
    if (eng::preferences().getInt(kNoviceKey) == 1) _player.HasCompletedNovicePrompt = true;
    Read(eng::preferences().getText(kSlotsKey));
}

void ClassSlots::ImportCloudSlotsString(std::string_view text) {
    // Without a text from the cloud, the slots and their copy on the device stay as they are.
    if (text.empty()) return;
    Read(text);
    PersistSavedClassSlots();
}

} // namespace lumivex
