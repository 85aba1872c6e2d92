#pragma once

#include <memory>
#include <string>
#include <vector>

#include "features/modes/tower/TowerPopups.h"
#include "platform/rx/Collection.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Button;
class Graphic;
class ScrollView;
}  // namespace platform

namespace VelmorGames {

class RewardRow;
class UIPlayerAvatarComponent;

// A floor of the tower.
class UITowerLevelItemViewModel : public ViewModel {
    VELMOR_CLASS(UITowerLevelItemViewModel);
    using Floor = Template::DuplicateTemplateX;

    UITowerLevelItemViewModel() = default;
    explicit UITowerLevelItemViewModel(const Floor& floor) : DuplicateTemplate(&floor) {}

    const Floor* DuplicateTemplate = nullptr;
    std::vector<std::shared_ptr<UITowerFriendItemViewModel>> Friends;  // who stand there
};

class UITowerViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UITowerViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    Collection<std::shared_ptr<UITowerLevelItemViewModel>> LevelCollection;  // from the ground up
    int CurrentDuplicateId = 0;                                              // the next one to climb
    Command<int> LineupCmd;                                                  // to fight on that floor
    Command<> RankListCmd;
};

class UITowerController : public UIScreenControllerOf<UITowerViewModel> {
    VELMOR_CLASS(UITowerController);
    UITowerController() { m_help = {101000209, 101000210}; }

    // For guides: of the floor to climb next, whichever was asked for; zero when there is none.
    Vec3 GetDuplicateWorldPosition(int duplicateId) const;

    void Wire(UITowerViewModel& model) override;
    void SetData(ViewModel* viewModel) override;

private:
    static void GetRankListInfo(UITowerViewModel& model);
};

class UITowerLevelItemView : public SampleView<UITowerLevelItemViewModel> {
    VELMOR_CLASS(UITowerLevelItemView);

    std::function<void(int floor)> OnFight;
    void OnEnterClick();   // what it brings, and the way into its fight
    void OnRecordClick();  // who has won here
    void OnFriendClick();
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Label> textLevel, textName, textDesc, textLock, textFriendLevel;
    Link<platform::Graphic> imgLevel;
    Link<SceneObject> objMask, objButtonFight, objClear, objFriend;
    Colour colorMask = Colour::Hex(0x8296A0);
    Link<UIPlayerAvatarComponent> avatarComponent;
    Link<RewardRow> rewards;
};

// The floors stand on each other; the highest one on show is the first row.
class UITowerView : public UIScreenView<UITowerViewModel> {
    VELMOR_CLASS(UITowerView);

    void OnRankListClick() { Model()->RankListCmd.Execute(); }
    Vec3 GetItemPosition() const;
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void DoOnscreen() override;

private:
    Link<SceneObject> objLevelRoot;
    Link<UITowerLevelItemView> objLevelItem;
    Link<platform::ScrollView> srContent;
    RowList<UITowerLevelItemView> items;
};

}  // namespace VelmorGames
