#pragma once

#include <optional>

#include "session/model/CardProperty.h"
#include "session/model/Item.h"
#include "tables/items.h"

namespace VelmorGames {

class Card;

// A piece that one card can wear for a bonus. Cards put it on and take it off; see Card::EquipArtifact.
class Artifact : public Item {
public:
    Artifact(int32_t id, int32_t localId);
    explicit Artifact(const Template::ArtifactTemplate& record);
    // Null for an unknown id.
    static std::shared_ptr<Artifact> Create(int32_t id);

    // It has been enhanced, or turned into another.
    void Update(int32_t id);

    // To be called by the card alone.
    void Equip(const std::shared_ptr<Card>& card);
    void UnEquip();

    std::string Name() const override;
    std::string Description() const override;
    int32_t Star() const { return m_template ? m_template->Star : 0; }
    // The id after the next enhancement.
    int32_t NextId() const { return Id + 1; }
    std::string IconPath() const;
    std::string BigImage() const;
    // The bonus for who wears it.
    std::optional<CardPropertyAttribute> FirstProperty() const;

    // Null for an unknown id.
    const Template::ArtifactTemplate* Template() const { return m_template; }

    std::weak_ptr<Card> OwenCard;  // who wears it

private:
    const Template::ArtifactTemplate* m_template = nullptr;
};

}  // namespace VelmorGames
