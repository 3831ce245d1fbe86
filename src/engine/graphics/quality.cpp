/*
 * Holds the single set of quality settings, created on first use.
 */
#include "engine/display.h"

namespace eng {

Quality& quality() {
    static Quality the;
    return the;
}

} // namespace eng
