#pragma once

#include "battle/feeds/plate_feed.h"
#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"

#include <array>
#include <cstddef>
#include <span>
#include <vector>

namespace lumivex::hud {

/// Whether an object in the line of sight hides a plate. Invisible walls and other characters don't.
bool IsOverheadLinecastBlocker(const eng::Object* hit);

/// What is anchored in the world, below every control: name plates and rising damage numbers, both pooled.
class OverheadLayer {
public:
    void InitializeOverheadAndDamagePools(eng::Object& panel);
    void UpdateOverheadAndDamagePools(const Frame& frame);
    /// With all popups in use, it takes the oldest.
    void SpawnFloatingDamagePopup(const BattleState& state, const glm::vec3& worldPos, int damage,
                                  bool isCrit);
    void ClearFloatingDamagePopups();
    /// How many of the plates that are shown belong to the other side.
    int EnemyPlateCount() const { return _enemyPlates; }

private:
    struct OverheadPlateWidget {
        ImageRef FrameBg, HpFill, ShieldFill;
        Label NameTxt;
    };
    struct DamagePopupWidget {
        Label Txt;
        glm::vec3 WorldPos{0};
        float ScreenDriftX = 0;
        float Lift = 0; ///< above those that it would cover
        float Age = 0, Lifetime = 0;
        bool IsCrit = false;
        bool IsActive() const { return Age < Lifetime; }
    };
    struct SightTest {
        int Frame = -1000;
        bool Occluded = false;
    };
    struct Projection;
    struct SeenActor {
        const OverheadActorPlateData* Actor;
        glm::vec3 ViewportPoint;
        std::size_t Index; ///< in `_barsShown`
    };
    static constexpr std::size_t kPlates = 18;

    /// Returns the number of plates that it has arranged.
    std::size_t ShowPlates(LumivexBattleController& battle, const Projection& view);
    bool IsOccluded(std::size_t index, const glm::vec3& eye);
    /// A bar that would lie across a more important one is left out, and so is a name that would run into a
    /// bar or another name.
    void ArrangePlates(std::span<SeenActor> seen, const Projection& view);
    static float ScaleOf(const SeenActor& actor);
    static void FillPlate(OverheadPlateWidget& plate, const OverheadActorPlateData& actor);
    static void UpdateSingleDamagePopupVisual(DamagePopupWidget& popup, const Projection& view);
    /// One blast may hurt several who stand together.
    void LiftAboveOthers(DamagePopupWidget& popup) const;

    ObjectRef _root;
    std::array<OverheadPlateWidget, kPlates> _plates;
    std::array<DamagePopupWidget, 24> _popups;
    std::array<SightTest, 32> _sightTests; ///< by the position in the list of actors
    std::array<bool, 32> _barsShown{};     ///< likewise, in the last frame
    std::vector<OverheadActorPlateData> _actors;
    int _enemyPlates = 0;
};

} // namespace lumivex::hud
