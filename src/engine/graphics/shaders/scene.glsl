R"glsl(
// Declarations shared by all programs: the camera, the lights and the object being drawn.
struct ObjectData {
    vec4 row0, row1, row2; // object to world
    uvec4 lights;          // x: sun, count of pixel lights, flags; y: the pixel lights; zw: a bit for each vertex light
};
const uint kNoLight = 255u;
const uint kFogged = 1u, kShadowed = 2u, kCharacter = 4u, kTwoBones = 8u, kSoft = 16u;

layout(std140) uniform Camera {
    mat4 worldToClip;
    mat4 shadowMatrices[2];
    vec4 eye;           // w: 0 for an orthographic camera
    vec4 viewDirection;     // w: seconds
    vec4 skyLight, equatorLight, groundLight;
    vec4 fogColor;      // w: 0 off, 1 linear, 2 exponential squared
    vec4 fog;           // x: end or density, y: 1 / (end - start)
    vec4 pixels;        // width, height, 1 / width, 1 / height
    vec4 depthRange;    // near, far, w: 1 when the depth texture is available
    vec4 shadow;        // strength, 1 for soft edges, texel size, max distance
    vec4 shadowOffsets; // along the normal and along the light, for each of the two maps
    vec4 skyTop, skyHorizon;
    vec4 lightPositions[64]; // w: 0 for a direction toward the light, else 1 / range squared
    vec4 lightColors[64]; // w: how many lights there are, in the first
};
uint flagsOf(uvec4 lights) { return lights.x >> 16u; }

float brightness(vec3 color) { return dot(color, vec3(0.299, 0.587, 0.114)); }

float lightReach(vec4 lightPosition, vec3 toLight) {
    if (lightPosition.w == 0.0) return 1.0;
    float x = min(dot(toLight, toLight) * lightPosition.w, 1.0);
    float fade = 1.0 - x;
    return fade * fade / (1.0 + 6.0 * x);
}
)glsl"
