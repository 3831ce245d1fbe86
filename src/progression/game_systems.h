#pragma once

#include "progression/player_changes.h"
#include "progression/player_state.h"

#include <cstdint>
#include <memory>

namespace eng {
class Random;
}

namespace lumivex {

class AccountGrants;  // profiles/account_grants.h: whole accounts filled at once
class Arsenal;        // weapons/arsenal.h: finding and adding weapons, which one is in a slot
class AuctionHouse;   // social/auction_house.h: bidding, listing, exchange of gold and stamps
class AvatarCards;    // cards/avatar_cards.h: the player's own cards, who owns which card
class BossMastery;    // growth/boss_mastery.h: levels, books and the expedition
class CardGems;       // cards/card_gems.h: gems and sockets of cards
class ChestMachine;   // chests/chest_machine.h: buying and opening chests
class ChestRewards;   // chests/chest_rewards.h: what chests can give, bonus items
class ClassProfiles;  // profiles/class_profiles.h: the active class, the inactive ones, saves and the cloud
class ClassSlots;     // profiles/class_slots.h: the characters
class DailyRenewal;   // rewards/daily_renewal.h: what starts over every day
class DiyAppearance;  // cards/diy_appearance.h: looks built part by part
class FriendBook;     // social/friend_book.h: friends, whispers, squad invitations
class GuildHall;      // social/guild_hall.h
class Leaderboard;    // social/leaderboard.h
class Mailbox;        // rewards/mailbox.h
class MilitaryRank;   // growth/military_rank.h: match results, honor and salary
class MissionLog;     // growth/mission_log.h
class PlayerClock;    // player_clock.h: the time of daily gifts and timed wings
class QuickItems;     // items/quick_items.h: battle items and medicines
class RingBox;        // items/ring_box.h
class SignInCalendar; // rewards/sign_in_calendar.h
class SkillBook;      // growth/skill_book.h
class StatFormulas;   // weapons/stat_formulas.h: battle stats derived from progression
class TimedWings;     // items/timed_wings.h
class VipPass;        // rewards/vip_pass.h
class WeaponBag;      // weapons/weapon_bag.h: pages, order, repair, renewal, removal
class WeaponRefit;    // weapons/weapon_refit.h: refit levels
class WeaponWorkshop; // weapons/weapon_workshop.h: materials, fusion, decomposition

/// The player's state and every rule that changes it. The fields are `PlayerState`'s, read directly; each
/// group of rules is a class of its own: `LumivexGameSystems::Instance()->Refit().TryRefitWeapon(…)`.
class LumivexGameSystems final : public eng::Component, public PlayerState, public PlayerChanges {
public:
    /// Uses the game's random generator if none is given.
    explicit LumivexGameSystems(eng::Random* chance = nullptr);
    ~LumivexGameSystems() override;

    /// Null before startup and after shutdown; callers must handle that.
    static LumivexGameSystems* Instance();

    void wake() override;
    /// Renews what belongs to a day once the day is over.
    void update() override;
    void destroyedNow() override;

    /// Initializes whatever is still empty. Safe to call repeatedly.
    void EnsureInitialized();
    /// Gives everything its start value, for another account than the one that this device holds. Its stored
    /// friends are loaded, and whether the tutorial was seen on this device stays. Raises no event.
    void ResetAllClassSlotsForFreshOnlineAccount();
    /// Grows the holdings to the chest catalog's length.
    void EnsureChestArraysSized();

    AccountGrants& Grants();
    AuctionHouse& Auction();
    AvatarCards& Cards();
    BossMastery& Bosses();
    CardGems& Gems();
    ChestMachine& Chests();
    ChestRewards& ChestPools();
    PlayerClock& Clock();
    ClassProfiles& Profiles();
    ClassSlots& Slots();
    DailyRenewal& Daily();
    DiyAppearance& Appearance();
    FriendBook& FriendList();
    GuildHall& Guilds();
    Leaderboard& Ranking();
    Mailbox& Mail();
    MilitaryRank& Rank();
    MissionLog& MissionProgress();
    Arsenal& Weapons();
    QuickItems& BattleItems();
    RingBox& Rings();
    SignInCalendar& SignIn();
    SkillBook& Skills();
    StatFormulas& Stats();
    TimedWings& Wings();
    VipPass& Vip();
    WeaponBag& Bag();
    WeaponRefit& Refit();
    WeaponWorkshop& Workshop();

private:
    struct Rules;

    void SaveActiveClass(bool persistToPrefs) override;
    void InitializeDefaults();
    void SetStartValues();
    void TakeOverDeviceKeys();

    std::unique_ptr<Rules> _rules;
    eng::Subscription _configurationLoaded;
    std::int64_t _checkedMinute = 0;
};

} // namespace lumivex
