/*
 * Shows one artifact with its property and its effects, and offers to remove, enhance or replace
 * it. BindData fills the popup once from the model, taking the effect lines from EffectsOf, which
 * the enhance screen uses as well. The buttons end the popup with a result that tells the opener
 * whether to read its card again: OK after a change, Close when the enhance screen takes over.
 * Replacing goes through the list popup first and passes its outcome on.
 */
#include "features/cards/artifacts/UIPopupArtifactDetail.h"

#include <algorithm>
#include <set>

#include "features/cards/artifacts/UIArtifactEnhance.h"
#include "features/cards/artifacts/UIPopupArtifactList.h"
#include "platform/ui/Image.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UIItemIconComponent.h"

namespace VelmorGames {
namespace {

constexpr ReplyTip ARTIFACT_NOT_TAKEN_OFF[] = {{ReplyTip::ANY, "TEXT_ERROR_DATA"}};

}  // namespace

void ShowArtifact(const std::shared_ptr<Artifact>& artifact) {
    AskPopup<UIPopupArtifactDetailViewModel>([&](UIPopupArtifactDetailViewModel& popup) {
        popup.Item = artifact;
        popup.OnlyShow = true;
    });
}

// Climbs from the artifact's own id until the tables lack the next one, so the star ids of a kind
// must be consecutive, with a gap before the next kind. Say id 700103 has text A, 700104 has A and
// B, and 700105 does not exist: the result is A, active, and B, inactive, with the star of 700104.
// Lower stars are not visited, so their effects appear only if the present star lists them too.
std::vector<ArtifactEffectLine> EffectsOf(const Artifact& artifact) {
    const ConfigManager& config = ConfigManager::Instance();
    std::vector<ArtifactEffectLine> lines;
    std::set<int> told;  // texts: some stars only add to the numbers
    for (int id = artifact.Id; const auto* const star = config.FindArtifactTemplate(id); ++id) {
        for (const int effectId : star->Effectss) {
            const auto* const effect = config.FindArtifactEffectTemplate(effectId);
            // The null test has to stand first, as the insertion reads the effect. The insertion
            // succeeds only for a text not met before, so a repeated one keeps its earliest star.
            if (effect && told.insert(effect->Text).second)
                lines.push_back({effect, star->Star, id == artifact.Id});
        }
    }
    return lines;
}

void UIPopupArtifactDetailView::Describe(Description& d) {
    VELMOR_LINKS(d, txtName, txtDesc, arifactIcon, txtPropertyName, txtPropertyValue, effectRoot, objButtons,
                 objBtnRemove, objBtnEnhance, objBtnReplace);
    VELMOR_HANDLERS(d, OnRemoveClick, OnEnhanceClick, OnReplaceClick);
    d.Template("txtEffect", txtEffect);
    d.Field("activeColor", activeColor).Field("normalColor", normalColor).Field("unlockColor", unlockColor);
}

void UIPopupArtifactDetailView::Bind() {
    UIPopupViewBase::Bind();
    BindData();
}

void UIPopupArtifactDetailView::BindData() {
    const UIPopupArtifactDetailViewModel& model = *Model();
    // Item is dereferenced unchecked, so the opener must set it before the popup binds.
    const Artifact& artifact = *model.Item;
    LabelTextX::SetTextValue(txtName, artifact.Name());
    LabelTextX::SetTextValue(txtDesc, artifact.Description());
    arifactIcon->SetData(model.Item);
    if (const auto property = artifact.FirstProperty()) {
        LabelTextX::SetTextValue(txtPropertyName, property->GetPropertyTypeName());
        LabelTextX::SetTextValue(txtPropertyValue, property->ToString());
    }
    // Decides on both removing and replacing, which make sense only while a hero wears the
    // artifact; enhancing does not depend on it.
    const bool isWorn = !artifact.OwenCard.expired();
    objButtons->SetActive(!model.OnlyShow);
    objBtnEnhance->SetActive(ConfigManager::Instance().FindArtifactTemplate(artifact.NextId()) != nullptr);
    objBtnRemove->SetActive(isWorn);
    objBtnReplace->SetActive(isWorn);
    m_effects.Fill(txtEffect.Get(), effectRoot.Get(), EffectsOf(artifact),
                   [this](Label& row, const ArtifactEffectLine& line) { ShowEffect(row, line); });
}

void UIPopupArtifactDetailView::ShowEffect(Label& row, const ArtifactEffectLine& line) const {
    const std::string text = LanguageManager::GetText(line.m_effect->Text);
    const std::string later = LanguageManager::GetText("UI_ARTIFACT_EFFECT_UNLOCK_STAR", line.m_star);
    // An active effect is one coloured line. A later one gets a second line below it, in its own
    // colour, naming the star that brings it.
    row.SetText(line.m_isActive ? LabelTextX::ToColor(text, activeColor)
                                : LabelTextX::ToColor(text, normalColor) + "<br>" +
                                      LabelTextX::ToColor(later, unlockColor));
    ShowSprite(row.Object()->Get<Image>(), ATLAS_NAME_COMMON,
               line.m_isActive ? "tiaojian_di_2" : "tiaojian_di_1");
}

// --- Buttons

void UIPopupArtifactDetailView::OnRemoveClick() {
    // OK is given only from the reply, so the equip slot that opened this popup does not fetch its
    // card before the change has gone through.
    Ask(Network::NetArtifactUnEquip(Model()->Item->LocalId), ARTIFACT_NOT_TAKEN_OFF,
        [this](const auto&) { SetResult(DialogResult::OK); });
}

void UIPopupArtifactDetailView::OnEnhanceClick() {
    OpenScreen<UIArtifactEnhanceViewModel>(
        [this](UIArtifactEnhanceViewModel& screen) { screen.SetItem(Model()->Item); });
    // Not OK, because nothing has changed yet and the equip slot reads its card again on OK.
    SetResult(DialogResult::Close);
}

void UIPopupArtifactDetailView::OnReplaceClick() {
    // The artifact may have lost its hero since the buttons were drawn, and without one there is
    // nobody to choose a replacement for.
    const std::shared_ptr<Card> owner = Model()->Item->OwenCard.lock();
    if (!owner) return;
    AskPopup<UIPopupArtifactListViewModel>(
        [&](auto& popup) { popup.CurrentSelectCard = owner; },
        [this](DialogResult result) {
            // The list gives Cancel when it sends the player to another screen, so this popup has
            // to go as well. Any other result leaves it open.
            if (result == DialogResult::OK || result == DialogResult::Cancel) SetResult(DialogResult::OK);
        })
        .EndWith(Bindings());
}

}  // namespace VelmorGames
