#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "features/bounty/BountyRules.h"
#include "protocol/bounty.h"
#include "ui/core/UIMessageBoxController.h"
#include "ui/lists/RowList.h"
#include "ui/lists/UIWrapList.h"
#include "ui/widgets/UIListGoodsView.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace platform {
class Image;
class Label;
class ProgressBar;
}  // namespace platform

namespace VelmorGames {

// A task on the bounty board. A changed one gets a new view model; its state alone moves on with the clock.
class UIBountyTaskItemViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIBountyTaskItemViewModel);
    enum class StateEnum { Not2Dispatch = 0, HasDispatch = 1, EndDispatch = 2 };

    // Null for a task that the tables don't have.
    static std::shared_ptr<UIBountyTaskItemViewModel> Create(const Protocol::BountyTaskInfoProto& record);

    StateEnum State() const;
    bool IsTeamTask() const { return Template->Type != BountyType::Personal; }
    int64_t TaskTime() const;      // how long heroes are away, in ms
    int64_t CompleteTime() const;  // 0 until it has begun
    int64_t ExpiryTime() const;    // when a team's task that nobody has begun is taken down
    std::string Name() const { return BountyNameOf(*Template); }
    int Stars() const { return Template->Star; }

    Command<UIBountyTaskItemViewModel*> DispatchCmd;  // who goes?
    Command<UIBountyTaskItemViewModel*> PickCmd;      // its reward

    int TaskIndex = 0;  // its place on the board, by which the server knows it
    int TaskId = 0;
    int GoldNumber = 0;               // paid in place of the table's reward, from 1 on
    std::vector<int32_t> HeroIndexs;  // own heroes who are away on it
    const BountyQuest* Template = nullptr;
    int64_t StartTime = 0;
    int64_t RefreshTime = 0;  // the refresh that has put it up
    std::optional<Goods> Rewards;
};

// A notice on the board: who is missing, who is away and for how long, or what waits.
class UIBountyTaskItemView : public SampleView<UIBountyTaskItemViewModel> {
    VELMOR_CLASS(UIBountyTaskItemView);

    void OnDispatchClick() { Model()->DispatchCmd.Execute(Model()); }
    void OnReceiveClick() { Model()->PickCmd.Execute(Model()); }
    void Refresh() override;
    void Describe(Description& d) override;
    // A copy of the reward that hangs on it, in the same place but below `parent`; null without one.
    SceneObject* TakeReward(SceneObject* parent);

protected:
    void Bind() override;

private:
    void ShowHeroes();
    void SetTaskCompleteTime();
    void SetTaskEndTime();

    Link<platform::Label> textTaskName, textTaskDuration;
    Link<platform::Image> imgSheet;
    Link<SceneObject> objFaceFree, objFaceAway, objFaceDone, objStamp, objProgress;
    std::vector<Link<SceneObject>> objStars;
    Link<SceneObject> objButtons, btnDispatch, btnReceive;
    Link<UIUpdateTimerUTC> timerTaskComplete, timerSafeTime;
    Link<platform::ProgressBar> sldTaskTime;
    Link<SceneObject> objHeroRoot, objRewardsRoot;
    Link<UiRect> objHeroHead;
    Link<UIListGoodsView> objRewardItem;
    RowList<UiRect> m_heroes;
    RowList<UIListGoodsView> m_rewards;
};

class UIBountyTaskList : public UIWrapList<UIBountyTaskItemViewModel, UIBountyTaskItemView> {
    VELMOR_CLASS(UIBountyTaskList);
};

}  // namespace VelmorGames
