#pragma once

#include "models/model_factory.h"

namespace lumivex {

struct ParsedMeshAsset; // content/formats/parsed_mesh.h

// Ids are normalized.

/// Whether a model has more than one movable part. A skeleton is searched for only if it does.
bool IsJointed(std::string_view id, const ParsedMeshAsset& parsed);

/// The animated form of a model, playing its idle clip. Null if it has none or its skeleton is unusable; the
/// model is then static.
eng::Ref<eng::Object> InstantiatePropRig(const std::string& id, const ModelAssets& assets);

} // namespace lumivex
