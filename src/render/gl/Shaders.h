#pragma once

#include "render/gl/OpenGLErrors.h"

#include <QOpenGLShaderProgram>

#include <memory>

// The vertex attributes of all shader programs, by location.
enum TShaderAttribute {
    atVector,
    atNormal,
    atColor,
    atPlace,
    atSize,
    atAxisX,
    atAxisY,
    atAxisZ,
    atTexCoord,
    ShaderAttributeCount
};

// All programs are built from one source; these flags switch its features on.
enum TShaderFeature {
    sfShape = 1,      // instances of a unit shape
    sfLit = 2,        // directional light
    sfId = 4,         // ids instead of colours
    sfAtlas = 8,      // colours from the label atlas
    sf2D = 16,        // depth from the order of the records
    sfStipple = 32,   // dashed lines
    sfFaceted = 64,   // the normal of the provoking vertex holds for its triangle
    sfBands = 128,    // colours from the lookup texture of a shading
    sfLineQuads = 256 // lines are expanded to quads
};

// The driver refuses a shader. Its log is the message.
class EShader : public EOpenGL
{
    using EOpenGL::EOpenGL;
};

// Compiles and links a program in the current context. Throws EShader when that fails.
std::unique_ptr<QOpenGLShaderProgram> CreateShaderProgram(int Features);
