R"glsl(
vec4 mainTexel() {
#ifdef EFFECTS
    vec2 at = mainUv();
    float bias = effectLook.z;
#if EFFECTS > 1
    switch (int(lights.y & 255u)) {
    case 1: return texture(image1, at, bias);
    case 2: return texture(image2, at, bias);
    case 3: return texture(image3, at, bias);
    case 4: return texture(image4, at, bias);
    case 5: return texture(image5, at, bias);
    case 6: return texture(image6, at, bias);
    case 7: return texture(image7, at, bias);
    case 8: return texture(image8, at, bias);
    case 9: return texture(image9, at, bias);
    case 10: return texture(image10, at, bias);
    case 11: return texture(image11, at, bias);
    }
#endif
    return texture(image0, at, bias);
#else
    return texture(_MainTex, mainUv(), _Bias.x);
#endif
}

void main() {
    vec4 texel = mainTexel();
    float bright = max(texel.r, max(texel.g, texel.b));
    vec3 color = (_LuminanceTint > 0.5 ? vec3(brightness(texel.rgb)) : texel.rgb) * _Color.rgb * vertexColor.rgb;
    float alpha = clamp((_HasTexAlpha > 0.5 ? texel.a : bright) * _Color.a * vertexColor.a, 0.0, 1.0);
    if ((flagsOf(lights) & kSoft) != 0u) {
        // Without readable depth, large particles fade out above the ground only.
        alpha *= clamp(depthRange.w > 0.0 ? depthBehind() * 2.5 : secondUv.y, 0.0, 1.0);
    }
    color *= alpha * _Intensity;
    float fraction = fogFactor();
    // Additive surfaces fade out in fog; alpha-blended ones take the fog's colour.
    fragColor = _UseAlphaBlend > 0.5 ? vec4(mix(fogColor.rgb * alpha, color, fraction), alpha) : vec4(color * fraction, 0);
}
)glsl"
