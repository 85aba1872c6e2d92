#include "platform/audio/Audio.h"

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
