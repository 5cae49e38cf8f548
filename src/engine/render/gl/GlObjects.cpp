#include "engine/render/gl/GlObjects.h"

#include <stdexcept>

GLuint CompileProgram(const std::string& vertex, const std::string& fragment) {
    const GLuint program = glCreateProgram();
    char log[1024] = "";
    for (const auto& [kind, source] : {std::pair{GL_VERTEX_SHADER, &vertex}, {GL_FRAGMENT_SHADER, &fragment}}) {
        const GLuint shader = glCreateShader(kind);
        const char* const pieces[] = {"#version 300 es\nprecision highp float;\n", source->c_str()};
        glShaderSource(shader, 2, pieces, nullptr);
        glCompileShader(shader);
        if (!log[0]) glGetShaderInfoLog(shader, sizeof log, nullptr, log);
        glAttachShader(program, shader);
        glDeleteShader(shader);
    }
    glLinkProgram(program);
    GLint linked = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &linked);
    if (linked) return program;
    if (!log[0]) glGetProgramInfoLog(program, sizeof log, nullptr, log);
    throw std::runtime_error(std::string("A shader does not compile: ") + log);
}

GLuint MakeTexture(GLenum format, Vector2Int size) {
    GLuint texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, format, size.x, size.y);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return texture;
}

GLuint MakeDepthBuffer(GLenum format, Vector2Int size) {
    GLuint buffer = 0;
    glGenRenderbuffers(1, &buffer);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    glRenderbufferStorage(GL_RENDERBUFFER, format, size.x, size.y);
    return buffer;
}

RenderTarget::RenderTarget(Vector2Int size, GLuint sharedDepth) : RenderTarget(MakeTexture(GL_RGBA8, size), size) {
    if (!sharedDepth) depthAndStencil = MakeDepthBuffer(GL_DEPTH24_STENCIL8, size);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, sharedDepth ? GL_DEPTH_ATTACHMENT : GL_DEPTH_STENCIL_ATTACHMENT,
                              GL_RENDERBUFFER, sharedDepth ? sharedDepth : depthAndStencil);
}

RenderTarget::RenderTarget(GLuint texture, Vector2Int size) : size(size), texture(texture) {
    glGenFramebuffers(1, &frameBuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, frameBuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
}

RenderTarget::~RenderTarget() {
    glDeleteFramebuffers(1, &frameBuffer);
    glDeleteRenderbuffers(1, &depthAndStencil);
    glDeleteTextures(1, &texture);
}

void RenderTarget::Bind() const {
    glBindFramebuffer(GL_FRAMEBUFFER, frameBuffer);
    glViewport(0, 0, size.x, size.y);
}
