R"glsl(
void main() {
    vec2 at = mainUv();
    vec3 ground = texture(_MainTex, at, _Bias.x).rgb * _Color.rgb * vertexColor.rgb;
    if (_HasSplat > 0.5) {
        vec4 weight = texture(_MaskMap, secondUv);
        weight /= max(1.0, weight.r + weight.g + weight.b + weight.a);
        vec3 detail = texture(_DecalMap, surfaceUv * _RepeatRGBA.x).rgb * weight.r +
                      texture(_DecalMap, surfaceUv * _RepeatRGBA.y).rgb * weight.g +
                      texture(_DecalMap, surfaceUv * _RepeatRGBA.z).rgb * weight.b +
                      texture(_DecalMap, surfaceUv * _RepeatRGBA.w).rgb * weight.a;
        float covered = weight.r + weight.g + weight.b + weight.a;
        ground *= 1.0 - covered + detail * 2.0;
    }
    vec3 normal = facingNormal();
    vec3 ambient = ambientLight(normal);
    if (_HasLightMap > 0.5) ambient = texture(_LightMap, secondUv).rgb * _LightmapIntensity;
    vec3 light = ambient * kAmbientWeight + vertexLight * kSunWeight;
    if (sunIndex() != int(kNoLight)) {
        vec3 toSun = lightPositions[sunIndex()].xyz;
        light += lightColors[sunIndex()].rgb *
                 (smoothstep(-0.08, 0.55, dot(normal, toSun)) * sunlit(normal, toSun) * kSunWeight);
    }
    for (int i = 0; i < pixelLightCount(); ++i) {
        vec4 lightPosition = lightPositions[pixelLight(i)];
        vec3 toLight = lightPosition.w == 0.0 ? lightPosition.xyz : lightPosition.xyz - worldPosition;
        light += lightColors[pixelLight(i)].rgb *
                 (smoothstep(-0.1, 0.6, dot(normal, normalize(toLight))) * lightReach(lightPosition, toLight) * kSunWeight);
    }
    vec3 color = ground * soften(light);
    fragColor = vec4(dithered(mix(fogColor.rgb, color, fogFactor())), 1);
}
)glsl"
