/*
 * Shows the player's crystals beside the price of one purchase and lets him agree or leave. Bind
 * and SetData both go through ShowPrice, which keeps the price in m_price for Sure to compare with
 * the crystals he has at that moment. Nothing is spent here: the action or the answer Yes tells
 * the caller to go on.
 */
#include "features/cards/UIPopupPackAdd.h"

#include "config/ConfigManager.h"
#include "framework/util/DelegateX.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/core/Tips.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {

void UIPopupPackAddView::Describe(Description& d) {
    VELMOR_LINKS(d, textHaveMaterial, textCost);
    VELMOR_HANDLERS(d, Sure, Cancel);
}

void UIPopupPackAddView::Bind() {
    UIPopupViewBase::Bind();
    ShowPrice(Model()->BuyCount);
}
void UIPopupPackAddView::SetData(std::function<void()> action, int buyCount) {
    m_action = std::move(action);
    ShowPrice(buyCount);
}

void UIPopupPackAddView::ShowPrice(int buyCount) {
    const auto* const row = ConfigManager::Instance().FindCountPriceTemplate(buyCount);
    m_price = row ? row->BuyHeroPackageSpace : 0;
    const int owned = Me::Instance()->PlayerInfo->Crystal();
    const std::string text = std::to_string(owned);
    LabelTextX::SetTextKey(textHaveMaterial, "TEXT_LABEL_HAVE_RESOURCES",
                           owned < m_price ? "<color=#FE5F60>" + text + "</color>" : text);
    LabelTextX::SetTextKey(textCost, "UI_PACK_LABEL_UNLOCK_COST", m_price,
                           ConfigManager::Global() ? ConfigManager::Global()->BugHeroPackageNum : 0);
}

void UIPopupPackAddView::Sure() {
    if (Me::Instance()->PlayerInfo->Crystal() < m_price)
        return VelmorGames::ShowPrompt(HintSign::Gems, "UI_MSG_NOT_ENOUGH");
    DelegateX::InvokeSafely(m_action);
    // In a popup the answer goes out as its result. Without a root view model there is no popup to
    // close, so the object is just hidden.
    RootViewModel() ? SetResult(DialogResult::Yes) : Object()->SetActive(false);
}
void UIPopupPackAddView::Cancel() {
    RootViewModel() ? SetResult(DialogResult::Close) : Object()->SetActive(false);
}

}  // namespace VelmorGames
