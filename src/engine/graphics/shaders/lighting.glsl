R"glsl(
#ifdef SHADOWS
float shadowTap(vec3 coord, float map) { return texture(shadowMap, vec4(coord.xy, map, coord.z)); }

/// 1 in the sun.
float sunlit(vec3 normal, vec3 toSun) {
    if ((flagsOf(lights) & kShadowed) == 0u) return 1.0;
    float fade = smoothstep(shadow.w * 0.82, shadow.w, distance(eye.xyz, worldPosition));
    if (fade >= 1.0) return 1.0;
    // The normal bias grows at grazing angles, to avoid shadow acne.
    float grazing = sqrt(1.0 - min(dot(normal, toSun) * dot(normal, toSun), 1.0));
    float map = 0.0;
    vec3 coord = (shadowMatrices[0] * vec4(worldPosition + normal * (shadowOffsets.x * grazing) + toSun * shadowOffsets.y, 1)).xyz;
    vec3 inside = abs(coord - 0.5);
    if (max(inside.x, inside.y) > 0.49 || inside.z > 0.5) {
        map = 1.0;
        coord = (shadowMatrices[1] * vec4(worldPosition + normal * (shadowOffsets.z * grazing) + toSun * shadowOffsets.w, 1)).xyz;
        inside = abs(coord - 0.5);
        if (max(inside.x, inside.y) > 0.495 || inside.z > 0.5) return 1.0;
    }
    float lit;
    if (shadow.y > 0.0) {
        // Four bilinear taps, positioned and weighted to act as a 3 x 3 PCF kernel.
        vec2 texels = coord.xy / shadow.z, corner = floor(texels + 0.5), s = texels + 0.5 - corner;
        vec2 low = 3.0 - 2.0 * s, high = 1.0 + 2.0 * s;
        vec2 from = (corner + (2.0 - s) / low - 1.5) * shadow.z, to = (corner + s / high + 0.5) * shadow.z;
        lit = (low.x * low.y * shadowTap(vec3(from, coord.z), map) +
               high.x * low.y * shadowTap(vec3(to.x, from.y, coord.z), map) +
               low.x * high.y * shadowTap(vec3(from.x, to.y, coord.z), map) +
               high.x * high.y * shadowTap(vec3(to, coord.z), map)) / 16.0;
    } else {
        lit = shadowTap(coord, map);
    }
    return mix(1.0, lit, shadow.x * (1.0 - fade));
}
#else
float sunlit(vec3 normal, vec3 toSun) { return 1.0; }
#endif

/// A little paler than given, so that a blue sky doesn't turn warm stone green.
vec3 ambientLight(vec3 normal) {
    vec3 light = normal.y > 0.0 ? mix(equatorLight.rgb, skyLight.rgb, normal.y)
                                : mix(equatorLight.rgb, groundLight.rgb, -normal.y);
    return mix(vec3(brightness(light)), light, 0.6);
}

int sunIndex() { return int(lights.x & 255u); }
int pixelLightCount() { return int(lights.x >> 8u & 255u); }
int pixelLight(int i) { return int(lights.y >> uint(i * 8) & 255u); }

/// Very bright light is compressed, so that colours keep their hue instead of turning white.
vec3 soften(vec3 light) {
    float peak = max(light.r, max(light.g, light.b));
    return peak > 1.0 ? light * ((1.0 + (peak - 1.0) * 0.35) / peak) : light;
}
const float kAmbientWeight = 0.76, kSunWeight = 0.39;
)glsl"
