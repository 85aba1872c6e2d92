#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "framework/kernel/SystemService.h"
#include "framework/util/OrderedMap.h"
#include "platform/audio/Audio.h"

namespace VelmorGames {

// Music and sounds out of named databases, beside the events of the audio manager. One playing for each music.
class GameSoundManager : public SystemServiceComponent<GameSoundManager> {
    VELMOR_CLASS(GameSoundManager);
    using Sound = std::shared_ptr<platform::PlayingSound>;

    // Music that plays already goes on.
    Sound PlayMusic(const std::string& soundName);
    void StopMusic(const std::string& soundName);
    // Of all music that plays.
    void SetMusicVolume(float volume);
    static Sound Play(std::string_view databaseName, std::string_view soundName);

private:
    OrderedMap<std::string, Sound> musicSoundMap;
};

}  // namespace VelmorGames
