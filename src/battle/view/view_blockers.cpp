#include "battle/view/view_blockers.h"

#include "battle/state/actor_list.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_body.h"
#include "engine/object.h"
#include "engine/render.h"

namespace lumivex {

namespace {

/// A head at this distance covers a third of the picture's height.
constexpr float kTeammateDistance = 2;
constexpr float kEnemyDistance = 0.55f, kPetDistance = 0.9f;
/// Who is hidden returns a little farther away, so that nobody flickers at the limit.
constexpr float kReturnMargin = 0.2f;
/// Teammates beside the hero stay in the picture.
constexpr float kBehindHero = 0.4f;

bool IsWithin(const eng::Object& model, float distance, float limit) {
    return distance < limit + (IsHiddenViewBlocker(model) ? kReturnMargin : 0);
}

void MoveToLayer(eng::Object& object, int layer) {
    if (object.layer() != layer) object.setLayer(layer);
    for (int i = 0; i < object.childCount(); ++i) MoveToLayer(*object.child(i), layer);
}

/// A layer of its own doesn't interfere with what stealth, death and the scope switch off and on. Weapons and
/// effects that a hidden actor gets meanwhile follow him there.
void SetHidden(eng::Object& model, bool hidden) {
    if (hidden || IsHiddenViewBlocker(model)) MoveToLayer(model, hidden ? kHiddenBlockersLayer : 0);
}

} // namespace

void HideViewBlockers(const BattleState& state, const eng::Ray& view, bool throughScope) {
    const float heroDepth = glm::dot(state.Body->Position() - view.origin, view.direction);
    for (const BotActor& actor : *state.Actors) {
        if (!actor.IsPresent() || actor.IsBoss) continue;
        const glm::vec3 toHead = actor.Root->position() + eng::kUp * 1.15f - view.origin;
        const bool isBeforeHero = throughScope || glm::dot(toHead, view.direction) < heroDepth - kBehindHero;
        const float limit = actor.IsAlly() && isBeforeHero ? kTeammateDistance : kEnemyDistance;
        SetHidden(*actor.Root, IsWithin(*actor.Root, glm::length(toHead), limit));
    }
    if (eng::Object* pet = state.Body->BattlePet) {
        const glm::vec3 center = pet->position() + eng::kUp * 0.3f;
        SetHidden(*pet, IsWithin(*pet, glm::distance(view.origin, center), kPetDistance));
    }
}

bool IsHiddenViewBlocker(const eng::Object& model) { return model.layer() == kHiddenBlockersLayer; }

} // namespace lumivex
