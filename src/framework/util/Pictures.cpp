/*
 * Fits images with sprites and textures through the loader that has been set, and shifts or fixes
 * the render queues of what lies under an object. Both queue functions hand a small function from
 * old queue to new to ChangeQueues, which does the walk. Without a loader or an image the loading
 * calls do nothing.
 */
#include "framework/util/Pictures.h"

#include "framework/util/GameObjectX.h"
#include "platform/graphics/Drawable.h"
#include "platform/graphics/Texture.h"
#include "platform/motion/Effects.h"
#include "platform/ui/Image.h"

namespace VelmorGames::Utility {
namespace {

ISpriteLoader* s_spriteLoader = nullptr;

// Of all that can be seen under the object, inactive ones included.
template <class Change>
void ChangeQueues(SceneObject* obj, const Change& change) {
    if (!obj) return;
    for (Drawable* drawable : obj->InChildren<Drawable>(true)) {
        drawable->SetRenderQueue(change(drawable->RenderQueue()));
        // In this loop only mesh renderers have their materials changed as well; for another kind
        // of drawable its own queue is all that is set.
        const auto* const mesh = dynamic_cast<const MeshRenderer*>(drawable);
        if (!mesh) continue;
        for (const std::shared_ptr<Material>& material : mesh->Materials())
            material->SetRenderQueue(change(material->RenderQueue()));
    }
    for (ParticleSystem* sparks : obj->InChildren<ParticleSystem>(true)) {
        Material& material = sparks->OwnMaterial();
        material.SetRenderQueue(change(material.RenderQueue()));
    }
}

}  // namespace

void ChangeRenderQuene(SceneObject* obj, int addRenderQueue) {
    if (addRenderQueue == 0) return;
    ChangeQueues(obj, [&](int queue) { return queue + addRenderQueue; });
}

void SetRenderQuene(SceneObject* obj, int renderQueue) {
    ChangeQueues(obj, [&](int) { return renderQueue; });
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
    // The callback keeps a Ref and tests it when it runs, as the image may be gone by the time its
    // texture arrives.
    s_spriteLoader->LoadTexture(image, address, [image = Ref<Image>(image)] {
        if (image) GameObjectX::SetVisibility(image.Get(), true);
    });
}

std::shared_ptr<Texture> CreateDyanmicAtlasRenderTexture(int width, int height) {
    return Texture::Target(width, height);
}

}  // namespace VelmorGames::Utility
