/*
 * Makes the hero and the bots translucent or invisible while they are in stealth, and puts their
 * looks back afterwards. Applying the look walks the renderers below an actor, switches off those
 * that would betray it and gives the others ghost materials. What was changed is kept in two
 * lists, saved materials and hidden renderers, which live in this class for the hero and in
 * BotActor for each bot. Ending the look replays those lists and empties them, so it can be
 * applied repeatedly but needs the lists intact to be undone.
 */
#include "battle/effects/stealth_look.h"

#include "audio/sound_synthesizer.h"
#include "avatar/face/face_animator.h"
#include "battle/arena/visibility.h"
#include "battle/effects/props.h"
#include "battle/effects/vfx.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "engine/text.h"
#include "models/material_factory.h"

#include <algorithm>

namespace lumivex {

using eng::Material;
using eng::Object;
using eng::Ref;
using eng::Renderer;

namespace {

constexpr int kStealthQueue = 3012;
constexpr float kStealthAlpha = 0.3f;

using Renderers = std::vector<Ref<Renderer>>;

void SetShown(Object* object, bool shown) {
    if (object) object->setActive(shown);
}

// A null node matches nothing, so actors without a contact shadow or overhead bar pass through the
// same tests.
bool IsAtOrBelow(const Renderer& renderer, const Object* node) {
    return node && renderer.object().isBelow(node);
}

/// Team rings and shadows keep their look.
bool IsGroundMark(const Renderer& renderer, const Object* contactShadow) {
    // The ring's name must match exactly, while "Shadow" counts anywhere in a name and in any
    // case.
    const std::string& name = renderer.object().name();
    return name == "TeamRing" || eng::containsCaseless(name, "Shadow") ||
           IsAtOrBelow(renderer, contactShadow);
}

/// What glows would give its owner away even when translucent.
bool IsEffect(const Renderer& renderer) {
    // Whatever is not a mesh, such as particles or trails, counts as an effect whatever its name.
    const eng::RendererKind kind = renderer.rendererKind();
    if (kind != eng::RendererKind::Mesh && kind != eng::RendererKind::SkinnedMesh) return true;
    const std::string& name = renderer.object().name();
    return eng::startsWithCaseless(name, "Refit") || eng::containsCaseless(name, "IchigoAttach") ||
           eng::containsCaseless(name, "Muzzle");
}

// Renderers that are already off are not listed. Restore therefore never turns on something that
// was off before stealth, and a second pass adds no duplicates.
void Hide(Renderer& renderer, Renderers& hidden) {
    if (!renderer.enabled()) return;
    renderer.setEnabled(false);
    hidden.emplace_back(&renderer);
}

// Renderers destroyed in the meantime are skipped. The saved materials are moved out, so the lists
// must be emptied afterwards; empty lists are also how the callers tell that no look is on.
void Restore(std::vector<SavedMaterials>& saved, Renderers& hidden) {
    for (SavedMaterials& entry : saved) {
        if (entry.Renderer) entry.Renderer->setMaterials(std::move(entry.Materials));
    }
    for (const Ref<Renderer>& renderer : hidden) {
        if (renderer) renderer->setEnabled(true);
    }
    saved.clear();
    hidden.clear();
}

/// Face frames are property overrides, which the stealth look has cleared.
void RefreshFace(const Object& root) {
    if (const auto face = root.getInSubtree<ChibiFaceExpressionAnimator>(true))
        face->ForceRefreshFaceFrames();
}

// The tint's own alpha is replaced by the common stealth alpha.
Ref<Material> CreateStealthMaterial(std::string_view name, eng::Texture* texture, const eng::Color& tint) {
    constexpr std::uint32_t kBlended = 2;
    const Ref<Material> material = CreateLumivexMaterial(texture, kBlended);
    material->setName(name);
    material->setMainColor(tint.withAlpha(kStealthAlpha));
    material->setQueue(kStealthQueue);
    return material;
}

} // namespace

// Changes the look and its flag but not the stealth timer, which BreakPlayerStealth clears.
void StealthLook::SetPlayerStealthVisual(bool stealthed, bool spawnEndVfx) {
    const HeroBody& body = *_state.Body;
    if (!body.PlayerGo) return;
    // Has to be read before the flag changes, because IsPlayerLookOn looks at that flag.
    const bool wasOn = IsPlayerLookOn();
    _state.Status->IsPlayerStealthApplied = stealthed;
    // When the look ends on a dead hero, the shadow and the pet stay as they are. The pet also
    // stays hidden while the hero is hidden for the scope.
    if (stealthed || _state.Vitals->PlayerAlive) {
        SetShown(body.PlayerContactShadow, !stealthed);
        SetShown(body.BattlePet, !stealthed && !_state.Aim->PlayerHiddenForScope);
    }

    if (stealthed) {
        for (const Ref<Renderer>& renderer : body.PlayerGo->getAllInSubtree<Renderer>(true)) {
            if (IsGroundMark(*renderer, body.PlayerContactShadow)) continue;
            if (IsEffect(*renderer)) {
                Hide(*renderer, _stealthHiddenRends);
                continue;
            }
            renderer->setCastsShadow(false);
            ApplyGhostMaterials(*renderer, _stealthSavedMats);
        }
        return;
    }

    // Must come before Restore, which empties the list that says whose shadows to turn on again.
    for (const SavedMaterials& entry : _stealthSavedMats) {
        if (entry.Renderer) entry.Renderer->setCastsShadow(true);
    }
    Restore(_stealthSavedMats, _stealthHiddenRends);
    RefreshFace(*body.PlayerGo);
    if (wasOn && spawnEndVfx && _state.Vitals->PlayerAlive) SpawnEndEffect(*body.PlayerGo);
}

// Either a running timer or a leftover look is enough to go on, so a look that outlived its timer
// is still removed.
void StealthLook::BreakPlayerStealth(bool playSound, bool spawnEndVfx) {
    if (_state.Status->StealthTimer <= 0 && !IsPlayerLookOn()) return;
    _state.Status->StealthTimer = 0;
    SetPlayerStealthVisual(false, spawnEndVfx);
    if (auto* sound = MobileSoundSynthesizer::Instance(); sound && playSound) sound->PlayStealthOff();
}

bool StealthLook::IsPlayerLookOn() const {
    return _state.Status->IsPlayerStealthApplied || !_stealthSavedMats.empty() ||
           !_stealthHiddenRends.empty();
}

void StealthLook::BeginBotStealth(BotActor& bot, float seconds) {
    bot.StealthTimer = seconds;
    SetBotStealthVisual(bot, true, true);
}

void StealthLook::BreakBotStealth(BotActor& bot, bool spawnEndVfx) {
    if (bot.StealthTimer <= 0 && bot.StealthSavedMats.empty() && bot.StealthHiddenRends.empty()) return;
    bot.StealthTimer = 0;
    SetBotStealthVisual(bot, false, spawnEndVfx);
}

// Applying it to a bot already in stealth switches between translucent and fully hidden;
// spawnEndVfx matters only when the look ends.
void StealthLook::SetBotStealthVisual(BotActor& bot, bool stealthed, bool spawnEndVfx) {
    if (!bot.Root) return;
    const Ref<Object> overheadBar = bot.HpFill ? bot.HpFill->parent() : nullptr;

    if (!stealthed) {
        const bool wasOn = !bot.StealthSavedMats.empty() || !bot.StealthHiddenRends.empty();
        bot.StealthCurrentlyFullHidden = false;
        Restore(bot.StealthSavedMats, bot.StealthHiddenRends);
        RefreshFace(*bot.Root);
        // A dead bot gets its materials back, but its shadow and bar are not shown again and no
        // end effect plays.
        if (!bot.Alive) return;
        SetShown(bot.ContactShadow, true);
        SetShown(overheadBar, true);
        if (wasOn && spawnEndVfx) SpawnEndEffect(*bot.Root);
        return;
    }

    const bool fullyHidden = ShouldFullyHideEnemyStealthBot(_state, bot);
    bot.StealthCurrentlyFullHidden = fullyHidden;
    SetShown(bot.ContactShadow, false);
    // The bars of bots that are not the hero's enemies are left as they are when stealth begins.
    if (IsEnemyOfLocalPlayer(_state, bot)) SetShown(overheadBar, !fullyHidden);
    for (const Ref<Renderer>& renderer : bot.Root->getAllInSubtree<Renderer>(true)) {
        if (IsAtOrBelow(*renderer, bot.ContactShadow) || IsAtOrBelow(*renderer, overheadBar)) continue;
        // The ring below an invisible enemy would show where it stands.
        if (fullyHidden || IsEffect(*renderer)) {
            Hide(*renderer, bot.StealthHiddenRends);
            continue;
        }
        // Handles the step from fully hidden to translucent. Only renderers that stealth switched
        // off are in the list, so one that was off for another reason stays off. A team ring comes
        // back here with its own material.
        const auto isThisOne = [&](const Ref<Renderer>& hidden) { return hidden.get() == renderer.get(); };
        if (std::erase_if(bot.StealthHiddenRends, isThisOne) > 0) renderer->setEnabled(true);
        if (!IsGroundMark(*renderer, bot.ContactShadow)) ApplyGhostMaterials(*renderer, bot.StealthSavedMats);
    }
}

void StealthLook::CoverNewParts(BotActor& bot) {
    if (bot.StealthTimer > 0) SetBotStealthVisual(bot, true, false);
}

// The whole subtree is walked again only when the answer differs from the one stored last time,
// not on every call.
void StealthLook::RefreshEnemyStealthProximityVisual(BotActor& bot) {
    if (bot.StealthTimer <= 0 || !bot.Root) return;
    if (ShouldFullyHideEnemyStealthBot(_state, bot) != bot.StealthCurrentlyFullHidden)
        SetBotStealthVisual(bot, true, true);
}

// The original materials are saved on the first pass only. Later passes build the ghosts from the
// saved entry rather than from the renderer, which by then wears ghosts; otherwise the originals
// would be lost.
void StealthLook::ApplyGhostMaterials(Renderer& renderer, std::vector<SavedMaterials>& saved) {
    auto entry =
        std::ranges::find(saved, &renderer, [](const SavedMaterials& known) { return known.Renderer.get(); });
    if (entry == saved.end()) entry = saved.insert(saved.end(), {&renderer, renderer.materials()});

    std::vector<Ref<Material>> ghosts;
    for (const Ref<Material>& own : entry->Materials)
        ghosts.emplace_back(GetOrCreateTexturedStealthMaterial(own));
    // A renderer without materials still gets one ghost.
    if (ghosts.empty()) ghosts.emplace_back(GetOrCreateStealthGhostMaterial());
    renderer.overrides().clear();
    renderer.setMaterials(std::move(ghosts));
}

// Spawned without a parent, so it stays where stealth ended and is not subject to the check that
// refuses effects on stealthed actors.
void StealthLook::SpawnEndEffect(const Object& root) {
    _vfx.SpawnAuthenticPcVfx("vfx/vfx_t_hiding_end.vfx.cache", root.position() + eng::kUp * 0.25f,
                             {.Scale = 0.92f, .Life = 0.85f});
}

Material* StealthLook::GetOrCreateStealthGhostMaterial() {
    if (!_stealthCloakMat) {
        const auto texture =
            eng::Texture::create(eng::Bitmap(2, 2, {185, 228, 255, 255}), false, "StealthGhostTex");
        _stealthCloakMat = CreateStealthMaterial(kStealthGhostMaterialName, texture, {0.84f, 0.94f, 1});
    }
    return _stealthCloakMat;
}

// Renderers that share a source material also share its copy, which the cache owns. The copy takes
// the source's colour as it was when the copy was made.
Material* StealthLook::GetOrCreateTexturedStealthMaterial(Material* source) {
    if (!source) return GetOrCreateStealthGhostMaterial();
    const Ref<eng::Texture> texture = source->mainTexture();
    if (!texture) return GetOrCreateStealthGhostMaterial();
    for (const StealthCopy& known : _stealthTexturedMatCache) {
        if (known.Source.id() == source->id() && known.Copy) return known.Copy;
    }

    ForgetUnusedCopies();
    const eng::Color color = source->mainColor();
    // Lifts dark colours towards a pale blue and leaves white as it is: black becomes 0.08, 0.1,
    // 0.14, while the clamp brings white's 1, 1.06, 1.12 back to 1.
    const eng::Color tint{eng::clamp01(color.r * 0.92f + 0.08f), eng::clamp01(color.g * 0.96f + 0.1f),
                          eng::clamp01(color.b * 0.98f + 0.14f)};
    _stealthTexturedMatCache.push_back(
        {source, CreateStealthMaterial("StealthTextured_" + source->name(), texture, tint)});
    return _stealthTexturedMatCache.back().Copy;
}

// A count of 1 means that the cache is the last holder of the source. While an actor is in stealth
// its saved materials hold the source as well, so copies in use survive.
void StealthLook::ForgetUnusedCopies() {
    std::erase_if(_stealthTexturedMatCache,
                  [](const StealthCopy& known) { return !known.Source || eng::useCount(known.Source) == 1; });
}

// The order matters: clearing the saved materials first releases their hold on the sources, and
// only then can ForgetUnusedCopies drop the copies.
void StealthLook::ResetForMatch() {
    _stealthSavedMats.clear();
    _stealthHiddenRends.clear();
    ForgetUnusedCopies();
}

} // namespace lumivex
