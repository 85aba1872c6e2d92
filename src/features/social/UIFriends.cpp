/*
 * Runs the friends screen with its two tabs, one for exchanging points with friends and one for
 * borrowing their heroes. The controller subscribes to the view model's commands, sends the
 * requests and fills the model from the session state in Me; the view draws the model and turns
 * clicks into commands. Answers about points lead to RefreshRows, which also runs on a timer and
 * has the rows read the session again. Offers of heroes are fetched for the borrowing tab and kept
 * while HasOffers is set, grouped into one tile per hero and spread into single copies for the
 * popup.
 */
#include "features/social/UIFriends.h"

#include <algorithm>

#include "features/social/UIPopupChat.h"
#include "features/social/UIPopupFriendNotice.h"
#include "framework/services/GameSettings.h"
#include "framework/services/TimerUtil.h"
#include "platform/motion/Tween.h"
#include "platform/ui/Button.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Label.h"
#include "platform/ui/Toggle.h"
#include "session/interfaces/RedDots.h"
#include "session/model/Me.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UIFilterControl.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace VelmorGames {
namespace {

constexpr int helpTitle = 101000178, helpContent = 101000179;
constexpr int helpBorrowTitle = 101000207, helpBorrowContent = 101000208;
constexpr int BORROWED_PLACES = 3, GEAR_SLOTS = 4;
// Pushes change friends without a word, and what is said of them grows old.
constexpr float REFRESH_SECONDS = 2;
constexpr float FLIGHT = 0.45f;

// The same number can mean different things for the two requests: 4 has one text when asking for a
// hero and another when withdrawing, so the tables have to stay apart.
constexpr ReplyTip CANT_BORROW[] = {
    {2, "UI_MERCENARY_LEND_OTHER"}, {3, "TEXT_ERROR_DATA"}, {4, "UI_TIP_NO_MERCENARY_POSITION"}};
constexpr ReplyTip CANT_WITHDRAW[] = {
    {2, "UI_MERCENARY_LEND_OTHER"}, {3, "TEXT_ERROR_DATA"}, {4, "UI_MERCENARY_APPLY_NUM_LIMIT"}};

using LoanStatus = Protocol::BorrowHeroItemProto::StatusCode;

// What heroes of that level wear when they are lent.
std::vector<int32_t> GearAt(int level, int profession) {
    const ConfigManager& config = ConfigManager::Instance();
    const auto* const row = config.FindHeroLevelTemplate(level);
    std::vector<int32_t> gear;
    // Slots count from 1. Without a row for the level, or without equipment in it, the loop never
    // starts and the list stays empty. A slot for which no piece is found is left out, so a place
    // in the result doesn't tell the slot.
    for (int slot = 1; row && row->Equipment && slot <= GEAR_SLOTS; ++slot) {
        const auto* const piece =
            config.FindEquipValueTemplate(profession, slot, row->Equipment->ClassId, row->Equipment->Star);
        if (piece) gear.push_back(piece->LevelId);
    }
    return gear;
}

int HeroIdOf(const Protocol::BorrowHeroItemProto& offer) {
    return offer.HeroSummary ? offer.HeroSummary->HeroId : 0;
}

std::string TimeToReturn(TimeSpan left) {
    // Time that has run out counts as 0. The two largest units are told: 93,784 seconds make 26
    // hours, told as 1 day and 2 hours; 3,725 seconds make 1 hour and 2 minutes; 65 seconds make 1
    // minute and 5 seconds.
    const int64_t seconds = std::max<int64_t>(left.MsDown() / 1000, 0), minutes = seconds / 60,
                  hours = minutes / 60;
    if (hours >= 24) return LanguageManager::GetText("TEXT_BORROW_RETURN_TIME1", hours / 24, hours % 24);
    if (hours >= 1) return LanguageManager::GetText("TEXT_BORROW_RETURN_TIME2", hours, minutes % 60);
    return LanguageManager::GetText("TEXT_BORROW_RETURN_TIME3", minutes, seconds % 60);
}

}  // namespace

// === Friends

void UIFriendsViewModel::ShowFriends(const std::function<void(UIFriendItemViewModel&)>& wire) {
    // Brings the rows in line with the session's friends while keeping the rows that still apply.
    // A row belongs to its FriendItemInfo object, not to a player id, so a friend whose object is
    // replaced gets a new row. Only new rows are passed to wire; doing it again for a kept row
    // would subscribe its commands twice.
    const auto& friends = Me::Instance()->FriendsInfo.FriendList;
    std::vector<std::shared_ptr<UIFriendItemViewModel>> rows = FriendsCollection.Items();
    std::erase_if(rows,
                  [&friends](const auto& row) { return !std::ranges::count(friends, row->FriendItemInfo); });
    for (const auto& who : friends) {
        if (std::ranges::count(rows, who, [](const auto& row) { return row->FriendItemInfo; })) continue;
        wire(*rows.emplace_back(std::make_shared<UIFriendItemViewModel>(who)));
    }
    // Who logged in last comes first; equal times keep their order.
    std::ranges::stable_sort(rows, std::greater(), [](const auto& row) { return row->LastLoginTime(); });

    // Touches only places that differ, so unchanged rows aren't announced as changed. Going from
    // A, B, C to A, C removes the last place and then sets the second to C, while A is left alone.
    while (FriendsCollection.Count() > std::ssize(rows))
        FriendsCollection.RemoveAt(FriendsCollection.Count() - 1);
    for (int i = 0; i < std::ssize(rows); ++i) {
        const auto& row = rows[static_cast<size_t>(i)];
        if (i >= FriendsCollection.Count()) {
            FriendsCollection.Add(row);
        } else if (FriendsCollection[i] != row) {
            FriendsCollection.Set(i, row);
        }
    }
}

bool UIFriendsViewModel::AllowsQuickSend() const {
    return std::ranges::any_of(FriendsCollection, [](const auto& row) { return row->AllowSendFriendShip(); });
}

void UIFriendsController::Wire(UIFriendsViewModel& model) {
    // Each subscription ends with the model's bindings, so none of them calls into a model that
    // has gone.
    FriendsInfo& friends = Me::Instance()->FriendsInfo;
    friends.OnAddFriends.Subscribe([this](const auto&) { ShowFriends(); }).EndWith(model.Bindings());
    friends.OnRemoveFriend.Subscribe([this](const auto&) { ShowFriends(); }).EndWith(model.Bindings());
    // The timer gets a weak pointer, so it doesn't keep the model alive by itself.
    Every(model.weak_from_this(), REFRESH_SECONDS, [this] { RefreshRows(); }).EndWith(model.Bindings());
    model.HelpCmd
        .Subscribe([&model](int) {
            const bool isBorrowing = model.TabProperty.Value() == UIFriendsViewModel::Mercenaries;
            ShowPopupHelp(isBorrowing ? helpBorrowTitle : helpTitle,
                          isBorrowing ? helpBorrowContent : helpContent);
        })
        .EndWith(model.Bindings());
    model.QuickSendCmd.Subscribe([this] { OnQuickSendCmd(); }).EndWith(model.Bindings());
    model.OpenBorrowCardCmd.Subscribe([this](const auto& tile) { OnOpenBorrowCardCmd(*tile); })
        .EndWith(model.Bindings());
    ShowFriends(model);
    model.TabProperty.Subscribe([this, &model](int tab) { OnTabChange(model, tab); })
        .EndWith(model.Bindings());
}

void UIFriendsController::ShowFriends(UIFriendsViewModel& model) {
    // These subscriptions are tied to the row and not to the screen, so they go when a removed
    // friend's row goes.
    model.ShowFriends([this](UIFriendItemViewModel& row) {
        row.SendCmd.Subscribe([this](const auto* who) { OnSendCmd(*who); }).EndWith(row.Bindings());
        row.ReceiveCmd.Subscribe([this](const auto* who) { OnReceiveCmd(*who); }).EndWith(row.Bindings());
    });
}
void UIFriendsController::ShowFriends() {
    const auto model = Model();
    if (!model) return;
    ShowFriends(*model);
    model->HasOffers = false;  // others may lend now
    // On the borrowing tab this fetches the offers anew at once. On the other it does nothing, and
    // the cleared flag makes the next opening of the tab fetch them.
    OnTabChange(*model, model->TabProperty.Value());
    RefreshRows();
}

void UIFriendsController::RefreshRows() {
    const auto model = Model();
    if (!model) return;
    // Catches friends who came or went without an event, as long as their number has changed.
    if (model->FriendsCollection.Count() != std::ssize(Me::Instance()->FriendsInfo.FriendList))
        ShowFriends(*model);
    // Has the bound cells draw themselves again, which is also how they notice a point given or
    // taken.
    for (const auto& row : model->FriendsCollection.Items())
        row->DataRefreshCmd.Execute();
    if (model->TabProperty.Value() == UIFriendsViewModel::Mercenaries && !model->IsLendingShown()) {
        // OnTabChange would return before its request if the flag were still set.
        model->HasOffers = false;
        OnTabChange(*model, UIFriendsViewModel::Mercenaries);
    }
    // The count of friends and the quick send button belong to the screen and not to a row, so the
    // screen has to be drawn again too.
    model->SetDirty();
}

void UIFriendsController::OnSendCmd(const UIFriendItemViewModel& row) {
    if (!row.AllowSendFriendShip()) return;
    Ask(Network::NetGiveFriendShipPoint(row.FriendId()), [this](const auto&) { RefreshRows(); });
}
void UIFriendsController::OnReceiveCmd(const UIFriendItemViewModel& row) {
    Ask(Network::NetRecevieFriendShipPoint(row.FriendId(), false), [this](const auto&) { RefreshRows(); });
}
void UIFriendsController::OnQuickSendCmd() {
    // The same request as for taking one friend's points, with its last argument true.
    Ask(Network::NetRecevieFriendShipPoint("", true), [this](const auto&) { RefreshRows(); });
}

// === Their heroes

void UIFriendsViewModel::ShowBorrowed() {
    const auto& borrowed = Me::Instance()->BorrowHerosInfo.BorrowHeroList;
    // There is a tile for each of the three places; those without a loan hold no card. An empty
    // collection therefore means something else, which IsLendingShown relies on.
    BorrowHeroCollection.Clear();
    for (size_t i = 0; i < BORROWED_PLACES; ++i)
        BorrowHeroCollection.Add(
            std::make_shared<UICardBorrowItemViewModel>(i < borrowed.size() ? borrowed[i] : nullptr));
}
bool UIFriendsViewModel::IsLendingShown() const {
    const BorrowHerosInfo& lending = Me::Instance()->BorrowHerosInfo;
    // Compared only while offers are loaded, because m_applications was noted with the last reply.
    // A different number of applications since then means the offers are out of date.
    if (HasOffers && lending.ApplyingHeros.size() != m_applications) return false;
    // When the countdown ends, the view empties the collection while the session may still list
    // the loans. That counts as shown, so they aren't brought back. Once the session's list is
    // empty too, the answer is false and RefreshRows puts the empty places back.
    std::vector<std::shared_ptr<Card>> borrowed = lending.BorrowHeroList;
    // Whose time is over stay away, though the server may take a moment to say so.
    if (BorrowHeroCollection.IsEmpty()) return !borrowed.empty();
    // Filled up with nulls to match the tiles of ShowBorrowed: one loan is compared as card, null,
    // null. Without this, a free place would look like a change at each refresh.
    borrowed.resize(BORROWED_PLACES);
    return std::ranges::equal(BorrowHeroCollection, borrowed, {},
                              [](const auto& place) { return place->Card; });
}

void UIFriendsViewModel::ShowOffers(const Protocol::S2CGetBorrowHeroListAck& reply) {
    HasOffers = true;
    // Remembered for IsLendingShown, which takes a different number later on as a reason to fetch
    // again.
    m_applications = Me::Instance()->BorrowHerosInfo.ApplyingHeros.size();
    MindLevel = reply.MindLinkLevel;
    AllFriendHeros.clear();
    for (const auto& offer : reply.Heros) {
        // Offers without a summary are dropped here, and the code below follows HeroSummary
        // without asking again.
        if (offer.HeroSummary)
            AllFriendHeros.push_back(std::make_shared<Protocol::BorrowHeroItemProto>(offer));
    }
    // One tile for each hero: of the best copy at home, or else of the best.
    std::vector<int> heroes;
    for (const Offer& offer : AllFriendHeros) {
        if (!std::ranges::count(heroes, HeroIdOf(*offer))) heroes.push_back(HeroIdOf(*offer));
    }
    GroupHeros.clear();
    for (const int hero : heroes) {
        std::vector<Offer> copies;
        std::ranges::copy_if(AllFriendHeros, std::back_inserter(copies),
                             [hero](const Offer& offer) { return HeroIdOf(*offer) == hero; });
        // Sorted best first, so the first copy found at home is also the best one there. With
        // quality 5 lent out and 4 and 3 at home, the tile shows 4; if all three were lent, it
        // would show 5 in grey.
        std::ranges::stable_sort(copies, std::greater(),
                                 [](const Offer& offer) { return offer->HeroSummary->Quality; });
        const auto atHome =
            std::ranges::find_if(copies, [](const Offer& offer) { return offer->BorrowName.empty(); });
        Protocol::HeroSummaryInfoProto summary =
            *(atHome == copies.end() ? copies.front() : *atHome)->HeroSummary;
        // The tile shows the level from the reply, not the owner's, so it has to be set before the
        // card is made from the summary.
        summary.Level = MindLevel;
        const std::shared_ptr<Card> card = Card::CreateFormHeroSummaryInfoProto(summary);
        if (!card) continue;
        const Tile& tile = GroupHeros.emplace_back(std::make_shared<UICardItemViewModel>(card));
        tile->CardLocalId = -1;
        tile->IsGray = atHome == copies.end();
    }
    std::ranges::stable_sort(GroupHeros, std::greater(), [](const Tile& tile) { return tile->Quality; });
    // New offers keep the filter the player has chosen. It holds a faction or a profession, not
    // both, so the larger number is the one that was set: faction 0 and profession 3 lead to
    // Filter(false, 3).
    Filter(m_filter.m_faction > 0, std::max(m_filter.m_faction, m_filter.m_profession));
}

void UIFriendsViewModel::Filter(bool isFaction, int id) {
    // Choosing by faction drops a chosen profession and the other way round. Numbers below zero
    // count as 0.
    m_filter =
        isFaction ? CardFilter{.m_faction = std::max(id, 0)} : CardFilter{.m_profession = std::max(id, 0)};
    // Starts from all tiles each time, so a wider filter brings back what a narrower one had
    // hidden.
    std::vector<Tile> shown = GroupHeros;
    std::erase_if(shown,
                  [this](const Tile& tile) { return !m_filter.Matches(tile->Faction, tile->Profession); });
    FriendHeroFilterCollection.Clear();
    FriendHeroFilterCollection.AddRange(shown);
}

int UIFriendsViewModel::CountApplied() const {
    // Counts over all heroes and not just the one in the popup, since the limit it is held against
    // covers all applications together.
    return static_cast<int>(std::ranges::count(AllFriendHeros, LoanStatus::Applying,
                                               [](const Offer& offer) { return offer->Status; }));
}

std::vector<std::shared_ptr<UICardBorrowItemViewModel>> UIFriendsViewModel::CopiesOf(int heroId) const {
    std::vector<std::shared_ptr<UICardBorrowItemViewModel>> copies;
    for (const Offer& offer : AllFriendHeros) {
        const auto* const hero = ConfigManager::Instance().FindHeroTemplate(heroId);
        if (!hero || HeroIdOf(*offer) != heroId) continue;
        // Unlike the tiles, these cards also get gear, chosen by the shared level and the hero's
        // profession.
        const std::shared_ptr<Card> card =
            Card::CreateFormHeroSummaryInfoProto(*offer->HeroSummary, GearAt(MindLevel, hero->Profession));
        if (!card) continue;
        card->Master = offer->MasterId;
        card->SetLevelAndRefreshSkills(MindLevel);
        const auto& copy = copies.emplace_back(std::make_shared<UICardBorrowItemViewModel>(card));
        // The copy shares the offer with AllFriendHeros, so both see the same status.
        copy->ItemProto = offer;
        copy->BorrowName = offer->BorrowName;
        copy->BorrowGender = offer->BorrowGender;
        copy->BorrowApplyCount.Set(offer->ApplyCount);
        copy->IsApplyedProperty.Set(offer->Status == LoanStatus::Applying);
    }
    // Copies at home come before lent ones, and better ones first within each group: a lent 5 with
    // a 3 and a 4 at home gives 4, 3, 5.
    std::ranges::stable_sort(copies, [](const auto& a, const auto& b) {
        return a->IsLent() != b->IsLent() ? b->IsLent() : a->Card->Quality() > b->Card->Quality();
    });
    return copies;
}

void UIFriendsController::OnTabChange(UIFriendsViewModel& model, int tab) {
    if (tab != UIFriendsViewModel::Mercenaries) return;
    // The loans come from the session, so they can be shown at once, whether or not a request
    // follows.
    model.ShowBorrowed();
    // Without friends there is nobody to lend, so nothing is asked.
    if (model.HasOffers || Me::Instance()->FriendsInfo.FriendList.empty()) return;
    Look(model, Network::NetGetBorrowListReq(), [this, &model](const auto& reply) {
        model.ShowOffers(reply);
        model.SetDirty();
        // A popup that is still open shows copies of the old offers and is filled again. The
        // pointer is weak, so a closed one is simply passed over.
        if (const auto popup = popupSelectCardBorrowViewModel.lock()) ShowCopies(model, *popup);
    });
}

void UIFriendsController::OnOpenBorrowCardCmd(const UICardItemViewModel& tile) {
    const auto model = Model();
    if (!model || !tile.Card) return;
    AskPopup<UIPopupSelectCardBorrowViewModel>([&](UIPopupSelectCardBorrowViewModel& popup) {
        // Has to be set before ShowCopies, which looks the copies up by it.
        popup.HeroId = tile.Card->Id;
        ShowCopies(*model, popup);
        popupSelectCardBorrowViewModel =
            std::static_pointer_cast<UIPopupSelectCardBorrowViewModel>(popup.shared_from_this());
    });
}

void UIFriendsController::ShowCopies(const UIFriendsViewModel& model,
                                     UIPopupSelectCardBorrowViewModel& popup) {
    const auto copies = model.CopiesOf(popup.HeroId);
    for (const auto& copy : copies) {
        // The copy owns the command and the command owns this handler, so a shared pointer in here
        // would keep the copy alive for good.
        copy->ApplyCmd.Subscribe([this, weak = std::weak_ptr(copy)](auto*) { OnBorrowApplyCmd(weak.lock()); })
            .EndWith(copy->Bindings());
        copy->CancelCmd
            .Subscribe([this, weak = std::weak_ptr(copy)](auto*) { OnBorrowCancelCmd(weak.lock()); })
            .EndWith(copy->Bindings());
    }
    popup.CardList.Clear();
    popup.CardList.AddRange(copies);
    popup.BorrowApplyNum.Set(model.CountApplied());
}

void UIFriendsController::AskForHero(const std::shared_ptr<UICardBorrowItemViewModel>& item, bool isWanted) {
    const auto model = Model();
    const auto* const global = ConfigManager::Global();
    if (!model || !item) return;
    // The limit only stops new applications; withdrawing one is still possible when it is reached.
    // With a limit of 5, the sixth gets the prompt and no request is sent. Without the
    // configuration, the decision is left to the server.
    if (isWanted && global && global->BorrowHero && model->CountApplied() >= global->BorrowHero->ApplyMax)
        return ShowPrompt("UI_MERCENARY_APPLY_NUM_LIMIT");
    Ask(Network::NetBorrowHeroReq(item->ItemProto, isWanted), isWanted ? CANT_BORROW : CANT_WITHDRAW,
        [this, item, isWanted](const auto&) {
            // The copy on display is corrected in place, so the button and the number change
            // without fetching the offers again.
            item->BorrowApplyCount.Set(item->BorrowApplyCount.Value() + (isWanted ? 1 : -1));
            item->IsApplyedProperty.Set(isWanted);
            const auto popup = popupSelectCardBorrowViewModel.lock();
            // Popup and model are looked up anew, as either may have gone while the request was
            // under way. The item itself is held by the handler.
            if (popup && Model()) popup->BorrowApplyNum.Set(Model()->CountApplied());
            EndDoubleTap();  // the opposite button stands there now
        });
}

// === View

void UIFriendsView::Describe(Description& d) {
    using platform::Optional;
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, textFriendNumber, friendList, objBuddy, objMercenary, objTabBuddy, objTabMerc, points,
                 borrowNoticeList, fillterControl, mercenaryTimer);
    d.Link("btnQuickSend", btnQuickSend, Optional)
        .Template("objPoint", objPoint)
        .Field("cardItems", cardItems);
    VELMOR_HANDLERS(d, OnTabBuddyActice, OnTabMercenaryActive, OnQuickSendClick, OnAddFriendClick,
                    OnChatClick, OnBorrowNoticesClick, ShowHelp);
}

void UIFriendsView::Bind() {
    // Set before the base class binds, as that may already draw and start the countdown, which
    // needs this format.
    mercenaryTimer->OnGetDateString = TimeToReturn;
    UIScreenView::Bind();  // draws at once when there is news already
    UIFriendsViewModel& model = *Model();
    SetShown(objTabMerc.Get(), Me::Instance()->FunctionIsOpen(Template::UnlockFunctionType::BorrowTab));
    friendList->OnPoint = [this](const UIFriendItemView& row, bool isGiven) { SendPoint(row, isGiven); };
    friendList->Bind(model.FriendsCollection);
    borrowNoticeList->OnBorrowItemClick = [this](UICardIconComponent& icon) { OnBorrowItemClick(icon); };
    borrowNoticeList->Bind(model.FriendHeroFilterCollection);
    fillterControl->FilterCallback = [this](bool isFaction, int id) { OnFilterCallback(isFaction, id); };
    mercenaryTimer->OnTimerEnd = [this](UIUpdateTimerUTC& timer) {
        // Emptied, not filled with free places: IsLendingShown reads an empty collection as loans
        // that are over, and the cells get empty models in Refresh.
        Model()->BorrowHeroCollection.Clear();
        timer.SetText("");
    };
    RefreshOn(model.TabProperty, model.FriendsCollection, model.BorrowHeroCollection);
}
void UIFriendsView::Unbind() {
    // Taken off before the model goes, since OnFilterCallback uses Model() without asking whether
    // there is one.
    fillterControl->FilterCallback = nullptr;
    UIScreenView::Unbind();
}

void UIFriendsView::Refresh() {
    UIScreenView::Refresh();
    if (!Model()) return;
    const UIFriendsViewModel& model = *Model();
    const auto* const global = ConfigManager::Global();
    LabelTextX::SetTextValue(textFriendNumber, "{2}{0}/{1}", model.FriendsCollection.Count(),
                             global && global->FriendLimit ? global->FriendLimit->Friend : 0,
                             LanguageManager::GetText("UI_FRIEND_HAVE_BUDDY"));
    if (btnQuickSend) btnQuickSend->SetInteractable(model.AllowsQuickSend(), "UI_WHY_ALL_GIVEN");
    friendList->CheckListEmpty();
    // Until the offers have arrived, an empty list says nothing yet. Without friends no request is
    // sent, so then the list can be judged at once.
    if (model.HasOffers || model.FriendsCollection.IsEmpty()) borrowNoticeList->CheckListEmpty();

    const bool isBorrowing = model.TabProperty.Value() == UIFriendsViewModel::Mercenaries;
    objBuddy->SetActive(!isBorrowing);
    objMercenary->SetActive(isBorrowing);
    (isBorrowing ? objTabMerc : objTabBuddy)->SetOn(true);
    // The collection is empty before the tab is first opened and after the countdown ends, so
    // cells without a place get a model with no card.
    for (size_t i = 0; i < cardItems.size(); ++i) {
        const auto& places = model.BorrowHeroCollection.Items();
        cardItems[i]->SetViewModelObject(i < places.size() ? places[i]
                                                           : std::make_shared<UICardBorrowItemViewModel>());
    }
    // Leaving the tab forgets the countdown, so that coming back starts it afresh.
    if (!isBorrowing) m_isCountingDown = false;
    if (isBorrowing) ShowReturn();
}

// The flag remembers whether the last drawing had a loan. The first drawing with one turns it from
// false to true and starts the timer; later ones find it true and leave the timer running. The
// exchange stands first in its condition so that the flag is also updated when there is no loan,
// which lets a later loan start the timer again.
void UIFriendsView::ShowReturn() {
    const bool hasBorrowed = std::ranges::any_of(Model()->BorrowHeroCollection,
                                                 [](const auto& place) { return place->Card != nullptr; });
    SetShown(mercenaryTimer.Get(), hasBorrowed);
    const auto* const global = ConfigManager::Global();
    // Once: after the end the next one would be a week ahead.
    if (std::exchange(m_isCountingDown, hasBorrowed) || !hasBorrowed || !global) return;
    mercenaryTimer->SetEndTimeFromServerUTC(TimerUtil::GetWeekendRefreshTime(
        static_cast<Weekday>(global->BorrowHeroRetrunTime), GameSettings::GetDaliyRefreshTimeSpan()));
    mercenaryTimer->BeginUpdate();
}

// From who gives it to who gets it.
void UIFriendsView::SendPoint(const UIFriendItemView& row, bool isGiven) {
    // Rows without a button for points have no place for the flight to begin or end.
    if (!row.Present()) return;
    const platform::Canvas* const canvas = Object()->InParents<platform::Canvas>();
    const SceneObject* const from = isGiven ? points.Get() : row.Present();
    const SceneObject* const to = isGiven ? row.Head()->Object()->Parent() : points.Get();
    // Hung on the nearest canvas above, or on the screen if there is none, and not on the row,
    // whose cell may be given to another friend during the flight.
    SceneObject* const point = Clone(objPoint.Get(), canvas ? canvas->Object() : Object());
    point->SetActive(true);
    point->SetPosition(from->Position());
    // Nobody else keeps the clone; it is destroyed when its flight ends.
    Tween::To(point, TweenProperty::WorldPosition, to->Position(), FLIGHT)
        .SetEase(platform::Ease::InQuad)
        .OnFinished([point] { point->Destroy(); });
}

void UIFriendsView::OnTabBuddyActice(bool isOn) {
    // The handler gets both states of the toggle; only switching on chooses a tab, so the tab
    // being left doesn't interfere.
    if (isOn && Model()) Model()->TabProperty.Set(UIFriendsViewModel::Buddies);
}
void UIFriendsView::OnTabMercenaryActive(bool isOn) {
    if (isOn && Model()) Model()->TabProperty.Set(UIFriendsViewModel::Mercenaries);
}

void UIFriendsView::OnFilterCallback(bool isFaction, int id) {
    Model()->Filter(isFaction, id);
}
void UIFriendsView::OnBorrowItemClick(const UICardIconComponent& icon) {
    if (icon.GetCardModel()) Model()->OpenBorrowCardCmd.Execute(icon.GetCardModel());
}

void UIFriendsView::OnAddFriendClick() {
    AskPopup<UIPopupFriendNoticeViewModel>(
        [](UIPopupFriendNoticeViewModel& popup) { popup.TabProperty.Set(UIPopupFriendNoticeViewModel::Add); },
        [this](DialogResult) { ToForeground(); })
        .EndWith(Bindings());
}
void UIFriendsView::OnChatClick() {
    AskPopup<UIPopupChatViewModel>(nullptr, [this](DialogResult) { ToForeground(); }).EndWith(Bindings());
}
void UIFriendsView::OnBorrowNoticesClick() {
    AskPopup<UIPopupCardBorrowNoticeViewModel>(nullptr, [this](DialogResult) {
        ToForeground();
    }).EndWith(Bindings());
}

void UIFriendsView::OnGetToForeground() {
    UIScreenView::OnGetToForeground();
    ToForeground();
}
void UIFriendsView::ToForeground() {
    // Runs when the screen comes to the front and when one of its popups closes, so a notice of
    // new friends that came up in the meantime is cleared as well.
    RedDots::Current().SetNewNotice(NewNoticeType::NewFriend, 0);
}

}  // namespace VelmorGames
