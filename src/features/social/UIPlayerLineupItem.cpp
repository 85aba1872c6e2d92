#include "features/social/UIPlayerLineupItem.h"

#include <algorithm>

#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

// From here on up the tile lies on its colour; below it shows the back of a card, so that it stands out.
constexpr int FIRST_ON_COLOUR = 6;

}  // namespace

UIPlayerLineupItemViewModel::UIPlayerLineupItemViewModel(int localId)
    : Card(Me::Instance()->GetCardByLocalId(localId)) {}
UIPlayerLineupItemViewModel::UIPlayerLineupItemViewModel(const Protocol::HeroSummaryInfoProto& hero)
    : Card(VelmorGames::Card::CreateFormHeroSummaryInfoProto(hero)) {}

void UIPlayerLineupItemView::Describe(Description& d) {
    m_tile.Describe(d);
    VELMOR_LINKS(d, txtLevel);
    VELMOR_HANDLERS(d, OnClick);
}

void UIPlayerLineupItemView::Bind() {
    SampleView::Bind();
    const Card& card = *Model()->Card;
    m_tile.Show(card);
    LabelTextX::SetTextKey(txtLevel, "UI_LEVEL", card.Level());
    const int colour = std::max(card.Quality() % 2 ? card.Quality() : card.Quality() - 1, 1);
    if (colour < FIRST_ON_COLOUR)
        ShowSprite(m_tile.Quality(), ATLAS_NAME_CARD, Format("kapai_{0}_B", colour));
}

void UIPlayerLineupItemView::OnClick() {
    if (OnItemClicked) OnItemClicked(*Model());
}

}  // namespace VelmorGames
