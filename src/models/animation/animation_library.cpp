/*
 * Keeps one process-wide store of parsed skeletons, clips and the tables that join a clip's tracks
 * to a skeleton's bones. A clip request passes through the redirects, then the cache, then the
 * list of known misses, and reaches the archives last. Results chosen from these lookups are held
 * elsewhere, so changes to redirects or files raise a version number that the holders compare with
 * their own.
 */
#include "models/animation/animation_library.h"

#include "content/archive_store.h"
#include "content/data_manager.h"
#include "engine/log.h"

#include <exception>
#include <unordered_map>

namespace lumivex {

namespace {

struct Binding {
    std::shared_ptr<const AnimTracks> tracks; ///< held so that neither address is reused
    SkeletonRecord skeleton;
    // Parallel to the skeleton's BoneNames; null where the clip has no track for the bone. The
    // pointers lead into `tracks`.
    std::vector<const ParsedAnimTrack*> byBone;
};

using BindingKey = std::pair<const AnimTracks*, const ParsedSkeletonData*>;
struct BindingHash {
    std::size_t operator()(const BindingKey& key) const {
        return std::hash<const void*>()(key.first) * 31 + std::hash<const void*>()(key.second);
    }
};

// Clips and misses are keyed by the path after redirection, so a change of redirects leaves both
// valid.
struct Library {
    eng::OrderedMap<SkeletonRecord> SkeletonCache;
    eng::OrderedMap<ClipRecord> AnimClipCache;
    eng::OrderedSet MissingAnimClipPaths;
    eng::OrderedMap<std::string> HotfixAnimRedirects;
    std::unordered_map<BindingKey, Binding, BindingHash> bindings;
    bool moreContentExpected = false;
    int version = 1;
};
Library& SharedLibrary() {
    static Library library;
    return library;
}

// Turns an exception from a parser into a logged null, so one damaged file doesn't stop the
// caller. The parser's return type must accept nullptr.
template <class Parse> auto CatchAndLog(std::string_view path, Parse parse) -> decltype(parse()) {
    try {
        return parse();
    } catch (const std::exception& error) {
        eng::logError("[Anim] {}: {}", path, error.what());
        return nullptr;
    }
}

std::string NormalClipPath(std::string_view path) {
    std::string clean = NormalArchivePath(path);
    // Redirect keys need the full file name to match requests: a path ending in "stdidle" becomes
    // one ending in "stdidle.anim.cache".
    if (!eng::endsWithCaseless(clean, ".anim.cache")) clean += ".anim.cache";
    return clean;
}

} // namespace

SkeletonRecord LoadOrGetSkeleton(std::string_view skelVirtualPath) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (skelVirtualPath.empty() || !content) return nullptr;
    Library& library = SharedLibrary();
    if (const SkeletonRecord* known = library.SkeletonCache.find(skelVirtualPath)) return *known;
    const auto bytes = content->Archives().LoadRawUnpacked(skelVirtualPath, false);
    if (!bytes) return nullptr;
    SkeletonRecord skeleton = CatchAndLog(skelVirtualPath, [&] { return ParseSkeletonBytes(*bytes); });
    // Failures aren't stored, which is why the next call reads the file again.
    if (skeleton) library.SkeletonCache.set(skelVirtualPath, skeleton);
    return skeleton;
}

ClipRecord LoadOrGetClip(std::string_view virtualAnimPath) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (virtualAnimPath.empty() || !content) return nullptr;
    Library& library = SharedLibrary();
    if (!library.HotfixAnimRedirects.empty()) {
        const std::string* target = library.HotfixAnimRedirects.find(virtualAnimPath);
        // Followed once. With A to B and B to C, a request for A loads B, and a circle of
        // redirects can't loop.
        if (target && !target->empty()) virtualAnimPath = *target;
    }
    if (const ClipRecord* known = library.AnimClipCache.find(virtualAnimPath)) return *known;
    if (library.MissingAnimClipPaths.contains(virtualAnimPath)) return nullptr;

    const auto bytes = content->Archives().LoadRawUnpacked(virtualAnimPath, false);
    // Returns before the miss is recorded. A file that exists but doesn't parse is still recorded
    // below, since a later pack isn't waited for in that case.
    if (!bytes && library.moreContentExpected) return nullptr;
    ClipRecord clip;
    if (bytes) clip = CatchAndLog(virtualAnimPath, [&] { return ParseAnimBytes(*bytes, virtualAnimPath); });
    if (clip)
        library.AnimClipCache.set(virtualAnimPath, clip);
    else
        library.MissingAnimClipPaths.add(virtualAnimPath);
    return clip;
}

ClipRecord LoadFirstClip(std::initializer_list<std::string> virtualAnimPaths) {
    for (const std::string& path : virtualAnimPaths) {
        // Order is preference: loading stops at the first hit, though the caller has already built
        // all the path strings.
        if (ClipRecord clip = LoadOrGetClip(path)) return clip;
    }
    return nullptr;
}

const std::vector<const ParsedAnimTrack*>& TracksByBone(const ParsedAnimClip& clip,
                                                        const SkeletonRecord& skeleton) {
    // Creates an empty entry on first use, recognised by its null `tracks`. The clip must have
    // tracks and the skeleton must not be null. References into an unordered_map survive later
    // insertions, so the returned vector stays in place until the bindings are cleared.
    Binding& binding = SharedLibrary().bindings[{clip.Tracks.get(), skeleton.get()}];
    if (!binding.tracks) {
        binding.tracks = clip.Tracks;
        binding.skeleton = skeleton;
        binding.byBone.assign(skeleton->BoneNames.size(), nullptr);
        for (std::size_t i = 0; i < binding.byBone.size(); ++i)
            binding.byBone[i] = clip.Tracks->find(skeleton->BoneNames[i]);
    }
    return binding.byBone;
}

void SetHotfixAnimRedirect(std::string_view sourceVirtualPath, std::string_view targetVirtualPath) {
    if (eng::blank(sourceVirtualPath) || eng::blank(targetVirtualPath)) return;
    SharedLibrary().HotfixAnimRedirects.set(NormalClipPath(sourceVirtualPath),
                                            NormalClipPath(targetVirtualPath));
    // The files stay cached; the new version makes animators resolve their states again and so
    // meet the redirect.
    ForgetResolvedClips();
}

void ClearHotfixAnimRedirects() {
    SharedLibrary().HotfixAnimRedirects.clear();
    ForgetResolvedClips();
}

void ClearAnimationFiles() {
    Library& library = SharedLibrary();
    library.SkeletonCache.clear();
    library.AnimClipCache.clear();
    library.MissingAnimClipPaths.clear();
    // Ends the life of the vectors handed out by TracksByBone; callers must fetch them again.
    library.bindings.clear();
    ForgetResolvedClips();
}

// Affects how later misses are treated; paths already recorded as missing stay recorded until
// ClearAnimationFiles.
void ExpectMoreContent(bool expect) { SharedLibrary().moreContentExpected = expect; }

// Drops nothing itself: holders of resolved clips notice the changed number at their next
// comparison.
void ForgetResolvedClips() { ++SharedLibrary().version; }

int AnimationContentVersion() { return SharedLibrary().version; }

} // namespace lumivex
