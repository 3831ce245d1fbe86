/*
 * Puts the hero of one leaderboard row on a turntable and films it with a separate camera into a
 * texture with a transparent background. A refresh sizes the texture, builds the rig if needed,
 * empties the turntable, applies the throne or weapon view, and then adds hero and pet. ChooseView
 * only stores its choice, so it has to come before the refresh that should show it. Turning the
 * hero and rendering on demand both advance the animations by a fixed step. The rig stays for the
 * next row, while the texture can be released and is created again on demand.
 */
#include "ui/lobby/ranking/rank_stage.h"

#include "avatar/actors/hero_builder.h"
#include "avatar/companions/pet_companion.h"
#include "avatar/wings/wing_flap.h"
#include "content/catalogs/model_catalog.h"
#include "content/data_manager.h"
#include "engine/mesh.h"
#include "engine/text.h"
#include "engine/ui_events.h"
#include "models/effects/vfx_instance.h"
#include "models/material_factory.h"
#include "models/rank_throne.h"
#include "progression/player_limits.h"
#include "progression/social/leaderboard.h"
#include "ui/palette.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <string_view>
#include <vector>

namespace lumivex {

namespace {

constexpr int kTextureHeight = 720;
constexpr float kMinGivenAspect = 0.25f;
// Negative, so dragging 100 pixels towards positive x turns the hero by -48 degrees.
constexpr float kDegreesPerPixel = -0.48f;
// Has to equal the name under which the hero builder attaches the local player's pet, or the pet
// is not found.
constexpr std::string_view kPetName = "CompanionPet3D";

// The positions belong to different spaces. The camera's is local to the rig, the hero's to the
// scaled turntable, and the pet's to the hero. LookAt is an offset from the rig's world position.
struct StageView {
    float TurntableScale, TurntableHeight;
    float FieldOfView;
    glm::vec3 CameraPosition, LookAt;
    glm::vec3 HeroPosition, PetPosition;
    std::string_view IdlePose;
};
const StageView kThroneView{.TurntableScale = 0.8f,
                            .TurntableHeight = 0.24f,
                            .FieldOfView = 26.8f,
                            .CameraPosition = {0, 0.84f, -3.32f},
                            .LookAt = {0, 0.74f, 0},
                            .HeroPosition = {0, 0.02f, 0.02f},
                            .PetPosition = {0.82f, -0.32f, 0.42f},
                            .IdlePose = "gaddi_idle"};
const StageView kWeaponView{.TurntableScale = 0.84f,
                            .TurntableHeight = 0.08f,
                            .FieldOfView = 27.2f,
                            .CameraPosition = {0, 0.76f, -3.48f},
                            .LookAt = {0, 0.69f, 0},
                            .HeroPosition = {0, 0, 0},
                            .PetPosition = {0.56f, 0.04f, -0.14f},
                            .IdlePose = "stdidlemenu"};

struct StageLight {
    std::string_view Name;
    glm::vec3 Position;
    float Range, Intensity;
    eng::Color Tint;
};
// Key and fill light stand on the camera's side of the hero, left and right of the middle; the rim
// light stands behind him.
const StageLight kLights[]{
    {.Name = "Rank3DKeyLight",
     .Position = {1.35f, 2.35f, -2.6f},
     .Range = 12,
     .Intensity = 1.48f,
     .Tint = {1, 0.96f, 0.9f}},
    {.Name = "Rank3DFillLight",
     .Position = {-1.55f, 1.65f, -2.1f},
     .Range = 11,
     .Intensity = 0.92f,
     .Tint = {0.7f, 0.86f, 1}},
    {.Name = "Rank3DRimLight",
     .Position = {0, 2.15f, 1.85f},
     .Range = 10,
     .Intensity = 0.85f,
     .Tint = {1, 0.9f, 0.68f}},
};

/// In 64 bits: the index comes from another player and may be the lowest int.
std::size_t CardNumber(const LeaderboardEntryInfo& entry) {
    return static_cast<std::size_t>(std::abs(std::int64_t{entry.CardIndex}));
}

/// The local player's hero brings its own pet.
eng::Ref<eng::Object> PetOf(eng::Object& hero, const LeaderboardEntryInfo& entry,
                            LumivexDataManager& content) {
    if (entry.IsLocalPlayer) return hero.find(kPetName);
    const std::vector<ModelCatalogItem>& models = content.Models().PetModels;
    // Without a pet id the row shows no pet. The check for an empty catalog also protects the
    // modulo below from a division by zero.
    if (entry.PetId.empty() || models.empty()) return {};
    // The catalog id only has to contain the row's pet id, in any case of letters, and the first
    // match wins.
    const auto named = std::ranges::find_if(
        models, [&](const ModelCatalogItem& model) { return eng::containsCaseless(model.Id, entry.PetId); });
    // An unknown pet id still gets a pet, and the same row gets the same one each time: card index
    // -7 with five models takes element 2.
    const ModelCatalogItem& model =
        named != models.end() ? *named : models[CardNumber(entry) % models.size()];
    const eng::Ref<eng::Object> pet = SpawnAnimatedPet(model.Id, std::max(1, entry.PetLevel));
    if (pet) pet->setParent(&hero, eng::Keep::Local);
    return pet;
}

} // namespace

RankStage::~RankStage() { eng::destroy(_rank3DRigRoot.get()); }

void RankStage::SetIsolatedRank3DStageActive(bool active) {
    // An aspect of 0 counts as not given, so the last one is kept. The call also brings back a
    // released texture before the camera is enabled. Switching the stage off builds nothing.
    if (active) EnsureIsolatedRank3DStage(0);
    if (_rank3DCam) _rank3DCam->setEnabled(active);
    if (_rank3DRigRoot) _rank3DRigRoot->setActive(active);
}

void RankStage::ReleaseTexture() { eng::destroy(_rank3DRt.get()); }

void RankStage::EnsureIsolatedRank3DStage(float targetAspect) {
    // An aspect of 0.2 keeps the previous value, and 3.0 becomes 2.65.
    ViewportAspect = std::clamp(targetAspect > kMinGivenAspect ? targetAspect : ViewportAspect, 0.75f, 2.65f);
    // The division and multiplication by 2 make the width even: an aspect of 1.551 gives 1116.72,
    // rounded to 1117 and then lowered to 1116.
    const int width =
        std::clamp(static_cast<int>(std::lrint(ViewportAspect * kTextureHeight)) / 2 * 2, 540, 1920);
    // A difference of up to 2 pixels keeps the present texture, so small layout changes do not
    // allocate a new one.
    if (!_rank3DRt || std::abs(_rank3DRt->width() - width) > 2)
        _rank3DRt =
            eng::RenderTarget::create({.width = width, .height = kTextureHeight, .samples = 2},
                                      eng::format("RankIsolated3D_RT_{0}x{1}", width, kTextureHeight));
    if (!_rank3DRigRoot) BuildStage();
    _rank3DCam->setTarget(_rank3DRt);
    // Taken from the real texture and not from ViewportAspect, since rounding and the tolerance
    // above can make them differ, which would stretch the image.
    _rank3DCam->ownAspect = static_cast<float>(_rank3DRt->width()) / kTextureHeight;
}

void RankStage::BuildStage() {
    _rank3DRigRoot = eng::Object::create("RankIsolated3DStageRoot");
    _rank3DRigRoot->setPosition({320, -600, 0});
    _rank3DTurntable = eng::Object::create("Rank3DTurntable", _rank3DRigRoot);
    _rank3DTurntable->setLocalRotation(eng::euler(0, _rank3DYaw, 0));

    // Hangs on the rig and not on the turntable, so it neither turns with the hero nor disappears
    // when the turntable is cleared.
    _pedestal = eng::Object::create("Rank3DPedestal", _rank3DRigRoot);
    _pedestal->setLocalPosition({0, -0.02f, 0});
    _pedestal->setLocalScale({1.36f, 0.022f, 1.36f});
    _pedestal->add<eng::MeshRenderer>(eng::shapeMesh(eng::Shape::Cylinder),
                                      std::vector{CreateSolidColorMaterial({0.16f, 0.3f, 0.52f, 1})});

    for (const StageLight& spec : kLights) {
        const auto light = eng::Object::create(spec.Name, _rank3DRigRoot)->add<eng::Light>();
        light->object().setLocalPosition(spec.Position);
        light->kind = eng::LightKind::Point;
        light->range = spec.Range;
        light->intensity = spec.Intensity;
        light->color = spec.Tint;
    }

    _rank3DCam = eng::Object::create("RankIsolated3DCamera", _rank3DRigRoot)->add<eng::Camera>();
    // Position, angle and field of view are starting values that each refresh replaces with those
    // of the chosen view.
    _rank3DCam->object().setLocal({0, 0.86f, -3.22f}, eng::euler(2, 0, 0));
    _rank3DCam->clear = eng::Clear::Color;
    // Zero alpha leaves the texture transparent around the figures.
    _rank3DCam->background = {0, 0, 0, 0};
    _rank3DCam->fieldOfView = 26.5f;
    _rank3DCam->nearPlane = 0.2f;
    _rank3DCam->farPlane = 24;
    _rank3DCam->layerMask = ~eng::layerBit(eng::layers::kUi);
    _rank3DCam->depth = -10;
}

// Removes hero and throne, the pet going with its hero. The stage must have been built. Both
// references are cleared so that StepActors does not step the old animator before the new hero is
// there.
void RankStage::ClearTurntable() {
    for (const eng::Ref<eng::Object>& child : _rank3DTurntable->children()) {
        // The new hero is rendered in this very frame, before the old one is freed.
        child->setActive(false);
        eng::destroy(child.get());
    }
    _rank3DHeroGo = nullptr;
    _rank3DAnimator = nullptr;
}

void RankStage::ChooseView(bool showThrone, int slot) {
    _rank3DShowThrone = showThrone;
    _rankSelectedWeaponSlot = std::clamp(slot, 0, 2);
    _rank3DYaw = showThrone ? kThroneYaw : kWeaponYaw;
}

void RankStage::RefreshIsolatedRank3DHero(const LeaderboardEntryInfo& entry, LumivexDataManager& content,
                                          float targetAspect) {
    // This comes first because clearing needs the turntable, and because the activation below
    // passes no aspect of its own and so keeps the one set here.
    EnsureIsolatedRank3DStage(targetAspect);
    SetIsolatedRank3DStageActive(true);
    ClearTurntable();
    // The hero is built from this same weapon and refit, so LastInspected agrees with what is on
    // the stage.
    _inspected = {entry.PlayerName, entry.GetWeaponAtSlot(_rankSelectedWeaponSlot),
                  entry.GetRefitAtSlot(_rankSelectedWeaponSlot)};

    const StageView& view = _rank3DShowThrone ? kThroneView : kWeaponView;
    _rank3DTurntable->setLocalScale(view.TurntableScale);
    _rank3DTurntable->setLocalPosition({0, view.TurntableHeight, 0});
    _pedestal->setActive(!_rank3DShowThrone);
    if (const auto throne = _rank3DShowThrone
                                ? InstantiateRankThrone(std::clamp(entry.RankTier, 1, kMaxRankTier))
                                : nullptr) {
        throne->setParent(_rank3DTurntable, eng::Keep::Local);
        throne->setLocal(glm::vec3(0), eng::kIdentity);
    }
    _rank3DCam->fieldOfView = view.FieldOfView;
    _rank3DCam->object().setLocalPosition(view.CameraPosition);
    // The camera has to be in its new place before it is aimed, because the direction depends on
    // where it stands.
    _rank3DCam->object().lookAt(_rank3DRigRoot->position() + view.LookAt);

    HeroAppearance look;
    look.Occupation = ClampOccupation(entry.Occupation);
    look.AvatarCardIndex = entry.CardIndex;
    look.WeaponId = _inspected.Weapon;
    look.WingMeshId = entry.WingMeshId;
    look.TeamColor = {0.22f, 0.74f, 0.97f, 1};
    look.IsLocalPlayer = entry.IsLocalPlayer;
    look.WeaponRefitLevel = _inspected.Refit;
    // The local player's look gets no overrides. For others a negative gender means unknown, and
    // the card number decides by being even or odd, so the row looks the same at every visit: -3
    // gives 1.
    if (!entry.IsLocalPlayer) {
        look.GenderOverride = entry.Gender >= 0 ? entry.Gender : static_cast<int>(CardNumber(entry) % 2);
        look.FormOverride = entry.FormIndex;
    }
    const BuiltActor hero = BuildAnimatedChibiHero(look);
    _rank3DHeroGo = hero.Root;
    _rank3DAnimator = hero.Animator;
    hero.Root->setName("RankIsolatedHero_" + entry.PlayerName);
    hero.Root->setParent(_rank3DTurntable, eng::Keep::Local);
    hero.Root->setLocal(view.HeroPosition, eng::kIdentity);

    // Glows and trails would leave dark boxes on the texture's transparent background.
    if (const eng::Ref<eng::Object> pet = PetOf(*hero.Root, entry, content)) {
        pet->setLocalPosition(view.PetPosition);
        // Switches off every object with a MeshRenderer, including inactive ones, so parts of the
        // pet that should stay visible must be drawn by another component.
        for (const auto& glow : pet->getAllInSubtree<eng::MeshRenderer>(true))
            glow->object().setActive(false);
    }
    for (const auto& wing : hero.Root->getAllInSubtree<WingFlapAnimator>(true))
        wing->SetTransparentRtVfxSuppressed(true);
    for (const eng::Ref<eng::Object>& socket : {hero.WeaponSocketR, hero.WeaponSocketL}) {
        // On the throne the weapon is built all the same, but both hands hide it.
        if (socket) socket->setActive(!_rank3DShowThrone);
    }
    if (_rank3DAnimator) _rank3DAnimator->PlayAvatarShowroomIdle(view.IdlePose);
    // Must follow the start of the idle pose: setting the yaw also steps the animation, so the
    // first image already shows that pose. Without a new ChooseView, the angle the player turned
    // to is kept.
    SetIsolatedRank3DYaw(_rank3DYaw);
}

void RankStage::RotateIsolatedRank3D(float deltaPixelsX) {
    SetIsolatedRank3DYaw(_rank3DYaw + kDegreesPerPixel * deltaPixelsX);
}

// Before the stage exists this only stores the angle, which BuildStage then applies. The angle is
// not wrapped at 360 degrees.
void RankStage::SetIsolatedRank3DYaw(float yawDeg) {
    _rank3DYaw = yawDeg;
    if (_rank3DTurntable) _rank3DTurntable->setLocalRotation(eng::euler(0, yawDeg, 0));
    // The camera renders after input and updates, so rendering here as well would draw every image twice.
    StepActors();
}

// Each call moves the animation on by one step, so two calls in a row give different images.
void RankStage::RenderIsolatedRank3DCameraNow() {
    StepActors();
    if (_rank3DCam) _rank3DCam->render();
}

void RankStage::StepActors() {
    // Fixed and independent of the real frame time, so the pace here follows the number of calls.
    constexpr float kStepSeconds = 0.04f;
    if (!_rank3DRigRoot) return;
    if (_rank3DAnimator) _rank3DAnimator->StepAnimation(kStepSeconds);
    for (const auto& wing : _rank3DRigRoot->getAllInSubtree<WingFlapAnimator>(true))
        wing->StepFlap(kStepSeconds);
    for (const auto& effect : _rank3DRigRoot->getAllInSubtree<PdeVfxInstance>(true))
        effect->StepVfx(kStepSeconds);
}

// The handler keeps a pointer to this stage, which must outlive the target. Only the horizontal
// part of the drag counts.
void RankStage::AttachIsolatedRankDragRotate(eng::Object* target) {
    if (!target) return;
    target->add<eng::EventTrigger>()->on(
        eng::PointerKind::Drag, [this](eng::PointerEvent& event) { RotateIsolatedRank3D(event.delta.x); });
}

} // namespace lumivex
