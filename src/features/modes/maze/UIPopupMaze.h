/*
 * Declares the two maze popups and the models that carry their input. A model has to be filled
 * before its view is bound, because Bind reads it and dereferences Level without a check. The
 * answer is a dialog result, and an exchange also leaves its amount in ExchangeCount, which the
 * view changes in place.
 */
#pragma once

#include <memory>
#include <vector>

#include "features/modes/maze/UIMazeViewModel.h"
#include "platform/rx/Property.h"
#include "ui/core/UIPopupView.h"

namespace platform {
class Button;
class Label;
class ScrollView;
}  // namespace platform

namespace VelmorGames {

// A room before it is entered.
class UIPopupMazeStageDetailsViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupMazeStageDetailsViewModel);

    std::shared_ptr<UIMazeLevelItemViewModel> Level;
    // Worked out beforehand; the view only prints it.
    int MonsterLevel = 0;
    Command<> RefreshCmd;  // another rule for it
};

class UIPopupMazeStageDetailsView : public UIPopupViewBase<UIPopupMazeStageDetailsViewModel> {
    VELMOR_CLASS(UIPopupMazeStageDetailsView);

    void OnFightClick() { SetResult(DialogResult::OK); }
    // Sets no result, so the popup isn't closed from here. A new debuff reaches the text through
    // the subscription made in Bind.
    void OnRefreshDebuffClick() { Model()->RefreshCmd.Execute(); }
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void DoArrange() override;

private:
    void SetItem(const Goods& goods);

    Link<platform::Label> textLevel, textMonsterLevel, textDebuffEffect;
    Link<SceneObject> imgActive, imgLastActive, objRound1, objRound2, objDebuff;
    Link<SceneObject> objRewardsRoot, objPackItem, objRewardItem;
    Link<platform::ScrollView> srContent;
    // The cells cloned for the room on show, kept so that the next Bind can destroy them.
    std::vector<Ref<SceneObject>> m_rewards;
};

// Reset crystals: spent on another rule for a room, or turned into gems.
class UIPopupMazeConfirmViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupMazeConfirmViewModel);
    enum class TypeEnum { Refresh = 0, Exchange = 1 };

    TypeEnum Type = TypeEnum::Refresh;
    // Starts at 0, which confirming an exchange refuses: the player has to press plus at least
    // once unless it was preset.
    int ExchangeCount = 0;
    int RefreshedNum = 0;  // of this room, so far
};

class UIPopupMazeConfirmView : public UIPopupViewBase<UIPopupMazeConfirmViewModel> {
    VELMOR_CLASS(UIPopupMazeConfirmView);

    void OnConfirmClick();
    void OnCancelClick() { SetResult(DialogResult::No); }
    void OnMinusClick() { ChangeCount(-1); }
    void OnPlusClick() { ChangeCount(1); }
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    bool IsExchange() const;
    void ChangeCount(int step);
    int RefreshRemaining() const;

    Link<platform::Label> textTitle, textMessage, textRemaining, textResetCrystal, textResources,
        textExchangeCount;
    Link<SceneObject> objUseResetCrystal;
    Link<platform::Button> btnMinus, btnPlus;
    int resetCrystal = 0;  // when the popup opened
};

}  // namespace VelmorGames
