#pragma once

#include "ui/lobby/workshop/workshop_types.h"

namespace lumivex {

/// Drills the sockets of an avatar card, embeds, removes and compounds gems, and passes them on to another
/// card.
class GemInlayPanel {
public:
    explicit GemInlayPanel(MobileUIManager& ui) : _ui(ui) {}

    void BuildPcAvatarCardGemInlayPanel(const LobbyServices& game, eng::Object& parent);

private:
    enum class View { Inlay, Inherit };

    void BuildInlayView(const LobbyServices& game, eng::Object* frame, const AvatarCardDefinition* target);
    void BuildSocket(const LobbyServices& game, eng::Object* altar, int socket);
    void BuildInheritView(const LobbyServices& game, eng::Object* frame, const CardList& cards);
    void BuildMaterialStrip(const LobbyServices& game, eng::Object& parent, const CardList& cards);
    void BuildGemBag(const LobbyServices& game, eng::Object& parent);
    void CycleSource(const CardList& cards);

    MobileUIManager& _ui;
    int _target = -1; ///< the sid of the card on show
    View _view = View::Inlay;
    int _socket = 0;
    int _bagColor = 0, _bagLevel = 1;
};

} // namespace lumivex
