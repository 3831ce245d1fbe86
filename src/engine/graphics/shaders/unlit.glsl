R"glsl(
void main() {
#ifdef TEXTURED
    vec4 color = texture(_MainTex, mainUv(), _Bias.x) * _Color;
#else
    vec4 color = _Color;
#endif
#ifdef VERTEX_COLOR
    color *= vertexColor;
#endif
    fragColor = vec4(mix(fogColor.rgb, color.rgb, fogFactor()), color.a);
}
)glsl"
