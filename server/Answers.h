#pragma once

#include <functional>
#include <vector>

#include "codec/ProtoHelper.h"
#include "server/Game.h"

namespace VelmorGames::LocalServer {

// What one request gets back. Each area of the game has a file of functions below answers/, and a list
// of them at its end:
//
//     S2CHeroLockAck Lock(Game& game, const C2SHeroLockReq& request) { ... }
//
//     std::vector<Answer> HeroAnswers() { return {Lock, LevelUp, ...}; }
//
// An answer checks everything that the request names before it changes anything.
struct Answer {
    template <Codec::IsRecord Reply, Codec::IsRecord Request>
    Answer(Reply (*answer)(Game&, const Request&))
        : m_request(Request::MESSAGE_ID), m_answer([answer](Game& game, const void* request) {
              auto reply = std::make_shared<Reply>(answer(game, *static_cast<const Request*>(request)));
              return Network::NetMessage{&Reply::RECORD_TYPE, std::move(reply)};
          }) {}

    int32_t m_request;  // message id
    std::function<Network::NetMessage(Game&, const void*)> m_answer;
    bool m_collects = false;
};

// Marks an answer by which the player collects something. The game counts a red dot down for that by itself, so
// that all counts are told anew behind it.
inline Answer Collects(Answer answer) {
    answer.m_collects = true;
    return answer;
}

// The reply to a request of whatever type. A request without a row of its own is refused with an empty
// reply of its kind; false for a message that is no request at all.
Network::NetMessage AnswerTo(Game& game, const Network::NetMessage& request);
// The row of a request, or null.
const Answer* FindAnswer(int32_t request);

std::vector<Answer> SessionAnswers();
std::vector<Answer> HeroAnswers();
std::vector<Answer> GearAnswers();
std::vector<Answer> ItemAnswers();
std::vector<Answer> IdleAnswers();
std::vector<Answer> CallAnswers();
std::vector<Answer> MindLinkAnswers();
std::vector<Answer> BattleAnswers();
std::vector<Answer> MazeAnswers();
std::vector<Answer> ArenaAnswers();
std::vector<Answer> FriendAnswers();
std::vector<Answer> LendingAnswers();
std::vector<Answer> MailAnswers();
std::vector<Answer> ProfileAnswers();
std::vector<Answer> GuideAnswers();
std::vector<Answer> ShopAnswers();
std::vector<Answer> TaskAnswers();
std::vector<Answer> BountyAnswers();
std::vector<Answer> ActivityAnswers();

}  // namespace VelmorGames::LocalServer
