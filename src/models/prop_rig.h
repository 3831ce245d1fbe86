#pragma once

#include "models/model_factory.h"

namespace lumivex {

/// The animated form of a model, playing what it does at rest. None when it has none, or when its skeleton
/// can't be used: then the model stands still. The id is in normal form.
eng::Ref<eng::Object> InstantiatePropRig(const std::string& id, const ModelAssets& assets);

} // namespace lumivex
