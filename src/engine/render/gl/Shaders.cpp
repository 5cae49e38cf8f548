/*
 * Builds the shader programs that draw runs of quads, and the one that blurs. All run programs
 * share one vertex shader and one fragment head; MainOf adds the few lines in which they differ.
 * RunProgram looks up the uniforms once, and Use sets them before a run is drawn. Colours are
 * handled as premultiplied by alpha.
 */
#include "engine/render/gl/Shaders.h"

namespace {

using Shader = DrawList::Shader;

const char* const runVertex = R"(
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uvIn;
layout(location = 2) in vec4 tintIn;
layout(location = 3) in vec4 extraIn;
uniform vec4 view, effectRect;   // both: a corner, and one over the size
out vec2 uv, share;
COLOURS out vec4 tint, extra;
void main() {
    gl_Position = vec4((position - view.xy) * view.zw * 2. - 1., 0, 1);
    share = (position - effectRect.xy) * effectRect.zw;
    uv = uvIn;
    tint = tintIn;
    extra = extraIn;
})";

// A branch or a max() here would cost a software rasteriser a third of its speed; the frame buffer clamps.
const char* const runFragment = R"(
uniform sampler2D picture, behind;
uniform vec4 effectUv, effect;
in vec2 uv, share;
COLOURS in vec4 tint, extra;
out vec4 pixel;
vec4 Shaded(vec4 texel) {
    vec3 greyed = mix(texel.rgb, vec3(dot(texel.rgb, vec3(.3, .59, .11))), extra.a);
    return vec4(greyed * tint.rgb + extra.rgb * texel.a, texel.a * tint.a);
}
)";

// Each text becomes the body of main(), after the declarations in runFragment, and must set
// `pixel` or discard.
const char* MainOf(Shader shader) {
    switch (shader) {
    case Shader::Text:
        // extra.x is the value at the edge and extra.y the steepness. With .5 and .1 the slope is
        // 12.75: a texel of .5 gives half cover, one of .54 already full cover.
        return "pixel = tint * clamp((texture(picture, uv).r - extra.x) * extra.y * 127.5 + .5, 0., 1.);";
    case Shader::Keeper:  // four looks on a turned grid: the plain mean of four texels leaves steps in the outline
        // `other` is `one` turned by a right angle after the division by the size, which is right
        // only for square textures, as the keepers' sheets are.
        return R"(
                vec2 one = vec2(.8, .35) / vec2(textureSize(picture, 0)), other = vec2(-one.y, one.x);
                pixel = Shaded(.25 * (texture(picture, uv + one) + texture(picture, uv - one) +
                                      texture(picture, uv + other) + texture(picture, uv - other)));)";
    // The bound of .02 is the same in Unmask, so that both touch the same pixels of a picture.
    case Shader::Mask: return "if (texture(picture, uv).a < .02) discard; pixel = vec4(0);";
    case Shader::Unmask:  // along the mask's soft edge, what was behind it shows through again
        return R"(
                float inside = texture(picture, uv).a;
                if (inside < .02) discard;
                pixel = vec4(texelFetch(behind, ivec2(gl_FragCoord.xy), 0).rgb, 1) * (1. - inside);)";
    case Shader::Shining:  // strength, place, width; the band leans like a slash
        // White is scaled by the pixel's alpha, so clear parts stay clear. The 1e-4 keeps a width
        // of 0 from dividing by zero. With a place of .5 the band crosses share.y 0 at x .29 and
        // share.y 1 at x .71.
        return R"(
                pixel = Shaded(texture(picture, uv));
                float away = abs(share.x * .7 + (1. - share.y) * .3 - effect.y) / (effect.z * .08 + 1e-4);
                pixel.rgb = mix(pixel.rgb, vec3(pixel.a), effect.x * (1. - smoothstep(0., 1., away)));)";
    case Shader::Wave:  // height, frequency, phase
        // The clamp keeps the shifted look inside the picture's own part of the texture; min and
        // max allow for flipped corners.
        return R"(
                vec2 at = uv + vec2(0, (effectUv.w - effectUv.y) * effect.x * sin(share.x * effect.y + effect.z));
                at = clamp(at, min(effectUv.xy, effectUv.zw), max(effectUv.xy, effectUv.zw));
                pixel = Shaded(texture(picture, at));)";
    default: return "pixel = Shaded(texture(picture, uv));";
    }
}

GLuint Compile(Shader shader) {
    // Only a gradient blends the colours of its corners; with flat, a triangle takes them from one
    // corner.
    const std::string head = shader == Shader::Gradient ? "#define COLOURS smooth\n" : "#define COLOURS flat\n";
    return CompileProgram(head + runVertex, head + runFragment + "void main() {" + MainOf(shader) + "}");
}

// The rect must have a size, as its width and height are divisors.
void SetFrame(GLint place, const Rect& rect) {
    glUniform4f(place, rect.min.x, rect.min.y, 1 / rect.Size().x, 1 / rect.Size().y);
}

}  // namespace

RunProgram::RunProgram(Shader shader)
    : id(Compile(shader)),
      view(glGetUniformLocation(id, "view")),
      effectRect(glGetUniformLocation(id, "effectRect")),
      effectUv(glGetUniformLocation(id, "effectUv")),
      effect(glGetUniformLocation(id, "effect")) {
    // glUniform1i sets the program in use. Programs without `behind` get place -1, which GL
    // ignores; `picture` keeps its default, unit 0.
    glUseProgram(id);
    glUniform1i(glGetUniformLocation(id, "behind"), 1);
}

void RunProgram::Use(const DrawList::Setting& setting, const DrawList::Quad& first, float time) const {
    glUseProgram(id);
    SetFrame(view, setting.view);
    // The linker drops uniforms that a shader does not use, so the place is -1 except for Shining
    // and Wave.
    if (effect < 0) return;
    const Effect& values = setting.effect;
    // Corners 0 and 2 lie opposite each other. The whole run goes by the uv of its first quad.
    const Rect uv{Vector2(first[0].uv) / 65535.f, Vector2(first[2].uv) / 65535.f};
    SetFrame(effectRect, setting.effectRect);
    glUniform4f(effectUv, uv.min.x, uv.min.y, uv.max.x, uv.max.y);
    if (values.kind == Effect::Kind::Shining)
        glUniform4f(effect, values.alpha, values.edgePosition, values.edgeWidth, 0);
    else glUniform4f(effect, values.alpha * values.onOff * values.amplitude, values.frequency, values.speed * time, 0);
}

// Needs no vertex buffer: vertices 0 to 3 become the corners (0,0), (1,0), (0,1) and (1,1).
// Dividing by the sum of the 13 weights keeps the brightness.
GLuint CompileBlur() {
    return CompileProgram(R"(
        out vec2 uv;
        void main() {
            uv = vec2(gl_VertexID & 1, gl_VertexID >> 1);
            gl_Position = vec4(uv * 2. - 1., 0, 1);
        })",
                          R"(
        uniform sampler2D picture;
        uniform vec2 stride;
        in vec2 uv;
        out vec4 pixel;
        void main() {
            vec4 sum = vec4(0);
            float weights = 0.;
            for (float i = -6.; i <= 6.; ++i) {
                float weight = exp(-i * i / 10.);
                sum += texture(picture, uv + i * stride) * weight;
                weights += weight;
            }
            pixel = sum / weights;
        })");
}
