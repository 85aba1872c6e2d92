#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "features/tasks/EventRow.h"
#include "platform/ui/Button.h"
#include "protocol/draws_tasks.h"
#include "session/model/Goods.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/UIListGoodsView.h"

namespace VelmorGames {

// How the steps of an event are counted.
enum class UIShopPackageItemFinishConditionType {
    None = 0,
    Level = 1,
    Duplicate = 2,
    Amount = 3,
    Integrate = 4
};

// A step of an event with its rewards: a day of the check-in, an amount that was spent.
class UIActivityTaskItemViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIActivityTaskItemViewModel);
    explicit UIActivityTaskItemViewModel(const Template::ActivityTemplate& row, UIActivityTypeEnum type = {},
                                         int index = 0);

    void Show(const Protocol::S2CActivityInfoAck::ActivityItemProto& progress);
    void SetPicked();
    // Its time has come while somebody was looking at it.
    void SetReady();

    const int Id;
    const Template::ActivityTemplate& Template;
    const UIActivityTypeEnum ItemType;  // the page's
    const int Index;                    // on the page
    double CurrentValue = 0;
    double FinishValue;  // of a check-in the time from which on it can be collected, Unix milliseconds
    int PickedCount = 0;
    Property<bool> IsCompleteOrLockedProperty;  // collected
    Property<bool> IsHotPointLightProperty;     // can be collected

    std::string Name() const;
    UIShopPackageItemFinishConditionType FinishConditionType() const;
    double FinishConditionValue() const {
        return Template.FinishCondition ? Template.FinishCondition->Param : 0;
    }
    bool IsPicked() const { return Template.Limit == 1 ? PickedCount > 0 : PickedCount >= Template.Limit; }
    // Not before the server has told of it.
    bool IsReady() const { return m_isKnown && CurrentValue >= FinishValue; }
    std::string ProcessText() const;
    std::vector<Goods> Rewards() const;

private:
    bool m_isKnown = false;
};
using ActivityStep = std::shared_ptr<UIActivityTaskItemViewModel>;

// All steps of an event, in the table's order.
std::vector<ActivityStep> StepsOf(UIActivityTypeEnum type);
// The server's records are told to their steps.
void ShowProgress(const std::vector<ActivityStep>& steps, const Protocol::S2CActivityInfoAck& reply);

class UIActivityTaskItemView : public SampleView<UIActivityTaskItemViewModel>, public IPointerClick {
    VELMOR_CLASS(UIActivityTaskItemView);
    std::function<void(UIActivityTaskItemViewModel&)> OnItemClicked;  // the player collects it
    int ShowRewardNum = 1;

    void OnPointerClick(const PointerEvent& event) override;
    void OnButtonGetClick();
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void SetCountDown();
    void CreatePopRewardItems();

    Link<Label> textName, textNum;
    Link<platform::Button> btnGet;
    Link<SceneObject> objAlreadyPick, objActiveIndicator, objHotPoint, objRewardsRoot;
    Link<UIListGoodsView> objRewardItem;
    Link<UIUpdateTimerUTC> timerCountDown;  // optional, as all below
    Link<SceneObject> imgActiveGet;
    Link<platform::Image> imgIcon;  // a large picture of the reward
    // The panel that tells all rewards; entries may share one.
    Link<SceneObject> objPopRewardsPanel, objRewardsPopupRoot, objPopRewardsRoot, objRewardsPopupShowRoot;
    Link<UIListGoodsView> objRewardPopItem;
    Colour normalColor{1, 1, 1, 1}, activeColor{1, 1, 1, 1};
    RowList<UIListGoodsView> m_rewards, m_allRewards;
};

}  // namespace VelmorGames
