/*
 * Carries the maze between the server and the model. GetMazeInfo asks for its state and, if the
 * maze isn't open, has OpenMaze open it; both answers end in SetMazeInfo. A fight goes from the
 * details popup to SetMazeDuplicateBuff, which has a pending buff confirmed by the server before
 * OpenFormationView fills the lineup. A refreshed debuff is patched into the room, while a taken
 * chest leads to asking for the whole maze again. Answers to Ask may find the rooms replaced, so
 * the callbacks that touch the model fetch Model() again.
 */
#include "features/modes/maze/UIMazeController.h"

#include "config/Kinds.h"
#include "features/cards/items/UIItemPack.h"
#include "features/lineup/UILineupViewModel.h"
#include "features/modes/maze/UIPopupMaze.h"
#include "framework/kernel/GameKernel.h"
#include "session/model/Me.h"
#include "session/requests/BattleRequests.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Screens.h"

namespace VelmorGames {
namespace {

// Each pair is a reply code and the text key for it. Codes belong to their request: 2 stands for
// something else in each of these tables.
constexpr ReplyTip NOT_OPENED[] = {{2, "UI_MAZE_MSG_OPEN_LIMIT"}};
constexpr ReplyTip NOT_CHOSEN[] = {{2, "UI_MAZE_MSG_BUFF_ALREADY_PASSED"},
                                   {3, "UI_MAZE_MSG_BUFF_ALREADY_SELECTED"}};
constexpr ReplyTip NOT_CHANGED[] = {
    {2, "UI_MSG_NOT_ENOUGH"}, {3, "UI_MAZE_MSG_REFRESH_BUFF_LIMIT"}, {4, "UI_MAZE_MSG_BUFF_ALREADY_PASSED"}};
constexpr ReplyTip NO_REWARD[] = {{2, "UI_MSG_NO_COMPLETE"}, {3, "UI_MSG_ALREADY_PICKED"}};

}  // namespace

void UIMazeController::Wire(UIMazeViewModel& model) {
    // The lambdas hold this, so the subscriptions are tied to the model's Bindings() and don't
    // outlast them.
    model.FightCmd.Subscribe([this] { OnFightClick(); }).EndWith(model.Bindings());
    model.ExchangeCmd.Subscribe([this] { OnExchangeClick(); }).EndWith(model.Bindings());
    model.GetRewardCmd.Subscribe([this] { OnGetRewardClick(); }).EndWith(model.Bindings());
    model.ReloadCmd.Subscribe([this] { GetMazeInfo(); }).EndWith(model.Bindings());
}
void UIMazeController::SetData(ViewModel* viewModel) {
    // The base takes the view model first, because GetMazeInfo reads Model() and asks nothing if
    // there is none.
    UIScreenController::SetData(viewModel);
    GetMazeInfo();
}

// --- The maze

void UIMazeController::GetMazeInfo() {
    const auto current = Model();
    if (!current) return;
    UIMazeViewModel& model = *current;
    Look(model, Network::MazeInfo(), [this, &model](const auto& reply) {
        // Written before SetMazeInfo, which may restore a picked buff through OnMazeBuffClick, and
        // that refuses once IsEnd() holds. Clear leaves the end time alone, so it also stays for a
        // maze that isn't open yet.
        model.EndTimeProperty.Set(reply.EndTime);
        if (reply.IsOpen) return SetMazeInfo(model, reply);
        model.Clear();
        OpenMaze();
    });
}
void UIMazeController::OpenMaze() {
    Ask(Network::MazeOpen(), NOT_OPENED, [this](const auto& reply) {
        const auto model = Model();
        if (!model || !reply.Info) return;
        // An answer without an end time keeps the one that GetMazeInfo has just stored.
        if (reply.Info->EndTime > 0) model->EndTimeProperty.Set(reply.Info->EndTime);
        SetMazeInfo(*model, *reply.Info);
    });
}
void UIMazeController::SetMazeInfo(UIMazeViewModel& model, const Protocol::S2CMazeInfoAck& info) {
    // They have fought in this cycle, and the lineup refuses them.
    Me::Instance()->BorrowHerosInfo.UpdateMazeBorrowInfo(info.UsedBottowHeroIndexs);
    model.SetMazeInfo(info);
}

// --- Into a room

void UIMazeController::OnFightClick() {
    // Reached through the model's own FightCmd, so Model() is taken as present here, unlike in the
    // callbacks that come later.
    const UIMazeViewModel& model = *Model();
    const UIMazeViewModel::LevelPtr level = model.SelectedLevel;
    if (!level) return;
    AskPopup<UIPopupMazeStageDetailsViewModel>(
        [&](UIPopupMazeStageDetailsViewModel& popup) {
            popup.Level = level;
            popup.MonsterLevel = model.MonsterLevel(*level);
            // The lambda keeps its own LevelPtr, so the popup's room stays alive even if
            // SetMazeInfo replaces the list in the meantime.
            popup.RefreshCmd.Subscribe([this, level] { OnDebuffRefreshClick(level); })
                .EndWith(popup.Bindings());
        },
        [this](DialogResult result) {
            if (result == DialogResult::OK) SetMazeDuplicateBuff();
        });
}
// Runs after OK in the details popup. Without a TempBuff the server already knows the choice and
// the lineup opens at once; otherwise the buff is sent first and the lineup waits for the answer.
void UIMazeController::SetMazeDuplicateBuff() {
    const auto model = Model();
    // The maze may have changed or closed below the popup; its screen says what is missing.
    if (!model || !model->FightProperty.Value() || model->IsEnd()) return;
    // UpdateFight sets FightProperty only with a SelectedLevel, and Clear resets both, so the
    // pointer needs no test here. Id and index are copied, as both objects may be replaced before
    // the answer comes.
    const int id = model->SelectedLevel->Id;
    if (!model->TempBuff) return OpenFormationView(id);
    const int index = model->TempBuff->Index;
    Ask(
        Network::MazeSelectBuff().SetId(id).SetBuffIndex(index), NOT_CHOSEN,
        [this, id, index](const auto&) {
            // Stored before the lineup opens, because OpenFormationView copies the buffs out of
            // the bag that this updates.
            if (const auto model = Model()) model->ConfirmBuff(id, index);
            OpenFormationView(id);
        },
        // The room has one that this screen doesn't know of.
        [this](const auto& reply) {
            if (reply.Code == Network::MazeSelectBuff::Reply::ResultCode::AlreadySelected) GetMazeInfo();
        });
}
void UIMazeController::OpenFormationView(int levelId) {
    const auto model = Model();
    // Looked up by id, since a reload makes new room objects. If the room is gone, nothing opens.
    const UIMazeViewModel::LevelPtr level = model ? model->FindLevel(levelId) : nullptr;
    if (!level) return;
    OpenScreen<UILineupViewModel>([&](UILineupViewModel& lineup) {
        lineup.BattleMode = BattleMode::PVEMaze;
        lineup.DuplicateId = level->Duplicate->ID;
        lineup.MazeId = level->Id;
        lineup.MazeMainDuplicateId = model->MainDuplicateId;
        lineup.MazeLevel = model->MindLevel;
        // The whole bag goes along, with the buffs of other rooms too, not just the one chosen
        // here.
        lineup.MazeBuffs = model->MazeBuffs();
        lineup.MazeDebuffId = level->DebuffProperty.Value();
    });
}

// --- Reset crystals

void UIMazeController::OnDebuffRefreshClick(const UIMazeViewModel::LevelPtr& level) {
    AskPopup<UIPopupMazeConfirmViewModel>(
        [&level](UIPopupMazeConfirmViewModel& popup) {
            popup.Type = UIPopupMazeConfirmViewModel::TypeEnum::Refresh;
            popup.RefreshedNum = level->DeBuffRefreshCount;
        },
        [this, level](DialogResult result) {
            if (result == DialogResult::OK) RefreshDeBuff(level);
        });
}
void UIMazeController::RefreshDeBuff(const UIMazeViewModel::LevelPtr& level) {
    Ask(Network::MazeRefreshDebuff().SetId(level->Id), NOT_CHANGED, [this, level](const auto& reply) {
        // The maze may have been told anew below the popup, which still shows this one.
        const int count = level->DeBuffRefreshCount + 1;
        const auto model = Model();
        // The count is worked out once, before the loop: both pointers may be the same room, and
        // adding 1 inside would turn 1 into 3 instead of 2.
        for (const auto& shown : {level, model ? model->FindLevel(level->Id) : nullptr}) {
            if (!shown) continue;
            shown->DeBuffRefreshCount = count;
            shown->DebuffProperty.Set(reply.Debuff);
        }
    });
}
void UIMazeController::OnExchangeClick() {
    AskPopup<UIPopupMazeConfirmViewModel>(
        [](UIPopupMazeConfirmViewModel& popup) {
            popup.Type = UIPopupMazeConfirmViewModel::TypeEnum::Exchange;
        },
        [this](DialogResult result, UIPopupMazeConfirmViewModel& popup) {
            const auto crystals = Me::Instance()->GetItem(GameDefines::RESET_CRYSTAL_ITEM_ID);
            if (result != DialogResult::OK) return;
            GameKernel::Container().Resolve<UIItemPackController>()->UseItem(crystals, popup.ExchangeCount);
        });
}

// --- The round's chest

void UIMazeController::OnGetRewardClick() {
    Ask(
        Network::MazeRoundReward().SetRound(Model()->RoundProperty.Value()), NO_REWARD,
        [this](const auto& reply) {
            ShowPopupBonus(Item::CreateAll(reply.Changes));
            // Round 2 shows only once the server lists the first chest as picked, so the maze is
            // asked for again and not moved on here.
            GetMazeInfo();
        },
        // It was opened before, and the answer was lost: the way on is open.
        [this](const auto& reply) {
            if (reply.Code == Network::MazeRoundReward::Reply::ResultCode::IsAlreadyPick) GetMazeInfo();
        });
}

}  // namespace VelmorGames
