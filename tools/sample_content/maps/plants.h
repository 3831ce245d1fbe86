#pragma once

#include "tools/sample_content/maps/looks.h"

namespace sample {

/// The tree of such a place, about 4.5 high, in the tones that its palette gives to plants. `variant` 0 to 2
/// chooses among its shapes and colours.
Shape Tree(Look look, int variant);

} // namespace sample
