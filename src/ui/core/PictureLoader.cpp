/*
 * Puts sprites and textures into images, at once when the content has already been loaded and
 * otherwise when the loader answers. Each path-based load takes a number from one counter and
 * notes it in a map under the image's address, and a reply whose number is no longer the noted one
 * leaves the picture alone. The paths that fill an Image at once erase its entry, so that an older
 * load can't overwrite them later. Atlas loads and the full-screen effect stay outside this
 * bookkeeping.
 */
#include "ui/core/PictureLoader.h"

#include <algorithm>
#include <optional>

#include "framework/services/AssetManager.h"
#include "framework/util/DelegateX.h"
#include "platform/graphics/Sprite.h"
#include "platform/graphics/Texture.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "ui/core/OneShotEffect.h"
#include "ui/core/SortingLayers.h"
#include "ui/core/UIMainCanvas.h"

namespace VelmorGames {
namespace {

constexpr float EFFECT_DEPTH = -4800;
constexpr float LONGEST_EFFECT_SECONDS = 5;

// In place of a picture that is missing: nothing to be seen.
const std::shared_ptr<Sprite>& EmptySprite() {
    // Made at the first call and then shared by every picture that needs it.
    static const std::shared_ptr<Sprite> empty = Sprite::FromTexture(Texture::Target(1, 1, "empty"), "empty");
    return empty;
}

}  // namespace

void PictureLoader::LoadSprite(Image* image, const std::string& atlasName, const std::string& spriteName,
                               bool setNativeSize) {
    if (!image) return;
    // A path-based load still under way for this image finds no entry when it ends, and so can't
    // replace the atlas sprite.
    m_pictureRequests.erase(image);
    static std::string address;  // kept, since lists ask for many sprites in a frame
    address.assign("Atlas/").append(atlasName);
    const std::shared_ptr<SpriteAtlas> atlas = Content::Find<SpriteAtlas>(address);
    // A missing atlas and an atlas without that sprite take the same way: the image gets the
    // address and the name instead of a sprite.
    if (const std::shared_ptr<Sprite> sprite = atlas ? atlas->Find(spriteName) : nullptr) {
        image->SetSprite(sprite);
    } else {
        image->Show(address, spriteName);
    }
    if (setNativeSize) image->SetNativeSize();
}

void PictureLoader::LoadAtlas(const std::string& address,
                              std::function<void(std::shared_ptr<SpriteAtlas>)> callback) {
    Content::Load<SpriteAtlas>(address).Then(
        platform::Owner::Program(),
        [callback = std::move(callback)](const LoadHandle<SpriteAtlas>& load) { callback(load.Result()); });
}

void PictureLoader::LoadAtlas(const std::vector<std::string>& labels,
                              std::function<void(std::shared_ptr<SpriteAtlas>)> callback) {
    using Atlases = std::vector<std::shared_ptr<SpriteAtlas>>;
    // Empty until the first reply, which tells "nothing has answered yet" from "no atlas is left".
    // With replies {x, y} and {y, z} it becomes {x, y}, then {y}, and the callback runs once, for
    // y.
    const auto common = std::make_shared<std::optional<Atlases>>();
    // Shared by all the replies, of which the last one reports, whichever label it belongs to.
    // Without labels there is no reply, and the callback doesn't run.
    const auto left = std::make_shared<size_t>(labels.size());
    for (const std::string& label : labels) {
        Content::LoadAll<SpriteAtlas>(label).Then(
            platform::Owner::Program(), [common, left, callback](const LoadAllHandle<SpriteAtlas>& load) {
                const Atlases found = load.Results();
                if (!*common) *common = found;
                std::erase_if(**common, [&](const auto& atlas) {
                    return std::find(found.begin(), found.end(), atlas) == found.end();
                });
                if (--*left > 0) return;
                for (const std::shared_ptr<SpriteAtlas>& atlas : **common)
                    callback(atlas);
            });
    }
}

// The raw pointer serves only as the map's key; the Ref tells whether the image still exists when
// the reply comes. The callback runs in either case, also for a request that has been overtaken.
template <class Picture>
void PictureLoader::LoadPicture(Picture* image, const std::string& assetPath, std::function<void()> callback,
                                void (*show)(Picture&, const std::shared_ptr<Sprite>&)) {
    // Of several requests for one picture the newest wins.
    const int request = ++m_lastPictureRequest;
    // If requests 7 and 8 go to one image, the reply to 7 finds 8 noted and shows nothing. The
    // reply to 8 shows its sprite and removes the entry, whatever the order of the replies.
    m_pictureRequests[image] = request;
    AssetManager::Instance()->LoadObjectAsync<Sprite>(
        assetPath,
        [this, key = image, image = Ref<Picture>(image), request, show, callback = std::move(callback)](
            bool, const std::string&, const std::shared_ptr<Sprite>& sprite) {
            const auto newest = m_pictureRequests.find(key);
            if (newest != m_pictureRequests.end() && newest->second == request) {
                m_pictureRequests.erase(newest);
                if (image) show(*image, sprite ? sprite : EmptySprite());
            }
            if (callback) callback();
        });
}

void PictureLoader::LoadTexture(Image* image, const std::string& assetPath, std::function<void()> callback) {
    if (assetPath.empty()) {
        m_pictureRequests.erase(image);
        if (image) image->SetSprite(EmptySprite());
        return;
    }
    // What has been loaded shows at once: recycled cells would show their last picture for a moment.
    const std::shared_ptr<Sprite> loaded = image ? Content::Find<Sprite>(assetPath) : nullptr;
    if (loaded) image->SetSprite(loaded);
    // With a callback the load goes on although the picture is already right, for the callback is
    // run by the loader's reply.
    if (loaded && !callback) {
        m_pictureRequests.erase(image);
        return;
    }
    // The first picture of an image takes a frame or two: a white rectangle would stand there meanwhile.
    if (image && !image->GetSprite() && image->StyleName().empty()) image->SetSprite(EmptySprite());
    LoadPicture<Image>(image, assetPath, std::move(callback),
                       [](Image& shown, const std::shared_ptr<Sprite>& sprite) { shown.SetSprite(sprite); });
}

void PictureLoader::LoadTexture(RawImage* image, const std::string& assetPath,
                                std::function<void()> callback) {
    // Nothing is loaded and the picture stays as it is, but the caller still gets its callback.
    if (!image || assetPath.empty()) return DelegateX::InvokeSafely(callback);
    LoadPicture<RawImage>(image, assetPath, std::move(callback),
                          [](RawImage& shown, const std::shared_ptr<Sprite>& sprite) {
                              // The sprite is never null here, as LoadPicture puts the empty one
                              // in place of a missing one.
                              shown.SetTexture(sprite->AnyTexture());
                          });
}

void PictureLoader::PlayEffectScreen(const std::string& effectPath) {
    AssetManager::Instance()->LoadObjectAsync<SceneObject>(
        effectPath, [](bool, const std::string&, const std::shared_ptr<SceneObject>& original) {
            // Looked up when the effect has been loaded, not when it was asked for, since the
            // canvas needed is the one present then.
            const UIMainCanvas* const canvas = UIMainCanvas::MainCanvas();
            if (!original || !canvas) return;
            SceneObject* const object = Clone(original, canvas->Root());
            object->SetLocalPosition({0, 0, EFFECT_DEPTH});
            object->SetLocalScale({1, 1, 1});
            // In front of screens and popups.
            Canvas* const layer = object->GetOrAdd<Canvas>();
            layer->SetOwnSorting(true);
            layer->SetSortingLayer(static_cast<int>(SortingLayer::Overlays));
            if (IOneShotEffect* const effect = object->Get<IOneShotEffect>()) {
                effect->PlayOnce();
            } else {
                // An object without IOneShotEffect gets a fixed lifetime here; one that has it is
                // only told to play.
                object->DestroyAfter(LONGEST_EFFECT_SECONDS);
            }
        });
}

}  // namespace VelmorGames
