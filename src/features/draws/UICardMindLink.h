#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "features/draws/MindLinkRules.h"
#include "framework/mvvm/ViewBase.h"
#include "platform/input/Pointer.h"
#include "platform/rx/Collection.h"
#include "protocol/formation.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Image;
class Label;
class RecyclingList;
}  // namespace platform

namespace VelmorGames {

class UICardItemView;

// A seat on the manor's list. Each change happens only from the state that it belongs to.
class UICardMindLinkSlotViewModel : public ViewModel {
    VELMOR_CLASS(UICardMindLinkSlotViewModel);
    enum class SlotState { kHaveCard = 1, kNotCard = 2, kCoolDown = 3, kUnlock = 4, kLock = 5 };

    UICardMindLinkSlotViewModel(SlotState state, int index) : slotState(state), slotIndex(index) {}

    std::shared_ptr<Card> card;
    Command<> IntervalCmd;  // once a second
    SlotState slotState;
    int64_t coolDown = 0;  // its end, in server time
    int slotIndex;

    void SetData(const Protocol::MindlinkInfoProto& record);
    void SetHaveRoleState(std::shared_ptr<Card> hero);
    void SetCoolDownSlotState(int64_t end);  // free at once when there is none
    void RefreshCoolDown();
    void SetUnlockSlotState();
    void SetLockToUnlockState();
    void OnInterval() { IntervalCmd.Execute(); }

private:
    void Change(SlotState from, SlotState to, std::shared_ptr<Card> hero = nullptr, int64_t end = 0);
};

// The mind link as the manor shows it: a plain list that sorts itself.
class UICardMindLinkViewModel : public UIScreenViewModel, public ISlide {
    VELMOR_CLASS(UICardMindLinkViewModel);
    using UIScreenViewModel::UIScreenViewModel;
    using Slot = std::shared_ptr<UICardMindLinkSlotViewModel>;
    enum class SortState { kSortByQuality = 1, kSortByFaction = 2, kSortBySlot = 3 };
    static constexpr int MOST_SLOTS = 50;

    std::map<int, Slot> dictCardMindLinkSlotVM;  // by number
    Collection<std::shared_ptr<Card>> CardLinkSource;
    Command<> UpdateSlotViewCmd;  // something has changed
    SortState sortState = SortState::kSortByFaction;
    MindLinkRules::Purchases Purchases;

    // What the server tells, before the screen opens.
    void Fill(const Protocol::S2CPlayerMindlinkInfoAck& reply);
    // So many seats are unlocked now.
    void Unlock(int count, bool isForDiamonds);
    bool isInMindLinkSlot(const Card& card) const;
    std::vector<Slot> Sorted() const;
    Slot Find(int index) const;  // null when there is none
};

class UICardMindLinkController : public UIScreenControllerOf<UICardMindLinkViewModel> {
    VELMOR_CLASS(UICardMindLinkController);

    void Wire(UICardMindLinkViewModel& model) override;
    // With `isSkipPopup` nobody is asked first.
    void OpenMindLinkPutHeroPopup(int slot);
    void OpenMindLinkOutHeroPopup(int slot, bool isSkipPopup);
    void OpenMindLinkRefreshCoolDownPopup(int slot, bool isSkipPopup);
    void OpenMindLinkUnlockPopup(int slot, bool isSkipPopup);

private:
    void PutHero(int slot, int heroId);
    void OutHero(int slot);
    void EndCoolDown(int slot);
    void Unlock();
    // On the open screen's slot, which is drawn afterwards.
    void Change(int slot, const std::function<void(UICardMindLinkSlotViewModel&)>& change);

    bool m_isForDiamonds = false;
};

class UICardMindLinkSlotView : public SampleView<UICardMindLinkSlotViewModel>, public IPointerClick {
    VELMOR_CLASS(UICardMindLinkSlotView);
    std::function<void(UICardMindLinkSlotViewModel&)> onClickAction;

    void SetData();
    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Description& d) override;
    void OnDestroyed() override;

protected:
    void Bind() override;

private:
    void OnInterval();
    void ShowHero();
    void Click();

    Ref<UICardItemView> cardItemView;  // loaded for the first hero
    bool m_isLoading = false;
    Link<platform::Image> imgAdd, imgLock;
    Link<platform::Label> textTime;
};

class UICardMindLinkView : public UIScreenView<UICardMindLinkViewModel> {
    VELMOR_CLASS(UICardMindLinkView);
    using SortState = UICardMindLinkViewModel::SortState;

    void OnSortByQuality(bool isOn) { SortBy(isOn, SortState::kSortByQuality); }
    void OnSortByFaction(bool isOn) { SortBy(isOn, SortState::kSortByFaction); }
    void OnSortBySlot(bool isOn) { SortBy(isOn, SortState::kSortBySlot); }
    void OnItemClicked(const UICardMindLinkSlotViewModel& slot);
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    void SortBy(bool isOn, SortState sort);
    void SetMindLinkData(SceneObject& cell, int index);
    void MyLoading();

    Link<platform::RecyclingList> loopScrollRect;
    std::vector<UICardMindLinkViewModel::Slot> cardMindLinkSlotList;
    std::vector<Link<platform::Label>> cardLinkSource;
    Link<platform::Label> textMindCrystal, textCrystal;
};

}  // namespace VelmorGames
