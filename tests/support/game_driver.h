#pragma once

#include "content/occupation.h"
#include "engine/texture.h"
#include "tests/support/screen_driver.h"
#include "tests/support/temp_folder.h"
#include "ui/mobile_ui_manager.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>

/// The whole game in this process, without a display and with an empty data folder. Frames are laid out at
/// 1366 x 768 but drawn only for a picture, which keeps them cheap.
class GameDriver : public ScreenDriver {
public:
    static constexpr int kWidth = 1366, kHeight = 768;
    /// Of the accounts that `enterLobby` registers.
    static constexpr std::string_view kPassword = "mat-khau";

    /// Starts the game on the login screen. A data folder that is named is used as it is, and stays.
    explicit GameDriver(const std::string& serviceUrl, const std::string& dataFolder = {});
    ~GameDriver();
    GameDriver(const GameDriver&) = delete;
    GameDriver& operator=(const GameDriver&) = delete;

    static lumivex::MobileUIManager& ui() { return *lumivex::MobileUIManager::Instance(); }
    static lumivex::ScreenState screen() { return ui().Screen(); }
    /// Ends the game and starts it again on the same data folder, up to the end of its patch check.
    static void restart();

    /// Fills the login form, taps register or sign in, and waits for the character screen.
    static void signIn(std::string_view account, bool registering);
    /// From the creation form: creates a character and goes on into the lobby.
    static void createCharacter(std::string_view name,
                                lumivex::Occupation occupation = lumivex::Occupation::Guardian);
    /// Registers an account, creates a character of the same name and waits in the lobby, its socket open.
    static void enterLobby(std::string_view account = "alice",
                           lumivex::Occupation occupation = lumivex::Occupation::Guardian);
    /// Gives the player every weapon, wing, pet and card, with levels and money.
    static void growAccount();

    /// Runs a frame that is drawn.
    void drawFrame() const;
    /// Draws one frame at this size and saves it as build/pictures/NAME.png. `inspect` runs at that size.
    eng::Bitmap drawPicture(const std::string& name, int width = kWidth, int height = kHeight,
                            const std::function<void()>& inspect = {});

private:
    std::optional<TempFolder> _data;
    std::function<void()> _drawCameras, _drawOverlays;
};
