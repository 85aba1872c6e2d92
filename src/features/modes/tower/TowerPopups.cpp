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
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/RewardRow.h"

namespace VelmorGames {

// === Rows about players

void TowerPlayerViewModel::SetPlayer(const Protocol::PlayerSummaryInfoProto& player, int level, bool isMe) {
    Name = platform::Label::Escape(player.Name);
    Level = LanguageManager::GetText("UI_LEVEL", level);
    Avatar = player.HeadIconId;
    ReactivePropertyPlayerSummaryInfo.Set(std::make_shared<PlayerSummaryInfo>(PlayerSummaryInfo{.Info = player, .IsMe = isMe}));
}

UITowerRecordItemViewModel::UITowerRecordItemViewModel(const Protocol::CapturePlayerSuccessProto& record) {
    if (!record.Player) return;
    SetPlayer(*record.Player, record.PlayerLevel, record.Player->PlayerId == Me::Instance()->ID);
    CombatValue = LabelTextX::Format(record.CombatValue);
}

void UITowerListRankItemViewModel::UpdateInfo(const Protocol::RankingItemProto& record, int myRank) {
    const Protocol::PlayerSummaryInfoProto player = record.SummaryInfo ? *record.SummaryInfo : Protocol::PlayerSummaryInfoProto{};
    Rank = record.Ranking;
    IsMe = IsMe || Rank == myRank;
    SetPlayer(player, player.Level, IsMe);
    Force = LabelTextX::Format(player.CombatValue);
    const auto* const floor = ConfigManager::Instance().FindDuplicateTemplateXById(record.Value);
    Floor = floor ? floor->Order : 0;
    if (record.LastUpdate <= 0) return;
    const DateTime date = TimerUtil::GetDateTime(record.LastUpdate);
    CompletedOn = LanguageManager::GetText("UI_TOWER_LABEL_COMPLETED_ON", Format("{0}/{1}/{2}", date.m_year, date.m_month, date.m_day));
}

void UITowerFriendItemView::Describe(Description& d) {
    d.Link("avatarComponent", avatarComponent).Link("textName", textName).Link("textLevel", textLevel);
}
void UITowerFriendItemView::Bind() {
    SampleView::Bind();
    avatarComponent->SetHead(Model()->Avatar);
    textName->SetText(Model()->Name);
    textLevel->SetText(Model()->Level);
}

void UITowerRecordItemView::Describe(Description& d) {
    d.Link("avatarComponent", avatarComponent)
        .Link("textName", textName)
        .Link("textLevel", textLevel)
        .Link("textScore", textScore);
}
void UITowerRecordItemView::Bind() {
    SampleView::Bind();
    avatarComponent->SetHead(Model()->Avatar);
    textName->SetText(Model()->Name);
    textLevel->SetText(Model()->Level);
    textScore->SetText(Model()->CombatValue);
}

void UITowerListRankItemView::Describe(Description& d) {
    d.Link("avatarComponent", avatarComponent)
        .Link("imgRanking", imgRanking)
        .Field("ranking", ranking)
        .Link("textRanking", textRanking)
        .Link("textNoRanking", textNoRanking)
        .Link("textName", textName)
        .Link("textLevel", textLevel)
        .Link("textForce", textForce)
        .Link("labelFloor", labelFloor)
        .Link("textFloor", textFloor)
        .Link("textComplete", textComplete)
        .Link("objActive", objActive);
}
void UITowerListRankItemView::Bind() {
    SampleView::Bind();
    const UITowerListRankItemViewModel& row = *Model();
    const Colour ink = Colour::Hex(row.IsMe ? 0x782E0F : 0x1B3163);
    for (platform::Label* const label : {textName.Get(), textNoRanking.Get(), labelFloor.Get(), textComplete.Get()}) label->SetColour(ink);
    avatarComponent->SetHead(row.Avatar);
    textName->SetText(row.Name);
    textLevel->SetText(row.Level);
    textForce->SetText(row.Force);
    labelFloor->SetText(LanguageManager::GetText("UI_TOWER_LABEL_FLOOR"));
    textFloor->SetText(std::to_string(row.Floor));
    textComplete->SetText(row.CompletedOn);
    objActive->SetActive(row.IsMe);

    const bool hasMedal = row.Rank >= 1 && row.Rank <= static_cast<int>(ranking.size());
    imgRanking->Object()->SetActive(hasMedal);
    if (hasMedal) imgRanking->SetColour(ranking[static_cast<size_t>(row.Rank - 1)]);
    textRanking->Object()->SetActive(row.Rank >= 1);
    textRanking->SetText(std::to_string(row.Rank));
    textNoRanking->Object()->SetActive(row.Rank < 1);
    textNoRanking->SetText(LanguageManager::GetText("UI_PVP_NORMAL_LABEL_NO_RANK"));
}

// === What a floor brings

void UIPopupTowerLevelDetailsView::Describe(Description& d) {
    d.Link("textName", textName)
        .Link("textRecLevel", textRecLevel)
        .Link("qualityLocalImage", qualityLocalImage)
        .Link("rewards", rewards)
        .Handler("OnFightClick", &UIPopupTowerLevelDetailsView::OnFightClick);
}
void UIPopupTowerLevelDetailsView::Bind() {
    UIPopupViewBase::Bind();
    const Template::DuplicateTemplateX& floor = *Model()->DuplicateTemplate;
    const auto& power = floor.DesignerPower;
    textName->SetText(std::string(floor.Tip));
    textRecLevel->SetText(LanguageManager::GetText("UI_LEVEL", power ? power->Level : 1));
    qualityLocalImage->SetKey(QualityImageKey(power ? power->Class : 1));
    rewards->Show(RewardRow::GoodsOf(floor.Bonuss));
}

// === Rankings

void UIPopupTowerRankListViewModel::Fill(const Protocol::S2CTowerDulicateRankingsAck& reply) {
    const Me& me = *Me::Instance();
    Protocol::RankingItemProto own{.Ranking = reply.MyRank};
    own.SummaryInfo = Protocol::PlayerSummaryInfoProto{.Name = me.RoleName, .HeadIconId = me.HeadIconId, .CombatValue = me.CombatValue};
    PlayerInfo = std::make_shared<UITowerListRankItemViewModel>(own, reply.MyRank);
    for (const Protocol::RankingItemProto& record : reply.Rankings) {
        if (record.SummaryInfo && record.SummaryInfo->PlayerId == me.ID) PlayerInfo->UpdateInfo(record, reply.MyRank);
        ListCollection.push_back(std::make_shared<UITowerListRankItemViewModel>(record, reply.MyRank));
    }
}

void UIPopupTowerRankListView::Describe(Description& d) {
    d.Link("objEmpty", objEmpty)
        .Link("objMyInfo", objMyInfo)
        .Link("objRoot", objRoot)
        .Template("objPlayerItem", objPlayerItem);
}
void UIPopupTowerRankListView::Bind() {
    UIPopupViewBase::Bind();
    const auto show = [](UITowerListRankItemView& view, const auto& row) { view.SetViewModelObject(row); };
    objEmpty->SetActive(Model()->ListCollection.empty());
    m_own.Fill(objPlayerItem.Get(), objMyInfo.Get(), std::vector{Model()->PlayerInfo}, show);
    m_rows.Fill(objPlayerItem.Get(), objRoot.Get(), Model()->ListCollection, show);
}

// === Who has won on a floor

void UIPopupTowerRecordView::Describe(Description& d) {
    d.Link("objEmpty", objEmpty)
        .Link("objRoot", objRoot)
        .Link("objFirst", objFirst)
        .Link("objMyRoot", objMyRoot)
        .Template("objPlayerItem", objPlayerItem);
}
void UIPopupTowerRecordView::Bind() {
    UIPopupViewBase::Bind();
    objEmpty->SetActive(false);
    objFirst->SetActive(false);
}
// Whatever the answer's code is: without records there was nobody yet.
void UIPopupTowerRecordView::DoArrange() {
    UIPopupViewBase::DoArrange();
    const auto show = [self = Ref<UIPopupTowerRecordView>(this)](const auto& reply) {
        if (self && self->Model()) self->ShowList(reply);
    };
    VelmorGames::Ask(Network::DuplicateCaptureSuccess().SetDuplicateId(Model()->DuplicateId), {}, show, show);
}
void UIPopupTowerRecordView::ShowList(const Protocol::S2CDuplicateCaptureSuccessAck& reply) {
    const auto show = [](UITowerRecordItemView& view, const Protocol::CapturePlayerSuccessProto& record) {
        view.SetViewModelObject(std::make_shared<UITowerRecordItemViewModel>(record));
    };
    const auto& first = reply.FristDuplicateCaptureInfo;
    objFirst->SetActive(first.has_value());
    if (first) m_first.Fill(objPlayerItem.Get(), objMyRoot.Get(), std::vector{*first}, show);
    objEmpty->SetActive(reply.DuplicateCaptureInfos.empty());
    m_rows.FillOneByOne(objPlayerItem.Get(), objRoot.Get(), reply.DuplicateCaptureInfos, show);
}

// === Friends on a floor

void UIPopupTowerFriendsProgressView::Describe(Description& d) {
    d.Link("objEmpty", objEmpty).Link("objRoot", objRoot).Template("objPlayerItem", objPlayerItem);
}
void UIPopupTowerFriendsProgressView::Bind() {
    UIPopupViewBase::Bind();
    objEmpty->SetActive(Model()->FriendCollection.empty());
    m_rows.Fill(objPlayerItem.Get(), objRoot.Get(), Model()->FriendCollection,
                [](UITowerFriendItemView& view, const auto& row) { view.SetViewModelObject(row); });
}

}  // namespace VelmorGames
