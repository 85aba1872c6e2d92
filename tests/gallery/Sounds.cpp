/*
 * Writes the game's sounds as WAV files and prints their length, loudness, peak and time taken.
 * Single sounds are taken straight from the synthesiser, while the three scenes run through Play,
 * which feeds timed events to a mixer as a game would. Simulated time in Play is the number of
 * samples mixed so far, so the result does not follow the wall clock.
 */
#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>

#include "gallery/Scenes.h"
#include "look/ArtTable.h"
#include "look/Instruments.h"
#include "look/Sounds.h"
#include "platform/audio/AudioMixer.h"

namespace gallery {
namespace {

using namespace platform;
using Clock = std::chrono::steady_clock;

double Since(Clock::time_point start) {
    return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

template <class T>
void Put(std::ofstream& file, T value) {
    // Writes the bytes as they lie in memory, so the type of the value sets the width of the
    // field. WAV wants the low byte first, which holds on little-endian machines.
    file.write(reinterpret_cast<const char*>(&value), sizeof value);
}

void WriteWav(const std::filesystem::path& path, const std::vector<float>& samples, uint16_t channels) {
    std::ofstream file(path, std::ios::binary);
    // Samples are interleaved and counted over all channels, two bytes each. One second of stereo
    // is 88200 samples, hence 176400 bytes of data and 176436 in the RIFF field, which also counts
    // the 36 header bytes after it.
    const auto bytes = static_cast<uint32_t>(samples.size() * 2);
    file << "RIFF";
    Put(file, bytes + 36);
    file << "WAVEfmt ";
    Put(file, uint32_t{16});
    Put(file, uint16_t{1});
    Put(file, channels);
    Put(file, uint32_t{44100});
    Put(file, uint32_t{44100} * channels * 2);
    Put(file, static_cast<uint16_t>(channels * 2));
    Put(file, uint16_t{16});
    file << "data";
    Put(file, bytes);
    // Without the clamp, a sample above 1 would not fit into 16 bits and would turn into a loud
    // click.
    for (const float sample : samples)
        Put(file, static_cast<int16_t>(std::lround(std::clamp(sample, -1.0f, 1.0f) * 32767)));
}

std::string FileName(std::string name) {
    for (char& c : name) {
        // A slash would otherwise name a subfolder: "Effects/stun" becomes "Effects-stun".
        if (c == '/' || c == '*') c = c == '/' ? '-' : '_';
    }
    return name;
}

struct Event {
    double m_second;
    std::string m_name;
};

// What comes out of the machine while all that happens.
std::vector<float> Play(double seconds, std::vector<Event> events, double& slowest) {
    constexpr size_t FRAMES = 512;
    AudioMixer mixer;
    std::vector<float> heard;
    uint32_t id = 0;
    // The loop below walks the events once, so they must be in order of time. Events of the same
    // second keep the order they came in.
    std::stable_sort(events.begin(), events.end(),
                     [](const Event& a, const Event& b) { return a.m_second < b.m_second; });
    auto next = events.begin();
    while (static_cast<double>(heard.size()) < seconds * 88200) {
        // 88200 is 44100 frames of two channels. Events start at block borders: one at 0.02 s, or
        // 1764 samples, waits for the block that starts at 2048.
        for (; next != events.end() && next->m_second * 88200 <= static_cast<double>(heard.size()); ++next) {
            const auto clip = look::SynthesiseSound(next->m_name);
            if (!clip->m_compose) {
                mixer.Play(++id, clip, 1);
                continue;
            }
            // Composes the piece here, once, and hands the mixer a copy that returns the finished
            // samples. The synthesiser's own clip stays as it was.
            const auto composed = std::make_shared<AudioClip>(*clip);
            composed->m_compose = [samples = clip->m_compose()] { return samples; };
            mixer.Play(++id, composed, 1);
            std::vector<float> nothing(2);
            // Gives the mixer at least half a second of real time while mixing zero frames, so
            // heard does not grow and simulated time stands still.
            for (int i = 0; i < 500; ++i) {
                mixer.Mix(nothing.data(), 0);
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
        }
        heard.resize(heard.size() + FRAMES * 2);
        const auto start = Clock::now();
        // The address is taken after the resize, which may have moved the buffer. A block lasts
        // 512 / 44100 s, about 11.6 ms, so a slowest time above that could not keep up with
        // playback.
        mixer.Mix(heard.data() + heard.size() - FRAMES * 2, FRAMES);
        slowest = std::max(slowest, Since(start));
    }
    return heard;
}

// Twenty a second of all that fights make, as in a late wave.
std::vector<Event> Fight(double from, double to) {
    const char* const NAMES[] = {"Effects/hit_blow",  "Effects/shot_ember",        "Effects/hit_ember",
                                 "Effects/hit_blow",  "Play_audio_ui_monsterdead", "Effects/shot_arrow",
                                 "Effects/hit_light", "Effects/number_heal",       "Effects/hit_blow",
                                 "Effects/stun"};
    std::vector<Event> events;
    // A fixed start makes each run produce the same fight, so timings can be compared.
    uint32_t dice = 7;
    for (double at = from; at < to; at += 0.05) {
        dice = dice * 1664525 + 1013904223;
        // The high bits delay each event by up to 255 / 5000 = 0.051 s. The first roll gives 61 /
        // 5000 = 0.012 s and 15648 % 10 = 8, a blow. Delays may exceed the spacing, so the events
        // can be out of order until Play sorts them.
        events.push_back({at + (dice >> 24) / 5000.0, NAMES[(dice >> 16) % std::size(NAMES)]});
    }
    for (double at = from; at < to; at += 5)
        events.push_back({at, "Play_audio_ui_triggerskill"});
    return events;
}

void Tell(const std::string& name, const std::vector<float>& samples, size_t channels, bool isWhole,
          double took) {
    float peak = 0;
    std::vector<float> one;
    // Measures the first channel alone, so the length comes out right for stereo as well.
    for (size_t i = 0; i < samples.size(); i += channels) {
        peak = std::max(peak, std::abs(samples[i]));
        one.push_back(samples[i]);
    }
    std::printf("%-34s %7.2f s  %6.1f dB  peak %.2f  made in %.1f ms\n", name.c_str(),
                static_cast<double>(one.size()) / 44100, static_cast<double>(look::LoudnessOf(one, isWhole)),
                static_cast<double>(peak), took);
}

}  // namespace

int WriteSounds(const std::string& folder) {
    std::filesystem::create_directories(folder);
    for (const look::ArtLine& line : look::ArtTable("sounds.txt")) {
        auto start = Clock::now();
        const auto first = look::SynthesiseSound(line.address);
        const double atOnce = Since(start);
        auto clip = first;
        // Asking for the same address again may give another variant, until the first clip comes
        // round and ends the loop. Three variants become "name", "name.2" and "name.3".
        for (int way = 1; way == 1 || clip != first; ++way, clip = look::SynthesiseSound(line.address)) {
            if (clip->m_loops || clip->Seconds() <= 0) continue;
            start = Clock::now();
            const std::vector<float> samples = clip->m_compose ? clip->m_compose() : clip->m_samples;
            const std::string name = FileName(line.address) + (way > 1 ? "." + std::to_string(way) : "");
            // A clip with m_compose is timed while composing; otherwise the time of the first
            // synthesis stands for its variants too.
            Tell(name, samples, 1, false, clip->m_compose ? Since(start) : atOnce);
            WriteWav(std::filesystem::path(folder) / (name + ".wav"), samples, 1);
        }
    }
    struct Scene {
        const char* m_name;
        double m_seconds;
        std::vector<Event> m_events;
    };
    // Four seconds of music come before the fight and four after it, as the scene lasts 44
    // seconds.
    std::vector<Event> fight = Fight(4, 40);
    fight.push_back({0, "Play_Battle"});
    const Scene scenes[] = {{"music-village", 78, {{0, "Play_Lobby"}}},
                            {"music-battle", 70, {{0, "Play_Battle"}}},
                            {"scene-fight", 44, fight}};
    for (const Scene& scene : scenes) {
        double slowest = 0;
        const std::vector<float> heard = Play(scene.m_seconds, scene.m_events, slowest);
        // For scenes, the time printed is that of the slowest mixed block, not of the whole piece.
        Tell(scene.m_name, heard, 2, true, slowest);
        WriteWav(std::filesystem::path(folder) / (std::string(scene.m_name) + ".wav"), heard, 2);
    }
    return 0;
}

}  // namespace gallery
