/*
 * Builds a companion pet from a parsed mesh and animates it by its side of the owner. Spawning
 * picks a mesh, or a substitute, and initialization attaches it to a skeleton or, failing that, as
 * a static mesh, then adds the aura quads. From then on StepPet drives everything: clips, bobbing,
 * orbiting stars and the help burst. It is called either by the pet's own update or by
 * FollowOwner, and a flag tells the late update whether that happened.
 */
#include "avatar/companions/pet_companion.h"

#include "avatar/companions/effect_quad.h"
#include "avatar/parts/rigged_mesh.h"
#include "content/archive_store.h"
#include "content/catalogs/model_catalog.h"
#include "content/data_manager.h"
#include "content/formats/parsed_mesh.h"
#include "engine/clock.h"
#include "engine/space.h"
#include "models/animation/skeleton_animator.h"
#include "models/mesh_factory.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <utility>

namespace lumivex {

namespace {

// Also the time base of the burst's growth in StepPet, so the two stay in step.
constexpr float kAssistSeconds = 1.6f;

// Materials with alpha get blend mode 1 whatever the submesh says.
std::uint32_t BlendOfPet(const ParsedSubmeshData& submesh, bool hasAlpha) {
    return hasAlpha ? 1 : submesh.BlendMode;
}

// Matches prefixes, so numbered variants such as "bird02" hover as well.
bool Hovers(std::string_view species) {
    return species.starts_with("bird") || species.starts_with("dragon") || species.starts_with("fish");
}

// Gold from level 10, violet from 5 to 9, cyan below.
eng::Color AuraColor(int level) {
    if (level >= 10) return {1, 0.72f, 0.18f, 0.72f};
    return level >= 5 ? eng::Color(0.75f, 0.42f, 1, 0.68f) : eng::Color(0.28f, 0.9f, 1, 0.65f);
}

/// Another pet of the catalog is substituted if the mesh is missing.
const ModelCatalogItem* FallbackPet(std::string_view petMeshId) {
    // A pet from the same species folder or with the same name is preferred, then the first in the
    // catalog. The result points into the catalog's list and is null only if that list is empty.
    const auto& pets = LumivexDataManager::Instance()->Models().PetModels;
    const std::string folder = "/" + ExtractPetSpecies(petMeshId) + "/";
    const auto match = std::find_if(pets.begin(), pets.end(), [&](const ModelCatalogItem& pet) {
        return eng::containsCaseless(pet.Id, folder) || eng::equalCaseless(pet.Name, petMeshId);
    });
    return match != pets.end() ? &*match : pets.empty() ? nullptr : &pets.front();
}

} // namespace

void PetCompanionController::Initialize(const ParsedMeshAsset& parsed, std::string_view species,
                                        int petLevel) {
    PetSpecies = species;
    PetLevel = std::max(petLevel, 1);
    // The hover height must be set before BuildPetAuras, which places the burst by it.
    _isFloatingSpecies = Hovers(PetSpecies);
    _baseHoverY = _isFloatingSpecies ? 0.56f : 0.08f;
    _visualRoot = eng::Object::create("PetVisual", &object());
    eng::Object& visual = *_visualRoot;

    const auto materials =
        MakeOwnMaterials(parsed, {.MaxDim = 512, .DoubleSided = true, .BlendOf = BlendOfPet});
    const std::string skeleton = fmt::format("skeleton/{}.skel.cache", PetSpecies);
    if (LumivexDataManager::Instance()->Archives().HasPdeEntry(skeleton)) {
        const auto animator = visual.add<PdeSkeletonAnimator>();
        if (animator->InitializeFromPde(skeleton)) {
            // Bone 1, or bone 0 if the rig has a single bone.
            const int fallback = std::min(animator->Rig.BoneCount() - 1, 1);
            if (const auto body =
                    AttachRiggedMesh(visual, *animator, parsed, materials, PetSpecies, fallback)) {
                body->setName(PetSpecies + "_Skinned");
                _skelAnim = animator;
            }
        }
    }
    // _skelAnim is set only after both the skeleton and the skinned mesh succeeded, so a failure
    // of either ends here with a static pet.
    if (!_skelAnim) {
        if (const auto mesh = BuildCombinedRenderMesh(&parsed, PetSpecies))
            eng::Object::create(PetSpecies + "_Static", &visual)->add<eng::MeshRenderer>(mesh, materials);
    }
    const glm::vec3 size = parsed.Bounds.size();
    const float side = std::max({size.x, size.y, size.z});
    // Brings pets of different sizes to a similar one. A longest side of 0.5 gives 1.16; a side of
    // 2 would give 0.29 and is held at 0.55. Degenerate bounds keep the default scale.
    if (side > 0.01f) visual.setLocalScale(eng::clampLow(0.58f / side, 0.55f, 1.45f));
    BuildPetAuras();
    PlaySpeciesClip("idle", true);
    // Poses the pet and its quads at once, so it isn't shown unposed before its first regular
    // step.
    StepPet(0.016f);
}

void PetCompanionController::BuildPetAuras() {
    const auto star = FindEffectTexture({"vfx_star01", "vfx_star3"});
    const auto claw = FindEffectTexture({"vfx_pet_claw01"});
    _auraDisc = AddEffectQuad(object(), "PetStarAura", FindEffectTexture({"vfx_glow_3", "vfx_glow"}),
                              AuraColor(PetLevel));
    // Turned by 90 degrees about x to lie flat near the ground, unlike the other quads, which face
    // the camera.
    _auraDisc->setLocal({0, 0.04f, 0}, eng::euler(90, 0, 0));
    _auraDisc->setLocalScale({0.72f, 0.72f, 1});
    _orbitStarA = AddEffectQuad(object(), "PetStarA", star, {1, 0.94f, 0.45f, 0.88f});
    _orbitStarA->setLocalScale(0.22f);
    _orbitStarB = AddEffectQuad(object(), "PetStarB", star, {0.45f, 0.96f, 1, 0.84f});
    _orbitStarB->setLocalScale(0.18f);
    _helpBurstGo = AddEffectQuad(object(), "PetHelpClawFx", claw ? claw : star, {0.38f, 1, 0.62f, 0.92f});
    _helpBurstGo->setLocalPosition({0, _baseHoverY + 0.18f, 0});
    _helpBurstGo->setLocalScale(0.78f);
    // Stays hidden until TriggerHelpSkill.
    _helpBurstGo->setActive(false);
}

// Does nothing for a static pet. The loop flag matters for base clips only.
void PetCompanionController::PlaySpeciesClip(std::string_view clipShortName, bool isBase, bool loop) {
    if (!_skelAnim) return;
    const auto pathOf = [&](std::string_view clip) {
        return fmt::format("animation/character/indie/pet/{}/{}.anim.cache", PetSpecies, clip);
    };
    std::string path = pathOf(clipShortName);
    // A species without this clip plays its idle clip instead, also as an overlay.
    if (!LumivexDataManager::Instance()->Archives().HasPdeEntry(path)) path = pathOf("idle");
    if (isBase)
        _skelAnim->PlayCustomClipPath(path, loop);
    else
        _skelAnim->TriggerActionClipPath(path, {.fullBody = true, .blendIn = 0.05f, .blendOut = 0.12f});
}

void PetCompanionController::update() {
    // Under any other parent, or none, the pet waits for FollowOwner, so it isn't stepped twice in
    // a frame.
    const auto owner = object().parent();
    if (owner && owner->name() == "LumivexChibiHero") StepPet(eng::deltaTime());
}

/// The skeleton steps itself only while the pet isn't stepped; stepping both would animate it twice as fast.
void PetCompanionController::lateUpdate() {
    // Reading the flag also clears it, so a frame without StepPet lets the animator run by itself
    // again.
    const bool stepped = std::exchange(_stepped, false);
    if (_skelAnim) _skelAnim->DisableAutoLateUpdate = stepped;
}

void PetCompanionController::StepPet(float dt) {
    _stepped = true;
    // A hitch of 0.2 s advances the pet by only 0.08 s, and a zero step still by 0.008 s.
    dt = eng::clampLow(dt, 0.008f, 0.08f);
    _time += dt;
    if (_skelAnim) {
        // The trick countdown pauses while the pet runs or helps, so the trick can't replace the
        // help clip. The first comes after 4.2 s of idling, later ones after 5.4 s.
        const bool idle = !_isRunning && _helpVisualTimer <= 0;
        if (idle) _trickTimer -= dt;
        if (idle && _trickTimer <= 0) {
            _trickTimer = 5.4f;
            PlaySpeciesClip("idle02", false);
        }
        // Comes after the trick check, so a clip triggered there starts in this same step.
        _skelAnim->StepAnimation(dt);
    }
    const float t = _time;
    if (_visualRoot) {
        const float bob = (_isFloatingSpecies ? 0.11f : 0.03f) * std::sin(t * (_isRunning ? 7.5f : 3.4f));
        const float roll = _isRunning ? 5.5f * std::sin(8 * t) : 3 * std::sin(2.2f * t);
        _visualRoot->setLocal({0, _baseHoverY + bob, 0},
                              eng::euler(4 * std::sin(2.6f * t), 6 * std::sin(1.4f * t), roll));
    }
    if (_auraDisc) {
        _auraDisc->turn({0, 0, 65 * dt});
        // Pulses between 0.58 and 0.78.
        const float size = 0.68f + 0.1f * std::sin(4.2f * t);
        _auraDisc->setLocalScale({size, size, 1});
    }

    const auto eye = eng::mainCamera();
    const auto face = [&](eng::Object& quad) {
        if (eye) quad.setRotation(eye->object().rotation());
    };
    const auto orbit = [&](const eng::Ref<eng::Object>& star, float angle, float radius, float height) {
        if (!star) return;
        star->setLocalPosition({radius * std::cos(angle), _baseHoverY + height, radius * std::sin(angle)});
        face(*star);
    };
    // The stars start half a turn apart and circle in opposite directions at different heights.
    orbit(_orbitStarA, 2.4f * t, 0.36f, 0.14f + 0.08f * std::sin(3.8f * t));
    orbit(_orbitStarB, eng::kPi - 2.1f * t, 0.34f, 0.24f + 0.08f * std::cos(3.2f * t));
    // Returns early when no burst is showing, so steps needed in every frame belong above this
    // line.
    if (_helpVisualTimer <= 0 || !_helpBurstGo) return;
    _helpVisualTimer -= dt;
    // Grows from 0.75 at the start to 0.75 + 0.45 * 1.6 = 1.47 at the end.
    _helpBurstGo->setLocalScale(0.75f + 0.45f * (kAssistSeconds - _helpVisualTimer));
    face(*_helpBurstGo);
    if (_helpVisualTimer <= 0) _helpBurstGo->setActive(false);
}

void PetCompanionController::TriggerHelpSkill() {
    // Calling again during a burst restarts it at full length.
    _helpVisualTimer = kAssistSeconds;
    PlaySpeciesClip("help", false);
    if (!_helpBurstGo) return;
    _helpBurstGo->setLocalScale(0.78f);
    _helpBurstGo->setActive(true);
}

void PetCompanionController::SetShowroomMoving(bool moving) {
    // FollowOwner calls this on each step; without the check the base clip would be started anew
    // every time.
    if (moving == _isRunning) return;
    _isRunning = moving;
    PlaySpeciesClip(moving ? "run" : "idle", true);
}

void PetCompanionController::FollowOwner(const glm::vec3& ownerWorldPos, const glm::quat& ownerRot,
                                         float ownerHorizSpeed, float dt) {
    dt = std::max(dt, 0.005f);
    // The offset is turned with the owner, so the pet keeps to the same side whichever way the
    // owner faces.
    const glm::vec3 target = ownerWorldPos + ownerRot * glm::vec3(-0.78f, 0, -0.35f);
    const float distance = glm::distance(object().position(), target);
    // After a jump of the owner, such as a respawn, the pet is moved at once. Clearing the
    // velocity stops the old motion from carrying on at the new place.
    if (distance > 8) {
        object().setPosition(target);
        _velocity = glm::vec3(0);
    } else {
        object().setPosition(eng::smoothDamp(object().position(), target, _velocity, 0.22f, 16, dt));
    }
    // Compared squared: above a speed of 0.5 the pet looks where it moves, otherwise where the
    // owner looks. The height is dropped to keep it upright.
    glm::vec3 ahead = glm::dot(_velocity, _velocity) > 0.25f ? _velocity : ownerRot * eng::kForward;
    ahead.y = 0;
    // Nearly vertical motion leaves no horizontal direction to look along, so the old rotation
    // stays.
    if (glm::dot(ahead, ahead) > 0.01f)
        object().setRotation(
            eng::slerp(object().rotation(), eng::lookRotation(ahead), eng::smoothing(10, dt)));
    // Uses the distance from before this step's move, and must precede StepPet, which picks sway
    // and tricks by the running state.
    SetShowroomMoving(distance > 0.65f || ownerHorizSpeed > 1);
    StepPet(dt);
}

// The folder that holds the file names the species, so "pet/cat/body.mesh" gives "cat". Directly
// under "pet" the file name up to its first dot is used, so "pet/owl.mesh" gives "owl".
std::string ExtractPetSpecies(std::string_view petMeshId) {
    const std::vector<std::string> parts = eng::split(eng::lower(NormalArchivePath(petMeshId)), '/');
    if (parts.size() >= 2) {
        const std::string& folder = parts[parts.size() - 2];
        if (!folder.empty() && folder != "pet") return folder;
    }
    const std::string name = parts.back().substr(0, parts.back().find('.'));
    return name.empty() ? "bird" : name;
}

eng::Ref<eng::Object> SpawnAnimatedPet(std::string_view petMeshId, int petLevel) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!content || petMeshId.empty()) return {};
    std::string id(petMeshId);
    auto parsed = content->Archives().LoadParsedMesh(id);
    if (!parsed || parsed->Submeshes.empty()) {
        const ModelCatalogItem* other = FallbackPet(petMeshId);
        if (!other) return {};
        // The species is later taken from this id, so skeleton and clips match the substituted
        // mesh and not the requested one.
        id = other->Id;
        parsed = content->Archives().LoadParsedMesh(id);
    }
    // Only one substitute is tried.
    if (!parsed || parsed->Submeshes.empty()) return {};
    const auto pet = eng::Object::create("CompanionPet3D");
    pet->add<PetCompanionController>()->Initialize(*parsed, ExtractPetSpecies(id), petLevel);
    return pet;
}

} // namespace lumivex
