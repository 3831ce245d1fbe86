#pragma once
#include "engine/task.h"

#include <memory>

namespace lumivex {

class RoomContext;
struct PracticeState;
struct V508PracticeRoomModel;

/// The form that creates a practice room or changes the active one. It is part of the right panel, drawn over
/// the browser or the waiting room, and all its state is `PracticeState::Draft`.
class RoomSetup {
public:
    explicit RoomSetup(RoomContext& context);

    void BuildV508CreateOrEditRoomModalOverlay(eng::Object& panel);
    /// Makes the room on the cloud service or the socket server. On any failure it stays a local room.
    eng::Routine Publish(std::shared_ptr<V508PracticeRoomModel> room);

    int CreatedRoomCount = 0;

private:
    void BuildFields(eng::Object* card);
    void BuildModes(eng::Object* card);
    void BuildMaps(eng::Object* card);
    void AddMapCard(eng::Object* tray, int slot, int mapIndex);

    void Confirm();
    void ApplyDraft(V508PracticeRoomModel& room) const;
    void Edit(V508PracticeRoomModel& room);
    void Create();

    RoomContext& _context;
    PracticeState& _practice;
};

} // namespace lumivex
