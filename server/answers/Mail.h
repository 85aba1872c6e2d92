#pragma once

#include <string>
#include <vector>

#include "protocol/chat_mail.h"

namespace VelmorGames::LocalServer {

class Game;

void SendMail(Game& game, Protocol::MailItemProto::TypeEnum type, std::string title, std::string content,
              std::vector<Protocol::ThingProto> attachments);
// One whose words stand in the table MailTexts, so that everybody reads them in the game's language. The chapter tells
// letters of one type apart, else it is 0.
void SendMail(Game& game, Protocol::MailItemProto::TypeEnum type, int32_t chapter,
              std::vector<Protocol::ThingProto> attachments);
// What the player had earned but not collected when an event ended, alike things together. None, no letter.
void SendForgotten(Game& game, Protocol::MailItemProto::TypeEnum type,
                   const std::vector<Protocol::ThingProto>& things);
void RemoveOldMails(Game& game);

}  // namespace VelmorGames::LocalServer
