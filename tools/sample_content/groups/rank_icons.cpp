/*
 * Paints the small pictures that stand for rank in lists and puts them into the package.
 * MakeRankIcons is the entry point: it calls one painter for each picture and stores the returned
 * bitmap under a fixed path. Badges are composed from Figure shapes through Drawing, with the
 * badge number as the sole input. The other pictures are lists of layers for Icon, each a colour
 * with a function that gives the signed distance of a point from a shape, negative inside.
 */
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/drawing.h"
#include "tools/sample_content/paint/icon.h"
#include "tools/sample_content/paint/symbols.h"

#include "engine/space.h"

#include <fmt/format.h>

#include <array>
#include <cmath>

namespace sample {

namespace {

using eng::Color;
using glm::vec2;

constexpr Color kGold{1, 0.78f, 0.24f}, kSilver{0.80f, 0.87f, 0.95f}, kBronze{0.88f, 0.56f, 0.32f},
    kWhite{1, 1, 1};

/// Each badge has its own rim, field and emblem. Those that the shop sells are called stars: 1, 8 and 12.
eng::Bitmap BadgeImage(int number) {
    using namespace figure;
    const std::array outlines{Disc(0, 0, 0.86f), Shield(0.9f), Star(0, 0, 0.94f, 0.78f, 8),
                              Box(0, 0, 0.66f, 0.66f, 0.16f).Turned(45)};
    const std::array emblems{Flame(0.5f),
                             Star(0, 0, 0.52f, 0.23f),
                             Dagger(-40).Scaled(0.6f) | Dagger(40).Scaled(0.6f),
                             Wings(3).Scaled(0.55f),
                             Line({{-0.32f, 0}, {0, 0.3f}, {0.32f, 0}}, 0.08f) |
                                 Line({{-0.32f, -0.32f}, {0, -0.02f}, {0.32f, -0.32f}}, 0.08f),
                             Star(0, 0, 0.46f, 0.16f).Grown(0.07f),
                             Crown(0.5f)};
    constexpr std::array kFields{ink::kRed,  ink::kBlue, ink::kGreen, ink::kViolet,
                                 ink::kWood, ink::kTeal, ink::kSlate};
    // The rim changes with every fifth number: 1 to 4 are steel, 5 to 9 gold, 10 to 14 bronze,
    // then steel again.
    constexpr std::array kRims{ink::kSteel, ink::kGold, kBronze};
    // Picks by remainder, so the number must not be negative. Fields and emblems both have seven
    // entries and therefore keep their pairing. Badge 12 gets outline 12 % 4 = 0, the disc, and
    // emblem and field 12 % 7 = 5, a star on teal.
    const auto of = [number](const auto& choices) { return choices[number % choices.size()]; };
    const Figure body = of(outlines);
    // The field is the outline shrunk by 0.17, which leaves the rim showing around it.
    return Drawing()
        .Solid(kRims[number / 5 % kRims.size()], body)
        .Lit(of(kFields), body.Grown(-0.17f))
        .Solid(number % 2 ? ink::kWhite : ink::kGold, of(emblems))
        .Finish();
}

eng::Bitmap Medal(const Color& metal, int place) {
    return Icon({{{0.90f, 0.25f, 0.30f},
                  [](vec2 p) {
                      // Taking the absolute value of x mirrors the stroke, so one call draws both
                      // ribbon tails.
                      return flat::Stroke({std::fabs(p.x), p.y}, {0.12f, 0.1f}, {0.42f, 0.80f}, 0.15f);
                  }},
                 {metal,
                  [](vec2 p) {
                      return flat::Disc(p, {0, -0.25f}, 0.6f);
                  }},
                 {metal.scaled(0.78f),
                  [](vec2 p) {
                      return flat::Disc(p, {0, -0.25f}, 0.45f);
                  }},
                 {kWhite, [=](vec2 p) {
                      // Starts far outside any shape, so that the first bar always replaces it.
                      float bars = 1e9f;
                      for (int i = 0; i < place; ++i) {
                          // Centres the row of bars: for place 3 they stand at -0.2, 0 and 0.2,
                          // for place 2 at -0.1 and 0.1.
                          const float x =
                              0.2f * (static_cast<float>(i) - 0.5f * static_cast<float>(place - 1));
                          bars = std::min(bars, flat::Box(p, {x, -0.25f}, {0.062f, 0.27f}, 0.03f));
                      }
                      return bars;
                  }}});
}

eng::Bitmap Paw() {
    return Icon({{{1, 0.72f, 0.34f}, [](vec2 p) {
                      // The toes are measured in mirrored coordinates, so two ovals make four
                      // toes.
                      const vec2 m(std::fabs(p.x), p.y);
                      return std::min({flat::Oval(p, {0, -0.3f}, {0.44f, 0.36f}),
                                       flat::Oval(m, {0.21f, 0.42f}, {0.17f, 0.23f}),
                                       flat::Oval(m, {0.60f, 0.12f}, {0.15f, 0.21f})});
                  }}});
}

eng::Bitmap Loudspeaker() {
    return Icon(
        {{kGold,
          [](vec2 p) {
              return std::min(
                  flat::Outline(p, {{-0.5f, -0.2f}, {0.34f, -0.62f}, {0.34f, 0.62f}, {-0.5f, 0.2f}}, 0.04f),
                  flat::Box(p, {-0.6f, 0}, {0.2f, 0.26f}, 0.1f));
          }},
         {{0.95f, 0.42f, 0.24f},
          [](vec2 p) {
              return flat::Box(p, {0.38f, 0}, {0.1f, 0.7f}, 0.09f);
          }},
         {kBronze,
          [](vec2 p) {
              return flat::Stroke(p, {-0.42f, -0.34f}, {-0.3f, -0.68f}, 0.1f);
          }},
         {kWhite, [](vec2 p) {
              // A ring of radius 0.36, cut off left of x = 0.62, leaves just the arc of a sound
              // wave.
              return std::max(std::fabs(flat::Disc(p, {0.42f, 0}, 0.36f)) - 0.055f, 0.62f - p.x);
          }}});
}

/// A crown, for paying subscribers.
eng::Bitmap Crown() {
    return Icon({{kGold,
                  [](vec2 p) {
                      const vec2 m(std::fabs(p.x), p.y);
                      // A zigzag for the upper edge: height 0.06 at x = 0, 0.56 at 0.34 and 0.06
                      // again at 0.68.
                      const float points =
                          0.06f + 0.5f * std::fabs(eng::repeat(m.x / 0.68f + 0.5f, 1) * 2 - 1);
                      // The zigzag has a slope of about 1.47, so the vertical gap overstates the
                      // distance to the edge; the factor 0.6 roughly corrects that.
                      return std::max({(p.y - points) * 0.6f, -0.5f - p.y, m.x - 0.72f - 0.16f * p.y});
                  }},
                 {{0.93f, 0.27f, 0.34f},
                  [](vec2 p) {
                      return flat::Box(p, {0, -0.42f}, {0.66f, 0.12f}, 0.05f);
                  }},
                 {kWhite, [](vec2 p) {
                      // Folding x twice turns one disc into four, at 0.12 and 0.32 on either side.
                      return flat::Disc({std::fabs(std::fabs(p.x) - 0.22f), p.y}, {0.1f, -0.42f}, 0.06f);
                  }}});
}

} // namespace

/// Images of badges, medals and the like in lists.
void MakeRankIcons(Package& package) {
    for (int number = 1; number <= 37; ++number)
        package.Image(fmt::format("ui/skinf/lobby/badge{:02}.tga", number), BadgeImage(number));
    package.Image("ui/skinf/lobby/loudspeaker_gold.tga", Loudspeaker());
    package.Image("ui/skinf/skin_pet_icon01.tga", Paw());
    package.Image("ui/skinf/skin_rank_1st.tga", Medal(kGold, 1));
    package.Image("ui/skinf/skin_rank_2nd.tga", Medal(kSilver, 2));
    package.Image("ui/skinf/skin_rank_3rd.tga", Medal(kBronze, 3));
    package.Image("ui/skinf/skin_vip_temp.tga", Crown());
}

} // namespace sample
