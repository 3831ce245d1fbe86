R"glsl(
void main() {
    vec2 at = mainUv();
    vec3 ground = texture(_MainTex, at, _Bias.x).rgb * _Color.rgb * vertexColor.rgb;
    if (_HasSplat > 0.5) {
        vec4 share = texture(_MaskMap, secondUv);
        share /= max(1.0, share.r + share.g + share.b + share.a);
        vec3 detail = texture(_DecalMap, surfaceUv * _RepeatRGBA.x).rgb * share.r +
                      texture(_DecalMap, surfaceUv * _RepeatRGBA.y).rgb * share.g +
                      texture(_DecalMap, surfaceUv * _RepeatRGBA.z).rgb * share.b +
                      texture(_DecalMap, surfaceUv * _RepeatRGBA.w).rgb * share.a;
        float covered = share.r + share.g + share.b + share.a;
        ground *= 1.0 - covered + detail * 2.0;
    }
    vec3 normal = facingNormal();
    vec3 ambient = ambientLight(normal);
    if (_HasLightMap > 0.5) ambient = texture(_LightMap, secondUv).rgb * _LightmapIntensity;
    vec3 light = ambient * kAmbientShare + vertexLight * kSunShare;
    if (sunIndex() != int(kNoLight)) {
        vec3 toSun = lightPlaces[sunIndex()].xyz;
        light += lightColors[sunIndex()].rgb *
                 (smoothstep(-0.08, 0.55, dot(normal, toSun)) * sunlit(normal, toSun) * kSunShare);
    }
    for (int i = 0; i < pixelLightCount(); ++i) {
        vec4 place = lightPlaces[pixelLight(i)];
        vec3 toLight = place.w == 0.0 ? place.xyz : place.xyz - worldPosition;
        light += lightColors[pixelLight(i)].rgb *
                 (smoothstep(-0.1, 0.6, dot(normal, normalize(toLight))) * lightReach(place, toLight) * kSunShare);
    }
    vec3 color = ground * soften(light);
    picture = vec4(withoutBands(mix(fogColor.rgb, color, fogShare())), 1);
}
)glsl"
