#pragma once
#include "engine/task.h"
#include "ui/rooms/expedition_state.h"
#include "ui/rooms/squad_browser.h"

#include <string>

namespace lumivex {

class Invites;
class RoomContext;

/// The lobby of the boss raid: the stage screen, the list of squads and the squad's own room.
class Expedition {
public:
    Expedition(RoomContext& context, Invites& invites);

    void BuildV510VienChinhBossOnlyView(eng::Object& panel);
    /// Shows the squad's room at once; without the service's answer it stays a local squad.
    eng::Routine CreateSquad(std::string password, bool announce);

private:
    void BuildStageScreen(eng::Object* root);
    void BuildCoopRoom(eng::Object* root);
    void BuildSlots(eng::Object* list);
    void BuildCoopButtons(eng::Object* list);

    void Show(ExpeditionView view);
    void OpenBossMastery();
    bool IsLocked() const;
    void SendChat();
    void ToggleLock();
    void Leave();
    void StartRaid();

    RoomContext& _context;
    ExpeditionState& _state;
    Invites& _invites;
    SquadBrowser _browser;
    std::string _chatDraft;
};

} // namespace lumivex
