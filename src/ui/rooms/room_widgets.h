#pragma once
#include "content/game_mode.h"
#include "content/occupation.h"
#include "ui/widgets/builders.h"

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// The widgets that several room screens share. Texts of other players may be passed as they are: nothing
/// here reads tags.
namespace lumivex {

class ModalShell;
struct MapLevelRecord;

namespace room_style {

inline constexpr eng::Color kBronze{0.52f, 0.42f, 0.26f, 0.8f};
inline constexpr eng::Color kWell{0.07f, 0.08f, 0.1f, 0.9f};
inline constexpr eng::Color kRowEven{0.13f, 0.15f, 0.18f, 0.92f}, kRowOdd{0.1f, 0.11f, 0.14f, 0.92f};
inline constexpr eng::Color kRowEmpty{0.08f, 0.09f, 0.11f, 0.7f};
inline constexpr eng::Color kShade{0.03f, 0.04f, 0.06f, 0.8f};
/// The outline of the chosen map or stage.
inline constexpr eng::Color kChosen{1, 0.88f, 0.28f, 1};

inline constexpr std::string_view kBackIcon = "ui/skinf/skin_button_icon_back.tga";
inline constexpr std::string_view kEnterIcon = "ui/skinf/skin_button_icon_enter.tga";
inline constexpr std::string_view kStartIcon = "ui/skinf/skin_button_icon_start.tga";
inline constexpr std::string_view kNewRoomIcon = "ui/skinf/skin_button_icon_newroom.tga";
inline constexpr std::string_view kSetupIcon = "ui/skinf/skin_menu_2_setup.tga";
inline constexpr std::string_view kHostIcon = "ui/skinf/skin_room_icon_host.tga";
inline constexpr std::string_view kWatchIcon = "ui/skinf/skin_button_icon_camera.tga";
/// The invite icon, or the friend icon where that is missing.
std::string_view InviteIcon();

/// The two rows of buttons below the slots of a party or squad.
inline constexpr Anchors::Span kSquadUpperButtons{0.128f, 0.215f}, kSquadLowerButtons{0.016f, 0.116f};

} // namespace room_style

/// An empty area.
eng::Object* AddRoomArea(std::string_view name, eng::Object* parent, const Anchors& at);
/// A dark card with a thin bronze outline.
eng::Object* AddRoomWell(std::string_view name, eng::Object* parent, const Anchors& at);
/// A label that shades its ink as `SetTextColor` does, shrinks down to size 8 unless told otherwise, and
/// never leaves its area.
eng::Ref<eng::Text> AddRoomLabel(std::string_view name, eng::Object* parent, std::string_view text,
                                 const LabelStyle& style);
eng::Ref<eng::Text> AddRoomBanner(eng::Object* parent, std::string_view title, const Anchors& at);
/// The card that fills the right panel, with its title at the top center. The content ends at height 0.9.
eng::Object* AddRoomViewRoot(std::string_view name, eng::Object& panel, std::string_view title,
                             const eng::Color& outline = ColGold, const eng::Color& titleInk = ColGold);
/// A button whose label shrinks to fit.
LabeledButton AddRoomButton(std::string_view name, eng::Object* parent, std::string_view text,
                            ButtonStyle style, std::function<void()> onClick);
/// An input that stores each edit in `draft`, which must outlive it.
eng::Ref<eng::InputField> AddRoomInput(std::string_view name, eng::Object* parent, const Anchors& at,
                                       std::string_view placeholder, std::string& draft, bool masked = false);
/// Cell `index` of `count` equal cells side by side within `area`.
Anchors RoomRailCell(const Anchors& area, int index, int count, float gap);

// Modes and maps

struct ModeMedallion {
    Anchors At;
    GameMode EngineMode = GameMode::TeamBattle;
    std::string_view Ribbon;
    bool Active = false;
    bool PlaysCue = true;
};
void BuildRoundPlaygameModeMedallion(std::string_view name, eng::Object* parent,
                                     const ModeMedallion& medallion, std::function<void()> onClick);

/// Each is none when its art is missing.
eng::Ref<eng::Sprite> MapPreviewSprite(const MapLevelRecord* map);
eng::Ref<eng::Sprite> RandomMapSprite();
eng::Ref<eng::Sprite> ParkIconSprite();

struct RoomPoster {
    Anchors At;
    eng::Ref<eng::Sprite> Art;
    float Aspect = 1;
    std::string_view Caption;
    float ShadeHeight = 0.27f;
    eng::Color Outline = room_style::kBronze;
};
/// An image with a caption on a shade along its bottom.
eng::Object* AddRoomPoster(std::string_view name, eng::Object* parent, const RoomPoster& poster);

// Waiting rooms

struct RoomSeat {
    lumivex::Occupation Occupation = lumivex::Occupation::Guardian;
    std::string Name;
    bool Ready = false;
    bool IsLocal = false; ///< written in gold
    bool IsHost = false;
    float Right = 1; ///< where the content ends
};
/// Puts class badge, name, ready badge and the host's crown on a seat's plate.
void FillRoomSeat(eng::Object* plate, const RoomSeat& seat);
/// The plate of slot 0 to 7 of a party or squad. Slot 0 is the player's own and is highlighted instead.
eng::Object* AddSquadSlot(std::string_view name, eng::Object* list, int index, const eng::Color& fill);
/// Green when ready, orange when not.
void AddReadyToggle(std::string_view name, eng::Object* parent, const Anchors& at, bool ready,
                    std::function<void()> onClick);

struct RoomChatBox {
    Anchors At;
    std::string_view Name, InputName, SendName, Placeholder;
    std::size_t ShownLines = 0;
    float InputHeight = 0.2f; ///< as a fraction of the whole
};
/// The last lines of the log above an input bar.
void AddRoomChat(eng::Object* parent, const RoomChatBox& box, const std::vector<std::string>& log,
                 std::string& draft, std::function<void()> onSend);

// Lists of rooms

struct RoomColumn {
    std::string_view Title;
    float From, To;
    eng::Align Align = eng::Align::MiddleCenter;
};
struct RoomCell {
    std::string Text;
    eng::Color Ink;
};
void AddRoomTableHeader(std::string_view name, eng::Object* table, const Anchors& at,
                        std::span<const RoomColumn> columns);
struct RoomTableRow {
    Anchors At;
    int Index = 0;
    bool Selected = false;
    std::vector<RoomCell> Cells; ///< one for each column; none leaves an empty plate without an action
};
void AddRoomTableRow(std::string_view name, eng::Object* table, std::span<const RoomColumn> columns,
                     const RoomTableRow& row, std::function<void()> onClick);

/// Asks for the password of a locked room. The dialog is closed before `enter` runs.
void OpenRoomPasswordModal(ModalShell& modals, std::string_view roomName,
                           std::function<void(std::string)> enter);

} // namespace lumivex
