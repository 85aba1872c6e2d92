/*
 * Rewards are put on a screen of their own if there are some, none is already open and it can be
 * opened; otherwise they go to the popup announcements. The view rebuilds its cells from the
 * model's collection on each refresh, noting on the way whether money or diamonds are among them.
 * Close turns those notes into effects and then returns. The follow-up callback travels in the
 * model until the controller takes it out on leaving.
 */
#include "features/draws/UIGetBonus.h"

#include <utility>

#include "config/Kinds.h"
#include "framework/kernel/GameDefines.h"
#include "framework/util/DelegateX.h"
#include "platform/audio/Audio.h"
#include "session/model/Card.h"
#include "session/model/PackItem.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/core/UIActionManager.h"
#include "ui/effects/ParticleaCtrl.h"
#include "ui/widgets/ItemView.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardItemView.h"

namespace VelmorGames {
namespace {

constexpr int FEW_REWARDS = 4;  // have room side by side

}  // namespace

void ShowBonus(const std::vector<std::shared_ptr<Item>>& gains, std::function<void()> closed) {
    // Captures by reference, so it has to run before ShowBonus returns. The callback is copied,
    // not moved: if opening fails after the fill, the last line still needs it.
    const auto fill = [&](UIGetBonusViewModel& screen) {
        screen.ItemCollection.AddRange(gains);
        screen.CloseAction = closed;
    };
    if (!gains.empty() && !HasScreen<UIGetBonusController>() && OpenScreen<UIGetBonusViewModel>(fill)) return;
    // Others are being shown: these are announced after them.
    UIScreenController::ShowPopupBonus(gains);
    // On this path the callback isn't tied to the announcements: it runs once they have been
    // handed over, also when there were no gains.
    DelegateX::InvokeSafely(closed);
}

void UIGetBonusController::DoRevoke(UIScreenViewModel* viewModel) {
    auto* const model = dynamic_cast<UIGetBonusViewModel*>(viewModel);
    // A second tap comes while it leaves: what follows happens once.
    if (!model || !model->CloseAction) return UIScreenControllerOf::DoRevoke(viewModel);
    // The action is taken out of the model before Revoke gets it, so a repeated call finds null
    // and takes the plain way above.
    Revoke(std::exchange(model->CloseAction, nullptr));
}

void UIGetBonusView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, objModeOne, objModeTwo, trsModeOneItemRoot, trsModeTwoItemRoot, rectTrsCenter, objBottom,
                 modeOneParticalaCtrl, modeTwoParticalaCtrl, textConstClickSpace, textConstClickSpaceModeTwo);
    d.Template("objItemInit", objItemInit).Template("objHeroInit", objHeroInit);
    d.Field("vecCenter", vecCenter).Field("vecTop", vecTop);
    VELMOR_HANDLERS(d, Close);
}

void UIGetBonusView::Bind() {
    UIScreenView::Bind();
    isNeedMoneyEffect = isNeedDiamondEffect = false;
    // -1 means not arranged yet, and OnFinishAction ignores the queue until DoArrange has stored a
    // real count.
    m_openedBefore = -1;
    RefreshOn(Model()->ItemCollection);
    UIActionManager::Instance()->FinishAction.Subscribe([this] { OnFinishAction(); }).EndWith(Bindings());
}
void UIGetBonusView::DoArrange() {
    UIScreenView::DoArrange();
    m_openedBefore = UIActionManager::Instance()->OpenedCount();
}

// Nothing more to be told: after an announcement that lay over them, the rewards have been seen. Whoever else
// looks into the queue and finds it empty doesn't mean this screen.
void UIGetBonusView::OnFinishAction() {
    // With 3 opened at arranging, a finish at 3 leaves the screen alone; at 4 something has opened
    // since, and it closes.
    const bool wasCovered =
        m_openedBefore >= 0 && UIActionManager::Instance()->OpenedCount() > m_openedBefore;
    // This goes past Close, so no coin or gem effect plays.
    if (wasCovered && Model()->Status() != ScreenState::OnBackground) OnReturnClicked();
}

void UIGetBonusView::Refresh() {
    UIScreenView::Refresh();
    LoadAssetFinish();
}

void UIGetBonusView::LoadAssetFinish() {
    for (const Ref<SceneObject>& cell : std::exchange(objItemList, {}))
        if (cell) cell->Destroy();
    // Four rewards still use the first layout, five the second. Rewards that get no cell count
    // too.
    const bool isFew = Model()->ItemCollection.Count() <= FEW_REWARDS;
    objModeOne->SetActive(isFew);
    objModeTwo->SetActive(!isFew);
    rectTrsCenter->Rect()->SetAnchoredPosition(Model()->isNeedBottom ? vecCenter : vecTop);
    objBottom->SetActive(Model()->isNeedBottom);
    LabelTextX::SetLocalText(textConstClickSpace, GameDefines::TEXT_CLICK_CLOSE);
    LabelTextX::SetLocalText(textConstClickSpaceModeTwo, GameDefines::TEXT_CLICK_CLOSE);
    for (const std::shared_ptr<Item>& reward : Model()->ItemCollection.Items())
        AddObjToUI(reward, isFew ? trsModeOneItemRoot : trsModeTwoItemRoot);
    (isFew ? modeOneParticalaCtrl : modeTwoParticalaCtrl)->Play(false);
}

// A reward that is null or neither a card nor a pack item is skipped without a cell.
void UIGetBonusView::AddObjToUI(const std::shared_ptr<Item>& reward, SceneObject* parent) {
    SceneObject* cell = nullptr;
    if (const auto card = std::dynamic_pointer_cast<Card>(reward)) {
        cell = Clone(objHeroInit.Get(), parent);
        if (UICardItemView* const hero = cell->FirstInChildren<UICardItemView>(true))
            hero->SetBaseData(card, true);
    } else if (const auto item = std::dynamic_pointer_cast<PackItem>(reward)) {
        cell = Clone(objItemInit->Object(), parent);
        cell->Get<ItemView>()->SetData(item);
        isNeedMoneyEffect |= item->Id == GameDefines::GOOD_ITEM_ID;
        isNeedDiamondEffect |= item->Id == GameDefines::CRYSTAL_ITEM_ID;
    }
    if (!cell) return;
    cell->SetActive(true);
    objItemList.emplace_back(cell);
}

// Each flag is cleared as it is read, so a second tap doesn't repeat the effect. With both set,
// both play, coins first.
void UIGetBonusView::Close() {
    const auto fly = [](bool& isNeeded, const char* effect, const char* sound) {
        if (!std::exchange(isNeeded, false)) return;
        PlayEffectScreen(effect);
        platform::Audio::PlayTouch("goods", sound);
    };
    fly(isNeedMoneyEffect, GameDefines::UI_EFFECT_GET_MONEY_PATH, "coin");
    fly(isNeedDiamondEffect, GameDefines::UI_EFFECT_GET_DIAMOND_PATH, "gem");
    OnReturnClicked();
}

}  // namespace VelmorGames
