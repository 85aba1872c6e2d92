/*
 * Shows another player's card with a lineup and with buttons to befriend, remove, chat with or
 * block that player. A tap on a player's row copies what the row knows into a view model and opens
 * the popup. Bind fills in the player and the lineup, while Refresh works out the buttons again
 * when friends come or go. The lineup is taken from what the opener passed or the player's data
 * holds, and is requested from the server when neither serves. Blocking has a small popup of its
 * own.
 */
#include "features/social/UIPopupPlayerSummary.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "features/social/AskFriend.h"
#include "features/social/UIPopupChat.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "session/model/Me.h"
#include "session/model/PlayerSummaryInfo.h"
#include "session/requests/BattleRequests.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/PlayerWidgets.h"
#include "ui/widgets/UICardIconComponent.h"

namespace VelmorGames {
namespace {

constexpr float FRIENDS_COME_SECONDS = 0.5f;  // until the friends have come, too

}  // namespace

// --- The player's card

std::string UIPopupPlayerSummaryViewModel::Name() const {
    return Player ? PlayerName(Player->Name, IsRobot) : "";
}
std::string UIPopupPlayerSummaryViewModel::Duplicate() const {
    // Without a player no stage is looked up, and a stage that isn't found gives an empty text as
    // well.
    const auto* const stage =
        Player ? ConfigManager::Instance().FindDuplicateTemplate(Player->MainDuplicateId) : nullptr;
    return stage ? std::string(stage->Tip) : "";
}
bool UIPopupPlayerSummaryViewModel::CanMeet() const {
    // The id is compared besides the flag, so one's own card is recognised even if the opener
    // didn't set IsMe. Without a Player this is false, and Refresh then hides the buttons.
    return Player && !IsRobot && !IsMe && PlayerId() != Me::Instance()->ID;
}
std::shared_ptr<Protocol::PlayerSummaryInfoProto> UIPopupPlayerSummaryViewModel::Owner() const {
    if (!Player || PlayerId() == Me::Instance()->ID) return nullptr;
    // A copy, because its name is replaced by the one that is displayed, which can differ for a
    // robot. The model's own Player must keep the original name, since Name() starts from it each
    // time.
    const auto owner = std::make_shared<Protocol::PlayerSummaryInfoProto>(*Player);
    owner->Name = Name();
    return owner;
}

void UIPopupPlayerSummaryView::Describe(Description& d) {
    using platform::Optional;
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, textTitle, textName, textLevel, textForce, textDuplicate, textAccount, textServer,
                 textSignature, avatarComponent, objSv3, objSv4, objLineupRoot, objLineup4Root);
    // A layout may leave these out, so Refresh tests btnChat and btnAddFriend before it uses them.
    d.Link("gender", gender, Optional)
        .Link("btnAddFriend", btnAddFriend, Optional)
        .Link("btnAddFriendText", btnAddFriendText, Optional)
        .Link("btnDeleteFriend", btnDeleteFriend, Optional)
        .Link("btnChat", btnChat, Optional)
        .Link("btnSetting", btnSetting, Optional)
        .Template("objLineupItem", objLineupItem)
        .Template("objLineupItemLite", objLineupItemLite)
        .Field("genders", genders);
    VELMOR_HANDLERS(d, OnAddFriendClick, OnDeleteClick, OnChatClick, OnSettingClick);
}

void UIPopupPlayerSummaryView::Bind() {
    UIPopupViewBase::Bind();
    FriendsInfo& friends = Me::Instance()->FriendsInfo;
    RefreshOn(friends.OnAddFriends, friends.OnRemoveFriend);
    // Refresh reads the friends from Me, and right after a reconnect they may still be on their
    // way. Marking the view stale at once could settle the buttons on the old list.
    WhenReconnected(*Model(), [this] { After(this, FRIENDS_COME_SECONDS, [this] { MarkStale(); }); });
    ShowPlayer();
    // The lineup is built here and not in Refresh, because CreateLineupItem adds tiles without
    // clearing the shelf. A second run would show each hero twice.
    ShowLineup();
}

void UIPopupPlayerSummaryView::ShowPlayer() {
    const UIPopupPlayerSummaryViewModel& model = *Model();
    if (!model.Player) return;
    const Protocol::PlayerSummaryInfoProto& player = *model.Player;
    LabelTextX::SetTextKey(textTitle, model.IsPVP ? "UI_PLAYER_SUMMARY_LABEL_DEFEND_LINEUP"
                                                  : "UI_PLAYER_SUMMARY_LABEL_MAIN_LINEUP");
    LabelTextX::SetPlayerText(textName, model.Name());
    LabelTextX::SetTextKey(textLevel, "UI_LEVEL", player.Level);
    LabelTextX::SetShortNumber(textForce, StrengthOf(player));
    LabelTextX::SetTextValue(textDuplicate, model.Duplicate());
    LabelTextX::SetPlayerText(textSignature, player.Signature);
    LabelTextX::SetNumber(textAccount, player.SerialNumber);
    LabelTextX::SetNumber(textServer, player.ServerId);
    avatarComponent->SetHead(player.HeadIconId);
    ShowGender(gender, genders, player.Gender);
}

// What can be done: friends come and go meanwhile.
void UIPopupPlayerSummaryView::Refresh() {
    if (!Model()) return;
    const UIPopupPlayerSummaryViewModel& model = *Model();
    const FriendsInfo& friends = Me::Instance()->FriendsInfo;
    const bool isFriend = friends.IsFriend(model.PlayerId());
    // Summary can be null in a notice, so it is tested before its id is read. A player who was
    // already asked keeps the button, but greyed out and with a different text.
    const bool isAsked = std::ranges::any_of(friends.MyAddNotices, [&model](const auto& notice) {
        return notice.Summary && notice.Summary->PlayerId == model.PlayerId();
    });
    SetShown(btnDeleteFriend, model.CanMeet() && isFriend);
    SetShown(btnAddFriend.Get(), model.CanMeet() && !isFriend);
    // The chat button is switched through its parent, so whatever else hangs under that parent
    // appears and disappears with it.
    if (btnChat) btnChat->Parent()->SetActive(model.CanMeet());
    SetShown(btnSetting, model.CanMeet());
    LabelTextX::SetTextKey(btnAddFriendText, isAsked ? "UI_FRIEND_ADD_NTF_SUCCESS" : "UI_ADD_FRIEND");
    if (btnAddFriend) btnAddFriend->SetInteractable(!isAsked, "UI_WHY_ASKED");
}

// --- The lineup

void UIPopupPlayerSummaryView::ShowLineup() {
    const UIPopupPlayerSummaryViewModel& model = *Model();
    // A lineup handed over by the opener counts as a defending one even when IsPVP is false. With
    // three heroes in DefendFormation, for example, objSv4 is shown and objSv3 hidden.
    const bool isDefence =
        model.IsPVP || !model.PvpEnemyDefendCards.empty() || !model.DefendFormation.empty();
    objSv3->SetActive(!isDefence);
    // This has to be settled before the first tile is made: CreateLineupItem looks at whether
    // objSv4 is active to choose both the shelf and the tile template.
    objSv4->SetActive(isDefence);
    for (const std::shared_ptr<Card>& card : model.PvpEnemyDefendCards)
        CreateLineupItem(card);
    // The sources are tried in a fixed order and the first that isn't empty ends the search, even
    // if CreateLineupItem skipped some of its cards.
    if (!model.PvpEnemyDefendCards.empty()) return;
    if (!model.DefendFormation.empty()) return SetFormation(model.DefendFormation);
    if (!model.Player) return;
    // In PVP the player's FormationShow is passed over even when it is filled, since it isn't the
    // lineup that defends; the request below fetches that one.
    if (!model.IsPVP && !model.Player->FormationShow.empty())
        return SetFormation(model.Player->FormationShow);
    QueryPlayerSummaryInfo();
}

void UIPopupPlayerSummaryView::QueryPlayerSummaryInfo() {
    UIPopupPlayerSummaryViewModel& model = *Model();
    if (model.IsPVP) {
        return Look(model, Network::PvpDefendFormationGet().SetPlayerId(model.PlayerId()),
                    [this](const auto& reply) { SetFormation(reply.Formtion); });
    }
    Look(model, Network::NetQueryPlayerSummaryInfo(model.PlayerId()), [this](const auto& reply) {
        // A reply may come without a summary; the shelf then stays empty.
        if (reply.SummaryInfo) SetFormation(reply.SummaryInfo->FormationShow);
    });
}

void UIPopupPlayerSummaryView::SetFormation(const std::vector<Protocol::SimpleHeroInfoProto>& heroes) {
    if (!Model()) return;  // the popup is closing
    for (const Protocol::SimpleHeroInfoProto& hero : heroes)
        CreateLineupItem(Card::CreateFromPlayerHeroInfoExtProto(hero, Model()->PlayerId()));
}

void UIPopupPlayerSummaryView::CreateLineupItem(const std::shared_ptr<Card>& card) {
    // A card without a positive id or without a template is left out before anything is cloned, so
    // it leaves no gap on the shelf.
    if (!card || card->Id <= 0 || !card->Template()) return;
    const bool isDefence = objSv4->IsActiveSelf();
    SceneObject* const shelf = (isDefence ? objLineup4Root : objLineupRoot).Get();
    SceneObject* const tile = Clone((isDefence ? objLineupItemLite : objLineupItem).Get(), shelf);
    tile->SetActive(true);
    // The two templates may be built differently: a tile either carries a lineup item view itself
    // or has a card icon somewhere below it. One with neither couldn't show the card and is
    // removed again.
    if (auto* const hero = tile->Get<UIPlayerLineupItemView>()) {
        hero->SetViewModelObject(std::make_shared<UIPlayerLineupItemViewModel>(card));
        hero->OnItemClicked = [this](const UIPlayerLineupItemViewModel& item) { OnItemClick(item); };
    } else if (const auto icons = tile->InChildren<UICardIconComponent>(true); !icons.empty()) {
        icons.front()->SetData(card, nullptr);
        icons.front()->OnIconClicked = [this](UICardIconComponent& icon) { OnIconClick(icon); };
    } else {
        tile->Destroy();
    }
    // Where there are more than the shelf is long, they stand there smaller.
    const float length = shelf->Rect()->Size().x, needed = platform::PreferredSize(shelf->Rect()).x;
    // A shelf 600 long whose tiles need 800 is scaled to 600 / 800 = 0.75. This is worked out anew
    // after each tile, so the last one decides. A length of 0 keeps the scale at 1, as dividing it
    // would shrink the shelf to nothing.
    const float scale = needed > length && length > 0 ? length / needed : 1;
    shelf->SetLocalScale({scale, scale, 1});
}

void UIPopupPlayerSummaryView::OnItemClick(const UIPlayerLineupItemViewModel& item) {
    ShowCard(item.Card, nullptr, Model()->Owner());
}
void UIPopupPlayerSummaryView::OnIconClick(const UICardIconComponent& icon) {
    if (const std::shared_ptr<Card> card = icon.GetData()) ShowCard(card, nullptr, Model()->Owner());
}

// --- What can be done together

void UIPopupPlayerSummaryView::OnAddFriendClick() {
    if (!Model()->Player) return;
    // The reply itself isn't read. It marks the view stale, and Refresh then looks for the player
    // in MyAddNotices.
    Ask(Network::NetFriendAdd(*Model()->Player), CANT_ASK_FRIEND, [this](const auto&) { MarkStale(); });
}

void UIPopupPlayerSummaryView::OnDeleteClick() {
    const std::string id = Model()->PlayerId();
    if (!Me::Instance()->FriendsInfo.IsFriend(id)) return;
    // The id is captured by value because the answer comes after this method has returned. When
    // the removal is done, the whole card closes.
    AskConfirm("UI_FRIEND_DELETE_DESC", [this, id] {
        Ask(Network::NetFrinedRemove(id), {}, [this](const auto&) { SetResult(DialogResult::Close); });
    }).EndWith(Bindings());
}

void UIPopupPlayerSummaryView::OnChatClick() {
    if (!Model()->Player) return;
    AskPopup<UIPopupChatViewModel>([this](UIPopupChatViewModel& chat) {
        chat.CurrentTalkPlayer.Set(Me::Instance()->ChatsInfo.GetChatPlayer(*Model()->Player));
    });
}

void UIPopupPlayerSummaryView::OnSettingClick() {
    // Player is passed on even if it is empty; OnBlackListClick does nothing in that case.
    AskPopup<UIPopupPlayerSettingViewModel>(
        [this](UIPopupPlayerSettingViewModel& actions) { actions.Player = Model()->Player; });
}

void UIPlayerSummaryInfoComponent::OnPointerClick(const PointerEvent& event) {
    if (event.button != 0) return;
    const std::shared_ptr<ViewModel> row = View() ? View()->ViewModelObject() : nullptr;
    // A dynamic_cast of null gives null, so a missing view, a missing view model and one of
    // another kind all end as a null player and are turned away by the same check below.
    auto* const told = dynamic_cast<IPlayerSummaryInfoViewModel*>(row.get());
    const std::shared_ptr<PlayerSummaryInfo> player =
        told ? told->GetPlayerSummaryInfoProperty().Value() : nullptr;
    if (!player || player->IsMe || player->Info.PlayerId.empty()) return;
    AskPopup<UIPopupPlayerSummaryViewModel>([&player](UIPopupPlayerSummaryViewModel& summary) {
        // PvpEnemyDefendCards isn't filled from a row, so ShowLineup starts with DefendFormation
        // for a card opened this way.
        summary.Player = player->Info;
        summary.IsRobot = player->IsRobot;
        summary.IsMe = player->IsMe;
        summary.IsPVP = player->IsPVP;
        summary.DefendFormation = player->DefendFormation;
    });
}

// --- Blocking

void UIPopupPlayerSettingView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, btnBlackList);
    VELMOR_HANDLERS(d, OnBlackListClick, OnReportClick, OnOKClick);
}

void UIPopupPlayerSettingView::Bind() {
    UIPopupViewBase::Bind();
    // Starts over at each binding, so a block made for an earlier player doesn't disable the
    // button for the next one.
    isSuccessed = false;
    btnBlackList->SetInteractable(true);
}

void UIPopupPlayerSettingView::OnBlackListClick() {
    if (isSuccessed || !Model()->Player) return;
    // The flag and the button change in the reply and not when the request leaves, so until then
    // the player doesn't count as blocked.
    Ask(Network::NetSetBlackPlayer(Model()->Player->PlayerId, true), {}, [this](const auto&) {
        isSuccessed = true;
        btnBlackList->SetInteractable(false);
        ShowPrompt("UI_BLACKLIST_SET_SUCCESS");
    });
}

}  // namespace VelmorGames
