/*
 * Shows one hero of the album at his best, with steps to his neighbours and the reward for having
 * had him. ShowHero builds a card from the hero's template and puts it into ReactivePropertyCard,
 * which leads to Refresh. Collecting goes from the button through PickRewardCmd to the controller,
 * which sends the request and then marks the model dirty, so that SetRewards reads the handbook
 * entry again. The model's Id ties this together: neighbours, request and entry all go by it.
 */
#include "features/cards/album/UIHandbookDetails.h"

#include <algorithm>

#include "features/cards/ButtonFaces.h"
#include "platform/ui/Image.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardModelComponent.h"

namespace VelmorGames {
namespace {

constexpr ReplyTip NO_GIFT[] = {{2, "UI_MSG_NO_COMPLETE"}, {3, "UI_MSG_ALREADY_PICKED"}};
constexpr int SKILL_SLOTS = 3;

// The best quality for heroes of that rank.
int HighestQuality(int heroType) {
    const auto& limit = ConfigManager::Global()->HeroUpgradeLimit;
    // Without the limits in the config HeroAtHisBest goes on with quality 0.
    if (!limit) return 0;
    return heroType == 1 ? limit->Purple : heroType == 2 ? limit->Blue : limit->Green;
}

}  // namespace

// The order of the steps matters: the quality is set before MaxLevel is read, the skills are put
// on after the level, and the properties are refreshed last, over the finished card. Null if no
// card can be made for the id.
std::shared_ptr<Card> HeroAtHisBest(int heroId) {
    const ConfigManager& config = ConfigManager::Instance();
    const std::shared_ptr<Card> card = Card::CreateFromTemplate(heroId);
    if (!card) return nullptr;
    const Template::HeroTemplateX& hero = *card->Template();
    card->SetQuality(HighestQuality(hero.Type));
    // Keeps the level at 1 or more even if the limit comes out as 0.
    card->SetLevelAndRefreshSkills(std::max(card->MaxLevel(), 1));
    // The first one is the basic attack.
    for (size_t i = 1; i < hero.Skills.size(); ++i) {
        const int skillId = hero.Skills[i].SkillId;
        const auto* const record = config.FindSkillTemplate(skillId);
        // A skill without a template or with an AbilityIndex above 3 is left out; the others are
        // put on at their highest level.
        if (record && record->AbilityIndex <= SKILL_SLOTS)
            card->EquipSkill(std::make_shared<Skill>(skillId, config.FindSKillMaxLevel(skillId), false));
    }
    card->RefreshPropertyData();
    return card;
}

// --- View model

bool UIHandbookDetailsViewModel::ShowHero(int heroId) {
    const std::shared_ptr<Card> hero = HeroAtHisBest(heroId);
    // Nothing has been changed yet, so after a failed call the page keeps its former hero and Id.
    if (!hero) return false;
    // Set before the property, because setting that can start a Refresh, which reads Id for the
    // neighbours and the reward.
    Id = heroId;
    ReactivePropertyCard.Set(hero);
    return true;
}

int UIHandbookDetailsViewModel::Neighbour(int step) const {
    const std::vector<int32_t>& order = Me::Instance()->HandbookDisplayOrder;
    const auto own = std::ranges::find(order, Id);
    // With the order 7, 9, 12 and Id 9, a step of 1 leads to place 2 and gives 12. From 12 the
    // same step leads to place 3, which is outside, and gives 0. An Id that isn't in the list
    // would count from the end, so a step of -1 would land on the last hero; that is why own is
    // tested too.
    const std::ptrdiff_t place = own - order.begin() + step;
    return own != order.end() && place >= 0 && place < std::ssize(order) ? order[static_cast<size_t>(place)]
                                                                         : 0;
}

// --- Controller

void UIHandbookDetailsController::Wire(UIHandbookDetailsViewModel& model) {
    model.PickRewardCmd.Subscribe([this](const auto* asked) { OnCollectRewards(*asked); })
        .EndWith(model.Bindings());
}

void UIHandbookDetailsController::OnCollectRewards(const UIHandbookDetailsViewModel& model) {
    // Asks for the model when the answer comes, since the screen may have closed in the meantime.
    // Both outcomes use it.
    const auto showAgain = [this](const auto&) {
        if (const auto open = Model()) open->SetDirty();
    };
    // Refused, it may have been given already, behind a lost answer.
    Ask(
        Network::NetHeroArchiveReward(model.Id), NO_GIFT,
        [showAgain](const auto& reply) {
            showAgain(reply);
            ShowPopupBonus(Item::CreateAll(reply.Items));
        },
        showAgain);
}

// --- View

void UIHandbookDetailsView::Describe(Description& d) {
    UIScreenView::Describe(d);
    m_page.Describe(d);
    VELMOR_LINKS(d, objModel, btnNextCard, btnPrevCard, btnAttr, btnCollect, objCollectReward,
                 objRewardSubTitle, textRewardNum, textRewardAvailable, textAlreadyCollected, textCollect,
                 imgReward);
}

void UIHandbookDetailsView::OnCreated() {
    UIScreenView::OnCreated();
    btnNextCard->Clicked.Subscribe([this] { NextCard(); }).ForGood();
    btnPrevCard->Clicked.Subscribe([this] { PrevCard(); }).ForGood();
    btnAttr->Clicked.Subscribe([this] { OpenAttrView(); }).ForGood();
    // Model() is asked at the click and not captured, because this subscription is made once for
    // the view and not for each binding.
    btnCollect->Clicked.Subscribe([this] { Model()->PickRewardCmd.Execute(Model()); }).ForGood();
}

void UIHandbookDetailsView::Bind() {
    UIScreenView::Bind();
    LabelTextX::SetTextKey(textRewardAvailable, "UI_HANDBOOK_TEXT_REWARD_AVAILABLE");
    LabelTextX::SetTextKey(textAlreadyCollected, "UI_HANDBOOK_TEXT_REWARD_COLLECTED");
    // The entry that SetRewards reads may appear while the page is open, so the handbook's signal
    // redraws it as well.
    RefreshOn(Model()->ReactivePropertyCard, Me::Instance()->OnNewHandBook);
}

void UIHandbookDetailsView::Refresh() {
    UIScreenView::Refresh();
    const std::shared_ptr<Card>& card = Model()->ReactivePropertyCard.Value();
    if (!card) return;
    m_page.topQualityView->SetData(*card);
    m_page.Numbers.Show(*card);
    m_page.Signs.Show(*card);
    m_page.ShowSkills(card, Object());
    // 0 stands for the end of the album, or for a hero who isn't in the order, and hides the
    // button.
    SetShown(btnPrevCard, Model()->Neighbour(-1) != 0);
    SetShown(btnNextCard, Model()->Neighbour(1) != 0);
    SetRewards();
}

void UIHandbookDetailsView::SetRewards() {
    // Without an entry the button is shown but can't be used. With false it can collect. With true
    // the text about the collected reward takes the place of objCollectReward.
    const bool* const entry = Me::Instance()->HandBookList().Find(Model()->Id);
    const bool isCollected = entry && *entry;
    SetShown(textAlreadyCollected, isCollected);
    objCollectReward->SetActive(!isCollected);
    objRewardSubTitle->SetActive(entry != nullptr);
    SetUsable(*btnCollect, entry != nullptr, "UI_WHY_NOT_MET");
    LabelTextX::SetTextKey(textCollect,
                           entry ? "UI_HANDBOOK_BUTTON_TEXT_COLLECT" : "UI_HANDBOOK_TEXT_NOT_ACQUIRED");
    const auto& rewards = ConfigManager::Global()->HeroArchiveRewards;
    // Only the first reward of the config is shown. With none, the picture and the number stay as
    // they are.
    if (rewards.empty()) return;
    if (const auto* const item = ConfigManager::Instance().FindItemTemplate(rewards.front().Id))
        ShowTexture(imgReward, item->ItemIcon);
    LabelTextX::SetNumber(textRewardNum, rewards.front().Num);
}

void UIHandbookDetailsView::OpenAttrView() {
    if (const std::shared_ptr<Card>& card = Model()->ReactivePropertyCard.Value()) m_page.OpenHelpView(*card);
}

// --- The hero on his stand

void UIHandbookDetailsView::SetModelVisible(bool isVisible) {
    objModel->SetVisiable(isVisible);
}
void UIHandbookDetailsView::DoOnscreen() {
    UIScreenView::DoOnscreen();
    objModel->Resorting();
}
void UIHandbookDetailsView::OnGetToForeground() {
    UIScreenView::OnGetToForeground();
    // The counterpart of OnGetToBackground; without it the model would stay hidden when the player
    // comes back.
    SetModelVisible(true);
}
void UIHandbookDetailsView::OnGetToBackground() {
    UIScreenView::OnGetToBackground();
    SetModelVisible(false);
}

}  // namespace VelmorGames
