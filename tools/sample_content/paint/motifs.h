#pragma once

#include "tools/sample_content/paint/drawing.h"

/// Small illustrations that are composed into icons and plates.
namespace sample {

/// Paints into a drawing with its own position and scale.
class Stamp {
public:
    using Figure = figure::Figure;

    explicit Stamp(Drawing& drawing, float x = 0, float y = 0, float scale = 1)
        : _drawing(drawing), _origin(x, y), _scale(scale) {}

    /// A stamp inside this one.
    Stamp At(float x, float y, float scale) const {
        return Stamp(_drawing, _origin.x + x * _scale, _origin.y + y * _scale, _scale * scale);
    }

    const Stamp& Flat(const eng::Color& color, const Figure& figure) const;
    const Stamp& Lit(const eng::Color& color, const Figure& figure) const;
    const Stamp& Solid(const eng::Color& color, const Figure& figure) const;
    const Stamp& Glow(const eng::Color& color, const Figure& figure, float reach) const;

private:
    Figure Placed(const Figure& figure) const { return figure.Scaled(_scale).Moved(_origin.x, _origin.y); }

    Drawing& _drawing;
    glm::vec2 _origin;
    float _scale;
};

/// Each is centred on the origin and extends about 1 in every direction.
namespace motif {

void HeroHead(const Stamp& at, const eng::Color& hair);
void ZombieHead(const Stamp& at);
void BossHead(const Stamp& at);
void CrossedBlades(const Stamp& at);
void Target(const Stamp& at);
void Portal(const Stamp& at);
void Chest(const Stamp& at, const eng::Color& body, const eng::Color& bands, bool open);

} // namespace motif

/// Each stands on y = 0 and is about 1 high.
namespace scenery {

void Tree(const Stamp& at, const eng::Color& crown);
void DeadTree(const Stamp& at);
void Palm(const Stamp& at);
void Tombstone(const Stamp& at);
void Pennant(const Stamp& at, const eng::Color& cloth);
void Castle(const Stamp& at, const eng::Color& roofs);
void Pagoda(const Stamp& at);
void Fountain(const Stamp& at);
void FerrisWheel(const Stamp& at);
void Ship(const Stamp& at);
/// The meadow is at y = 0 and spans from -1 to 1; the rock hangs below it.
void Island(const Stamp& at, const eng::Color& meadow, const eng::Color& rock);
void CloudBank(const Stamp& at, const eng::Color& shade);

/// An opaque plate from -1 to 1 in height, with a sky and a sun or moon.
Drawing Sky(int width, int height, const eng::Color& low, const eng::Color& high, glm::vec2 sun,
            const eng::Color& light);
/// Everything below a gently rolling line.
figure::Figure Hills(float height, float swell, float phase);

} // namespace scenery

} // namespace sample
