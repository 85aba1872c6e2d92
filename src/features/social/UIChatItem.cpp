/*
 * Draws two kinds of chat cell: a message bubble, and a row for a conversation partner with the
 * last thing said. A bubble gets its time line ready made, as ChatTime works it out from the
 * message before. SetData fills a cell and has to come before GetHeight, which measures the text
 * that was put in. Whether a sender was given decides the side, the name and whether a click on
 * the head is passed on. Partner rows keep the shared partner they were given and hand it back
 * when clicked.
 */
#include "features/social/UIChatItem.h"

#include <algorithm>
#include <ranges>

#include "features/social/HeroTile.h"
#include "framework/services/TimerUtil.h"
#include "framework/util/DelegateX.h"
#include "framework/util/Split.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

// The clock over a bubble and the date in a partner's row both come from here, so both are told in
// the server's local time.
DateTime ServerDate(int64_t time) {
    return TimerUtil::ToLocalServerDateTime(TimerUtil::GetDateTime(time));
}

// As much of what somebody has written as fits in the label's line.
void ShowBeginning(platform::Label* label, const std::string& text) {
    // Measuring means drawing: each call leaves its attempt in the label, so the last call decides
    // what is seen.
    const auto fits = [&](int length) {
        LabelTextX::SetPlayerText(label,
                                  text.empty() ? "" : LabelTextX::GetTextTruncateResult(text, length, "..."));
        return label->Layout().Size().x <= label->GetRect()->Size().x;
    };
    const int whole = static_cast<int>(text.size());
    if (fits(whole)) return;
    // A binary search for the longest beginning that fits; it relies on a longer text never being
    // narrower. If lengths 1 to 6 fit and 7 doesn't, the search stops at 7, which is 6 steps from
    // the start, so 6 is shown. The outer call is needed because the last attempt of the search
    // may have been another length.
    const auto lengths = std::views::iota(1, whole);
    fits(static_cast<int>(std::ranges::partition_point(lengths, fits) - lengths.begin()));
}

}  // namespace

std::string ChatTime(int64_t time, std::optional<int64_t> previous) {
    const int64_t now = TimerUtil::CurDateTimeUnix();
    // After another message, a gap of exactly half an hour is enough for a time. A first message
    // is measured against the present instead and must be older than that.
    const bool isTold = previous ? time - *previous >= UIChatItemView::INTERVAL_TIME
                                 : now - time > UIChatItemView::INTERVAL_TIME;
    if (!isTold) return "";

    const DateTime date = ServerDate(time);
    const std::string clock = Format("{0:D2}:{1:D2}", date.m_hour, date.m_minute);
    // Counts from the start of one day to the start of another, not in elapsed hours: something
    // said at 23:50 and read at 00:10 is one day old and gets "yesterday".
    const int64_t days = (TimerUtil::GetZeroTime(0) - TimerUtil::GetZeroTime(0, time)) / TimerUtil::DAY_MS;
    if (days < 1) return clock;
    if (days == 1) return LanguageManager::GetText("TEXT_YESTERDAY") + " " + clock;
    const std::vector<std::string> names = Split(LanguageManager::GetText("TEXT_DAY_OF_WEEK"), '|');
    // With Sunday as 0, Saturday is (6 + 1) % 7 = 0 and Sunday is 1. A translation with too few
    // names falls back to the bare clock.
    const auto place = static_cast<size_t>((date.m_weekday + 1) % 7);  // they begin with Saturday
    return place < names.size() ? names[place] + " " + clock : clock;
}

// --- A bubble

void ChatPostion::Describe(Description& d) {
    d.Field("HeadPosition", HeadPosition)
        .Field("NamePosition", NamePosition)
        .Field("ContentPosition", ContentPosition)
        .Field("ContentPivot", ContentPivot)
        .Field("ContentLeftPadding", ContentLeftPadding)
        .Field("FrameColour", FrameColour)
        .Field("ContentColor", ContentColor);
}

void UIChatItemView::Describe(Description& d) {
    VELMOR_LINKS(d, objTime, defHeadIcon, txtTime, txtPlayerName, txtContent, headIcon, imgContent, rectChat,
                 rectHead);
    d.Field("leftPosition", leftPosition)
        .Field("rightPosition", rightPosition)
        .Field("chatPosY", chatPosY)
        .Field("noTimeChatPosY", noTimeChatPosY)
        .Field("minConentHeight", minConentHeight);
    VELMOR_HANDLERS(d, OnHeadClick);
}

void UIChatItemView::SetData(const Protocol::PlayerSummaryInfoProto* sender,
                             const ChatsInfo::ChatMessage& message, const std::string& time) {
    // An empty player marks the message as the player's own. It must be settled before RefreshUI,
    // which picks the side by it, and the reset drops the sender of whatever the cell showed
    // before.
    player.reset();
    if (sender) player = *sender;
    LabelTextX::SetTextValue(txtTime, time);
    LabelTextX::SetPlayerText(txtContent, message.Content);
    LabelTextX::SetPlayerText(txtPlayerName, sender ? sender->Name : "");
    ShowHead(sender ? sender->HeadIconId : Me::Instance()->HeadIconId, headIcon, defHeadIcon);
    RefreshUI(!time.empty());
}

void UIChatItemView::RefreshUI(bool hasTime) {
    // Everything that differs between the sides is set on each call, so a cell that last showed
    // the other side keeps nothing of it.
    const ChatPostion& side = player ? leftPosition : rightPosition;
    objTime->SetActive(hasTime);
    SetShown(txtPlayerName.Get(), player.has_value());
    rectChat->SetAnchoredPosition({0, hasTime ? chatPosY : noTimeChatPosY});
    rectHead->SetAnchoredPosition({side.HeadPosition.x, side.HeadPosition.y});
    txtPlayerName->GetRect()->SetAnchoredPosition({side.NamePosition.x, side.NamePosition.y});

    UiRect* const bubble = imgContent->GetRect();
    bubble->SetPivot(side.ContentPivot);
    bubble->SetAnchoredPosition({side.ContentPosition.x, side.ContentPosition.y});
    imgContent->SetColour(side.FrameColour);
    txtContent->SetColour(side.ContentColor);
    if (auto* const layout = imgContent->Object()->Get<platform::LayoutGroup>()) {
        // Only the left inset belongs to the side; the other three are read and written back as
        // they were.
        platform::Insets padding = layout->Padding();
        padding.left = static_cast<float>(side.ContentLeftPadding);
        layout->SetPadding(padding);
    }
}

float UIChatItemView::GetHeight() {
    UiRect* const bubble = imgContent->GetRect();
    // The bubble's size follows from its text, so the layout has to be rebuilt before it is read.
    RebuildLayout(bubble);
    const float head = rectHead->Size().y;
    const float bubbleHeight = std::max(bubble->Size().y, minConentHeight);
    // With a head of 100, a bubble of 180 and an offset of 20, 180 - 20 - 50 = 110 hangs below the
    // head, and the cell is 210 high plus the time. A bubble of 60 gives -10, which counts as 0,
    // so the head alone sets the height.
    const float below = bubbleHeight - bubble->AnchoredPosition().y - head / 2;  // the head's lower edge
    const float time = objTime->IsActiveSelf() ? objTime->Rect()->Size().y : 0;
    return head + time + std::max(below, 0.0f);
}

void UIChatItemView::OnHeadClick() {
    if (player) DelegateX::InvokeSafely(OnHeadAcion, *player);
}

// --- A partner

void UIChatPlayerView::Describe(Description& d) {
    VELMOR_LINKS(d, txtTime, txtPlayerName, txtLevel, txtContent, headIcon, defHeadIcon, objNewNotice);
    VELMOR_HANDLERS(d, OnClick);
}

void UIChatPlayerView::SetData(const ChatsInfo::ChatPlayerPtr& partner) {
    chatPlayer = partner;
    const Protocol::PlayerSummaryInfoProto& who = partner->Player;
    ShowHead(who.HeadIconId, headIcon, defHeadIcon);
    LabelTextX::SetPlayerText(txtPlayerName, who.Name);
    LabelTextX::SetTextKey(txtLevel, "UI_LEVEL", who.Level);
    // A partner may be listed before anything was said. Then there is no last message to read, so
    // text and date stay blank and the notice is hidden even if the partner is marked new.
    const bool isSilent = partner->Messages.empty();
    objNewNotice->SetActive(!isSilent && partner->IsNew);
    ShowBeginning(txtContent.Get(), isSilent ? "" : partner->Messages.back().Content);
    const DateTime date = isSilent ? DateTime() : ServerDate(partner->Messages.back().Time);
    LabelTextX::SetTextValue(
        txtTime, isSilent ? "" : Format("{0:D4}-{1:D2}-{2:D2}", date.m_year, date.m_month, date.m_day));
}

void UIChatPlayerView::OnClick() {
    // Hides the mark in this row at once; the partner's IsNew is left for others to change.
    objNewNotice->SetActive(false);
    DelegateX::InvokeSafely(OnSelected, chatPlayer);
}

}  // namespace VelmorGames
