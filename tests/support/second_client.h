#pragma once

#include "content/occupation.h"
#include "ui/shell/screen_state.h"

#include <atomic>
#include <string>
#include <string_view>
#include <vector>

/// A second real game, in a process of its own, since managers, scene and input exist once per process. The
/// test program starts itself again; the child keeps running frames in real time and ends with this object.
///
/// The calls are those of `GameDriver`. While one waits for its answer the first game's frames run on. What
/// fails in the child throws here, and an error that its engine swallowed fails the test at the end.
class SecondClient {
public:
    /// Name a data folder to start the game on it more than once.
    explicit SecondClient(const std::string& serviceUrl, const std::string& dataFolder = {});
    ~SecondClient();
    SecondClient(const SecondClient&) = delete;
    SecondClient& operator=(const SecondClient&) = delete;

    /// Ends the process with SIGKILL. From any thread; a call that waits for its answer throws.
    void kill();

    void enterLobby(const std::string& account,
                    lumivex::Occupation occupation = lumivex::Occupation::Guardian) {
        Ask({"enterLobby", account, std::to_string(lumivex::NumberOf(occupation))});
    }
    void tap(const std::string& path) { Ask({"tap", path}); }
    void tapText(const std::string& part) { Ask({"tapText", part}); }
    void type(const std::string& path, const std::string& typed) { Ask({"type", path, typed}); }
    void drawPicture(const std::string& name) { Ask({"picture", name}); }
    std::string text(const std::string& path) { return Ask({"text", path}); }
    std::string toast() { return Ask({"toast"}); }
    bool shown(const std::string& path) { return Ask({"shown", path}) == "1"; }
    bool showsText(const std::string& part) { return Ask({"showsText", part}) == "1"; }
    lumivex::ScreenState screen() { return static_cast<lumivex::ScreenState>(std::stoi(Ask({"screen"}))); }

    /// A function of the test program that the child can run on its own game. Offer it in a static
    /// initializer, so that both processes know it.
    using Script = std::string (*)(const std::vector<std::string>& arguments);
    static bool offer(const std::string& name, Script script);
    std::string call(const std::string& name, std::vector<std::string> arguments);
    /// The same on this process's own game.
    static std::string callHere(const std::string& name, const std::vector<std::string>& arguments);

private:
    std::string Ask(const std::vector<std::string>& command);

    int _process = -1;
    int _socket = -1;
    std::atomic<bool> _killed = false;
};
