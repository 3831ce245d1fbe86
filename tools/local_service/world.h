/*
 * Wires the service's features together: one struct owns the database, the clock and the content
 * folder and passes them, with earlier features, to the constructors of the later ones.
 */
#pragma once

#include "tools/local_service/accounts.h"
#include "tools/local_service/auction.h"
#include "tools/local_service/clock.h"
#include "tools/local_service/content_folder.h"
#include "tools/local_service/database.h"
#include "tools/local_service/gifts.h"
#include "tools/local_service/last_replies.h"
#include "tools/local_service/lobby.h"
#include "tools/local_service/profiles.h"
#include "tools/local_service/room_directory.h"
#include "tools/local_service/seed.h"
#include "tools/local_service/service.h"

namespace local_service {

/// All state of the service, each feature after those it uses. It belongs to the transport's thread.
struct World {
    explicit World(const Options& options) : database(options.databaseFile), content(options.contentFolder) {}

    // Members are built from top to bottom, whatever the order in the constructor's list, and
    // destroyed in reverse. One moved above something it is given would receive it before it is
    // built.
    const Seed seed = BuiltInSeed();
    Clock clock;
    Database database;
    ContentFolder content;
    Accounts accounts{database};
    Profiles profiles{database, seed.rankRows};
    RoomDirectory rooms{clock};
    Lobby lobby{clock, profiles, rooms};
    Gifts gifts{database, clock, seed, lobby};
    Auction auction{database, clock, profiles, gifts};
    LastReplies lastReplies{database, auction, gifts};
};

} // namespace local_service
