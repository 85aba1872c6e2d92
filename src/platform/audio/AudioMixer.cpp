/*
 * Mixes voices into interleaved stereo. Play adds a voice once MakeWay allows it; SetVolume, Stop
 * and SetHeard only set targets, which Mix approaches by a small step per sample. For each block,
 * Add sums the voices into one buffer for effects and one for what loops; Mix then drops finished
 * voices, joins the buffers, adds the echo of Room and holds down the peak.
 */
#include "platform/audio/AudioMixer.h"

#include <algorithm>
#include <chrono>
#include <cmath>

namespace platform {
namespace {

constexpr float RATE = 44100;
constexpr size_t MOST_VOICES = 32, MOST_ALIKE = 4;
constexpr uint64_t SAMPLE = uint64_t{1} << 32;
constexpr uint64_t AT_ONCE = static_cast<uint64_t>(0.03f * RATE) * SAMPLE;  // two of a kind are heard as one
// Steps per sample: from 0 to 1 takes 30 ms, or 0.6 seconds for music.
constexpr float FADE = 1 / (0.03f * RATE), MUSIC_FADE = 1 / (0.6f * RATE);
constexpr float ROOM = 0.16f, MAKES_WAY = 2.2f, LOUDEST = 0.9f;

}  // namespace

AudioMixer::AudioMixer() {
    // Delays in samples, from about 5 to 41 ms. All are primes, so the echoes seldom fall
    // together.
    constexpr size_t WALLS[] = {241, 379, 521, 709, 937, 1201, 1493, 1811};
    for (size_t i = 0; i < std::size(WALLS); ++i)
        m_room.m_walls[i].resize(WALLS[i]);
}

// False for one that would only make the newest of its kind louder.
bool AudioMixer::MakeWay(const AudioClip& clip) {
    Voice *oldest = nullptr, *oldestAlike = nullptr;
    size_t count = 0, alike = 0;
    for (Voice& voice : m_voices) {
        if (voice.m_clip->m_loops || voice.m_isStopping) continue;
        ++count;
        // Voices are added at the back and erasing keeps their order, so the first one met is the
        // oldest.
        if (!oldest) oldest = &voice;
        if (voice.m_clip.get() != &clip) continue;
        if (voice.m_at < AT_ONCE) return false;
        ++alike;
        if (!oldestAlike) oldestAlike = &voice;
    }
    if (alike >= MOST_ALIKE) {
        // The old voice only begins to fade, so for a moment there may be more voices than the
        // limit.
        oldestAlike->m_isStopping = true;
    } else if (count >= MOST_VOICES) {
        oldest->m_isStopping = true;
    }
    return true;
}

void AudioMixer::Play(uint32_t id, std::shared_ptr<const AudioClip> clip, float volume) {
    if (!clip || (clip->m_samples.empty() && !clip->m_compose)) return;
    if (!clip->m_loops && !MakeWay(*clip)) return;
    // Eight bits of the scrambled number become -1 to 1: 0 gives -1 and 255 gives 1. With a
    // variation of 0.05 the speed lies between 0.95 and 1.05.
    const float chance = static_cast<float>(id * 2654435761u >> 16 & 0xff) / 127.5f - 1;
    Voice voice{.m_id = id,
                .m_clip = std::move(clip),
                .m_volume = volume,
                .m_wanted = volume,
                .m_step = SAMPLE,
                .m_composing = {},
                .m_composed = {}};
    voice.m_step =
        static_cast<uint64_t>((1 + voice.m_clip->m_variation * chance) * static_cast<float>(SAMPLE));
    if (voice.m_clip->m_loops) voice.m_volume = 0;  // music comes in gently
    if (voice.m_clip->m_compose) voice.m_composing = std::async(std::launch::async, voice.m_clip->m_compose);
    m_voices.push_back(std::move(voice));
}

void AudioMixer::SetVolume(uint32_t id, float volume) {
    for (Voice& voice : m_voices) {
        if (voice.m_id == id) voice.m_wanted = volume;
    }
}

void AudioMixer::Stop(uint32_t id) {
    for (Voice& voice : m_voices) {
        if (voice.m_id == id) voice.m_isStopping = true;
    }
}

void AudioMixer::Add(Voice& voice, size_t frames) {
    const std::vector<float>& samples = voice.Samples();
    const bool loops = voice.m_clip->m_loops;
    const float wanted = voice.m_isStopping ? 0 : voice.m_wanted,
                fade = voice.m_clip->m_compose ? MUSIC_FADE : FADE;
    const uint64_t end = samples.size() * SAMPLE;
    std::vector<float>& sum = loops ? m_music : m_effects;
    for (size_t i = 0; i < frames; ++i) {
        if (voice.m_at >= end) {
            // A loop without samples must leave here too: taking off an end of 0 changes nothing,
            // and samples[at] would read from an empty vector.
            if (!loops || end == 0) break;
            // Takes the length off instead of going to 0, which keeps the fraction and so the
            // pitch across the seam.
            voice.m_at -= end;
        }
        // At 2.25 samples `at` is 2 and `between` 0.25, so neighbours of 0.4 and 0.8 give 0.5. The
        // last sample blends into the first in a loop, and into itself otherwise.
        const size_t at = voice.m_at / SAMPLE, next = at + 1 < samples.size() ? at + 1 : loops ? 0 : at;
        const float between = static_cast<float>(voice.m_at % SAMPLE) / static_cast<float>(SAMPLE);
        const float sample = samples[at] + (samples[next] - samples[at]) * between;
        // The last step lands exactly on the target, so a stopped voice does reach 0 and Mix can
        // drop it.
        voice.m_volume += std::clamp(wanted - voice.m_volume, -fade, fade);
        sum[i] += sample * voice.m_volume;
        voice.m_at += voice.m_step;
    }
}

void AudioMixer::Room::Pass(float in, float& left, float& right) {
    constexpr float KEPT = 0.76f;
    float sum = 0;
    for (size_t i = 0; i < std::size(m_walls); ++i) {
        // Going only half the way to the new value takes off the highs, a little more on each
        // round.
        m_dull[i] += (m_walls[i][m_at[i]] - m_dull[i]) * 0.5f;
        sum += m_dull[i];
        (i % 2 ? right : left) += i / 2 % 2 ? -m_dull[i] : m_dull[i];
    }
    // With a quarter of the sum taken off each of the eight, the exchange between the walls keeps
    // their energy, so KEPT below 1 makes the echo die away.
    sum *= 2.0f / std::size(m_walls);
    for (size_t i = 0; i < std::size(m_walls); ++i) {
        m_walls[i][m_at[i]] = in + (m_dull[i] - sum) * KEPT;
        if (++m_at[i] == m_walls[i].size()) m_at[i] = 0;
    }
}

void AudioMixer::Mix(float* out, size_t frames) {
    m_effects.assign(frames, 0);
    m_music.assign(frames, 0);
    for (Voice& voice : m_voices) {
        if (voice.m_composing.valid()) {
            // Only looks, without waiting. A voice still composing is passed over with its
            // position at 0, so its music starts from the beginning.
            if (voice.m_composing.wait_for(std::chrono::seconds(0)) != std::future_status::ready) continue;
            voice.m_composed = voice.m_composing.get();
        }
        Add(voice, frames);
    }
    // Nobody waits here for a composer whose music isn't wanted any more: it goes when it is done.
    std::erase_if(m_voices, [](const Voice& voice) {
        // Destroying a future of std::async waits for its thread, which would hold up the sound.
        if (voice.m_composing.valid()) return false;
        const bool isOver = !voice.m_clip->m_loops && voice.m_at / SAMPLE >= voice.Samples().size();
        return isOver || (voice.m_isStopping && voice.m_volume <= 0);
    });

    for (size_t i = 0; i < frames; ++i) {
        const float effect = m_effects[i];
        const float loud = std::abs(effect);
        // Rises 25 times faster than it falls, so music gives way quickly and comes back slowly.
        // At 0.5 it is divided by 2.1.
        m_bustle += (loud - m_bustle) * (loud > m_bustle ? 0.002f : 0.00008f);
        const float sum = effect + m_music[i] / (1 + MAKES_WAY * m_bustle);
        float left = 0, right = 0;
        m_room.Pass(sum * ROOM, left, right);
        left += sum;
        right += sum;
        // Louder than the loudest, the whole steps back for a moment.
        const float peak = std::max(std::abs(left), std::abs(right));
        // Jumps up at once and sinks slowly, so the gain already fits the sample that is too loud:
        // a peak of 1.8 gives 0.5.
        m_peak = peak > m_peak ? peak : m_peak + (peak - m_peak) * 0.0002f;
        m_volume += std::clamp((m_isHeard ? 1.0f : 0.0f) - m_volume, -FADE, FADE);
        const float gain = m_volume * (m_peak > LOUDEST ? LOUDEST / m_peak : 1);
        out[2 * i] = left * gain;
        out[2 * i + 1] = right * gain;
    }
}

}  // namespace platform
