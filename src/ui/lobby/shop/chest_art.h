#pragma once

#include "engine/text.h"
#include "ui/widgets/builders.h"

#include <algorithm>
#include <string_view>
#include <vector>

/// What the shop's chest cards, the chest machine and its popups draw alike.
namespace lumivex {

/// 0 beyond the list.
inline int CountAt(const std::vector<int>& counts, int chestIndex) {
    return chestIndex >= 0 && chestIndex < std::ssize(counts) ? counts[chestIndex] : 0;
}

/// The tile behind a reward. Without its art it is a dark card with an outline in the rarity colour.
inline eng::Ref<eng::Image> AddGradeCell(std::string_view name, eng::Object& parent, int grade,
                                         const Anchors& at) {
    const auto art =
        ArchiveSprite({eng::format("ui/skinf/skin_common_weapon_bg0{0}.tga", std::clamp(grade, 1, 5))});
    if (!art)
        return AddCard(name, &parent,
                       {.At = at,
                        .Fill = {0.11f, 0.13f, 0.2f, 0.96f},
                        .Outline = ResolveGradeColor(grade),
                        .Thickness = 1.8f});
    const auto cell = AddCard(name, &parent, {.At = at, .Fill = {}});
    cell->setSprite(art);
    return cell;
}

} // namespace lumivex
