#include "server/Game.h"

#include <algorithm>
#include <stdexcept>

#include "server/Records.h"

namespace VelmorGames::LocalServer {
namespace {

constexpr int32_t DRAW_GROUP = 8;  // as a reward's type

template <class T>
T* FindByIndex(std::vector<T>& list, int32_t index) {
    const auto place = std::ranges::find(list, index, &T::m_index);
    return place == list.end() ? nullptr : &*place;
}

template <class T>
const T& Known(const T* record, const char* what, int32_t id) {
    if (!record) throw std::out_of_range("There is no " + std::string(what) + " " + std::to_string(id) + ".");
    return *record;
}

}  // namespace

Game::Game(const Tables& tables, Clock clock, uint32_t seed)
    : m_tables(tables), m_clock(std::move(clock)), m_random(seed) {}

int32_t Game::Random(int32_t count) {
    return count <= 1 ? 0 : std::uniform_int_distribution<int32_t>(0, count - 1)(m_random);
}

// --- Items and currencies

int64_t Game::Count(int32_t item) const {
    const auto place = m_player.m_items.find(item);
    return place == m_player.m_items.end() ? 0 : place->second;
}

bool Game::Pay(int32_t item, int64_t count, Changes& changes) {
    if (count < 0 || Count(item) < count) return false;
    if (count == 0) return true;
    int64_t& have = m_player.m_items[item];
    have -= count;
    if (have == 0) m_player.m_items.erase(item);
    // Their cost shows in the properties, which follow by themselves.
    if (!IsProperty(item)) changes.push_back(ItemChange(item, -count));
    return true;
}

bool Game::PayAll(std::initializer_list<Price> prices, Changes& changes) {
    const auto canPay = [this](const Price& price) {
        return price.m_count >= 0 && Count(price.m_item) >= price.m_count;
    };
    if (!std::ranges::all_of(prices, canPay)) return false;
    for (const Price& price : prices)
        Pay(price.m_item, price.m_count, changes);
    return true;
}

void Game::GiveItem(int32_t item, int64_t count, Changes& changes) {
    if (count <= 0) return;
    m_player.m_items[item] += count;
    changes.push_back(ItemChange(item, count));
    if (item == PLAYER_EXP) RaiseLevel(changes);
}

void Game::RaiseLevel(Changes& changes) {
    // The experience counts from the first level on, and exactly enough stays in the lower one.
    double rest = static_cast<double>(Count(PLAYER_EXP));
    int32_t level = 1;
    for (const Template::PlayerLevelTemplate* next;
         (next = m_tables.m_playerLevels.Find(level + 1)) && rest > next->EXP; ++level)
        rest -= next->EXP;
    while (m_player.m_level < level)
        GiveAll(m_tables.m_playerLevels.Find(++m_player.m_level)->Rewards, changes);
}

void Game::Give(int32_t type, int32_t id, int32_t count, Changes& changes) {
    switch (type) {
        case int32_t(ItemType::Hero):
            for (int32_t i = 0; i < count; ++i)
                AddHero(id, changes);
            break;
        case int32_t(ItemType::Equip):
            for (int32_t i = 0; i < count; ++i)
                AddGear(id, changes);
            break;
        case int32_t(ItemType::Artifact):
            for (int32_t i = 0; i < count; ++i)
                AddArtifact(id, changes);
            break;
        case DRAW_GROUP: {
            const auto& group = Known(m_tables.m_drawGroups.Find(id), "draw group", id);
            int32_t total = 0;
            for (const auto& reward : group.Rewards)
                total += reward.Weight;
            for (int32_t i = 0; i < count * group.DropNum; ++i) {
                int32_t at = Random(total);
                for (const auto& reward : group.Rewards) {
                    at -= reward.Weight;
                    if (at >= 0) continue;
                    Give(reward.Type, reward.Id, reward.Num, changes);
                    break;
                }
            }
            break;
        }
        default:
            GiveItem(id, count, changes);
    }
}

// --- Heroes, gear, artifacts

Hero* Game::FindHero(int32_t index) {
    return FindByIndex(m_player.m_heroes, index);
}
Gear* Game::FindGear(int32_t index) {
    return FindByIndex(m_player.m_gear, index);
}
Gear* Game::FindArtifact(int32_t index) {
    return FindByIndex(m_player.m_artifacts, index);
}

Hero& Game::AddHero(int32_t id, Changes& changes) {
    const auto& record = Known(m_tables.m_heroes.Find(id), "hero", id);
    Hero& hero = m_player.m_heroes.emplace_back(
        Hero{.m_index = ++m_player.m_lastIndex, .m_id = id, .m_quality = record.DefaultClass});
    m_player.m_archive.try_emplace(id, false);
    Tell(hero, changes);
    return hero;
}

Gear& Game::AddGear(int32_t id, Changes& changes) {
    Known(m_tables.m_gear.Find(id), "gear", id);
    Gear& gear = m_player.m_gear.emplace_back(Gear{++m_player.m_lastIndex, id});
    Tell(gear, changes);
    return gear;
}

Gear& Game::AddArtifact(int32_t id, Changes& changes) {
    Gear& artifact = m_player.m_artifacts.emplace_back(Gear{++m_player.m_lastIndex, id});
    changes.push_back({.Type = ItemType::Artifact, .Id = id, .Index = artifact.m_index, .Count = 1});
    return artifact;
}

void Game::RemoveHero(int32_t index, Changes& changes) {
    const Hero* const hero = FindHero(index);
    if (!hero) return;
    changes.push_back({.Type = ItemType::Hero, .Id = hero->m_id, .Index = index, .Count = -1});
    m_player.m_heroes.erase(m_player.m_heroes.begin() + (hero - m_player.m_heroes.data()));
    for (Gear& gear : m_player.m_gear) {
        if (gear.m_heroIndex != index) continue;
        gear.m_heroIndex = 0;
        Tell(gear, changes);
    }
    for (Gear& artifact : m_player.m_artifacts) {
        if (artifact.m_heroIndex == index) artifact.m_heroIndex = 0;
    }
    std::erase(m_player.m_shownHeroes, index);
}

void Game::RemoveGear(int32_t index, Changes& changes) {
    const Gear* const gear = FindGear(index);
    if (!gear) return;
    Protocol::ItemChangeProto& change = changes.emplace_back(GearChange(*gear, -1));
    change.EquipInfo->Number = 0;
    m_player.m_gear.erase(m_player.m_gear.begin() + (gear - m_player.m_gear.data()));
}

void Game::Tell(const Hero& hero, Changes& changes) const {
    changes.push_back({.Type = ItemType::Hero,
                       .Id = hero.m_id,
                       .Index = hero.m_index,
                       .Count = 1,
                       .HeroInfo = HeroRecord(*this, hero)});
}

void Game::Tell(const Gear& gear, Changes& changes) const {
    changes.push_back(GearChange(gear, 1));
}

bool Game::IsNameShortEnough(const std::string& name) const {
    const auto& limits = m_tables.m_global.RoleInfoLength;
    const auto startsCharacter = [](char byte) { return (byte & 0xC0) != 0x80; };
    return !limits || std::ranges::count_if(name, startsCharacter) <= limits->Name;
}

int32_t Game::HeroBagSize() const {
    const auto& global = m_tables.m_global;
    return (global.PackagePositionLimit ? global.PackagePositionLimit->CardBag : 100) +
           m_player.m_heroBagPurchases * global.BugHeroPackageNum;
}

}  // namespace VelmorGames::LocalServer
