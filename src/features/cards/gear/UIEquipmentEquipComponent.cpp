/*
 * Shows one gear place of the card that the view's model holds. Each new value of the card
 * property runs BindData, which shows either the worn piece, with its tap and its upgrade mark, or
 * the plus. A click reads the same property again and opens the list of gear for this place.
 */
#include "features/cards/gear/UIEquipmentEquipComponent.h"

#include "features/cards/gear/UIPopupEquipList.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/UICardEquipView.h"

namespace VelmorGames {

void UIEquipmentEquipComponent::Describe(Description& d) {
    VELMOR_LINKS(d, icon, objAdd, objLock, objHot);
    d.Field("slot", slot);
}

void UIEquipmentEquipComponent::Bind() {
    Model()->GetCardProperty().Subscribe([this](const auto& card) { BindData(card); }).EndWith(Bindings());
}

void UIEquipmentEquipComponent::BindData(const std::shared_ptr<Card>& card) {
    const std::shared_ptr<Equip> worn = card ? card->GetEquipBySlot(slot) : nullptr;
    // The plus needs a hero, an empty place and at least one piece in the bag for this profession
    // and slot.
    const bool couldWear =
        card && !worn && !Me::Instance()->GetEquips(card->Profession(), slot, false).empty();
    icon->Object()->SetActive(worn != nullptr);
    objAdd->SetActive(couldWear);
    objLock->SetActive(false);
    objHot->SetActive(false);
    if (!worn) return;
    icon->SetData(worn, [this](const std::shared_ptr<Equip>& equip) {
        if (OnClickEquip) OnClickEquip(equip);
    });
    icon->SetHot(EquipIsLevelup(*worn));
}

// At the level cap the question changes from the next level to the next upgrade, so exactly one of
// the two checks decides.
bool UIEquipmentEquipComponent::EquipIsLevelup(const Equip& equip) {
    return equip.isMaxLevel() ? equip.EquipIsUpgratable() : equip.EquipIsLevelupable(*Me::Instance());
}

void UIEquipmentEquipComponent::OnPointerClick(const PointerEvent& event) {
    if (event.button == 0) OnClick();
}

void UIEquipmentEquipComponent::OnClick() {
    const std::shared_ptr<Card> card = Model() ? Model()->GetCardProperty().Value() : nullptr;
    if (!card) return;
    AskPopup<UIPopupEquipListViewModel>([&](UIPopupEquipListViewModel& popup) {
        popup.CurrentSelectCard = card;
        popup.Profession = card->Profession();
        popup.Slot = slot;
    });
}

}  // namespace VelmorGames
