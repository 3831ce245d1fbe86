#include "battle/ordnance/projectile_models.h"

#include "avatar/actors/weapon_mount.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/mesh_text.h"
#include "battle/effects/props.h"
#include "battle/effects/shot_effect_tables.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/vfx.h"
#include "battle/ordnance/projectile.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "content/catalogs/name_parts.h"
#include "content/thrown_items.h"
#include "engine/geometry.h"
#include "engine/particles.h"
#include "engine/store.h"
#include "engine/text.h"
#include "engine/trail.h"
#include "models/material_factory.h"

#include <algorithm>

namespace lumivex {

using eng::Color;
using eng::Object;
using eng::Ref;

namespace {

constexpr float kDefaultShaftLength = 1.05f, kDefaultBoltLength = 0.28f;
constexpr std::string_view kSmokeTrail = "vfx/vfx_rpg_smoke_trail.vfx.cache";
constexpr std::string_view kHachauTrail = "vfx/vfx_hachau_proj_trail.vfx.cache";

bool ContainsAny(std::string_view text, std::initializer_list<std::string_view> markers) {
    return std::ranges::any_of(markers, [&](std::string_view marker) { return Contains(text, marker); });
}

std::string_view RocketTrail(std::string_view meshPath) {
    if (Contains(meshPath, "_88")) return kHachauTrail;
    if (ContainsAny(meshPath, {"_22", "_29"})) return "vfx/vfx_rpg_smoke_trail_22.vfx.cache";
    if (ContainsAny(meshPath, {"_08", "_16"})) return "vfx/vfx_rpg_smoke_trail_08.vfx.cache";
    if (ContainsAny(meshPath, {"_10", "_11", "_15", "_20", "_21", "_26", "_30", "rpg10"}))
        return "vfx/vfx_rpg10_smoke_trail.vfx.cache";
    return kSmokeTrail;
}

std::string_view GrenadeTrail(ExplosionKind kind, std::string_view modelText) {
    if (kind != ExplosionKind::LauncherShell) return ThrownItemOf(modelText).Trail;
    return Contains(modelText, "_88") ? kHachauTrail : kSmokeTrail;
}

float ModelScale(const ProjectileLaunch& launch, bool isChibiArrow, bool isPetalGrenade) {
    if (isChibiArrow) return 1.15f;
    if (launch.Kind == ExplosionKind::Rocket) return 2.35f;
    if (IsBoltKind(launch.Kind)) return 1.25f;
    if (IsArrowKind(launch.Kind)) return 0.98f;
    if (isPetalGrenade) return 1.02f;
    return launch.Explosive ? 1.55f : 1.35f;
}

/// A ball or a dart. The shape is a child, so that the dart's length lies along the forward axis like that
/// of a model.
Ref<Object> BuildFallbackObject(const ProjectileLaunch& launch) {
    const bool isArrow = IsArrowKind(launch.Kind), isBall = launch.Explosive && !isArrow;
    const Color color = IsBoltKind(launch.Kind) ? Color(0.32f, 1, 0.56f)
                        : isArrow               ? Color(1, 0.85f, 0.22f)
                        : launch.Explosive      ? Color(1, 0.55f, 0.1f)
                                                : Color(0.2f, 0.95f, 1);
    const Ref<Object> root = Object::create("FallbackProjectile");
    const Ref<Object> shape =
        CreateColoredShape(isBall ? eng::Shape::Sphere : eng::Shape::Capsule, "Shape", root, color);
    shape->setLocalRotation(eng::euler(90, 0, 0));
    shape->setLocalScale(isBall ? glm::vec3(0.28f) : glm::vec3(0.08f, 0.36f, 0.08f));
    return root;
}

Ref<eng::Mesh> FirstMeshOf(const Object& model) {
    if (const auto rigid = model.getInSubtree<eng::MeshRenderer>(true)) return rigid->mesh();
    const auto skinned = model.getInSubtree<eng::SkinnedRenderer>(true);
    return skinned ? skinned->mesh() : nullptr;
}

void AttachChibiFuseGlow(Object& arrow) {
    eng::ParticleSettings glow;
    glow.lifetime = 0.85f;
    glow.size = 0.95f;
    glow.color = Color(0.286f, 0.639f, 1, 0.95f);
    glow.rate = 2.5f;
    glow.colorOverLife = {{{0, {0.45f, 0.82f, 1}}, {1, {0.2f, 0.58f, 1}}},
                          {{0, 0.95f}, {0.5f, 0.55f}, {1, 0}}};
    const Ref<Object> node = Object::create("Bomb Effect", &arrow);
    node->setLocalPosition({0, 0.05f, 0.6f});
    node->add<eng::ParticleSystem>(std::move(glow),
                                   ProjectileModels::CreateFuseMaterial({0.35f, 0.72f, 1, 0.9f}).get());
}

} // namespace

AlignedArrow BuildAuthenticAlignedArrowOrBoltObject(std::string_view meshPath, bool isCrossbow,
                                                    bool isEmbedded) {
    const Ref<Object> model = meshPath.empty() ? nullptr : InstantiatePropNoCollider(meshPath);
    if (!model) return {.ShaftLength = isCrossbow ? kDefaultBoltLength : kDefaultShaftLength};

    float tip = isCrossbow ? 0.233f : 1.03f, tail = isCrossbow ? -0.04f : -0.03f;
    if (const Ref<eng::Mesh> mesh = FirstMeshOf(*model);
        mesh && mesh->vertexCount() >= 3 && mesh->bounds().high().z > 0.12f) {
        tip = mesh->bounds().high().z;
        tail = mesh->bounds().low().z;
    }
    const float depth = !isEmbedded ? 0 : isCrossbow ? 0.045f : 0.075f;
    const Ref<Object> root =
        Object::create(isEmbedded ? (isCrossbow ? "EmbeddedCrossbowBolt" : "EmbeddedBowArrow")
                                  : (isCrossbow ? "FlyingCrossbowBolt" : "ExplosiveBowArrow"));
    model->setName(FileName(meshPath));
    model->setParent(root, eng::Keep::Local);
    model->setLocal({0, 0, depth - tip}, eng::kIdentity);
    model->setLocalScale(1);
    return {root, std::max(tip - tail, 0.22f)};
}

Ref<Object> ProjectileModels::BuildFlyingObject(const ProjectileLaunch& launch) {
    if (!_state.Match->BattleRoot) return {};
    const std::string modelText = launch.ModelText();
    const bool isChibiArrow = eng::equalCaseless(launch.ProjectileMeshPath, kChibiArrowMesh);
    const bool isPetalGrenade = ThrownItemOf(modelText).OpensPetals;

    AlignedArrow built{.ShaftLength = kDefaultShaftLength};
    if (isChibiArrow)
        built.Root = BuildLxLegendsChibiArrowObject(false, true);
    else if (IsArrowKind(launch.Kind))
        built =
            BuildAuthenticAlignedArrowOrBoltObject(launch.ProjectileMeshPath, IsBoltKind(launch.Kind), false);
    else if (!launch.ProjectileMeshPath.empty())
        built.Root = InstantiatePropNoCollider(launch.ProjectileMeshPath);

    const Ref<Object> object = built.Root ? built.Root : BuildFallbackObject(launch);
    object->setParent(_state.Match->BattleRoot, eng::Keep::Local);
    object->setPosition(launch.Start);
    if (!built.Root || eng::lengthSquared(launch.Velocity) > 0.1f) object->setForward(launch.Velocity);
    if (built.Root) {
        object->setLocalScale(ModelScale(launch, isChibiArrow, isPetalGrenade));
        if (isPetalGrenade) {
            TriggerMechanicalGrenadePetalOpen(object, 2.15f,
                                              "animation/prop/thirdperson/male/grenade_52/shoot.anim.cache");
        }
    }
    if (!isChibiArrow) AttachTrails(*object, launch, modelText, built.ShaftLength);
    return object;
}

void ProjectileModels::AttachTrails(Object& object, const ProjectileLaunch& launch,
                                    std::string_view modelText, float shaftLength) {
    constexpr float kDefaultLife = 4;
    const bool isBolt = IsBoltKind(launch.Kind);
    const float behind = launch.Kind == ExplosionKind::Rocket ? 0.18f
                         : isBolt                             ? 0.16f
                         : IsArrowKind(launch.Kind)           ? std::clamp(shaftLength * 0.55f, 0.35f, 0.72f)
                                                              : 0;
    const auto attach = [&](std::string_view path, float life, float scale = 1) {
        _vfx.SpawnAuthenticPcVfx(
            path, object.position() - object.forward() * behind,
            {.Rotation = object.rotation(), .Parent = &object, .Scale = scale, .Loop = true, .Life = life});
    };

    if (launch.Kind == ExplosionKind::Rocket) {
        attach(RocketTrail(eng::lower(launch.ProjectileMeshPath)), kDefaultLife);
    } else if (launch.Kind == ExplosionKind::Grenade || launch.Kind == ExplosionKind::LauncherShell) {
        if (const std::string_view trail = GrenadeTrail(launch.Kind, modelText); !trail.empty())
            attach(trail, kDefaultLife);
        if (launch.AppliesGasPoison) attach(kPoisonVfx, kDefaultLife, 0.42f);
    } else if (IsArrowKind(launch.Kind) && Contains(modelText, "_88")) {
        attach(kHachauArrowTrailVfx, 3.5f);
        attach(kHachauTrail, 3.5f);
    } else if (isBolt) {
        attach("vfx/vfx_s_crossbow_trail.vfx.cache", kDefaultLife);
        attach("vfx/vfx_s_crossbow_trail2.vfx.cache", kDefaultLife);
    } else if (IsArrowKind(launch.Kind)) {
        const bool isRain = launch.Kind == ExplosionKind::RainShaft;
        attach("vfx/vfx_s_bow_trail.vfx.cache", 3, isRain ? 0.92f : 1);
        if (!isRain) attach("vfx/vfx_s_bow_trail2.vfx.cache", kDefaultLife);
    }
}

eng::Mesh* ProjectileModels::GetOrLoadLxLegendsChibiArrowMesh() {
    if (_chibiArrowMesh) return _chibiArrowMesh;
    if (const auto text = eng::resources::text("ServerConfig/lxlegends_arrow_mesh"))
        _chibiArrowMesh = ParseMeshText(*text, "LXLegends_Arrow_Mesh0691", eng::kUp);
    return _chibiArrowMesh;
}

Ref<Object> ProjectileModels::BuildLxLegendsChibiArrowObject(bool isEmbedded, bool attachFlightTrail) {
    eng::Mesh* mesh = GetOrLoadLxLegendsChibiArrowMesh();
    if (!mesh) return {};
    if (!_chibiArrowMat) {
        const Ref<eng::Texture> texture = eng::resourceTexture("RivivOri/UI_v513/lxlegends_arrow_tex");
        _chibiArrowMat =
            texture ? CreateUnlitTextureMaterial(texture, {}) : CreateSolidColorMaterial({0.32f, 0.84f, 1});
    }

    const Ref<Object> root = Object::create(isEmbedded ? "LXLegendsEmbeddedArrow" : "LXLegendsArrow");
    const Ref<Object> arrow = Object::create("arrow", root);
    arrow->setLocalPosition({0, 0, -0.975f});
    arrow->add<eng::MeshRenderer>(mesh, std::vector{_chibiArrowMat});
    if (attachFlightTrail) AttachChibiFlightTrail(*root);
    if (isEmbedded) AttachChibiFuseGlow(*arrow);
    return root;
}

void ProjectileModels::AttachChibiFlightTrail(Object& root) {
    if (!_chibiArrowTrailMat) {
        Ref<eng::Texture> texture = eng::resourceTexture("RivivOri/UI_v513/lxlegends_duoi_ten");
        if (!texture) texture = LoadEffectTexture(kGunTrailTexture);
        _chibiArrowTrailMat = CreateAdditiveVfxMaterial(texture, {0.42f, 0.78f, 1, 0.92f});
    }

    const auto trail = root.add<eng::TrailRenderer>(_chibiArrowTrailMat.get());
    trail->time = 0.6f;
    trail->minDistance = 0.12f;
    trail->width = 0.15f;
    trail->widthCurve = eng::Curve::linear(0, 1, 0.9f, 0);
    trail->color = {{{0, {0.55f, 0.86f, 1}}, {1, {0.28f, 0.64f, 1}}}, {{0, 1}, {0.603f, 1}, {1, 0}}};
    trail->setReceivesShadow(false);

    eng::ParticleSettings sparks;
    sparks.worldSpace = true;
    sparks.lifetime = 0.15f;
    sparks.speed = 1;
    sparks.size = 0.08f;
    sparks.color = Color(0.288f, 0.64f, 1, 0.588f);
    sparks.ratePerMetre = 3;
    Object::create("SubSparks", &root)
        ->add<eng::ParticleSystem>(std::move(sparks), _chibiArrowTrailMat.get());
}

Ref<eng::Material> ProjectileModels::CreateFuseMaterial(const Color& tint) {
    Ref<eng::Texture> texture = eng::resourceTexture("RivivOri/UI_v513/lxlegends_tia_lua_dan");
    if (!texture) texture = LoadEffectTexture("vfx/textures/vfx_glow_1.dds", 128);
    if (!texture) texture = LoadEffectTexture("vfx/textures/vfx_glow.dds", 128);
    return CreateAdditiveVfxMaterial(texture, tint);
}

} // namespace lumivex
