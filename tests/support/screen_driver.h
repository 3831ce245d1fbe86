#pragma once

#include "engine/object.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// Operates the interface as a player does, by touches and typed text, and reads what it shows.
///
/// A path names an ACTIVE object anywhere below the canvas; "PartRow_7/Next" is a "Next" somewhere below
/// "PartRow_7". It is looked up anew by every call, so rebuilds don't matter. What a player could not do
/// throws `std::runtime_error` with the reason, which ends the test.
class ScreenDriver {
public:
    /// Frames of 1/60 s each, as fast as they go.
    static void run(float seconds);
    /// Frames in real time until the condition holds; use it while a reply is due. False after the limit.
    [[nodiscard]] static bool runUntil(const std::function<bool()>& condition, double limitSeconds = 20);

    /// None when it is missing or hidden. Of several, the one in the open dialog, else the first.
    static eng::Ref<eng::Object> find(std::string_view path);
    static bool shown(std::string_view path) { return find(path) != nullptr; }
    /// The value of an input, else all texts at and below the object, joined by line breaks.
    static std::string text(std::string_view path);
    /// Whether any active text contains this.
    static bool showsText(std::string_view part);
    /// The newest toast, or empty while none is shown.
    static std::string toast();

    /// Scrolls its list to it, checks that nothing covers it, then presses and releases.
    static void tap(std::string_view path);
    /// The second tap hits whatever is there by then.
    static void tapTwice(std::string_view path);
    static void tapAt(const glm::vec2& pixel);
    /// The same for the first widget whose text contains this.
    static void tapText(std::string_view part);
    /// Taps an input and replaces its text. The input keeps the focus.
    static void type(std::string_view path, std::string_view typed);
    static void pressReturn();
    /// By pixels, +y up.
    static void drag(std::string_view path, const glm::vec2& delta);
    static void dragTo(std::string_view path, std::string_view targetPath);
    /// A finger that stays down until `release`. Returns its position in pixels.
    static glm::vec2 press(std::string_view path);
    static void release(const glm::vec2& pixel);

    /// What looks broken among the widgets that can be seen, one line each: white boxes in place of missing
    /// sprites, texts that are cut or spill out of their rectangle, and texts that overlap.
    static std::vector<std::string> visualFaults();
};
