#pragma once

#include "battle/actors/actor_factory.h"
#include "battle/actors/actors_facade.h"
#include "battle/player/player_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/view/battle_camera.h"
#include "battle/view/view_facade.h"
#include "content/catalogs/weapon_classes.h"
#include "content/teams.h"
#include "engine/render.h"
#include "settings/player_settings.h"
#include "tests/support/battle_match.h"

#include <gtest/gtest.h>

#include <string>
#include <string_view>

namespace lumivex {

/// The hero alone on a flat floor, standing at the origin and looking along +z, without equipment bonuses.
class LoneHero : public BattleMatch {
public:
    explicit LoneHero(Occupation occupation = Occupation::Guardian, float framesPerSecond = 60,
                      std::string_view wing = {})
        : BattleMatch(1, 1 / framesPerSecond) {
        Battle().ApplyOccupationDefaults(occupation);
        Player().EquippedBadgeRes.clear();
        Player().EquippedBossSkillIndex = -1;
        Player().EquippedWingId = wing;
        Start({.Map = kFlatFloor, .Occupation = occupation, .Bots = 0});
        PlaceHero({0, HeroPosition().y, 0});
        Run(0.5f);
        Floor = HeroPosition().y;
    }
    ~LoneHero() { static_cast<SettingValues&>(LumivexSettings::Instance()) = {}; }

    ViewFacade& View() { return Battle().View(); }
    eng::Camera& Camera() { return *State().Aim->MainCamera; }
    glm::vec3 CameraPosition() { return Camera().object().position(); }
    float Height() { return HeroPosition().y - Floor; }
    bool Grounded() { return State().Body->PlayerCc->grounded(); }
    /// Changes only what the rules take the weapon for.
    void HoldClass(std::string_view weaponClass) {
        State().Loadout->ActiveWeapon().WeaponClass = ClassifyWeapon(weaponClass);
    }

    /// It acts in whole frames, but not in `StepHero`.
    BotActor& AddActor(float x, float z, BattleTeam team = BattleTeam::Opponents) {
        const glm::vec3 position(x, Floor, z);
        BotActor& actor = Battle().Actors().Factory().CreateBot(
            {.Name = "Actor" + std::to_string(State().Actors->Count()), .Team = team, .Spawn = position});
        actor.Root->setPosition(position);
        actor.SpawnProtection = 0;
        actor.Hp = actor.MaxHp = 5000;
        return actor;
    }
    /// Steps the hero and his camera only, so that actors neither move nor think.
    void StepHero(float seconds) {
        constexpr float kStep = 1 / 60.0f;
        for (int i = 0; i < eng::roundEven(seconds / kStep); ++i) {
            Battle().Player().UpdatePlayer(kStep);
            View().Camera().UpdateCamera(kStep);
        }
    }

    float Floor = 0;
};

} // namespace lumivex
