#pragma once

#include <memory>
#include <string>
#include <vector>

#include "protocol/records.h"
#include "session/model/ModelBase.h"

namespace VelmorGames {

// Whatever a player can own or win: Card, Equip, PackItem, Skill, Artifact.
class Item : public ModelBase {
public:
    enum class Type { kUnKnow = 1, kCard = 2, kItem = 3, kEquip = 4, kArtifact = 5 };

    virtual ~Item() = default;
    Item(const Item&) = delete;
    Item& operator=(const Item&) = delete;

    // What a change has brought, to be shown; it isn't what the player then owns. Null for kinds that have
    // no picture, and for unknown ids.
    static std::shared_ptr<Item> Create(const Protocol::ItemChangeProto& change);
    // Without those that have none.
    static std::vector<std::shared_ptr<Item>> CreateAll(
        const std::vector<Protocol::ItemChangeProto>& changes);

    // In the language of the moment.
    virtual std::string Name() const { return m_name; }
    void SetName(std::string name) { m_name = std::move(name); }
    virtual std::string Description() const { return m_description; }
    void SetDescription(std::string description) { m_description = std::move(description); }

    int32_t Id = 0;       // of its table record
    int32_t LocalId = 0;  // the server's index of it; -1 for a card that nobody owns
    int32_t ConfigId = 0;
    int32_t Count = 0;
    bool IsBackEquip = false;  // came back from dismantled equipment
    bool IsBackHero = false;   // came back from a retired hero
    Type type = Type::kUnKnow;

protected:
    Item() = default;

    std::string m_name, m_description;
};

}  // namespace VelmorGames
