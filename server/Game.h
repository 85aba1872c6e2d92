#pragma once

#include <functional>
#include <random>
#include <vector>

#include "codec/Codec.h"
#include "protocol/records.h"
#include "server/PlayerState.h"
#include "server/Tables.h"

namespace VelmorGames::LocalServer {

// Item ids that the rules name.
enum ItemId : int32_t {
    GOLD = 601001,
    GEMS = 601002,
    PLAYER_EXP = 601003,
    HERO_EXP = 602001,
    MIND_CRYSTALS = 601005,
    FRIENDSHIP = 601006,
    FAREWELL_BADGES = 601008,
    CORE_POWER = 601009,
    RESET_CRYSTALS = 601010,
    LEVEL_CRYSTALS = 602002,
    CALL_CRYSTALS = 602004,
    PROFESSION_CRYSTALS = 602006,
};

// These travel as the player's properties and never lie in the bag.
constexpr bool IsProperty(int32_t item) {
    return item == GOLD || item == GEMS || item == PLAYER_EXP || item == HERO_EXP;
}

using ItemType = Protocol::ItemChangeProto::ItemType;
// What a reply tells the player about gains and costs.
using Changes = std::vector<Protocol::ItemChangeProto>;

// The player and the rules that several answers share. Lives on the server's thread.
class Game {
public:
    using Clock = std::function<int64_t()>;  // milliseconds since 1970

    Game(const Tables& tables, Clock clock, uint32_t seed);

    const Tables& m_tables;
    PlayerState m_player;

    int64_t Now() const { return m_clock(); }
    // From 0 to below `count`.
    int32_t Random(int32_t count);

    // Sends a message that nobody asked for. It arrives before the answer under way.
    template <Codec::IsRecord T>
    void Push(const T& message) {
        m_push(T::RECORD_TYPE, &message);
    }
    std::function<void(const Codec::RecordType&, const void*)> m_push;

    // --- Items and currencies.
    int64_t Count(int32_t item) const;
    // False, with nothing changed, when there are too few.
    bool Pay(int32_t item, int64_t count, Changes& changes);
    struct Price {
        int32_t m_item;
        int64_t m_count;
    };
    bool PayAll(std::initializer_list<Price> prices, Changes& changes);
    void GiveItem(int32_t item, int64_t count, Changes& changes);
    // Rewards as the tables write them. Type 8 draws from a group.
    void Give(int32_t type, int32_t id, int32_t count, Changes& changes);
    template <class Rewards>
    void GiveAll(const Rewards& rewards, Changes& changes) {
        for (const auto& reward : rewards)
            Give(reward.Type, reward.Id, reward.Num, changes);
    }

    // --- Heroes, gear, artifacts. Null for an index that the player doesn't have.
    Hero* FindHero(int32_t index);
    Gear* FindGear(int32_t index);
    Gear* FindArtifact(int32_t index);
    // The references last until the next one is added or removed. Unknown ids throw std::out_of_range.
    Hero& AddHero(int32_t id, Changes& changes);
    Gear& AddGear(int32_t id, Changes& changes);
    Gear& AddArtifact(int32_t id, Changes& changes);
    // What the hero wore goes back to the bag.
    void RemoveHero(int32_t index, Changes& changes);
    void RemoveGear(int32_t index, Changes& changes);
    // Tells how they are now.
    void Tell(const Hero& hero, Changes& changes) const;
    void Tell(const Gear& gear, Changes& changes) const;

    bool IsNameShortEnough(const std::string& name) const;
    int32_t HeroBagSize() const;
    bool IsHeroBagFull() const { return int32_t(m_player.m_heroes.size()) >= HeroBagSize(); }

private:
    void RaiseLevel(Changes& changes);

    Clock m_clock;
    std::mt19937 m_random;
};

}  // namespace VelmorGames::LocalServer
