/*
 * Lets an image draw its picture from a shared atlas page and keeps the reference count of that
 * page's picture in balance. A template's own picture comes in through OnStarted and HandOver, one
 * chosen by code through SetImage or SetImageNoHide, and both ways end in Ask. Each Ask makes a
 * new Request, and the answer checks that request to learn whether it is still wanted. The two
 * concrete classes only supply their own texture, say whether they can use the pages, and draw the
 * part they are given.
 */
#include "ui/atlas/DynamicImages.h"

#include <utility>

#include "framework/util/DelegateX.h"
#include "platform/graphics/Sprite.h"
#include "platform/template/Description.h"
#include "ui/atlas/UIDynamicAtlasManager.h"

namespace VelmorGames {

template <class Picture>
void DynamicPicture<Picture>::Describe(Description& d) {
    Picture::Describe(d);
    d.Field("group", m_group).Field("path", m_currentPath);
}

template <class Picture>
void DynamicPicture<Picture>::OnStarted() {
    // Once SetImage has been called, the template's own picture is no longer handed over.
    if (m_isSetImage || m_currentPath.empty()) return;
    // Its own picture may still be under way.
    if (!Picture::IsLoading()) return HandOver();
    AfterFrames(this, 1, [this] { OnStarted(); });
}

template <class Picture>
void DynamicPicture<Picture>::HandOver() {
    const std::shared_ptr<Texture> own = OwnTexture();
    if (!own) return;
    SetGroup(m_group);
    if (!CanShowPages()) return Picture::Object()->SetActive(false);
    Ask(m_currentPath, own);
}

template <class Picture>
void DynamicPicture<Picture>::SetGroup(DynamicAtlasGroup group) {
    UIDynamicAtlasManager* const manager = UIDynamicAtlasManager::Instance();
    // The atlas stays bound even after OnDispose, because references must go back to the atlas
    // that gave them.
    if (m_atlas || !manager) return;
    m_boundGroup = group;
    m_atlas = manager->GetDynamicAtlas(group, true);
}

template <class Picture>
void DynamicPicture<Picture>::SetImage(const std::string& path, Callback callBack) {
    m_isSetImage = true;
    Picture::Object()->SetActive(false);
    SetImageNoHide(path, std::move(callBack));
}

template <class Picture>
void DynamicPicture<Picture>::SetImageNoHide(const std::string& path, Callback callBack) {
    m_callBack = std::move(callBack);
    SetGroup(m_group);
    if (CanShowPages()) {
        Ask(path, nullptr);
    } else {
        m_currentPath = path;
    }
}

template <class Picture>
void DynamicPicture<Picture>::Ask(const std::string& path, const std::shared_ptr<Texture>& own) {
    if (!m_atlas) return;
    // The former request is released last. If a placed picture is asked for again, its count goes
    // from 1 to 2 and back to 1; releasing first would drop it to 0 and free its place.
    const std::shared_ptr<Request> former = std::exchange(m_request, std::make_shared<Request>());
    m_request->m_path = m_currentPath = path;
    // The request and the atlas are captured by shared pointer, so a late answer can still give
    // its reference back. The image itself is touched only while the request is wanted.
    const auto answer = [this, request = m_request, atlas = m_atlas](
                            const std::shared_ptr<Texture>& texture,
                            const std::shared_ptr<Material>& material, const Rect& part) {
        // Set before the callback runs, since a new Ask from there releases this request and must
        // see that it holds a reference.
        request->m_isHeld = texture || material;
        if (request->m_isWanted) {
            ShowPage(texture, material, part);
            DelegateX::InvokeSafely(Callback(m_callBack));  // it may ask for another picture
        } else if (request->m_isHeld) {
            atlas->RemoveImage(request->m_path);
        }
    };
    const auto ask = [&](auto callback) {
        own ? m_atlas->SetTexture(path, own, std::move(callback))
            : m_atlas->GetImage(path, std::move(callback));
    };
    if (AtlasConfig::kUsingCopyTexture) {
        ask(OnCallBackTexRect([answer](const std::shared_ptr<Texture>& texture, const Rect& part,
                                       const std::string&) { answer(texture, nullptr, part); }));
    } else {
        ask(OnCallBackMetRect([answer](const std::shared_ptr<Material>& material, const Rect& part,
                                       const std::string&) { answer(nullptr, material, part); }));
    }
    // Only now, so that a picture asked for again keeps its place.
    Release(former);
}

template <class Picture>
void DynamicPicture<Picture>::Release(const std::shared_ptr<Request>& request) {
    // The exchange lets each request be released only once. If its answer is still to come, the
    // answer gives the reference back.
    if (!request || !std::exchange(request->m_isWanted, false)) return;
    if (request->m_isHeld) m_atlas->RemoveImage(request->m_path);
}

template <class Picture>
void DynamicPicture<Picture>::OnDispose() {
    Release(std::exchange(m_request, nullptr));
    m_currentPath.clear();
    m_isSetImage = false;
}

template <class Picture>
void DynamicPicture<Picture>::OnDestroyed() {
    Picture::OnDestroyed();
    OnDispose();
}

// The member templates are defined in this source file, so each picture type in use needs a line
// here.
template class DynamicPicture<Image>;
template class DynamicPicture<RawImage>;

// --- UIDynamicImage

std::shared_ptr<Texture> UIDynamicImage::OwnTexture() const {
    return GetSprite() ? GetSprite()->GetTexture() : nullptr;
}

void UIDynamicImage::ShowPage(const std::shared_ptr<Texture>& texture, const std::shared_ptr<Material>&,
                              const Rect& part) {
    if (texture) {
        // The part comes in fractions of the page and the sprite wants pixels: on a page of 1024,
        // a width of 62/1024 becomes 62.
        const auto edge = static_cast<float>(GetGroup());
        const Rect pixels{part.x * edge, part.y * edge, part.width * edge, part.height * edge};
        if (!m_defaultSprite) m_defaultSprite = GetSprite();
        SetSprite(Sprite::FromTexture(texture, pixels, CurrentPath(),
                                      m_defaultSprite ? m_defaultSprite->Border() : Rect{}));
    }
    // Without a picture, now or before, there is nothing to be seen.
    Object()->SetActive(GetSprite() != nullptr);
}

// --- UIDynamicRawImage

void UIDynamicRawImage::ShowPage(const std::shared_ptr<Texture>& texture,
                                 const std::shared_ptr<Material>& material, const Rect& part) {
    SetTexture(texture);
    // With material pages the texture is null, and the page is reached through the material's main
    // texture.
    if (material) SetMaterial(material);
    SetUv(part);
    Object()->SetActive(true);
}

}  // namespace VelmorGames
