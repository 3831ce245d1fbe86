R"glsl(
void main() {
    vec4 texel = texture(_MainTex, mainUv(), _Bias.x);
    float bright = max(texel.r, max(texel.g, texel.b));
    vec3 color = (_LuminanceTint > 0.5 ? vec3(brightness(texel.rgb)) : texel.rgb) * _Color.rgb * vertexColor.rgb;
    float alpha = clamp((_HasTexAlpha > 0.5 ? texel.a : bright) * _Color.a * vertexColor.a, 0.0, 1.0);
    if (depthRange.w > 0.0 && (flagsOf(lights) & kSoft) != 0u) alpha *= clamp(depthBehind() * 2.5, 0.0, 1.0);
    color *= alpha * _Intensity;
    float fraction = fogFactor();
    // Additive surfaces fade out in fog; alpha-blended ones take the fog's colour.
    fragColor = _UseAlphaBlend > 0.5 ? vec4(mix(fogColor.rgb * alpha, color, fraction), alpha) : vec4(color * fraction, 0);
}
)glsl"
