#pragma once

/// Meshes and textures go to the GPU when they are first drawn. These calls do it beforehand, behind a
/// loading screen; they do nothing without a graphics device.
namespace eng {

class Object;
class Texture;

void uploadToGpu(const Texture* texture);
/// Everything that the renderers in the subtree draw with, inactive ones included.
void uploadToGpu(const Object& root);

/// Whether final textures were uploaded at a lower quality than the settings now ask for. Only loading them
/// again makes them sharp, so whoever asks does that; the next answer is about the textures uploaded since.
bool texturesNeedReload();

} // namespace eng
