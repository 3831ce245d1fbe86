// Finds the buttons by walking the lobby, so that new ones are covered as well.

#include "battle/battle_controller.h"
#include "content/catalogs/card_catalog.h"
#include "content/catalogs/model_catalog.h"
#include "content/data_manager.h"
#include "engine/clock.h"
#include "engine/text.h"
#include "engine/ui_widgets.h"
#include "progression/cards/avatar_cards.h"
#include "progression/game_systems.h"
#include "progression/growth/mission_entry.h"
#include "progression/profiles/class_profiles.h"
#include "progression/rewards/mail_entry.h"
#include "progression/social/auction_listing.h"
#include "progression/social/friend_book.h"
#include "progression/social/friend_records.h"
#include "progression/social/guild_records.h"
#include "progression/weapons/arsenal.h"
#include "tests/support/game_fixture.h"
#include "ui/features.h"
#include "ui/lobby/lobby_state.h"
#include "ui/rooms/room_state.h"
#include "ui/routes/lobby.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/loading_overlay.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/root_canvas.h"
#include "ui/shell/screen_switch.h"

#include <algorithm>
#include <cctype>
#include <deque>
#include <iostream>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace lumivex {
namespace {

using eng::format;
using eng::Ref;

/// The taps that lead to a page from the lobby's first view.
using Path = std::vector<std::string>;

// Serves twice: as the number of buttons tapped of each kind, and as the number of things owned,
// so that a list has enough rows for them.
constexpr int kOfEach = 3;

/// "Shop_602/Buy" and "Shop_603/Buy" are of one kind, "ShopF_1" and "ShopF_2" are not.
std::string KindOf(const std::string& key) {
    // Digits go only from the parent's part, so "Shop_602/Buy" becomes "Shop_/Buy". The key must
    // contain a slash, because substr throws when find has found none.
    std::string kind = key.substr(0, key.find('/'));
    std::erase_if(kind, [](unsigned char c) { return std::isdigit(c) != 0; });
    return kind + key.substr(key.find('/'));
}

/// "Chạm 2 lần để trang bị nhanh."
constexpr std::string_view kUsesOnDoubleTap = "/BagCell_";

/// No reply that changes the player's state arrives between two taps.
class LateReplies {
public:
    explicit LateReplies(local_service::Service& service) : _service(service) {
        for (const std::string& path : kPaths) _service.Hold(path);
    }
    // A copy would release the paths when it dies, while the original still counts on them being
    // held.
    LateReplies(const LateReplies&) = delete;
    LateReplies& operator=(const LateReplies&) = delete;
    ~LateReplies() {
        for (const std::string& path : kPaths) _service.Release(path);
    }

private:
    inline static const std::vector<std::string> kPaths{
        "/api/online/mails/claim",    "/api/online/giftcode/redeem", "/api/online/profile/pull",
        "/api/online/chests/buy",     "/api/online/auction/bid",     "/api/online/auction/buyout",
        "/api/online/auction/cancel", "/api/online/auction/create",  "/api/online/shop"};
    local_service::Service& _service;
};

class DoubleTaps : public GameTest {
protected:
    // Runs before the body of each test, so a walk can count on the lobby having been entered.
    DoubleTaps() { enterLobby(); }

    static LumivexGameSystems& player() { return *LumivexGameSystems::Instance(); }

    /// Enough for every purchase, and room for every upgrade.
    static void ownThreeOfEverything() {
        // Runs again before every walk, so it sets amounts instead of adding to them and tops
        // lists up to what is missing. What one tap has spent is there again for the next.
        LumivexGameSystems& p = player();
        LumivexDataManager& content = *LumivexDataManager::Instance();
        p.LocalGold = 50'000'000;
        p.LocalStars = p.LocalTem = p.LocalMedals = 5'000'000;
        for (int* count : {&p.SteelCount, &p.CompositeCount, &p.LuckGearCount, &p.TranslationGearCount,
                           &p.AbrasiveCount, &p.PropertyLockCount, &p.UnbindCardCount, &p.SocketDrillCount,
                           &p.PetFoods, &p.ChestKeys, &p.CommonBossBookCount})
            *count = 300;
        std::ranges::fill(p.OwnedChestCounts, 30);
        std::ranges::fill(p.OwnedChestKeyCounts, 30);
        for (auto& levels : p.OwnedGems) levels.fill(30);
        p.BossSkillBookCounts.fill(100);
        p.BossSkillLevels.fill(1);
        p.BossMasteryAttackPoints.fill(500);
        p.BossMasteryDefendPoints.fill(500);
        p.SkillPoints = p.SpecialSkillPoints = 30;
        p.ChestGiftPoints = 150;
        p.ClaimedChestMilestones.fill(false);
        p.ExpeditionStamina = 60;
        p.SignedToday = p.VipSignedToday = p.ClaimedRankSalaryToday = false;
        p.VipLevel = 1;
        *p.Guild = {};
        // Finished but not claimed, so that the buttons for the rewards can be used again.
        for (MissionEntry& mission : p.Missions) mission.Claimed = false, mission.Progress = mission.Target;
        for (MailEntry& mail : p.Mails) mail.Claimed = false;

        const auto addFirst = [](const auto& catalog, eng::OrderedSet& owned) {
            // A catalog with fewer than three entries gives what it has.
            for (int i = 0; i < std::min<int>(kOfEach, std::ssize(catalog)); ++i) {
                // Some catalogs hold records with an Id, others the name itself. The choice is
                // made at compile time for each catalog passed in.
                if constexpr (requires { catalog[i].Id; })
                    owned.add(catalog[i].Id);
                else
                    owned.add(catalog[i]);
            }
        };
        addFirst(content.Models().WingModels, p.OwnedWings);
        addFirst(content.Models().PetModels, p.OwnedPets);
        addFirst(content.Models().RingResources, p.OwnedRings);
        addFirst(content.Models().BadgeResources, p.OwnedBadges);
        for (int i = 0; i < kOfEach; ++i) p.OwnedCardSids.add(content.Cards().AvatarCards[i]->Sid);
        while (std::ssize(p.CustomAvatarCards) < kOfEach)
            p.Cards().SaveOrBuyCustomAvatarCard(&content, content.Cards().AvatarCards[0].get(), "Own", 0,
                                                false, 0);

        const auto spare = [&](int refitLevel) {
            // Counts the unequipped weapons with levels apart from those without. For the argument
            // 4 any level above zero matches, so a weapon at +2 counts as well.
            return std::ranges::count_if(p.WeaponInventory, [&](const WeaponRef& weapon) {
                return (weapon->RefitLevel > 0) == (refitLevel > 0) &&
                       !p.Weapons().IsWeaponEquippedAnywhere(weapon->InstanceId);
            });
        };
        for (const int refitLevel : {0, 4}) {
            while (spare(refitLevel) < kOfEach)
                p.Weapons().AddWeaponInstance({.Resource = "smg_05",
                                               .DisplayName = "Spare",
                                               .Subtype = 1,
                                               .Grade = 3,
                                               .RefitLevel = refitLevel});
        }
        for (const char* name : {"An", "Binh", "Chi"}) {
            p.FriendList().TryAddFriendByName(name); // refused when he is one
        }
        p.FriendRequests.clear();
        // Built anew after the clearing, so that requests answered by an earlier tap are open
        // again.
        for (int i = 0; i < kOfEach; ++i)
            p.FriendRequests.push_back({.Id = 9000 + i, .Name = format("New{0}", i)});
        // Announced once at the end, when the whole account is consistent.
        p.NotifyChanged();
    }

    /// What a tap may spend, lose or change.
    static std::string belongings() {
        // Written as one text so that two states can be compared with == and a failure can quote
        // the place where they differ. The headings keep neighbouring lists apart.
        const LumivexGameSystems& p = player();
        std::string all = player().Profiles().ExportCloudEnvelopeJson() + "\nfriends";
        for (const PcFriendEntry& entry : p.Friends) all += ' ' + entry.Name;
        all += "\nrequests";
        for (const PcFriendRequestEntry& request : p.FriendRequests) all += ' ' + request.Name;
        all += "\nlots";
        for (const PcAuctionListing& lot : p.AuctionListings)
            all += format(" {0}:{1}", lot.LotId, lot.CurrentBidTem);
        // How far the loading has come depends on the machine.
        const ScreenState entered = ui().Loading().Visible() ? ScreenState::Battle : screen();
        all += format("\nmatch {0} {1}\ninvited", ui().Rooms().Queue.IsOpen, static_cast<int>(entered));
        for (const std::string& name : p.SquadInvitedFriends.values()) all += ' ' + name;
        return all;
    }

    static glm::vec2 middleOf(const eng::Object& object) {
        // Corners 0 and 2 lie opposite each other, so their average is the middle.
        const std::vector<glm::vec3> corners = object.rectangle()->worldCorners();
        return eng::worldToScreen((corners[0] + corners[2]) / 2.0f, object.rectangle()->canvas()->camera());
    }

    /// By a loading screen, the patch check or a trade.
    static bool isCovered() {
        // The tab serves as a probe: if the topmost object at its middle doesn't belong to it,
        // something lies above. A missing tab counts as covered too.
        const Ref<eng::Object> tab = find("NavTab_0"), hit = tab ? eng::objectAt(middleOf(*tab)) : nullptr;
        return !hit || !hit->isBelow(tab);
    }

    // The order matters: loading has to end before a battle can be left, dialogs are closed one
    // after another, and the account is refilled before the lobby is shown, so that its pages are
    // built from the full stock.
    static void returnToStart() {
        (void)runUntil([] { return !ui().Loading().Visible(); }, 60);
        while (ui().Modals().Active()) CloseActiveModal();
        if (screen() == ScreenState::Battle) LumivexBattleController::Instance()->EnterShowroomMode();
        LeaveAllLobbyWaitingRoomsAndDisconnect(true);
        ResetLobbyUiStateForCleanClassEntry();
        ui().Features().Chests.View = {};
        ownThreeOfEverything();
        ShowScreen(ScreenState::Lobby);
        run(0.1f);
        // Taps would land on the cover from here on, so the walk stops with an error instead of
        // reporting every button as missed.
        if (!runUntil([] { return !isCovered(); })) throw std::runtime_error("the lobby stays covered");
    }

    static Ref<eng::Button> buttonAt(const glm::vec2& pixel) {
        // The hit is often a label or an icon inside the button, hence the search upwards. Null
        // means that no button lies there.
        const Ref<eng::Object> hit = eng::objectAt(pixel);
        return hit ? hit->getInParents<eng::Button>() : nullptr;
    }

    /// Whether the path still exists: a tap may have used up what the next one needs.
    static bool follow(const Path& path) {
        // Starting over for every path keeps one tap's effects out of the next. The walk ends with
        // false at the first key that isn't shown, and the short run between taps lets the page
        // react.
        returnToStart();
        for (const std::string& key : path) {
            if (!shown(key)) return false;
            tap(key);
            run(0.05f);
        }
        return true;
    }

    /// The lobby's frame has no tab.
    void tapEverything(std::optional<LobbyTab> tab) {
        _tab = tab;
        _pages = {tab ? Path{format("NavTab_{0}", static_cast<int>(*tab))} : Path{}};
        // Breadth first, so that every page is reached by its shortest path.
        for (; !_pages.empty(); _pages.pop_front()) {
            // This reference stays valid while tapTwice queues further pages, because push_back on
            // a deque doesn't move its elements. The page is removed only after the loop body,
            // also after a continue.
            const Path& page = _pages.front();
            if (!follow(page)) continue;
            // The list is fixed here. Buttons that a tap brings up are reached through their own
            // path later.
            for (const std::string& key : newButtons()) {
                // A reply to something earlier may rebuild the panel under the finger.
                constexpr int kTries = 3;
                bool tapped = false;
                for (int i = 0; i < kTries && !tapped; ++i)
                    tapped = follow(page) && isReachable(key) && tapTwice(page, key);
                // After three failed attempts the key is given back, so that another path may
                // reach it.
                if (!tapped) lookElsewhereFor(key);
            }
        }
        // Buttons that weren't reached are only printed; they don't fail the test.
        std::cout << _tapped.size() << " buttons were tapped twice, not reached were: "
                  << eng::join({_missed.begin(), _missed.end()}, ", ") << '\n';
    }

private:
    /// Those of the open dialog, else of the lobby's frame or of the panel beside the hero.
    std::vector<std::string> buttons() const {
        std::vector<std::string> keys;
        if (screen() != ScreenState::Lobby) return keys;
        const Ref<eng::Object> dialog = ui().Modals().Active(), panel = find("LobbyRightPanel");
        const Ref<eng::Object> root = dialog ? dialog : ui().Screens().Panel(ScreenState::Lobby);
        root->forSubtree([&](eng::Object& object) {
            const Ref<eng::Button> button = object.activeInHierarchy() ? object.get<eng::Button>() : nullptr;
            // A dialog gives all its usable buttons. Without one, a walk of a tab takes those
            // within the panel, and the walk of the frame those outside it.
            if (button && button->usable() && (dialog || _tab.has_value() == object.isBelow(panel)))
                keys.push_back(object.parent()->name() + '/' + object.name());
        });
        return keys;
    }

    /// Frames that aren't drawn leave lists as they were built.
    static void runLaidOut(int frames) {
        for (int i = 0; i < frames; ++i) {
            // Laid out before each frame and once more after the last, so that the next hit test
            // sees final positions.
            eng::forceLayout();
            eng::runFrame();
        }
        eng::forceLayout();
    }

    /// A dialog within the panel may cover it.
    bool isReachable(const std::string& key) const {
        // The button may have gone or become unusable since it was listed, as each attempt builds
        // the page again.
        if (std::ranges::count(buttons(), key) == 0) return false;
        const Ref<eng::Object> button = find(key);
        // A row scrolled out of view has nothing at its middle, so the hit test below would reject
        // it wrongly.
        if (button->getInParents<eng::ScrollView>()) return true;
        const Ref<eng::Object> hit = eng::objectAt(middleOf(*button));
        return hit && hit->isBelow(button);
    }

    bool isNew(const std::string& key) const {
        const auto kind = _kinds.find(KindOf(key));
        // Both must hold: the key hasn't been seen, and its kind has places left.
        return !_known.contains(key) && (kind == _kinds.end() || kind->second < kOfEach);
    }
    std::vector<std::string> newButtons() {
        std::vector<std::string> found;
        for (const std::string& key : buttons()) {
            if (isNew(key)) {
                found.push_back(key);
                ++_kinds[KindOf(key)];
            }
            // Marked even when it wasn't picked. Of five rows with a "Buy" button the first three
            // are tapped, and the other two are known from now on and don't lead to further walks.
            _known.insert(key);
        }
        return found;
    }

    /// Some pages remember what was shown last, so that the same path leads to another part of them.
    void lookElsewhereFor(const std::string& key) {
        // Undoes what newButtons noted: the key is unknown again and its kind gets the place back,
        // so the next page that shows it can pick it.
        _missed.insert(key);
        _known.erase(key);
        --_kinds[KindOf(key)];
        std::vector<Path>& ways = _ways[key];
        if (ways.empty()) return;
        // The latest way is tried first, and a page already waiting isn't queued twice. Each way
        // is dropped once used; with none left the key stays among the missed.
        if (std::ranges::count(_pages, ways.back()) == 0) _pages.push_back(ways.back());
        ways.pop_back();
    }

    void discoverWhatIsShown(Path path, const std::string& key) {
        // The tap has led to another tab, whose buttons belong to a walk of its own.
        if (_tab && ui().Lobby().Tab != *_tab) return;
        path.push_back(key);
        bool leadsOn = false;
        for (const std::string& shown : buttons()) {
            // Noted for known buttons too, as a second chance in case they can't be reached where
            // they were found. The page itself is queued only if it shows something new.
            _ways[shown].push_back(path);
            leadsOn = leadsOn || isNew(shown);
        }
        if (leadsOn) _pages.push_back(path);
    }

    /// False when the first tap found nothing.
    bool tapTwice(const Path& page, const std::string& key) {
        // Lives until the function returns, so the replies held back stay away from both taps and
        // both snapshots.
        const LateReplies replies(service);
        const auto countClicks = [](const Ref<eng::Button>& button) {
            // Shared with the listener, because the button may outlive this function, or be
            // destroyed before the count is read.
            const auto clicks = std::make_shared<int>(0);
            if (button) button->clicked.add([clicks] { ++*clicks; });
            return clicks;
        };
        const glm::vec2 pixel = press(key);
        // Added between press and release, since the click comes with the release. The button is
        // looked up by pixel, so it is the one really under the finger.
        const auto first = countClicks(buttonAt(pixel));
        release(pixel);
        if (*first == 0) return false;
        // Lets the first tap take effect, so that the second meets the page as it is afterwards.
        runLaidOut(3);
        // Has to come before the second tap, which may leave the page again.
        discoverWhatIsShown(page, key);

        const std::string once = belongings();
        const Ref<eng::Button> next = buttonAt(pixel);
        // A button without a subject should take the second click. One with a subject, or one that
        // is unusable by now, should get none.
        const bool takesAll = next && next->usable() && !next->hasSubject();
        const auto second = countClicks(next);
        // Aimed at the same pixel and not at the key, as a double tap hits whatever has moved
        // there.
        tapAt(pixel);
        const std::string twice = belongings();
        _tapped.insert(key);
        _missed.erase(key);
        // It is gone without a click when the panel was rebuilt under the finger.
        if (next || *second > 0)
            EXPECT_EQ(*second, takesAll ? 1 : 0)
                << "the second tap on " << eng::join(page, " > ") << " > " << key;
        if (twice == once || key.find(kUsesOnDoubleTap) != std::string::npos) return true;
        // Both texts are quoted from 100 characters before the first difference, or from their
        // start. A difference at 350 shows 250 to 450, one at 40 shows 0 to 200.
        const auto at = std::ranges::mismatch(once, twice).in1 - once.begin();
        const auto from = static_cast<std::size_t>(std::max<std::ptrdiff_t>(0, at - 100));
        ADD_FAILURE() << "the second tap on " << eng::join(page, " > ") << " > " << key << " changes\n"
                      << once.substr(from, 200) << "\nto\n"
                      << twice.substr(from, 200);
        // A failure is reported but the button counts as tapped, so it isn't tried again.
        return true;
    }

    std::optional<LobbyTab> _tab;
    std::deque<Path> _pages; ///< still to do
    // Keys seen so far, keys whose double tap was carried out, and keys given up for now. A later
    // success takes a key out of the missed ones.
    std::set<std::string> _known, _tapped, _missed;
    // How many buttons of each kind have been picked, at most kOfEach.
    std::map<std::string, int> _kinds;
    std::map<std::string, std::vector<Path>> _ways; ///< to the buttons that a tap has shown
};

// One test for the frame and one for each tab walked, so that each starts with empty records and a
// failure names its page.
TEST_F(DoubleTaps, OnTheFrame) { tapEverything(std::nullopt); }
TEST_F(DoubleTaps, OnTheArena) { tapEverything(LobbyTab::Arena); }
TEST_F(DoubleTaps, OnTheDepot) { tapEverything(LobbyTab::Depot); }
TEST_F(DoubleTaps, OnTheCards) { tapEverything(LobbyTab::Cards); }
TEST_F(DoubleTaps, OnTheShop) { tapEverything(LobbyTab::Shop); }
TEST_F(DoubleTaps, OnTheWorkshop) { tapEverything(LobbyTab::Workshop); }
TEST_F(DoubleTaps, OnThePets) { tapEverything(LobbyTab::Pets); }
TEST_F(DoubleTaps, OnTheRanking) { tapEverything(LobbyTab::Ranking); }
TEST_F(DoubleTaps, OnTheAuction) { tapEverything(LobbyTab::Auction); }

} // namespace
} // namespace lumivex
