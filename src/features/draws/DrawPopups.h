#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/rx/Property.h"
#include "ui/core/UIPopupView.h"

namespace platform {
class Button;
class Label;
class RecyclingList;
class Toggle;
}  // namespace platform

namespace VelmorGames {

class Card;
class UICardDrawShowItemView;
class UIUpdateTimerUTC;

// --- One free call, of a profession of the player's choice

class UIPopupFreeProfessionDrawViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupFreeProfessionDrawViewModel);
    int CurProfession = 0;  // 0 until one is picked
    std::string Title;      // empty for the usual one

    int DrawItemId() const;
    void SetDrawItemId(int id) { m_drawItemId = id; }
    int Owned() const;

private:
    int m_drawItemId = 0;  // 0 for the usual one
};

class UIPopupFreeProfessionDrawView : public UIPopupViewBase<UIPopupFreeProfessionDrawViewModel> {
    VELMOR_CLASS(UIPopupFreeProfessionDrawView);
    void OnProfessionChanged(int id);
    void OnUseClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Label> textTitle, textCanDrawCount;
    Link<platform::Button> btnUsed;
};

// --- One wished hero for each profession

class UIPopupHeroWishListViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupHeroWishListViewModel);
    using Cards = std::vector<std::shared_ptr<Card>>;

    Command<std::vector<int>> WishChangeCmd;  // the whole new list
    Property<std::vector<int>> WishCardList;  // heroes' ids; whoever refuses a change sets it back

    // The heroes of that profession who can be wished for.
    const Cards& Candidates(int profession);
    bool IsWished(const Card& card) const;
    // In place of the one of his profession. False when it is he already.
    bool Wish(const Card& card);

private:
    std::map<int, Cards> ProfessionTotalCardList;
};

class UIPopupHeroWishListView : public UIPopupViewBase<UIPopupHeroWishListViewModel> {
    VELMOR_CLASS(UIPopupHeroWishListView);
    void SelectedProfession(int profession);
    void Close() {}  // the frame does it
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    void FillCell(SceneObject& cell, int index);

    Link<platform::RecyclingList> loopVerticalScrollRect;
    Link<UICardDrawShowItemView> objItem;
    std::vector<Link<platform::Toggle>> wishHeroToggles;  // in the order of the professions
    Link<platform::Label> txtInfo;
    std::map<int, Ref<UICardDrawShowItemView>> wishHeroItems;  // by profession
    int currentProfession = 1;
};

// --- Other professions for today

class UIPopupSwitchProfessionCardPackageViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupSwitchProfessionCardPackageViewModel);
    Command<int> ChangeProfessionCmd;  // paid for and done
    Property<int> CrrentProfessionId;  // a pair of professions, from 1
};

class UIPopupSwitchProfessionCardPackageView
    : public UIPopupViewBase<UIPopupSwitchProfessionCardPackageViewModel> {
    VELMOR_CLASS(UIPopupSwitchProfessionCardPackageView);
    void OnSwitchClick(int id);
    void OnHelpClick() {}
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    void Switch(int id);

    // One of each for every slot.
    std::vector<Link<SceneObject>> m_activeObjs, m_normalObjs;
    std::vector<Link<platform::Label>> m_txtCosts;
    std::vector<Link<UIUpdateTimerUTC>> m_timers;
};

}  // namespace VelmorGames
