#pragma once

#include <memory>
#include <vector>

#include "features/cards/advance/AdvanceRules.h"
#include "protocol/records.h"
#include "ui/core/UIPopupView.h"

namespace platform {
class Label;
class RecyclingList;
class Toggle;
}  // namespace platform

namespace VelmorGames {

class Item;
class UICardIconComponent;

inline constexpr ReplyTip NOT_ADVANCED[] = {{2, "UI_MSG_NOT_ENOUGH"}, {3, "TEXT_CARD_ADVANCE_MAX_QUALITY"}};

// What the helpers leave behind: each thing of the bag once.
std::vector<std::shared_ptr<Item>> GainsOfAdvance(const std::vector<Protocol::ItemChangeProto>& changes);

// Several advances at once; the player may take some of them out. Answers OK when they have been done.
class UIPopupCardAutoAdvancedViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupCardAutoAdvancedViewModel);
    CardAutoItems Items;
    bool IsSmartAdvanced = false;
};

class UICardAdvancedItem : public Component {
    VELMOR_CLASS(UICardAdvancedItem);

    std::function<void()> OnChanged;

    void SetData(const std::shared_ptr<CardAutoItemModel>& advance);
    void OnSelcectActive(bool isOn);
    void Describe(Description& d) override;

private:
    Link<UICardIconComponent> cardIconOld, cardIconNew;
    std::vector<Link<UICardIconComponent>> cardIconMaterials;
    Link<platform::Toggle> toggle;
    std::shared_ptr<CardAutoItemModel> mData;
};

class UIPopupCardAutoAdvancedView : public UIPopupViewBase<UIPopupCardAutoAdvancedViewModel> {
    VELMOR_CLASS(UIPopupCardAutoAdvancedView);

    void OnOkClick();
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    Link<platform::Label> textTitle, textDesc, textLeaving;
    Link<platform::RecyclingList> list;
    Link<platform::Button> btnOk;
};

}  // namespace VelmorGames
