/*
 * Shows a rise in level, with one of the rewards it brought, on a screen and in a popup. Both
 * views bind their base first and then hand the model's two levels to LevelUpParts, which fills
 * the labels and takes the first entry of LevelUpBonus. The screen's controller hides popups on
 * wiring and passes the model's close action on when the screen is revoked.
 */
#include "ui/popups/LevelUp.h"

#include <algorithm>
#include <utility>

#include "config/ConfigManager.h"
#include "framework/kernel/GameDefines.h"
#include "platform/ui/Label.h"
#include "session/model/PackItem.h"
#include "ui/core/ItemCell.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {
namespace {

constexpr int CAPTION_LEVEL = 101000127;
constexpr int CAPTION_REWARD = 101000128;

}  // namespace

std::vector<std::shared_ptr<PackItem>> LevelUpBonus(int oldLevel, int newLevel) {
    using Kind = Protocol::ItemChangeProto::ItemType;
    std::vector<std::shared_ptr<PackItem>> bonus;
    // The old level is left out and the new one counts: 3 to 5 adds up levels 4 and 5. Without a
    // rise the result is empty.
    for (int level = oldLevel + 1; level <= newLevel; ++level) {
        const auto* const record = ConfigManager::Instance().FindPlayerLevelTemplate(level);
        if (!record) break;  // whatever the server says, there are no more
        for (const auto& reward : record->Rewards) {
            const Kind kind = static_cast<Kind>(reward.Type);
            if (kind != Kind::Item && kind != Kind::Resource) continue;
            // Rewards are merged by Id in the order first met. 50 of one Id at level 4 and 30 at
            // level 5 become one entry of 80, in its first place.
            const auto known = std::find_if(bonus.begin(), bonus.end(),
                                            [&](const auto& item) { return item->Id == reward.Id; });
            if (known == bonus.end()) {
                bonus.push_back(std::make_shared<PackItem>(reward.Id, reward.Num, -1));
            } else {
                (*known)->Count += reward.Num;
            }
        }
    }
    return bonus;
}

void LevelUpParts::Describe(Description& d) {
    VELMOR_LINKS(d, textLevel, textPrevLevel, textCurLevel, itemView, textConstPlayerLevel,
                 textConstLevelUpReward, textConstClickSpace);
}

void LevelUpParts::Show(int oldLevel, int newLevel) const {
    textPrevLevel->SetText(std::to_string(oldLevel));
    textLevel->SetText(std::to_string(newLevel));
    textCurLevel->SetText(std::to_string(newLevel));
    LabelTextX::SetLocalText(textConstPlayerLevel, CAPTION_LEVEL);
    LabelTextX::SetLocalText(textConstLevelUpReward, CAPTION_REWARD);
    LabelTextX::SetLocalText(textConstClickSpace, GameDefines::TEXT_CLICK_CLOSE);

    const std::vector<std::shared_ptr<PackItem>> bonus = LevelUpBonus(oldLevel, newLevel);
    IItemCell* const cell = itemView->FirstInChildren<IItemCell>(true);
    // The front entry comes from the lowest gained level that has a fitting reward. Without any,
    // the cell is left as it is.
    if (cell && !bonus.empty()) cell->ShowItem(bonus.front());
}

void UIPlayerLevelUpController::Wire(UIPlayerLevelUpViewModel& model) {
    HidePopup(model);
}

void UIPlayerLevelUpController::DoRevoke(UIScreenViewModel* viewModel) {
    auto* const model = dynamic_cast<UIPlayerLevelUpViewModel*>(viewModel);
    // A second tap comes while it leaves: what follows is told once.
    if (!model || !model->CloseAction) return UIScreenControllerOf::DoRevoke(viewModel);
    // The action is taken out of the model before Revoke runs, so a call that arrives meanwhile
    // finds none and goes to the base.
    Revoke(std::exchange(model->CloseAction, nullptr));
}

void UIPlayerLevelUpView::Describe(Description& d) {
    UIScreenView::Describe(d);
    m_parts.Describe(d);
    d.Handler("Close", &UIPlayerLevelUpView::Close);
}

void UIPlayerLevelUpView::Bind() {
    UIScreenView::Bind();
    m_parts.Show(Model()->oldLevel, Model()->newLevel);
}

void UIPopupLevelupView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    m_parts.Describe(d);
}

void UIPopupLevelupView::Bind() {
    UIPopupViewBase::Bind();
    m_parts.Show(Model()->OldLevel, Model()->NewLevel);
}

void UIPopupLevelupView::OnPointerClick(const PointerEvent& /*event*/) {
    // A click closes with OK wherever it lands, since the event isn't read.
    SetResult(DialogResult::OK);
}

}  // namespace VelmorGames
