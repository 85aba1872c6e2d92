/*
 * Fills in what a screen shows of a reward or a price: icon, title, level and quality come from
 * the config tables by Type and Id, or from an Equip that is already at hand. Both ways end with
 * copies in the fields, so a later change of language or equipment doesn't show until the data is
 * set again. CountOwned works apart from this and asks Me for the player's stock.
 */
#include "session/model/Goods.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "framework/services/LanguageManager.h"
#include "session/model/Me.h"

namespace VelmorGames {

using ItemType = Protocol::ItemChangeProto::ItemType;

Goods::Goods(const Protocol::ThingProto& thing) : Id(thing.Id), Type(thing.Type), Count(thing.Count) {
    SetItemData();
}

Goods::Goods(const std::shared_ptr<Equip>& equip)
    : Id(equip->Id), Type(ItemType::Equip), Count(equip->Count) {
    ShowEquip(equip);
}

// Keeps the very Equip that it is given, which mustn't be null. Count is left to the callers.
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
            // Both rows must be found before anything is written; otherwise Id still names the
            // AssignHero row.
            const auto* const hero = assigned ? config.FindHeroTemplate(assigned->HeroId) : nullptr;
            if (!hero) break;
            // If row 7 names hero 120, Id goes from 7 to 120. CountOwned relies on this, since it
            // compares Id with those of the cards.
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

int64_t Goods::CountOwned() const {
    const Me& me = *Me::Instance();
    // Each card or piece of equipment counts as one, whatever its own Count says.
    const auto isSame = [this](const auto& owned) { return owned->Id == Id; };
    switch (Type) {
        case ItemType::Hero:
        case ItemType::AssignHero:
            return std::ranges::count_if(me.CardList(), isSame);
        case ItemType::Equip:
            return std::ranges::count_if(me.EquipList(), isSame);
        default:
            return me.GetItemCount(Id);
    }
}

}  // namespace VelmorGames
