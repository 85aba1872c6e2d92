/*
 * Shows heroes who are lent, borrowed or asked for, and answers friends who want one of the
 * player's own. The popup for own heroes builds its list of requests from the data held by Me, but
 * asks the server for the lent heroes when their tab is first opened. Each row works on a
 * UICardBorrowItemViewModel; its buttons run commands on that item, and the popup that subscribed
 * to them sends the answer. After a reply the requests are built anew, and HasLendItems tells
 * whether the lent heroes have to be fetched again.
 */
#include "features/social/HeroLending.h"

#include <algorithm>

#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

// Of the player's heroes; one who has left him is shown as he was.
std::shared_ptr<Card> OwnCard(const Codec::Optional<Protocol::HeroSummaryInfoProto>& hero) {
    if (!hero) return nullptr;
    const std::shared_ptr<Card> own = Me::Instance()->GetCardByLocalId(hero->HeroIndex);
    // The index alone isn't enough, since another hero may have taken it. If index 4 was noted for
    // hero 12 and now holds hero 20, the card is made from the summary instead.
    return own && own->Id == hero->HeroId ? own : Card::CreateFormHeroSummaryInfoProto(*hero);
}

std::shared_ptr<Protocol::PlayerSummaryInfoProto> Copy(
    const Codec::Optional<Protocol::PlayerSummaryInfoProto>& who) {
    return who ? std::make_shared<Protocol::PlayerSummaryInfoProto>(*who) : nullptr;
}

const Template::GlobalConfigTemplate::BorrowHero_& LendingLimits() {
    // Static because a reference to it is returned; it stands in for the limits while there is no
    // configuration.
    static const Template::GlobalConfigTemplate::BorrowHero_ NONE;
    const auto* const global = ConfigManager::Global();
    return global && global->BorrowHero ? *global->BorrowHero : NONE;
}

}  // namespace

// --- A hero

UICardBorrowItemViewModel::UICardBorrowItemViewModel(std::shared_ptr<VelmorGames::Card> card)
    : Card(std::move(card)) {
    // This reads the member Card; the parameter card has been moved from and is empty by now.
    if (Card) SetMaster(Card->Master);
}
void UICardBorrowItemViewModel::SetMaster(const std::string& playerId) {
    if (const auto who = Me::Instance()->FriendsInfo.FindFriend(playerId)) Master = who->SummaryInfo;
}

void UICardBorrowItemView::Describe(Description& d) {
    m_tile.Describe(d);
    VELMOR_LINKS(d, txtName, txtLevel, objCard, objNull);
    VELMOR_HANDLERS(d, OnClick);
}
void UICardBorrowItemView::Bind() {
    SampleView::Bind();
    const UICardBorrowItemViewModel& item = *Model();
    // Both objects are set every time, so the place is right whether it was empty or taken before.
    objCard->SetActive(item.Card != nullptr);
    objNull->SetActive(!item.Card);
    if (!item.Card) return;
    m_tile.Show(*item.Card);
    LabelTextX::SetTextKey(txtLevel, "UI_LEVEL", item.Card->Level());
    LabelTextX::SetPlayerText(txtName, item.Master ? std::string(item.Master->Name) : "");
}
void UICardBorrowItemView::OnClick() {
    if (Model() && Model()->Card) ShowCard(Model()->Card);
}

void UICardBorrowNoticeItemView::Describe(Description& d) {
    using platform::Optional;
    m_tile.Describe(d);
    VELMOR_LINKS(d, genderIcon, txtName, objCard);
    // Three kinds of row share this class: the choice among friends, the requests and the lent
    // heroes. A template may therefore lack the parts that it has no use for.
    d.Link("btnApply", btnApply, Optional)
        .Link("btnCancel", btnCancel, Optional)
        .Link("imgFrame", imgFrame, Optional)
        .Link("textPower", textPower, Optional)
        .Link("textLevel", textLevel, Optional)
        .Link("textTaskDesc", textTaskDesc, Optional)
        .Link("textApplicantDesc", textApplicantDesc, Optional)
        .Link("line", line, Optional)
        .Field("genders", genders);
    VELMOR_HANDLERS(d, OnAgreeClick, OnCancelClick, OnHeadClick);
}
void UICardBorrowNoticeItemView::Bind() {
    SampleView::Bind();
    RefreshOn(Model()->IsApplyedProperty, Model()->BorrowApplyCount);
    Refresh();  // cells are filled while they scroll
}

void UICardBorrowNoticeItemView::Refresh() {
    if (!Model()) return;
    const UICardBorrowItemViewModel& item = *Model();
    objCard->SetActive(item.Card != nullptr);
    // Done before the test of the card, so the buttons are also right for a row without one.
    RefreshButtons(item.IsApplyedProperty.Value());
    if (!item.Card) return;
    const Card& card = *item.Card;
    m_tile.Show(card);
    // Odd qualities get the plain frame and even ones the frame with the plus: 3 is plain, 4 has
    // it.
    ShowSprite(imgFrame, ATLAS_NAME_CARD, card.Quality() % 2 ? "touxiangkuang_bian" : "touxiangkuang_bian+");
    LabelTextX::SetPlayerText(txtName, item.Master ? std::string(item.Master->Name) : item.BorrowName);
    ShowGender(genderIcon, genders, item.Master ? item.Master->Gender : item.BorrowGender);
    // With neither a friend nor a borrower, the gender above is just the default of BorrowGender,
    // so the icon must not show it.
    if (!item.Master && !item.IsLent()) SetShown(genderIcon.Get(), false);
    LabelTextX::SetShortNumber(textPower, card.GetPowerValue());
    LabelTextX::SetTextKey(textLevel, "UI_LEVEL", card.ELevel());

    const auto inInk = [](const std::string& text) { return Format("<color=#1B3062>{0}</color>", text); };
    // The name goes into a text with colour tags, where markup of its own would otherwise take
    // effect.
    const std::string lent = platform::Label::Escape(item.BorrowName);
    // True only for a friend's hero who is at home; there the number of requests is of interest.
    const bool isAskedFor = !item.IsLent() && !item.IsMe;
    // The other case writes an empty text instead of skipping the label, or a reused cell would
    // keep the words of its last hero.
    LabelTextX::SetTextValue(
        textTaskDesc,
        item.IsLent() ? inInk(LanguageManager::GetText("UI_MERCENARY_LEND_TASK_DESC", lent)) : "");
    LabelTextX::SetTextValue(textApplicantDesc,
                             isAskedFor ? inInk(LanguageManager::GetText("UI_MERCENARY_APPLY_NUM_DESC",
                                                                         item.BorrowApplyCount.Value()))
                                        : "");
    SetShown(line, item.IsLent() || isAskedFor);
}

void UICardBorrowNoticeItemView::RefreshButtons(bool isApplied) {
    // At home exactly one of the two buttons shows, depending on the request; for a lent hero
    // neither does.
    const bool isAtHome = !Model()->IsLent();
    SetShown(btnApply, isAtHome && !isApplied);
    SetShown(btnCancel, isAtHome && isApplied);
}

void UICardBorrowNoticeItemView::OnHeadClick() {
    // The owner is passed along only for somebody else's hero. It is a copy, since ShowCard takes
    // a pointer of its own while Master is held as an optional value.
    if (Model()->Card) ShowCard(Model()->Card, nullptr, Model()->IsMe ? nullptr : Copy(Model()->Master));
}

void UICardBorrowNoticeItemList::UpdateItem(SceneObject* item, int index, int realIndex) {
    UIWrapList::UpdateItem(item, index, realIndex);
    const auto icons = item->InChildren<UICardIconComponent>(true);
    if (icons.empty()) return;
    UICardIconComponent& icon = *icons.front();
    const std::shared_ptr<UICardItemViewModel>& model = Item(realIndex);
    // A cell is set up anew only when it gets another model while scrolling.
    if (icon.GetCardModel() != model) {
        icon.SetData(model->Card, model);
        icon.OnIconClicked = [this](UICardIconComponent& tapped) {
            // The delegate is looked up at the time of the tap, so it may be set after the cells
            // have been filled.
            if (OnBorrowItemClick) OnBorrowItemClick(tapped);
        };
    }
    // Outside the test above, because IsGray can change while the model stays the same.
    icon.SetGray(model->IsGray);
}

// --- Whose?

void UIPopupSelectCardBorrowView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, selectList, textNumber);
}
void UIPopupSelectCardBorrowView::Bind() {
    UIPopupViewBase::Bind();
    selectList->Bind(Model()->CardList);
    Model()->BorrowApplyNum.Subscribe([this](int count) { RefreshNumber(count); }).EndWith(Bindings());
}
void UIPopupSelectCardBorrowView::RefreshNumber(int count) {
    LabelTextX::SetTextValue(textNumber, "{0}/{1}", count, LendingLimits().ApplyMax);
}

// --- Own heroes

void UIPopupCardBorrowNoticeViewModel::LoadApplyNotices() {
    ApplyItems.clear();
    for (const Protocol::BorrowHeroNoticeProto& notice : Me::Instance()->BorrowHerosInfo.Notices) {
        const std::shared_ptr<Card> card = OwnCard(notice.HeroSummary);
        if (!card) continue;
        for (const auto& asking : notice.NoticePlayers) {
            // Each asking player gets an item of his own around the same card: a hero wanted by
            // three friends gives three rows.
            const auto item = std::make_shared<UICardBorrowItemViewModel>(card);
            item->SetMaster(asking.PlayerId);
            item->IsMe = true;
            // Answer reads Master without a test, so only items that have one may enter the list.
            if (item->Master) ApplyItems.push_back(item);
        }
    }
}

void UIPopupCardBorrowNoticeView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, txtNumber, objApply, objLend, objEmptyApply, objEmptyLend, applyRows, lendRows);
    d.Template("applyRow", applyRow).Template("lendRow", lendRow);
    VELMOR_HANDLERS(d, OnApplyActice, OnLendActice);
}
void UIPopupCardBorrowNoticeView::Bind() {
    UIPopupViewBase::Bind();
    LoadApplyNotices();
}

void UIPopupCardBorrowNoticeView::LoadApplyNotices() {
    Model()->LoadApplyNotices();
    for (const auto& item : Model()->ApplyItems) {
        // The items were all made just now, so each gets its handlers once. The subscriptions end
        // with the item, not with the popup.
        item->ApplyCmd.Subscribe([this](const auto* asked) { OnBorrowApplyCmd(*asked); })
            .EndWith(item->Bindings());
        item->CancelCmd.Subscribe([this](const auto* asked) { OnBorrowCancelCmd(*asked); })
            .EndWith(item->Bindings());
    }
    MarkStale();
}

void UIPopupCardBorrowNoticeView::Refresh() {
    if (!Model()) return;
    const UIPopupCardBorrowNoticeViewModel& model = *Model();
    const auto show = [](UICardBorrowNoticeItemView& row, const auto& item) { row.SetViewModelObject(item); };
    m_applies.Fill(applyRow.Get(), applyRows.Get(), model.ApplyItems, show);
    m_lends.Fill(lendRow.Get(), lendRows.Get(), model.LendItems, show);
    LabelTextX::SetTextValue(txtNumber, "{0}/{1}", Me::Instance()->BorrowHerosInfo.OverFriendShip,
                             LendingLimits().FriendShipMax);
    objEmptyApply->SetActive(model.ApplyItems.empty());
    objEmptyLend->SetActive(model.LendItems.empty());
}

void UIPopupCardBorrowNoticeView::OnApplyActice(bool isOn) {
    // The call also comes for the tab that is being left; only the one switched on sets both
    // panels.
    if (!isOn) return;
    objApply->SetActive(true);
    objLend->SetActive(false);
}
void UIPopupCardBorrowNoticeView::OnLendActice(bool isOn) {
    if (!isOn) return;
    objApply->SetActive(false);
    objLend->SetActive(true);
    TryLoadLends();
}

void UIPopupCardBorrowNoticeView::TryLoadLends() {
    // Coming back to the tab costs no request as long as the list is up to date.
    if (Model()->HasLendItems) return;
    Look(*Model(), Network::NetGetLendHerosReq(), [this](const auto& reply) {
        if (!Model()) return;  // the popup is closing
        Model()->HasLendItems = true;
        // After an agreed request the old entries are still here, and the reply lists all lent
        // heroes again.
        Model()->LendItems.clear();
        for (const Protocol::LendHeroItemProto& lent : reply.Heros) {
            const std::shared_ptr<Card> card = OwnCard(lent.HeroSummary);
            if (!card) continue;
            const auto item = std::make_shared<UICardBorrowItemViewModel>(card);
            item->IsMe = true;
            // A name here is what makes IsLent true, and with it hides the buttons and shows the
            // text about the borrower.
            item->BorrowName = lent.BorrowName;
            item->BorrowGender = lent.BorrowGender;
            Model()->LendItems.push_back(item);
        }
        MarkStale();
    });
}

void UIPopupCardBorrowNoticeView::Answer(const UICardBorrowItemViewModel& item, bool isAgreed) {
    Network::NetBorrowHeroApplyReq answer(false);
    // Master is the friend who asked, so his id goes with the hero's and the decision.
    answer.AddItem(item.Master->PlayerId, item.Card->Id, isAgreed);
    // The model has what is left, whoever has asked for what.
    Ask(answer, {}, [this, isAgreed](const auto&) {
        // Agreeing sends a hero away, so the lent ones are fetched again when their tab is next
        // opened. A refusal changes nothing about them.
        if (isAgreed) Model()->HasLendItems = false;
        LoadApplyNotices();
    });
}

}  // namespace VelmorGames
