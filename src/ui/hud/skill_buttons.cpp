/*
 * Shows up to four round buttons for the active skills. Build wires each button so that a tap
 * writes its slot number into the touch input, and no skill is used from here. Update then
 * repaints every orb from the skill slots and the hero's loadout, so the buttons keep no skill
 * state of their own.
 */
#include "ui/hud/skill_buttons.h"

#include "battle/battle_controller.h"
#include "battle/skills/skill_slots.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/touch_input.h"
#include "progression/game_systems.h"
#include "ui/hud/control_registry.h"
#include "ui/sprites/circular_hud.h"
#include "ui/sprites/silhouettes.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>

namespace lumivex::hud {

void SkillButtons::Build(eng::Object& cluster, HudControlRegistry& controls) {
    // Offsets from the bottom right corner, one for each orb; a longer orb array needs more
    // entries here.
    constexpr glm::vec2 kPositions[] = {{-68, 138}, {-54, 268}, {-284, 488}, {-76, 404}};
    for (int i = 0; i < std::ssize(_orbs); ++i) {
        Orb& orb = _orbs[i];
        orb.Disc = AddHudIcon(eng::format("SkillBtn_{0}", i), &cluster,
                              At(kBottomRight, kPositions[i], {76, 76}), GetV48GoldenSkillOrbSprite(false));
        controls.RegisterHudControl(eng::format("skill{0}", i), &orb.Disc->rectangle());
        MakeGuardedButton(*orb.Disc, [i] {
            // There is a single queue field, so a second tap before it is read replaces the first.
            if (MobileTouchInputState* input = TouchInput()) input->SkillQueued = i;
        });
        eng::Object* root = ObjectOf(orb.Disc);
        orb.Icon = ArchiveIcon(AddMaskedOrbIcon("Icon", root));
        AddHudIcon("GoldRim", root, {}, GetV48GoldenOrbRimBezelSprite());
        orb.Cooldown = AddRadialCooldown("CdFill", root, {0.02f, 0.04f, 0.08f, 0.74f});
        orb.Seconds = AddText("CdTxt", root, {}, "", {.Size = 18});
        // The digits stand on the white symbol of the icon.
        AddOutline(&orb.Seconds.Widget().object(), {0.02f, 0.04f, 0.08f}, 1.6f);
        orb.Padlock = Hidden(AddHudIcon("LockPad", root, {0.34f, 0.14f, 0.66f, 0.46f},
                                        GetV48ActionSilhouetteSprite("padlock"), kWhite.withAlpha(0.94f)));
    }
}

void SkillButtons::Update(const Frame& frame) {
    // Returns before reading slots or loadout, and so leaves the orbs exactly as they were.
    if (frame.InPark) return;
    const SkillSlots& slots = frame.Battle.Skills().Slots();
    const HeroLoadout& loadout = *frame.State.Loadout;
    for (int i = 0; i < std::ssize(_orbs); ++i) {
        Orb& orb = _orbs[i];
        // The slot count is tested first, so no id is requested for a slot that doesn't exist.
        // Without the game systems the id is ignored, and every slot within the count gets an orb.
        const bool hasSkill =
            i < slots.SlotCount() && (!LumivexGameSystems::Instance() || slots.SkillIdInSlot(i) >= 0);
        Show(orb.Disc, hasSkill);
        if (!hasSkill) continue;
        const bool usable = slots.CanUseActiveSkillSlot(i);
        const float remaining = loadout.SkillCooldowns[i];
        // The lower bound prevents a division by zero for a skill without a cooldown. With 3 of 12
        // seconds left, a quarter of the orb is covered.
        const float covered = remaining / std::max(loadout.SkillMaxCooldowns[i], 0.1f);
        const bool cooling = covered > 0.005f;
        Show(orb.Cooldown, cooling);
        orb.Cooldown->setFillAmount(covered);
        orb.Icon.Set(loadout.SkillIconPaths[i]);
        orb.Icon.Widget().setColor(usable ? kWhite : Color(0.45f, 0.44f, 0.42f, 0.82f));
        orb.Disc->setColor(usable ? kWhite : Color(0.78f, 0.72f, 0.62f, 0.88f));
        // The padlock means blocked for a reason other than the cooldown, which already has its
        // own cover and digits.
        Show(orb.Padlock, !usable && !cooling);
        // Seconds are rounded up, so 2.3 reads as 3, and the last tenth shows no digit at all.
        if (remaining > 0.1f)
            orb.Seconds.Format("{0}", Ceiling(remaining));
        else
            orb.Seconds.Set("");
    }
}

} // namespace lumivex::hud
