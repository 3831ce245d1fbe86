/*
 * Shows what shots and explosions leave in the arena: muzzle effects, flying bullets, tracers and
 * surface decals. Muzzle and explosion effects are handed to the effect player and not followed
 * further. Bullets, tracers and decals become objects under BattleRoot, each with an entry in a
 * list, and Update moves or ages these entries and destroys the objects when their time is up.
 * Bullets and decals also have a limit that pushes out the oldest. Streaks and decals draw with
 * shared materials from MaterialFor, which ResetForMatch drops together with the lists.
 */
#include "battle/effects/shot_visuals.h"

#include "audio/sound_synthesizer.h"
#include "battle/arena/combat_rays.h"
#include "battle/arena/scenery_names.h"
#include "battle/effects/props.h"
#include "battle/effects/shot_effect_tables.h"
#include "battle/effects/vfx.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/match_progress.h"
#include "content/thrown_items.h"
#include "content/weapon_class.h"
#include "engine/random.h"
#include "engine/text.h"
#include "models/material_factory.h"

#include <algorithm>

namespace lumivex {

using eng::Object;
using eng::Ref;

namespace {

// Streaks and solid bullets share one list, so the lower limit acts on both. With 64 streaks in
// flight, one new solid bullet removes the 17 oldest to leave 47 and then makes 48.
constexpr std::size_t kMaxDecals = 48, kMaxSolidBullets = 48, kMaxStreaks = 64;
constexpr std::size_t kMaxSharedMaterials = 64;
// The shortest path also keeps the division by distance away from zero. The hole size parts two
// treatments in SpawnPcSurfaceDecal: marks up to it are moved away from edges, larger ones on a
// floor are dropped there.
constexpr float kMinBulletPath = 0.08f, kMaxHoleSize = 1;

// The limit is on the squared length, so a normal shorter than 0.1 counts as none. Normalizing a
// zero vector would give NaN and spoil the rotation.
glm::vec3 NormalOrUp(const glm::vec3& normal) {
    return glm::dot(normal, normal) > 0.01f ? glm::normalize(normal) : eng::kUp;
}

/// Whether the floor goes on to all sides of a point. A scorch mark is wider than a wall's top, beside which
/// it would float.
bool IsFloorAround(const glm::vec3& point, const glm::vec3& normal, float distance) {
    constexpr float kTolerance = 0.5f;
    for (const auto& [x, z] : {std::pair(1.0f, 0.0f), {-1.0f, 0.0f}, {0.0f, 1.0f}, {0.0f, -1.0f}}) {
        // How far the surface's plane rises per unit in this direction, so that a ramp isn't taken
        // for an edge. With a normal of (0.6, 0.8, 0) and x = 1 it is -0.75, and 0.9 further on
        // the ray is centred 0.675 lower. The normal must not be horizontal, which the caller
        // ensures by asking for y above 0.7.
        const float slope = -(normal.x * x + normal.z * z) / normal.y;
        const glm::vec3 above = point + glm::vec3(x, slope, z) * distance + eng::kUp * kTolerance;
        eng::Hit floor;
        // The ray starts 0.5 above the plane and ends 0.5 below it, so small steps still count as
        // floor. One side without ground is enough to refuse.
        if (!eng::raycast({above, -eng::kUp}, 2 * kTolerance, floor)) return false;
    }
    return true;
}

/// Where a bullet hole lies on its surface as a whole. Over an edge it would float.
glm::vec3 AwayFromEdges(const glm::vec3& point, const glm::vec3& normal, float radius) {
    constexpr float kTolerance = 0.08f;
    const glm::quat rotation = eng::lookRotation(normal);
    glm::vec3 inside = point;
    // Each side is probed from the original point, not from the moved one. A miss shifts the hole
    // by one radius the other way: with a radius of 0.1 and nothing on the right, it moves 0.1 to
    // the left. Misses on opposite sides cancel out, so on a narrow bar the hole stays centred
    // where it hit.
    for (const glm::vec3& side : {eng::kRight, -eng::kRight, eng::kUp, -eng::kUp}) {
        const glm::vec3 offset = rotation * side * radius;
        eng::Hit surface;
        if (!eng::raycast({point + offset + normal * kTolerance, -normal}, 2 * kTolerance, surface))
            inside -= offset;
    }
    return inside;
}

// Guards the normalizing of vectors that may be almost zero. The limit is squared, so the shortest
// accepted length is about 0.032.
bool HasDirection(const glm::vec3& side) { return glm::dot(side, side) > 0.001f; }

/// The rotation of a quad whose length lies along `direction` and whose width lies along `side`.
glm::quat AlongFlight(const glm::vec3& direction, const glm::vec3& side) {
    // The direction goes in as the up vector, so the quad's local y is its length and local x its
    // width. Callers scale it in that order. The side must have a length and must not be parallel
    // to the direction.
    return eng::lookRotation(glm::cross(glm::normalize(side), direction), direction);
}

/// Destroys the oldest entries until one more fits.
template <class Entry> void EvictOldest(std::vector<Entry>& entries, std::size_t capacity) {
    // New entries are added at the back, so the front is the oldest. Call this before adding: it
    // stops one below the capacity.
    while (entries.size() >= capacity) {
        eng::destroy(entries.front().Go);
        entries.erase(entries.begin());
    }
}

template <class Entry> void Age(std::vector<Entry>& entries, float dt) {
    for (Entry& entry : entries) {
        entry.Life -= dt;
        if (entry.Life <= 0) eng::destroy(entry.Go);
    }
    // Removed in a second pass, since erasing inside the loop would invalidate its iterator.
    std::erase_if(entries, [](const Entry& entry) { return entry.Life <= 0; });
}

Ref<eng::Material> CreateStreakMaterial(std::string_view texturePath, const eng::Color& tint) {
    // The "vfx_bullet_" textures are impact sheets, not streaks.
    const bool unsuitable = texturePath.empty() || eng::containsCaseless(texturePath, "vfx_bullet_");
    const Ref<eng::Texture> texture = LoadEffectTexture(unsuitable ? kGunTrailTexture : texturePath);
    // A texture that can't be loaded leaves a plain streak in the tint's colour, so the shot stays
    // visible.
    return texture ? CreateAdditiveVfxMaterial(texture, tint) : CreateSolidColorMaterial(tint);
}

} // namespace

void ShotVisuals::SpawnWeaponMuzzleAndShellPcVfx(WeaponClass weaponClass, std::string_view modelId,
                                                 const glm::vec3& muzzlePos, const glm::vec3& aimDir,
                                                 Object* weaponSocket) {
    if (!_state.Match->BattleRoot) return;
    const glm::vec3 aim = HasDirection(aimDir) ? glm::normalize(aimDir) : eng::kForward;
    const glm::quat rotation = eng::lookRotation(aim);
    // The offset from the socket is turned with the aim, so shells leave at the same place on the
    // weapon wherever it points. Without a socket they start 0.28 behind the muzzle.
    const glm::vec3 shellPos = weaponSocket
                                   ? weaponSocket->position() + rotation * glm::vec3(0.1f, 0.08f, 0.12f)
                                   : muzzlePos - aim * 0.28f;
    const auto spawn = [&](std::string_view path, const glm::vec3& pos, float scale,
                           Object* parent = nullptr) {
        if (path.empty()) return;
        _vfx.SpawnAuthenticPcVfx(path, pos, {.Rotation = rotation, .Parent = parent, .Scale = scale});
    };
    // The lowered id is a temporary that ends with this statement, so the chosen paths must not
    // point into it. The tables return views of constants.
    const MuzzleEffects effects = ChooseMuzzleEffects(weaponClass, eng::lower(modelId));
    spawn(effects.Flash, muzzlePos, effects.FlashScale);
    spawn(effects.Backfire, muzzlePos - aim * 0.82f, 1);
    spawn(effects.SocketGlow, muzzlePos, 0.88f, weaponSocket);
    spawn(effects.Shell, shellPos, 1);
}

void ShotVisuals::SpawnTravellingSingleBulletRound(const glm::vec3& from, const glm::vec3& to,
                                                   WeaponClass weaponClass, std::string_view vfxTexPath,
                                                   const eng::Color& tint, float speedOverride) {
    const float distance = glm::distance(from, to);
    if (!_state.Match->BattleRoot || distance < kMinBulletPath) return;
    EvictOldest(_bulletVisuals, kMaxStreaks);

    const BulletLook& look = TraitsOf(weaponClass).Bullet;
    // An override of 1 or less, such as 0, means the weapon's own speed.
    const float speed = speedOverride > 1 ? speedOverride : look.StreakSpeed;
    // Short shots get short streaks: over a distance of 1 the streak is 0.58 long, if the weapon
    // allows that much. StreakLength must be at least 0.24, because std::clamp needs its bounds in
    // order.
    const float length = std::clamp(distance * 0.58f, 0.24f, look.StreakLength);
    const glm::vec3 direction = (to - from) / distance;
    // Positions are those of the quad's centre. A streak of length 1 starts with its tail 0.05
    // behind the muzzle, and its centre stops 0.25 before the target, so its tip ends 0.25 beyond
    // it.
    const glm::vec3 start = from + direction * (0.45f * length);
    const Ref<Object> quad =
        CreateStreakQuad(std::string("TravellingBullet_").append(TraitsOf(weaponClass).Name), start,
                         direction, MaterialFor(Surface::Streak, vfxTexPath, tint));
    quad->setLocalScale({look.StreakWidth, length, 1});
    // The flight time is bounded so that a near shot can still be seen and a far one doesn't lag
    // behind its hit. At speed 100, a distance of 10 takes 0.1 seconds, while 100 would take 1
    // second and is cut to 0.34.
    _bulletVisuals.push_back({.Go = quad,
                              .StartPos = start,
                              .EndPos = to - direction * (0.25f * length),
                              .Duration = std::clamp(distance / std::max(speed, 30.0f), 0.038f, 0.34f),
                              .IsTexturedQuad = true});
}

void ShotVisuals::SpawnBulletVisual(const glm::vec3& from, const glm::vec3& to, WeaponClass weaponClass,
                                    float speedOverride) {
    const float distance = glm::distance(from, to);
    if (!_state.Match->BattleRoot || distance < kMinBulletPath) return;
    EvictOldest(_bulletVisuals, kMaxSolidBullets);

    const BulletLook& look = TraitsOf(weaponClass).Bullet;
    const float speed = speedOverride > 1 ? speedOverride : look.Speed;
    const Ref<Object> bullet = CreateColoredShape(look.IsDrop ? eng::Shape::Sphere : eng::Shape::Cube,
                                                  std::string("Bullet3D_").append(TraitsOf(weaponClass).Name),
                                                  _state.Match->BattleRoot, look.Color);
    // Looking along the path puts the bullet's length on local z, unlike the streaks, whose length
    // is on y.
    bullet->setPositionAndRotation(from, eng::lookRotation(to - from));
    bullet->setLocalScale({look.Thickness, look.Thickness, look.Length});
    _bulletVisuals.push_back({.Go = bullet,
                              .StartPos = from,
                              .EndPos = to,
                              .Duration = std::clamp(distance / std::max(speed, 20.0f), 0.05f, 0.28f)});
}

void ShotVisuals::SpawnTexturedTracer(const glm::vec3& from, const glm::vec3& to, std::string_view vfxTexPath,
                                      const eng::Color& color, float width, float duration) {
    const float length = glm::distance(from, to);
    if (!_state.Match->BattleRoot || length < 0.05f) return;
    // A tracer covers the whole path at once and stands still, so its centre is the midpoint.
    // Update only ages it, and it keeps facing where the camera was when it was spawned.
    const Ref<Object> quad = CreateStreakQuad("TexturedTracer", (from + to) * 0.5f, (to - from) / length,
                                              MaterialFor(Surface::Streak, vfxTexPath, color));
    quad->setLocalScale({width, length, 1});
    _tracers.push_back({quad, duration});
}

Ref<Object> ShotVisuals::CreateStreakQuad(std::string_view name, const glm::vec3& pos,
                                          const glm::vec3& direction, eng::Material* material) const {
    const auto& camera = _state.Aim->MainCamera;
    // A side at right angles to both the flight and the line of sight turns the quad's face to the
    // camera. It vanishes when the camera lies on the line of flight. The world's up then serves
    // instead, and for a vertical flight, where that vanishes too, the world's right. The caller
    // must set the scale and add the quad to a list, or Update will never remove it.
    glm::vec3 side = glm::cross(direction, camera ? camera->object().position() - pos : eng::kUp);
    if (!HasDirection(side)) side = glm::cross(direction, eng::kUp);
    if (!HasDirection(side)) side = eng::kRight;
    const Ref<Object> quad = CreateBareShape(eng::Shape::Quad, name, _state.Match->BattleRoot, material);
    quad->setPositionAndRotation(pos, AlongFlight(direction, side));
    return quad;
}

void ShotVisuals::SpawnPcSurfaceDecal(const glm::vec3& hitPos, const glm::vec3& hitNormal,
                                      const DecalLook& look) {
    if (!_state.Match->BattleRoot) return;
    glm::vec3 point = hitPos, normal = NormalOrUp(hitNormal);
    // Explosions happen a little above or inside the floor that they mark.
    eng::Hit floor;
    // The ray starts 0.8 above the point and reaches 2 below it. If it finds nothing, or something
    // that combat rays ignore, the given point and normal stay. Walls and steep slopes skip this,
    // as a ray straight down would put their marks on the ground.
    if (normal.y > 0.7f && eng::raycast({hitPos + eng::kUp * 0.8f, -eng::kUp}, 2.8f, floor) &&
        !IsIgnoredCombatRayCollider(_state, floor.object(), true)) {
        point = floor.point;
        normal = NormalOrUp(floor.normal);
    }

    // A scorch mark of size 3 is probed 0.9 from its centre, well inside its half width of 1.5, so
    // its rim may still hang over slightly. Large marks on walls aren't probed.
    if (look.Size <= kMaxHoleSize)
        point = AwayFromEdges(point, normal, 0.5f * look.Size);
    else if (normal.y > 0.7f && !IsFloorAround(point, normal, 0.3f * look.Size))
        return;

    const Ref<Object> decal = CreateBareShape(
        eng::Shape::Quad, "PcSurfaceDecal", _state.Match->BattleRoot,
        MaterialFor(look.AdditiveGlow ? Surface::GlowingDecal : Surface::Decal, look.Texture));
    const bool isAtlas =
        NameContains(look.Texture, "shothole_stone") || NameContains(look.Texture, "shothole_earth");
    // These textures hold four holes in two rows, so the usual quad would show all of them at
    // once.
    if (isAtlas)
        decal->get<eng::MeshRenderer>()->setMesh(GetOrCreateQuadrantDecalMesh(eng::random().range(0, 4)));
    const glm::quat spin = eng::angleAxis(eng::random().range(0.0f, 360.0f), eng::kForward);
    // The small gap keeps the decal from flickering against its surface. A glowing one lies
    // higher, so heat shows above the scorch mark at the same point. The spin is applied first,
    // about the quad's own axis, and so turns it within the surface.
    decal->setPositionAndRotation(point + normal * (look.AdditiveGlow ? 0.042f : 0.026f),
                                  eng::lookRotation(-normal) * spin);
    decal->setLocalScale(look.Size);

    // Done after the early returns, so a mark that is refused doesn't cost an older one its place.
    EvictOldest(_surfaceDecals, kMaxDecals);
    _surfaceDecals.push_back({decal, look.Duration});
}

void ShotVisuals::SpawnExplosionFx(const glm::vec3& pos, float radius, bool poisonCloud, ExplosionKind kind,
                                   std::string_view weaponModelId) {
    const bool isRain = kind == ExplosionKind::ArrowRain;
    // Arrow rain borrows the bow's sound. The distance is taken from the player's hero at this
    // moment.
    if (auto* sound = MobileSoundSynthesizer::Instance())
        sound->PlayExplosion(ExplosionKindName(isRain ? ExplosionKind::Bow : kind),
                             glm::distance(pos, _state.Body->Position()));

    const std::string model = eng::lower(weaponModelId);
    // Rain, smoke arrows and items whose effect isn't a blast leave no marks. Both marks below are
    // larger than a bullet hole whatever the radius, so they need floor around them. A radius of 4
    // gives a scorch mark of 2.88 and a heat glow of 2.24, which fades from the scene first.
    if (!isRain && kind != ExplosionKind::SmokeArrow && ThrownItemOf(model).Effect == ThrownEffect::Blast) {
        SpawnPcSurfaceDecal(pos, eng::kUp,
                            {.Texture = "decal/textures/shothole_explosion.dds",
                             .Size = std::clamp(radius * 0.72f, 2.2f, 4.4f),
                             .Duration = 5.5f});
        if (!poisonCloud && kind != ExplosionKind::Crossbow) {
            SpawnPcSurfaceDecal(pos, eng::kUp,
                                {.Texture = "decal/textures/heat.dds",
                                 .Size = std::clamp(radius * 0.56f, 1.8f, 3.4f),
                                 .Duration = 1.8f,
                                 .AdditiveGlow = true});
        }
    }

    const ExplosionEffects effects = ChooseExplosionEffects(kind, poisonCloud, model);
    for (const ExplosionEffect& effect : {effects.Extra, effects.Main}) {
        if (effect.Path.empty()) continue;
        _vfx.SpawnAuthenticPcVfx(effect.Path, pos + eng::kUp * effect.Lift,
                                 {.Scale = effect.Scale, .Life = effect.Life});
    }
}

// Finds a material by kind, texture and tint, or makes one. It is shared, so changing it would
// change every object that uses it. The list holds the reference, and a later call may clear that
// list, so use the pointer at once and don't store it bare.
eng::Material* ShotVisuals::MaterialFor(Surface kind, std::string_view texturePath, const eng::Color& tint) {
    for (const SharedMaterial& shared : _materials) {
        if (shared.Kind == kind && shared.Tint == tint && shared.Texture == texturePath)
            return shared.Material;
    }
    // The list is emptied as a whole instead of tracking use: the 65th combination clears it and
    // becomes its first entry. Those still needed are made again when next asked for.
    if (_materials.size() >= kMaxSharedMaterials) _materials.clear();
    const bool glows = kind == Surface::GlowingDecal;
    Ref<eng::Material> material =
        kind == Surface::Streak
            ? CreateStreakMaterial(texturePath, tint)
            : CreatePdeParticleVfxMaterial(LoadEffectTexture(texturePath), !glows, glows ? 1.45f : 1);
    // The path is copied, because the caller's view may not outlive the call.
    _materials.push_back({kind, std::string(texturePath), tint, std::move(material)});
    return _materials.back().Material;
}

eng::Mesh* ShotVisuals::GetOrCreateQuadrantDecalMesh(int quadrantIndex) {
    // A reference to the slot, so the mesh assigned below is kept for later calls.
    Ref<eng::Mesh>& mesh = _quadrantDecalMeshes[quadrantIndex];
    if (mesh) return mesh;
    constexpr float kMargin = 0.018f, kSpan = 0.464f;
    // The index counts along a row, then up to the next. Index 3 starts at (0.518, 0.518) and ends
    // at 0.982, which leaves a margin of 0.018 on all sides so that filtering doesn't pick up the
    // neighbouring hole.
    const glm::vec2 corner = 0.5f * glm::vec2(quadrantIndex % 2, quadrantIndex / 2) + kMargin;
    eng::Mesh::Data data;
    for (const glm::vec2& unit : {glm::vec2(0, 0), glm::vec2(1, 0), glm::vec2(0, 1), glm::vec2(1, 1)}) {
        // Centred on the origin with a side of 1, so the object's scale is the decal's size.
        data.positions.emplace_back(unit - 0.5f, 0);
        data.normals.push_back(-eng::kForward);
        data.uv.push_back(corner + unit * kSpan);
    }
    data.submeshes = {{0, 2, 1, 2, 3, 1}};
    mesh = eng::Mesh::create(std::move(data), eng::format("SingleHoleQuadrantQuad_{0}", quadrantIndex));
    return mesh;
}

void ShotVisuals::Update(float dt) {
    const auto& camera = _state.Aim->MainCamera;
    const glm::vec3 cameraPos = camera ? camera->object().position() : eng::kZero;
    for (BulletVisual& bullet : _bulletVisuals) {
        bullet.Elapsed += dt;
        // The entry stays until the erase after the loop. One whose object is gone earlier is
        // skipped and leaves the list when its time is up.
        if (bullet.Elapsed >= bullet.Duration) eng::destroy(bullet.Go);
        if (!bullet.Go) continue;
        const glm::vec3 path = bullet.EndPos - bullet.StartPos;
        const glm::vec3 pos = bullet.StartPos + path * (bullet.Elapsed / bullet.Duration);
        bullet.Go->setPosition(pos);
        // Solid bullets keep the rotation from their spawn. So does a streak with a path of 0.02
        // or less, which is too short to give a direction.
        if (!bullet.IsTexturedQuad || !camera || glm::dot(path, path) <= 0.0004f) continue;
        const glm::vec3 direction = glm::normalize(path);
        // The streak is turned to the camera again as it moves. With both vectors at length 1, the
        // side's length is the sine of the angle between them. Below about 1.8 degrees the last
        // rotation stays, since the side would jump about.
        const glm::vec3 side = glm::cross(direction, eng::normalizeSafe(cameraPos - pos));
        if (HasDirection(side)) bullet.Go->setRotation(AlongFlight(direction, side));
        // One that flies past the camera would fill the screen for a moment.
        constexpr float kClearance = 0.8f;
        // Local y is the streak's length, so one of length 2 is hidden within 1.8 of the camera.
        // It is tested at each step and shows again once it is further away.
        const float reach = 0.5f * bullet.Go->localScale().y + kClearance;
        bullet.Go->setActive(glm::distance(cameraPos, pos) > reach);
    }
    std::erase_if(_bulletVisuals,
                  [](const BulletVisual& bullet) { return bullet.Elapsed >= bullet.Duration; });
    Age(_tracers, dt);
    Age(_surfaceDecals, dt);
}

// Makes no destroy calls: it lets go of the entries, and Update no longer moves or ages their
// objects. The quadrant meshes stay, as they are pure geometry and don't depend on content.
void ShotVisuals::ResetForMatch() {
    _tracers.clear();
    _surfaceDecals.clear();
    _bulletVisuals.clear();
    _materials.clear(); // Content may have been updated since the last match.
}

} // namespace lumivex
