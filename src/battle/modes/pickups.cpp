/*
 * Places supply boxes on the walkable floor, animates them and gives their effect to whoever comes
 * near. Spawning picks the points first and then builds one scene object and one list entry for
 * each. The update walks that list every time it is called, offers a box to the hero and then to
 * the bots, and removes it once taken. Looks, labels and colours come from a single table indexed
 * by the kind of supply.
 */
#include "battle/modes/pickups.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/hero_buffs.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/props.h"
#include "battle/effects/vfx.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"
#include "engine/clock.h"
#include "progression/game_systems.h"
#include "progression/items/quick_items.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>

namespace lumivex {

namespace {

// The labels in kLooks spell out both amounts, so a change here needs one there.
constexpr float kMedkitHp = 460, kShieldPoints = 320;
constexpr std::string_view kLifeHalo = "vfx/textures/halo_life.dds",
                           kDefendHalo = "vfx/textures/halo_defend.dds",
                           kCircle = "vfx/textures/vfx_circle.dds";
constexpr std::string_view kEnergyModel = "mesh/prop/energy/energy";

// What a box of one kind shows: its name in the toast, its model, and the textures and tints
// around it.
struct SupplyLook {
    std::string_view Label;
    std::string_view Model;
    float ModelScale = 1.35f;
    std::string_view Texture; ///< of the beacon and of the ring
    std::string_view IconKey;
    eng::Color Color, RingTint;
};

/// In the order of `SupplyKind`.
constexpr std::array<SupplyLook, 6> kLooks{{
    {.Label = "Hộp Quân Y (+460 HP & Giải Độc)",
     .Model = "mesh/prop/energy/capsule",
     .Texture = kLifeHalo,
     .IconKey = "map_item_medkit",
     .Color = {0.24f, 1, 0.48f, 0.9f},
     .RingTint = {0.28f, 1, 0.5f}},
    {.Label = "Hòm Tiếp Đạn & Hồi Lựu Đạn",
     .Model = "mesh/prop/bullet/bullet",
     .Texture = kCircle,
     .IconKey = "map_item_ammo",
     .Color = {1, 0.84f, 0.22f, 0.9f},
     .RingTint = {1, 0.82f, 0.22f}},
    {.Label = "Lõi Khiên Năng Lượng (+320 Giáp)",
     .Model = kEnergyModel,
     .Texture = kDefendHalo,
     .IconKey = "map_item_shield",
     .Color = {0.28f, 0.82f, 1, 0.92f},
     .RingTint = {0.28f, 0.85f, 1}},
    {.Label = "Động Cơ Tăng Tốc & 100% Năng Lượng Bay",
     .Model = "mesh/prop/gaddi/gaddi",
     .Texture = kDefendHalo,
     .IconKey = "map_item_haste",
     .Color = {0.32f, 0.96f, 0.88f, 0.9f},
     .RingTint = {0.32f, 0.96f, 0.88f}},
    {.Label = "Lõi Cường Kích (+10% Sát Thương)",
     .Model = "mesh/weapon/grenade_52/rv1_lod0",
     .ModelScale = 1.85f,
     .Texture = kCircle,
     .IconKey = "map_item_damage",
     .Color = {1, 0.44f, 0.18f, 0.92f},
     .RingTint = {1, 0.44f, 0.18f}},
    {.Label = "Túi Bom Chiến Thuật (+1 Bom Khói & +1 Bom Choáng)",
     .Model = "mesh/weapon/grenade_92/rv1_lod0",
     .ModelScale = 1.85f,
     .Texture = kCircle,
     .IconKey = "map_item_tactical",
     .Color = {0.76f, 0.56f, 1, 0.92f},
     .RingTint = {0.76f, 0.56f, 1}},
}};

// The index isn't checked, so a new kind needs its row in kLooks at the same position.
const SupplyLook& LookOf(SupplyKind kind) { return kLooks[static_cast<std::size_t>(kind)]; }

// Returns an empty reference when the sprite or its texture is missing. The box then goes without
// a badge, and the update tests for that.
eng::Ref<eng::Object> CreateIconBadge(eng::Object& root, std::string_view iconKey) {
    auto* content = LumivexDataManager::Instance();
    const eng::Ref<eng::Sprite> sprite = content ? content->Sprites().LoadUiSprite(iconKey)
                                                 : eng::resourceSprite("CustomIcons/" + std::string(iconKey));
    if (!sprite || !sprite->texture()) return {};
    const eng::Ref<eng::Material> material = eng::Material::create("Lumivex/Sprite");
    material->setMainTexture(sprite->texture());
    eng::Ref<eng::Object> badge = CreateBareShape(eng::Shape::Quad, "SupplyIconBadge", &root, material);
    badge->setLocalPosition({0, 1.32f, 0});
    badge->setLocalScale(0.72f);
    return badge;
}

} // namespace

void Pickups::SpawnMapSupplyItems() {
    // The old boxes leave the scene before the checks below, so a call that can't place new ones
    // still ends with an empty list.
    for (const BattleSupplyPickup& pickup : _supplyPickups) eng::destroy(pickup.Go);
    _supplyPickups.clear();
    if (!_state.Match->BattleRoot || _state.Arena->ValidatedWalkableSamples() < 4) return;
    int number = 0;
    for (const glm::vec3& point : ChoosePoints()) {
        // Kinds follow the order of the points: six points give one of each, and the two of a
        // tutorial give a medkit and ammo.
        Place(static_cast<SupplyKind>(number % std::ssize(kLooks)), number, point);
        ++number;
    }
}

// Collects points in two passes, the first spread evenly and away from the bases, the second
// filling up with less strict rules. It may still return fewer than wanted.
std::vector<glm::vec3> Pickups::ChoosePoints() const {
    const ArenaLayout& arena = *_state.Arena;
    const auto& samples = arena.WalkableArenaSamples;
    const std::size_t wanted = _state.Match->IsNoviceTutorialBattle ? 2 : kLooks.size();
    // Four steps more than wanted leave spare candidates for those rejected near a base. With 100
    // samples and 6 wanted the step is 10, giving the indices 1, 11, 21 and so on. The minimum of
    // 1 keeps the loop moving when there are fewer samples than steps.
    const std::size_t step = std::max<std::size_t>(1, samples.size() / (wanted + 4));

    std::vector<glm::vec3> points;
    for (std::size_t i = 1; i < samples.size() && points.size() < wanted; i += step) {
        const float toBase = std::min(glm::distance(samples[i], arena.BlueBasePos),
                                      glm::distance(samples[i], arena.RedBasePos));
        if (toBase >= 7.5f) points.push_back(samples[i]);
    }
    // Strides of 7 jump about the list instead of taking neighbours: with 10 samples the order
    // begins 3, 0, 7. This pass no longer minds the bases, but keeps 3.5 between a new point and
    // those already chosen.
    for (std::size_t i = 0; i < samples.size() && points.size() < wanted; ++i) {
        const glm::vec3& sample = samples[(7 * i + 3) % samples.size()];
        const auto isApart = [&](const glm::vec3& point) { return glm::distance(point, sample) >= 3.5f; };
        if (std::all_of(points.begin(), points.end(), isApart)) points.push_back(sample);
    }
    return points;
}

void Pickups::Place(SupplyKind kind, int number, const glm::vec3& point) {
    const SupplyLook& look = LookOf(kind);
    const auto root = eng::Object::create(eng::format("SupplyPickup_{0}_{1}", static_cast<int>(kind), number),
                                          _state.Match->BattleRoot);
    root->setPosition(point);

    // The energy model stands in for a missing one and takes its scale from the table. If neither
    // loads, a coloured cube is used, with its own smaller scale.
    eng::Ref<eng::Object> model = InstantiateFirstProp({look.Model, kEnergyModel});
    const float scale = model ? look.ModelScale : 0.62f;
    if (!model) model = CreateColoredShape(eng::Shape::Cube, "Box", nullptr, look.Color);
    model->setParent(root, eng::Keep::Local);
    model->setLocalPosition({0, 0.52f, 0});
    model->setLocalScale(scale);

    // The beacon is made at its world position and must keep it when attached, while the model
    // above is placed relative to the root.
    _effects.Fx()
        .CreateVfxBeaconQuad(point + eng::kUp * 0.1f, {look.Texture, look.Color, 3.2f})
        ->setParent(root, eng::Keep::World);
    Add({.Kind = kind,
         .Label = std::string(look.Label),
         .Go = root,
         .IconBillboardTr = CreateIconBadge(*root, look.IconKey),
         .BasePos = point});
}

void Pickups::UpdateMapSupplyItems(float dt) {
    // Going backwards lets the erase below shift only entries that were already visited. The index
    // is signed because the loop ends at -1.
    for (auto i = std::ssize(_supplyPickups) - 1; i >= 0; --i) {
        const BattleSupplyPickup& pickup = _supplyPickups[i];
        if (pickup.Go) {
            pickup.Go->turnInWorld({0, 72 * dt, 0});
            if (pickup.IconBillboardTr && _state.Aim->MainCamera) {
                // The index shifts the phase, so neighbouring boxes don't bob in step. The badge
                // moves between 1.22 and 1.38 above the root.
                const auto bob = static_cast<float>(std::sin(3.2 * eng::gameTime() + static_cast<double>(i)));
                FaceBattleCamera(_state, pickup.IconBillboardTr);
                pickup.IconBillboardTr->setLocalPosition({0, 1.3f + 0.08f * bob, 0});
            }
            // The hero is asked first and wins the box when a bot is in reach too.
            if (!TryPlayerPickup(pickup) && !TryBotPickup(pickup)) continue;
            eng::destroy(pickup.Go);
        }
        // Reached after a pickup, and also for an entry whose object is already gone, which is
        // dropped without any effect.
        _supplyPickups.erase(_supplyPickups.begin() + i);
    }
}

// Applies the box to the local hero and returns true when it is used up. The distance is measured
// from the point where the box was placed, with height included. There is no test of need: a hero
// at full health still takes a medkit.
bool Pickups::TryPlayerPickup(const BattleSupplyPickup& pickup) {
    const glm::vec3 hero = _state.Body->Position();
    if (!_state.Vitals->PlayerAlive || !_state.Body->PlayerGo || glm::distance(hero, pickup.BasePos) > 1.95f)
        return false;
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayItemPickup();
    ApplyToPlayer(pickup.Kind);
    // This extra comes on top of the kind's own effect; boxes made by Place don't carry it.
    if (pickup.BoostsDamage) ApplyToPlayer(SupplyKind::Damage);
    const SupplyLook& look = LookOf(pickup.Kind);
    _effects.Fx().SpawnVfxRing(hero + eng::kUp * 0.25f, {look.Texture, look.RingTint, 4.5f}, 0.5f);
    _state.Events->OnSupplyPickupToast.raise("Nhặt vật phẩm: " + pickup.Label + "!");
    return true;
}

void Pickups::ApplyToPlayer(SupplyKind kind) {
    switch (kind) {
    case SupplyKind::Medkit:
        // The medkit ends burns and wounds as well as the poison that its label speaks of.
        for (const HeroCondition condition :
             {HeroCondition::Poison, HeroCondition::Burn, HeroCondition::Wound})
            _buffs.EndCondition(condition);
        _state.Vitals->Heal(kMedkitHp);
        break;
    case SupplyKind::Ammo:
        _weapons.Slots().RefillAllMagazines();
        break;
    case SupplyKind::Shield:
        _buffs.AddShield(kShieldPoints, 14, 750);
        break;
    case SupplyKind::Haste:
        // Filling the energy alone would leave a running cooldown in place, so both are reset.
        _state.Motion->Wing.WingEnergy = _state.Motion->Wing.WingMaxEnergy;
        _state.Motion->Wing.WingCooldownRemaining = 0;
        _buffs.BeginSpeedBoost(10);
        break;
    case SupplyKind::Damage:
        _buffs.BeginDamageCore(15);
        break;
    case SupplyKind::Tactical:
        if (auto* systems = LumivexGameSystems::Instance()) {
            systems->BattleItems().AddBattleMedicineCount("tactical_smoke_bomb", 1, false);
            systems->BattleItems().AddBattleMedicineCount("tactical_concuss_bomb", 1, true);
        }
        break;
    }
}

// Gives the box to the first bot in the list that qualifies, and returns true when one took it.
// Only the room's authority decides this, so that two clients don't hand the same box to different
// bots.
bool Pickups::TryBotPickup(const BattleSupplyPickup& pickup) {
    const bool medkit = pickup.Kind == SupplyKind::Medkit;
    if ((!medkit && pickup.Kind != SupplyKind::Shield) || !IsRoomAuthority(_state)) return false;
    for (BotActor& bot : *_state.Actors) {
        if (!bot.IsPresent() || bot.IsRemoteOnlinePlayer || bot.IsBoss || bot.IsMutant) continue;
        // A bot with 1000 of maximum health leaves the medkit at 800 and takes it at 799, ending
        // at 1000 since the heal is capped.
        if (medkit && bot.Hp >= 0.8f * bot.MaxHp) continue;
        if (glm::distance(bot.Root->position(), pickup.BasePos) > 1.85f) continue;
        if (medkit) {
            bot.Hp = std::min(bot.MaxHp, bot.Hp + kMedkitHp);
            bot.EndPoison();
            _effects.Fx().SpawnVfxRing(bot.Root->position() + eng::kUp * 0.25f,
                                       {kLifeHalo, LookOf(SupplyKind::Medkit).RingTint, 4}, 0.45f);
        } else {
            // The shield grows up to 35% of maximum health: with 800 that is 280, even though the
            // core offers 320. A timer that has more than 10 left is not shortened.
            bot.BeginShield(std::min(0.35f * bot.MaxHp, bot.ShieldHp + kShieldPoints),
                            std::max(bot.ShieldTimer, 10.0f));
        }
        return true;
    }
    return false;
}

} // namespace lumivex
