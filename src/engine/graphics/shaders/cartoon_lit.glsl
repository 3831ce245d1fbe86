R"glsl(
/// Toon shading in three hard bands on characters. On scenery the bands are smoothed, since large flat walls
/// and floors would change brightness all at once.
float steps(float facing, bool character) {
    return character ? 0.66 * smoothstep(-0.04, 0.06, facing) + 0.34 * smoothstep(0.10, 0.55, facing)
                  : 0.58 * smoothstep(-0.08, 0.22, facing) + 0.42 * smoothstep(0.12, 0.62, facing);
}

void main() {
    vec4 base = texture(_MainTex, mainUv() + _UvScroll.xy, _Bias.x) * _Color;
    base.rgb *= vertexColor.rgb;
    base.a *= vertexColor.a;
    float visible = coverage(base.a);
    vec3 normal = facingNormal(), view = towardEye();
    bool character = (flagsOf(lights) & kCharacter) != 0u;

    vec3 ambient = ambientLight(normal);
    if (_HasLightMap > 0.5) ambient = texture(_LightMap, secondUv).rgb * _LightmapIntensity;
    // Faces stay readable in the shade.
    vec3 light = ambient * (character ? 0.94 : kAmbientWeight) + vertexLight * kSunWeight;
    float lit = 0.0;
    if (sunIndex() != int(kNoLight)) {
        vec3 toSun = lightPositions[sunIndex()].xyz;
        lit = steps(dot(normal, toSun), character) * sunlit(normal, toSun);
        light += lightColors[sunIndex()].rgb * (lit * kSunWeight);
    }
    for (int i = 0; i < pixelLightCount(); ++i) {
        vec4 lightPosition = lightPositions[pixelLight(i)];
        vec3 toLight = lightPosition.w == 0.0 ? lightPosition.xyz : lightPosition.xyz - worldPosition;
        float facing = dot(normal, normalize(toLight));
        light += lightColors[pixelLight(i)].rgb *
                 (steps(facing * 0.85 + 0.1, character) * lightReach(lightPosition, toLight) * kSunWeight);
    }
    // Shaded areas are slightly more saturated than lit ones.
    vec3 color = base.rgb * mix(mix(base.rgb, vec3(1), 0.82), vec3(1), lit) * soften(light);
    if (character) {
        float edge = 1.0 - max(dot(normal, view), 0.0);
        float rim = smoothstep(0.55, 0.85, edge) * (0.55 + 0.45 * normal.y);
        color += (base.rgb * 0.6 + 0.4) * skyLight.rgb * (rim * 0.30);
    }
    color += _EmissionColor.rgb;
    color = mix(fogColor.rgb, color, fogFactor());
    fragColor = vec4(dithered(color), visible);
}
)glsl"
