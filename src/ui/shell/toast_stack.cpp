/*
 * Shows short messages in two pills at the top of the root canvas. ShowToast picks the lane for a
 * message and starts its timer; Step counts the timers down and hides what has expired. Both then
 * place the stack, whose height depends on the open dialog and the battle's banners.
 * BuildToastOverlay has to run once the canvas exists, and until then messages are dropped.
 */
#include "ui/shell/toast_stack.h"

#include "engine/text.h"
#include "ui/palette.h"
#include "ui/shell/root_canvas.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>

namespace lumivex {

using namespace eng;

namespace {

// In order: a toast in the upper lane, a repeated one in the lower lane, and the longest that a
// displaced toast may stay.
constexpr float kSeconds = 1.95f, kRefreshedSeconds = 1.85f, kDisplacedSeconds = 1.45f;
/// A toast that has nearly expired is replaced rather than moved down.
constexpr float kNearlyExpired = 0.15f;
/// Messages with the same prefix are treated as one message with a different number.
constexpr int kSameStart = 14;
constexpr float kLaneDistance = 34;

// From the top of the screen.
constexpr float kMenuHeight = -66, kBattleHeight = -118, kBelowBanner = -156, kBelowKillBanner = -162;

} // namespace

// Needs an existing pill and label; ShowToast checks for them before it gets here.
void ToastStack::Lane::Show(std::string_view text, float seconds) {
    Message->setText(text);
    Pill->setActive(true);
    Timer = seconds;
}

void ToastStack::Lane::Step(float dt) {
    if (Timer <= 0) return;
    // Otherwise a stall, such as the start of a match, would end a toast before it is ever drawn.
    constexpr float kMaxStep = 0.25f;
    // With 1.95 seconds left, a frame of 3 seconds still leaves 1.70.
    Timer -= std::min(dt, kMaxStep);
    if (Timer <= 0 && Pill) Pill->setActive(false);
}

ToastStack::Lane ToastStack::MakePill(std::string_view name, float y) {
    const Ref<Image> pill = CreateImage(name, &_stack->object(), {0.04f, 0.1f, 0.22f, 0.9f});
    ApplyChibiCard(pill);
    pill->setTouchTarget(false);
    Rectangle& rect = pill->rectangle();
    rect.setAnchors({0.5f, 1}, {0.5f, 1});
    rect.setPivot({0.5f, 1});
    rect.setAnchoredPosition({0, y});
    rect.setSizeDelta({404, 30});
    AddOutline(&pill->object(), ColGold, 1.2f);
    const Ref<Text> text =
        CreateText("ToastTxt", &pill->object(), "", 12, FontStyle::Bold, ColGold, Align::MiddleCenter);
    text->setBestFit(9, 13);
    SetAnchors(text, {0.03f, 0.08f, 0.97f, 0.92f});
    pill->object().setActive(false);
    return {&pill->object(), text};
}

void ToastStack::BuildToastOverlay() {
    if (_stack || !_root.Canvas()) return;
    _stack = CreateFullscreenPanel("CompactToastStack", _root.CanvasObject())->get<Rectangle>();
    _stack->setAnchors({0.5f, 1}, {0.5f, 1});
    _stack->setPivot({0.5f, 1});
    _stack->setAnchoredPosition({0, kMenuHeight});
    _stack->setSizeDelta({408, 68});
    _upper = MakePill("ToastBanner", 0);
    // Pills are 30 high, so a distance of 34 leaves a gap of 4 between the lanes.
    _lower = MakePill("ToastBannerSecondary", -kLaneDistance);
}

void ToastStack::ShowToast(std::string_view message) {
    const std::string text = trim(message);
    if (text.empty() || !_upper.Pill || !_upper.Message) return;
    // Brings the stack in front of siblings that were added to the canvas later.
    _stack->object().moveToLast();

    // A text shorter than the limit is compared whole, so "Saved" also refreshes a visible "Saved
    // game".
    const std::string start = left16(text, kSameStart);
    const auto shows = [&](const Lane& lane) {
        return lane.Visible() && lane.Message->text().starts_with(start);
    };
    if (shows(_upper)) {
        _upper.Show(text, kSeconds);
    } else if (shows(_lower)) {
        _lower.Show(text, kRefreshedSeconds);
    } else {
        // The old message must move down before the upper lane is overwritten. It keeps its
        // remaining time up to the cap: 1.2 seconds stay 1.2, while 1.9 become 1.45. Whatever the
        // lower lane showed is replaced.
        if (_upper.Visible() && _upper.Timer > kNearlyExpired && _lower.Pill)
            _lower.Show(_upper.Message->text(), std::min(_upper.Timer, kDisplacedSeconds));
        _upper.Show(text, kSeconds);
    }
    UpdateToastStackLanePosition();
}

void ToastStack::Step(float dt) {
    _upper.Step(dt);
    _lower.Step(dt);
    UpdateToastStackLanePosition();
}

void ToastStack::Hide() {
    for (Lane* lane : {&_upper, &_lower}) {
        lane->Timer = 0;
        if (lane->Pill) lane->Pill->setActive(false);
    }
}

// Does nothing while both lanes are hidden, so ShowToast calls it after a pill has become visible.
// An open dialog's title outranks the battle, and the kill banner outranks the top banner. Unset
// queries count as false.
void ToastStack::UpdateToastStackLanePosition() {
    if (!_stack || !(_upper.Visible() || _lower.Visible())) return;
    const auto isTrue = [](const std::function<bool()>& query) { return query && query(); };
    const Ref<Rectangle> title = DialogTitle ? DialogTitle() : nullptr;
    const float y = title                     ? HeightBelow(*title)
                    : !isTrue(InBattle)       ? kMenuHeight
                    : isTrue(KillBannerShown) ? kBelowKillBanner
                    : isTrue(TopBannerShown)  ? kBelowBanner
                                              : kBattleHeight;
    // Differences of up to half a unit are ignored, which spares the rectangle a new position on
    // every step.
    if (std::abs(_stack->anchoredPosition().y - y) > 0.5f) _stack->setAnchoredPosition({0, y});
}

// Projects the title's lower left corner onto the canvas's left edge, giving 0 at the top and 1 at
// the bottom whatever the canvas's scale or rotation. On a canvas 720 high, a title ending a tenth
// of the way down gives -72 - 8 = -80.
float ToastStack::HeightBelow(const Rectangle& title) const {
    constexpr float kGap = 8;
    const Rectangle& canvas = *_stack->parent();
    // Lower left and upper left; the canvas may lie anywhere in the world.
    const std::vector<glm::vec3> corners = canvas.worldCorners();
    const glm::vec3 down = corners[0] - corners[1];
    const float fraction = glm::dot(title.worldCorners()[0] - corners[1], down) / glm::dot(down, down);
    return -fraction * canvas.height() - kGap;
}

} // namespace lumivex
