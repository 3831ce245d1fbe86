#include "battle/bots/bot_weapon.h"

#include "battle/state/weapon_titles.h"
#include "content/catalogs/weapon_mechanics.h"
#include "content/data_manager.h"
#include "content/weapon_class.h"
#include "engine/space.h"
#include "engine/text.h"
#include "models/model_factory.h"

#include <algorithm>
#include <utility>

namespace lumivex {

namespace {

namespace word = weapon_class;

constexpr std::pair<std::string_view, BotWeaponClass> kClasses[] = {
    {word::kPistol, BotWeaponClass::Pistol},   {word::kMachineGun, BotWeaponClass::MachineGun},
    {word::kShotgun, BotWeaponClass::Shotgun}, {word::kSniperRifle, BotWeaponClass::SniperRifle},
    {word::kRpg, BotWeaponClass::Rpg},         {word::kGrenadeLauncher, BotWeaponClass::GrenadeLauncher},
    {word::kBow, BotWeaponClass::Bow},         {word::kCrossbow, BotWeaponClass::Crossbow},
    {word::kSprayer, BotWeaponClass::Sprayer}, {word::kKnives, BotWeaponClass::Knives},
};

bool Contains(std::string_view text, std::string_view part) {
    return text.find(part) != std::string_view::npos;
}

std::string_view GuessClassWord(std::string_view modelId) {
    if (Contains(modelId, "sniper")) return word::kSniperRifle;
    // "crossbow" must come before "bow", which it contains.
    for (const std::string_view candidate : {word::kMachineGun, word::kShotgun, word::kRpg, word::kCrossbow,
                                             word::kBow, word::kGrenadeLauncher}) {
        if (Contains(modelId, candidate)) return candidate;
    }
    return word::kSmg;
}

} // namespace

BotWeapon::BotWeapon(std::string_view modelId)
    : ModelId(modelId), KillIconPath(ResolveKillWeaponIcon(modelId)),
      HasLongRange(Contains(modelId, "sniper") || Contains(modelId, word::kBow)) {
    if (auto* content = LumivexDataManager::Instance()) {
        Mechanics = content->Weapons().ResolveWeaponMech(modelId);
        ProjectileMeshPath = ResolveProjectileMeshPath(modelId).value_or("");
    }
    ClassWord = Mechanics && !Mechanics->ClassName.empty() ? eng::lower(Mechanics->ClassName)
                                                           : std::string(GuessClassWord(modelId));
    for (const auto& [name, weaponClass] : kClasses) {
        if (name == ClassWord) Class = weaponClass;
    }
}

bool BotWeapon::IsSingleShot() const {
    using enum BotWeaponClass;
    return Class == SniperRifle || Class == Bow || Class == Rpg || Class == GrenadeLauncher ||
           Class == Crossbow || Class == Shotgun;
}

float BotWeapon::ShotInterval() const {
    if (!Mechanics) return 0.12f;
    return std::clamp(1 / std::max(0.92f * Mechanics->FireRate, 0.55f), 0.095f, 1.45f);
}

int BotWeapon::BaseDamage() const {
    return std::clamp(eng::roundEven((Mechanics ? Mechanics->Damage : 210) * 0.88f), 42, 620);
}

} // namespace lumivex
