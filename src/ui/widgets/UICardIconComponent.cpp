/*
 * Shows a card as an icon and works out whether it deserves a hot mark. The SetData overloads and
 * ShowItem all end in the one that takes a Card, which fills the texts, signs, quality and icon
 * address before OnDataBind, or goes to OnDataUnbind for null. CheckHotDot is a separate step
 * after that, because setting data clears the mark.
 */
#include "ui/widgets/UICardIconComponent.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "framework/kernel/GameDefines.h"
#include "framework/kernel/GameKernel.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "ui/widgets/Cheer.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

// Whether it is among the first of GetDescendCardListByRealLevel. A list of icons asks for each of them, so
// nobody is put in order here.
bool IsAmongTheBest(const Card& card) {
    // Tuples compare from left to right: level decides first, then quality, then the lower
    // profession number, which the minus sign turns into the higher rank.
    const auto rank = [](const Card& of) { return std::tuple(of.Level(), of.Quality(), -of.Profession()); };
    int better = 0;
    bool isBehind = false;  // of two alike the first counts as better
    for (const std::shared_ptr<Card>& other : Me::Instance()->CardList()) {
        if (other->LocalId == card.LocalId) {
            // From here on, equal cards no longer count as better. Of two alike, the first has 0
            // better cards and the second has 1.
            isBehind = true;
        } else if (rank(*other) > rank(card) || (!isBehind && rank(*other) == rank(card))) {
            ++better;
        }
    }
    // A card that is not in the player's list never sets isBehind and so is not among the best.
    return isBehind && better < GameDefines::MIND_LINK_ORIGIN_HEROES_COUNT;
}
bool HasRisen(const Card& former, const Card& card) {
    return card.LocalId > 0 && card.LocalId == former.LocalId && card.Level() > former.Level();
}

}  // namespace

void UICardIconComponent::Describe(Description& d) {
    UIItemIconComponent::Describe(d);
    d.Link("imgProfession", imgProfession, Optional).Link("imgFaction", imgFaction, Optional);
    d.Link("objFactionMask", objFactionMask, Optional).Link("objCardInfo", objCardInfo, Optional);
    d.Link("textLevel", textLevel, Optional).Link("textName", textName, Optional).Field("m_gray", m_gray);
}

// --- The card

void UICardIconComponent::SetData(std::shared_ptr<UICardItemViewModel> cardVm) {
    m_cardModel = std::move(cardVm);
    // The explicit type picks the Card overload, which clears the icon.
    if (!m_cardModel) return SetData(std::shared_ptr<Card>());
    // An id below 1 means the model's own card is shown; otherwise the card is looked up by id in
    // the player's data.
    SetData(m_cardModel->CardLocalId < 1 ? m_cardModel->Card
                                         : Me::Instance()->GetCardByLocalId(m_cardModel->CardLocalId));
}

void UICardIconComponent::SetData(std::shared_ptr<Card> card) {
    const std::shared_ptr<Card> former = std::exchange(m_card, std::move(card));
    if (!m_card) return OnDataUnbind();
    // Both levels are read now, so passing the same Card object again never counts as a rise; it
    // takes another object with the same id and a higher level.
    if (former && HasRisen(*former, *m_card)) Cheer(Object());
    SetHot(false);
    if (textLevel) textLevel->SetText(LevelText(*m_card));
    if (textName) textName->SetText(m_card->Name());
    ShowCardSigns(*m_card, imgProfession, imgFaction);
    m_quality = m_card->Quality();
    // Cleared first, so that a card without a template does not keep the former card's icon.
    m_address.clear();
    if (m_card->Template()) m_address = m_card->Template()->Icon;
    OnDataBind();
}

void UICardIconComponent::SetData(std::shared_ptr<Card> card, std::shared_ptr<UICardItemViewModel> cardVm) {
    m_cardModel = std::move(cardVm);
    SetData(std::move(card));
}

std::shared_ptr<Card> UICardIconComponent::GetData() const {
    return m_card ? m_card : m_cardModel ? m_cardModel->Card : nullptr;
}

void UICardIconComponent::ShowItem(const std::shared_ptr<Item>& item) {
    // An item that is not a Card becomes null here and empties the icon.
    SetData(std::dynamic_pointer_cast<Card>(item));
}

void UICardIconComponent::OnDataBind() {
    UIItemIconComponent::OnDataBind();
    SetShown(objCardInfo, true);
}

void UICardIconComponent::OnDataUnbind() {
    UIItemIconComponent::OnDataUnbind();
    SetShown(objCardInfo, false);
    SetShown(imgProfession, false);
    SetShown(imgFaction, false);
    SetHot(false);
}

void UICardIconComponent::OnClick() {
    if (OnIconClicked) OnIconClicked(*this);
}

// --- Marks

void UICardIconComponent::CheckHotDot() {
    SetHot(CouldWearBetter());
}

bool UICardIconComponent::CouldWearBetter() const {
    const std::shared_ptr<Card> card = GetData();
    if (!card) return false;
    // Only those that the player fights with.
    if (card->MindLinkLevel() <= 1 && !IsAmongTheBest(*card)) return false;

    const std::shared_ptr<ICardAdvice> advice = GameKernel::Container().Resolve<ICardAdvice>();
    if (advice && advice->HasBetterEquip(*card)) return true;
    // A worn artifact settles the answer by whether it can be enhanced; without one, any equipable
    // artifact the player has is enough.
    if (const std::shared_ptr<Artifact> artifact = card->GetArtifact())
        return advice && advice->CheckEnhanceable(*artifact);
    return !Me::Instance()->GetEquipableArtifacts().empty();
}

void UICardIconComponent::SetGray(bool isGray) {
    const Colour colour = isGray ? m_gray : Colour{};
    for (Image* const image : {imgProfession.Get(), imgQualityBackground.Get(), imgThumb.Get()}) {
        if (image) image->SetColour(colour);
    }
    // The mask is touched only where there is a faction image for it to cover.
    if (imgFaction) SetShown(objFactionMask, isGray);
    if (textLevel) textLevel->SetColour(isGray ? m_gray : OWN_COLOUR);
}

}  // namespace VelmorGames
