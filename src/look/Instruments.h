#pragma once

#include <map>
#include <string_view>
#include <tuple>
#include <vector>

namespace look {

struct Instrument;
inline constexpr float SAMPLES_A_SECOND = 44100;

// Null for an unknown name.
const Instrument* FindInstrument(std::string_view name);

// One thing that is struck, plucked or blown.
struct Stroke {
    const Instrument* m_instrument = nullptr;
    float m_start = 0;   // seconds
    float m_length = 0;  // of what is held; all else rings until it has faded
    float m_pitch = 0;   // half tones above the middle C
    float m_volume = 1;
};

// Turns strokes into samples, 44,100 a second. It remembers each note, since music repeats them.
class Ensemble {
public:
    // What rings beyond the end of the samples goes on at their beginning: music loops without a seam.
    void Play(const Stroke& stroke, std::vector<float>& samples);
    // Seconds until it can't be heard any more.
    static float LengthOf(const Stroke& stroke);

private:
    std::map<std::tuple<const Instrument*, int, int>, std::vector<float>> m_notes;
};

// Of the loudest fifth of a second, as an ear takes it, in decibels; of the whole when asked so.
float LoudnessOf(const std::vector<float>& samples, bool isWhole = false);

}  // namespace look
