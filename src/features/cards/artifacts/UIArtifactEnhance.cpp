/*
 * Runs the screen that raises an artifact by one star. A click goes through EnhanceCmd to the
 * controller, which sends the request and, on success, stores the artifact looked up again and
 * raises UpSuccessProperty. The view redraws from those two properties and from changes to the
 * player's items: Refresh picks the success view while the flag is up, and otherwise fills in the
 * current star, the next one and its costs. The next star is looked up in the config tables, and
 * its absence means that the artifact can rise no further.
 */
#include "features/cards/artifacts/UIArtifactEnhance.h"

#include <algorithm>

#include "features/cards/artifacts/UIPopupArtifactDetail.h"
#include "framework/kernel/GameDefines.h"
#include "platform/audio/Audio.h"
#include "platform/ui/Image.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardIconComponent.h"
#include "ui/widgets/UIItemIconComponent.h"

namespace VelmorGames {
namespace {

constexpr ReplyTip NOT_POLISHED[] = {{2, "UI_MSG_NOT_ENOUGH"}, {3, "BUTTON_ARTIFACT_UP_MAX"}};

// Null when the tables have no entry for NextId(), so callers must test the result before they
// read costs or attributes.
const Template::ArtifactTemplate* NextStarOf(const Artifact& artifact) {
    return ConfigManager::Instance().FindArtifactTemplate(artifact.NextId());
}
// True for an empty cost list, as all_of is, which is why CheckEnhanceable tests for that case
// separately.
bool CanPay(const Template::ArtifactTemplate& star) {
    return std::ranges::all_of(
        star.Costs, [](const auto& cost) { return Me::Instance()->ItemIsEnough(cost.Id, cost.Num); });
}
// Works from the front: with five objects and a count of 3, indexes 0 to 2 turn on and 3 and 4
// turn off. A count of 0 turns off the whole row.
void ShowFirst(const std::vector<Link<SceneObject>>& stars, int count) {
    for (size_t i = 0; i < stars.size(); ++i)
        stars[i]->SetActive(static_cast<int>(i) < count);
}

}  // namespace

// --- Controller

void UIArtifactEnhanceController::Wire(UIArtifactEnhanceViewModel& model) {
    model.EnhanceCmd.Subscribe([this](const auto* asked) { OnEnhance(*asked); }).EndWith(model.Bindings());
}

void UIArtifactEnhanceController::OnEnhance(const UIArtifactEnhanceViewModel& model) {
    // The reply may come after the screen has closed, so the handler holds the model weakly and
    // carries its own copy of the id instead of a reference to the model.
    Ask(Network::NetArtifactUpgrate(model.Item()->LocalId), NOT_POLISHED,
        [asked = std::weak_ptr(Model()), localId = model.Item()->LocalId](const auto&) {
            const std::shared_ptr<UIArtifactEnhanceViewModel> open = asked.lock();
            if (!open) return;
            open->SetItem(Me::Instance()->GetArtifactByLocalId(localId));
            open->UpSuccessProperty.SetAndNotify(true);
        });
}

bool UIArtifactEnhanceController::CheckEnhanceable(const Artifact& artifact) {
    const auto* const next = NextStarOf(artifact);
    return next && !next->Costs.empty() && CanPay(*next);
}

// --- View

void UIArtifactEnhanceView::ItemCost::Describe(Description& d) {
    VELMOR_LINKS(d, objRoot, icon, txtValue);
}

void UIArtifactEnhanceView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, textName, arifactIcon, objCard, cardIcon, textCardName, textPropertyName,
                 textPropertyBefore, textPropertyAfter, objArrows, objEffectRoot, textUnlockDesc,
                 textNextEffect, objButtons, btnEnhance, objSuccessView, artifactIconBefore,
                 artifactIconAfter, textClickClose);
    VELMOR_HANDLERS(d, OnEnhanceClick, OnSuccessViewCloseClick);
    d.Field("objBeforeStars", objBeforeStars)
        .Field("objAfterStars", objAfterStars)
        .Field("enhanceCosts", enhanceCosts);
}

void UIArtifactEnhanceView::Bind() {
    UIScreenView::Bind();
    LabelTextX::SetLocalText(textClickClose, GameDefines::TEXT_CLICK_CLOSE);
    // Item changes count too, because the cost figures and the state of the enhance button depend
    // on what the player owns.
    RefreshOn(Model()->ItemProperty, Model()->UpSuccessProperty, Me::Instance()->OnItemChanged);
}

void UIArtifactEnhanceView::Refresh() {
    UIScreenView::Refresh();
    // The methods below dereference the item without a check, so this test has to come first.
    if (!Model()->Item()) return;
    // What it was before stays drawn until the player has seen what it is now.
    if (Model()->UpSuccessProperty.Value()) return ToSuccessView(true);
    SetData();
    ToEnhanceView();
}

void UIArtifactEnhanceView::ToEnhanceView() {
    SetShown(textName, true);
    SetShown(m_closeBtn, true);
    objButtons->SetActive(NextStarOf(*Model()->Item()) != nullptr);
    // The owner is held weakly, and expired() is true both for an artifact that never had one and
    // for one whose card is gone.
    objCard->SetActive(!Model()->Item()->OwenCard.expired());
    objSuccessView->SetActive(false);
}

void UIArtifactEnhanceView::ToSuccessView(bool hasRisen) {
    if (!hasRisen) return;
    // The test must precede SetActive(true) below: the sound plays only on the way in, and a
    // Refresh caused by an item change while the success view is up stays silent.
    if (!objSuccessView->IsActive()) platform::Audio::PlayTouch("gear", "forged");
    SetShown(textName, false);
    SetShown(m_closeBtn, false);
    objButtons->SetActive(false);
    objCard->SetActive(false);
    objSuccessView->SetActive(true);
    artifactIconAfter->SetData(Model()->Item());
}

void UIArtifactEnhanceView::SetData() {
    const std::shared_ptr<Artifact>& artifact = Model()->Item();
    LabelTextX::SetTextValue(textName, artifact->Name());
    arifactIcon->Show(artifact->IconPath());
    // Without an owner the card's icon and name keep their earlier content, which does not show
    // because ToEnhanceView hides objCard by the same condition.
    if (const std::shared_ptr<Card> owner = artifact->OwenCard.lock()) {
        cardIcon->SetData(owner);
        LabelTextX::SetTextValue(textCardName, owner->Name());
    }
    ShowFirst(objBeforeStars, artifact->Star());
    if (const auto property = artifact->FirstProperty()) {
        LabelTextX::SetTextValue(textPropertyName, property->GetPropertyTypeName());
        LabelTextX::SetTextValue(textPropertyBefore, property->ToString());
    }
    artifactIconBefore->SetData(artifact);
    ShowNextStar(NextStarOf(*artifact));
    ShowNextEffect();
}

// Takes null for an artifact at its last star: the stars after, the arrows and the cost rows are
// then hidden and the value after is blank.
void UIArtifactEnhanceView::ShowNextStar(const Template::ArtifactTemplate* next) {
    ShowFirst(objAfterStars, next ? next->Star : 0);
    objArrows->SetActive(next != nullptr);
    std::string after;
    if (next && !next->Attributes.empty()) {
        const auto& first = next->Attributes.front();
        // The table holds bare numbers, so a temporary attribute is built from them just to get
        // its display text.
        after = CardPropertyAttribute(first.Id, first.Type, first.Num).ToString();
    }
    LabelTextX::SetTextValue(textPropertyAfter, after);
    const size_t count = next ? next->Costs.size() : 0;
    // Goes over the rows of the scene and not over the costs, so that leftovers of an earlier
    // artifact are hidden. With three rows and two costs, rows 0 and 1 are filled and row 2 is
    // turned off. A cost beyond the last row is not drawn, though CanPay still counts it.
    for (size_t i = 0; i < enhanceCosts.size(); ++i) {
        enhanceCosts[i].objRoot->SetActive(i < count);
        if (i >= count) continue;
        const auto& cost = next->Costs[i];
        if (const auto* const item = ConfigManager::Instance().FindItemTemplate(cost.Id))
            ShowTexture(enhanceCosts[i].icon, item->ItemIcon);
        LabelTextX::SetCost(enhanceCosts[i].txtValue, Me::Instance()->GetItemCount(cost.Id), cost.Num,
                            {.m_format = true, .m_showOriginalCost = true});
    }
    btnEnhance->SetInteractable(next && CanPay(*next), next ? "UI_MSG_NOT_ENOUGH" : "");
}

void UIArtifactEnhanceView::ShowNextEffect() {
    const std::vector<ArtifactEffectLine> lines = EffectsOf(*Model()->Item());
    // EffectsOf lists the present star's effects first and then those of higher ids in order, so
    // the first inactive line is the nearest effect still to come. If the present star has text A,
    // the next again A and the one after that B, this finds B with its star.
    const auto next = std::ranges::find(lines, false, &ArtifactEffectLine::m_isActive);
    objEffectRoot->SetActive(next != lines.end());
    if (next == lines.end()) return;
    LabelTextX::SetTextKey(textUnlockDesc, "UI_ARTIFACT_EFFECT_UNLOCK_STAR", next->m_star);
    LabelTextX::SetLanguageText(textNextEffect, next->m_effect->Text);
}

}  // namespace VelmorGames
