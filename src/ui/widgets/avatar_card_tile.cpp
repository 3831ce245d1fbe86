/*
 * Assembles an avatar card from layers inside a box of fixed aspect: frame, portrait, then
 * optional badge and state pill. The portrait is the costly part, so it is either shown at once or
 * left to a `PendingPortrait` component, which asks again on each update until its turn comes.
 * Both ways go through `TryShowPortrait`, whose static frame number limits rendering across all
 * tiles together.
 */
#include "ui/widgets/avatar_card_tile.h"

#include "avatar/card_portraits.h"
#include "engine/clock.h"
#include "engine/ui_layout.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/widget_factory.h"

#include <fmt/format.h>

#include <string>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

constexpr float kCardAspect = 208.0f / 326.0f;
constexpr int kFirstHeroGrade = 4;
constexpr int kPriceWithoutCard = 99;
// Shared by the badge image and its number, so the two stay aligned.
constexpr Anchors kBadgeArea{0.275f, 0.068f, 0.725f, 0.196f};

/// The hero variant falls back to the plain art.
Ref<Sprite> CardArt(bool isHero, std::string_view heroPath, std::string_view plainPath) {
    return isHero ? ArchiveSprite({heroPath, plainPath}) : ArchiveSprite({plainPath});
}

// The placeholder colour applies only without a sprite, where it makes the bare image visible.
Ref<Image> AddLayer(std::string_view name, Object* box, Sprite* sprite, const Color& placeholder,
                    const Anchors& at) {
    const Ref<Image> image = CreateImage(name, box, sprite ? Color{} : placeholder);
    image->setSprite(sprite);
    image->setKeepsAspect(true);
    image->setTouchTarget(false);
    SetAnchors(image, at);
    return image;
}

/// Shows the portrait, unless that would take the second render of this frame: a page of new cards would
/// stall the frame that opens it.
bool TryShowPortrait(Image& image, const AvatarCardDefinition& card, bool applyCustomOverrides) {
    constexpr std::string_view kPose = "victory";
    static int frameOfLastRender = -1;
    // A cached portrait skips the second test and so doesn't use up the frame's turn. `exchange`
    // stores the current frame and returns the earlier one: in frame 120 the first uncached card
    // sees an older number and renders, and the next sees 120 and has to wait.
    if (!IsAvatarCardPortraitCached(card, applyCustomOverrides, kPose) &&
        std::exchange(frameOfLastRender, frameNumber()) == frameNumber())
        return false;
    if (const Ref<Sprite> portrait = RenderAvatarCardPortraitSprite(&card, applyCustomOverrides, kPose)) {
        image.setSprite(portrait);
        image.setColor({});
    }
    // True means that the attempt is finished, not that it succeeded: if rendering gave null, the
    // placeholder stays and nobody tries again.
    return true;
}

/// Fills its object's image in a later frame. It keeps a copy of the card, which may be deleted meanwhile.
class PendingPortrait final : public Component {
public:
    PendingPortrait(AvatarCardDefinition card, bool applyCustomOverrides)
        : _card(std::move(card)), _applyCustomOverrides(applyCustomOverrides) {}

    void update() override {
        // The image is dereferenced unchecked, so add this component only to an object that has
        // one.
        if (TryShowPortrait(*object().get<Image>(), _card, _applyCustomOverrides)) destroy(this);
    }

private:
    AvatarCardDefinition _card;
    bool _applyCustomOverrides;
};

void AddStatePill(Object* box, const AvatarCardDefinition* card, const AvatarCardTileStyle& style) {
    // The price is the default; being equipped takes precedence over being owned, whatever
    // `IsOwned` says.
    std::string text = fmt::format("{} LX", card ? card->Price : kPriceWithoutCard);
    Color fill{0.62f, 0.42f, 0.06f, 0.94f};
    if (style.IsEquipped) {
        text = "ĐANG DÙNG";
        fill = {0.10f, 0.56f, 0.28f, 0.92f};
    } else if (style.IsOwned) {
        text = "ĐÃ SỞ HỮU";
        fill = {0.16f, 0.40f, 0.72f, 0.92f};
    }
    const Ref<Image> pill = CreateImage("StatePill", box, fill);
    pill->setTouchTarget(false);
    SetAnchors(pill, {0.14f, 0.19f, 0.86f, 0.30f});
    AddLabel("StateTxt", &pill->object(), text, {.Size = 8});
}

} // namespace

Ref<Object> CreateAuthenticAvatarCardWidget(std::string_view name, Object* parent,
                                            const AvatarCardDefinition* card,
                                            const AvatarCardTileStyle& style) {
    const Ref<Object> root = CreateFullscreenPanel(name, parent);
    SetAnchors(root, style.At);
    // All layers go into this box rather than the root, so their fractions refer to the card
    // itself and hold for an area of any shape.
    const Ref<Object> box = CreateFullscreenPanel("CardAspectBox", root);
    box->add<AspectFitter>(AspectFitter::Mode::FitInParent, kCardAspect);

    const bool isHero = card && card->Grade >= kFirstHeroGrade;
    const Ref<Sprite> frame =
        CardArt(isHero, "ui/skinf/skin_avatarcard_hero.tga", "ui/skinf/skin_avatarcard.tga");
    AddLayer("CardFrameBg", box, frame, {0.90f, 0.95f, 1, 0.98f}, {});
    // An outline and a caption stand in for missing frame art.
    if (!frame) {
        AddOutline(box, {0.45f, 0.90f, 1, 0.95f}, 2);
        AddLabel("CardTag", box, "Card",
                 {.At = {0.14f, 0.85f, 0.86f, 0.97f}, .Size = 10, .Font = FontStyle::BoldItalic});
    }

    const Ref<Image> portrait = AddLayer("CardPortrait3D", box, nullptr, {0.18f, 0.25f, 0.36f, 0.35f},
                                         {0.138f, 0.132f, 0.868f, 0.832f});
    // The waiting component goes on the portrait's own object, where it finds the image to fill.
    if (card && !TryShowPortrait(*portrait, *card, style.ApplyCustomOverrides))
        portrait->object().add<PendingPortrait>(*card, style.ApplyCustomOverrides);
    if (style.LevelBadge > 0) {
        AddLayer(
            "CardLvBadge", box,
            CardArt(isHero, "ui/skinf/skin_avatarcard_level_hero.tga", "ui/skinf/skin_avatarcard_level.tga"),
            {0.08f, 0.44f, 0.72f, 0.95f}, kBadgeArea);
        AddLabel("LvNum", box, std::to_string(style.LevelBadge), {.At = kBadgeArea, .Size = 11});
    }
    if (style.ShowPricePill) AddStatePill(box, card, style);
    return root;
}

} // namespace lumivex
