#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "framework/util/TypeName.h"
#include "platform/ui/Image.h"
#include "ui/atlas/UIDynamicAtlas.h"

namespace VelmorGames {

// What both images do. One that has a picture and an address in its template hands the picture to the atlas
// of its page size when it starts, and from then on shows the shared page. Code may point it to another
// address at any time; it holds one reference, and gives it back when it goes.
template <class Picture>
class DynamicPicture : public Picture {
public:
    using Callback = std::function<void()>;

    // Hidden until the picture is there. `callBack` comes after each answer, also when there is no picture.
    void SetImage(const std::string& path, Callback callBack = nullptr);
    // What it shows stays until then.
    void SetImageNoHide(const std::string& path, Callback callBack = nullptr);
    const std::string& CurrentPath() const { return m_currentPath; }
    // The address under which it hands over its own picture when it starts; set by the template as a rule.
    void SetPath(std::string path) { m_currentPath = std::move(path); }
    // The first call counts. Without one the template's size is taken with the first picture.
    void SetGroup(DynamicAtlasGroup group);
    DynamicAtlasGroup GetGroup() const { return m_boundGroup; }
    void OnDispose();

    void Describe(Description& d) override;
    void OnStarted() override;
    void OnDestroyed() override;

protected:
    // Null while it has none.
    virtual std::shared_ptr<Texture> OwnTexture() const = 0;
    // Whether it can draw from the pages as they are handed out; else it stays hidden.
    virtual bool CanShowPages() const = 0;
    virtual void ShowPage(const std::shared_ptr<Texture>& texture, const std::shared_ptr<Material>& material,
                          const Rect& part) = 0;

private:
    // One answer that is awaited, and then the reference that came with it.
    struct Request {
        std::string m_path;
        bool m_isWanted = true, m_isHeld = false;
    };
    void HandOver();
    void Ask(const std::string& path, const std::shared_ptr<Texture>& own);
    void Release(const std::shared_ptr<Request>& request);

    DynamicAtlasGroup m_group = DynamicAtlasGroup::Size_1024;
    DynamicAtlasGroup m_boundGroup = DynamicAtlasGroup::Size_1024;
    std::shared_ptr<UIDynamicAtlas> m_atlas;
    std::shared_ptr<Request> m_request;
    std::string m_currentPath;
    Callback m_callBack;
    bool m_isSetImage = false;
};

// For sprites. It can only draw from pages that are handed out as textures (AtlasConfig::kUsingCopyTexture);
// without them one with an address stays hidden: use UIDynamicRawImage.
class UIDynamicImage : public DynamicPicture<Image> {
    VELMOR_CLASS(UIDynamicImage);

protected:
    std::shared_ptr<Texture> OwnTexture() const override;
    bool CanShowPages() const override { return AtlasConfig::kUsingCopyTexture; }
    void ShowPage(const std::shared_ptr<Texture>& texture, const std::shared_ptr<Material>& material,
                  const Rect& part) override;

private:
    std::shared_ptr<Sprite> m_defaultSprite;  // its own, whose border the shared one takes over
};

class UIDynamicRawImage : public DynamicPicture<RawImage> {
    VELMOR_CLASS(UIDynamicRawImage);

protected:
    std::shared_ptr<Texture> OwnTexture() const override { return GetTexture(); }
    bool CanShowPages() const override { return true; }
    void ShowPage(const std::shared_ptr<Texture>& texture, const std::shared_ptr<Material>& material,
                  const Rect& part) override;
};

}  // namespace VelmorGames
