#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "features/social/HeroTile.h"
#include "framework/mvvm/ViewBase.h"
#include "protocol/mate_groups.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"
#include "ui/lists/UIWrapList.h"
#include "ui/widgets/UICardList.h"

namespace platform {
class Label;
}

namespace VelmorGames {

// --- A hero who is lent or borrowed, or could be

class UICardBorrowItemViewModel : public ViewModel {
    VELMOR_CLASS(UICardBorrowItemViewModel);
    // Null for an empty place.
    explicit UICardBorrowItemViewModel(std::shared_ptr<VelmorGames::Card> card = nullptr);

    // Nothing changes for who is no friend.
    void SetMaster(const std::string& playerId);
    bool IsLent() const { return !BorrowName.empty(); }

    std::shared_ptr<VelmorGames::Card> Card;
    Codec::Optional<Protocol::PlayerSummaryInfoProto>
        Master;              // the owner; of an own hero who has asked for it
    bool IsMe = false;       // the player's own
    std::string BorrowName;  // with whom it is; empty while it is at home
    Protocol::GenderEnum BorrowGender{};
    std::shared_ptr<Protocol::BorrowHeroItemProto> ItemProto;  // a friend's
    Property<int> BorrowApplyCount;
    Property<bool> IsApplyedProperty;  // the player has asked for it
    Command<UICardBorrowItemViewModel*> ApplyCmd, CancelCmd;
};

// A place for a borrowed hero.
class UICardBorrowItemView : public SampleView<UICardBorrowItemViewModel> {
    VELMOR_CLASS(UICardBorrowItemView);
    void OnClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    HeroTile m_tile;
    Link<platform::Label> txtName, txtLevel;
    Link<SceneObject> objCard, objNull;
};

// A hero with the other player, and what can be done.
class UICardBorrowNoticeItemView : public SampleView<UICardBorrowItemViewModel> {
    VELMOR_CLASS(UICardBorrowNoticeItemView);
    void OnAgreeClick() { Model()->ApplyCmd.Execute(Model()); }
    void OnCancelClick() { Model()->CancelCmd.Execute(Model()); }
    void OnHeadClick();
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void RefreshButtons(bool isApplied);

    HeroTile m_tile;
    Link<platform::Image> imgFrame, genderIcon;
    std::vector<std::string> genders;  // icons
    Link<platform::Label> txtName, textPower, textLevel, textTaskDesc, textApplicantDesc;
    Link<SceneObject> btnApply, btnCancel, objCard, line;
};

class UICardBorrowSelectList : public UIWrapList<UICardBorrowItemViewModel, UICardBorrowNoticeItemView> {
    VELMOR_CLASS(UICardBorrowSelectList);
};

// Heroes that friends offer, as icons; grey when none of them is at home.
class UICardBorrowNoticeItemList : public UIWrapList<UICardItemViewModel> {
    VELMOR_CLASS(UICardBorrowNoticeItemList);
    OnCardClickedDelegate OnBorrowItemClick;

protected:
    void UpdateItem(SceneObject* item, int index, int realIndex) override;
};

// --- Whose copy of a hero? The friends' screen fills it and serves its buttons.

class UIPopupSelectCardBorrowViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupSelectCardBorrowViewModel);
    int HeroId = 0;
    Collection<std::shared_ptr<UICardBorrowItemViewModel>> CardList;
    Property<int> BorrowApplyNum;  // of all heroes that the player has asked for
};

class UIPopupSelectCardBorrowView : public UIPopupViewBase<UIPopupSelectCardBorrowViewModel> {
    VELMOR_CLASS(UIPopupSelectCardBorrowView);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void RefreshNumber(int count);

    Link<UICardBorrowSelectList> selectList;
    Link<platform::Label> textNumber;
};

// --- The player's own heroes: who has asked for them, and who is away

class UIPopupCardBorrowNoticeViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupCardBorrowNoticeViewModel);
    using Item = std::shared_ptr<UICardBorrowItemViewModel>;

    // One for each own hero and friend who has asked for it.
    void LoadApplyNotices();

    std::vector<Item> ApplyItems;
    std::vector<Item> LendItems;
    bool HasLendItems = false;  // until they are asked for, and after a change
};

class UIPopupCardBorrowNoticeView : public UIPopupViewBase<UIPopupCardBorrowNoticeViewModel> {
    VELMOR_CLASS(UIPopupCardBorrowNoticeView);

    void OnApplyActice(bool isOn);
    void OnLendActice(bool isOn);
    void OnBorrowApplyCmd(const UICardBorrowItemViewModel& item) { Answer(item, true); }
    void OnBorrowCancelCmd(const UICardBorrowItemViewModel& item) { Answer(item, false); }
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void LoadApplyNotices();
    void Answer(const UICardBorrowItemViewModel& item, bool isAgreed);
    void TryLoadLends();

    Link<platform::Label> txtNumber;
    Link<SceneObject> objApply, objLend, objEmptyApply, objEmptyLend, applyRows, lendRows;
    Link<UICardBorrowNoticeItemView> applyRow, lendRow;
    RowList<UICardBorrowNoticeItemView> m_applies, m_lends;
};

}  // namespace VelmorGames
