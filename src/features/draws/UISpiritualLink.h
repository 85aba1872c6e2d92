#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "features/draws/MindLinkRules.h"
#include "framework/mvvm/ViewBase.h"
#include "platform/input/Pointer.h"
#include "platform/rx/Collection.h"
#include "protocol/formation.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"
#include "ui/lists/UIWrapList.h"
#include "ui/widgets/UICardModelComponent.h"

namespace platform {
class CanvasGroup;
class Image;
class Label;
class Toggle;
class ToggleGroup;
}  // namespace platform

namespace VelmorGames {

class UICardIconComponent;
class UIUpdateTimerUTC;

enum class SpiritualLinkSlotTypeEnum {
    None = 0,
    Locked = 1,
    CanUnlock = 2,  // the next one that can be bought
    Empty = 3,
    CoolDown = 4,  // somebody has left it
    Occupied = 5,
};

class UISpiritualLinkPackItemViewModel : public ViewModel {
    VELMOR_CLASS(UISpiritualLinkPackItemViewModel);
    explicit UISpiritualLinkPackItemViewModel(int index) : Index(index) {}
    explicit UISpiritualLinkPackItemViewModel(const Template::MindlinkTemplate& row);

    Command<UISpiritualLinkPackItemViewModel*> ClickCmd;
    Property<SpiritualLinkSlotTypeEnum> SlotStateProperty;
    Property<std::shared_ptr<Card>> CardProperty;  // who sits here, or null
    int Index = 0;                                 // from 1
    int MindCrystal = 0, Diamond = 0;
    int64_t CooldownTime = 0;  // its end, in server time

    // With so many seats unlocked. Its hero and its cool-down go before that.
    void SetState(int unlocked);
};

// The six best heroes lend their level to those who sit in the seats.
class UISpiritualLinkViewModel : public UIScreenViewModel, public ICardCollectionViewModel {
    VELMOR_CLASS(UISpiritualLinkViewModel);
    using UIScreenViewModel::UIScreenViewModel;
    using SortType = Protocol::C2SPlayerMindlinkInfoReq::SortType;
    using Seat = std::shared_ptr<UISpiritualLinkPackItemViewModel>;

    Collection<std::shared_ptr<Card>> CardsCollection;  // who teaches
    Property<int> SetNumProperty;                       // seats taken
    Property<int> UnlockSlotNumProperty;
    Command<UISpiritualLinkViewModel*> SortCmd;
    Command<> ReloadCmd;              // the server has told of all seats
    Command<int> SeatedCmd;           // somebody has sat down there
    Collection<Seat> ItemCollection;  // in their order
    SortType Sort = SortType::None;
    MindLinkRules::Purchases Purchases;
    bool IsDiamondBuy = false;  // how the seats are paid that were asked for last

    Collection<std::shared_ptr<Card>>& GetCardsCollection() override { return CardsCollection; }
    void Show(const Protocol::S2CPlayerMindlinkInfoAck& reply, int seats);
    void UnlockSlots(int unlocked);
    void CountTaken();
};

class UISpiritualLinkController : public UIScreenControllerOf<UISpiritualLinkViewModel> {
    VELMOR_CLASS(UISpiritualLinkController);
    UISpiritualLinkController() { m_help = {101000161, 101000162}; }
    using Item = UISpiritualLinkPackItemViewModel;

    void Wire(UISpiritualLinkViewModel& model) override;
    void SetData(ViewModel* viewModel) override;

private:
    void GetInfo(UISpiritualLinkViewModel& model);
    void AutoUnlockSlots(const UISpiritualLinkViewModel& model);
    void OnItemClick(Item& item);
    void AskToUnlock(int seats, int price);
    void OnUnlockSlot(int seats);
    void AskForHero(int index);
    void OnSelectHero(int index, const Card& card);
    void OnUninstallHero(int index);
    void OnCooldownAccelerate(int index);
    // Of the open screen; null when that has closed.
    std::shared_ptr<Item> SeatAt(int index) const;

    bool m_isOffering = false;
};

class UISpiritualLinkPackItemView : public SampleView<UISpiritualLinkPackItemViewModel>,
                                    public IPointerClick {
    VELMOR_CLASS(UISpiritualLinkPackItemView);
    void OnPointerClick(const PointerEvent&) override { Click(); }
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void Unbind() override;

private:
    void Click();
    void ChangeItemState(SpiritualLinkSlotTypeEnum state);
    void ShowCard(const std::shared_ptr<Card>& card);
    void ClearCard();
    void SetCountDown();

    Link<platform::Image> imgEmpty, imgNegative;
    Link<UICardIconComponent> cardIcon;  // optional: else a copy of objHero stands in objRoot
    Link<SceneObject> objHero, objRoot;
    Link<SceneObject> objAdd;
    Link<platform::Image> objLock;
    Link<UIUpdateTimerUTC> timerCooling;
    Colour disableNegativeColor, enableNegativeColor, disableLockColor;
};

class UISpiritualLinkPackList
    : public UIWrapList<UISpiritualLinkPackItemViewModel, UISpiritualLinkPackItemView> {
    VELMOR_CLASS(UISpiritualLinkPackList);

protected:
    void UpdateItem(SceneObject* cell, int index, int realIndex) override;
};

class UISpiritualLinkView : public UIScreenView<UISpiritualLinkViewModel> {
    VELMOR_CLASS(UISpiritualLinkView);
    void OnSortByQuality(bool isOn);
    void OnSortByProfession(bool isOn);
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void Unbind() override;
    void DoArrange() override;

private:
    void SortBy(UISpiritualLinkViewModel::SortType sort);
    void OnSeated(int index);

    Link<UiRect> rtTopImage;
    Link<UICardModelMultiComponent> ModelsCompnent;
    Link<platform::Label> textNum, textSlot;
    Link<platform::Toggle> textProfession;
    // Either a list of its own, or copies of objItem in objRoot.
    Link<UISpiritualLinkPackList> listCards;
    Link<SceneObject> objRoot, objScroll;
    Link<UISpiritualLinkPackItemView> objItem;
    Link<platform::ToggleGroup> tgMain;
    Link<platform::CanvasGroup> threads;  // optional: of light, from the best to the seats
    RowList<UISpiritualLinkPackItemView> m_seats;
};

}  // namespace VelmorGames
