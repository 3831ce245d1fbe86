/*
 * Turns the bytes of skeleton and clip files into shared records and samples poses from them. Both
 * parsers read through ReadPose, which mirrors the x axis and replaces unusable values, so that
 * later code meets finite positions and unit rotations. SampleTrack picks the frames around a
 * fractional time, smooths the positions with a cubic and hands the two nearer rotations to
 * BlendRotation, which relies on their unit length.
 */
#include "models/animation/animation_data.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace lumivex {

namespace {

// Seven floats of four bytes: three for the position and four for the rotation.
constexpr std::uint64_t kPoseBytes = 28;

struct Pose {
    glm::vec3 position{0};
    glm::quat rotation = eng::kIdentity;
};

/// One value that isn't finite would spread through the smoothing of the joints and stay there.
Pose ReadPose(eng::ByteReader& reader) {
    // Declarators are evaluated from left to right, but function arguments in no fixed order, so
    // these reads must not move into the constructor calls below.
    const float px = reader.f32(), py = reader.f32(), pz = reader.f32();
    const float qx = reader.f32(), qy = reader.f32(), qz = reader.f32(), qw = reader.f32();
    Pose pose;
    // Negating x mirrors the pose. The rotation has to follow by negating y and z, so the two sign
    // changes belong together.
    const glm::vec3 position(-px, py, pz);
    if (eng::isFinite(position)) pose.position = position;
    const float squared = qx * qx + qy * qy + qz * qz + qw * qw;
    // A length near zero can't be normalised, and NaN fails the comparison; in both cases the
    // rotation stays the identity.
    if (squared > 0.000001f && std::isfinite(squared))
        pose.rotation = eng::quatXyzw(qx, -qy, -qz, qw) / std::sqrt(squared);
    return pose;
}

// The first character lands in the highest byte: Tag('L', 'X', '3', '0') is 0x4C583330.
constexpr std::uint32_t Tag(char a, char b, char c, char d) {
    return static_cast<std::uint32_t>(a) << 24 | static_cast<std::uint32_t>(b) << 16 |
           static_cast<std::uint32_t>(c) << 8 | static_cast<std::uint32_t>(d);
}

bool PlausibleCount(std::uint32_t count) { return count >= 1 && count <= 256; }

/// The weights of the two rotations, from how far the blend is at each and from their cosine less one.
struct BlendWeights {
    float from = 1, to = 1;
};

/// The sines of the spherical interpolation as polynomials of the angle's cosine: no trigonometry, no
/// division.
template <int kTerms> BlendWeights WeightsOf(float s, float x) {
    constexpr float mu = 1.85298109240830f;
    // For term i, counted from 1, u is 1 / (i(2i + 1)) and v is i / (2i + 1). The factor mu in the
    // eighth makes up for the terms cut off after it.
    constexpr float u[8] = {1.0f / 3,  1.0f / 10, 1.0f / 21,  1.0f / 36,
                            1.0f / 55, 1.0f / 78, 1.0f / 105, mu / 136};
    constexpr float v[8] = {1.0f / 3,  2.0f / 5,  3.0f / 7,  4.0f / 9,
                            5.0f / 11, 6.0f / 13, 7.0f / 15, mu * 8 / 17};
    const float r = 1 - s, ss = s * s, rr = r * r;
    BlendWeights weights;
    // Nested evaluation from the last term inwards. At s = 0 the factor u[0] * rr - v[0] is zero,
    // so the weights are exactly 1 and 0.
    for (int i = kTerms - 1; i >= 0; --i) {
        weights.to = 1 + (u[i] * ss - v[i]) * x * weights.to;
        weights.from = 1 + (u[i] * rr - v[i]) * x * weights.from;
    }
    return {weights.from * r, weights.to * s};
}

} // namespace

std::shared_ptr<ParsedSkeletonData> ParseSkeletonBytes(eng::ByteView raw) {
    if (raw.size() < 16) return nullptr;
    eng::ByteReader reader(raw);
    reader.skip(4);
    const std::uint32_t count = reader.u32();
    if (!PlausibleCount(count)) return nullptr;

    auto skeleton = std::make_shared<ParsedSkeletonData>();
    for (std::uint32_t i = 0; i < count; ++i) {
        skeleton->ParentIndices.push_back(reader.i32());
        std::string name = reader.text(reader.u32());
        if (name.empty()) name = eng::format("bone_{0}", i);
        skeleton->NameToIndex.add(name, static_cast<int>(i));
        skeleton->BoneNames.push_back(std::move(name));
    }
    const std::uint32_t rests = reader.u32();
    // One check after the loop is enough, because the count is at most 256 even when the data ends
    // early.
    if (reader.failed()) throw std::runtime_error("the bone list of a skeleton breaks off");
    for (std::uint32_t i = 0; i < count; ++i) {
        // Bones without a stored rest pose get the identity, which keeps the rest arrays as long
        // as BoneNames; RestTransform indexes them unchecked.
        const Pose rest = i < rests && reader.remaining() >= kPoseBytes ? ReadPose(reader) : Pose();
        skeleton->RestLocalPositions.push_back(rest.position);
        skeleton->RestLocalRotations.push_back(rest.rotation);
    }
    return skeleton;
}

std::shared_ptr<ParsedAnimClip> ParseAnimBytes(eng::ByteView raw, std::string_view clipName) {
    if (raw.size() < 16) return nullptr;
    eng::ByteReader reader(raw);
    const std::uint32_t tag = reader.u32(), count = reader.u32();
    if (!PlausibleCount(count)) return nullptr;

    auto clip = std::make_shared<ParsedAnimClip>();
    clip->Name = clipName;
    clip->Traits = ClipTraits(clipName);
    if (tag == Tag('L', 'X', '3', '0')) clip->Fps = 30;
    if (tag == Tag('L', 'X', '6', '0')) clip->Fps = 60;

    auto tracks = std::make_shared<AnimTracks>();
    // A track's header takes 12 bytes: name length, frame count and four skipped bytes, with the
    // name after the length.
    for (std::uint32_t t = 0; t < count && reader.remaining() >= 12; ++t) {
        ParsedAnimTrack track;
        track.BoneName = reader.text(reader.u32());
        const std::int32_t frames = reader.i32();
        reader.skip(4);
        // A broken track ends the parsing but keeps the tracks before it. The 64-bit product can't
        // overflow, and testing for frames below 1 first keeps a negative count out of the cast.
        if (reader.failed() || frames < 1 ||
            static_cast<std::uint64_t>(frames) * kPoseBytes > reader.remaining())
            break;
        track.Positions.reserve(static_cast<std::size_t>(frames));
        track.Rotations.reserve(static_cast<std::size_t>(frames));
        for (std::int32_t f = 0; f < frames; ++f) {
            const Pose pose = ReadPose(reader);
            track.Positions.push_back(pose.position);
            track.Rotations.push_back(pose.rotation);
        }
        clip->MaxFrames = std::max(clip->MaxFrames, frames);
        // Copied first, since moving the track also moves its BoneName away.
        const std::string name = track.BoneName;
        tracks->set(name, std::move(track));
    }
    if (tracks->empty()) return nullptr;
    clip->Tracks = std::move(tracks);
    return clip;
}

ClipRecord RenamedClip(const ParsedAnimClip& clip, std::string_view name) {
    // The copy shares the Tracks pointer, so TracksByBone finds the same binding for both names.
    // The traits depend on the name and are derived again.
    auto renamed = std::make_shared<ParsedAnimClip>(clip);
    renamed->Name = name;
    renamed->Traits = ClipTraits(name);
    return renamed;
}

glm::quat BlendRotation(const glm::quat& from, const glm::quat& to, float t) {
    const float dot = from.x * to.x + from.y * to.y + from.z * to.z + from.w * to.w;
    // For unit rotations |dot| is the cosine of half the angle between them: 16 degrees give cos
    // 8° = 0.9903, so x = -0.0097.
    const float s = eng::clamp01(t), x = std::fabs(dot) - 1;
    // Up to 16 degrees apart, as neighbouring frames are, further terms are below a float's precision.
    const BlendWeights weights = x > -0.0097f ? WeightsOf<3>(s, x) : WeightsOf<8>(s, x);
    // A quaternion and its negative are the same rotation; flipping the sign when dot is negative
    // takes the shorter way round.
    const float toWeight = dot < 0 ? -weights.to : weights.to, fromWeight = weights.from;
    return {from.w * fromWeight + to.w * toWeight, from.x * fromWeight + to.x * toWeight,
            from.y * fromWeight + to.y * toWeight, from.z * fromWeight + to.z * toWeight};
}

void SampleTrack(const ParsedAnimTrack& track, float frame, glm::vec3& position, glm::quat& rotation) {
    const int count = static_cast<int>(track.Positions.size());
    if (count == 0) {
        position = glm::vec3(0);
        rotation = eng::kIdentity;
        return;
    }
    const auto last = static_cast<float>(count - 1);
    // The first test also catches NaN.
    const float at = !(frame > 0) ? 0 : std::min(frame, last);
    const int b = static_cast<int>(at);
    const float t = at - static_cast<float>(b);
    // Whole frames need no blending. The last frame ends here too, so b + 1 exists below.
    if (t == 0) {
        position = track.Positions[static_cast<std::size_t>(b)];
        rotation = track.Rotations[static_cast<std::size_t>(b)];
        return;
    }
    // The outer neighbours are clamped at the ends. With 10 frames, frame 8.5 gives a = 7, b = 8,
    // c = 9, d = 9 and t = 0.5.
    const int a = std::max(b - 1, 0), c = std::min(b + 1, count - 1), d = std::min(c + 1, count - 1);
    const glm::vec3* p = track.Positions.data();
    const glm::vec3 pa = p[a], pb = p[b], pc = p[c], pd = p[d];
    // A Catmull-Rom curve: it passes through pb at t = 0 and pc at t = 1, and a and d shape its
    // slope there.
    position = 0.5f * (2.0f * pb + (pc - pa) * t + (2.0f * pa - 5.0f * pb + 4.0f * pc - pd) * (t * t) +
                       (3.0f * pb - pa - 3.0f * pc + pd) * (t * t * t));
    rotation = BlendRotation(track.Rotations[static_cast<std::size_t>(b)],
                             track.Rotations[static_cast<std::size_t>(c)], t);
}

} // namespace lumivex
