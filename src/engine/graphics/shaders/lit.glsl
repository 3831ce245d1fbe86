R"glsl(
void main() {
    vec4 base = texture(_MainTex, mainUv(), _Bias.x) * _Color * vertexColor;
    float visible = coverage(base.a);
    vec3 normal = facingNormal(), view = towardEye();
    float gloss = clamp(_Glossiness, 0.0, 1.0), metal = clamp(_Metallic, 0.0, 1.0);
    float power = exp2(2.0 + gloss * 8.0);
    vec3 shine = vec3(0);
    vec3 light = ambientLight(normal) * kAmbientWeight + vertexLight * kSunWeight;
    if (sunIndex() != int(kNoLight)) {
        vec3 toSun = lightPositions[sunIndex()].xyz;
        vec3 sun = lightColors[sunIndex()].rgb * (sunlit(normal, toSun) * kSunWeight);
        light += sun * smoothstep(-0.05, 0.75, dot(normal, toSun));
        shine += sun * pow(max(dot(normal, normalize(toSun + view)), 0.0), power);
    }
    for (int i = 0; i < pixelLightCount(); ++i) {
        vec4 lightPosition = lightPositions[pixelLight(i)];
        vec3 toLight = lightPosition.w == 0.0 ? lightPosition.xyz : lightPosition.xyz - worldPosition;
        vec3 along = normalize(toLight);
        vec3 color = lightColors[pixelLight(i)].rgb * (lightReach(lightPosition, toLight) * kSunWeight);
        light += color * smoothstep(-0.05, 0.75, dot(normal, along));
        shine += color * pow(max(dot(normal, normalize(along + view)), 0.0), power);
    }
    // Glossy surfaces reflect the sky, most strongly at grazing angles.
    float edge = pow(1.0 - max(dot(normal, view), 0.0), 4.0);
    vec3 mirror = mix(vec3(0.04), base.rgb, metal);
    vec3 reflected = ambientLight(reflect(-view, normal)) * (mirror + (1.0 - mirror) * edge * 0.5) * gloss;
    vec3 color = base.rgb * soften(light) * (1.0 - metal * 0.45) + reflected * 0.8 +
                 shine * mix(vec3(0.25), base.rgb * 1.4, metal) * gloss * (1.0 + gloss * 2.0) + _EmissionColor.rgb;
    fragColor = vec4(dithered(mix(fogColor.rgb, color, fogFactor())), visible);
}
)glsl"
