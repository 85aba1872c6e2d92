#include "framework/util/Pictures.h"

#include "framework/util/GameObjectX.h"
#include "platform/graphics/Drawable.h"
#include "platform/graphics/Texture.h"
#include "platform/ui/Image.h"

namespace VelmorGames::Utility {
namespace {

ISpriteLoader* s_spriteLoader = nullptr;

}  // namespace

void ChangeRenderQuene(SceneObject* obj, int addRenderQueue) {
    if (!obj) return;
    for (const MeshRenderer* renderer : obj->InChildren<MeshRenderer>(true)) {
        for (const std::shared_ptr<Material>& material : renderer->Materials()) {
            if (material) material->SetRenderQueue(material->RenderQueue() + addRenderQueue);
        }
    }
}

void SetRenderQuene(SceneObject* obj, int renderQueue) {
    if (!obj) return;
    for (const MeshRenderer* renderer : obj->InChildren<MeshRenderer>(true)) {
        for (const std::shared_ptr<Material>& material : renderer->Materials()) {
            if (material) material->SetRenderQueue(renderQueue);
        }
    }
}

void SetSpriteLoader(ISpriteLoader* loader) {
    s_spriteLoader = loader;
}

void LoadSprite(Image* image, const std::string& atlasName, const std::string& spriteName,
                bool setNativeSize) {
    if (image && s_spriteLoader) s_spriteLoader->LoadSprite(image, atlasName, spriteName, setNativeSize);
}

void LoadTexture(Image* image, const std::string& address) {
    if (!image || !s_spriteLoader) return;
    s_spriteLoader->LoadTexture(image, address, [image = Ref<Image>(image)] {
        if (image) GameObjectX::SetVisibility(image.Get(), true);
    });
}

std::shared_ptr<Texture> CreateDyanmicAtlasRenderTexture(int width, int height) {
    return Texture::Target(width, height);
}

}  // namespace VelmorGames::Utility
