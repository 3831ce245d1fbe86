#include "app/layer_links.h"

#include "audio/sound_synthesizer.h"
#include "avatar/card_portraits.h"
#include "avatar/textures/composited_textures.h"
#include "content/data_manager.h"
#include "models/animation/animation_library.h"
#include "models/effects/vfx_player.h"
#include "progression/game_systems.h"
#include "settings/player_settings.h"

namespace lumivex {

void LayerLinks::wake() {
    // A patch may replace any effect, skeleton, clip or texture, and with them the portraits.
    _links.push_back(LumivexDataManager::Instance()->CachesFlushed.subscribe([] {
        PdeVfxPlayer::ClearCaches();
        ClearAnimationFiles();
        CompositedCache().Clear();
        InvalidateCardPortraitCache();
    }));
    _links.push_back(LumivexGameSystems::Instance()->CardsChanged.subscribe(InvalidateCardPortraitCache));
    // The music that is playing follows its slider.
    _links.push_back(LumivexSettings::Instance().OnSettingsChanged.subscribe([] {
        if (MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance()) sound->ApplySettingsVolumes();
    }));
}

} // namespace lumivex
