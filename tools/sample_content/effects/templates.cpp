/*
 * Composes the game's visual effects as lists of emitters. Small helpers create an emitter with
 * defaults and set its burst, flight or continuous emission; each public function then takes a few
 * of them, scales them and overrides single fields. The helpers overwrite the fields they set, so
 * special values have to be assigned after the calls. The order within a list matters to callers
 * here: Haste takes the first emitter of Trail and Cure the last one of Rise.
 */
#include "tools/sample_content/effects/templates.h"

#include <cmath>

namespace sample {

namespace {

using eng::Color;
using eng::CurveKey;
using Keys = std::vector<CurveKey>;
using Kind = Emitter::Kind;
using Stand = Emitter::Stand;

std::string Image(const char* name) { return std::string("vfx/textures/") + name + ".dds"; }

Color Lighter(const Color& c, float by) { return eng::lerp(c, Color(1, 1, 1), by); }
Color Darker(const Color& c, float by) { return c.scaled(1 - by); }

/// Appears instantly and fades out.
const Keys kFade{{0, 1}, {0.45f, 0.95f}, {1, 0}};
// Starts from nothing instead of at full strength, so an emitter that begins after a delay does
// not pop into view.
const Keys kLateFade{{0, 0}, {0.06f, 1}, {0.65f, 0.9f}, {1, 0}};
/// Fades in and out, for continuously emitted particles.
const Keys kBreath{{0, 0}, {0.07f, 1}, {0.7f, 0.9f}, {1, 0}};
/// Expands quickly, then keeps growing slowly.
const Keys kPop{{0, 0.35f, 0, 7}, {0.22f, 0.95f, 1, 1}, {1, 1.25f}};
// Ends at a quarter of the size, for sparks, flames and stars that burn out.
const Keys kShrink{{0, 1}, {0.5f, 0.85f}, {1, 0.25f}};

/// An alpha-blended emitter.
Emitter Body(const char* name, const char* image, const Color& color, float size, float life) {
    // The basis of nearly every emitter here. Callers replace what differs, most often the offset,
    // the curve of opacity and the stand.
    Emitter e;
    e.name = name;
    e.texture = Image(image);
    e.color = color;
    e.size = size;
    e.lifetime = life;
    e.covers = true;
    e.alphaOverLife = kFade;
    e.offset = {0, 0.06f, 0}; // without an offset, the game would raise it to a hero's waist
    return e;
}

/// An additive emitter.
Emitter Light(const char* name, const char* image, const Color& color, float size, float life) {
    Emitter e = Body(name, image, color, size, life);
    e.covers = false;
    return e;
}

// A burst of this many at once. The quota is set to the same number, so that the whole burst has
// room.
void Several(Emitter& e, std::uint32_t count) {
    e.count = static_cast<float>(count);
    e.quota = count;
}
// Sets all four values together, so a call after Sparks or Puffs replaces their whole flight.
// Blast uses a pitch of 0 for upward; Flash combines 90 with offsets along +z. The spread is the
// width of the cone in degrees.
void Fly(Emitter& e, float pitch, float spread, float speed, float varies) {
    e.pitch = pitch;
    e.spread = spread;
    e.speed = speed;
    e.speedVaries = varies;
}
/// Emits continuously at the given rate per second for the effect's duration.
void EmitContinuously(Emitter& e, float perSecond, std::uint32_t maxParticles) {
    // Replaces the count and quota of an earlier burst. The rate must be above 0, and maxParticles
    // should cover rate times lifetime: 26 per second living 0.62 s need about 16, and Trail
    // allows 20.
    e.once = false;
    e.duration = 0;
    e.count = 1;
    e.interval = 1 / perSecond;
    e.quota = maxParticles;
}
/// Emits particles in sequence at the same position, each overlapping the end of the previous one.
void EmitInSequence(Emitter& e, float life) {
    e.lifetime = life;
    e.alphaOverLife = kBreath;
    // Twice per lifetime means that a new particle starts when the previous one is halfway: with a
    // life of 1.2 s, every 0.6 s. The lifetime and the opacity curve are overwritten, so set other
    // ones afterwards.
    EmitContinuously(e, 2 / life, 2); // more than two would be scattered
}

/// Glowing sparks that fly off and fall.
Emitter Sparks(const Color& color, std::uint32_t count, float size, float speed) {
    // Callers mostly keep the look and change spread, lifetime and gravity. Speeds vary by 90%, so
    // some sparks hardly leave the spot while others fly far.
    Emitter e = Body("sparks", "vfx_spark", Lighter(color, 0.25f), size, 0.34f);
    Several(e, count);
    Fly(e, 90, 120, speed, speed * 0.9f);
    e.kind = Kind::Streak;
    e.height = 2.6f;
    e.lifetimeVaries = 0.8f;
    e.sizeVaries = 0.5f;
    e.sizeOverLife = kShrink;
    e.gravity = -9;
    e.alphaOverLife = {{0, 1}, {0.7f, 1}, {1, 0}};
    return e;
}

Emitter Puffs(const Color& color, std::uint32_t count, float size, float life) {
    Emitter e = Body("puffs", "vfx_smoke12", color, size, life);
    // The smoke texture is a sheet of two by two pictures.
    e.columns = e.rows = 2;
    Several(e, count);
    e.sizeVaries = 0.6f;
    e.lifetimeVaries = 0.6f;
    e.turn = 360;
    e.spin = 30;
    e.sizeOverLife = kPop;
    return e;
}

/// Lies on the ground and expands.
Emitter Wave(const char* image, const Color& color, float size, float life) {
    // The size is the one reached at the end: the ring begins at 15% of it, has 85% at 45% of its
    // life and then slows down.
    Emitter e = Body("wave", image, color, size, life);
    e.stand = Stand::Flat;
    e.sizeOverLife = {{0, 0.15f, 0, 4}, {0.45f, 0.85f, 0.7f, 0.7f}, {1, 1}};
    return e;
}

/// A wall of light that rises once around a hero.
Emitter Curtain(const Color& color, float size, float life) {
    // The offset grows with the size, so the lower edge stays near the ground when the curtain is
    // made larger.
    Emitter e = Body("curtain", "vfx_curtain", color, 0.85f * size, life);
    e.stand = Stand::Upright;
    e.width = 1.5f;
    e.height = 1.6f;
    e.offset = {0, 0.62f * size, 0};
    e.sizeOverLife = {{0, 0.55f, 0, 3}, {0.35f, 1}, {1, 1.05f}};
    e.alpha = 0.75f;
    return e;
}

/// Small lights that rise.
Emitter Motes(const Color& color, float width, std::uint32_t count, float life) {
    // Positive gravity makes these rise; for falling things the value is negative. The box spreads
    // them over a square of the given width, close to the ground.
    Emitter e = Body("motes", "vfx_star01", Lighter(color, 0.2f), 0.22f, life);
    Several(e, count);
    e.box = {width, 0.3f, width};
    e.gravity = 2.2f;
    e.sizeVaries = 0.7f;
    e.lifetimeVaries = 0.6f;
    e.sizeOverLife = {{0, 0.3f, 0, 6}, {0.2f, 1}, {1, 0.2f}};
    return e;
}

} // namespace

// A muzzle's flash in layers that last less than a tenth of a second, except for sparks and smoke.
// Tongue, star and puff are moved forward along z by a share of the size.
Effect Flash(const Color& color, float size) {
    Emitter glow = Light("glow", "vfx_glow", color, 0.85f * size, 0.09f);
    glow.alpha = 0.3f;
    Emitter tongue = Body("tongue", "vfx_flash_tongue", Lighter(color, 0.75f), 0.26f * size, 0.075f);
    tongue.kind = Kind::Streak;
    tongue.height = 2.1f;
    Fly(tongue, 90, 2, 1.4f, 0);
    tongue.offset = {0, 0, 0.24f * size};
    tongue.sizeOverLife = {{0, 0.8f, 0, 2}, {0.35f, 1.1f}, {1, 0.7f}};
    Emitter star = Body("star", "vfx_flash_star", Lighter(color, 0.75f), 0.40f * size, 0.06f);
    star.turn = 360;
    star.offset = {0, 0, 0.06f * size};
    star.sizeOverLife = {{0, 0.75f, 0, 3}, {0.3f, 1.1f}, {1, 0.8f}};
    // Narrower and shorter than the usual sparks: a spread of 50 instead of 120 degrees and 0.16 s
    // instead of 0.34 s.
    Emitter sparks = Sparks(color, 5, 0.035f * size, 5);
    sparks.spread = 50;
    sparks.lifetime = 0.16f;
    Emitter puff = Puffs({0.92f, 0.92f, 0.95f}, 2, 0.20f * size, 0.42f);
    Fly(puff, 90, 40, 0.7f, 0.5f);
    puff.alpha = 0.42f;
    // The smoke waits until the star is half over, so it does not dull the first moment of the
    // flash.
    puff.delay = 0.03f;
    puff.offset = {0, 0.02f, 0.12f * size};
    return {puff, glow, tongue, star, sparks};
}

// An ejected cartridge case and a little smoke. Both live in the world and do not follow the
// weapon once they have left it.
Effect Shell(const Color& color, float size) {
    Emitter shell = Body("shell", "vfx_shell", color, 0.068f * size, 0.62f);
    shell.height = 1.9f;
    shell.width = 1.2f;
    shell.world = true;
    shell.drift = {1.25f, -0.15f};
    Fly(shell, 0, 16, 2.1f, 0.5f);
    // Real gravity: within its 0.62 s the case drops by about 1.9 m, apart from its own upward
    // speed.
    shell.gravity = -9.81f;
    shell.spin = 900;
    shell.turn = 70;
    // A solid thing stays opaque for 80% of its life, where the default curve would let it fade
    // like smoke.
    shell.alphaOverLife = {{0, 1}, {0.8f, 1}, {1, 0}};
    Emitter puff = Puffs({0.95f, 0.95f, 0.97f}, 1, 0.11f * size, 0.3f);
    puff.alpha = 0.4f;
    puff.world = true;
    puff.drift = {0.5f, 0};
    return {puff, shell};
}

// A hit: a bright star that is over after 0.13 s, a ring that expands for 0.2 s, sparks, and smoke
// that stays longest.
Effect Spark(const Color& color, float size) {
    Emitter hit = Body("hit", "vfx_star01", Lighter(color, 0.6f), 0.52f * size, 0.13f);
    hit.turn = 25;
    hit.offset = {0, 0, 0.05f};
    hit.sizeOverLife = {{0, 0.5f, 0, 6}, {0.25f, 1.1f}, {1, 0.5f}};
    Emitter glow = Light("glow", "vfx_glow", color, 0.6f * size, 0.14f);
    glow.alpha = 0.25f;
    Emitter ring = Body("ring", "vfx_circle", color, 0.5f * size, 0.2f);
    ring.sizeOverLife = {{0, 0.2f, 0, 4}, {1, 1}};
    Emitter puff = Puffs({0.93f, 0.94f, 0.97f}, 2, 0.16f * size, 0.4f);
    Fly(puff, 90, 60, 0.6f, 0.3f);
    puff.alpha = 0.4f;
    return {puff, glow, ring, Sparks(color, 12, 0.11f * size, 4.6f), hit};
}

Effect Dust(const Color& color, float size, bool chips) {
    // With chips, the burst is thrown out of a surface, along pitch 90, with fewer and smaller
    // puffs. Without them it spreads upward and wide, larger and longer.
    Emitter puffs = Puffs(color, chips ? 10 : 12, (chips ? 0.36f : 0.42f) * size, chips ? 0.6f : 0.7f);
    Fly(puffs, chips ? 90 : 0, chips ? 130 : 160, chips ? 0.8f : 1.1f, 1);
    puffs.gravity = 0.6f;
    // Everything after this belongs to the version with chips: solid crumbs that fall under real
    // gravity and a short, narrow jet.
    if (!chips) return {puffs};
    Emitter crumbs = Body("crumbs", "vfx_chip", Darker(color, 0.12f), 0.075f * size, 0.55f);
    Several(crumbs, 7);
    Fly(crumbs, 90, 90, 2.8f, 2.2f);
    crumbs.gravity = -9.81f;
    crumbs.sizeVaries = 0.75f;
    crumbs.turn = 360;
    crumbs.spin = 500;
    crumbs.alphaOverLife = {{0, 1}, {0.75f, 1}, {1, 0}};
    Emitter jet = Puffs(Lighter(color, 0.35f), 2, 0.22f * size, 0.26f);
    Fly(jet, 90, 16, 2.4f, 1);
    return {puffs, jet, crumbs};
}

Effect Smoke(float radius) {
    Effect effect;
    // Layers from the ground up; the game thins and lightens the higher ones.
    for (int i = 0; i < 9; ++i) {
        // Turning 2.4 radians, about 137.5 degrees, from one layer to the next keeps the puffs
        // from lining up. The square root spreads them evenly over the disc: layer 0 is in the
        // centre, layer 4 at 0.53 of the radius and layer 8 at 0.75.
        const float turn = static_cast<float>(i) * 2.4f,
                    out = radius * std::sqrt(static_cast<float>(i) / 9) * 0.8f;
        Emitter e = Puffs({1, 1, 1}, 8, radius * 0.72f, 1.2f);
        e.name = "layer";
        // Heights go from 0.35 to 4.35 in steps of 0.5.
        e.offset = {out * std::cos(turn), 0.35f + 0.5f * static_cast<float>(i), out * std::sin(turn)};
        effect.push_back(e);
    }
    return effect;
}

Effect Trail(const Color& color, float size, bool puffs) {
    Emitter ribbon = Body("ribbon", "vfx_ribbon", color, 0.9f * size, 0.8f);
    ribbon.kind = Kind::Trail;
    ribbon.alpha = 0.85f;
    ribbon.offset = {0, 0, -0.06f};
    Effect effect{ribbon};
    // Only in this short form is the ribbon the first emitter, which Haste relies on; below, smoke
    // is inserted before it.
    if (!puffs) return effect;
    Emitter smoke = Puffs(Lighter(color, 0.55f), 1, 0.34f * size, 0.62f);
    EmitContinuously(smoke, 26, 20);
    smoke.world = true;
    smoke.spread = 360;
    smoke.speed = 0.25f;
    smoke.alpha = 0.8f;
    // The flame has a fixed warm colour; only ribbon and smoke follow the given one.
    Emitter fire = Body("fire", "vfx_fire", {1, 0.95f, 0.85f}, 0.30f * size, 0.14f);
    fire.turn = 360;
    fire.sizeOverLife = kShrink;
    EmitContinuously(fire, 28, 6);
    // All three start at the same point slightly behind the object, so smoke and flame sit where
    // the ribbon begins.
    smoke.offset = fire.offset = ribbon.offset;
    effect.insert(effect.begin(), smoke);
    effect.push_back(fire);
    return effect;
}

// A cone of gas or liquid thrown forward. It has no size parameter, as its reach comes from the
// speeds.
Effect Spray(const Color& color) {
    Emitter cloud = Puffs(color, 7, 1.25f, 0.75f);
    Fly(cloud, 90, 18, 11, 9);
    cloud.alpha = 0.42f;
    cloud.world = true;
    // The cloud leaves the nozzle small, at 0.1, and swells to 1.75 by the end.
    cloud.sizeOverLife = {{0, 0.08f}, {0.5f, 0.9f}, {1, 1.4f}};
    Emitter jet = Puffs(Lighter(color, 0.45f), 4, 0.42f, 0.3f);
    Fly(jet, 90, 7, 7, 6);
    jet.alpha = 0.7f;
    jet.world = true;
    Emitter drops = Sparks(Darker(color, 0.25f), 8, 0.09f, 15);
    drops.spread = 20;
    drops.lifetime = 0.5f;
    // Weaker than the usual -9, so the drops keep to the jet for longer.
    drops.gravity = -4;
    drops.world = true;
    return {cloud, jet, drops};
}

// The ribbon follows the blade, while the sparks stay in the world where they were struck off.
Effect Slash(const Color& color, float size) {
    Emitter ribbon = Body("ribbon", "vfx_ribbon", color, 1.3f * size, 0.22f);
    ribbon.kind = Kind::Trail;
    Emitter glint = Body("glint", "vfx_star01", Lighter(color, 0.6f), 0.75f * size, 0.2f);
    glint.turn = 30;
    glint.sizeOverLife = {{0, 0.4f, 0, 6}, {0.3f, 1.1f}, {1, 0.4f}};
    Emitter sparks = Sparks(color, 6, 0.08f * size, 3);
    sparks.world = true;
    sparks.lifetime = 0.22f;
    return {ribbon, glint, sparks};
}

Effect Sweep(float size) {
    Emitter arc = Body("arc", "vfx_crescent", {1, 1, 1}, 1.9f * size, 0.2f);
    arc.delay = 0.08f; // after the wind-up
    arc.turn = 40;
    // Within its 0.2 s the arc turns by 84 degrees.
    arc.spin = -420;
    arc.sizeOverLife = {{0, 0.7f, 0, 2}, {0.4f, 1}, {1, 1.1f}};
    return {arc};
}

Effect Haste(const Color& color) {
    Emitter floor = Body("floor", "vfx_ringglow", color, 1.3f, 1.2f);
    floor.stand = Stand::Flat;
    EmitInSequence(floor, 1.2f);
    Emitter arrows = Body("arrows", "vfx_chevrons", Lighter(color, 0.1f), 0.32f, 0.6f);
    // At 9 per second and 0.6 s of life, five or six arrows are visible, which leaves room in the
    // quota of 8.
    EmitContinuously(arrows, 9, 8);
    arrows.box = {2.3f, 0.6f, 2.3f};
    arrows.offset.y = 0.35f;
    arrows.gravity = 5;
    arrows.sizeOverLife = {{0, 0.4f, 0, 6}, {0.2f, 1}, {1, 0.9f}};
    Effect effect{floor, arrows};
    // Ribbons show only while the hero moves.
    for (const glm::vec3& position :
         {glm::vec3(-0.2f, 0.2f, 0), glm::vec3(0.2f, 0.5f, 0), glm::vec3(0, 0.8f, -0.1f)}) {
        // Borrows the plain ribbon of Trail and changes only where it is attached, so later
        // changes to Trail's ribbon show here too.
        Emitter ribbon = Trail(color, 0.6f).front();
        ribbon.offset = position;
        effect.push_back(ribbon);
    }
    return effect;
}

Effect Cure(const Color& color) {
    // A reload and a change of weapons show the first 0.45 s of this effect on the hand, and must not look
    // like healing.
    constexpr float kSignDelay = 0.46f;
    // The halo and the crosses are what says healing, so both wait for kSignDelay, just past the
    // 0.45 s that the other uses show.
    Emitter floor = Wave("halo_life", color, 2, 1.2f);
    floor.delay = kSignDelay;
    floor.sizeOverLife = {{0, 0.3f, 0, 6}, {0.2f, 0.95f}, {1, 1}};
    floor.alphaOverLife = kLateFade;
    floor.spin = 60;
    // Has no delay on purpose of the rule above: the curtain is the part that a reload or a change
    // of weapons shows.
    Emitter curtain = Curtain(Lighter(color, 0.2f), 1.1f, 1.1f);
    // Relies on Rise returning its crosses last. They are then made more numerous, delayed and
    // spread through a box around the whole body.
    Emitter crosses = Rise(color).back();
    Several(crosses, 10);
    crosses.size = 0.36f;
    crosses.delay = kSignDelay;
    crosses.box = {2.6f, 1.6f, 2.6f};
    crosses.offset.y = 0.6f;
    return {floor, curtain, crosses};
}

Effect Slipstream(const Color& color, float size) {
    Emitter lines = Body("lines", "vfx_spark", Lighter(color, 0.5f), 0.1f * size, 0.26f);
    lines.kind = Kind::Streak;
    lines.height = 9;
    lines.box = {2.2f * size, 2.4f * size, 1.2f * size};
    lines.offset = {0, 0.55f, 0};
    // A negative speed sends the lines backward, against the direction of movement.
    lines.speed = -2;
    lines.world = true;
    EmitContinuously(lines, 28, 16);
    // Must follow EmitContinuously, which resets the count to 1. Two at a time, 28 times per
    // second for 0.26 s, make about 15 lines, within the quota of 16.
    lines.count = 2;
    Emitter dust = Puffs({0.94f, 0.92f, 0.88f}, 1, 0.5f * size, 0.45f);
    EmitContinuously(dust, 20, 12);
    dust.world = true;
    dust.alpha = 0.55f;
    return {dust, lines};
}

// The lasting relative of Curtain. Instead of rising once, two overlapping curtains fade in and
// out in turn at full size.
Effect Surge(const Color& color, float size) {
    Emitter curtain = Body("curtain", "vfx_curtain", color, 0.85f * size, 0.9f);
    curtain.stand = Stand::Upright;
    curtain.width = 1.4f;
    curtain.height = 1.9f;
    curtain.offset = {0, 0.72f * size, 0};
    curtain.alpha = 0.8f;
    EmitInSequence(curtain, 0.9f);
    Emitter floor = Body("floor", "vfx_bio1", color, 1.5f * size, 1.4f);
    floor.stand = Stand::Flat;
    floor.spin = 70;
    EmitInSequence(floor, 1.4f);
    Emitter motes = Motes(color, 1.7f * size, 8, 0.9f);
    // Replaces the burst that Motes has set up. At 12 per second for 0.9 s about 11 are alive.
    EmitContinuously(motes, 12, 14);
    return {floor, curtain, motes};
}

// Sizes, speeds and offsets grow with the size, but lifetimes do not, so a larger blast spreads
// further in the same time.
Effect Blast(const Color& color, float size) {
    Emitter flash = Light("flash", "vfx_glow_1", Lighter(color, 0.5f), 3.4f * size, 0.16f);
    Emitter fire = Body("fire", "vfx_fire", Lighter(color, 0.75f), 1.25f * size, 0.42f);
    Several(fire, 8);
    // Mostly upwards: the ground would cut off the rest along a straight line.
    Fly(fire, 0, 210, 2.6f * size, 1.6f * size);
    fire.turn = 360;
    fire.spin = 60;
    fire.sizeVaries = 0.5f;
    fire.lifetimeVaries = 0.5f;
    fire.sizeOverLife = kPop;
    fire.offset = {0, 0.55f * size, 0};
    fire.alphaOverLife = {{0, 1}, {0.5f, 1}, {1, 0}};
    Emitter smoke = Puffs({0.56f, 0.53f, 0.55f}, 14, 1.2f * size, 1.15f);
    Fly(smoke, 0, 240, 1.05f * size, 1.1f * size);
    smoke.offset = {0, 0.6f * size, 0};
    smoke.gravity = 1.1f;
    // The flash and the first flames come before the smoke, whose opacity then rises from 0
    // instead of jumping.
    smoke.delay = 0.09f;
    smoke.alpha = 0.85f;
    smoke.alphaOverLife = kLateFade;
    Emitter wave = Wave("vfx_blastwave", Lighter(color, 0.45f), 2.4f * size, 0.36f);
    Emitter sparks = Sparks(color, 16, 0.09f * size, 7.5f * size);
    // Turns the sparks upward; Sparks itself aims them along pitch 90.
    Fly(sparks, 0, 150, 7.5f * size, 5 * size);
    sparks.lifetime = 0.55f;
    Emitter chips = Body("chips", "vfx_chip", {0.36f, 0.32f, 0.30f}, 0.14f * size, 0.85f);
    Several(chips, 9);
    Fly(chips, 0, 110, 5 * size, 3 * size);
    chips.gravity = -11;
    chips.turn = 360;
    chips.spin = 600;
    chips.sizeVaries = 0.75f;
    chips.alphaOverLife = {{0, 1}, {0.8f, 1}, {1, 0}};
    return {wave, smoke, chips, fire, flash, sparks};
}

Effect Ring(const Color& color, float size, bool lasting) {
    Emitter wave = Wave("vfx_blastwave", color, 1.45f * size, 0.55f);
    Emitter line = Wave("vfx_ringglow", color, 1.7f * size, 0.75f);
    Emitter motes = Motes(color, 2.2f * size, 12, 0.8f);
    // The game draws large ones at twice their size, but lets small ones grow slowly.
    if (size > 2) {
        // The limit is exclusive: a ring of exactly 2 still lies Flat at full opacity.
        wave.stand = line.stand = Stand::LargeFlat;
        wave.alpha = line.alpha = 0.6f;
    }
    if (lasting) {
        // Takes stand and opacity from the line, so the rule for large rings holds for the floor
        // as well.
        Emitter floor = Body("floor", "vfx_ringglow", color, 1.3f * size, 1.6f);
        floor.stand = line.stand;
        floor.alpha = line.alpha;
        floor.spin = 40;
        EmitInSequence(floor, 1.6f);
        EmitContinuously(wave, 1.1f, 2);
        EmitContinuously(line, 0.7f, 2);
        EmitContinuously(motes, 9, 12);
        return {floor, wave, line, motes};
    }
    return {wave, line, Curtain(color, size, 0.55f), motes};
}

Effect Shockwave(const Color& color) {
    // The game doubles the size of this effect, to the 12 m across that the wave pushes.
    Emitter front = Wave("vfx_blastwave", Lighter(color, 0.6f), 6, 0.5f);
    // Smaller than the front but longer lived, so it follows behind as a second ring.
    Emitter wake = Wave("vfx_blastwave", color, 4, 0.55f);
    Emitter core = Wave("vfx_circle", Lighter(color, 0.3f), 2.2f, 0.5f);
    // The same texture without a flat stand. It borrows the front's curve, so both expand in step.
    Emitter dome = Body("dome", "vfx_blastwave", Lighter(color, 0.5f), 2.4f, 0.36f);
    dome.sizeOverLife = front.sizeOverLife;
    dome.alpha = 0.6f;
    Emitter sparks = Sparks(color, 24, 0.07f, 12);
    Fly(sparks, 0, 360, 12, 4);
    return {front, wake, core, dome, sparks};
}

// Floor and dome use sequences of different length, 2 s and 1.4 s, so they do not pulse together.
Effect Halo(const Color& color, float size) {
    Emitter floor = Body("floor", "halo_defend", color, 1.0f * size, 2);
    floor.stand = Stand::LargeFlat;
    floor.spin = 50;
    EmitInSequence(floor, 2);
    Emitter dome = Body("dome", "vfx_protect_cover", Lighter(color, 0.15f), 1.7f * size, 1.4f);
    dome.offset = {0, 0.62f * size, 0};
    EmitInSequence(dome, 1.4f);
    dome.alpha = 0.8f;
    Emitter motes = Motes(color, 1.6f * size, 8, 1);
    EmitContinuously(motes, 8, 10);
    return {floor, dome, motes};
}

Effect Cross(const Color& color, float size) {
    Emitter floor = Body("floor", "halo_life", color, 0.9f * size, 1.6f);
    floor.stand = Stand::Flat;
    floor.spin = 45;
    EmitInSequence(floor, 1.6f);
    Emitter crosses = Body("crosses", "vfx_cross", color, 0.24f * size, 1.1f);
    EmitContinuously(crosses, 7, 10);
    crosses.gravity = 1.9f;
    crosses.box = {2.1f * size, 0.4f, 2.1f * size};
    crosses.offset = {0, 0.25f, 0};
    crosses.sizeVaries = 0.6f;
    crosses.lifetimeVaries = 0.4f;
    // Each cross pops up to 1.15 of its size, settles at 1 after about a quarter of its life and
    // then shrinks slowly.
    crosses.sizeOverLife = {{0, 0.2f, 0, 9}, {0.14f, 1.15f}, {0.24f, 1}, {1, 0.8f}};
    // Full opacity from the start is fine for a continuous emitter here, because the size starts
    // at a fifth.
    crosses.alphaOverLife = {{0, 1}, {0.6f, 1}, {1, 0}};
    Emitter glow = Body("glow", "vfx_glow", Lighter(color, 0.2f), 1.2f * size, 1.2f);
    glow.offset = {0, 0.4f, 0};
    glow.alpha = 0.35f;
    EmitInSequence(glow, 1.2f);
    return {floor, glow, crosses};
}

Effect Drip(const Color& color, float size, bool lasting) {
    Emitter drops = Body("drops", "vfx_drop", color, 0.12f * size, 0.55f);
    drops.height = 1.3f;
    drops.sizeVaries = 0.7f;
    drops.gravity = -8;
    drops.alphaOverLife = {{0, 1}, {0.75f, 1}, {1, 0}};
    // One shot: the same drops become streaks thrown outward with a splash texture, joined by a
    // brief star and mist.
    if (!lasting) {
        Several(drops, 9);
        Fly(drops, 90, 100, 2.4f, 1.8f);
        drops.kind = Kind::Streak;
        drops.texture = Image("vfx_splash");
        drops.sizeOverLife = kShrink;
        Emitter splash = Body("splash", "vfx_star01", Lighter(color, 0.5f), 0.62f * size, 0.14f);
        splash.turn = 20;
        splash.sizeOverLife = {{0, 0.5f, 0, 6}, {0.3f, 1.1f}, {1, 0.5f}};
        Emitter mist = Puffs(Lighter(color, 0.25f), 3, 0.24f * size, 0.34f);
        Fly(mist, 90, 70, 0.9f, 0.5f);
        mist.alpha = 0.6f;
        return {mist, splash, drops};
    }
    EmitContinuously(drops, 8, 10);
    drops.box = {1.1f * size, 0.9f * size, 1.1f * size};
    drops.offset = {0, 0.35f, 0};
    // Lasting: the drops form throughout a box around the target and fall at less than a third of
    // the earlier gravity, while the bubbles below rise.
    drops.gravity = -2.4f;
    drops.sizeOverLife = {{0, 0.2f, 0, 6}, {0.3f, 1}, {1, 0.9f}};
    Emitter bubbles = Body("bubbles", "vfx_circle", Darker(color, 0.15f), 0.18f * size, 0.9f);
    EmitContinuously(bubbles, 7, 9);
    bubbles.box = {1.2f * size, 0.7f * size, 1.2f * size};
    bubbles.offset = {0, 0.3f, 0};
    bubbles.gravity = 1.8f;
    bubbles.sizeVaries = 0.7f;
    bubbles.sizeOverLife = {{0, 0.2f, 0, 4}, {0.8f, 1, 0.4f, 0.4f}, {1, 1.3f}};
    Emitter mist = Puffs(color, 1, 0.6f * size, 1.1f);
    EmitContinuously(mist, 4, 6);
    mist.box = {0.8f * size, 0.5f * size, 0.8f * size};
    mist.alpha = 0.42f;
    // Puffs would start at full opacity, which shows as flicker when new ones keep appearing.
    mist.alphaOverLife = kBreath;
    return {mist, bubbles, drops};
}

Effect Glow(const Color& color, float size, bool lasting) {
    Emitter glow = Body("glow", "vfx_glow", color, 0.9f * size, 0.4f);
    glow.alpha = 0.75f;
    Emitter core = Light("core", "vfx_glow_1", Lighter(color, 0.5f), 0.55f * size, 0.3f);
    Emitter flare = Body("flare", "vfx_star01", Lighter(color, 0.75f), 0.8f * size, 0.32f);
    flare.sizeOverLife = {{0, 0.3f, 0, 6}, {0.25f, 1.1f}, {1, 0.6f}};
    flare.turn = 20;
    Emitter motes = Motes(color, 0.9f * size, 5, 0.6f);
    if (lasting) {
        // The loop works on pointers, so it changes the three emitters themselves. Their short
        // lifetimes of 0.3 to 0.4 s all become 1.5 s, and they are raised from the feet by a share
        // of the size.
        for (Emitter* e : {&glow, &core, &flare}) {
            EmitInSequence(*e, 1.5f);
            e->offset.y = 0.42f * size;
        }
        EmitContinuously(motes, 6, 8);
        motes.lifetime = 1.1f;
    }
    return {glow, core, flare, motes};
}

Effect Cloud(const Color& color, float radius) {
    // A lasting cloud is spawned again every 1.4 s, so each one fades in while the last one fades out.
    constexpr float kLife = 1.7f;
    // With a life of 1.7 s, a cloud fades in during the first 0.31 s and begins to fade out at
    // 1.39 s, just as its successor starts at 1.4 s. Changing kLife or these keys would make the
    // cloud pulse.
    const Keys steady{{0, 0}, {0.18f, 1}, {0.82f, 1}, {1, 0}};
    Emitter bank = Body("bank", "vfx_gas", color, 1.35f * radius, kLife);
    bank.stand = Stand::LargeFlat;
    bank.turn = 360;
    bank.spin = 14;
    bank.alpha = 0.42f; // a shell shows four clouds at once
    // Copied after stand, turn, spin and opacity are set, so it shares them. A darker, smaller
    // layer turning the other way keeps the bank from looking like one flat picture.
    Emitter middle = bank;
    middle.color = Darker(color, 0.25f);
    middle.size *= 0.6f;
    middle.spin = -22;
    Emitter wisps = Puffs(Lighter(color, 0.2f), 6, 0.26f * radius, kLife);
    wisps.box = {2.9f * radius, 0.7f, 2.9f * radius};
    wisps.offset = {0, 0.11f * radius, 0};
    wisps.gravity = 0.3f;
    wisps.alpha = 0.24f;
    // Has to come after Puffs and Body, which both set the fading curve.
    bank.alphaOverLife = middle.alphaOverLife = wisps.alphaOverLife = steady;
    Emitter bubbles = Body("bubbles", "vfx_circle", Darker(color, 0.2f), 0.2f, 1.2f);
    Several(bubbles, 12);
    bubbles.box = wisps.box;
    bubbles.gravity = 1.2f;
    bubbles.sizeVaries = 0.7f;
    // The game flips a gas cloud's object over.
    bank.world = middle.world = wisps.world = bubbles.world = true;
    return {bank, middle, wisps, bubbles};
}

Effect Rise(const Color& color, float size) {
    Emitter crosses = Motes(color, 1.9f * size, 7, 0.9f);
    crosses.texture = Image("vfx_cross");
    crosses.size = 0.3f * size;
    crosses.offset.y = 0.3f;
    Emitter glow = Light("glow", "vfx_glow", color, 1.4f * size, 0.5f);
    glow.offset.y = 0.4f;
    glow.alpha = 0.4f;
    // Keep the crosses last: Cure takes them from the end of the list.
    return {glow, crosses};
}

Effect Dizzy(const Color& color) {
    Effect effect;
    for (const float degrees : {0.0f, 120.0f, 240.0f}) {
        Emitter star = Body("star", "vfx_star01", color, 0.5f, 4);
        // Three stars, 120 degrees apart on a circle of radius 0.34, at a height of 1.5. Each has
        // its own emitter, as a sequence repeats in one place.
        star.offset = 0.34f * eng::forwardOfYaw(degrees) + glm::vec3(0, 1.5f, 0);
        EmitInSequence(star, 4);
        effect.push_back(star);
    }
    return effect;
}

Effect Confetti(const Color& color, float size) {
    Emitter stars = Body("stars", "vfx_star01", color, 0.5f * size, 0.9f);
    Several(stars, 18);
    // At size 1, a star thrown straight up at 6 slows to a stop after 0.86 s, so it has nearly
    // faded by the time it would fall.
    Fly(stars, 0, 150, 6 * size, 4 * size);
    stars.gravity = -7;
    stars.turn = 360;
    stars.spin = 240;
    stars.sizeVaries = 0.6f;
    stars.sizeOverLife = kShrink;
    return {stars};
}

// Joins two effects so that they play together; no delays are shifted. The left one is taken by
// value, so the caller's effect is not changed and an effect can even be added to itself.
Effect operator+(Effect first, const Effect& second) {
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

} // namespace sample
