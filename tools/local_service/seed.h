#pragma once

#include "tools/local_service/records.h"

namespace local_service {

struct GiftCode {
    std::string code;
    Reward reward;
};
ENG_RECORD(GiftCode, code, reward)

/// What the service starts with. Its items exist in the sample content; it holds no account.
struct Seed {
    ServerConfig config;
    std::vector<Mail> welcomeMails;
    std::vector<GiftCode> giftCodes;
    std::vector<Listing> lots;
    std::vector<RankRow> rankRows;
};
ENG_RECORD(Seed, config, welcomeMails, giftCodes, lots, rankRows)

Seed BuiltInSeed();

} // namespace local_service
