R"glsl(
uniform sampler2D source;
uniform vec4 tint;
in vec2 at;
out vec4 fragColor;
void main() {
    fragColor = texture(source, at);
#ifdef TINTED
    fragColor *= tint;
#endif
}
)glsl"
