#pragma once

#include "content/catalogs/card_catalog.h"
#include "ui/palette.h"

#include <string>

/// What the deck, the editor and the checkout of the cards tab share. The draft and the workshop's step are
/// in `LobbyState::Cards`, because the lobby frame ends them.
namespace lumivex {

inline constexpr int kCardsPerDeckPage = 6;

struct CardDeckView {
    int Page = 0;
    int FocusedSid = 0; ///< the card touched last; 0 is none
};

enum class EditorTab { Skin, Head, Clothes, Decals, Trinkets };

struct CardWorkshopSession {
    std::string DraftName = "Avatar Mới";
    int EditingExistingSid = 0; ///< 0 for a new card
    EditorTab MainTab = EditorTab::Head;
    AvatarPart ActivePartType = AvatarPart::Hair;
    int PartPage = 0;
    int ColorChannel = 0;
    bool HeadZoom = true;
    bool PayWithStars = false;
    std::string FocusedAccessoryToken; ///< the part put on last; colours of a multi-layer type go to it
};

inline constexpr eng::Color kCardsRootFill{0.09f, 0.10f, 0.12f, 0.98f};
inline constexpr std::string_view kCreateCardIcon = "ui/skinf/skin_button_icon_createcard.tga",
                                  kWorkshopBackIcon = "ui/skinf/skin_button_icon_back.tga",
                                  kOrnateFrameArt = "ui_v508_avatar_card_active";

} // namespace lumivex
