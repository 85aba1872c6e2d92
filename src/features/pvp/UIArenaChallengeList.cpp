/*
 * Shows the rivals on offer and leads from a chosen one to the lineup. ArenaRivalsViewModel asks
 * the server, turns the reply into rows and fires ReloadCmd, on which ArenaRivalsView fills its
 * list and brings prices and tickets up to date. The same pair serves a screen and a popup; the
 * popup also closes once a challenge has opened the lineup. Whether a challenge is free depends on
 * the VIP level and on NormalChallengeCount, so that count has to be right before a reply is
 * shown.
 */
#include "features/pvp/UIArenaChallengeList.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "features/cards/items/ItemPopups.h"
#include "features/chapter/UIPopupMissionInfos.h"
#include "features/lineup/UILineupViewModel.h"
#include "framework/services/LanguageManager.h"
#include "session/model/DailyRefresh.h"
#include "session/model/Me.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

// Texts for the reply codes of each request; the same code may mean something else to another
// request.
constexpr ReplyTip NO_RIVALS[] = {{2, "UI_MSG_NOT_ENOUGH"}, {3, "UI_MSG_NO_FREE_TIME"}};
constexpr ReplyTip NO_TICKETS[] = {{2, "UI_MSG_NOT_ENOUGH"}};

// Both ways to a fight, the row's button and the mission popup, end here, so the lineup gets the
// same data from either.
void OpenFormationView(const UIArenaChallengeItemViewModel& rival, bool isAutoFight) {
    OpenScreen<UILineupViewModel>([&](UILineupViewModel& lineup) {
        lineup.DuplicateId = 0;
        lineup.IsAutoFight = isAutoFight;
        lineup.BattleMode = BattleMode::PVPNormal;
        lineup.TargetPlayer = rival.Rival;
        lineup.PlayerEnemy = rival.Player();
        lineup.PvpEnemyIsRobot = rival.Info().IsRobot;
        for (const auto& hero : rival.Info().DefendFormation) {
            // Every hero's id is kept, but a card is added only if one could be made. The two
            // lists can differ in length, so don't match them by index.
            lineup.PvpEnemyDefendHeroes.push_back(hero.HeroId);
            if (auto card = Card::CreateFromPlayerHeroInfoExtProto(hero, rival.Id()))
                lineup.PvpEnemyDefendCards.push_back(std::move(card));
        }
    });
}

}  // namespace

// --- Tickets

int ArenaTickets::Price() {
    const auto& challenge = ConfigManager::Global()->PvpChallenge;
    // Without the setting the price and the number owned are both 0, so IsEnough() holds.
    return challenge ? challenge->CostCount : 0;
}
int64_t ArenaTickets::Owned() {
    const auto& challenge = ConfigManager::Global()->PvpChallenge;
    return challenge ? Me::Instance()->GetItemCount(challenge->CostId) : 0;
}
int ArenaTickets::FreeLeft(int vipLevel, int made) {
    const auto* const vip = ConfigManager::Instance().FindVIPLevelTemplate(vipLevel);
    // Never below zero: a limit of 5 with 3 made leaves 2, and with 7 made leaves 0. An unknown
    // VIP level has no free challenges.
    return vip ? std::max(vip->PVPFreeLimit - made, 0) : 0;
}

// --- A rival

UIArenaChallengeItemViewModel::UIArenaChallengeItemViewModel(
    const Protocol::S2CPvpGetRivalsAck::RivalInfoProto& rival)
    : PlayerRowViewModel({.Info = rival.PlayerInfo && rival.PlayerInfo->PlayerSummary
                                      ? *rival.PlayerInfo->PlayerSummary
                                      : Protocol::PlayerSummaryInfoProto(),
                          .IsRobot = rival.PlayerInfo && rival.PlayerInfo->IsRobot,
                          .IsPVP = true,
                          .DefendFormation = rival.DefenseFormations}),
      Rival(VelmorGames::Player::FromProto(Player(), Info().IsRobot)) {
    // The summary carries no arena score; it comes from the rank here, and the row's Bind reads it
    // from Rival->PVP. A reply without player info still makes a row, with an empty summary.
    if (rival.PlayerInfo) Rival->PVP.Reload(rival.PlayerInfo->PlayerRank);
}
std::string UIArenaChallengeItemViewModel::Duplicate() const {
    // The stage id comes from the server and may have no entry in the local tables; the text is
    // then empty.
    const auto* const stage = ConfigManager::Instance().FindDuplicateTemplate(Player().MainDuplicateId);
    return stage ? std::string(stage->Tip) : "";
}

void UIArenaChallengeItemView::Describe(Description& d) {
    PlayerRow::Describe(d);
    VELMOR_LINKS(d, textDuplicate, textScore, textCost, objFree, objCost);
    VELMOR_HANDLERS(d, OnChallengeClick, OpenMissionView);
}
void UIArenaChallengeItemView::Bind() {
    PlayerRow::Bind();
    const UIArenaChallengeItemViewModel& rival = *Model();
    textDuplicate->SetText(rival.Duplicate());
    LabelTextX::SetShortNumber(textScore, rival.Rival->PVP.Score);
    objFree->SetActive(rival.IsFreeChallenge);
    objCost->SetActive(!rival.IsFreeChallenge);
    SetCost();
}
void UIArenaChallengeItemView::SetCost() {
    // Kept apart from Bind so that ArenaRivalsView::Refresh can redraw the cost of rows already
    // shown when the number of tickets changes.
    LabelTextX::SetCost(textCost, ArenaTickets::Owned(), ArenaTickets::Price(),
                        {.m_format = true, .m_symbol = "x"});
}

void UIArenaChallengeItemView::OnChallengeClick() {
    // Tickets are counted at the moment of the click, not when the row was drawn, so tickets
    // bought since then count.
    if (!Model()->CanChallenge()) return ShowPrompt("UI_PVP_NORMAL_MSG_TICKET_NOT_ENOUGH");
    OpenFormationView(*Model(), false);
    // Comes after the lineup was opened, because the popup closes itself in this callback.
    if (OnItemClicked) OnItemClicked();
}
void UIArenaChallengeItemView::OpenMissionView() {
    // The popup's action may run after this row has been refilled or is gone. It therefore holds
    // the rival by shared pointer and its own copy of OnItemClicked, and captures nothing of the
    // view.
    const auto rival = std::static_pointer_cast<UIArenaChallengeItemViewModel>(Model()->shared_from_this());
    AskPopup<UIPopupMissionInfosViewModel>([&](UIPopupMissionInfosViewModel& popup) {
        popup.Type = MissionTypeEnum::PVP;
        popup.PlayerSummaryInfo = rival->ReactivePropertyPlayerSummaryInfo.Value();
        popup.action = [rival, opened = OnItemClicked](bool isAutoFight) {
            OpenFormationView(*rival, isAutoFight);
            if (opened) opened();
        };
    });
}

// --- All of them

void ArenaRivalsViewModel::Show(const Protocol::S2CPvpGetRivalsAck& reply) {
    const auto& settings = ConfigManager::Global()->PvpSetting;
    // Worked out once for the whole reply: free challenges are counted per day, not per rival, so
    // all rows agree.
    const bool isFree =
        ArenaTickets::FreeLeft(Me::Instance()->PlayerInfo->VIPLevel, NormalChallengeCount) > 0;
    std::vector<std::shared_ptr<UIArenaChallengeItemViewModel>> rivals;
    for (const auto& rival : reply.Rivals) {
        const auto row = std::make_shared<UIArenaChallengeItemViewModel>(rival);
        row->IsFreeChallenge = isFree;
        // A player offered twice gets one row, the first: ids A, B, A give A, B.
        const bool isKnown =
            std::ranges::any_of(rivals, [&](const auto& other) { return other->Id() == row->Id(); });
        if (!isKnown) rivals.push_back(row);
    }
    // The refresh costs something once the free ones are used up. With FreeRefresh at 3, a reply
    // with 2 gives 0 and one with 3 gives RefreshCost. Zero makes the button show no price.
    RefreshCost = settings && reply.FreeRefreshTimes >= settings->FreeRefresh ? settings->RefreshCost : 0;
    PlayerCollection.Clear();
    PlayerCollection.AddRange(rivals);
    // Must stay last: subscribers read PlayerCollection and RefreshCost as soon as it fires.
    ReloadCmd.Execute();
}

void ArenaRivalsViewModel::Open() {
    GetChallengeList(false);
    // Each call asks for the list, but the subscriptions below are made once; a view bound a
    // second time would otherwise double every later request.
    if (std::exchange(m_isOpen, true)) return;
    // An answer that was lost may have brought tickets, or a price for the next refresh.
    WhenReconnected(*this, [this] { GetChallengeList(false); });
    WhenDayBegins(*this, [this] {
        // Reset before asking, since Show works out from this count whether challenges are free.
        NormalChallengeCount = 0;
        GetChallengeList(false);
    });
}
void ArenaRivalsViewModel::GetChallengeList(bool isRefresh) {
    // The weak pointer lets the model go while an answer is on its way; a late answer is then
    // dropped.
    Ask(Network::PvpGetRivals(ArenaType, isRefresh), NO_RIVALS, [self = Weak()](const auto& reply) {
        if (const auto rivals = self.lock()) rivals->Show(reply);
    });
}
void ArenaRivalsViewModel::BuyChallengeTicket(int num) {
    Ask(Network::PvpBuyChallengeNum(num), NO_TICKETS, [self = Weak()](const auto&) {
        // The rivals stay the same. Firing ReloadCmd makes the view read the number of tickets and
        // the costs again.
        if (const auto rivals = self.lock()) rivals->ReloadCmd.Execute();
    });
}

void ArenaRivalsView::Describe(Description& d) {
    VELMOR_LINKS(d, objEmpty, objRoot, textRefreshCost, textTickets);
    VELMOR_HANDLERS(d, OnRefreshClick, OnBuyTicketClick);
    d.Template("objItem", objItem);
}
void ArenaRivalsView::Bind() {
    SampleView::Bind();
    objEmpty->SetActive(false);
    // Subscribed before Open() below, so that the reload from the first answer finds its listener.
    Model()->ReloadCmd.Subscribe([this] { ShowList(); }).EndWith(Bindings());
    MarkStale();
    Model()->Open();
}
void ArenaRivalsView::ShowList() {
    const auto& rivals = Model()->PlayerCollection.Items();
    objEmpty->SetActive(rivals.empty());
    items.FillOneByOne(objItem.Get(), objRoot.Get(), rivals,
                       [this](UIArenaChallengeItemView& row, const auto& rival) {
                           // The row receives a copy of the callback as it is now; setting
                           // OnChallengeItemClick later does not reach rows already filled.
                           row.OnItemClicked = OnChallengeItemClick;
                           row.SetViewModelObject(rival);
                       });
    MarkStale();
}
void ArenaRivalsView::Refresh() {
    const int cost = Model()->RefreshCost;
    const std::string refresh = LanguageManager::GetText("BUTTON_REFRESH");
    // A cost of 50 puts the sprite and "50" after the word; at zero the word stands alone.
    LabelTextX::SetTextValue(textRefreshCost,
                             cost > 0 ? Format("{0}  <sprite=8> {1}", refresh, cost) : refresh);
    LabelTextX::SetShortNumber(textTickets, ArenaTickets::Owned());
    // Rows draw their cost from the tickets owned, so they have to follow when that number
    // changes.
    for (UIArenaChallengeItemView* const row : items.Views())
        row->SetCost();
}
void ArenaRivalsView::OnBuyTicketClick() {
    const auto& challenge = ConfigManager::Global()->PvpChallenge;
    // The setting names the item to buy; without it there is nothing to offer.
    if (!challenge) return;
    AskPopup<UIPopupItemBuyViewModel>(
        [&](UIPopupItemBuyViewModel& popup) { popup.ItemId = challenge->CostId; },
        [this](DialogResult result, UIPopupItemBuyViewModel& popup) {
            // Any other way of closing the popup sends no request.
            if (result == DialogResult::Yes) Model()->BuyChallengeTicket(popup.CostNum);
        })
        .EndWith(Bindings());
}

// --- Where they are shown

void UIArenaChallengeListView::Describe(Description& d) {
    UIScreenView::Describe(d);
    d.Link("rivals", rivals);
}
void UIArenaChallengeListView::Bind() {
    UIScreenView::Bind();
    // Screen and rivals' part share this one model, so what the opener set on Rivals, such as the
    // challenges made, is what the part reads.
    rivals->SetViewModelObject(Model()->Rivals);
}

void UIPopupArenaChallengeView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    d.Link("rivals", rivals);
}
void UIPopupArenaChallengeView::Bind() {
    UIPopupViewBase::Bind();
    // Set before the model is given, because rows copy the callback when they are filled. The
    // checked reference covers a call that comes after the popup is gone, as the mission popup
    // keeps a copy too.
    rivals->OnChallengeItemClick = [self = Ref<UIPopupArenaChallengeView>(this)] {
        if (self) self->SetResult(DialogResult::OK);
    };
    rivals->SetViewModelObject(Model()->Rivals);
}

}  // namespace VelmorGames
