#pragma once

#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "engine/text.h"
#include "engine/ui_widgets.h"
#include "progression/game_systems.h"
#include "progression/weapons/arsenal.h"
#include "tests/support/game_fixture.h"
#include "ui/lobby/lobby_state.h"

#include <gmock/gmock.h>

#include <string>

/// A new guardian in the lobby. His bag holds three equipped starters and three spare weapons.
class ItemScreenTest : public GameTest {
protected:
    static constexpr int kFirstSpare = 3;

    void SetUp() override { enterLobby(); }

    static lumivex::LumivexGameSystems& player() { return *lumivex::LumivexGameSystems::Instance(); }
    static lumivex::LumivexBattleController& battle() {
        return *lumivex::LumivexBattleController::Instance();
    }
    static std::vector<lumivex::AvatarCardRef>& cardCatalog() {
        return lumivex::LumivexDataManager::Instance()->Cards().AvatarCards;
    }
    static lumivex::WeaponRef weapon(int index) { return player().WeaponInventory.at(index); }
    static const std::string& idInSlot(int slot) {
        return player().EquippedWeaponInstanceIds[lumivex::Occupation::Guardian][slot];
    }

    /// Sets a field as a change from the service would, with a rebuild.
    static void change(int& field, int value) {
        field = value;
        player().NotifyChanged();
    }
    /// Taps and returns the gold that it cost.
    static int goldSpentBy(std::string_view path) {
        const int before = player().LocalGold;
        tap(path);
        return before - player().LocalGold;
    }
    /// The first number in a widget's text, without its thousands separators.
    static int numberIn(std::string_view path) {
        const std::string digits = eng::replaceAll(text(path), ",", "");
        return std::stoi(digits.substr(digits.find_first_of("0123456789")));
    }
    static bool usable(std::string_view path) { return find(path)->get<eng::Button>()->usable(); }
};
