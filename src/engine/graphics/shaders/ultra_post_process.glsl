R"glsl(
uniform sampler2D source;
uniform sampler2D bloomImage;
uniform vec4 texel;  // texel size of the source in xy, of the bloom image in zw
uniform vec4 amount; // bloom threshold, bloom, sharpening, vibrance
uniform vec4 sun;    // screen position, visibility, aspect ratio
in vec2 at;
out vec4 fragColor;

float brightness(vec3 color) { return dot(color, vec3(0.299, 0.587, 0.114)); }

#ifdef BLOOM
/// The bright pass, with a soft threshold. Single bright pixels are limited, since they would flicker.
vec3 glowing(vec2 offset) {
    vec3 color = min(texture(source, at + offset * texel.xy).rgb, vec3(4));
    float peak = max(color.r, max(color.g, color.b));
    float over = max(peak - amount.x, 0.0);
    return color * (over / max(peak, 1e-3)) / (1.0 + 0.25 * over);
}

void main() {
    vec3 sum = glowing(vec2(0)) * 0.16;
    sum += (glowing(vec2(2, 2)) + glowing(vec2(-2, 2)) + glowing(vec2(2, -2)) + glowing(vec2(-2, -2))) * 0.11;
    sum += (glowing(vec2(5, 0)) + glowing(vec2(-5, 0)) + glowing(vec2(0, 5)) + glowing(vec2(0, -5))) * 0.06;
    sum += (glowing(vec2(4, 4)) + glowing(vec2(-4, 4)) + glowing(vec2(4, -4)) + glowing(vec2(-4, -4))) * 0.04;
    fragColor = vec4(sum, 1);
}
#else
vec3 bloomAt(vec2 coord) {
    vec3 sum = texture(bloomImage, coord).rgb * 0.20;
    for (int ring = 1; ring <= 2; ++ring) {
        vec2 r = texel.zw * (ring == 1 ? 1.6 : 4.2);
        float fraction = ring == 1 ? 0.125 : 0.075;
        sum += (texture(bloomImage, coord + vec2(r.x, 0)).rgb + texture(bloomImage, coord - vec2(r.x, 0)).rgb +
                texture(bloomImage, coord + vec2(0, r.y)).rgb + texture(bloomImage, coord - vec2(0, r.y)).rgb) * fraction;
    }
    return sum;
}

void main() {
    vec4 own = texture(source, at);
    vec3 color = own.rgb;
    vec3 around = texture(source, at + vec2(texel.x, 0)).rgb + texture(source, at - vec2(texel.x, 0)).rgb +
                  texture(source, at + vec2(0, texel.y)).rgb + texture(source, at - vec2(0, texel.y)).rgb;
    // Clamped, so that edges get no halo.
    color += clamp((color - around * 0.25) * amount.z, -0.12, 0.12);
    color += bloomAt(at) * amount.y * 2.2;

    float gray = brightness(color);
    float vivid = max(color.r, max(color.g, color.b)) - min(color.r, min(color.g, color.b));
    // Vibrance: pale colours gain more saturation than saturated ones.
    color = mix(vec3(gray), color, 1.0 + (amount.w - 1.0) * (1.25 - clamp(vivid, 0.0, 1.0)));

    if (sun.z > 0.0) {
        vec2 away = (at - sun.xy) * vec2(sun.w, 1);
        float far = length(away);
        float angle = atan(away.y, away.x);
        float rays = 0.75 + 0.15 * sin(angle * 7.0 + 1.3) + 0.10 * sin(angle * 17.0);
        float glow = 0.32 * exp(-far * 3.4) * rays + 0.22 * exp(-far * 11.0);
        color += vec3(1.0, 0.90, 0.70) * (glow * sun.z) * (1.15 - 0.5 * clamp(gray, 0.0, 1.0));
    }
    float noise = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))));
    fragColor = vec4(max(color, 0.0) + (noise - 0.5) * (0.98 / 255.0), own.a);
}
#endif
)glsl"
