/*
 * Lays out a shop screen with a strip of tabs and a page for the chosen one. The view holds two
 * lists: the tabs as rows in m_tabs, and shopTemplates, which ties a sub type to the asset
 * reference of its page. A change of sub type comes in through OnSubTypeChanged and a loaded page
 * through OnPageLoaded.
 */
#pragma once

#include <string>
#include <vector>

#include "features/shop/UIShopComponentBase.h"
#include "platform/content/Content.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"

namespace platform {
class Image;
class Label;
class ScrollView;
class Toggle;
}  // namespace platform

namespace VelmorGames {

class UINewNotice;

// A tab of the strip.
class UIShopToggleItem : public Component {
    VELMOR_CLASS(UIShopToggleItem);

    struct Icon {
        std::string iconSprite;
        // The empty braces give the enum's zero value, whereas subType below names None outright.
        UIShopSubTypeEnum typeEnum{};
        void Describe(Description& d) { d.Field("iconSprite", iconSprite).Field("typeEnum", typeEnum); }
    };

    void Show(UIShopSubTypeEnum type);
    void Describe(Description& d) override;

    UIShopSubTypeEnum subType = UIShopSubTypeEnum::None;
    Link<platform::Toggle> tglItem;

private:
    Link<platform::Label> lblName;
    Link<platform::Image> icon;
    Link<UINewNotice> notice;
    std::vector<Icon> tglItems;
};

// The strip of tabs, and below it the page of the chosen one.
class UIShopView : public UIScreenView<UIShopViewModel> {
    VELMOR_CLASS(UIShopView);

    struct Page {
        UIShopSubTypeEnum subType{};
        std::string assetReference;
        void Describe(Description& d) { d.Field("subType", subType).Field("assetReference", assetReference); }
    };

    // Set on construction, so the layer name is in place before Describe or Bind runs.
    UIShopView() { m_sortingLayerName = "Background"; }
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void AfterBind() override;
    void Unbind() override;
    void DoArrange() override;

private:
    void OnSubTypeChanged(UIShopSubTypeEnum subType);
    void OnPageLoaded(const std::shared_ptr<SceneObject>& page);
    void ScrollToTab();

    Link<SceneObject> objViewsRoot, subMenuRoot;
    Link<UIShopToggleItem> subMenuItem;
    Link<platform::ScrollView> srSubsContent;
    std::vector<Page> shopTemplates;
    RowList<UIShopToggleItem> m_tabs;
    // Belongs to the view, because the page comes later than the request for it.
    platform::LoadHandle<SceneObject> m_page;
};

}  // namespace VelmorGames
