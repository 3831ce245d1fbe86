#pragma once

#include "engine/object.h"
#include "ui/lobby/cards/card_session.h"
#include "ui/shell/lobby_services.h"

#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

struct CardsViewState;

/// The workshop's first step: parts, colours and the placement of the face. It is a cheap view of the
/// session, made for one build; its buttons keep copies of it.
class CardEditor {
public:
    /// `cards` must hold a draft.
    CardEditor(const LobbyServices& game, CardsViewState& cards, CardWorkshopSession& session);

    void BuildV531PcAvatarCreationWorkshopEditor(eng::Object& panel) const;

private:
    void BuildHeader(eng::Object& root) const;
    void BuildTabs(eng::Object& root) const;
    void BuildPartGrid(eng::Object& root) const;
    void BuildPartTile(eng::Object& box, int tile, const std::string& token) const;
    void BuildFaceBar(eng::Object& root) const;
    void BuildColorDock(eng::Object& root) const;
    void BuildFooter(eng::Object& root) const;

    std::vector<std::string> PoolOf(AvatarPart type) const;
    bool IsSingleChannelSkin() const;
    void Preview(std::string_view reaction = {}) const;
    void Randomize() const;
    void SelectMainTab(EditorTab tab, AvatarPart defaultType) const;
    void SelectPart(const std::string& token) const;
    void SelectColor(const eng::Color& color) const;

    LobbyServices _game;
    CardsViewState& _cards;
    CardWorkshopSession& _session;
    AvatarCardRef _draft;
};

} // namespace lumivex
