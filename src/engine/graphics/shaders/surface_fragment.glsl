R"glsl(
#ifdef EFFECTS
flat in vec4 effectColor, effectTransform, effectLook;
uniform sampler2D image0, image1, image2, image3, image4, image5, image6, image7, image8, image9, image10, image11;
#endif
in vec3 worldPosition;
in vec3 worldNormal;
in vec2 surfaceUv;
in vec2 secondUv;
in vec4 vertexColor;
in vec3 vertexLight;
flat in uvec4 lights;
out vec4 fragColor;

uniform sampler2DArrayShadow shadowMap;
uniform sampler2D sceneDepth;

vec2 mainUv() { return surfaceUv * _MainTex_ST.xy + _MainTex_ST.zw; }

vec3 towardEye() { return normalize(eye.w == 0.0 ? -viewDirection.xyz : eye.xyz - worldPosition); }

/// The normal of the visible side.
vec3 facingNormal() { return normalize(worldNormal) * (gl_FrontFacing ? 1.0 : -1.0); }

/// The fraction of a surface's colour that remains after fog.
float fogFactor() {
    if (fogColor.w == 0.0 || (flagsOf(lights) & kFogged) == 0u) return 1.0;
    float away = distance(eye.xyz, worldPosition);
    if (fogColor.w == 1.0) return clamp((fog.x - away) * fog.y, 0.0, 1.0);
    float thickness = fog.x * away;
    return exp(-thickness * thickness);
}

/// Adds noise of less than one 8-bit step, which hides banding in gradients.
vec3 dithered(vec3 color) {
    float noise = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))));
    return color + (noise - 0.5) * (0.98 / 255.0);
}

/// Metres from this surface to what lies behind it.
float depthBehind() {
    float stored = texture(sceneDepth, gl_FragCoord.xy * pixels.zw).r;
    vec2 range = depthRange.xy;
    if (eye.w == 0.0) return (stored - gl_FragCoord.z) * (range.y - range.x);
    vec2 z = vec2(stored, gl_FragCoord.z) * 2.0 - 1.0;
    vec2 away = 2.0 * range.x * range.y / (range.y + range.x - z * (range.y - range.x));
    return away.x - away.y;
}
)glsl"
