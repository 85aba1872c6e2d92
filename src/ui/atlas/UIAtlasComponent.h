#pragma once

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "framework/mvvm/ViewBase.h"
#include "framework/services/DebugLogger.h"

namespace platform {
class Image;
class SpriteAtlas;
}  // namespace platform

namespace VelmorGames {

// Loads sprite atlases for a view and sets pictures from them.
class UIAtlasComponent : public ViewComponent {
    VELMOR_CLASS(UIAtlasComponent);

    std::function<void()> Action;  // when atlases have been loaded

    // All atlases of a content label, or the one at an address.
    void LoadAtlas(const std::string& atlasNameLable);
    // Nothing happens for an atlas that isn't loaded.
    void SetImgSprite(platform::Image* img, const std::string& atlasName, const std::string& sprName) const;
    std::shared_ptr<platform::SpriteAtlas> GetSpriteAtlas(const std::string& atlasName) const;

    void Bind(IViewBase& view) override;

private:
    void LoadAtlasComplate(const std::vector<std::shared_ptr<platform::SpriteAtlas>>& atlases);

    DebugLogger m_logger{"UIAtlasComponent"};
    std::unordered_map<std::string, std::shared_ptr<platform::SpriteAtlas>> m_dictSpriteAtlas;
};

}  // namespace VelmorGames
