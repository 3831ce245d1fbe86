/*
 * Asks the service for one leaderboard category and stores the rows in the player state. Whatever
 * goes wrong, the caller gets a copy of the rows stored there, and since they carry no category of
 * their own here, these may come from an earlier call for another one.
 */
#include "net/cloud/online_leaderboard.h"

#include "engine/text.h"
#include "net/cloud/cloud_context.h"
#include "net/cloud/cloud_http.h"
#include "net/cloud/cloud_records.h"
#include "progression/game_systems.h"
#include "progression/social/online_world.h"

#include <algorithm>
#include <utility>

namespace lumivex {
namespace {

constexpr int kLastCategory = 3;

} // namespace

eng::Task<std::vector<CloudLeaderboardEntryDto>>
OnlineLeaderboard::FetchOnlineLeaderboardAsync(int category) {
    std::optional<CloudLeaderboardResponseDto> board;
    if (_context.State.IsOnlineAuthenticated) {
        const SessionTicket ticket = _context.Ticket();
        // Out-of-range categories are moved to the nearest end: -1 asks for 0, and 7 asks for 3.
        const std::string query = eng::format("?category={0}", std::clamp(category, 0, kLastCategory));
        const WebReply reply =
            co_await SendCloudHttpAsync(_context.State, endpoints::kLeaderboard, "", query);
        try {
            if (reply.ok && ticket.IsCurrent())
                board = ReadCloudRecord<CloudLeaderboardResponseDto>(reply.text);
        } catch (const eng::JsonError&) {
            // The earlier rows stay.
        }
    }
    LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    if (!systems) co_return std::vector<CloudLeaderboardEntryDto>();
    if (board && board->ok && board->entries) systems->Online->CachedLeaderboard = std::move(*board->entries);
    co_return systems->Online->CachedLeaderboard;
}

} // namespace lumivex
