/*
 * Tests sound in two layers. The fixture's tests post events through Audio and look at what a
 * recording output was asked to play; the mixer tests pull samples out of AudioMixer and judge
 * their level and the number of voices. No time passes by itself: a test runs frames or mixes on.
 */
#include "platform/audio/Audio.h"

#include <algorithm>
#include <future>
#include <thread>

#include "Outside.h"
#include "platform/audio/AudioMixer.h"

using namespace platform;

class AudioTest : public Outside {};

TEST_F(AudioTest, EventsPlayOnTheBusOfTheirObject) {
    SceneObject* const music = SceneObject::Create("music");
    SceneObject* const sounds = SceneObject::Create("sounds");
    EXPECT_EQ(Audio::PostEvent("Play_Lobby", music), 0u) << "no bank yet";
    EXPECT_TRUE(Audio::LoadBank("Main"));
    EXPECT_EQ(Audio::PostEvent("", music), 0u);
    EXPECT_EQ(Audio::PostEvent("Play_Lobby", nullptr), 0u);

    Audio::SetBusVolume(music, 0.5f);
    // The callbacks add 100, 1 and 10, so the sum tells which of them ran.
    int finished = 0;
    const uint32_t lobby = Audio::PostEvent("Play_Lobby", music, [&] { finished += 100; });
    const uint32_t click = Audio::PostEvent("Play_audio_ui_click", sounds, [&] { ++finished; });
    const uint32_t stopped = Audio::PostEvent("Play_audio_ui_click", sounds, [&] { finished += 10; });
    Audio::StopEvent(stopped);
    // Changed while the lobby music plays: the sound already started must follow from 0.5 to 0.25.
    Audio::SetBusVolume(music, 0.25f);
    ASSERT_EQ(m_audio->Played.size(), 3u);
    EXPECT_EQ(m_audio->Played[0].m_volume, 0.25f);
    EXPECT_EQ(m_audio->Played[1].m_volume, 1);
    EXPECT_TRUE(m_audio->Played[2].m_isStopped);
    EXPECT_EQ(finished, 0);
    Run(200);
    EXPECT_EQ(finished, 1) << "music goes on, a stopped sound says nothing";
    EXPECT_TRUE(Audio::IsPlaying(lobby));
    EXPECT_FALSE(Audio::IsPlaying(click));
}

// --- What comes out

namespace {

std::shared_ptr<AudioClip> Tone(float level, size_t length) {
    const auto clip = std::make_shared<AudioClip>();
    clip->m_samples.assign(length, level);
    return clip;
}
// Two samples make a frame. Mixing also moves the voices on, so calls whose result is dropped just
// let time pass.
float LoudestOf(AudioMixer& mixer, size_t frames) {
    std::vector<float> heard(frames * 2);
    mixer.Mix(heard.data(), frames);
    return *std::max_element(heard.begin(), heard.end());
}

}  // namespace

TEST(AudioMixer, AFightNeitherCracksNorFillsUp) {
    AudioMixer mixer;
    const auto hit = Tone(0.5f, 44100);
    // A tone lasts 44100 frames and a round mixes 441, so without a limit some 150 voices of level
    // 0.5 would sound together.
    for (uint32_t id = 1; id <= 400; ++id) {
        mixer.Play(id, hit, 1);
        // A new clip each time, which a limit on repeats of one clip wouldn't catch.
        if (id % 2 == 0) mixer.Play(id + 1000, Tone(0.5f, 44100), 1);
        EXPECT_LE(LoudestOf(mixer, 441), 0.91f);
        EXPECT_LE(mixer.CountVoices(), 48u);
    }
    mixer.SetHeard(false);
    // Leaves time to fade out; only the next stretch must be silent.
    LoudestOf(mixer, 4410);
    EXPECT_EQ(LoudestOf(mixer, 4410), 0) << "nobody hears a minimised window";
    mixer.Stop(400);
    // Twice the length of a tone: unheard voices still run to their end.
    LoudestOf(mixer, 44100 * 2);
    EXPECT_EQ(mixer.CountVoices(), 0u);
}

TEST(AudioMixer, MusicIsComposedAside) {
    AudioMixer mixer;
    const auto music = std::make_shared<AudioClip>();
    std::promise<void> written;
    music->m_loops = true;
    // Waits until the test keeps the promise, so composing inside Play or Mix would block this
    // very thread.
    music->m_compose = [ready = written.get_future().share()] {
        ready.wait();
        return std::vector(1000, 0.1f);
    };
    mixer.Play(1, music, 1);
    EXPECT_EQ(LoudestOf(mixer, 1000), 0) << "nobody waits for it";
    written.set_value();
    while (LoudestOf(mixer, 1000) <= 0)
        std::this_thread::yield();
    // A looping clip doesn't run out, so it has to be stopped.
    mixer.Stop(1);
    LoudestOf(mixer, 44100);
    EXPECT_EQ(mixer.CountVoices(), 0u);
}
