/*
 * Fills an empty player state for a game that is about to be played for the first time.
 * BeginPlayer wipes game.m_player, sets its times and identity, and then hands over to one of two
 * starts: a bare one that gives only the table's default items, or an advanced one with heroes,
 * gear, won stages and friends. Afterwards it derives from the heroes just given what both starts
 * need, such as the head icon and the defenders, so the start has to run first.
 */
#include "server/NewPlayer.h"

#include <algorithm>
#include <set>

#include "server/Friends.h"
#include "server/Neighbours.h"
#include "server/answers/Arena.h"
#include "server/answers/Mail.h"
#include "server/answers/Shop.h"

namespace VelmorGames::LocalServer {
namespace {

constexpr int32_t GREEN = 1, BLUE = 3;  // qualities
// Compared with stage IDs as a plain number, and itself included.
constexpr int32_t LAST_WON_STAGE = 510205;
// The two neighbours after these in the list send requests instead.
constexpr size_t FRIENDS = 5;

void BeginFirstEvening(Game& game) {
    // Giving things needs somewhere to note the changes. Before the first login there is no answer
    // to put them in, so they are dropped.
    Changes changes;
    for (const auto& gift : game.m_tables.m_global.PlayerDefaultItems)
        game.Give(gift.Type, gift.ItemId, gift.Num, changes);
}

// Everybody once, green and blue heroes three times, gear for each profession, and enough of the way behind
// them that whatever the lobby shows can be tried.
void BeginAdvanced(Game& game) {
    Changes changes;
    for (const auto& hero : game.m_tables.m_heroes) {
        if (!hero.IsExpose) continue;
        // A hero of class 1 comes three times at level 5, one of class 3 three times at level 12,
        // and one of class 4 once at level 12.
        for (int i = 0; i < (hero.DefaultClass <= BLUE ? 3 : 1); ++i)
            game.AddHero(hero.Id, changes).m_level = hero.DefaultClass == GREEN ? 5 : 12;
    }
    for (int32_t profession = 1; profession <= PROFESSIONS; ++profession) {
        for (const int32_t quality : {GREEN, BLUE}) {
            for (int32_t slot = 1; slot <= GEAR_SLOTS; ++slot)
                game.AddGear(GearId(profession, quality, 0, slot), changes);
        }
    }
    constexpr struct {
        int32_t m_item, m_count;
    } ITEMS[] = {
        {GOLD, 200000},
        {GEMS, 5000},
        {HERO_EXP, 100000},
        {MIND_CRYSTALS, 200},
        {FRIENDSHIP, 150},
        {FAREWELL_BADGES, 100},
        {CORE_POWER, 50},
        {RESET_CRYSTALS, 3},
        {LEVEL_CRYSTALS, 200},
        {CALL_CRYSTALS, 30},
        {PROFESSION_CRYSTALS, 15},
        {SMALL_GEAR_STONE, 40},
        {BIG_GEAR_STONE, 6},
        {603002, 10},
        {604001, 10},
        {604002, 3},
        {604003, 10},
        {604004, 2},
        {604005, 2},
        {604011, 45},
        {604012, 70},
    };
    for (const auto& [item, count] : ITEMS)
        game.GiveItem(item, count, changes);
    for (const auto& stage : game.m_tables.m_stages) {
        // Pounce stages are left out whatever their ID. The rest are entered directly as won once
        // with three stars.
        if (stage.Type != MissionTypeEnum::Pounce && stage.ID <= LAST_WON_STAGE) {
            game.m_player.m_stages[stage.ID] = {.m_stars = 3, .m_times = 1};
        }
    }
    game.GiveItem(PLAYER_EXP, 23000, changes);
    for (const auto& artifact : game.m_tables.m_artifacts) {
        // Takes the artifacts whose Id ends in 01: 301 is given, 302 is not.
        if (artifact.Id % 100 == 1) game.AddArtifact(artifact.Id, changes);
    }
    game.m_player.m_name = "Traveller";
    // Works only because BeginPlayer has already set m_idleSince to the present; the player seems
    // to have been idle for three hours.
    game.m_player.m_idleSince -= 3 * HOUR_MS;
    // What was offered on the way here is over.
    MakeOffers(game);
    // They stay in m_offers with their end set to now, as that list remembers the last offer of
    // each kind.
    for (auto& offer : game.m_player.m_offers)
        offer.EndTime = game.Now();

    // Some neighbours are friends already, and others would like to be.
    const std::vector<Neighbour> neighbours = Neighbours(game);
    // With seven or more neighbours this makes five friends and two requests; with six, five
    // friends and one request; with fewer than six, friends only.
    for (size_t i = 0; i < std::min(FRIENDS + 2, neighbours.size()); ++i) {
        if (i < FRIENDS) {
            AddFriend(game, neighbours[i].m_id);
            // Relies on AddFriend putting the new friend at the end of the list.
            game.m_player.m_friends.Friends.back().FriendShip = 1;
            continue;
        }
        game.m_player.m_friends.AddNotices.push_back(
            {.Code = Protocol::FriendNoticeProto::TypeCode::AddFriendReq,
             .Summary = Summary(game, neighbours[i]),
             .Time = game.Now()});
    }
}

}  // namespace

void BeginPlayer(Game& game, ServerOptions::Start start) {
    // The reference stays valid, since the state is overwritten in place.
    PlayerState& player = game.m_player = {};
    player.m_createTime = player.m_idleSince = player.m_energyTime = game.Now();
    player.m_serialNumber = 100000 + game.Random(900000);
    player.m_id = "local-" + std::to_string(player.m_serialNumber);
    if (start == ServerOptions::Start::FirstEvening) {
        BeginFirstEvening(game);
    } else {
        BeginAdvanced(game);
    }
    player.m_arenaScore = FirstArenaScore(game);
    Changes changes;
    game.GiveItem(ENERGY, game.EnergyLimit(), changes);
    // The first hero's id, or 0 when the start gave none.
    player.m_headIcon = player.m_heroes.empty() ? 0 : player.m_heroes.front().m_id;
    std::set<int32_t> shown;  // one of each
    // The size is checked before the insertion, so nothing is added after the fifth. Heroes with
    // the ids 7, 7, 9 show the first 7 and the 9. Ids tell them apart, but indexes are kept.
    for (const Hero& hero : player.m_heroes)
        if (shown.size() < 5 && shown.insert(hero.m_id).second) player.m_shownHeroes.push_back(hero.m_index);
    player.m_defenders = player.m_shownHeroes;
    SendMail(game, Protocol::MailItemProto::TypeEnum::SystemAward, 2,
             {{.Type = ItemType::Item, .Id = GEMS, .Count = 300},
              {.Type = ItemType::Item, .Id = CALL_CRYSTALS, .Count = 5}});
    game.Tick();
}

}  // namespace VelmorGames::LocalServer
