#include "features/chapter/UIPopupMissionInfos.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "features/lineup/UILineupViewModel.h"
#include "framework/services/LanguageManager.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/LocalImage.h"
#include "framework/services/DebugLogger.h"
#include "session/model/Goods.h"
#include "session/model/Me.h"
#include "ui/core/Screens.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/ItemView.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardItemView.h"

namespace VelmorGames {
namespace {

constexpr const char* MISSION_ATLAS = "mission_atlas";
constexpr int ALL_STARS = 3;
constexpr float REWARD_SCALE = 0.75f;  // items come in this size
enum RewardType { HERO_REWARD = 1, EQUIPMENT = 2, ITEM = 4 };

}  // namespace

// --- Monsters

void RateView::Describe(Description& d) {
    d.Link("imgRate", imgRate).Link("textRate", textRate).Link("objAdd", objAdd).Link("objSub", objSub);
}
void RateView::SetData(const std::string& grade) {
    const bool isAbove = grade.find('+') != std::string::npos;
    objAdd->SetActive(isAbove);
    objSub->SetActive(!isAbove && grade.find('-') != std::string::npos);
    for (const char* const letter : {"S", "A", "B", "C", "D"}) {
        if (grade.find(letter) == std::string::npos) continue;
        textRate->SetText(letter);
        textRate->SetColour(Colour::Hex(*letter == 'D' ? 0xD5E3E2 : 0x3A2B22));  // on its ground
        return ShowSprite(imgRate, MISSION_ATLAS, letter);
    }
}

void MonsterTipsView::Describe(Description& d) {
    d.Link("textName", textName)
        .Link("textDesc", textDesc)
        .Link("textTag1", textTag1)
        .Link("textTag2", textTag2)
        .Link("objTag1", objTag1)
        .Field("rateList", rateList);
}
void MonsterTipsView::SetData(const Template::HeroTemplateX& hero) {
    const auto* const skill =
        hero.Skills.empty() ? nullptr : ConfigManager::Instance().FindSkillTemplate(hero.Skills.front().SkillId);
    const int damage = skill ? skill->DamageType : 0;
    objTag1->SetActive(damage == 1 || damage == 2);
    textTag1->SetText(LanguageManager::GetText(damage == 2 ? "TEXT_DAMAGE_ARTS" : "TEXT_DAMAGE_PHYSICAL"));
    textTag2->SetText(LanguageManager::GetText(hero.Range > 1 ? "TEXT_ATTACK_RANGE" : "TEXT_ATTACK_MELEE"));
    textName->SetText(LanguageManager::GetText(hero.NameText));
    textDesc->SetText(LanguageManager::GetText(hero.BriefText));
    std::array<std::string, 4> grades{"D", "D", "D", "D"};
    if (hero.MonsterBrief) {
        const auto& brief = *hero.MonsterBrief;
        grades = {std::string(brief.HP), std::string(brief.Attack), std::string(brief.Defence), std::string(brief.MagicDefence)};
    }
    for (size_t i = 0; i < std::min(rateList.size(), grades.size()); ++i) rateList[i]->SetData(grades[i]);
    Object()->SetActive(true);
}

void MonsterItemView::Describe(Description& d) {
    d.Link("objBossTitle", objBossTitle).Link("objFlyTitle", objFlyTitle).Link("rawImgRole", rawImgRole).Link("imgDi", imgDi);
}
void MonsterItemView::SetData(const Hero& hero, std::function<void(const Hero&)> pressed, std::function<void()> released) {
    constexpr int BOSS = 3, FLYING = 2;
    heroTemplate = &hero;
    action = std::move(pressed);
    closeAction = std::move(released);
    const bool isBoss = hero.MonsterClass == BOSS;
    objFlyTitle->SetActive(hero.Move == FLYING);
    objBossTitle->SetActive(isBoss);
    const float scale = isBoss ? 1.1f : 1;
    Object()->SetLocalScale({scale, scale, 1});
    ShowSprite(imgDi, MISSION_ATLAS, isBoss ? "boss_touxiangkuang_2" : "boss_touxiangkuang_1");
    ShowTexture(rawImgRole, std::string(hero.Icon));
}
void MonsterItemView::OnPointerDown(const platform::PointerEvent& /*event*/) {
    if (heroTemplate && action) action(*heroTemplate);
}
void MonsterItemView::OnPointerUp(const platform::PointerEvent& /*event*/) {
    if (closeAction) closeAction();
}

// --- The popup

void UIPopupMissionInfosView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    d.Link("textConstTitle", textConstTitle)
        .Link("textMissionName", textMissionName)
        .Link("textDesc", textDesc)
        .Link("textRecommend", textRecommend)
        .Link("textRecommendLevel", textRecommendLevel)
        .Link("textEnemies", textEnemies)
        .Link("textBonus", textBonus)
        .Link("textRaidDesc", textRaidDesc)
        .Link("textCostFight", textCostFight)
        .Link("localImageQuality", localImageQuality)
        .Link("imgFlag", imgFlag)
        .Field("imgStars", imgStars)
        .Link("objStars", objStars)
        .Link("objRecommend", objRecommend)
        .Link("objRaidButton", objRaidButton)
        .Link("objRaidTips", objRaidTips)
        .Link("imgRaidStar", imgRaidStar)
        .Link("objAutoFight", objAutoFight)
        .Link("objCost", objCost)
        .Link("objBonuses", objBonuses)
        .Link("objEnemyListRoot", objEnemyListRoot)
        .Link("objBonusListRoot", objBonusListRoot)
        .Template("objEnemyItem", objEnemyItem)
        .Template("objBonusItem", objBonusItem)
        .Template("objPackItem", objPackItem)
        .Link("monsterTipsView", monsterTipsView)
        .Handler("Fight", &UIPopupMissionInfosView::Fight)
        .Handler("OnAutoFightClick", &UIPopupMissionInfosView::OnAutoFightClick)
        .Handler("OnClick_Raid", &UIPopupMissionInfosView::OnClick_Raid);
}

void UIPopupMissionInfosView::Bind() {
    UIPopupViewBase::Bind();
    constexpr int SUGGESTED = 101000106, ENEMIES = 101000107, REWARDS = 101000108;
    UIPopupMissionInfosViewModel& model = *Model();
    textRecommend->SetText(LanguageManager::GetText(SUGGESTED));
    textEnemies->SetText(LanguageManager::GetText(ENEMIES));
    textBonus->SetText(LanguageManager::GetText(REWARDS));
    monsterTipsView->Object()->SetActive(false);
    if (model.duplicateTemplateX) {
        SetData(*model.duplicateTemplateX);
    } else if (model.PlayerSummaryInfo) {
        SetData(*model.PlayerSummaryInfo);
    }
}

void UIPopupMissionInfosView::SetData(const Stage& stage) {
    constexpr int STAGE = 101000105;
    const auto* const raid = stage.TuxiDuplicateTemplate;
    const int stars = ProgressOf(stage).star;
    const bool isSupplies = stage.Type == StageType::Supplies;
    const bool isRaidOpen = raid && Me::Instance()->FunctionIsOpen(Template::UnlockFunctionType::Raid);
    Model()->Type = stage.Type;

    textConstTitle->SetText(Format("{0} {1}", LanguageManager::GetText(STAGE), std::string(stage.Tip)));
    textMissionName->SetText(LanguageManager::GetText(stage.NameText));
    textDesc->SetText(LanguageManager::GetText(stage.DescriptionText));
    objStars->SetActive(true);
    for (size_t i = 0; i < imgStars.size(); ++i) imgStars[i]->SetActive(static_cast<int>(i) < stars);
    objRecommend->SetActive(stage.RecommendPower.has_value());
    if (stage.RecommendPower) {
        localImageQuality->SetKey(QualityImageKey(stage.RecommendPower->Class));
        textRecommendLevel->SetText("LV." + std::to_string(stage.RecommendPower->Level));
    }

    const bool canRaid = isRaidOpen && !isSupplies && stars >= ALL_STARS;
    objRaidButton->SetActive(canRaid);
    objRaidTips->SetActive(canRaid);
    const bool isRaidWon = isRaidOpen && ProgressOf(*raid).star > 0;
    imgRaidStar->SetActive(isRaidWon);
    ShowFlag(stage.Type, isRaidWon);
    if (isRaidOpen) textRaidDesc->SetText(LanguageManager::GetText(raid->DescriptionText));
    objAutoFight->SetActive(isSupplies && stars >= ALL_STARS);

    std::vector<int32_t> monsters;
    if (stage.BossHead) monsters.push_back(stage.BossHead);
    if (const auto* const design = ConfigManager::Instance().FindDuplicateDesignTemplate(stage.ID))
        monsters.insert(monsters.end(), design->MonsterHeads.begin(), design->MonsterHeads.end());
    ShowMonsters(monsters);
    objBonuses->SetActive(true);
    ShowRewards(stage);

    costEnergy = stage.Energy ? stage.Energy->Count : 0;
    objCost->SetActive(isSupplies);
    textCostFight->SetText((costEnergy > 0 ? "-" : "") + LabelTextX::Format(costEnergy));
}

void UIPopupMissionInfosView::SetData(const PlayerSummaryInfo& player) {
    LabelTextX::SetPlayerText(textConstTitle, player.Name);
    textMissionName->SetText("");
    textDesc->SetText("");
    ShowFlag(static_cast<int>(MissionTypeEnum::PVP), false);
    for (SceneObject* const part : {objStars.Get(), objRecommend.Get(), objRaidButton.Get(), objRaidTips.Get(),
                                    imgRaidStar.Get(), objAutoFight.Get(), objCost.Get(), objBonuses.Get()}) {
        part->SetActive(false);
    }
    std::vector<int32_t> heroes;
    for (const auto& hero : player.DefendFormation) heroes.push_back(hero.HeroId);
    ShowMonsters(heroes);
}

// Two for each kind of the campaign, with and without its raid won, and one for supplies and for players.
void UIPopupMissionInfosView::ShowFlag(int type, bool isRaidWon) {
    int flag = 0;
    switch (static_cast<MissionTypeEnum>(type)) {
        case MissionTypeEnum::Normal:
        case MissionTypeEnum::Boss:
        case MissionTypeEnum::Teach: flag = 2 * type - (isRaidWon ? 1 : 2); break;
        case MissionTypeEnum::Resource: flag = 5; break;
        case MissionTypeEnum::PVP: flag = 6; break;
        default: break;
    }
    ShowSprite(imgFlag, MISSION_ATLAS, Format("qizhi_{0}", flag));
}

void UIPopupMissionInfosView::ShowMonsters(const std::vector<int32_t>& heroes) {
    static const DebugLogger logger{"UIPopupMissionInfosView"};
    std::vector<const Template::HeroTemplateX*> known;
    for (const int32_t id : heroes) {
        const auto* const hero = ConfigManager::Instance().FindHeroTemplate(id);
        hero ? known.push_back(hero) : logger.ErrorFormat("hero [{0}] not find.", id);
    }
    m_monsters.Fill(objEnemyItem.Get(), objEnemyListRoot.Get(), known, [this](MonsterItemView& view, const auto* hero) {
        view.SetData(
            *hero, [this](const Template::HeroTemplateX& pressed) { monsterTipsView->SetData(pressed); },
            [this] { monsterTipsView->Object()->SetActive(false); });
    });
}

// --- Rewards: the raid's, those for the third star, those for the first victory, and chances.

template <class Rows>
void UIPopupMissionInfosView::AddRewards(const Rows& rows, const Stage& stage, bool isBoss, bool isRaid) {
    const auto make = [this](SceneObject* original) {
        SceneObject* const cell = platform::Clone(original, objBonusListRoot.Get());
        cell->SetActive(true);
        removeList.push_back(cell);
        return cell;
    };
    for (const auto& row : rows) {
        if (row.Type == HERO_REWARD) {
            const std::shared_ptr<Card> card = Card::CreateFromTemplate(row.Id);
            if (!card) continue;
            card->SetLevel(1);
            if (auto* const view = make(objPackItem.Get())->template FirstInChildren<UICardItemView>(true))
                view->SetMissionBonusData(card, stage, isBoss, isRaid);
        } else if (row.Type == ITEM) {
            if (auto* const view = make(objBonusItem.Get())->template FirstInChildren<ItemView>(true))
                view->SetBounsData(std::make_shared<PackItem>(row.Id, row.Num, -1), stage, isBoss, isRaid);
        } else if (row.Type == EQUIPMENT) {
            Goods goods;
            goods.SetGoods(row);
            if (!goods.EquipHolder) continue;
            if (auto* const view = make(objBonusItem.Get())->template FirstInChildren<ItemView>(true)) {
                view->SetData(goods.EquipHolder);
                view->SetScale(REWARD_SCALE, REWARD_SCALE, REWARD_SCALE);
                const StageProgress& progress = ProgressOf(stage);
                view->SetIsBossMission(progress.star, progress.state, isBoss, stage.Type);
                view->SetIsRaidBounus(progress.star, isRaid);
            }
        }
    }
}

void UIPopupMissionInfosView::ShowRewards(const Stage& stage) {
    for (const Ref<SceneObject>& cell : std::exchange(removeList, {})) {
        if (cell) cell->Destroy();
    }
    if (const Stage* const raid = stage.TuxiDuplicateTemplate; raid && ProgressOf(stage).star >= ALL_STARS)
        AddRewards(raid->Bonuss, *raid, false, true);
    AddRewards(stage.AdditionalBonuss, stage, true, false);
    AddRewards(stage.Bonuss, stage, false, false);
    for (const auto& chance : stage.RandomRewardss) {
        const auto* const group = ConfigManager::Instance().FindDrawGroupTemplate(chance.Id);
        if (!group) continue;
        SceneObject* const cell = platform::Clone(objBonusItem.Get(), objBonusListRoot.Get());
        cell->SetActive(true);
        removeList.push_back(cell);
        if (ItemView* const view = cell->FirstInChildren<ItemView>(true)) view->SetBounsData(*group, chance.Num, stage, false, false);
    }
}

// --- The way on

void UIPopupMissionInfosView::Launch(bool isAutoFight) {
    const bool isSupplies = Model()->Type == StageType::Supplies;
    if (isSupplies && Me::Instance()->PlayerInfo->Energy() < costEnergy) return ShowPrompt("TEXT_MSG_ENERGY_NOT_ENOUGH");
    const auto action = Model()->action;
    SetResult(DialogResult::Close);
    if (action) action(isAutoFight);
}
void UIPopupMissionInfosView::OnClick_Raid() {
    const Stage* const stage = Model()->duplicateTemplateX;
    const Stage* const raid = stage ? stage->TuxiDuplicateTemplate : nullptr;
    SetResult(DialogResult::Close);
    if (!raid) return;
    Me::Instance()->PVE.CurrentDuplicateId = raid->ID;
    OpenScreen<UILineupViewModel>();
}

}  // namespace VelmorGames
