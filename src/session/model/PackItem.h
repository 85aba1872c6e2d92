#pragma once

#include "session/model/Item.h"
#include "tables/items.h"

namespace VelmorGames {

// A stack of one item in the bag, or an equipment piece shown like one.
class PackItem : public Item {
public:
    // Of an unknown item only the kind is set: kUnKnow.
    PackItem(int32_t templateId, int32_t count, int32_t localId);
    PackItem(const Template::ItemTemplate& record, int32_t count);
    explicit PackItem(const Protocol::ItemInfoProto& proto);
    // By the number of its record, which says class and level too.
    static std::shared_ptr<PackItem> CreateEquip(int32_t equipId, int32_t count);
    // Null for an unknown id.
    static std::shared_ptr<PackItem> Create(int32_t id, int32_t count);

    std::string Name() const override;
    // The first effect, or null.
    const Template::ItemTemplate::ItemEffect* ItemEffect() const;

    const Template::ItemTemplate* Template() const { return m_itemTemplate; }
    const Template::EquipValueTemplate* EquipTemplate() const { return m_equipTemplate; }
    void SetTemplate(const Template::ItemTemplate& record);
    void SetTemplate(const Template::EquipValueTemplate& record);

private:
    PackItem() = default;

    const Template::ItemTemplate* m_itemTemplate = nullptr;
    const Template::EquipValueTemplate* m_equipTemplate = nullptr;
};

}  // namespace VelmorGames
