#include "ui/hud/tutorial_banner.h"

#include "battle/battle_controller.h"
#include "battle/modes/tutorial.h"
#include "battle/state/battle_state.h"
#include "engine/clock.h"
#include "ui/mobile_ui_manager.h"
#include "ui/palette.h"
#include "ui/sprites/touch_controls.h"

#include <cmath>

namespace lumivex::hud {

namespace {

glm::vec2 ArrowAnchor(std::string_view hintKey) {
    if (hintKey == "move") return {0.14f, 0.36f};
    if (hintKey == "aim") return {0.55f, 0.56f};
    if (hintKey == "fire") return {0.88f, 0.36f};
    if (hintKey == "fly") return {0.73f, 0.51f};
    if (hintKey == "skill") return {0.73f, 0.34f};
    return {0.5f, 0.72f};
}

void SkipTutorial() {
    if (auto* battle = LumivexBattleController::Instance()) battle->SkipNoviceTutorial();
    ShowScreen(ScreenState::Lobby);
}

} // namespace

void TutorialBanner::Build(eng::Object& panel) {
    const ImageRef card = AddCard("TutorialBanner", &panel, {0.22f, 0.785f, 0.78f, 0.875f}, ColCardActive);
    _banner = ObjectOf(Hidden(Blocking(Outlined(card, ColGold, 2))));
    _prompt = AddText("TutTxt", _banner, {0.03f, 0.08f, 0.8f, 0.92f}, "",
                      {.Size = 15, .Tint = ColGold, .Align = eng::Align::MiddleLeft});
    AddGlossyButton("SkipTut", _banner, {0.82f, 0.14f, 0.97f, 0.86f}, {ColCrimson, kWhite, "Bỏ Qua >", 13},
                    SkipTutorial);
    const SpriteRef arrow = ArchiveSprite("ui/skinf/skin_guide_arrow_down.tga");
    _arrow = Hidden(
        AddIcon("TutArrow", &panel, CenteredBox(0, 0, 58, 58), arrow ? arrow : GetFpsIconSprite("jump")));
}

void TutorialBanner::Update(const BattleState& state) {
    const bool shown = state.Match.IsNoviceTutorialBattle;
    _banner->setActive(shown);
    Show(_arrow, shown);
    if (!shown) return;
    _prompt.Set(state.Goals.Tutorial.TutorialPromptText);
    const glm::vec2 anchor = ArrowAnchor(GetTutorialHintKey(state));
    _arrow->rectangle().setAnchors(anchor, anchor);
    _arrow->rectangle().setAnchoredPosition({0, 10 * std::sin(6 * eng::realSeconds())});
}

} // namespace lumivex::hud
