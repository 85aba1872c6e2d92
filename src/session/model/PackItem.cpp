/*
 * Makes bag entries out of config table records, found by id or handed in. An entry only points to
 * its record and copies the id from it, so the record must stay in place as long as the entry is
 * used. An unknown id ends differently by path: Create gives null, the others an entry without a
 * template.
 */
#include "session/model/PackItem.h"

#include "config/ConfigManager.h"
#include "framework/services/LanguageManager.h"

namespace VelmorGames {

PackItem::PackItem(int32_t templateId, int32_t count, int32_t localId) {
    const auto* const record = ConfigManager::Instance().FindItemTemplate(templateId);
    // Count and local id are dropped too in this case.
    if (!record) return;
    type = Type::kItem;
    SetTemplate(*record);
    Count = count;
    LocalId = localId;
}

PackItem::PackItem(const Template::ItemTemplate& record, int32_t count) {
    type = Type::kItem;
    SetTemplate(record);
    Count = count;
}

PackItem::PackItem(const Protocol::ItemInfoProto& proto) : PackItem(proto.Id, proto.Number, proto.Index) {}

std::shared_ptr<PackItem> PackItem::CreateEquip(int32_t equipId, int32_t count) {
    // The default constructor is private and out of make_shared's reach, hence the plain new.
    std::shared_ptr<PackItem> item(new PackItem);
    if (const auto* const record = ConfigManager::Instance().FindEquipValueTemplate(equipId)) {
        item->type = Type::kEquip;
        item->Count = count;
        item->SetTemplate(*record);
    }
    return item;
}

std::shared_ptr<PackItem> PackItem::Create(int32_t id, int32_t count) {
    const auto* const record = ConfigManager::Instance().FindItemTemplate(id);
    return record ? std::make_shared<PackItem>(*record, count) : nullptr;
}

std::string PackItem::Name() const {
    // A name of its own wins. Equipment without one gets an empty name, as only the item record is
    // asked.
    return m_name.empty() && m_itemTemplate ? LanguageManager::GetText(m_itemTemplate->NameText) : m_name;
}

const Template::ItemTemplate::ItemEffect* PackItem::ItemEffect() const {
    const bool hasEffect = m_itemTemplate && !m_itemTemplate->ItemEffects.empty();
    return hasEffect ? &m_itemTemplate->ItemEffects.front() : nullptr;
}

void PackItem::SetTemplate(const Template::ItemTemplate& record) {
    m_itemTemplate = &record;
    Id = record.Id;
}

void PackItem::SetTemplate(const Template::EquipValueTemplate& record) {
    m_equipTemplate = &record;
    Id = record.LevelId;
}

}  // namespace VelmorGames
