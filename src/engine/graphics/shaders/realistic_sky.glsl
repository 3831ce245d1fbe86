R"glsl(
uniform sampler2D noise; // r: puffs, g: wisps, b: grain

float puffsAt(vec2 at) { return texture(noise, at * 0.036 + vec2(1, 0.3) * (viewDirection.w * 0.0035)).r; }

float cloudAt(vec2 at, float puffs, float cover) {
    float wind = viewDirection.w * 0.0035;
    float detail = texture(noise, at * 0.13 + vec2(wind * 1.7, 0)).r;
    float wisps = texture(noise, at * 0.52 - vec2(0, wind)).g;
    float shape = puffs * 0.66 + detail * 0.24 + wisps * 0.10;
    return smoothstep(1.0 - cover, 1.0 - cover + 0.15, shape);
}

vec3 stars(vec3 direction) {
    vec3 side = abs(direction);
    vec2 at = side.y > max(side.x, side.z) ? direction.xz / side.y
              : side.x > side.z            ? direction.zy / side.x + 7.0
                                           : direction.xy / side.z + 13.0;
    vec3 sum = vec3(0);
    for (float layer = 0.0; layer < 2.0; layer += 1.0) {
        vec2 cell = at * (26.0 + 30.0 * layer);
        vec2 corner = floor(cell);
        vec4 chance = fract(sin(vec4(dot(corner, vec2(127.1, 311.7)), dot(corner, vec2(269.5, 183.3)),
                                     dot(corner, vec2(419.2, 371.9)), dot(corner, vec2(97.3, 57.7)))) * 43758.5453);
        if (chance.z < 0.62 + layer * 0.1) continue;
        float away = length(cell - corner - 0.25 - chance.xy * 0.5);
        float twinkle = 0.75 + 0.25 * sin(viewDirection.w * (1.0 + chance.x * 3.0) + chance.y * 40.0);
        float size = 0.05 + 0.10 * chance.w * chance.w;
        sum += mix(vec3(0.75, 0.86, 1), vec3(1, 0.9, 0.76), chance.x) * smoothstep(size, 0.0, away) * twinkle *
               (0.4 + chance.w);
    }
    return sum;
}

void main() {
    vec3 direction = normalize(worldPosition - eye.xyz);
    float height = direction.y;
    vec3 color = mix(_SkyHorizon.rgb, _SkyTop.rgb, pow(clamp(height, 0.0, 1.0), 0.62));
    // A light haze lies over the horizon.
    color = mix(color, vec3(1), 0.22 * exp(-abs(height) * 12.0) * (1.0 - _NightFactor));
    color = mix(color, _SkyGround.rgb, smoothstep(0.0, 0.22, -height));

    vec3 toSun = normalize(_SunDir.xyz + vec3(0, 1e-5, 0));
    float angle = acos(clamp(dot(direction, toSun), -1.0, 1.0));
    float above = smoothstep(-0.04, 0.03, height);
    float size = max(_SunSize, 0.001);
    float disc = smoothstep(size * 1.08, size * 0.92, angle);
    float corona = (0.20 * exp(-angle * 7.0) + 0.42 * exp(-max(angle - size, 0.0) * 34.0)) * _SunCorona;
    float glow = 0.14 * exp(-angle * 2.4) * _SunCorona * (1.0 - 0.7 * _NightFactor);

    float cloud = 0.0;
    vec3 cloudLight = vec3(0);
    if (height > 0.0 && _CloudDensity > 0.0) {
        vec2 at = direction.xz * (8.0 / (height + 0.30));
        float cover = 0.26 + _CloudDensity * 0.54;
        float puffs = puffsAt(at);
        cloud = cloudAt(at, puffs, cover);
        // Where the cloud gets thinner toward the sun, it is lit from that side.
        float behind = puffsAt(at + normalize(toSun.xz + 1e-4) * 0.9);
        float lit = clamp(0.66 + (puffs - behind) * 3.2 - cloud * 0.10 + 0.25 * exp(-angle * 2.5), 0.0, 1.0);
        cloudLight = mix(_CloudShadow.rgb, _CloudColor.rgb, smoothstep(0.25, 0.85, lit));
        cloudLight += _SunColor.rgb * (0.28 * exp(-angle * 5.0) * (1.0 - cloud * 0.5));
        cloud *= smoothstep(0.02, 0.22, height) * 0.94;
    }
    if (_StarIntensity > 0.0 && height > -0.05) {
        color += stars(direction) * (_StarIntensity * smoothstep(0.0, 0.35, height) * (1.0 - cloud) * (1.0 - disc));
    }
    color += _SunColor.rgb * (corona + glow) * above * (1.0 - cloud * 0.55);
    color = mix(color, mix(_SunColor.rgb, vec3(1), 0.6) * 1.1, disc * above);
    color = mix(color, cloudLight, cloud * (1.0 - disc * 0.35));
    fragColor = vec4(dithered(color * _Color.rgb), 1);
}
)glsl"
