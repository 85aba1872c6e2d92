#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/motion/Clips.h"
#include "platform/template/Description.h"
#include "ui/effects/Effect.h"

// Named clips, sounds and vibrations of a content object. What a name doesn't stand for does nothing.
namespace VelmorGames::Marble {

// Tells which clips its object is asked for.
class IAnimated {
public:
    virtual ~IAnimated() = default;
    virtual std::vector<std::string> GetAnimationNames() const = 0;
};

// Plays the clips of the ClipPlayer on its object, under names of the content's own:
//     <ContentAnimator><clips name="Destroying" clip="Burst"/></ContentAnimator>
class ContentAnimator : public IContentAnimator {
    VELMOR_CLASS(ContentAnimator);

    struct Clip {
        std::string name;
        std::string clip;  // that of the ClipPlayer; the same name if there is none
        void Describe(Description& d) { d.Field("name", name).Field("clip", clip); }
    };

    // The first of that name, or null.
    const Clip* operator[](std::string_view name) const;

    void Play(std::string_view name) override;
    void Stop(std::string_view name);
    bool IsPlaying() const override;
    bool IsPlaying(std::string_view name) const;
    // Until that clip plays no more; nothing to wait for with an unknown name.
    Routine PlayAndWait(std::string name);
    // Lets a clip that loops come to its end, and stops it there.
    void Complete(std::string_view name);
    // After all that plays now.
    void CompleteAndPlay(std::string_view name);
    // What all on this object ask for, each name once.
    std::vector<std::string> GetClipNames() const;

    void Describe(Description& d) override;
    void OnCreated() override;
    void OnUpdate() override;

private:
    Routine Finish(std::string clip);
    Routine PlayAfterwards(std::string name);

    std::vector<Clip> clips;
    bool ignoreTimeScale = false;  // goes on while the game stands still
    std::string current_clip;
    std::map<std::string, std::string, std::less<>> _clips;
    Ref<platform::ClipPlayer> m_player;
};

class ContentVibration : public Component {
    VELMOR_CLASS(ContentVibration);

    struct VibroClip {
        std::string name;
        int64_t duration = 0;  // ms
        void Describe(Description& d) { d.Field("name", name).Field("duration", duration); }
    };

    void Shot(std::string_view name) const;

    void Describe(Description& d) override { d.Field("clips", clips); }
    void OnCreated() override;

private:
    std::vector<VibroClip> clips;
    std::map<std::string, int64_t, std::less<>> _clips;
};

// Lets the device vibrate, too, where its object has a ContentVibration.
class ContentSound : public IContentSound {
    VELMOR_CLASS(ContentSound);

    struct Sound {
        std::string name;
        std::string clip;  // as the AudioManager knows it
        void Describe(Description& d) { d.Field("name", name).Field("clip", clip); }
    };

    void Play(std::string_view name) override;

    void Describe(Description& d) override { d.Field("clips", clips); }
    void OnCreated() override;

private:
    std::vector<Sound> clips;
    std::map<std::string, std::string, std::less<>> _clips;
    Ref<ContentVibration> m_vibration;
};

}  // namespace VelmorGames::Marble
