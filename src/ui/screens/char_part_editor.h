#pragma once

#include "content/catalogs/card_catalog.h"

#include <string>
#include <string_view>

namespace eng {
class Object;
}

namespace lumivex {

class ClassChoice;

/// The value that the creation form shows for a part: "Tóc #2/9", "Không đeo".
std::string FriendlyDiyPartLabel(AvatarPart part, std::string_view token, Occupation occ, int gender);

/// The middle of the creation form: eighteen appearance parts in three groups, and their colors. Every edit
/// goes straight into the class's do-it-yourself profile; the selection survives rebuilds and class changes.
class CharPartEditor {
public:
    explicit CharPartEditor(ClassChoice& choice) : _choice(choice) {}

    void Build(eng::Object& panel);
    /// Moves a part to the previous (-1) or next (1) entry of its pool.
    void StepCharCreationPart(AvatarPart part, int delta);

    AvatarPart CharCustomPartType = AvatarPart::Skin;

private:
    bool IsSkinSelected() const { return CharCustomPartType == AvatarPart::Skin; }
    void AddGroupButtons(eng::Object& panel);
    void AddPartRow(eng::Object& panel, int position, AvatarPart part);
    void AddChannelButtons(eng::Object& panel);
    void AddSwatches(eng::Object& panel);
    void ChooseGroup(int group);
    void ApplyColor(const eng::Color& color);

    ClassChoice& _choice;
    int _charDiyCategoryGroup = 0;
    int _charDiyColorChannel = 0;
    AvatarPart _coloredPart = AvatarPart::Skin; ///< whose channel was chosen
};

} // namespace lumivex
