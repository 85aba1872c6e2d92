/*
 * Lets the player choose a hero and his helpers, sends the advance, and brings the list up to date
 * afterwards. The view model keeps the choice in AdvancedCardProperty and Places, and each change
 * of it ends in RefreshMaterialCardStatus and ChosenCmd, or in Clear. Reload takes the heroes from
 * Me again and drops a choice that no longer holds. The controller checks the choice once more
 * before it sends, and runs UpdateCmd when the new state is in place.
 */
#include "features/cards/advance/UICardAdvanced.h"

#include <algorithm>
#include <tuple>

#include "features/cards/advance/UIPopupCardAutoAdvanced.h"
#include "session/model/Me.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Screens.h"

namespace VelmorGames {
namespace {

Cards CardsOf(const std::vector<UICardAdvancedViewModel::Hero>& heroes) {
    Cards cards;
    for (const auto& hero : heroes)
        cards.push_back(hero->Card);
    return cards;
}

}  // namespace

// --- Choosing

bool UICardAdvancedViewModel::ChooseHero(const Hero& hero) {
    Places.clear();
    for (const CardMaterial& rule : HelperPlaces(*hero->Card))
        Places.push_back({rule, nullptr});
    // He can't advance: no flag has been touched and ChosenCmd is not run.
    if (Places.empty()) return false;
    // Set here because RefreshMaterialCardStatus passes over the hero who advances.
    hero->IsMaterialProperty.Set(false);
    hero->IsSelectedProperty.Set(true);
    AdvancedCardProperty.Set(hero);
    RefreshMaterialCardStatus();
    ChosenCmd.Execute();
    return true;
}

void UICardAdvancedViewModel::AddHelper(const Hero& hero) {
    const auto free = std::ranges::find(Places, nullptr, &Place::Helper);
    // Only the first empty place is tried, the same one by which the list is marked. A hero who
    // would fit a later place is refused until it is that one's turn.
    if (free == Places.end() || !free->Rule.Fits(*AdvancedCardProperty.Value()->Card, *hero->Card)) return;
    free->Helper = hero;
    hero->IsSelectedProperty.Set(true);
    RefreshMaterialCardStatus();
    ChosenCmd.Execute();
}

void UICardAdvancedViewModel::Release(const Hero& helper) {
    const auto place = std::ranges::find(Places, helper, &Place::Helper);
    // An empty place holds null, so a null `helper` would match it; the first test stops that.
    // After a release from the middle of three filled places, that one is the next to be filled.
    if (!helper || place == Places.end()) return;
    place->Helper = nullptr;
    helper->IsSelectedProperty.Set(false);
    RefreshMaterialCardStatus();
    ChosenCmd.Execute();
}

void UICardAdvancedViewModel::Clear() {
    Places.clear();
    AdvancedCardProperty.Set(nullptr);
    for (const Hero& hero : AllCardItmes) {
        for (auto* const flag : {&hero->IsSelectedProperty, &hero->IsMaterialProperty, &hero->IsLockProperty,
                                 &hero->PlayEffectProperty})
            flag->Set(false);
    }
    // Run last, so whoever listens finds no hero, no places and no flags.
    ChosenCmd.Execute();
}

bool UICardAdvancedViewModel::HasAllHelpers() const {
    // Without a chosen hero there are no places, and that must not count as complete.
    return !Places.empty() && std::ranges::find(Places, nullptr, &Place::Helper) == Places.end();
}

std::vector<int32_t> UICardAdvancedViewModel::HelperIds() const {
    std::vector<int32_t> ids;
    for (const Place& place : Places)
        if (place.Helper) ids.push_back(place.Helper->CardLocalId);
    return ids;
}

// The first empty place says who can be tapped.
void UICardAdvancedViewModel::RefreshMaterialCardStatus() const {
    const Hero& main = AdvancedCardProperty.Value();
    if (!main) return;
    const auto next = std::ranges::find(Places, nullptr, &Place::Helper);
    for (const Hero& hero : AllCardItmes) {
        if (hero == main) continue;
        const bool isChosen = hero->IsSelectedProperty.Value();
        const bool fits = next != Places.end() && next->Rule.Fits(*main->Card, *hero->Card);
        hero->IsMaterialProperty.Set(true);
        // Chosen helpers stay unlocked, because a locked cell passes on no click. When all places
        // are filled `next` is the end, nobody fits, and everybody else is locked.
        hero->IsLockProperty.Set(!fits && !isChosen);
        hero->PlayEffectProperty.Set(fits && !isChosen);
    }
}

// --- The list

UICardAdvancedViewModel::Hero UICardAdvancedViewModel::Find(int localId) const {
    const auto it = std::ranges::find(AllCardItmes, localId, &UICardItemViewModel::CardLocalId);
    return it == AllCardItmes.end() ? nullptr : *it;
}

void UICardAdvancedViewModel::Reload() {
    constexpr int32_t COMMON = 2;
    std::vector<Hero> heroes;
    for (const std::shared_ptr<Card>& card : Me::Instance()->CardList()) {
        if (card->Quality() <= COMMON) continue;
        // The former view model is used again, so its flags stay and the pointers in Places and
        // AdvancedCardProperty still match. Find searches the old list, which therefore must not
        // be replaced before this loop is done.
        const Hero known = Find(card->LocalId);
        if (known) known->RefreshCard(card);
        heroes.push_back(known ? known : std::make_shared<UICardItemViewModel>(card));
    }
    const auto isThere = [&](const Hero& hero) { return std::ranges::find(heroes, hero) != heroes.end(); };
    // Whoever was chosen may have advanced or gone.
    const Hero& main = AdvancedCardProperty.Value();
    std::vector<CardMaterial> rules;
    for (const Place& place : Places)
        rules.push_back(place.Rule);
    // The choice survives if the hero is still there, asks for the same places, and each chosen
    // helper is there and fits. After an advance his next quality may ask for other helpers; the
    // rules then differ and the choice is cleared.
    const bool isSame =
        !main || (isThere(main) && HelperPlaces(*main->Card) == rules &&
                  std::ranges::all_of(Places, [&](const Place& place) {
                      return !place.Helper ||
                             (isThere(place.Helper) && place.Rule.Fits(*main->Card, *place.Helper->Card));
                  }));
    // Replaced before Clear, which resets the flags of the heroes in AllCardItmes.
    AllCardItmes = std::move(heroes);
    if (!isSame) Clear();
    RefreshHotPoint();
    List(m_filter);
    // Comes after the list is replaced, so that heroes with a new view model also get their marks.
    RefreshMaterialCardStatus();

    bool isSmart = false;
    // Takes the whole card list, including the heroes of quality 2 and below who were left out
    // above.
    AutoCardItems =
        FindAdvances({Me::Instance()->CardList().begin(), Me::Instance()->CardList().end()}, isSmart);
    HasSmartAdvanced.SetAndNotify(isSmart);
}

void UICardAdvancedViewModel::List(const CardFilter& filter) {
    // Remembered so that Reload can list the heroes by the same filter again.
    m_filter = filter;
    std::ranges::stable_sort(AllCardItmes, {}, [](const Hero& hero) {
        // False sorts before true, so heroes of the highest quality come last; the minus puts the
        // strongest first. Powers of 900 and 500 give -900 and -500, in that order, and a hero at
        // the top with 2000 still follows both.
        return std::pair(hero->Card->QualityIsMax(), -hero->Power);
    });
    std::vector<Hero> shown;
    std::ranges::copy_if(AllCardItmes, std::back_inserter(shown),
                         [&](const Hero& hero) { return filter.Matches(*hero); });
    CardItemCollection.Clear();
    CardItemCollection.AddRange(shown);
}

void UICardAdvancedViewModel::RefreshHotPoint() const {
    const Cards cards = CardsOf(AllCardItmes);
    for (const Hero& hero : AllCardItmes)
        hero->SetShowNewNotice(CouldAdvance(*hero->Card, cards));
}

// --- Controller

void UICardAdvancedController::Wire(UICardAdvancedViewModel& model) {
    // Filled before the commands are connected, so they find the heroes and suggestions ready.
    model.Reload();
    model.CardAdvancedCmd.Subscribe([this] { Advanced(); }).EndWith(model.Bindings());
    model.AutoAdvancedCmd.Subscribe([this] { OnAutoAdvancedCmd(); }).EndWith(model.Bindings());
    WhenReconnected(model, [&model] { model.Reload(); });
}

// What came back is told, also when the player has left before.
void UICardAdvancedController::DisposingViewModel(ViewModel& viewModel) {
    if (auto* const model = dynamic_cast<UICardAdvancedViewModel*>(&viewModel);
        model && !model->Gains.empty())
        ShowPopupBonus(std::exchange(model->Gains, {}));
    UIScreenControllerOf::DisposingViewModel(viewModel);
}

void UICardAdvancedController::Advanced() {
    const std::shared_ptr<UICardAdvancedViewModel> model = Model();
    const UICardAdvancedViewModel::Hero hero = model->AdvancedCardProperty.Value();
    if (!hero || !model->HasAllHelpers()) return;
    Cards helpers;
    const std::vector<int32_t> ids = model->HelperIds();
    // The heroes are looked up by id in Me again, since the view models may still hold some who
    // are gone by now.
    for (const int32_t id : ids)
        if (const std::shared_ptr<Card> helper = Me::Instance()->GetCardByLocalId(id))
            helpers.push_back(helper);
    if (helpers.size() < ids.size() || !Me::Instance()->GetCardByLocalId(hero->CardLocalId))
        return model->Reload();  // somebody has gone meanwhile

    // Ids are captured by value: the answer to the question comes later, when the choice on the
    // screen may be another.
    const auto send = [this, localId = hero->CardLocalId, ids] { NetAdvanced(localId, ids); };
    const char* const question = AdvanceQuestion(*hero->Card, helpers);
    question ? AskConfirm(question, send).EndWith(model->Bindings()) : send();
}

void UICardAdvancedController::NetAdvanced(int localId, const std::vector<int32_t>& helpers) {
    Ask(Network::NetCardAdvanced(localId, helpers), NOT_ADVANCED, [this](const auto& reply) {
        std::vector<std::shared_ptr<Item>> gains = GainsOfAdvance(reply.Changes);
        const std::shared_ptr<UICardAdvancedViewModel> model = Model();
        // The reply can come after the screen is gone, and then the gains are shown at once.
        // Otherwise they wait in Gains, where DisposingViewModel finds them if nobody has taken
        // them before.
        if (!model) return ShowPopupBonus(gains);
        model->Gains = std::move(gains);
        // The choice has been used up, so it is cleared before Reload rebuilds the list; UpdateCmd
        // comes last, when both are done.
        model->Clear();
        model->Reload();
        model->UpdateCmd.Execute();
    });
}

void UICardAdvancedController::OnAutoAdvancedCmd() {
    AskPopup<UIPopupCardAutoAdvancedViewModel>(
        [this](UIPopupCardAutoAdvancedViewModel& popup) {
            popup.IsSmartAdvanced = Model()->HasSmartAdvanced.Value();
            popup.Items = Model()->AutoCardItems;
        },
        [this](DialogResult result) {
            const std::shared_ptr<UICardAdvancedViewModel> model = Model();
            // The model is fetched again because it may have gone while the popup was open. Any
            // other result than OK leaves the list as it is.
            if (result != DialogResult::OK || !model) return;
            model->Reload();
            model->UpdateCmd.Execute();
        })
        .EndWith(Model()->Bindings());
}

}  // namespace VelmorGames
