/*
 * Lists the player's heroes, trains the chosen one and hands out the gains of the time away. The
 * controller writes to the view model and the view redraws from it: a filter click sets
 * ProfessionProperty, ListHeroes then rebuilds the list and picks a hero through Choose, and
 * ChosenProperty makes the view refresh. Clicks on the two buttons go the other way, as commands.
 * Training runs from AskToTrain over a popup to Train, and a card that changes in the player model
 * reaches both controller and view through OnCardChanged.
 */
#include "app/lobby/UIHeroHall.h"

#include <algorithm>

#include "framework/kernel/GameDefines.h"
#include "framework/services/LanguageManager.h"
#include "framework/services/TimerUtil.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "session/requests/BattleRequests.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Screens.h"
#include "ui/popups/UIPopupConfirm.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardIconComponent.h"
#include "ui/widgets/UICardList.h"
#include "ui/widgets/UIFilterControl.h"

namespace VelmorGames {
namespace {

constexpr size_t GAINS_SHOWN = 4;
constexpr float SECONDS_BETWEEN_LOOKS = 60;
constexpr ReplyTip REFUSED[] = {{ReplyTip::ANY, "UI_HALL_REFUSED"}};

// Gives the reason why training is refused as a text, or an empty one for None, which blanks the
// hint in ShowChosen. The switch has no default, so a compiler can warn when a Refusal is added
// without its text.
std::string HintFor(const HeroTraining& training) {
    using Refusal = HeroTraining::Refusal;
    switch (training.Reason) {
        case Refusal::None:
            return "";
        case Refusal::Linked:
            return LanguageManager::GetText("UI_SPIRITUALLINK_MSG_UNUPGRADE");
        case Refusal::HighestLevel:
            return LanguageManager::GetText("UI_HALL_HIGHEST_LEVEL");
        case Refusal::QualityTooLow:
            return LanguageManager::GetText("UI_CARD_MSG_UPGRADE_LEVEL_LIMIT");
        case Refusal::TeamTooLow:
            return LanguageManager::GetText("UI_SPIRITUALLINK_MSG_TEAM_LEVEL_LIMITED", training.TeamLevel);
        case Refusal::TooFewMaterials:
            return LanguageManager::GetText("UI_MSG_NOT_ENOUGH");
    }
    return "";
}

// "240 Coins", and in the next line "160 Hero experience"
std::string TextOf(const std::vector<HeroTraining::Price>& prices) {
    std::string text;
    for (const HeroTraining::Price& price : prices) {
        if (!text.empty()) text += "\n";
        text += Format("{0:N0} {1}", price.Count, PackItem(price.ItemId, price.Count, -1).Name());
    }
    return text;
}

}  // namespace

// --- View model

void UIHeroHallViewModel::Choose(const Hero& hero) {
    // The former hero is unmarked before the new one is marked; in the other order, choosing the
    // same hero twice would leave it unmarked. The property is set last, so the flags are right
    // when its listeners run.
    if (const Hero& former = ChosenProperty.Value()) former->IsSelectedProperty.Set(false);
    if (hero) hero->IsSelectedProperty.Set(true);
    ChosenProperty.Set(hero);
}

// --- Controller

void UIHeroHallController::Wire(UIHeroHallViewModel& model) {
    const auto listHeroes = [this](const auto&...) { ListHeroes(); };
    model.ProfessionProperty.Subscribe(listHeroes).EndWith(model.Bindings());
    WhenReconnected(model, listHeroes);
    Me::Instance()
        ->OnCardChanged.Subscribe([this](const auto& old, const auto& card) { OnCardChanged(old, card); })
        .EndWith(model.Bindings());
    model.TrainCmd.Subscribe([this] { AskToTrain(); }).EndWith(model.Bindings());
    model.CollectCmd.Subscribe([this] { Collect(); }).EndWith(model.Bindings());
    Poll(model, SECONDS_BETWEEN_LOOKS, Network::PlayerHangUpDrop(), [&model](const auto& reply) {
        // Set before the gains, because the refresh that they bring reads it in ShowGains to tell
        // an empty answer from none yet.
        model.AreGainsKnown = true;
        model.GainsProperty.SetAndNotify(Item::CreateAll(reply.Items));
    });
}

void UIHeroHallController::ListHeroes() {
    UIHeroHallViewModel& model = *Model();
    // The view models are made anew below, so the chosen hero is carried over by its id and not by
    // its pointer. Zero stands for no choice.
    const int chosen = model.ChosenProperty.Value() ? model.ChosenProperty.Value()->CardLocalId : 0;
    const CardFilter filter{.m_profession = model.ProfessionProperty.Value()};
    UIHeroHallViewModel::Hero next;
    std::vector<UIHeroHallViewModel::Hero> heroes;
    for (const std::shared_ptr<Card>& card : Me::Instance()->GetDescendCardListByLevel()) {
        const auto hero = std::make_shared<UICardItemViewModel>(card);
        if (!filter.Matches(*hero)) continue;
        if (card->LocalId == chosen) next = hero;
        heroes.push_back(hero);
    }
    // If the filter has dropped the chosen hero, the first in the list takes over. With no heroes
    // at all, next stays null and Choose clears the choice.
    if (!next && !heroes.empty()) next = heroes.front();
    model.Choose(next);
    model.Heroes.Clear();
    model.Heroes.AddRange(heroes);
}

void UIHeroHallController::OnCardChanged(const std::shared_ptr<Card>& old,
                                         const std::shared_ptr<Card>& card) {
    // With a null on either side there is no pair to exchange, as when a card is added or removed,
    // so the whole list is made anew.
    if (!old || !card) return ListHeroes();
    UIHeroHallViewModel& model = *Model();
    const auto& heroes = model.Heroes.Items();
    const auto it = std::ranges::find(heroes, card->LocalId, &UICardItemViewModel::CardLocalId);
    if (it == heroes.end()) return;
    // It keeps its place until the list is made anew: nothing jumps away under the player's finger.
    const auto hero = std::make_shared<UICardItemViewModel>(card);
    // Compared while the old view model is still in the list; the next line replaces it. Without
    // Choose after that, ChosenProperty would go on holding the old one.
    const bool isChosen = *it == model.ChosenProperty.Value();
    model.Heroes.Set(static_cast<int>(it - heroes.begin()), hero);
    if (isChosen) model.Choose(hero);
}

void UIHeroHallController::Collect() {
    Ask(Network::PlayerHangUpDropPick(), REFUSED, [this](const auto& reply) {
        const std::vector<std::shared_ptr<Item>> gains = Item::CreateAll(reply.Items);
        // The hall may have been closed before the reply came; the gains are shown all the same.
        if (const auto model = Model()) model->GainsProperty.Set({});
        gains.empty() ? ShowPrompt("UI_HALL_NO_GAINS") : ShowPopupBonus(gains);
    });
}

void UIHeroHallController::AskToTrain() {
    const UIHeroHallViewModel::Hero& hero = Model()->ChosenProperty.Value();
    if (!hero) return;
    const HeroTraining training = NextTraining(*hero->Card, *Me::Instance());
    if (!training.IsPossible()) return ShowTip(HintFor(training));

    // The answer works on copies of id and level: while the popup is open, OnCardChanged may put
    // another view model in the hero's place. The level is the one named in the title, so the
    // request asks for what the player agreed to.
    AskPopup<UIPopupConfirmViewModel>(
        [&](UIPopupConfirmViewModel& popup) {
            popup.Title = LanguageManager::GetText("UI_HALL_TRAIN_TITLE", hero->Card->Name(), training.Level);
            popup.StrContentText = TextOf(training.Prices);
            popup.ConfirmTextKey = "UI_HALL_TRAIN";
        },
        [localId = hero->CardLocalId, level = training.Level](DialogResult result) {
            if (result == DialogResult::OK) Train(localId, level);
        });
}

void UIHeroHallController::Train(int localId, int level) {
    Ask(Network::CardIntensify().SetLocalId(localId).SetLevel(level), REFUSED, [localId](const auto&) {
        // Looked up only now, as the card may be gone by the time of the reply; then there is no
        // prompt.
        const std::shared_ptr<Card> card = Me::Instance()->GetCardByLocalId(localId);
        if (card) ShowPrompt("UI_HALL_TRAINED", card->Name(), card->Level());
    });
}

// --- View

void UIHeroHallView::Describe(Description& d) {
    UIScreenView::Describe(d);
    d.Link("imgPlayer", imgPlayer)
        .Link("textPlayerName", textPlayerName)
        .Link("textPlayerLevel", textPlayerLevel)
        .Link("textPlayerPower", textPlayerPower)
        .Link("textAway", textAway)
        .Link("textTimeAway", textTimeAway)
        .Link("textNoGains", textNoGains)
        .Link("gainBox", gainBox)
        .Template("gain", gain)
        .Link("btnCollect", btnCollect)
        .Link("filter", filter)
        .Link("heroes", heroes)
        .Link("chosenBox", chosenBox)
        .Link("chosenCard", chosenCard)
        .Link("textHeroName", textHeroName)
        .Link("textHeroLevel", textHeroLevel)
        .Link("textHint", textHint)
        .Link("priceBox", priceBox)
        .Template("price", price)
        .Link("btnTrain", btnTrain)
        .Handler("OnTrainClick", &UIHeroHallView::OnTrainClick)
        .Handler("OnCollectClick", &UIHeroHallView::OnCollectClick);
}

void UIHeroHallView::Bind() {
    UIScreenView::Bind();
    LabelTextX::SetTextKey(textAway, "UI_HALL_AWAY");
    LabelTextX::SetTextKey(textNoGains, "UI_HALL_NO_GAINS");
    btnCollect->SetText(LanguageManager::GetText("BUTTON_GET"));
    btnTrain->SetText(LanguageManager::GetText("UI_HALL_TRAIN"));

    UIHeroHallViewModel& model = *Model();
    heroes->OnItemClicked = [this](UICardIconComponent& icon) { Model()->Choose(icon.GetCardModel()); };
    heroes->Bind(model.Heroes);
    filter->FilterCallback = [this](bool, int id) { Model()->ProfessionProperty.Set(id); };
    filter->SetFilterProfession(model.ProfessionProperty.Value());

    const Me& me = *Me::Instance();
    // Amounts of resources are among the triggers because ShowChosen weighs what is owned against
    // the prices: more gold can enable the training button.
    RefreshOn(model.ChosenProperty, model.GainsProperty, me.OnCardChanged, me.PlayerInfo->OnLevelChanged,
              me.PlayerInfo->OnGoldChanged, me.PlayerInfo->OnHeroExpChanged,
              me.PlayerInfo->OnMagicCrystalChanged);
    Every(this, 1, [this] { ShowTimeAway(); }).EndWith(Bindings());
}

void UIHeroHallView::Refresh() {
    UIScreenView::Refresh();
    const Me& me = *Me::Instance();
    ShowTexture(imgPlayer, me.HeadIcon());
    LabelTextX::SetPlayerText(textPlayerName, me.RoleName);
    LabelTextX::SetNumber(textPlayerLevel, me.Level());
    LabelTextX::SetTextKey(textPlayerPower, "UI_HALL_POWER", LabelTextX::Format(me.GetPlayerPower()));
    ShowGains();
    ShowTimeAway();
    ShowChosen();
}

void UIHeroHallView::ShowGains() {
    // A copy, as the list is cut below: of six gains the first four get tiles, while the property
    // keeps all six.
    std::vector<std::shared_ptr<Item>> gains = Model()->GainsProperty.Value();
    textNoGains->Object()->SetActive(gains.empty() && Model()->AreGainsKnown);
    btnCollect->SetStyle(gains.empty() ? "button.secondary" : "button.primary");
    if (gains.size() > GAINS_SHOWN) gains.resize(GAINS_SHOWN);
    m_gains.Fill(gain, gainBox, gains, [](ItemView& tile, const auto& item) { tile.ShowItem(item); });
}

void UIHeroHallView::ShowTimeAway() {
    // RemainingTime is given the time passed since the start here, not a time left.
    const int64_t time = TimerUtil::CurDateTimeUnix() - Me::Instance()->HangUpStartTime();
    LabelTextX::SetTextValue(textTimeAway, LabelTextX::RemainingTime(time));
}

void UIHeroHallView::ShowChosen() {
    const UIHeroHallViewModel::Hero& hero = Model()->ChosenProperty.Value();
    chosenBox->SetActive(hero != nullptr);
    if (!hero) return;
    const Me& me = *Me::Instance();
    // One result feeds the hint, the prices and the button, so they agree. AskToTrain works it out
    // again when the click comes, as things may have changed.
    const HeroTraining training = NextTraining(*hero->Card, me);
    chosenCard->SetData(hero->Card);
    LabelTextX::SetTextValue(textHeroName, hero->Card->Name());
    LabelTextX::SetTextKey(textHeroLevel, "UI_HALL_HERO_NUMBERS", hero->Card->ELevel(), hero->Power);
    LabelTextX::SetTextValue(textHint, HintFor(training));
    m_prices.Fill(price, priceBox, training.Prices, [&me](ItemView& tile, const HeroTraining::Price& needed) {
        const auto item = std::make_shared<PackItem>(needed.ItemId, needed.Count, -1);
        const int64_t owned = me.GetItemCount(needed.ItemId);
        // With 160 needed and 90 owned, the tile is given the 90 too; from 160 owned on, it gets
        // the price alone.
        owned < needed.Count ? tile.SetRequired(item, static_cast<int>(owned)) : tile.SetData(item);
    });
    btnTrain->SetInteractable(training.IsPossible());
}

}  // namespace VelmorGames
