#include "session/model/Goods.h"

#include "config/ConfigManager.h"
#include "framework/services/LanguageManager.h"

namespace VelmorGames {

using ItemType = Protocol::ItemChangeProto::ItemType;

Goods::Goods(const Protocol::ThingProto& thing) : Id(thing.Id), Type(thing.Type), Count(thing.Count) {
    SetItemData();
}

Goods::Goods(const std::shared_ptr<Equip>& equip)
    : Id(equip->Id), Type(ItemType::Equip), Count(equip->Count) {
    ShowEquip(equip);
}

void Goods::ShowEquip(const std::shared_ptr<Equip>& equip) {
    EquipHolder = equip;
    Icon = equip->IconPath();
    Title = equip->Title();
    Quality = equip->Quality();
    Level = equip->Level();
}

void Goods::SetItemData() {
    const ConfigManager& config = ConfigManager::Instance();
    switch (Type) {
        case ItemType::Hero:
            if (const auto* const hero = config.FindHeroTemplate(Id)) {
                Icon = hero->Icon;
                Title = LanguageManager::GetText(hero->NameText);
                Level = 1;
                Quality = hero->DefaultClass;
            }
            break;
        case ItemType::Equip:
            if (const std::shared_ptr<Equip> equip = Equip::Create(Id)) {
                equip->Count = Count;
                ShowEquip(equip);
            }
            break;
        case ItemType::Item:
        case ItemType::Resource:
            if (const auto* const item = config.FindItemTemplate(Id)) {
                Icon = item->ItemIcon;
                Title = LanguageManager::GetText(item->NameText);
                Description = LanguageManager::GetText(item->DescriptionText);
            }
            break;
        case ItemType::AssignHero: {
            const auto* const assigned = config.FindAssignHeroTemplate(Id);
            const auto* const hero = assigned ? config.FindHeroTemplate(assigned->HeroId) : nullptr;
            if (!hero) break;
            Id = hero->Id;
            Icon = hero->Icon;
            Title = LanguageManager::GetText(hero->NameText);
            Level = assigned->HeroLevel;
            Quality = assigned->HeroClass;
            break;
        }
        default:
            break;
    }
}

}  // namespace VelmorGames
