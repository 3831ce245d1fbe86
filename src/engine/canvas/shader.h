/*
 * Holds the GLSL source that places canvas vertices and colours their pixels. The vertex shader
 * fetches a graphic's record from a texture and passes its slot, mask index, flags, clip and
 * bounds on unchanged; the fragment shader samples the image, then applies clip, masks and tint.
 * TEXTURES, MASKS and SMOOTHING switch parts of the fragment shader on or off, and must suit the
 * draw call. The texel order has to match what RenderData writes.
 */
#pragma once

#include <array>
#include <string_view>

/// The shader program that draws everything on a canvas. Each vertex references its record of six texels:
/// three for the transform, then tint, clip and the texture region it may sample. The fourth components of
/// the first three are the texture unit, the enclosing mask and flags.
namespace eng::canvas {

// The records come first, so the image of slot n is at index n + 1. The eight images correspond to
// kTexturesPerDraw, and the names must equal the uniforms in the shaders below.
inline constexpr std::array<std::string_view, 9> kSamplers{"records", "image0", "image1", "image2", "image3",
                                                           "image4",  "image5", "image6", "image7"};

// Records lie in a texture 192 texels wide, 32 to a row, so none is split between rows. Texel 2 of
// record 40 has the index 242 and is found at column 50 of row 1. The 6 must equal kRecordTexels.
// Slot, mask and flags travel as flat integers, since interpolation would spoil them.
inline constexpr std::string_view kVertexShader = R"(
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in uint record;
uniform sampler2D records;
uniform mat4 canvasToClip;
out vec2 texCoord;
out vec2 canvasAt;
out vec4 colored;
flat out ivec3 part;
flat out vec4 clip;
flat out vec4 bounds;

vec4 texel(int index) {
    int texelIndex = int(record) * 6 + index;
    return texelFetch(records, ivec2(texelIndex % 192, texelIndex / 192), 0);
}

void main() {
    vec4 x = texel(0), y = texel(1), origin = texel(2);
    vec3 at = x.xyz * position.x + y.xyz * position.y + origin.xyz;
    part = ivec3(int(x.w), int(y.w), int(origin.w));
    texCoord = uv;
    canvasAt = at.xy;
    // Tints may exceed 1: they brighten what isn't white.
    colored = clamp(color * texel(3), 0.0, 1.0);
    clip = texel(4);
    bounds = texel(5);
    gl_Position = canvasToClip * vec4(at, 1.0);
    // A canvas is never cut by the near and far planes.
    gl_Position.z = 0.0;
}
)";

inline constexpr std::string_view kFragmentShader = R"(
uniform sampler2D records;
uniform sampler2D image0, image1, image2, image3, image4, image5, image6, image7;
in vec2 texCoord;
in vec2 canvasAt;
in vec4 colored;
flat in ivec3 part;
flat in vec4 clip;
flat in vec4 bounds;
out vec4 result;

vec4 sampleUnit(int unit, vec2 at) {
    switch (unit) {
    case 0: return texture(image0, at);
#if TEXTURES > 1
    case 1: return texture(image1, at);
#endif
#if TEXTURES > 2
    case 2: return texture(image2, at);
    case 3: return texture(image3, at);
    case 4: return texture(image4, at);
    case 5: return texture(image5, at);
    case 6: return texture(image6, at);
    case 7: return texture(image7, at);
#endif
    }
    return vec4(1.0);
}

#if MASKS
float coverage(int unit, vec2 at) {
    switch (unit) {
    case 0: return textureLod(image0, at, 0.0).a;
    case 1: return textureLod(image1, at, 0.0).a;
    case 2: return textureLod(image2, at, 0.0).a;
    case 3: return textureLod(image3, at, 0.0).a;
    case 4: return textureLod(image4, at, 0.0).a;
    case 5: return textureLod(image5, at, 0.0).a;
    case 6: return textureLod(image6, at, 0.0).a;
    case 7: return textureLod(image7, at, 0.0).a;
    }
    return 1.0;
}

#endif

// The texel with premultiplied alpha.
vec4 premultiplied(vec2 at) {
    vec4 seen = sampleUnit(part.x, clamp(at, bounds.xy, bounds.zw));
    if ((part.z & 1) == 0) seen.rgb *= seen.a;
    return seen;
}

#if MASKS
vec4 maskTexel(int mask, int index) {
    int texelIndex = mask * 6 + index;
    return texelFetch(records, ivec2(texelIndex % 192, texelIndex / 192), 0);
}

// Maps a coordinate to its UV in a sliced image: piecewise linear between four grid lines.
float sliceUv(float at, vec4 lines, vec4 uvLines) {
    vec3 fraction = clamp((vec3(at) - lines.xyz) / max(lines.yzw - lines.xyz, vec3(1e-6)), 0.0, 1.0);
    return uvLines.x + dot(uvLines.yzw - uvLines.xyz, fraction);
}

float insideMasks() {
    float inside = 1.0;
    int mask = part.y;
    for (int i = 0; i < 16 && mask >= 0; ++i) {
        vec4 rowX = maskTexel(mask, 0), rowY = maskTexel(mask, 1);
        vec4 linesX = maskTexel(mask, 2), linesY = maskTexel(mask, 4);
        vec2 at = vec2(dot(rowX.xyz, vec3(canvasAt, 1.0)), dot(rowY.xyz, vec3(canvasAt, 1.0)));
        if (any(lessThan(at, vec2(linesX.x, linesY.x))) || any(greaterThan(at, vec2(linesX.w, linesY.w))))
            return 0.0;
        inside *= coverage(int(rowX.w), vec2(sliceUv(at.x, linesX, maskTexel(mask, 3)),
                                             sliceUv(at.y, linesY, maskTexel(mask, 5))));
        mask = int(rowY.w);
    }
    return inside;
}
#endif

void main() {
    vec4 seen;
#if SMOOTHING
    // Strongly minified: a single sample would alias.
    bool smoothed = (part.z & 2) != 0;
    vec2 right = smoothed ? dFdx(texCoord) * 0.25 : vec2(0), up = smoothed ? dFdy(texCoord) * 0.25 : vec2(0);
    seen = vec4(0);
    // A loop, since each sample may come from any of the images.
    for (int i = smoothed ? 0 : 3; i < 4; ++i)
        seen += premultiplied(texCoord + ((i & 1) == 0 ? right : -right) + ((i & 2) == 0 ? up : -up));
    if (smoothed) seen *= 0.25;
#else
    seen = premultiplied(texCoord);
#endif
    vec2 within = step(clip.xy, canvasAt) * step(canvasAt, clip.zw);
    float shown = within.x * within.y;
#if MASKS
    if (part.y >= 0) shown *= insideMasks();
#endif
    result = seen * vec4(colored.rgb * colored.a, colored.a) * shown;
}
)";

} // namespace eng::canvas
