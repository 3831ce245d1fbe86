/*
 * Times three physics queries against the same kind of generated map: rays that collect all hits,
 * capsule casts and the moves of a character. The map, the rays and the capsule starts come from
 * fixed seeds, so runs of one build can be compared. Queries are prepared before the loop and
 * taken in turn, which keeps random numbers out of the measured time.
 */
#include "engine/physics.h"

#include "benchmarks/target.h"

#include <array>
#include <cmath>
#include <random>

namespace {

using namespace eng;

// Only the rays have a limit. The other two results are printed without being judged.
const Target raycastTarget{"Raycast/triangles:100000", 0.12};

/// Hills of 160 m with walls on them, 100,000 triangles in all.
Ref<Mesh> mapMesh(int triangles) {
    Mesh::Data data;
    data.submeshes.emplace_back();
    auto& indices = data.submeshes[0];
    // Each wall takes 12 triangles and each ground cell 2. For 100,000 this gives sqrt(95,200 /
    // 2), cut to 218 cells a side, or 99,848 triangles with the walls. The argument must be at
    // least 4802, or there is no cell to divide by.
    const int walls = 400, side = static_cast<int>(std::sqrt((triangles - walls * 12) / 2.0));
    const auto height = [](float x, float z) { return 2 * std::sin(x * 0.11f) * std::cos(z * 0.07f); };
    const float step = 160.0f / static_cast<float>(side);
    for (int x = 0; x <= side; ++x) {
        for (int z = 0; z <= side; ++z) {
            const float px = step * static_cast<float>(x) - 80, pz = step * static_cast<float>(z) - 80;
            data.positions.emplace_back(px, height(px, pz), pz);
            // The last line each way adds vertices but starts no cell. Its vertices must exist,
            // since the indices count side + 1 of them per line.
            if (x == side || z == side) continue;
            const auto i = static_cast<std::uint32_t>(x * (side + 1) + z);
            const auto next = static_cast<std::uint32_t>(side + 1);
            // Two triangles that share the diagonal from i to i + next + 1.
            for (const std::uint32_t corner : {i, i + 1, i + next + 1, i, i + next + 1, i + next})
                indices.push_back(corner);
        }
    }
    std::mt19937 source(3);
    std::uniform_real_distribution<float> position(-75, 75), size(0.5f, 5);
    for (int i = 0; i < walls; ++i) {
        // Walls reach from y = -2 to 4 while the hills stay within -2 and 2, so no wall floats.
        // The largest half length, 5, added to 75 just keeps them on the 160 m ground.
        const glm::vec3 middle(position(source), 1, position(source)), half(size(source), 3, 0.15f);
        const auto first = static_cast<std::uint32_t>(data.positions.size());
        // Bits 0, 1 and 2 choose the side in x, y and z: corner 5 is +x, -y, +z.
        for (int corner = 0; corner < 8; ++corner) {
            const glm::vec3 sign(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1);
            data.positions.push_back(middle + half * sign);
        }
        for (const std::uint32_t corner : {0, 2, 3, 0, 3, 1, 5, 7, 6, 5, 6, 4, 1, 3, 7, 1, 7, 5,
                                           4, 6, 2, 4, 2, 0, 2, 6, 7, 2, 7, 3, 4, 0, 1, 4, 1, 5})
            indices.push_back(first + corner);
    }
    return Mesh::create(std::move(data), "map");
}

/// All hits, as the mean over downward, slanted and flat rays in equal thirds.
void Raycast(benchmark::State& state) {
    const Ref<Object> map = Object::create("map");
    map->add<MeshCollider>(mapMesh(static_cast<int>(state.range(0))));
    std::mt19937 source(5);
    std::uniform_real_distribution<float> position(-70, 70), turn(0, 6.28f);
    std::vector<std::pair<Ray, float>> rays;
    for (int i = 0; i < 333; ++i) {
        const float a = turn(source);
        const glm::vec3 level(std::cos(a), 0, std::sin(a));
        const glm::vec3 from(position(source), 20, position(source));
        rays.emplace_back(Ray(from, -kUp), 48.0f);
        // This ray sinks 1 for every 4 across, so from 20 it meets height 0 after about 82, within
        // its 100.
        rays.emplace_back(Ray(from, level - kUp * 0.25f), 100.0f);
        // At 2.5 the ray is above the highest hill and can meet only walls.
        rays.emplace_back(Ray({from.x, 2.5f, from.z}, level), 60.0f);
    }
    std::array<Hit, 32> hits;
    std::size_t next = 0;
    long found = 0;
    for (auto _ : state) {
        const auto& [ray, length] = rays[next];
        next = next + 1 == rays.size() ? 0 : next + 1;
        found += raycastAll(ray, length, hits);
    }
    state.counters["hits"] = static_cast<double>(found) / static_cast<double>(state.iterations());
    clearScene();
}
BENCHMARK(Raycast)->ArgName("triangles")->Arg(100'000);

/// What a bot's step asks: a capsule over 5 m of ground.
void CapsuleCast(benchmark::State& state) {
    const Ref<Object> map = Object::create("map");
    map->add<MeshCollider>(mapMesh(100'000));
    std::mt19937 source(5);
    std::uniform_real_distribution<float> position(-70, 70), turn(0, 6.28f);
    std::array<Hit, 24> hits;
    std::vector<std::pair<glm::vec3, float>> starts;
    for (int i = 0; i < 500; ++i)
        starts.emplace_back(glm::vec3(position(source), 2.5f, position(source)), turn(source));
    std::size_t next = 0;
    for (auto _ : state) {
        const auto& [from, angle] = starts[next++ % starts.size()];
        capsuleCastAll(from, from + kUp, 0.3f, {std::cos(angle), 0, std::sin(angle)}, 5, hits);
    }
    clearScene();
}
BENCHMARK(CapsuleCast);

void CharacterMove(benchmark::State& state) {
    const Ref<Object> map = Object::create("map");
    map->add<MeshCollider>(mapMesh(100'000));
    const Ref<Object> hero = Object::create("hero");
    const Ref<CharacterController> body = hero->add<CharacterController>();
    hero->setPosition({0, 4, 0});
    float angle = 0;
    for (auto _ : state) {
        angle += 0.01f;
        body->move({std::cos(angle) * 0.07f, -0.07f, std::sin(angle) * 0.07f});
    }
    clearScene();
}
BENCHMARK(CharacterMove);

} // namespace
