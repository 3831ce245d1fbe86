#pragma once

#include "ui/widgets/widget_factory.h"

/// Button styles and the input field. Where one has a label, it is returned through `label`.
namespace lumivex {

class LumivexDataManager;

/// Glass in the theme that suits the two colours.
eng::Ref<eng::Button> CreateGlossyButton(std::string_view name, eng::Object* parent,
                                         const eng::Color& background, const eng::Color& border,
                                         eng::Ref<eng::Text>& label, std::string_view text, int fontSize);
eng::Ref<eng::Button> CreateV508EmeraldActionButton(std::string_view name, eng::Object* parent,
                                                    std::string_view text, int fontSize,
                                                    eng::Ref<eng::Text>& label, bool warmBronzeTint = false);
eng::Ref<eng::Button> CreatePcCrimsonButton(std::string_view name, eng::Object* parent,
                                            LumivexDataManager* dm, std::string_view text, int fontSize,
                                            bool dimmed = false);
/// 0 ordinary, 1 lit, 2 red.
eng::Ref<eng::Button> CreateFrostedMovementButton(std::string_view name, eng::Object* parent, int state,
                                                  eng::Ref<eng::Text>& label, std::string_view text,
                                                  int fontSize);
/// Has a fixed size; x and y are measured from the lower right corner of the parent. Without `iconKind` the
/// label is centred.
eng::Ref<eng::Button> CreateHudRoundBtn(std::string_view name, eng::Object* parent, float x, float y,
                                        float size, const eng::Color& background, std::string_view text,
                                        std::string_view iconKind = {});
eng::Ref<eng::InputField> CreateLuxuryInput(std::string_view name, eng::Object* parent,
                                            std::string_view placeholder, std::string_view initial,
                                            bool isPassword = false);
bool ReturnWentDown();
/// Return presses the button, unless the field is blank.
void PressOnReturn(const eng::Ref<eng::InputField>& field, const eng::Ref<eng::Button>& button);
/// The same for a chat in a dialog, where the player goes on typing. A panel of the lobby would not be
/// rebuilt meanwhile.
void SendOnReturn(const eng::Ref<eng::InputField>& field, const eng::Ref<eng::Button>& button);

/// Puts an icon on a button, above its label or, up to `leftIconRightX`, beside it. An existing icon is
/// reused. Null without a button or an image.
eng::Ref<eng::Image> AttachAuthenticButtonIcon(const eng::Button* button, eng::Text* label, eng::Sprite* icon,
                                               bool verticalStack, float leftIconRightX = 0.28f);

} // namespace lumivex
