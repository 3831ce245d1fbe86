/*
 * Declares the class that takes each HTTP request together with a callback for its reply, and the
 * function that turns a Refusal into a Response.
 */
#pragma once

#include "tools/local_service/accounts.h"
#include "tools/local_service/messages.h"
#include "tools/local_service/transport.h"

namespace local_service {

struct World;

/// The HTTP routes. Each request is one transaction.
class HttpApi {
public:
    // World and Transport are kept as references, so both must outlive this object.
    HttpApi(World& world, Transport& transport, int hashRounds)
        : _world(world), _transport(transport), _hashRounds(hashRounds) {}

    void Handle(const Request& request, const Transport::Respond& respond);
    /// The account of the bearer token.
    std::optional<Account> Caller(const Request& request) const;

private:
    // Takes the callback instead of returning a Response as SignIn does, which lets the reply be
    // given after the call has returned.
    void Register(const Incoming& body, const Transport::Respond& respond);
    void Login(const Incoming& body, const Transport::Respond& respond);
    Response SignIn(const Account& account);
    Response Transact(const std::function<Response()>& handle);

    std::optional<Response> OpenRoute(const Request& request);
    std::string AccountRoute(const Request& request);
    Outgoing Ping() const;
    Outgoing Bootstrap(const Account& caller) const;

    World& _world;
    Transport& _transport;
    int _hashRounds;
};

Response RefusalResponse(const Refusal& refusal);

} // namespace local_service
