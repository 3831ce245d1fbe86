/*
 * Connects particle systems to their objects and to the frame loop. Each system registers itself
 * on construction and forwards playback to the simulation it owns. Once per frame the installed
 * hook advances the registered systems and then the trails. Switching the object off empties the
 * simulation, and two flags kept there decide whether it plays again later.
 */
#include "engine/graphics/draw_list.h"
#include "engine/graphics/registry.h"
#include "engine/particles/simulation.h"
#include "engine/scene/frame_hooks.h"

#include <algorithm>

namespace eng {

namespace {

gfx::Registry<ParticleSystem>& systems() {
    static auto& all =
        *new gfx::Registry<ParticleSystem>; // the last components may be destroyed after all statics
    return all;
}

} // namespace

ParticleSystem::ParticleSystem(ParticleSettings start, Material* material)
    : Renderer(RendererKind::Particles), settings(std::move(start)),
      _simulation(std::make_unique<detail::ParticleSimulation>(*this)) {
    if (material) setMaterial(material);
    setCastsShadow(false);
    systems().add(this);
}

ParticleSystem::~ParticleSystem() { systems().remove(this); }

void ParticleSystem::play() { _simulation->play(); }
void ParticleSystem::stop() { _simulation->stop(); }
void ParticleSystem::clear() { _simulation->clear(); }

// Without a restart the given time is added to the current state.
void ParticleSystem::simulate(float seconds, bool restart) {
    if (restart) {
        stop();
        clear();
        play();
    }
    _simulation->advance(seconds);
}

bool ParticleSystem::emitting() const { return _simulation->emitting(); }
int ParticleSystem::count() const { return static_cast<int>(_simulation->particles().size()); }
Bounds ParticleSystem::worldBounds() const { return _simulation->worldBounds(); }

void ParticleSystem::draw(gfx::DrawList& list) const {
    detail::drawParticles(list, *this, _simulation->particles(), list.bounds());
}

void ParticleSystem::becameEnabled() {
    if (!_simulation->switchedOff) return; // it was only hidden
    _simulation->switchedOff = false;
    // A looping system that was cut off resumes even if it doesn't play on start.
    if (settings.playOnStart || _simulation->resumes) play();
}

void ParticleSystem::becameDisabled() {
    // Disabling just the component keeps the particles, which go on advancing unseen.
    if (object().activeInHierarchy() && !object().destroyed()) return;
    _simulation->switchedOff = true;
    // Must be read before stop() ends the emission.
    _simulation->resumes = emitting() && settings.loop;
    stop();
    clear();
}

void detail::advanceParticleSystems(float seconds) {
    for (ParticleSystem* system : systems().all()) {
        detail::ParticleSimulation& simulation = system->simulation();
        // The idle test comes first, so finished systems cost almost nothing.
        if (!simulation.idle() && !system->destroyed() && system->object().activeInHierarchy())
            simulation.advance(seconds);
    }
}

void detail::installParticles() {
    frameHooks().advanceParticles = [](float seconds) {
        // After a long stall (a map load or device sleep) nothing was shown, so an effect that just started
        // keeps playing.
        constexpr float kMaxFrameSeconds = 5;
        seconds = std::min(seconds, kMaxFrameSeconds);
        advanceParticleSystems(seconds);
        advanceTrails(seconds);
    };
}

} // namespace eng
