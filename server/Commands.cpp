/*
 * A chat text is split at white space: its first word picks a row of COMMANDS, and that row's
 * function reads its arguments from the same stream. Arguments are checked before the game is
 * changed, and the client is then told by a pushed message or a letter.
 */
#include "server/Commands.h"

#include <algorithm>
#include <sstream>

#include "protocol/account.h"
#include "protocol/heroes.h"
#include "server/Game.h"
#include "server/answers/Mail.h"

namespace VelmorGames::LocalServer {
namespace {

using namespace Protocol;

constexpr int32_t MOST = 1'000'000;  // of one thing at once

bool AddItem(Game& game, std::istream& words) {
    int32_t item = 0, count = 0;
    // A number too large for int32_t already fails the read.
    if (!(words >> item >> count) || count < 1 || count > MOST || !game.m_tables.m_items.Find(item))
        return false;
    S2CItemsChangeNtf news;
    game.GiveItem(item, count, news.Changes);
    game.Push(news);
    return true;
}

bool AddHero(Game& game, std::istream& words) {
    int32_t id = 0, level = 1;
    if (!(words >> id) || !game.m_tables.m_heroes.Find(id) || game.IsHeroBagFull()) return false;
    // The level may be left out: at the end of the text it stays 1, and a word that is no number
    // makes it 0, which the clamp lifts to 1.
    words >> level;
    S2CItemsChangeNtf news;
    Hero& hero = game.AddHero(id, news.Changes);
    const auto* const quality = game.m_tables.m_heroClasses.Find(hero.m_quality);
    hero.m_level = std::clamp(level, 1, quality ? quality->LevelLimit : 1);
    // What AddHero noted is from before the level was set, so the hero is told afresh.
    news.Changes.clear();
    game.Tell(hero, news.Changes);
    game.Push(news);
    return true;
}

bool AddMail(Game& game, std::istream& words) {
    std::string title, text;
    int32_t kind = 0;
    if (!(words >> title >> text >> kind)) return false;
    std::vector<ThingProto> things;
    int32_t type = 0, id = 0, count = 0;
    // Ends at the first incomplete triple, which is dropped. A bad triple refuses the whole
    // letter, as nothing has been sent yet.
    while (words >> type >> id >> count) {
        const bool isItem = type == int32_t(ItemType::Item) || type == int32_t(ItemType::Resource);
        if (!isItem || count < 1 || count > MOST || !game.m_tables.m_items.Find(id)) return false;
        things.push_back({.Type = ItemType(type), .Id = id, .Count = count});
    }
    SendMail(game, MailItemProto::TypeEnum::Default, title, text, std::move(things));
    return true;
}

bool Kick(Game& game, std::istream&) {
    game.Push(S2CKickNtf{.Type = S2CKickNtf::TypeEnum::Normal});
    return true;
}

constexpr struct {
    const char* m_name;
    bool (*m_run)(Game&, std::istream&);
} COMMANDS[] = {{"@additem", AddItem}, {"@addhero", AddHero}, {"@addmail", AddMail}, {"@kick", Kick}};

}  // namespace

bool RunCommand(Game& game, const std::string& text) {
    std::istringstream words(text);
    std::string name;
    words >> name;
    for (const auto& command : COMMANDS) {
        if (name == command.m_name) return command.m_run(game, words);
    }
    return false;
}

}  // namespace VelmorGames::LocalServer
