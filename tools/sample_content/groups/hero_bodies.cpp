#include "tools/sample_content/groups.h"
#include "tools/sample_content/hero/hero_body.h"
#include "tools/sample_content/package.h"

namespace sample {

void MakeHeroBodies(Package& package) {
    const std::string folder = "mesh/character/thirdperson/avatar/basemodel/";
    package.Mesh(folder + "body01", HeroBodyMesh());
    package.Mesh(folder + "head01", HeroHeadMesh());
    package.Mesh(folder + "l_eye", FacePatchMesh({{-0.072f, 1.06f}, 0.075f, 0.652f}));
    package.Mesh(folder + "r_eye", FacePatchMesh({{0.072f, 1.06f}, 0.075f, 0.652f}));
    package.Mesh(folder + "mouth", FacePatchMesh({{0, 0.965f}, 0.06f, 0.544f}));
    // New cards place their nose at 0.785, others as low as 0.88. A steep texture brings both below the eyes.
    package.Mesh(folder + "nose", FacePatchMesh({{0, 1.019f}, 0.025f, 0.825f, 3.4f}));
}

} // namespace sample
