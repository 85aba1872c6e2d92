/*
 * Keeps the player's letters in m_mails, newest first, and lets the game list, fetch, read and
 * remove them. IsPicked marks a letter that is done with: FetchMails sets it on giving the
 * attachments, ReadMails on a letter that has none, and RemoveMails takes away only letters that
 * bear it. New letters come in through SendMail, directly or by way of SendForgotten.
 */
#include "server/answers/Mail.h"

#include <algorithm>

#include "server/Answers.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

// The pointer leads into m_mails and holds only until letters are added or removed. Null when
// there is no such letter.
MailItemProto* FindMail(Game& game, const std::string& id) {
    const auto mail = std::ranges::find(game.m_player.m_mails, id, &MailItemProto::MailId);
    return mail == game.m_player.m_mails.end() ? nullptr : &*mail;
}

S2CMailListAck TellMails(Game& game, const C2SMailListReq&) {
    return {.Code = S2CMailListAck::ResultCode::Success, .Mails = game.m_player.m_mails};
}

// What a letter brings, or all of them.
S2CMailPickAck FetchMails(Game& game, const C2SMailPickReq& request) {
    using Code = S2CMailPickAck::ResultCode;
    const MailItemProto* const one = FindMail(game, request.MailId);
    // These answers are for a single letter. When all are fetched the id doesn't matter, and `one`
    // may be null.
    if (!request.IsPickAll) {
        if (!one) return {.Code = Code::NoMailId};
        if (one->Attachments.empty()) return {.Code = Code::NoNoAttachment};
        if (one->IsPicked) return {.Code = Code::PickAlready};
    }
    const auto isHero = [](const ThingProto& thing) { return thing.Type == ItemType::Hero; };
    S2CMailPickAck reply;
    for (MailItemProto& mail : game.m_player.m_mails) {
        if (mail.IsPicked || mail.Attachments.empty() || (!request.IsPickAll && &mail != one)) continue;
        // Asked again for each letter, as heroes from the one before may have filled the bag. A
        // letter passed over stays unpicked and can be fetched later.
        if (game.IsHeroBagFull() && std::ranges::any_of(mail.Attachments, isHero)) {
            reply.Code = Code::HeroBagIsFull;
            continue;
        }
        mail.IsPicked = true;
        game.GiveAll(mail.Attachments, reply.Changes);
        reply.PickIds.push_back(mail.MailId);
    }
    // One fetched letter makes it a success, even if others were passed over for a full bag. A
    // code still at Error means that no letter had anything to fetch.
    if (!reply.PickIds.empty()) reply.Code = Code::Success;
    if (reply.Code == Code::Error) reply.Code = Code::NoNoAttachment;
    return reply;
}

// A letter that brings nothing is done with when it has been read.
S2CMailReadAck ReadMails(Game& game, const C2SMailReadReq& request) {
    using Code = S2CMailReadAck::ResultCode;
    MailItemProto* const mail = FindMail(game, request.MailId);
    if (!mail) return {.Code = Code::NoMailId};
    if (mail->IsPicked) return {.Code = Code::ReadAlready};
    if (mail->Attachments.empty()) mail->IsPicked = true;
    return {.Code = Code::Success};
}

// Letters that still bring something stay.
S2CMailRemoveAck RemoveMails(Game& game, const C2SMailRemoveReq& request) {
    using Code = S2CMailRemoveAck::ResultCode;
    const size_t removed = std::erase_if(game.m_player.m_mails, [&request](const MailItemProto& mail) {
        return mail.IsPicked && (request.IsAll || mail.MailId == request.MailId);
    });
    // Removing all succeeds even when nothing goes. A single letter that is gone already, or not
    // yet picked, is an error.
    return {.Code = removed || request.IsAll ? Code::Success : Code::Error};
}

constexpr int32_t KEPT_DAYS = 30;

}  // namespace

void SendMail(Game& game, MailItemProto::TypeEnum type, std::string title, std::string content,
              std::vector<ThingProto> attachments) {
    auto& mails = game.m_player.m_mails;
    MailItemProto& mail = *mails.insert(mails.begin(), MailItemProto());
    // The id and OrderId share one number: after 41 the letter is "mail-42" with OrderId 42.
    mail.MailId = "mail-" + std::to_string(++game.m_player.m_lastIndex);
    mail.Type = type;
    mail.OrderId = game.m_player.m_lastIndex;
    mail.Time = game.Now();
    mail.Attachments = std::move(attachments);
    mail.Expires = KEPT_DAYS;
    mail.Title = std::move(title);
    mail.Content = std::move(content);
    // The oldest letters stand at the back and go first, even with attachments still in them. A
    // limit of 0 or less means no limit.
    const int32_t limit = game.m_tables.m_global.MailListLimit;
    while (limit > 0 && int32_t(mails.size()) > limit)
        mails.pop_back();
}

void SendMail(Game& game, MailItemProto::TypeEnum type, int32_t chapter,
              std::vector<ThingProto> attachments) {
    SendMail(game, type, "", "", std::move(attachments));
    // Relies on the new letter being put in front, while trimming takes from the back.
    game.m_player.m_mails.front().ActivityChapterId = chapter;
}

void SendForgotten(Game& game, MailItemProto::TypeEnum type, const std::vector<ThingProto>& things) {
    std::vector<ThingProto> sums;
    for (const ThingProto& thing : things) {
        // Alike means the same type and id: counts of 5 and 7 become one entry of 12.
        const auto alike = std::ranges::find_if(
            sums, [&](const ThingProto& sum) { return sum.Type == thing.Type && sum.Id == thing.Id; });
        if (alike == sums.end())
            sums.push_back(thing);
        else
            alike->Count += thing.Count;
    }
    if (!sums.empty()) SendMail(game, type, 0, std::move(sums));
}

void RemoveOldMails(Game& game) {
    std::erase_if(game.m_player.m_mails, [&game](const MailItemProto& mail) {
        // Expires is in days from the sending. The letter goes after that whether or not its
        // attachments were fetched.
        return mail.Time + mail.Expires * DAY_MS < game.Now();
    });
}

std::vector<Answer> MailAnswers() {
    return {TellMails, Collects(FetchMails), ReadMails, RemoveMails};
}

}  // namespace VelmorGames::LocalServer
