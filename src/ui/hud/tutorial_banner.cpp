/*
 * Shows the prompt of a tutorial battle with a skip button, and floats an arrow over whatever the
 * prompt wants used. Build must run first, since Update and IsShown dereference what it creates.
 * While the battle is a tutorial, Update copies the prompt and places the arrow anew: over the
 * first visible control that the hint key maps to, else over the chest as the camera sees it, else
 * at the panel's middle.
 */
#include "ui/hud/tutorial_banner.h"

#include "battle/battle_controller.h"
#include "battle/modes/tutorial.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "engine/clock.h"
#include "engine/render.h"
#include "ui/mobile_ui_manager.h"
#include "ui/palette.h"
#include "ui/sprites/touch_controls.h"

#include <array>
#include <cmath>

namespace lumivex::hud {

namespace {

constexpr float kArrowSize = 58, kBobbing = 10;

/// The controls that a step asks for, of which the first that is shown counts.
std::array<std::string_view, 2> ControlsOf(std::string_view hintKey) {
    if (hintKey == "move") return {"joy"};
    // The second key is tried when the first has no visible control.
    if (hintKey == "skill") return {"wpnslot1", "swap"};
    if (hintKey == "fire" || hintKey == "fly") return {hintKey};
    return {};
}

void SkipTutorial() {
    // The lobby opens even when no battle exists.
    if (auto* battle = LumivexBattleController::Instance()) battle->SkipNoviceTutorial();
    ShowScreen(ScreenState::Lobby);
}

} // namespace

void TutorialBanner::Build(eng::Object& panel) {
    const ImageRef card = AddHudCard("TutorialBanner", &panel, {0.22f, 0.785f, 0.78f, 0.875f}, ColCardActive);
    _banner = ObjectOf(Hidden(Blocking(Outlined(card, ColGold, 2))));
    _prompt = AddText("TutTxt", _banner, {0.03f, 0.08f, 0.8f, 0.92f}, "",
                      {.Size = 15, .Tint = InkGold, .Align = eng::Align::MiddleLeft});
    AddGlossyButton("SkipTut", _banner, {0.82f, 0.14f, 0.97f, 0.86f}, {ColCrimson, kWhite, "Bỏ Qua >", 13},
                    SkipTutorial);
    const SpriteRef arrow = ArchiveSprite("ui/skinf/skin_guide_arrow_down.tga");
    // A child of the panel, not of the banner, so hiding the banner leaves it visible and Update
    // has to switch both.
    _arrow = Hidden(AddHudIcon("TutArrow", &panel, CenteredBox(0, 0, kArrowSize, kArrowSize),
                               arrow ? arrow : GetFpsIconSprite("jump")));
}

void TutorialBanner::Update(const BattleState& state) {
    const bool shown = state.Match->IsNoviceTutorialBattle;
    _banner->setActive(shown);
    Show(_arrow, shown);
    if (!shown) return;
    _prompt.Set(state.Goals->Tutorial.TutorialPromptText);
    // One swing lasts 2π / 6, about 1.05 seconds, and moves the arrow up to 10 units either way.
    const auto bobbing = static_cast<float>(kBobbing * std::sin(6 * eng::realSeconds()));
    _arrow->rectangle().setAnchoredPosition(ArrowPosition(state) + glm::vec2(0, bobbing));
}

glm::vec2 TutorialBanner::ArrowPosition(const BattleState& state) const {
    const std::string_view hintKey = GetTutorialHintKey(state);
    for (const std::string_view key : ControlsOf(hintKey)) {
        const HudControl* control = _controls.Find(key);
        if (control && control->Rect->object().activeInHierarchy()) return Above(*control->Rect);
    }
    const eng::Object* chest = state.Goals->Tutorial.TutorialChestTr;
    return hintKey == "chest" && chest ? Above(*chest, state) : glm::vec2(0);
}

glm::vec2 TutorialBanner::Above(const eng::Rectangle& control) const {
    const eng::Rect box = control.rect();
    // Half the arrow plus the swing is 29 + 10 = 39 units, so at its lowest the arrow only comes
    // down to the control's top edge.
    return eng::localToLocal(control, {box.center().x, box.top()}, *_arrow->object().parent()->rectangle()) +
           glm::vec2(0, kArrowSize / 2 + kBobbing);
}

glm::vec2 TutorialBanner::Above(const eng::Object& thing, const BattleState& state) const {
    constexpr glm::vec2 kMargin{0.08f, 0.2f};
    const eng::Ref<eng::Canvas> canvas = _arrow->canvas();
    if (!canvas || !state.Aim->MainCamera) return glm::vec2(0);
    const glm::vec3 point = state.Aim->MainCamera->worldToViewport(thing.position() + eng::kUp * 1.8f);
    glm::vec2 shown = point;
    // Behind the camera everything is mirrored: there the arrow marks the side to turn to.
    if (point.z < 0) shown = {point.x < 0.5f ? 1 : 0, 0.5f};
    // Keeps the arrow on screen, 8% from the sides and 20% from top and bottom: x = 0.02 becomes
    // 0.08, and a chest behind the camera at x = 0.3 goes to 1, then to 0.92.
    shown = glm::clamp(shown, kMargin, 1.0f - kMargin);
    return eng::localToLocal(*canvas->object().rectangle(), eng::viewportToCanvas(*canvas, shown),
                             *_arrow->object().parent()->rectangle());
}

} // namespace lumivex::hud
