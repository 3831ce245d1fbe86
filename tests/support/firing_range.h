/*
 * Turns a `BattleMatch` into a place for measuring weapons and skills. A test arms the hero, adds
 * dummies, aims and then plays frames, and reads the damage from `Hits` or from what a dummy has
 * lost. `Play`, `Tap` and `Cast` all go through `PlayFrame`, which puts the dummies back to their
 * posts before and after the frame. The inherited `Run` and `Frames` don't do that, so dummies are
 * free to act in them.
 */
#pragma once

#include "battle/actors/actor_factory.h"
#include "battle/actors/actors_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_setup.h"
#include "battle/state/touch_input.h"
#include "battle/view/battle_camera.h"
#include "battle/view/view_facade.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "content/occupation.h"
#include "engine/render.h"
#include "progression/weapons/arsenal.h"
#include "settings/player_settings.h"
#include "tests/support/battle_match.h"

#include <cmath>
#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

/// A hero without skills or bonuses who looks along +z, and dummies that stand still. Damage is exact.
class FiringRange : public BattleMatch {
public:
    static constexpr float kDummyHp = 50000;

    struct Hit {
        int Damage = 0;
        bool Crit = false;
    };

    explicit FiringRange(Occupation occupation = Occupation::Guardian, float framesPerSecond = 60,
                         std::string_view map = kFlatFloor)
        : BattleMatch(1, 1 / framesPerSecond), _framesPerSecond(framesPerSecond) {
        // The settings belong to the whole process, which is why the destructor puts them back.
        LumivexSettings::Instance().AimAssist = false;
        // `Select` applies the defaults only when the occupation changes. Here they are applied in
        // any case, and before skills and badges are cleared, so that they can't bring any back.
        Battle().ApplyOccupationDefaults(occupation);
        Player().SkillLevelsById.clear();
        Player().EquippedBadgeRes.clear();
        Player().EquippedBossSkillIndex = -1;
        Start({.Map = map, .Occupation = occupation, .Bots = 0});
        MakeDamageExact();
        // Only the flat floor is sure to be free at its middle. On a real map the hero keeps the
        // place and the view that the start gave him.
        if (map == kFlatFloor) PlaceHero({0, HeroPosition().y, 0});
        Run(0.3f);
        // Subscribed after the opening frames, so `Hits` starts empty.
        _hits = Battle().Events().OnHitTarget.subscribe([this](int damage, bool crit) {
            Hits.push_back({damage, crit});
        });
    }
    // Resets just the `SettingValues` part and leaves alone what `LumivexSettings` adds to it.
    ~FiringRange() { static_cast<SettingValues&>(LumivexSettings::Instance()) = {}; }

    WeaponSlots& Slots() { return Battle().Weapons().Slots(); }
    WeaponSlotDef& Weapon() { return State().Loadout->ActiveWeapon(); }

    WeaponRef Own(std::string_view folder) {
        return Player().Weapons().AddWeaponInstance(
            {.Resource = "mesh/weapon/" + std::string(folder) + "/rv1_lod0"});
    }
    /// Gives the hero a new weapon and draws it, ready to fire.
    void Hold(std::string_view folder, int slot = 0) {
        Slots().EquipWeaponInstanceToSlot(slot, Own(folder).get(), true);
        // The slot may be the active one already. Going to its neighbour first makes the second
        // call a real change of weapon, so `slot + 1` must be a slot too.
        Slots().SwitchToWeaponSlot(slot + 1, false);
        Slots().SwitchToWeaponSlot(slot, false);
        Play(0.5f);
    }
    /// An active skill also goes into the first slot.
    void Learn(int skillId, int level, bool active = true) {
        Player().SkillLevelsById[skillId] = level;
        // A second active skill replaces the first one here, though both keep their levels.
        if (active) Player().EquippedActiveSkills[State().Setup->SelectedOccupation][0] = skillId;
    }

    /// To the right of the hero and ahead of him, facing him.
    BotActor& AddDummy(float right, float ahead, BattleTeam team = BattleTeam::Opponents,
                       ActorKind kind = ActorKind::Hero) {
        // The offset turns with the hero's view. At yaw 0, `AddDummy(2, 10)` stands 2 to the side
        // along x and 10 ahead along z, at the hero's height.
        const glm::vec3 position =
            HeroPosition() + eng::euler(0, State().Aim->Yaw, 0) * glm::vec3(right, 0, ahead);
        BotActor& dummy =
            Battle().Actors().Factory().CreateBot({.Name = "Dummy" + std::to_string(State().Actors->Count()),
                                                   .Team = team,
                                                   .Spawn = position,
                                                   .Kind = kind});
        dummy.Root->setPositionAndRotation(position, eng::euler(0, State().Aim->Yaw + 180, 0));
        dummy.SpawnProtection = 0;
        dummy.Hp = dummy.MaxHp = kDummyHp;
        // The post keeps a plain pointer, so the actor must stay alive for as long as frames are
        // played.
        _posts.push_back({&dummy, position, dummy.Root->rotation()});
        return dummy;
    }
    // Changes the post, because a dummy moved by its root alone would be put back in the next
    // frame. It has no effect on an actor that didn't come from `AddDummy`.
    void MoveDummy(const BotActor& dummy, const glm::vec3& position, float yaw) {
        for (Post& post : _posts) {
            if (post.Dummy == &dummy) post = {post.Dummy, position, eng::euler(0, yaw, 0)};
        }
        HoldDummies();
    }
    // The sum since the dummy was added. For a single shot, take the difference between two calls.
    static float Lost(const BotActor& dummy) { return dummy.MaxHp - dummy.Hp; }

    void AimAt(const glm::vec3& point) {
        HeroAim& aim = *State().Aim;
        // Turning the view can also move the camera, which changes the direction to the point.
        // Each pass therefore measures again from the updated camera and corrects what is left.
        // The point must not lie at the camera itself, where there is no direction to normalize.
        for (int pass = 0; pass < 12; ++pass) {
            Battle().View().Camera().UpdateCamera(1);
            const eng::Ray view = aim.MainCamera->viewportRay({0.5f, 0.5f});
            const glm::vec3 wanted = glm::normalize(point - view.origin);
            aim.Yaw += eng::deltaAngle(eng::yawOf(view.direction), eng::yawOf(wanted));
            // Pitch grows downwards: from a level view to a point 10 degrees below, 0 - (-10) adds
            // 10.
            aim.Pitch += glm::degrees(std::asin(view.direction.y) - std::asin(wanted.y));
        }
    }
    void AimAt(const BotActor& dummy) { AimAt(dummy.Root->position() + eng::kUp * 0.55f); }

    /// Whole frames, in which the dummies neither walk nor fight.
    void Play(float seconds) {
        // Rounded to whole frames: at 60 frames per second 0.5 s plays 30, and 0.005 s plays none.
        for (int frame = eng::roundEven(seconds * _framesPerSecond); frame > 0; --frame) PlayFrame();
    }
    void PlayFrame() {
        // Held before the frame so that it begins with the dummies at their posts, and after it so
        // that a test reads them there.
        HoldDummies();
        Frames();
        HoldDummies();
    }
    /// One frame with the fire button down, and one with it up.
    void Tap() {
        // The frame with the button up ends the press, so the next `Tap` counts as a new one.
        for (const bool held : {true, false}) {
            Input().FireHeld = held;
            PlayFrame();
        }
    }
    void Cast(int slot = 0) {
        Input().SkillQueued = slot;
        PlayFrame();
    }

    std::vector<Hit> Hits; ///< by the hero

private:
    struct Post {
        BotActor* Dummy;
        glm::vec3 Position;
        glm::quat Rotation;
    };

    void HoldDummies() {
        for (const auto& [dummy, position, rotation] : _posts) {
            dummy->Root->setPositionAndRotation(position, rotation);
            dummy->SmoothedHorizVel = dummy->SmoothedMoveInput = eng::kZero;
            // Refilled around every frame, so these timers never get near their end.
            dummy->FireTimer = dummy->BotWeaponSwapCd = dummy->BotDodgeRollCd = 9;
            dummy->SkillCds = {9, 9};
            dummy->HopOffsetY = dummy->HopVelY = 0;
        }
    }

    float _framesPerSecond;
    std::vector<Post> _posts;
    // Declared after `Hits`, so the subscription ends before the list that its callback fills.
    eng::Subscription _hits;
};

} // namespace lumivex
