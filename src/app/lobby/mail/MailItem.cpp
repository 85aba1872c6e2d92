/*
 * Turns a letter from the server into what the mail box shows: title, content, gifts and how old
 * it is or how long it lasts. Letters with a kind take their words from the tables, sometimes with
 * the received text set into them, and the others show what was received. Times are handled in
 * milliseconds, and TimeSince and TimeUntil share one set of steps with different texts.
 */
#include "app/lobby/mail/MailItem.h"

#include "config/ConfigManager.h"
#include "framework/services/LanguageManager.h"
#include "framework/services/TimerUtil.h"

namespace VelmorGames {
namespace {

constexpr int64_t MINUTE = 60'000, HOUR = 60 * MINUTE, DAY = 24 * HOUR;
constexpr int64_t JUST_NOW = 5 * MINUTE;

struct TimeTexts {
    const char *m_now, *m_minutes, *m_hours, *m_days;
};

std::string TextOf(int64_t time, const TimeTexts& texts) {
    // Also catches negative spans, so a letter past its end gets the same text as one with under
    // five minutes left.
    if (time < JUST_NOW) return LanguageManager::GetText(texts.m_now);
    // Division drops the rest, and the full hour still counts in minutes: 3,600,000 gives 60
    // minutes, while 90 minutes fall through to the next line and give 1 hour.
    if (time <= HOUR) return LanguageManager::GetText(texts.m_minutes, time / MINUTE);
    if (time < DAY) return LanguageManager::GetText(texts.m_hours, time / HOUR);
    return LanguageManager::GetText(texts.m_days, time / DAY);
}

// Whose text has a place for what the letter says itself.
bool HasPlaceForContent(UIMailBoxItemViewModel::TypeEnum type) {
    using Type = UIMailBoxItemViewModel::TypeEnum;
    return type == Type::PvpDaily || type == Type::PvpSeason || type == Type::AdvancePvpDaily ||
           type == Type::AdvancePvpSeason;
}

}  // namespace

std::string TimeSince(int64_t milliseconds) {
    return TextOf(milliseconds, {"TEXT_MAIL_TIME_FORMAT_JUST_NOW", "TEXT_MAIL_TIME_FORMAT_MINUTE_BEFORE",
                                 "TEXT_MAIL_TIME_FORMAT_HOUR_BEFORE", "TEXT_MAIL_TIME_FORMAT_DAY_BEFORE"});
}
std::string TimeUntil(int64_t milliseconds) {
    return TextOf(milliseconds, {"TEXT_MAIL_TIME_FORMAT_BE_EXPIRE", "TEXT_MAIL_TIME_FORMAT_MINUTE_AFTER",
                                 "TEXT_MAIL_TIME_FORMAT_HOUR_AFTER", "TEXT_MAIL_TIME_FORMAT_DAY_AFTER"});
}

UIMailBoxItemViewModel::UIMailBoxItemViewModel(const Protocol::MailItemProto& mail)
    : MailId(mail.MailId),
      MailType(mail.Type),
      ActivityChapterId(mail.ActivityChapterId),
      title(mail.Title),
      content(mail.Content),
      Sender(mail.SenderId),
      SendTime(mail.Time),
      ExpireTime(mail.Expires) {
    IsReadProperty.Set(mail.IsPicked);
    for (const Protocol::ThingProto& thing : mail.Attachments)
        Attachment.emplace_back(thing);
}

const Template::MailTextTemplate* UIMailBoxItemViewModel::FindText() const {
    // Callers take null as "use the text as received", which also covers a kind the tables have no
    // entry for.
    if (MailType == TypeEnum::Default) return nullptr;
    return ConfigManager::Instance().FindMailTextTemplate(static_cast<int32_t>(MailType), ActivityChapterId);
}

std::string UIMailBoxItemViewModel::Title() const {
    const auto* const text = FindText();
    if (!text) return title;
    // For this kind the received title becomes an argument of the table's text; for others with an
    // entry it is not shown.
    return MailType == TypeEnum::MaintenanceCompensation ? LanguageManager::GetText(text->TitleId, title)
                                                         : LanguageManager::GetText(text->TitleId);
}

std::string UIMailBoxItemViewModel::Content() const {
    const auto* const text = FindText();
    if (!text) return content;
    return HasPlaceForContent(MailType) ? LanguageManager::GetText(text->ContentId, content)
                                        : LanguageManager::GetText(text->ContentId);
}

std::string UIMailBoxItemViewModel::SendTimeFormat() const {
    return TimeSince(TimerUtil::CurDateTimeUnix() - SendTime);
}
std::string UIMailBoxItemViewModel::ExpireTimeFormat() const {
    // ExpireTime is in days: 7 days on a letter sent 2 days ago leave 5. The product needs 64
    // bits, since 25 days are already 2,160,000,000 milliseconds, more than an int32 holds.
    return TimeUntil(SendTime + ExpireTime * DAY - TimerUtil::CurDateTimeUnix());
}

}  // namespace VelmorGames
