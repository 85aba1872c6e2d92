#pragma once

#include <string>
#include <vector>

#include "config/Templates.h"
#include "platform/rx/Property.h"
#include "protocol/battle.h"
#include "session/interfaces/Popups.h"
#include "session/interfaces/RedDots.h"
#include "session/interfaces/Tutorial.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Button;
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class TweenManager;
class UIPopupHangingUpBonusViewModel;

// The hub: a picker for the story's chapters, the idle rewards, and short ways to other screens.
class UILobbyViewModel : public UIScreenViewModel, public ISlide {
    VELMOR_CLASS(UILobbyViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    Command<> OpenHangingUpChestCmd, OpenFastHangingUpCmd;
    Property<bool> isForeground;  // false while one of its popups is open
};

// Also begins the battles that don't come from a lineup.
class UILobbyController : public UIScreenControllerOf<UILobbyViewModel>, public StoryBattles {
    VELMOR_CLASS(UILobbyController);
    UILobbyController();

    void BattleStart(const Protocol::C2SDuplicateBattleBeginReq& request, bool isFrist) override;
    void BattleEnd(const Protocol::C2SDuplicateBattleEndReq& request) override;
    std::string BattleToken() const override { return battleToken; }

    void OpenShowHangUpBonus();
    void OpenFastHangUp();
    void GetHangUpBonus();
    // How many quick collections the player has bought. Nothing to be fetched: the player model knows.
    void GetHangUpBuyCount() {}

    void Wire(UILobbyViewModel& model) override;
    void OnGetToForeground(UIScreenViewModel* viewModel) override;
    void OnGetToBackground(UIScreenViewModel* viewModel) override;

private:
    void StartFight(int duplicateId, const Protocol::S2CDuplicateBattleBeginAck& reply, bool isFrist);
    void OnPopupClosed(DialogResult result);
    void TryShowHangUpBonus(UIPopupHangingUpBonusViewModel& popup);

    std::string battleToken;  // of the last battle that began
};

class UILobbyView : public UIScreenView<UILobbyViewModel> {
    VELMOR_CLASS(UILobbyView);
    using Chapter = Template::ChapterTemplateX;
    UILobbyView() { m_sortingLayerName = "Background"; }

    void NextChapter() { Turn(1); }
    void PrevChapter() { Turn(-1); }
    void SelectAChapter();
    std::string GetHangUpTime() const;
    int64_t GetHangUpingMin() const;
    void OnNewNoticeChanged(NewNoticeType type, int count);

    void OnGetToForeground() override;
    void OnGetToBackground() override;
    void OnUpdate() override;
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void LoadAssetFinish();
    void Turn(int step);
    void ShowChapter();
    void CreateChapterObj(int chapterId);

    // --- Buttons of the template
    void OnClick_HangingUpChest();
    void OnClick_FastReward();
    void OnClick_Shop();
    void OnActivityClick();
    void OnClick_Advance();
    void OnClick_ZuoZhan();
    void OnClick_PVP();
    void OnClick_Library();
    void OnBountyClick();
    void OnSpiritualLinkClick();
    void OnHeroRetreatClick();

    Link<platform::Button> btnQuest, btnMail, btnPack, btnFriend, btnPrevChapter, btnNextChapter;
    Link<platform::Label> textCurChapterName, textCueChapterProgress, textHangUpTime, textConstProgress;
    Link<platform::Image> imgCurChapter;
    Link<TweenManager> tweenManager;
    Link<SceneObject> dynamicCanvas;
    std::vector<const Chapter*> unLockChapters;  // of the story
    int curSelectedChapterId = 0;
    size_t curSelectedChapterIndex = 0;
};

}  // namespace VelmorGames
