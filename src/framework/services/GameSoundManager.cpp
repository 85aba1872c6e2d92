/*
 * Keeps one playing for each music name in a map, so a second request returns the running one.
 * Sounds started through Play alone are not kept, so neither StopMusic nor SetMusicVolume reaches
 * them.
 */
#include "framework/services/GameSoundManager.h"

#include "framework/services/GameSettings.h"

namespace VelmorGames {

GameSoundManager::Sound GameSoundManager::PlayMusic(const std::string& soundName) {
    if (!musicSoundMap.Contains(soundName)) musicSoundMap.Set(soundName, Play("Music", soundName));
    const Sound music = musicSoundMap.Get(soundName);
    // Set on each call, so music that already plays takes the present setting too.
    music->SetVolume(GameSettings::Instance()->SoundMuisc());
    return music;
}

void GameSoundManager::StopMusic(const std::string& soundName) {
    if (!musicSoundMap.Contains(soundName)) return;
    musicSoundMap.Get(soundName)->Stop();
    // Left in the map, the stopped playing would be returned by the next PlayMusic instead of a
    // new one.
    musicSoundMap.Remove(soundName);
}

void GameSoundManager::SetMusicVolume(float volume) {
    for (const auto& [name, music] : musicSoundMap)
        music->SetVolume(volume);
}

GameSoundManager::Sound GameSoundManager::Play(std::string_view databaseName, std::string_view soundName) {
    return platform::SoundPlayer::Play(databaseName, soundName);
}

}  // namespace VelmorGames
