/*
 * Decodes a binary mesh held in memory into a `ParsedMeshAsset`, mirroring the x axis on the way.
 * `ParseBinaryMesh` runs a `MeshParser`, which walks the header, an optional bone list and then
 * one submesh after another. A submesh stores its vertex and index blocks ahead of its material,
 * but the shader name in the material decides where the geometry is filed, so the blocks are held
 * as views until the material has been read. `MeshParser` and `MaterialReader` advance the same
 * reader, so fields must be consumed in file order even when their values are not used.
 */
#include "content/formats/parsed_mesh.h"

#include "content/formats/ascii_name.h"
#include "content/formats/half_float.h"
#include "engine/text.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <unordered_map>

namespace lumivex {

namespace {

// `Run` reads two numbers and skips 24 bytes without a check, 32 bytes in all, and
// `BonesArePlausible` relies on this minimum for its fixed offsets.
constexpr std::size_t kSmallestFile = 40;
// What `ReadSubmesh` consumes before its own first check: 4 + 4 + 17 + 4 bytes.
constexpr std::size_t kSubmeshHeader = 29;
// Bytes per vertex. `Build` tells the two layouts apart by the stride alone and drops a submesh
// with any other.
constexpr std::int64_t kSceneVertex = 52, kSkinnedVertex = 64;

/// Returns 0 for a non-finite value: a single such vertex would corrupt the bounds and collision of the whole
/// mesh.
float Finite(float value) { return std::isfinite(value) ? value : 0.0f; }

// Starts inverted, so that the first point sets both corners. `Run` therefore asks for the bounds
// only after a submesh has been stored.
struct Box {
    glm::vec3 low{std::numeric_limits<float>::max()}, high{std::numeric_limits<float>::lowest()};
    eng::Bounds Bounds() const { return eng::Bounds::between(low, high); }
};

/// An error in a material stops parsing after its submesh.
struct MaterialFault {};

// Writes into the submesh while reading, so the fields set before a `MaterialFault` are kept and
// the geometry is still built with them.
class MaterialReader {
public:
    MaterialReader(eng::ByteReader& reader, ParsedSubmeshData& submesh)
        : _reader(reader), _submesh(submesh) {}

    void Read() {
        const std::uint32_t ignoredTexts = Count(4);
        for (std::uint32_t i = 0; i < ignoredTexts; ++i) Text();
        const std::uint32_t shaders = Count(4);
        for (std::uint32_t i = 0; i < shaders; ++i) _submesh.PixelShaderName = Text();
        const std::uint32_t ignored = Number<std::uint32_t>();
        _submesh.BlendMode = Number<std::uint32_t>();

        const std::uint32_t parameterGroups = Count(4);
        for (std::uint32_t group = 0; group < parameterGroups; ++group) {
            // A parameter takes at least 8 bytes: the length of its name and its number of values.
            for (std::uint32_t left = Count(8); left > 0; --left) ReadParameter();
        }
        const std::uint32_t textureGroups = Count(4);
        for (std::uint32_t group = 0; group < textureGroups; ++group) {
            for (std::uint32_t left = Count(8); left > 0; --left) {
                // Read in a statement of its own, because C++ does not fix the order in which
                // function arguments are evaluated.
                const std::string slot = Text();
                ApplyTexture(slot, Text());
            }
        }
        // Four more bytes follow unless all these numbers are zero. The blend mode has no say in
        // that, and a file that ends here is accepted.
        const bool any = ignoredTexts || shaders || ignored || parameterGroups || textureGroups;
        if (any && _reader.remaining() >= 4) _reader.skip(4);
    }

private:
    template <class T> T Number() {
        if (_reader.remaining() < sizeof(T)) throw MaterialFault();
        if constexpr (std::is_same_v<T, float>)
            return _reader.f32();
        else
            return _reader.u32();
    }
    /// Reads a count of elements that each take at least this many bytes.
    std::uint32_t Count(std::size_t smallest) {
        const auto count = Number<std::uint32_t>();
        // With 100 bytes left and elements of at least 8 bytes, a count of 12 passes and 13 is a
        // fault, so a damaged count cannot start a huge loop.
        if (count > _reader.remaining() / smallest) throw MaterialFault();
        return count;
    }
    std::string Text() {
        const auto length = Number<std::uint32_t>();
        if (length > _reader.remaining()) throw MaterialFault();
        return AsciiName(_reader.text(length));
    }

    // Missing values repeat the last one present: a single 2 becomes 2, 2, 2, and the pair 2, 3
    // becomes 2, 3, 3. A parameter without values, or with a non-finite one among the first three,
    // changes nothing.
    void ReadParameter() {
        const std::string name = Text();
        const std::uint32_t count = Count(4);
        float values[3] = {};
        for (std::uint32_t i = 0; i < count; ++i) {
            // Values past the third are read too, so that the reader ends at the next parameter.
            const auto value = Number<float>();
            if (i < 3) values[i] = value;
        }
        if (count < 2) values[1] = values[0];
        if (count < 3) values[2] = values[1];
        const bool finite = std::isfinite(values[0]) && std::isfinite(values[1]) && std::isfinite(values[2]);
        if (count > 0 && finite) ApplyParameter(name, values[0], values[1], values[2], count);
    }

    // Runs in file order, so a later parameter overrides an earlier one. The count is passed along
    // because `ReadParameter` has filled the gaps, and a colour needs three values that were
    // really stored.
    void ApplyParameter(std::string_view name, float first, float second, float third, std::uint32_t count) {
        const auto is = [name](std::string_view known) { return eng::equalCaseless(name, known); };
        constexpr std::string_view repeats[] = {"repeatR", "repeatG", "repeatB", "repeatA"};
        for (int i = 0; i < 4; ++i) {
            if (is(repeats[i])) _submesh.TerrainRepeats[i] = std::clamp(first, 1.0f, 64.0f);
        }
        // Replaces all four repeats. The clamp comes before the scaling: 40 gives 22, 26, 24 and
        // 20, while 4 is first raised to 8 and gives 4.4, 5.2, 4.8 and 4.
        if (is("repeatC"))
            _submesh.TerrainRepeats = std::clamp(first, 8.0f, 64.0f) * glm::vec4(0.55f, 0.65f, 0.6f, 0.5f);
        else if (is("Speed"))
            _submesh.UvAnimSpeed = std::clamp(first, -4.0f, 4.0f);
        else if (is("BumpPow"))
            _submesh.WaterBumpPow = std::clamp(first, 0.25f, 1.8f);
        else if (is("ShallowColor") && count >= 3)
            _submesh.WaterShallowColor = {eng::clamp01(0.55f * first + 0.06f),
                                          eng::clamp01(0.85f * second + 0.2f),
                                          eng::clamp01(0.92f * third + 0.22f), 0.64f};
        else if (is("DeepColor") && count >= 3)
            _submesh.WaterDeepColor = {eng::clamp01(0.45f * first), eng::clamp01(0.72f * second + 0.14f),
                                       eng::clamp01(0.95f * third + 0.26f), 0.88f};
        else if (is("WaveDir") && count >= 2)
            _submesh.WaterWaveDir = {first, second};
    }

    void ApplyTexture(std::string_view slot, const std::string& path) {
        // An exact `ColorMap` replaces whatever was set before. Another slot with "Color" in its
        // name counts only while no colour map is set; after that it falls through to the tests
        // below.
        if (slot == "ColorMap" || (!_hasColorMap && eng::containsCaseless(slot, "Color"))) {
            _submesh.ColorMapPath = path;
            _hasColorMap = true;
        } else if (eng::equalCaseless(slot, "DecalMap")) {
            _submesh.DecalMapPath = path;
        } else if (eng::equalCaseless(slot, "LightMap")) {
            _submesh.LightMapPath = path;
        } else if (eng::equalCaseless(slot, "NormalMap")) {
            _submesh.NormalMapPath = path;
        } else if (eng::equalCaseless(slot, "ReflectMap")) {
            _submesh.ReflectMapPath = path;
        } else if (eng::containsCaseless(slot, "Mask")) {
            _submesh.MaskMapPath = path;
        }
    }

    eng::ByteReader& _reader;
    ParsedSubmeshData& _submesh;
    bool _hasColorMap = false;
};

class MeshParser {
public:
    explicit MeshParser(eng::ByteView raw) : _reader(raw), _mesh(std::make_shared<ParsedMeshAsset>()) {}

    std::shared_ptr<ParsedMeshAsset> Run() {
        _mesh->Magic = _reader.u32();
        _mesh->MeshType = _reader.u32();
        // Type 1 makes the branch below skip a fixed 24 bytes in place of a bone list.
        if (_mesh->MeshType == 2 && !BonesArePlausible()) _mesh->MeshType = 1;
        if (_mesh->MeshType == 2) {
            if (!ReadBones()) return _mesh;
        } else {
            _reader.skip(24);
        }
        if (_reader.remaining() < 4) return _mesh;
        const std::size_t named = _reader.u32();
        // Caps a damaged count by what the file could hold, as a submesh takes more than 30 bytes.
        // With 3,000 bytes left there are at most 100 passes, whatever the count says.
        const std::size_t possible = std::max<std::size_t>(1, _reader.remaining() / 30);
        for (std::size_t i = 0; i < std::min(named, possible); ++i) {
            if (_reader.remaining() < kSubmeshHeader || !ReadSubmesh()) break;
        }
        if (!_mesh->Submeshes.empty()) _mesh->Bounds = _visibleBounds.Bounds();
        if (!_mesh->PhysicsSubmeshes.empty()) {
            _mesh->PhysicsBounds = _physics.Bounds();
            _mesh->HasPhysicsBounds = true;
        }
        return _mesh;
    }

private:
    /// Some files without bones declare type 2.
    bool BonesArePlausible() const {
        // Peeks at absolute offsets without moving the reader: the bone count at 8, the length of
        // the first name at 12 and its first letter at 16. `ReadBones` then reads the same bytes
        // again.
        const auto count = _reader.at<std::uint32_t>(8), length = _reader.at<std::uint32_t>(12);
        const auto letter = _reader.at<std::uint8_t>(16);
        return count >= 1 && count <= 512 && length >= 1 && length <= 128 && 16 + length <= _reader.size() &&
               letter >= 32 && letter <= 126;
    }

    /// Returns false if the file is truncated within the bone list.
    bool ReadBones() {
        const std::uint32_t count = _reader.u32();
        if (count > _reader.remaining() / 4) return false;
        for (std::uint32_t i = 0; i < count && _reader.remaining() > 0; ++i) {
            _mesh->Bones.push_back(_reader.text(_reader.u32()));
        }
        if (_reader.remaining() < 4) return false;
        // These 24-byte records are not stored, but must be passed to reach the submesh count.
        const std::uint32_t records = _reader.u32();
        if (records > _reader.remaining() / 24) return false;
        _reader.skip(std::uint64_t{24} * records);
        return true;
    }

    /// False when nothing can be read after this one.
    bool ReadSubmesh() {
        const std::int32_t triangles = _reader.i32(), vertices = _reader.i32();
        _reader.skip(17);
        const std::int32_t vertexBytes = _reader.i32();
        // The sign is tested before the cast, which would turn a negative size into a huge one.
        if (vertexBytes < 0 || static_cast<std::size_t>(vertexBytes) > _reader.remaining()) return false;
        const eng::ByteView vertexBlock = _reader.bytes(static_cast<std::uint64_t>(vertexBytes));
        if (_reader.remaining() < 4) return false;
        const std::int32_t indexBytes = _reader.i32();
        if (indexBytes < 0 || static_cast<std::size_t>(indexBytes) > _reader.remaining()) return false;
        const eng::ByteView indexBlock = _reader.bytes(static_cast<std::uint64_t>(indexBytes));
        if (_reader.remaining() < 1) return false;

        ParsedSubmeshData submesh;
        bool valid = true;
        if (_reader.u8() != 0) {
            try {
                MaterialReader(_reader, submesh).Read();
            } catch (const MaterialFault&) {
                // The reader now stands somewhere inside the material, so the start of the next
                // submesh is unknown and the loop in `Run` has to end.
                valid = false;
            }
        }
        // Besides dropping empty submeshes, this keeps the divisors in `Build` above zero.
        if (triangles > 0 && vertices > 0 && vertexBytes > 0 && indexBytes > 0)
            Build(std::move(submesh), triangles, vertices, vertexBlock, indexBlock);
        return valid;
    }

    void Build(ParsedSubmeshData submesh, std::int64_t triangles, std::int64_t vertices,
               eng::ByteView vertexBlock, eng::ByteView indexBlock) {
        // Rounding down ensures that the block holds a full stride for each vertex, so
        // `ReadVertices` needs no bounds checks. For example, 5,210 bytes for 100 vertices give
        // 52, and the last 10 bytes are ignored.
        const std::int64_t stride = static_cast<std::int64_t>(vertexBlock.size()) / vertices;
        if (stride != kSceneVertex && stride != kSkinnedVertex) return;
        const bool physics = eng::equalCaseless(submesh.PixelShaderName, "s_physic");
        ReadVertices(submesh, static_cast<std::size_t>(vertices), stride == kSkinnedVertex, vertexBlock,
                     physics ? _physics : _visibleBounds);

        // The index size follows from the block: for 100 triangles, 1,200 bytes give 4 and 600
        // give 2. In 64 bits the product cannot overflow.
        const std::int64_t width = static_cast<std::int64_t>(indexBlock.size()) / (3 * triangles);
        if (width == 4)
            ReadTriangles<std::uint32_t>(submesh, static_cast<std::size_t>(triangles), indexBlock);
        else if (width == 2)
            ReadTriangles<std::uint16_t>(submesh, static_cast<std::size_t>(triangles), indexBlock);
        else
            return;

        if (physics) {
            _mesh->PhysicsSubmeshes.push_back(std::move(submesh));
            return;
        }
        if (eng::containsCaseless(submesh.PixelShaderName, "faceanim")) submesh.BlendMode = 2;
        // Must come after `ReadTriangles`, since the new normals are computed from the triangles.
        if (eng::containsCaseless(submesh.PixelShaderName, "terri")) SmoothTerrainSubmeshNormals(submesh);
        _mesh->Submeshes.push_back(std::move(submesh));
        _mesh->TotalTriangles += static_cast<int>(triangles);
    }

    static void ReadVertices(ParsedSubmeshData& submesh, std::size_t count, bool skinned, eng::ByteView block,
                             Box& box) {
        submesh.Vertices.resize(count);
        submesh.Normals.resize(count);
        submesh.Uvs.resize(count);
        submesh.RawDxUvs.resize(count);
        if (skinned)
            submesh.RawBoneWeights.resize(count);
        else
            submesh.Uv2s.resize(count);

        const std::size_t stride = static_cast<std::size_t>(skinned ? kSkinnedVertex : kSceneVertex);
        const std::uint8_t* at = block.data();
        // Captures the pointer by reference, so that it follows the loop from vertex to vertex.
        // `memcpy` allows for fields that are not aligned.
        const auto real = [&at](std::size_t offset) {
            float value;
            std::memcpy(&value, at + offset, 4);
            return Finite(value);
        };
        const auto half = [&at](std::size_t offset) {
            std::uint16_t value;
            std::memcpy(&value, at + offset, 2);
            return HalfToFloat(value);
        };
        for (std::size_t i = 0; i < count; ++i, at += stride) {
            const glm::vec3 position(-real(0), real(4), real(8));
            submesh.Vertices[i] = position;
            box.low = glm::min(box.low, position);
            box.high = glm::max(box.high, position);

            const glm::vec3 normal(-half(12), half(14), half(16));
            const float squared = glm::dot(normal, normal);
            // A normal of almost no length has no usable direction, so it is replaced by up
            // instead of being divided by nearly zero.
            submesh.Normals[i] = squared > 1e-6f ? normal / std::sqrt(squared) : eng::kUp;

            const std::size_t uv = skinned ? 56 : 36;
            submesh.RawDxUvs[i] = {half(uv), half(uv + 2)};
            // Flips v: a stored 0.25 becomes 0.75.
            submesh.Uvs[i] = {half(uv), 1 - half(uv + 2)};
            if (skinned)
                submesh.RawBoneWeights[i] = {at[36],   at[37],   at[38],   at[39],
                                             real(40), real(44), real(48), real(52)};
            else
                submesh.Uv2s[i] = {half(40), 1 - half(42)};
        }
    }

    /// Swaps two vertices of each triangle, because mirroring the x axis reversed the winding.
    template <class Index>
    static void ReadTriangles(ParsedSubmeshData& submesh, std::size_t count, eng::ByteView block) {
        submesh.Triangles.resize(count * 3);
        const std::size_t vertices = submesh.Vertices.size();
        const auto corner = [&](std::size_t number) {
            Index index;
            std::memcpy(&index, block.data() + number * sizeof(Index), sizeof(Index));
            // An index past the end is redirected to vertex 0, which exists because `ReadSubmesh`
            // drops submeshes without vertices. `SmoothTerrainSubmeshNormals` relies on this and
            // does not check the corners itself.
            return index < vertices ? static_cast<int>(index) : 0;
        };
        for (std::size_t i = 0; i < count * 3; i += 3) {
            submesh.Triangles[i] = corner(i);
            submesh.Triangles[i + 1] = corner(i + 2);
            submesh.Triangles[i + 2] = corner(i + 1);
        }
    }

    eng::ByteReader _reader;
    std::shared_ptr<ParsedMeshAsset> _mesh;
    Box _visibleBounds, _physics;
};

/// A vertex position quantized to 1/40 of a metre.
std::uint64_t PositionKey(const glm::vec3& position) {
    // 1.01 gives 40.4 and shares step 40 with 1.0, while 1.02 gives 40.8 and lands on step 41.
    // Close points can thus still get different keys.
    const auto part = [](float x) { return static_cast<std::uint64_t>(eng::roundEven(x * 40)) & 0xFFFFF; };
    // Three parts of 20 bits fill 60 bits without overlapping. Coordinates 2^20 steps apart, about
    // 26 km, share a part.
    return part(position.x) << 40 | part(position.y) << 20 | part(position.z);
}

} // namespace

std::shared_ptr<ParsedMeshAsset> ParseBinaryMesh(eng::ByteView raw) {
    return raw.size() < kSmallestFile ? nullptr : MeshParser(raw).Run();
}

// The first pass adds up face normals per quantized position, and the second gives each vertex the
// normalized sum found at its own position. Without one normal per vertex nothing is changed.
void SmoothTerrainSubmeshNormals(ParsedSubmeshData& submesh) {
    const auto& vertices = submesh.Vertices;
    const auto& corners = submesh.Triangles;
    if (submesh.Normals.size() != vertices.size()) return;
    std::unordered_map<std::uint64_t, glm::vec3> sums;
    sums.reserve(vertices.size());
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
        const glm::vec3& a = vertices[static_cast<std::size_t>(corners[i])];
        const glm::vec3& b = vertices[static_cast<std::size_t>(corners[i + 1])];
        const glm::vec3& c = vertices[static_cast<std::size_t>(corners[i + 2])];
        // The length is proportional to the triangle's area, so that large triangles weigh more.
        const glm::vec3 normal = glm::cross(b - a, c - a);
        // Written as a negated comparison so that a NaN is skipped too; added to a sum, it would
        // spoil the normal of every vertex at that position.
        if (!(glm::dot(normal, normal) >= 1e-10f)) continue;
        for (const glm::vec3* corner : {&a, &b, &c}) sums[PositionKey(*corner)] += normal;
    }
    for (std::size_t i = 0; i < vertices.size(); ++i) {
        const auto sum = sums.find(PositionKey(vertices[i]));
        // Vertices that no usable triangle touches keep the normal they had.
        if (sum == sums.end()) continue;
        const float squared = glm::dot(sum->second, sum->second);
        // Opposing faces can cancel each other out, and the old normal then stays.
        if (squared > 1e-8f && std::isfinite(squared)) submesh.Normals[i] = sum->second / std::sqrt(squared);
    }
}

} // namespace lumivex
