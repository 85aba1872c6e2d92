/*
 * Fills two arena popups: the list of recent battles and the rewards of a rank. The battles are
 * asked for once the popup is arranged; the answer goes into the view model's collection first and
 * from there into rows, whose replay buttons call back into the popup to fetch a report and watch
 * it. The rewards need no request: they are looked up in the config tables by rank and arena type,
 * beside a countdown that starts afresh whenever it runs out.
 */
#include "features/pvp/ArenaPopups.h"

#include "battle/hud/WatchFight.h"
#include "config/ConfigManager.h"
#include "framework/services/GameSettings.h"
#include "framework/services/LanguageManager.h"
#include "platform/rx/Timers.h"
#include "session/model/Me.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Tips.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/RewardRow.h"

namespace VelmorGames {
namespace {

// Passed along with the report request, so that reply code 2 has its own text.
constexpr ReplyTip NO_REPORT[] = {{2, "TEXT_MSG_BATTLE_REPLAY_NOT_EXIST"}};

}  // namespace

// --- Battles

UIArenaRecordItemViewModel::UIArenaRecordItemViewModel(
    const Protocol::S2CPvpBattleListAck::BattleItem& battle)
    : PlayerRowViewModel({.Info = *battle.PlayerInfo, .IsRobot = battle.IsRobot, .IsPVP = true}),
      AddScore(battle.AddScore),
      IsAttack(battle.IsAttack),
      IsWin(battle.IsWin),
      ReportToken(battle.ReportToken) {}
// The plus sign is in the format of gains alone, as a negative number brings its own sign: 12
// gives a green "+12", -5 a red "-5". Zero counts as no gain and gives a red "0".
std::string UIArenaRecordItemViewModel::Score() const {
    return Format(AddScore < 1 ? "<color=#FE686A>{0}</color>" : "<color=#66FF29>+{0}</color>", AddScore);
}

void UIPopupArenaRecordViewModel::Show(const Protocol::S2CPvpBattleListAck& reply) {
    PlayerCollection.Clear();
    for (const auto& battle : reply.Items) {
        // The row's constructor dereferences PlayerInfo, so a battle without one has to be left
        // out here.
        if (battle.PlayerInfo) PlayerCollection.Add(std::make_shared<UIArenaRecordItemViewModel>(battle));
    }
}

void UIArenaRecordItemView::Describe(Description& d) {
    PlayerRow::Describe(d);
    VELMOR_LINKS(d, textScore, btnReplay, objChallenge, objDefend);
    VELMOR_HANDLERS(d, OnReplayClick);
}
void UIArenaRecordItemView::Bind() {
    PlayerRow::Bind();
    const UIArenaRecordItemViewModel& battle = *Model();
    textScore->SetText(battle.Score());
    // An empty token means there is nothing to ask a report for, so the button is hidden.
    btnReplay->SetActive(!battle.ReportToken.empty());
    objChallenge->SetActive(battle.IsAttack);
    objDefend->SetActive(!battle.IsAttack);
}
void UIArenaRecordItemView::OnReplayClick() {
    if (OnReplay) OnReplay(Model()->ReportToken);
}

void UIPopupArenaRecordView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, objEmpty, objRoot);
    d.Template("objItem", objItem);
}
void UIPopupArenaRecordView::Bind() {
    UIPopupViewBase::Bind();
    // Hidden until the answer is in; otherwise the popup would claim there were no battles while
    // still waiting.
    objEmpty->SetActive(false);
}
void UIPopupArenaRecordView::DoArrange() {
    UIPopupViewBase::DoArrange();
    Ask(Network::PvpBattleList(Model()->ArenaType), {}, [this](const auto& reply) {
        // The collection must be filled before ShowList, which reads the rows and decides on the
        // empty note from it.
        Model()->Show(reply);
        ShowList();
    });
}
void UIPopupArenaRecordView::ShowList() {
    const auto& battles = Model()->PlayerCollection.Items();
    objEmpty->SetActive(battles.empty());
    items.FillOneByOne(objItem.Get(), objRoot.Get(), battles,
                       [this](UIArenaRecordItemView& row, const auto& battle) {
                           row.SetViewModelObject(battle);
                           // The row knows nothing of requests; it hands its token back and the
                           // popup does the asking.
                           row.OnReplay = [this](const std::string& token) { GetBattleReport(token); };
                       });
}
void UIPopupArenaRecordView::GetBattleReport(const std::string& battleToken) {
    Ask(Network::BattleReport(battleToken), NO_REPORT, [this](const auto& reply) {
        // Closes the list before the fight starts. This happens in the answer's handler, so the
        // popup stays open while the report is awaited.
        SetResult(DialogResult::Close);
        WatchFight({.Player1ReportData = reply.BattleReport, .Player2ReportData = reply.DefendBattleReport});
    });
}

// --- Rewards

const Template::PvpRankRewardTemplate* UIPopupArenaRewardsViewModel::Template() const {
    return ConfigManager::Instance().FindPvpRankRewardTemplate(Rank, static_cast<int>(ArenaType));
}
std::vector<Goods> UIPopupArenaRewardsViewModel::DailyRewards() const {
    const auto* const record = Template();
    // No record for the rank is a normal case: the list is empty and Bind shows the note in place
    // of the rewards.
    return record ? RewardRow::GoodsOf(record->DailyRewardss) : std::vector<Goods>();
}
std::vector<Goods> UIPopupArenaRewardsViewModel::SeasonRewards() const {
    const auto* const record = Template();
    return record ? RewardRow::GoodsOf(record->SeasonRewardss) : std::vector<Goods>();
}
// Gives the next payout that is still ahead. With a reward time of 21:00, asking at 20:59 gives
// today's 21:00; asking at 21:00 sharp gives tomorrow's, because the comparison is strict. A
// countdown set from it therefore does not start at zero.
int64_t UIPopupArenaRewardsViewModel::SettlementTime() {
    const int64_t timeOfDay = GameSettings::ParseTimeOfDay(ConfigManager::Global()->PvpRewardTime).MsDown();
    const int64_t today = TimerUtil::GetZeroTime(0) + timeOfDay;
    return TimerUtil::CurDateTimeUnix() < today ? today : TimerUtil::GetTomorrowZeroTime() + timeOfDay;
}

void UIPopupArenaRewardsView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, timerSettement, textRank, textEmptyDaily, textEmptySeason, objDailyRewardRoot,
                 objSeasonRewardRoot);
    VELMOR_HANDLERS(d, OnConfirmClick);
}
void UIPopupArenaRewardsView::Bind() {
    UIPopupViewBase::Bind();
    const UIPopupArenaRewardsViewModel& model = *Model();
    CloseAfter(model.SeasonEnd, "UI_PVP_SEASON_OVER");
    const std::vector<Goods> daily = model.DailyRewards(), season = model.SeasonRewards();
    // Ranks start at 1; the default 0 stands for a player without one and shows a text instead of
    // a number.
    textRank->SetText(model.Rank > 0 ? std::to_string(model.Rank)
                                     : LanguageManager::GetText("UI_PVP_NORMAL_LABEL_NO_RANK"));
    textEmptyDaily->SetActive(daily.empty());
    textEmptySeason->SetActive(season.empty());
    objDailyRewardRoot->Show(daily);
    objSeasonRewardRoot->Show(season);
    timerSettement->OnTimerEnd = [this](UIUpdateTimerUTC&) {
        // The restart waits a frame, so the timer is not set again from within its own end
        // callback. By then the settlement time has passed and SettlementTime() gives the next
        // day's, which keeps the countdown going for as long as the popup is open.
        AfterFrames(this, 1, [this] { SetCountDown(); });
    };
    SetCountDown();
}
void UIPopupArenaRewardsView::SetCountDown() {
    timerSettement->SetEndTimeFromUTC(UIPopupArenaRewardsViewModel::SettlementTime());
    timerSettement->BeginUpdate();
}

}  // namespace VelmorGames
