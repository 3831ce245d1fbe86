R"glsl(
void main() {
    vec4 base = texture(_MainTex, mainUv(), _Bias.x) * _Color * vertexColor;
    float visible = coverage(base.a);
    vec3 normal = facingNormal(), view = towardEye();
    float gloss = clamp(_Glossiness, 0.0, 1.0), metal = clamp(_Metallic, 0.0, 1.0);
    float power = exp2(2.0 + gloss * 8.0);
    vec3 shine = vec3(0);
    vec3 light = ambientLight(normal) * kAmbientShare + vertexLight * kSunShare;
    if (sunIndex() != int(kNoLight)) {
        vec3 toSun = lightPlaces[sunIndex()].xyz;
        vec3 sun = lightColors[sunIndex()].rgb * (sunlit(normal, toSun) * kSunShare);
        light += sun * smoothstep(-0.05, 0.75, dot(normal, toSun));
        shine += sun * pow(max(dot(normal, normalize(toSun + view)), 0.0), power);
    }
    for (int i = 0; i < pixelLightCount(); ++i) {
        vec4 place = lightPlaces[pixelLight(i)];
        vec3 toLight = place.w == 0.0 ? place.xyz : place.xyz - worldPosition;
        vec3 along = normalize(toLight);
        vec3 color = lightColors[pixelLight(i)].rgb * (lightReach(place, toLight) * kSunShare);
        light += color * smoothstep(-0.05, 0.75, dot(normal, along));
        shine += color * pow(max(dot(normal, normalize(along + view)), 0.0), power);
    }
    // Glossy surfaces reflect the sky, most strongly at grazing angles.
    float edge = pow(1.0 - max(dot(normal, view), 0.0), 4.0);
    vec3 mirror = mix(vec3(0.04), base.rgb, metal);
    vec3 reflected = ambientLight(reflect(-view, normal)) * (mirror + (1.0 - mirror) * edge * 0.5) * gloss;
    vec3 color = base.rgb * soften(light) * (1.0 - metal * 0.45) + reflected * 0.8 +
                 shine * mix(vec3(0.25), base.rgb * 1.4, metal) * gloss * (1.0 + gloss * 2.0) + _EmissionColor.rgb;
    picture = vec4(withoutBands(mix(fogColor.rgb, color, fogShare())), visible);
}
)glsl"
