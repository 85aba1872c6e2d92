#pragma once

#include <functional>
#include <string>
#include <vector>

#include "framework/mvvm/ViewBase.h"
#include "platform/template/Description.h"
#include "session/model/Goods.h"
#include "ui/lists/RowList.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class UIChapterViewModel;
class UIRewardTips;

// A chest that opens for so many stars.
class UIChapterRewardItemViewModel : public ViewModel {
    VELMOR_CLASS(UIChapterRewardItemViewModel);

    Property<bool> IsOpenedProperty;
    Property<bool> IsReachedProperty;
    int Index = 0;
    int Star = 0;
    bool IsEnd = false;     // the last one, which only the raids' stars reach
    bool IsLocked = false;  // its raids aren't open yet
    std::vector<Goods> Rewards;
};

class UIChapterRewardItemView : public SampleView<UIChapterRewardItemViewModel> {
    VELMOR_CLASS(UIChapterRewardItemView);
    std::function<void(UIChapterRewardItemView&)> OnItemClicked;
    void OnClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void Show();

    Link<platform::Label> txtStarNumber;
    Link<SceneObject> iconNormal, iconFinish, iconGet, objLocked, particleaCtrl;
};

// The chapter's stars, and its chests above them.
class UIChapterRewardBarComponent : public ViewComponent {
    VELMOR_CLASS(UIChapterRewardBarComponent);

    // A chest that has to be asked of the server.
    std::function<void(int index)> OnPick;

    void SetChapter(int chapterId);
    void UpdateData();
    void ClosePopupRewards();
    void Describe(Description& d) override;

    bool IsRewardPicked(int index) const;
    // How far the bar is filled: never up to a chest that isn't reached.
    static float FillOf(int stars, const std::vector<int>& thresholds);

private:
    void BindTreasureBox();
    void OnItemClicked(UIChapterRewardItemView& chest);

    Link<platform::Label> txtTotalStar;
    Link<platform::Image> pgStar;
    Link<SceneObject> objBar, objBonusRoot;
    Link<UIChapterRewardItemView> itemBonus;
    Link<UIRewardTips> tips;
    RowList<UIChapterRewardItemView> awardStages;
    int m_chapterId = 0;
    int currentHaveStar = 0;
};

}  // namespace VelmorGames
