#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/state/skill_ids.h"
#include "engine/graphics/device.h"
#include "tests/support/firing_range.h"
#include "tests/support/pictures.h"

#include <cstdlib>
#include <span>

namespace lumivex {
namespace {

struct Moment {
    int Occupation;
    const char* Weapon;
    int SkillId;    ///< -1 fires the weapon
    float Seconds;  ///< after the button
    float Distance; ///< of the enemy
};

/// Draws from a fixed position beside the hero, whose body hides his weapon from the battle's own view.
class SideView final : public eng::Component {
public:
    SideView(const glm::vec3& position, const glm::vec3& focus) : _position(position), _focus(focus) {}
    void beforeCull(eng::Camera&) override {
        object().setPositionAndRotation(_position, eng::lookRotation(_focus - _position));
    }

private:
    glm::vec3 _position, _focus;
};

class WeaponPictures : public PictureTest {
protected:
    static constexpr int kTileWidth = 480, kTileHeight = 300, kColumns = 3;

    /// One tile per moment, row by row from the top. Each must differ from the view before the button.
    static void SaveSheet(std::span<const Moment> moments, const std::string& name) {
        setSize(kTileWidth, kTileHeight);
        const int rows = (static_cast<int>(moments.size()) + kColumns - 1) / kColumns;
        eng::Bitmap sheet(kColumns * kTileWidth, rows * kTileHeight, {0, 0, 0, 255});
        int tile = 0;
        for (const Moment& moment : moments) {
            const eng::Bitmap picture = Shoot(moment);
            const int left = tile % kColumns * kTileWidth,
                      bottom = (rows - 1 - tile / kColumns) * kTileHeight;
            for (int y = 0; y < kTileHeight; ++y) {
                for (int x = 0; x < kTileWidth; ++x) sheet.at(left + x, bottom + y) = picture.at(x, y);
            }
            ++tile;
        }
        save(sheet, name);
    }

private:
    static eng::Bitmap Shoot(const Moment& moment) {
        FiringRange range(moment.Occupation, 20, kStartMapCode);
        eng::Camera& camera = *range.State().Aim.MainCamera;
        // Only the frames that are looked at are drawn.
        const auto draw = [&] {
            camera.setEnabled(true);
            range.SetFrameTime(0.01f);
            range.PlayFrame();
            camera.setEnabled(false);
            return eng::gfx::readScreen();
        };
        camera.setEnabled(false);
        const BotActor& enemy = range.AddDummy(1, moment.Distance);
        range.AddDummy(-2, 3, kTeamLocal).Hp /= 2;
        range.Hold(moment.Weapon);
        range.Battle().Effects().Fx().PurgeAllTimedBuffVfxForHost(range.State().Body.PlayerGo);
        range.AimAt(enemy);
        range.Play(0.3f);
        const eng::Object& hero = *range.State().Body.PlayerGo;
        camera.object().add<SideView>(hero.pointToWorld({2.4f, 1.5f, -1.1f}),
                                      hero.pointToWorld({0, 0.6f, 1.7f}));
        const eng::Bitmap before = draw();

        if (moment.SkillId < 0) {
            LumivexSettings::Instance().SniperHoldToScopeReleaseToFire = false;
            LumivexSettings::Instance().AutoWeaponSwitchMode = 2;
            range.Tap();
        } else {
            range.Learn(moment.SkillId, 5);
            range.Cast();
        }
        for (int frame = eng::roundEven(moment.Seconds * 100); frame > 0; --frame) range.PlayFrame();
        const eng::Bitmap after = draw();

        int changed = 0;
        for (std::size_t i = 0; i < after.pixels.size(); ++i)
            changed += std::abs(after.pixels[i].g - before.pixels[i].g) > 40 ? 1 : 0;
        EXPECT_GT(changed, 200) << moment.Weapon << ", skill " << moment.SkillId;
        return after;
    }
};

TEST_F(WeaponPictures, GunsFire) {
    const Moment moments[] = {
        {kGuardian, "smg_01", -1, 0.01f, 5},      {kGuardian, "shotgun_01", -1, 0.01f, 5},
        {kGunner, "machinegun_01", -1, 0.01f, 5}, {kAssassin, "sniperrifle_01", -1, 0.02f, 6},
        {kAssassin, "pistol_01", -1, 0.01f, 5},   {kChemist, "sprayer_01", -1, 0.25f, 6},
    };
    SaveSheet(moments, "weapons_guns");
}

TEST_F(WeaponPictures, BladesSwingAndLaunchersFire) {
    const Moment moments[] = {
        {kAssassin, "knives_01", -1, 0.12f, 1.8f}, {kGunner, "shield_01", -1, 0.1f, 1.8f},
        {kGuardian, "bow_01", -1, 0.06f, 8},       {kChemist, "crossbow_01", -1, 0, 8},
        {kGunner, "rpg_01", -1, 0.06f, 8},         {kChemist, "grenadelauncher_01", -1, 0.06f, 8},
        {kGuardian, "grenade_01", -1, 0.05f, 8},
    };
    SaveSheet(moments, "weapons_blades_and_launchers");
}

TEST_F(WeaponPictures, GuardianAndGunnerCast) {
    const Moment moments[] = {
        {kGuardian, "smg_01", kSkillCure, 0.25f, 8},
        {kGuardian, "smg_01", kSkillShockwave, 0.2f, 4},
        {kGuardian, "bow_01", kSkillArrowRain, 0.02f, 8},
        {kGuardian, "smg_01", kSkillHealingBeacon, 0.9f, 8},
        {kGunner, "machinegun_01", kSkillShield, 0.5f, 8},
        {kGunner, "machinegun_01", kSkillGallop, 0.5f, 8},
    };
    SaveSheet(moments, "skills_guardian_gunner");
}

TEST_F(WeaponPictures, AssassinAndChemistCast) {
    const Moment moments[] = {
        {kAssassin, "pistol_01", kSkillStealth, 0.3f, 8},
        {kAssassin, "knives_01", kSkillDash, 0.56f, 5},
        {kAssassin, "pistol_01", kSkillTrap, 0.6f, 9},
        {kChemist, "crossbow_01", kSkillConduction, 0.25f, 8},
        {kChemist, "crossbow_01", kSkillOverreaction, 0.3f, 8},
    };
    SaveSheet(moments, "skills_assassin_chemist");
}

} // namespace
} // namespace lumivex
