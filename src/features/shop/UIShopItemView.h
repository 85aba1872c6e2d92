#pragma once

#include <functional>
#include <span>
#include <vector>

#include "features/shop/UIShopItemViewModel.h"
#include "framework/mvvm/ViewBase.h"
#include "platform/input/Pointer.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/UIListGoodsView.h"

namespace platform {
class Button;
class Image;
class Label;
class LocalImage;
}  // namespace platform

namespace VelmorGames {

// One offer on the shelf: what it is, what is in it, how many are left and what it costs. Each tab's template
// has the parts that it needs.
class UIShopItemView : public SampleView<UIShopItemViewModel>, public IPointerClick {
    VELMOR_CLASS(UIShopItemView);

    enum class ShopItemStyleEnum { Card, Task, Button };
    friend std::span<const platform::EnumName<ShopItemStyleEnum>> EnumNames(ShopItemStyleEnum);

    std::function<void(const ShopItem&)> OnItemClicked;

    ShopItem Item() const { return std::static_pointer_cast<UIShopItemViewModel>(ViewModelObject()); }
    // On the offer's own button: with everything chosen it is bought at once.
    void OnButtonClick();
    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;
    // What differs between the kinds of offers.
    virtual void DifferentialTreatment();
    // `present`: gems that the first purchase adds.
    virtual void BindRewards(int present);
    void ShowRewards(RowList<UIListGoodsView>& cells, UIListGoodsView* cell, SceneObject* root,
                     const std::vector<Goods>& goods) const;

    Link<platform::LocalImage> titleLocalImage, labelLocalImage;
    Link<platform::Image> Icon;
    Link<platform::Label> lblTitle;
    Link<SceneObject> objSubIcon;
    int showRewardsNum = 3;

private:
    void ShowLimit();
    void ChangeButtonState(bool isEnabled);
    void ShowFirstPurchase();
    void ShowChoice();
    void TellWhenItIsBack() const;

    ShopItemStyleEnum style = ShopItemStyleEnum::Card;
    bool IsShowRewards = true;
    Link<platform::Label> lblSubTitle, txtSubNum, lblPrice, lblDiscount;
    Link<SceneObject> objSubTitles, objDiscountInfo, objHot;
    Link<SceneObject> objMask, objDiscountMask, objSoldout, objExtraMask;  // while there is nothing left
    Link<platform::Button> button;                                         // of offers that the player fills
    // Of the style Button.
    Link<platform::Button> btnPurchase;
    Link<SceneObject> words;  // why to buy it
    Colour colorDisable = Colour::Hex(0xB9C6C9);
    std::optional<Colour> m_priceColour;  // the template's
    Link<SceneObject> objRewardsRoot, objRewardPlus, objRewardEmpty;
    Link<UIListGoodsView> objRewardItem;
    RowList<UIListGoodsView> m_rewards, m_chosen;
    Ref<SceneObject> m_plus;
    std::vector<Ref<SceneObject>> m_emptyPlaces;
};

// How many percent of `count` the player gets with `present` more.
std::string DiscountText(int count, int present);

}  // namespace VelmorGames
