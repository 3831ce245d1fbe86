#pragma once

#include "engine/ui.h"

namespace lumivex {

class LumivexGameSystems;
class MobileUIManager;
struct MatchSetup;

/// The bar across the top of the lobby: the character, the currencies, nine shortcuts and the exit.
class LobbyHeader {
public:
    explicit LobbyHeader(MobileUIManager& ui) : _ui(ui) {}

    void Build(eng::Object& panel);
    void Refresh(LumivexGameSystems& systems, const MatchSetup& setup);
    void OpenConfirmReturnToClassSelectModal();

private:
    void BuildCharacter(eng::Object& header);
    void BuildCurrencies(eng::Object& header);
    void Exit();

    MobileUIManager& _ui;
    eng::Ref<eng::Text> _hdrPlayerName, _hdrRankLabel, _hdrPowerTxt, _hdrGoldTxt, _hdrTemTxt, _hdrStarTxt;
    eng::Ref<eng::Image> _hdrRankIcon, _hdrClassIcon, _hdrVipCrownImg;
};

} // namespace lumivex
