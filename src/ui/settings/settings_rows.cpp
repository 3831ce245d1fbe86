/*
 * Builds the rows of a settings list from cards, labels, buttons and sliders. A choice or slider
 * row starts as a card and takes its title at the left and its control at the right, both placed
 * as fractions of the card. Nothing here reads or saves a setting: the current value comes in as
 * an argument and a change goes out through the callback. A slider row updates its own number,
 * while a choice row keeps its old highlight until the caller builds it again.
 */
#include "ui/settings/settings_rows.h"

#include "engine/text.h"
#include "ui/widgets/cell_grid.h"
#include "ui/widgets/list_rows.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <string>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

void AddRowLabel(Object* row, std::string_view title, float right) {
    AddLabel("RowLbl", row, title,
             {.At = {0.025f, 0.08f, right, 0.92f}, .Size = 14, .Align = Align::MiddleLeft, .Fit = {10, 14}});
}

Ref<Object> AddArea(std::string_view name, Object* parent, const Anchors& at) {
    const Ref<Object> area = CreateFullscreenPanel(name, parent);
    SetAnchors(area, at);
    return area;
}

// The touch area is about three times as high as the visible track, so a finger needn't hit the
// thin bar exactly. In a row 48 high it takes 0.64 of the height, about 31, and the track takes
// 0.32 of that, about 10.
Ref<Slider> AddSlider(Object* row) {
    constexpr float kHandleWidth = 18;
    Object* root = &AddTouchArea("Slider", row, {0.575f, 0.18f, 0.965f, 0.82f})->object();
    AddCard("TrackBg", root, {.At = {0, 0.34f, 1, 0.66f}, .Fill = {0.06f, 0.055f, 0.05f, 0.96f}});
    const Ref<Image> fill = AddCard("Fill", AddArea("FillArea", root, {0.01f, 0.34f, 0.99f, 0.66f}),
                                    {.Fill = {0.96f, 0.74f, 0.2f}});
    const Ref<Image> handle = AddCard("Handle", AddArea("HandleSlideArea", root, {0.02f, 0.1f, 0.98f, 0.9f}),
                                      {.Fill = {1, 0.92f, 0.58f}});
    handle->rectangle().setSizeDelta({kHandleWidth, 0});
    const Ref<Slider> slider = root->add<Slider>();
    slider->setParts(&fill->rectangle(), &handle->rectangle());
    return slider;
}

} // namespace

Ref<Object> AddSettingsRowCard(Object* parent, std::string_view rowId, float height) {
    return &AddListCard(rowId, parent, height,
                        {.Fill = {0.155f, 0.136f, 0.116f, 0.94f},
                         .Outline = {0.48f, 0.38f, 0.22f, 0.75f},
                         .Thickness = 1})
                ->object();
}

Ref<Button> BuildOriginalGameSegmentRow(Object* parent, std::string_view rowId, std::string_view title,
                                        const std::vector<std::string_view>& options, int activeIndex,
                                        const std::function<void(int)>& onPick) {
    const Ref<Object> row = AddSettingsRowCard(parent, rowId, 46);
    AddRowLabel(row, title, 0.55f);
    const int count = static_cast<int>(options.size());
    // Two options need less room, so their rail starts at 0.66 and is 0.325 wide; for other counts
    // it is 0.425 wide. Both start to the right of the label, which ends at 0.55.
    const Anchors rail{count == 2 ? 0.66f : 0.56f, 0.13f, 0.985f, 0.87f};
    Ref<Button> first;
    for (int i = 0; i < count; ++i) {
        const std::string name = format("Opt_{0}", i);
        const Anchors at = RailCell(i, count, rail, 0.008f);
        // The handler runs after this function has returned, so it holds its own copies of the
        // callback and the index.
        const auto pick = [onPick, i] {
            PlayUiClick();
            onPick(i);
        };
        // An index outside the options, such as -1, highlights none of them. In a row of two, the
        // second option turns bronze when it is the active one.
        const LabeledButton option =
            i == activeIndex
                ? AddActionButton(name, row, options[i],
                                  {.At = at, .Size = 13, .WarmBronze = count == 2 && i == 1}, pick)
                : AddButton(name, row, options[i],
                            {.At = at, .Fill = kSettingsOptionFill, .Border = ColTextDim}, pick);
        option.Label->setBestFit(9, 13);
        if (i == 0) first = option.Button;
    }
    return first;
}

void BuildSwitchRow(Object* parent, std::string_view rowId, std::string_view title, bool on,
                    const std::function<void(bool)>& onPick) {
    // Option 0 stands for on: with `on` false the highlight sits at index 1, and a tap on the
    // first button reports true.
    BuildOriginalGameSegmentRow(parent, rowId, title, {"Bật", "Tắt"}, on ? 0 : 1,
                                [onPick](int pick) { onPick(pick == 0); });
}

void BuildOriginalGameSliderRow(Object* parent, std::string_view rowId, std::string_view title,
                                SliderRange range, int currentVal, std::function<void(int)> onValueChanged) {
    const Ref<Object> row = AddSettingsRowCard(parent, rowId, 48);
    AddRowLabel(row, title, 0.45f);
    const Ref<Image> badge = AddCard("ValBadge", row,
                                     {.At = {0.465f, 0.18f, 0.545f, 0.82f},
                                      .Fill = {0.09f, 0.08f, 0.07f, 0.96f},
                                      .Outline = ColGold,
                                      .Thickness = 1.2f});
    const Ref<Text> shown =
        AddLabel("ValTxt", &badge->object(), std::to_string(currentVal), {.Size = 14, .Ink = InkGold});
    const Ref<Slider> slider = AddSlider(row);
    slider->setRange(static_cast<float>(range.Min), static_cast<float>(range.Max), true);
    // The value is set before the handler is attached below, so the starting value can't reach the
    // callback and be saved as a change.
    slider->setValue(static_cast<float>(currentVal));
    slider->changed.add([shown, report = std::move(onValueChanged)](float value) {
        const int whole = roundEven(value);
        shown->setText(std::to_string(whole));
        report(whole);
    });
}

void AddSectionHeader(Object* parent, std::string_view title) {
    AddLabel("Title", AddListPanel("SecHdr_" + std::string(title), parent, 30), title,
             {.At = {0.005f, 0, 1, 1},
              .Size = 15,
              .Ink = InkGold,
              .Align = Align::LowerLeft,
              .Font = FontStyle::BoldItalic});
}

} // namespace lumivex
