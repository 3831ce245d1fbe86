/*
 * Builds the skeleton file from the hero's bones and stores it in the package.
 */
#include "tools/sample_content/groups.h"
#include "tools/sample_content/hero/hero_skeleton.h"
#include "tools/sample_content/package.h"

namespace sample {

void MakeSkeletons(Package& package) { package.Skeleton("skeleton/basemodel", SkeletonFile(HeroBones())); }

} // namespace sample
