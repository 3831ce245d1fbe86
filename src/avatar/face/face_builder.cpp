/*
 * Decides which eyes, mouth and nose a character gets and draws each as a decal on its own skinned
 * face mesh. The player's choice goes before the card's own feature, and a default fills some of
 * the gaps. The resulting spec yields the textures and the placement in UV space, and the first
 * texture goes on the mesh. Renderers and frames are then handed to the animator, which swaps the
 * textures from there on.
 */
#include "avatar/face/face_builder.h"

#include "avatar/art_folder.h"
#include "avatar/cards/custom_appearance.h"
#include "avatar/face/face_animator.h"
#include "avatar/parts/skinned_part.h"
#include "avatar/textures/composited_textures.h"
#include "avatar/textures/face_decals.h"

#include <fmt/format.h>

#include <array>
#include <cmath>

namespace lumivex {

namespace {

using Frames = std::vector<eng::Ref<eng::Texture>>;

// Compares the squared length, so 1e-10 stands for an offset 1e-5 long. A scale of 1.005 does not
// count as a change, one of 1.02 does.
bool Moved(const glm::vec2& offset, float scale) {
    return glm::dot(offset, offset) >= 1e-10f || std::fabs(scale - 1) > 0.01f;
}

AvatarPartSpec DefaultEye() {
    AvatarPartSpec eye = DefaultEyePlacement();
    eye.LeftRot = 0.08f;
    eye.RightRot = -0.08f;
    eye.Name = "guardman_eye";
    eye.ColorCount = 3;
    eye.C1 = {0, 0, 0};
    eye.C2 = {35 / 255.0f, 24 / 255.0f, 18 / 255.0f};
    eye.C3 = {18 / 255.0f, 124 / 255.0f, 205 / 255.0f};
    return eye;
}
AvatarPartSpec DefaultMouth() {
    AvatarPartSpec mouth = DefaultMouthPlacement();
    mouth.Name = "guardman_mouth";
    mouth.ColorCount = 2;
    mouth.C1 = {0.14f, 0.06f, 0.06f};
    mouth.C2 = {0.86f, 0.32f, 0.36f};
    return mouth;
}
AvatarPartSpec DefaultNose() {
    AvatarPartSpec nose = DefaultNosePlacement("huweinan_nose");
    nose.Name = "huweinan_nose";
    nose.ColorCount = 1;
    nose.C1 = {0.36f, 0.21f, 0.16f};
    return nose;
}

class FaceBuilder {
public:
    // The revision is part of the key for aligned mouths and is passed to each decal sheet, so
    // that an edited face is told apart from its earlier state. Edit revision 3 with profile
    // revision 7 gives 3007; pairs stay distinct while the profile's number is between 0 and 999.
    FaceBuilder(eng::Object& root, PdeSkeletonAnimator& skel, const AvatarCardDefinition& card,
                const CustomAvatarDiyProfile* diy, bool hidden)
        : _root(root), _skel(skel), _card(card), _diy(diy), _hidden(hidden), _custom(IsMadeByPlayer(card)),
          _revision(card.EditRevision * std::int64_t{1000} + (diy ? diy->Revision : 0)) {
        const DiyPartChannelConfig* skin = ChosenPart(diy, AvatarPart::Skin);
        const std::string& token = skin ? skin->Token : card.Skin.Name;
        // Such skins have a face painted on them.
        _namedSkin = !token.empty() && !eng::startsWithCaseless(token, "onecolor") &&
                     !eng::startsWithCaseless(token, "twocolor");
    }

    void Run() {
        const AvatarPartSpec eye = Eye(), mouth = Mouth(), nose = Nose();
        Frames eyeFrames, mouthFrames;
        eng::Ref<eng::Renderer> leftEye, rightEye, mouthRenderer;
        if (eye) {
            eyeFrames = EyeFrames(eye);
            leftEye = Draw("l_eye", eyeFrames[0], {0.0024f, 10},
                           MakeFaceUvTransform(eye.LeftOffset, eye.LeftRot, eye.LeftScale, true, kEyeGrid));
            rightEye =
                Draw("r_eye", eyeFrames[0], {0.0024f, 10},
                     MakeFaceUvTransform(eye.RightOffset, eye.RightRot, eye.RightScale, false, kEyeGrid));
        }
        if (mouth) {
            mouthFrames = MouthFrames(mouth);
            mouthRenderer = Draw(
                "mouth", mouthFrames[0], {0.0026f, 11},
                MakeFaceUvTransform(mouth.LeftOffset, mouth.LeftRot, mouth.LeftScale, false, kMouthGrid));
        }
        if (nose)
            Draw("nose", ArtOf("nose", nose, kNoseGrid).BuildFaceDecalFrameTexture(), {0.0029f, 12},
                 MakeFaceUvTransform(nose.LeftOffset, nose.LeftRot, nose.LeftScale, false, kNoseGrid));
        // A nose has a single frame, so on its own it needs no animator.
        if (!leftEye && !rightEye && !mouthRenderer) return;

        // An animator already on the root is reused and its fields are replaced.
        // `InitializeFrames` must come last, because it applies frame 0 through those fields.
        const auto face = _root.getOrAdd<ChibiFaceExpressionAnimator>();
        face->LeftEyeRenderer = leftEye;
        face->RightEyeRenderer = rightEye;
        face->MouthRenderer = mouthRenderer;
        face->EyeFrames = std::move(eyeFrames);
        face->MouthFrames = std::move(mouthFrames);
        face->InitializeFrames();
    }

private:
    /// Decals are offset from each other to avoid z-fighting.
    struct Layer {
        // Both values rise from eyes to mouth to nose, 0.0024 to 0.0029 and 10 to 12, so that
        // depth and render queue agree on the order.
        float pushOut;
        int queueOffset;
    };

    // A chosen eye replaces the card's, but is placed starting from the card's eye, or from the
    // default placement if the card has none. Without a choice, the card's eye is placed anew just
    // when the profile noticeably shifts, scales or turns it.
    AvatarPartSpec Eye() const {
        AvatarPartSpec eye = _card.Eye;
        if (const DiyPartChannelConfig* chosen = ChosenPart(_diy, AvatarPart::Eye)) {
            eye = MakeSpecFromDiy(*chosen);
            PlaceEye(eye, _card.Eye ? _card.Eye : DefaultEyePlacement(), *_diy);
        } else if (eye && _diy &&
                   (Moved(_diy->EyeOffset, _diy->EyeScaleMul) || std::fabs(_diy->EyeRotDeg) > 0.1f)) {
            PlaceEye(eye, _card.Eye, *_diy);
        }
        // `||` binds tighter than `?:`. An empty eye is therefore returned as it is for
        // player-made cards, hidden faces and skins with a painted face, and becomes the default
        // otherwise.
        return eye || _custom || _hidden || _namedSkin ? eye : DefaultEye();
    }

    // Follows the same rules as `Eye`, but no rotation is checked.
    AvatarPartSpec Mouth() const {
        AvatarPartSpec mouth = _card.Mouth;
        if (const DiyPartChannelConfig* chosen = ChosenPart(_diy, AvatarPart::Mouth)) {
            mouth = MakeSpecFromDiy(*chosen);
            PlaceMouth(mouth, _card.Mouth ? _card.Mouth : DefaultMouthPlacement(), *_diy);
        } else if (mouth && _diy && Moved(_diy->MouthOffset, _diy->MouthScaleMul)) {
            PlaceMouth(mouth, _card.Mouth, *_diy);
        }
        return mouth || _custom || _hidden || _namedSkin ? mouth : DefaultMouth();
    }

    // Stricter about the default than eyes and mouth: it needs a Sid of at least 900000. A skin
    // with a painted face does not rule it out, though.
    AvatarPartSpec Nose() const {
        if (const DiyPartChannelConfig* chosen = ChosenPart(_diy, AvatarPart::Nose)) {
            AvatarPartSpec nose = MakeSpecFromDiy(*chosen);
            PlaceNose(nose, _card.Nose ? NormalizeNoseSpec(_card.Nose) : DefaultNosePlacement(chosen->Token),
                      *_diy);
            return NormalizeNoseSpec(nose);
        }
        if (_card.Nose) {
            AvatarPartSpec nose = NormalizeNoseSpec(_card.Nose);
            // The starting placement is passed as a copy, so that changing the nose cannot change
            // what it is measured from.
            if (_diy && Moved(_diy->NoseOffset, _diy->NoseScaleMul))
                PlaceNose(nose, AvatarPartSpec(nose), *_diy);
            return nose;
        }
        if (_hidden || _custom || _card.Sid < 900000) return {};
        AvatarPartSpec nose = DefaultNose();
        if (_diy) PlaceNose(nose, AvatarPartSpec(nose), *_diy);
        return NormalizeNoseSpec(nose);
    }

    FaceDecalSheet ArtOf(std::string_view folder, const AvatarPartSpec& part, const FaceGrid& grid) const {
        return FaceDecalSheet({folder, part, grid, _card.Sid, _revision});
    }

    // The animator addresses these by index, so the order must stay open, half closed, closed,
    // happy. A missing closed frame falls back to half closed, and that one to open, so a blink
    // still works with fewer cells.
    Frames EyeFrames(const AvatarPartSpec& eye) const {
        FaceDecalSheet art = ArtOf("eye", eye, kEyeGrid);
        const auto frame = [&](int column, int row, const eng::Ref<eng::Texture>& otherwise) {
            const auto texture = art.BuildFaceDecalFrameTexture(column, row);
            return texture ? texture : otherwise;
        };
        const auto open = frame(0, 0, nullptr), half = frame(2, 1, open);
        return {open, half, frame(1, 0, half), frame(3, 1, open)};
    }

    Frames MouthFrames(const AvatarPartSpec& mouth) const {
        FaceDecalSheet art = ArtOf("mouth", mouth, kMouthGrid);
        constexpr std::array<std::array<int, 2>, 3> cells{{{1, 3}, {1, 1}, {0, 3}}};
        Frames frames{art.BuildFaceDecalFrameTexture()};
        for (const auto& [column, row] : cells) frames.push_back(art.BuildFaceDecalFrameTexture(column, row));
        // Frame 0 is both the texture drawn first and the reference for aligning the others, so a
        // missing neutral mouth borrows the first smile, or else the second.
        if (!frames[0]) frames[0] = frames[1] ? frames[1] : frames[2];
        // Each smile adds its cell to this key: frame 1 comes from column 1, row 3 and ends in
        // `_m13`.
        const std::string key =
            fmt::format("{}_{}_{}_{}_{}_{}_r{}", _card.Sid, mouth.Name, mouth.ColorCount, ColorKey(mouth.C1),
                        ColorKey(mouth.C2), ColorKey(mouth.C3), _revision);
        for (std::size_t i = 1; i < frames.size(); ++i) {
            const auto aligned = AlignDecalFrameVerticallyToReference(
                frames[i], frames[0], fmt::format("{}_m{}{}", key, cells[i - 1][0], cells[i - 1][1]));
            // A smile that cannot be aligned shows the neutral mouth, which keeps the frame count
            // and the indices unchanged.
            frames[i] = aligned ? aligned : frames[0];
        }
        return frames;
    }

    // Gives null if there is no texture or the mesh cannot be attached. `Run` passes such a null
    // on, and the animator skips it.
    eng::Ref<eng::Renderer> Draw(const char* mesh, const eng::Ref<eng::Texture>& texture, const Layer& layer,
                                 std::function<glm::vec2(const glm::vec2&)> uvTransform) const {
        if (!texture) return {};
        SkinnedPartOptions options;
        options.Paint.OverrideTexture = texture;
        options.Paint.OverrideBlend = 2u;
        options.Paint.QueueOffset = layer.queueOffset;
        options.Changes.UvTransform = std::move(uvTransform);
        options.Changes.PushOut = layer.pushOut;
        options.Changes.FrontFaceDecalOnly = true;
        const auto part = AttachSkinnedMeshPart(_root, _skel, AvatarArt("basemodel/", mesh), options);
        return part ? part->get<eng::Renderer>() : nullptr;
    }

    eng::Object& _root;
    PdeSkeletonAnimator& _skel;
    const AvatarCardDefinition& _card;
    const CustomAvatarDiyProfile* _diy;
    bool _hidden, _custom, _namedSkin = false;
    std::int64_t _revision;
};

} // namespace

void BuildFace(eng::Object& characterRoot, PdeSkeletonAnimator& skel, const AvatarCardDefinition& card,
               const CustomAvatarDiyProfile* diy, bool hidden) {
    // The builder keeps references to its arguments, so it must not outlive this call.
    FaceBuilder(characterRoot, skel, card, diy, hidden).Run();
}

} // namespace lumivex
