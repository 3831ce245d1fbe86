/*
 * Stages the hero outside battle: a turntable carries him, and in throne mode also his throne,
 * while the camera looks on. Most changes follow one path: a method alters the shared
 * `ShowroomState` or `BattleState`, then `RefreshShowroomHero` empties the turntable and builds
 * throne and hero anew from that state. `ShowStage` must have run first, since without a turntable
 * the refresh returns at once. Between rebuilds, `Step` advances only the yaw, the step down from
 * the throne and the pet's bobbing. Because a rebuild replaces the animator, reactions and
 * overlays have to be triggered after it.
 */
#include "battle/showroom/showroom.h"

#include "audio/sound_synthesizer.h"
#include "avatar/actors/hero_builder.h"
#include "avatar/wings/wing_flap.h"
#include "battle/showroom/pedestal.h"
#include "battle/showroom/showroom_state.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/view/camera_stack.h"
#include "battle/view/lens_shift.h"
#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "engine/clock.h"
#include "engine/text.h"
#include "models/rank_throne.h"
#include "progression/game_systems.h"
#include "progression/profiles/class_profiles.h"
#include "progression/weapons/arsenal.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace lumivex {

namespace {

// Holding at full strength for half a second turns the hero by 59 degrees; a drag of 100 pixels
// turns him by -45.
constexpr float kHoldTurnDegPerSec = 118, kDragTurnDegPerPixel = -0.45f;
// Local to the turntable, which throne mode scales by 0.68 and lifts by 0.3. The standing place
// therefore ends up at 0.3 - 0.76 * 0.68, about -0.22, above the stage's origin.
constexpr glm::vec3 kSeatPosition{0, 0.02f, 0.02f}, kBeforeThronePosition{0, -0.76f, 0.72f};
constexpr glm::vec3 kPetBesideHero{0.56f, 0.16f, -0.15f}, kPetBesideSeat{0.84f, -0.32f, 0.42f},
    kPetBeforeThrone{0.76f, -0.70f, 0.64f};

bool IsSeatedPose(std::string_view poseKey) { return eng::startsWithCaseless(poseKey, "gaddi"); }

// Keys that start with "card_" count whatever follows; the listed ones must match as a whole,
// though in either case.
bool IsUnarmedPose(std::string_view poseKey) {
    constexpr std::array<std::string_view, 6> kUnarmed{kPoseOutfit, kPoseUnarmedIdle, "idleb",
                                                       "idlec",     "tidle",          "victory"};
    return eng::startsWithCaseless(poseKey, "card_") ||
           std::ranges::any_of(kUnarmed,
                               [&](std::string_view key) { return eng::equalCaseless(key, poseKey); });
}

void ClearChildren(const eng::Object& parent) {
    // Runs backwards so that removing a child can't shift those still to be visited.
    for (int i = parent.childCount() - 1; i >= 0; --i) eng::destroy(parent.child(i));
}

/// While it lives, heroes are built with the draft card.
class DraftCardOverride {
public:
    // The override lives in the catalog, which must outlive this object. A null draft is allowed
    // and means that no draft is worn.
    DraftCardOverride(CardCatalog& cards, AvatarCardRef draft) : _cards(cards) {
        _cards.OverrideDraftAvatarCard = std::move(draft);
    }
    // Also runs when the hero builder throws, so a draft can't leak into later builds. It resets
    // to null instead of restoring an earlier value, so these objects must not be nested.
    ~DraftCardOverride() { _cards.OverrideDraftAvatarCard = nullptr; }
    // A copy's destructor would clear the override while the original still needs it.
    DraftCardOverride(const DraftCardOverride&) = delete;
    DraftCardOverride& operator=(const DraftCardOverride&) = delete;

private:
    CardCatalog& _cards;
};

BuiltActor BuildWithDraft(const HeroAppearance& appearance, CardCatalog& cards, const AvatarCardRef& draft) {
    // Needs a name: an unnamed temporary would be gone at the end of this line, before the hero is
    // built.
    const DraftCardOverride wearsDraft(cards, draft);
    return BuildAnimatedChibiHero(appearance);
}

} // namespace

// Call it once `InBattle` is false, or the camera keeps its battle position. Root, turntable and
// pedestal are created once and reused; sky, light, camera and hero are set anew on every call.
void Showroom::ShowStage() {
    if (!_showroomRoot) {
        _showroomRoot = eng::Object::create("ChibiShowroomStage");
        _turntable = eng::Object::create("Turntable", _showroomRoot);
        _pedestal.BuildChibiShowroomPedestal(*_showroomRoot);
    }
    eng::environment().sky = nullptr;
    _battle.Arena->IsActiveMapNight = false;
    ApplyBalancedShowroomLighting();
    _showroomRoot->setActive(_showroomVisible);
    SetShowroomCameraNormalized({});
    RefreshShowroomHero();
    _cameras.SyncCameraStackForMode(false);
}

void Showroom::HideStage() {
    if (_showroomRoot) _showroomRoot->setActive(false);
}

void Showroom::SetShowroomVisible(bool visible) {
    // Remembered during a battle too, without touching the stage; the next `ShowStage` applies it.
    _showroomVisible = visible;
    if (_showroomRoot && !_battle.Match->InBattle) _showroomRoot->setActive(visible);
}

void Showroom::ApplyBalancedShowroomLighting() { _cameras.EnsureStudioAndSunLights(false, false); }

void Showroom::Step(float dt) {
    StepHoldRotation(dt);
    StepDescent(dt);
    // `StepHoldRotation` changes only the number; this call passes it on to the turntable. Code
    // that steps the parts by hand must do the same.
    SetShowroomYaw(_showroomYaw);
    if (_showroomPet) {
        // Offsets the fixed base position instead of the current one, so the bobbing can't drift.
        // One cycle takes 2 * pi / 3.2, about 2 seconds.
        const auto bob = static_cast<float>(0.055 * std::sin(3.2 * eng::gameTime()));
        _showroomPet->setLocalPosition(_showroomPetBaseLocalPos + eng::kUp * bob);
    }
}

void Showroom::StepHoldRotation(float dt) {
    if (std::abs(_shown.ShowroomHoldRotateDir) > 0.01f)
        _showroomYaw += _shown.ShowroomHoldRotateDir * kHoldTurnDegPerSec * dt;
}

void Showroom::StepDescent(float dt) {
    if (!_showroomHeroTr || _stepDownAnimT >= 1) return;
    // At 4.2 per second the descent lasts about 0.24 seconds. The clamp ends it at exactly 1,
    // which puts the hero on the target and stops further steps.
    _stepDownAnimT = eng::clamp01(_stepDownAnimT + 4.2f * dt);
    _showroomHeroTr->setLocalPosition(
        eng::lerp(_stepStartLocalPos, _stepTargetLocalPos, eng::smoothstep(_stepDownAnimT)));
}

// Inspecting another player doesn't end throne mode; `PlaceThrone` then uses that player's rank.
bool Showroom::IsThroneMode() const {
    return _shown.UseRankThroneInShowroom && !_shown.ForceHideWingsForCharCreate &&
           !_shown.TryOn.IsFrontPreviewActive;
}

// An inspected player comes first and takes none of the local card or wing choices. For the local
// player, each item being tried on wins over the equipped one.
HeroAppearance Showroom::ChooseAppearance() const {
    const TryOnState& tryOn = _shown.TryOn;
    const InspectionState& inspection = _shown.Inspection;
    HeroAppearance appearance;
    appearance.TeamColor = {0.22f, 0.74f, 0.97f};
    appearance.WeaponId = tryOn.PreviewOverrideWeaponId.empty() ? _battle.Loadout->EquippedWeaponId()
                                                                : tryOn.PreviewOverrideWeaponId;

    if (inspection.IsInspectingRemote()) {
        appearance.Occupation = inspection.InspectedOcc;
        appearance.AvatarCardIndex = inspection.InspectedCardIndex;
        // An empty id keeps the weapon chosen above.
        if (!inspection.InspectedWeaponId.empty()) appearance.WeaponId = inspection.InspectedWeaponId;
        appearance.WingMeshId = inspection.InspectedWingId;
        appearance.WeaponRefitLevel = inspection.InspectedRefitLevel;
        appearance.GenderOverride = inspection.InspectedGender;
        appearance.FormOverride = inspection.InspectedForm;
        return appearance;
    }
    appearance.IsLocalPlayer = true;
    appearance.Occupation = _battle.Setup->SelectedOccupation;
    // Card 0 is a valid choice, so a negative index stands for no try-on.
    appearance.AvatarCardIndex = tryOn.PreviewOverrideCardIdx >= 0 ? tryOn.PreviewOverrideCardIdx
                                                                   : _battle.Setup->SelectedAvatarCardIndex;
    // During character creation and draft previews the wing id keeps its default.
    if (!_shown.ForceHideWingsForCharCreate && !_shown.PreviewDraftCard)
        appearance.WingMeshId =
            tryOn.PreviewOverrideWingId.empty() ? EquippedWingMeshId() : tryOn.PreviewOverrideWingId;
    appearance.WeaponRefitLevel = ChooseRefitLevel();
    return appearance;
}

// In the workshop, or with no weapon tried on, the level comes from the active slot. Otherwise it
// is that of the first inventory weapon with the tried-on id, and 0 if the player owns none.
int Showroom::ChooseRefitLevel() const {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return 0;
    const std::string& triedOn = _shown.TryOn.PreviewOverrideWeaponId;
    const auto& isWorkshopPreviewActive = _battle.Outside->IsWorkshopPreviewActive;
    // The callback may be unset, and calling an empty one would fail.
    const bool inWorkshop = isWorkshopPreviewActive && isWorkshopPreviewActive();
    if (inWorkshop || triedOn.empty()) {
        const int slot = _battle.Loadout->ActiveWeaponSlot;
        return systems->Weapons().GetShowroomPreviewRefitLevel(_battle.Setup->SelectedOccupation, slot,
                                                               inWorkshop, slot);
    }
    for (const WeaponRef& weapon : systems->WeaponInventory) {
        if (weapon && eng::equalCaseless(weapon->Resource, triedOn)) return weapon->RefitLevel;
    }
    return 0;
}

// Throne mode seats the hero only by default: a key that isn't a seated one is kept, and
// `PlaceHero` then stands him in front. Without a throne, a seated key becomes the armed idle so
// that he doesn't sit on air.
std::string Showroom::ChoosePoseKey() const {
    if (_shown.Inspection.IsInspectingRemote()) return std::string(kPoseBattleIdle);
    const std::string& key = _shown.ShowroomPoseKey;
    if (IsThroneMode()) return key.empty() ? std::string(kPoseSeated) : key;
    return IsSeatedPose(key) ? std::string(kPoseArmedIdle) : key;
}

// Must follow the clearing of the turntable, or the new throne would be removed with the old
// children. Scale and position are written in both modes, which undoes the throne's values on
// leaving it.
void Showroom::PlaceThrone() {
    const bool throneMode = IsThroneMode();
    _pedestal.SetVisible(!throneMode);
    _turntable->setLocalScale(throneMode ? 0.68f : 1.0f);
    _turntable->setLocalPosition({0, throneMode ? 0.3f : 0.0f, 0});
    if (!throneMode) return;

    const LumivexGameSystems* systems = LumivexGameSystems::Instance();
    const int ownTier = systems ? systems->MilitaryRankTier : 1;
    const InspectionState& inspection = _shown.Inspection;
    const auto throne =
        InstantiateRankThrone(inspection.IsInspectingRemote() ? inspection.InspectedRankTier : ownTier);
    if (!throne) return;
    throne->setParent(_turntable, eng::Keep::Local);
    throne->setLocal(eng::kZero, eng::kIdentity);
}

// Distinguishes three cases: on the pedestal, seated, and standing before the throne. Only the
// last uses `animateStepDown`, starting at the turntable's origin with progress 0; the others
// start at their target with progress 1, so `StepDescent` leaves them alone.
void Showroom::PlaceHero(const BuiltActor& hero, std::string_view poseKey, bool animateStepDown) {
    const bool seated = IsThroneMode() && IsSeatedPose(poseKey);
    _stepStartLocalPos = _stepTargetLocalPos = eng::kZero;
    _stepDownAnimT = 1;
    _showroomPetBaseLocalPos = kPetBesideHero;
    if (seated) {
        _stepStartLocalPos = _stepTargetLocalPos = kSeatPosition;
        _showroomPetBaseLocalPos = kPetBesideSeat;
    } else if (IsThroneMode()) {
        _stepTargetLocalPos = kBeforeThronePosition;
        _stepStartLocalPos = animateStepDown ? eng::kZero : kBeforeThronePosition;
        _stepDownAnimT = animateStepDown ? 0 : 1;
        _showroomPetBaseLocalPos = kPetBeforeThrone;
    }
    hero.Root->setLocalPosition(_stepStartLocalPos);

    const bool armed = !seated && !_shown.PreviewDraftCard && !IsUnarmedPose(poseKey);
    if (hero.WeaponSocketR) hero.WeaponSocketR->setActive(armed);
    if (hero.WeaponSocketL) hero.WeaponSocketL->setActive(armed);

    // Looked up again for each hero, as the previous pet went with the previous hero. It is null
    // if this one has none, and `Step` then skips the bobbing.
    _showroomPet = hero.Root->find("CompanionPet3D");
    if (_showroomPet) {
        _showroomPet->setActive(!_shown.PreviewDraftCard && !_shown.ForceHideWingsForCharCreate);
        _showroomPet->setLocalPosition(_showroomPetBaseLocalPos);
        // It lies on the ground below the pet, and from the showroom's low camera is only a streak in the
        // air.
        if (const eng::Ref<eng::Object> aura = _showroomPet->find("PetStarAura")) aura->setActive(false);
    }
}

void Showroom::RefreshShowroomHero(bool animateStepDown) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!_turntable || !content) return;
    ClearChildren(*_turntable);
    PlaceThrone();

    const bool inspecting = _shown.Inspection.IsInspectingRemote();
    // An inspected player must not wear the local draft card, so null is passed for him.
    const BuiltActor hero =
        BuildWithDraft(ChooseAppearance(), content->Cards(), inspecting ? nullptr : _shown.PreviewDraftCard);
    hero.Root->setParent(_turntable, eng::Keep::Local);
    _showroomHeroTr = hero.Root;
    _showroomAnimator = hero.Animator;
    _showroomRightSocket = hero.WeaponSocketR;

    const std::string poseKey = ChoosePoseKey();
    PlaceHero(hero, poseKey, animateStepDown);
    if (_showroomAnimator) _showroomAnimator->PlayAvatarShowroomIdle(poseKey);
    // An ordinary rebuild turns the hero to the camera. Stepping down and inspecting keep the
    // current yaw, and a caller that wants it kept otherwise must save and restore it.
    SetShowroomYaw(animateStepDown || inspecting ? _showroomYaw : kCenteredFacingYaw);
}

// Pass false when a rebuild follows anyway, to avoid building the hero twice.
void Showroom::ClearShowroomInspection(bool refreshHero) {
    if (!_shown.Inspection.IsInspectingRemote()) return;
    _shown.Inspection = {};
    if (refreshHero) RefreshShowroomHero();
}

void Showroom::SetShowroomAnimationPose(std::string_view poseKey) {
    // The throne is switched off below, so a seated key would have nothing to sit on.
    _shown.ShowroomPoseKey = poseKey.empty() || IsSeatedPose(poseKey) ? kPoseArmedIdle : poseKey;
    _shown.UseRankThroneInShowroom = false;
    RefreshShowroomHero();
    // The rebuild keeps the old yaw while a player is inspected, so it is centred here for that
    // case.
    AlignShowroomToCenteredFacingYaw();
}

void Showroom::StepDownFromThroneToHoldWeapon(int slotIndex) {
    if (_battle.Match->InBattle) return;
    // Inspection and weapon try-on would both win over the slot in `ChooseAppearance`, so they are
    // cleared before the rebuild.
    ClearShowroomInspection(false);
    _shown.TryOn.PreviewOverrideWeaponId.clear();
    _shown.TryOn.PreviewTryOnLabel.clear();
    HeroLoadout& loadout = *_battle.Loadout;
    // Indices wrap around the number of slots. An empty slot is refused and the active one stays.
    if (slotIndex >= 0 && !loadout.WeaponSlots[slotIndex % kBattleWeaponSlots].ModelId.empty())
        loadout.ActiveWeaponSlot = slotIndex % kBattleWeaponSlots;
    SetShowroomAnimationPose(kPoseArmedIdle);

    const WeaponSlotDef& weapon = loadout.ActiveWeapon();
    // Comes after the pose change, whose rebuild has replaced the animator. The folder is set
    // before the overlay starts.
    if (_showroomAnimator && !weapon.ModelId.empty()) {
        _showroomAnimator->SetWeaponAnimFolderFromModel(weapon.ModelId);
        _showroomAnimator->TriggerActionOverlay("stdchange", {.speedMultiplier = 1.15f});
    }
    // Raised even if the slot stayed the same.
    _battle.Events->OnWeaponSwitched.raise(loadout.ActiveWeaponSlot, loadout.ActiveWeaponName());
}

void Showroom::SelectAvatarCard(int cardIdx) {
    // The choice is recorded in battle too; only the showroom's rebuild is skipped there.
    _battle.Setup->SelectedAvatarCardIndex = cardIdx;
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance())
        systems->Profiles().SetEquippedAvatarCardIndexForActiveSlot(cardIdx);
    if (MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance()) sound->PlayUiEquip();
    if (_battle.Match->InBattle) return;

    RefreshShowroomHero();
    const std::string& pose = _shown.ShowroomPoseKey;
    if (eng::equalCaseless(pose, kPoseOutfit) || eng::equalCaseless(pose, kPoseUnarmedIdle))
        PlayTryOnReaction("character_change");
    AlignShowroomToCenteredFacingYaw();
}

void Showroom::ApplyEquippedWingImmediate(std::string_view wingIdOrEmpty, bool refreshShowroomIfLobby,
                                          bool preserveShowroomYaw) {
    // Copied before the try-on is cleared, because the caller's view may point into that very
    // string.
    const std::string wingId = eng::trim(wingIdOrEmpty);
    _shown.TryOn.PreviewOverrideWingId.clear();
    // Once nothing else is being tried on, the whole try-on state returns to its defaults.
    if (!_shown.TryOn.HasTemporaryTryOnPreview()) _shown.TryOn = {};
    ClearShowroomInspection(false);

    if (LumivexGameSystems* systems = LumivexGameSystems::Instance()) {
        systems->EquippedWingId = wingId;
        systems->NotifyChanged();
    }
    LumivexDataManager* content = LumivexDataManager::Instance();
    // Updated in battle as well, ahead of the early return below. A blank id gives the default
    // spec.
    _battle.Motion->Wing.ActiveWingSpec =
        content && !wingId.empty() ? content->Wings().ResolveWingFlightSpec(wingId) : WingFlightSpec{};

    if (_battle.Match->InBattle || !refreshShowroomIfLobby) return;
    // Saved because the rebuild centres the hero.
    const float yaw = _showroomYaw;
    RefreshShowroomHero();
    if (preserveShowroomYaw) SetShowroomYaw(yaw);
}

void Showroom::PlayTryOnReaction(std::string_view reactionKey) {
    if (_showroomAnimator) _showroomAnimator->TriggerAvatarTryOnReaction(reactionKey);
}

void Showroom::SetShowroomCameraNormalized(const ShowroomFraming& framing) {
    const eng::Ref<eng::Camera> camera = _cameras.MainCamera();
    if (!camera || _battle.Match->InBattle) return;
    _cameras.SyncCameraStackForMode(false);

    // Tilts the camera down to the look point. The default framing has it 0.16 higher at a
    // distance of 5.1, which gives about 1.8 degrees.
    const float pitch = glm::degrees(std::atan2(framing.CamY - framing.LookY, framing.Distance));
    camera->fieldOfView = framing.Fov;
    camera->object().setPositionAndRotation({0, framing.CamY, -framing.Distance}, eng::euler(pitch, 0, 0));
    const auto shift = camera->object().getOrAdd<CameraShowroomLensShift>();
    shift->TargetScreenX = framing.TargetScreenX;
    shift->Active = true;
    // Applies the new values at once instead of waiting for the component's own update.
    shift->ApplyNow();

    if (_shown.UseRankThroneInShowroom && !_shown.ForceHideWingsForCharCreate &&
        !_shown.Inspection.IsInspectingRemote() && IsSeatedPose(_shown.ShowroomPoseKey))
        AlignShowroomToCenteredFacingYaw();
}

void Showroom::SetShowroomCameraFraming(float horizontalShift, float distance, float targetY, float camY) {
    const eng::Ref<eng::Camera> camera = _cameras.MainCamera();
    if (!camera || _battle.Match->InBattle) return;
    // A shift left over from the normalized view would add to the sideways move.
    _cameras.DisableLensShift();
    camera->clear = eng::Clear::Color;
    camera->background = {0.16f, 0.42f, 0.78f};
    camera->fieldOfView = 38;
    camera->object().setPosition({horizontalShift, camY, -distance});
    // Camera and target share the same x, so the view stays straight and the hero appears off
    // centre, opposite to the shift.
    camera->object().lookAt({horizontalShift, targetY, 0});
}

// The one place that turns the turntable. The angle isn't wrapped, so `ShowroomYaw` can go past
// 360 or below 0.
void Showroom::SetShowroomYaw(float yawDeg) {
    _showroomYaw = yawDeg;
    if (_turntable) _turntable->setLocalRotation(eng::euler(0, yawDeg, 0));
}

void Showroom::RotateShowroom(float deltaPixelsX) {
    SetShowroomYaw(_showroomYaw + kDragTurnDegPerPixel * deltaPixelsX);
}

// Judged by the wing animator in the hero that was built, not by the equipped id, so try-ons and
// hidden wings are reported as shown.
bool Showroom::HasShowroomWingMounted() const {
    return _showroomHeroTr && _showroomHeroTr->getInSubtree<WingFlapAnimator>(true);
}

std::string Showroom::MountedShowroomWingToken() const {
    return HasShowroomWingMounted() ? _showroomHeroTr->getInSubtree<WingFlapAnimator>(true)->WingToken : "";
}

// Null before the first build and replaced by each later one, so fetch it again after a refresh.
eng::Ref<PdeSkeletonAnimator> Showroom::Animator() const { return _showroomAnimator; }

} // namespace lumivex
