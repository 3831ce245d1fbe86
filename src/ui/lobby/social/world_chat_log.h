#pragma once

#include "engine/space.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

/// The numbers are those of the lobby socket.
enum class ChatChannel { World = 0, Room = 1, Guild = 2, System = 3 };

/// One line of the chat. Sender and text are as they were written: they may contain tags.
struct V511WorldChatEntry {
    ChatChannel Channel = ChatChannel::World;
    bool IsMegaphone = false;
    std::string Sender;
    int RankTier = 1;
    std::string Text;
    std::string TimeLabel; ///< "HH:mm"
};

struct ChatChannelTag {
    std::string_view Text;
    eng::Color Color;
};
ChatChannelTag GetV511ChatChannelTag(ChatChannel channel, bool isMegaphone);

/// The latest lines of all channels, oldest first.
class WorldChatLog {
public:
    /// Puts the welcome line into an empty log.
    void EnsureV511WorldChatSeeded();
    /// Limits every value to its range. Returns the new line, or null for a blank message.
    const V511WorldChatEntry* Add(int channel, std::string_view sender, int rankTier,
                                  std::string_view message, bool isMegaphone);
    void Clear() { _lines.clear(); }

    std::span<const V511WorldChatEntry> Lines() const { return _lines; }
    /// No channel is every line. The world channel also has the megaphone lines of the others.
    std::vector<V511WorldChatEntry> Filtered(std::optional<ChatChannel> channel) const;

private:
    std::vector<V511WorldChatEntry> _lines;
};

} // namespace lumivex
