/*
 * Draws the mailbox, with the mails on the left and the chosen one on the right, and runs the
 * claiming of gifts. A full build goes through `OpenMailModal`, while a tap on a row goes through
 * `Select`, which redraws two rows and the reader. Claims and the refresh are coroutines that can
 * end after the modal or the mail list has changed, so they hold keys, look mails up again with
 * `FindMail`, and redraw only while the body exists. `_claimsInFlight` and `_claimingAll` are
 * shared by the flows so that no mail is claimed twice at the same time.
 */
#include "ui/lobby/social/mail_modal.h"

#include "content/catalogs/card_catalog.h"
#include "content/catalogs/game_texts.h"
#include "content/catalogs/weapon_title.h"
#include "content/data_manager.h"
#include "engine/task.h"
#include "engine/text.h"
#include "models/item_icons.h"
#include "net/cloud/online_mail.h"
#include "net/cloud/profile_sync.h"
#include "net/cloud_service.h"
#include "progression/chests/chest_rewards.h"
#include "progression/game_systems.h"
#include "progression/items/quick_item_catalog.h"
#include "progression/rewards/mailbox.h"
#include "progression/rewards/vip_pass.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/busy_scope.h"
#include "ui/shell/modal_shell.h"
#include "ui/sprites/item_slots.h"
#include "ui/widgets/avatar_card_tile.h"
#include "ui/widgets/cell_grid.h"
#include "ui/widgets/item_widgets.h"
#include "ui/widgets/list_rows.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <string>
#include <vector>

namespace lumivex {

using namespace eng;

namespace {

// The tray draws this many slots whatever the mail holds: two gifts leave four plain slots.
constexpr int kGiftSlots = 6;
constexpr Color kPaneFill{0.1f, 0.11f, 0.135f, 0.96f};

/// What the mail gives, called as it will be in the bag. The number of a VIP level is its `Sid`.
std::vector<MailAttachmentItem> GiftsOf(const MailEntry& mail) {
    // This list is a copy, so the names and the VIP number written below don't change the mail
    // itself.
    std::vector<MailAttachmentItem> gifts = BuildEffectiveMailAttachments(mail);
    // The ring is a field of its own in the mail. It is appended before the loop so that it gets
    // its display name there, and its resource stays as the name when there is no data manager.
    if (!mail.GiftRingRes.empty())
        gifts.push_back({.Kind = "ring", .Resource = mail.GiftRingRes, .Name = mail.GiftRingRes});
    LumivexDataManager* const content = LumivexDataManager::Instance();
    // The first branch that fits wins. A weapon is renamed when its name is missing or merely
    // repeats the resource, so a name written for the mail is kept. Without the data manager,
    // wings and rings fall through to the last branch, which fills in a name only where there is
    // none.
    for (MailAttachmentItem& gift : gifts) {
        if (gift.Kind == "vip")
            gift.Sid = mail.GiftVip;
        else if (content && (gift.Kind == "wing" || gift.Kind == "ring"))
            gift.Name = content->Texts().ResolveShopItemDisplayByResource(gift.Resource, gift.Name);
        else if (gift.Kind == "weapon" && (gift.Name.empty() || gift.Name == gift.Resource))
            gift.Name = ShortWeaponTitle(gift.Resource);
        else if (gift.Name.empty())
            gift.Name = ResolvePcChestBonusItemMeta(gift.Resource).DisplayName;
    }
    return gifts;
}

// Expects `kind` in lower case, as `FillGiftSlot` passes it. A kind that isn't named here is
// settled by its resource: first as a battle quick item, then as a chest bonus item.
Ref<Sprite> GiftIcon(std::string_view kind, const MailAttachmentItem& item) {
    if (kind == "weapon") return ResolveWeaponIconSprite(item.Resource);
    if (kind == "wing") return ResolveItemIconSprite(item.Resource);
    if (kind == "gold")
        return ArchiveSprite({"ui/skinf/lobby/choujiang_jinbi.tga", "ui/skinf/skin_common_jinbi.tga"});
    if (kind == "tem")
        return ArchiveSprite({"ui/skinf/duihuanquan.tga", "ui/skinf/skin_common_duihuanquan.tga"});
    if (kind == "stars") return ArchiveSprite({"ui/skinf/skin_common_xingbi.tga"});
    if (kind == "keys") return ArchiveSprite({"ui/skinf/skin_baoxiang_yaoshi_jin_02.tga"});
    // `Sid` is the level that `GiftsOf` stored, so level 3 asks for `skin_vip_lv3.tga`.
    if (kind == "vip")
        return ArchiveSprite({format("ui/skinf/skin_vip_lv{0}.tga", item.Sid), "ui/skinf/lobby/vip01.tga"});
    if (kind == "ring") return ResolveItemIconSprite(item.Resource);
    if (const BattleQuickItemDef* quickItem = FindBattleQuickItemDef(item.Resource))
        return ResolveIconSprite(*quickItem);
    return ArchiveSprite({ResolvePcChestBonusItemMeta(item.Resource).IconPath, kSteelIconPath});
}

// Draws the card itself if the catalog has one with this `sid`, else a general card icon. Without
// the data manager the slot gets no picture at all.
void AddCardGift(Object* slot, int sid) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!content) return;
    for (const AvatarCardRef& card : content->Cards().AvatarCards) {
        // The catalog may hold null entries, so the pointer is tested before its `Sid` is read.
        if (!card || card->Sid != sid) continue;
        CreateAuthenticAvatarCardWidget(format("MailCard_{0}", sid), slot, card.get(),
                                        {.At = {0.14f, 0.08f, 0.86f, 0.92f}, .IsOwned = true});
        return;
    }
    AddIcon("Ic", slot, ArchiveSprite({"ui/skinf/skin_avatarcard.tga"}), {0.12f, 0.12f, 0.88f, 0.88f});
}

// Puts the picture in first, then the refit badge and the quantity, and last the cover for a
// claimed mail. Avatar cards are drawn as a card widget, so they don't go through `GiftIcon`.
void FillGiftSlot(Object* slot, const MailAttachmentItem& item, bool claimed) {
    const std::string kind = lower(item.Kind);
    if (kind == "avatar_card")
        AddCardGift(slot, item.Sid);
    else
        AddIcon("Ic", slot, GiftIcon(kind, item), {0.1f, 0.12f, 0.9f, 0.88f});
    if (kind == "weapon" && item.RefitLevel > 0)
        AddIcon("Lv", slot, LoadWeaponEnhanceLevelBadge(item.RefitLevel), {0.58f, 0.56f, 0.97f, 0.97f});
    // A single item gets no pill. From 10000 up the number is cut to whole thousands by integer
    // division: 9999 is written in full, 12500 becomes "12K".
    if (item.Quantity > 1) {
        const Ref<Image> pill = AddCard(
            "QtyPill", slot, {.At = {0.36f, 0.04f, 0.96f, 0.32f}, .Fill = {0.04f, 0.05f, 0.07f, 0.88f}});
        AddLabel("Qty", &pill->object(),
                 item.Quantity < 10000 ? format("x{0:N0}", item.Quantity)
                                       : format("{0}K", item.Quantity / 1000),
                 {.Size = 9, .Ink = InkGold, .Fit = {7, 10}});
    }
    if (!claimed) return;
    const Ref<Image> cover = AddCard("ClaimedOverlay", slot, {.Fill = {0.04f, 0.06f, 0.05f, 0.62f}});
    AddLabel("Check", &cover->object(), "✓", {.At = {0, 0.32f, 1, 0.68f}, .Size = 18, .Ink = ColEmerald});
}

void BuildGiftTray(Object* reader, const std::vector<MailAttachmentItem>& items, bool claimed) {
    Object* tray = &AddCard("MailAttachmentSlotsTray", reader,
                            {.At = {0.025f, 0.165f, 0.975f, 0.49f},
                             .Fill = {0.14f, 0.12f, 0.1f, 0.96f},
                             .Outline = {0.76f, 0.6f, 0.28f, 0.85f},
                             .Thickness = 1.3f})
                        ->object();
    AddLabel("AttachHdr", tray,
             items.empty() ? "THƯ THÔNG BÁO (KHÔNG CÓ VẬT PHẨM ĐÍNH KÈM)"
                           : format("VẬT PHẨM ĐÍNH KÈM ({0} Ô QUÀ)", items.size()),
             {.At = {0.03f, 0.79f, 0.97f, 0.97f}, .Size = 12, .Ink = InkGold, .Align = Align::MiddleLeft});
    // Gifts fill the slots from the left in the order of `items`; a null `item` marks a slot that
    // stays empty.
    for (int i = 0; i < kGiftSlots; ++i) {
        const MailAttachmentItem* item = i < static_cast<int>(items.size()) ? &items[i] : nullptr;
        // Grade 0 is kept for empty slots. A gift is raised to at least 2 and held to at most 5,
        // so one with grade 0 or 1 looks like grade 2, and its caption takes the colour of the
        // same clamped grade.
        const int grade = item ? std::clamp(item->Grade, 2, 5) : 0;
        const Anchors at = RailCell(i, kGiftSlots, {0.03f, 0.23f, 0.97f, 0.77f}, 0.016f);
        const Ref<Image> slot = CreateSprite(format("MailItemSlot_{0}", i), tray,
                                             GetV539BagSquareSlotSprite(grade, false, false));
        SetAnchors(slot, at);
        if (!item) continue;
        FillGiftSlot(&slot->object(), *item, claimed);
        // The caption hangs on the tray, not on the slot, because it lies below the slot's lower
        // edge at 0.23 and reaches 0.005 past it on both sides.
        AddLabel(format("SlotCap_{0}", i), tray, InlineLiteral(item->Name),
                 {.At = {at.X0 - 0.005f, 0.02f, at.X1 + 0.005f, 0.22f},
                  .Size = 10,
                  .Ink = lerp(ResolveAuthenticRarityColor(grade), kWhite, 0.45f),
                  .Fit = {7, 10}});
    }
}

/// Replaces what the row has shown so far.
void FillMailRow(Image& card, const MailEntry& mail, bool selected) {
    Object* row = &card.object();
    // `Select` calls this on cards that are already filled; without clearing, the new labels would
    // pile up on the old ones.
    ClearChildren(row);
    card.setColor(selected ? Color(0.28f, 0.2f, 0.11f, 0.98f) : Color(0.15f, 0.165f, 0.195f, 0.96f));
    AddOutline(row,
               selected       ? ColGold
               : mail.Claimed ? Color(0.36f, 0.34f, 0.3f, 0.55f)
                              : Color(0.72f, 0.56f, 0.28f, 0.85f),
               selected ? 2.2f : 1.1f);
    AddIcon("MailIc", row,
            ArchiveSprite({"ui/skinf/skin_menu_2_mail.tga", "ui/skinf/skin_common_online_award.tga"}),
            {0.03f, 0.18f, 0.17f, 0.82f});
    AddLabel("Title", row, InlineLiteral(mail.Title),
             {.At = {0.19f, 0.46f, 0.96f, 0.92f},
              .Ink = selected ? InkGold : InkWhite,
              .Align = Align::MiddleLeft,
              .Fit = {10, 13}});
    const std::string sender = InlineLiteral(mail.Sender);
    // The gifts are worked out for the count only while the mail is unclaimed. Counting through
    // `GiftsOf` includes the ring: two attachments and a ring show as 3, the same number as in the
    // header of the tray.
    AddLabel("Sub", row,
             mail.Claimed ? format("Từ: {0}  •  ✓ Đã nhận", sender)
                          : format("Từ: {0}  •  ★ {1} vật phẩm", sender, GiftsOf(mail).size()),
             {.At = {0.19f, 0.08f, 0.96f, 0.46f},
              .Size = 11,
              .Ink = mail.Claimed ? ColTextDim : lerp(ColEmerald, kWhite, 0.45f),
              .Align = Align::MiddleLeft,
              .Fit = {9, 11}});
}

/// Null when the mail is claimed on this device.
LumivexCloudOnlineService* CloudOwning(const MailEntry& mail) {
    // A mail of the service also gives null when `SignedInCloud` returns nothing, and the callers
    // then take the local path.
    return mail.IsOnlineServerMail ? SignedInCloud() : nullptr;
}

void PlayChestOpen() { PlayCue(&MobileSoundSynthesizer::PlayUiChestOpen); }

} // namespace

// Local mail 7 becomes {false, 7} and mail 7 of the service {true, 7}, so the two never match.
MailModal::MailKey MailModal::KeyOf(const MailEntry& mail) { return {mail.IsOnlineServerMail, mail.Id}; }

// The pointer leads into `Mails` and is good only until that list changes, so a coroutine has to
// ask again after each wait. Null means that the mail is no longer there or that the game systems
// don't exist.
MailEntry* MailModal::FindMail(const MailKey& key) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return nullptr;
    const auto found = std::ranges::find(systems->Mails, key, KeyOf);
    return found == systems->Mails.end() ? nullptr : &*found;
}

void MailModal::OpenMailModal() {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return;
    // Has to run before the mails are read, so that a mail it adds is already in this build.
    systems->Vip().EnsureLocalVip1AvatarMailSent();
    // Tested before `_body` is replaced: without a body this is a new opening and the list starts
    // afresh, while a rebuild of the open modal keeps its scroll position.
    if (!_body) _listScroll.Reset();
    _body = _ui.Modals().CreateModalShell("Hộp Thư", Anchors::Spans({0.08f, 0.92f}, {0.08f, 0.92f}));
    if (!_body) return;
    Object* well =
        &AddCard("MailOuterWell", _body, {.Outline = {0.62f, 0.48f, 0.26f, 0.82f}, .Thickness = 1.4f})
             ->object();
    BuildTopRow(well);
    if (systems->Mails.empty()) {
        AddLabel("EmptyMail", well, "Hộp thư hiện đang trống.", {.At = {0.1f, 0.4f, 0.9f, 0.6f}, .Size = 16});
    } else {
        // On the first opening, or when the shown mail has gone, the first mail takes its place.
        // This must come before `BuildList`, which marks the row by `_shownMail`, and it is why
        // the lookup for the reader can be dereferenced without a test.
        if (!FindMail(_shownMail)) _shownMail = KeyOf(systems->Mails.front());
        BuildList(well);
        BuildReader(well, *FindMail(_shownMail));
    }
}

void MailModal::BuildTopRow(Object* well) {
    const std::vector<MailEntry>& mails = LumivexGameSystems::Instance()->Mails;
    // Mails without gifts count too until they are marked as read, since that goes through the
    // same claim.
    const auto unclaimed = std::ranges::count(mails, false, &MailEntry::Claimed);
    AddLabel("MailCountInfo", well,
             format("Tổng số thư: <color=#FFE078>{0}</color>   •   Chưa nhận quà: <color=#7CFF9B>{1}</color>",
                    mails.size(), unclaimed),
             {.At = {0.025f, 0.895f, 0.56f, 0.985f}, .Ink = kWhite, .Align = Align::MiddleLeft});
    AddActionButton("BtnRefreshCloudMail", well, "Làm Mới Thư",
                    {.At = {0.58f, 0.9f, 0.77f, 0.98f}, .Size = 12, .WarmBronze = true},
                    [this] { _ui.run(Refresh()); });
    _claimAllButton =
        AddActionButton("BtnClaimAllMails", well, "Nhận Tất Cả",
                        {.At = {0.785f, 0.9f, 0.98f, 0.98f}, .Size = 12}, [this] { _ui.run(ClaimAll()); })
            .Button;
    // The modal can be rebuilt while `ClaimAll` is still waiting, and this button is then a new
    // one. The flag keeps it disabled, which the call in `ClaimAll` on the earlier button can't
    // do.
    _claimAllButton->setInteractable(unclaimed > 0 && !_claimingAll);
}

void MailModal::BuildList(Object* well) {
    const Ref<Image> pane = AddCard("MailListPane", well,
                                    {.At = {0.02f, 0.025f, 0.395f, 0.88f},
                                     .Fill = kPaneFill,
                                     .Outline = {0.54f, 0.42f, 0.24f, 0.72f},
                                     .Thickness = 1.2f});
    const Ref<Object> list = CreateScrollVertical(&pane->object(), {0.03f, 0.02f, 0.97f, 0.98f}, 6);
    _listScroll.Attach(*list);
    for (const MailEntry& mail : LumivexGameSystems::Instance()->Mails) {
        const bool selected = KeyOf(mail) == _shownMail;
        const Ref<Image> row = AddListCard(format("MailRow_{0}", mail.Id), list, 68, {});
        FillMailRow(*row, mail, selected);
        // Remembered so that `Select` can take the highlight off this row without building the
        // list again.
        if (selected) _selectedRow = row;
        // The handler keeps the key rather than the mail, because the entry may have moved or gone
        // by the time of the tap.
        MakeTappable(*row, [this, key = KeyOf(mail), row] { Select(key, row); });
    }
}

/// There may be more than a thousand rows, so only the two whose look changes are built again.
void MailModal::Select(const MailKey& key, const Ref<Image>& row) {
    PlayUiClick();
    const MailEntry* mail = FindMail(key);
    const MailEntry* before = FindMail(_shownMail);
    // If either mail has left the list, or the old row or the reader no longer exists, a partial
    // update has nothing to work on and the whole modal is built anew.
    if (!mail || !before || !_selectedRow || !_reader) return OpenMailModal();
    // The old row is cleared before the new one is marked. When the player taps the row that is
    // already selected, both calls paint the same card, and this order leaves it highlighted.
    FillMailRow(*_selectedRow, *before, false);
    FillMailRow(*row, *mail, true);
    _selectedRow = row;
    // The parent is read while the reader still exists, because the new reader goes into the same
    // well.
    Object* well = _reader->parent();
    destroy(_reader.get());
    BuildReader(well, *mail);
}

// Also records the pane, the key and the claim button, so that `Select` and `ClaimSelected` work
// on what is shown now.
void MailModal::BuildReader(Object* well, const MailEntry& mail) {
    Object* reader = &AddCard("MailReaderPane", well,
                              {.At = {0.41f, 0.025f, 0.98f, 0.88f},
                               .Fill = kPaneFill,
                               .Outline = {0.68f, 0.54f, 0.28f, 0.85f},
                               .Thickness = 1.4f})
                          ->object();
    _reader = reader;
    _shownMail = KeyOf(mail);
    Object* header =
        &AddCard("ReaderHdr", reader, {.At = {0.025f, 0.82f, 0.975f, 0.97f}, .Fill = ColCardActive})
             ->object();
    AddLabel("MailTitle", header, InlineLiteral(mail.Title),
             {.At = {0.03f, 0.44f, 0.97f, 0.94f},
              .Size = 16,
              .Ink = InkGold,
              .Align = Align::MiddleLeft,
              .Fit = {11, 16}});
    AddLabel("MailSender", header, "Người gửi: " + InlineLiteral(mail.Sender),
             {.At = {0.03f, 0.06f, 0.97f, 0.44f},
              .Size = 12,
              .Ink = {0.9f, 0.84f, 0.72f},
              .Align = Align::MiddleLeft});
    Object* box = &AddCard("MailBodyBox", reader, {.At = {0.025f, 0.51f, 0.975f, 0.8f}})->object();
    AddLabel("MailBodyTx", box, literal(mail.Body),
             {.At = {0.035f, 0.08f, 0.965f, 0.92f},
              .Align = Align::UpperLeft,
              .Fit = {10, 14},
              .Font = FontStyle::Normal})
        ->setOverflowsDown(false);

    const std::vector<MailAttachmentItem> items = GiftsOf(mail);
    BuildGiftTray(reader, items, mail.Claimed);
    // The claimed state is tested first, so a claimed mail without gifts gets the same label as
    // one that had some. An unclaimed mail without gifts differs in its label only; the button
    // starts the same claim.
    const std::string_view label = mail.Claimed    ? "✓ ĐÃ NHẬN VẬT PHẨM ĐÍNH KÈM"
                                   : items.empty() ? "ĐÁNH DẤU ĐÃ ĐỌC"
                                                   : "NHẬN QUÀ ĐÍNH KÈM";
    _claimButton = AddActionButton("BtnClaimSelectedMail", reader, label,
                                   {.At = {0.22f, 0.025f, 0.78f, 0.14f}, .WarmBronze = mail.Claimed},
                                   [this, key = KeyOf(mail)] { _ui.run(ClaimSelected(key)); })
                       .Button;
    _claimButton->setInteractable(!mail.Claimed);
}

// The key is taken by value because it has to live in the coroutine's frame across the wait.
Routine MailModal::ClaimSelected(MailKey key) {
    MailEntry* mail = FindMail(key);
    // The button alone isn't enough of a guard: choosing another mail and coming back builds a
    // new, enabled one while the claim is still running. The set also covers a claim that
    // `ClaimAll` has started.
    if (!mail || mail->Claimed || _claimsInFlight.contains(key)) co_return;
    if (LumivexCloudOnlineService* cloud = CloudOwning(*mail)) {
        // `_claimButton` may belong to another mail after the wait, so this flow keeps the button
        // it was started from and enables that one if the claim fails.
        const Ref<Button> button = _claimButton;
        button->setInteractable(false);
        _claimsInFlight.insert(key);
        const Outcome claim = co_await cloud->Mail().ClaimOnlineMailAsync(mail);
        // Taken out on failure as well, otherwise the mail couldn't be tried again. From here on
        // `mail` isn't used, since the list may have changed during the wait.
        _claimsInFlight.erase(key);
        ShowToast(InlineLiteral(claim.Message));
        if (!claim) {
            if (button) button->setInteractable(true);
            co_return;
        }
    } else {
        // The title is copied before the claim, so the toast doesn't depend on the entry
        // afterwards.
        const std::string title = InlineLiteral(mail->Title);
        LumivexGameSystems::Instance()->Mail().ClaimMailEntryRewardsLocally(*mail);
        ShowToast("★ Đã nhận thành công quà từ thư: " + title + "!");
    }
    PlayChestOpen();
    ShowClaimedGifts();
}

Routine MailModal::ClaimAll() {
    if (_claimingAll) co_return;
    PlayChestOpen();
    _claimAllButton->setInteractable(false);
    // The keys are gathered first because `Mails` may change during each wait, which would break a
    // loop running over it. A mail that arrives during the run isn't part of it.
    std::vector<MailKey> keys;
    for (const MailEntry& mail : LumivexGameSystems::Instance()->Mails) keys.push_back(KeyOf(mail));
    int claimed = 0;
    {
        // The block ends before `ShowClaimedGifts`, so the flag is down again when the top row is
        // rebuilt and its button can be enabled if unclaimed mails remain.
        const BusyScope busy(_claimingAll);
        for (const MailKey& key : keys) {
            MailEntry* mail = FindMail(key);
            // Checked again for each mail, because the player may have claimed it alone during an
            // earlier wait. A claim in flight is left to the flow that started it.
            if (!mail || mail->Claimed || _claimsInFlight.contains(key)) continue;
            if (LumivexCloudOnlineService* cloud = CloudOwning(*mail)) {
                _claimsInFlight.insert(key);
                const Outcome claim = co_await cloud->Mail().ClaimOnlineMailAsync(mail);
                _claimsInFlight.erase(key);
                // A refused claim neither stops the run nor counts: with five mails, one of them
                // refused, the toast speaks of four.
                if (claim) ++claimed;
            } else {
                LumivexGameSystems::Instance()->Mail().ClaimMailEntryRewardsLocally(*mail);
                ++claimed;
            }
        }
    }
    if (claimed > 0) ShowToast(format("★ Đã nhận thành công quà từ {0} thư!", claimed));
    // Runs even if nothing was claimed, since the button was disabled at the start and the rebuild
    // brings a usable one.
    ShowClaimedGifts();
}

Routine MailModal::Refresh() {
    PlayUiClick();
    // The outcome isn't looked at; the modal is redrawn from whatever the list holds after the
    // sync.
    co_await LumivexCloudOnlineService::EnsureExists().Profile().PullGmSyncNowAsync(
        "Đã đồng bộ hộp thư mới nhất từ máy chủ!");
    RebuildIfOpen();
}

void MailModal::ShowClaimedGifts() {
    // A claim can end after the player has left the lobby, and then there is no header or content
    // to refresh.
    if (_ui.Screen() != ScreenState::Lobby) return;
    RefreshLobbyHeader();
    RebuildLobbyRightContent();
    RebuildIfOpen();
}

void MailModal::RebuildIfOpen() {
    if (_body) OpenMailModal();
}

} // namespace lumivex
