/*
 * Holds the battle's shared callbacks, created on first use, and builds team rings.
 */
#include "avatar/actors/built_actor.h"

#include "engine/mesh.h"
#include "engine/physics.h"
#include "models/material_factory.h"

namespace lumivex {

BattleSlots& BattleOfHeroes() {
    static BattleSlots slots;
    return slots;
}

void AddTeamRing(eng::Object& root, const eng::Color& color, float width) {
    const auto ring = eng::createShape(eng::Shape::Cylinder, "TeamRing", &root);
    ring->setLocalPosition({0, 0.02f, 0});
    ring->setLocalScale({width, 0.012f, width});
    // The ring is a mere marker, so a collider that came with the shape is removed lest it block
    // anything.
    if (const auto collider = ring->get<eng::Collider>()) eng::destroy(collider.get());
    ring->get<eng::Renderer>()->setMaterials({CreateSolidColorMaterial(color)});
}

} // namespace lumivex
