#pragma once

#include "session/model/Equip.h"

namespace VelmorGames {

// A reward, a price or anything else for sale, as screens show it.
class Goods {
public:
    Goods() = default;
    explicit Goods(const Protocol::ThingProto& thing);
    explicit Goods(const std::shared_ptr<Equip>& equip);

    // From a reward row of any table. Columns that the row lacks: Id stays, Type becomes Item.
    template <class Row>
    void SetGoods(const Row& row) {
        Type = Protocol::ItemChangeProto::ItemType::Item;
        if constexpr (requires { row.Id; }) Id = row.Id;
        if constexpr (requires { row.Num; }) Count = row.Num;
        if constexpr (requires { row.Type; })
            Type = static_cast<Protocol::ItemChangeProto::ItemType>(row.Type);
        SetItemData();
    }
    // Looks the rest up in the tables; unknown things stay without. Only once for an AssignHero, whose Id
    // becomes that of its hero.
    void SetItemData();
    // How many of them the player has.
    int64_t CountOwned() const;

    int32_t Id = 0;
    Protocol::ItemChangeProto::ItemType Type{};
    std::string Title;
    std::string Description;  // of items and resources
    int32_t Count = 0;
    int32_t Level = 0;
    std::string Icon;
    std::string BigIcon;                 // for screens that have one
    std::shared_ptr<Equip> EquipHolder;  // for equipment
    int32_t Quality = 0;                 // of heroes and equipment
    bool Is3StarsBonus = false;

private:
    void ShowEquip(const std::shared_ptr<Equip>& equip);
};

}  // namespace VelmorGames
