/*
 * Fills the tower's popups and the player rows inside them. Details, rankings and friends are
 * bound from data already in the view model, whereas the record popup knows just a floor's id and
 * asks the server itself when it is arranged. Row view models turn protocol records into plain
 * values, and the row views write those into labels after the shared base row has bound. Lists are
 * made by handing a row template, a parent object and the items to a RowList.
 */
#include "features/modes/tower/TowerPopups.h"

#include "config/ConfigManager.h"
#include "framework/services/LanguageManager.h"
#include "framework/services/TimerUtil.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/LocalImage.h"
#include "session/model/Me.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/RewardRow.h"

namespace VelmorGames {

// === Rows about players

UITowerRecordItemViewModel::UITowerRecordItemViewModel(const Protocol::CapturePlayerSuccessProto& record)
    : Level(record.PlayerLevel), CombatValue(record.CombatValue) {
    // Without a player in the record the row still carries Level and CombatValue, but SetPlayer is
    // not called.
    if (record.Player)
        SetPlayer({.Info = *record.Player, .IsMe = record.Player->PlayerId == Me::Instance()->ID});
}

// Runs from the constructor and a second time for the player's own row if the rankings contain it.
// IsMe therefore stays true once set, and a record without a time leaves CompletedOn as it was.
void UITowerListRankItemViewModel::UpdateInfo(const Protocol::RankingItemProto& record, int myRank) {
    Rank = record.Ranking;
    IsMe = IsMe || Rank == myRank;
    SetPlayer({.Info = record.SummaryInfo ? *record.SummaryInfo : Protocol::PlayerSummaryInfoProto{},
               .IsMe = IsMe});
    // The record's Value is looked up as a floor id; the row shows that template's Order, or 0 if
    // there is no such template.
    const auto* const floor = ConfigManager::Instance().FindDuplicateTemplateXById(record.Value);
    Floor = floor ? floor->Order : 0;
    if (record.LastUpdate <= 0) return;
    const DateTime date = TimerUtil::GetDateTime(record.LastUpdate);
    CompletedOn = LanguageManager::GetText("UI_TOWER_LABEL_COMPLETED_ON",
                                           Format("{0}/{1}/{2}", date.m_year, date.m_month, date.m_day));
}

void UITowerRecordItemView::Describe(Description& d) {
    PlayerRow::Describe(d);
    VELMOR_LINKS(d, textScore);
}
void UITowerRecordItemView::Bind() {
    PlayerRow::Bind();
    // textLevel comes from the base row, so it is written after the base has bound; it shows the
    // level from the record, not from the player's summary.
    LabelTextX::SetTextKey(textLevel, "UI_LEVEL", Model()->Level);
    LabelTextX::SetShortNumber(textScore, Model()->CombatValue);
}

void UITowerListRankItemView::Describe(Description& d) {
    RankRow::Describe(d);
    VELMOR_LINKS(d, labelFloor, textFloor, textComplete);
}
void UITowerListRankItemView::Bind() {
    RankRow::Bind();
    const UITowerListRankItemViewModel& row = *Model();
    ShowRank(row.Rank, row.IsMe);
    LabelTextX::SetTextKey(labelFloor, "UI_TOWER_LABEL_FLOOR");
    LabelTextX::SetNumber(textFloor, row.Floor);
    LabelTextX::SetTextValue(textComplete, row.CompletedOn);
}

// === What a floor brings

void UIPopupTowerLevelDetailsView::Describe(Description& d) {
    VELMOR_LINKS(d, textName, textRecLevel, qualityLocalImage, rewards);
    VELMOR_HANDLERS(d, OnFightClick);
}
void UIPopupTowerLevelDetailsView::Bind() {
    UIPopupViewBase::Bind();
    const Template::DuplicateTemplateX& floor = *Model()->DuplicateTemplate;
    const auto& power = floor.DesignerPower;
    textName->SetText(std::string(floor.Tip));
    // A floor without DesignerPower is shown with level 1 and class 1.
    LabelTextX::SetTextKey(textRecLevel, "UI_LEVEL", power ? power->Level : 1);
    qualityLocalImage->SetKey(QualityImageKey(power ? power->Class : 1));
    rewards->Show(RewardRow::GoodsOf(floor.Bonuss));
}

// === Rankings

void UIPopupTowerRankListViewModel::Fill(const Protocol::S2CTowerDulicateRankingsAck& reply) {
    const Me& me = *Me::Instance();
    // The own row is built first from local data and MyRank, so it exists even when the player is
    // not among the rankings. The floor and the date come with a matching record below.
    Protocol::RankingItemProto own{.Ranking = reply.MyRank};
    own.SummaryInfo =
        Protocol::PlayerSummaryInfoProto{.PlayerId = me.ID, .Name = me.RoleName, .HeadIconId = me.HeadIconId};
    own.SummaryInfo->Level = me.Level();
    PlayerInfo = std::make_shared<UITowerListRankItemViewModel>(own, reply.MyRank);
    // Rows are appended, so Fill wants a fresh view model; a second call would list the players
    // twice.
    for (const Protocol::RankingItemProto& record : reply.Rankings) {
        if (record.SummaryInfo && record.SummaryInfo->PlayerId == me.ID)
            PlayerInfo->UpdateInfo(record, reply.MyRank);
        ListCollection.push_back(std::make_shared<UITowerListRankItemViewModel>(record, reply.MyRank));
    }
}

void UIPopupTowerRankListView::Describe(Description& d) {
    VELMOR_LINKS(d, objEmpty, objMyInfo, objRoot);
    d.Template("objPlayerItem", objPlayerItem);
}
void UIPopupTowerRankListView::Bind() {
    UIPopupViewBase::Bind();
    const auto show = [](UITowerListRankItemView& view, const auto& row) { view.SetViewModelObject(row); };
    objEmpty->SetActive(Model()->ListCollection.empty());
    // PlayerInfo must be set by now. Fill takes a list, hence the vector of one; the own row is
    // filled even when the ranking is empty.
    m_own.Fill(objPlayerItem.Get(), objMyInfo.Get(), std::vector{Model()->PlayerInfo}, show);
    m_rows.Fill(objPlayerItem.Get(), objRoot.Get(), Model()->ListCollection, show);
}

// === Who has won on a floor

void UIPopupTowerRecordView::Describe(Description& d) {
    VELMOR_LINKS(d, objEmpty, objRoot, objFirst, objMyRoot);
    d.Template("objPlayerItem", objPlayerItem);
}
void UIPopupTowerRecordView::Bind() {
    UIPopupViewBase::Bind();
    // Both stay hidden until the answer comes, so that the popup does not report an empty list too
    // early.
    objEmpty->SetActive(false);
    objFirst->SetActive(false);
}
// Whatever the answer's code is: without records there was nobody yet.
void UIPopupTowerRecordView::DoArrange() {
    UIPopupViewBase::DoArrange();
    LookAnyway(*Model(), Network::DuplicateCaptureSuccess().SetDuplicateId(Model()->DuplicateId),
               [self = Ref<UIPopupTowerRecordView>(this)](const auto& reply) {
                   // The answer may come after the popup is gone or has lost its model; then it is
                   // dropped.
                   if (self && self->Model()) self->ShowList(reply);
               });
}
void UIPopupTowerRecordView::ShowList(const Protocol::S2CDuplicateCaptureSuccessAck& reply) {
    const auto show = [](UITowerRecordItemView& view, const Protocol::CapturePlayerSuccessProto& record) {
        view.SetViewModelObject(std::make_shared<UITowerRecordItemViewModel>(record));
    };
    const auto& first = reply.FristDuplicateCaptureInfo;
    objFirst->SetActive(first.has_value());
    // The first winner gets a list of one under its own parent, and is not taken out of the rows
    // below.
    if (first) m_first.Fill(objPlayerItem.Get(), objMyRoot.Get(), std::vector{*first}, show);
    objEmpty->SetActive(reply.DuplicateCaptureInfos.empty());
    m_rows.FillOneByOne(objPlayerItem.Get(), objRoot.Get(), reply.DuplicateCaptureInfos, show);
}

// === Friends on a floor

void UIPopupTowerFriendsProgressView::Describe(Description& d) {
    VELMOR_LINKS(d, objEmpty, objRoot);
    d.Template("objPlayerItem", objPlayerItem);
}
void UIPopupTowerFriendsProgressView::Bind() {
    UIPopupViewBase::Bind();
    objEmpty->SetActive(Model()->FriendCollection.empty());
    m_rows.Fill(objPlayerItem.Get(), objRoot.Get(), Model()->FriendCollection,
                [](UITowerFriendItemView& view, const auto& row) { view.SetViewModelObject(row); });
}

}  // namespace VelmorGames
