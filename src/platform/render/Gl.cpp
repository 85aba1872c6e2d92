/*
 * Turns shader text into a linked program, with the driver's complaints sent to the log, and
 * limits drawing to a rectangle.
 */
#include "platform/render/Gl.h"

#include <algorithm>

#include "platform/log/Log.h"

namespace platform {

GLuint MakeProgram(const char* name, const std::string& vertexSource, const std::string& fragmentSource) {
    const GLuint program = glCreateProgram();
    const auto attach = [&](GLenum kind, const std::string& source) {
        const std::string whole = "#version 330 core\n" + source;
        const char* const text = whole.c_str();
        const GLuint shader = glCreateShader(kind);
        glShaderSource(shader, 1, &text, nullptr);
        glCompileShader(shader);
        glAttachShader(program, shader);
        // An attached shader is only marked by this, and goes together with the program.
        glDeleteShader(shader);
        GLint isGood = 0;
        glGetShaderiv(shader, GL_COMPILE_STATUS, &isGood);
        // A shader that fails is logged but does not end the work here: linking then fails too,
        // and that is what returns 0.
        if (isGood) return;
        char log[2000] = "";
        glGetShaderInfoLog(shader, sizeof log, nullptr, log);
        Log::Error(std::string("shader ") + name + ": " + log);
    };
    attach(GL_VERTEX_SHADER, vertexSource);
    attach(GL_FRAGMENT_SHADER, fragmentSource);
    glLinkProgram(program);
    GLint isGood = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isGood);
    if (isGood) return program;
    char log[2000] = "";
    glGetProgramInfoLog(program, sizeof log, nullptr, log);
    Log::Error(std::string("shader ") + name + ": " + log);
    glDeleteProgram(program);
    return 0;
}

void CutTo(const PixelArea& area) {
    glEnable(GL_SCISSOR_TEST);
    // A negative width would be an OpenGL error and leave the old rectangle in force. So x0 = 10
    // with x1 = 4 becomes width 0, and nothing is drawn.
    glScissor(area.x0, area.y0, std::max(0, area.x1 - area.x0), std::max(0, area.y1 - area.y0));
}

}  // namespace platform
