/*
 * Fills the lineup screen and turns its commands into requests to the server. SetData takes the
 * heroes from a saved selection, a chapter's report or the stored defence, and Wire connects the
 * commands. A fight passes from DoFightCmd to FightStage or FightArena, which prepare the battle's
 * settings, ask the server and open the battle only after its reply has brought the token.
 * ShowReportedLineup and SetDefendFormation hold the lineup weakly while they wait, and Leave
 * closes just the one that asked.
 */
#include "features/lineup/UILineupController.h"

#include <algorithm>

#include "battle/arena/PVPPlayer.h"
#include "battle/arena/PVPSettings.h"
#include "battle/flow/PVEPlayer.h"
#include "battle/hud/OpenBattle.h"
#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "session/model/Me.h"
#include "session/net/NetManager.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/Ask.h"

namespace VelmorGames {
namespace {

// Local ids: own heroes stand above 0, borrowed ones from here down, given ones between.
constexpr int FIRST_BORROWED = -10;

// Each request has its own table because the same code has different texts: 5 is
// UI_LINEUP_TOO_LATE for a stage but UI_MAZE_HINT_OVER in the maze.
constexpr ReplyTip FIGHT_REFUSED[] = {
    {2, "UI_LINEUP_HEROES_GONE"}, {3, "UI_LINEUP_TOO_MANY"},           {4, "UI_CHAPTER_STAGE_LOCKED_HINT"},
    {5, "UI_LINEUP_TOO_LATE"},    {6, "UI__MERCENARY_USED_TIP_STAGE"}, {7, "TEXT_MSG_ENERGY_NOT_ENOUGH"},
};
constexpr ReplyTip MAZE_REFUSED[] = {
    {2, "UI_LINEUP_HEROES_GONE"}, {3, "UI_LINEUP_TOO_MANY"},          {4, "UI_CHAPTER_STAGE_LOCKED_HINT"},
    {5, "UI_MAZE_HINT_OVER"},     {6, "UI__MERCENARY_USED_TIP_MAZE"},
};
constexpr ReplyTip ARENA_REFUSED[] = {
    {2, "UI_LINEUP_HEROES_GONE"}, {3, "UI_LINEUP_TOO_MANY"}, {4, "UI_LINEUP_ARENA_CLOSED"},
    {5, "UI_LINEUP_TOO_LATE"},    {6, "UI_LINEUP_FOUGHT"},   {7, "UI_LINEUP_NO_TRIES"},
    {8, "UI_LINEUP_RIVAL_GONE"},
};
constexpr ReplyTip NO_CHAPTER_REPORT[] = {{ReplyTip::ANY, "UI_LINEUP_NO_REPORT"}};

// Keeps the order of the lineup, which counts when two lists are compared after a reconnect. The
// cards are read without a check, so LineupCards must hold no null.
std::vector<int32_t> LocalIdsOf(const UILineupViewModel& lineup) {
    std::vector<int32_t> ids;
    for (const auto& card : lineup.LineupCards)
        ids.push_back(card->LocalId);
    return ids;
}

// The buff brings its own kind of modifier in AdditionalType, unlike those of the arena, where the
// modifier is chosen by property.
void AddMazeBuffToSettings(PVESettings& settings, int profession,
                           const Protocol::MazeDuplicateProto::BuffProto& buff) {
    settings.Buffs[profession].push_back(
        {static_cast<PropertyType>(buff.PropertyType), buff.AdditionalType, buff.PropertyValue});
}

// Magic defence has no base that a share could be taken of.
void AddPVPBuffToSettings(PVPSettings::TeamBuffs& buffs, int profession, int type, int num) {
    const auto property = static_cast<PropertyType>(type);
    const bool isAdded = property == PropertyType::MagicDefence;
    // A num of 1500 is added as 15 for magic defence and passed on as a scale of 1500 for other
    // properties. The division is one of integers, so 150 adds 1.
    buffs[profession].push_back(
        {property, isAdded ? PropertyModifier::ADD : PropertyModifier::SCALE, isAdded ? num / 100 : num});
}

// Null with a word about it.
const Template::DuplicateDesignTemplate* FindDesign(int stage) {
    const auto* const design = ConfigManager::Instance().FindDuplicateDesignTemplate(stage);
    if (!design) ShowTip(Format("找不到关卡[{0}]配置文件，请先导出", stage));
    return design;
}

}  // namespace

void UILineupController::Wire(UILineupViewModel& model) {
    // A lineup opened without a stage gets the one the player has reached.
    if (model.DuplicateId < 1) model.DuplicateId = Me::Instance()->PVE.CurrentDuplicateId;
    // Shared by the two callbacks below: the first fills it when a fight is asked for offline, the
    // second empties it.
    const auto wanted = std::make_shared<std::vector<int32_t>>();  // who fights once the connection is back
    model.FightCmd
        .Subscribe([this, &model, wanted] {
            // Comes before the check of the connection, so a lineup that fails here isn't
            // remembered for later either.
            if (!model.RenewBorrowed()) return ShowPrompt("UI_LINEUP_HEROES_GONE");
            if (NetManager::IsConnected()) return DoFightCmd();
            *wanted = LocalIdsOf(model);
            ShowPrompt(HintSign::Offline, "NETWORK_LOST");
        })
        .EndWith(model.Bindings());
    model.SetDefendCmd.Subscribe([this] { SetDefendFormation(); }).EndWith(model.Bindings());
    // The cards are renewed before the comparison, so a waiting fight starts only if the same
    // heroes still stand in the same order. If 3 and 7 were wanted and only 3 is left, nothing
    // starts.
    WhenReconnected(model, [this, &model, wanted] {
        model.RenewCards();
        if (model.IsAutoFight && model.LineupCards.empty()) ShowReportedLineup();
        // Emptied whether or not the fight starts, so that a second reconnect can't start it
        // again.
        const std::vector<int32_t> fighters = std::exchange(*wanted, {});
        if (!fighters.empty() && fighters == LocalIdsOf(model)) DoFightCmd();
    });
}

void UILineupController::SetData(ViewModel* viewModel) {
    UIScreenController::SetData(viewModel);
    UILineupViewModel& model = *Model();
    // The model is initialised before a lineup is put in, and the list of heroes is filtered after
    // the branches below. A lineup that has to be fetched may arrive later still.
    model.InitData();
    // Asked before IsArena, so that setting up a defence shows the stored defenders and not the
    // selection last used for an attack.
    if (model.IsPvpDefendSetting) {
        GetDefendFormation();
    } else if (model.IsArena()) {
        model.SetLineup("PVP.SelectedCardList");
    } else if (model.IsAutoFight) {
        // An automatic fight repeats the heroes of the chapter's report instead of the player's
        // own selection.
        ShowReportedLineup();
    } else if (!model.IsTeachStage() && ConfigManager::Instance().GetChapterTemplate(model.ChapterId())) {
        model.SetLineup("SelectedCardList");
    }
    model.GetFilterCards();
}

// --- The fight

void UILineupController::DoFightCmd() {
    const UILineupViewModel& model = *Model();
    if (model.BattleMode == BattleMode::PVPNormal) return FightArena(model, m_launch);
    // A place of the ladder is one, whichever way its lineup was opened.
    const auto* const stage = ConfigManager::Instance().FindDuplicateTemplate(model.DuplicateId);
    // A stage that isn't in the table goes to FightStage, which stops with a tip if it has no
    // design either.
    stage && stage->Type == MissionTypeEnum::PVP ? FightArena(model, PLACE_LAUNCH) : FightStage(model);
}

void UILineupController::FightStage(const UILineupViewModel& model) {
    const auto* const design = FindDesign(model.DuplicateId);
    if (!design) return;
    // Ids between the two limits go into neither list, so given heroes aren't sent. Of 12, -3 and
    // -11, 12 is own, -11 is borrowed and -3 is left out.
    std::vector<int32_t> own, borrowed;
    for (const int32_t id : LocalIdsOf(model)) {
        if (id > 0) own.push_back(id);
        if (id <= FIRST_BORROWED) borrowed.push_back(id);
    }
    // A lineup of borrowed or given heroes alone is refused here, unless the launch options or a
    // teaching stage allow it.
    if (own.empty() && m_launch.NeedsOwnHero && !model.IsTeachStage())
        return ShowPrompt("UI_LINEUP_NO_OWN_HERO");
    // The request has room for one borrowed hero; 0 is sent for none.
    if (borrowed.size() > 1) return ShowPrompt("UI_LINEUP_ONE_BORROWED");

    Network::MissionBattleBegin request;
    request.SetDuplicateId(model.DuplicateId)
        .AddHeroes(own)
        .AddFriendHero(borrowed.empty() ? 0 : borrowed.front());
    // Built before the request goes out, so the battle gets the lineup's state as it was asked
    // for, even if the screen changes meanwhile.
    const std::shared_ptr<PVESettings> settings = MakeSettings(model, *design, m_launch);
    const bool isInMaze = model.BattleMode == BattleMode::PVEMaze;
    Ask(request, isInMaze ? std::span<const ReplyTip>(MAZE_REFUSED) : FIGHT_REFUSED,
        [this, settings](const auto& reply) {
            settings->BattleToken = reply.BattleToken;
            settings->HeroInfos = reply.HeroInfos;
            // An ordinary fight opens at once. An automatic one needs the chapter's report first,
            // and opens from the second callback.
            if (!settings->IsAutoFight) return OpenBattle<PVEPlayer>(settings);
            FetchReport(settings->Template ? settings->Template->Chapter : 0,
                        [settings](const Report& report) {
                            if (report.Report) settings->ReportData = *report.Report;
                            OpenBattle<PVEPlayer>(settings);
                        });
        });
}

std::shared_ptr<PVESettings> UILineupController::MakeSettings(const UILineupViewModel& lineup,
                                                              const Template::DuplicateDesignTemplate& design,
                                                              const LaunchOptions& launch) {
    const ConfigManager& config = ConfigManager::Instance();
    const auto settings = std::make_shared<PVESettings>();
    settings->DuplicateId = design.ID;
    settings->Name = design.SceneName;
    settings->LevelDesignPath = design.DesignName;
    settings->BattleMode = lineup.BattleMode;
    settings->Template = config.FindDuplicateTemplate(design.ID);
    settings->IsAutoFight = lineup.IsAutoFight;
    // Automatic fights, and launches without mode rules, get neither the data of survival and maze
    // nor the restrictions set at the end.
    if (lineup.IsAutoFight || !launch.HasModeRules) return settings;

    if (lineup.BattleMode == BattleMode::PVESurvival) {
        settings->SurvivalRecord = lineup.SurvivalCurrentLevelWipeRecord;
    } else if (lineup.BattleMode == BattleMode::PVEMaze) {
        settings->MazeId = lineup.MazeId;
        settings->MazeMainDuplicateId = lineup.MazeMainDuplicateId;
        settings->MazeLevel = lineup.MazeLevel;
        for (const auto& buff : lineup.MazeBuffs) {
            // A buff that names no profession is entered once under 0, and the loop below then has
            // nothing to do. One for professions 2 and 5 is entered under both.
            if (buff.Professions.empty()) AddMazeBuffToSettings(*settings, 0, buff);
            for (const int32_t profession : buff.Professions)
                AddMazeBuffToSettings(*settings, profession, buff);
        }
    }
    settings->Restricts = lineup.Restricts();
    return settings;
}

void UILineupController::FightArena(const UILineupViewModel& model, const LaunchOptions& launch) {
    const auto* const design = FindDesign(launch.ArenaDesign);
    if (!design) return;
    Network::PvpBattleBegin request(Network::PvpType::Normal);
    // Without a rival the id is sent as an empty string.
    request.SetTargetPlayerId(model.TargetPlayer ? model.TargetPlayer->ID : "")
        .SetHeroIndexs(LocalIdsOf(model));
    // The settings are shared with the callback, which adds the token and the heroes of both sides
    // before the battle opens.
    const std::shared_ptr<PVPSettings> settings = MakeArenaSettings(model, *design, launch);
    Ask(request, ARENA_REFUSED, [settings](const auto& reply) {
        settings->BattleToken = reply.BattleToken;
        settings->Player1HeroInfos = reply.HeroInfos;
        settings->Player2HeroInfos = reply.TargetHeroInfos;
        OpenBattle<PVPPlayer>(settings);
    });
}

std::shared_ptr<PVPSettings> UILineupController::MakeArenaSettings(
    const UILineupViewModel& lineup, const Template::DuplicateDesignTemplate& design,
    const LaunchOptions& launch) {
    const std::shared_ptr<Player> me = Me::Instance()->shared_from_this();
    const auto settings = std::make_shared<PVPSettings>();
    settings->DuplicateId = design.ID;
    settings->Name = launch.ArenaScene;
    // DuplicateId above is that of the arena's design, so the place that is fought for has to be
    // kept apart.
    if (launch.IsForPlace) settings->PlaceId = lineup.DuplicateId;
    settings->LevelDesignPath = design.DesignName;
    settings->BattleMode = BattleMode::PVPNormal;
    settings->Template = ConfigManager::Instance().FindDuplicateTemplate(design.ID);
    settings->Player1 = me;
    settings->Player1Id = settings->WatchPlayerId = me->ID;
    settings->Player2 = lineup.TargetPlayer;
    // With no rival, Player2Id and MyPrevRank keep their defaults.
    if (lineup.TargetPlayer) {
        settings->Player2Id = lineup.TargetPlayer->ID;
        settings->MyPrevRank = me->PVP.Rank;
    }
    settings->IsRepeatedChallenges = lineup.IsRepeatedChallenges;
    // Blue stands for Player1 and red for Player2. The two checks are independent, so a buff
    // active on both sides is entered for both, with each of its functions.
    for (const auto& buff : lineup.PvpTeamBuffs) {
        for (const auto& function : buff->Template->BuffFunctions) {
            if (std::ranges::count(lineup.ActivatedBlueBuffs, buff->Id))
                AddPVPBuffToSettings(settings->Player1Buffs, buff->Template->EffectClass, function.Type,
                                     function.Num);
            if (std::ranges::count(lineup.ActivatedRedBuffs, buff->Id))
                AddPVPBuffToSettings(settings->Player2Buffs, buff->Template->EffectClass, function.Type,
                                     function.Num);
        }
    }
    return settings;
}

// Calls found at once if a stored report may be reused, otherwise after the server's reply.
// Callers therefore can't count on either order. If there is no report, missing is called,
// provided it was given.
void UILineupController::FetchReport(int chapterId, std::function<void(const Report&)> found,
                                     std::function<void()> missing) {
    const Report* const report =
        m_launch.ReusesReports ? Me::Instance()->PVE.TryGetChapterReport(chapterId) : nullptr;
    if (report) return found(*report);
    Ask(
        Network::GetResDuplicateReport().SetChapterId(chapterId), NO_CHAPTER_REPORT,
        [chapterId, found = std::move(found)](const Report& report) {
            // Stored even when this launch doesn't reuse reports, so that one that does can find
            // it.
            Me::Instance()->PVE.SetChapterReport(chapterId, report);
            found(report);
        },
        [missing = std::move(missing)](const Report&) {
            if (missing) missing();
        });
}

void UILineupController::ShowReportedLineup() {
    // The reply may come after the lineup has closed; it is then dropped. Without a report there
    // is nothing to show, and the screen is left.
    const std::weak_ptr<UILineupViewModel> asked = Model();
    FetchReport(
        Model()->ChapterId(),
        [asked](const Report& report) {
            if (const auto lineup = asked.lock()) lineup->SetAutoFightLineup(report.Formation);
        },
        [this, asked] { Leave(asked); });
}

// --- The defence in the arena

void UILineupController::GetDefendFormation() {
    // Once known, the defence is taken from Me and no request is sent.
    if (const auto& known = Me::Instance()->DefendFormation; !known.empty())
        return Model()->SetAutoFightLineup(known);
    UILineupViewModel& model = *Model();
    Look(model, Network::PvpDefendFormationGet(), [&model](const auto& reply) {
        // No defence has been set yet: the lineup stays as it is, and the next opening asks again.
        if (reply.Formtion.empty()) return;
        std::vector<int32_t>& formation = Me::Instance()->DefendFormation;
        // The reply replaces the stored list as a whole, in the order in which it names the
        // heroes.
        formation.clear();
        for (const auto& hero : reply.Formtion)
            formation.push_back(hero.HeroIndex);
        model.SetAutoFightLineup(formation);
    });
}
// Sends the heroes in the order of the lineup and leaves the screen only when the reply is there.
void UILineupController::SetDefendFormation() {
    Ask(Network::PvpDefendFormation().SetFormation(LocalIdsOf(*Model())), {},
        [this, asked = std::weak_ptr(Model())](const auto&) { Leave(asked); });
}

// By now another lineup may be open.
void UILineupController::Leave(const std::weak_ptr<UILineupViewModel>& asked) {
    // Null if the lineup is gone by now, in which case nothing is closed.
    const std::shared_ptr<UILineupViewModel> lineup = asked.lock();
    if (lineup && lineup == Model()) DoRevoke(lineup.get());
}

}  // namespace VelmorGames
