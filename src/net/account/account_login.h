#pragma once

#include "engine/task.h"
#include "progression/outcome.h"

#include <string>

namespace lumivex {

class ChannelSocket;
class GameSocket;
class NetworkContext;
struct WebReply;

/// From a name and a password to a running cloud session.
class AccountLogin {
public:
    AccountLogin(NetworkContext& context, GameSocket& game, ChannelSocket& channel)
        : _context(context), _game(game), _channel(channel) {}

    /// On success `Message` is the TOKEN, which must not be shown or logged; otherwise it is ready to show.
    eng::Task<Outcome> AccountLoginOrRegisterAsync(std::string username, std::string password,
                                                   bool isRegister);
    /// Closes all sockets and starts the cloud session. The message is ready to show.
    eng::Task<Outcome> ConnectAndLoginGameServerAsync(std::string token, std::string fallbackUsername);

private:
    Outcome ReadLoginReply(const WebReply& reply);

    NetworkContext& _context;
    GameSocket& _game;
    ChannelSocket& _channel;
};

} // namespace lumivex
