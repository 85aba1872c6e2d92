#pragma once

#include "framework/mvvm/ViewBase.h"
#include "platform/input/Pointer.h"
#include "platform/template/Description.h"

namespace platform {
class Image;
}

namespace VelmorGames {

// A player's head: the hero whose picture was chosen, on the colour of that hero's first quality.
class UIPlayerAvatarComponent : public ViewComponent, public IPointerClick {
    VELMOR_CLASS(UIPlayerAvatarComponent);

    // A plain head for an id that names no hero.
    void SetHead(int headIconId);
    Signal<> OnAvatarClick;

    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Description& d) override;

private:
    Link<platform::Image> iconAvatar, iconQuality, defaultAvatar;
};

}  // namespace VelmorGames
