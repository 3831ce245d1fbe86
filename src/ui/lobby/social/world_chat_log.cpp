/*
 * Keeps the chat's lines in one vector, oldest first, and picks the tag and color for a channel.
 * Add makes sure the welcome line is there, limits the incoming values, appends the line and drops
 * the oldest one when the log is full. Filtered copies out the lines for one tab and leaves the
 * log unchanged.
 */
#include "ui/lobby/social/world_chat_log.h"

#include "engine/clock.h"
#include "engine/text.h"
#include "progression/player_limits.h"

#include <algorithm>
#include <iterator>

namespace lumivex {
namespace {

constexpr std::size_t kMaxLines = 45;
constexpr int kMaxTextLength = 120;

} // namespace

ChatChannelTag GetV511ChatChannelTag(ChatChannel channel, bool isMegaphone) {
    if (isMegaphone) return {"[Loa]", {1, 0.86f, 0.28f}};
    switch (channel) {
    case ChatChannel::Room:
        return {"[Phòng]", {0.42f, 0.96f, 0.58f}};
    case ChatChannel::Guild:
        return {"[Guild]", {0.84f, 0.56f, 1}};
    case ChatChannel::System:
        return {"[Hệ Thống]", {1, 0.58f, 0.36f}};
    // World leaves the switch, so a value outside the enum gets the world tag as well.
    case ChatChannel::World:
        break;
    }
    return {"[Thế Giới]", {0.46f, 0.86f, 1}};
}

void WorldChatLog::EnsureV511WorldChatSeeded() {
    if (!_lines.empty()) return;
    _lines.push_back(
        {.Channel = ChatChannel::System,
         .Sender = "Hệ Thống",
         .RankTier = kMaxRankTier,
         .Text = "Chào mừng đến với Lumivex VN Online! Chỉ hiển thị tin nhắn của người chơi thật & GM.",
         .TimeLabel = eng::hourMinute(eng::localNow())});
}

const V511WorldChatEntry* WorldChatLog::Add(int channel, std::string_view sender, int rankTier,
                                            std::string_view message, bool isMegaphone) {
    // Runs before the blank check, so even a refused message leaves the welcome line in an empty
    // log.
    EnsureV511WorldChatSeeded();
    if (eng::blank(message)) return nullptr;
    // Channel 7 becomes System and -1 becomes World.
    _lines.push_back(
        {.Channel = std::clamp(static_cast<ChatChannel>(channel), ChatChannel::World, ChatChannel::System),
         .IsMegaphone = isMegaphone,
         .Sender = eng::blank(sender) ? std::string(kDefaultPlayerName) : eng::trim(sender),
         .RankTier = std::clamp(rankTier, 1, kMaxRankTier),
         .Text = eng::left16(eng::trim(message), kMaxTextLength),
         .TimeLabel = eng::hourMinute(eng::localNow())});
    // The erase moves the remaining lines, so the returned pointer is taken after it and holds
    // only until the log changes again.
    if (_lines.size() > kMaxLines) _lines.erase(_lines.begin());
    return &_lines.back();
}

std::vector<V511WorldChatEntry> WorldChatLog::Filtered(std::optional<ChatChannel> channel) const {
    std::vector<V511WorldChatEntry> shown;
    std::ranges::copy_if(_lines, std::back_inserter(shown), [channel](const V511WorldChatEntry& line) {
        // A megaphone line sent in Guild shows under Guild and World, but not under Room.
        return !channel || line.Channel == channel || (channel == ChatChannel::World && line.IsMegaphone);
    });
    return shown;
}

} // namespace lumivex
