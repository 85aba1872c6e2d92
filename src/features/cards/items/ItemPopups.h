#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "features/cards/items/ItemRules.h"
#include "session/model/Goods.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/ItemView.h"
#include "ui/widgets/ResourceKind.h"
#include "ui/widgets/UIListGoodsView.h"

namespace platform {
class Button;
class Image;
class Label;
class Slider;
}  // namespace platform

namespace VelmorGames {

// --- A thing of the bag, and how many of it are opened. Answers OK with that number.

class UIPopupItemInfosViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupItemInfosViewModel);
    std::shared_ptr<PackItem> ModePackItem;
    int UseCount = 0;  // pieces
};

class UIPopupItemInfosView : public UIPopupViewBase<UIPopupItemInfosViewModel> {
    VELMOR_CLASS(UIPopupItemInfosView);

    // What can't be opened is only told about.
    enum class ItemInfoType { kSimple = 0, kCombination = 1 };
    static ItemInfoType InfoTypeOf(const PackItem& item);

    // For the template's buttons
    void AddCount() {
        Choose([](UseChoice& choice) { choice.Add(1); });
    }
    void SubCount() {
        Choose([](UseChoice& choice) { choice.Sub(); });
    }
    void Use();
    void Close() { SetResult(DialogResult::Close); }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    struct MaterialItem {
        Link<SceneObject> root;
        Link<platform::Image> icon;
        Link<platform::Label> textCount;
        void Describe(Description& d);
    };
    template <class Change>
    void Choose(Change change) {
        change(*m_choice);
        ShowChoice();
    }
    void ShowMaterials();
    void ShowChoice();

    Link<SceneObject> objSimpleMode, objCombinationMode, trsSimpleItemRoot, trsCombinationItemRoot,
        objMaterial;
    Link<ItemView> objItem;
    Link<platform::Label> textSimpleItemName, textSimpleDesc, textCombinationItemName, textCombinationDesc,
        textCurUseCount, textUseOrSummon;
    std::vector<MaterialItem> materialItems;
    Link<platform::Slider> sldNumber;
    Link<platform::Button> btnSub, btnAdd, btnUse;
    RowList<ItemView> m_tile;
    std::optional<UseChoice> m_choice;
};

// --- What comes back for something that goes for good. Answers OK.

class UIPopupItemsInfoViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupItemsInfoViewModel);
    std::string Title, Message;  // text keys
    std::vector<Goods> Items;
};

class UIPopupItemsInfoView : public UIPopupViewBase<UIPopupItemsInfoViewModel> {
    VELMOR_CLASS(UIPopupItemsInfoView);
    void OnConfirmClick() { SetResult(DialogResult::OK); }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Label> textTitle, textMessage;
    Link<UIListGoodsView> objItem;
    Link<SceneObject> itemRoot;
    RowList<UIListGoodsView> m_items;
};

// --- Tickets of the arena. Answers Yes with their number; whoever asks buys them.

class UIPopupItemBuyViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupItemBuyViewModel);

    std::shared_ptr<PackItem> Item() const;  // also when the player has none
    int64_t Price() const;

    int ItemId = 0;
    int CostNum = 1;
    ResourceKind CostType = ResourceKind::Crystal;
};

class UIPopupItemBuyView : public UIPopupViewBase<UIPopupItemBuyViewModel> {
    VELMOR_CLASS(UIPopupItemBuyView);

    void OnMinusClick();
    void OnPlusClick();
    void OnPurchaseClick();
    void OnCancelClick() { SetResult(DialogResult::No); }
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    int GetSpriteAssetIndex() const;  // of the currency's sign in texts

    Link<platform::Label> textTitle, textBuyNum, textHaveNum;
    Link<ItemView> objItem;
    Link<platform::Button> btnSub;
};

}  // namespace VelmorGames
