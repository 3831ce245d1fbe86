#pragma once

#include "models/animation/animation_data.h"

#include <initializer_list>

/// Loads skeletons and clips on demand and caches them. Main thread only.
namespace lumivex {

/// Null for a missing or damaged file; the next call tries again.
SkeletonRecord LoadOrGetSkeleton(std::string_view skelVirtualPath);
/// By its archive path, lower case with "/". All clips are loaded through this function.
ClipRecord LoadOrGetClip(std::string_view virtualAnimPath);

/// Returns the first clip that exists.
ClipRecord LoadFirstClip(std::initializer_list<std::string> virtualAnimPaths);

/// The clip's track for each bone of the skeleton, or null. Valid until the caches are cleared.
const std::vector<const ParsedAnimTrack*>& TracksByBone(const ParsedAnimClip& clip,
                                                        const SkeletonRecord& skeleton);

/// Live rules may redirect one clip to another.
void SetHotfixAnimRedirect(std::string_view sourceVirtualPath, std::string_view targetVirtualPath);
void ClearHotfixAnimRedirects();
/// Clears all cached files, but not the redirects. Records still in use stay alive.
void ClearAnimationFiles();

/// While packs of content may be mounted later, a missing clip is looked up again on every request. Otherwise
/// the miss is remembered until the caches are cleared.
void ExpectMoreContent(bool expect);
/// Call when such a pack is mounted, so that clips which stood in for missing ones are chosen anew.
void ForgetResolvedClips();

/// Changes whenever a clip lookup may give a different result than before.
int AnimationContentVersion();

} // namespace lumivex
