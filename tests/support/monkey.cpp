/*
 * Plays the game by itself through fake touches and keys, and prefers what it has tried least. Act
 * is one step: Controls lists and weighs what can be touched in the present Place, Choose draws
 * one that can really be reached, and Operate performs a gesture on it. What the step led to is
 * stored in _controls and _places, and the weights of later steps come from there, so interest in
 * an unexplored page spreads back to the controls that lead to it. Note keeps the latest gestures
 * for a report.
 */
#include "tests/support/monkey.h"

#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "engine/clock.h"
#include "engine/display.h"
#include "engine/input.h"
#include "engine/text.h"
#include "engine/ui_widgets.h"
#include "tests/support/game_driver.h"
#include "ui/lobby/lobby_state.h"
#include "ui/rooms/room_state.h"
#include "ui/shell/loading_overlay.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/root_canvas.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <cmath>
#include <stdexcept>
#include <utility>

using namespace eng;
using namespace lumivex;

namespace {

constexpr float kFrameSeconds = 1 / 60.0f;
constexpr std::size_t kRememberedActions = 40;
/// Far more than it takes to touch every control of the fullest page.
constexpr int kMaxActionsInOnePlace = 2000;
/// The share of a place's attraction that passes to the control that leads there.
constexpr float kLeadShare = 0.75f;
constexpr float kKnownThroughKind = 0.15f;
/// High enough that one new control outweighs the many known ones around it.
constexpr float kAppealExponent = 8;
/// How often any control is as good as another, which makes for repetitions and odd orders.
constexpr float kAimlessShare = 0.12f;

// These try the limits of input fields: empty and blank text, the largest 32-bit integer and a
// number too big for 64 bits, markup, format placeholders, quotes and path characters, combining
// and right-to-left marks, and great length.
constexpr std::string_view kTexts[] = {
    "",
    "   ",
    "bob",
    "1234",
    "0",
    "7",
    "-5",
    "2147483647",
    "99999999999999999999",
    "Chiến Binh Số Một",
    "<b><color=#ff0000><size=900>x",
    "{0} {} %s %n",
    "\"\\',;|/../",
    "🙂한글e\u0301\u200f",
    "WWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWW"};

/// What the cells of one list have in common.
std::string KindOf(std::string key) {
    std::erase_if(key, [](unsigned char c) { return std::isdigit(c) != 0; });
    // "Grid/Cell_12" and "Grid/Cell_7" both become "Grid/Cell_*". The star keeps the kind apart
    // from a control whose key has no digits.
    return key + "*";
}

/// Titles go on with the name of an item; their first words tell the kind of dialog.
std::string DialogName(const Object& dialog) {
    constexpr std::size_t kWords = 3;
    const Ref<Object> header = dialog.findInSubtree("MHdr");
    if (!header) return dialog.name();
    std::vector<std::string> words = split(header->get<Text>()->text(), ' ');
    // Cuts long titles without padding short ones with empty words.
    words.resize(std::min(words.size(), kWords));
    return join(words, " ");
}

/// Only the room knows this mode; its matches run as another one.
bool IsInBlaRoom() {
    const auto& room = GameDriver::ui().Rooms().Practice.ActiveRoom;
    return room && room->EngineMode == GameMode::Bla;
}

std::string MatchName() {
    constexpr std::string_view kModes[] = {"team battle", "domination", "flags",  "free-for-all",
                                           "boss raid",   "treasure",   "zombie", "park"};
    const BattleState& battle = LumivexBattleController::Instance()->State();
    // These states come before the mode, because each shows controls of its own whatever is being
    // played.
    if (battle.Match->IsMatchEnded) return "result";
    if (battle.Match->IsPaused) return "pause";
    if (battle.Match->IsNoviceTutorialBattle) return "tutorial";
    if (IsInBlaRoom()) return "BLA";
    const GameMode mode = battle.Setup->SelectedGameMode;
    if (mode == GameMode::Zombie) return fmt::format("zombie {}", battle.Setup->SelectedZombieSubMode);
    // The enum value is the index, so the names must keep the order of GameMode. The plain
    // "zombie" entry only holds its position, as that mode has returned above.
    return std::string(kModes[static_cast<std::size_t>(mode)]);
}

std::string LobbyPageName(MobileUIManager& ui) {
    constexpr std::string_view kTabs[kLobbyTabCount] = {"arena",    "depot", "cards",   "shop",
                                                        "workshop", "pets",  "ranking", "auction"};
    constexpr std::string_view kViews[] = {"hub",        "practice list", "practice room", "party",
                                           "expedition", "zombie",        "park list"};
    const LobbyState& lobby = ui.Lobby();
    const std::string_view tab = kTabs[static_cast<int>(lobby.Tab)];
    // Makes each subpage a place of its own, such as "depot 2", with its own count and attraction.
    const auto page = [tab](auto number) { return fmt::format("{} {}", tab, static_cast<int>(number)); };
    switch (lobby.Tab) {
    case LobbyTab::Arena:
        if (ui.Rooms().View == ArenaView::PracticeRoom && IsInBlaRoom()) return "arena BLA room";
        return fmt::format("{} {}", tab, kViews[static_cast<int>(ui.Rooms().View)]);
    case LobbyTab::Depot:
        return page(lobby.Depot.SubTab);
    case LobbyTab::Cards:
        return page(lobby.Cards.Workshop);
    case LobbyTab::Shop:
        return page(lobby.Shop.Filter);
    case LobbyTab::Workshop:
        return page(lobby.Workshop.SubTab);
    default:
        return std::string(tab);
    }
}

bool InBattle() { return GameDriver::screen() == ScreenState::Battle; }

bool IsControl(const Object& object) {
    // A button that can't be used is left out even if another component of the object would take
    // touches.
    if (const Ref<Button> button = object.get<Button>(); button && !button->usable()) return false;
    return std::ranges::any_of(object.getAll<Component>(), [](const Ref<Component>& component) {
        Component* const part = component.get();
        return dynamic_cast<HandlesDown*>(part) || dynamic_cast<HandlesDrag*>(part) ||
               dynamic_cast<EventTrigger*>(part);
    });
}

glm::vec2 PixelIn(const Object& object, const glm::vec2& fraction) {
    const std::vector<glm::vec3> corners = object.rectangle()->worldCorners();
    const glm::vec3 point =
        corners[0] + (corners[3] - corners[0]) * fraction.x + (corners[1] - corners[0]) * fraction.y;
    // Corners 0, 3 and 1 span the rectangle, so a fraction of 0.5 and 0.5 is its middle even when
    // it is rotated.
    return worldToScreen(point, object.rectangle()->canvas()->camera());
}

} // namespace

Monkey::Monkey(Options options) : _options(std::move(options)), _random(_options.seed) {}

std::string Monkey::Place() {
    MobileUIManager& ui = GameDriver::ui();
    // An open dialog comes first, since it covers whatever screen lies below.
    if (const Ref<Object> dialog = ui.Modals().Active()) return "dialog: " + DialogName(*dialog);
    switch (ui.Screen()) {
    case ScreenState::Login:
        return "login";
    case ScreenState::CharSelect:
        return "characters";
    case ScreenState::Lobby:
        return "lobby: " + LobbyPageName(ui);
    case ScreenState::Battle:
        break;
    }
    return "match: " + MatchName();
}

void Monkey::Act() {
    const double began = realSeconds();
    const std::string place = Place();
    ++_actions;
    ++_places[place].actions;

    std::vector<Control> controls = Controls(place);
    // There is a result because Controls adds the wait entry, which needs no reachable pixel.
    // Choose takes the chosen control out of the list, so Operate can pick a different one for a
    // second finger.
    const Target target = Choose(controls).value();
    Operate(target, controls);
    Frames(1);
    if (_options.timePassed) _options.timePassed(static_cast<float>(realSeconds() - began));
    if (!ScreenDriver::runUntil([] { return !GameDriver::ui().Loading().Visible(); }, 60))
        throw std::runtime_error("the loading screen stays");

    // A touch counts for the control and for its kind, so the untouched cells of the same list
    // lose some appeal too.
    ++_controls[KindOf(target.control.key)].touches;
    Experience& experience = _controls[target.control.key];
    ++experience.touches;
    // Only a change of place is stored, so a later touch without effect doesn't erase where the
    // control once led.
    if (Place() != place) experience.ledTo = Place();

    // Counts actions in a row without a change of place; any way out starts it again from zero.
    _actionsInThisPlace = Place() == place ? _actionsInThisPlace + 1 : 0;
    if (_actionsInThisPlace > kMaxActionsInOnePlace)
        throw std::runtime_error("nothing leads out of " + place);
}

std::vector<Monkey::Control> Monkey::Controls(const std::string& place) {
    // The lobby's frame is the same on every page; each mode and dialog has controls of its own.
    const std::string scope = place.starts_with("lobby") ? "" : place + "/";
    const Ref<Object> dialog = GameDriver::ui().Modals().Active();
    std::vector<Control> controls;
    GameDriver::ui().Root().CanvasObject()->forSubtree([&](Object& object) {
        // What is drawn before a dialog is covered by it.
        if (&object == dialog) controls.clear();
        if (object.activeInHierarchy() && object.rectangle() && IsControl(object))
            controls.push_back({&object, scope + object.parent()->name() + "/" + object.name()});
    });
    // Waiting is a choice like the others, and it keeps the list from being empty.
    controls.push_back({nullptr, place + "/wait"});

    const bool aimless = _random.chance(kAimlessShare);
    float& attraction = _places[place].attraction;
    attraction = 0;
    for (Control& control : controls) {
        const Experience& experience = _controls[control.key];
        // The cells of a list count as partly known once some of them are.
        const float known = static_cast<float>(experience.touches) +
                            kKnownThroughKind * static_cast<float>(_controls[KindOf(control.key)].touches);
        // An untouched control has appeal 1. A fresh cell whose list was touched 10 times has 1 /
        // (1 + 0.15 x 10) = 0.4, and its weight is 0.4 to the 8th power, about 0.0007.
        float appeal = 1 / (1 + known);
        // Interest fades by a quarter per step: a new control has 1, the one that leads to its
        // page 0.75, and one that leads to that page 0.56. Lobby controls share their keys between
        // pages, so one may lead to the page shown now, whose attraction is just being worked out.
        if (!experience.ledTo.empty() && experience.ledTo != place)
            appeal = std::max(appeal, kLeadShare * _places[experience.ledTo].attraction);
        attraction = std::max(attraction, appeal);
        control.weight = aimless ? 1 : std::pow(appeal, kAppealExponent);
    }
    return controls;
}

std::optional<Monkey::Target> Monkey::Choose(std::vector<Control>& controls) {
    while (!controls.empty()) {
        float total = 0;
        for (const Control& control : controls) total += control.weight;
        // Draws in proportion to the weights by walking along them. With weights 1 and 3 and a
        // draw of 2.5, the first leaves 1.5, so the second is taken. The walk stops at the last
        // control, so rounding can't carry it past the end.
        float rest = _random.range(0.0f, total);
        auto chosen = controls.begin();
        while (chosen + 1 != controls.end() && (rest -= chosen->weight) > 0) ++chosen;
        Target target{std::move(*chosen)};
        controls.erase(chosen);

        // Waiting has no object and needs no pixel, so it passes without a test.
        const std::optional<glm::vec2> pixel =
            target.control.object ? Reach(*target.control.object) : glm::vec2(0);
        if (pixel) {
            target.pixel = *pixel;
            return target;
        }
        // A control that stays covered must not be tried first every time.
        ++_controls[target.control.key].touches;
    }
    return std::nullopt;
}

// Tries random points off the edges and accepts one only if the touch would land on the control or
// its parts, not on something that covers it. Two misses count as covered, though a larger part
// may be free.
std::optional<glm::vec2> Monkey::Reach(const Object& object) {
    constexpr int kTries = 2;
    for (int i = 0; i < kTries; ++i) {
        const glm::vec2 pixel = PixelIn(object, {_random.range(0.1f, 0.9f), _random.range(0.1f, 0.9f)});
        const Ref<Object> hit = objectAt(pixel);
        if (hit && hit->isBelow(&object)) return pixel;
    }
    return std::nullopt;
}

// The chances are drawn one after another, so each applies to what the earlier ones left. Away
// from the login page a button is dragged in 6% of cases, tapped many times in 5.6%, tapped
// together with another in 5.3% and simply tapped in 83%. Controls other than buttons and input
// fields are dragged every time.
void Monkey::Operate(const Target& target, std::vector<Control>& others) {
    const Ref<Object> object = target.control.object;
    const std::string& key = target.control.key;
    if (Place() == "login" && _random.chance(0.1f)) {
        SignIn();
    } else if (!object) {
        Note("wait", key);
        // Long enough for a queue to fill with bots, or for a countdown to end.
        Wait(_random.range(1.0f, 20.0f));
    } else if (object->get<InputField>()) {
        Type(target);
    } else if (!object->get<Button>() || _random.chance(0.06f)) {
        Note("drag", key);
        const bool toAControl = _random.chance(0.4f);
        const std::optional<Target> other = toAControl ? Choose(others) : std::nullopt;
        // Ends anywhere on the screen if no other control was wanted or found, or if the wait
        // entry came up.
        Drag(target.pixel, other && other->control.object ? other->pixel : AnyPixel(),
             _random.range(2, InBattle() ? 60 : 8));
    } else if (_random.chance(0.06f)) {
        Note("tap many times", key);
        for (int taps = _random.range(2, 12); taps > 0; --taps) Tap(target.pixel);
    } else if (const std::optional<Target> other = _random.chance(0.06f) ? Choose(others) : std::nullopt) {
        Note("tap together", key + " and " + other->control.key);
        TapTogether(target.pixel, other->control.object ? other->pixel : AnyPixel());
    } else {
        Note("tap", key);
        Tap(target.pixel);
        // A skill or a reload needs time to play out.
        if (InBattle()) Frames(_random.range(0, 20));
    }
}

void Monkey::Tap(const glm::vec2& pixel) {
    // Press and release get a frame each, so the game sees the finger down before it goes up.
    for (const TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended}) {
        feed::touch(0, phase, pixel);
        Frames(1);
    }
}

void Monkey::TapTogether(const glm::vec2& first, const glm::vec2& second) {
    feed::touch(0, TouchPhase::Began, first);
    feed::touch(1, TouchPhase::Began, second);
    Frames(1);
    feed::touch(0, TouchPhase::Ended, first);
    // With 0 both fingers lift within one frame; otherwise the second one is held longer.
    Frames(_random.range(0, 3));
    feed::touch(1, TouchPhase::Ended, second);
    Frames(1);
}

void Monkey::Drag(const glm::vec2& from, const glm::vec2& to, int frames) {
    feed::touch(0, TouchPhase::Began, from);
    Frames(1);
    for (int i = 1; i <= frames; ++i) {
        // The last step lands exactly on the end point: with 4 frames the finger is at 25, 50, 75
        // and 100% of the way.
        feed::touch(0, TouchPhase::Moved,
                    glm::mix(from, to, static_cast<float>(i) / static_cast<float>(frames)));
        Frames(1);
    }
    feed::touch(0, _random.chance(0.1f) ? TouchPhase::Cancelled : TouchPhase::Ended, to);
    Frames(1);
}

void Monkey::Type(const Target& target) {
    const Ref<InputField> input = target.control.object->get<InputField>();
    const std::string name = input->object().name();
    std::string text(kTexts[_random.range(0, static_cast<int>(std::size(kTexts)))]);
    // The action number makes the name differ from those typed earlier in this run.
    if (name == "CharNameInput" && _random.chance(0.5f)) text = fmt::format("Hero{}", _actions);
    // Tests name no other machine.
    if (name == "HostInp") text = "127.0.0.1";
    Note(fmt::format("type \"{}\" into", input->masked() ? "…" : text), target.control.key);

    // Counts code points rather than bytes, as one backspace is sent for each; an accented letter
    // may take several bytes.
    const std::size_t length = toUtf32(input->text()).size();
    Tap(target.pixel);
    // Moves the cursor behind the old text first, because the tap may have put it in the middle
    // and backspaces only remove what is before it.
    feed::key(Key::End, true);
    Frames(1);
    feed::key(Key::End, false);
    feed::text((std::string(length, '\b') + text).c_str());
    Frames(1);
    if (_random.chance(0.5f)) ScreenDriver::pressReturn();
}

void Monkey::SignIn() {
    Note("sign in as", _options.account);
    try {
        ScreenDriver::type("UserInput", _options.account);
        ScreenDriver::type("PassInput", GameDriver::kPassword);
        ScreenDriver::tap("LoginBtn");
    } catch (const std::runtime_error& failure) {
        // The list of saved accounts may cover the form.
        return Note("which ended with", failure.what());
    }
    // The tap is ignored while an earlier attempt is under way, so a long wait would often be wasted.
    if (!ScreenDriver::runUntil([] { return Place() != "login"; }, 2)) Note("which is not through", "yet");
}

void Monkey::Wait(float seconds) {
    // Long frames keep waiting cheap. A match gets those of a slow phone.
    const float frameSeconds = InBattle() ? 0.05f : 0.2f;
    // Ten seconds take 50 frames outside a match and 200 in one. The usual frame time has to be
    // restored afterwards, or later gestures would run in long steps.
    clocks::fixFrameTime(frameSeconds);
    Frames(static_cast<int>(seconds / frameSeconds));
    clocks::fixFrameTime(kFrameSeconds);
}

void Monkey::Frames(int count) {
    for (int i = 0; i < count; ++i) runFrame();
}

glm::vec2 Monkey::AnyPixel() { return glm::vec2(screenSize()) * glm::vec2{_random.unit(), _random.unit()}; }

// Operate calls this before the gesture, so if the game fails in the middle of one, that gesture
// is the last line. The oldest line goes once 40 are held.
void Monkey::Note(std::string_view gesture, std::string_view subject) {
    if (_lastActions.size() == kRememberedActions) _lastActions.pop_front();
    _lastActions.push_back(fmt::format("{:6} [{}] {} {}\n", _actions, Place(), gesture, subject));
}

std::string Monkey::Coverage() const {
    std::string lines;
    for (const auto& [place, visits] : _places) lines += fmt::format("{:6} {}\n", visits.actions, place);
    return lines;
}

std::string Monkey::LastActions() const {
    std::string lines;
    for (const std::string& line : _lastActions) lines += line;
    return lines;
}
