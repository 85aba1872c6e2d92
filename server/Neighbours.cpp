/*
 * Makes up a fixed cast of other players whose levels, stages and heroes follow from the player's
 * own level. Nothing about them is stored: each call builds them anew from PEOPLE and the tables,
 * so they rise with the player, and the same state gives the same neighbours. The lookups by id or
 * name all go through MakeNeighbour, and the Summary and Lineup functions put neighbours, the
 * player and single heroes into the protocol's records. If the tables expose no hero, there are no
 * neighbours at all.
 */
#include "server/Neighbours.h"

#include <algorithm>
#include <numeric>
#include <optional>
#include <stdexcept>

#include "server/Game.h"
#include "server/answers/Heroes.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

// The part of a neighbour that stays the same whatever the player's level is.
struct Person {
    const char* m_name;
    GenderEnum m_gender;
    int32_t m_levels;  // ahead of the player, or behind
    const char* m_signature;
};

// The place in this list, counted from 1, becomes the id, so a new order would give known ids to
// other people.
constexpr Person PEOPLE[] = {
    {"Maribel", GenderEnum::Female, 4, "Tea first, towers later."},
    {"Old Tobin", GenderEnum::Male, 3, "I was here before the gate was."},
    {"Sanna", GenderEnum::Female, 2, "Three stars or it didn't happen."},
    {"Ruben", GenderEnum::Male, 1, "Looking for a good sniper."},
    {"Yuki", GenderEnum::Female, 0, "Owls are the best guards."},
    {"Caspar", GenderEnum::Male, 0, "Ask me about the maze."},
    {"Nerys", GenderEnum::Other, -1, "Always one platform short."},
    {"Bodil", GenderEnum::Female, -2, "Second lane is mine."},
    {"Fergus", GenderEnum::Male, -3, "Still learning. Be kind."},
    {"Ines", GenderEnum::Female, -4, "Hello!"},
    {"Little Ott", GenderEnum::Male, -6, "My badger is bigger than yours."},
    {"Wren", GenderEnum::Other, -8, ""},
};
constexpr size_t LINEUP_SIZE = 6, SHOWN_HEROES = 5;
// Their heroes rise with them, plain ones never.
constexpr int32_t LEVELS_FOR_AN_ADVANCE = 5, MOST_ADVANCES = 3, PLAIN = 1;

int32_t LastLevel(const Game& game) {
    // Starting at 1 keeps the bounds of the clamp in MakeNeighbour in order even with an empty
    // table.
    int32_t last = 1;
    for (const auto& row : game.m_tables.m_playerLevels)
        last = std::max(last, row.Level);
    return last;
}

// Soon ahead of whom they fight for; later on they fall behind, as players' heroes do.
int32_t HeroLevelAt(int32_t level) {
    // At level 20 this is min(24, 25) = 24, at level 40 min(48, 40) = 40, and at level 60 min(72,
    // 55) = 55.
    return std::min(level + level / LEVELS_FOR_AN_ADVANCE, 10 + level * 3 / 4);
}

// The last stage of the given kind that somebody of that level has won.
int32_t StageFor(const Game& game, int32_t level, bool isTower) {
    // Stays 0 when no stage fits. The highest ID counts as the last, whatever the order of the
    // rows.
    int32_t last = 0;
    for (const auto& stage : game.m_tables.m_stages) {
        const auto* const chapter = game.m_tables.m_chapters.Find(stage.Chapter);
        // A tower stage is known by its own type, while a campaign stage needs a chapter that
        // exists and is of the campaign.
        const bool fits = isTower ? stage.Type == MissionTypeEnum::Tower
                                  : chapter && chapter->Type == ChapterType::Campaign &&
                                        stage.Type != MissionTypeEnum::Pounce;
        // Stages without a recommended level are passed over, since nothing tells who could win
        // them.
        if (fits && stage.RecommendPower && stage.RecommendPower->Level <= level)
            last = std::max(last, stage.ID);
    }
    return last;
}

std::vector<const Template::HeroTemplate*> HeroesToHave(const Game& game) {
    // The pointers lead into the game's tables and are good only as long as those rows are.
    std::vector<const Template::HeroTemplate*> heroes;
    for (const auto& hero : game.m_tables.m_heroes) {
        if (hero.IsExpose) heroes.push_back(&hero);
    }
    return heroes;
}

std::string IdOf(size_t number) {
    return "neighbour-" + std::to_string(number);
}

// From 1 on. There are heroes to have.
Neighbour MakeNeighbour(const Game& game, const std::vector<const Template::HeroTemplate*>& heroes,
                        size_t number) {
    const Person& person = PEOPLE[number - 1];
    Neighbour neighbour;
    neighbour.m_id = IdOf(number);
    neighbour.m_name = person.m_name;
    neighbour.m_signature = person.m_signature;
    neighbour.m_gender = int32_t(person.m_gender);
    // Near the ends the distance shrinks: for a player of level 3, somebody 8 levels behind is at
    // level 1.
    neighbour.m_level = std::clamp(game.m_player.m_level + person.m_levels, 1, LastLevel(game));
    neighbour.m_stage = StageFor(game, neighbour.m_level, false);
    neighbour.m_floor = StageFor(game, neighbour.m_level, true);
    // Goes by the distance in the list and not by the clamped level, so the scores stay between
    // 640 and 1180 at any player level.
    neighbour.m_arenaScore = 1000 + person.m_levels * 45;

    // Nobody has a hero twice, however many there are to choose from.
    size_t step = 7;
    // A step that shares no divisor with the number of heroes visits each of them once before it
    // repeats. With 14 heroes, 7 and 8 fail and 9 is taken. With no heroes this would never end,
    // which is why the callers check for that first.
    while (std::gcd(step, heroes.size()) != 1)
        ++step;
    const int32_t heroLevel = HeroLevelAt(neighbour.m_level);
    // Level 12 gives 2 advances, and from level 15 on it stays at 3.
    const int32_t advances = std::min(MOST_ADVANCES, neighbour.m_level / LEVELS_FOR_AN_ADVANCE);
    // Whoever can't keep up stays at home, as long as there are others.
    for (const bool keepsUp : {true, false}) {
        // Both passes walk the same order, and the test on keepsUp lets a hero through in just one
        // of them, so the second can't add anybody twice.
        for (size_t i = 0; i < heroes.size() && neighbour.m_heroes.size() < LINEUP_SIZE; ++i) {
            // The number shifts the start, so that neighbours differ. With 14 heroes and a step of
            // 9, number 2 tries the places 10, 5, 0 and so on.
            const auto& hero = *heroes[(number * 5 + i * step) % heroes.size()];
            const int32_t quality = hero.DefaultClass + (hero.DefaultClass == PLAIN ? 0 : advances);
            const auto* const limits = game.m_tables.m_heroClasses.Find(quality);
            // A quality without a row in the table holds the hero at level 1.
            const int32_t highest = limits ? limits->LevelLimit : 1;
            if ((highest >= heroLevel) != keepsUp) continue;
            // The index is the place in the lineup, from 1 on. In the second pass the limit cuts
            // the level: 24 under a limit of 20 becomes 20.
            neighbour.m_heroes.push_back({.HeroIndex = int32_t(neighbour.m_heroes.size()) + 1,
                                          .HeroId = hero.Id,
                                          .Level = std::min(heroLevel, highest),
                                          .Quality = quality});
        }
    }
    return neighbour;
}

std::optional<Neighbour> FindNeighbour(const Game& game, const std::string& id) {
    const auto heroes = HeroesToHave(game);
    // Only the one whose id matches is built; for the others comparing the id is enough.
    for (size_t number = 1; number <= std::size(PEOPLE) && !heroes.empty(); ++number)
        if (id == IdOf(number)) return MakeNeighbour(game, heroes, number);
    return {};
}

}  // namespace

// In the order of PEOPLE, and empty when there are no heroes to have.
std::vector<Neighbour> Neighbours(const Game& game) {
    const auto heroes = HeroesToHave(game);
    std::vector<Neighbour> neighbours;
    for (size_t number = 1; number <= std::size(PEOPLE) && !heroes.empty(); ++number)
        neighbours.push_back(MakeNeighbour(game, heroes, number));
    return neighbours;
}

bool IsNeighbour(const Game& game, const std::string& id) {
    return FindNeighbour(game, id).has_value();
}

// For ids that must exist. Where that isn't certain, IsNeighbour has to be asked first.
Neighbour GetNeighbour(const Game& game, const std::string& id) {
    std::optional<Neighbour> neighbour = FindNeighbour(game, id);
    if (!neighbour) throw std::out_of_range("There is no player " + id + ".");
    return *std::move(neighbour);
}

bool HasNeighbour(const Game& game, const std::string& name) {
    const std::vector<Neighbour> neighbours = Neighbours(game);
    // The whole name has to match, including upper and lower case.
    return std::ranges::count(neighbours, name, &Neighbour::m_name) > 0;
}

// Adds up the heroes one by one, each rebuilt from its id, level and quality alone.
int32_t PowerOf(const Game& game, const Neighbour& neighbour) {
    int32_t sum = 0;
    for (const auto& hero : neighbour.m_heroes)
        sum += PowerOf(game, HeroOf(hero));
    return sum;
}

PlayerSummaryInfoProto Summary(const Game& game, const Neighbour& neighbour) {
    const int64_t now = game.Now();
    PlayerSummaryInfoProto summary;
    summary.PlayerId = neighbour.m_id;
    summary.Name = neighbour.m_name;
    // There is a first hero, because MakeNeighbour takes at least one whenever the tables offer
    // any.
    summary.HeadIconId = neighbour.m_heroes.front().HeroId;
    summary.Level = neighbour.m_level;
    summary.CombatValue = PowerOf(game, neighbour);
    summary.RegionName = "";
    // Ten minutes back for each level: at level 20 the login was 200 minutes ago and the logout
    // 195. As the level is at least 1, both lie in the past.
    summary.LastLoginTime = now - neighbour.m_level * int64_t(600000);
    summary.LastLogoutTime = summary.LastLoginTime + 300000;
    summary.GuildInfo.Make().Name = "";
    summary.Signature = neighbour.m_signature;
    summary.Gender = GenderEnum(neighbour.m_gender);
    summary.FormationShow = Lineup(game, neighbour);
    // The minimum matters: resizing a shorter lineup to SHOWN_HEROES would fill it up with blank
    // heroes.
    summary.FormationShow.resize(std::min(summary.FormationShow.size(), SHOWN_HEROES));
    summary.ServerId = 1;
    summary.MainDuplicateId = neighbour.m_stage;
    // Relies on the form that IdOf gives: "neighbour-7" becomes 200007.
    summary.SerialNumber = 200000 + std::stoi(neighbour.m_id.substr(neighbour.m_id.find('-') + 1));
    summary.TowerDuplicateId = neighbour.m_floor;
    return summary;
}

void Renew(const Game& game, Codec::Optional<PlayerSummaryInfoProto>& kept) {
    if (!kept) return;
    // Brings a kept summary up to the neighbour's present level. One whose id belongs to no
    // neighbour stays as it was.
    if (const auto neighbour = FindNeighbour(game, kept->PlayerId)) kept = Summary(game, *neighbour);
}

PlayerSummaryInfoProto Summary(const Game& game) {
    const PlayerState& player = game.m_player;
    PlayerSummaryInfoProto summary;
    summary.PlayerId = player.m_id;
    summary.Name = player.m_name;
    summary.HeadIconId = player.m_headIcon;
    summary.Level = player.m_level;
    summary.CombatValue = PowerOf(game);
    summary.Vip = game.Vip().Level;
    summary.RegionName = "";
    // The player is here while this is asked, so both times are the present.
    summary.LastLoginTime = summary.LastLogoutTime = game.Now();
    summary.GuildInfo.Make().Name = "";
    summary.Signature = player.m_signature;
    summary.Gender = GenderEnum(player.m_gender);
    summary.FormationShow = Lineup(game, player.m_shownHeroes);
    summary.ServerId = 1;
    summary.MainDuplicateId = game.LastWonStage();
    summary.SerialNumber = player.m_serialNumber;
    return summary;
}

// A neighbour owns no gear, so the pieces shown are worked out from the hero.
std::vector<SimpleHeroInfoProto> Lineup(const Game& game, const Neighbour& neighbour) {
    std::vector<SimpleHeroInfoProto> lineup;
    for (const auto& hero : neighbour.m_heroes) {
        lineup.push_back({.HeroIndex = hero.HeroIndex,
                          .HeroId = hero.HeroId,
                          .Level = hero.Level,
                          .Quality = hero.Quality,
                          .Equips = UsualGear(game, HeroOf(hero))});
    }
    return lineup;
}

std::vector<SimpleHeroInfoProto> Lineup(const Game& game, const std::vector<int32_t>& indexes) {
    std::vector<SimpleHeroInfoProto> lineup;
    for (const int32_t index : indexes) {
        const auto hero = std::ranges::find(game.m_player.m_heroes, index, &Hero::m_index);
        // Empty places and heroes that are gone are skipped, so the result can be shorter than the
        // indexes, and places may not line up.
        if (hero == game.m_player.m_heroes.end()) continue;
        SimpleHeroInfoProto& record = lineup.emplace_back();
        record.HeroIndex = index;
        record.HeroId = hero->m_id;
        record.Level = hero->m_level;
        record.Quality = hero->m_quality;
        // Gear knows its wearer and not the other way round, hence the search through all pieces.
        for (const Gear& gear : game.m_player.m_gear) {
            if (gear.m_heroIndex == index) record.Equips.push_back(gear.m_id);
        }
    }
    return lineup;
}

// Looks for the artifact among the player's own, so the hero has to be the player's too.
HeroSummaryInfoProto Summary(const Game& game, const Hero& hero) {
    HeroSummaryInfoProto summary{
        .HeroIndex = hero.m_index, .HeroId = hero.m_id, .Level = hero.m_level, .Quality = hero.m_quality};
    for (const Gear& artifact : game.m_player.m_artifacts) {
        if (artifact.m_heroIndex == hero.m_index) summary.Artifact = artifact.m_id;
    }
    return summary;
}

// The index is left out on purpose: a neighbour's indexes start at 1 as well and could be mistaken
// for those of the player's heroes.
Hero HeroOf(const HeroSummaryInfoProto& summary) {
    return {.m_id = summary.HeroId, .m_level = summary.Level, .m_quality = summary.Quality};
}

}  // namespace VelmorGames::LocalServer
