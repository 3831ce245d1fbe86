#pragma once

#include "engine/render.h"
#include "engine/ui.h"

#include <string_view>
#include <vector>

namespace lumivex {

/// The animated sky behind the menus: a painted plate, and over it rays, clouds, emblems and sparkles, or
/// snow in the Christmas season. It has a canvas and a layer of its own, so that the hero can stand between
/// it and the screens.
class ChibiDynamicBackdropController final : public eng::Component {
public:
    /// Null before startup and after shutdown.
    static ChibiDynamicBackdropController* Instance();

    /// Builds the backdrop once. Does nothing if another instance exists.
    void EnsureInitialized();
    /// 0 login, 1 character select, 2 lobby.
    void SetBackdropScene(bool visible, int sceneMode);
    void SetMode(bool visible, bool isLoginOrChar) { SetBackdropScene(visible, isLoginOrChar ? 0 : 2); }
    void SetChristmasTheme(bool enabled);
    /// Called automatically each frame, with real time.
    void StepAnimation(float dt);

    /// Whether anything is visible; the battle checks this before letting a camera draw it.
    bool IsBackdropActive() const;
    bool IsChristmasThemeActive() const { return _christmasTheme; }
    eng::Ref<eng::Texture> ActivePlateTexture() const;
    int ActiveCloudCount() const { return static_cast<int>(_clouds.size()); }
    int ActiveStarCount() const { return static_cast<int>(_stars.size()); }

    void update() override;

private:
    struct CloudItem {
        eng::Ref<eng::Image> Img;
        float Speed, BaseY, Phase;
    };
    struct FloatItem {
        eng::Ref<eng::Rectangle> Rect;
        glm::vec2 BasePos;
        float AmpY, Speed, RotAmp, Phase;
    };
    struct StarSparkle {
        eng::Ref<eng::Image> Img;
        float DriftSpeed, PulseSpeed, Phase;
    };
    using Plate = eng::Ref<eng::Texture>;

    void BuildCanvas();
    void BuildSky();
    void BuildFloats();
    void BuildStars();
    void BindCamera();
    /// The scene's image, which is loaded when the scene first shows it. Only one is kept, since a plate is
    /// larger than all other images of a screen.
    Plate PlateOf(int scene);
    void FitPlate();
    void CropPlate(const eng::Texture& plate);
    bool Snows() const { return _christmasTheme && _sceneMode != 1; }
    void StepStar(StarSparkle& star, float dt) const;

    eng::Ref<eng::Canvas> _bgCanvas;
    eng::Ref<eng::RawImage> _bgPlate;
    std::string_view _plateName; ///< of the plate that is shown
    eng::Ref<eng::Rectangle> _sunburstRect;
    eng::Ref<eng::Object> _washGo;
    std::vector<CloudItem> _clouds;
    std::vector<FloatItem> _floats;
    std::vector<StarSparkle> _stars;
    float _time = 0;
    bool _visible = true;
    int _sceneMode = 0;
    bool _christmasTheme = true;
};

} // namespace lumivex
