#pragma once

#include <functional>
#include <memory>
#include <string>

namespace platform {
class Image;
class SceneObject;
class Texture;
}  // namespace platform

namespace VelmorGames {

// Fills the screens' pictures. The UI implements it and hands itself over with Utility::SetSpriteLoader.
class ISpriteLoader {
public:
    virtual ~ISpriteLoader() = default;
    virtual void LoadSprite(platform::Image* image, const std::string& atlasName,
                            const std::string& spriteName, bool setNativeSize) = 0;
    virtual void LoadTexture(platform::Image* image, const std::string& assetPath,
                             std::function<void()> callback) = 0;
};

namespace Utility {

void SetSpriteLoader(ISpriteLoader* loader);  // not owned; null for none
void LoadSprite(platform::Image* image, const std::string& atlasName, const std::string& spriteName,
                bool setNativeSize = false);
// The image is shown once it has its picture.
void LoadTexture(platform::Image* image, const std::string& address);

// Materials are shared: everything that uses them changes too.
void SetRenderQuene(platform::SceneObject* obj, int renderQueue);
void ChangeRenderQuene(platform::SceneObject* obj, int addRenderQueue);
std::shared_ptr<platform::Texture> CreateDyanmicAtlasRenderTexture(int width, int height);

}  // namespace Utility
}  // namespace VelmorGames
