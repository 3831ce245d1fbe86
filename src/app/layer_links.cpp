#include "app/layer_links.h"

#include "avatar/card_portraits.h"
#include "content/data_manager.h"
#include "progression/game_systems.h"

namespace lumivex {

void LayerLinks::wake() {
    // Portraits are drawn from both the archives and the player's own cards.
    _links.push_back(LumivexDataManager::Instance()->CachesFlushed.subscribe(InvalidateCardPortraitCache));
    _links.push_back(LumivexGameSystems::Instance()->CardsChanged.subscribe(InvalidateCardPortraitCache));
}

} // namespace lumivex
