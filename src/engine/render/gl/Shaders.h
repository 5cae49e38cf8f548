#pragma once

#include "engine/render/DrawList.h"
#include "engine/render/gl/GlObjects.h"

// The program for one kind of run, with the places of its values.
struct RunProgram {
    explicit RunProgram(DrawList::Shader shader);

    void Use(const DrawList::Setting& setting, const DrawList::Quad& first, float time) const;

    GLuint id;
    GLint view, effectRect, effectUv, effect;
};

// Draws the bound texture over the whole target, smeared along its one value, the step between two samples.
GLuint CompileBlur();
