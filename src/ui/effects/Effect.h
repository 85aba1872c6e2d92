#pragma once

#include <string_view>

#include "framework/util/ILiveContent.h"
#include "framework/util/ItemColor.h"
#include "platform/template/Description.h"

namespace VelmorGames::Marble {

// What an effect asks of the sounds and clips that belong to its content. Unknown names do nothing.
class IContentSound : public Component {
public:
    virtual void Play(std::string_view name) = 0;
};
class IContentAnimator : public Component {
public:
    virtual void Play(std::string_view name) = 0;
    virtual bool IsPlaying() const = 0;
};

// Something to be seen once. It starts by itself in its first frame, or with Play, and removes itself when it
// is complete.
class Effect : public ILiveContent {
public:
    // Only the first call counts. It keeps its size on a canvas that is scaled.
    void Play();
    bool IsStarted() const { return m_isStarted; }
    // Without it whoever made the effect removes it.
    void SetKillAfterLifetime(bool kills) { m_killAfterLifetime = kills; }
    // Tints every ColoredSprite below, whose alpha stays.
    void Repaint(ItemColor color);

    virtual bool IsComplete() const = 0;

    void Describe(Description& d) override;
    void OnStarted() override { Play(); }
    void OnUpdate() override;

protected:
    virtual void Launch() = 0;
    void PlayNamed(std::string_view name);  // sound and clip
    bool IsAnimating() const { return m_animator && m_animator->IsPlaying(); }

private:
    Link<IContentSound> m_sound;
    Link<IContentAnimator> m_animator;
    bool m_killAfterLifetime = true;
    bool m_isStarted = false;
};

}  // namespace VelmorGames::Marble
