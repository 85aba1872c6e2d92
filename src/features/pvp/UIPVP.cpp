/*
 * Runs the arena's main screen: the player's own rank, the world ranking, the season's countdown
 * and the ways on to the other arena views. The controller's three requests form a chain, info,
 * then ranking, then defence formation, each sent from the answer before it. The first two answers
 * go into the view model, whose properties and collection the view follows; the formation goes
 * straight into Me. A refresh, a server notice for the arena or a new day starts the chain again.
 */
#include "features/pvp/UIPVP.h"

#include <algorithm>
#include <set>

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "features/lineup/UILineupViewModel.h"
#include "features/pvp/ArenaPopups.h"
#include "features/pvp/UIArenaChallengeList.h"
#include "features/pvp/UIPVPPositionBattle.h"
#include "framework/services/AssetManager.h"
#include "platform/rx/Timers.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "session/model/DailyRefresh.h"
#include "session/model/Me.h"
#include "session/net/NetNotifyManager.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
// --- Rows

UIPVPPlayerInfoItemViewModel::UIPVPPlayerInfoItemViewModel(const Protocol::PvpPlayerInfoProto& player)
    : PlayerRowViewModel(
          {.Info = player.PlayerSummary ? *player.PlayerSummary : Protocol::PlayerSummaryInfoProto(),
           .IsRobot = player.IsRobot,
           .IsPVP = true}),
      Rank(player.PlayerRank ? player.PlayerRank->Rank : 0),
      Score(player.PlayerRank ? player.PlayerRank->Score : 0) {
    // Finds the player's own entry in the world ranking, so that Bind can set it off from the
    // rest.
    if (Id() == Me::Instance()->ID) Type = PlayerRankingEnum::ListActive;
}
UIPVPPlayerInfoItemViewModel::UIPVPPlayerInfoItemViewModel(Protocol::PlayerSummaryInfoProto me,
                                                           const Protocol::PvpPlayerRankProto& rank)
    : PlayerRowViewModel({.Info = std::move(me), .IsMe = true}),
      Type(PlayerRankingEnum::Fixed),
      Rank(rank.Rank),
      Score(rank.Score) {}

void UIPVPPlayerInfoItemView::Describe(Description& d) {
    RankRow::Describe(d);
    VELMOR_LINKS(d, textScore);
}
void UIPVPPlayerInfoItemView::Bind() {
    RankRow::Bind();
    // The flag is true for the player's own row, in the list or fixed, and false for everyone
    // else's.
    ShowRank(Model()->Rank, Model()->Type != UIPVPPlayerInfoItemViewModel::PlayerRankingEnum::List);
    LabelTextX::SetShortNumber(textScore, Model()->Score);
}

// --- View model

void UIPVPViewModel::Show(const Protocol::S2CPvpInfoAck& reply) {
    const Me& me = *Me::Instance();
    // The info reply brings only rank and score for oneself, so name, picture and level are taken
    // from Me.
    Protocol::PlayerSummaryInfoProto summary{
        .PlayerId = me.ID, .Name = me.RoleName, .HeadIconId = me.HeadIconId};
    summary.Level = me.PlayerInfo->Level();
    NormalChallengeCount = reply.NormalChallageCount;
    // A player without a rank in the reply gets a default one, so the own row is shown all the
    // same.
    PlayerInfoProperty.Set(std::make_shared<UIPVPPlayerInfoItemViewModel>(
        std::move(summary), reply.Normal ? *reply.Normal : Protocol::PvpPlayerRankProto()));
    SeasonEndTimeProperty.SetAndNotify(reply.NormalSeasonEndTime);
}
void UIPVPViewModel::Show(const Protocol::S2CPvpWroldRankingAck& reply) {
    // Built aside first, so the view following the collection gets all rows with one AddRange
    // rather than one by one.
    std::vector<Row> rows;
    for (const auto& player : reply.Rankings)
        rows.push_back(std::make_shared<UIPVPPlayerInfoItemViewModel>(player));
    PlayerCollection.Clear();
    PlayerCollection.AddRange(rows);
}

// --- Controller

void UIPVPController::Wire(UIPVPViewModel& model) {
    // The handlers hold the model by reference; tying each subscription to the model's own
    // Bindings() ends it together with the model.
    model.RefreshCmd.Subscribe([&model] { GetInfo(model); }).EndWith(model.Bindings());
    NetNotifyManager::Instance()
        ->OnRefreshTime
        .Subscribe([&model](RefreshInfo::RefreshTypeEnum type, int64_t) {
            // The notice covers other kinds of refresh as well, which don't concern the arena.
            if (type == RefreshInfo::RefreshTypeEnum::Arena) model.RefreshCmd.Execute();
        })
        .EndWith(model.Bindings());
    WhenDayBegins(model, [&model] { model.RefreshCmd.Execute(); });
}
void UIPVPController::SetData(ViewModel* viewModel) {
    UIScreenController::SetData(viewModel);
    // The base has to take the view model first, since Model() is read here.
    GetInfo(*Model());
}

void UIPVPController::GetInfo(UIPVPViewModel& model) {
    Look(model, Network::PvpInfo(), [&model](const auto& reply) {
        // Me is brought up to date before the model, so whatever the model's change sets off
        // already finds the new rank there.
        Me::Instance()->PVP.Reload(reply.Normal);
        model.Show(reply);
        GetWorldRanking(model);
    });
}
void UIPVPController::GetWorldRanking(UIPVPViewModel& model) {
    Look(model, Network::PvpWorldRanking(Network::PvpType::Normal), [&model](const auto& reply) {
        model.Show(reply);
        GetDefendFormation(model);
    });
}
void UIPVPController::GetDefendFormation(UIPVPViewModel& model) {
    // The formation is fetched once; later runs of the chain stop here.
    if (!Me::Instance()->DefendFormation.empty()) return;
    Look(model, Network::PvpDefendFormationGet(), [](const auto& reply) {
        std::vector<int32_t>& known = Me::Instance()->DefendFormation;
        // Looked at again because the formation may have been set, or another answer may have
        // come, while this one was under way. Adding to it then would list heroes twice.
        if (!known.empty()) return;
        for (const auto& hero : reply.Formtion)
            known.push_back(hero.HeroIndex);
    });
}

// --- View

void UIPVPView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, objMyInfo, objRoot, timerSeasonCountdown, objCountdown, textSeasonEnd, btnFight,
                 preloadPoolComponent);
    VELMOR_HANDLERS(d, ShowHelp, OnLineupClick, OnChallengeClick, OnRecordClick, OnRewardsClick,
                    OnPositionBattleClick);
    d.Template("objPlayerItem", objPlayerItem);
}

void UIPVPView::Bind() {
    UIScreenView::Bind();
    // Neither the countdown nor the season's end is known before the first answer, so both are
    // hidden until then.
    objCountdown->SetActive(false);
    textSeasonEnd->SetActive(false);
    timerSeasonCountdown->OnGetDateString = UIUpdateTimerUTC::DaysAndHours;
    // The season can end while the screen is open; the fight button is then disabled and the end
    // text takes the countdown's place.
    timerSeasonCountdown->OnTimerEnd = [this](UIUpdateTimerUTC&) { ChangeButtonState(false); };
    m_players.Follow(
        objPlayerItem.Get(), objRoot.Get(), Model()->PlayerCollection,
        [](UIPVPPlayerInfoItemView& row, const auto& player) { row.SetViewModelObject(player); },
        RowList<UIPVPPlayerInfoItemView>::Pace::OneByOne);
    // Either property brings Refresh(), which draws both the own row and the countdown.
    RefreshOn(Model()->PlayerInfoProperty, Model()->SeasonEndTimeProperty);
}

void UIPVPView::DoArrange() {
    UIScreenView::DoArrange();
    // Put off by a frame, so that loading doesn't compete with the screen's first arrangement.
    AfterFrames(this, 1, [this] { PreloadCharacters(); });
}
// The bosses of the ladder, which is one tap away.
void UIPVPView::PreloadCharacters() {
    const ConfigManager& config = ConfigManager::Instance();
    // A set, since several stages may share a boss model and each needs loading just once.
    std::set<std::string> models;
    for (const auto& [chapterId, chapter] : config.GetChapterTemplates()) {
        if (chapter->Type != ChapterType::ArenaLadder) continue;
        for (const auto& [stageId, stage] : chapter->dictMission) {
            // A stage whose boss isn't in the hero table is passed over.
            if (const auto* const boss = config.FindHeroTemplate(stage->BossHead))
                models.emplace(boss->AssetPath);
        }
    }
    for (const std::string& model : models) {
        if (preloadPoolComponent->IsInPool(model)) continue;
        // The answer may come after the screen has closed, so the callback holds a checked
        // reference to the pool instead of the view.
        AssetManager::Instance()->LoadObjectAsync<SceneObject>(
            model, [pool = Ref<UIPoolComponent>(preloadPoolComponent.Get())](
                       bool isLoaded, const std::string& path, auto original) {
                if (!isLoaded || !original) return;
                // With the pool still there, the model is handed to it; otherwise the loaded asset
                // is released, as nobody is left to do so. The cast to void gives both branches
                // the same type.
                pool ? void(pool->GetObj(path, original.get())) : AssetManager::Instance()->Release(path);
            });
    }
}

void UIPVPView::Refresh() {
    UIScreenView::Refresh();
    std::vector<UIPVPViewModel::Row> rows;
    // Null until the first info answer; the list is then empty and no own row appears.
    if (const UIPVPViewModel::Row& me = Model()->PlayerInfoProperty.Value()) rows.push_back(me);
    m_myself.Fill(objPlayerItem.Get(), objMyInfo.Get(), rows,
                  [](UIPVPPlayerInfoItemView& row, const auto& player) { row.SetViewModelObject(player); });
    SetCountDown(Model()->SeasonEndTimeProperty.Value());
}

void UIPVPView::SetCountDown(int64_t endTime) {
    // Zero is the value before any answer. Going on would show a season that has ended when
    // nothing is known of it yet.
    if (endTime <= 0) return;
    // Must come before BeginUpdate(): a past end time makes the timer call OnTimerEnd, which
    // disables the button. In the other order this line would enable it again after the season.
    ChangeButtonState(true);
    timerSeasonCountdown->SetEndTimeFromUTC(endTime);
    timerSeasonCountdown->BeginUpdate();  // which is over at once when the end is past
}
void UIPVPView::ChangeButtonState(bool isActive) {
    btnFight->SetInteractable(isActive, "UI_PVP_NORMAL_LABEL_SEASON_NOT_START");
    objCountdown->SetActive(isActive);
    textSeasonEnd->SetActive(!isActive);
}

// --- The way on

void UIPVPView::OnLineupClick() {
    // The same lineup screen as for a fight; this flag makes it set the defence instead.
    OpenScreen<UILineupViewModel>([](UILineupViewModel& lineup) { lineup.IsPvpDefendSetting = true; });
}
void UIPVPView::OnChallengeClick() {
    OpenScreen<UIArenaChallengeListViewModel>([this](UIArenaChallengeListViewModel& rivals) {
        // The rivals' model has no request for this count. Left at 0, it would treat all of the
        // day's free challenges as unused.
        rivals.Rivals->NormalChallengeCount = Model()->NormalChallengeCount;
    });
}
void UIPVPView::OnRecordClick() {
    AskPopup<UIPopupArenaRecordViewModel>();
}
void UIPVPView::OnRewardsClick() {
    AskPopup<UIPopupArenaRewardsViewModel>([this](UIPopupArenaRewardsViewModel& rewards) {
        // Without an own row Rank stays 0, which the popup shows as no rank.
        if (const UIPVPViewModel::Row& me = Model()->PlayerInfoProperty.Value()) rewards.Rank = me->Rank;
        rewards.SeasonEnd = Model()->SeasonEndTimeProperty.Value();
    });
}
void UIPVPView::OnPositionBattleClick() {
    OpenScreen<UIPVPPositionBattleViewModel>();
}

}  // namespace VelmorGames
