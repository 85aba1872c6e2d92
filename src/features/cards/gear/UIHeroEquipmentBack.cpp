/*
 * Lets the player choose worn pieces of one hero to melt and shows beforehand what they give back.
 * Taps change the list of chosen places in the model and mark the view stale; Refresh then drops
 * what can't be melted and rebuilds marks, goods and button from that list. The button runs a
 * command that the controller turns into a request, and the reply shows the returned goods and
 * closes the screen.
 */
#include "features/cards/gear/UIHeroEquipmentBack.h"

#include "features/cards/ButtonFaces.h"
#include "features/cards/Returned.h"
#include "features/cards/gear/ForgeRules.h"
#include "platform/ui/Image.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/UICardEquipView.h"

namespace VelmorGames {
namespace {

constexpr ReplyTip NOT_TAKEN_BACK[] = {{2, "TEXT_CRYSTAL_LESS"}};
constexpr int PLAIN = 1;  // the quality that gear begins with

// A piece without any progress is refused: quality 1 at level 0 can't melt, while quality 1 at
// level 3 or quality 2 at level 0 can.
bool CanMelt(const std::shared_ptr<Equip>& piece) {
    return piece && (piece->Quality() > PLAIN || piece->Level() > 0);
}

}  // namespace

// --- Controller

void UIHeroEquipmentBackController::Wire(UIHeroEquipmentBackViewModel& model) {
    model.EquipmentBackCmd.Subscribe([this](const auto* asked) { OnEquipmentBack(*asked); })
        .EndWith(model.Bindings());
}

void UIHeroEquipmentBackController::OnEquipmentBack(const UIHeroEquipmentBackViewModel& model) {
    Ask(Network::EquipmentBack().SetHeroIndex(model.LocalId).SetEquipParts(model.Parts), NOT_TAKEN_BACK,
        [this, asked = std::weak_ptr(Model())](const auto& reply) {
            // The goods are shown before the check, so they appear even when the asking model is
            // gone. Only the screen that still has that model is closed.
            ShowReturned(Item::CreateAll(reply.Changes), true);
            const std::shared_ptr<UIHeroEquipmentBackViewModel> open = asked.lock();
            if (open && open == Model()) Revoke();
        });
}

// --- View

void UIHeroEquipmentBackView::EquipSlot::Describe(Description& d) {
    VELMOR_LINKS(d, equipView, objSelected);
}

void UIHeroEquipmentBackView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, textCost, textReset, btnReset, imgActive, imgDeactive, transRoot);
    VELMOR_HANDLERS(d, OnEquipmentResetClick);
    d.Field("textDisableColor", textDisableColor)
        .Field("equipViews", equipViews)
        .Template("objItem", objItem);
}

void UIHeroEquipmentBackView::Bind() {
    UIScreenView::Bind();
    LabelTextX::SetNumber(textCost, ConfigManager::Global()->EquipmentBackCost);
    // A change to the player's cards runs Refresh again, which keeps the choice in step with the
    // gear.
    RefreshOn(Me::Instance()->OnCardChanged);
}

void UIHeroEquipmentBackView::SelectedEquipment(const std::shared_ptr<Equip>& equip) {
    if (!equip) return;
    if (!CanMelt(equip)) return ShowPrompt("UI_CARD_MELT_PLAIN");
    std::vector<int32_t>& parts = Model()->Parts;
    // A second tap takes the choice back, as erase tells how many it removed. With {1, 3} chosen,
    // slot 3 leaves {1} and slot 2 gives {1, 3, 2}.
    if (std::erase(parts, equip->Slot()) == 0) parts.push_back(equip->Slot());
    MarkStale();
}

void UIHeroEquipmentBackView::Refresh() {
    UIScreenView::Refresh();
    UIHeroEquipmentBackViewModel& model = *Model();
    // The card is looked up by its id at each refresh and may be null; then every place is empty
    // and no goods are listed.
    model.Card = Me::Instance()->GetCardByLocalId(model.LocalId);
    for (size_t i = 0; i < equipViews.size(); ++i) {
        const int slot = static_cast<int>(i) + 1;
        const auto piece = model.Card ? model.Card->GetEquipBySlot(slot) : nullptr;
        equipViews[i].equipView->SetData(piece, [this](const auto& tapped) { SelectedEquipment(tapped); });
        // A chosen place whose piece has become plain or is gone leaves the list here, before the
        // mark, the goods and the button are worked out from it.
        if (!CanMelt(piece)) std::erase(model.Parts, slot);
        equipViews[i].objSelected->SetActive(std::ranges::count(model.Parts, slot) > 0);
    }
    model.BackItems = model.Card ? BackEquipmentItems(*model.Card, model.Parts) : std::vector<Goods>();
    m_goods.Fill(objItem.Get(), transRoot.Get(), model.BackItems,
                 [](UIListGoodsView& cell, const Goods& goods) { cell.Bind(goods); });
    ChangeButtonState(!model.Parts.empty());
}

void UIHeroEquipmentBackView::ChangeButtonState(bool isEnabled) {
    ButtonFaces{btnReset, imgActive, imgDeactive, {textReset, textCost}, textDisableColor}.Show(isEnabled);
}

}  // namespace VelmorGames
