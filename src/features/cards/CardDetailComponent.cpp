#include "features/cards/CardDetailComponent.h"

#include "features/cards/artifacts/UIPopupArtifactDetail.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "session/model/Card.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardEquipView.h"
#include "ui/widgets/UICardModelComponent.h"
#include "ui/widgets/UIItemIconComponent.h"

namespace VelmorGames {
namespace {

constexpr int TEXT_FEATURE = 101000089;

// All three marks of an owner must be missing. A friend's hero with LocalId 0 still counts as
// owned through FriendPlayerId.
bool IsNobodys(const Card& card) {
    return card.LocalId <= 0 && card.Master.empty() && card.FriendPlayerId.empty();
}

}  // namespace

// --- The common part

void CardPage::Describe(Description& d) {
    d.Link("topQualityView", topQualityView)
        .Link("btnHelp", btnHelp, Optional)
        .Link("cardAttrView", cardAttrView, Optional);
    d.Field("skillItemViewList", skillItemViewList);
    Numbers.Describe(d);
    Signs.Describe(d);
}

void CardPage::ShowSkills(const std::shared_ptr<Card>& card, SceneObject* screen) const {
    for (size_t i = 0; i < skillItemViewList.size(); ++i) {
        SkillItemView* const place = skillItemViewList[i].Get();
        if (!place) continue;
        // Places count from 0 and slots from 1, so the third place shows slot 3 even if an earlier
        // place is empty.
        const std::shared_ptr<Skill> skill = card->GetSkill(static_cast<int32_t>(i) + 1);
        place->Object()->SetActive(skill != nullptr);
        if (!skill) continue;
        // The handler shares ownership of the card but holds `screen` as a plain pointer, so the
        // screen has to outlive it.
        place->SetData(skill, [screen, card](SkillItemView& pressed, const std::shared_ptr<Skill>& wanted) {
            SkillOverlay::GetOverlayCanvas(screen).Explain(pressed, wanted, card);
        });
    }
}

void CardPage::OpenHelpView(const Card& card) const {
    if (cardAttrView) cardAttrView->SetDataAndOpen(card, UICardAttrView::ShownAttributes());
}

// --- The panel

void CardDetailComponent::Describe(Description& d) {
    m_page.Describe(d);
    d.Link("textFeatureTitle", textFeatureTitle, Optional).Link("modelComponent", modelComponent, Optional);
    d.Link("objEquipRoot", objEquipRoot, Optional).Field("cardEquipViews", cardEquipViews);
    d.Link("artifactIcon", artifactIcon, Optional);
}

void CardDetailComponent::OnCreated() {
    if (m_page.btnHelp) m_page.btnHelp->Clicked.Subscribe([this] { OpenHelpView(); }).ForGood();
}

void CardDetailComponent::SetData(std::shared_ptr<Card> card) {
    m_card = std::move(card);
    m_pupil = nullptr;
    // With null, both cards are dropped but the widgets keep what they showed last.
    if (!m_card) return;
    m_page.Numbers.Show(*m_card);
    m_page.Signs.Show(*m_card);
    m_page.topQualityView->SetData(*m_card);
    LabelTextX::SetLanguageText(textFeatureTitle, TEXT_FEATURE);
    if (modelComponent) modelComponent->SetData(m_card);

    const bool isNobodys = IsNobodys(*m_card);
    if (isNobodys) {
        // The top level comes first so that the skills it opens are there; then the hero and each
        // skill go down to level 1. These changes are made on m_pupil, and the numbers above were
        // already taken from m_card.
        m_pupil = Card::CreatePreview(*m_card, 0);
        m_pupil->SetLevelAndRefreshSkills(m_pupil->MaxLevel());
        m_pupil->SetLevel(1);
        for (const auto& [slot, skill] : m_pupil->SkillArray())
            skill->SetLevel(1);
    }
    m_page.ShowSkills(isNobodys ? m_pupil : m_card, Object());
    SetShown(objEquipRoot, !isNobodys && !cardEquipViews.empty());
    if (!isNobodys) ShowGear();
}

// Needs m_card to be set; SetData calls it just for heroes who have an owner.
void CardDetailComponent::ShowGear() {
    for (size_t i = 0; i < cardEquipViews.size(); ++i) {
        if (!cardEquipViews[i]) continue;
        cardEquipViews[i]->SetData(m_card->GetEquipBySlot(static_cast<int32_t>(i) + 1));
        cardEquipViews[i]->SetLocked(false);
    }
    if (!artifactIcon) return;
    SetShown(artifactIcon, m_card->GetArtifact() != nullptr);
    artifactIcon->SetData(m_card->GetArtifact());
    // Cleared first, so that a hero without an artifact doesn't keep the click handler of the one
    // shown before.
    artifactIcon->OnIconClicked = nullptr;
    if (m_card->GetArtifact())
        artifactIcon->OnIconClicked = [this](UIArtifactIconComponent& icon) { OnArtifactClicked(icon); };
}

void CardDetailComponent::OpenHelpView() {
    if (m_card) m_page.OpenHelpView(*m_card);
}
void CardDetailComponent::OnArtifactClicked(UIArtifactIconComponent& icon) {
    ShowArtifact(icon.Data());
}

}  // namespace VelmorGames
