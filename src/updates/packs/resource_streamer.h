#pragma once

#include "engine/task.h"
#include "updates/overlays/update_overlays.h"
#include "updates/packs/pack_files.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace eng {
class HttpRequest;
}

namespace lumivex {

inline constexpr std::string_view kIndexPacks = "00_index_configs", kLobbyPacks = "01_boot_lobby",
                                  kCombatPacks = "02_combat_core", kWeaponPacks = "03_weapons_arsenal",
                                  kOutfitPacks = "04_avatar_outfits", kPetPacks = "05_pets_wings_bosses";

/// Streams the archives' content as groups of packs, for a game that is not installed with them. The first
/// mounted pack replaces the archives on disk, so a normal start never begins a stream.
class WebGlResourceStreamer final : public eng::Component {
public:
    using BattleProgressCallback = std::function<void(float pct01, const std::string& label)>;

    /// None before the start and after the end of the game.
    static WebGlResourceStreamer* Instance();

    void wake() override;
    void destroyedNow() override;

    /// Loads the configuration and lobby packs and the hot patches behind an overlay, then calls back once.
    void BeginWebBootStream(std::function<void()> onReady);
    /// Nothing happens for a group that is loaded or on its way. A failure is silent.
    void RequestGroupInBackground(std::string_view groupName);
    /// Evicts the packs of other maps and ends when those of this map have arrived or failed.
    eng::Routine CoEnsureGroupsForBattle(std::string levelCode, std::string mapDisplayVi,
                                         BattleProgressCallback onProgress);

    std::vector<std::string> GetRequiredGroupsForMap(std::string_view levelCode) const;
    /// True once all its shards are mounted.
    bool IsGroupLoaded(std::string_view groupName) const { return _loadedGroups.contains(groupName); }
    bool IsBootReady() const { return _bootReady; }
    /// A boot or battle stream is running.
    bool IsBusyStreaming() const { return _busyStreams > 0; }
    const WebBootOverlay& Overlay() const { return _overlay; }

    std::string FallbackCdnBaseUrl;
    /// The last progress of a battle stream.
    std::string ActiveStreamLabel;
    float ActiveStreamProgress = 0;
    /// With the group's name, after a load in the background or for a battle.
    eng::Event<const std::string&> OnPackGroupMounted{"OnPackGroupMounted"};

private:
    class Claim;
    class StreamProgress;

    eng::Routine CoFetchManifest();
    eng::Routine CoRunBootStream();
    /// Sets `mounted` when every boot shard is.
    eng::Routine CoMountBootPacks(bool& mounted);
    eng::Routine CoLoadSingleGroupQuietly(std::string groupName);
    eng::Routine CoBackgroundPrefetchLobbyPacks();
    eng::Routine CoStreamBattleGroups(const std::vector<std::string>& groups, const std::string& mapDisplayVi,
                                      const BattleProgressCallback& onProgress);

    bool HasManifest() const { return !_shardsByGroup.empty(); }
    bool IsLoadedOrDownloading(std::string_view group) const;
    std::vector<WebPackShardMeta> ShardsOf(const std::vector<std::string>& groups) const;
    void AddIfInManifest(std::vector<std::string>& groups, std::string_view group) const;
    /// Gives the reason for a failure, or an empty text.
    std::string MountShard(const WebPackShardMeta& shard, const eng::HttpRequest& request);
    void EvictOtherMaps(const std::vector<std::string>& required);

    PackManifest _shardsByGroup;
    eng::OrderedSet _loadedGroups, _downloadingGroups;
    /// Groups with bytes in memory, also those that arrived only in part.
    eng::OrderedSet _residentGroups;
    int _busyStreams = 0;
    bool _bootReady = false;
    std::function<void()> _onBootReadyCb;
    WebBootOverlay _overlay;
};

/// Without a trailing slash.
std::string ResolveCdnBaseUrl();
std::string ResolvePortalOriginUrl();
/// Where a browser build reports progress to its page. It does nothing in a native build.
void NotifyJsProgress(std::string_view stage, std::string_view detail, float pct01);

} // namespace lumivex
