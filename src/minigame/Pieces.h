#pragma once

#include <string_view>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "minigame/Goal.h"

// Places for content that has no behaviour of its own.
namespace VelmorGames::Marble {

class TargetPanel : public Component {
    VELMOR_CLASS(TargetPanel);
    virtual std::vector<TargetCounter*> EmitCounters() { return {}; }
};
class AnimationEffect : public Component {
    VELMOR_CLASS(AnimationEffect);
};
class ScoreEffect : public Component {
    VELMOR_CLASS(ScoreEffect);
};
class ColoredImage : public Component {
    VELMOR_CLASS(ColoredImage);
};

// What kind of content a field of a template takes, for tools that help to fill it.
struct ContentSelector {
    std::string_view targetType;
};

}  // namespace VelmorGames::Marble
