/*
 * Turns hits into short visual signals that fade by themselves. The `Handle` methods start
 * countdowns and set colours, strengths and directions; the `Update` methods, given the time
 * passed, turn what is left into opacity. The concussion flash has no countdown here and follows
 * the hero's status instead. Both build methods must run before the rest, since the images are
 * used without a null check.
 */
#include "ui/hud/hit_feedback.h"

#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "engine/clock.h"
#include "engine/render.h"
#include "ui/hud/hud_sprites.h"
#include "ui/sprites/scopes.h"

#include <algorithm>
#include <cmath>

namespace lumivex::hud {

namespace {

constexpr float DirHitFlashDuration = 0.44f, kMarkerSeconds = 0.2f;
/// An attacker lights an edge from this alignment with its side on.
constexpr float kMinAlignment = 0.16f;

// Drops the height and restores unit length, so that looking up or down doesn't weaken the
// alignment. A direction that is almost vertical has no usable heading left and yields the
// fallback.
glm::vec3 OnGround(const glm::vec3& direction, const glm::vec3& fallback) {
    const glm::vec3 flat(direction.x, 0, direction.z);
    return glm::dot(flat, flat) < 0.0001f ? fallback : glm::normalize(flat);
}

/// Counts the timer down and fades the image with it. False once the image is too faint to show.
bool Fade(eng::Image& image, float& secondsLeft, float dt, float peak, float faintest) {
    secondsLeft = std::max(secondsLeft - dt, 0.0f);
    const float alpha = peak * eng::smoothstep(secondsLeft / DirHitFlashDuration);
    image.setAlpha(alpha);
    Show(&image, alpha > faintest);
    return alpha > faintest;
}

} // namespace

void HitFeedback::BuildHitMarker(eng::Object& panel) {
    _marker = AddHudIcon("HitMarker", &panel, CenteredBox(0, 0, 40, 40), GetHitMarkerXSprite(),
                         {1, 0.85f, 0.2f, 0});
}

void HitFeedback::BuildOverlays(eng::Object& panel, eng::Object& fullBleed) {
    constexpr struct {
        std::string_view Name;
        Placement Place;
    } kEdges[] = {{"DirHitEdge_Top", {0, 0.78f, 1, 1}},
                  {"DirHitEdge_Bottom", {0, 0, 1, 0.22f}},
                  {"DirHitEdge_Left", {0, 0, 0.2f, 1}},
                  {"DirHitEdge_Right", {0.8f, 0, 1, 1}}};
    // The vignette stays hidden: the edges tell where a hit came from without covering the view.
    Hidden(AddImage("DamageVig", &panel, {}, {0.85f, 0.1f, 0.12f, 0}));
    // `Side` indexes both `kEdges` and `_edges`, so the enum and the table must keep the same
    // order: front is the top edge, back the bottom one.
    for (const Side side : {Front, Back, Left, Right}) {
        _edges[side].Image =
            Hidden(AddImage(kEdges[side].Name, &fullBleed, kEdges[side].Place, {0.96f, 0.08f, 0.12f, 0},
                            GetDirectionalHitEdgeGradientSprite(side)));
    }
    _arc = Hidden(AddHudIcon("DirHitCrescentArc", &panel, CenteredBox(0, 0, 310, 310),
                             GetDirectionalHitCrescentSprite(), {1, 0.14f, 0.16f, 0}));
    _concussFlash = Hidden(AddImage("ConcussFlashGlareOverlay", &fullBleed, {}, {1, 0.99f, 0.95f, 0}));
}

// Hits without damage leave the marker alone. A new hit during the fade restarts it with its own
// colour and size.
void HitFeedback::HandleHitTarget(int damage, bool critical) {
    if (damage < 1) return;
    _markerIsCrit = critical;
    _marker->setColor(critical ? Color(1, 0.18f, 0.2f) : kWhite.withAlpha(0.98f));
    _marker->rectangle().setSizeDelta(glm::vec2(critical ? 48 : 42));
    _markerSecondsLeft = kMarkerSeconds;
}

// `life` runs from 1 to 0 over 0.2 seconds and drives both opacity and size: a critical marker
// starts at 1.38 and shrinks to 1, a normal one goes from 1.24 to 0.96.
void HitFeedback::UpdateHitMarker(float dt) {
    _markerSecondsLeft = std::max(_markerSecondsLeft - dt, 0.0f);
    const float life = _markerSecondsLeft / kMarkerSeconds;
    _marker->setAlpha(life);
    if (life > 0)
        SetScale(_marker->object(),
                 _markerIsCrit ? eng::lerp(1.0f, 1.38f, life) : eng::lerp(0.96f, 1.24f, life));
}

// Steps in with the last known hit position only if the directional handler hasn't already run in
// this frame; otherwise the same hit would be shown twice.
void HitFeedback::HandlePlayerDamaged(const BattleState& state) {
    if (_lastDirectionalHitFrame != eng::frameNumber())
        HandlePlayerDamagedDirectional(state, state.Vitals->LastIncomingHitWorldPos);
}

void HitFeedback::Strike(Side side, float alignment) {
    Edge& edge = _edges[side];
    edge.SecondsLeft = DirHitFlashDuration;
    // Alignment 0.16 gives about 0.53, and 0.8 or more gives the full 0.92. Taking the maximum
    // keeps a weaker hit from dimming an edge that still glows.
    edge.Weight = std::max(edge.Weight, 0.48f + 0.44f * clamp01((alignment - 0.08f) / 0.72f));
}

void HitFeedback::HandlePlayerDamagedDirectional(const BattleState& state,
                                                 std::optional<glm::vec3> attackerWorldPos) {
    _lastDirectionalHitFrame = eng::frameNumber();
    glm::vec3 toAttacker = attackerWorldPos ? *attackerWorldPos - state.Body->Position() : eng::kZero;
    toAttacker.y = 0;
    // An unknown attacker, one at the hero's own spot or a broken position has no direction to
    // normalize. The lower edge then glows a little shorter and the arc is not started.
    if (!eng::isFinite(toAttacker) || glm::dot(toAttacker, toAttacker) <= 0.001f) {
        _edges[Back].SecondsLeft = 0.374f;
        _edges[Back].Weight = std::max(_edges[Back].Weight, 0.58f);
        UpdateDirectionalHitOverlayVisuals(0);
        return;
    }

    const eng::Ref<eng::Camera> camera = eng::mainCamera();
    const glm::quat view = camera ? camera->object().rotation() : eng::euler(0, state.Aim->Yaw, 0);
    const glm::vec3 direction = glm::normalize(toAttacker);
    const float ahead = glm::dot(OnGround(view * eng::kForward, eng::kForward), direction);
    const float right = glm::dot(OnGround(view * eng::kRight, eng::kRight), direction);
    // Both axes are tested separately, so an attacker diagonally ahead on the right lights the top
    // and the right edge, each at about 0.71 alignment.
    if (std::abs(ahead) > kMinAlignment) Strike(ahead > 0 ? Front : Back, std::abs(ahead));
    if (std::abs(right) > kMinAlignment) Strike(right > 0 ? Right : Left, std::abs(right));
    // Possible when the camera looks straight down: the forward fallback can then lie parallel to
    // the right axis, and an attacker at right angles to both aligns with neither.
    if (std::max(std::abs(ahead), std::abs(right)) <= kMinAlignment) {
        _edges[Back].SecondsLeft = DirHitFlashDuration;
        _edges[Back].Weight = 0.65f;
    }
    // Straight ahead gives 0 degrees, directly right gives -90 and directly left 90.
    _arc->object().setLocalRotation(eng::euler(0, 0, -glm::degrees(std::atan2(right, ahead))));
    _arcSecondsLeft = DirHitFlashDuration;
    // A step of zero shows the new glow at once without using up any of its time.
    UpdateDirectionalHitOverlayVisuals(0);
}

void HitFeedback::UpdateDirectionalHitOverlayVisuals(float dt) {
    for (Edge& edge : _edges) {
        // Forgetting the weight after the fade lets the next hit set its own strength instead of
        // inheriting an older, stronger one.
        if (!Fade(*edge.Image, edge.SecondsLeft, dt, edge.Weight, 0.004f)) edge.Weight = 0;
    }
    Fade(*_arc, _arcSecondsLeft, dt, 0.88f, 0.005f);
}

void HitFeedback::UpdateConcussion(const BattleState& state, bool blocked) {
    const float alpha = !blocked && state.Vitals->PlayerAlive ? state.Status->PlayerConcussFlashAlpha() : 0;
    Show(_concussFlash, alpha > 0.008f);
    _concussFlash->setAlpha(alpha);
}

// Each step is as long as the longest countdown it serves, so all of them reach zero and the
// normal fading code hides the images.
void HitFeedback::Reset() {
    UpdateHitMarker(kMarkerSeconds);
    UpdateDirectionalHitOverlayVisuals(DirHitFlashDuration);
}

void HitFeedback::AlignTo(const glm::vec2& center) {
    _marker->rectangle().setAnchors(center, center);
    _arc->rectangle().setAnchors(center, center);
}

} // namespace lumivex::hud
