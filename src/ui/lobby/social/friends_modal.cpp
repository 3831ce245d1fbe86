/*
 * Builds the friends dialog with its three tabs: the friend list with details and whispers, the
 * pending requests, and the form that adds a friend. Nearly every action changes a member or the
 * player's data and then calls `OpenPcFriendsModal`, which builds the whole dialog anew from that
 * state. Whatever has to survive a rebuild, such as the tab, the selected friend, the scroll
 * position and the whisper drafts, therefore lives in the modal object and not in the widgets.
 * While the list is open, a routine keeps asking the cloud who is online, and
 * `RefreshPcFriendsModal` rebuilds only if the friends' status differs from what was last drawn.
 */
#include "ui/lobby/social/friends_modal.h"

#include "battle/actors/remote_players.h"
#include "content/catalogs/weapon_classes.h"
#include "engine/text.h"
#include "net/cloud/lobby_socket.h"
#include "net/cloud_service.h"
#include "net/network_manager.h"
#include "progression/game_systems.h"
#include "progression/player_limits.h"
#include "progression/social/friend_book.h"
#include "progression/social/friend_records.h"
#include "progression/social/leaderboard.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/rooms.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/player_activity.h"
#include "ui/shell/showroom_access.h"
#include "ui/sprites/sprite_kit.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/cell_grid.h"
#include "ui/widgets/item_widgets.h"
#include "ui/widgets/list_rows.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <array>
#include <string>

namespace lumivex {

using namespace eng;

namespace {

constexpr Color kBoxFill{0.14f, 0.155f, 0.185f, 0.96f};

// The pointer leads into `player.Friends`, so it must not be kept across a change to that list.
// The tap handlers below capture the id instead and look the friend up again when they run. Null
// means that the friend is gone.
PcFriendEntry* FindFriend(PlayerState& player, int id) {
    const auto found = std::ranges::find(player.Friends, id, &PcFriendEntry::Id);
    return found == player.Friends.end() ? nullptr : &*found;
}

// The result has already been through `InlineLiteral`, so callers put it into a label as it is.
std::string FullName(const PcFriendEntry& entry) {
    return InlineLiteral(NameWithAccount(entry.Name, entry.Key()));
}

const char* OnOrOff(bool on) { return on ? "BẬT" : "TẮT"; }

// The card first gets a plain fill, which stays if the archive has no sprite for it. With a
// sprite, the colour changes to the tint, since the dark fill is meant for a card without art.
// Online and offline rows share one sprite and differ in tint and outline.
Ref<Image> AddFriendRowCard(Object* list, const PcFriendEntry& entry, bool selected) {
    struct Look {
        Color Tint, Plain, Outline;
        float Thickness = 1;
    };
    constexpr Look kSelected{kWhite, {0.28f, 0.2f, 0.11f, 0.98f}, ColGold, 2.2f};
    constexpr Look kOnline{
        {0.92f, 0.95f, 1, 0.96f}, {0.15f, 0.17f, 0.2f, 0.96f}, {0.66f, 0.52f, 0.28f, 0.8f}};
    constexpr Look kOffline{
        {0.6f, 0.62f, 0.68f, 0.9f}, {0.12f, 0.13f, 0.15f, 0.88f}, {0.32f, 0.3f, 0.26f, 0.55f}};
    // Selection is tested before the online state, so a selected friend who is offline still gets
    // the gold look.
    const Look& look = selected ? kSelected : entry.Online ? kOnline : kOffline;
    const Ref<Image> card =
        AddListCard(format("FRow_{0}", entry.Id), list, 60,
                    {.Fill = look.Plain, .Outline = look.Outline, .Thickness = look.Thickness});
    if (const Ref<Sprite> art = ArchiveSprite(
            {selected ? "ui/skinf/skin_friend_list_hover.tga" : "ui/skinf/skin_friend_list_normal.tga"})) {
        card->setSprite(art);
        card->setColor(look.Tint);
    }
    return card;
}

void FillFriendRow(Object* row, const PcFriendEntry& entry, bool selected) {
    AddIcon("Rank", row,
            ArchiveSprite({format("ui/skinf/skin_junxian_icon_{0:00}.tga", entry.MilitaryRankTier)}),
            {0.02f, 0.16f, 0.11f, 0.84f});
    // The level becomes part of the sprite's file name, so it is clamped to the range from 0 to
    // `kMaxVipLevel`. A level below 0 shows the icon of level 0.
    AddIcon(
        "Vip", row,
        ArchiveSprite({format("ui/skinf/skin_vip_lv{0}.tga", std::clamp(entry.VipLevel, 0, kMaxVipLevel))}),
        {0.12f, 0.22f, 0.2f, 0.78f});
    AddLabel("Name", row, format("{0}  (Lv.{1})", FullName(entry), entry.Level),
             {.At = {0.22f, 0.48f, 0.82f, 0.92f},
              .Ink = selected ? InkGold : InkWhite,
              .Align = Align::MiddleLeft,
              .Fit = {8, 13}});
    AddLabel("Status", row,
             format("{0} • {1}", GetOccupationShortName(entry.Occupation), InlineLiteral(entry.StatusLabel)),
             {.At = {0.22f, 0.1f, 0.82f, 0.48f},
              .Size = 10,
              .Ink = entry.Online ? ColCyan : ColTextDim,
              .Align = Align::MiddleLeft,
              .Font = FontStyle::Normal});
    AddLabel("Online", row, entry.Online ? "● ON" : "○ OFF",
             {.At = {0.83f, 0.2f, 0.98f, 0.8f},
              .Size = 10,
              .Ink = entry.Online ? lerp(ColEmerald, kWhite, 0.45f) : ColTextDim});
}

// The dialog closes first because it lies over the hero. `entry` must stay valid to the end, as
// its name is still read for the toast.
void ShowFriendInShowroom(MobileUIManager& ui, const PcFriendEntry& entry) {
    CloseActiveModal();
    // The ranking covers the showroom.
    if (ui.Lobby().Tab == LobbyTab::Ranking) {
        // The tab has to change before the calls after it, since the highlights and the right side
        // of the lobby are rebuilt for the current tab.
        ui.Lobby().Tab = LobbyTab::Arena;
        ApplyShowroomFramingForTab(LobbyTab::Arena);
        UpdateNavTabHighlights();
        RebuildLobbyRightContent();
    }
    // The ranking's weapon may belong to another of his heroes.
    const bool canHold = CanOccupationUseWeapon(entry.Occupation, entry.WeaponResource);
    // The weapon and its refit level are replaced together: a friend who cannot hold the recorded
    // weapon is shown with the default one for his class at level 0, because the recorded level
    // belongs to the other weapon.
    if (const auto showroom = FindShowroom())
        showroom->Stagings.InspectLeaderboardEntry(
            {.PlayerName = entry.Name,
             .Occupation = entry.Occupation,
             .RankTier = entry.MilitaryRankTier,
             .CardIndex = entry.AvatarCardIndex,
             .Gender = entry.Gender,
             .FormIndex = entry.FormIndex,
             .WeaponId =
                 canHold ? entry.WeaponResource : ResolveDefaultRemoteWeaponForClass(entry.Occupation, 0),
             .WeaponRefitLevel = canHold ? entry.WeaponRefitLevel : 0});
    // Needed for every tab, since the branch above frames the showroom only when it leaves the
    // ranking.
    ApplyShowroomFramingForTab(ui.Lobby().Tab);
    RefreshLobbyHeader();
    ShowToast("Đang xem nhân vật 3D của " + InlineLiteral(entry.Name) + "!");
}

// Makes one string for each friend, in list order, so comparing two results finds a friend who was
// added, removed or moved, or whose online state, class or status text changed. A friend going
// offline turns the leading 1 into 0. Level, VIP level and whispers are left out, so a change in
// them alone does not rebuild an open list.
std::vector<std::string> StatusOfFriends(const PlayerState& player) {
    std::vector<std::string> all;
    for (const PcFriendEntry& entry : player.Friends)
        all.push_back(format("{0} {1} {2} {3}", entry.Online ? 1 : 0, NumberOf(entry.Occupation), entry.Key(),
                             entry.StatusLabel));
    return all;
}

} // namespace

// The wait can last many frames, so it runs as a routine. Several calls may wait side by side: the
// first one to rebuild renews `_shownStatus`, and the others then find nothing outdated and end.
void FriendsModal::RefreshPcFriendsModal() { _ui.run(RefreshWhenIdle()); }

// `_friendList` is not cleared when another tab or dialog takes over, so holding a list proves
// nothing by itself. It must also hang below the dialog that is active now. A player without
// friends gets no list at all, so the dialog does not count as an open list then.
bool FriendsModal::IsListOpen() const {
    const Ref<Object> dialog = _ui.Modals().Active();
    return dialog && _friendList && _friendList->isBelow(dialog);
}

// The condition comes after the wait because `OpenPcFriendsModal` starts this routine before it
// builds the list; a test at the top could end it at once. On the other two tabs the routine
// therefore sends one request and ends at the first check, five seconds later.
Routine FriendsModal::AskWhileListIsOpen() {
    constexpr float kSeconds = 5;
    do {
        // Fetched again in each round, since the sign-in can change during the wait. A round
        // without a signed-in cloud sends nothing and only waits.
        if (LumivexCloudOnlineService* cloud = SignedInCloud())
            cloud->Lobby().RequestOnlinePlayersListAsync();
        co_await waitSeconds(kSeconds);
    } while (IsListOpen());
}

/// A rebuild would take away the message that the player is typing.
Routine FriendsModal::RefreshWhenIdle() {
    // Checks everything anew on each call, because during the wait the dialog may close, the tab
    // may change, or another rebuild may already have drawn the current status.
    const auto isOutdated = [this] {
        const LumivexGameSystems* systems = LumivexGameSystems::Instance();
        return systems && IsListOpen() && StatusOfFriends(*systems) != _shownStatus;
    };
    while (isOutdated() && IsPlayerBusyWith(*_ui.Modals().Active())) co_await nextFrame();
    // The loop also ends when the list was closed or is up to date again, so being idle is not
    // enough reason to rebuild. Without this second test a dialog that the player has just closed
    // would open again.
    if (isOutdated()) OpenPcFriendsModal();
}

// Serves both to open the dialog and to redraw it after a change, so callers set the tab, the
// selection or the filter first and call this last.
void FriendsModal::OpenPcFriendsModal() {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return;
    const Ref<Object> body =
        _ui.Modals().CreateModalShell("Bạn Bè", Anchors::Spans({0.06f, 0.94f}, {0.06f, 0.94f}));
    // Without a shell nothing is built, and the routine that is already asking keeps running.
    if (!body) return;
    Object* panel = &AddCard("FriendsBg", body,
                             {.Fill = {0.11f, 0.125f, 0.15f, 0.98f},
                              .Outline = {0.62f, 0.48f, 0.26f, 0.82f},
                              .Thickness = 1.4f})
                         ->object();
    BuildTopBar(panel, *systems);
    // Each rebuild passes here, so without the stop every tap would leave one more routine asking.
    // `RefreshWhenIdle` calls this function too, but it runs outside `_asking`, so the stop does
    // not cut off the caller.
    _asking.stop();
    // Every rebuild asks at once and not only after five seconds. This cannot go round in circles
    // through `RefreshPcFriendsModal`, which leaves the list alone while the status is unchanged.
    _asking = _ui.run(AskWhileListIsOpen());
    switch (_pcSelectedFriendTab) {
    case Tab::List:
        BuildFriendList(panel, *systems);
        break;
    case Tab::Requests:
        BuildRequests(panel, *systems);
        break;
    case Tab::Add:
        BuildAddForm(panel, *systems);
        break;
    }
}

void FriendsModal::BuildTopBar(Object* panel, LumivexGameSystems& systems) {
    Object* bar =
        &AddCard("FriendTopBar", panel, {.At = {0.015f, 0.865f, 0.985f, 0.98f}, .Fill = kBoxFill})->object();
    AddIcon("FriendIc", bar, ArchiveSprite({"ui/skinf/skin_menu_2_friend.tga"}),
            {0.008f, 0.1f, 0.058f, 0.9f});
    // Indexed by the value of `Tab`, so the labels must stand in the order of that enum. The
    // counts are read at build time and change only with a rebuild.
    const std::array<std::string, 3> labels{format("Danh sách bạn ({0})", systems.Friends.size()),
                                            format("Lời mời ({0})", systems.FriendRequests.size()),
                                            "Thêm bạn"};
    for (const Tab tab : {Tab::List, Tab::Requests, Tab::Add}) {
        const int index = static_cast<int>(tab);
        // The three tabs start at 0.065, 0.247 and 0.429, and the last one ends at 0.603, just
        // before the filter button at 0.62. A fourth tab would need new widths.
        const float x = 0.065f + 0.182f * static_cast<float>(index);
        const bool open = tab == _pcSelectedFriendTab;
        AddButton(format("FTab_{0}", index), bar, labels[index],
                  {.At = {x, 0.14f, x + 0.174f, 0.86f},
                   .Fill = open ? ColGoldDark : ColCardGlass,
                   .Border = open ? ColGold : kWhite},
                  [this, tab] {
                      PlayUiTab();
                      // Set before the rebuild, which reads it to choose both the highlighted
                      // button and the content.
                      _pcSelectedFriendTab = tab;
                      OpenPcFriendsModal();
                  });
    }
    // Makes the handler for an on/off button. The handler keeps a reference to the flag, so pass
    // only a field that outlives the button, such as the two in `systems`; a local variable would
    // dangle.
    const auto flip = [this](bool& flag) {
        return [this, &flag] {
            flag = !flag;
            OpenPcFriendsModal();
        };
    };
    AddButton("OnlineOnlyBtn", bar, format("Chỉ hiện Online: {0}", OnOrOff(systems.FriendOnlineOnlyFilter)),
              {.At = {0.62f, 0.16f, 0.805f, 0.84f},
               .Fill = systems.FriendOnlineOnlyFilter ? ColEmerald : ColCardGlass,
               .Size = 11},
              flip(systems.FriendOnlineOnlyFilter));
    AddButton("InviteProtectBtn", bar, format("Bảo vệ mời: {0}", OnOrOff(systems.FriendInviteProtect)),
              {.At = {0.815f, 0.16f, 0.99f, 0.84f},
               .Fill = systems.FriendInviteProtect ? ColCrimson : ColCardGlass,
               .Border = ColGold,
               .Size = 11},
              flip(systems.FriendInviteProtect));
}

// Draws the rows on the left and the selected friend on the right. `_friendList` and
// `_shownStatus` are set here together, because `RefreshWhenIdle` uses the one to see whether the
// list is open and the other to see whether it is outdated.
void FriendsModal::BuildFriendList(Object* panel, LumivexGameSystems& systems) {
    if (systems.Friends.empty()) {
        AddLabel("NoFriends", panel,
                 "Bạn chưa có bạn bè nào. Hãy bấm [Thêm bạn] để kết bạn theo tên nhân vật!",
                 {.At = {0.05f, 0.4f, 0.95f, 0.6f}, .Size = 16, .Ink = InkGold});
        return;
    }
    // The remembered id may match nobody, for example after that friend was removed; the first
    // friend then takes over. `front` needs the check for an empty list above. The search ignores
    // the online filter, so the details can show a friend whose row is hidden.
    if (!FindFriend(systems, _pcSelectedFriendId)) _pcSelectedFriendId = systems.Friends.front().Id;
    const Ref<Object> list = CreateScrollVertical(panel, {0.015f, 0.025f, 0.455f, 0.85f}, 6);
    _friendList = list;
    // Covers the friends that the filter hides as well, so one of them coming online counts as a
    // change and brings his row in.
    _shownStatus = StatusOfFriends(systems);
    // The scroll memory is a member, so it outlasts the list object, which each rebuild replaces.
    _listScroll.Attach(*list);
    if (systems.FriendOnlineOnlyFilter && std::ranges::none_of(systems.Friends, &PcFriendEntry::Online))
        AddLabel("Tx", AddListPanel("NobodyOnline", list, 60), "Chưa có bạn bè nào đang Online.",
                 {.Size = 13});
    for (const PcFriendEntry& entry : systems.Friends) {
        if (systems.FriendOnlineOnlyFilter && !entry.Online) continue;
        const bool selected = entry.Id == _pcSelectedFriendId;
        const Ref<Image> row = AddFriendRowCard(list, entry, selected);
        FillFriendRow(&row->object(), entry, selected);
        // Captures the id by value, since `entry` refers to an element of a list that may have
        // changed by the time of the tap. The unread count is cleared before the rebuild, which
        // opens this friend's conversation.
        MakeTappable(*row, [this, &systems, id = entry.Id] {
            _pcSelectedFriendId = id;
            if (PcFriendEntry* chosen = FindFriend(systems, id)) chosen->UnreadWhispers = 0;
            OpenPcFriendsModal();
        });
    }
    Object* card = &AddCard("FriendDetailCard", panel, {.At = {0.47f, 0.025f, 0.985f, 0.85f}})->object();
    if (const PcFriendEntry* selected = FindFriend(systems, _pcSelectedFriendId)) {
        BuildDetailHeader(card, systems, *selected);
        BuildConversation(card, systems, selected->Id);
    }
}

// `entry` is used only while building. The buttons outlive this call, so they capture the id, and
// copies of the account and name where they need them.
void FriendsModal::BuildDetailHeader(Object* card, LumivexGameSystems& systems, const PcFriendEntry& entry) {
    Object* header =
        &AddCard("FHdr", card, {.At = {0.02f, 0.76f, 0.98f, 0.97f}, .Fill = ColCardActive})->object();
    AddLabel("Info", header,
             format("{0}   |   {1} Lv.{2}   |   VIP {3}\nTrạng thái: {4}", FullName(entry),
                    GetOccupationShortName(entry.Occupation), entry.Level, entry.VipLevel,
                    InlineLiteral(entry.StatusLabel)),
             {.At = {0.03f, 0.46f, 0.97f, 0.96f}, .Align = Align::MiddleLeft, .Fit = {10, 13}});
    // The three buttons below share one rail, so the 3 must match their number.
    const auto slot = [](int index) { return RailCell(index, 3, {0.03f, 0.08f, 0.97f, 0.44f}, 0.02f); };
    AddActionButton("BtnView3D", header, "Xem 3D", {.At = slot(0), .Size = 11, .WarmBronze = true},
                    [this, &systems, id = entry.Id] {
                        if (const PcFriendEntry* shown = FindFriend(systems, id))
                            ShowFriendInShowroom(_ui, *shown);
                    });
    AddActionButton("BtnSquadInv", header, "Mời Tổ Đội", {.At = slot(1), .Size = 11},
                    [this, &systems, id = entry.Id, account = entry.Key(), name = entry.Name] {
                        // The friend list decides first, and the invitation goes out to the
                        // account only if it agrees. A refusal sends nothing and just shows its
                        // message.
                        const Outcome invited = systems.FriendList().TryInviteFriendToSquad(id);
                        if (invited) {
                            PlayUiClick();
                            InviteFriend(account, name);
                        }
                        ShowResult(invited);
                    });
    AddButton("BtnDelFr", header, "Xóa",
              {.At = slot(2), .Fill = ColCrimson, .Size = 11, .Subject = std::to_string(entry.Id)},
              [this, &systems, id = entry.Id] { ShowResult(systems.FriendList().TryRemoveFriend(id)); });
}

// The whispers of all friends are in one list, so both the count and the loop pick out this
// friend's by id. The reply box below works on a draft that belongs to the same id.
void FriendsModal::BuildConversation(Object* card, LumivexGameSystems& systems, int friendId) {
    const Ref<Object> list = CreateScrollVertical(card, {0.02f, 0.15f, 0.98f, 0.74f}, 5);
    if (std::ranges::count(systems.FriendWhispers, friendId, &PcWhisperMessage::FriendId) == 0)
        AddLabel("Tx", AddListPanel("NoWhispers", list, 60), "Chưa có tin nhắn nào với người bạn này.",
                 {.Size = 13});
    for (const PcWhisperMessage& whisper : systems.FriendWhispers) {
        if (whisper.FriendId != friendId) continue;
        const Color fill =
            whisper.IsFromMe ? Color(0.24f, 0.18f, 0.1f, 0.95f) : Color(0.15f, 0.17f, 0.2f, 0.95f);
        AddLabel("Tx", &AddListCard("Msg", list, 40, {.Fill = fill})->object(),
                 format("[{0}] {1}: {2}", whisper.TimeLabel, InlineLiteral(whisper.SenderName),
                        InlineLiteral(whisper.Text)),
                 {.At = {0.025f, 0.04f, 0.975f, 0.96f},
                  .Size = 12,
                  .Ink = whisper.IsFromMe ? InkGold : InkWhite,
                  .Align = Align::MiddleLeft,
                  .Fit = {9, 12},
                  .Font = FontStyle::Normal});
    }
    // The newest line is the last one.
    list->parent()->get<ScrollView>()->setPosition(0);

    // Creates an empty draft on the first visit. The handlers below keep this reference, which is
    // sound because a `std::map` does not move its entries when others are added. Erasing an entry
    // while its input is open would leave them dangling.
    std::string& draft = _whisperDrafts[friendId];
    const Ref<InputField> input = CreateLuxuryInput("WhisperInp", card, "Nhập tin nhắn riêng...", draft);
    SetAnchors(input, {0.02f, 0.025f, 0.77f, 0.135f});
    // Saves every edit, so a rebuild can fill the new input with the text typed so far.
    input->changed.add([&draft](const std::string& typed) { draft = typed; });
    // Reads the draft and not the input, as the two are equal after each edit.
    const auto sendWhisper = [this, &systems, &draft, friendId] {
        const Outcome sent = systems.FriendList().TrySendFriendWhisper(
            friendId, draft, ActiveCharacterName(kDefaultPlayerName));
        // A refused message stays in the draft and in the input, since nothing is rebuilt, and the
        // player can try again.
        if (!sent) return ShowToast(InlineLiteral(sent.Message));
        // Must come before the rebuild, which would otherwise put the sent text back into the new
        // input.
        draft.clear();
        PlayUiClick();
        OpenPcFriendsModal();
    };
    const LabeledButton send = AddActionButton(
        "SendWhisper", card, "GỬI TIN", {.At = {0.79f, 0.025f, 0.98f, 0.135f}, .Size = 12}, sendWhisper);
    SendOnReturn(input, send.Button);
}

// Lists each request with its two answers. A successful answer rebuilds the dialog through
// `ShowResult`, which also renews the counts in the tab labels; a failed one leaves the rows as
// they are.
void FriendsModal::BuildRequests(Object* panel, LumivexGameSystems& systems) {
    const Ref<Object> list = CreateScrollVertical(panel, {0.02f, 0.03f, 0.98f, 0.84f}, 8);
    if (systems.FriendRequests.empty())
        AddLabel("Tx", AddListPanel("NoRequests", list, 60), "Không có lời mời kết bạn nào đang chờ.",
                 {.Size = 14});
    for (const PcFriendRequestEntry& request : systems.FriendRequests) {
        // Copied for the handlers, because answering a request can change the list that `request`
        // refers to.
        const int id = request.Id;
        Object* row = &AddListCard(format("Req_{0}", id), list, 68, {.Fill = kBoxFill})->object();
        AddLabel("Tx", row,
                 format("{0}  •  {1} Lv.{2}\n\"{3}\"", InlineLiteral(request.Name),
                        GetOccupationShortName(request.Occupation), request.Level,
                        InlineLiteral(request.Note)),
                 {.At = {0.025f, 0.08f, 0.66f, 0.92f}, .Align = Align::MiddleLeft});
        AddActionButton(
            format("Acc_{0}", id), row, "ĐỒNG Ý",
            {.At = {0.68f, 0.18f, 0.82f, 0.82f}, .Size = 12, .Subject = std::to_string(id)},
            [this, &systems, id] { ShowResult(systems.FriendList().TryAcceptFriendRequest(id)); });
        AddButton(format("Rej_{0}", id), row, "TỪ CHỐI",
                  {.At = {0.84f, 0.18f, 0.98f, 0.82f}, .Fill = ColCrimson, .Subject = std::to_string(id)},
                  [this, &systems, id] { ShowResult(systems.FriendList().TryRejectFriendRequest(id)); });
    }
}

// Unlike a whisper, the typed name has no draft: the field starts empty on each build. It survives
// a failed attempt only because `ShowResult` does not rebuild then.
void FriendsModal::BuildAddForm(Object* panel, LumivexGameSystems& systems) {
    Object* box =
        &AddCard(
             "AddFriendBox", panel,
             {.At = {0.12f, 0.32f, 0.88f, 0.78f}, .Fill = kBoxFill, .Outline = ColGold, .Thickness = 1.6f})
             ->object();
    AddLabel("Title", box, "TÌM & KẾT BẠN THEO TÊN NHÂN VẬT",
             {.At = {0.05f, 0.74f, 0.95f, 0.94f}, .Size = 16, .Ink = InkGold});
    const Ref<InputField> input =
        CreateLuxuryInput("AddFriendInp", box, "Nhập tên người chơi muốn kết bạn...", "");
    SetAnchors(input, {0.1f, 0.44f, 0.9f, 0.68f});
    // Holds the input itself and reads its text when pressed, not when the form is built.
    const auto addFriend = [this, &systems, input] {
        const Outcome added = systems.FriendList().TryAddFriendByName(input->text());
        if (added) {
            PlayUiClick();
            // Set before `ShowResult`, so that its rebuild opens the list instead of an empty
            // form.
            _pcSelectedFriendTab = Tab::List;
        }
        ShowResult(added);
    };
    const LabeledButton confirm = AddActionButton("ConfirmAddBtn", box, "THÊM BẠN NGAY",
                                                  {.At = {0.28f, 0.1f, 0.72f, 0.34f}}, addFriend);
    PressOnReturn(input, confirm.Button);
}

// `action` is read again after the rebuild, so it must not live in anything that the rebuild
// destroys. The handlers above pass locals or temporaries.
void FriendsModal::ShowResult(const Outcome& action) {
    if (action) OpenPcFriendsModal();
    ShowToast(InlineLiteral(action.Message));
}

} // namespace lumivex
