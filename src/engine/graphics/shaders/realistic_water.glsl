R"glsl(
/// Two copies of the bump map drift across each other. Only their difference tilts the surface, so that any
/// texture works as a wave pattern.
vec2 waves(vec2 at, float size) {
    vec3 a = texture(_BumpMap, at * size + _WaveDir.xy).rgb;
    vec3 b = texture(_BumpMap, at.yx * size * 0.83 + 0.37 + _WaveDir.zw).rgb;
    return (a.rg - b.rg) + (a.b - b.b) * 0.5;
}

void main() {
    vec2 at = worldPosition.xz;
    float away = distance(eye.xyz, worldPosition);
    vec2 tilt = waves(at, 0.11) + waves(at, 0.031) * 0.8;
    tilt *= _BumpPow / (1.0 + away * 0.02);
    vec3 normal = normalize(vec3(tilt.x * 0.32, 1, tilt.y * 0.32));
    vec3 view = towardEye();
    float facing = max(dot(normal, view), 0.0);

    float depth = depthRange.w > 0.0 ? max(depthBehind(), 0.0) : 3.0;
    float deep = clamp(1.0 - exp(-depth * 0.45), 0.0, 1.0) * mix(0.55, 1.0, 1.0 - facing * 0.6);
    vec4 water = mix(_ShallowColor, _DeepColor, deep) * vec4(_Color.rgb, _Color.a);

    vec3 mirrored = reflect(-view, normal);
    vec3 sky = mix(skyHorizon.rgb, skyTop.rgb, clamp(mirrored.y * 1.3, 0.0, 1.0));
    float shine = 0.04 + 0.80 * pow(1.0 - facing, 4.5);
    vec3 light = ambientLight(normal) * kAmbientWeight;
    vec3 glitter = vec3(0);
    if (sunIndex() != int(kNoLight)) {
        vec3 toSun = lightPositions[sunIndex()].xyz;
        vec3 sun = lightColors[sunIndex()].rgb * sunlit(vec3(0, 1, 0), toSun);
        light += sun * (kSunWeight * 0.9);
        glitter = sun * smoothstep(0.35, 0.75, pow(max(dot(normalize(toSun + view), normal), 0.0), 220.0));
    }
    vec3 color = mix(water.rgb * soften(light), sky, shine) + glitter * 0.9;
    float alpha = max(water.a, shine);
    if (depthRange.w > 0.0) {
        // Foam along the shore, broken up by the waves.
        float foam = smoothstep(0.42, 0.10, depth + (tilt.x + tilt.y) * 0.5);
        color = mix(color, vec3(0.97, 1, 1) * soften(light * 1.15), foam * 0.75);
        alpha = mix(alpha, 1.0, foam * 0.6) * smoothstep(0.0, 0.06, depth);
    }
    fragColor = vec4(dithered(mix(fogColor.rgb, color, fogFactor())), clamp(alpha, 0.0, 1.0));
}
)glsl"
