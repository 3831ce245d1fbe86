#pragma once

#include "engine/asset.h"
#include "engine/object.h"

#include <string>
#include <string_view>

namespace lumivex {

struct BattleState;
struct CtfFlagpoleState;
class EffectsFacade;

inline constexpr float kFlagZoneRadius = 4.9f;
/// How long a side must own the capture point to win.
inline constexpr float kDominationHoldSeconds = 180;
inline constexpr eng::Color kDominationRingColor{0.96f, 0.97f, 0.93f, 0.88f};

/// A flat ring on the ground, with the material that tints it.
struct GroundRing {
    eng::Ref<eng::Object> Object;
    eng::Ref<eng::Material> Material;
};

/// Builds what the selected mode is played around: the capture point, the flagpoles or the treasure.
class ObjectiveProps {
public:
    ObjectiveProps(BattleState& state, EffectsFacade& effects) : _state(state), _effects(effects) {}

    /// After the survey and before anybody is placed: the treasure mode may swap the bases and spawn lists.
    void BuildModeObjectives();

    /// Without `spawnPoleGeometry` the map's scenery shows the pole.
    CtfFlagpoleState BuildAuthenticCtfFlagpole(int index, const glm::vec3& groundPos, bool spawnPoleGeometry,
                                               float poleHeight);
    /// Shows the owner's flag at its height, with the effects of the pole's state.
    void RefreshCtfFlagpoleVisual(CtfFlagpoleState& pole, bool ownerChanged);

    eng::Ref<eng::Object> CreateTreasureChestProp(std::string_view name, const glm::vec3& groundPos);
    eng::Ref<eng::Object> CreateStaticVaultChestProp(std::string_view name, const glm::vec3& groundPos,
                                                     bool isBlueTeam);
    eng::Ref<eng::Object> CreateTreasureIngotProp(std::string_view name, const glm::vec3& groundPos);
    GroundRing CreateHollowDominationPerimeterRing(const glm::vec3& center, float radius,
                                                   const eng::Color& color);
    eng::Ref<eng::Object> CreateFactionBasePad(std::string_view name, const glm::vec3& pos,
                                               const eng::Color& color);
    eng::Ref<eng::Object> CreateFlagBeacon(std::string_view name, const glm::vec3& groundPos,
                                           const eng::Color& color);

private:
    void BuildDomination();
    void BuildFlagpoles();
    bool TryBuildSceneFlagpoles();
    void BuildTreasure();
    eng::Ref<eng::Object> CreateRoot(std::string_view name, const glm::vec3& position) const;
    void SpawnLoop(std::string_view path, const glm::vec3& position, eng::Object* parent, float scale = 1);

    BattleState& _state;
    EffectsFacade& _effects;
};

} // namespace lumivex
