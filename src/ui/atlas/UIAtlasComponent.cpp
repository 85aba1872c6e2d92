/*
 * Keeps the sprite atlases of one view, filed by their tag, and sets sprites on images from them.
 * LoadAtlas fills the dictionary later, through callbacks, so SetImgSprite has an effect only once
 * the atlas has arrived; Action tells when that is. Binding to a view empties the dictionary
 * again.
 */
#include "ui/atlas/UIAtlasComponent.h"

#include "framework/util/DelegateX.h"
#include "platform/content/Content.h"
#include "platform/graphics/Sprite.h"
#include "platform/ui/Image.h"

namespace VelmorGames {

void UIAtlasComponent::Bind(IViewBase& view) {
    ViewComponent::Bind(view);
    m_dictSpriteAtlas.clear();
    m_logger.Log(view.ViewObject()->Path());
}

void UIAtlasComponent::LoadAtlas(const std::string& atlasNameLable) {
    Content::LoadAll<SpriteAtlas>(atlasNameLable)
        .Then(this, [this, atlasNameLable](const LoadAllHandle<SpriteAtlas>& load) {
            // An empty result means that nothing was found under the label, so the same text is
            // tried as the address of a single atlas. If that fails too, Action isn't called.
            if (!load.Results().empty()) return LoadAtlasComplate(load.Results());
            Content::Load<SpriteAtlas>(atlasNameLable)
                .Then(this, [this](const LoadHandle<SpriteAtlas>& single) {
                    if (single.Succeeded()) LoadAtlasComplate({single.Result()});
                });
        });
}

void UIAtlasComponent::LoadAtlasComplate(const std::vector<std::shared_ptr<SpriteAtlas>>& atlases) {
    // An atlas whose tag is already known replaces the former one, and atlases from earlier loads
    // stay.
    for (const std::shared_ptr<SpriteAtlas>& atlas : atlases)
        m_dictSpriteAtlas.insert_or_assign(atlas->Tag(), atlas);
    DelegateX::InvokeSafely(Action);
}

void UIAtlasComponent::SetImgSprite(Image* img, const std::string& atlasName,
                                    const std::string& sprName) const {
    const std::shared_ptr<SpriteAtlas> atlas = GetSpriteAtlas(atlasName);
    if (img && atlas) img->SetSprite(atlas->Find(sprName));
}

std::shared_ptr<SpriteAtlas> UIAtlasComponent::GetSpriteAtlas(const std::string& atlasName) const {
    const auto found = m_dictSpriteAtlas.find(atlasName);
    return found == m_dictSpriteAtlas.end() ? nullptr : found->second;
}

}  // namespace VelmorGames
