/*
 * Takes a cast from a slot index to its effect. ActivateSkill runs the checks, starts the
 * cooldown, draws the weapon that the skill needs, tells the shared room and then hands over to
 * the class that carries the skill out. A call that fails a check returns before any state is
 * changed or message sent. Skill id and level are looked up once and passed down, so the
 * announcement and the effect work with the same values.
 */
#include "battle/skills/skill_casting.h"

#include "battle/skills/area_skills.h"
#include "battle/skills/class_skills.h"
#include "battle/skills/guardian_skills.h"
#include "battle/skills/skill_slots.h"
#include "battle/skills/skill_steps.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/weapons/weapon_slots.h"
#include "models/animation/skeleton_animator.h"
#include "net/battle_room.h"
#include "net/network_manager.h"
#include "net/room_actions.h"
#include "net/sockets/channel_socket.h"
#include "progression/growth/skill_ids.h"

#include <cstdint>
#include <string>

namespace lumivex {

void SkillCasting::ActivateSkill(int index) {
    // The range test comes first because it guards the read of SkillCooldowns. This check and the
    // next refuse silently; the cast rule after them gives a reason.
    if (index < 0 || index >= _uses.Slots.SlotCount() || _state.Loadout->SkillCooldowns[index] > 0) return;
    if (!_state.Body->PlayerGo || !_state.Vitals->PlayerAlive || _state.Match->IsInPreMatchCountdown())
        return;
    if (std::string reason; !_uses.Slots.CanUseActiveSkillSlot(index, &reason)) {
        _state.Events->OnSupplyPickupToast.raise(reason);
        return;
    }
    // The channel message counts slots from 1, so index 0 goes out as 1.
    if (auto* network = LumivexNetworkManager::Instance(); network && network->IsInChannelRoom())
        network->Channel().SendChannelSkillActivateAsync(static_cast<std::uint8_t>(index + 1));

    const int skillId = _uses.Slots.SkillIdInSlot(index);
    const int level = LearnedSkillLevel(skillId);
    if (PdeSkeletonAnimator* animator = _state.Body->PlayerAnimator) {
        animator->CancelActiveGestureIfInterrupted();
        animator->ResetCombatIdleFidget();
    }
    _state.Loadout->SkillCooldowns[index] = SkillCooldownAtCast(skillId);
    // Comes before the announcement, which reads the active weapon slot and the bow's model from
    // the loadout.
    DrawWeaponFor(skillId);
    AnnounceToRoom(skillId, level);
    Dispatch(skillId, level);
}

void SkillCasting::DrawWeaponFor(int skillId) {
    const HeroLoadout& loadout = *_state.Loadout;
    const int slot = skillId == kSkillDash        ? FindKnifeOrMeleeWeaponSlot(loadout)
                     : skillId == kSkillArrowRain ? FindBowWeaponSlot(loadout)
                                                  : -1;
    // A slot of -1 keeps the weapon in hand. For the dash and the arrow rain,
    // CanUseActiveSkillSlot has already made the same search and refused the cast if it found
    // nothing.
    if (slot >= 0 && slot != loadout.ActiveWeaponSlot) _uses.Weapons.SwitchToWeaponSlot(slot, false);
}

void SkillCasting::AnnounceToRoom(int skillId, int level) const {
    if (!IsSharedRoom(_state)) return;
    const eng::Ray ahead = HeroAhead(_state);
    SkillAction cast{.SkillId = skillId,
                     .WeaponSlot = _state.Loadout->ActiveWeaponSlot,
                     .Position = ahead.origin,
                     .Direction = ahead.direction};
    // The arrow rain follows the aim, pitch included, and sends the bow's model while level and
    // detail keep their defaults. Other skills keep the direction that the body faces.
    if (skillId == kSkillArrowRain) {
        cast.Bow = _state.Loadout->ActiveWeapon().ModelId;
        cast.Direction = eng::euler(_state.Aim->Pitch, _state.Aim->Yaw, 0) * eng::kForward;
    } else {
        cast.Level = level;
        cast.Detail = _uses.Area.DetailOf(skillId);
    }
    _state.Outside->Room->SendRoomWorldActionVfx(cast);
}

// A skill without a case ends here with its cooldown running and its announcement made, so a new
// active skill needs its own case.
void SkillCasting::Dispatch(int skillId, int level) {
    switch (skillId) {
    case kSkillCure:
        return _uses.Guardian.CastCure(level);
    case kSkillShockwave:
        return _uses.Guardian.CastShockwave(level);
    case kSkillArrowRain:
        return _uses.Guardian.CastArrowVolley(level);
    case kSkillHealingBeacon:
        return _uses.Guardian.CastHealingBeacon(level);
    case kSkillShield:
        return _uses.OtherClasses.CastShield(level);
    case kSkillGallop:
        return _uses.OtherClasses.CastSpeedBoost(level);
    case kSkillStealth:
        return _uses.OtherClasses.CastStealth();
    case kSkillDash:
        return _uses.OtherClasses.CastDash(level);
    case kSkillTrap:
        return _uses.OtherClasses.CastTrap(level);
    case kSkillConduction:
        return _uses.OtherClasses.CastConduction(level);
    case kSkillOverreaction:
        return _uses.OtherClasses.CastOverreaction(level);
    default:
        return;
    }
}

} // namespace lumivex
