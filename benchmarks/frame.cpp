/*
 * Measures a whole engine frame up to the sorted draw list, with skinned heroes and simple props
 * under a light with shadows. The scene is built in code: one tube mesh is shared by all heroes,
 * and a component turns their bones in each late update. The camera hook only prepares the list,
 * so nothing is drawn. After a few frames of warm-up the timed loop runs frames and reports
 * allocations, surfaces and draw calls.
 */
#include "benchmarks/allocations.h"
#include "benchmarks/target.h"
#include "engine/clock.h"
#include "engine/graphics/draw_list.h"
#include "engine/mesh.h"
#include "engine/scene/frame_hooks.h"

#include <cmath>
#include <random>

namespace {

using namespace eng;

const Target frameTarget{"Frame/heroes:16/props:300", 8};

constexpr int kBones = 75;

/// A tube along its bones, each vertex on two of them.
Ref<Mesh> heroMesh() {
    Mesh::Data data;
    data.submeshes.emplace_back();
    constexpr int kRound = 12;
    // 75 rings of 12 vertices make 900 vertices and, between the rings, 74 * 12 * 2 = 1776
    // triangles.
    for (int ring = 0; ring < kBones; ++ring) {
        for (int i = 0; i < kRound; ++i) {
            const float a = static_cast<float>(i) * 6.2832f / kRound;
            data.positions.emplace_back(std::cos(a) * 0.2f, static_cast<float>(ring) * 0.02f,
                                        std::sin(a) * 0.2f);
            BoneWeight weight;
            // Ring 0 has no bone below it and names bone 0 twice, so its weights still add up to
            // 1.
            weight.bone = {static_cast<std::uint16_t>(ring),
                           static_cast<std::uint16_t>(std::max(ring - 1, 0))};
            weight.weight = {0.6f, 0.4f};
            data.weights.push_back(weight);
            // Triangles join a ring to the one below, which ring 0 lacks.
            if (ring == 0) continue;
            const auto at = static_cast<std::uint32_t>(ring * kRound + i);
            // The remainder closes the tube: after the twelfth vertex comes the first of the same
            // ring.
            const auto next = static_cast<std::uint32_t>(ring * kRound + (i + 1) % kRound);
            // Two triangles for each side. In ring 1 at i = 11, at is 23 and next is 12, which
            // gives 23, 11, 12 and 12, 11, 0.
            for (const std::uint32_t corner : {at, at - kRound, next, next, at - kRound, next - kRound})
                data.submeshes[0].push_back(corner);
        }
    }
    // Each matrix moves its ring's height down to the bone's origin: bone 10 belongs to height
    // 0.2, so it shifts by -0.2.
    for (int i = 0; i < kBones; ++i)
        data.bindPoses.push_back(glm::translate(glm::mat4(1), {0, -0.02f * static_cast<float>(i), 0}));
    return Mesh::create(std::move(data), "hero");
}

/// Turns every bone in every frame, as an animation does.
struct Sway : Component {
    static constexpr int lateUpdateOrder = -30;
    std::vector<Ref<Object>> bones;
    void lateUpdate() override {
        const float angle = std::sin(static_cast<float>(gameTime())) * 0.5f;
        for (const Ref<Object>& bone : bones) bone->setLocalRotation(euler(angle, 0, angle));
    }
};

void addHero(const Ref<Mesh>& mesh, const Ref<Material>& material, const glm::vec3& where) {
    const Ref<Object> hero = Object::create("hero");
    hero->setPosition(where);
    const Ref<Sway> sway = hero->add<Sway>();
    // Limbs branch from the trunk, so the tree is about as deep as a real one.
    for (int i = 0; i < kBones; ++i) {
        // Bone 3 hangs on bone 2, but every eighth bone starts a limb at half its index: 8 on 4,
        // 16 on 8. A parent's index is always lower, so it already exists; bone 0 has none and
        // hangs on the hero.
        Object* parent =
            i == 0 ? hero.get() : sway->bones[static_cast<std::size_t>(i % 8 ? i - 1 : i / 2)].get();
        const Ref<Object> bone = Object::create("bone", parent);
        bone->setLocalPosition({0, 0.02f, 0});
        sway->bones.push_back(bone);
    }
    const Ref<SkinnedRenderer> skin = hero->add<SkinnedRenderer>(mesh, std::vector<Ref<Material>>{material});
    skin->setBones(sway->bones);
    skin->setRootBone(sway->bones[0]);
}

/// Everything up to the finished draw list: callbacks, matrices, bones, culling, sorting.
void Frame(benchmark::State& state) {
    const Ref<Object> eye = Object::create("eye");
    const Ref<Camera> camera = eye->add<Camera>();
    eye->setPosition({0, 12, -40});
    eye->lookAt({0, 0, 0});
    const Ref<Light> sun = Object::create("sun")->add<Light>();
    sun->object().setRotation(euler(50, 30, 0));
    sun->shadows = ShadowKind::Soft;

    // The fixed seed puts heroes and props in the same places on every run, so culling and sorting
    // have the same work.
    std::mt19937 source(7);
    std::uniform_real_distribution<float> position(-22, 22), turn(0, 360);
    const Ref<Mesh> body = heroMesh();
    std::vector<Ref<Material>> materials;
    // Heroes share the first four materials and props use all twelve. As 4 divides 12, a material
    // meets just one prop shape, which leaves twelve pairs for 300 props, 25 of each.
    for (int i = 0; i < 12; ++i) materials.push_back(Material::create("Lumivex/CartoonLit"));
    for (int i = 0; i < state.range(0); ++i)
        addHero(body, materials[static_cast<std::size_t>(i) % 4], {position(source), 0, position(source)});
    constexpr Shape kShapes[] = {Shape::Cube, Shape::Cylinder, Shape::Capsule, Shape::Sphere};
    for (int i = 0; i < state.range(1); ++i) {
        const Ref<Object> prop = Object::create("prop");
        prop->setPosition({position(source), 0.5f, position(source)});
        prop->setRotation(euler(0, turn(source), 0));
        prop->add<MeshRenderer>(shapeMesh(kShapes[i % 4]),
                                std::vector<Ref<Material>>{materials[static_cast<std::size_t>(i) % 12]});
    }

    gfx::DrawList list;
    // Holds references to the local list and camera, so the hooks must be reset before this
    // function returns.
    detail::frameHooks().drawCameras = [&] { list.prepare(*camera); };
    // Lists and buffers get their size here, before allocations are counted.
    for (int i = 0; i < 3; ++i) runFrame();
    const long before = allocations();
    for (auto _ : state) runFrame();
    state.counters["allocations"] =
        static_cast<double>(allocations() - before) / static_cast<double>(state.iterations());
    // Both figures describe the last frame prepared.
    state.counters["surfaces"] = list.surfaces();
    state.counters["draw calls"] = list.drawCalls();
    detail::frameHooks() = {};
    clearScene();
}
BENCHMARK(Frame)->ArgNames({"heroes", "props"})->Args({16, 300})->Unit(benchmark::kMicrosecond);

} // namespace
