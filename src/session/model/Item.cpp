/*
 * Turns change records into models that can be displayed: MakeItem picks the class by Type, Create
 * adds what all kinds have in common, and CreateAll runs a whole list through Create.
 */
#include "session/model/Item.h"

#include "config/ConfigManager.h"
#include "session/model/Card.h"
#include "session/model/PackItem.h"

namespace VelmorGames {
namespace {

std::shared_ptr<Item> MakeItem(const Protocol::ItemChangeProto& change) {
    using ItemType = Protocol::ItemChangeProto::ItemType;
    switch (change.Type) {
        case ItemType::Hero:
            // HeroInfo describes this very hero, so it goes first; without it the Id gives only
            // the kind, as the table has it.
            return change.HeroInfo ? Card::CreateForDisplay(*change.HeroInfo)
                                   : Card::CreateFromTemplate(change.Id);
        case ItemType::Equip:
            return change.EquipInfo ? std::make_shared<Equip>(*change.EquipInfo) : Equip::Create(change.Id);
        case ItemType::Item:
        case ItemType::Resource:
            return PackItem::Create(change.Id, change.Count);
        case ItemType::Artifact:
            return Artifact::Create(change.Id);
        default:
            return nullptr;
    }
}

}  // namespace

std::shared_ptr<Item> Item::Create(const Protocol::ItemChangeProto& change) {
    using SourceType = Protocol::ItemChangeProto::SourceType;
    std::shared_ptr<Item> item = MakeItem(change);
    if (!item) return nullptr;
    item->IsBackEquip = change.Source == SourceType::EquipBack;
    item->IsBackHero = change.Source == SourceType::HeroBack;
    // Set here for every kind, because only the PackItem branch of MakeItem hands the count on.
    item->Count = change.Count;
    return item;
}

std::vector<std::shared_ptr<Item>> Item::CreateAll(const std::vector<Protocol::ItemChangeProto>& changes) {
    std::vector<std::shared_ptr<Item>> items;
    for (const Protocol::ItemChangeProto& change : changes) {
        // A skipped change leaves no gap, so places in the result needn't match those in changes.
        if (std::shared_ptr<Item> item = Create(change)) items.push_back(std::move(item));
    }
    return items;
}

}  // namespace VelmorGames
