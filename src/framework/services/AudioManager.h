#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/kernel/SystemService.h"
#include "framework/services/DebugLogger.h"
#include "framework/util/OrderedMap.h"
#include "platform/audio/Audio.h"
#include "platform/template/Description.h"

namespace VelmorGames {

// Music and sounds by event name. A bank is loaded when one of its events is first played; the volumes
// follow the settings.
class AudioManager : public SystemServiceComponent<AudioManager> {
    VELMOR_CLASS(AudioManager);

    // Ids are those of the playing; 0 when it didn't start, with an error for an event that no bank has.
    // Music that plays already goes on and is not started anew.
    uint32_t PlayMusic(const std::string& musicName);
    void StopMusic(std::string_view musicName);
    uint32_t PlaySound(const std::string& soundName);
    uint32_t PlaySound(const std::string& bankName, const std::string& soundName);
    // In `bankName`, or where the bank list says.
    uint32_t PlayEvent(std::string bankName, const std::string& eventName, bool finishCallback);
    void StopSound(uint32_t playingId) { Audio::StopEvent(playingId); }
    void SetMusicVolume(float volume) { Audio::SetBusVolume(m_listenerBgm.Get(), volume); }
    void SetSoundVolume(float volume) {
        Audio::SetBusVolume(m_listenerSound.Get(), volume);
        Audio::SetTouchVolume(volume);
    }

    // A set of recordings, one of which is played by chance; the same name at most once in 20 ms.
    struct Sound {
        int id = 0;
        std::string name, path, fullName;
        std::vector<std::shared_ptr<AudioClip>> clips;
        std::vector<std::string> recordings;  // content addresses, from which `clips` are loaded
        void Describe(Description& d) { d.Field("name", fullName).Field("recordings", recordings); }
    };
    std::vector<Sound> sounds;
    const Sound* GetSoundByName(std::string_view fullName) const;
    static void Shot(const std::string& clip);

    // From the bank list. False, with nothing changed, for a text that is none.
    bool DeserializeBank(std::string_view text);

    // Told when a sound that was played by its name alone has ended.
    std::function<void()> m_SoundFinishCallback;

    void Setup() override;
    Routine SetupAsync() override;
    void Describe(Description& d) override;

private:
    bool EnsureBank(const std::string& bankName);
    const std::string* FindBank(std::string_view eventName) const;
    Routine ClearMixBuffer();
    void LoadRecordings();

    DebugLogger m_logger{"AudioManager"};
    OrderedMap<std::string, std::string> m_BankInfoDict;  // event, its bank
    std::vector<std::string> m_LoadBankList;
    OrderedMap<std::string, uint32_t> m_soundPlayingDict;  // music, its playing
    std::vector<std::string> m_mixBuffer;                  // played just now
    Link<SceneObject> m_listenerBgm, m_listenerSound;
    bool m_playSound = true;  // false without a bank list
};

}  // namespace VelmorGames
