#pragma once

#include "tools/local_service/accounts.h"
#include "tools/local_service/messages.h"
#include "tools/local_service/records.h"

namespace local_service {

/// Each account's last saved profile, and the leaderboards that follow from them.
class Profiles {
public:
    static constexpr int kLastRankCategory = 3;

    Profiles(Database& database, std::vector<RankRow> sampleRows)
        : _database(database), _sampleRows(std::move(sampleRows)) {}

    void Save(const Account& account, const Incoming& record);
    /// The record of the bootstrap reply.
    Outgoing Describe(const Account& account) const;

    ProfileSummary SummaryOf(int accountId) const;
    void StoreSummary(int accountId, const ProfileSummary& summary);

    std::vector<RankRow> Leaderboard(int category) const;

private:
    Database& _database;
    std::vector<RankRow> _sampleRows;
};

} // namespace local_service
