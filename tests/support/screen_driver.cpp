/*
 * Drives the running game as a player would, through touches and keys, and inspects what it shows.
 * A path or a text is looked up among the active objects below the root canvas; then a pixel is
 * sought at which a touch really reaches the object, scrolling its list if needed. Touches and
 * keys are followed by a frame, so that the game handles one input before the next arrives.
 * `visualFaults` sends no input: it walks the visible widgets and reports white boxes, cut texts
 * and overlaps.
 */
#include "tests/support/screen_driver.h"

#include "engine/clock.h"
#include "engine/input.h"
#include "engine/text.h"
#include "engine/ui_mesh.h"
#include "engine/ui_widgets.h"
#include "tests/support/run_until.h"
#include "ui/mobile_ui_manager.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/root_canvas.h"
#include "ui/shell/toast_stack.h"

#include <fmt/format.h>

#include <algorithm>
#include <limits>
#include <optional>
#include <stdexcept>
#include <unordered_map>

using namespace eng;

namespace {

constexpr float kFrameSeconds = 1 / 60.0f;

lumivex::MobileUIManager& Ui() {
    lumivex::MobileUIManager* ui = lumivex::MobileUIManager::Instance();
    if (!ui) throw std::runtime_error("the game is not running");
    return *ui;
}

// At most two ancestors are put in front, to tell widgets of the same name apart in messages: a
// label in a row of a list reads `list/row/label`.
std::string PathOf(const Object& object) {
    std::string path = object.name();
    Ref<Object> parent = object.parent();
    for (int depth = 0; parent && depth < 2; ++depth, parent = parent->parent())
        path = parent->name() + "/" + path;
    return path;
}

// The last name must be the object's own, and the others must occur among its ancestors in that
// order, with gaps allowed: `Shop/Buy` matches a `Buy` at any depth below `Shop`. Taking the
// nearest ancestor for each name is enough, since it leaves the most ancestors for the names still
// wanted.
bool Matches(const Object& object, const std::vector<std::string>& names) {
    if (object.name() != names.back()) return false;
    auto wanted = names.rbegin() + 1;
    for (Ref<Object> above = object.parent(); above && wanted != names.rend(); above = above->parent()) {
        if (above->name() == *wanted) ++wanted;
    }
    return wanted == names.rend();
}

/// Those of the open dialog come first.
std::vector<Ref<Object>> ActiveObjects(const std::function<bool(const Object&)>& wanted) {
    std::vector<Ref<Object>> found;
    Ui().Root().CanvasObject()->forSubtree([&](Object& object) {
        if (object.activeInHierarchy() && wanted(object)) found.emplace_back(&object);
    });
    // The partition is stable, so both groups keep the order of the walk and the first match stays
    // predictable.
    if (const Ref<Object> modal = Ui().Modals().Active())
        std::ranges::stable_partition(found,
                                      [&](const Ref<Object>& object) { return object->isBelow(modal); });
    return found;
}

std::vector<Ref<Object>> Named(std::string_view path) {
    const std::vector<std::string> names = split(path, '/');
    return ActiveObjects([&](const Object& object) { return Matches(object, names); });
}

std::vector<Ref<Object>> WithText(std::string_view part) {
    return ActiveObjects([&](const Object& object) {
        const Ref<Text> text = object.get<Text>();
        return text && text->enabled() && text->text().find(part) != std::string::npos;
    });
}

Ref<Object> Require(std::string_view path) {
    const Ref<Object> object = ScreenDriver::find(path);
    if (!object) throw std::runtime_error(fmt::format("\"{}\" is not shown", path));
    return object;
}

glm::vec2 LocalToPixel(const Object& object, const glm::vec2& local) {
    return worldToScreen(object.pointToWorld({local, 0}), object.rectangle()->canvas()->camera());
}

// The fraction counts from the rectangle's `x` and `y`: 0.15 of a width of 200 lies 30 units from
// that side.
glm::vec2 PixelOf(const Object& object, const glm::vec2& fraction = {0.5f, 0.5f}) {
    const Rect rect = object.rectangle()->rect();
    return LocalToPixel(object, {rect.x + rect.width * fraction.x, rect.y + rect.height * fraction.y});
}

/// A pixel at which a touch reaches the object and not a button that lies on it.
std::optional<glm::vec2> ReachablePixel(const Object& object) {
    // Nine points are tried, the centre first, since something else may cover only a part of the
    // object.
    for (const float y : {0.5f, 0.85f, 0.15f}) {
        for (const float x : {0.5f, 0.15f, 0.85f}) {
            const glm::vec2 pixel = PixelOf(object, {x, y});
            const Ref<Object> hit = objectAt(pixel);
            if (!hit) continue;
            const Ref<Button> button = hit->getInParents<Button>();
            // A touch on a button's label or icon goes to the button, so whatever lies inside the
            // button that was hit counts as reached.
            if (button && object.isBelow(&button->object())) return pixel;
            // Otherwise the hit must lie within the object. If the object is a button itself, a
            // hit that belongs to another button doesn't count, as that one would take the press.
            if (hit->isBelow(&object) && !(button && object.get<Button>())) return pixel;
        }
    }
    return std::nullopt;
}

std::optional<glm::vec2> ScrollAndReach(const Object& object) {
    constexpr int kScrollSteps = 60;
    std::optional<glm::vec2> pixel = ReachablePixel(object);
    const Ref<ScrollView> list = object.getInParents<ScrollView>();
    // The list moves only if the object can't be reached where it stands, and it isn't moved back.
    // The position goes from 1 down to 0: step 30 gives 0.5 and step 60 gives 0.
    for (int step = 0; !pixel && list && step <= kScrollSteps; ++step) {
        list->setPosition(1 - static_cast<float>(step) / kScrollSteps);
        forceLayout();
        pixel = ReachablePixel(object);
    }
    return pixel;
}

/// None when no touch reaches any of them.
std::optional<glm::vec2> PixelOfFirst(const std::vector<Ref<Object>>& candidates) {
    forceLayout();
    for (const Ref<Object>& object : candidates) {
        if (const std::optional<glm::vec2> pixel = ScrollAndReach(*object)) return pixel;
    }
    return std::nullopt;
}

/// A button that spends or destroys refuses a press until a player had time to see it.
bool IsRefused(const glm::vec2& pixel) {
    const Ref<Object> hit = objectAt(pixel);
    const Ref<Button> button = hit ? hit->getInParents<Button>() : nullptr;
    return button && !button->takesPress(pixel);
}

glm::vec2 PressOneOf(std::vector<Ref<Object>> (*search)(std::string_view), std::string_view description) {
    constexpr float kLongestLook = 2;
    // The search is repeated after each frame, since a frame may move or rebuild the widgets. A
    // refusing button is given two seconds of frames, about 120; after that the touch is sent
    // regardless.
    for (float waited = 0;; waited += kFrameSeconds) {
        const std::vector<Ref<Object>> candidates = search(description);
        if (candidates.empty()) throw std::runtime_error(fmt::format("\"{}\" is not shown", description));
        const std::optional<glm::vec2> pixel = PixelOfFirst(candidates);
        if (!pixel) {
            // What lies at the centre of the first candidate tells the reader of the message what
            // is in the way.
            const Ref<Object> hit = objectAt(PixelOf(*candidates.front()));
            throw std::runtime_error(
                fmt::format("a touch on \"{}\" hits {}", description, hit ? PathOf(*hit) : "nothing"));
        }
        if (waited < kLongestLook && IsRefused(*pixel)) {
            runFrame();
            continue;
        }
        // The finger is still down on return, so the caller has to end the touch with `release`,
        // there or elsewhere.
        feed::touch(0, TouchPhase::Began, *pixel);
        runFrame();
        return *pixel;
    }
}

// Moves in six steps with a frame for each, so that the game sees a movement and not a jump: 120
// pixels become 20 a frame. The last step already reaches `to`, so the release adds no movement.
void MoveAndRelease(const glm::vec2& from, const glm::vec2& to) {
    constexpr int kMoves = 6;
    for (int i = 1; i <= kMoves; ++i) {
        feed::touch(0, TouchPhase::Moved, glm::mix(from, to, static_cast<float>(i) / kMoves));
        runFrame();
    }
    ScreenDriver::release(to);
}

/// Tells which widgets a player sees: not clipped away and not behind something that takes touches.
class Visibility {
public:
    // Numbers the objects in the order of the walk, where a later one is taken to be drawn on top.
    // The map holds plain pointers, so it must be built anew once objects have come or gone.
    explicit Visibility(Object& canvas) {
        canvas.forSubtree([this](Object& object) { _drawOrder.emplace(&object, _drawOrder.size()); });
    }

    bool IsSeen(const Graphic& graphic) const {
        const Object& object = graphic.object();
        if (!graphic.enabled() || graphic.color().a < 0.3f) return false;
        // Only the centre decides: a widget that is partly clipped or covered still counts as seen
        // while its centre is free.
        const glm::vec2 center = PixelOf(object);
        for (Ref<Object> above = object.parent(); above; above = above->parent()) {
            const Ref<RectangleMask> mask = above->get<RectangleMask>();
            if (mask && mask->enabled() && !containsScreenPoint(above->rectangle(), center)) return false;
        }
        const Ref<Object> hit = objectAt(center);
        if (!hit || hit->isBelow(&object)) return true;
        // A hit on another canvas, such as the downloader's, covers this one.
        const auto order = _drawOrder.find(hit);
        // A hit with a lower number lies behind the widget, such as the panel that carries a
        // label: with the panel at 5 and the label at 7, the label is seen. `at` throws for a
        // graphic outside the canvas given to the constructor.
        return order != _drawOrder.end() && order->second < _drawOrder.at(&object);
    }

private:
    std::unordered_map<const Object*, std::size_t> _drawOrder;
};

// Finds plain white areas, such as an image whose texture is not there. Lines up to 10 units thin
// pass, and so does a shape mask that doesn't show its own image.
bool IsWhiteBox(const Graphic& graphic) {
    constexpr float kMinSide = 10, kWhite = 0.99f;
    const Color& color = graphic.color();
    const glm::vec2 size = graphic.rectangle().size();
    const Ref<ShapeMask> mask = graphic.object().get<ShapeMask>();
    return !graphic.texture() && std::min({color.r, color.g, color.b}) > kWhite &&
           std::min(size.x, size.y) > kMinSide && (!mask || mask->showsImage);
}

/// A single line may be higher than its rectangle: most of a line's height is empty.
bool IsCut(Text& text) {
    constexpr float kSlack = 3, kTwoLines = 2;
    const int size = text.fontSize(), shown = text.shownFontSize(), min = text.bestFitMin(),
              max = text.bestFitMax();
    // The preferred sizes are those of the font size, not of the fitted one.
    text.clearBestFit();
    text.setFontSize(shown);
    const glm::vec2 needed(text.preferredWidth(), text.preferredHeight()), box = text.rectangle().size();
    // The measuring has changed the text itself, so its size and fitting limits are put back
    // before any result is returned.
    text.setFontSize(size);
    text.setBestFit(min, max);
    // Without wrapping, only the width is checked.
    if (!text.wraps()) return needed.x > box.x + kSlack;
    const auto line = static_cast<float>(shown);
    // Both conditions must hold. At a shown size of 20, a text that needs 70 in a box of 55 is
    // cut, as 70 exceeds both 40 and 65; in a box of 60 it passes.
    return needed.y > kTwoLines * line && needed.y > box.y + line / 2;
}

/// The pixels that a text's letters cover.
struct Ink {
    const Text* text;
    glm::vec2 min{std::numeric_limits<float>::max()}, max{std::numeric_limits<float>::lowest()};
};

Ink InkOf(Text& text) {
    Ink local{&text};
    for (const UiVertex& vertex : text.mesh()) {
        local.min = glm::min(local.min, glm::vec2(vertex.position));
        local.max = glm::max(local.max, glm::vec2(vertex.position));
    }
    // Outlines, shadows and the margins of the glyphs may touch.
    constexpr float kMargin = 3.5f;
    return {&text, LocalToPixel(text.object(), local.min + kMargin),
            LocalToPixel(text.object(), local.max - kMargin)};
}

bool Overlap(const Ink& a, const Ink& b) {
    // The boxes must overlap on both axes, and the strict comparison lets them share an edge.
    return glm::all(glm::lessThan(a.min, b.max)) && glm::all(glm::lessThan(b.min, a.max));
}

} // namespace

void ScreenDriver::run(float seconds) {
    // The small allowance keeps rounding errors from adding a frame: 0.1 seconds give six.
    for (float t = 0; t < seconds - 0.001f; t += kFrameSeconds) runFrame();
}

bool ScreenDriver::runUntil(const std::function<bool()>& condition, double limitSeconds) {
    clocks::fixFrameTime(0);
    const bool holds = RunUntil(condition, limitSeconds);
    // The fixed step is back before the caller goes on, since `run` counts its frames by it.
    clocks::fixFrameTime(kFrameSeconds);
    return holds;
}

Ref<Object> ScreenDriver::find(std::string_view path) {
    const std::vector<Ref<Object>> found = Named(path);
    // A result is active but not necessarily visible: it may be covered or scrolled away.
    return found.empty() ? nullptr : found.front();
}

std::string ScreenDriver::text(std::string_view path) {
    const Ref<Object> object = Require(path);
    // An input field answers with its own content, not with the texts below it. `type` relies on
    // this to know how much to erase.
    if (const Ref<InputField> input = object->get<InputField>()) return input->text();
    std::vector<std::string> texts;
    for (const Ref<Text>& text : object->getAllInSubtree<Text>()) texts.push_back(text->text());
    return join(texts, "\n");
}

bool ScreenDriver::showsText(std::string_view part) { return !WithText(part).empty(); }

std::string ScreenDriver::toast() {
    const auto& lane = Ui().Toasts().Upper();
    return lane.Visible() ? lane.Message->text() : "";
}

glm::vec2 ScreenDriver::press(std::string_view path) { return PressOneOf(Named, path); }

void ScreenDriver::release(const glm::vec2& pixel) {
    feed::touch(0, TouchPhase::Ended, pixel);
    runFrame();
}

void ScreenDriver::tap(std::string_view path) { release(press(path)); }

void ScreenDriver::tapTwice(std::string_view path) {
    const glm::vec2 pixel = press(path);
    release(pixel);
    // The second tap reuses the pixel without a new search, so it lands in the same place even if
    // the first one changed what is there.
    tapAt(pixel);
}

void ScreenDriver::tapAt(const glm::vec2& pixel) {
    feed::touch(0, TouchPhase::Began, pixel);
    runFrame();
    release(pixel);
}

void ScreenDriver::tapText(std::string_view part) { release(PressOneOf(WithText, part)); }

void ScreenDriver::type(std::string_view path, std::string_view typed) {
    tap(path);
    const Ref<InputField> input = Require(path)->get<InputField>();
    if (!input || !input->focused()) throw std::runtime_error(fmt::format("\"{}\" takes no text", path));
    // The cursor goes to the end so that the backspaces sent afterwards erase the whole old text.
    // They are counted by code points and not by bytes: "né" has three bytes but needs two.
    feed::key(Key::End, true);
    runFrame();
    feed::key(Key::End, false);
    // That frame may have rebuilt the panel, and `input` with it.
    feed::text((std::string(toUtf32(text(path)).size(), '\b') + std::string(typed)).c_str());
    runFrame();
}

void ScreenDriver::pressReturn() {
    for (const bool down : {true, false}) {
        feed::key(Key::Return, down);
        runFrame();
    }
}

void ScreenDriver::drag(std::string_view path, const glm::vec2& delta) {
    const glm::vec2 from = press(path);
    MoveAndRelease(from, from + delta);
}

void ScreenDriver::dragTo(std::string_view path, std::string_view targetPath) {
    const glm::vec2 from = press(path);
    // The target is looked up after the press, whose frame may have moved or rebuilt it. Its
    // centre is used even if something covers it.
    MoveAndRelease(from, PixelOf(*Require(targetPath)));
}

std::vector<std::string> ScreenDriver::visualFaults() {
    forceLayout();
    const Visibility visibility(*Ui().Root().CanvasObject());
    std::vector<std::string> faults;
    std::vector<Ink> inks;
    for (const Ref<Graphic>& graphic : Ui().Root().SafeAreaRect()->object().getAllInSubtree<Graphic>()) {
        if (!visibility.IsSeen(*graphic)) continue;
        auto* text = dynamic_cast<Text*>(graphic.get());
        if (!text && IsWhiteBox(*graphic)) faults.push_back("white box: " + PathOf(graphic->object()));
        if (!text || blank(text->text())) continue;
        if (IsCut(*text))
            faults.push_back(fmt::format("cut text: {} \"{}\"", PathOf(text->object()), text->text()));
        const Ink ink = InkOf(*text);
        // Each text is compared only with the earlier ones, so a pair is reported once.
        for (const Ink& other : inks) {
            if (Overlap(ink, other))
                faults.push_back(
                    fmt::format("overlap: {} and {}", PathOf(other.text->object()), PathOf(text->object())));
        }
        inks.push_back(ink);
    }
    return faults;
}
