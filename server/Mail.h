/*
 * Declares the sending of a mail with attachments and the removal of old ones, both for a given
 * Game.
 */
#pragma once

#include <string>
#include <vector>

#include "protocol/chat_mail.h"

namespace VelmorGames::LocalServer {

class Game;

void SendMail(Game& game, Protocol::MailItemProto::TypeEnum type, std::string title, std::string content,
              std::vector<Protocol::ThingProto> attachments);
void RemoveOldMails(Game& game);

}  // namespace VelmorGames::LocalServer
