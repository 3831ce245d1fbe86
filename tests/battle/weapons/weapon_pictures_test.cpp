/*
 * Fires each kind of weapon and casts skills, and saves the results as sheets of tiles for people
 * to look at. For one tile a new firing range is built, a picture is taken just before the button
 * is pressed and another a set time after it. The second becomes the tile, and it must differ
 * clearly from the first, so an effect that draws nothing fails without anybody looking. A
 * component on the camera moves it beside the hero for the drawn frames, while the battle goes on
 * steering its own view.
 */
#include "battle/effects/effects_facade.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/vfx.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/touch_input.h"
#include "engine/graphics/device.h"
#include "progression/growth/skill_ids.h"
#include "tests/support/firing_range.h"
#include "tests/support/pictures.h"

#include <cstdlib>
#include <span>

namespace lumivex {
namespace {

/// Where the camera stands and what it looks at, in the hero's space.
struct Framing {
    glm::vec3 Position, Focus;
};
// Frames the hero alone; the ones below look further ahead to take in the enemy, the projectile or
// the ally at his left.
constexpr Framing kClose{{2.6f, 1.3f, 1.6f}, {0, 0.7f, 0.1f}};
constexpr Framing kDuel{{2.9f, 1.1f, 0.9f}, {0, 0.75f, 0.7f}};
/// Low, so that bright streaks are seen against the wall.
constexpr Framing kLineOfFire{{4.1f, 0.5f, 1.4f}, {0, 0.75f, 1.9f}};
constexpr Framing kLaunch{{2.9f, 0.6f, 1.6f}, {0, 0.75f, 1.1f}};
constexpr Framing kGroup{{3.9f, 1.9f, -0.4f}, {-0.5f, 0.55f, 1.3f}};
constexpr Framing kWide{{6.5f, 3.2f, -1}, {0, 0.4f, 1.5f}};

// View and Stick have defaults, so a row may leave them out and then gets the line of fire and a
// stick at rest.
struct Moment {
    lumivex::Occupation Occupation;
    const char* Weapon;
    int SkillId;    ///< -1 fires the weapon
    float Seconds;  ///< after the button
    float Distance; ///< of the enemy
    Framing View = kLineOfFire;
    glm::vec2 Stick{0};
};

/// Draws from beside the hero, whose body hides his weapon from the battle's own view.
class SideView final : public eng::Component {
public:
    SideView(LumivexBattleController* battle, const Framing& framing) : _battle(battle), _framing(framing) {}
    // Runs just before drawing, after the battle has placed its camera, so it has the last word.
    // Only the yaw is taken from the aim, which keeps the picture level when the hero aims up or
    // down.
    void beforeCull(eng::Camera& camera) override {
        const BattleState& state = _battle->State();
        const glm::quat facing = eng::euler(0, state.Aim->Yaw, 0);
        object().setPositionAndRotation(state.Body->Position() + facing * _framing.Position,
                                        facing * eng::lookRotation(_framing.Focus - _framing.Position));
        camera.fieldOfView = 42;
        // A step of zero seconds turns the streaks to the new position without moving them on, so
        // it has to follow the camera's placing.
        _battle->Effects().Shots().Update(0); // Bullet streaks turn to the camera.
    }

private:
    LumivexBattleController* _battle;
    Framing _framing;
};

class WeaponPictures : public PictureTest {
protected:
    static constexpr int kTileWidth = 640, kTileHeight = 360, kColumns = 2;

    /// One tile per moment, row by row from the top. Each must differ from the view before the button.
    static void SaveSheet(std::span<const Moment> moments, const std::string& name) {
        setSize(kTileWidth, kTileHeight);
        // Rounds up, so a last row that is only partly filled still gets its place: 6 moments make
        // (6 + 1) / 2 = 3 rows.
        const int rows = (static_cast<int>(moments.size()) + kColumns - 1) / kColumns;
        eng::Bitmap sheet(kColumns * kTileWidth, rows * kTileHeight, {0, 0, 0, 255});
        int tile = 0;
        for (const Moment& moment : moments) {
            const eng::Bitmap picture = Shoot(moment);
            // Rows of a bitmap count from the bottom, so the first tiles get the highest offset.
            // With 3 rows tile 0 starts at y 720 and tile 5 at x 640, y 0.
            const int left = tile % kColumns * kTileWidth,
                      bottom = (rows - 1 - tile / kColumns) * kTileHeight;
            for (int y = 0; y < kTileHeight; ++y) {
                for (int x = 0; x < kTileWidth; ++x) sheet.at(left + x, bottom + y) = picture.at(x, y);
            }
            ++tile;
        }
        savePicture(sheet, name);
    }

private:
    static eng::Bitmap Shoot(const Moment& moment) {
        // Starts at 20 frames a second to get through the preparation quickly. The first call of
        // draw changes this to steps of 0.01 s.
        FiringRange range(moment.Occupation, 20, kStartMapCode);
        eng::Camera& camera = *range.State().Aim->MainCamera;
        // Only the frames that are looked at are drawn.
        const auto draw = [&] {
            camera.setEnabled(true);
            range.SetFrameTime(0.01f);
            range.PlayFrame();
            camera.setEnabled(false);
            return eng::gfx::readScreen();
        };
        camera.setEnabled(false);
        // Comes before the dummies, which are placed relative to the hero.
        range.PlaceHero({-26.5f, range.HeroPosition().y, 8}); // on plain floor
        const BotActor& enemy = range.AddDummy(0, moment.Distance);
        // Gives skills an ally at half health, so that a heal has somebody to work on.
        if (moment.SkillId >= 0) range.AddDummy(-2, 1.6f, BattleTeam::Local).Hp /= 2;
        range.Hold(moment.Weapon);
        // Clears the effects the hero already carries; one that ended between the two pictures
        // would pass for a change made by the weapon.
        range.Battle().Effects().Fx().PurgeAllTimedBuffVfxForHost(range.State().Body->PlayerGo);
        range.AimAt(enemy);
        range.Play(0.3f);
        // Added before the first picture, so both are taken from the same side and differ by the
        // action alone.
        camera.object().add<SideView>(&range.Battle(), moment.View);
        const eng::Bitmap before = draw();

        range.Input().JoystickMove = moment.Stick;
        if (moment.SkillId < 0) {
            // The button is pressed and never released here, so a sniper rifle that waits for the
            // release would not fire at all.
            LumivexSettings::Instance().SniperHoldToScopeReleaseToFire = false;
            LumivexSettings::Instance().AutoWeaponSwitchMode = 2;
            range.Input().FireHeld = true;
        } else {
            range.Learn(moment.SkillId, 5);
            range.Cast();
        }
        // Stops one frame early because draw plays the last one. For 0.02 s that is one frame here
        // and one in draw; for 0.01 s the loop does nothing.
        for (int frame = eng::roundEven(moment.Seconds * 100); frame > 1; --frame) range.PlayFrame();
        const eng::Bitmap after = draw();

        int changed = 0;
        // Small differences from light or breathing stay under the threshold of 40. More than 200
        // of the 230400 pixels have to pass it.
        for (std::size_t i = 0; i < after.pixels.size(); ++i)
            changed += std::abs(after.pixels[i].g - before.pixels[i].g) > 40 ? 1 : 0;
        EXPECT_GT(changed, 200) << moment.Weapon << ", skill " << moment.SkillId;
        return after;
    }
};

TEST_F(WeaponPictures, GunsFire) {
    // Times of one or two frames catch a shot at its very start, while the sprayer gets 0.3 s to
    // build up its stream.
    const Moment moments[] = {
        {Occupation::Guardian, "smg_01", -1, 0.02f, 4},
        {Occupation::Guardian, "shotgun_01", -1, 0.02f, 4},
        {Occupation::Gunner, "machinegun_01", -1, 0.02f, 4},
        {Occupation::Assassin, "sniperrifle_01", -1, 0.02f, 4},
        {Occupation::Assassin, "pistol_01", -1, 0.01f, 4},
        {Occupation::Chemist, "sprayer_01", -1, 0.3f, 4},
    };
    SaveSheet(moments, "weapons_guns");
}

TEST_F(WeaponPictures, BladesSwing) {
    // The enemy stands at 1.8 m, near enough to be in the picture with the blade.
    const Moment moments[] = {
        {Occupation::Assassin, "knives_01", -1, 0.18f, 1.8f, {{2.6f, 2, 0.2f}, {0, 0.65f, 0.7f}}},
        {Occupation::Gunner, "shield_01", -1, 0.21f, 1.8f, kDuel},
    };
    SaveSheet(moments, "weapons_melee");
}

TEST_F(WeaponPictures, LaunchersFire) {
    // The rpg appears twice: once just after the launch and once at 0.3 s, from further away and
    // with a nearer enemy.
    const Moment moments[] = {
        {Occupation::Guardian, "bow_01", -1, 0.05f, 8, kLaunch},
        {Occupation::Chemist, "crossbow_01", -1, 0.02f, 8, kLaunch},
        {Occupation::Gunner, "rpg_01", -1, 0.05f, 8},
        {Occupation::Chemist, "grenadelauncher_01", -1, 0.05f, 8, kLaunch},
        {Occupation::Guardian, "grenade_01", -1, 0.1f, 8},
        {Occupation::Gunner, "rpg_01", -1, 0.3f, 6, {{7, 2, 1}, {0, 1, 3}}},
    };
    SaveSheet(moments, "weapons_launchers");
}

TEST_F(WeaponPictures, GuardianAndGunnerCast) {
    // Gallop is the one row with a stick, pushed forward from the moment of the cast so that the
    // hero is seen running.
    const Moment moments[] = {
        {Occupation::Guardian, "smg_01", kSkillCure, 0.7f, 8, kClose},
        {Occupation::Guardian, "smg_01", kSkillShockwave, 0.2f, 3, kWide},
        {Occupation::Guardian, "bow_01", kSkillArrowRain, 0.02f, 8, {{3.4f, 1.3f, 2.8f}, {0, 0.6f, 1.5f}}},
        {Occupation::Guardian, "smg_01", kSkillHealingBeacon, 0.75f, 8, kGroup},
        {Occupation::Gunner, "machinegun_01", kSkillShield, 0.5f, 8, kClose},
        {Occupation::Gunner,
         "machinegun_01",
         kSkillGallop,
         0.7f,
         8,
         {{2.8f, 1.2f, 0.6f}, {0, 0.65f, -0.4f}},
         {0, 1}},
    };
    SaveSheet(moments, "skills_guardian_gunner");
}

TEST_F(WeaponPictures, AssassinAndChemistCast) {
    // Overreaction is taken at two moments, first close on the hero at 0.55 s and then at 0.82 s
    // with an enemy beside him.
    const Moment moments[] = {
        {Occupation::Assassin, "pistol_01", kSkillStealth, 0.3f, 8, kClose},
        {Occupation::Assassin, "knives_01", kSkillDash, 0.56f, 5.5f, {{3, 1.2f, 0.4f}, {0, 0.65f, 0}}},
        {Occupation::Assassin, "pistol_01", kSkillTrap, 0.6f, 9, {{2.9f, 1.6f, 1.2f}, {0, 0.5f, 1}}},
        {Occupation::Chemist, "crossbow_01", kSkillConduction, 0.35f, 8, kGroup},
        {Occupation::Chemist, "crossbow_01", kSkillOverreaction, 0.55f, 8, kClose},
        {Occupation::Chemist, "crossbow_01", kSkillOverreaction, 0.82f, 1.8f, kDuel},
    };
    SaveSheet(moments, "skills_assassin_chemist");
}

} // namespace
} // namespace lumivex
