/*
 * Keeps name plates and rising damage numbers pinned to points in the battle world, using widgets
 * that are made once and reused. Each frame the actors of the plate feed are filtered by screen
 * position, depth and line of sight, then ranked and laid out so that bars and names don't
 * overlap. Damage numbers are started by a call of their own, then age, rise and fade in the same
 * frame update. Both go through Projection, which turns a camera's viewport point into a position
 * on the layer. The pools must be initialized before updating, spawning or clearing, which work on
 * the widgets made there.
 */
#include "ui/hud/overhead_layer.h"

#include "battle/battle_controller.h"
#include "battle/feeds/feeds_facade.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "engine/clock.h"
#include "engine/physics.h"
#include "engine/random.h"
#include "engine/render.h"
#include "ui/palette.h"
#include "ui/sprites/panels.h"
#include "ui/widgets/text_effects.h"

#include <algorithm>
#include <functional>

namespace lumivex::hud {

namespace {

struct PlateShape {
    glm::vec2 Size;
    int NameSize;
    float MaxDepth; ///< metres from the camera
};
constexpr PlateShape kActorPlate{{118, 14}, 13, 44}, kDeployablePlate{{96, 11}, 11, 28},
    kBossPlate{{178, 20}, 15, 72};

struct PlateColors {
    Color Name, Health;
};
constexpr PlateColors kBossColors{ColGold, {1, 0.52f, 0.14f}},
    kAllyColors{{0.55f, 0.92f, 1}, {0.2f, 0.92f, 0.58f}},
    kEnemyColors{{1, 0.72f, 0.66f}, {0.98f, 0.24f, 0.3f}};

// The boss flag is tested first, so a boss that is also deployable gets the boss plate.
const PlateShape& ShapeOf(const OverheadActorPlateData& actor) {
    return actor.IsBoss ? kBossPlate : actor.IsDeployable ? kDeployablePlate : kActorPlate;
}

/// Written so that a point that is not a number lies outside.
bool IsWithin(const glm::vec3& viewport, const glm::vec2& margin) {
    // The margin is a share of the screen on each side: 0.02 accepts x from 0.02 to 0.98, while a
    // negative one such as -0.05 also accepts points slightly off screen.
    return viewport.x >= margin.x && viewport.x <= 1 - margin.x && viewport.y >= margin.y &&
           viewport.y <= 1 - margin.y;
}

// Strict comparisons make rectangles that only share an edge count as apart. ArrangePlates needs
// this, because a name's box starts exactly at the top of its own bar.
bool Overlap(const eng::Rect& a, const eng::Rect& b) {
    return a.x < b.right() && b.x < a.right() && a.y < b.top() && b.y < a.top();
}

} // namespace

/// From the battle's camera to the layer, which covers only the safe area of the screen.
struct OverheadLayer::Projection {
    // Camera may still be null after the fallback, so callers test it before they project. Without
    // a canvas, or with one under 10 units wide, the default size and centre stay in place.
    Projection(const BattleState& state, const eng::Rectangle& layer)
        : Camera(state.Aim->MainCamera ? state.Aim->MainCamera : eng::mainCamera()) {
        const eng::Ref<eng::Canvas> canvas = layer.canvas();
        if (!canvas || canvas->size().x < 10) return;
        ScreenSize = canvas->size();
        ScreenCenter = eng::localToLocal(*canvas->object().rectangle(), glm::vec2(0), layer);
    }

    // The offset from kCenter is scaled to canvas units: 0.25 to the right on a canvas 1366 wide
    // is 341.5 units right of ScreenCenter.
    glm::vec2 ToLayer(const glm::vec3& viewport) const {
        return ScreenCenter + (glm::vec2(viewport) - kCenter) * ScreenSize;
    }

    eng::Ref<eng::Camera> Camera;
    glm::vec2 ScreenSize{1366, 768}, ScreenCenter{0};
};

// Words match anywhere in the name and in either case, so "Bot_3" lets sight through. No hit
// object means nothing blocks.
bool IsOverheadLinecastBlocker(const eng::Object* hit) {
    if (!hit) return false;
    constexpr std::string_view kSeeThrough[] = {"airwall", "avatar", "bot"};
    return std::ranges::none_of(
        kSeeThrough, [&](std::string_view word) { return eng::containsCaseless(hit->name(), word); });
}

void OverheadLayer::InitializeOverheadAndDamagePools(eng::Object& panel) {
    _root = AddGroup("OverheadWorldLayer", &panel);
    const SpriteRef bar = Get3DCylindricalBarSprite();
    for (std::size_t i = 0; i < _plates.size(); ++i) {
        OverheadPlateWidget& plate = _plates[i];
        plate.FrameBg =
            Hidden(AddHudCard(eng::format("OverheadPlate_{0}", i), _root,
                              At(kCenter, {0, 0}, kActorPlate.Size), {0.05f, 0.12f, 0.28f, 0.92f}));
        eng::Object* root = ObjectOf(Outlined(plate.FrameBg, {0.02f, 0.06f, 0.18f, 0.95f}, 1.4f));
        plate.HpFill = AddFill("HpFill", root, {0.03f, 0.14f, 0.97f, 0.86f}, {ColCrimson, bar});
        plate.ShieldFill = AddFill("ShieldFill", root, {0.03f, 0.06f, 0.97f, 0.34f},
                                   {.Tint = {0.34f, 0.92f, 1, 0.92f}, .Sprite = bar, .Amount = 0});
        plate.NameTxt = AddText("Name", root, {-0.55f, 1.05f, 1.55f, 2.75f}, "",
                                {.Size = kActorPlate.NameSize, .Align = eng::Align::LowerCenter});
        plate.NameTxt.Widget().setWraps(false);
    }
    for (std::size_t i = 0; i < _popups.size(); ++i) {
        _popups[i].Txt = AddText(eng::format("DmgPop_{0}", i), _root, CenteredBox(0, 0, 220, 52), "",
                                 {.Size = 22, .Tint = InkGold});
        _popups[i].Txt.Widget().setWraps(false);
    }
    ClearFloatingDamagePopups();
}

void OverheadLayer::UpdateOverheadAndDamagePools(const Frame& frame) {
    const Projection view(frame.State, *_root->rectangle());
    const bool platesShown = view.Camera && !frame.State.Match->IsInPreMatchCountdown() && !frame.Scoped &&
                             frame.State.Vitals->PlayerAlive;
    // Reset here and not in ArrangePlates, so that the count is also 0 while a countdown, the
    // scope or the player's death suppresses the plates.
    _enemyPlates = 0;
    const std::size_t used = platesShown ? ShowPlates(frame.Battle, view) : 0;
    for (std::size_t i = used; i < _plates.size(); ++i) Show(_plates[i].FrameBg, false);

    // Popups age even while plates are suppressed. One that outlives its lifetime in this step is
    // hidden by the visual update, and later frames skip it.
    for (DamagePopupWidget& popup : _popups) {
        if (!popup.IsActive()) continue;
        popup.Age += frame.Dt;
        UpdateSingleDamagePopupVisual(popup, view);
    }
}

// Collects at most kPlates actors in the order of the feed; ranking comes afterwards. The entries
// point into _actors, so that list must not change until ArrangePlates has returned.
std::size_t OverheadLayer::ShowPlates(LumivexBattleController& battle, const Projection& view) {
    battle.Feeds().Plates().FillOverheadActorPlates(_actors);
    const glm::vec3 eye = view.Camera->object().position();
    std::array<SeenActor, kPlates> seen;
    std::size_t used = 0;
    for (std::size_t i = 0; i < _actors.size() && used < _plates.size(); ++i) {
        const OverheadActorPlateData& actor = _actors[i];
        const glm::vec3 point = view.Camera->worldToViewport(actor.WorldPos);
        if (!IsWithin(point, {0.02f, 0.04f}) || point.z <= 0.35f || point.z > ShapeOf(actor).MaxDepth)
            continue;
        // Comes after the screen and depth tests, so that line casts are spent only on actors that
        // could have a plate. Allies and bosses keep theirs behind walls.
        if (actor.Team != BattleTeam::Local && !actor.IsBoss && IsOccluded(i, eye)) continue;
        seen[used++] = {&actor, point, i % _barsShown.size()};
    }
    ArrangePlates(std::span(seen).first(used), view);
    return used;
}

void OverheadLayer::ArrangePlates(std::span<SeenActor> seen, const Projection& view) {
    // Enemies have a plate only while they are aimed at, hit or marked. Bars that are shown stay, or two
    // players side by side would take turns.
    const auto rank = [&](const SeenActor& actor) {
        // The lowest rank matters most. An enemy at 12 m whose bar was shown ranks 11.5 and beats
        // a new one at 11.8 m, while an ally at 5 m ranks 1005, behind every enemy within plate
        // range.
        constexpr float kAllyRank = 1000, kStays = 0.5f;
        return actor.ViewportPoint.z + (actor.Actor->Team == BattleTeam::Local ? kAllyRank : 0) -
               (_barsShown[actor.Index] ? kStays : 0);
    };
    std::ranges::sort(seen, std::ranges::greater(), rank);
    // Must follow the sort, since the rank reads last frame's flags.
    _barsShown.fill(false);
    // Each actor claims at most one bar and one name, so twice kPlates can't overflow.
    std::array<eng::Rect, 2 * kPlates> taken;
    std::size_t count = 0;
    const auto take = [&](const eng::Rect& place) {
        const bool isFree = std::ranges::none_of(
            std::span(taken).first(count), [&](const eng::Rect& other) { return Overlap(place, other); });
        if (isFree) taken[count++] = place;
        return isFree;
    };

    std::array<eng::Rect, kPlates> bars;
    // The sort is descending, so walking backwards lets the lowest rank claim its place first.
    for (std::size_t i = seen.size(); i-- > 0;) {
        const OverheadActorPlateData& actor = *seen[i].Actor;
        OverheadPlateWidget& plate = _plates[i];
        const glm::vec2 center = view.ToLayer(seen[i].ViewportPoint);
        const float scale = ScaleOf(seen[i]);
        const glm::vec2 size = scale * ShapeOf(actor).Size;
        bars[i] = {center.x - size.x / 2, center.y - size.y / 2, size.x, size.y};
        // A bar that finds no room still uses up its slot; it is hidden here, and its name is
        // skipped below.
        Show(plate.FrameBg, take(bars[i]));
        if (!IsShown(plate.FrameBg)) continue;
        _barsShown[seen[i].Index] = true;
        if (actor.Team != BattleTeam::Local) ++_enemyPlates;
        plate.FrameBg->rectangle().setAnchoredPosition(center);
        SetScale(plate.FrameBg->object(), scale);
        FillPlate(plate, actor);
    }
    // Names wait for a second pass so that no name can take the place of a bar, however near its
    // actor is.
    for (std::size_t i = seen.size(); i-- > 0;) {
        if (!IsShown(_plates[i].FrameBg)) continue;
        eng::Text& name = _plates[i].NameTxt.Widget();
        // The preferred width is read after FillPlate has set the text and font size, and is
        // scaled by hand because the label inherits the plate's scale.
        const glm::vec2 size =
            ScaleOf(seen[i]) * glm::vec2(name.preferredWidth(), 1.3f * ShapeOf(*seen[i].Actor).NameSize);
        Show(&name, take({bars[i].center().x - size.x / 2, bars[i].top(), size.x, size.y}));
    }
}

// Plates are full size at 14.5 m, stop growing below about 13.9 m and stop shrinking beyond about
// 20.1 m. The depth test in ShowPlates keeps the divisor above 0.35.
float OverheadLayer::ScaleOf(const SeenActor& actor) {
    return std::clamp(14.5f / actor.ViewportPoint.z, 0.72f, 1.04f);
}

bool OverheadLayer::IsOccluded(std::size_t index, const glm::vec3& eye) {
    constexpr int kFramesPerTest = 4;
    SightTest& test = _sightTests[index % _sightTests.size()];
    // A result from frame 100 serves through frame 103 and is renewed at 104. The starting frame
    // of -1000 forces a test on first use.
    if (eng::frameNumber() - test.Frame >= kFramesPerTest) {
        eng::Hit hit;
        test = {eng::frameNumber(),
                eng::linecast(eye, _actors[index].WorldPos, hit) && IsOverheadLinecastBlocker(hit.object())};
    }
    return test.Occluded;
}

void OverheadLayer::FillPlate(OverheadPlateWidget& plate, const OverheadActorPlateData& actor) {
    const PlateShape& shape = ShapeOf(actor);
    // Size, font and colours are set on each fill because a slot may hold a boss in one frame and
    // a deployable in the next. The size is unscaled, as ArrangePlates scales the whole object.
    plate.FrameBg->rectangle().setSizeDelta(shape.Size);
    plate.NameTxt.Widget().setFontSize(shape.NameSize);
    const std::string_view prefix = actor.IsBoss ? "★ BOSS • " : actor.IsScoutMarked ? "◎ " : "";
    plate.NameTxt.Format("{0}{1}", prefix, Untrusted{actor.Name});

    const PlateColors& colors = actor.IsBoss                      ? kBossColors
                                : actor.Team == BattleTeam::Local ? kAllyColors
                                                                  : kEnemyColors;
    plate.NameTxt.SetColor(colors.Name);
    plate.HpFill->setColor(colors.Health);
    // The floor of 1 avoids dividing by zero when the maximum is 0; 450 of 600 fills 0.75.
    plate.HpFill->setFillAmount(actor.Hp / std::max(actor.MaxHp, 1.0f));
    Show(plate.ShieldFill, actor.ShieldHp > 1);
    plate.ShieldFill->setFillAmount(actor.ShieldHp / std::max(actor.MaxShieldHp, 1.0f));
}

void OverheadLayer::SpawnFloatingDamagePopup(const BattleState& state, const glm::vec3& worldPos, int damage,
                                             bool isCrit) {
    // The first finished popup is taken; only when all are still running does the one with the
    // greatest age give way.
    auto free = std::ranges::find(_popups, false, &DamagePopupWidget::IsActive);
    if (free == _popups.end()) free = std::ranges::max_element(_popups, {}, &DamagePopupWidget::Age);
    DamagePopupWidget& popup = *free;
    eng::Random& random = eng::random();
    popup.WorldPos = worldPos + glm::vec3{random.range(-0.18f, 0.18f), random.range(0.05f, 0.25f),
                                          random.range(-0.18f, 0.18f)};
    popup.ScreenDriftX = random.range(-24.0f, 24.0f);
    // Lift must be zero before the first placement, or the height left by the slot's previous
    // number would be added to it.
    popup.Age = popup.Lift = 0;
    popup.Lifetime = isCrit ? 0.95f : 0.78f;
    popup.IsCrit = isCrit;
    popup.Txt.Format("{0}{1}", std::string_view(isCrit ? "CRIT! -" : "-"), damage);
    popup.Txt.Widget().setFontSize(isCrit ? 28 : 21);
    if (const auto gradient = popup.Txt.Widget().object().get<UiOmbreTextGradient>()) {
        gradient->TopColor = isCrit ? Color(1, 0.96f, 0.58f) : kWhite;
        gradient->BottomColor = isCrit ? Color(1, 0.42f, 0.1f) : Color(0.86f, 0.96f, 1);
        popup.Txt.Widget().setDirty();
    }
    // Places the text first, because LiftAboveOthers compares the anchored positions that this
    // sets.
    UpdateSingleDamagePopupVisual(popup, Projection(state, *_root->rectangle()));
    LiftAboveOthers(popup);
}

// Moves up a row at a time until no other popup up to 0.25 s old is in the way. With others at
// heights 100 and 130 in the same column, a new one at 100 goes to 130, then 160, and gets a lift
// of 60. The loop is bounded by the pool size.
void OverheadLayer::LiftAboveOthers(DamagePopupWidget& popup) const {
    constexpr float kYoung = 0.25f, kRow = 30, kColumn = 120;
    eng::Rectangle& text = popup.Txt.Widget().rectangle();
    glm::vec2 place = text.anchoredPosition();
    const float start = place.y;
    const auto isCovered = [&](const DamagePopupWidget& other) {
        if (&other == &popup || !other.IsActive() || other.Age > kYoung) return false;
        const glm::vec2 apart = glm::abs(other.Txt.Widget().rectangle().anchoredPosition() - place);
        return apart.x < kColumn && apart.y < kRow;
    };
    for (std::size_t i = 0; i < _popups.size() && std::ranges::any_of(_popups, isCovered); ++i)
        place.y += kRow;
    // Kept because the position is computed anew each frame; without it the number would drop back
    // at the next update.
    popup.Lift = place.y - start;
    text.setAnchoredPosition(place);
}

void OverheadLayer::UpdateSingleDamagePopupVisual(DamagePopupWidget& popup, const Projection& view) {
    constexpr float kFadeFrom = 0.65f;
    eng::Text& text = popup.Txt.Widget();
    if (!popup.IsActive() || !view.Camera) {
        Show(&text, false);
        return;
    }
    const float life = popup.Age / popup.Lifetime;
    const glm::vec3 point =
        view.Camera->worldToViewport(popup.WorldPos + eng::kUp * life * (popup.IsCrit ? 1.15f : 0.85f));
    Show(&text, IsWithin(point, glm::vec2(-0.05f)) && point.z > 0.2f);
    if (!IsShown(&text)) return;
    text.rectangle().setAnchoredPosition(view.ToLayer(point) +
                                         glm::vec2(life * popup.ScreenDriftX, popup.Lift));
    // The number pops in large and settles early: a critical hit goes from 1.52 to 1.04 in the
    // first 18% of its life, about 0.17 s.
    SetScale(text.object(),
             popup.IsCrit ? eng::lerp(1.52f, 1.04f, life / 0.18f) : eng::lerp(1.25f, 0.98f, life / 0.15f));
    // Opaque for the first 65% of its life, then fading evenly: at 0.825 the alpha is 0.5.
    text.setAlpha(1 - clamp01((life - kFadeFrom) / (1 - kFadeFrom)));
}

void OverheadLayer::ClearFloatingDamagePopups() {
    for (DamagePopupWidget& popup : _popups) {
        // A zero lifetime is enough to make a popup inactive, as its age is never negative, and so
        // frees the slot for the next number.
        popup.Lifetime = 0;
        Show(&popup.Txt.Widget(), false);
    }
}

} // namespace lumivex::hud
