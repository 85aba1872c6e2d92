/*
 * Declares the maze screen's view and the items it is built from, one for a room and one for a
 * buff, the latter used for the offers as well as for the bag. The screen hands each item its view
 * model and a callback for taps, so the items know nothing of the screen around them. Fight,
 * exchange and reward leave as commands of the model, while opening and closing the bag stays
 * within the view.
 */
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "features/modes/maze/UIMazeViewModel.h"
#include "platform/ui/Image.h"
#include "session/model/EventInfo.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"
#include "ui/lists/ScrollViews.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace platform {
class Button;
class Label;
}  // namespace platform

namespace VelmorGames {

// A room on the way through the maze.
class UIMazeLevelItemView : public SampleView<UIMazeLevelItemViewModel> {
    VELMOR_CLASS(UIMazeLevelItemView);
    // Set by the screen at each fill and bound to that room's pointer. A tap does nothing while it
    // is empty.
    std::function<void()> OnItemClicked;

    void OnClick();
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Image> img;
    Link<platform::Label> textLevel;
    Link<SceneObject> objSelected;
};

// A buff on offer, or in the bag.
class UIMazeBuffItemView : public SampleView<UIMazeBuffItemViewModel> {
    VELMOR_CLASS(UIMazeBuffItemView);
    std::function<void()> OnItemClicked;

    static std::string GetPropertyName(const MazeBuff& buff);
    static std::string GetPropertyValue(const MazeBuff& buff);  // "15%"

    void OnClick();
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    // objBuffFrameAll shows when the buff is limited to no profession.
    Link<SceneObject> objSelected, objBuffFrameAll;
    std::vector<Link<platform::Image>> imgProfessions;  // for as many as have room
    Link<platform::Label> textPropertyName, textPropertyEffect;
};

// The way winds upwards from room to room, to the round's chest. Below it stands what the room offers.
class UIMazeView : public UIScreenView<UIMazeViewModel> {
    VELMOR_CLASS(UIMazeView);

    // This and the next two decide nothing themselves: they run commands that UIMazeController
    // subscribes to in Wire.
    void OnFightClick() { Model()->FightCmd.Execute(); }
    void OnExchangeClick() { Model()->ExchangeCmd.Execute(); }
    void OnRoundRewardClick() { Model()->GetRewardCmd.Execute(); }
    void OnBagClick() { objBuffBag->SetActive(true); }
    void OnBagCloseClick() { objBuffBag->SetActive(false); }
    void OnHelpClick();
    void OnJourneyClick();
    void OnStoreClick();
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void DoArrange() override;

private:
    using LevelPtr = UIMazeViewModel::LevelPtr;
    using BuffPtr = UIMazeViewModel::BuffPtr;

    void ShowLevels();
    // Reads m_shownLevels, so ShowLevels sets that first and then calls this.
    void LayGround();
    void ShowBuffs(RowList<UIMazeBuffItemView>& rows, SceneObject* root, const std::vector<BuffPtr>& buffs);
    void ShowBag();
    void ShowTheWayOn();
    void SetTimer();

    Link<SceneObject> objRound1, objRound2;
    Link<UIUpdateTimerUTC> timerCountdown;
    Link<UIScrollRect> scrollRect;
    Link<SceneObject> objLevelRoot, ground, chestClosed, chestOpen, piece;
    // cell is a template that Fill takes as the pattern for its rows, as are objItemLevel and
    // objItemBuff below.
    Link<platform::Image> cell, imgPiece;
    Link<UIMazeLevelItemView> objItemLevel;

    Link<platform::Label> textRoom, textHint, textBag, textNoBuffs;
    Link<UIMazeBuffItemView> objItemBuff;
    Link<SceneObject> objBuffRoot, objBuffBag, bagPanel, objBuffBagRoot, objRoundReward;
    Link<platform::Button> btnChest, btnFight, btnMysteryTour;
    Link<platform::Label> textConstClickSpace;

    RowList<platform::Image> m_cells;
    RowList<UIMazeLevelItemView> levels;
    RowList<UIMazeBuffItemView> buffs, buffsBag;
    // What was drawn last, held by pointer. New objects lead to a redraw, changed fields in an old
    // one don't; those need a property that the item watches.
    std::vector<LevelPtr> m_shownLevels;
    std::vector<BuffPtr> m_shownBuffs;
};

}  // namespace VelmorGames
