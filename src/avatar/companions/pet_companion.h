#pragma once

#include "engine/object.h"

#include <string>
#include <string_view>

namespace lumivex {

class PdeSkeletonAnimator;
struct ParsedMeshAsset;

/// A small animal at a hero's side. When parented to a hero it updates itself; in battle `FollowOwner` steps
/// it.
class PetCompanionController final : public eng::Component {
public:
    std::string PetSpecies = "bird";
    int PetLevel = 6;

    bool HasSkeleton() const { return _skelAnim; }

    void Initialize(const ParsedMeshAsset& parsed, std::string_view species, int petLevel);
    void FollowOwner(const glm::vec3& ownerWorldPos, const glm::quat& ownerRot, float ownerHorizSpeed,
                     float dt);
    void StepPet(float dt);
    /// Also plays a claw burst effect.
    void TriggerHelpSkill();
    void SetShowroomMoving(bool moving);
    /// A base clip keeps playing; any other clip plays once as an overlay.
    void PlaySpeciesClip(std::string_view clipShortName, bool isBase, bool loop = true);

    void update() override;
    void lateUpdate() override;

private:
    void BuildPetAuras();

    eng::Ref<PdeSkeletonAnimator> _skelAnim;
    eng::Ref<eng::Object> _visualRoot, _auraDisc, _orbitStarA, _orbitStarB, _helpBurstGo;
    float _time = 0;
    float _trickTimer = 4.2f;
    float _helpVisualTimer = 0;
    bool _stepped = false; ///< since the last late update
    bool _isRunning = false;
    bool _isFloatingSpecies = false;
    float _baseHoverY = 0.14f;
    glm::vec3 _velocity{0};
};

/// A new object "CompanionPet3D" with its controller. Another pet of the catalog is substituted for a missing
/// mesh; null if no pet mesh exists.
eng::Ref<eng::Object> SpawnAnimatedPet(std::string_view petMeshId, int petLevel);
std::string ExtractPetSpecies(std::string_view petMeshId);

} // namespace lumivex
