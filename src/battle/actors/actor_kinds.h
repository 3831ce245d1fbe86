#pragma once

#include <algorithm>
#include <array>
#include <string_view>

/// The kinds of minions and mutants. The numbers choose the models.
namespace lumivex {

// Values of `BotActor::MinionArchetype`.
inline constexpr int kMinionGunner = 0, kMinionKnife = 1, kMinionGrenadier = 2;

// Values of `BotActor::MutantArchetype`.
inline constexpr int kMutantZombieMother = 0, kMutantGardener = 1, kMutantMiner = 2, kMutantFisherman = 3,
                     kMutantWerewolfMother = 4, kMutantWerewolf = 5;

/// Of claws, of a bot's dash and of the zombie hunter's stick.
inline constexpr std::string_view kKillIconClaw = "ui/ingamef/kill_weapon_icon/knives_01.tga";

constexpr bool IsMotherArchetype(int archetype) {
    return archetype == kMutantZombieMother || archetype == kMutantWerewolfMother;
}

constexpr std::string_view MutantTitle(int archetype) {
    constexpr std::array<std::string_view, 6> kTitles{"Thủ Lĩnh Zombie",   "Zombie Làm Vườn",
                                                      "Zombie Thợ Mỏ",     "Zombie Ngư Dân",
                                                      "Sói Vương Đầu Đàn", "Người Sói Khát Máu"};
    return kTitles[std::clamp(archetype, kMutantZombieMother, kMutantWerewolf)];
}

} // namespace lumivex
