/*
 * Brings the service's shop changes into the local catalog and reports chest purchases that were
 * already made locally. The catalog is rebuilt from its configuration each time, and the lobby is
 * told to redraw afterwards. A purchase is sent without taking a turn among the saves, so its
 * reply is compared with the state of ProfileSync from before the request to decide whether its
 * balances can be used.
 */
#include "net/cloud/online_shop.h"

#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/shop_rules.h"
#include "content/data_manager.h"
#include "content/pde_mini_json.h"
#include "net/cloud/cloud_context.h"
#include "net/cloud/cloud_http.h"
#include "net/cloud/cloud_records.h"
#include "net/cloud/json_message.h"
#include "net/cloud/profile_sync.h"
#include "net/net_outside.h"
#include "progression/chests/chest_catalog.h"
#include "progression/chests/chest_holdings.h"
#include "progression/game_systems.h"
#include "progression/shop/purchases.h"

#include <algorithm>
#include <exception>

namespace lumivex {
namespace {

void ApplyOverrides(LumivexDataManager& content, const JsonValue& reply) {
    // Starting from the local catalog keeps earlier overrides from accumulating.
    content.Shop().LoadShopCatalogFromConfig();
    if (const auto& applyHotfix = OutsideOfNet().ApplyHotfixShopRules) applyHotfix();
    ApplyWeaponShopOverrides(content, reply["weaponOverrides"]);
    ApplyRingShopOverrides(content, reply["ringOverrides"]);
    // Grade limits and removals come last, so that they see the catalog as the overrides left it.
    std::vector<ShopItemRecord>& items = content.Shop().ShopItems;
    KeepOnlyWeaponGrades(items, reply["allowedGrades"]);
    RemoveShopWeapons(items, reply["removedWeapons"]);
    KeepOnlyRingGrades(items, reply["allowedRingGrades"]);
    RemoveShopRings(items, reply["removedRings"]);
}

/// What the player paid for them here.
int GoldPaidFor(std::string_view chestCode, int count, std::string_view currency) {
    // Three chests at 200 gold give 600. An unknown chest or any currency other than "gold" gives
    // 0, as no gold was paid.
    const int index = FindPcChestCatalogIndexByCode(chestCode);
    if (index < 0 || currency != "gold") return 0;
    return count * ChestGoldPriceOf(ChestAt(*OfficialChestCatalog(), index));
}

} // namespace

eng::Task<bool> OnlineShop::FetchAndApplyOnlineShopOverridesAsync() {
    if (!LumivexDataManager::Instance()) co_return false;
    const SessionTicket ticket = _context.Ticket();
    const WebReply reply = co_await SendCloudHttpAsync(_context.State, endpoints::kShop);
    // Looked up again, because the wait may have outlived the content that was checked above.
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (!reply.ok || !content || !ticket.IsCurrent()) co_return false;
    const JsonValue root = PdeMiniJson::Deserialize(reply.text);
    if (!root["ok"].Flag().value_or(false)) co_return false;

    try {
        // An absent discount leaves the present one in force. One that is not an integer throws
        // before the catalog is touched, and the call returns false.
        if (const JsonValue& discount = root["shopDiscountPercent"]; !discount.Absent())
            _context.State.LiveServerConfig.shopDiscountPercent =
                std::clamp(RequireInteger(discount), 0, kMaxDiscountPercent);
        ApplyOverrides(*content, root);
    } catch (const std::exception&) {
        co_return false;
    }
    _context.Events.LobbyRightContentRebuildRequested.raise();
    co_return true;
}

eng::Task<Outcome> OnlineShop::SyncOnlineChestPurchaseAsync(std::string_view chestCode, int count,
                                                            std::string_view currency) {
    // While signed out there is nothing to report: the local purchase is complete, and the empty
    // text shows no message.
    if (!_context.State.IsOnlineAuthenticated || _context.State.AuthToken.empty()) co_return Done("");
    const SessionTicket ticket = _context.Ticket();
    count = std::clamp(count, 1, kMaxChestsPerPurchase);
    const int price = GoldPaidFor(chestCode, count, currency);
    const std::string body =
        JsonMessage().Text("chestCode", chestCode).Int("count", count).Text("currency", currency).Json();
    // Saving first would not help: the save already holds the purchase, which would then be charged twice.
    const bool onlyPurchaseUnsaved = _profile.UnsavedChangeCount() <= 1 && !_profile.IsSaveInFlight();
    // A different revision after the wait tells that the profile moved on while the request ran.
    const int revision = _profile.Revision();
    // Noted before the request leaves, because the service may charge the price even if its answer
    // never arrives. Charged settles it once a readable answer has come, whether that accepts or
    // refuses the purchase.
    _profile.Unsent().Charging(price);
    const WebReply reply = co_await SendCloudHttpAsync(_context.State, endpoints::kChestsBuy, body);
    const bool replyIsCurrent = onlyPurchaseUnsaved && _profile.Revision() == revision;
    // A save may have overtaken this request, and then the service's copy holds the purchase twice.
    if (!replyIsCurrent && ticket.IsCurrent()) _profile.RequestSave();
    if (!reply.ok) co_return Refused("Không thể đồng bộ mua rương.");

    std::optional<CloudChestBuyResponseDto> record;
    try {
        record = ReadCloudRecord<CloudChestBuyResponseDto>(reply.text);
    } catch (const eng::JsonError&) {
        // The local purchase stands.
    }
    if (!record || !ticket.IsCurrent()) co_return Refused("");
    _profile.Unsent().Charged(price);
    if (!record->ok) co_return Refused("");
    // A sign-in before the next save would otherwise take the charge for a new one.
    _profile.Unsent().TookWallet(record->gold, -1);
    // Say 1000 gold became 700 by the purchase and then 750 by an earning during the request. The
    // service still answers 700, and taking that would lose the 50, so the local balances stay.
    if (LumivexGameSystems* const systems = LumivexGameSystems::Instance(); systems && replyIsCurrent) {
        const CloudContext::ApplyingScope applying(_context);
        if (record->gold >= 0) systems->LocalGold = record->gold;
        if (record->stars >= 0) systems->LocalStars = record->stars;
        TakeChestCounts(*systems, record->chests, systems->ChestCodes);
        _context.Events.LobbyHeaderRefreshRequested.raise();
    }
    co_return Done(record->message);
}

} // namespace lumivex
