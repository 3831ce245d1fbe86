/*
 * Dresses a character from an avatar card by attaching meshes to its skeleton.
 * BuildCardOntoCharacter checks its arguments and runs a Dresser once. The Dresser first settles
 * whether the player's custom profile and dye apply and which head wear results, then goes on from
 * body and face to beard, hair, helmet, trinkets and wings. For beards and trinkets, a choice in
 * the profile replaces what the card names. Trinkets, rings and badge are collected on the way and
 * joined in one last step.
 */
#include "avatar/card_dresser.h"

#include "avatar/art_folder.h"
#include "avatar/cards/custom_appearance.h"
#include "avatar/face/face_builder.h"
#include "avatar/parts/joined_parts.h"
#include "avatar/parts/rigid_parts.h"
#include "avatar/parts/skinned_part.h"
#include "avatar/textures/skin_texture.h"
#include "avatar/wings/wing_mount.h"
#include "content/archive_store.h"
#include "content/data_manager.h"
#include "progression/cards/diy_appearance.h"
#include "progression/game_systems.h"

#include <algorithm>

namespace lumivex {

namespace {

// Marks a trinket above the neck that goes through AttachMovableCustomTrinket; the prefix is
// removed before the name is used.
constexpr std::string_view kMovablePrefix = "custom/";

/// Applies one card to one character. The player's custom appearance overrides the card, unless the card is
/// player-created and therefore already complete.
class Dresser {
public:
    Dresser(eng::Object& root, PdeSkeletonAnimator& skel, const AvatarCardDefinition& card,
            LumivexGameSystems* player)
        : _root(root), _skel(skel), _card(card), _player(player) {
        // On a player-created card the profile and dye stay unset, so the card is worn as it is.
        // The player is kept all the same, and the rings and badge still appear.
        if (player && !IsMadeByPlayer(card)) {
            _diy = &player->Appearance().AvatarDiy();
            _dye = player->CustomDyeColor;
        }
    }

    void Run(std::string_view wingMeshId) {
        // Resolved before any part is attached, because the face needs to know whether it is
        // hidden and the ears depend on the helmet.
        const HeadWear head = ResolveHeadWear(_card, _diy, _dye);
        WearBody();
        BuildFace(_root, _skel, _card, _diy, head.HidesFace);
        AttachChibiEars(_root, _skel, _card, _diy, head.Helmet.Name);
        if (const DiyPartChannelConfig* beard = Chosen(AvatarPart::Beard))
            Wear("head/beard/mesh_", MakeSpecFromDiy(*beard, _dye));
        else
            Wear("head/beard/mesh_", _card.Beard);
        Wear("head/hair/mesh_", head.Hair);
        Wear("head/helmet/mesh_", head.Helmet);
        WearTrinkets();
        if (!wingMeshId.empty()) AttachWingToUpperBack(_root, _skel, wingMeshId);
        if (_player) WearRingsAndBadge();
        // Has to stay last: the rings and badge are added to the same list as the trinkets, and
        // whatever comes later would not be joined.
        JoinParts(_trinkets);
    }

private:
    const DiyPartChannelConfig* Chosen(AvatarPart part) const { return ChosenPart(_diy, part); }

    // True if the card has a clothing layer other than a decal, or the profile has chosen
    // underwear, outerwear or trousers. A card with nothing but "decal/" layers counts as
    // undressed. The result only decides whether the body mesh may use its secondary cloth
    // weights.
    bool IsDressed() const {
        const auto& layers = _card.DressLayers;
        return std::any_of(
                   layers.begin(), layers.end(),
                   [](const AvatarPartSpec& l) { return l && !eng::startsWithCaseless(l.Name, "decal/"); }) ||
               Chosen(AvatarPart::Underwear) || Chosen(AvatarPart::Outerwear) || Chosen(AvatarPart::Trousers);
    }

    eng::Ref<eng::Object> Attach(const std::string& meshId, const AvatarPartSpec& tint) {
        return AttachSkinnedMeshPart(_root, _skel, meshId,
                                     {.Paint = {.Tint = tint}, .AllowSecondaryClothWeights = true});
    }

    void AttachTrinket(const std::string& meshId, const AvatarPartSpec& tint) {
        // Meshes that could not be attached are left out, so the list given to JoinParts holds no
        // null entries.
        if (const auto trinket = Attach(meshId, tint)) _trinkets.push_back(trinket);
    }

    void WearBody() {
        const auto wear = [&](const char* mesh, const eng::Ref<eng::Texture>& texture, bool swings) {
            AttachSkinnedMeshPart(_root, _skel, AvatarArt("basemodel/", mesh),
                                  {.Paint = {.OverrideTexture = texture, .OverrideBlend = 0u},
                                   .AllowSecondaryClothWeights = swings});
        };
        wear("body01", BuildBodyAndHeadSkinTexture(_card, true, _diy, _dye), IsDressed());
        // The head gets no dye and never uses secondary cloth weights, unlike the body above.
        wear("head01", BuildBodyAndHeadSkinTexture(_card, false, _diy, {}), false);
    }

    void Wear(const char* folder, const AvatarPartSpec& part) {
        if (part) Attach(AvatarArt(folder, part.Name), part);
    }

    void WearTrinkets() {
        const DiyPartChannelConfig *movable = Chosen(AvatarPart::MovableTrinket),
                                   *above = Chosen(AvatarPart::AboveNeckTrinket);
        // Numbers the movable trinkets in the order they are worn, across the profile's or the
        // card's list. A name that is empty once the prefix is removed takes no number: "custom/"
        // is skipped, and the next trinket gets the slot.
        int slot = 0;
        const auto wearMovable = [&](std::string_view name, const AvatarPartSpec& tint) {
            if (eng::startsWithCaseless(name, kMovablePrefix)) name.remove_prefix(kMovablePrefix.size());
            if (!name.empty()) AttachMovableCustomTrinket(_root, _skel, std::string(name), tint, slot++);
        };
        if (movable) {
            const AvatarPartSpec tint = MakeSpecFromDiy(*movable, _dye);
            for (const std::string& token : SplitPartTokens(movable->Token)) wearMovable(token, tint);
        }
        // Choosing either kind in the profile replaces all of the card's trinkets above the neck,
        // movable ones included. That is why WearAll gets an empty list here instead of the
        // card's.
        if (movable || above) {
            WearAll(AvatarPart::AboveNeckTrinket, "trinket/aboveneck/mesh_", {});
        } else {
            for (const AvatarPartSpec& trinket : _card.TrinketsAboveNeck) {
                // The card keeps both kinds in one list, and only the prefix tells them apart.
                if (eng::startsWithCaseless(trinket.Name, kMovablePrefix))
                    wearMovable(trinket.Name, trinket);
                else if (trinket)
                    AttachTrinket(AvatarArt("trinket/aboveneck/mesh_", trinket.Name), trinket);
            }
        }
        WearAll(AvatarPart::UpperTrinket, "trinket/upperbody/mesh_", _card.TrinketsUpper);
        WearAll(AvatarPart::LowerTrinket, "trinket/lowerbody/mesh_", _card.TrinketsLower);
    }

    // One choice can name several meshes, which all share its tint. Once a part is chosen the
    // card's list is not consulted, even if none of the chosen meshes could be attached.
    void WearAll(AvatarPart part, const char* folder, const std::vector<AvatarPartSpec>& ofCard) {
        if (const DiyPartChannelConfig* chosen = Chosen(part)) {
            const AvatarPartSpec tint = MakeSpecFromDiy(*chosen, _dye);
            for (const std::string& token : SplitPartTokens(chosen->Token))
                AttachTrinket(AvatarArt(folder, token), tint);
            return;
        }
        for (const AvatarPartSpec& trinket : ofCard) {
            if (trinket) AttachTrinket(AvatarArt(folder, trinket.Name), trinket);
        }
    }

    void WearRingsAndBadge() {
        const auto wear = [&](const char* folder, const std::string& id, const char* ending) {
            // The id is trimmed and lowercased for the path, so "Rose " in the first ring slot
            // leads to "indie/ring/mesh_rose_l_lod0" in the avatar folder. An id without a mesh in
            // the archives is skipped.
            const std::string mesh = AvatarArt("indie/", folder, "/mesh_", eng::lower(eng::trim(id)), ending);
            if (LumivexDataManager::Instance()->Archives().HasPdeEntry(mesh + ".mesh.cache"))
                AttachTrinket(mesh, {});
        };
        const auto ring = [&](const std::string& id, const char* ending) {
            // Ownership is checked with the id exactly as stored, before it is trimmed or
            // lowercased.
            if (!id.empty() && _player->OwnedRings.contains(id)) wear("ring", id, ending);
        };
        ring(_player->EquippedRingSlot1, "_l_lod0");
        ring(_player->EquippedRingSlot2, "_r_lod0");
        if (!_player->EquippedBadgeRes.empty()) wear("badge", _player->EquippedBadgeRes, "_lod0");
    }

    eng::Object& _root;
    PdeSkeletonAnimator& _skel;
    const AvatarCardDefinition& _card;
    const LumivexGameSystems* _player;
    // Points into the player's own state and is not a copy; null means that the card alone
    // decides.
    const CustomAvatarDiyProfile* _diy = nullptr;
    std::optional<eng::Color> _dye;
    std::vector<eng::Ref<eng::Object>> _trinkets; ///< with rings and badge
};

} // namespace

bool BuildCardOntoCharacter(eng::Object* characterRoot, PdeSkeletonAnimator* skel,
                            const AvatarCardDefinition* card, std::string_view optionalWingMeshId,
                            bool applyCustomOverrides) {
    // Also returns false while there is no data manager, which the rings and badge use without a
    // further check.
    if (!characterRoot || !skel || !card || !LumivexDataManager::Instance()) return false;
    // If overrides are wanted but there are no game systems, the player is null and the card is
    // worn unchanged.
    Dresser(*characterRoot, *skel, *card, applyCustomOverrides ? LumivexGameSystems::Instance() : nullptr)
        .Run(optionalWingMeshId);
    return true;
}

} // namespace lumivex
