#pragma once

#include "models/animation/animation_data.h"

#include <initializer_list>

/// Every skeleton and clip that was asked for, read once. Main thread only.
namespace lumivex {

/// None for a missing or damaged file; the next call tries again.
SkeletonRecord LoadOrGetSkeleton(std::string_view skelVirtualPath);
/// By its archive path, lower case with "/". Every clip that plays comes through here.
ClipRecord LoadOrGetClip(std::string_view virtualAnimPath);

/// The first that there is.
ClipRecord LoadFirstClip(std::initializer_list<std::string> virtualAnimPaths);

/// For each bone of the skeleton its track in the clip, or none. Kept until the caches are emptied.
const std::vector<const ParsedAnimTrack*>& TracksByBone(const ParsedAnimClip& clip,
                                                        const SkeletonRecord& skeleton);

/// Live rules may put one clip in another's place.
void SetHotfixAnimRedirect(std::string_view sourceVirtualPath, std::string_view targetVirtualPath);
void ClearHotfixAnimRedirects();
/// Forgets all files, but not the redirects. Who plays a record keeps it.
void ClearAnimationFiles();

/// While packs of content may be mounted later, a clip that is missing is looked for again each time. True
/// unless told otherwise.
void ExpectMoreContent(bool expect);

/// Another number each time a clip may answer differently than before.
int AnimationContentVersion();

} // namespace lumivex
