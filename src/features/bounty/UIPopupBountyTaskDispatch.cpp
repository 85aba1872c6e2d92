/*
 * Proposes heroes for several bounties at once and turns the selected rows into orders. On
 * binding, the popup gathers the own heroes, and for team tasks waits for those of friends too,
 * before LoadTasks hands them out. The rows that come of it fill BindList, from which the view
 * draws. Confirming only raises a command with the model, whose TaskItems gives the orders;
 * DispatchRespCmd then closes the popup.
 */
#include "features/bounty/UIPopupBountyTaskDispatch.h"

#include <algorithm>

#include "features/bounty/UIBountyTaskItem.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "platform/ui/Toggle.h"
#include "session/model/Me.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/Links.h"

namespace VelmorGames {

// --- A task

void UIBountyDispatchTaskItemView::Describe(Description& d) {
    VELMOR_LINKS(d, textTaskName, tglSelected, objSlotRoot, objConditionRoot, objConditionListRoot,
                 objRewardsRoot);
    VELMOR_HANDLERS(d, OnCheckClick);
    d.Field("objStars", objStars).Template("objHeroSlot", objHeroSlot).Template("objCondition", objCondition);
    d.Template("objRewardItem", objRewardItem);
}

void UIBountyDispatchTaskItemView::Bind() {
    SampleView::Bind();
    const UIBountyTaskItemViewModel& task = *Model()->Task;
    tglSelected->SetSilently(Model()->IsSelected);
    textTaskName->SetText(task.Name());
    // With Stars() at 3, objects 0 to 2 are shown and any further ones hidden.
    for (size_t i = 0; i < objStars.size(); ++i)
        objStars[i]->SetActive(static_cast<int>(i) < task.Stars());
    // Fill takes a list, so the optional reward becomes a list of one or none.
    m_rewards.Fill(objRewardItem.Get(), objRewardsRoot.Get(),
                   task.Rewards ? std::vector{*task.Rewards} : std::vector<Goods>(),
                   [](UIListGoodsView& cell, const Goods& goods) { cell.Bind(goods); });
    ShowHeroes(m_heroes, objHeroSlot.Get(), objSlotRoot.Get(), Model()->Heroes);

    std::vector<std::shared_ptr<UIBountyConditionItemViewModel>> qualities, professions;
    // These conditions belong to this row alone and are counted once, since its heroes are fixed
    // by LoadTasks.
    for (const auto& condition : UIBountyConditionItemViewModel::CreateAll(*task.Template)) {
        condition->Count(Model()->Heroes);
        (condition->IsQuality() ? qualities : professions).push_back(condition);
    }
    const auto show = [](UIBountyConditionItemView& chip, const auto& condition) {
        chip.SetViewModelObject(condition);
    };
    m_qualities.Fill(objCondition.Get(), objConditionRoot.Get(), qualities, show);
    m_professions.Fill(objCondition.Get(), objConditionListRoot.Get(), professions, show);
}

// --- All of them

void UIPopupBountyTaskDispatchViewModel::LoadTasks(const Cards& cards) {
    // Heroes are handed out in the order of Tasks from this shrinking copy. With five free heroes
    // and two tasks for three, the first task takes three; the second finds only two left and gets
    // no row.
    Cards free = cards;
    // The busy list is matched against LocalId for own heroes only, so a friend's hero is never
    // dropped for a number that happens to be equal.
    std::erase_if(free, [this](const std::shared_ptr<Card>& card) {
        return !IsFriendsHero(*card) && std::ranges::count(PerformingTaskHeroes, card->LocalId) > 0;
    });
    std::vector<std::shared_ptr<UIBountyDispatchTaskItemViewModel>> filled;
    for (const std::shared_ptr<UIBountyTaskItemViewModel>& task : Tasks) {
        const Cards heroes = LoadHeroesOn(free, *task->Template, IsTeamTask);
        const bool hasFriend =
            std::ranges::any_of(heroes, [](const auto& hero) { return IsFriendsHero(*hero); });
        // A row needs all its places filled, with a friend's hero in a team task and without one
        // otherwise. A task skipped here or just below takes nothing from the free heroes, so
        // later tasks can still use them.
        if (std::cmp_less(heroes.size(), task->Template->HeroNum) || hasFriend != IsTeamTask) continue;
        if (!MeetsConditions(heroes, *task->Template)) continue;  // the server would refuse it
        std::erase_if(free, [&heroes](const auto& card) {
            return std::ranges::any_of(heroes,
                                       [&card](const auto& hero) { return IsSameHero(*hero, *card); });
        });
        const auto& row = filled.emplace_back(std::make_shared<UIBountyDispatchTaskItemViewModel>());
        row->Task = task;
        row->Heroes = heroes;
    }
    BindList.Clear();
    BindList.AddRange(filled);
    // Set after the rows are in, because Refresh takes an empty list for a result once this is
    // true.
    IsLoadedProperty.Set(true);
}

// Gives one order for each selected row. A team row with two own heroes and a friend's yields two
// HeroIndexs plus the friend's id and hero id. The result is empty when no row is selected.
std::vector<UIPopupBountyTaskDispatchViewModel::Order> UIPopupBountyTaskDispatchViewModel::TaskItems() const {
    std::vector<Order> orders;
    for (const auto& row : BindList) {
        if (!row->IsSelected) continue;
        Order& order =
            orders.emplace_back(Order{.TaskId = row->Task->TaskId, .TaskIndex = row->Task->TaskIndex});
        for (const std::shared_ptr<Card>& hero : row->Heroes) {
            // An order has room for one friend's hero, which fits the single friend's slot of a
            // team task.
            if (IsFriendsHero(*hero)) {
                order.FriendId = hero->FriendPlayerId;
                order.FriendHeroId = hero->Id;
            } else {
                order.HeroIndexs.push_back(hero->LocalId);
            }
        }
    }
    return orders;
}

void UIPopupBountyTaskDispatchView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, textEmpty, list, rows, btnConfirm);
    VELMOR_HANDLERS(d, OnConfirmClick);
    d.Template("row", row);
}

void UIPopupBountyTaskDispatchView::Bind() {
    UIPopupViewBase::Bind();
    UIPopupBountyTaskDispatchViewModel& model = *Model();
    model.DispatchRespCmd.Subscribe([this] { SetResult(DialogResult::OK); }).EndWith(Bindings());
    RefreshOn(model.BindList, model.IsLoadedProperty);
    const Cards own = Me::Instance()->GetDescendCardListByRealLevel();
    // Without a team no friends are needed, so the rows are worked out at once and no request is
    // sent.
    if (!model.IsTeamTask) return model.LoadTasks(own);
    // LoadTasks waits for the reply and runs once over both kinds together, since a team task
    // can't be filled from own heroes alone.
    Look(model, Network::ForeignAidList(Protocol::C2SForeignAidListReq::FunctionType::Bounty),
         [&model, own](const auto& reply) {
             Cards cards = own;
             const Cards aids = CreateAidCards(reply.ForeignAidInfos);
             cards.insert(cards.end(), aids.begin(), aids.end());
             model.LoadTasks(cards);
         });
}

void UIPopupBountyTaskDispatchView::Refresh() {
    const auto& tasks = Model()->BindList.Items();
    m_rows.Fill(row.Get(), rows.Get(), tasks,
                [](UIBountyDispatchTaskItemView& view, const auto& task) { view.SetViewModelObject(task); });
    list->SetActive(!tasks.empty());
    // While the reply is on its way the list is empty but not yet loaded, so neither the list nor
    // this text is shown.
    textEmpty->SetActive(tasks.empty() && Model()->IsLoadedProperty.Value());
    btnConfirm->SetInteractable(!tasks.empty(), "UI_BOUNTY_MSG_AUTO_DISPATCH_EMPTY");
}

void UIPopupBountyTaskDispatchView::OnConfirmClick() {
    // The button asks only whether there are rows, not whether any is selected, so an empty
    // selection has to be caught here.
    if (Model()->TaskItems().empty()) return ShowPrompt("UI_BOUNTY_MSG_AUTO_DISPATCH_EMPTY");
    Model()->OnekeyDispatchCmd.Execute(Model());
}

}  // namespace VelmorGames
