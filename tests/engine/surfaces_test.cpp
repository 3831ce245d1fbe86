/*
 * Builds small scenes, draws them and checks the picture at chosen places. Objects, materials,
 * lights and cameras come from the stage helpers, frame returns the finished bitmap, and at finds
 * the pixel where a point of the world appears to a camera. Colours are mostly compared with a
 * tolerance or by brightness, while drawCalls counts what the draw list would submit, to check
 * batching and culling. Scenes are changed between frames within a test, so the order of the steps
 * matters.
 */
#include "engine/graphics/draw_list.h"
#include "engine/particles.h"
#include "engine/physics.h"
#include "engine/space.h"
#include "tests/support/pictures.h"
#include "tests/support/stage.h"

#include <array>
#include <cmath>

namespace {

using namespace eng;
using stage::at;
using stage::brightness;
using stage::near;

using Surfaces = PictureTest;

// Must stay clearly darker than the limit of 90 in readsAsLetter, as the ground around it must
// stay brighter.
constexpr Pixel kInk{40, 34, 60, 255};

/// The letter F on a light ground, upright: it tells left from right and up from down.
Ref<Texture> letter(const Pixel& ground) {
    // Eight rows of eight cells, each cell 8 pixels wide and high. The text starts with the top
    // row but y = 0 is the bottom of the picture, hence 7 - y / 8 below.
    constexpr const char* kRows[] = {"........", ".#####..", ".#......", ".#......",
                                     ".####...", ".#......", ".#......", "........"};
    Bitmap picture(64, 64, ground);
    for (int y = 0; y < 64; ++y) {
        for (int x = 0; x < 64; ++x) {
            if (kRows[7 - y / 8][x / 8] == '#') picture.at(x, y) = kInk;
        }
    }
    return Texture::create(picture, true, "letter");
}

/// Whether a face of size 1 reads as an F: its stem on the left, its arm above, nothing at the lower right.
bool readsAsLetter(const Bitmap& picture, const Camera& camera, const glm::vec3& center,
                   const glm::vec3& right, const glm::vec3& up) {
    // Offsets run from -0.5 to 0.5 across the face, along the directions the caller takes for
    // right and up.
    const auto dark = [&](float x, float y) {
        return brightness(at(picture, camera, center + right * x + up * y)) < 90;
    };
    // A cell is 1/8 wide, so the stem in column 1 has its middle at -0.5 + 1.5 / 8, about -0.31,
    // and the arm in row 1 lies as far above the middle. A mirrored F has no ink at the first
    // place, and one upside down has none at the second. The last place is the margin beside the
    // stem.
    return dark(-0.31f, -0.2f) && dark(0.1f, 0.31f) && !dark(0.2f, -0.2f) && !dark(-0.44f, 0);
}

TEST_F(Surfaces, LetteredCubeReadsOnEverySide) {
    const Ref<Texture> picture = letter({250, 190, 70, 255});
    stage::thing(shapeMesh(Shape::Cube), stage::material("Lumivex/UnlitTexture", {}, picture));
    struct Side {
        const char* name;
        glm::vec3 from, up;
    };
    // Seen from straight above or below, kUp is parallel to the view and gives no roll, so those
    // two sides name another up.
    for (const Side& side : {Side{"front", {0, 0, -3}, kUp}, Side{"right", {3, 0, 0}, kUp},
                             Side{"back", {0, 0, 3}, kUp}, Side{"left", {-3, 0, 0}, kUp},
                             Side{"top", {0, 3, 0}, kForward}, Side{"bottom", {0, -3, 0}, -kForward}}) {
        const Ref<Camera> eye = stage::camera(side.from, {});
        // Sets the rotation again because the up of each side decides how its letter must stand.
        eye->object().setRotation(lookRotation(-side.from, side.up));
        const Bitmap seen = frame(std::string("cube_") + side.name);
        const glm::vec3 outside = glm::normalize(side.from);
        // The cube has edges of length 1, so the middle of the face lies 0.5 from its centre. The
        // camera's own axes serve as right and up.
        EXPECT_TRUE(readsAsLetter(seen, *eye, outside * 0.5f, eye->object().right(), eye->object().up()))
            << side.name;
        // The camera goes at once, so that the next side is drawn with its own camera only.
        destroyNow(&eye->object());
    }
}

TEST_F(Surfaces, MirroredModelShowsItsFrontFaces) {
    stage::sun({30, 20, 0});
    const Ref<Texture> picture = letter({250, 190, 70, 255});
    const Ref<Material> look = stage::material("Lumivex/CartoonLit", {}, picture);
    const Ref<Object> plain = stage::thing(shapeMesh(Shape::Cube), look, {-0.9f, 0, 0});
    // A negative scale on one axis reverses the winding of the triangles. If culling ignored that,
    // the inner faces would show in place of the front.
    const Ref<Object> mirrored = stage::thing(shapeMesh(Shape::Cube), look, {0.9f, 0, 0}, {-1, 1, 1});
    const Ref<Camera> eye = stage::camera({0, 0.6f, -3.2f}, {});
    const Bitmap seen = frame("mirrored");
    EXPECT_TRUE(readsAsLetter(seen, *eye, {-0.9f, 0, -0.5f}, kRight, kUp));
    // Reading with right turned around must find a normal F. The light check below compares places
    // that mirror each other, so both show the same spot of the texture.
    EXPECT_TRUE(readsAsLetter(seen, *eye, {0.9f, 0, -0.5f}, -kRight, kUp)) << "the letter runs the other way";
    // The same light falls on both.
    EXPECT_TRUE(
        near(at(seen, *eye, {-0.9f + 0.25f, -0.3f, -0.5f}), at(seen, *eye, {0.9f - 0.25f, -0.3f, -0.5f}), 8));
}

/// A tube along +y with `rings` of vertices, bound to three bones at heights 0, 1 and 2.
Ref<Mesh> tube() {
    // Rings are 3 / 24 = 0.125 apart. There is no doubled seam, so a ring has exactly 16 vertices.
    constexpr int kRings = 25, kSides = 16;
    Mesh::Data data;
    data.submeshes.emplace_back();
    for (int ring = 0; ring < kRings; ++ring) {
        const float height = 3.0f * static_cast<float>(ring) / (kRings - 1);
        for (int side = 0; side < kSides; ++side) {
            const float angle = eng::kTwoPi * static_cast<float>(side) / kSides;
            // Points straight away from the axis with length 1, so it serves as the normal and,
            // scaled by 0.3, as the place on the ring.
            const glm::vec3 out{std::sin(angle), 0, std::cos(angle)};
            data.positions.push_back(out * 0.3f + kUp * height);
            data.normals.push_back(out);
            // Each joint blends over 0.6 of height. At height 1 second is 0.5 and third 0, giving
            // weights 0.5, 0.5 and 0. The weights sum to 1 and none is negative, because third
            // leaves 0 only after second has reached 1.
            const float second = smoothstep(inverseLerp(0.7f, 1.3f, height)),
                        third = smoothstep(inverseLerp(1.7f, 2.3f, height));
            data.weights.push_back({{0, 1, 2, 0}, {1 - second, second - third, third, 0}});
            // The lowest ring has no ring beneath it to join with.
            if (ring == 0) continue;
            // The remainder leads the last side back to vertex 0 of its ring and so closes the
            // tube.
            const auto corner = [&](int r, int s) {
                return static_cast<std::uint32_t>(r * kSides + s % kSides);
            };
            // Some of these corners are not stored yet when their numbers are written. That is
            // fine as long as the vertices keep the order ring by ring, side by side.
            const std::uint32_t a = corner(ring - 1, side), b = corner(ring - 1, side + 1),
                                c = corner(ring, side), d = corner(ring, side + 1);
            data.submeshes[0].insert(data.submeshes[0].end(), {a, b, c, c, b, d});
        }
    }
    // A bind pose undoes the place of its bone at rest: bone 2 stands at height 2, so its pose
    // moves down by 2. With the bones at rest the mesh keeps its shape.
    for (int bone = 0; bone < 3; ++bone)
        data.bindPoses.push_back(trs({0, -static_cast<float>(bone), 0}, kIdentity, kOne));
    return Mesh::create(std::move(data), "tube");
}

TEST_F(Surfaces, TubeBendsWithItsBones) {
    stage::sun({30, 20, 0});
    const Ref<Camera> eye = stage::camera({0.8f, 1.4f, -5.5f}, {0.8f, 1.4f, 0});
    const Ref<Material> look = stage::material("Lumivex/CartoonLit", {0.25f, 0.75f, 0.95f});
    const Ref<Object> object = Object::create("tube");
    const Ref<SkinnedRenderer> skin = object->add<SkinnedRenderer>(tube(), std::vector<Ref<Material>>{look});
    std::vector<Ref<Object>> bones;
    // Each bone hangs from the one before, one unit higher. The first has no parent and in
    // particular does not belong to the object with the renderer.
    for (int i = 0; i < 3; ++i) {
        bones.push_back(Object::create("bone", i ? bones.back().get() : nullptr));
        if (i) bones.back()->setLocalPosition(kUp);
    }
    skin->setBones(bones);
    object->setPosition({40, 0, 0}); // plays no role
    const Bitmap straight = frame("tube_straight");
    // The turns add up along the chain: the middle part leans 50 degrees toward +x and the last
    // part 100.
    bones[1]->setLocalRotation(euler(0, 0, -50));
    bones[2]->setLocalRotation(euler(0, 0, -50));
    const Bitmap bent = frame("tube_bent");

    // Height 2.8 is 0.8 above bone 2 at rest, so both points name the same spot of the tube. After
    // bending it lies near (1.55, 1.5, 0).
    const glm::vec3 oldTip{0, 2.8f, 0}, newTip = bones[2]->pointToWorld({0, 0.8f, 0});
    // Lies above the tube, which ends at height 3, and so shows the background alone.
    const Pixel sky = at(bent, *eye, {0, 3.6f, 0});
    EXPECT_GT(at(straight, *eye, oldTip).b, 100);
    // The old place must be empty now. A mesh left in its first pose would still cover it.
    EXPECT_TRUE(near(at(bent, *eye, oldTip), sky));
    EXPECT_FALSE(near(at(bent, *eye, newTip), sky, 20));
    EXPECT_TRUE(skin->worldBounds().contains(newTip));
    // The object stands at x = 40, so bounds that took it in would be far wider than this.
    EXPECT_LT(skin->worldBounds().extents.x, 2);

    // The copy of the pose covers the same pixels; it is lit like scenery.
    const Ref<Mesh> copy = skin->bake();
    // Hides the original, so that the next picture shows the copy alone. The copy is then given
    // the object's position and rotation, which brings it back to where the bones had put it.
    skin->setEnabled(false);
    const Ref<Object> still = stage::thing(copy, look, object->position());
    still->setRotation(object->rotation());
    const Bitmap baked = frame("tube_baked");
    // Counts pixels that are sky in one picture and tube in the other. Only the outline is
    // compared, and a few pixels along its edge may differ.
    int differing = 0;
    for (std::size_t i = 0; i < bent.pixels.size(); ++i)
        differing += near(bent.pixels[i], sky) != near(baked.pixels[i], sky);
    EXPECT_LT(differing, 20);
}

// Prepares a list for the scene as it stands and returns its count. It takes no picture, so it can
// be called between frames.
int drawCalls(const Camera& eye) {
    gfx::DrawList list;
    list.prepare(eye);
    return list.drawCalls();
}

TEST_F(Surfaces, EqualMeshesAreBatchedInTheirOwnPoses) {
    constexpr int kColumns = 15, kRows = 8;
    const Ref<Camera> eye = stage::camera({28, 15, -60}, {28, 15, 0});
    const Ref<Mesh> mesh = tube();
    const Ref<Material> look = stage::material("Lumivex/UnlitColor", {1, 0.5f, 0});
    std::vector<Ref<Object>> tips;
    for (int i = 0; i < kColumns * kRows; ++i) {
        const Ref<Object> object = Object::create("tube");
        std::vector<Ref<Object>> bones;
        for (int k = 0; k < 3; ++k) {
            // Here the first bone is a child of the object, so that moving the object moves its
            // tube.
            bones.push_back(Object::create("bone", k ? bones.back().get() : object.get()));
            if (k) bones.back()->setLocalPosition(kUp);
        }
        // The remainder gives the column and the whole division the row, both 4 units apart.
        object->setPosition({i % kColumns * 4, i / kColumns * 4, 0});
        // 37 and 180 have no common factor, so the 120 tubes get 120 different angles from -90 to
        // 89. Tube 1, for example, gets 37 - 90 = -53. A pose shared by mistake would put a tip in
        // the wrong place.
        bones[1]->setLocalRotation(euler(0, 0, static_cast<float>(i * 37 % 180 - 90)));
        object->add<SkinnedRenderer>(mesh, std::vector<Ref<Material>>{look})->setBones(bones);
        tips.push_back(bones[2]);
    }
    const Bitmap seen = frame("tubes");
    // Checks a point 0.6 along the last part of each tube, which is covered only if that tube was
    // drawn with its own bones.
    for (const Ref<Object>& tip : tips)
        EXPECT_TRUE(near(at(seen, *eye, tip->pointToWorld({0, 0.6f, 0})), {255, 128, 0, 255}));
    // 120 tubes with one mesh and one material may take no more than three calls.
    EXPECT_LE(drawCalls(*eye), 3);
}

TEST_F(Surfaces, BackFacingMeshesAreCulled) {
    // The camera stands to one side of the quad, so which way the quad faces depends on the line
    // from the camera to it and not on its angle alone.
    const Ref<Camera> eye = stage::camera({0.4f, 0, -4}, {0, 0, 0});
    const Ref<Object> quad =
        stage::thing(shapeMesh(Shape::Quad), stage::material("Lumivex/UnlitColor", {1, 0, 0}), {-0.5f, 0, 0});
    int drawn = 0;
    for (int turn = 0; turn < 360; turn += 12) {
        quad->setRotation(euler(0, static_cast<float>(turn), 0));
        const bool seen = at(frame("quad_turned"), *eye, quad->position()).r > 200;
        const int calls = drawCalls(*eye);
        // Goes one way only: a visible quad must have its call, while a hidden one may still have
        // one. The limit after the loop keeps the second kind rare, with fewer than 18 calls in 30
        // turns although about half of them show the back.
        EXPECT_TRUE(!seen || calls == 1) << turn;
        drawn += calls;
    }
    EXPECT_LT(drawn, 18);
}

TEST_F(Surfaces, ShadowsFallFarBelowWhatIsNear) {
    // The sun shines straight down, so the shadow lies directly beneath the cube, however deep the
    // ground is.
    stage::sun({90, 0, 0});
    const Ref<Material> stone = stage::material("Lumivex/CartoonLit", {0.9f, 0.85f, 0.7f});
    stage::thing(shapeMesh(Shape::Plane), stone, {0, -32, 0}, {9, 1, 9});
    const Ref<Camera> eye = stage::camera({0, 0, -3}, {0, -32, 6});
    // Counted before the cube exists. The cube stands about 80 degrees off the line of view, so
    // the single call it may add is for its shadow.
    const int without = drawCalls(*eye);
    stage::thing(shapeMesh(Shape::Cube), stone, {0, 0.6f, 3}, {3, 0.2f, 3});
    const Bitmap seen = frame("shadow_below");
    // The cube reaches 1.5 to either side, so x = 0 lies in its shadow and x = 6 does not.
    EXPECT_LT(brightness(at(seen, *eye, {0, -32, 3})) + 20, brightness(at(seen, *eye, {6, -32, 3})));
    EXPECT_EQ(drawCalls(*eye), without + 1) << "one of the two shadow maps is enough";
}

TEST_F(Surfaces, APostCastsAStableShadow) {
    const Ref<Light> light = stage::sun({45, 90, 0}); // shines toward +x
    stage::thing(shapeMesh(Shape::Plane), stage::material("Lumivex/CartoonLit", {0.9f, 0.85f, 0.7f}));
    // The post reaches from the ground to height 2. At 45 degrees its shadow is as long as the
    // post is high.
    stage::thing(shapeMesh(Shape::Cube), stage::material("Lumivex/CartoonLit", {0.9f, 0.4f, 0.35f}),
                 {-1, 1, 0}, {0.4f, 2, 0.4f});
    const Ref<Camera> eye = stage::camera({0, 4, -5}, {0, 0.3f, 0});
    // The shadow runs from x = -1 to about x = 1 and is about 0.4 wide. The first point lies in
    // it, the second next to it, and the third on the side the light comes from.
    const glm::vec3 shaded{0, 0, 0}, beside{0, 0, 0.9f}, before{-2.5f, 0, 0};
    Bitmap seen = frame("post_shadow");
    EXPECT_LT(brightness(at(seen, *eye, shaded)) + 25, brightness(at(seen, *eye, beside)));
    EXPECT_TRUE(near(at(seen, *eye, before), at(seen, *eye, beside), 6));

    // Moving the camera moves no edge on the ground: no point there changes from light to shade.
    std::array<std::array<int, 60>, 2> row{};
    for (std::size_t pass = 0; pass < 2; ++pass) {
        // The second pass moves the camera by 0.013 sideways, a small shift that would show edges
        // flickering as the camera moves.
        eye->object().setPosition(glm::vec3(0.013f * static_cast<float>(pass), 4, -5));
        seen = frame("post_shadow_moved");
        for (std::size_t i = 0; i < row[pass].size(); ++i) {
            // The points run from z = -0.6 to 0.58 and cross both edges of the shadow near -0.2
            // and 0.2. They are fixed in the world, so both passes look at the same ground.
            const glm::vec3 place{0.3f, 0, -0.6f + 0.02f * static_cast<float>(i)};
            row[pass][i] = brightness(at(seen, *eye, place));
        }
    }
    for (std::size_t i = 0; i < row[0].size(); ++i) EXPECT_NEAR(row[0][i], row[1][i], 30) << i;

    // Without shadows the point behind the post must look like the one beside it, which shows that
    // the dark came from the shadow and not from the shading of the ground.
    light->shadows = ShadowKind::None;
    seen = frame("post_without_shadow");
    EXPECT_TRUE(near(at(seen, *eye, shaded), at(seen, *eye, beside), 6));
}

TEST_F(Surfaces, WaterSkyAndLand) {
    const Ref<Light> light = stage::sun({27, 22, 0});
    Environment& air = environment();
    // The sky is a copy, so the sun direction set on it does not reach the material that others
    // load.
    air.sky = resourceMaterial("BaseMaterials/RealisticSky")->copy();
    // The light's forward is the way its rays travel. The negated vector points toward the sun.
    air.sky->setVector("_SunDir", glm::vec4(-light->object().forward(), 0));
    air.fog = FogKind::ExponentialSquared;
    air.fogDensity = 0.004f;
    air.fogColor = {0.68f, 0.87f, 0.99f};
    const Ref<Material> sand = stage::material("Lumivex/CartoonLit", {0.96f, 0.86f, 0.62f});
    const Ref<Material> water = resourceMaterial("BaseMaterials/AvatarRealisticWater")->copy();
    stage::thing(shapeMesh(Shape::Plane), water, {}, {60, 1, 60});
    const Ref<Object> beach = stage::thing(shapeMesh(Shape::Plane), sand, {0, 1, -12}, {6, 1, 4});
    // A tilt of 10 degrees raises the near end of the beach: at z = -15 it lies at 1 + 3 * tan 10,
    // about 1.5, the height used for the dry point below.
    beach->setRotation(euler(10, 0, 0));
    stage::thing(shapeMesh(Shape::Sphere), stage::material("Lumivex/CartoonLit", {0.55f, 0.8f, 0.45f}),
                 {-9, -0.6f, 14}, {9, 5, 8});
    stage::thing(shapeMesh(Shape::Capsule), stage::material("Lumivex/CartoonLit", {0.95f, 0.4f, 0.35f}),
                 {2.4f, 2.2f, -13}, {1, 1, 1});
    const Ref<Camera> eye = stage::camera({0, 6, -25}, {0, 2.2f, 0});
    eye->fieldOfView = 55;
    const Bitmap seen = frame("water_and_sky");
    const Pixel deep = at(seen, *eye, {6, 0, 30}), dry = at(seen, *eye, {-2, 1.5f, -15}),
                top = seen.at(320, 355), horizon = seen.at(600, 232);
    // Only the balance between red and blue is tested, not exact colours, so the materials may be
    // tuned within these margins.
    EXPECT_GT(deep.b, deep.r + 30);
    EXPECT_GT(dry.r, dry.b + 20);
    EXPECT_GT(top.b, top.r + 40);
    EXPECT_GT(horizon.r, top.r) << "paler toward the horizon";
}

TEST_F(Surfaces, FogBlendsByTheExpectedFraction) {
    Environment& air = environment();
    air.fogColor = {0, 0, 1};
    const Ref<Camera> eye = stage::camera({}, kForward);
    const Ref<Material> red = stage::material("Lumivex/UnlitColor", {1, 0, 0});
    const Ref<Material> glow = stage::material("Lumivex/VfxAdditive", {0, 0.5f, 0});
    stage::thing(shapeMesh(Shape::Quad), red, {-3, 0, 40}, {6, 20, 1});
    stage::thing(shapeMesh(Shape::Quad), glow, {3, 0, 40}, {6, 20, 1});
    // Against a black background, what glows shows its own light and nothing else.
    eye->clear = Clear::Color;
    eye->background = {0, 0, 0, 1};
    // Both quads have their middle at (3 or -3, 0, 40) from a camera at the origin, a distance of
    // about 40.11.
    const float away = std::sqrt(1600.0f + 9.0f);
    struct Case {
        FogKind kind;
        float share;
    };
    // The share is what remains of the surface's colour. Linear fog leaves (70 - 40.11) / 60,
    // about 0.50, and the squared kind exp(-0.8022 * 0.8022), about 0.53.
    for (const Case& c : {Case{FogKind::Off, 1},
                          {FogKind::Linear, (70 - away) / 60},
                          {FogKind::ExponentialSquared, std::exp(-0.02f * away * 0.02f * away)}}) {
        air.fog = c.kind;
        air.fogStart = 10;
        air.fogEnd = 70;
        air.fogDensity = 0.02f;
        const Bitmap seen = frame("fog");
        const Pixel surface = at(seen, *eye, {-3, 0, 40}), light = at(seen, *eye, {3, 0, 40});
        // The surface mixes its red with the blue of the fog, and the two shares add up to 1. The
        // glow starts at half green, hence 127.
        EXPECT_NEAR(surface.r, c.share * 255, 3);
        EXPECT_NEAR(surface.b, (1 - c.share) * 255, 3);
        EXPECT_NEAR(light.g, c.share * 127, 3);
        EXPECT_EQ(light.b, 0) << "what glows fades and takes no colour";
    }
    // The fog of the last case is still on, so pure red means that this queue is left out of it.
    red->setQueue(1999);
    EXPECT_TRUE(near(at(frame("fog"), *eye, {-3, 0, 40}), {255, 0, 0, 255})) << "fog begins at queue 2000";
}

TEST_F(Surfaces, TransparentStackIsSortedFarToNear) {
    const Ref<Camera> eye = stage::camera({0, 0, -4}, {});
    eye->clear = Clear::Color;
    eye->background = {0, 0, 0, 1};
    // The panes are shifted by no more than 0.3 but are 1.6 wide, so all three cover the middle.
    const auto pane = [&](const Color& color, float x, float z) {
        return stage::thing(shapeMesh(Shape::Quad), stage::material("Lumivex/UnlitColor", color),
                            {x, x * 0.4f, z}, {1.6f, 1.6f, 1});
    };
    pane({0, 0, 1, 0.5f}, 0.3f, -1); // the nearest is the oldest
    pane({1, 0, 0, 0.5f}, -0.3f, 1);
    const Ref<Object> middle = pane({0, 1, 0, 0.5f}, 0, 0);
    Bitmap seen = frame("transparent_stack");
    // Each pane halves what lies behind it and adds half of its own colour. From far to near, red
    // 128 becomes 64 and then 32, green 128 becomes 64, and blue stays 128. Drawing in order of
    // creation would give red 64, green 128 and blue 32.
    EXPECT_TRUE(near(at(seen, *eye, {}), {32, 64, 128, 255}));
    // The green pane now comes after blue although it lies behind it, so green stays at 128 and
    // blue drops to 64.
    middle->get<MeshRenderer>()->material()->setQueue(3010);
    seen = frame("transparent_queue");
    EXPECT_TRUE(near(at(seen, *eye, {}), {32, 128, 64, 255})) << "a higher queue goes on top";
}

/// A hard line where smoke cuts the ground, and smoke before the camera, would spoil the picture.
TEST_F(Surfaces, LargeParticlesFadeOutAtTheGroundAndBeforeTheCamera) {
    const Ref<Camera> eye = stage::camera({0, 1, -6}, {0, 1, 0});
    eye->clear = Clear::Color;
    eye->background = {0, 0, 0, 1};
    // The ground has a collider but no renderer. The picture therefore shows the smoke alone on
    // black, and the fade has only the collider to go by.
    const Ref<Object> ground = Object::create("ground");
    ground->add<MeshCollider>(shapeMesh(Shape::Plane).get());
    const Ref<Material> smoke = stage::material("Lumivex/VfxAdditive", {});
    smoke->setMainTexture(Texture::create(Bitmap(4, 4, {255, 255, 255, 255})));
    const auto puff = [&](const glm::vec3& position, float size) {
        ParticleSettings settings;
        settings.bursts = {{0, 1}};
        settings.size = size;
        const auto system = Object::create("puff")->add<ParticleSystem>(settings, smoke.get());
        // The position is set before play, and the short simulation brings the particle into being
        // before the first picture.
        system->object().setPosition(position);
        system->play();
        system->simulate(0.02f);
        return system;
    };
    // Both puffs reach below the ground: the large one spans 2 around height 0.5, the small one
    // 0.4 around 0.15. At height 0.05 the large one must have faded and the small one must not.
    const auto large = puff({0, 0.5f, 0}, 2), small = puff({2, 0.15f, 0}, 0.4f);
    Bitmap seen = frame("particles_on_ground");
    EXPECT_GT(brightness(at(seen, *eye, {0, 1, 0})), 200);
    EXPECT_LT(brightness(at(seen, *eye, {0, 0.05f, 0})), 60);
    EXPECT_GT(brightness(at(seen, *eye, {2, 0.05f, 0})), 200) << "small ones stay whole";

    // Brings the large puff to 0.6 before the camera, closer than its own radius of 1. It would
    // fill the view if it did not fade.
    large->object().setPosition({0, 1, -5.4f});
    seen = frame("particle_before_camera");
    EXPECT_LT(brightness(at(seen, *eye, {0, 1, 0})), 10);
}

TEST_F(Surfaces, OverridesShowOnOneRendererOnly) {
    const Ref<Camera> eye = stage::camera({0, 0, -4}, {});
    const Ref<Texture> green = Texture::create(Bitmap(4, 4, {0, 255, 0, 255}));
    const Ref<Material> shared = stage::material("Lumivex/UnlitTexture", {});
    const Ref<Object> left = stage::thing(shapeMesh(Shape::Quad), shared, {-1, 0, 0}),
                      right = stage::thing(shapeMesh(Shape::Quad), shared, {1, 0, 0});
    // Overrides belong to the renderer, so the material that both quads use stays as it is.
    PropertyOverrides& own = left->get<MeshRenderer>()->overrides();
    own.setTexture("_MainTex", green);
    own.setColor("_Color", {1, 0.5f, 1});
    Bitmap seen = frame("overrides");
    // The texture is multiplied by the colour: green 255 * 0.5 is 128.
    EXPECT_TRUE(near(at(seen, *eye, {-1, 0, 0}), {0, 128, 0, 255}));
    EXPECT_TRUE(near(at(seen, *eye, {1, 0, 0}), {255, 255, 255, 255})) << "a missing texture is white";
    // Without its overrides the left quad falls back to the shared material and so shows what is
    // set on that next.
    own.clear();
    shared->setMainTexture(green);
    // Gives the right quad a material of its own. It has taken over the green texture set just
    // before, and green times (1, 0, 1) is black; with no texture it would be magenta.
    right->get<MeshRenderer>()->ownMaterial()->setMainColor({1, 0, 1});
    seen = frame("overrides_cleared");
    EXPECT_TRUE(near(at(seen, *eye, {-1, 0, 0}), {0, 255, 0, 255})) << "a shared change shows on all";
    EXPECT_TRUE(near(at(seen, *eye, {1, 0, 0}), {0, 0, 0, 255}));
    // The material still refers to the texture when it is destroyed, and the next picture must
    // treat it like a missing one.
    destroyNow(green.get());
    EXPECT_TRUE(near(at(frame("overrides"), *eye, {-1, 0, 0}), {255, 255, 255, 255}))
        << "a destroyed one too";
}

TEST_F(Surfaces, ACopyChangesAloneFromFrameToFrame) {
    const Ref<Camera> eye = stage::camera({0, 0, -4}, {});
    const Ref<Material> first = stage::material("Lumivex/CartoonLit", {});
    const Ref<Material> copy = first->copy();
    // The copy was made before this change, so both materials have to be set.
    for (Material* material : {first.get(), copy.get()}) material->setColor("_EmissionColor", {1, 1, 1});
    stage::thing(shapeMesh(Shape::Quad), first, {-1, 0, 0});
    stage::thing(shapeMesh(Shape::Quad), copy, {1, 0, 0});
    // Draws a new frame at each call, so a value kept from an earlier frame would show up as a
    // wrong answer.
    const auto bright = [&] {
        const Bitmap seen = frame("copies");
        return std::pair(brightness(at(seen, *eye, {-1, 0, 0})) > 128,
                         brightness(at(seen, *eye, {1, 0, 0})) > 128);
    };
    EXPECT_EQ(bright(), std::pair(false, false));
    // The emission colour has no effect until the keyword is on, and turning it on for the copy
    // must leave the first material dark.
    copy->setKeyword("_EMISSION", true);
    EXPECT_EQ(bright(), std::pair(false, true));
    // The keyword stays on here. Black as the emission colour is enough to end the glow, and it
    // must not reach the first material, which lights up white below.
    copy->setColor("_EmissionColor", {0, 0, 0});
    EXPECT_EQ(bright(), std::pair(false, false));
    first->setKeyword("_EMISSION", true);
    EXPECT_EQ(bright(), std::pair(true, false));
}

} // namespace
