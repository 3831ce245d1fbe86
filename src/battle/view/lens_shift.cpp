/*
 * Rebuilds the projection, then shifts it sideways while active: a TargetScreenX of 0.22 gives
 * 0.56, and 0.5 gives 0.
 */
#include "battle/view/lens_shift.h"

namespace lumivex {

void CameraShowroomLensShift::ApplyNow() {
    if (!_c) _c = object().get<eng::Camera>();
    if (!_c) return;
    _c->resetProjection();
    if (!Active) return;
    glm::mat4 projection = _c->projection();
    projection[2][0] = 1 - 2 * TargetScreenX; // glm indexes the column first.
    _c->setProjection(projection);
}

} // namespace lumivex
