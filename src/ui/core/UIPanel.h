#pragma once

#include "framework/mvvm/ViewComponentOf.h"

namespace VelmorGames {

// Base for a part of a screen that comes and goes with it, and that something can lie over.
template <class T>
class UIPanel : public ViewComponentOf<T> {
public:
    virtual void EnterScreen() {}
    virtual void ExitScreen() {}

    Ref<SceneObject> Overlay;
};

}  // namespace VelmorGames
