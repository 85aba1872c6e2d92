/*
 * Runs the screen on which heroes are called. The controller copies the server's counters into the
 * view model, offers the packages and raises RefreshProperty, whereupon the view redraws counters
 * and chests. A call goes from a package's command through OnPackageDraw to DrawCard, which opens
 * the reveal first and sends the request after it. The answer fills the reveal or makes it close
 * with a reason. What a call leaves besides heroes waits in the view model until ShowGains takes
 * it.
 */
#include "features/draws/UIDrawCard.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "config/Kinds.h"
#include "features/draws/CardPackageViews.h"
#include "features/draws/DrawPopups.h"
#include "features/draws/UICardDrawShow.h"
#include "framework/kernel/GameKernel.h"
#include "platform/rx/Timers.h"
#include "platform/ui/Slider.h"
#include "session/model/DailyRefresh.h"
#include "session/model/Goods.h"
#include "session/model/PackItem.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Links.h"
#include "ui/popups/RewardTips.h"
#include "ui/popups/UIPopupConfirm.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

using ItemType = Protocol::ItemChangeProto::ItemType;
using Package = UIDrawCardViewModel::Package;

// An Outcome keeps a pointer to one of these until its reveal has closed, so they must not be
// temporaries.
constexpr ReplyTip CALL_REFUSED[] = {
    {2, "UI_SUMMON_NOT_ENOUGH"}, {3, "UI_SUMMON_HERO_BAG_FULL"}, {4, "UI_SUMMON_DALIY_COUNT_LIMIT"}};
constexpr ReplyTip CALL_LOST{0, "NETWORK_LOST"};

constexpr int LEAST_KEPT_QUALITY = 3;    // those below may have gone at once
constexpr float TILES_UNTOUCHED = 1.7f;  // seconds
constexpr int FREE_CALL_CHEST = 4;
constexpr Colour CHEST_REACHED = Colour::Hex(0xFEC003), CHEST_AHEAD{1, 1, 1, 1};

void TellWhy(const ReplyTip& tip) {
    // A tip without a key is told by its text id.
    tip.m_key ? ShowPrompt(tip.m_key) : ShowPrompt(tip.m_textId);
}

// What a call has come to. Its reveal closes first, then the player hears why nobody came.
struct Outcome {
    Package m_package;
    // Set while there is something left to tell. Telling it clears it, so the player hears a
    // reason once.
    const ReplyTip* m_refusal = nullptr;
    bool m_hasClosed = false;

    void Close() {
        // Both the reveal's closing and a failed loading end up here, and only the first one
        // counts. The package hears Closed before the reason is told.
        if (std::exchange(m_hasClosed, true)) return;
        m_package->PlayAnimCmd.Execute(SummonStep::Closed);
        Explain();
    }
    // With the reveal already closed, the reason is told at once. With an open one it is asked to
    // leave, and its closing tells the reason through Close. With neither, this closes the call
    // itself. The reason is stored first because Close reads it.
    void Refuse(const ReplyTip& why, UICardDrawShowViewModel* reveal) {
        m_refusal = &why;
        if (m_hasClosed) return Explain();
        reveal ? reveal->Leave() : Close();
    }

private:
    void Explain() {
        if (!m_refusal) return;
        TellWhy(*std::exchange(m_refusal, nullptr));
        m_package->PlayAnimCmd.Execute(SummonStep::Failed);
    }
};

}  // namespace

// --- View model

CallProgress CallProgress::Of(const std::vector<int>& counts, int reached, int calls) {
    // Calls are counted from the last chest reached. With counts 10, 20 and 30, one chest reached
    // and 5 calls since, the totals are 10, 30 and 60 and the shares 1, 5/20 = 0.25 and 0. The
    // screen then shows 5 + 10 = 15 of 60.
    CallProgress progress;
    progress.m_called = calls;
    progress.m_needed = std::accumulate(counts.begin(), counts.end(), 0);
    int total = 0;
    for (const int count : counts) {
        const int stage = static_cast<int>(progress.m_chests.size());
        total += count;
        const bool isReached = stage < reached, isNext = stage == reached;
        if (isReached) progress.m_called += count;
        // A chest that is set to need no calls would otherwise divide by zero.
        const float share = static_cast<float>(calls) / static_cast<float>(std::max(count, 1));
        progress.m_chests.push_back({.m_total = total,
                                     .m_share = isReached ? 1
                                                : isNext  ? share
                                                          : 0,
                                     .m_isReached = isReached});
    }
    return progress;
}

void UIDrawCardViewModel::Collect(const Protocol::S2CHeroLotteryAck& reply) {
    const auto isForHeroes = [](int id) {
        return std::ranges::any_of(ConfigManager::Global()->HeroDismissedRewards,
                                   [id](const auto& reward) { return reward.ItemId == id; });
    };
    const auto isThing = [](const auto& gain) {
        return gain.Type == ItemType::Item || gain.Type == ItemType::Resource;
    };
    // Only things that the configuration names as rewards for dismissed heroes are gathered here.
    // Other changes in the reply are passed over.
    for (const auto& change : reply.Changes) {
        if (!isThing(change) || !isForHeroes(change.Id)) continue;
        // The same thing is added up into one entry: 50 and then 30 become a single 80. This also
        // goes on over several calls, as the list stays until ShowGains empties it.
        const auto known =
            std::ranges::find(CardDecomposeThings, change.Id, [](const auto& item) { return item->Id; });
        if (known == CardDecomposeThings.end()) {
            CardDecomposeThings.push_back(std::make_shared<PackItem>(change.Id, change.Count, -1));
        } else {
            (*known)->Count += change.Count;
        }
    }
    // What the chests gave is kept apart, without adding up. Heroes and items that the
    // configuration doesn't know are left out.
    for (const auto& reward : reply.LotteryReward) {
        if (reward.Type == ItemType::Hero) {
            if (const auto hero = Card::CreateFromTemplate(reward.Id)) StageRewards.push_back(hero);
        } else if (isThing(reward) && ConfigManager::Instance().FindItemTemplate(reward.Id)) {
            StageRewards.push_back(std::make_shared<PackItem>(reward.Id, reward.Count, -1));
        }
    }
}

// --- Controller

void UIDrawCardController::Wire(UIDrawCardViewModel& model) {
    // If it were still set from an earlier screen, ShowGains would stay silent and a call for ten
    // more would be ignored.
    m_isCallingAgain = false;
    model.WishListCmd.Subscribe([this](const UIDrawCardViewModel* screen) { OnWishListCmd(*screen); })
        .EndWith(model.Bindings());
    model.UseDrawItemCmd.Subscribe([](UIDrawCardViewModel*) { OnUseDrawItemCmd(); })
        .EndWith(model.Bindings());
    GetInfo(model);
    WhenDayBegins(model, [this, &model] { GetInfo(model); });
    // A call whose answer was lost may have counted.
    WhenReconnected(model, [this, &model] { GetInfo(model); });
}

void UIDrawCardController::GetInfo(UIDrawCardViewModel& model) {
    Look(model, Network::GetCardPackageInfo(), [this, &model](const Protocol::S2CLotteryInfoAck& reply) {
        model.DailyDrawCardCount = reply.DailyLotteryCount;
        model.DrawCardNumber = reply.LotteryNumber;
        model.DrawCardRewardState = reply.LotteryRewardStage;
        model.CardWishList = reply.WishHeroIds;
        model.CurProfessionCardPackageId = reply.ProfessionId;
        // Offer filters by the profession that was just set, so it can't come earlier. The view is
        // told last, when counters and packages fit together.
        Offer(model);
        model.RefreshProperty.SetAndNotify(true);
    });
}

// Every general package, and today's pair of professions. A package that is there already only gets its new
// row: its panel goes on, and so does a call that is under way.
void UIDrawCardController::Offer(UIDrawCardViewModel& model) {
    // A copy, because the collection is cleared below while these packages may be needed again.
    const std::vector<Package> former = model.CardpackageCollection.Items();
    std::vector<Package> packages;
    for (const Template::CardPackageTemplate* const row :
         ConfigManager::Instance().GetCardPackageTemplates()) {
        // Rows with profession 0 are general and stay every day. Of the others only those of the
        // current profession pass.
        if (row->ProfessionId != 0 && row->ProfessionId != model.CurProfessionCardPackageId) continue;
        // Packages are matched by draw type and not by row. When the profession changes from 2 to
        // 3, the row with the same type goes to the package that had the row for 2.
        const auto known = std::ranges::find_if(former, [row](const Package& package) {
            return package->PackageTemplate()->OneDrawTypeId == row->OneDrawTypeId;
        });
        const Package package = known != former.end() ? *known : MakePackage(model);
        package->SetPackageTemplate(row);
        // A package without a cost in items after it got its row isn't offered.
        if (package->DrawItemCost) packages.push_back(package);
    }
    model.CardpackageCollection.Clear();
    model.CardpackageCollection.AddRange(packages);
    // The player's choice stays as long as it is still on offer. Otherwise the first package is
    // chosen, and with none on offer the choice is left alone.
    if (packages.empty() || std::ranges::count(packages, model.SelectedCardpackageVM.Value()) > 0) return;
    model.SelectedCardpackageVM.Set(packages.front());
}

Package UIDrawCardController::MakePackage(UIDrawCardViewModel& model) {
    const auto package = std::make_shared<UICardpackageViewModel>(EventAggregator());
    const auto on = [&](const Command<UICardpackageViewModel*>& command,
                        std::function<void(const Package&)> act) {
        // The subscription lives in the package's own bindings. A shared pointer in it would make
        // the package hold itself and never be freed, hence the weak one. It is locked for the
        // time of the call.
        command
            .Subscribe([weak = std::weak_ptr(package), act = std::move(act)](UICardpackageViewModel*) {
                if (const Package tapped = weak.lock()) act(tapped);
            })
            .EndWith(package->Bindings());
    };
    on(package->PointCmd, [&model](const Package& tapped) { model.SelectedCardpackageVM.Set(tapped); });
    on(package->InfoCmd, [&model](const Package& tapped) { model.ShowHelpCmd.Execute(tapped); });
    on(package->OneDrawCmd, [this](const Package& tapped) { OnPackageDraw(tapped, false); });
    on(package->TenDrawCmd, [this](const Package& tapped) { OnPackageDraw(tapped, true); });
    on(package->RefreshCmd, [this](const Package& tapped) { OnPackageRefreshCmd(tapped); });
    return package;
}

void UIDrawCardController::OnPackageDraw(const Package& package, bool isTen) {
    using Kind = UICardpackageViewModel::Answer::Kind;
    // The purse is read once, so that the answer and the price in the question rest on the same
    // numbers.
    const CallPurse purse = UICardpackageViewModel::Purse(*package);
    const UICardpackageViewModel::Answer answer = package->AnswerTo(isTen, purse);
    switch (answer.m_kind) {
        case Kind::Call:
            return DrawCard(answer.m_type, package);
        case Kind::Question:
            AskPopup<UIPopupConfirmViewModel>(
                [&](UIPopupConfirmViewModel& question) {
                    question.Title = LanguageManager::GetText(LanguageManager::TITLE_REMINDER);
                    question.Content = LanguageManager::GetText("UI_SUMMON_CRYSTAL_SUMMON_MSG",
                                                                package->CostOf(isTen, purse).PriceOf(isTen));
                },
                [this, package, type = answer.m_type](DialogResult result) {
                    // The type was settled before the question and is used as it was. When the
                    // player declines, the gains are shown. After a call for ten more they were
                    // held back, and no new reveal will come to release them.
                    result == DialogResult::OK ? DrawCard(type, package) : ShowGains();
                });
            return;
        case Kind::NotEnough:
            ShowPrompt("UI_SUMMON_NOT_ENOUGH");
            // As no reveal opens, nothing else would show what an earlier call has left.
            return ShowGains();
        case Kind::BagFull:
            ShowPrompt("UI_SUMMON_HERO_BAG_FULL");
            package->PlayAnimCmd.Execute(SummonStep::Failed);
            // Same here: the call ends without a reveal, so the gains have to come out now.
            return ShowGains();
    }
}

void UIDrawCardController::DrawCard(LotteryType lotteryType, const Package& package) {
    const auto controller = GameKernel::Container().Resolve<UICardDrawShowController>();
    // Shared by the reveal's callbacks and the request, because closing and answer can come in
    // either order.
    const auto outcome = std::make_shared<Outcome>(package);
    // Weak, so that a request under way doesn't keep a closed reveal alive. An empty pointer tells
    // the answer that nobody is watching.
    std::weak_ptr<UICardDrawShowViewModel> reveal;
    const bool isOpening = OpenScreen<UICardDrawShowViewModel>(
        [&](UICardDrawShowViewModel& screen) {
            // Each callback takes its own copy of package and step, since it is called long after
            // this function has returned.
            const auto play = [package](SummonStep step) {
                return [=] { package->PlayAnimCmd.Execute(step); };
            };
            controller->OnShowFirstCard = play(SummonStep::First);
            controller->OnShowOtherCard = play(SummonStep::Next);
            controller->OnShowFinished = play(SummonStep::Skipped);
            controller->OnShowRevoke = [outcome] { outcome->Close(); };
            screen.CardpackageViewModel = package;
            screen.TenDrawCmd.Subscribe([this](const Package& again) { ReDrawTenCmd(again); })
                .EndWith(screen.Bindings());
            // Has to be stored during the setup, because the request below needs it and OpenScreen
            // itself only tells whether it opens.
            reveal = std::static_pointer_cast<UICardDrawShowViewModel>(screen.shared_from_this());
        },
        {},
        [outcome] {
            // Without the screen OnShowRevoke can't come, and the package would wait for Closed in
            // vain.
            if (!HasScreen<UICardDrawShowController>()) outcome->Close();  // it couldn't be loaded
        });
    // If the reveal doesn't open, no request is sent and no call is made.
    if (!isOpening) return;
    package->PlayAnimCmd.Execute(SummonStep::Opened);

    // The request is copied into the handler, which asks it for the new cards after the answer.
    // The subscription isn't tied to a screen's bindings, so an answer that comes after the reveal
    // has closed still reaches OnDrawn, then with a null reveal.
    const Network::CardLottery request(lotteryType);
    request.SendAsObservable()
        .Subscribe(
            [this, lotteryType, outcome, reveal, request](const Protocol::S2CHeroLotteryAck& reply) {
                const std::shared_ptr<UICardDrawShowViewModel> screen = reveal.lock();
                if (Network::CardLottery::IsSuccess(reply))
                    return OnDrawn(reply, request.NewCards(), screen.get());
                // For a code that isn't in the table, Find gives a tip whose own code is 0. Such
                // an answer is logged and then refused like the others.
                const ReplyTip& why = *ReplyTip::Find(static_cast<int>(reply.Code), CALL_REFUSED);
                if (!why.m_code)  // none of those that players can expect
                    m_logger.ErrorFormat("DrawCard [{0}] error. code={1}", lotteryType, reply.Code);
                outcome->Refuse(why, screen.get());
            },
            [outcome, reveal](const std::exception_ptr&) { outcome->Refuse(CALL_LOST, reveal.lock().get()); })
        .ForGood();
}

void UIDrawCardController::OnDrawn(const Protocol::S2CHeroLotteryAck& reply,
                                   const std::vector<std::shared_ptr<Card>>& newCards,
                                   UICardDrawShowViewModel* reveal) {
    m_logger.Log("Success");
    m_logger.LogFormat("DrawCard====draw heros: {0}, changes: {1}", reply.DrawHeros.size(),
                       reply.Changes.size());
    // This screen and the reveal may each be gone by now, so each is checked by itself. Counters
    // and gains are booked even if nobody sees the heroes.
    if (const auto model = Model()) {
        model->DrawCardRewardState = reply.LotteryRewardStage;
        model->DrawCardNumber = reply.LotteryNumber;
        model->DailyDrawCardCount = reply.DailyLotteryCount;
        model->Collect(reply);
        model->RefreshProperty.SetAndNotify(true);
    }
    if (!reveal) return;
    // A hero of quality 2 is built from the template, since there may be none in the bag to find.
    // One of quality 3 or more is the player's own card. Those that can't be found or have no
    // template don't get a tile.
    for (const auto& hero : reply.DrawHeros) {
        const auto card = hero.Quality < LEAST_KEPT_QUALITY
                              ? Card::CreateFromTemplate(hero.HeroId)
                              : Me::Instance()->GetCardByLocalId(hero.HeroIndex);
        if (card && card->Template()) reveal->CardList.Add(card);
    }
    for (const std::shared_ptr<Card>& card : newCards)
        reveal->NewCardIds.push_back(card->ConfigId);
    // Both lists must be complete before this is raised.
    reveal->DataReceived = true;
    // A tap that was meant for something else would turn all of them.
    BlockInputFor(TILES_UNTOUCHED);
}

void UIDrawCardController::ReDrawTenCmd(const Package& package) {
    // A second tap while the reveal is closing would start another call.
    if (std::exchange(m_isCallingAgain, true)) return;
    GameKernel::Container().Resolve<UICardDrawShowController>()->Revoke(
        [this, package] {
            // Cleared before the next call, because OnPackageDraw may end in ShowGains, which does
            // nothing while this is set.
            m_isCallingAgain = false;
            OnPackageDraw(package, true);
        },
        {.PlayEnterEffects = false});
}

void UIDrawCardController::OnGetToForeground(UIScreenViewModel* viewModel) {
    UIScreenControllerOf::OnGetToForeground(viewModel);
    // On the way from one call to the next this screen can come forward for a moment. The flag
    // m_isCallingAgain keeps the gains back then, and they come after the last call.
    ShowGains();
}

// What heroes who went at once have left, then what was in the chests.
void UIDrawCardController::ShowGains() {
    const auto model = Model();
    if (!model || m_isCallingAgain) return;
    // Both lists are emptied as they are taken, so what is shown once isn't shown again when the
    // screen next comes forward.
    const auto left = std::exchange(model->CardDecomposeThings, {});
    ShowPopupBonus({left.begin(), left.end()}, true);
    ShowPopupBonus(std::exchange(model->StageRewards, {}));
}

void UIDrawCardController::OnWishListCmd(const UIDrawCardViewModel& model) {
    AskPopup<UIPopupHeroWishListViewModel>([&](UIPopupHeroWishListViewModel& popup) {
        popup.WishCardList.Set(model.CardWishList);
        // The command belongs to the popup, so its handler holds the popup weakly and doesn't keep
        // it alive. If the answer comes after it has closed, there is nothing to put back.
        popup.WishChangeCmd
            .Subscribe([this, weak = std::weak_ptr(std::static_pointer_cast<UIPopupHeroWishListViewModel>(
                                  popup.shared_from_this()))](const std::vector<int>& ids) {
                OnWishListChange(ids, weak);
            })
            .EndWith(popup.Bindings());
    });
}
void UIDrawCardController::OnWishListChange(const std::vector<int>& ids,
                                            const std::weak_ptr<UIPopupHeroWishListViewModel>& popup) {
    Ask(
        Network::CardLotteryWishSetReq(ids), {},
        [this, ids](const auto&) {
            const auto model = Model();
            if (!model) return;
            // The wishes are stored only when the server has agreed, so the model holds the last
            // accepted list.
            model->CardWishList = ids;
            model->RefreshProperty.SetAndNotify(true);
        },
        [this, popup](const auto& reply) {
            m_logger.ErrorFormat("OnWishListCmd error. code={0}", reply.Code);
            const auto model = Model();
            const auto open = popup.lock();
            // A refusal puts the popup back to that list, in place of what the player has just
            // picked.
            if (model && open) open->WishCardList.Set(model->CardWishList);
        });
}

void UIDrawCardController::OnPackageRefreshCmd(const Package& package) {
    AskPopup<UIPopupSwitchProfessionCardPackageViewModel>(
        [&](UIPopupSwitchProfessionCardPackageViewModel& popup) {
            // The next day changes them, too, and so does a switch whose answer was lost.
            if (const auto model = Model())
                model->RefreshProperty
                    .Subscribe([&popup, screen = model.get()](bool) {
                        // The popup and the screen are held without ownership here. The
                        // subscription ends with the popup's bindings, so it can't outlive the
                        // popup.
                        popup.CrrentProfessionId.Set(screen->CurProfessionCardPackageId);
                    })
                    .EndWith(popup.Bindings());
            popup.ChangeProfessionCmd
                .Subscribe([this, package](int id) { OnChangeProfessionCmd(package, id); })
                .EndWith(popup.Bindings());
        });
}
void UIDrawCardController::OnChangeProfessionCmd(const Package& package, int professionId) {
    if (const auto model = Model()) model->CurProfessionCardPackageId = professionId;
    const Template::CardPackageTemplate& former = *package->PackageTemplate();
    // The model already has the new profession at this point. If the package stands on that
    // profession, its row stays.
    if (former.ProfessionId == professionId) return;
    for (const Template::CardPackageTemplate* const row :
         ConfigManager::Instance().GetCardPackageTemplates()) {
        // The new row must have the same draw type. From profession 1 with type 5 it goes to
        // profession 2 with type 5. If there is no such row, the package keeps the former one.
        if (row->ProfessionId == professionId && row->OneDrawTypeId == former.OneDrawTypeId)
            return package->SetPackageTemplate(row);
    }
}

void UIDrawCardController::OnUseDrawItemCmd() {
    AskPopup<UIPopupFreeProfessionDrawViewModel>(nullptr, [](DialogResult result,
                                                             UIPopupFreeProfessionDrawViewModel& popup) {
        // The item is looked up after the popup has closed, because it may have been used up while
        // the popup was open.
        const std::shared_ptr<PackItem> item = Me::Instance()->GetItem(GameDefines::DRAW_ITEM_ID);
        if (result != DialogResult::OK || !item) return;
        Ask(Network::NetConsumeItemUse(item->LocalId, 1, popup.CurProfession), {}, [](const auto& reply) {
            std::vector<std::shared_ptr<Item>> heroes;
            for (const auto& change : reply.Changes) {
                // The nested parts of a change are optional and must be checked before the index
                // is read. Changes that aren't heroes are passed over.
                if (change.Type != ItemType::Hero || !change.HeroInfo || !change.HeroInfo->PropertyBaseInfo)
                    continue;
                if (const auto card =
                        Me::Instance()->GetCardByLocalId(change.HeroInfo->PropertyBaseInfo->Index))
                    heroes.push_back(card);
            }
            ShowPopupBonus(heroes);
        });
    });
}

// --- Chests

void DrawChestItem::Describe(Description& d) {
    VELMOR_LINKS(d, txtNumber, ProgressItem, objPicked, btnClick);
}
void DrawChestItem::Init(std::function<void(SceneObject*, int)> onClick) {
    if (!onClick) return;
    // Stage is read at the moment of the tap and not stored in the handler, so a later change of
    // it counts too.
    btnClick->Clicked.Subscribe([this, onClick = std::move(onClick)] { onClick(btnClick->Object(), Stage); })
        .EndWith(Disposer());
}
void DrawChestItem::Show(const ChestProgress& progress) {
    // The number on the chest is the total from the very first call, not what this chest needs by
    // itself. With counts 10 and 20 the second one says 30.
    DrawCount = progress.m_total;
    LabelTextX::SetNumber(txtNumber, DrawCount);
    ProgressItem->SetValue(progress.m_share);
    SetPicked(progress.m_isReached);
}
void DrawChestItem::SetPicked(bool isPicked) {
    objPicked->SetActive(isPicked);
    txtNumber->SetColour(isPicked ? CHEST_REACHED : CHEST_AHEAD);
}

// --- View

void UIDrawCardView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, textDailyDrawCount, textCurDrawPhaseCount, advertisementView, normalHelpView,
                 professionHelpView);
    d.Field("drawChestItems", drawChestItems).Link("rewardTips", rewardTips, Optional);
    VELMOR_HANDLERS(d, OnTabOrdinaryAcitve, OnTabProfesAcitve, OnTabBuddyAcitve, OnTabTavernActive,
                    OnTabHoroscopeActive, OnWishListClick);
}

void UIDrawCardView::Bind() {
    UIScreenView::Bind();
    RefreshOn(Model()->RefreshProperty);
    if (rewardTips) rewardTips->OnHideClick();
    int stage = 0;
    for (const Link<DrawChestItem>& chest : drawChestItems) {
        // Stages count from 1, as OnTreasureboxClick compares them with FREE_CALL_CHEST and with
        // the Order of the configured rewards.
        chest->Stage = ++stage;
        chest->Init([this](SceneObject* tapped, int of) { OnTreasureboxClick(tapped, of); });
    }
    Model()
        ->SelectedCardpackageVM
        .Subscribe([this](const Package& package) { advertisementView->SetViewModelObject(package); })
        .EndWith(Bindings());
    Model()->ShowHelpCmd.Subscribe([this](const Package& package) { ShowHelp(package); }).EndWith(Bindings());
}
void UIDrawCardView::Unbind() {
    UIScreenView::Unbind();
    // The panel was given its package by hand in Bind, so it has to be taken away by hand too.
    advertisementView->SetViewModelObject(nullptr);
}
void UIDrawCardView::DoOnscreen() {
    UIScreenView::DoOnscreen();
    advertisementView->Resorting();
}

void UIDrawCardView::Refresh() {
    UIScreenView::Refresh();
    MyLoading();
}
void UIDrawCardView::MyLoading() {
    const UIDrawCardViewModel& model = *Model();
    const Template::GlobalConfigTemplate& global = *ConfigManager::Global();
    LabelTextX::SetTextValue(textDailyDrawCount, LanguageManager::GetText("UI_SUMMON_DALIY_DESC") + "{0}/{1}",
                             model.DailyDrawCardCount, global.DrawDailyLimit);
    const CallProgress progress =
        CallProgress::Of(global.DrawRewardPhaseCounts, model.DrawCardRewardState, model.DrawCardNumber);
    // Layout and configuration may differ in length. Chests beyond the shorter one aren't touched.
    for (size_t i = 0; i < std::min(drawChestItems.size(), progress.m_chests.size()); ++i)
        drawChestItems[i]->Show(progress.m_chests[i]);
    LabelTextX::SetTextValue(textCurDrawPhaseCount, "{0}/{1}", progress.m_called, progress.m_needed);
}

void UIDrawCardView::ShowHelp(const Package& package) {
    const Template::CardPackageTemplate* const row = package ? package->PackageTemplate() : nullptr;
    // Without a package or its row both help panels let go of theirs.
    if (!row) {
        normalHelpView->SetViewModelObject(nullptr);
        professionHelpView->SetViewModelObject(nullptr);
        return;
    }
    // General packages have profession 0 and use the normal panel. From 1 upwards it is the one
    // for professions.
    UICardpackageView& help = row->ProfessionId >= 1 ? *professionHelpView : *normalHelpView;
    help.SetViewModelObject(package);
    help.Object()->SetActive(true);
}

void UIDrawCardView::OnTabOrdinaryAcitve(bool isOn) {
    // A tab that goes off reports here as well, and only the one that goes on may choose.
    if (isOn) SetCurDrawPackage(static_cast<int>(UICardpackageViewModel::LotteryType::SummonBook));
}
void UIDrawCardView::OnTabProfesAcitve(bool isOn) {
    if (isOn) SetCurDrawPackage(static_cast<int>(UICardpackageViewModel::LotteryType::ProfessionSummonBook));
}
void UIDrawCardView::OnTabBuddyAcitve(bool isOn) {
    if (isOn) SetCurDrawPackage(static_cast<int>(UICardpackageViewModel::LotteryType::Friendship));
}
void UIDrawCardView::SetCurDrawPackage(int type) {
    if (!Model()) return;
    const std::vector<Package>& packages = Model()->CardpackageCollection.Items();
    const auto wanted = std::ranges::find_if(packages, [type](const Package& package) {
        return package->PackageTemplate()->OneDrawTypeId == type;
    });
    // A type that isn't on offer today leaves the choice as it is.
    if (wanted != packages.end()) Model()->SelectedCardpackageVM.Set(*wanted);
}

void UIDrawCardView::OnWishListClick() {
    Model()->WishListCmd.Execute(Model());
}

void UIDrawCardView::OnTreasureboxClick(SceneObject* chest, int stage) {
    // As long as the player holds the draw item, this chest opens the choice of how to use it.
    // Without the item it shows its contents like the others.
    if (stage == FREE_CALL_CHEST && Me::Instance()->GetItemCount(GameDefines::DRAW_ITEM_ID) > 0)
        return Model()->UseDrawItemCmd.Execute(Model());
    std::vector<Goods> rewards;
    for (const auto& content : ConfigManager::Global()->DrawRewardPhaseContents) {
        // One chest may have several rows, and each of them becomes an entry of its own.
        if (content.Order != stage) continue;
        Goods& goods = rewards.emplace_back();
        goods.Type = ItemType::Item;
        goods.Id = content.ItemId;
        goods.Count = content.Num;
    }
    // A chest without configured contents shows nothing, and the layout may come without the tips.
    if (rewards.empty() || !rewardTips) return;
    rewardTips->SetData(rewards, LanguageManager::GetText("TEXT_AWARD"), chest);
    rewardTips->Show();
}

}  // namespace VelmorGames
