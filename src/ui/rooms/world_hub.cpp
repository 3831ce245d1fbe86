/*
 * Builds the hub panel and carries out what each of its islands opens. One constant table drives
 * it: a row holds the title, logo, colour, two layouts and a member function of the hub. The
 * artwork that can be loaded decides which layout applies, and each row then becomes a touch area
 * and a title plate that run the same action. Apart from the park, the actions first bring the
 * shared room state in line with their mode and then show the view or the queue, so that order
 * must stay.
 */
#include "ui/rooms/world_hub.h"

#include "battle/battle_controller.h"
#include "engine/ui_layout.h"
#include "net/account/room_operations.h"
#include "net/network_manager.h"
#include "ui/backdrop/dynamic_backdrop.h"
#include "ui/mode_icons.h"
#include "ui/rooms/match_queue.h"
#include "ui/rooms/room_context.h"
#include "ui/rooms/room_widgets.h"
#include "ui/rooms/zombie_view.h"
#include "ui/routes/lobby.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/sprites/art_sheets.h"
#include "ui/sprites/circular_hud.h"
#include "ui/sprites/ui_art.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>

namespace lumivex {

using namespace eng;

namespace {

constexpr int kLobbyBackdropScene = 2;

// Both are fractions of the island box in the order X0, Y0, X1, Y1, with Y growing upwards. They
// fit one artwork only, so new art needs new numbers here.
struct HotspotLayout {
    Anchors Island, Plate;
};
struct Hotspot {
    std::string_view Name, Title;
    GameMode LogoMode;
    Color Accent;
    HotspotLayout OnCleanArt, OnOtherArt;
    // Bound to a hub only when tapped, which lets the table stay constant and free of any
    // instance.
    void (WorldHub::*Open)();
};
/// In the order of the island slices 1 to 5.
constexpr Hotspot kHotspots[] = {
    {.Name = "Practice",
     .Title = "Tập Luyện",
     .LogoMode = GameMode::Any,
     .Accent = {0.62f, 1, 0.72f},
     .OnCleanArt = {{0.068f, 0.455f, 0.36f, 0.722f}, {0.085f, 0.738f, 0.315f, 0.808f}},
     .OnOtherArt = {{0.134f, 0.516f, 0.347f, 0.838f}, {0.112f, 0.505f, 0.32f, 0.573f}},
     .Open = &WorldHub::OpenPractice},
    {.Name = "Expedition",
     .Title = "Viễn Chinh",
     .LogoMode = GameMode::BossRaid,
     .Accent = {0.52f, 0.94f, 1},
     .OnCleanArt = {{0.625f, 0.482f, 0.918f, 0.74f}, {0.66f, 0.756f, 0.895f, 0.826f}},
     .OnOtherArt = {{0.653f, 0.512f, 0.863f, 0.84f}, {0.68f, 0.505f, 0.888f, 0.573f}},
     .Open = &WorldHub::OpenExpedition},
    {.Name = "Battlefield",
     .Title = "Chiến Trường",
     .LogoMode = GameMode::TeamBattle,
     .Accent = {1, 0.9f, 0.42f},
     .OnCleanArt = {{0.335f, 0.192f, 0.665f, 0.562f}, {0.38f, 0.104f, 0.62f, 0.174f}},
     .OnOtherArt = {{0.389f, 0.248f, 0.611f, 0.587f}, {0.395f, 0.168f, 0.605f, 0.238f}},
     .Open = &WorldHub::OpenBattlefield},
    {.Name = "Park",
     .Title = "Công Viên",
     .LogoMode = GameMode::Park,
     .Accent = {1, 0.86f, 0.96f},
     .OnCleanArt = {{0.035f, 0.104f, 0.36f, 0.448f}, {0.075f, 0.016f, 0.305f, 0.086f}},
     .OnOtherArt = {{0.164f, 0.223f, 0.376f, 0.54f}, {0.166f, 0.145f, 0.374f, 0.215f}},
     .Open = &WorldHub::OpenPark},
    {.Name = "Zombie",
     .Title = "Lạc Viên",
     .LogoMode = GameMode::Zombie,
     .Accent = {0.68f, 1, 0.44f},
     .OnCleanArt = {{0.625f, 0.104f, 0.94f, 0.47f}, {0.675f, 0.016f, 0.905f, 0.086f}},
     .OnOtherArt = {{0.626f, 0.207f, 0.842f, 0.551f}, {0.63f, 0.14f, 0.838f, 0.21f}},
     .Open = &WorldHub::OpenZombies},
};

// The aspect is given up so that the picture fills `at` exactly. Otherwise it could shrink inside
// its anchors, and the hotspots, which are fractions of the same box, would no longer lie on the
// painted islands.
void AddIslandImage(std::string_view name, Object* box, Sprite* art, const Anchors& at) {
    AddIcon(name, box, art, at)->setKeepsAspect(false);
}

/// Adds the best artwork there is. True for the clean artwork, whose islands have their own positions.
bool AddIslands(Object* box) {
    if (const SpriteRef clean = LoadV508UiSprite("ui_v542_lumivex_6islands_clean")) {
        AddIslandImage("SkyIslands", box, clean, {0.02f, 0.085f, 0.98f, 0.965f});
        return true;
    }
    if (const SpriteRef connected = LoadV508UiSprite("ui_v513_lumivex_connected_islands")) {
        AddIslandImage("SkyIslands", box, connected, {});
    } else if (const auto slices = GetV525SlicedSkyIslandSprites(); slices.size() > std::size(kHotspots)) {
        // The size check asks for more than five sprites, so at least six: slice 0 is the castle,
        // and `slices[i + 1]` ends at index 5.
        AddIslandImage("IslandCastle", box, slices[0], {0.374f, 0.548f, 0.626f, 0.928f});
        // Each slice is drawn at the very rectangle that later takes its taps, so the table's
        // order must follow that of the slices.
        for (std::size_t i = 0; i < std::size(kHotspots); ++i)
            AddIslandImage("Island" + std::string(kHotspots[i].Name), box, slices[i + 1],
                           kHotspots[i].OnOtherArt.Island);
    } else {
        AddIslandImage(
            "SkyIslands", box,
            FirstUiArt({"ui_v512_lumivex_5islands", "ui_v511_lumivex_4islands", "ui_v510_lumivex_4islands"}),
            {});
    }
    return false;
}

// The smallest rectangle around island and plate, including the gap between them. For "Practice"
// on the clean artwork, the island ends at 0.722 and the plate starts at 0.738; the result is
// 0.068, 0.455, 0.36, 0.808.
Anchors BoundsOf(const HotspotLayout& layout) {
    return {std::min(layout.Island.X0, layout.Plate.X0), std::min(layout.Island.Y0, layout.Plate.Y0),
            std::max(layout.Island.X1, layout.Plate.X1), std::max(layout.Island.Y1, layout.Plate.Y1)};
}

// The banner factory hands its text back through `title`, which is then restyled here. The plate
// is returned so that the caller can make it tappable.
Ref<Image> AddTitlePlate(Object* box, const Hotspot& hotspot, const Anchors& at) {
    Ref<Text> title;
    const Ref<Image> plate =
        CreateV508HeaderCrestBanner("HubPlate_" + std::string(hotspot.Name), box, hotspot.Title, 15, title);
    SetAnchors(plate, at);
    title->setBestFit(8, 15);
    title->setOverflowsDown(false);
    SetTextColor(title, hotspot.Accent);
    // The park takes its icon from a function of its own; the other modes resolve theirs from the
    // loaded content.
    const Ref<Sprite> logo = hotspot.LogoMode == GameMode::Park
                                 ? ParkIconSprite()
                                 : ResolveCoreModeIconSprite(RoomContext::Content(), hotspot.LogoMode);
    // Without a logo the title keeps the place that the banner gave it, and no empty medallion
    // appears.
    if (!logo) return plate;
    // The title now starts at 0.27, exactly where the medallion ends. The medallion sticks out of
    // the plate by a tenth of its height above and below.
    SetAnchors(title, {0.27f, 0.1f, 0.93f, 0.9f});
    Object* medallion = AddRoomArea("LogoMedallion", &plate->object(), {-0.01f, -0.1f, 0.27f, 1.1f});
    AddIcon("Disc", medallion, GetV48MinimapCircleMaskSprite(), {0.04f, 0.04f, 0.96f, 0.96f})
        ->setColor({0.12f, 0.13f, 0.18f, 0.98f});
    AddIcon("Logo", medallion, logo, {0.16f, 0.16f, 0.84f, 0.84f});
    AddIcon("GoldRim", medallion, GetV48GoldenOrbRimBezelSprite(), {});
    return plate;
}

} // namespace

void SelectRandomPvpMatchmakingMap() {
    const std::vector<int> candidates = GetPvpMapIndices(RoomContext::Content());
    // The check also keeps an empty list away from the random draw.
    if (!candidates.empty()) RoomContext::SelectOfficialMatchOfMap(DrawRandomMap(candidates));
}

void WorldHub::Build(Object& panel) {
    if (auto* backdrop = ChibiDynamicBackdropController::Instance())
        backdrop->SetBackdropScene(true, kLobbyBackdropScene);
    Object* root = AddRoomArea("WorldHubRoot", &panel, {});
    // Two nested areas are needed: the frame sets the space available, and the box inside is
    // resized by its fitter.
    Object* box =
        AddRoomArea("IslandBox", AddRoomArea("IslandFrame", root, {0.005f, 0.01f, 0.995f, 0.945f}), {});
    // Keeps the box at 4:3 whatever the panel's shape, so one set of fractions serves all screens.
    // A frame of 2000 by 1000 gives a box of about 1333 by 1000.
    box->add<AspectFitter>(AspectFitter::Mode::FitInParent, 4.0f / 3);
    const bool clean = AddIslands(box);

    for (const Hotspot& hotspot : kHotspots) {
        const HotspotLayout& layout = clean ? hotspot.OnCleanArt : hotspot.OnOtherArt;
        // Captures the hub by pointer, so the hub must outlive the widgets built here.
        const auto open = [this, action = hotspot.Open] {
            PlayUiClick();
            (this->*action)();
        };
        // Covers the plate too, so a tap in the gap between island and plate also counts.
        MakeTappable(*AddTouchArea("HubHotspot_" + std::string(hotspot.Name), box, BoundsOf(layout)), open,
                     Button::Transition::None);
        MakeTappable(*AddTitlePlate(box, hotspot, layout.Plate), open);
    }
    // Hangs on the root rather than the box, so it keeps its corner of the panel when the box
    // narrows to 4:3.
    AddActionButton(
        "BtnQuickMatch", root, "Tìm nhanh",
        {.At = {0.822f, 0.92f, 0.986f, 0.992f}, .Icon = room_style::kStartIcon, .Subject = "queue"},
        [this] { StartQuickMatch(); });
}

void WorldHub::OpenPractice() {
    PracticeState& practice = _context.Rooms.Practice;
    practice.CreateRoomModalOpen = false;
    // The room list is fetched only when the browser is about to show it; a player already in a
    // room goes straight back there.
    if (auto* network = LumivexNetworkManager::Instance(); network && !practice.ActiveRoom)
        network->Rooms().RefreshLobbyRoomsAsync();
    _context.Show(practice.ActiveRoom ? ArenaView::PracticeRoom : ArenaView::PracticeBrowser);
}

void WorldHub::OpenExpedition() {
    RoomState& rooms = _context.Rooms;
    MatchSetup& setup = RoomContext::Setup();
    RoomContext::UseDefaultRoomSize();
    setup.SelectedGameMode = GameMode::BossRaid;
    setup.SelectedMatchmakingQueueMode = QueueMode::BossRaid;
    RoomContext::KeepSelectedMapWithin(GetMapIndicesForCoreMode(RoomContext::Content(), GameMode::BossRaid));
    // A player waiting in a co-op room returns to it with the ready state intact. Anyone else
    // starts at the stages and is not ready.
    if (rooms.Expedition.View != ExpeditionView::CoopRoom) {
        rooms.Expedition.View = ExpeditionView::Stages;
        rooms.LocalRoomReady = false;
    }
    _context.Show(ArenaView::Expedition);
}

void WorldHub::OpenBattlefield() {
    RoomState& rooms = _context.Rooms;
    // Must come before the party is joined below, because leaving also leaves the party. It is
    // silent since `Show` follows and a rebuild in between would be wasted.
    if (rooms.Practice.ActiveRoom || rooms.Expedition.View == ExpeditionView::CoopRoom)
        LeaveAllLobbyWaitingRoomsAndDisconnect(true);
    RoomContext::UseDefaultRoomSize();
    // A reference into the shared setup, so the assignment below changes the selection itself. A
    // team mode chosen earlier survives; any other mode becomes `TeamBattle`.
    GameMode& mode = RoomContext::Setup().SelectedGameMode;
    if (!QueueModeOfTeamMode(mode)) mode = GameMode::TeamBattle;
    RoomContext::KeepSelectedMapWithin(GetMapIndicesForCoreMode(RoomContext::Content(), mode));
    // The exchange marks the party as joined and yields the former value. Only a fresh join clears
    // the ready state, so coming back to the party keeps it.
    if (!std::exchange(rooms.Party.Joined, true)) rooms.LocalRoomReady = false;
    _context.Show(ArenaView::Party);
    RefreshLobbyHeader();
}

void WorldHub::OpenPark() { _context.Show(ArenaView::ParkBrowser); }

void WorldHub::OpenZombies() {
    RoomContext::UseDefaultRoomSize();
    // Sets mode, sub-mode and map before the view is shown.
    _zombies.Enter();
    _context.Show(ArenaView::Zombie);
}

void WorldHub::StartQuickMatch() {
    PlayCue(&MobileSoundSynthesizer::PlayBattleReady);
    RoomContext::UseDefaultRoomSize();
    // The queue mode and the map are set before the dialog opens. If there are no candidates, the
    // earlier map stays and the dialog opens all the same.
    RoomContext::Setup().SelectedMatchmakingQueueMode = QueueMode::QuickMatch;
    SelectRandomPvpMatchmakingMap();
    _queue.OpenMatchmakingQueueModal();
}

} // namespace lumivex
