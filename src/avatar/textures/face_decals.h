#pragma once

#include "content/catalogs/avatar_card.h"
#include "engine/texture.h"

#include <functional>
#include <optional>
#include <string_view>

/// The face is drawn with decals: each eye, mouth and nose texture is a grid of frames, and the face animator
/// shows one of them.
namespace lumivex {

/// Columns count from the left, rows from the top.
struct FaceGrid {
    int Columns = 1, Rows = 1;
};
inline constexpr FaceGrid kEyeGrid{4, 4}, kMouthGrid{2, 4}, kNoseGrid{1, 1};

/// "eye", "mouth" or "nose", with the card and its edits as part of the texture's key.
struct FacePartArt {
    std::string_view SubFolder;
    const AvatarPartSpec& Spec;
    FaceGrid Grid;
    int CardSid = 0;
    std::int64_t Revision = 0;
};
/// Cuts frames out of one part's art, which is loaded and tinted only once for all uncached frames.
class FaceDecalSheet {
public:
    explicit FaceDecalSheet(const FacePartArt& art) : _art(art) {}
    /// One tinted frame with a transparent border. The first frame is substituted for an empty one; null
    /// without art.
    eng::Ref<eng::Texture> BuildFaceDecalFrameTexture(int column = 0, int row = 0);

private:
    const eng::Bitmap& Grid();

    FacePartArt _art;
    std::optional<eng::Bitmap> _grid;
};

/// Adjusts noses from cards and editors to fit the nose mesh.
AvatarPartSpec NormalizeNoseSpec(const AvatarPartSpec& source);

/// Shifts a frame vertically to align it with the reference. Returns the frame itself if the offset is under
/// two pixels.
eng::Ref<eng::Texture> AlignDecalFrameVerticallyToReference(eng::Texture* frame, eng::Texture* referenceFrame,
                                                            std::string_view cacheKey);

/// Maps the decal mesh's stored UVs to UVs on a frame.
std::function<glm::vec2(const glm::vec2&)> MakeFaceUvTransform(const glm::vec2& offset, float rotRad,
                                                               const glm::vec2& scale, bool mirrorHorizontal,
                                                               const FaceGrid& grid);

} // namespace lumivex
