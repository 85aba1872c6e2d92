#pragma once

#include <vector>

#include "platform/rx/Signal.h"
#include "session/model/CardProperty.h"
#include "session/model/Item.h"
#include "tables/heroes.h"
#include "tables/items.h"

namespace VelmorGames {

class Card;
class Me;

// An equipment piece. The player's own stand in Me's list and are the very objects that the cards wear; those
// of other players and of rewards are made from the tables alone.
class Equip : public Item, public std::enable_shared_from_this<Equip> {
public:
    explicit Equip(const Template::EquipValueTemplate& record);
    explicit Equip(const Protocol::EquipmentItemProto& proto);
    // By the number of its record, which says class and level too. Null for an unknown one.
    static std::shared_ptr<Equip> Create(int32_t levelId);
    // A piece like this, which nobody owns or wears.
    std::shared_ptr<Equip> Clone() const;

    // The server's new state of this piece. Who wears it loses the old bonuses and gets the new ones.
    // Nothing happens for an unknown record.
    void Set(const Protocol::EquipmentItemProto& proto);

    // Takes it from who wears it now. The card's own piece of this slot comes off.
    void EquipTo(const std::shared_ptr<Card>& card);
    void Unequip(Card& card);

    int32_t Enchant() const { return m_enchant; }
    void SetEnchant(int32_t level);
    platform::Signal<const std::shared_ptr<Equip>&, int32_t, int32_t> OnEnchantLevelChanged;  // old, new

    std::string Description() const override;
    std::string Title() const;
    std::string QualityName() const;
    std::string QualityColour() const;
    std::string IconPath() const;
    std::string ThumbPath() const;

    int32_t Profession() const { return m_profession; }
    int32_t Slot() const { return m_slot; }
    int32_t Quality() const { return m_quality; }
    void SetQuality(int32_t quality);
    int32_t Level() const { return m_level; }
    void SetLevel(int32_t level) { m_level = level; }
    int32_t MaxLevel() const;
    bool isMaxLevel() const { return m_level >= MaxLevel(); }
    int32_t EXP() const { return m_exp; }
    void SetEXP(int32_t exp) { m_exp = exp; }
    // With what all its levels have cost.
    int32_t TotalExp() const;
    // Null at the highest level.
    const Template::EquipLevelTemplate* EquipNextLevelTemplate() const;
    int32_t NextQualityUpgrateID() const { return m_profession + m_quality * 100 + 100; }
    // No piece can rise to the next class.
    bool EquipIsUpgratable() const { return false; }
    // Whether gold and materials suffice for the next level.
    bool EquipIsLevelupable(const Me& me) const;
    const std::vector<CardPropertyAttribute>& GetAttributes() const { return m_attributes; }

    // Not counted for the piece alone.
    float Power() const { return 0; }
    void SetPower(float /*power*/) {}
    // Its share of the wearer's power; 0 when nobody wears it. The class is the wearer's own unless given.
    double GetPower(const Template::HeroClassTemplate* heroClass = nullptr) const;

    std::weak_ptr<Card> Owner;  // who wears it

private:
    void Fill(const Template::EquipValueTemplate& record);
    void FindDisplay();

    int32_t m_enchant = 0;
    int32_t m_profession = 0;
    int32_t m_slot = 0;
    int32_t m_quality = 0;
    int32_t m_level = 0;
    mutable int32_t m_maxLevel = -1;  // -1: not looked up yet
    int32_t m_recordQuality = 0;      // what m_maxLevel is of
    int32_t m_exp = 0;
    std::vector<CardPropertyAttribute> m_attributes;
    // The last ones found.
    const Template::HeroClassTemplate* m_class = nullptr;
    const Template::EquipDisplayTemplate* m_display = nullptr;
};

}  // namespace VelmorGames
