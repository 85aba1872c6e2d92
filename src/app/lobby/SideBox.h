#pragma once

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"
#include "session/interfaces/RedDots.h"

namespace platform {
class Button;
class Label;
class TweenPlayer;
}  // namespace platform

namespace VelmorGames {

// A column of buttons at a side of the lobby, of which the first or all can be seen. The player model remembers
// which, from one visit to the next.
class SideBox : public Component {
    VELMOR_CLASS(SideBox);

    void OnToggleSlideBox();
    // At once, as the player left it. Again when buttons were added or taken away.
    void SlideBoxStateKeep();

    void OnStarted() override { SlideBoxStateKeep(); }
    void Describe(Description& d) override;

private:
    bool& IsExpanded() const;
    Vec2 WantedSize();
    void ShowState();
    void ShowFurtherButtons();

    Link<SceneObject> grid;
    Link<platform::Button> btnExpandCollapse;
    Link<SceneObject> imgDown, imgUp;
    bool isRight = false;
    float step = 0;          // what each further button adds
    float m_baseHeight = 0;  // with one button
};

// The chest in which idle rewards gather. It stands open once enough time has passed.
class IdleChest : public Component {
    VELMOR_CLASS(IdleChest);

    void OnUpdate() override { CheckBoxEffect(); }
    void Describe(Description& d) override;

private:
    void CheckBoxEffect();

    Link<SceneObject> objBoxClosed, objBoxOpened;
    Link<platform::Label> textTime;
    int64_t m_shownMinutes = -1;
};

// Plays its tween every few seconds while something of its kind is new.
class NoticeHint : public Component {
    VELMOR_CLASS(NoticeHint);

    void OnStarted() override;
    void Describe(Description& d) override;

private:
    void OnNewNoticeChanged(NewNoticeType type, int count);

    NewNoticeType type{};
    Link<platform::TweenPlayer> tween;
    Subscription m_repeats;
};

}  // namespace VelmorGames
