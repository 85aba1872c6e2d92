#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "config/Templates.h"
#include "framework/services/DebugLogger.h"
#include "platform/input/Pointer.h"
#include "session/model/PlayerSummaryInfo.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/StageBonus.h"

namespace platform {
class Image;
class Label;
class LocalImage;
}  // namespace platform

namespace VelmorGames {

// A stage, or another player's defence, before it is fought.
class UIPopupMissionInfosViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupMissionInfosViewModel);

    const Template::DuplicateTemplateX* duplicateTemplateX = nullptr;
    std::function<void(bool isAutoFight)> action;  // opens the lineup
    int Type = 0;                                  // of the stage; 7 shows PlayerSummaryInfo instead
    std::shared_ptr<VelmorGames::PlayerSummaryInfo> PlayerSummaryInfo;
};

// "A+": a letter with a sign.
class RateView : public Component {
    VELMOR_CLASS(RateView);
    void SetData(const std::string& grade);
    void Describe(Description& d) override;

private:
    Link<platform::Image> imgRate;
    Link<platform::Label> textRate;
    Link<SceneObject> objAdd, objSub;
};

// Who a monster is, while it is pressed.
class MonsterTipsView : public Component {
    VELMOR_CLASS(MonsterTipsView);
    void SetData(const Template::HeroTemplateX& hero);
    void Describe(Description& d) override;

private:
    Link<platform::Label> textName, textDesc, textTag1, textTag2;
    Link<SceneObject> objTag1;
    std::vector<Link<RateView>> rateList;  // health, attack, defence, magic defence
};

class MonsterItemView : public Component, public platform::IPointerDown, public platform::IPointerUp {
    VELMOR_CLASS(MonsterItemView);
    using Hero = Template::HeroTemplateX;
    void SetData(const Hero& hero, std::function<void(const Hero&)> pressed, std::function<void()> released);
    void OnPointerDown(const platform::PointerEvent& event) override;
    void OnPointerUp(const platform::PointerEvent& event) override;
    void Describe(Description& d) override;

private:
    Link<SceneObject> objBossTitle, objFlyTitle;
    Link<platform::Image> rawImgRole, imgDi;
    const Hero* heroTemplate = nullptr;
    std::function<void(const Hero&)> action;
    std::function<void()> closeAction;
};

class UIPopupMissionInfosView : public UIPopupViewBase<UIPopupMissionInfosViewModel> {
    VELMOR_CLASS(UIPopupMissionInfosView);
    using Stage = Template::DuplicateTemplateX;

    void Fight() { Launch(false); }
    void OnAutoFightClick() { Launch(true); }
    void OnClick_Raid();
    void OnCostClick();  // how much the player has, and how more comes
    // Monsters among the rest, or for good one ground for what the stage is and brings.
    void ChangeEnemyListState(bool isEnable);
    // --- For developers, whose buttons the template may have: a battle without a lineup, its report as won, and a
    // line in the log.
    void CtoSStart();
    void CtoSEnd();
    void ShowInGameInfo();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void SetData(const Stage& stage);
    void SetData(const PlayerSummaryInfo& player);
    void ShowFlag(int type, bool isRaidWon);
    void ShowMonsters(const std::vector<int32_t>& heroes);
    void ShowRewards(const Stage& stage);
    template <class Rows>
    void AddRewards(const Rows& rows, const StageBonus& bonus);
    SceneObject* MakeReward(SceneObject* original);
    void Launch(bool isAutoFight);

    const DebugLogger m_logger{"UIPopupMissionInfosView"};
    Link<platform::Label> textConstTitle, textMissionName, textDesc, textRecommend, textRecommendLevel,
        textEnemies, textBonus, textRaidDesc, textCostFight;
    Link<platform::LocalImage> localImageQuality;
    Link<platform::Image> imgFlag;  // tells what kind of stage it is
    std::vector<Link<SceneObject>> imgStars;
    Link<SceneObject> objStars, objRecommend, objRaidButton, objRaidTips, imgRaidStar, objAutoFight, objCost,
        objBonuses, objEnemyListRoot, objBonusListRoot;
    Link<MonsterItemView> objEnemyItem;
    Link<SceneObject> objBonusItem, objPackItem;
    Link<MonsterTipsView> monsterTipsView;
    bool IsEnableEnemyList = true;
    Link<SceneObject> objEnemyList, objThroughBack, objInfoRoot;
    RowList<MonsterItemView> m_monsters;
    std::vector<Ref<SceneObject>> removeList;
};

}  // namespace VelmorGames
