#pragma once

#include "engine/ui_widgets.h"

#include <functional>
#include <string_view>
#include <vector>

/// The rows that the pages of the settings are made of.
namespace lumivex {

struct SliderRange {
    int Min, Max;
};

/// A label with one button per option. `onPick` is also called for the option that is already chosen. Returns
/// the button of the first option, or none without options.
eng::Ref<eng::Button> BuildOriginalGameSegmentRow(eng::Object* parent, std::string_view rowId,
                                                  std::string_view title,
                                                  const std::vector<std::string_view>& options,
                                                  int activeIndex, const std::function<void(int)>& onPick);
/// A row of "Bật" and "Tắt".
void BuildSwitchRow(eng::Object* parent, std::string_view rowId, std::string_view title, bool on,
                    const std::function<void(bool)>& onPick);
/// A label with a slider of whole numbers and its value. Building it reports no change.
void BuildOriginalGameSliderRow(eng::Object* parent, std::string_view rowId, std::string_view title,
                                SliderRange range, int currentVal, std::function<void(int)> onValueChanged);
void AddSectionHeader(eng::Object* parent, std::string_view title);
/// The background of a row.
eng::Ref<eng::Object> AddSettingsRowCard(eng::Object* parent, std::string_view rowId, float height);

/// Of an option that is not chosen.
inline constexpr eng::Color kSettingsOptionFill{0.2f, 0.18f, 0.16f, 0.96f};

} // namespace lumivex
