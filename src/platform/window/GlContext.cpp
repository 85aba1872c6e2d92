/*
 * Sees to it that OpenGL can be called, with a window's context or with one made here through EGL
 * that has no surface. Readiness is one flag, which SetGlReady and EnsureGl share.
 */
#include "platform/window/GlContext.h"

#define EGL_NO_X11  // its headers define None, Success and Status
#include <epoxy/egl.h>
#include <epoxy/gl.h>

#include <string>

#include "platform/log/Log.h"

namespace platform {

namespace {

bool s_isReady = false;

bool MakeSurfacelessContext() {
    EGLDisplay display = EGL_NO_DISPLAY;
    if (epoxy_has_egl_extension(EGL_NO_DISPLAY, "EGL_MESA_platform_surfaceless")) {
        display = eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, nullptr, nullptr);
    }
    if (display == EGL_NO_DISPLAY) display = eglGetDisplay(EGL_DEFAULT_DISPLAY);
    if (display == EGL_NO_DISPLAY || !eglInitialize(display, nullptr, nullptr)) return false;
    // EGL creates contexts for OpenGL ES unless told otherwise before.
    if (!eglBindAPI(EGL_OPENGL_API)) return false;
    // Left out, the surface type would default to windows, which a display without surfaces may
    // not offer.
    const EGLint wanted[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT, EGL_SURFACE_TYPE, 0, EGL_NONE};
    EGLConfig config = nullptr;
    EGLint count = 0;
    eglChooseConfig(display, wanted, &config, 1, &count);
    const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION,
                              3,
                              EGL_CONTEXT_MINOR_VERSION,
                              3,
                              EGL_CONTEXT_OPENGL_PROFILE_MASK,
                              EGL_CONTEXT_OPENGL_CORE_PROFILE_BIT,
                              EGL_NONE};
    const EGLContext context =
        eglCreateContext(display, count > 0 ? config : nullptr, EGL_NO_CONTEXT, version);
    // With no surface bound there is no default framebuffer, so drawing has to go to framebuffer
    // objects.
    return context != EGL_NO_CONTEXT && eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context);
}

}  // namespace

bool EnsureGl() {
    if (s_isReady) return true;
    // Kept apart from s_isReady: a failure stops further attempts and log lines, yet a window that
    // later brings a context still counts.
    static bool s_hasFailed = false;
    if (s_hasFailed) return false;
    if (!MakeSurfacelessContext()) {
        s_hasFailed = true;
        Log::Error("graphics: no OpenGL 3.3 on this machine, nothing will be drawn");
        return false;
    }
    return s_isReady = true;
}

bool IsEglInUse() {
    return eglGetCurrentContext() != EGL_NO_CONTEXT;
}

void SetGlReady(bool isReady) {
    s_isReady = isReady;
}

}  // namespace platform
