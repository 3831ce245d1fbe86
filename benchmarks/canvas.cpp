/*
 * Measures the canvas without drawing: a HUD in which a few labels change each frame, and a panel
 * that is torn down and built again. Both fill a canvas with the same kind of widget and push it
 * through layout; the steady case goes on to assemble the draw calls. It also warms up first and
 * then fails if its frames allocate more than a small allowance for the benchmark library.
 */
#include "benchmarks/allocations.h"
#include "benchmarks/target.h"
#include "engine/canvas/access.h"
#include "engine/canvas/render_data.h"
#include "engine/platform.h"
#include "engine/scene/frame_hooks.h"
#include "engine/scene/scene.h"
#include "engine/ui_layout.h"
#include "engine/ui_mesh.h"
#include "engine/ui_widgets.h"
#include "tests/support/temp_folder.h"
#include "ui/sprites/sprite_kit.h"
#include "ui/widgets/widget_factory.h"

#include <fmt/format.h>

#include <array>

namespace {

using namespace eng;
using namespace lumivex;

const Target steady{"CanvasSteady/widgets:600/changing:20", 8};
const Target rebuild{"PanelRebuild/widgets:300", 100};

void start() {
    StartOptions options;
    options.offscreen = true;
    // Static, so one temporary data folder serves every start in this program run.
    static const TempFolder data;
    options.dataFolder = data.path();
    options.packageFolder = LUMIVEX_PACKAGE;
    startPlatform(options);
}

Ref<Canvas> makeCanvas() {
    start();
    const Ref<Canvas> canvas = Object::create("Canvas")->add<Canvas>();
    canvas->setReference({1366, 768}, 0.5f);
    return canvas;
}

/// An image with a label in the game's style, as most widgets are; every sixth is a button.
Ref<Text> widget(int index, Object* parent) {
    const Ref<Image> image = CreateImage("Widget", parent, {0.2f, 0.4f, 0.6f, 1});
    ApplyChibiCard(image);
    // Thirty widgets to a row, placed by integer division. Index 65 is column 5 of row 2, so it
    // lies at (5 * 42 - 600, 2 * 30 - 300) = (-390, -240).
    image->rectangle().setAnchoredPosition({index % 30 * 42 - 600, index / 30 * 30 - 300});
    image->rectangle().setSizeDelta({40, 26});
    if (index % 6 == 0) image->object().add<Button>();
    const Ref<Text> text = CreateText("Text", &image->object(), fmt::format("{}", index), 14, FontStyle::Bold,
                                      kWhite, Align::MiddleCenter);
    StretchFill(&text->rectangle());
    return text;
}

/// A frame of a HUD, from layout to the finished list of draw calls. Drawing is excluded: software rendering
/// would dominate the measurement.
void CanvasSteady(benchmark::State& state) {
    const Ref<Canvas> canvas = makeCanvas();
    std::vector<Ref<Text>> texts;
    const auto widgets = static_cast<int>(state.range(0));
    // Each call makes an image and a label, which count as two widgets: 600 widgets are 300 calls.
    for (int i = 0; i < widgets / 2; ++i) texts.push_back(widget(i, &canvas->object()));
    runFrame();
    static constexpr std::array<const char*, 3> kShown{"29", "30", "100"};
    const auto changing = static_cast<std::size_t>(state.range(1));
    std::size_t frame = 0;
    const auto step = [&] {
        // The counter rises once per label, by 20 in a step. As 20 isn't a multiple of 3, a label
        // gets another text each time: the first shows "30", then "29", then "100". The highest
        // index, 19 * 7 = 133, must stay below the number of labels.
        for (std::size_t i = 0; i < changing; ++i) texts[i * 7]->setText(kShown[++frame % kShown.size()]);
        // Moves the first widget's image. With 20 changing labels its x runs through 20, 40, 60,
        // 80 and 0.
        texts[0]->object().parent()->rectangle()->setAnchoredPosition({static_cast<float>(frame % 100), 0});
        // Calls the layout hook directly instead of running a frame, so that other work of a frame
        // stays out.
        detail::frameHooks().layoutCanvases();
        canvas::Access::renderData(*canvas)->assemble(*canvas, kAllLayers);
    };
    for (int i = 0; i < 200; ++i) step(); // fills the glyph atlas and the reused lists
    const long before = allocations();
    for (auto _ : state) step();
    // At 10,000 iterations up to 108 allocations are let through, far fewer than one per frame.
    const long during = allocations() - before;
    state.counters["allocations"] = static_cast<double>(during);
    // The benchmark library's timer allocates a few times.
    if (during > 8 + static_cast<long>(state.iterations()) / 100)
        state.SkipWithError("a steady frame allocates");
    clearScene();
}
BENCHMARK(CanvasSteady)->ArgNames({"widgets", "changing"})->Args({600, 20})->Unit(benchmark::kMicrosecond);

// From the second iteration on, the time covers destroying the old panel, creating 150 images with
// their labels, and laying them out.
void PanelRebuild(benchmark::State& state) {
    const Ref<Canvas> canvas = makeCanvas();
    Ref<Object> panel;
    for (auto _ : state) {
        if (panel) destroyNow(panel);
        panel = Object::create("Panel", &canvas->object());
        panel->add<Rectangle>()->stretch();
        for (int i = 0; i < state.range(0) / 2; ++i) widget(i, panel);
        // Without this the layout would wait for a frame, and no frame runs in this loop.
        forceLayout();
        detail::freeDestroyed(); // as at the end of every frame
    }
    clearScene();
}
BENCHMARK(PanelRebuild)->ArgNames({"widgets"})->Args({300})->Unit(benchmark::kMicrosecond);

} // namespace
