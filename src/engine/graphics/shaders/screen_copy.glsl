R"glsl(
uniform sampler2D source;
uniform vec4 tint;
in vec2 at;
out vec4 picture;
void main() {
    picture = texture(source, at);
#ifdef TINTED
    picture *= tint;
#endif
}
)glsl"
