/*
 * Ties the progression rules together around one player state and controls their lifetime. The
 * object is itself the state and the receiver of change notices, and it hands both to each rule
 * group by reference, so the groups work on the same data. On waking it registers as the single
 * instance, connects the card catalog to the player's choices and builds the state: start values
 * first, stored data over them, then the active class. After that, updates only look for a change
 * of day. Resetting for a new account replaces the state in place and leaves the rule groups
 * standing.
 */
#include "progression/game_systems.h"

#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "engine/random.h"
#include "progression/cards/avatar_cards.h"
#include "progression/cards/card_gems.h"
#include "progression/cards/diy_appearance.h"
#include "progression/chests/chest_holdings.h"
#include "progression/chests/chest_machine.h"
#include "progression/chests/chest_rewards.h"
#include "progression/growth/boss_mastery.h"
#include "progression/growth/military_rank.h"
#include "progression/growth/mission_log.h"
#include "progression/growth/skill_book.h"
#include "progression/items/quick_items.h"
#include "progression/items/ring_box.h"
#include "progression/items/timed_wings.h"
#include "progression/player_clock.h"
#include "progression/profiles/account_grants.h"
#include "progression/profiles/class_profile.h"
#include "progression/profiles/class_profiles.h"
#include "progression/profiles/class_slot.h"
#include "progression/profiles/class_slots.h"
#include "progression/rewards/daily_renewal.h"
#include "progression/rewards/mailbox.h"
#include "progression/rewards/sign_in_calendar.h"
#include "progression/rewards/vip_pass.h"
#include "progression/social/auction_house.h"
#include "progression/social/friend_book.h"
#include "progression/social/friend_records.h"
#include "progression/social/guild_hall.h"
#include "progression/social/leaderboard.h"
#include "progression/social/online_world.h"
#include "progression/stored_record.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/stat_formulas.h"
#include "progression/weapons/weapon_bag.h"
#include "progression/weapons/weapon_refit.h"
#include "progression/weapons/weapon_workshop.h"

#include <algorithm>
#include <utility>

namespace lumivex {

namespace {
eng::Ref<LumivexGameSystems> instance;

// The stored form of the custom cards under the old device key, needed only while taking them
// over.
struct DeviceCards {
    std::vector<CustomCreatedAvatarCardRecord> Records;
};
ENG_RECORD(DeviceCards, Records)

} // namespace

/// Each group depends only on the earlier groups that it is explicitly given.
struct LumivexGameSystems::Rules {
    // Members are initialized in the order of their declarations below, whatever the order of this
    // list. Keep the two the same, so that what you read here is what happens.
    Rules(PlayerState& player, PlayerChanges& changes, eng::Random& chance)
        : clock(player), weapons(player, changes), wings(player, clock), rings(player, changes),
          items(player, changes), skills(player, changes),
          profiles(player, changes, weapons, wings, items, skills), slots(player, changes, profiles),
          grants(player, changes, weapons, profiles), missions(player, changes), bosses(player, changes),
          gems(player, changes, bosses), stats(player, weapons, gems, skills, bosses),
          refit(player, changes, weapons, missions), workshop(player, changes, weapons, chance),
          bag(player, changes, weapons), cards(player, changes), appearance(player, changes, chance),
          vip(player, changes, profiles), rank(player, changes, vip), pools(player, items),
          chests(player, changes, chance, pools, weapons, wings, missions),
          mail(player, changes, {weapons, wings, rings, items, cards, pools, vip}),
          signIn(player, changes, clock), daily(player, missions, signIn, clock), guilds(player, changes),
          friends(player, changes), auction(player, changes, weapons), ranking(player, weapons) {}

    // A group must be declared after those it is given. For instance, chests takes pools, weapons,
    // wings and missions; moved above them, it would receive objects not yet constructed.
    // Destruction runs in reverse, so users go before what they use.
    PlayerClock clock;
    Arsenal weapons;
    TimedWings wings;
    RingBox rings;
    QuickItems items;
    SkillBook skills;
    ClassProfiles profiles;
    ClassSlots slots;
    AccountGrants grants;
    MissionLog missions;
    BossMastery bosses;
    CardGems gems;
    StatFormulas stats;
    WeaponRefit refit;
    WeaponWorkshop workshop;
    WeaponBag bag;
    AvatarCards cards;
    DiyAppearance appearance;
    VipPass vip;
    MilitaryRank rank;
    ChestRewards pools;
    ChestMachine chests;
    Mailbox mail;
    SignInCalendar signIn;
    DailyRenewal daily;
    GuildHall guilds;
    FriendBook friends;
    AuctionHouse auction;
    Leaderboard ranking;
};

// The object is passed twice, once as the player state and once as the receiver of changes. Its
// bases are complete before this member is built, so the references are valid. Without a generator
// the engine's shared one is used; one that is passed in must outlive this object, since the rules
// keep a reference to it.
LumivexGameSystems::LumivexGameSystems(eng::Random* chance)
    : _rules(std::make_unique<Rules>(*this, *this, chance ? *chance : eng::random())) {
    for (const Occupation occ : kOccupations) SavedClassSlots[occ].Occupation = occ;
}
// Defined here because the unique pointer needs the complete Rules type to delete it.
LumivexGameSystems::~LumivexGameSystems() = default;

// Null until wake or EnsureInitialized registers an object, and again once that object is
// destroyed.
LumivexGameSystems* LumivexGameSystems::Instance() { return instance; }

// The references returned by these accessors stay valid for the lifetime of this object, even
// across an account reset, which does not rebuild the rules.
AccountGrants& LumivexGameSystems::Grants() { return _rules->grants; }
AuctionHouse& LumivexGameSystems::Auction() { return _rules->auction; }
AvatarCards& LumivexGameSystems::Cards() { return _rules->cards; }
BossMastery& LumivexGameSystems::Bosses() { return _rules->bosses; }
CardGems& LumivexGameSystems::Gems() { return _rules->gems; }
ChestMachine& LumivexGameSystems::Chests() { return _rules->chests; }
ChestRewards& LumivexGameSystems::ChestPools() { return _rules->pools; }
PlayerClock& LumivexGameSystems::Clock() { return _rules->clock; }
ClassProfiles& LumivexGameSystems::Profiles() { return _rules->profiles; }
ClassSlots& LumivexGameSystems::Slots() { return _rules->slots; }
DailyRenewal& LumivexGameSystems::Daily() { return _rules->daily; }
DiyAppearance& LumivexGameSystems::Appearance() { return _rules->appearance; }
FriendBook& LumivexGameSystems::FriendList() { return _rules->friends; }
GuildHall& LumivexGameSystems::Guilds() { return _rules->guilds; }
Leaderboard& LumivexGameSystems::Ranking() { return _rules->ranking; }
Mailbox& LumivexGameSystems::Mail() { return _rules->mail; }
MilitaryRank& LumivexGameSystems::Rank() { return _rules->rank; }
MissionLog& LumivexGameSystems::MissionProgress() { return _rules->missions; }
Arsenal& LumivexGameSystems::Weapons() { return _rules->weapons; }
QuickItems& LumivexGameSystems::BattleItems() { return _rules->items; }
RingBox& LumivexGameSystems::Rings() { return _rules->rings; }
SignInCalendar& LumivexGameSystems::SignIn() { return _rules->signIn; }
SkillBook& LumivexGameSystems::Skills() { return _rules->skills; }
StatFormulas& LumivexGameSystems::Stats() { return _rules->stats; }
TimedWings& LumivexGameSystems::Wings() { return _rules->wings; }
VipPass& LumivexGameSystems::Vip() { return _rules->vip; }
WeaponBag& LumivexGameSystems::Bag() { return _rules->bag; }
WeaponRefit& LumivexGameSystems::Refit() { return _rules->refit; }
WeaponWorkshop& LumivexGameSystems::Workshop() { return _rules->workshop; }

void LumivexGameSystems::wake() {
    // A second object removes itself and returns before touching the catalog, so the callbacks of
    // the first remain in place.
    if (instance && instance != this) {
        eng::destroy(&object());
        return;
    }
    instance = this;
    if (LumivexDataManager* const content = LumivexDataManager::Instance()) {
        // These callbacks capture this object, which is why destroyedNow has to clear them.
        content->Cards().SelectedGender = [this] { return SelectedGender; };
        content->Cards().SelectedDefaultForm = [this](Occupation occ) {
            return Slots().GetSelectedDefaultForm(occ);
        };
        // The card list was rebuilt without the player's custom cards.
        _configurationLoaded = content->ConfigurationLoaded.subscribe(
            [this, content] { Cards().EnsureCustomAvatarCardsRegistered(content); });
    }
    InitializeDefaults();
}

void LumivexGameSystems::update() {
    constexpr std::int64_t kMinuteMs = 60'000;
    const std::int64_t minute = Clock().Now() / kMinuteMs;
    // The exchange stores the current minute and returns the previous one, so the day is checked
    // only when the minute changes: 119,999 ms is still minute 1, and 120,000 ms is minute 2.
    // Listeners are told only if something was renewed.
    if (std::exchange(_checkedMinute, minute) != minute && Daily().RenewIfDayChanged()) NotifyChanged();
}

void LumivexGameSystems::destroyedNow() {
    // Only the registered object may clear the callbacks. A duplicate that is being destroyed must
    // leave those of the live one alone.
    if (instance.id() != id()) return;
    instance = nullptr;
    // The content store may be gone already at this point, in which case there is nothing to
    // disconnect.
    if (LumivexDataManager* const content = LumivexDataManager::Instance()) {
        content->Cards().SelectedGender = nullptr;
        content->Cards().SelectedDefaultForm = nullptr;
    }
}

// Makes the object usable even if wake has not run. The full setup is repeated only while the
// weapons or the missions are empty, but the quick items are read from the preferences on every
// call.
void LumivexGameSystems::EnsureInitialized() {
    if (!instance) instance = this;
    if (WeaponInventory.empty() || Missions.empty()) InitializeDefaults();
    BattleItems().LoadBattleQuickItemsFromPrefs();
}

// The qualified name is needed because this member hides the free function of the same name.
void LumivexGameSystems::EnsureChestArraysSized() { lumivex::EnsureChestArraysSized(*this); }

void LumivexGameSystems::SaveActiveClass(bool persistToPrefs) {
    // While a profile is being loaded, the runtime may hold a mixture of two classes, and saving
    // it would overwrite a profile with that.
    if (_isLoadingProfileRuntime) return;
    // The runtime goes into the profile first; otherwise the preferences would receive the profile
    // without the latest changes.
    Profiles().SaveActiveRuntimeIntoProfile(_activeProfileOcc);
    if (persistToPrefs) Profiles().PersistCharacterProfilesToPrefs();
}

// The common base for a normal start and an account reset. What the callers load afterwards goes
// on top of these values, so this must run first.
void LumivexGameSystems::SetStartValues() {
    Profiles().InitializeIsolatedCharacterProfiles();
    // The profiles must exist by now, as their skill slots are the source. The copy writes as many
    // slots as a profile has, so a row of the target must be at least that long. The result is
    // sanitized only after all classes are filled.
    for (const Occupation occ : kOccupations)
        std::ranges::copy(_charProfiles[occ].ActiveSkillSlots, EquippedActiveSkills[occ].begin());
    Skills().SanitizeEquippedActiveSkills();

    Mail().InitializeMails();
    for (auto& levels : OwnedGems) levels = {6, 2, 0, 0, 0};
    VipLevel = 1;
    VipDaysRemaining = 30;
    EnsureChestArraysSized();
    Guilds().InitializeGuild();
    Auction().InitializeAuctionListingsDefaults();
    Daily().StartToday();
}

void LumivexGameSystems::InitializeDefaults() {
    SetStartValues();
    FriendList().ReloadRealFriendsFromPrefs();
    BattleItems().EnsureStarterBattleMedicinesSeeded(false);
    BattleItems().LoadBattleQuickItemsFromPrefs();
    Slots().LoadSavedClassSlots();
    Profiles().LoadCharacterProfilesFromPrefs();
    // Needs the profiles from the line above; loaded earlier, the runtime would show start values
    // instead of stored ones.
    Profiles().LoadProfileIntoActiveRuntime(_activeProfileOcc);

    // The code below saves the active class, so it has to be loaded first.
    TakeOverDeviceKeys();
    // Works on the loaded state, so a renewal is not overwritten by the loads above.
    Daily().RenewIfDayChanged();
    Cards().EnsureCustomAvatarCardsRegistered(LumivexDataManager::Instance());
    Vip().EnsureLocalVip1AvatarMailSent();
}

void LumivexGameSystems::ResetAllClassSlotsForFreshOnlineAccount() {
    // Has to come before the state is replaced, while the old account's cards are still known.
    // Otherwise they would stay in the catalog for the new account.
    Cards().UnregisterCustomAvatarCards();
    PlayerState fresh;
    // The novice prompt flag and the user name are the two values carried over; the rest of the
    // player state starts afresh.
    fresh.HasCompletedNovicePrompt = HasCompletedNovicePrompt;
    fresh.Online->Username = Online->Username;
    // Assigns just the state part of this object. The rule groups refer to this same object, so
    // they see the new values without being rebuilt.
    static_cast<PlayerState&>(*this) = fresh;
    // The assignment also replaced the slots labelled in the constructor, so they need their class
    // again.
    for (const Occupation occ : kOccupations) SavedClassSlots[occ].Occupation = occ;

    // Unlike InitializeDefaults, this path does not read stored class slots or profiles, which
    // would bring back the previous progress.
    SetStartValues();
    FriendList().ReloadRealFriendsFromPrefs();
    BattleItems().EnsureStarterBattleMedicinesSeeded(true);
    Profiles().LoadProfileIntoActiveRuntime(Occupation::Guardian);
    // The fresh slots and items are written out so that the next start loads them and not the old
    // ones.
    Slots().PersistSavedClassSlots();
    BattleItems().PersistBattleQuickItemsToPrefs();
    SyncActiveCharacterProfile(true);
}

/// Own cards and bag pages once belonged to the device. Its first account gets them.
void LumivexGameSystems::TakeOverDeviceKeys() {
    constexpr std::string_view kCardsKey = "LX_CustomAvatarCards_v531",
                               kPagesKey = "LX_BagUnlockedPages_v539";
    eng::Preferences& store = eng::preferences();
    if (!store.has(kCardsKey) && !store.has(kPagesKey)) return;
    if (const auto stored = ReadStoredRecord<DeviceCards>(kCardsKey)) AddCustomCards(*this, stored->Records);
    // The lower bound is the current page count, so a stored value can add pages but not take any
    // away: with 2 pages now, a stored 1 leaves 2. A missing key yields the current count. The
    // clamp requires that count not to exceed the maximum.
    BagPages = std::clamp(store.getInt(kPagesKey, BagPages), BagPages, kMaxBagPages);
    // Erasing both keys makes the takeover happen once; a later account finds neither and returns
    // early above.
    store.erase(kCardsKey);
    store.erase(kPagesKey);
    SyncActiveCharacterProfile(true);
}

} // namespace lumivex
