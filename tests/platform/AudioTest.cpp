#include "platform/audio/Audio.h"

#include <cmath>

#include "Outside.h"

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
    int finished = 0;
    const uint32_t lobby = Audio::PostEvent("Play_Lobby", music, [&] { finished += 100; });
    const uint32_t click = Audio::PostEvent("Play_audio_ui_click", sounds, [&] { ++finished; });
    const uint32_t stopped = Audio::PostEvent("Play_audio_ui_click", sounds, [&] { finished += 10; });
    Audio::StopEvent(stopped);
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

TEST(Synthesis, GivesPleasantSoundsOfEveryName) {
    for (const char* const name :
         {"Play_Lobby", "Play_Battle", "Play_audio_ui_winbattle", "Play_special_audio_203272", "x"}) {
        SCOPED_TRACE(name);
        const std::shared_ptr<const AudioClip> clip = SynthesiseSound(name);
        EXPECT_EQ(clip, SynthesiseSound(name));
        EXPECT_EQ(clip->m_loops, std::string(name) == "Play_Lobby" || std::string(name) == "Play_Battle");
        ASSERT_GT(clip->Seconds(), 0.05f);
        float peak = 0, step = 0;
        for (size_t i = 1; i < clip->m_samples.size(); ++i) {
            ASSERT_TRUE(std::isfinite(clip->m_samples[i]));
            peak = std::max(peak, std::abs(clip->m_samples[i]));
            step = std::max(step, std::abs(clip->m_samples[i] - clip->m_samples[i - 1]));
        }
        EXPECT_NEAR(peak, 0.4f, 0.01f);
        EXPECT_LT(step, 0.3f) << "it cracks";
    }
}
