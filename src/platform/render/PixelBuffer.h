#pragma once

#include "platform/math/Vec.h"
#include "platform/render/Gl.h"
#include "platform/render/PixelArea.h"

namespace platform {

// Colours and depths to draw into, with one sample of each pixel or several.
class PixelBuffer {
public:
    explicit PixelBuffer(int samples) : m_samples(samples) {}
    // What it holds is lost when their number changes.
    void SetSamples(int samples);
    // Whether it is a new one, which holds nothing.
    bool Fit(Int2 size);
    // The same where there isn't enough of it already: for those who share one and keep nothing in it.
    void MakeRoom(Int2 size);
    GLuint Frame() const { return m_frame; }
    // The same colours without depths, where there is one sample: a processor draws flat shapes faster there.
    GLuint FlatFrame() const { return m_flatFrame; }
    Int2 Size() const { return m_size; }
    // The colours as a texture, where there is one sample.
    GLuint Picture() const { return m_colour; }

private:
    int m_samples;
    Int2 m_size;
    GLuint m_frame = 0, m_flatFrame = 0, m_colour = 0, m_depth = 0;
};

// From one frame to the same place of another; several samples become one.
void CopyPixels(GLuint from, GLuint to, const PixelArea& area, GLbitfield what);

}  // namespace platform
