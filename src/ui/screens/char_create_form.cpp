/*
 * Builds the form in which the player designs a new character, and carries the finished one
 * through local save, network activation and cloud save into the game. Its widgets are
 * short-lived: a choice is written to the class choice, the game systems or the showroom, then the
 * change signal is raised, upon which the screen clears the panel and calls Build again. The typed
 * name is kept outside its input field for the same reason. The submit coroutine fixes class and
 * name before its first wait and looks up the showroom and the systems again afterwards, since the
 * player may have moved on by then.
 */
#include "ui/screens/char_create_form.h"

#include "avatar/cards/part_icons.h"
#include "avatar/face/face_animator.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_setup.h"
#include "content/occupation.h"
#include "engine/task.h"
#include "engine/text.h"
#include "models/item_icons.h"
#include "net/account/character_operations.h"
#include "net/cloud/profile_sync.h"
#include "net/cloud_service.h"
#include "net/network_manager.h"
#include "net/network_state.h"
#include "progression/cards/diy_profile.h"
#include "progression/game_systems.h"
#include "progression/profiles/class_profiles.h"
#include "progression/profiles/class_slot.h"
#include "progression/profiles/class_slots.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby.h"
#include "ui/screens/class_choice.h"
#include "ui/screens/novice_choice.h"
#include "ui/shell/busy_scope.h"
#include "ui/shell/showroom_access.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/ui_cues.h"

#include <array>

namespace lumivex {

using namespace eng;

namespace {

constexpr int kMale = 0, kFemale = 1;
constexpr int kPresetForms = 3;
constexpr int kNewCharacterLevel = 30;
// Stands for "no avatar card", both in the match setup and in the saved profile.
constexpr int kNoAvatarCard = -1;
/// In UTF-16 units. A friend is found by a name of at most this length.
constexpr int kMaxNameLength = 24;

/// The name as it is stored, where "|" and ";" separate the characters.
std::string StoredName(std::string name) {
    // The separators go first, because removing one can bare a space that the trim must still
    // catch: "| Lan" becomes " Lan" and then "Lan".
    std::erase_if(name, [](char letter) { return letter == '|' || letter == ';'; });
    // A name cut after 24 units can end in a space, hence the second trim. A name made only of
    // separators and spaces comes out empty, which the submit replaces.
    return trim(left16(trim(name), kMaxNameLength));
}

/// Friends look for the account's name.
std::string OfferedName() {
    // Null leaves the field empty. The account's name passes through the same cleaning as a typed
    // one, so the offer already has its stored form.
    const LumivexCloudOnlineService* cloud = SignedInCloud();
    return cloud ? StoredName(cloud->Username()) : "";
}

/// The row of genders, presets and weapons.
constexpr Anchors InChoiceRow(float x0, float x1) { return {x0, 0.728f, x1, 0.798f}; }
constexpr Color GoldIf(bool selected) { return selected ? ColGoldDark : ColCardGlass; }

/// Disables the buttons and inputs of a panel for as long as it lives.
class TouchBlocker {
public:
    explicit TouchBlocker(Object* panel) {
        if (!panel) return;
        // The group sits on the panel itself, not on its children, so a rebuild that replaces the
        // children leaves the block in place.
        _group = panel->getOrAdd<CanvasGroup>();
        _group->interactable = false;
    }
    // A copy would unlock the panel at its own end, while the first blocker still has to hold it.
    TouchBlocker(const TouchBlocker&) = delete;
    TouchBlocker& operator=(const TouchBlocker&) = delete;
    ~TouchBlocker() {
        // Runs on each way out of the scope, early returns included, so a submit that stops
        // halfway still gives the panel back. Without a panel there is no group to restore.
        if (_group) _group->interactable = true;
    }

private:
    Ref<CanvasGroup> _group;
};

// Without a face in the scene there is no toast, only the click.
void CycleExpression() {
    if (const auto face = findComponent<ChibiFaceExpressionAnimator>())
        ShowToast(format("Biểu Cảm: {0}", face->CyclePreviewExpression()));
    PlayUiClick();
}

// True when neither this device nor the network knows a character and the novice prompt was not
// completed. Without game systems the prompt counts as not completed; without a network manager
// the local state decides alone.
bool IsFirstEntry() {
    const LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (HasAnyCharacter() || (systems && systems->HasCompletedNovicePrompt)) return false;
    LumivexNetworkManager* network = LumivexNetworkManager::Instance();
    return !network || network->State().Characters.empty();
}

// Gender and preset come from the game systems, where the form's buttons wrote them. Persisting
// comes last, so that it covers the profile that was filled just before. Without game systems
// nothing is stored.
void SaveCharacter(Occupation occ, const std::string& name) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return;
    ClassSlots& slots = systems->Slots();
    slots.SaveCharacterToClassSlot(occ, name, systems->SelectedGender, slots.GetSelectedDefaultForm(occ),
                                   kNewCharacterLevel);
    systems->Profiles().SaveActiveRuntimeIntoProfile(occ, kNoAvatarCard);
    systems->Profiles().PersistCharacterProfilesToPrefs();
}

// Returns a copy, so the result stays valid when the network's list changes during a later wait.
// The first entry of the class wins.
std::optional<RemoteCharacterInfo> CharacterOfClass(const NetworkState& network, Occupation occ) {
    for (const RemoteCharacterInfo& character : network.Characters) {
        if (character.Occupation == occ) return character;
    }
    return std::nullopt;
}

/// Makes the new character the network manager's active one.
Routine ActivateCharacter(Occupation occ, std::string name) {
    // The name is taken by value, because the coroutine goes on using it after its caller's
    // expression has ended.
    const Ref<LumivexNetworkManager> network = LumivexNetworkManager::Instance();
    if (!network) co_return;
    std::optional<RemoteCharacterInfo> character = CharacterOfClass(network->State(), occ);
    // An existing character of the class is reused. A new one is requested only while the account
    // holds fewer characters than there are classes, and the list is then searched again, since
    // only the answer shows whether the class is there now.
    if (!character && network->State().Characters.size() < kOccupations.size()) {
        co_await network->Characters().CreateCharacterAsync(name, occ);
        character = CharacterOfClass(network->State(), occ);
    }
    // If the class is still missing, the account's first character is entered instead. With an
    // empty list no selection takes place.
    if (!character && !network->State().Characters.empty()) character = network->State().Characters.front();
    if (character) co_await network->Characters().SelectAndEnterLobbyAsync(character);
    // A reused or substituted character may carry another name, so the typed name and the class
    // are applied after the selection.
    RenameActiveCharacter(name, occ);
}

} // namespace

// Runs again after each change, so it may only derive widgets from state, never reset a choice of
// the player. The active class is set before the part editor is built, and no avatar card stays
// selected while a character is being designed.
void CharCreateForm::Build(Object& panel) {
    _panel = &panel;
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance())
        systems->ActiveDiyOccupation = _choice.CharSelectOcc;
    if (LumivexBattleController* battle = LumivexBattleController::Instance())
        battle->Setup().SelectedAvatarCardIndex = kNoAvatarCard;
    AddHeader(panel);
    AddClassTabs(panel);
    AddGenderButtons(panel);
    AddPresetButtons(panel);
    AddWeaponButtons(panel);
    _parts.Build(panel);
    AddNameAndSubmit(panel);
}

void CharCreateForm::AddHeader(Object& panel) {
    AddLabel("CharHdr", &panel, "TẠO MỚI: " + upper(OccNames[_choice.CharSelectOcc]),
             {.At = {0.03f, 0.905f, 0.545f, 0.98f},
              .Size = 18,
              .Ink = InkGold,
              .Align = Align::MiddleLeft,
              .Fit = {11, 18}})
        ->setWraps(false);
    constexpr Anchors kBesideTitle{0.555f, 0.912f, 0.775f, 0.975f};
    // The roster can be shown only once a character exists. Before that, the same place offers the
    // face preview.
    if (HasAnyCharacter()) {
        const auto back = [this] {
            PlayUiClick();
            _choice.BackToRoster();
        };
        AddButton("BackRosterBtn", &panel, "< DS Nhân Vật",
                  {.At = kBesideTitle, .Fill = ColCardActive, .Border = ColGold}, back);
    } else {
        AddButton("ExprBtn", &panel, "Nháy Mắt/Cười",
                  {.At = kBesideTitle, .Fill = ColCardActive, .Border = ColCyan}, CycleExpression);
    }
    // The button names the view it leads to, not the current one: zoomed in, it reads "Toàn Thân".
    // The rebuild after the flip swaps the text.
    const auto flipZoom = [this] {
        _choice.CharFaceZoom = !_choice.CharFaceZoom;
        _choice.ApplyCharSelectShowroomFraming();
        _choice.Changed.raise();
    };
    AddButton("ZoomBtn", &panel, _choice.CharFaceZoom ? "Toàn Thân" : "Cận Mặt",
              {.At = {0.785f, 0.912f, 0.975f, 0.975f}, .Fill = GoldIf(_choice.CharFaceZoom), .Size = 13},
              flipZoom);
}

void CharCreateForm::AddClassTabs(Object& panel) {
    constexpr float kStep = 0.235f, kGap = 0.008f;
    for (const Occupation occ : kOccupations) {
        const bool selected = occ == _choice.CharSelectOcc, created = HasCharacter(occ);
        const std::string status =
            created ? "Đã tạo: " + literal(LumivexGameSystems::Instance()->SavedClassSlots[occ].Name)
                    : "+ Tạo Mới";
        // The column follows the class's number, not the loop's order: number 1 reaches from 0.265
        // to 0.492, which leaves a gap of 0.008 before the next tab.
        const float x0 = 0.03f + kStep * static_cast<float>(occ);
        const LabeledButton tab =
            AddButton(format("OccTab_{0}", NumberOf(occ)), &panel, format("{0}\n{1}", OccNames[occ], status),
                      {.At = {x0, 0.808f, x0 + kStep - kGap, 0.896f},
                       .Fill = created && !selected ? ColCardActive : GoldIf(selected),
                       .Border = selected ? ColGold : OccColors[occ],
                       .Fit = {9, 13}},
                      [this, occ] { ChooseClass(occ); });
        PlaceLabelLeft(tab, {0.31f, 0.08f, 0.96f, 0.92f});
        AddIcon(format("OccTabIc_{0}", NumberOf(occ)), &tab.Face->object(), LoadOfficialClassBadgeSprite(occ),
                {0.05f, 0.15f, 0.28f, 0.85f});
    }
}

void CharCreateForm::AddGenderButtons(Object& panel) {
    const LumivexGameSystems* systems = LumivexGameSystems::Instance();
    // Without game systems the male button appears selected, and a tap changes nothing.
    const int gender = systems ? systems->SelectedGender : kMale;
    AddButton("GenderM", &panel, "Nam",
              {.At = InChoiceRow(0.03f, 0.115f), .Fill = GoldIf(gender == kMale), .Size = 13},
              [this] { ChooseGender(kMale); });
    AddButton("GenderF", &panel, "Nữ",
              {.At = InChoiceRow(0.12f, 0.205f), .Fill = GoldIf(gender == kFemale), .Size = 13},
              [this] { ChooseGender(kFemale); });
}

void CharCreateForm::AddPresetButtons(Object& panel) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    const Occupation occ = _choice.CharSelectOcc;
    const int gender = systems ? systems->SelectedGender : kMale;
    const int chosen = systems ? systems->Slots().GetSelectedDefaultForm(occ) : 0;
    // Forms count from 0 in the code and from 1 on screen: form 2 is labelled "Dạng 3" and reaches
    // from 0.48 to 0.603.
    for (int form = 0; form < kPresetForms; ++form) {
        const float shift = 0.13f * static_cast<float>(form);
        const LabeledButton preset =
            AddButton(format("FormPreset_{0}", form), &panel, format("Dạng {0}", form + 1),
                      {.At = InChoiceRow(0.22f + shift, 0.343f + shift),
                       .Fill = form == chosen ? ColGoldDark : ColCardActive,
                       .Border = form == chosen ? ColGold : ColCyan,
                       .Fit = {10, 13}},
                      [this, form] { ChoosePreset(form); });
        // The label gives way to the head icon only if there is one; otherwise it keeps the whole
        // button.
        if (const Ref<Sprite> head = GetDefaultPresetHeadIconSprite(occ, gender, form)) {
            AddIcon("HeadIc", &preset.Face->object(), head, {0.05f, 0.12f, 0.34f, 0.88f});
            SetAnchors(preset.Label, {0.35f, 0.08f, 0.96f, 0.92f});
        }
    }
}

void CharCreateForm::AddWeaponButtons(Object& panel) {
    const LumivexBattleController* battle = LumivexBattleController::Instance();
    for (int slot = 0; slot < kBattleWeaponSlots; ++slot) {
        // Without a battle controller no weapon is highlighted.
        const bool held = battle && battle->State().Loadout->ActiveWeaponSlot == slot;
        const float shift = 0.116f * static_cast<float>(slot);
        AddButton(format("CharWpn_{0}", slot), &panel, format("Súng {0}", slot + 1),
                  {.At = InChoiceRow(0.625f + shift, 0.736f + shift),
                   .Fill = GoldIf(held),
                   .Size = 11,
                   .Fit = {9, 12}},
                  [this, slot] { ShowWeapon(slot); });
    }
}

void CharCreateForm::AddNameAndSubmit(Object& panel) {
    const Occupation occ = _choice.CharSelectOcc;
    // Only a name that was never set is filled in. A field that the player emptied holds an empty
    // string and stays empty through rebuilds.
    if (!_name) _name = OfferedName();
    const Ref<InputField> input =
        CreateLuxuryInput("CharNameInput", &panel, format("Nhập tên ({0})", OccNames[occ]), *_name);
    SetAnchors(input, {0.03f, 0.128f, 0.97f, 0.208f});
    input->setCharacterLimit(kMaxNameLength);
    // Typing doesn't raise the change signal, because the rebuild would replace the field in the
    // middle of a word.
    input->changed.add([this](const std::string& typed) { _name = typed; });
    AddButton("EnterLobbyBtn", &panel, "HOÀN TẤT TẠO & KHÓA NGOẠI HÌNH " + upper(OccNames[occ]),
              {.At = {0.03f, 0.022f, 0.97f, 0.116f}, .Fill = ColGoldDark, .Border = ColGold, .Size = 16},
              [this] { _ui.run(SubmitCharCreationAndEnterLobbyAsync()); });
}

void CharCreateForm::ChooseClass(Occupation occ) {
    // A class holds one character, so a tab whose class has one shows it instead of starting
    // another.
    if (HasCharacter(occ)) return _choice.PreviewCharacterSlotInCharSelect(occ);
    PlayUiCharChange();
    _choice.BeginCreating(occ);
}

// The gender is stored before the hero is refreshed. The rebuild is needed beyond the two buttons,
// as head icons and part pools depend on the gender too.
void CharCreateForm::ChooseGender(int gender) {
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance()) systems->SelectedGender = gender;
    if (const auto showroom = FindShowroom()) showroom->Stage.RefreshShowroomHero();
    _choice.Changed.raise();
}

void CharCreateForm::ChoosePreset(int form) {
    PlayUiCharChange();
    const Occupation occ = _choice.CharSelectOcc;
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance()) {
        // A part chosen by hand takes precedence over the preset, so the old choices must go
        // before the new form can show. Tapping the current preset again therefore discards the
        // edits as well.
        systems->ClassDiyProfiles[occ].ClearAll();
        systems->Slots().SetSelectedDefaultForm(occ, form);
    }
    if (const auto showroom = FindShowroom()) {
        showroom->Battle.Setup().SelectedAvatarCardIndex = kNoAvatarCard;
        showroom->Stage.RefreshShowroomHero();
    }
    ShowToast(format("Đã chọn {0} — Dạng Gốc {1}/3!", OccNames[occ], form + 1));
    _choice.Changed.raise();
}

void CharCreateForm::ShowWeapon(int slot) {
    // A close view of the face or the unarmed pose would hide the weapon, so both end before the
    // switch.
    _choice.CharFaceZoom = _choice.CharUnarmedPreviewPose = false;
    if (const auto showroom = FindShowroom()) showroom->Shown.ShowroomPoseKey = kPoseArmedIdle;
    SwitchHeldWeapon(slot);
    _choice.ApplyCharSelectShowroomFraming();
    _choice.Changed.raise();
}

Routine CharCreateForm::SubmitCharCreationAndEnterLobbyAsync() {
    // A second tap during the waits below ends here; the flag is held by the busy scope until the
    // coroutine is done.
    if (_submitting) co_return;
    const BusyScope busy(_submitting);
    const Occupation occ = ClampOccupation(_choice.CharSelectOcc);
    // Asked before the steps below store a character and complete the prompt, which would change
    // the answer. It decides at the end between the lobby and the novice dialog.
    const bool firstEntry = IsFirstEntry();
    PlayUiClick();
    std::string name = StoredName(_name.value_or(""));
    // Reached with an empty field and also with input such as "|;", of which the cleaning leaves
    // nothing.
    if (name.empty()) name = "ChienBinhVN";
    // A tap on another class while the service answers would take the wrong class into the lobby.
    const TouchBlocker blocker(_panel);
    // The local save comes before any network call, so the character exists here whatever the
    // services answer.
    SaveCharacter(occ, name);
    _choice.IsCreatingNewCharSlot = false;
    ResetLobbyUiStateForCleanClassEntry();
    co_await ActivateCharacter(occ, name);
    if (const auto showroom = FindShowroom()) {
        showroom->Shown.ForceHideWingsForCharCreate = false;
        showroom->Battle.ApplyOccupationDefaults(occ);
    }
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance())
        systems->Slots().MarkNovicePromptCompleted();

    // The result only selects the message. A failed upload doesn't keep the player from entering.
    const bool saved = co_await LumivexCloudOnlineService::EnsureExists().Profile().SaveProfileToCloudAsync();
    if (saved)
        ShowToast(
            format("Đã tạo & lưu nhân vật {0} ({1}) lên máy chủ Online!", literal(name), OccNames[occ]));
    else
        ShowToast(format("Đã tạo nhân vật {0} ({1}) nhưng chưa lưu được lên máy chủ Online!", literal(name),
                         OccNames[occ]));
    // The player may have gone back to the login screen, or the session may have ended.
    if (_ui.Screen() != ScreenState::CharSelect) co_return;
    // Left out when the player is on another screen; entering this one again forgets the name
    // anyway.
    ForgetTypedName();
    if (!firstEntry) co_return ShowScreen(ScreenState::Lobby);
    // Whoever closes the dialog without choosing finds the roster, not the form of a finished character.
    _choice.Changed.raise();
    OpenNoviceVsVeteranModal(_ui.Modals());
}

} // namespace lumivex
