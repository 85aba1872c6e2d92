/*
 * Computes the sound of instruments from a table of numbers. Ensemble::Play asks MakeNote for a
 * note the first time its instrument, pitch and length turn up, keeps it, and mixes it into the
 * caller's samples. MakeNote takes the length from RingsFor, adds up the partials, then a plucked
 * string or noise, and smooths both ends last, when everything is in. Instruments are handed out
 * as pointers into the constant table, so they can serve as keys. LoudnessOf stands apart and
 * measures finished samples.
 */
#include "look/Instruments.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <iterator>
#include <numbers>
#include <utility>

// Things lie on felt by a lamp: bone and wood are short and dry, stone is dull, glass and brass ring on. Each
// is a few partials, which fade the sooner the higher they are, and the noise of the stroke itself. Strings
// are plucked: a noise that goes round in a line as long as one swing and loses its sharpness there.
namespace look {

struct Partial {
    float m_ratio = 0, m_volume = 0;
    float m_seconds = 0;  // until a third is left; 0 while the note is held
};
struct Noise {
    float m_volume = 0, m_brightness = 0;  // Hz
    float m_seconds = 0;                   // as above; 0 for breath
};
// The table fills this by position, so the order of the fields counts. A release above 0 marks a
// held instrument, whose length comes from the stroke, and m_string above 0 puts AddString in the
// place of the noise.
struct Instrument {
    const char* m_name;
    Partial m_partials[6];
    Noise m_noise{};
    float m_attack = 0.0006f, m_release = 0;
    float m_spread = 0;  // between two that play together, in hundredths of a half tone
    float m_fall = 0;    // how much higher a skin begins than it ends
    float m_string = 0;  // seconds that a plucked middle C rings; its sharpness is the noise's
};

namespace {

constexpr float RATE = SAMPLES_A_SECOND, TURN = 2 * std::numbers::pi_v<float>;
constexpr float FADED = 5;  // times the time in which a third is left: 43 dB

constexpr Instrument INSTRUMENTS[] = {
    // On the table
    {"bone",
     {{1, .5f, .026f}, {2.57f, 1, .017f}, {4.63f, .9f, .011f}, {7.1f, .5f, .007f}},
     {.9f, 7000, .003f}},
    {"wood",
     {{1, .8f, .06f}, {2.76f, .9f, .035f}, {5.4f, .5f, .02f}, {8.93f, .25f, .011f}},
     {.6f, 3500, .004f}},
    {"stone",
     {{1, .7f, .05f}, {1.47f, .8f, .04f}, {2.09f, .9f, .028f}, {3.42f, .7f, .016f}, {5.1f, .4f, .01f}},
     {1.2f, 2200, .012f}},
    {"glass",
     {{1, 1, .32f}, {2.32f, .4f, .2f}, {4.25f, .22f, .11f}, {6.63f, .1f, .06f}},
     {.06f, 8000, .002f}},
    {"brass",
     {{1, 1, .16f}, {1.483f, .35f, .13f}, {2.74f, .6f, .09f}, {3.76f, .35f, .06f}, {5.4f, .25f, .04f}},
     {.15f, 9000, .002f}},
    {"bell",
     {{.5f, .25f, .7f},
      {1, 1, .55f},
      {2, .45f, .35f},
      {3, .25f, .22f},
      {4.2f, .15f, .12f},
      {5.4f, .08f, .07f}},
     {.05f, 5000, .003f}},
    {"felt", {}, {1, 700, .035f}, .004f},
    {"cloth", {}, {1, 2200, .07f}, .03f},
    {"air", {}, {1, 3500, .16f}, .09f},
    {"spark", {}, {1, 9000, .012f}, .0006f},
    {"skin",
     {{1, .8f, .13f}, {1.59f, -.6f, .08f}, {2.14f, .5f, .06f}, {2.65f, -.3f, .04f}, {3.5f, .2f, .03f}},
     {.5f, 2400, .008f},
     .0008f,
     0,
     0,
     .5f},
    {"rumble",
     {{1, .7f, .35f}, {1.5f, .6f, .25f}, {2.1f, .5f, .18f}, {3.1f, .3f, .12f}},
     {2.5f, 420, .3f},
     .01f,
     0,
     0,
     .3f},
    // Beside it
    {"box",
     {{1, 1, .5f}, {2.01f, .15f, .3f}, {5.4f, .22f, .06f}, {8.2f, .08f, .03f}},
     {.04f, 5000, .003f},
     .001f},
    {"harp", {}, {1, 3600}, .001f, 0, 0, 0, 3},
    {"lute", {}, {1, 4500}, .001f, 0, 0, 0, 2},
    {"bass", {}, {1, 900}, .003f, .12f, 0, 0, 5},
    {"pad", {{1, 1}, {2, .34f}, {3, .16f}, {4, .06f}, {5, .03f}}, {}, .45f, .9f, 9},
    {"flute", {{1, 1}, {2, .22f}, {3, .1f}, {4, .03f}}, {.05f, 2600}, .06f, .16f, 5},
    {"cello", {{1, 1}, {2, .6f}, {3, .42f}, {4, .25f}, {5, .16f}, {6, .1f}}, {.03f, 1800}, .025f, .12f, 8},
    {"horn", {{1, 1}, {2, .75f}, {3, .5f}, {4, .28f}, {5, .14f}, {6, .07f}}, {.02f, 1500}, .07f, .25f, 7},
    {"choir", {{1, 1}, {2, .5f}, {3, .12f}, {4, .18f}, {5, .05f}}, {.03f, 1400}, .3f, .7f, 14},
};

float FrequencyOf(float pitch) {
    return 261.626f * std::exp2(pitch / 12);
}

// The same each time.
class Dice {
public:
    float Roll() {
        m_state = m_state * 1664525 + 1013904223;
        return static_cast<float>(m_state >> 8) / 8388608.0f - 1;
    }

private:
    uint32_t m_state = 12345;
};

// A turning vector for each of the next samples, so that none has to wait for the one before.
void AddPartial(std::vector<float>& note, float frequency, const Partial& partial) {
    constexpr size_t AHEAD = 8;
    // Above half the sampling rate a tone would fold back as a false lower one, so partials beyond
    // 19,845 Hz are left out.
    if (frequency > RATE * 0.45f) return;
    const float turn = TURN * frequency / RATE;
    const float fade = partial.m_seconds > 0 ? std::exp(-1 / (partial.m_seconds * RATE)) : 1;
    const float size = std::pow(fade, static_cast<float>(AHEAD));
    const float turnX = std::cos(turn * AHEAD) * size, turnY = std::sin(turn * AHEAD) * size;
    float x[AHEAD], y[AHEAD], level = partial.m_volume;
    for (size_t i = 0; i < AHEAD; ++i, level *= fade) {
        x[i] = std::cos(turn * static_cast<float>(i)) * level;
        y[i] = std::sin(turn * static_cast<float>(i)) * level;
    }
    float* out = note.data();
    const float heard = partial.m_seconds > 0 ? partial.m_seconds * FADED * RATE : 1e9f;
    // What doesn't fill eight samples is left out. MakeNote rounds the note up to a multiple of
    // eight, so a held partial still reaches its end.
    for (size_t left = std::min(note.size(), static_cast<size_t>(heard)) / AHEAD; left > 0;
         --left, out += AHEAD) {
        for (size_t i = 0; i < AHEAD; ++i) {
            out[i] += y[i];
            const float next = x[i] * turnX - y[i] * turnY;
            y[i] = x[i] * turnY + y[i] * turnX;
            x[i] = next;
        }
    }
}

// A skin is tighter while it is struck.
void AddFalling(std::vector<float>& note, float frequency, float fall, const Partial& partial) {
    // m_seconds must be above 0 here: with 0 the fade would be 0 and the partial silent. With a
    // fall of 0.5 the tone starts 1.5 times as high, and after 0.03 s it is still 1.18 times as
    // high.
    const float fade = std::exp(-1 / (partial.m_seconds * RATE)), settle = std::exp(-1 / (0.03f * RATE));
    float x = partial.m_volume, y = 0, above = fall;
    for (float& sample : note) {
        const float turn = TURN * frequency * (1 + above) / RATE;
        x -= turn * y;
        // This takes the x just changed. With the old x the vector would grow with every turn.
        y += turn * x;
        x *= fade;
        y *= fade;
        above *= settle;
        sample += y;
    }
}

void AddNoise(std::vector<float>& note, const Noise& noise) {
    const float fade = noise.m_seconds > 0 ? std::exp(-1 / (noise.m_seconds * RATE)) : 1;
    // Two filters in a row: the first weakens what lies above the brightness, and taking the
    // second from it removes the slow part below about a fifth of that.
    const float high = 1 - std::exp(-TURN * noise.m_brightness / RATE), low = high * 0.2f;
    Dice dice;
    float smooth = 0, smoother = 0, level = noise.m_volume;
    for (float& sample : note) {
        smooth += (dice.Roll() - smooth) * high;
        smoother += (smooth - smoother) * low;
        sample += (smooth - smoother) * level;
        level *= fade;
    }
}

void AddString(std::vector<float>& note, float frequency, const Instrument& string) {
    const float swing = RATE / frequency - 0.5f;  // the averaging takes half a sample
    const size_t length = static_cast<size_t>(swing);
    // At middle C a swing is 168.56 samples: 168 whole ones, 0.06 between two, and the half from
    // averaging. Without the share between two, high strings would be out of tune.
    const float rest = swing - static_cast<float>(length);
    const float seconds = string.m_string * std::min(1.5f, std::sqrt(261.6f / frequency));
    // The loss of one swing, set so that a thousandth is left after `seconds`: a harp's middle C
    // makes 785 swings in 3 s, so each keeps 0.991.
    const float loss = std::pow(0.001f, 1 / (frequency * seconds));
    constexpr float PLUCKED = 0.35f;
    std::vector<float> line(length + 1);
    Dice dice;
    const float sharpness = 1 - std::exp(-TURN * string.m_noise.m_brightness / RATE);
    float smooth = 0, middle = 0;
    for (float& sample : line) {
        smooth += (dice.Roll() - smooth) * sharpness;
        sample = smooth;
        middle += smooth / static_cast<float>(line.size());
    }
    float strength = 0;
    for (float& sample : line) {
        // A constant part would go round as an offset, since averaging leaves it as it is.
        sample -= middle;
        strength += sample * sample / static_cast<float>(line.size());
    }
    for (float& sample : line)
        sample *= PLUCKED / std::sqrt(strength);
    float before = 0;
    for (size_t i = 0, at = 0; i < note.size(); ++i) {
        const size_t next = at + 1 == line.size() ? 0 : at + 1;
        // line[at] is the oldest sample and line[next] the one after it; both must be read before
        // line[at] is written over.
        const float here = line[next] + (line[at] - line[next]) * rest;
        note[i] += here;
        line[at] = (here + before) * 0.5f * loss;
        before = here;
        at = next;
    }
}

// The stroke's length counts just for instruments with a release. A string stops at 0.8 of its
// time, 2.4 s for the harp; the others go on for five times their longest fade, 1.6 s for glass.
float RingsFor(const Instrument& instrument, float length) {
    if (instrument.m_release > 0) return length + instrument.m_release;
    if (instrument.m_string > 0) return instrument.m_string * 0.8f;
    float seconds = instrument.m_noise.m_seconds;
    for (const Partial& partial : instrument.m_partials)
        seconds = std::max(seconds, partial.m_seconds);
    return instrument.m_attack + seconds * FADED;
}

std::vector<float> MakeNote(const Instrument& instrument, float pitch, float length) {
    // Setting the low three bits and adding 1 gives a multiple of eight: 5,759 becomes 5,760. The
    // result is never empty, which Play relies on to tell a note that isn't made yet.
    std::vector<float> note((static_cast<size_t>(RingsFor(instrument, length) * RATE) | 7) + 1);
    const float frequency = FrequencyOf(pitch);
    for (const Partial& partial : instrument.m_partials) {
        if (partial.m_ratio <= 0) continue;
        if (instrument.m_fall > 0) {
            AddFalling(note, frequency * partial.m_ratio, instrument.m_fall, partial);
        } else if (instrument.m_spread > 0) {
            // The second one is softer, or they would silence each other now and then.
            const float aside = frequency * partial.m_ratio * std::exp2(instrument.m_spread / 1200);
            AddPartial(note, frequency * partial.m_ratio, {1, partial.m_volume * 0.8f, partial.m_seconds});
            AddPartial(note, aside, {1, partial.m_volume * 0.2f, partial.m_seconds});
        } else {
            AddPartial(note, frequency * partial.m_ratio, partial);
        }
    }
    if (instrument.m_string > 0) {
        AddString(note, frequency, instrument);
    } else if (instrument.m_noise.m_volume > 0) {
        AddNoise(note, instrument.m_noise);
    }
    // No stroke begins or ends with a crack.
    const auto shape = [&](size_t count, bool isEnd) {
        count = std::min(count, note.size());
        for (size_t i = 0; i < count; ++i) {
            const float share = static_cast<float>(i) / static_cast<float>(count);
            note[isEnd ? note.size() - 1 - i : i] *= share * share * (3 - 2 * share);
        }
    };
    shape(static_cast<size_t>(instrument.m_attack * RATE), false);
    // Even what has no release gets 0.008 s, 352 samples, as a struck note still holds a little
    // sound where it is cut.
    shape(static_cast<size_t>(std::max(instrument.m_release, 0.008f) * RATE), true);
    return note;
}

}  // namespace

const Instrument* FindInstrument(std::string_view name) {
    const auto found = std::find_if(std::begin(INSTRUMENTS), std::end(INSTRUMENTS),
                                    [&](const Instrument& instrument) { return instrument.m_name == name; });
    return found == std::end(INSTRUMENTS) ? nullptr : found;
}

float Ensemble::LengthOf(const Stroke& stroke) {
    return RingsFor(*stroke.m_instrument, stroke.m_length);
}

void Ensemble::Play(const Stroke& stroke, std::vector<float>& samples) {
    // Pitches are rounded to hundredths of a half tone and lengths to thousandths of a second, so
    // nearly equal strokes share a note. The volume isn't in the key, as it is applied while
    // mixing.
    const auto key = std::tuple(stroke.m_instrument, static_cast<int>(std::lround(stroke.m_pitch * 100)),
                                static_cast<int>(std::lround(stroke.m_length * 1000)));
    std::vector<float>& note = m_notes[key];
    if (note.empty()) note = MakeNote(*stroke.m_instrument, stroke.m_pitch, stroke.m_length);
    // The samples must not be empty. A start past their end wraps round.
    size_t at = static_cast<size_t>(stroke.m_start * RATE) % samples.size();
    // With 10 samples, a start at 7 and a note of 8, three go to the end and five to the
    // beginning. A longer note goes round again.
    for (size_t done = 0; done < note.size(); at = 0) {
        const size_t count = std::min(note.size() - done, samples.size() - at);
        for (size_t i = 0; i < count; ++i)
            samples[at + i] += note[done + i] * stroke.m_volume;
        done += count;
    }
}

// As broadcasters measure it: an ear hears little of the depths, and more of what lies above 1.5 kHz.
float LoudnessOf(const std::vector<float>& samples, bool isWhole) {
    struct Filter {
        float b0, b1, b2, a1, a2, s1 = 0, s2 = 0;
        float Pass(float in) {
            const float out = b0 * in + s1;
            s1 = b1 * in - a1 * out + s2;
            s2 = b2 * in - a2 * out;
            return out;
        }
    };
    Filter head{1.53084f, -2.65097f, 1.16908f, -1.66366f, 0.71260f}, depths{1, -2, 1, -1.98917f, 0.98920f};
    constexpr size_t STEP = 2205;
    const size_t window = isWhole ? samples.size() / STEP + 1 : 4;
    // Silent steps in front let the first sums look back without leaving the list.
    std::vector<double> steps(window - 1);
    double loudest = 0, step = 0;
    for (size_t i = 0; i < samples.size(); ++i) {
        const float heard = depths.Pass(head.Pass(samples[i]));
        step += static_cast<double>(heard) * static_cast<double>(heard);
        if ((i + 1) % STEP != 0 && i + 1 != samples.size()) continue;
        steps.push_back(std::exchange(step, 0));
        double sum = 0;
        for (size_t back = 0; back < window; ++back)
            sum += steps[steps.size() - 1 - back];
        loudest = std::max(loudest, sum);
    }
    // A sound shorter than the window is measured with silence before it: a single step of 2,205
    // samples comes out 6 dB below its own level.
    const double count = isWhole ? static_cast<double>(samples.size()) : static_cast<double>(window * STEP);
    // The tiny addend keeps silence at -120 instead of minus infinity.
    return static_cast<float>(10 * std::log10(loudest / count + 1e-12));
}

}  // namespace look
