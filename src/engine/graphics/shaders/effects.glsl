R"glsl(
// Many effects share a draw call. Each vertex names its own in uv2.x, and the data of that one takes the place of a
// material.
#define _Color effectColor
#define _MainTex_ST effectTransform
#define _Intensity effectLook.x
#define _ViewZPull effectLook.y
#define _HasTexAlpha float(lights.y >> 8u & 1u)
#define _UseAlphaBlend float(lights.y >> 9u & 1u)
#define _LuminanceTint float(lights.y >> 10u & 1u)
)glsl"
