/*
 * Shows one card in full and, when it belongs to somebody else, a header with the owner's name,
 * level and head. The view model brings the card and perhaps the owner. Bind completes the card's
 * values, passes it on to the detail component and then finds out whose it is.
 */
#include "features/draws/UICardShow.h"

#include "features/cards/CardDetailComponent.h"
#include "platform/ui/Image.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

void UICardShowController::Wire(UICardShowViewModel& model) {
    HidePopup(model);
}

void UICardShowView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, cardDetailComponent, objHeader, imgHead, textPlayerName, textPlayerLevel);
}

void UICardShowView::Bind() {
    UIScreenView::Bind();
    const std::shared_ptr<Card>& card = Model()->Card;
    if (card) {
        // Setting the level it already has gives a card its skills. This and the properties come
        // before SetData, which gets the finished card.
        if (card->SkillArray().empty()) card->SetLevelAndRefreshSkills(card->Level());
        card->RefreshPropertyData();
        cardDetailComponent->SetData(card);
    }
    ShowOwner();
}

void UICardShowView::ShowOwner() {
    const Me& me = *Me::Instance();
    std::shared_ptr<Protocol::PlayerSummaryInfoProto>& owner = Model()->Ower;
    const std::string master = Model()->Card ? Model()->Card->Master : "";
    // Friends are searched only if no owner was given and the master is another player. What is
    // found stays in the model. A master who is no friend leaves the header hidden.
    if (!owner && !master.empty() && master != me.ID) {
        if (const FriendsInfo::FriendPtr lender = me.FriendsInfo.FindFriend(master))
            owner = std::make_shared<Protocol::PlayerSummaryInfoProto>(lender->SummaryInfo);
    }
    SetShown(objHeader, owner != nullptr);
    if (!owner) return;
    const auto* const head = ConfigManager::Instance().FindHeroTemplate(owner->HeadIconId);
    if (head) ShowTexture(imgHead, std::string(head->Icon));
    LabelTextX::SetTextKey(textPlayerLevel, "UI_LEVEL", owner->Level);
    LabelTextX::SetPlayerText(textPlayerName, owner->Name);
}

}  // namespace VelmorGames
