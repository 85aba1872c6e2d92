/*
 * Turns the text of a piece into one flat list of strokes that start at given seconds. ReadScore
 * takes the lines in order, and that order matters: a tempo holds for the plays after it, an
 * instrument's line goes to the part named last, and a play renders what its part holds by then.
 * PlaySection crosses the part's chords with the steps of each line, and ToneOf makes a pitch of a
 * step. Pitches are half tones counted from c4 as 0, so lower notes are negative.
 */
#include "look/Score.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>

#include "look/ArtTable.h"
#include "platform/log/Log.h"

// How a piece is written:
//
//     tempo 76 4                        beats a minute, beats a bar
//     part a   D  G/B  Asus4  Bm7       the chords of its bars
//     harp 0.3 d3   1 3 2 4 3 4 2 3     who, how loud, from which note upwards; then the bar in equal steps
//     play a b a
//
// Steps: "." nothing, "-" the note before is held, 1 2 3... the tones of the chord upwards, R its bass and V
// the chord's fifth above, "f#5" just that, "1+3+5" together, and "!" behind for a strong one. Bars are
// parted by |; when they run out, the line begins anew.
namespace look {
namespace {

constexpr int OCTAVE = 12;

struct Chord {
    int m_root = 0, m_bass = 0;
    uint32_t m_tones = 0;  // a bit for each half tone above C
};
struct ChordKind {
    std::string_view m_name;
    std::vector<int> m_steps;
};
const ChordKind CHORD_KINDS[] = {
    {"", {0, 4, 7}},       {"m", {0, 3, 7}},        {"5", {0, 7}},           {"sus4", {0, 5, 7}},
    {"sus2", {0, 2, 7}},   {"6", {0, 4, 7, 9}},     {"add9", {0, 2, 4, 7}},  {"7", {0, 4, 7, 10}},
    {"m7", {0, 3, 7, 10}}, {"maj7", {0, 4, 7, 11}}, {"madd9", {0, 2, 3, 7}},
};

// 0 to 11; takes the letter and its sign away. -1 for none.
int TakeTone(std::string_view& text) {
    // Begins at a, as the letters do. A flat adds 11 instead of taking 1 away, so that the
    // remainder can't be negative: "bb" is 11 + 11 = 22, which leaves 10.
    constexpr int TONES[] = {9, 11, 0, 2, 4, 5, 7};
    const char letter = text.empty() ? '\0' : static_cast<char>(text[0] | 32);
    if (letter < 'a' || letter > 'g') return -1;
    int tone = TONES[letter - 'a'];
    text.remove_prefix(1);
    if (text.starts_with('#') || text.starts_with('b')) {
        tone += text[0] == '#' ? 1 : OCTAVE - 1;
        text.remove_prefix(1);
    }
    return tone % OCTAVE;
}

// The root has to be taken first, as the kind is what then stands before the slash. "Asus4" leaves
// "sus4" and sets the bits 9, 2 and 4; "G/B" leaves the empty name, a major chord, with the bass
// 11.
bool ReadChord(std::string_view text, Chord& chord) {
    chord.m_root = TakeTone(text);
    const size_t slash = std::min(text.find('/'), text.size());
    std::string_view bass = text.substr(std::min(slash + 1, text.size()));
    const auto kind = std::find_if(std::begin(CHORD_KINDS), std::end(CHORD_KINDS),
                                   [&](const ChordKind& k) { return k.m_name == text.substr(0, slash); });
    if (chord.m_root < 0 || kind == std::end(CHORD_KINDS)) return false;
    for (const int step : kind->m_steps)
        chord.m_tones |= 1u << (chord.m_root + step) % OCTAVE;
    chord.m_bass = bass.empty() ? chord.m_root : TakeTone(bass);
    return chord.m_bass >= 0;
}

// The lowest note itself counts. From d3, which is -10, to a G, 7, it is 17 % 12 = 5 upwards, so
// -5. The second remainder is for differences below 0.
int FirstAbove(int lowest, int tone) {
    return lowest + ((tone - lowest) % OCTAVE + OCTAVE) % OCTAVE;
}

float ToneOf(std::string_view step, const Chord& chord, int lowest) {
    const int bass = FirstAbove(lowest, chord.m_bass);
    if (step == "R") return static_cast<float>(bass);
    if (step == "V") return static_cast<float>(FirstAbove(bass, chord.m_root + 7));
    if (step.size() != 1 || step[0] < '1' || step[0] > '9') return PitchOf(step);
    // Counts the chord's tones upwards and runs on into the next octaves: for D major from d3, "1"
    // is -10 and "4" is 2, the next d. The loop needs a chord with at least one tone, which
    // ReadChord ensures for those it accepts.
    int left = step[0] - '0', pitch = lowest - 1;
    while (left > 0) {
        ++pitch;
        if (chord.m_tones >> ((pitch % OCTAVE + OCTAVE) % OCTAVE) & 1) --left;
    }
    return static_cast<float>(pitch);
}

// ReadScore keeps only lines with at least one bar and without empty bars, since PlaySection takes
// a remainder by the number of bars and divides by the number of steps.
struct Line {
    const Instrument* m_instrument;
    float m_volume;
    int m_lowest;
    std::vector<std::vector<std::string>> m_bars;
};
struct Section {
    std::vector<Chord> m_chords;
    std::vector<Line> m_lines;
};

// Nobody plays like a clock.
float Waver(size_t i) {
    // From -1 to just below 1, and the same for the same number, so that a piece is equally uneven
    // each time.
    return static_cast<float>((i * 2654435761u >> 8) % 1000) / 500.0f - 1;
}

void PlaySection(const Section& part, float start, float bar, Score& score) {
    for (const Line& line : part.m_lines) {
        std::vector<Stroke>& strokes = score.m_strokes;
        // Indices, as the list may move when it grows. They outlive the bar, so "-" also holds a
        // note across the bar line; after "." the range is empty and "-" lengthens nothing.
        size_t first = strokes.size(), last = first;  // of the newest step, for "-"
        for (size_t i = 0; i < part.m_chords.size(); ++i) {
            const std::vector<std::string>& steps = line.m_bars[i % line.m_bars.size()];
            const float share = bar / static_cast<float>(steps.size());
            for (size_t at = 0; at < steps.size(); ++at) {
                std::string_view step = steps[at];
                if (step == "-") {
                    for (size_t held = first; held < last; ++held)
                        strokes[held].m_length += share;
                    continue;
                }
                first = last = strokes.size();
                if (step == ".") continue;
                float volume = line.m_volume * (at == 0 ? 1.1f : 1.0f);
                if (step.ends_with('!')) {
                    step.remove_suffix(1);
                    volume *= 1.4f;
                }
                const float place = start + static_cast<float>(i) * bar + static_cast<float>(at) * share;
                while (!step.empty()) {
                    const size_t end = std::min(step.find('+'), step.size());
                    const float pitch = ToneOf(step.substr(0, end), part.m_chords[i], line.m_lowest);
                    // Warns before the tone is cut off, while the text still holds it. Skipping it
                    // has to wait until after the cut, or the loop would meet it again forever.
                    if (pitch <= NO_PITCH) platform::Log::Warning("music: no note " + std::string(step));
                    step.remove_prefix(std::min(end + 1, step.size()));
                    if (pitch <= NO_PITCH) continue;
                    const size_t number = strokes.size();
                    const float early = 0.006f * Waver(number + 7), softer = 0.08f * Waver(number);
                    strokes.push_back({line.m_instrument, std::max(0.0f, place - early), share, pitch,
                                       volume * (1 - softer)});
                }
                last = strokes.size();
            }
        }
    }
}

}  // namespace

float PitchOf(std::string_view note) {
    const int tone = TakeTone(note);
    if (tone < 0 || note.size() != 1 || note[0] < '0' || note[0] > '9') return NO_PITCH;
    return static_cast<float>((note[0] - '4') * OCTAVE + tone);
}

Score ReadScore(std::string_view name) {
    const std::string file = std::string(name) + ".txt";
    std::map<std::string, Section> parts;
    Section* part = nullptr;
    Score score;
    float bar = 2;
    for (const ArtLine& line : ArtTable(file)) {
        const auto refuse = [&](const std::string& what) {
            platform::Log::Warning("music: " + what + " in " + file);
        };
        if (line.address == "tempo") {
            // The seconds of a bar: "76 4" gives 60 / 76 * 4, about 3.16. The lower limits keep a
            // 0, which strtof also gives for text that is no number, from dividing by zero.
            bar = 60 / std::max(20.0f, std::strtof(line.Word(0).c_str(), nullptr)) *
                  std::max(1.0f, std::strtof(line.Word(1).c_str(), nullptr));
        } else if (line.address == "part") {
            // A map doesn't move its entries, so the pointer outlasts parts that are added later.
            // Naming a part again adds to it.
            part = &parts[line.Word(0)];
            for (size_t i = 1; i < line.words.size(); ++i) {
                Chord chord;
                if (ReadChord(line.words[i], chord)) {
                    part->m_chords.push_back(chord);
                } else {
                    refuse("no chord " + line.words[i]);
                }
            }
        } else if (line.address == "play") {
            for (const std::string& played : line.words) {
                // An unknown name makes an empty part here, which plays nothing and takes no time.
                const Section& next = parts[played];
                PlaySection(next, score.m_seconds, bar, score);
                score.m_seconds += bar * static_cast<float>(next.m_chords.size());
            }
        } else {
            const Instrument* const instrument = FindInstrument(line.address);
            const float lowest = PitchOf(line.Word(1));
            if (!instrument || !part || lowest <= NO_PITCH || line.words.size() < 3) {
                refuse("can't play " + line.address + " " + line.Word(0));
                continue;
            }
            Line played{
                instrument, std::strtof(line.Word(0).c_str(), nullptr), static_cast<int>(lowest), {{}}};
            for (size_t i = 2; i < line.words.size(); ++i) {
                if (line.words[i] != "|") {
                    played.m_bars.back().push_back(line.words[i]);
                } else if (!played.m_bars.back().empty()) {
                    played.m_bars.emplace_back();
                }
            }
            if (played.m_bars.back().empty()) played.m_bars.pop_back();
            if (!played.m_bars.empty()) part->m_lines.push_back(std::move(played));
        }
    }
    return score;
}

}  // namespace look
