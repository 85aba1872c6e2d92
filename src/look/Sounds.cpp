#include "look/Sounds.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

// Soft bells, a pad and a drum, put together from a few notes. A tone is a turning vector, which
// costs two multiplications a sample, so that even a piece of music is made within milliseconds.
namespace look {
namespace {

constexpr float RATE = 44100;

struct Note {
    float m_start;   // seconds
    float m_pitch;   // half tones above the middle C; below -100 it is noise
    float m_length;  // seconds until it has faded
    float m_volume;
    float m_attack = 0.004f;
};
constexpr float NOISE = -1000;

class Mixer {
public:
    explicit Mixer(float seconds) : m_samples(static_cast<size_t>(seconds * RATE)) {}

    void Add(const Note& note) {
        if (note.m_pitch < -100) return AddNoise(note);
        const float frequency = 261.63f * std::exp2(note.m_pitch / 12);
        // A bell: higher partials are weaker and fade sooner.
        AddTone(note, frequency);
        AddTone({note.m_start, 0, note.m_length * 0.5f, note.m_volume * 0.3f, note.m_attack}, frequency * 2);
        AddTone({note.m_start, 0, note.m_length * 0.25f, note.m_volume * 0.12f, note.m_attack},
                frequency * 3.01f);
    }

    // Falls from high to low, as drums and thumps do.
    void AddDrum(float start, float volume) {
        float x = 1, y = 0, turn = 2 * std::numbers::pi_v<float> * 110 / RATE;
        Write({start, 0, 0.18f, volume}, [&] {
            x -= turn * y;
            y += turn * x;
            turn *= 0.99975f;
            return y;
        });
    }

    std::vector<float> Take() {
        float peak = 0.01f;
        for (const float sample : m_samples) {
            peak = std::max(peak, std::abs(sample));
        }
        for (float& sample : m_samples) {
            sample *= 0.4f / peak;
        }
        return std::move(m_samples);
    }

private:
    // Beyond the end it goes on at the beginning: music loops without a seam.
    template <class F>
    void Write(const Note& note, F&& sample) {
        const size_t count = static_cast<size_t>(note.m_length * RATE),
                     first = static_cast<size_t>(note.m_start * RATE);
        const float fade = std::exp(-5.0f / static_cast<float>(count)), rise = 1 / (note.m_attack * RATE);
        float level = note.m_volume;
        for (size_t i = 0, at = first % m_samples.size(); i < count; ++i) {
            m_samples[at] += sample() * level * std::min(1.0f, static_cast<float>(i) * rise);
            level *= fade;
            if (++at == m_samples.size()) at = 0;
        }
    }
    // A vector for each of the next samples, so that none has to wait for the one before.
    void AddTone(const Note& note, float frequency) {
        constexpr size_t AHEAD = 8;
        const float turn = 2 * std::numbers::pi_v<float> * frequency / RATE;
        const float turnX = std::cos(turn * AHEAD), turnY = std::sin(turn * AHEAD);
        float x[AHEAD], y[AHEAD];
        for (size_t i = 0; i < AHEAD; ++i) {
            x[i] = std::cos(turn * static_cast<float>(i));
            y[i] = std::sin(turn * static_cast<float>(i));
        }
        size_t at = 0;
        Write(note, [&] {
            if (at == AHEAD) {
                at = 0;
                for (size_t i = 0; i < AHEAD; ++i) {
                    const float nextX = x[i] * turnX - y[i] * turnY;
                    y[i] = x[i] * turnY + y[i] * turnX;
                    x[i] = nextX;
                }
            }
            return y[at++];
        });
    }
    void AddNoise(const Note& note) {
        uint32_t state = 12345;
        float smooth = 0;
        Write(note, [&] {
            state = state * 1664525 + 1013904223;
            smooth += (static_cast<float>(state >> 8) / 8388608.0f - 1 - smooth) * 0.2f;
            return smooth;
        });
    }

    std::vector<float> m_samples;
};

std::string ToLower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) {
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c - 'A' + 'a');
    }
    return lower;
}

bool Has(std::string_view text, const std::vector<std::string_view>& words) {
    return std::any_of(words.begin(), words.end(),
                       [&](std::string_view word) { return text.find(word) != std::string_view::npos; });
}

struct Effect {
    std::vector<std::string_view> m_words;
    std::vector<Note> m_notes;
};

// The first that fits the name.
const std::vector<Effect>& Effects() {
    static const std::vector<Effect> effects = {
        {{"win", "victory"},
         {{0, 0, 0.5f, 1},
          {0.14f, 4, 0.5f, 1},
          {0.28f, 7, 0.5f, 1},
          {0.42f, 12, 1.2f, 1},
          {0.42f, 16, 1.2f, 0.7f}}},
        {{"lose", "fail", "defeat"}, {{0, 3, 0.6f, 1}, {0.22f, 0, 0.6f, 1}, {0.44f, -4, 1.2f, 1}}},
        {{"upgrade", "levelup", "level_up", "advance"},
         {{0, 7, 0.3f, 0.8f}, {0.07f, 12, 0.3f, 0.8f}, {0.14f, 16, 0.3f, 0.9f}, {0.21f, 19, 0.9f, 1}}},
        {{"gold", "coin", "reward", "money", "buy"}, {{0, 23, 0.15f, 0.7f}, {0.07f, 28, 0.6f, 1}}},
        {{"dead", "die", "death"}, {{0, NOISE, 0.25f, 1}, {0, -12, 0.3f, 0.8f}, {0.06f, -17, 0.35f, 0.8f}}},
        {{"attack", "hit", "hurt", "shoot"}, {{0, NOISE, 0.12f, 1}, {0, -5, 0.12f, 0.6f}}},
        {{"skill", "special", "magic"},
         {{0, NOISE, 0.4f, 0.5f, 0.1f},
          {0, 12, 0.3f, 0.6f},
          {0.08f, 19, 0.3f, 0.6f},
          {0.16f, 24, 0.8f, 0.7f}}},
        {{"enter", "deploy", "open", "show"}, {{0, 7, 0.15f, 0.8f}, {0.05f, 14, 0.35f, 0.9f}}},
        {{"close", "hide", "back", "cancel"}, {{0, 14, 0.15f, 0.8f}, {0.05f, 7, 0.35f, 0.9f}}},
        {{"card", "draw"}, {{0, NOISE, 0.1f, 0.6f}, {0.04f, 19, 0.4f, 0.7f}}},
        {{""}, {{0, 12, 0.18f, 0.9f}}},  // a click
    };
    return effects;
}

std::vector<float> MakeEffect(const std::string& name) {
    // Names of one kind differ by a few notes of a scale in which everything sounds well together.
    constexpr float STEPS[] = {0, 2, 4, 7, 9};
    uint32_t hash = 2166136261;
    for (const char c : name) {
        hash = (hash ^ static_cast<unsigned char>(c)) * 16777619;
    }
    const float shift = STEPS[hash % 5];
    const auto effect = std::find_if(Effects().begin(), Effects().end(),
                                     [&](const Effect& e) { return Has(name, e.m_words); });
    float length = 0;
    for (const Note& note : effect->m_notes) {
        length = std::max(length, note.m_start + note.m_length);
    }
    Mixer mixer(length);
    for (Note note : effect->m_notes) {
        note.m_pitch += shift;
        mixer.Add(note);
    }
    return mixer.Take();
}

// Eight bars of four beats: a pad, a broken chord, a tune; with drums and a faster beat for battles.
std::vector<float> MakeMusic(bool isBattle) {
    constexpr int BARS = 8, BEATS = 4;
    constexpr float CALM[BARS] = {0, -5, -3, -7, 0, -5, -7, -5},
                    TENSE[BARS] = {-3, -7, 0, -5, -3, -7, -5, -8};
    constexpr bool CALM_MINOR[BARS] = {false, false, true, false, false, false, false, false};
    constexpr bool TENSE_MINOR[BARS] = {true, false, false, false, true, false, false, false};
    constexpr float TUNE[16] = {16, 19, 21, 19, 16, 14, 12, 14, 16, 19, 24, 21, 19, 16, 14, 12};

    const float beat = 60.0f / (isBattle ? 126.0f : 80.0f);
    Mixer mixer(BARS * BEATS * beat);
    for (int bar = 0; bar < BARS; ++bar) {
        const float root = isBattle ? TENSE[bar] : CALM[bar];
        const float third = (isBattle ? TENSE_MINOR[bar] : CALM_MINOR[bar]) ? 3.0f : 4.0f;
        const float start = static_cast<float>(bar * BEATS) * beat;
        const float chord[] = {root, root + third, root + 7, root + 12};
        for (const float pitch : chord) {
            mixer.Add({start, pitch - 12, BEATS * beat * 1.6f, 0.16f, 0.35f});
        }
        for (int half = 0; half < BEATS * 2; ++half) {
            constexpr int ORDER[] = {0, 2, 1, 3, 2, 3, 1, 2};
            mixer.Add({start + static_cast<float>(half) * beat / 2, chord[ORDER[half]], beat * 1.5f,
                       isBattle ? 0.2f : 0.14f});
        }
        for (int note = 0; note < 2; ++note) {
            mixer.Add(
                {start + static_cast<float>(note * 2) * beat, TUNE[bar * 2 + note], beat * 3, 0.2f, 0.02f});
        }
        for (int count = 0; isBattle && count < BEATS; ++count) {
            const float at = start + static_cast<float>(count) * beat;
            mixer.AddDrum(at, 0.5f);
            mixer.Add({at + beat / 2, NOISE, 0.06f, 0.25f});
        }
    }
    return mixer.Take();
}

}  // namespace

bool IsMusic(std::string_view name) {
    const std::string lower = ToLower(name);
    return Has(lower, {"lobby", "battle", "music", "bgm"}) && !Has(lower, {"_ui_"});
}

std::shared_ptr<const AudioClip> SynthesiseSound(std::string_view name) {
    static std::map<std::string, std::shared_ptr<const AudioClip>, std::less<>> made;
    const auto known = made.find(name);
    if (known != made.end()) return known->second;

    const std::string lower = ToLower(name);
    const auto clip = std::make_shared<AudioClip>();
    clip->m_name = name;
    clip->m_loops = IsMusic(name);
    clip->m_samples = clip->m_loops ? MakeMusic(Has(lower, {"battle"})) : MakeEffect(lower);
    return made.emplace(name, clip).first->second;
}

}  // namespace look
