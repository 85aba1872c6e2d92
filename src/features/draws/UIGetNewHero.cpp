/*
 * Presents a queue of new heroes on one open screen. Bind takes the first card off the model's
 * CardList; a tap then runs Close, which takes the next one or, once the list is empty, leaves
 * through OnReturnClicked. SetData fills the texts, pictures and share button, while the hero's
 * model gets its card separately, in DoArrange or Close.
 */
#include "features/draws/UIGetNewHero.h"

#include <utility>

#include "features/draws/UIShareComponent.h"
#include "platform/motion/Tween.h"
#include "platform/ui/Image.h"
#include "session/model/Card.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardModelComponent.h"

namespace VelmorGames {
namespace {

constexpr int TAP_FOR_NEXT_HERO = 101000068;

}  // namespace

void UIGetNewHeroController::Wire(UIGetNewHeroViewModel& model) {
    HidePopup(model);
}

void UIGetNewHeroController::DoRevoke(UIScreenViewModel* viewModel) {
    auto* const model = dynamic_cast<UIGetNewHeroViewModel*>(viewModel);
    // A second tap comes while it leaves: what follows happens once.
    if (!model || !model->CloseAction) return UIScreenControllerOf::DoRevoke(viewModel);
    // The exchange empties CloseAction before Revoke starts, so a further call finds nothing and
    // takes the base path above.
    Revoke(std::exchange(model->CloseAction, nullptr));
}

void UIGetNewHeroView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, textName, textProfression, textQuality, textConstClickSpace, imgProfession, imgQuality,
                 cardModel);
    d.Link("componentShare", componentShare, Optional);
    VELMOR_HANDLERS(d, Close);
}

void UIGetNewHeroView::Bind() {
    UIScreenView::Bind();
    // With an empty list ShowCard sets nothing, and a hero from an earlier binding must not
    // remain.
    card = nullptr;
    ShowCard();
    LabelTextX::SetLocalText(textConstClickSpace, TAP_FOR_NEXT_HERO);
}
void UIGetNewHeroView::DoOnscreen() {
    UIScreenView::DoOnscreen();
    cardModel->Resorting();
}
void UIGetNewHeroView::DoArrange() {
    UIScreenView::DoArrange();
    cardModel->SetData(card);
}

bool UIGetNewHeroView::ShowCard() {
    std::vector<std::shared_ptr<Card>>& rest = Model()->CardList;
    if (rest.empty()) return false;
    // A copy, because erase destroys the element that a reference would point to.
    const std::shared_ptr<Card> next = rest.front();
    rest.erase(rest.begin());
    SetData(next);
    return true;
}

void UIGetNewHeroView::SetData(const std::shared_ptr<Card>& shown) {
    card = shown;
    const ConfigManager& config = ConfigManager::Instance();
    LabelTextX::SetTextValue(textName, card->Name());
    const int profession = card->Profession();
    if (const auto* const record = config.FindProfessionTemplate(profession))
        LabelTextX::SetLanguageText(textProfression, record->NameText);
    ShowSprite(imgProfession, ATLAS_NAME_CARD, ProfessionSprite(profession));
    if (const auto* const quality = config.FindHeroClassTemplate(card->Quality())) {
        LabelTextX::SetLanguageText(textQuality, quality->TextId);
        if (const std::optional<Colour> colour = Colour::Parse(quality->Colour)) {
            textQuality->SetColour(*colour);
            imgQuality->SetColour(*colour);
        }
    }
    if (componentShare) componentShare->ShowShare(card);
}

void UIGetNewHeroView::Close() {
    // With A, B and C in the list, Bind shows A, two taps bring B and C, and the third tap leaves.
    if (!Model() || !ShowCard()) return OnReturnClicked();
    cardModel->SetData(card);
    // The screen isn't opened anew for the next hero, so its tweens are started over here.
    for (platform::TweenPlayer* const tween : Object()->InChildren<platform::TweenPlayer>())
        tween->Restart();
}

}  // namespace VelmorGames
