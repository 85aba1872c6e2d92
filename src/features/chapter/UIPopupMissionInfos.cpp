/*
 * Shows what waits in a stage, or in another player's defence, and starts the way into the fight.
 * Bind looks at what the opener put into the model, and one of the two SetData methods fills the
 * popup; StageRules decides which raid and repeat parts appear. Pressing a monster's cell fills
 * and shows the one shared MonsterTipsView, and releasing it hides that view. The fight buttons go
 * through Launch, which checks the energy, closes the popup and calls the model's action, while
 * the raid button opens the lineup directly. Reward cells are clones, remembered in removeList
 * until the next ShowRewards.
 */
#include "features/chapter/UIPopupMissionInfos.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "features/chapter/StageRules.h"
#include "features/lineup/UILineupViewModel.h"
#include "framework/services/LanguageManager.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/LocalImage.h"
#include "protocol/battle.h"
#include "session/interfaces/Tutorial.h"
#include "session/model/Goods.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/ItemView.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardItemView.h"

namespace VelmorGames {
namespace {

constexpr const char* MISSION_ATLAS = "mission_atlas";

}  // namespace

// --- Monsters

void RateView::Describe(Description& d) {
    VELMOR_LINKS(d, imgRate, textRate, objAdd, objSub);
}
// Takes the sign and the letter from the grade separately: "A+" shows the plus and the A. If both
// signs were there, the plus would win.
void RateView::SetData(const std::string& grade) {
    const bool isAbove = grade.find('+') != std::string::npos;
    objAdd->SetActive(isAbove);
    objSub->SetActive(!isAbove && grade.find('-') != std::string::npos);
    // The first letter found wins, in the order S to D. A grade with none of them leaves text and
    // picture as they were.
    for (const char* const letter : {"S", "A", "B", "C", "D"}) {
        if (grade.find(letter) == std::string::npos) continue;
        textRate->SetText(letter);
        textRate->SetColour(Colour::Hex(*letter == 'D' ? 0xD5E3E2 : 0x3A2B22));  // on its ground
        return ShowSprite(imgRate, MISSION_ATLAS, letter);
    }
}

void MonsterTipsView::Describe(Description& d) {
    VELMOR_LINKS(d, textName, textDesc, textTag1, textTag2, objTag1);
    d.Field("rateList", rateList);
}
void MonsterTipsView::SetData(const Template::HeroTemplateX& hero) {
    // The first skill stands for the monster's kind of damage. Without a skill, or with one that
    // isn't found, damage is 0 and the first tag stays hidden, whatever text it gets.
    const auto* const skill = hero.Skills.empty()
                                  ? nullptr
                                  : ConfigManager::Instance().FindSkillTemplate(hero.Skills.front().SkillId);
    const int damage = skill ? skill->DamageType : 0;
    objTag1->SetActive(damage == 1 || damage == 2);
    textTag1->SetText(LanguageManager::GetText(damage == 2 ? "TEXT_DAMAGE_ARTS" : "TEXT_DAMAGE_PHYSICAL"));
    textTag2->SetText(LanguageManager::GetText(hero.Range > 1 ? "TEXT_ATTACK_RANGE" : "TEXT_ATTACK_MELEE"));
    LabelTextX::SetLanguageText(textName, hero.NameText);
    LabelTextX::SetLanguageText(textDesc, hero.BriefText);
    // Four times D unless the hero has a MonsterBrief. The order has to match rateList, which is
    // filled by index.
    std::array<std::string, 4> grades{"D", "D", "D", "D"};
    if (hero.MonsterBrief) {
        const auto& brief = *hero.MonsterBrief;
        grades = {std::string(brief.HP), std::string(brief.Attack), std::string(brief.Defence),
                  std::string(brief.MagicDefence)};
    }
    // The shorter list sets the count, so a template with fewer than four rates is fine.
    for (size_t i = 0; i < std::min(rateList.size(), grades.size()); ++i)
        rateList[i]->SetData(grades[i]);
    Object()->SetActive(true);
}

void MonsterItemView::Describe(Description& d) {
    VELMOR_LINKS(d, objBossTitle, objFlyTitle, rawImgRole, imgDi);
}
void MonsterItemView::SetData(const Hero& hero, std::function<void(const Hero&)> pressed,
                              std::function<void()> released) {
    constexpr int BOSS = 3, FLYING = 2;
    // Only the address is kept, so the hero's template must outlive the cell's use of it.
    heroTemplate = &hero;
    action = std::move(pressed);
    closeAction = std::move(released);
    const bool isBoss = hero.MonsterClass == BOSS;
    objFlyTitle->SetActive(hero.Move == FLYING);
    objBossTitle->SetActive(isBoss);
    // The scale is set for other monsters, too, so a cell that showed a boss before wouldn't stay
    // at 1.1.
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
    VELMOR_LINKS(d, textConstTitle, textMissionName, textDesc, textRecommend, textRecommendLevel, textEnemies,
                 textBonus, textRaidDesc, textCostFight, localImageQuality, imgFlag, objStars, objRecommend,
                 objRaidButton, objRaidTips, imgRaidStar, objAutoFight, objCost, objBonuses, objEnemyListRoot,
                 objBonusListRoot, monsterTipsView, objEnemyList, objThroughBack, objInfoRoot);
    VELMOR_HANDLERS(d, Fight, OnAutoFightClick, OnClick_Raid, OnCostClick, CtoSStart, CtoSEnd,
                    ShowInGameInfo);
    d.Field("imgStars", imgStars)
        .Field("IsEnableEnemyList", IsEnableEnemyList)
        .Template("objEnemyItem", objEnemyItem)
        .Template("objBonusItem", objBonusItem)
        .Template("objPackItem", objPackItem);
}

void UIPopupMissionInfosView::Bind() {
    UIPopupViewBase::Bind();
    constexpr int SUGGESTED = 101000106, ENEMIES = 101000107, REWARDS = 101000108;
    UIPopupMissionInfosViewModel& model = *Model();
    LabelTextX::SetLanguageText(textRecommend, SUGGESTED);
    LabelTextX::SetLanguageText(textEnemies, ENEMIES);
    LabelTextX::SetLanguageText(textBonus, REWARDS);
    monsterTipsView->Object()->SetActive(false);
    // A stage goes before a player if the model has both. With neither, only the fixed titles are
    // set.
    if (model.duplicateTemplateX) {
        SetData(*model.duplicateTemplateX);
        ChangeEnemyListState(IsEnableEnemyList);
    } else if (model.PlayerSummaryInfo) {
        SetData(*model.PlayerSummaryInfo);
    }
}

void UIPopupMissionInfosView::SetData(const Stage& stage) {
    constexpr int STAGE = 101000105;
    const StageWays ways = StageRules::WaysInto(stage);
    const int stars = ProgressOf(stage).star;
    Model()->Type = stage.Type;

    textConstTitle->SetText(Format("{0} {1}", LanguageManager::GetText(STAGE), std::string(stage.Tip)));
    LabelTextX::SetLanguageText(textMissionName, stage.NameText);
    LabelTextX::SetLanguageText(textDesc, stage.DescriptionText);
    objStars->SetActive(stage.Type != MissionTypeEnum::PVP);  // those have none
    // With 2 stars, the pictures 0 and 1 are on and the third is off.
    for (size_t i = 0; i < imgStars.size(); ++i)
        imgStars[i]->SetActive(static_cast<int>(i) < stars);
    objRecommend->SetActive(stage.RecommendPower.has_value());
    if (stage.RecommendPower) {
        localImageQuality->SetKey(QualityImageKey(stage.RecommendPower->Class));
        textRecommendLevel->SetText("LV." + std::to_string(stage.RecommendPower->Level));
    }

    objRaidButton->SetActive(ways.m_canRaid);
    objRaidTips->SetActive(ways.m_canRaid);
    imgRaidStar->SetActive(ways.m_isRaidWon);
    ShowFlag(stage.Type, ways.m_isRaidWon);
    // m_canRaid is true only if the stage has a raid, so the pointer can be followed without a
    // check of its own.
    if (ways.m_canRaid)
        LabelTextX::SetLanguageText(textRaidDesc, stage.TuxiDuplicateTemplate->DescriptionText);
    objAutoFight->SetActive(ways.m_canRepeat);

    if (IsEnableEnemyList) {
        // The boss leads the list, and a BossHead of 0 adds none. A stage without a design
        // template shows at most its boss.
        std::vector<int32_t> monsters;
        if (stage.BossHead) monsters.push_back(stage.BossHead);
        if (const auto* const design = ConfigManager::Instance().FindDuplicateDesignTemplate(stage.ID))
            monsters.insert(monsters.end(), design->MonsterHeads.begin(), design->MonsterHeads.end());
        ShowMonsters(monsters);
    }
    objBonuses->SetActive(true);
    ShowRewards(stage);

    const int energy = StageRules::EnergyFor(stage);
    objCost->SetActive(stage.Type == MissionTypeEnum::Resource);
    // The minus sign comes only with a cost above 0; a stage without an Energy entry counts as 0.
    LabelTextX::SetCost(textCostFight, ResourceKind::Energy, energy,
                        {.m_format = true, .m_symbol = energy > 0 ? "-" : ""});
}

void UIPopupMissionInfosView::SetData(const PlayerSummaryInfo& player) {
    LabelTextX::SetPlayerText(textMissionName, player.Name);
    ShowFlag(MissionTypeEnum::PVP, false);
    // These parts make sense for a stage only. The rewards are hidden as a whole, so ShowRewards
    // isn't needed; the defenders take the monsters' place below.
    for (SceneObject* const part :
         {textConstTitle->Object(), objInfoRoot.Get(), objStars.Get(), objRaidButton.Get(), objRaidTips.Get(),
          imgRaidStar.Get(), objAutoFight.Get(), objCost.Get(), objBonuses.Get()}) {
        part->SetActive(false);
    }
    std::vector<int32_t> heroes;
    for (const auto& hero : player.DefendFormation)
        heroes.push_back(hero.HeroId);
    ShowMonsters(heroes);
}

// A won raid matters to Normal, Boss and Teach, whose flag moves on by one: Boss goes from qizhi_2
// to qizhi_3. Resource has the same flag as a won Teach, and a type not listed gets qizhi_0.
void UIPopupMissionInfosView::ShowFlag(int type, bool isRaidWon) {
    const char* flag = "qizhi_0";
    switch (type) {
        case MissionTypeEnum::Normal:
            flag = isRaidWon ? "qizhi_1" : "qizhi_0";
            break;
        case MissionTypeEnum::Boss:
            flag = isRaidWon ? "qizhi_3" : "qizhi_2";
            break;
        case MissionTypeEnum::Teach:
            flag = isRaidWon ? "qizhi_5" : "qizhi_4";
            break;
        case MissionTypeEnum::Resource:
            flag = "qizhi_5";
            break;
        case MissionTypeEnum::PVP:
            flag = "qizhi_6";
            break;
        default:
            break;
    }
    ShowSprite(imgFlag, MISSION_ATLAS, flag);
}

void UIPopupMissionInfosView::ShowMonsters(const std::vector<int32_t>& heroes) {
    // Ids without a template are logged and dropped before the cells are filled, so each cell gets
    // a hero. Of 7, 8 and 9 with 8 unknown, two cells remain, without a gap.
    std::vector<const Template::HeroTemplateX*> known;
    for (const int32_t id : heroes) {
        const auto* const hero = ConfigManager::Instance().FindHeroTemplate(id);
        hero ? known.push_back(hero) : m_logger.ErrorFormat("hero [{0}] not find.", id);
    }
    m_monsters.Fill(
        objEnemyItem.Get(), objEnemyListRoot.Get(), known, [this](MonsterItemView& view, const auto* hero) {
            view.SetData(
                *hero, [this](const Template::HeroTemplateX& pressed) { monsterTipsView->SetData(pressed); },
                [this] { monsterTipsView->Object()->SetActive(false); });
        });
}

void UIPopupMissionInfosView::ChangeEnemyListState(bool isEnable) {
    objEnemyList->SetActive(isEnable);
    objThroughBack->SetActive(!isEnable);
    if (isEnable) return;
    // Without the list both blocks move under objThroughBack. Their own pictures are switched off,
    // as they then share one ground.
    for (SceneObject* const block : {objInfoRoot.Get(), objBonuses.Get()}) {
        if (auto* const ground = block->Get<platform::Image>()) ground->SetEnabled(false);
        block->SetParent(objThroughBack.Get(), platform::Keep::Local);
    }
}

// --- Rewards: the raid's, those for the third star, those for the first victory, and chances.

SceneObject* UIPopupMissionInfosView::MakeReward(SceneObject* original) {
    SceneObject* const cell = platform::Clone(original, objBonusListRoot.Get());
    cell->SetActive(true);
    // Remembered at once, so the next ShowRewards removes the cell even if the caller finds no
    // view in it.
    removeList.push_back(cell);
    return cell;
}

template <class Rows>
void UIPopupMissionInfosView::AddRewards(const Rows& rows, const StageBonus& bonus) {
    using Type = Protocol::ItemChangeProto::ItemType;
    // The card and the equipment are checked before MakeReward, so one that can't be made leaves
    // no empty cell. Types other than hero, item and equipment are passed over.
    for (const auto& row : rows) {
        const auto type = static_cast<Type>(row.Type);
        if (type == Type::Hero) {
            const std::shared_ptr<Card> card = Card::CreateFromTemplate(row.Id);
            if (!card) continue;
            card->SetLevel(1);
            if (auto* const view =
                    MakeReward(objPackItem.Get())->template FirstInChildren<UICardItemView>(true))
                view->SetMissionBonusData(card, bonus);
        } else if (type == Type::Item) {
            if (auto* const view = MakeReward(objBonusItem.Get())->template FirstInChildren<ItemView>(true))
                view->SetBounsData(std::make_shared<PackItem>(row.Id, row.Num, -1), bonus);
        } else if (type == Type::Equip) {
            Goods goods;
            goods.SetGoods(row);
            if (!goods.EquipHolder) continue;
            if (auto* const view = MakeReward(objBonusItem.Get())->template FirstInChildren<ItemView>(true))
                view->SetBounsData(goods.EquipHolder, bonus);
        }
    }
}

void UIPopupMissionInfosView::ShowRewards(const Stage& stage) {
    // The exchange leaves removeList empty before the old cells go, ready for those that
    // MakeReward adds below.
    for (const Ref<SceneObject>& cell : std::exchange(removeList, {})) {
        if (cell) cell->Destroy();
    }
    const StageBonus victory = StageBonus::Of(stage);
    // A copy of victory with one mark more, so the cells can tell rewards for the third star from
    // the others.
    StageBonus thirdStar = victory;
    thirdStar.m_isForThirdStar = true;
    // The raid's rewards come first, but only from 3 stars on; at 2 the list begins with those for
    // the third star. Their bonus is built from the raid's own template, not copied from victory.
    if (const Stage* const raid = stage.TuxiDuplicateTemplate;
        raid && victory.m_stars >= StageRules::ALL_STARS) {
        StageBonus ofRaid = StageBonus::Of(*raid);
        ofRaid.m_isOfRaid = true;
        AddRewards(raid->Bonuss, ofRaid);
    }
    AddRewards(stage.AdditionalBonuss, thirdStar);
    AddRewards(stage.Bonuss, victory);
    for (const auto& chance : stage.RandomRewardss) {
        // A chance names a draw group, not a single item. An unknown group gets no cell.
        const auto* const group = ConfigManager::Instance().FindDrawGroupTemplate(chance.Id);
        if (!group) continue;
        if (auto* const view = MakeReward(objBonusItem.Get())->FirstInChildren<ItemView>(true))
            view->SetBounsData(*group, chance.Num, victory);
    }
}

// --- For developers

void UIPopupMissionInfosView::CtoSStart() {
    m_logger.Log("CtoSStart");
    const Stage* const stage = Model()->duplicateTemplateX;
    // With a player's defence there is no stage, and only the line in the log is written.
    if (stage) StoryBattles::Current().BattleStart({.DuplicateId = stage->ID, .HeroIndexs = {1}}, false);
}
void UIPopupMissionInfosView::CtoSEnd() {
    m_logger.Log("CtoSEnd");
    const Stage* const stage = Model()->duplicateTemplateX;
    StoryBattles& battles = StoryBattles::Current();
    if (stage)
        battles.BattleEnd({.DuplicateId = stage->ID, .IsWin = true, .BattleToken = battles.BattleToken()});
}
void UIPopupMissionInfosView::ShowInGameInfo() {
    m_logger.Log("ShowInGameInfo");
}

// --- The way on

void UIPopupMissionInfosView::Launch(bool isAutoFight) {
    const Stage* const stage = Model()->duplicateTemplateX;
    // Checked before closing, so the popup stays open if energy is short. Only supplies can fail
    // here, and a player's defence has no stage to check.
    if (stage && !StageRules::HasEnergyFor(*stage)) return ShowPrompt("TEXT_MSG_ENERGY_NOT_ENOUGH");
    // Copied before SetResult closes the popup, so the call needs nothing from the model
    // afterwards.
    const auto action = Model()->action;
    SetResult(DialogResult::Close);
    if (action) action(isAutoFight);
}
void UIPopupMissionInfosView::OnClick_Raid() {
    const Stage* const stage = Model()->duplicateTemplateX;
    // Looked up before the popup closes. The raid is a stage with its own ID, and
    // CurrentDuplicateId must hold that one, not the ID of the stage shown, when the lineup opens.
    const Stage* const raid = stage ? stage->TuxiDuplicateTemplate : nullptr;
    SetResult(DialogResult::Close);
    if (!raid) return;
    Me::Instance()->PVE.CurrentDuplicateId = raid->ID;
    OpenScreen<UILineupViewModel>();
}
void UIPopupMissionInfosView::OnCostClick() {
    const Stage* const stage = Model()->duplicateTemplateX;
    // Without an Energy entry there is no item to show, so the tap does nothing.
    if (stage && stage->Energy)
        ShowPopupItem(std::make_shared<PackItem>(stage->Energy->ItemId, stage->Energy->Count, -1));
}

}  // namespace VelmorGames
