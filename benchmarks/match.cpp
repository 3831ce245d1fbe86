/*
 * Times a frame of an arena with dressed heroes, either whole or only the building of its draw
 * list. The frame hook that draws cameras is replaced by one that prepares a local list, so whole
 * frames end with the list that the other case builds alone. Counters describe the list prepared
 * last.
 */
#include "avatar/actors/hero_builder.h"
#include "benchmarks/allocations.h"
#include "benchmarks/content_stage.h"
#include "benchmarks/target.h"
#include "content/catalogs/card_catalog.h"
#include "engine/clock.h"
#include "engine/graphics/draw_state.h"
#include "engine/scene/frame_hooks.h"
#include "models/scenes.h"

#include <cmath>

using namespace lumivex;

namespace {

// One limit for each pair of arguments, in multiples of the calibration's time.
const Target frame{"Match/heroes:16/drawing:0", 6};
const Target drawing{"Match/heroes:16/drawing:1", 3};

/// Dressed heroes on the arena, as a player sees them from behind his own: whole frames up to the finished
/// draw list, or the list alone.
void Match(benchmark::State& state) {
    const ContentStage stage;
    const auto map = InstantiateCompleteScene("level13", false);
    const auto sun = eng::Object::create("Sun")->add<eng::Light>();
    sun->object().setRotation(eng::euler(48, 230, 0));
    sun->shadows = eng::ShadowKind::Soft;
    const auto camera = eng::findComponent<eng::Camera>();
    camera->object().setPosition({-23.4f, 1.75f, -1.3f});
    camera->object().lookAt({-18, 0.85f, 0.9f});

    std::vector<AvatarCardRef> cards;
    for (const auto& genders : LumivexDataManager::Instance()->Cards().OfficialClassPresetCards) {
        for (const auto& forms : genders) cards.insert(cards.end(), forms.begin(), forms.end());
    }
    constexpr const char* kWeapons[] = {"smg_01", "machinegun_01", "knives_01", "sprayer_01"};
    // Four heroes to a row, and the weapon follows the place in the row. Hero 6 stands at x =
    // -18.1, z = 1.4 with knives_01.
    for (int i = 0; i < state.range(0); ++i) {
        const auto card = static_cast<std::size_t>(i * 3) % cards.size();
        const BuiltActor hero =
            BuildAnimatedChibiHero({.WeaponId = kWeapons[i % 4], .ExplicitCard = cards[card]});
        // Rows in front of the camera.
        hero.Root->setPosition(
            {-20.5f + 2.4f * static_cast<float>(i / 4), 0, -1.6f + 1.5f * static_cast<float>(i % 4)});
    }

    eng::gfx::DrawList list;
    // The hook set below refers to this function's list and camera, so the old hooks must be back
    // before it returns.
    const eng::detail::FrameHooks before = eng::detail::frameHooks();
    eng::detail::frameHooks().drawCameras = [&] { list.prepare(*camera); };
    // First-time work is done here, before allocations are counted.
    for (int i = 0; i < 3; ++i) eng::runFrame();
    const long counted = allocations();
    for (auto _ : state) {
        // Without runFrame the scene stands still, and the same view is prepared each time.
        if (state.range(1))
            list.prepare(*camera);
        else
            eng::runFrame();
    }
    state.counters["allocations"] =
        static_cast<double>(allocations() - counted) / static_cast<double>(state.iterations());
    state.counters["surfaces"] = list.surfaces();
    state.counters["draw calls"] = list.drawCalls();
    const auto& drawn = list.state();
    double triangles = 0;
    // The main pass and two shadow passes are added up. A draw of 36 indices with 2 instances
    // counts as 24 triangles.
    for (const auto* pass : {&drawn.draws, &drawn.shadowDraws[0], &drawn.shadowDraws[1]}) {
        for (const eng::gfx::Draw& draw : *pass) triangles += draw.indexCount / 3 * draw.instances;
    }
    state.counters["triangles"] = triangles;
    eng::detail::frameHooks() = before;
}
BENCHMARK(Match)
    ->ArgNames({"heroes", "drawing"})
    ->Args({16, 0})
    ->Args({16, 1})
    ->Unit(benchmark::kMicrosecond);

} // namespace
