/*
 * Looks up once what a weapon's model id implies, then derives a bot's firing pace and damage from
 * it, with fixed defaults when there are no mechanics.
 */
#include "battle/bots/bot_weapon.h"

#include "battle/state/weapon_titles.h"
#include "content/catalogs/weapon_classes.h"
#include "content/catalogs/weapon_mechanics.h"
#include "content/data_manager.h"
#include "engine/space.h"
#include "models/model_factory.h"

#include <algorithm>

namespace lumivex {

BotWeapon::BotWeapon(std::string_view modelId)
    : ModelId(modelId), Class(ClassifyWeapon(modelId)), KillIconPath(ResolveKillWeaponIcon(modelId)) {
    auto* content = LumivexDataManager::Instance();
    if (!content) return;
    Mechanics = content->Weapons().ResolveWeaponMech(modelId);
    ProjectileMeshPath = ResolveProjectileMeshPath(modelId).value_or("");
}

float BotWeapon::ShotInterval() const {
    if (!Mechanics) return 0.12f;
    // A fire rate of 10 gives 1 / 9.2, about 0.109 s. The floor of 0.55 prevents a division by
    // zero.
    return std::clamp(1 / std::max(0.92f * Mechanics->FireRate, 0.55f), 0.095f, 1.45f);
}

int BotWeapon::BaseDamage() const {
    // Without mechanics this is 210 * 0.88 = 184.8, rounded to 185.
    return std::clamp(eng::roundEven((Mechanics ? Mechanics->Damage : 210) * 0.88f), 42, 620);
}

} // namespace lumivex
