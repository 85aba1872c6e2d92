/*
 * Runs the screen where heroes are reset, retired or sent back, three modes that share one list
 * and one choice of local ids. A tap changes HeroIndexes and marks the view stale; Refresh then
 * drops ids that no longer qualify, redraws each mode and fills the list. The buttons reach the
 * controller as commands, which asks the player first, sends the request and shows what came back.
 * OnDone then empties the choice and runs DataReloadCmd, on which the view starts its list anew.
 */
#include "features/cards/retreat/UIHeroRetreat.h"

#include <algorithm>

#include "features/cards/ButtonFaces.h"
#include "features/cards/Returned.h"
#include "features/cards/items/ItemPopups.h"
#include "framework/kernel/GameDefines.h"
#include "platform/ui/Image.h"
#include "platform/ui/RecyclingList.h"
#include "platform/ui/Toggle.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

using ShowType = UIHeroRetreatViewModel::ShowTypeEnum;

constexpr ReplyTip NOT_RESET[] = {{2, "TEXT_CRYSTAL_LESS"}};
constexpr ReplyTip NOT_RETURNED[] = {{2, "TEXT_CRYSTAL_LESS"},
                                     {3, "UI_HERO_RETREAT_MSG_QUALITY_MAX"},
                                     {4, "UI_HERO_RETREAT_MSG_QUALITY_LESS"}};

// By the kind of help: title and text.
constexpr struct {
    int m_kind, m_title, m_text;
} HELP[] = {{1, 101000165, 101000166}, {2, 101000169, 101000170}, {3, 101000167, 101000168}};

}  // namespace

// --- View model

Cards UIHeroRetreatViewModel::Choosable() const {
    Cards heroes = Me::Instance()->GetDescendCardListByRealLevel();
    // Retreat compares copies of the same hero, so it needs the whole list at once; the other
    // modes judge each card by itself.
    if (Type == ShowType::Retreat) return RetreatCandidates(heroes);
    std::erase_if(heroes, [this](const auto& card) {
        return Type == ShowType::Reset ? !CanReset(*card) : !CanRetire(*card, KeptHeroes);
    });
    return heroes;
}
Cards UIHeroRetreatViewModel::ListHeroes() const {
    // The filter is applied after the rules of the mode, so that Refresh can tell a mode without
    // heroes from a filter that hides them. A card without a template is left out.
    Cards heroes = Choosable();
    std::erase_if(heroes, [this](const auto& card) {
        const auto* const hero = card->Template();
        return !hero || !ListFilter.Matches(hero->Elemental, hero->Profession);
    });
    return heroes;
}

bool UIHeroRetreatViewModel::IsRetreatOpen() const {
    // Asks the rules directly, as Choosable answers for the current mode only and this is needed
    // in every mode.
    return !RetreatCandidates(Me::Instance()->GetDescendCardListByRealLevel()).empty();
}

bool UIHeroRetreatViewModel::IsChosen(int localId) const {
    return std::ranges::count(HeroIndexes, localId) > 0;
}
void UIHeroRetreatViewModel::Choose(int localId) {
    // Outside Retire a new choice replaces the old one, so the list holds one id at most, and
    // TempCard may take the first.
    if (Type != ShowType::Retire) HeroIndexes.clear();
    // Keeps each id single. Filling relies on this, as it offers heroes who may already be chosen.
    if (!IsChosen(localId)) HeroIndexes.push_back(localId);
}
// The one hero of Reset or Retreat. Null when nobody is chosen, and in Retire, where there may be
// several.
std::shared_ptr<Card> UIHeroRetreatViewModel::TempCard() const {
    return Type == ShowType::Retire || HeroIndexes.empty()
               ? nullptr
               : Me::Instance()->GetCardByLocalId(HeroIndexes.front());
}

// --- Controller

void UIHeroRetreatController::Wire(UIHeroRetreatViewModel& model) {
    const Me& me = *Me::Instance();
    const Cards heroes = me.GetDescendCardListByRealLevel();
    for (const auto& card : heroes) {
        // Keeps the first of the list from retiring, as many as the link needs. They are noted
        // once, when the model is wired, and not again after each request.
        if (std::ssize(model.KeptHeroes) < GameDefines::MIND_LINK_ORIGIN_HEROES_COUNT)
            model.KeptHeroes.push_back(card->LocalId);
    }
    model.HeroResetCmd.Subscribe([this] { OnResetHero(); }).EndWith(model.Bindings());
    model.HeroRetireCmd.Subscribe([this] { OnDecomposeHero(); }).EndWith(model.Bindings());
    model.HeroRetreatCmd.Subscribe([this] { OnRetreatHero(); }).EndWith(model.Bindings());
    model.HeroRetireAutoCmd.Subscribe([this](bool isOpen) { OnDecomposeHeroAuto(isOpen); })
        .EndWith(model.Bindings());
    model.HelpCmd
        .Subscribe([](int kind) {
            // An unknown kind opens nothing.
            for (const auto& help : HELP)
                if (help.m_kind == kind) ShowPopupHelp(help.m_title, help.m_text);
        })
        .EndWith(model.Bindings());
}

void UIHeroRetreatController::AskToGoBack(int price, std::function<void(int localId)> send) {
    const std::shared_ptr<Card> card = Model()->TempCard();
    if (!card) return;
    // The id is captured by value, so the hero who was chosen at the click is the one sent, even
    // if the choice changes while the question is open.
    AskToPay(
        price, "UI_HERO_RETREAT_MSG_RESET_COST", [price, send = std::move(send), localId = card->LocalId] {
            // The balance is read after the player agrees and not before, so it counts what he has
            // at that moment.
            Me::Instance()->PlayerInfo->Crystal() < price ? ShowPrompt(HintSign::Gems, "TEXT_CRYSTAL_LESS")
                                                          : send(localId);
        });
}

void UIHeroRetreatController::OnResetHero() {
    const auto& cost = ConfigManager::Global()->HeroBackCost;
    // Fixed at the click, like the hero, so that the request and the display of the gains agree
    // even if the toggle is moved meanwhile.
    const bool isEquipBack = Model()->IsEquipBack;
    // Without a cost record the price is 0, and the balance check then lets it through.
    AskToGoBack(cost ? cost->Reset : 0, [this, isEquipBack](int localId) {
        Ask(Network::HeroReset().SetHeroIndex(localId).SetEquipBack(isEquipBack), NOT_RESET,
            [this, isEquipBack](const auto& reply) {
                ShowReturned(Item::CreateAll(reply.Changes), isEquipBack);
                OnDone();
            });
    });
}

void UIHeroRetreatController::OnRetreatHero() {
    const auto& cost = ConfigManager::Global()->HeroBackCost;
    AskToGoBack(cost ? cost->Rollback : 0, [this](int localId) {
        Ask(Network::HeroRollback().SetHeroIndex(localId), NOT_RETURNED, [this](const auto& reply) {
            ShowReturned(Item::CreateAll(reply.Changes), false);
            OnDone();
        });
    });
}

void UIHeroRetreatController::OnDecomposeHero() {
    // A copy, as HeroIndexes may change or be emptied before the popup is answered.
    const std::vector<int> heroes = Model()->HeroIndexes;
    Cards leaving;
    for (const int localId : heroes)
        if (const std::shared_ptr<Card> card = Me::Instance()->GetCardByLocalId(localId))
            leaving.push_back(card);
    // Nobody chosen, or none of them still there: no popup and no request.
    if (leaving.empty()) return;
    AskPopup<UIPopupItemsInfoViewModel>(
        [&](UIPopupItemsInfoViewModel& popup) {
            popup.Title = "UI_HERO_RETREAT_TITLE_DEPORTATION_RETURN";
            popup.Message = "UI_HERO_RETREAT_MSG_DEPORTATION_RETURN";
            // Worked out from the tables before anything is sent; what the reply brings is shown
            // separately afterwards.
            popup.Items = RetireRewards(leaving);
        },
        [this, heroes](DialogResult result) {
            if (result != DialogResult::OK) return;
            Ask(Network::HeroDecompose().SetHeroIndexs(heroes), {}, [this](const auto& reply) {
                ShowReturned(Item::CreateAll(reply.Changes), false);
                OnDone();
            });
        });
}

void UIHeroRetreatController::OnDone() {
    // The screen may be gone by the time the reply comes, and then there is no choice to clear.
    const auto model = Model();
    if (!model) return;
    model->HeroIndexes.clear();
    model->DataReloadCmd.Execute();
}

void UIHeroRetreatController::OnDecomposeHeroAuto(bool isOpen) {
    // The toggle has already moved by the player's tap. Marking the model dirty leads to a
    // Refresh, which sets it from AutoDecompose again, so that it shows the stored state.
    const auto showAgain = [this](const auto&) {
        if (const auto model = Model()) model->SetDirty();
    };
    Ask(Network::HeroDecomposeAuto().SetOpen(isOpen), {}, nullptr, showAgain);
}

// --- A hero

void UIHeroRetreatHeroItemView::Describe(Description& d) {
    d.Link("itemCardView", itemCardView);
}

void UIHeroRetreatHeroItemView::OnCreated() {
    // Reads OnItemClick at the tap and not here, so the handler may be set or replaced after
    // creation, as the list does whenever it fills a cell. An empty tile passes nothing on.
    itemCardView->OnItemClickedAsView = [this](UICardItemView& tapped) {
        if (OnItemClick && tapped.ShownCard()) OnItemClick(tapped.ShownCard());
    };
}

// Null hides the card and leaves the slot empty. The selection mark is set in either case, so a
// reused tile doesn't keep that of its former hero.
void UIHeroRetreatHeroItemView::SetData(const std::shared_ptr<Card>& card, bool isSelected) {
    itemCardView->Object()->SetActive(card != nullptr);
    if (card) itemCardView->SetBaseData(card, false);
    SetSelected(isSelected);
}

void UIHeroRetreatHeroItemView::SetSelected(bool isSelected) {
    itemCardView->SetSelected(isSelected);
}

// --- View

// The parts of each mode bear its name.
#define DESCRIBE_MODE(mode, name)                 \
    d.Link("tgl" name, mode.m_tab)                \
        .Link("objView" name, mode.m_view)        \
        .Link("objView" name "List", mode.m_list) \
        .Link("btn" name, mode.m_button)          \
        .Link("img" name "Active", mode.m_on)     \
        .Link("img" name "DeActive", mode.m_off)  \
        .Link("text" name, mode.m_word)
// Only Reset and Retreat have these parts. Retire shows its heroes in slots, so its m_heroRoot
// stays unlinked, and ShowMode takes that as the sign to stop early.
#define DESCRIBE_CHOSEN_HERO(mode, name)                  \
    d.Link("obj" name "HeroRoot", mode.m_heroRoot)        \
        .Link("trans" name "GivesRoot", mode.m_givesRoot) \
        .Link("hint" name, mode.m_hint)                   \
        .Link("text" name "Cost", mode.m_cost)

void UIHeroRetreatView::Describe(Description& d) {
    UIScreenView::Describe(d);
    // The names are joined from the mode's word, as in tglReset or btnRetire, so the template has
    // to keep to this pattern.
    DESCRIBE_MODE(m_reset, "Reset");
    DESCRIBE_MODE(m_retire, "Retire");
    DESCRIBE_MODE(m_retreat, "Retreat");
    DESCRIBE_CHOSEN_HERO(m_reset, "Reset");
    DESCRIBE_CHOSEN_HERO(m_retreat, "Retreat");
    VELMOR_LINKS(d, objSpeaker, textSpeak, btnRetreatHelp, tglAutomaticRetire, list, objEmpty, textEmpty);
    VELMOR_HANDLERS(d, OnToggleReset, OnToggleRetire, OnToggleRetreat, OnToggleRetreatHelp, OnResetClick,
                    OnRetireClick, OnRetreatClick, OnRetireFilling, OnToggleResetEquipBack,
                    OnToggleAutomaticRetire, ShowHelp);
    d.Template("objRewardItem", objRewardItem).Template("objHero", objHero);
    d.Field("textDisableColor", textDisableColor).Field("retireSlots", retireSlots);
}

void UIHeroRetreatView::Bind() {
    UIScreenView::Bind();
    UIHeroRetreatViewModel& model = *Model();
    const auto& cost = ConfigManager::Global()->HeroBackCost;
    LabelTextX::SetTextKey(m_reset.m_cost, "TEXT_DIAMOND_COST", cost ? cost->Reset : 0);
    LabelTextX::SetTextKey(m_retreat.m_cost, "TEXT_DIAMOND_COST", cost ? cost->Rollback : 0);
    for (const auto& slot : retireSlots)
        slot->OnItemClick = [this](const auto& card) { OnItemClicked(card); };
    // Index counts into m_shown, so m_shown must be replaced before the list is told its new
    // count.
    list->SetFill([this](SceneObject* cell, int index) {
        const std::shared_ptr<Card>& card = m_shown[static_cast<size_t>(index)];
        UIHeroRetreatHeroItemView& tile = *cell->Get<UIHeroRetreatHeroItemView>();
        // Set anew at each fill, because cells are reused for other heroes.
        tile.OnItemClick = [this](const auto& tapped) { OnItemClicked(tapped); };
        tile.SetData(card, Model()->IsChosen(card->LocalId));
    });
    model.DataReloadCmd
        .Subscribe([this] {
            m_isNewList = true;
            MarkStale();
        })
        .EndWith(Bindings());
    m_isNewList = true;
    // Also redraws when cards change for other reasons, which may take away heroes who are chosen
    // here.
    RefreshOn(Me::Instance()->OnCardChanged);
}

void UIHeroRetreatView::ChooseTab(bool isOn, ShowType type) {
    // A tab that goes off is ignored, and so is the current one. Without the second test, ShowMode
    // switching its tab on could come back here and clear the choice.
    if (!isOn || Model()->Type == type) return;
    Model()->Type = type;
    // A hero fit for one mode may not be for the next, and Reset and Retreat take only one.
    Model()->HeroIndexes.clear();
    m_isNewList = true;
    MarkStale();
}

void UIHeroRetreatView::RefreshLoopScrollView(bool isFilterFaction, int filterID) {
    // Builds a fresh filter, so choosing a faction drops the profession and the other way round.
    // The choice stays as it is.
    Model()->ListFilter =
        isFilterFaction ? CardFilter{.m_faction = filterID} : CardFilter{.m_profession = filterID};
    m_isNewList = true;
    MarkStale();
}

void UIHeroRetreatView::OnToggleResetEquipBack(bool isOn) {
    // Needs a redraw, as the list of what is given back includes the gear only when this is on.
    Model()->IsEquipBack = isOn;
    MarkStale();
}
void UIHeroRetreatView::OnToggleRetreatHelp() {
    ShowHelp(1);
}

void UIHeroRetreatView::Refresh() {
    UIScreenView::Refresh();
    UIHeroRetreatViewModel& model = *Model();
    // What was asked for may have been done behind a lost answer.
    const Cards choosable = model.Choosable();
    // Measured against all who can be chosen and not the filtered list, so that changing the
    // filter doesn't drop heroes already picked.
    std::erase_if(model.HeroIndexes,
                  [&](int localId) { return !std::ranges::count(choosable, localId, &Card::LocalId); });
    const bool isRetreatOpen = model.IsRetreatOpen();
    // When the last hero who could go back is gone, the mode can't stay on a tab that is about to
    // be disabled. This must come before the modes are drawn.
    if (!isRetreatOpen && model.Type == ShowType::Retreat) {
        model.Type = ShowType::Reset;
        model.HeroIndexes.clear();
    }
    m_retreat.m_tab->SetInteractable(isRetreatOpen);
    btnRetreatHelp->SetActive(!isRetreatOpen);
    // Silently, so that showing the stored setting isn't taken for a tap and sent as a new
    // request.
    tglAutomaticRetire->SetSilently(Me::Instance()->PlayerInfo->AutoDecompose);

    // All three are drawn, as the ones not in use have to hide their parts.
    for (Mode* const mode : {&m_reset, &m_retire, &m_retreat})
        ShowMode(*mode);
    objSpeaker->SetActive(model.HeroIndexes.empty());
    for (size_t i = 0; i < retireSlots.size(); ++i) {
        // Slot i shows the i-th chosen hero. Slots beyond the choice, and all of them outside
        // Retire, are emptied with null.
        const bool isTaken = model.Type == ShowType::Retire && i < model.HeroIndexes.size();
        retireSlots[i]->SetData(isTaken ? Me::Instance()->GetCardByLocalId(model.HeroIndexes[i]) : nullptr,
                                false);
    }

    // Must come before SetCount and Refill, whose cells read from it.
    m_shown = model.ListHeroes();
    objEmpty->SetActive(m_shown.empty());
    LabelTextX::SetTextKey(textEmpty, choosable.empty() ? "UI_RETREAT_NOBODY" : "UI_RETREAT_NOBODY_OF_KIND");
    list->SetCount(static_cast<int>(m_shown.size()));
    // From the top after a new tab, filter or reload; otherwise the scroll position stays, as
    // after a tap that only moves a selection mark.
    std::exchange(m_isNewList, false) ? list->Refill() : list->RefreshVisible();
}

void UIHeroRetreatView::ShowMode(Mode& mode) {
    const UIHeroRetreatViewModel& model = *Model();
    // The button is lit only for the current mode and only with somebody chosen.
    const bool isShown = mode.m_type == model.Type, isChosen = isShown && !model.HeroIndexes.empty();
    mode.m_view->SetActive(isShown);
    mode.m_list->SetActive(isChosen);
    ButtonFaces{mode.m_button, mode.m_on, mode.m_off, {mode.m_word}, textDisableColor}.Show(isChosen);
    if (!isShown) return;
    mode.m_tab->SetOn(true);
    LabelTextX::SetTextKey(textSpeak, mode.m_speechKey);
    if (!mode.m_heroRoot) return;

    mode.m_hint->SetActive(!isChosen);
    // Stays empty when nobody is chosen, and so does the list of gains. Both are still passed to
    // Fill below, so the former hero and his goods don't linger.
    Cards hero;
    std::vector<Goods> gives;
    if (const std::shared_ptr<Card> card = model.TempCard()) {
        hero.push_back(card);
        // Reset follows the gear toggle. Retreat has no such choice and includes the gear.
        gives = mode.m_type == ShowType::Reset ? ResetRefund(*card, model.IsEquipBack) : RetreatRefund(*card);
    }
    mode.m_hero.Fill(
        objHero.Get(), mode.m_heroRoot.Get(), hero, [this](UICardItemView& tile, const auto& card) {
            tile.SetBaseData(card, false);
            // A tap on the chosen hero goes the same way as one in the list and so takes him out
            // again.
            tile.OnItemClickedAsView = [this](UICardItemView& tapped) { OnItemClicked(tapped.ShownCard()); };
        });
    mode.m_gives.Fill(objRewardItem.Get(), mode.m_givesRoot.Get(), gives,
                      [](UIListGoodsView& cell, const Goods& goods) { cell.Bind(goods); });
}

// --- Choosing

void UIHeroRetreatView::OnItemClicked(const std::shared_ptr<Card>& card) {
    UIHeroRetreatViewModel& model = *Model();
    // Tested before the limit, so a hero can still be taken out when all slots are full.
    if (model.IsChosen(card->LocalId)) {
        model.Drop(card->LocalId);
    } else if (model.Type == ShowType::Retire && std::ssize(model.HeroIndexes) >= SlotCount()) {
        return ShowPrompt("UI_HERO_RETREAT_MSG_SELECTION_MAX", SlotCount());
    } else {
        model.Choose(card->LocalId);
    }
    MarkStale();
}

void UIHeroRetreatView::OnRetireFilling() {
    UIHeroRetreatViewModel& model = *Model();
    // Takes heroes in the order shown and under the current filter, after those already picked:
    // with 2 of 5 slots taken, the first 3 others are added.
    for (const std::shared_ptr<Card>& card : m_shown) {
        // The size is read anew for each card, because Choose passes over heroes who are already
        // in and the number of free slots then stays the same.
        if (std::ssize(model.HeroIndexes) < SlotCount()) model.Choose(card->LocalId);
    }
    MarkStale();
}

}  // namespace VelmorGames
