#pragma once

#include <GLES3/gl3.h>

#include <string>

#include "engine/core/Math.h"

// What is made here goes with its context, unless its owner says otherwise.

// Sources come without their version line. Throws what the compiler says.
GLuint CompileProgram(const std::string& vertex, const std::string& fragment);

// Smooth, not repeated, and bound.
GLuint MakeTexture(GLenum format, Vector2Int size);

GLuint MakeDepthBuffer(GLenum format, Vector2Int size);

// A texture that is drawn into, with depth and stencil of its own unless it shares a depth buffer.
class RenderTarget {
public:
    explicit RenderTarget(Vector2Int size, GLuint sharedDepth = 0);
    RenderTarget(GLuint texture, Vector2Int size);  // with neither
    RenderTarget(const RenderTarget&) = delete;
    ~RenderTarget();

    void Bind() const;

    const Vector2Int size;
    GLuint texture;  // whoever wants to keep it leaves 0 here

private:
    GLuint depthAndStencil = 0, frameBuffer = 0;
};
