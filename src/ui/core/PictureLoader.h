#pragma once

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "framework/util/Pictures.h"

namespace platform {
class RawImage;
class Sprite;
class SpriteAtlas;
}  // namespace platform

namespace VelmorGames {

// Fills the pictures of views that are being bound: a part of the view manager, and called there. For everyday
// use there is ui/widgets/Pictures.h.
class PictureLoader : public ISpriteLoader {
public:
    // A sprite of "Atlas/" + the name.
    void LoadSprite(platform::Image* image, const std::string& atlasName, const std::string& spriteName,
                    bool setNativeSize = false) override;
    void LoadAtlas(const std::string& address,
                   std::function<void(std::shared_ptr<platform::SpriteAtlas>)> callback);
    // Every atlas that carries all of the labels.
    void LoadAtlas(const std::vector<std::string>& labels,
                   std::function<void(std::shared_ptr<platform::SpriteAtlas>)> callback);
    void LoadTexture(platform::Image* image, const std::string& assetPath,
                     std::function<void()> callback = nullptr) override;
    void LoadTexture(platform::RawImage* image, const std::string& assetPath,
                     std::function<void()> callback = nullptr);
    // Once, over the screens.
    static void PlayEffectScreen(const std::string& effectPath);

private:
    template <class Picture>
    void LoadPicture(Picture* image, const std::string& assetPath, std::function<void()> callback,
                     void (*show)(Picture&, const std::shared_ptr<platform::Sprite>&));

    std::unordered_map<const void*, int> m_pictureRequests;  // the newest one of each image
    int m_lastPictureRequest = 0;
};

}  // namespace VelmorGames
