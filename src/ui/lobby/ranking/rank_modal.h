#pragma once

#include "engine/object.h"
#include "engine/texture.h"

namespace lumivex {

class LumivexGameSystems;
class MobileUIManager;

/// The insignia of a military rank; a tier outside the ladder counts as the nearest.
eng::Ref<eng::Sprite> LoadRankInsignia(int tier);

/// The player's military rank with the daily salary, above the ladder of all ranks.
class RankModal {
public:
    explicit RankModal(MobileUIManager& ui) : _ui(ui) {}

    void OpenMilitaryRankModal();
    bool IsOpen() const { return _open; }

private:
    void BuildCurrentRank(eng::Object& panel, LumivexGameSystems& player);
    void ClaimSalary(LumivexGameSystems& player);

    MobileUIManager& _ui;
    bool _open = false;
};

} // namespace lumivex
