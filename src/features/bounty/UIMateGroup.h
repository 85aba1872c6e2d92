/*
 * Declares the bond screen in three layers: view models that hold the bonds and the borrowed
 * heroes, a controller that talks to the server, and views that draw. Commands join them. SlotCmd
 * carries a click up from a seat to the controller, and InsetCmd carries the server's consent back
 * down to the row.
 */
#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "features/bounty/MateGroupHero.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"
#include "ui/lists/UIWrapList.h"

namespace VelmorGames {

class UIPopupMateGroupActivateViewModel;

// A bond: heroes who belong together.
class UIMateGroupItemViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIMateGroupItemViewModel);

    std::string Name() const;

    // Shared, not copied: the view reads ActiveStep and the counts from here each time it redraws.
    std::shared_ptr<MateGroupItemInfo> Info;  // the player model's own
    Command<UIMateGroupHeroItemViewModel*> SlotCmd;
    Command<> InsetCmd;  // somebody has taken a seat
};

class UIMateGroupViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIMateGroupViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    // The player's own heroes, the best first, then those of friends.
    Cards AllCards() const;

    Collection<std::shared_ptr<UIMateGroupItemViewModel>> MateGroupCollection;
    // Replaced as a whole by each reply of GetForeignAidList, and empty until the first one.
    Cards ForeignCards;
};

class UIMateGroupController : public UIScreenControllerOf<UIMateGroupViewModel> {
    VELMOR_CLASS(UIMateGroupController);
    UIMateGroupController() { m_help = {101000157, 101000158}; }

    void Wire(UIMateGroupViewModel& model) override;
    void SetData(ViewModel* viewModel) override;

    // Starts the loading; the bonds are rebuilt when its reply arrives.
    void GetForeignAidList(UIMateGroupViewModel& model);
    void OnSlotClick(const UIMateGroupHeroItemViewModel& slot);

private:
    void GetMateGroupInfo(UIMateGroupViewModel& model);
    // Static, because it writes to the player's model and needs nothing from the controller.
    static void UpdateHotPoints(const UIMateGroupViewModel& model);
    // `hero` is an own one or a friend's. `seated` runs when the server has agreed.
    void SetMateGroup(int groupId, const Card& hero, std::function<void()> seated = nullptr);
};

class UIMateGroupItemView : public SampleView<UIMateGroupItemViewModel> {
    VELMOR_CLASS(UIMateGroupItemView);
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    struct AddProperty {
        Link<SceneObject> objActive;
        Link<platform::Label> textTitle, textNum, textProperties;
        void Describe(Description& d);
    };
    void BindProperties() const;
    void BindSlots();
    void OnInset();

    Link<platform::Label> textName;
    // BindProperties pairs these by index with the steps, so their order has to be that of the
    // steps.
    std::vector<AddProperty> addProperties;  // one for each step
    Link<SceneObject> objMateGroup2, objMateGroup3;
    Link<UIMateGroupHeroItemView> objCard;
    // Three is the largest number of seats shown; a bond of two leaves the last list unused.
    std::array<RowList<UIMateGroupHeroItemView>, 3> listSlots;
    // Compared with ActiveStep in OnInset to tell a rise from a mere change of heroes.
    int step = 0;  // that is shown
};

class UIMateGroupList : public UIWrapList<UIMateGroupItemViewModel, UIMateGroupItemView> {
    VELMOR_CLASS(UIMateGroupList);
};

class UIMateGroupView : public UIScreenView<UIMateGroupViewModel> {
    VELMOR_CLASS(UIMateGroupView);
    void OnForeignHeroClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void Unbind() override;

private:
    Link<UIMateGroupList> listGroups;
};

}  // namespace VelmorGames
