#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/OrderedMap.h"
#include "framework/util/TypeName.h"
#include "platform/motion/Tween.h"

namespace VelmorGames {

// Plays the tweens below its object in groups, by the id that their template gives them. They are
// collected when it starts, or when first asked for.
class TweenManager : public Component {
    VELMOR_CLASS(TweenManager);

    // From the start. Nothing happens for an unknown id.
    void PlayForwardById(std::string_view playId);
    void PlayForward();  // all groups
    // Where they are, and no more replays.
    void Stop(std::string_view playId);
    // Plays the group again every `playDeltaOneTime` seconds; a second call changes only the interval.
    void AddTimerAndAutoNextPlay(std::string_view tweenId, float playDeltaOneTime);

    // Time played, loops included: of the first tween there is, 0 without any; set for all.
    float FullPosition() const;
    void SetFullPosition(float seconds);

    void OnStarted() override { CollectTweens(); }
    void OnUpdate() override;

private:
    struct Group {
        std::vector<Ref<TweenPlayer>> m_tweens;
        float m_replayInterval = 0;  // seconds; 0 for none
        float m_sinceReplay = 0;
    };
    void CollectTweens();
    Group* FindGroup(std::string_view id);
    static void Play(const Group& group);

    OrderedMap<std::string, Group> m_groups;
};

}  // namespace VelmorGames
