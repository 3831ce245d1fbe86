/*
 * Joins network code and battle through hooks, so that neither has to look up the other. The
 * network side gets a function that reads the battle's current choices whenever it is called, and
 * the battle gets a pointer to the online service's room.
 */
#include "app/network_links.h"

#include "battle/battle_controller.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "net/cloud/live_room.h"
#include "net/cloud_service.h"
#include "net/net_outside.h"

#include <cstddef>
#include <optional>

namespace lumivex {
namespace {

std::optional<BattleSelection> SelectionOfBattle() {
    const LumivexBattleController* const battle = LumivexBattleController::Instance();
    // Without a battle controller the answer is empty, which differs from a battle with nothing
    // selected.
    if (!battle) return std::nullopt;
    const BattleState& state = battle->State();
    BattleSelection selection{.SelectedOccupation = state.Setup->SelectedOccupation,
                              .SelectedAvatarCardIndex = state.Setup->SelectedAvatarCardIndex,
                              .PlayerMaxHp = state.Vitals->PlayerMaxHp,
                              .InBattle = state.Match->InBattle};
    for (std::size_t slot = 0; slot < selection.WeaponModelIds.size(); ++slot) {
        const std::string& modelId = state.Loadout->WeaponSlots[slot].ModelId;
        // An empty slot leaves its entry as it was initialised.
        if (!modelId.empty()) selection.WeaponModelIds[slot] = modelId;
    }
    return selection;
}

} // namespace

void LinkNetworkAndBattle(eng::Object&) {
    OutsideOfNet().Battle = SelectionOfBattle;
    // The room is handed over only if the battle controller exists by now, so this step has to
    // follow the one that adds it.
    if (LumivexBattleController* const battle = LumivexBattleController::Instance())
        battle->Outside().Room = &LumivexCloudOnlineService::EnsureExists().Room();
}

} // namespace lumivex
