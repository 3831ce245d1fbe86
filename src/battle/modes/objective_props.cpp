/*
 * Builds the objects of the selected game mode and stores them, with their starting values, in the
 * shared goals. BuildModeObjectives is the way in: it sets a capture centre, then runs the builder
 * of the one mode that is selected. The builders take their points from objective_points, hang
 * their roots on the match's BattleRoot, which must exist by then, and fill the roots with models,
 * rings and looping effects. Flagpoles change their look later on: RefreshCtfFlagpoleVisual
 * derives flag, height and effects from the pole's state, so that state has to be updated before
 * the call.
 */
#include "battle/modes/objective_props.h"

#include "battle/actors/prop_fitting.h"
#include "battle/arena/ground.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/props.h"
#include "battle/effects/vfx.h"
#include "battle/modes/objective_points.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "content/game_mode.h"
#include "content/maps/map_level.h"
#include "content/teams.h"
#include "engine/text.h"
#include "models/flagpoles.h"
#include "models/material_factory.h"
#include "models/model_factory.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <utility>

namespace lumivex {

namespace {

constexpr int kIngots = 8;
/// How far the middle of a flag hangs from its pole.
constexpr float kFlagOffset = 0.55f;

// Segments must not be 0, because CreateRingMesh divides by it.
struct RingShape {
    std::string_view Name;
    float InnerRadius = 0, OuterRadius = 0;
    float Height = 0;
    std::uint32_t Segments = 0;
    float TextureRepeats = 0;
};

// Lays a flat band of vertex pairs, the inner one at index 2k and the outer one at 2k + 1, and
// joins neighbouring pairs by two triangles. 48 segments give 98 vertices and 96 triangles.
eng::Ref<eng::Mesh> CreateRingMesh(const RingShape& ring) {
    eng::Mesh::Data data;
    auto& triangles = data.submeshes.emplace_back();
    // Runs one step past the last segment: the final pair lies on the first one but carries the
    // full texture coordinate, so the texture closes without running backwards.
    for (std::uint32_t k = 0; k <= ring.Segments; ++k) {
        const float fraction = static_cast<float>(k) / static_cast<float>(ring.Segments);
        const glm::vec3 outward(std::cos(eng::kTwoPi * fraction), 0, std::sin(eng::kTwoPi * fraction));
        for (const bool outer : {false, true}) {
            data.positions.push_back(outward * (outer ? ring.OuterRadius : ring.InnerRadius) +
                                     eng::kUp * ring.Height);
            data.normals.push_back(eng::kUp);
            data.uv.emplace_back(ring.TextureRepeats * fraction, outer ? 1.0f : 0.0f);
        }
        // The last pair starts no segment. With 48 segments the highest index is 2 * 47 + 3 = 97,
        // the last vertex.
        if (k < ring.Segments)
            triangles.insert(triangles.end(), {2 * k, 2 * k + 2, 2 * k + 1, 2 * k + 1, 2 * k + 2, 2 * k + 3});
    }
    return eng::Mesh::create(std::move(data), ring.Name);
}

// The band is 0.34 wide and lies inside the radius, so its outer edge is the edge of the zone. It
// is raised by 0.06 to keep it out of the ground's plane.
GroundRing CreateCtfZoneGroundRing(eng::Object& parent, float radius, const eng::Color& color) {
    GroundRing ring{eng::Object::create("CtfCaptureZoneRing3D", &parent),
                    CreateAdditiveVfxMaterial(LoadEffectTexture("vfx/textures/vfx_glow.dds", 128), color)};
    ring.Object->setLocalPosition({0, 0.06f, 0});
    const auto mesh = CreateRingMesh({.Name = "CtfZoneRingMesh",
                                      .InnerRadius = std::max(radius - 0.34f, 0.2f),
                                      .OuterRadius = radius,
                                      .Segments = 48,
                                      .TextureRepeats = 4});
    ring.Object->add<eng::MeshRenderer>(mesh, std::vector{ring.Material})->setCastsShadow(false);
    return ring;
}

// Position and scale are local, so a scaled parent scales the block as well. CreateFlagBeacon
// counts on this.
eng::Ref<eng::Object> AddBlock(eng::Shape shape, eng::Object* parent, const glm::vec3& localPosition,
                               const glm::vec3& localScale, const eng::Color& color) {
    eng::Ref<eng::Object> block = CreateColoredShape(shape, "Block", parent, color);
    block->setLocalPosition(localPosition);
    block->setLocalScale(localScale);
    return block;
}

eng::Ref<eng::Object> CreateFallbackClothFlag(eng::Object& slider, const eng::Color& color) {
    return AddBlock(eng::Shape::Cube, &slider, {kFlagOffset, 0, 0}, {1.1f, 0.65f, 0.06f}, color);
}

/// An inactive flag on the slider: the map's own model, else that of a known flag map, else a plain cloth.
eng::Ref<eng::Object> CreateFlag(eng::Object& slider, const std::string& scene, bool blue) {
    const std::string file = blue ? "/flag_blue" : "/flag_red";
    eng::Ref<eng::Object> flag = InstantiateCompactSingleProp(
        3.5f, {"mesh/scene/" + scene + file, "mesh/scene/level7" + file, "mesh/scene/level34" + file});
    if (flag) {
        // Centred first and moved afterwards, since the offset is added to the position that
        // centring leaves. The cloth needs no such step, as it is created at the offset.
        CenterPropAtWorldOrigin(*flag, slider, PropAnchor::Center, 1);
        flag->setLocalPosition(flag->localPosition() + eng::kRight * kFlagOffset);
    } else {
        flag =
            CreateFallbackClothFlag(slider, blue ? eng::Color(0.2f, 0.78f, 1) : eng::Color(1, 0.24f, 0.22f));
    }
    flag->setName(blue ? "FlagBlue3D" : "FlagRed3D");
    // Both flags hang on the same slider at the same place. RefreshCtfFlagpoleVisual switches on
    // the owner's.
    flag->setActive(false);
    return flag;
}

// Sets the three heights between which the flag moves. A pole of 4.2 gives a top of 3.53, a base
// of 1.18 and a middle of 2.31. The top comes first because the base is limited to 0.44 of it; as
// the top is at least 3, that limit stays above the lower bound of 1.05.
void SetSliderHeights(CtfFlagpoleState& pole, float poleHeight, float maxTop) {
    pole.TopSliderY = std::clamp(0.84f * poleHeight, 3.0f, maxTop);
    pole.BaseSliderY = eng::clampLow(0.28f * poleHeight, 1.05f, 0.44f * pole.TopSliderY);
    pole.MidSliderY = eng::lerp(pole.BaseSliderY, pole.TopSliderY, 0.48f);
}

void AddPoleGeometry(CtfFlagpoleState& pole, const std::string& scene, float poleHeight) {
    eng::Object& root = *pole.PoleRoot;
    if (const auto model = InstantiateSingleFlagpoleFallback("mesh/scene/" + scene + "/flag_pole")) {
        const float modelHeight = CenterPropAtWorldOrigin(*model, root, PropAnchor::Bottom, 1).size().y;
        // The model's real height replaces the one the caller assumed. A model of 0.5 or less is
        // taken as unusable for this, and the earlier heights stay.
        if (modelHeight > 0.5f) SetSliderHeights(pole, modelHeight, 5.4f);
    }
    // Measures everything under the root, so this has to run before flags and ring are attached. A
    // missing model or one lower than 1.5 gets a plain cylinder.
    if (ComputeHierarchyRendererBounds(root).size().y >= 1.5f) return;
    AddBlock(eng::Shape::Cylinder, &root, {0, poleHeight / 2, 0}, {0.14f, poleHeight / 2, 0.14f},
             {0.86f, 0.9f, 0.96f, 1});
}

} // namespace

// Runs after the arena and the match's root are ready. At most one of the three builders runs, and
// other modes keep just the capture centre.
void ObjectiveProps::BuildModeObjectives() {
    // Set for all modes and before the builders, because ResolveFlagPoints reads it for the middle
    // pole. Domination and treasure overwrite it with their own point.
    _state.Arena->CaptureCenter = FindWalkableCapturePoint(_state, BetweenBases(*_state.Arena));
    DominationGoal& point = _state.Goals->Domination;
    point.DominationZoneRadius = kDefaultZoneRadius;
    // Cleared here so that a mode without a ring doesn't hold on to the material of an earlier
    // one.
    point.DominationHollowRingMat = nullptr;

    const GameMode mode = _state.Setup->SelectedGameMode;
    if (mode == GameMode::Domination) BuildDomination();
    if (mode == GameMode::CaptureTheFlag) BuildFlagpoles();
    if (mode == GameMode::Treasure) BuildTreasure();
}

eng::Ref<eng::Object> ObjectiveProps::CreateRoot(std::string_view name, const glm::vec3& position) const {
    eng::Ref<eng::Object> root = eng::Object::create(name, _state.Match->BattleRoot);
    root->setPosition(position);
    return root;
}

// The position is in world space even with a parent: callers pass the ground position plus a lift,
// not an offset from the parent.
void ObjectiveProps::SpawnLoop(std::string_view path, const glm::vec3& position, eng::Object* parent,
                               float scale) {
    _effects.Fx().SpawnAuthenticPcVfx(path, position, {.Parent = parent, .Scale = scale, .Loop = true});
}

void ObjectiveProps::BuildDomination() {
    const DominationPoint zone = ResolveAuthenticDominationPoint(_state);
    const GroundRing ring =
        CreateHollowDominationPerimeterRing(zone.Center, zone.ZoneRadius, kDominationRingColor);
    // The capture centre moves to the zone, so both name the same point from here on.
    _state.Arena->CaptureCenter = zone.Center;
    DominationGoal& point = _state.Goals->Domination;
    point.DominationZoneRadius = zone.ZoneRadius;
    point.DominationRingGo = ring.Object;
    point.DominationHollowRingMat = ring.Material;
    // Both sides start with the same full hold time.
    point.DomBlueRemainingSeconds = point.DomRedRemainingSeconds = kDominationHoldSeconds;
}

GroundRing ObjectiveProps::CreateHollowDominationPerimeterRing(const glm::vec3& center, float radius,
                                                               const eng::Color& color) {
    GroundRing ring{CreateRoot("DominationHollowAreaRing3D", center),
                    eng::Material::create("Lumivex/Sprite")};
    ring.Material->setMainColor(color);
    ring.Material->setQueue(3012);
    // The drawn ring is smaller than the zone: a radius of 5.5 gives 4.18, and 6 gives 4.56, which
    // is cut to 4.45. Rules have to use DominationZoneRadius and not the ring's size.
    const float outer = std::clamp(0.76f * radius, 3.85f, 4.45f);
    const auto mesh = CreateRingMesh({.Name = "DominationHollowAreaRingMesh",
                                      .InnerRadius = outer - 0.22f,
                                      .OuterRadius = outer,
                                      .Height = 0.08f,
                                      .Segments = 72,
                                      .TextureRepeats = 6});
    const auto renderer = ring.Object->add<eng::MeshRenderer>(mesh, std::vector{ring.Material});
    renderer->setCastsShadow(false);
    renderer->setReceivesShadow(false);
    return ring;
}

// Poles found in the scenery win over script and bases. Each pole's index is the size of the list
// before it is added, so index and place in the list agree.
void ObjectiveProps::BuildFlagpoles() {
    auto& poles = _state.Goals->Flags.CtfPoles;
    poles.clear();
    if (TryBuildSceneFlagpoles()) return;
    const MapLevelRecord* map = SelectedMapRecord(*_state.Setup);
    const float height = map ? map->LuaFlagStickHeight : 4.2f;
    for (const glm::vec3& point : ResolveFlagPoints(_state))
        poles.push_back(BuildAuthenticCtfFlagpole(static_cast<int>(poles.size()), point, true, height));
}

// Returns false before it has built anything when fewer than two poles are found, so the caller
// can start from an empty list. Once there are two it returns true even if the scenery model can't
// be loaded; each pole then gets geometry of its own.
bool ObjectiveProps::TryBuildSceneFlagpoles() {
    std::string meshId;
    std::vector<eng::Bounds> boxes;
    if (!TryExtractNativeFlagpoleClusters(ResolveActiveMapSceneTokenLower(*_state.Setup), meshId, boxes) ||
        boxes.size() < 2)
        return false;

    const eng::Ref<eng::Object> scenery = InstantiateModel(meshId, true);
    if (scenery) {
        scenery->setName("AuthenticPcCtfFlagpoles");
        scenery->setParent(_state.Match->BattleRoot, eng::Keep::Local);
    }
    const glm::vec3 towardsRed = BlueToRedDirection(*_state.Arena);
    // Orders the poles by how far they lie along the line from blue to red: centres at z 30, -30
    // and 0, with red towards positive z, become -30, 0, 30. Index 0 is thus nearest to the blue
    // end. Sorting comes before the cut to three, so extra poles are dropped from the red end.
    std::stable_sort(boxes.begin(), boxes.end(), [&](const eng::Bounds& a, const eng::Bounds& b) {
        return glm::dot(a.center, towardsRed) < glm::dot(b.center, towardsRed);
    });
    boxes.resize(std::min(boxes.size(), kMaxFlagpoles));

    auto& poles = _state.Goals->Flags.CtfPoles;
    for (const eng::Bounds& box : boxes) {
        // The pole stands at the foot of its box, not at its centre. Its height is kept between
        // 3.8 and 5.8, whatever the box measures.
        poles.push_back(BuildAuthenticCtfFlagpole(static_cast<int>(poles.size()),
                                                  {box.center.x, box.low().y, box.center.z}, !scenery,
                                                  std::clamp(box.size().y, 3.8f, 5.8f)));
    }
    return true;
}

CtfFlagpoleState ObjectiveProps::BuildAuthenticCtfFlagpole(int index, const glm::vec3& groundPos,
                                                           bool spawnPoleGeometry, float poleHeight) {
    const std::string scene = ResolveActiveMapSceneTokenLower(*_state.Setup);
    CtfFlagpoleState pole;
    pole.Index = index;
    // Index 0 gives the letter A and index 2 gives C; kMaxFlagpoles keeps it within the alphabet.
    pole.Label = eng::format("Cờ {0}", std::string(1, static_cast<char>('A' + index)));
    pole.Position = groundPos;
    pole.PoleRoot = CreateRoot(eng::format("CtfFlagpole_{0}_{1}", index, pole.Label), groundPos);
    // Heights from the given pole height come first, and AddPoleGeometry may replace them by those
    // of the model. The other way round, the model's would be lost.
    SetSliderHeights(pole, poleHeight, 5.2f);
    if (spawnPoleGeometry) AddPoleGeometry(pole, scene, poleHeight);

    pole.FlagSlider = eng::Object::create("FlagSlider", pole.PoleRoot);
    pole.BlueFlagModel = CreateFlag(*pole.FlagSlider, scene, true);
    pole.RedFlagModel = CreateFlag(*pole.FlagSlider, scene, false);
    // Comes after the slider and both flags exist, as it places and switches them. Passing false
    // leaves out the burst for a change of owner.
    RefreshCtfFlagpoleVisual(pole, false);

    const GroundRing ring = CreateCtfZoneGroundRing(*pole.PoleRoot, kFlagZoneRadius, {0.3f, 0.85f, 1, 0.42f});
    pole.GroundZoneRingGo = ring.Object;
    pole.GroundZoneRingMat = ring.Material;
    return pole;
}

// Can be called as often as the pole's state changes: flags and slider are set each time, while
// the loops are rebuilt only when owner or hoisted state differ from the last call.
void ObjectiveProps::RefreshCtfFlagpoleVisual(CtfFlagpoleState& pole, bool ownerChanged) {
    if (!pole.PoleRoot) return;
    const bool owned = pole.OwnerTeam != GoalOwner::Nobody;
    if (pole.BlueFlagModel) pole.BlueFlagModel->setActive(pole.OwnerTeam == GoalOwner::Local);
    if (pole.RedFlagModel) pole.RedFlagModel->setActive(pole.OwnerTeam == GoalOwner::Opponents);
    if (pole.FlagSlider) {
        // An owned flag moves from the middle to the top: on a pole of 4.2, half progress puts it
        // at 2.92. Without an owner the slider rests at the base, whatever the progress says.
        const float hoisted =
            eng::lerp(pole.MidSliderY, pole.TopSliderY, pole.IsHoistedTop ? 1 : pole.HoistProgress01);
        pole.FlagSlider->setLocalPosition({0, owned ? hoisted : pole.BaseSliderY, 0});
    }
    if (ownerChanged) {
        _effects.Fx().SpawnAuthenticPcVfx("vfx/vfx_s_flag_change.vfx.cache", pole.Position + eng::kUp * 0.25f,
                                          {.Parent = pole.PoleRoot, .Life = 1.6f});
    }

    // The owner fills the tens and the hoisted state the last digit, so each pair has its own key.
    // Progress is left out on purpose of the key's use: a flag on its way up moves the slider
    // without restarting the loops.
    const int stateKey = static_cast<int>(pole.OwnerTeam) * 10 + (pole.IsHoistedTop ? 1 : 0);
    if (std::exchange(pole.BuiltVfxStateKey, stateKey) == stateKey) return;
    // The loops of the old state hang on this root, so they are removed together and a fresh root
    // takes the new ones.
    eng::destroy(pole.ActiveVfxRoot);
    pole.ActiveVfxRoot = eng::Object::create("FlagStatePcVfx", pole.PoleRoot);
    const auto show = [&](std::string_view path) {
        SpawnLoop(path, pole.Position + eng::kUp * 0.15f, pole.ActiveVfxRoot);
    };
    if (!owned) {
        show("vfx/vfx_s_flag_normal.vfx.cache");
        return;
    }
    show(pole.OwnerTeam == GoalOwner::Local ? "vfx/vfx_s_flag_blue.vfx.cache"
                                            : "vfx/vfx_s_flag_red.vfx.cache");
    show(pole.IsHoistedTop ? "vfx/vfx_s_flag_top.vfx.cache" : "vfx/vfx_s_flag_middle.vfx.cache");
}

void ObjectiveProps::BuildTreasure() {
    ArenaLayout& arena = *_state.Arena;
    // Resolved before the bases may be swapped below, because without a table row the points
    // themselves are derived from the bases.
    TreasurePoints points = ResolveAuthenticTreasurePoints(_state);
    arena.CaptureCenter = points.Chest;
    // Each half of the map starts near its own vault.
    if (glm::distance(arena.BlueBasePos, points.RedVault) + 4 <
        glm::distance(arena.BlueBasePos, points.BlueVault)) {
        // Bases and spawns change sides together, or a side would spawn far from its base. The
        // margin of 4 prevents a swap on a near tie: with the red vault 10 away, the blue one must
        // be more than 14 away.
        std::swap(arena.BlueBasePos, arena.RedBasePos);
        std::swap(arena.BlueSpawns, arena.RedSpawns);
    }
    // The blue vault is the local side's, also when that side starts from the red base.
    if (IsLocalPlayerOnRedMapSide(_state)) std::swap(points.BlueVault, points.RedVault);

    TreasureGoal& treasure = _state.Goals->Treasure;
    // The chest's starting point is kept as the place it is reset to.
    treasure.TreasureResetPos = points.Chest;
    treasure.TreasureGroundIdleTimer = 0;
    treasure.TreasureChestGo = CreateTreasureChestProp("TreasureChest3D", points.Chest);
    treasure.BlueTreasureVaultGo = CreateStaticVaultChestProp("TreasureVaultBlue", points.BlueVault, true);
    treasure.RedTreasureVaultGo = CreateStaticVaultChestProp("TreasureVaultRed", points.RedVault, false);

    const int samples = arena.ValidatedWalkableSamples();
    for (int i = 0; i < kIngots; ++i) {
        const float angle = 0.78f * static_cast<float>(i);
        const glm::vec3 onCircle = points.Chest + 8.0f * glm::vec3(std::cos(angle), 0, std::sin(angle));
        // Multiplying before dividing spreads the picks over the whole list: 100 samples give 0,
        // 12, 25, 37, 50, 62, 75 and 87. With 8 samples or fewer, the ingots go on a circle of
        // radius 8 around the chest, where steps of 0.78 make nearly a full turn.
        const glm::vec3 point = samples > kIngots ? arena.WalkableArenaSamples[i * samples / kIngots]
                                                  : FindNearestWalkablePoint(_state, onCircle);
        treasure.TreasureIngots.push_back(
            CreateTreasureIngotProp(eng::format("TreasureGoldIngot_{0}", i), point));
    }
}

eng::Ref<eng::Object> ObjectiveProps::CreateTreasureChestProp(std::string_view name,
                                                              const glm::vec3& groundPos) {
    eng::Ref<eng::Object> chest = CreateRoot(name, groundPos);
    // The models are tried in order, and a golden block stands in when neither loads, so the chest
    // can be seen in any case.
    if (const auto model = InstantiateFirstProp({kTreasureChestModel, kStaticChestModel}))
        CenterPropAtWorldOrigin(*model, *chest, PropAnchor::Bottom, 1.35f);
    else
        AddBlock(eng::Shape::Cube, chest, {0, 0.36f, 0}, {1.05f, 0.65f, 0.72f}, {0.84f, 0.6f, 0.12f, 1});
    SpawnLoop("vfx/vfx_s_bao.vfx.cache", groundPos + eng::kUp * 0.12f, chest);
    SpawnLoop(kGoldGlowVfx, groundPos + eng::kUp * 0.25f, chest);
    return chest;
}

eng::Ref<eng::Object> ObjectiveProps::CreateStaticVaultChestProp(std::string_view name,
                                                                 const glm::vec3& groundPos,
                                                                 bool isBlueTeam) {
    eng::Ref<eng::Object> vault = CreateRoot(name, groundPos);
    // Prefers the plain chest, the reverse of the treasure's order. There is no block to stand in
    // here: without a model the vault shows only its circle and glow.
    if (const auto model = InstantiateFirstProp({kStaticChestModel, kTreasureChestModel}))
        CenterPropAtWorldOrigin(*model, *vault, PropAnchor::Bottom, 1.32f);
    SpawnLoop(isBlueTeam ? "vfx/vfx_s_bao_circleb.vfx.cache" : "vfx/vfx_s_bao_circler.vfx.cache",
              groundPos + eng::kUp * 0.08f, vault);
    SpawnLoop(kGoldGlowVfx, groundPos + eng::kUp * 0.2f, vault, 0.85f);
    return vault;
}

eng::Ref<eng::Object> ObjectiveProps::CreateTreasureIngotProp(std::string_view name,
                                                              const glm::vec3& groundPos) {
    eng::Ref<eng::Object> ingot = CreateRoot(name, groundPos);
    // The ingot's model comes without a collider. The root is returned even if the model fails to
    // load, with a small block in its place.
    if (const auto model = InstantiatePropNoCollider("mesh/prop/treasurechest/gold_01"))
        CenterPropAtWorldOrigin(*model, *ingot, PropAnchor::Bottom, 1.15f);
    else
        AddBlock(eng::Shape::Cube, ingot, {0, 0.3f, 0}, {0.46f, 0.22f, 0.28f}, {1, 0.84f, 0.16f, 1});
    return ingot;
}

eng::Ref<eng::Object> ObjectiveProps::CreateFactionBasePad(std::string_view name, const glm::vec3& pos,
                                                           const eng::Color& color) {
    // The position is set as local to BattleRoot, whereas CreateRoot sets a world position. The
    // alpha is applied after the darkening, so it ends at 0.45 whatever the given colour had.
    eng::Ref<eng::Object> pad =
        AddBlock(eng::Shape::Cylinder, _state.Match->BattleRoot, pos + eng::kUp * 0.02f, {2.2f, 0.02f, 2.2f},
                 color.scaled(0.65f).withAlpha(0.45f));
    pad->setName(name);
    return pad;
}

eng::Ref<eng::Object> ObjectiveProps::CreateFlagBeacon(std::string_view name, const glm::vec3& groundPos,
                                                       const eng::Color& color) {
    eng::Ref<eng::Object> pole = AddBlock(eng::Shape::Cylinder, _state.Match->BattleRoot,
                                          groundPos + eng::kUp * 1.3f, {0.12f, 1.3f, 0.12f}, eng::Color());
    pole->setName(name);
    // The cloth is a child of the scaled pole, so its numbers are multiplied by the pole's scale:
    // 6.5 * 0.12 makes it 0.78 wide and 0.35 * 1.3 about 0.46 high. Its middle lies 0.65 * 1.3 =
    // 0.845 above the pole's. A change to the pole's scale changes the cloth too.
    AddBlock(eng::Shape::Cube, pole, {3.2f, 0.65f, 0}, {6.5f, 0.35f, 0.4f}, color);
    return pole;
}

} // namespace lumivex
