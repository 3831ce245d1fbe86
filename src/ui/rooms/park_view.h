#pragma once
#include "engine/space.h"

#include <string>
#include <string_view>

namespace eng {
class Object;
}

namespace lumivex {

class RoomContext;
struct V512ParkChannelEntry;

struct ParkOccupancyLabel {
    std::string_view Text;
    eng::Color Ink;
};
ParkOccupancyLabel GetV512ParkStateLabel(int cur, int max);

std::string ParkRoomId(const V512ParkChannelEntry& park);
/// Puts a visit to the park into the battle controller.
void SelectPark(const V512ParkChannelEntry& park);

/// The social park's channel browser, and the dialog of its manager inside the park.
class ParkView {
public:
    explicit ParkView(RoomContext& context) : _context(context) {}

    void BuildV512CongVienParkBrowserView(eng::Object& panel);
    /// `autoPickOpen` takes the busiest channel that isn't full instead.
    void EnterV512SocialParkChannel(int channelIdx, bool autoPickOpen);
    void OpenV512ParkNpcDialogModal();

private:
    void BuildChannelList(eng::Object* root);
    void BuildButtons(eng::Object* root);

    RoomContext& _context;
    int _selected = 0;
};

} // namespace lumivex
