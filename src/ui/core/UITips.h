#pragma once

#include <array>
#include <string>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"

namespace platform {
class Image;
class Label;
class TweenPlayer;
}  // namespace platform

namespace VelmorGames {

// A line that floats over the screen for a moment and goes by itself.
class UITips : public Component {
    VELMOR_CLASS(UITips);

    void SetText(const std::string& msg, const std::string& sign = {});

    void Describe(Description& d) override;
    void OnStarted() override;

private:
    void MakeRoom(const std::string& msg);

    static inline std::vector<Ref<UITips>> s_shown;
    Link<platform::Label> textTips;
    Link<SceneObject> m_line;
    Link<platform::Image> m_sign;  // optional, as the next
    Link<platform::TweenPlayer> m_animation;
};

// What an item is, beside the widget that shows it.
class UIItemTips : public Component {
    VELMOR_CLASS(UIItemTips);

    // An unknown item changes nothing.
    void SetItem(int id, SceneObject* target);
    void SetText(const std::string& title, const std::string& content, SceneObject* target);

    void Describe(Description& d) override;
    void OnUpdate() override;

private:
    void PlaceBeside(SceneObject* target);

    Link<platform::Label> txtTitle, txtContent;
    // By the corner in which the pointer stands: bottom left, bottom right, top left, top right.
    std::array<Link<platform::UiRect>, 4> transBgs;
    Link<platform::UiRect> root;
    Ref<SceneObject> m_target;
    bool m_hasTarget = false;
};

}  // namespace VelmorGames
