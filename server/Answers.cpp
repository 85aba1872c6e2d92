/*
 * Requests find their answers here by message id. The lists of all areas are merged once, at the
 * first lookup, into a map that stays for the rest of the run. AnswerTo hands the game and the raw
 * record to the answer it finds; without one it derives a reply type from the request's name and
 * sends a newly made record of that type.
 */
#include "server/Answers.h"

#include <cassert>
#include <unordered_map>

#include "codec/ProtoProvider.h"

namespace VelmorGames::LocalServer {
namespace {

constexpr std::vector<Answer> (*AREAS[])() = {
    SessionAnswers, HeroAnswers, GearAnswers,  ItemAnswers,   IdleAnswers,     CallAnswers, MindLinkAnswers,
    BattleAnswers,  MazeAnswers, ArenaAnswers, FriendAnswers, LendingAnswers,  MailAnswers, ProfileAnswers,
    GuideAnswers,   ShopAnswers, TaskAnswers,  BountyAnswers, ActivityAnswers,
};

const std::unordered_map<int32_t, Answer>& Answers() {
    static const std::unordered_map<int32_t, Answer> answers = [] {
        std::unordered_map<int32_t, Answer> byRequest;
        for (const auto& area : AREAS) {
            for (Answer& answer : area()) {
                // emplace keeps the first of two answers to one id. Where assertions are compiled
                // out, the second is dropped and isNew goes unused.
                [[maybe_unused]] const bool isNew =
                    byRequest.emplace(answer.m_request, std::move(answer)).second;
                assert(isNew && "a request has two answers");
            }
        }
        return byRequest;
    }();
    return answers;
}

// C2SChatReq is answered by S2CChatAck.
const Codec::RecordType* FindReplyType(std::string_view request) {
    if (!request.starts_with("C2S") || !request.ends_with("Req")) return nullptr;
    // The prefix and the suffix cannot overlap, so at least six characters are there and the
    // subtraction does not wrap.
    const std::string name = "S2C" + std::string(request.substr(3, request.size() - 6)) + "Ack";
    static const LibClientProtoProvider provider;
    for (const auto& [id, type] : provider.IDTypeMap()) {
        if (type->m_name == name) return type;
    }
    return nullptr;
}

}  // namespace

const Answer* FindAnswer(int32_t request) {
    const auto place = Answers().find(request);
    return place == Answers().end() ? nullptr : &place->second;
}

Network::NetMessage AnswerTo(Game& game, const Network::NetMessage& request) {
    if (!request) return {};
    if (const Answer* const answer = FindAnswer(request.m_type->m_messageId))
        return answer->m_answer(game, request.m_record.get());
    const Codec::RecordType* const reply = FindReplyType(request.m_type->m_name);
    return reply ? Network::NetMessage{reply, reply->m_make()} : Network::NetMessage{};
}

}  // namespace VelmorGames::LocalServer
