#pragma once

#include <array>
#include <string_view>

/// The shader program that draws everything on a canvas. Each vertex references its record of six texels:
/// three for the transform, then tint, clip and the texture region it may sample. The fourth components of
/// the first three are the texture unit, the enclosing mask and flags.
namespace eng::canvas {

inline constexpr std::array<std::string_view, 9> kSamplers{"records",  "picture0", "picture1",
                                                           "picture2", "picture3", "picture4",
                                                           "picture5", "picture6", "picture7"};

inline constexpr std::string_view kVertexShader = R"(
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in uint record;
uniform sampler2D records;
uniform mat4 canvasToClip;
out vec2 pictureAt;
out vec2 canvasAt;
out vec4 colored;
flat out ivec3 part;
flat out vec4 clip;
flat out vec4 bounds;

vec4 texel(int index) {
    int place = int(record) * 6 + index;
    return texelFetch(records, ivec2(place % 192, place / 192), 0);
}

void main() {
    vec4 x = texel(0), y = texel(1), origin = texel(2);
    vec3 at = x.xyz * position.x + y.xyz * position.y + origin.xyz;
    part = ivec3(int(x.w), int(y.w), int(origin.w));
    pictureAt = uv;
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
uniform sampler2D picture0, picture1, picture2, picture3, picture4, picture5, picture6, picture7;
in vec2 pictureAt;
in vec2 canvasAt;
in vec4 colored;
flat in ivec3 part;
flat in vec4 clip;
flat in vec4 bounds;
out vec4 result;

vec4 look(int unit, vec2 at) {
    switch (unit) {
    case 0: return texture(picture0, at);
#if PICTURES > 1
    case 1: return texture(picture1, at);
#endif
#if PICTURES > 2
    case 2: return texture(picture2, at);
    case 3: return texture(picture3, at);
    case 4: return texture(picture4, at);
    case 5: return texture(picture5, at);
    case 6: return texture(picture6, at);
    case 7: return texture(picture7, at);
#endif
    }
    return vec4(1.0);
}

#if MASKS
float coverage(int unit, vec2 at) {
    switch (unit) {
    case 0: return textureLod(picture0, at, 0.0).a;
    case 1: return textureLod(picture1, at, 0.0).a;
    case 2: return textureLod(picture2, at, 0.0).a;
    case 3: return textureLod(picture3, at, 0.0).a;
    case 4: return textureLod(picture4, at, 0.0).a;
    case 5: return textureLod(picture5, at, 0.0).a;
    case 6: return textureLod(picture6, at, 0.0).a;
    case 7: return textureLod(picture7, at, 0.0).a;
    }
    return 1.0;
}

#endif

// The texel with premultiplied alpha.
vec4 multiplied(vec2 at) {
    vec4 seen = look(part.x, clamp(at, bounds.xy, bounds.zw));
    if ((part.z & 1) == 0) seen.rgb *= seen.a;
    return seen;
}

#if MASKS
vec4 maskTexel(int mask, int index) {
    int place = mask * 6 + index;
    return texelFetch(records, ivec2(place % 192, place / 192), 0);
}

// Maps a coordinate to its UV in a sliced image: piecewise linear between four grid lines.
float through(float at, vec4 lines, vec4 picture) {
    vec3 share = clamp((vec3(at) - lines.xyz) / max(lines.yzw - lines.xyz, vec3(1e-6)), 0.0, 1.0);
    return picture.x + dot(picture.yzw - picture.xyz, share);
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
        inside *= coverage(int(rowX.w), vec2(through(at.x, linesX, maskTexel(mask, 3)),
                                             through(at.y, linesY, maskTexel(mask, 5))));
        mask = int(rowY.w);
    }
    return inside;
}
#endif

void main() {
    vec4 seen;
#if SMOOTHING
    if ((part.z & 2) != 0) {
        // Strongly minified: a single sample would alias.
        vec2 right = dFdx(pictureAt) * 0.25, up = dFdy(pictureAt) * 0.25;
        seen = (multiplied(pictureAt + right + up) + multiplied(pictureAt + right - up) +
                multiplied(pictureAt - right + up) + multiplied(pictureAt - right - up)) * 0.25;
    } else
#endif
        seen = multiplied(pictureAt);
    vec2 within = step(clip.xy, canvasAt) * step(canvasAt, clip.zw);
    float shown = within.x * within.y;
#if MASKS
    if (part.y >= 0) shown *= insideMasks();
#endif
    result = seen * vec4(colored.rgb * colored.a, colored.a) * shown;
}
)";

} // namespace eng::canvas
