#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/mvvm/ViewModel.h"
#include "protocol/chat_mail.h"
#include "session/model/Goods.h"
#include "tables/players.h"

namespace VelmorGames {

// A letter, as the mail box shows it.
class UIMailBoxItemViewModel : public ViewModel {
    VELMOR_CLASS(UIMailBoxItemViewModel);
    using TypeEnum = Protocol::MailItemProto::TypeEnum;

    UIMailBoxItemViewModel() = default;
    explicit UIMailBoxItemViewModel(const Protocol::MailItemProto& mail);

    // What the tables say for its kind; a letter without kind speaks for itself.
    std::string Title() const;
    std::string Content() const;
    std::string SendTimeFormat() const;
    std::string ExpireTimeFormat() const;

    // Its gift waits to be taken.
    bool BringsSomething() const { return !IsReadProperty.Value() && !Attachment.empty(); }

    Property<bool> IsReadProperty;  // done with: the gift has been taken, or there was none
    std::string MailId;
    TypeEnum MailType = TypeEnum::Default;
    int32_t ActivityChapterId = 0;
    std::string title, content;  // as received
    std::string Sender;
    int64_t SendTime = 0;    // server time
    int64_t ExpireTime = 0;  // days
    std::vector<Goods> Attachment;

private:
    const Template::MailTextTemplate* FindText() const;
};

// How long ago something was, and how long it still lasts, in the largest unit that fits.
std::string TimeSince(int64_t milliseconds);
std::string TimeUntil(int64_t milliseconds);

}  // namespace VelmorGames
