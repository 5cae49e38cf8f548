/*
 * Draws keepers as small 3D models into squares on shared sheets. Draw decides for each job
 * whether its square must be drawn anew, going by what `drawn` remembers of earlier calls.
 * DrawSquare then clears the keeper's part of the square and runs two passes over one mesh, first
 * the faces and then the outline. A mesh goes to the graphics card when its model is first drawn.
 */
#include "engine/render/gl/KeeperSheets.h"

#include <utility>

namespace {

// Both passes place points alike. Bones may be squashed, so normals go by the cofactors of their matrices; times the
// determinant, as it is negative in a mirror.
const char* const placing = R"(
layout(location = 0) in vec3 point;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec3 edge;
layout(location = 3) in vec4 traits;
layout(location = 4) in vec3 light;
layout(location = 5) in vec3 middle;
layout(location = 6) in vec3 dark;
layout(location = 7) in vec3 line;
uniform vec4 places[3 * 40];
uniform vec4 frame;   // scale, height of the middle, depth, width of a line

vec4 Placed(int bone, float nearer) {
    vec4 p = vec4(point, 1);
    vec3 seen = vec3(dot(places[bone], p), dot(places[bone + 1], p), dot(places[bone + 2], p));
    return vec4(seen.x * frame.x, (seen.y - frame.y) * frame.x, -(seen.z + nearer) * frame.z, 1);
}

vec3 Turned(int bone, vec3 way) {
    vec3 x = places[bone].xyz, y = places[bone + 1].xyz, z = places[bone + 2].xyz;
    return vec3(dot(cross(y, z), way), dot(cross(z, x), way), dot(cross(x, y), way)) * dot(x, cross(y, z));
}
)";

// The sun stands at the upper left, as in all pictures of the game. Points are close enough to be lit one by one; only
// the small round shine is found by the pixel, from how far its face is turned away.
const char* const faceVertex = R"(
out vec3 colour;
out vec2 aside;
void main() {
    int bone = int(traits.x * 255. + .5) * 3;
    gl_Position = Placed(bone, traits.w * .08);
    vec3 way = normalize(Turned(bone, normal));
    float sun = dot(way, vec3(-.5, .72, .48)) * .5 + .5;
    colour = mix(mix(dark, middle, smoothstep(.1, .52, sun)), light, smoothstep(.6, 1., sun));
    aside = vec2(dot(way, vec3(.9, .1, .42)), dot(way, vec3(.15, .83, -.54))) + 9. * (1. - traits.z);
})";

// Alpha is 1 here and the sheet is cleared to 0, so alpha tells the keeper from the empty ground.
const char* const faceFragment = R"(
in vec3 colour;
in vec2 aside;
out vec4 pixel;
void main() { pixel = vec4(mix(colour, vec3(1), .5 * smoothstep(.12, .05, dot(aside, aside))), 1); })";

// Inner faces, grown by the line's width; a little behind, so that parts of one body flow together.
const char* const lineVertex = R"(
out vec3 colour;
void main() {
    int bone = int(traits.x * 255. + .5) * 3;
    gl_Position = Placed(bone, traits.w * .1 - .05);
    gl_Position.xy += normalize(Turned(bone, edge).xy + 1e-6) * frame.w * traits.y;
    colour = line;
})";

const char* const lineFragment = R"(
in vec3 colour;
out vec4 pixel;
void main() { pixel = vec4(colour, 1); })";

// The vertex array remembers the element buffer bound while it is bound itself, so it must come
// first; DrawSquare then needs to bind nothing else.
GLuint Upload(const KeeperModel& model) {
    using Vertex = KeeperModel::Vertex;
    GLuint array = 0, buffers[2] = {};
    glGenVertexArrays(1, &array);
    glBindVertexArray(array);
    glGenBuffers(2, buffers);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBufferData(GL_ARRAY_BUFFER, model.vertices.size_bytes(), model.vertices.data(), GL_STATIC_DRAW);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, model.indices.size_bytes(), model.indices.data(), GL_STATIC_DRAW);
    glVertexAttribPointer(0, 3, GL_FLOAT, false, sizeof(Vertex), nullptr);
    // These fields must lie side by side in Vertex, four bytes each. Bytes arrive divided by 255,
    // so the shader gets bone 5 as 5/255 and turns it back: 5.5, cut to 5, times 3, so its rows
    // start at 15.
    for (int i = 0; i < 7; ++i) {  // normal, edge, and five of unsigned bytes
        const auto place = reinterpret_cast<void*>(offsetof(Vertex, normal) + i * sizeof(Vertex::normal));
        glVertexAttribPointer(i + 1, 4, i < 2 ? GL_BYTE : GL_UNSIGNED_BYTE, true, sizeof(Vertex), place);
    }
    for (int i = 0; i < 8; ++i) glEnableVertexAttribArray(i);
    return array;
}

}  // namespace

KeeperSheets::Pass::Pass(const char* vertex, const char* fragment)
    : program(CompileProgram(std::string(placing) + vertex, fragment)),
      places(glGetUniformLocation(program, "places")),
      frame(glGetUniformLocation(program, "frame")) {}

KeeperSheets::KeeperSheets()
    : geometryPass(faceVertex, faceFragment),
      outlinePass(lineVertex, lineFragment),
      depth(MakeDepthBuffer(GL_DEPTH_COMPONENT16, Vector2Int(KeeperJob::sheetSize))) {}

// Jobs are matched to `drawn` by their place in the list. Blending stays off afterwards, so
// whoever draws next must set it.
void KeeperSheets::Draw(std::span<const KeeperJob> jobs, const Occlusion* occlusion, bool mayBeOneFrameOld) {
    glDisable(GL_BLEND);
    for (const GLenum state : {GL_DEPTH_TEST, GL_CULL_FACE, GL_SCISSOR_TEST}) glEnable(state);
    glClearColor(0, 0, 0, 0);
    ++round;
    drawn.resize(jobs.size());
    for (std::size_t i = 0; i < jobs.size(); ++i) {
        const KeeperJob& job = jobs[i];
        // With its entry emptied, the keeper is drawn afresh once it comes into sight.
        if (occlusion && !occlusion->Shows(job.quad)) {
            drawn[i] = {};
            continue;
        }
        const Square square{job.picture.owner, job.picture.model, job.sheet, job.corner, job.pixels};
        const Rect &ink = job.picture.ink, &oldInk = drawn[i].second;
        // The old ink is that of the last drawing, not of the last frame, so slow moves add up
        // until they reach the slack.
        const Vector2 moved = glm::max(glm::abs(ink.min - oldInk.min), glm::abs(ink.max - oldInk.max));
        const bool isThere = drawn[i].first == square && std::max(moved.x, moved.y) < KeeperPicture::slack;
        // Round 4 leaves out jobs 1 and 3, round 5 jobs 0 and 2, so no square is left out twice
        // running.
        if (mayBeOneFrameOld && isThere && (i + round) % 2 == 1) continue;
        drawn[i] = {square, ink};
        DrawSquare(job);
    }
    for (const GLenum state : {GL_DEPTH_TEST, GL_CULL_FACE, GL_SCISSOR_TEST}) glDisable(state);
    glFrontFace(GL_CCW);
}

void KeeperSheets::DrawSquare(const KeeperJob& job) {
    while (job.sheet >= std::ssize(sheets)) sheets.emplace_back(Vector2Int(KeeperJob::sheetSize), depth);
    sheets[job.sheet].Bind();
    glViewport(job.corner.x, job.corner.y, job.pixels, job.pixels);
    const KeeperPicture& keeper = job.picture;
    const KeeperModel& model = *keeper.model;
    const Rect used = keeper.Ink(KeeperPicture::rim + 2 * KeeperPicture::slack);
    const Vector2Int low = glm::floor(used.min * Vector2(job.pixels)), high = glm::ceil(used.max * Vector2(job.pixels));
    // The viewport does not limit glClear, but the scissor does: without it the neighbours on the
    // sheet would be wiped too.
    glScissor(job.corner.x + low.x, job.corner.y + low.y, high.x - low.x, high.y - low.y);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    // A mirror reverses the order of corners on screen, and culling would take the wrong sides.
    glFrontFace(keeper.mirrored ? GL_CW : GL_CCW);

    GLuint& mesh = meshes[&model];
    if (!mesh) mesh = Upload(model);
    glBindVertexArray(mesh);
    // The faces go first: they hide most of the outline's hull before it is shaded.
    for (const Pass* pass : {&geometryPass, &outlinePass}) {
        constexpr float width = KeeperPicture::width;
        const bool outer = pass == &geometryPass;
        glUseProgram(pass->program);
        glUniform4fv(pass->places, 3 * model.bones.size(), &keeper.places[0][0][0]);
        // Height -below lands at -1 and width - below at 1. The square is 2 wide in these units,
        // so a line of 3 in 300 pixels becomes .02.
        glUniform4f(pass->frame, 2 / width, width / 2 - KeeperPicture::below, 0.2f, job.line * 2 / job.pixels);
        // Of the grown hull only the far sides are kept, so it shows around the faces but not over
        // them. The outlined triangles must come first among the indices.
        glCullFace(outer ? GL_BACK : GL_FRONT);
        glDrawElements(GL_TRIANGLES, outer ? model.indices.size() : model.counts.lined, GL_UNSIGNED_SHORT, nullptr);
    }
}
