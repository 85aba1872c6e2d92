#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "battle/BattleTypes.h"
#include "platform/input/Pointer.h"
#include "platform/rx/Collection.h"
#include "tables/modes.h"
#include "ui/core/ItemCell.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Button;
class Label;
class LocalLabel;
class MeshRenderer;
class ScrollView;
}  // namespace platform

namespace VelmorGames {

class Item;
class Player;
class PVELevel;
struct BattleSettings;
class UIGameFinishedPVESurvivalComponent;
class UIGameFinishedPVPPlayerComponent;
class UIGameFinishedPVPRankComponent;

class UIGameFinishedViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIGameFinishedViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    Collection<std::shared_ptr<Item>> AdditionalAwardCollection;  // for the third star
    Collection<std::shared_ptr<Item>> AwardCollection;
    VelmorGames::BattleMode BattleMode = VelmorGames::BattleMode::Unknow;
    VelmorGames::BattleResult BattleResult = VelmorGames::BattleResult::Unknown;
    int DuplicateId = 0;
    bool IsBossLevel = false;
    int Star = 0;
    // Of the arena; a change is new minus old.
    bool IsChallenge = false;
    int MyRank = 0, MyRankChange = 0;
    int MyScore = 0, MyScoreChange = 0;
    int TargetScore = 0, TargetScoreChange = 0;
    int Dan = 0, PosId = 0;
    std::shared_ptr<Player> TargetPlayer;
    int SurvivalWipeMonster = 0;  // killed in this battle
    int SurvivalRecord = 0;       // the most before it

    bool IsWin() const { return BattleResult == VelmorGames::BattleResult::Win; }
};

// What a battle's result says, in words and numbers.
struct GameFinishedRules {
    // Of the highest step that so many kills reach; null for none.
    static const Template::SurvivalDulicateTaskTemplate* SurvivalReward(int duplicateId, int wipeNumber);
    // "-3" places are three better: "<color=#66FF29>3".
    static std::string RankChange(int changed, bool isWin);
    static std::string HonorChange(int changed);
    // Where the player goes back to.
    static std::string ScreenAfter(BattleMode mode, bool isChallenge);
    static std::string ScreenForRetry(BattleMode mode);
    // Filled by the mode's own screen, with more than its stage.
    static bool HasOwnLineup(BattleMode mode);
    // From a battle without a result; "" leads to the lineup, which is opened again with no more than the stage: it
    // leads into another battle on the road, but to no rival and into no maze.
    static std::string WayBack(const BattleSettings* settings);
};

class UIGameFinishedController : public UIScreenControllerOf<UIGameFinishedViewModel> {
    VELMOR_CLASS(UIGameFinishedController);
};

// Victory or defeat, what it was worth, and the ways back.
class UIGameFinishedView : public UIScreenView<UIGameFinishedViewModel>, public platform::IPointerClick {
    VELMOR_CLASS(UIGameFinishedView);

    void OnPointerClick(const platform::PointerEvent& event) override;
    void OnClick_Close();
    void OnClick_Retry();
    void OnClick_NextLevel();
    void OnClick_HeroUpgradeLevel();
    void OnClick_HeroUpgradeClass();
    void Describe(Description& d) override;
    void OnDestroyed() override;

protected:
    void Bind() override;
    void DoArrange() override;

private:
    Link<platform::ScrollView> rewards;
    void AddAward(const std::shared_ptr<Item>& item, bool isAdditional);
    void OnAddAward(const std::shared_ptr<Item>& item) { AddAward(item, false); }
    void OnAddAddition(const std::shared_ptr<Item>& item) { AddAward(item, true); }
    void OnActionFinish();
    void ShowStars();
    // Who has held out stands in a row, and one after another they hop for joy.
    void ShowHeroes();
    void ShowArena();
    void ShowAdvice(bool isShown);
    // First all that is still to be announced, then `leave`.
    void CheckAction(std::function<void()> leave);

    Link<SceneObject> victoryView, defeatView, rewardBox, rewardRoot, rewawrdEmpty, objNextButton,
        objRetryButton, objPVENormalRoot, objPVESurvivalVictoryRoot, objPVPNormalRoot, objDefeatTip;
    Link<SceneObject> itemCell, cardCell, artifactCell;  // each has an IItemCell
    std::vector<Link<SceneObject>> objStars;
    Link<platform::Button> btnTrain, btnAdvance, btnRetry;
    Link<SceneObject> wells;  // behind the stars
    Link<SceneObject> tray;   // behind what was gained
    Link<SceneObject> heroes;
    Link<SceneObject> ways;  // back and on
    Link<platform::MeshRenderer> hero;
    Link<platform::Label> textStage;
    Link<platform::LocalLabel> textVictory;
    Link<UIGameFinishedPVESurvivalComponent> survivalComponent;
    Link<UIGameFinishedPVPRankComponent> rankComponent;
    Link<UIGameFinishedPVPPlayerComponent> player1, player2;
    PVELevel* currentLevel = nullptr;
    int64_t lastPointTime = 0;  // ms of the server's clock
    std::function<void()> actionFinishCallback;
    bool m_isLeaving = false;
    uint32_t m_tune = 0;  // of victory or defeat
};

}  // namespace VelmorGames
