/*
 * Serialises skeletons and animation clips, both of which store a pose through AddPose as seven
 * floats. A skeleton lists the whole hierarchy first and then, after a second count, the poses in
 * the same order; a clip keeps the poses of each track behind its bone name.
 */
#include "tools/sample_content/formats/skeleton_file.h"

namespace sample {

namespace {

void AddText(eng::ByteWriter& out, std::string_view text) {
    out.add(static_cast<std::uint32_t>(text.size())).add(text);
}

/// The reader mirrors x.
void AddPose(eng::ByteWriter& out, const glm::vec3& position, const glm::quat& rotation) {
    out.add(-position.x).add(position.y).add(position.z);
    // Mirroring x keeps turns about x and reverses those about y and z: a quarter turn about y,
    // (0, 0.707, 0, 0.707), becomes (0, -0.707, 0, 0.707).
    out.add(rotation.x).add(-rotation.y).add(-rotation.z).add(rotation.w);
}

} // namespace

eng::Bytes SkeletonFile(const std::vector<Bone>& bones) {
    eng::ByteWriter out;
    out.add(std::uint32_t{1}).add(static_cast<std::uint32_t>(bones.size()));
    for (const Bone& bone : bones) {
        out.add(static_cast<std::int32_t>(bone.parent));
        AddText(out, bone.name);
    }
    out.add(static_cast<std::uint32_t>(bones.size()));
    for (const Bone& bone : bones) AddPose(out, bone.position, bone.rotation);
    return out.take();
}

eng::Bytes ClipFile(const std::vector<Track>& tracks) {
    eng::ByteWriter out;
    out.add("03XL").add(static_cast<std::uint32_t>(tracks.size()));
    for (const Track& track : tracks) {
        AddText(out, track.bone);
        out.add(static_cast<std::uint32_t>(track.frames.size())).zeros(4);
        for (const Pose& pose : track.frames) AddPose(out, pose.position, pose.rotation);
    }
    return out.take();
}

} // namespace sample
