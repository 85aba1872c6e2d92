#pragma once

#include <epoxy/gl.h>

#include <string>

#include "platform/render/PixelArea.h"

// For the renderer's own sources; no header outside of it includes this.
namespace platform {

// Compiles and links, or logs what is wrong and returns 0. The version line is added.
GLuint MakeProgram(const char* name, const std::string& vertexSource, const std::string& fragmentSource);

// Nothing is drawn outside of it until GL_SCISSOR_TEST is disabled.
void CutTo(const PixelArea& area);

class Program {
public:
    Program() = default;
    Program(const char* name, const std::string& vertexSource, const std::string& fragmentSource)
        : m_id(MakeProgram(name, vertexSource, fragmentSource)) {}
    void Use() const { glUseProgram(m_id); }
    GLint Find(const char* uniform) const { return glGetUniformLocation(m_id, uniform); }

private:
    GLuint m_id = 0;
};

}  // namespace platform
