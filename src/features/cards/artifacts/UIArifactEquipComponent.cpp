/*
 * Drives a hero's artifact slot, which shows the artifact, an add mark or a lock, and turns a
 * click into the popup that fits. The card property of the model feeds BindData, which keeps the
 * artifact in mArtifact, and OnClick chooses between detail and list by that field. A popup that
 * ends with OK leads to OnAnswer, which publishes the card again and so brings the slot back to
 * BindData.
 */
#include "features/cards/artifacts/UIArifactEquipComponent.h"

#include "features/cards/artifacts/UIPopupArtifactDetail.h"
#include "features/cards/artifacts/UIPopupArtifactList.h"
#include "ui/core/Links.h"
#include "ui/widgets/UIFunction.h"
#include "ui/widgets/UIItemIconComponent.h"

namespace VelmorGames {
namespace {

constexpr auto ARTIFACTS = Template::UnlockFunctionType::Arifact;

}  // namespace

void UIArifactEquipComponent::Describe(Description& d) {
    VELMOR_LINKS(d, icon, objAdd, objLock, objHot);
}

void UIArifactEquipComponent::Bind() {
    icon->OnIconClicked = [this](UIArtifactIconComponent&) { OnClick(); };
    Model()->GetCardProperty().Subscribe([this](const auto& card) { BindData(card); }).EndWith(Bindings());
}

void UIArifactEquipComponent::BindData(const std::shared_ptr<Card>& card) {
    const bool isOpen = Me::Instance()->FunctionIsOpen(ARTIFACTS);
    mArtifact = isOpen && card ? card->GetArtifact() : nullptr;
    icon->Object()->SetActive(mArtifact != nullptr);
    // Without a card neither the icon nor the add mark shows, while the lock depends on the
    // function alone.
    objAdd->SetActive(isOpen && card && !mArtifact);
    objLock->SetActive(!isOpen);
    objHot->SetActive(false);
    if (mArtifact) icon->SetData(mArtifact);
}

void UIArifactEquipComponent::OnPointerClick(const PointerEvent& event) {
    if (event.button == 0) OnClick();
}

void UIArifactEquipComponent::OnClick() {
    if (!Me::Instance()->FunctionIsOpen(ARTIFACTS)) return UIFunction::ShowTips(ARTIFACTS);
    const std::shared_ptr<Card> card = Model() ? Model()->GetCardProperty().Value() : nullptr;
    if (!card) return;
    const auto answer = [this](DialogResult result) { OnAnswer(result); };
    if (mArtifact) {
        AskPopup<UIPopupArtifactDetailViewModel>([this](auto& popup) { popup.Item = mArtifact; }, answer)
            .EndWith(Bindings());
    } else {
        AskPopup<UIPopupArtifactListViewModel>([&](auto& popup) { popup.CurrentSelectCard = card; }, answer)
            .EndWith(Bindings());
    }
}

void UIArifactEquipComponent::OnAnswer(DialogResult result) {
    // The card is read anew, as the property may have changed or emptied while the popup was open.
    const std::shared_ptr<Card> card = Model() ? Model()->GetCardProperty().Value() : nullptr;
    if (result == DialogResult::OK && card)
        Model()->GetCardProperty().SetAndNotify(Me::Instance()->GetCardByLocalId(card->LocalId));
}

}  // namespace VelmorGames
