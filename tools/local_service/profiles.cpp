/*
 * Stores each account's profile as one database row, with a JSON summary beside two texts that
 * pass through unread. Save replaces the row, StoreSummary changes the summary alone, and Describe
 * puts the parts together again. Leaderboard builds its rows from the stored summaries on each
 * call, so there is no ranking to keep up to date.
 */
#include "tools/local_service/profiles.h"

#include "tools/local_service/database.h"

#include <array>

namespace local_service {
namespace {

// Leaves the rank at 0, as it is known only once Leaderboard has sorted the rows.
RankRow RankRowOf(const std::string& username, const ProfileSummary& profile) {
    RankRow row{.username = username,
                .playerName = CleanText(profile.charName),
                .occupation = profile.activeOcc,
                .gender = profile.gender,
                .formIdx = profile.formIdx,
                .cardIdx = profile.cardIdx,
                .guildName = CleanText(profile.guildName),
                .rankTier = profile.militaryRank,
                .vipLevel = profile.vipLevel,
                .battleForce = profile.battleForce,
                .honorPoints = profile.honorPoints,
                .expeditionScore = profile.expeditionScore,
                .guildContrib = profile.guildContrib};
    constexpr std::size_t kWeaponSlots = 3;
    for (const WeaponSummary& weapon : profile.weaponsSummary) {
        // Further weapons are left out; the first three keep their order.
        if (row.weapons.size() == kWeaponSlots) break;
        row.weapons.push_back(
            {CleanText(weapon.res, kMaxResourceLength), CleanText(weapon.name), weapon.refit, weapon.grade});
    }
    return row;
}

} // namespace

void Profiles::Save(const Account& account, const Incoming& record) {
    // Fields that the record lacks keep the start values of a new account, not those of the
    // previous save.
    ProfileSummary summary;
    record.ReadInto(summary);
    _database.Run("REPLACE INTO profiles (account, summary, slots, envelope) VALUES (?, ?, ?, ?)",
                  {account.id, eng::toJson(summary), record.Get<std::string>("slotsJson"),
                   record.Get<std::string>("envelopeJson")});
}

Outgoing Profiles::Describe(const Account& account) const {
    const auto texts = _database.Run("SELECT slots, envelope FROM profiles WHERE account = ?", {account.id});
    return Outgoing()
        .Add("accountId", account.id)
        .Add("username", account.name)
        .AddFields(SummaryOf(account.id))
        .Add("slotsJson", texts.empty() ? "" : texts[0].Text(0))
        .Add("envelopeJson", texts.empty() ? "" : texts[0].Text(1));
}

ProfileSummary Profiles::SummaryOf(int accountId) const {
    const auto rows = _database.Run("SELECT summary FROM profiles WHERE account = ?", {accountId});
    // An account that has never saved reads as a new one. Stored text that does not parse makes
    // value() throw.
    return rows.empty() ? ProfileSummary() : eng::fromJson<ProfileSummary>(rows[0].Text(0)).value();
}

void Profiles::StoreSummary(int accountId, const ProfileSummary& summary) {
    // Unlike the REPLACE in Save, the update leaves the slots and the envelope of an existing row
    // alone.
    _database.Run("INSERT INTO profiles (account, summary) VALUES (?, ?) ON CONFLICT DO UPDATE SET summary = "
                  "excluded.summary",
                  {accountId, eng::toJson(summary)});
}

std::vector<RankRow> Profiles::Leaderboard(int category) const {
    constexpr std::size_t kMaxRows = 100;
    // The order defines the category numbers 0 to 3, so it must agree with kLastRankCategory. at()
    // throws for any other number.
    constexpr std::array kScores{&RankRow::battleForce, &RankRow::honorPoints, &RankRow::expeditionScore,
                                 &RankRow::guildContrib};

    std::vector<RankRow> rows = _sampleRows;
    for (const Database::Row& row :
         _database.Run("SELECT name, summary FROM profiles JOIN accounts ON id = account ORDER BY id"))
        rows.push_back(RankRowOf(row.Text(0), eng::fromJson<ProfileSummary>(row.Text(1)).value()));
    // Stable, so that equal scores keep their order: sample rows first, then accounts by id.
    // Scores of 50, 90 and 50 give the 90 rank 1, the earlier 50 rank 2 and the later one rank 3.
    std::ranges::stable_sort(rows, std::greater(), kScores.at(static_cast<std::size_t>(category)));
    // Cut only after sorting, so that the rows dropped are the lowest.
    rows.resize(std::min(rows.size(), kMaxRows));
    for (int rank = 0; RankRow & row : rows) row.rank = ++rank;
    return rows;
}

} // namespace local_service
