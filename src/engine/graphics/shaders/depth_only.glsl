R"glsl(
void main() {
#ifdef CUTOUT
    if (texture(_MainTex, surfaceUv * _MainTex_ST.xy + _MainTex_ST.zw).a * _Color.a < _Cutoff) discard;
#endif
}
)glsl"
