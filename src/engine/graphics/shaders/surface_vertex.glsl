R"glsl(
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 normal;
layout(location = 2) in vec2 uv;
layout(location = 3) in vec2 uv2;
layout(location = 4) in vec4 color;

layout(std140) uniform Objects { ObjectData objects[64]; };

#ifdef SKINNED
layout(location = 5) in uvec4 bones;
layout(location = 6) in vec4 weights;
layout(std140) uniform Bones { vec4 boneRows[768]; };
#endif

#ifdef EFFECTS
flat out vec4 effectColor, effectTransform, effectLook;
#endif
out vec3 worldPosition;
out vec3 worldNormal;
out vec2 surfaceUv;
out vec2 secondUv;
out vec4 vertexColor;
out vec3 vertexLight;
flat out uvec4 lights;

vec3 lightOfVertex(uvec4 mask, vec3 point, vec3 direction) {
    vec3 sum = vec3(0);
    if ((mask.z | mask.w) == 0u) return sum;
    int count = int(lightColors[0].w);
    for (int i = 0; i < count; ++i) {
        uint part = i < 32 ? mask.z : mask.w;
        if ((part >> uint(i & 31) & 1u) == 0u) continue;
        vec4 light = lightPositions[i];
        vec3 toLight = light.w == 0.0 ? light.xyz : light.xyz - point;
        float facing = dot(direction, normalize(toLight));
        sum += lightColors[i].rgb * (smoothstep(-0.15, 0.55, facing) * lightReach(light, toLight));
    }
    return sum;
}

void main() {
#ifdef EFFECTS
    ObjectData object = objects[int(uv2.x)];
    effectColor = object.row0;
    effectTransform = object.row1;
    effectLook = object.row2;
#else
    ObjectData object = objects[gl_InstanceID];
#endif
    lights = object.lights;
    vec4 local = vec4(position, 1);
#ifdef SKINNED
    vec4 weight = weights;
    if ((flagsOf(lights) & kTwoBones) != 0u) weight = vec4(weight.xy / max(weight.x + weight.y, 1e-4), 0, 0);
    vec4 row0 = vec4(0), row1 = vec4(0), row2 = vec4(0);
    for (int i = 0; i < 4; ++i) {
        int row = int(object.row0.x) + int(bones[i]) * 3;
        row0 += boneRows[row] * weight[i];
        row1 += boneRows[row + 1] * weight[i];
        row2 += boneRows[row + 2] * weight[i];
    }
#elif defined(EFFECTS)
    vec4 row0 = vec4(1, 0, 0, 0), row1 = vec4(0, 1, 0, 0), row2 = vec4(0, 0, 1, 0);
#else
    vec4 row0 = object.row0, row1 = object.row1, row2 = object.row2;
#endif
    worldPosition = vec3(dot(row0, local), dot(row1, local), dot(row2, local));
    // The cofactor matrix transforms normals correctly under non-uniform scale; mirroring flips their sign.
    vec3 n = normal.xyz;
    vec3 turned = vec3(dot(cross(row1.xyz, row2.xyz), n), dot(cross(row2.xyz, row0.xyz), n),
                       dot(cross(row0.xyz, row1.xyz), n));
    float mirrored = dot(row0.xyz, cross(row1.xyz, row2.xyz)) < 0.0 ? -1.0 : 1.0;
    worldNormal = turned * (mirrored * inversesqrt(max(dot(turned, turned), 1e-20)));
    surfaceUv = uv;
    secondUv = uv2;
    vertexColor = color;
    vertexLight = lightOfVertex(lights, worldPosition, worldNormal);
    vec3 point = worldPosition;
#ifdef VIEW_PULL
    vec3 toEye = eye.w == 0.0 ? -viewDirection.xyz : eye.xyz - point;
    float away = max(length(toEye), 1e-4);
    point += toEye * (min(_ViewZPull, away * 0.9) / away);
#endif
    gl_Position = worldToClip * vec4(point, 1);
#ifdef DEPTH_ONLY
    gl_Position.z = max(gl_Position.z, -gl_Position.w); // clamps casters in front of the near plane
#endif
#ifdef FARTHEST
    gl_Position.z = gl_Position.w;
#endif
}
)glsl"
