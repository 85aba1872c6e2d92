/*
 * Offers the first hero of sufficient quality for sharing. ShowShare resets the component, picks
 * the hero, starts loading the picture and shows the button; the button toggles the box of
 * platforms, and a platform opens the activity board with the hero's id and picture. shareHeroId
 * ties the steps together, also telling a late picture from a current one.
 */
#include "features/draws/UIShareComponent.h"

#include <algorithm>

#include "framework/services/AssetManager.h"
#include "platform/graphics/Sprite.h"
#include "session/model/Card.h"
#include "session/requests/ShopRequests.h"
#include "ui/core/GainScreens.h"
#include "ui/core/Links.h"

namespace VelmorGames {
namespace {

constexpr int LEAST_QUALITY = static_cast<int>(CardQuality::Purple);

}  // namespace

void UIShareComponent::Describe(Description& d) {
    VELMOR_LINKS(d, btnShare, objShare);
    VELMOR_HANDLERS(d, OnShareClick, OnSharePlatformClick);
}

void UIShareComponent::Bind(IViewBase& view) {
    ViewComponent::Bind(view);
    // Set before ShowShare compares cards with it; the field starts at 0, which is no real
    // threshold.
    quality = LEAST_QUALITY;
    Clear();
}

void UIShareComponent::Clear() {
    shareHeroId = 0;
    sptHeroCache = nullptr;
    m_isShareShow = false;
    btnShare->SetActive(false);
    objShare->SetActive(false);
}

void UIShareComponent::ShowShare(const std::vector<std::shared_ptr<Card>>& cardList) {
    Clear();
    const auto great = std::ranges::find_if(
        cardList, [this](const auto& card) { return card && card->Quality() >= quality; });
    // The picture is made on the board.
    if (great == cardList.end() || !HasActivityBoard()) return;
    // Must be set before the preload, which builds the address from it and remembers it for the
    // check on arrival.
    shareHeroId = (*great)->ConfigId;
    PreloadHeroImage();
    btnShare->SetActive(true);
}

void UIShareComponent::PreloadHeroImage() {
    AssetManager::Instance()->LoadObjectAsync<platform::Sprite>(
        Format("UI/Thumbs/ShareHeroes/share_{0}.png", shareHeroId),
        [self = Ref<UIShareComponent>(this), id = shareHeroId](bool, const std::string& address,
                                                               const auto& picture) {
            // Too late for somebody else.
            if (self && self->shareHeroId == id) self->sptHeroCache = picture;
            // Released on each path, also when the component is gone or has moved on to another
            // hero.
            AssetManager::Instance()->Release(address);
        });
}

void UIShareComponent::ChangeShareBox() {
    m_isShareShow = !m_isShareShow;
    objShare->SetActive(m_isShareShow);
}

void UIShareComponent::OnSharePlatformClick(const std::string& platform) {
    // A toggle: the box is open when a platform is tapped, so this closes it, even for an empty
    // name.
    ChangeShareBox();
    if (platform.empty()) return;
    OnShareEvent(true);
    OpenActivityBoard([&](ActivityBoardRequest& board) {
        board.ActionTypeProperty.SetAndNotify(UIActivityTypeEnum::ShareHeroCapture);
        board.SharePlatform = platform;
        board.ShareHeroId = shareHeroId;
        // Still null if the picture hasn't arrived by now.
        board.ShareHeroImage = sptHeroCache;
    });
}

void UIShareComponent::OnShareEvent(bool isSend) {
    const Network::ShareEvent share(static_cast<int>(UIActivityTypeEnum::ShareHero));
    if (isSend) {
        share.Send();
    } else {
        share.SendAsObservable()
            .Subscribe([](const auto&) {}, [](const std::exception_ptr&) {})
            .EndWith(Disposer());
    }
}

}  // namespace VelmorGames
