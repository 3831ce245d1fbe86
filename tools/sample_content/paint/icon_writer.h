#pragma once

#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/drawing.h"

#include <fmt/format.h>

#include <string_view>

namespace sample {

/// Adds icons to one folder of a package. Names are given without their extension.
struct IconWriter {
    Package& package;
    std::string_view folder;

    void operator()(std::string_view name, const Drawing& drawing) const {
        package.Image(fmt::format("{}/{}.tga", folder, name), drawing.Finish());
    }
};

} // namespace sample
