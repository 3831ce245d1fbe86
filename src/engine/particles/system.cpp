#include "engine/graphics/registry.h"
#include "engine/particles/flight.h"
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
      _flight(std::make_unique<detail::ParticleFlight>(*this)) {
    if (material) setMaterial(material);
    setCastsShadow(false);
    systems().add(this);
}

ParticleSystem::~ParticleSystem() { systems().remove(this); }

void ParticleSystem::play() { _flight->play(); }
void ParticleSystem::stop() { _flight->stop(); }
void ParticleSystem::clear() { _flight->clear(); }

void ParticleSystem::simulate(float seconds, bool restart) {
    if (restart) {
        stop();
        clear();
        play();
    }
    _flight->advance(seconds);
}

bool ParticleSystem::emitting() const { return _flight->emitting(); }
int ParticleSystem::count() const { return static_cast<int>(_flight->particles().size()); }
Bounds ParticleSystem::worldBounds() const { return _flight->worldBounds(); }

void ParticleSystem::draw(gfx::DrawList& list) const {
    detail::drawParticles(list, *this, _flight->particles(), worldBounds());
}

void ParticleSystem::becameEnabled() {
    if (!_flight->switchedOff) return; // it was only hidden
    _flight->switchedOff = false;
    if (settings.playOnStart || _flight->resumes) play();
}

void ParticleSystem::becameDisabled() {
    if (object().activeInHierarchy() && !object().destroyed()) return;
    _flight->switchedOff = true;
    _flight->resumes = emitting() && settings.loop;
    stop();
    clear();
}

void detail::advanceParticleSystems(float seconds) {
    for (ParticleSystem* system : systems().all()) {
        if (!system->destroyed() && system->object().activeInHierarchy()) system->flight().advance(seconds);
    }
}

void detail::installParticles() {
    frameHooks().advanceParticles = [](float seconds) {
        // After a long stall (a map load or device sleep) nothing was shown, so an effect that just started
        // keeps playing.
        constexpr float kLongestFrame = 5;
        seconds = std::min(seconds, kLongestFrame);
        advanceParticleSystems(seconds);
        advanceTrails(seconds);
    };
}

} // namespace eng
