/*
 * Makes audio clips from the lines of a table and keeps them for later calls. SynthesiseSound
 * finds the line, Make builds one clip for each way in which it may sound, and later calls take
 * these in turn. Short effects are rendered at once, while music and longer effects carry a
 * function that renders them when called. Either way an Ensemble plays the strokes into samples,
 * which GainFor and Amplify then bring to the wanted loudness.
 */
#include "look/Sounds.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>

#include "look/ArtTable.h"
#include "look/Instruments.h"
#include "look/Score.h"
#include "platform/log/Log.h"

namespace look {
namespace {

constexpr std::string_view TABLE = "sounds.txt";
constexpr float EFFECTS = -17, MUSIC = -26;  // dB, as LoudnessOf tells it, where the table says 0
constexpr float HIGHEST = 0.85f;

// "bone:a5", "bone:a5@0.05*0.6": from 0.05 s on, a bit softer; "horn:d4~0.4" is held for 0.4 s.
bool ReadStroke(std::string_view text, Stroke& stroke) {
    const auto take = [&text](char sign, float otherwise) {
        const size_t at = text.find(sign);
        return at == std::string_view::npos ? otherwise
                                            : std::strtof(std::string(text.substr(at + 1)).c_str(), nullptr);
    };
    // Each mark is searched for by itself and strtof stops at the next one, so they may stand in
    // any order. This has to come before the text is cut at the first mark.
    stroke.m_start = take('@', 0);
    stroke.m_volume = take('*', 1);
    stroke.m_length = take('~', 0.1f);
    text = text.substr(0, text.find_first_of("@*~"));
    const size_t colon = std::min(text.find(':'), text.size());
    stroke.m_instrument = FindInstrument(text.substr(0, colon));
    const std::string_view note = text.substr(std::min(colon + 1, text.size()));
    stroke.m_pitch = note.empty() ? 0 : PitchOf(note);
    return stroke.m_instrument && stroke.m_pitch > NO_PITCH && stroke.m_start >= 0;
}

// By how much it has to be louder for that. A short crack would need more than there is.
float GainFor(const std::vector<float>& samples, float loudness, bool isMusic) {
    float peak = 0.001f;
    for (const float sample : samples)
        peak = std::max(peak, std::abs(sample));
    return std::min(HIGHEST / peak, std::pow(10.0f, (loudness - LoudnessOf(samples, isMusic)) / 20));
}

void Amplify(std::vector<float>& samples, float gain) {
    for (float& sample : samples)
        sample *= gain;
}

std::vector<float> Compose(const Score& score, float loudness) {
    std::vector<float> samples(static_cast<size_t>(score.m_seconds * SAMPLES_A_SECOND) + 1);
    Ensemble ensemble;
    for (const Stroke& stroke : score.m_strokes)
        ensemble.Play(stroke, samples);
    Amplify(samples, GainFor(samples, loudness, true));
    return samples;
}

float LengthOf(const std::vector<Stroke>& strokes) {
    float length = 0;
    for (const Stroke& stroke : strokes) {
        length = std::max(length, stroke.m_start + Ensemble::LengthOf(stroke) + 0.001f);
    }
    return length;
}

std::vector<float> MakeEffect(const std::vector<Stroke>& strokes, float loudness) {
    std::vector<float> samples(static_cast<size_t>(LengthOf(strokes) * SAMPLES_A_SECOND));
    if (samples.empty()) return samples;
    Ensemble ensemble;
    for (const Stroke& stroke : strokes)
        ensemble.Play(stroke, samples);
    Amplify(samples, GainFor(samples, loudness, false));
    // What is too soft to be heard needn't be played.
    const auto isHeard = [](float sample) { return std::abs(sample) > 0.0007f; };
    // The number of samples up to the last one heard, 0 if there is none. It is sought after
    // amplifying, as the threshold is meant for the final loudness.
    const size_t end =
        static_cast<size_t>(samples.rend() - std::find_if(samples.rbegin(), samples.rend(), isHeard));
    // Ends in silence rather than with a jump: the last sample is multiplied by 0, the one before
    // by 1/200 and so on. Shorter sounds fade over their whole length.
    const size_t fade = std::min<size_t>(end, 200);
    for (size_t i = 0; i < fade; ++i) {
        samples[end - 1 - i] *= static_cast<float>(i) / static_cast<float>(fade);
    }
    samples.resize(end);
    return samples;
}

// One list for each way in which it may sound.
std::vector<std::vector<Stroke>> ReadStrokes(const ArtLine& line) {
    if (line.Word(1) == "once") return {ReadScore(line.Word(2)).m_strokes};
    std::vector<std::vector<Stroke>> ways(1);
    for (size_t i = 2; i < line.words.size(); ++i) {
        Stroke stroke;
        if (line.words[i] == "|") {
            ways.emplace_back();
        } else if (ReadStroke(line.words[i], stroke)) {
            ways.back().push_back(stroke);
        } else {
            Log::Warning("sounds: no stroke " + line.words[i] + " for " + line.address);
        }
    }
    return ways;
}

using Clip = std::shared_ptr<const AudioClip>;

Clip MakeMusic(AudioClip clip, const std::string& piece, float loudness) {
    const Score score = ReadScore(piece);
    clip.m_loops = true;
    clip.m_composedSeconds = score.m_seconds;
    // Holds its own copies of the score and the loudness, so it can run long after this call has
    // returned.
    clip.m_compose = [score, loudness] { return Compose(score, loudness); };
    return std::make_shared<const AudioClip>(std::move(clip));
}

Clip MakeSound(AudioClip clip, const std::vector<Stroke>& strokes, float loudness) {
    constexpr size_t FEW = 5;  // as many as a frame has time for
    if (strokes.size() <= FEW) {
        clip.m_samples = MakeEffect(strokes, loudness);
    } else {
        // The longest that it can be, since MakeEffect cuts off the silent end only when it
        // renders.
        clip.m_composedSeconds = LengthOf(strokes);
        clip.m_compose = [strokes, loudness] { return MakeEffect(strokes, loudness); };
    }
    return std::make_shared<const AudioClip>(std::move(clip));
}

std::vector<Clip> Make(const ArtLine& line) {
    const float louder = std::strtof(line.Word(0).c_str(), nullptr);
    AudioClip clip;
    clip.m_name = line.address;
    // The table gives it in percent, so "8" becomes 0.08; a word such as "once" reads as 0.
    clip.m_variation = std::strtof(line.Word(1).c_str(), nullptr) / 100;
    if (line.Word(1) == "loop") return {MakeMusic(std::move(clip), line.Word(2), MUSIC + louder)};
    std::vector<Clip> ways;
    for (const std::vector<Stroke>& strokes : ReadStrokes(line)) {
        ways.push_back(MakeSound(clip, strokes, EFFECTS + louder));
    }
    return ways;
}

}  // namespace

bool IsMusic(std::string_view name) {
    const ArtLine* const line = FindArtLine(TABLE, name);
    return line && line->Word(1) == "loop";
}

std::shared_ptr<const AudioClip> SynthesiseSound(std::string_view name) {
    struct Sound {
        std::vector<Clip> m_ways;
        size_t m_next = 0;
    };
    static std::map<const ArtLine*, Sound> made;
    const ArtLine* const line = FindArtLine(TABLE, name);
    // The line is the key, so the table has to keep its lines in place. Names without a line share
    // the null key and with it one clip that has nothing set. With three ways the calls get 0, 1,
    // 2 and then 0 again.
    Sound& sound = made[line];
    if (sound.m_ways.empty()) {
        sound.m_ways = line ? Make(*line) : std::vector<Clip>{std::make_shared<const AudioClip>()};
    }
    return sound.m_ways[sound.m_next++ % sound.m_ways.size()];
}

}  // namespace look
