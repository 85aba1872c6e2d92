/*
 * Plays music and sounds by posting events to the audio engine, and short recordings as plain
 * clips. SetupAsync fetches the bank list and maps each event to its bank; PlayMusic and PlayEvent
 * look the bank up there, load it once and post the event on the music or the sound object.
 * Recordings take a path of their own: LoadRecordings fills the clips, Shot picks one, and
 * ClearMixBuffer runs beside it to let names be heard again.
 */
#include "framework/services/AudioManager.h"

#include <algorithm>

#include "framework/services/GameSettings.h"
#include "framework/util/Files.h"
#include "framework/util/Utils.h"
#include "platform/content/Content.h"
#include "platform/data/XmlElement.h"
#include "platform/http/Http.h"

// The bank list is XML; what counts in it is
//     <SoundBank><ShortName>Battle</ShortName><IncludedEvents><Event Name="Play_Battle"/>...
namespace VelmorGames {
namespace {

constexpr const char* BANK_LIST = "/Audio/GeneratedSoundBanks/Android/SoundbanksInfo.xml";
constexpr float MIX_BUFFER_CLEAR_DELAY = 0.02f;

}  // namespace

void AudioManager::Describe(Description& d) {
    SystemServiceComponent::Describe(d);
    d.Link("listenerBgm", m_listenerBgm, Optional).Link("listenerSound", m_listenerSound, Optional);
    d.Field("sounds", sounds);
}

// Objects linked in the template are kept and only missing ones are created, before any volume
// handler can use them.
void AudioManager::Setup() {
    // Music and sounds have a volume each, and so an object each.
    if (!m_listenerBgm) m_listenerBgm.Set(SceneObject::Create("listenerBgm", Object()));
    if (!m_listenerSound) m_listenerSound.Set(SceneObject::Create("listenerSound", Object()));
    LoadRecordings();
    Start(ClearMixBuffer());
    // Without settings no handler is attached, and the volumes change only through direct calls.
    // The handlers capture this, so their subscriptions are tied to this component.
    if (GameSettings* const settings = GameSettings::Instance()) {
        DisposeWith(
            settings->OnMusicVolumeChanged.Subscribe([this](float volume) { SetMusicVolume(volume); }),
            *this);
        DisposeWith(
            settings->OnSoundVolumeChanged.Subscribe([this](float volume) { SetSoundVolume(volume); }),
            *this);
    }
}

void AudioManager::LoadRecordings() {
    for (const Sound& sound : sounds) {
        for (const std::string& address : sound.recordings) {
            // The load ends later, when `sounds` may have changed, so the set is looked up again
            // by name instead of being held by reference. A failed load adds nothing, and clips
            // stand in the order of arrival.
            platform::Content::Load<AudioClip>(address).Then(
                this, [this, name = sound.fullName](platform::LoadHandle<AudioClip>& load) {
                    const auto it = std::ranges::find(sounds, name, &Sound::fullName);
                    if (it != sounds.end() && load.Result()) it->clips.push_back(load.Result());
                });
        }
    }
}

Routine AudioManager::SetupAsync() {
    try {
        const HttpReply reply =
            co_await Http::Get(Utility::FixUrl(Utility::StreamingAssetsPath() + BANK_LIST));
        m_playSound = DeserializeBank(reply.m_body);
    } catch (const HttpError&) {
        // Silences both PlaySound overloads. PlayMusic and PlayEvent don't look at this flag.
        m_playSound = false;
    }
}

bool AudioManager::DeserializeBank(std::string_view text) {
    try {
        // Parsing comes before the first Set, so a text that throws leaves the map as it was.
        const XmlElement list = XmlElement::Parse(text);
        for (const XmlElement* bank : list.Descendants("SoundBank")) {
            const XmlElement* const name = bank->First("ShortName");
            const XmlElement* const events = bank->First("IncludedEvents");
            if (!name || !events) continue;
            // The sample above gives Play_Battle the bank Battle. An event listed under two banks
            // keeps the later one.
            for (const XmlElement* event : events->Children("Event"))
                m_BankInfoDict.Set(event->Attribute("Name", ""), name->Text());
        }
        return true;
    } catch (const FormatError& error) {
        m_logger.WarningFormat("The list of sound banks can't be read: {0}", error.what());
        return false;
    }
}

// --- Events

const std::string* AudioManager::FindBank(std::string_view eventName) const {
    const std::string* const bank = m_BankInfoDict.Find(eventName);
    if (!bank) m_logger.ErrorFormat("加载event（{0}）失败,没有找到所属的SoundBank", eventName);
    return bank;
}

bool AudioManager::EnsureBank(const std::string& bankName) {
    if (Utils::Contains(m_LoadBankList, [&](const std::string& loaded) { return loaded == bankName; }))
        return true;
    // A bank that failed to load isn't recorded, so the next play tries it again.
    if (!Audio::LoadBank(bankName)) return false;
    m_LoadBankList.push_back(bankName);
    return true;
}

uint32_t AudioManager::PlayMusic(const std::string& musicName) {
    const std::string* const bank = FindBank(musicName);
    if (!bank) return 0;
    EnsureBank(*bank);
    // The entry lasts until StopMusic, and until then each call returns the same id. A failed
    // start, id 0, is not entered and can be tried again.
    if (const uint32_t* const playing = m_soundPlayingDict.Find(musicName)) return *playing;
    const uint32_t id = Audio::PostEvent(musicName, m_listenerBgm.Get());
    if (id != 0) m_soundPlayingDict.Add(musicName, id);
    return id;
}

void AudioManager::StopMusic(std::string_view musicName) {
    const uint32_t* const playing = m_soundPlayingDict.Find(musicName);
    if (!playing) return;
    // `playing` points into the dictionary, so the id is read before the entry is removed.
    StopSound(*playing);
    m_soundPlayingDict.Remove(musicName);
}

uint32_t AudioManager::PlaySound(const std::string& soundName) {
    return soundName.empty() || !m_playSound ? 0 : PlayEvent("", soundName, true);
}

uint32_t AudioManager::PlaySound(const std::string& bankName, const std::string& soundName) {
    // The given bank is used without a look at the list, and no finish callback is passed.
    return bankName.empty() || soundName.empty() || !m_playSound ? 0 : PlayEvent(bankName, soundName, false);
}

// The bank name is taken by value because an empty one is filled in from the list.
uint32_t AudioManager::PlayEvent(std::string bankName, const std::string& eventName, bool finishCallback) {
    if (bankName.empty()) {
        const std::string* const bank = FindBank(eventName);
        if (!bank) return 0;
        bankName = *bank;
    }
    EnsureBank(bankName);
    return Audio::PostEvent(eventName, m_listenerSound.Get(),
                            finishCallback ? m_SoundFinishCallback : nullptr);
}

// --- Recordings

const AudioManager::Sound* AudioManager::GetSoundByName(std::string_view fullName) const {
    const auto it = std::find_if(sounds.begin(), sounds.end(),
                                 [&](const Sound& sound) { return sound.fullName == fullName; });
    // Points into `sounds`, so it must not be kept across a change to that vector.
    return it == sounds.end() ? nullptr : &*it;
}

void AudioManager::Shot(const std::string& clip) {
    AudioManager* const manager = Instance();
    const Sound* const sound = manager ? manager->GetSoundByName(clip) : nullptr;
    if (!sound || sound->clips.empty()) return;
    std::vector<std::string>& played = manager->m_mixBuffer;
    // Compares the name of the set, not the recording picked, so two variants of one sound don't
    // overlap either. A set without clips has returned above and never blocks a later call.
    if (std::find(played.begin(), played.end(), clip) != played.end()) return;
    played.push_back(clip);
    Audio::PlayClip(Utils::GetRandom(sound->clips));
}

// Clears all names together on one timer, so the wait before a repeat depends on when in the
// interval the name was played. With frames of 16 ms, `passed` goes 16, 32, and the buffer is
// emptied every second frame. Unscaled time keeps this independent of the game's speed.
Routine AudioManager::ClearMixBuffer() {
    float passed = 0;
    while (true) {
        if (passed >= MIX_BUFFER_CLEAR_DELAY) {
            m_mixBuffer.clear();
            passed = 0;
        }
        passed += Time::UnscaledDelta().Seconds();
        co_await NextFrame();
    }
}

}  // namespace VelmorGames
