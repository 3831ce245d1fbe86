#pragma once

#include "models/model_factory.h"

namespace lumivex {

struct ParsedMeshAsset; // content/formats/parsed_mesh.h

// Ids are in normal form.

/// Whether a model has more than one part to move. Only such a one is worth the search for its skeleton.
bool IsJointed(std::string_view id, const ParsedMeshAsset& parsed);

/// The animated form of a model, playing what it does at rest. None when it has none, or when its skeleton
/// can't be used: then the model stands still.
eng::Ref<eng::Object> InstantiatePropRig(const std::string& id, const ModelAssets& assets);

} // namespace lumivex
