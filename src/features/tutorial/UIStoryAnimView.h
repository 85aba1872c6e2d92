#pragma once

#include <functional>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"

namespace platform {
class TweenPlayer;
}

namespace VelmorGames {

class GuidePassthroughEvent;

// The drag lesson: a hand that draws a card onto the field, again and again. Its place is the card's, and it
// is turned towards the cell.
class UIStoryAnimView : public Component {
    VELMOR_CLASS(UIStoryAnimView);

    // From the card to the cell.
    void SetPostion(Vec2 circlePosition, Vec2 pushPosition);
    void SetLocalPostion(Vec2 center);
    void SetAngle(float angle);  // degrees
    SceneObject* GetRootObj() const { return Object(); }

    void SetOnFinish(std::function<void()> finished);  // the card was dragged
    void Stop();                                       // hides it
    void Pause();
    void Continue();
    // For those who place it: it takes touches by itself, and hands none on.
    void SetEditor(bool isEditor);

    void Describe(Description& d) override;

private:
    Link<UiRect> m_rt;
    Link<SceneObject> image;  // the way, as long as the drag
    Link<platform::TweenPlayer> hand;
    Link<GuidePassthroughEvent> passthroughEvent;
    Link<SceneObject> target;  // the cell
    Vec2 m_circlePosition, m_pushPosition;
};

}  // namespace VelmorGames
