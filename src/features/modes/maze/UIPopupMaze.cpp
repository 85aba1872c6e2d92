/*
 * Fills two maze popups from the models handed to them: the details of a room, and a dialog that
 * spends reset crystals on a refresh or an exchange. The details view writes its widgets in Bind
 * and afterwards follows only the room's debuff through a subscription. The confirm view copies
 * the crystal count in Bind and redraws in Refresh whenever it is marked stale. Neither sends a
 * request itself: they close with a result or execute a command of the model, and the chosen
 * amount stays in the model.
 */
#include "features/modes/maze/UIPopupMaze.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/ItemView.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/StageBonus.h"
#include "ui/widgets/UICardItemView.h"

namespace VelmorGames {

// --- A room

void UIPopupMazeStageDetailsView::Describe(Description& d) {
    VELMOR_LINKS(d, textLevel, textMonsterLevel, textDebuffEffect, imgActive, imgLastActive, objRound1,
                 objRound2, objDebuff, objRewardsRoot, srContent);
    VELMOR_HANDLERS(d, OnFightClick, OnRefreshDebuffClick);
    d.Template("objPackItem", objPackItem).Template("objRewardItem", objRewardItem);
}

void UIPopupMazeStageDetailsView::Bind() {
    UIPopupViewBase::Bind();
    const UIMazeLevelItemViewModel& level = *Model()->Level;
    // State is a set of bits, so it is masked and not compared: a room that is both current and
    // last has 2 + 4 = 6 and still counts as last.
    const bool isLast = level.State & UIMazeLevelItemViewModel::Last;
    imgActive->SetActive(!isLast);
    imgLastActive->SetActive(isLast);
    objRound1->SetActive(level.Round == 1);
    objRound2->SetActive(level.Round == 2);
    LabelTextX::SetNumber(textLevel, level.Level);
    LabelTextX::SetTextKey(textMonsterLevel, "UI_MAZE_TEXT_STAGE_MONSTER_LEVEL", Model()->MonsterLevel);

    // The exchange empties m_rewards before the loop, so a second Bind starts from an empty list
    // and doesn't pile new cells on the old ones.
    for (const Ref<SceneObject>& cell : std::exchange(m_rewards, {})) {
        if (cell) cell->Destroy();
    }
    for (const Goods& goods : level.Rewards)
        SetItem(goods);

    // Decided once for each Bind: a room with debuff 0 hides the panel and gets no subscription.
    objDebuff->SetActive(level.DebuffProperty.Value() > 0);
    if (!objDebuff->IsActiveSelf()) return;
    // Nothing else writes this text. The lambda captures this, so the subscription is tied to the
    // view's bindings. An id that the tables don't know leaves the previous text standing.
    level.DebuffProperty
        .Subscribe([this](int id) {
            if (const auto* const debuff = ConfigManager::Instance().FindMazeDebuffTemplate(id))
                LabelTextX::SetLanguageText(textDebuffEffect, debuff->TextId);
        })
        .EndWith(Bindings());
}

// Heroes are shown as cards, items and resources as pack items. Goods of another type add no cell.
void UIPopupMazeStageDetailsView::SetItem(const Goods& goods) {
    using Type = Protocol::ItemChangeProto::ItemType;
    const UIMazeLevelItemViewModel& level = *Model()->Level;
    const auto make = [this](SceneObject* original) {
        SceneObject* const cell = platform::Clone(original, objRewardsRoot.Get());
        cell->SetActive(true);
        m_rewards.push_back(cell);
        return cell;
    };
    const StageBonus bonus{
        .m_stars = level.PassStars, .m_isPassed = level.IsPassed, .m_isForThirdStar = goods.Is3StarsBonus};
    if (goods.Type == Type::Hero) {
        const std::shared_ptr<Card> card = Card::CreateFromTemplate(goods.Id);
        // Checked before make, which clones and stores a cell at once: an unknown hero would
        // otherwise leave a blank cell in the row.
        if (!card) return;
        card->SetLevel(1);
        if (auto* const view = make(objPackItem.Get())->FirstInChildren<UICardItemView>(true))
            view->SetMissionBonusData(card, bonus);
    } else if (goods.Type == Type::Item || goods.Type == Type::Resource) {
        if (auto* const view = make(objRewardItem.Get())->FirstInChildren<ItemView>(true))
            view->SetBounsData(std::make_shared<PackItem>(goods.Id, goods.Count, -1), bonus);
    }
}

void UIPopupMazeStageDetailsView::DoArrange() {
    srContent->SetHorizontalPosition(0);
    UIPopupViewBase::DoArrange();
}

// --- Reset crystals

void UIPopupMazeConfirmView::Describe(Description& d) {
    VELMOR_LINKS(d, textTitle, textMessage, textRemaining, textResetCrystal, textResources, textExchangeCount,
                 objUseResetCrystal, btnMinus, btnPlus);
    VELMOR_HANDLERS(d, OnConfirmClick, OnCancelClick, OnMinusClick, OnPlusClick);
}

bool UIPopupMazeConfirmView::IsExchange() const {
    return Model()->Type == UIPopupMazeConfirmViewModel::TypeEnum::Exchange;
}
// With a limit of 3 and 2 refreshes done, 1 remains. The result isn't clamped at 0, so compare it
// with < 1 and not with == 0.
int UIPopupMazeConfirmView::RefreshRemaining() const {
    return ConfigManager::Global()->MazeResetCrystalUseLimit - Model()->RefreshedNum;
}

void UIPopupMazeConfirmView::Bind() {
    UIPopupViewBase::Bind();
    // A snapshot: the plus button, ChangeCount and the confirm check all measure against it until
    // the next Bind.
    resetCrystal = Me::Instance()->PlayerInfo->ResetCrystal();
    MarkStale();
}

void UIPopupMazeConfirmView::Refresh() {
    const bool isExchange = IsExchange();
    LabelTextX::SetTextKey(textTitle, isExchange ? "UI_MAZE_LABEL_EXCHANGE" : "BUTTON_REFRESH");
    LabelTextX::SetTextKey(textMessage,
                           isExchange ? "UI_MAZE_TEXT_EXCHANGE" : "UI_MAZE_MSG_REFRESH_SPECIAL_CONDITIONS");
    LabelTextX::SetTextKey(textResetCrystal, "UI_MAZE_TEXT_RESET_CRYSTAL_NUMS", resetCrystal);
    textRemaining->Object()->SetActive(!isExchange);
    objUseResetCrystal->SetActive(isExchange);
    if (!isExchange) {
        LabelTextX::SetTextKey(textRemaining, "UI_MAZE_TEXT_REMAINING_REFRESHES", RefreshRemaining());
        LabelTextX::SetTextKey(textResources, "UI_MAZE_TEXT_RESET_CRYSTAL_NUMS", resetCrystal);
        return;
    }
    // What one crystal yields is the Num of the item's first effect. A missing item or one without
    // effects counts as 0, so the text still has a number.
    const auto* const item = ConfigManager::Instance().FindItemTemplate(GameDefines::RESET_CRYSTAL_ITEM_ID);
    const int gems = item && !item->ItemEffects.empty() ? item->ItemEffects.front().Num : 0;
    LabelTextX::SetNumber(textExchangeCount, Model()->ExchangeCount);
    // With 5 crystals, a count of 1 disables minus and a count of 5 disables plus, the same range
    // that ChangeCount enforces.
    btnMinus->SetInteractable(Model()->ExchangeCount > 1);
    btnPlus->SetInteractable(Model()->ExchangeCount < resetCrystal);
    // Widened before the multiplication: 50,000 gems times 50,000 crystals is 2.5 billion, too
    // much for a 32-bit int.
    LabelTextX::SetTextKey(textResources, "UI_MAZE_TEXT_EXCHANGE_GEMS",
                           int64_t{gems} * Model()->ExchangeCount);
}

// Once raised it stays above 0.
void UIPopupMazeConfirmView::ChangeCount(int step) {
    // The new count is tested before it is stored, so a step out of range changes nothing. With 3
    // crystals, 3 + 1 is dropped; from the initial 0, plus gives 1 and minus is dropped.
    const int count = Model()->ExchangeCount + step;
    if (!IsExchange() || count < 1 || count > resetCrystal) return;
    Model()->ExchangeCount = count;
    MarkStale();
}

void UIPopupMazeConfirmView::OnConfirmClick() {
    // Both modes need a crystal, so this comes first. Each refusal returns without a result, which
    // leaves the choice with the player.
    if (resetCrystal < 1) return ShowPrompt("UI_MSG_NOT_ENOUGH");
    if (IsExchange() && Model()->ExchangeCount < 1)
        return VelmorGames::ShowPrompt("UI_MAZE_MSG_EXCHANGE_COUNT_NOT_ENOUGH");
    if (!IsExchange() && RefreshRemaining() < 1)
        return VelmorGames::ShowPrompt("UI_MAZE_MSG_REFRESH_REMAINING_NUM_NOT_ENOUGH");
    SetResult(DialogResult::OK);
}

}  // namespace VelmorGames
