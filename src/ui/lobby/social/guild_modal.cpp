/*
 * Builds the guild dialog, which has one tab for the player's own guild and one for the preset
 * guilds that can be joined. The own tab shows the hall if the player has a guild and the creation
 * form if not. Tabs, badge picker and actions all work the same way: they change a member or the
 * guild's data, and `OpenGuildModal` then builds the dialog anew. The name, motto and badge of a
 * guild to be founded are therefore kept as drafts in the modal object, and reach the game only
 * when the create button is pressed.
 */
#include "ui/lobby/social/guild_modal.h"

#include "content/catalogs/weapon_classes.h"
#include "engine/text.h"
#include "progression/game_systems.h"
#include "progression/social/guild_hall.h"
#include "progression/social/guild_records.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/modal_shell.h"
#include "ui/sprites/sprite_kit.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/item_widgets.h"
#include "ui/widgets/list_rows.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"

#include <string_view>

namespace lumivex {

using namespace eng;

namespace {

constexpr Color kBoxFill{0.14f, 0.155f, 0.185f, 0.96f};

// The number is padded to two digits, so 7 gives `badge07.tga`. The second path does not depend on
// the number.
Ref<Sprite> Crest(int number) {
    return ArchiveSprite(
        {format("ui/skinf/lobby/badge{0:00}.tga", number), "ui/skinf/skin_guild_tempicon.tga"});
}

// The online state sets the fill of the row, the ink of the text and the marker on the right, so
// these three must change together.
void AddMemberRow(Object* list, const GuildMemberEntry& member) {
    Object* row = &AddListCard("GMem", list, 46,
                               {.Fill = member.Online ? Color(0.16f, 0.22f, 0.18f, 0.96f)
                                                      : Color(0.14f, 0.15f, 0.18f, 0.94f),
                                .Outline = {0.54f, 0.44f, 0.26f, 0.65f},
                                .Thickness = 1})
                       ->object();
    AddLabel("Tx", row,
             format("[{0}]  {1}   |   {2} Lv.{3}   |   Cống hiến: {4}", InlineLiteral(member.RoleTitle),
                    InlineLiteral(member.Name), GetOccupationShortName(member.Occupation), member.Level,
                    member.Contribution),
             {.At = {0.025f, 0.08f, 0.8f, 0.92f},
              .Size = 12,
              .Ink = member.Online ? kWhite : ColTextDim,
              .Align = Align::MiddleLeft});
    AddLabel("Online", row, member.Online ? "● ONLINE" : "○ OFFLINE",
             {.At = {0.81f, 0.08f, 0.975f, 0.92f},
              .Size = 11,
              .Ink = member.Online ? lerp(ColEmerald, kWhite, 0.45f) : ColTextDim,
              .Align = Align::MiddleRight});
}

/// `draft` follows every edit, and must outlive the input.
void AddDraftInput(std::string_view name, Object* parent, std::string_view placeholder, std::string& draft,
                   int limit, const Anchors& at) {
    // Starts from the draft, which puts the typed text back after a rebuild, for example when the
    // badge picker opens in the middle of typing.
    const Ref<InputField> input = CreateLuxuryInput(name, parent, placeholder, draft);
    input->setCharacterLimit(limit);
    SetAnchors(input, at);
    input->changed.add([&draft](const std::string& typed) { draft = typed; });
}

} // namespace

// Opens the dialog and also redraws it, so handlers set the tab, the draft or the picker flag
// first and call this last.
void GuildModal::OpenGuildModal() {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return;
    const GuildStateData& guild = *systems->Guild;
    // The tab is tested before the guild, here and for the content below, so a player who has a
    // guild can still browse the public list under its own title.
    const std::string title = _pcGuildTabIdx == Tab::Public ? "Danh Sách Bang Hội"
                              : guild.HasGuild ? "Bang Hội • " + InlineLiteral(guild.GuildName)
                                               : "Bang Hội";
    const Ref<Object> body =
        _ui.Modals().CreateModalShell(title, Anchors::Spans({0.1f, 0.9f}, {0.07f, 0.93f}));
    // Without a shell nothing is built; the tab and the drafts keep their values for the next
    // call.
    if (!body) return;
    Object* panel = &AddCard("GuildWarmBg", body,
                             {.Fill = {0.11f, 0.125f, 0.15f, 0.98f},
                              .Outline = {0.62f, 0.48f, 0.26f, 0.8f},
                              .Thickness = 1.4f})
                         ->object();
    BuildTabs(panel, guild.HasGuild);
    if (_pcGuildTabIdx == Tab::Public)
        BuildPublicList(panel, *systems);
    else if (guild.HasGuild)
        BuildHall(panel, *systems);
    else
        BuildCreationForm(panel, *systems);
}

// `hasGuild` changes only the label of the own tab. Which content that tab shows is decided in
// `OpenGuildModal`.
void GuildModal::BuildTabs(Object* panel, bool hasGuild) {
    // The helper may capture by reference because it runs only during this call. The button's
    // handler runs later, so it takes its own copy of `tab`.
    const auto addTab = [&](Tab tab, std::string_view label, float x0, float x1) {
        const bool open = tab == _pcGuildTabIdx;
        AddButton(format("GTab{0}", static_cast<int>(tab)), panel, label,
                  {.At = {x0, 0.885f, x1, 0.978f},
                   .Fill = open ? Color(0.28f, 0.2f, 0.11f, 1) : Color(0.15f, 0.17f, 0.2f, 0.95f),
                   .Border = open ? ColGold : Color(0.88f, 0.84f, 0.76f, 1),
                   .Size = 14},
                  [this, tab] {
                      _pcGuildTabIdx = tab;
                      OpenGuildModal();
                  });
    };
    addTab(Tab::Own, hasGuild ? "Sảnh Bang Hội" : "Thiết Lập Bang Hội", 0.03f, 0.34f);
    addTab(Tab::Public, "Danh Sách Bang Hội", 0.355f, 0.665f);
}

// Shows the guild's figures as they are at build time. A donation that succeeds rebuilds the
// dialog through `ShowResult`, and that is how the new figures appear.
void GuildModal::BuildHall(Object* panel, LumivexGameSystems& systems) {
    const GuildStateData& guild = *systems.Guild;
    Object* card =
        &AddCard(
             "GuildHallInfo", panel,
             {.At = {0.03f, 0.62f, 0.97f, 0.87f}, .Fill = kBoxFill, .Outline = ColGold, .Thickness = 1.6f})
             ->object();
    AddIcon("GCrest", card, Crest(guild.BadgeIndex), {0.02f, 0.12f, 0.16f, 0.88f});
    AddLabel(
        "Tx", card,
        format("{0}  (Lv.{1})\nQuỹ Bang: {2:N0}   |   Xu Bang: {3:N0}   |   Cống hiến: {4}\nTuyên ngôn: {5}",
               InlineLiteral(guild.GuildName), guild.GuildLevel, guild.GuildFunds, guild.GuildCoins,
               guild.MyContribution, InlineLiteral(guild.Manifesto)),
        {.At = {0.18f, 0.08f, 0.67f, 0.92f}, .Size = 12, .Align = Align::MiddleLeft});
    AddActionButton("BtnDonate", card, "Điểm Danh & Cống Hiến",
                    {.At = {0.69f, 0.52f, 0.98f, 0.9f}, .Size = 12, .Subject = guild.GuildName},
                    [this, &systems] { ShowResult(systems.Guilds().TryGuildDailyDonate()); });
    // Only asks for confirmation. The guild is left from the dialog that this opens.
    AddActionButton("BtnLeave", card, "Rời Bang Hội",
                    {.At = {0.69f, 0.1f, 0.98f, 0.46f}, .Size = 12, .WarmBronze = true},
                    [this, &systems] { AskToLeave(systems); });
    const Ref<Object> list = CreateScrollVertical(panel, {0.03f, 0.03f, 0.97f, 0.6f}, 6);
    for (const GuildMemberEntry& member : guild.Members) AddMemberRow(list, member);
}

// Uses the guild dialog's place for the question, so both answers have to bring that dialog back:
// one through `ShowResult`, the other by opening it directly. The own tab is still selected, as
// this can be reached only from the hall.
void GuildModal::AskToLeave(LumivexGameSystems& systems) {
    const GuildStateData& guild = *systems.Guild;
    const Ref<Object> body =
        _ui.Modals().CreateModalShell("Rời Bang Hội", Anchors::Spans({0.25f, 0.75f}, {0.27f, 0.73f}));
    AddLabel("LeaveMsg", body,
             format("Bạn có chắc muốn rời [{0}]?\nSẽ mất Bang Hội Lv.{1}, Quỹ Bang {2:N0} và điểm Cống hiến.",
                    InlineLiteral(guild.GuildName), guild.GuildLevel, guild.GuildFunds),
             {.At = {0.06f, 0.34f, 0.94f, 0.86f}, .Size = 15});
    AddActionButton("ConfirmLeaveBtn", body, "RỜI BANG HỘI",
                    {.At = {0.06f, 0.08f, 0.48f, 0.25f}, .WarmBronze = true, .Subject = guild.GuildName},
                    [this, &systems] {
                        // Must come before `ShowResult`, whose rebuild reads `HasGuild` to choose
                        // between the hall and the creation form. The result is made here with
                        // `Done`, so the path for a success is taken and the header is refreshed.
                        systems.Guilds().LeaveGuild();
                        ShowResult(Done("Đã rời Bang Hội!"));
                    });
    AddActionButton("StayInGuildBtn", body, "Ở LẠI", {.At = {0.52f, 0.08f, 0.94f, 0.25f}},
                    [this] { OpenGuildModal(); });
}

// The inputs and the picker write to the draft members, so opening the picker, changing tabs or
// closing the dialog does not lose what was entered.
void GuildModal::BuildCreationForm(Object* panel, LumivexGameSystems& systems) {
    Object* name =
        &AddCard(
             "NameCard", panel,
             {.At = {0.03f, 0.65f, 0.97f, 0.875f}, .Fill = kBoxFill, .Outline = ColGold, .Thickness = 1.4f})
             ->object();
    // The limits in the two captions are plain text, while the inputs take theirs from constants.
    // Changing `kMaxGuildNameLength` or `kMaxManifestoLength` means changing the captions too.
    AddLabel("Caption", name, "Tên Guild\nHãy nhập 1-14 ký tự",
             {.At = {0.18f, 0.5f, 0.47f, 0.95f}, .Ink = InkGold, .Align = Align::MiddleLeft});
    AddDraftInput("GuildNameInp", name, "Nhập tên Guild...", _pcGuildDraftName, kMaxGuildNameLength,
                  {0.18f, 0.12f, 0.82f, 0.46f});
    BuildBadgeCard(panel);
    Object* motto =
        &AddCard("MottoCard", panel, {.At = {0.505f, 0.14f, 0.97f, 0.635f}, .Fill = kBoxFill})->object();
    AddLabel("Caption", motto, "Tuyên Ngôn\nHãy nhập 0-90 ký tự",
             {.At = {0.05f, 0.74f, 0.95f, 0.96f}, .Size = 12, .Ink = InkGold});
    AddDraftInput("MottoInp", motto, "Hãy nhập tuyên ngôn cho Guild!", _pcGuildDraftManifesto,
                  kMaxManifestoLength, {0.08f, 0.08f, 0.92f, 0.7f});

    // The fee is plain text as well and is not read from the guild rules, so it has to be kept in
    // step with them by hand.
    AddLabel("Fee", panel, "Phí thành lập Guild: 10,000 Vàng",
             {.At = {0.04f, 0.02f, 0.55f, 0.125f}, .Size = 14, .Ink = InkGold, .Align = Align::MiddleLeft});
    AddActionButton("CreateGuildBtn", panel, "TẠO GUILD",
                    {.At = {0.6f, 0.02f, 0.97f, 0.125f}, .Size = 15, .Subject = "new"}, [this, &systems] {
                        // Reads the drafts when the button is pressed, so edits made after the
                        // build are included. A refusal does not rebuild the form, and the input
                        // stays for another try.
                        const Outcome created = systems.Guilds().TryCreateGuild(
                            _pcGuildDraftName, _pcGuildDraftBadge, _pcGuildDraftManifesto);
                        if (created) {
                            PlayUiClick();
                            // The flag is a member, so an open picker would otherwise still be
                            // open the next time this form is shown.
                            _pcGuildBadgePickerOpen = false;
                        }
                        ShowResult(created);
                    });
    // Built last, after the cards that it overlaps: it spans 0.48 to 0.96 across and 0.16 to 0.85
    // upwards, which covers most of the motto card.
    if (_pcGuildBadgePickerOpen) BuildBadgePicker(panel);
}

// Shows the crest of the draft badge and a button that opens or closes the picker. The flag is
// flipped before the rebuild, which reads it for the button's label and for the popup.
void GuildModal::BuildBadgeCard(Object* panel) {
    Object* card =
        &AddCard("BadgeCard", panel, {.At = {0.03f, 0.14f, 0.485f, 0.635f}, .Fill = kBoxFill})->object();
    AddLabel("Caption", card, "Biểu tượng Guild\nChọn biểu tượng Guild",
             {.At = {0.05f, 0.74f, 0.95f, 0.96f}, .Size = 12, .Ink = InkGold});
    const Ref<Image> frame = AddCard("CrestFrame", card,
                                     {.At = {0.32f, 0.24f, 0.68f, 0.7f},
                                      .Fill = {0.09f, 0.1f, 0.12f, 0.98f},
                                      .Outline = ColGold,
                                      .Thickness = 1.5f});
    AddIcon("CrestIc", &frame->object(), Crest(_pcGuildDraftBadge), {0.08f, 0.08f, 0.92f, 0.92f});
    AddButton("PickBadge", card, _pcGuildBadgePickerOpen ? "Đóng Chọn" : "Chọn Biểu Tượng",
              {.At = {0.12f, 0.04f, 0.88f, 0.22f}, .Fill = ColCardActive, .Border = ColGold, .Size = 13},
              [this] {
                  _pcGuildBadgePickerOpen = !_pcGuildBadgePickerOpen;
                  OpenGuildModal();
              });
}

// Lays the badges out in rows of six, from the top left. The title gives their number as plain
// text, so it must be changed together with `AvailableGuildBadgeNumbers`.
void GuildModal::BuildBadgePicker(Object* panel) {
    constexpr int kColumns = 6;
    Object* popup = &AddCard("BadgePickerPop", panel,
                             {.At = {0.48f, 0.16f, 0.96f, 0.85f},
                              .Fill = {0.12f, 0.1f, 0.09f, 0.98f},
                              .Outline = ColGold,
                              .Thickness = 2})
                         ->object();
    AddLabel("Title", popup, "CHỌN HUY HIỆU GUILD (26 MẪU)",
             {.At = {0.03f, 0.88f, 0.97f, 0.98f}, .Ink = InkGold});
    for (int i = 0; i < static_cast<int>(AvailableGuildBadgeNumbers.size()); ++i) {
        // Whole-number division gives the row, and the remainder below gives the column. Index 8
        // falls in row 1, column 2.
        const int number = AvailableGuildBadgeNumbers[i], row = i / kColumns;
        const bool chosen = number == _pcGuildDraftBadge;
        // For index 8 this is 0.03 + 0.316 = 0.346. The cells are 0.145 wide and 0.158 apart,
        // which leaves a narrow gap between them.
        const float left = 0.03f + 0.158f * static_cast<float>(i % kColumns);
        // Row 1 has its top at 0.69 and its bottom at 0.54. Row 4 ends at 0.03, so the popup holds
        // five rows, or 30 badges; a sixth row would fall out of it at the bottom.
        const float top = 0.86f - 0.17f * static_cast<float>(row);
        const Ref<Image> cell =
            AddCard(format("Bdg_{0}", number), popup,
                    {.At = {left, top - 0.15f, left + 0.145f, top},
                     .Fill = chosen ? Color(0.22f, 0.42f, 0.68f, 0.96f) : Color(0.18f, 0.16f, 0.14f, 0.94f),
                     .Outline = ColGold,
                     .Thickness = chosen ? 1.8f : 0});
        AddIcon("Ic", &cell->object(), Crest(number), {0.08f, 0.08f, 0.92f, 0.92f});
        // Stores the badge's number and not its index, because `Crest` and the creation take the
        // number. Choosing only changes the draft and closes the picker.
        MakeTappable(*cell, [this, number] {
            _pcGuildDraftBadge = number;
            _pcGuildBadgePickerOpen = false;
            OpenGuildModal();
        });
    }
}

// The rows come from a fixed table and not from the player's data. The index in that table is also
// what the join button passes on, so the rows must keep the table's order if the list is ever
// filtered or sorted.
void GuildModal::BuildPublicList(Object* panel, LumivexGameSystems& systems) {
    Object* well = &AddCard("GuildListWell", panel, {.At = {0.025f, 0.03f, 0.975f, 0.865f}})->object();
    const Ref<Object> list = CreateScrollVertical(well, {0.01f, 0.02f, 0.99f, 0.98f}, 8);
    for (int index = 0; index < static_cast<int>(PresetPublicGuilds.size()); ++index) {
        const GuildPresetInfo& guild = PresetPublicGuilds[index];
        Object* row = &AddListCard(format("PubG_{0}", index), list, 78, {.Fill = kBoxFill})->object();
        AddIcon("Cr", row, Crest(guild.BadgeIndex), {0.015f, 0.1f, 0.1f, 0.9f});
        AddLabel(
            "Tx", row,
            format("<color=#FFE078>{0}</color> (Lv.{1})   •   Bang chủ: {2}   "
                   "({3}/{4})\n<color=#D6CCBA>{5}</color>",
                   guild.Name, guild.Level, guild.LeaderName, guild.MemberCount, guild.MaxMembers,
                   guild.Manifesto),
            {.At = {0.115f, 0.08f, 0.78f, 0.92f}, .Size = 12, .Ink = kWhite, .Align = Align::MiddleLeft});
        // Offered whether or not the player already has a guild; `TryJoinPresetGuild` decides when
        // the button is pressed.
        AddActionButton(format("JoinG_{0}", index), row, "Gia Nhập",
                        {.At = {0.8f, 0.18f, 0.98f, 0.82f}, .Size = 13, .Subject = std::string(guild.Name)},
                        [this, &systems, index] {
                            const Outcome joined = systems.Guilds().TryJoinPresetGuild(index);
                            // Set before `ShowResult`, so that its rebuild leaves the public list
                            // for the player's own tab. After a refusal the list stays open.
                            if (joined) _pcGuildTabIdx = Tab::Own;
                            ShowResult(joined);
                        });
    }
}

// A success refreshes the lobby header and rebuilds the dialog. A failure does neither, so text in
// the creation form and the open tab stay as they are. The message is shown in both cases.
void GuildModal::ShowResult(const Outcome& action) {
    if (action) {
        RefreshLobbyHeader();
        OpenGuildModal();
    }
    ShowToast(InlineLiteral(action.Message));
}

} // namespace lumivex
