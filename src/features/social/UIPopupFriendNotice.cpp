/*
 * Runs the popup with three pages: requests from others, players to ask, and blocked players.
 * ShowPage switches between them and fills the one that opens, from FriendsInfo or from the
 * server. The rows are view models whose commands lead back to handlers here, which send the
 * request. Answered requests leave the page by way of FriendsInfo, while asked and unblocked
 * players are taken out of the popup's own lists. Refresh draws counts, buttons and the countdown
 * from that state.
 */
#include "features/social/UIPopupFriendNotice.h"

#include <algorithm>

#include "features/social/AskFriend.h"
#include "framework/services/TimerUtil.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextInput.h"
#include "platform/ui/Toggle.h"
#include "session/model/Me.h"
#include "session/net/NewNoticeManager.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace VelmorGames {
namespace {

using Row = UIPopupFriendNoticeViewModel::Row;

// The server's reply when there is no request left to answer; the local copy is then dropped.
constexpr int NO_NOTICE = 2;
constexpr ReplyTip CANT_ACCEPT[] = {{3, "UI_MYFRIEND_COUNT_MAX"}, {4, "UI_FRIEND_COUNT_MAX"}};

const Template::GlobalConfigTemplate::FriendLimit_& FriendLimits() {
    // Stands in while the configuration has no limits, so that a reference can be returned in
    // either case.
    static const Template::GlobalConfigTemplate::FriendLimit_ NONE;
    const auto* const global = ConfigManager::Global();
    return global && global->FriendLimit ? *global->FriendLimit : NONE;
}

// When others may be asked for again.
int64_t RefreshTime() {
    const auto* const global = ConfigManager::Global();
    const int64_t seconds = global && global->FriendPush ? global->FriendPush->Interval : 0;
    // The stored time is in milliseconds and the interval in seconds: a last refresh at 1000000
    // with an interval of 30 gives 1030000. Without a configured interval there is no wait.
    return Me::Instance()->FriendsInfo.LastRefreshRecommendedTime + seconds * 1000;
}

void ShowCount(platform::Label* label, size_t count, int most) {
    LabelTextX::SetTextValue(label, "{0}/{1}", count, most);
}

bool IsOf(const Row& row, const std::string& playerId) {
    return row->FriendId() == playerId;
}

void Remove(Collection<Row>& rows, const std::string& playerId) {
    // Backwards, so that removing a row doesn't shift those still to be checked.
    for (int i = rows.Count() - 1; i >= 0; --i) {
        if (IsOf(rows[i], playerId)) rows.RemoveAt(i);
    }
}

}  // namespace

void UIPopupFriendNoticeViewModel::RefreshAddFriendList() {
    // Either list is unset until it has been loaded, and the page is then left empty.
    const auto& shown = IsSearched ? SearchFriends : RecommendedFriends;
    RecommendedFriendList.Clear();
    if (shown) RecommendedFriendList.AddRange(*shown);
}

// Takes a player out of both sources, not just off the page, or the next RefreshAddFriendList
// would bring him back. Pass an id that isn't stored in one of the rows, since they are erased
// here.
void UIPopupFriendNoticeViewModel::RemoveAsked(const std::string& playerId) {
    const auto leave = [&playerId](auto& rows) {
        return rows && std::erase_if(*rows, [&](const Row& row) { return IsOf(row, playerId); }) > 0;
    };
    leave(RecommendedFriends);
    const bool wasFound = leave(SearchFriends);
    // Usually just the one row goes and the others keep their place. If this took the last search
    // result, the page returns to the recommendations: a search that found one player ends once he
    // is asked. A search that found nobody stays open, as wasFound is false. That flag also guards
    // SearchFriends, which may be unset.
    if (!IsSearched || !wasFound || !SearchFriends->empty()) return Remove(RecommendedFriendList, playerId);
    IsSearched = false;
    RefreshAddFriendList();
}

// --- View

void UIPopupFriendNoticeView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, objRequestion, objAddFriend, objBlacklist, requestionList, recommendedList, blacklist,
                 textFriendNumber, textRequestion, textFriendNumber2, textBlackNumber, btnAgreeAll,
                 btnIgnoreAll, btnRefresh, btnRemoveInputText, objNotFind, inputName, refreshTimer);
    d.Field("toggles", toggles);
    VELMOR_HANDLERS(d, OnTabRequestActive, OnTabAddActive, OnBlacklistActive, OnAgreeAllClick,
                    OnIgnoreAllClick, OnRefreshClick, OnSearchClick, OnRemoveInputText);
}

void UIPopupFriendNoticeView::Bind() {
    UIPopupViewBase::Bind();
    UIPopupFriendNoticeViewModel& model = *Model();
    // No page has this number, so the first ShowPage goes through even for page 0.
    m_page = -1;
    lastSearchName.clear();
    inputName->SetPlaceholder(LanguageManager::GetText("UI_FRIEND_SEARCH_HINT"));
    inputName->Entered.Subscribe([this] { OnSearchClick(); }).EndWith(Bindings());
    refreshTimer->OnTimerEnd = [this](UIUpdateTimerUTC&) { MarkStale(); };
    refreshTimer->OnGetDateString = [](TimeSpan left) {
        // Whole seconds, so 90500 ms are shown as 90, and a time already past as 0.
        return std::to_string(std::max<int64_t>(left.MsDown() / 1000 % 3600, 0));
    };
    requestionList->Bind(model.RequestionNoticeList);
    recommendedList->Bind(model.RecommendedFriendList);
    blacklist->Bind(model.BlackList);

    // Requests come, and go when they are answered elsewhere or taken back.
    if (NewNoticeManager* const notices = NewNoticeManager::Instance()) {
        notices->OnChanged
            .Subscribe([this](NewNoticeType type, int) {
                // Until a first page is open there is nothing to update; ShowPage fills the
                // requests itself.
                if (type == NewNoticeType::FriendAdd && m_page >= 0) RefreshRequestionList();
            })
            .EndWith(Bindings());
    }
    FriendsInfo& friends = Me::Instance()->FriendsInfo;
    friends.OnAddFriends
        .Subscribe([&model](const auto& added) {
            // Whoever has become a friend, by whatever way, needn't be offered as a candidate any
            // longer.
            for (const FriendsInfo::FriendPtr& who : added)
                model.RemoveAsked(who->SummaryInfo.PlayerId);
        })
        .EndWith(Bindings());
    // Refresh takes its counts and button states from these sources.
    RefreshOn(friends.OnAddFriends, friends.OnRemoveFriend, model.RequestionNoticeList,
              model.RecommendedFriendList, model.BlackList);
    WhenReconnected(model, [this] {
        // Asks again only if no recommendations have been loaded yet, so a reconnect doesn't
        // replace a list that the player is looking at.
        if (Model() && m_page == UIPopupFriendNoticeViewModel::Add && !Model()->RecommendedFriends)
            NetRecommendedFriends();
    });
    // Comes last, because changing the tab fills the lists bound above and relies on the m_page
    // reset.
    model.TabProperty.Subscribe([this](int tab) { OnTabChange(tab); }).EndWith(Bindings());
}

void UIPopupFriendNoticeView::Refresh() {
    if (!Model()) return;
    const UIPopupFriendNoticeViewModel& model = *Model();
    const FriendsInfo& friends = Me::Instance()->FriendsInfo;
    ShowCount(textFriendNumber, friends.FriendList.size(), FriendLimits().Friend);
    ShowCount(textFriendNumber2, friends.FriendList.size(), FriendLimits().Friend);
    ShowCount(textRequestion, friends.AddNotices.size(), FriendLimits().Apply);
    ShowCount(textBlackNumber, static_cast<size_t>(model.BlackList.Count()), FriendLimits().Black);
    // Goes by the rows on the page rather than by the notices in the model, as OnAgreeAllClick
    // does.
    const bool isAsked = !model.RequestionNoticeList.IsEmpty();
    btnAgreeAll->SetInteractable(isAsked, "UI_FRIEND_NO_REQUESTS");
    btnIgnoreAll->SetInteractable(isAsked, "UI_FRIEND_NO_REQUESTS");
    // Only for a search that was answered with nobody, or the hint would show before any search.
    objNotFind->SetActive(model.IsSearched && model.SearchFriends && model.SearchFriends->empty());
    btnRemoveInputText->SetActive(model.IsSearched);

    // The refresh button and the countdown take turns: exactly one of them is shown. When the
    // countdown ends, OnTimerEnd marks the view stale and the button returns.
    const bool isResting = TimerUtil::CurDateTimeUnix() < RefreshTime();
    btnRefresh->SetActive(!isResting);
    SetShown(refreshTimer.Get(), isResting);
    if (!isResting) return;
    refreshTimer->SetEndTimeFromUTC(RefreshTime());
    refreshTimer->BeginUpdate();
}

void UIPopupFriendNoticeView::OnTabChange(int tab) {
    // The toggles must be in the order of the page numbers, since the index is compared with the
    // tab.
    for (size_t i = 0; i < toggles.size(); ++i)
        toggles[i]->SetOn(static_cast<int>(i) == tab);
    ShowPage(tab);  // also when its toggle was on before
}

void UIPopupFriendNoticeView::ShowPage(int page) {
    using Page = UIPopupFriendNoticeViewModel;
    // Stores the new page and compares the old one in a single step. Going from 0 to 1 yields 0
    // and goes on; a second call with 1 yields 1 and stops, so a toggle and the tab property may
    // both ask for the same page without loading it twice.
    if (!Model() || std::exchange(m_page, page) == page) return;
    objRequestion->SetActive(page == Page::Requests);
    objAddFriend->SetActive(page == Page::Add);
    objBlacklist->SetActive(page == Page::Blocked);
    if (page == Page::Requests) RefreshRequestionList();
    if (page == Page::Add) RecommendedFriendBind();
    if (page == Page::Blocked) GetBlackPlayerList();
    MarkStale();
}

// --- Who asks

void UIPopupFriendNoticeView::RefreshRequestionList() {
    Collection<Row>& rows = Model()->RequestionNoticeList;
    const auto& notices = Me::Instance()->FriendsInfo.AddNotices;
    const auto isAsking = [&notices](const Row& row) {
        return std::ranges::any_of(
            notices, [&row](const auto& notice) { return IsOf(row, notice.Summary->PlayerId); });
    };
    for (int i = rows.Count() - 1; i >= 0; --i) {
        if (!isAsking(rows[i])) rows.RemoveAt(i);
    }
    for (const Protocol::FriendNoticeProto& notice : notices) {
        // Checked against the growing list, so two notices from one player still make one row.
        if (std::ranges::any_of(rows, [&](const Row& row) { return IsOf(row, notice.Summary->PlayerId); }))
            continue;
        const auto row = std::make_shared<UIFriendItemViewModel>(*notice.Summary);
        row->AgreeCmd.Subscribe([this](const auto* who) { OnAgreeCmd(*who); }).EndWith(row->Bindings());
        row->RefuseCmd.Subscribe([this](const auto* who) { OnRefuseCmd(*who); }).EndWith(row->Bindings());
        rows.Add(row);
    }
    MarkStale();
}

void UIPopupFriendNoticeView::OnAgreeCmd(const UIFriendItemViewModel& row) {
    // With a full list of friends the answer is known here, and the server isn't asked.
    if (Me::Instance()->FriendsInfo.IsMax()) return ShowPrompt("UI_MYFRIEND_COUNT_MAX");
    Answer(row.FriendId(), true);
}
// The list follows the model, and the next one moves up to where this one was.
void UIPopupFriendNoticeView::Answer(const std::string& playerId, bool isAgreed) {
    // The handlers capture no view, only a copy of the id, so the model can still be put right
    // after the popup has closed.
    VelmorGames::Ask(
        Network::NetFrinedReplyAdd(playerId, isAgreed), InNotices(CANT_ACCEPT),
        [](const auto&) { EndDoubleTap(); },
        [playerId](const auto& reply) {
            // Taken back, or answered before the connection was lost.
            if (static_cast<int>(reply.Code) == NO_NOTICE)
                Me::Instance()->FriendsInfo.RemoveAddNotice(playerId);
        });
}
void UIPopupFriendNoticeView::OnAgreeAllClick() {
    if (Model()->RequestionNoticeList.IsEmpty()) return;
    // Rows aren't removed by hand: the refresh compares them with AddNotices and drops those that
    // are gone.
    Ask(Network::NetFriendAllAgree(), {}, [this](const auto&) { RefreshRequestionList(); });
}
void UIPopupFriendNoticeView::OnIgnoreAllClick() {
    VelmorGames::Ask(Network::NetFriendAllRefuse(), {}, nullptr, [](const auto& reply) {
        // They have taken it back, and the model hasn't heard of it yet.
        if (static_cast<int>(reply.Code) == NO_NOTICE) Me::Instance()->FriendsInfo.RemoveAllAddNotice();
    });
}

// --- Whom to ask

void UIPopupFriendNoticeView::RecommendedFriendBind() {
    // Once loaded, the recommendations are reused when the player comes back to this page. A
    // search that is still open is shown again too, as IsSearched is left alone.
    if (Model()->RecommendedFriends) return Model()->RefreshAddFriendList();
    Model()->IsSearched = false;
    NetRecommendedFriends();
}

void UIPopupFriendNoticeView::NetRecommendedFriends() {
    // During the wait the server isn't asked; the players kept in FriendsInfo, which outlives this
    // popup, are shown instead.
    if (TimerUtil::CurDateTimeUnix() < RefreshTime()) return LoadRecommendedFriends();
    const auto load = [self = Ref<UIPopupFriendNoticeView>(this)] {
        // The answer may come after the popup has closed. The view is then left alone, though the
        // new players have been stored for next time.
        if (self && self->Model()) self->LoadRecommendedFriends();
    };
    VelmorGames::Ask(
        Network::NetRecommendedFriend(), {},
        [load](const auto& reply) {
            // Stored before load runs, which reads them from there. After a failed request load
            // shows those from before.
            Me::Instance()->FriendsInfo.RecommendedFriends = reply.SummaryInfos;
            load();
        },
        [load](const auto&) { load(); });
}

void UIPopupFriendNoticeView::LoadRecommendedFriends() {
    // Replaces the earlier rows, and sets the list even if there is nobody to recommend, which
    // marks it as loaded. While a search is open, RefreshAddFriendList goes on showing the
    // results, so a late answer doesn't push them off the page.
    auto& rows = Model()->RecommendedFriends.emplace();
    for (const auto& who : Me::Instance()->FriendsInfo.RecommendedFriends)
        rows.push_back(MakeCandidate(who));
    Model()->RefreshAddFriendList();
}

// Recommended and found players both get their rows here, so asking works the same way in either
// list.
UIPopupFriendNoticeView::Row UIPopupFriendNoticeView::MakeCandidate(
    const Protocol::PlayerSummaryInfoProto& who) {
    const auto row = std::make_shared<UIFriendItemViewModel>(who);
    row->AddCmd.Subscribe([this](const auto* asked) { OnAddCmd(*asked); }).EndWith(row->Bindings());
    return row;
}

void UIPopupFriendNoticeView::OnRefreshClick() {
    if (TimerUtil::CurDateTimeUnix() < RefreshTime()) return;
    // Only the flag and the name are reset; the found players stay on the page until the
    // recommendations are loaded.
    LeaveSearch();
    NetRecommendedFriends();
    // Has to follow NetRecommendedFriends, which checks the same time: set earlier, it would make
    // that call reuse the old players instead of asking the server. The wait begins with the
    // click, whatever the answer.
    Me::Instance()->FriendsInfo.LastRefreshRecommendedTime = TimerUtil::CurDateTimeUnix();
    MarkStale();
}

void UIPopupFriendNoticeView::OnSearchClick() {
    const std::string name(platform::detail::TrimText(inputName->Text()));
    // The name last answered isn't searched again. It is remembered only when the answer comes, so
    // a failed search can be repeated at once, and LeaveSearch forgets it.
    if (name.empty() || name == lastSearchName) return;
    Ask(Network::NetSearchPlayerInfo(name), {}, [this, name](const auto& reply) {
        lastSearchName = name;
        Model()->IsSearched = true;
        auto& rows = Model()->SearchFriends.emplace();
        for (const auto& who : reply.SummaryInfos)
            rows.push_back(MakeCandidate(who));
        Model()->RefreshAddFriendList();
    });
}

void UIPopupFriendNoticeView::OnRemoveInputText() {
    // The search must be left before the list is refreshed, since IsSearched decides which players
    // are shown.
    LeaveSearch();
    inputName->SetText("");
    Model()->RefreshAddFriendList();
}
void UIPopupFriendNoticeView::LeaveSearch() {
    Model()->IsSearched = false;
    lastSearchName.clear();
}

void UIPopupFriendNoticeView::OnAddCmd(const UIFriendItemViewModel& row) {
    Ask(Network::NetFriendAdd(row.PlayerSummaryInfo()), CANT_ASK_FRIEND,
        [this, id = row.FriendId()](const auto&) {
            Model()->RemoveAsked(id);
            EndDoubleTap();
            ShowPrompt("UI_FRIEND_ADD_NTF_SUCCESS");
        });
}

// --- Who is blocked

void UIPopupFriendNoticeView::GetBlackPlayerList() {
    // A list with rows in it is kept while the popup is open; an empty one is asked for again on
    // each visit to the page.
    if (!Model()->BlackList.IsEmpty()) return;
    Look(*Model(), Network::NetGetBlackPlayerList(), [this](const auto& reply) {
        if (!Model()) return;  // the popup is closing
        // Two answers can arrive if the page was left and opened again before the first one came;
        // without this each player would be listed twice.
        Model()->BlackList.Clear();
        for (const auto& who : reply.Items) {
            const auto row = std::make_shared<UIFriendItemViewModel>(who);
            row->RemoveCmd.Subscribe([this](const auto* freed) { OnRemoveCmd(*freed); })
                .EndWith(row->Bindings());
            Model()->BlackList.Add(row);
        }
    });
}

void UIPopupFriendNoticeView::OnRemoveCmd(const UIFriendItemViewModel& row) {
    Ask(Network::NetSetBlackPlayer(row.FriendId(), false), {}, [this, id = row.FriendId()](const auto&) {
        // The unblocked player is taken out here by the copied id, as the list isn't fetched again
        // while it has rows.
        Remove(Model()->BlackList, id);
        EndDoubleTap();
    });
}

}  // namespace VelmorGames
