#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/mvvm/ViewBase.h"
#include "platform/template/Description.h"

namespace platform {
class Sprite;
}

namespace VelmorGames {

class Card;

// The button that offers a great hero to be shown to friends elsewhere, and the platforms below it. Each
// ShowShare begins anew: without a hero who is worth it there is no button.
class UIShareComponent : public ViewComponent {
    VELMOR_CLASS(UIShareComponent);

    // The first one of high enough quality.
    void ShowShare(const std::vector<std::shared_ptr<Card>>& cardList);
    void ShowShare(const std::shared_ptr<Card>& card) { ShowShare(std::vector{card}); }

    void OnShareClick() { ChangeShareBox(); }
    void OnSharePlatformClick(const std::string& platform);
    // Tells the server of it. Its answer changes nothing: whoever doesn't send alone hears it and forgets it.
    void OnShareEvent(bool isSend);

    void Bind(IViewBase& view) override;
    void Describe(Description& d) override;

private:
    void Clear();
    void ChangeShareBox();
    void PreloadHeroImage();

    Link<SceneObject> btnShare, objShare;
    bool m_isShareShow = false;
    int quality = 0;      // from which on heroes are shared
    int shareHeroId = 0;  // 0 for nobody
    std::shared_ptr<platform::Sprite> sptHeroCache;
};

}  // namespace VelmorGames
