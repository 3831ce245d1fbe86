/*
 * Downloads groups of packs from the CDN, mounts them in memory and keeps track of which groups
 * are loaded, on their way or merely resident. Three kinds of stream share that state: the boot
 * stream behind an overlay, quiet loads in the background, and the packs for a battle. Each needs
 * the manifest first, then fetches shards one after another and hands them to MountShard. The
 * routines interleave at their co_await points, so a Claim marks the groups in progress, and
 * foreground claims also hold back the lobby prefetch. A group counts as loaded once its last
 * shard is mounted without a failure in the group.
 */
#include "updates/packs/resource_streamer.h"

#include "avatar/card_portraits.h"
#include "content/archive_store.h"
#include "content/data_manager.h"
#include "content/maps/map_catalog.h"
#include "engine/log.h"
#include "engine/network.h"
#include "models/animation/animation_library.h"
#include "updates/hotfix/hotfix_engine.h"
#include "updates/packs/web_hot_patches.h"
#include "updates/patches/patch_manifest.h"
#include "updates/patches/patch_updater.h"
#include "updates/transfer.h"
#include "updates/update_settings.h"

#include <algorithm>
#include <array>
#include <stdexcept>
#include <utility>

namespace lumivex {
namespace {

eng::Ref<WebGlResourceStreamer> instance;

constexpr std::string_view kMapGroupPrefix = "map_";

/// A map whose group holds the scenery of other maps too.
struct SharedScenery {
    int Owner;
    std::vector<int> Levels;
};
// A level may appear in several rows and then needs the group of each owner. Level 51 is in five
// rows, so it asks for map_level1, map_level3, map_level13, map_level17 and map_level24 besides
// its own group.
const std::vector<SharedScenery> kSharedScenery{
    {1, {1, 2, 7, 11, 23, 26, 28, 29, 38, 39, 40, 41, 51}},
    {3, {3, 5, 8, 10, 12, 20, 30, 32, 51}},
    {13, {13, 14, 15, 16, 21, 27, 33, 36, 37, 42, 51, 52}},
    {17, {17, 18, 19, 22, 31, 51}},
    {24, {24, 25, 34, 35, 49, 50, 51}},
    {10001, {10004, 10005}},
    {10002, {10010}},
};

std::string LevelName(int number) { return eng::format("level{0}", number); }
std::string MapGroup(std::string_view level) { return eng::format("{0}{1}", kMapGroupPrefix, level); }

/// The levels from whose folders a map takes its scene meshes.
std::vector<std::string> LevelsOfSceneMeshes(std::string_view level) {
    std::vector<std::string> levels;
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (!content) return levels;
    const std::vector<MapLevelRef>& maps = content->Maps().MapLevels;
    const auto map = std::find_if(maps.begin(), maps.end(), [&](const MapLevelRef& one) {
        return eng::equalCaseless(one->Code, level);
    });
    if (map == maps.end()) return levels;
    for (const std::string& mesh : (*map)->ExplicitSceneMeshes) {
        const std::string path = eng::lower(eng::replaceAll(mesh, "\\", "/"));
        // "Mesh\Scene\Level12\rock" becomes "mesh/scene/level12/rock", whose third part is
        // "level12". The prefix test guarantees that a third part exists. A level can be listed
        // more than once here; AddIfInManifest drops the repeats.
        if (path.starts_with("mesh/scene/level")) levels.push_back(eng::split(path, '/')[2]);
    }
    return levels;
}

bool Contains(const std::vector<std::string>& groups, std::string_view group) {
    return std::any_of(groups.begin(), groups.end(),
                       [&](const std::string& one) { return eng::equalCaseless(one, group); });
}

eng::HttpOptions RequestFor(const WebPackShardMeta& shard) {
    return eng::HttpOptions(ResolveCdnBaseUrl() + "/" + shard.FileName);
}

std::string BootStageText(const WebPackShardMeta& shard) {
    if (eng::equalCaseless(shard.Group, kIndexPacks)) return "ĐANG ĐỒNG BỘ CẤU HÌNH & DANH MỤC 20,449 TỆP...";
    return eng::format("ĐANG TẢI TÀI NGUYÊN SẢNH 3D (GÓI {0}/{1})...", shard.Part, shard.TotalParts);
}

} // namespace

/// Marks groups as downloading, and the streamer as busy, until a routine ends in whatever way.
class WebGlResourceStreamer::Claim {
public:
    enum class Priority { Background, Foreground };

    // The busy state is a count because claims nest: during the boot, CoRunBootStream holds one
    // and CoMountBootPacks adds a second. A background claim adds 0 and so leaves IsBusyStreaming
    // as it was.
    Claim(WebGlResourceStreamer& streamer, std::vector<std::string> groups, Priority priority)
        : _streamer(&streamer), _groups(std::move(groups)), _busy(priority == Priority::Foreground ? 1 : 0) {
        for (const std::string& group : _groups) streamer._downloadingGroups.add(group);
        streamer._busyStreams += _busy;
    }
    ~Claim() {
        // A routine's claim may end after the streamer is gone, and then there is nothing left to
        // release.
        if (!_streamer) return;
        for (const std::string& group : _groups) _streamer->_downloadingGroups.erase(group);
        _streamer->_busyStreams -= _busy;
    }
    // A copy would release the same groups and busy count a second time.
    Claim(const Claim&) = delete;
    Claim& operator=(const Claim&) = delete;

private:
    eng::Ref<WebGlResourceStreamer> _streamer;
    std::vector<std::string> _groups;
    int _busy;
};

/// Bytes and speed over all shards of one stream.
class WebGlResourceStreamer::StreamProgress {
public:
    explicit StreamProgress(const std::vector<WebPackShardMeta>& shards) {
        // A shard of unknown size, given as 0, still counts as 1024 bytes, which keeps the total
        // above zero. Shards of 0 and 5000 bytes make a total of 6024.
        constexpr std::int64_t kMinShardBytes = 1024;
        for (const WebPackShardMeta& shard : shards) _totalBytes += std::max(shard.Bytes, kMinShardBytes);
    }

    void Update(const eng::HttpRequest& request) {
        _bytes = _finishedBytes + request.receivedBytes();
        // The byte count can step back when Finish replaces the received bytes by the manifest's
        // size. If 1200 bytes were sampled for a first shard listed with 1000, sampling resumes
        // once the next shard has delivered 200, so the speed is not computed from a negative
        // difference.
        if (_bytes >= _rate.SampledBytes()) _rate.SampleEvery(kStreamSampleSeconds, _bytes);
    }
    // Adds the size from the manifest, not the bytes received, so a failed shard in a battle
    // stream moves the bar on as well.
    void Finish(const WebPackShardMeta& shard) { _bytes = _finishedBytes += shard.Bytes; }

    float Fraction() const { return FractionOf(_bytes, _totalBytes, 0); }
    std::string Text() const { return FormatDownloadStatsText(_bytes, _totalBytes, _rate.BytesPerSecond()); }

private:
    TransferRate _rate{kMemoryRateWeight};
    std::int64_t _bytes = 0, _finishedBytes = 0, _totalBytes = 0;
};

std::string ResolveCdnBaseUrl() {
    // The field of the live streamer wins over the settings, so a change to it applies from the
    // next request on.
    std::string url = instance ? instance->FallbackCdnBaseUrl : LoadUpdateSettings().FallbackCdnBaseUrl;
    // "cdn//" becomes "cdn". For an empty text or one of slashes alone, the search gives npos, and
    // adding 1 wraps to 0, which erases the whole text.
    url.erase(url.find_last_not_of('/') + 1);
    return url;
}

std::string ResolvePortalOriginUrl() { return LoadUpdateSettings().PortalOriginUrl; }

void NotifyJsProgress(std::string_view, std::string_view, float) {}

WebGlResourceStreamer* WebGlResourceStreamer::Instance() { return instance; }

void WebGlResourceStreamer::wake() {
    // A second streamer removes its own object and leaves the first one's state untouched.
    if (instance && instance != this) {
        eng::destroy(&object());
        return;
    }
    instance = this;
    ExpectMoreContent(true);
    FallbackCdnBaseUrl = LoadUpdateSettings().FallbackCdnBaseUrl;
}

void WebGlResourceStreamer::destroyedNow() {
    _overlay.Destroy();
    // A duplicate that wake removed also passes through here, and it must not end the expectation
    // that the first streamer set up.
    if (instance.id() == id()) ExpectMoreContent(false);
}

// Groups and shards

eng::Routine WebGlResourceStreamer::CoFetchManifest() {
    constexpr float kTimeoutSeconds = 20;
    const std::string url = ResolveCdnBaseUrl() + "/pack_manifest.json";
    const ManifestRequest request(AppendCacheBuster(url), kTimeoutSeconds);
    co_await request.Finished();
    try {
        if (!request.Succeeded()) throw std::runtime_error(request.Error());
        // Without a "shards" list, as after a failed request, the previous manifest stays. Callers
        // get no error and test HasManifest instead.
        if (auto groups = ReadPackManifest(request.Parse())) _shardsByGroup = std::move(*groups);
    } catch (const std::runtime_error& error) {
        eng::logError("[WebGLStreamer] Manifest fetch failed ({}): {}", eng::withoutQuery(url), error.what());
    }
}

bool WebGlResourceStreamer::IsLoadedOrDownloading(std::string_view group) const {
    return _loadedGroups.contains(group) || _downloadingGroups.contains(group);
}

std::vector<WebPackShardMeta> WebGlResourceStreamer::ShardsOf(const std::vector<std::string>& groups) const {
    std::vector<WebPackShardMeta> shards;
    for (const std::string& group : groups) {
        if (const auto* ofGroup = _shardsByGroup.find(group))
            shards.insert(shards.end(), ofGroup->begin(), ofGroup->end());
    }
    return shards;
}

void WebGlResourceStreamer::AddIfInManifest(std::vector<std::string>& groups, std::string_view group) const {
    // Before a manifest has arrived, each new name is accepted, so the required groups can be
    // worked out early. CoEnsureGroupsForBattle later drops names that the manifest does not have.
    if (!Contains(groups, group) && (!HasManifest() || _shardsByGroup.contains(group)))
        groups.emplace_back(group);
}

std::vector<std::string> WebGlResourceStreamer::GetRequiredGroupsForMap(std::string_view levelCode) const {
    std::vector<std::string> groups{std::string(kCombatPacks)};
    if (eng::blank(levelCode)) return groups;
    // " 12 ", "Level12" and "level12" all become "level12", the form that LevelName produces and
    // the comparison below expects.
    std::string level = eng::lower(eng::trim(levelCode));
    if (!level.starts_with("level")) level.insert(0, "level");

    for (const SharedScenery& scenery : kSharedScenery) {
        for (const int user : scenery.Levels) {
            if (LevelName(user) == level) AddIfInManifest(groups, MapGroup(LevelName(scenery.Owner)));
        }
    }
    for (const std::string& owner : LevelsOfSceneMeshes(level)) AddIfInManifest(groups, MapGroup(owner));
    // This is a test of the prefix, so level10004 counts as a boss map. With all its groups in the
    // manifest, it gets the combat packs, map_level10001 from the table, any groups of its scene
    // meshes, the pet packs and lastly map_level10004.
    const bool isBossMap = level.starts_with("level100");
    if (isBossMap) AddIfInManifest(groups, kPetPacks);
    AddIfInManifest(groups, MapGroup(level));
    return groups;
}

std::string WebGlResourceStreamer::MountShard(const WebPackShardMeta& shard,
                                              const eng::HttpRequest& request) {
    if (!request.succeeded()) return FailureText(request);
    if (request.body().empty()) return "The pack is empty";
    // Marked before mounting, because a pack that throws halfway leaves its earlier records
    // behind. Marked afterwards, a map group that failed this way could not be found by
    // EvictOtherMaps.
    _residentGroups.add(shard.Group);
    try {
        MountPackBytes(shard.Group, eng::bytesOf(request.body()));
    } catch (const std::runtime_error& error) {
        return error.what();
    }
    return {};
}

// The boot stream

void WebGlResourceStreamer::BeginWebBootStream(std::function<void()> onReady) {
    // Kept in a member so that it survives failed attempts: the retry button starts a whole new
    // CoRunBootStream, and the attempt that succeeds makes the call.
    _onBootReadyCb = std::move(onReady);
    _overlay.BuildBootOverlayUi([this] { run(CoRunBootStream()); });
    run(CoRunBootStream());
}

eng::Routine WebGlResourceStreamer::CoRunBootStream() {
    {
        // Names no groups and just keeps the streamer busy through the manifest, the packs and the
        // hot patches. The enclosing block ends it before onReady runs, so neither the callback
        // nor the prefetch finds this boot still busy.
        const Claim busy(*this, {}, Claim::Priority::Foreground);
        _overlay.SetBootUi("ĐANG KẾT NỐI KHO TÀI NGUYÊN CLOUD R2...",
                           "Đang tải danh mục gói dữ liệu WebGL...", 0.02f, false);
        NotifyJsProgress("BOOT", "Kết nối Cloud R2 Manifest...", 0.02f);
        co_await CoFetchManifest();
        if (!HasManifest()) {
            _overlay.SetBootUi("KHÔNG THỂ TẢI DANH MỤC TÀI NGUYÊN WEB",
                               "Vui lòng kiểm tra kết nối mạng và bấm Thử Lại.", 0, true);
            co_return;
        }
        bool mounted = false;
        co_await CoMountBootPacks(mounted);
        // CoMountBootPacks has already put the error and the retry button on the overlay, which
        // stays open.
        if (!mounted) co_return;

        if (LumivexPatchUpdater* const updater = LumivexPatchUpdater::Instance()) {
            const BootProgressCallback show = std::bind_front(&WebBootOverlay::SetBootUi, &_overlay);
            const eng::Routine patches = CoSyncWebGlHotPatches(*updater, show);
            co_await patches;
        }
        _overlay.SetBootUi("ĐANG KHỞI TẠO SẢNH NGAI VÀNG 3D...",
                           "Hoàn tất nạp dữ liệu tự cập nhật & giao diện gốc!", 1, false);
        co_await eng::nextFrame();
        FullHotReloadAllSystems(false);
        _bootReady = true;
    }
    NotifyJsProgress("READY", "Sẵn sàng chiến đấu trên Web!", 1);
    _overlay.Destroy();
    // The member is emptied before the call, so the callback runs once and may itself begin a new
    // stream without having its own callback wiped.
    if (const auto onReady = std::exchange(_onBootReadyCb, nullptr)) onReady();
    run(CoBackgroundPrefetchLobbyPacks());
}

eng::Routine WebGlResourceStreamer::CoMountBootPacks(bool& mounted) {
    const std::vector<std::string> groups{std::string(kIndexPacks), std::string(kLobbyPacks)};
    const Claim claim(*this, groups, Claim::Priority::Foreground);
    StreamProgress progress(ShardsOf(groups));
    for (const std::string& group : groups) {
        const std::vector<WebPackShardMeta> shards = _shardsByGroup.get(group);
        for (const WebPackShardMeta& shard : shards) {
            const eng::HttpRequest request(RequestFor(shard));
            while (!request.done()) {
                progress.Update(request);
                _overlay.SetBootUi(BootStageText(shard), progress.Text(), progress.Fraction(), false);
                NotifyJsProgress("BOOT_PACK", progress.Text(), progress.Fraction());
                co_await eng::nextFrame();
            }
            progress.Finish(shard);
            if (request.succeeded()) {
                _overlay.SetBootUi("ĐANG GIẢI NÉN TÀI NGUYÊN VÀO BỘ NHỚ ẢO...", shard.FileName,
                                   progress.Fraction(), false);
                // Mounting blocks until the pack is unpacked, so a frame passes first to let the
                // new text appear.
                co_await eng::nextFrame();
            }
            if (const std::string error = MountShard(shard, request); !error.empty()) {
                // The first failure ends the boot attempt with `mounted` still false. Groups
                // finished before it stay marked as loaded, but a retry fetches both groups again
                // from their first shard.
                _overlay.SetBootUi("LỖI TẢI GÓI TÀI NGUYÊN KHỞI ĐỘNG",
                                   "Không tải được " + shard.FileName + ": " + error, 0, true);
                co_return;
            }
            co_await eng::nextFrame();
        }
        // A group that the manifest lacks does not fail the boot, but it is not marked as loaded
        // either.
        if (!shards.empty()) _loadedGroups.add(group);
    }
    mounted = true;
}

// Loads in the background

void WebGlResourceStreamer::RequestGroupInBackground(std::string_view groupName) {
    if (!groupName.empty() && !IsLoadedOrDownloading(groupName))
        run(CoLoadSingleGroupQuietly(std::string(groupName)));
}

// Takes the name by value because the routine goes on after the caller's text may be gone.
eng::Routine WebGlResourceStreamer::CoLoadSingleGroupQuietly(std::string groupName) {
    if (!HasManifest()) co_await CoFetchManifest();
    // A copy of the list, since two requests begun without a manifest both fetch one, and the
    // second to finish replaces _shardsByGroup while the first is waiting for its packs.
    const std::vector<WebPackShardMeta> shards = _shardsByGroup.get(groupName);
    // Tested again because another routine may have taken the group during the manifest fetch.
    // There must be no co_await between this test and the claim, or two routines could load the
    // same group.
    if (shards.empty() || IsLoadedOrDownloading(groupName)) co_return;

    const Claim claim(*this, {groupName}, Claim::Priority::Background);
    for (std::size_t index = 0; index < shards.size(); ++index) {
        const eng::HttpRequest request(RequestFor(shards[index]));
        while (!request.done()) {
            // Shards weigh the same whatever their size: with the second of four half done, this
            // is (1 + 0.5) / 4 = 0.375.
            const float fraction =
                (static_cast<float>(index) + request.progress()) / static_cast<float>(shards.size());
            NotifyJsProgress("BG_STREAM",
                             eng::format("Tải ngầm {0} ({1:0}%)", shards[index].FileName, fraction * 100),
                             fraction);
            co_await eng::nextFrame();
        }
        // The claim ends here too, so a later request can try the group again from its first
        // shard.
        if (!MountShard(shards[index], request).empty()) co_return;
    }
    _loadedGroups.add(groupName);
    NotifyJsProgress("READY", "Đã nạp thêm gói " + groupName, 1);
    InvalidateCardPortraitCache();
    OnPackGroupMounted.raise(groupName);
}

eng::Routine WebGlResourceStreamer::CoBackgroundPrefetchLobbyPacks() {
    constexpr float kFirstPause = 1.2f, kBusyPause = 0.5f, kPauseBetweenGroups = 0.4f;
    static constexpr std::array kGroups{kOutfitPacks, kWeaponPacks, kPetPacks};
    co_await eng::waitSeconds(kFirstPause);
    // Gives way to boot and battle streams between groups, but a load that has begun runs on
    // beside them. A group that is already loaded or claimed returns at once.
    for (const std::string_view group : kGroups) {
        while (IsBusyStreaming()) co_await eng::waitSeconds(kBusyPause);
        const eng::Routine load = CoLoadSingleGroupQuietly(std::string(group));
        co_await load;
        co_await eng::waitSeconds(kPauseBetweenGroups);
    }
}

// Packs for a battle

void WebGlResourceStreamer::EvictOtherMaps(const std::vector<std::string>& required) {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (!content) return;
    for (const std::string& group : _residentGroups.values()) {
        // Just the map groups are candidates; the combat, outfit, weapon and pet packs stay in
        // memory from battle to battle.
        if (!eng::startsWithCaseless(group, kMapGroupPrefix) || Contains(required, group)) continue;
        // Whoever is still loading it would count it as complete afterwards.
        if (_downloadingGroups.contains(group)) continue;
        content->Archives().EnsureVirtualPdeMounted().EvictVirtualGroup(group);
        _residentGroups.erase(group);
        // Were it still listed as loaded, the next battle on that map would skip the download and
        // find its files gone.
        _loadedGroups.erase(group);
    }
}

eng::Routine WebGlResourceStreamer::CoEnsureGroupsForBattle(std::string levelCode, std::string mapDisplayVi,
                                                            BattleProgressCallback onProgress) {
    if (!onProgress) onProgress = [](float, const std::string&) {};
    if (!HasManifest()) co_await CoFetchManifest();
    std::vector<std::string> groups = GetRequiredGroupsForMap(levelCode);
    // Done before waiting and downloading, so that old and new maps take up memory together as
    // little as possible.
    EvictOtherMaps(groups);

    // A group can be in both sets for a moment, as it is marked loaded before its claim ends; it
    // needs no more waiting then.
    const auto isPending = [this](const std::string& group) {
        return _downloadingGroups.contains(group) && !IsGroupLoaded(group);
    };
    // Waits for groups that other routines are loading instead of fetching them twice. If such a
    // load fails, its claim ends without the group being loaded, and the group stays in the list
    // for this routine to fetch.
    while (true) {
        const auto awaited = std::find_if(groups.begin(), groups.end(), isPending);
        if (awaited == groups.end()) break;
        onProgress(ActiveStreamProgress, "Đang đồng bộ gói " + *awaited + "...");
        co_await eng::nextFrame();
    }
    std::erase_if(groups, [this](const std::string& group) {
        return IsGroupLoaded(group) || !_shardsByGroup.contains(group);
    });
    if (groups.empty()) {
        onProgress(1, "Tài nguyên bản đồ đã sẵn sàng!");
        co_return;
    }
    co_await CoStreamBattleGroups(groups, mapDisplayVi, onProgress);
    NotifyJsProgress("READY", "Đã tải xong bản đồ " + mapDisplayVi, 1);
}

// Holds its arguments by reference across frames, so the caller must keep them alive until the
// end, as CoEnsureGroupsForBattle does by awaiting it.
eng::Routine WebGlResourceStreamer::CoStreamBattleGroups(const std::vector<std::string>& groups,
                                                         const std::string& mapDisplayVi,
                                                         const BattleProgressCallback& onProgress) {
    const Claim claim(*this, groups, Claim::Priority::Foreground);
    const std::string mapName = eng::upper(mapDisplayVi);
    StreamProgress progress(ShardsOf(groups));
    for (const std::string& group : groups) {
        const std::vector<WebPackShardMeta> shards = _shardsByGroup.get(group);
        bool complete = true;
        for (const WebPackShardMeta& shard : shards) {
            const eng::HttpRequest request(RequestFor(shard));
            while (!request.done()) {
                progress.Update(request);
                ActiveStreamProgress = progress.Fraction();
                ActiveStreamLabel = eng::format("☁️ ĐANG TẢI BẢN ĐỒ {0}: {1} ({2:0}%)", mapName,
                                                progress.Text(), ActiveStreamProgress * 100);
                onProgress(ActiveStreamProgress, ActiveStreamLabel);
                NotifyJsProgress("MAP_STREAM", ActiveStreamLabel, ActiveStreamProgress);
                co_await eng::nextFrame();
            }
            if (const std::string error = MountShard(shard, request); !error.empty()) {
                eng::logWarning("[WebGLStreamer] Failed to fetch battle shard {}: {}", shard.FileName, error);
                // Unlike at boot, the remaining shards are still fetched. The group just stays
                // unloaded, and the next battle that needs it downloads it in full again.
                complete = false;
            }
            progress.Finish(shard);
            co_await eng::nextFrame();
        }
        if (!complete) continue;
        // Marked before the event, so a listener that asks IsGroupLoaded gets true.
        _loadedGroups.add(group);
        OnPackGroupMounted.raise(group);
    }
}

} // namespace lumivex
