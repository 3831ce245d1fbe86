/*
 * Keeps the pet at the hero's side and lets it heal him when he is hurt. A pet with a controller
 * moves by that controller and can assist, while one that has only a model is eased toward a
 * hovering point and never heals. During the hero's death `Wait` steps the controller alone, so
 * the assist timer doesn't run here.
 */
#include "battle/player/pet_follow.h"

#include "avatar/companions/pet_companion.h"
#include "battle/effects/vfx.h"
#include "battle/player/frame_values.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "engine/clock.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

void PetFollow::Update(const PlayerFrameValues& frame) {
    const HeroBody& body = *_state.Body;
    const eng::Object& hero = *body.PlayerGo;
    if (body.BattlePetCtrl) {
        body.BattlePetCtrl->FollowOwner(hero.position(), hero.rotation(), glm::length(frame.Velocity),
                                        frame.Dt);
        Assist(frame.Dt);
    } else if (eng::Object* model = body.BattlePet) {
        // The hover height sways between 0.09 and 0.23, and the point lies 0.78 to the hero's
        // left.
        const auto hover = static_cast<float>(0.16 + 0.07 * std::sin(3.5 * eng::gameTime()));
        const glm::vec3 target = hero.position() - hero.right() * 0.78f + eng::kUp * hover;
        const float fraction = frame.Blend(8);
        model->setPositionAndRotation(eng::lerp(model->position(), target, fraction),
                                      eng::slerp(model->rotation(), hero.rotation(), fraction));
    }
}

void PetFollow::Wait(float dt) const {
    if (_state.Body->BattlePetCtrl) _state.Body->BattlePetCtrl->StepPet(dt);
}

void PetFollow::Assist(float dt) {
    constexpr float kNeedsHelpBelow = 0.72f, kCooldown = 11, kHeal = 180;
    HeroVitals& vitals = *_state.Vitals;
    float& timer = _state.Status->PetAssistTimer;
    timer = std::max(timer - dt, 0.0f);
    // With a maximum of 1000 health, help comes below 720. A timer that has run out stays at zero,
    // so help is ready the moment he drops under that mark.
    if (timer > 0 || !vitals.PlayerAlive || vitals.PlayerHp >= vitals.PlayerMaxHp * kNeedsHelpBelow) return;
    timer = kCooldown;
    _state.Body->BattlePetCtrl->TriggerHelpSkill();
    vitals.Heal(kHeal);
    _vfx.SpawnAuthenticPcVfx("vfx/vfx_pet_arouse.vfx.cache", _state.Body->Position(),
                             {.Parent = _state.Body->PlayerGo, .Scale = 0.95f});
}

} // namespace lumivex
