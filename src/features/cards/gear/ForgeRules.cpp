/*
 * Does the arithmetic of forging: what a material is worth, how far added experience takes a
 * piece, what gold that costs and which goods come back for worn pieces. The intensify screen adds
 * up GetSingeExp, passes the sum to CheckEquipExp and turns the charged part into gold.
 * BackEquipmentItems goes the other way and gathers refunds into one list. Nothing is kept between
 * calls; rates and steps come from the configuration.
 */
#include "features/cards/gear/ForgeRules.h"

#include <algorithm>

#include "config/Kinds.h"
#include "framework/kernel/GameDefines.h"
#include "session/model/Card.h"
#include "session/model/PackItem.h"

namespace VelmorGames {
namespace {

// Gives 0 for an unknown item or one whose first effect is no forge material. AddRefund tests for
// that 0 before it divides.
int64_t ExpOfDust(int itemId) {
    const auto* const item = ConfigManager::Instance().FindItemTemplate(itemId);
    const bool isMaterial =
        item && !item->ItemEffects.empty() && item->ItemEffects.front().Type == ItemEffectType::ForgeMaterial;
    return isMaterial ? item->ItemEffects.front().Num : 0;
}

// Adds to the entry with the same id if there is one, so several pieces can share a list without
// doubling its lines.
void AddItemCount(std::vector<Goods>& list, int32_t itemId, int64_t amount) {
    if (amount <= 0) return;
    auto goods = std::ranges::find(list, itemId, &Goods::Id);
    if (goods == list.end()) {
        goods = list.emplace(list.end());
        goods->Id = itemId;
        goods->Type = Protocol::ItemChangeProto::ItemType::Item;
        goods->SetItemData();
    }
    goods->Count += static_cast<int32_t>(amount);
}

void AddRefund(std::vector<Goods>& list, const Equip& piece, int profession) {
    const ConfigManager& config = ConfigManager::Instance();
    int64_t invested = 0;
    for (const auto* const step :
         config.GetEquipLevelTemplates(piece.Level(), piece.MaxLevel(), piece.Quality()))
        invested += step->MaterialCost;
    if (invested == 0) return;
    invested += piece.EXP();

    const int64_t dust = ExpOfDust(GameDefines::IRON_DUST_ITEM_ID),
                  iron = ExpOfDust(GameDefines::STAR_IRON_ITEM_ID);
    // Large units go first and dust takes the rest: 1250 invested with iron at 500 and dust at 100
    // gives 2 iron and 2 dust, and the last 50 is dropped.
    const int64_t large = iron > 0 ? invested / iron : 0;
    AddItemCount(list, GameDefines::STAR_IRON_ITEM_ID, large);
    AddItemCount(list, GameDefines::IRON_DUST_ITEM_ID, dust > 0 ? (invested - large * iron) / dust : 0);
    AddItemCount(list, GameDefines::GOOD_ITEM_ID, ForgeGold(invested));
    for (const auto* const advance : config.GetEquipUpgrateTemplate(profession, piece.Quality())) {
        for (const auto& cost : advance->TextIds)
            AddItemCount(list, cost.Id, cost.Num);
    }
}

}  // namespace

const Template::EquipLevelTemplate* FindEquipStep(const Equip& piece, int level) {
    // Quality 3 and level 12 make key 312, so a level must stay below 100 or it would run into the
    // next quality.
    return ConfigManager::Instance().FindEquipLevelTemplate(piece.Quality() * 100 + level);
}

Forging CheckEquipExp(const Equip& piece, int64_t added) {
    Forging forging{.Level = piece.Level(), .Exp = piece.EXP() + added, .Charged = added};
    const Template::EquipLevelTemplate* next = nullptr;
    // With 50 held, 300 added and steps of 100 and 200, two levels are gained and 50 is left. If a
    // third step exists, all 300 are charged; if not, the 50 left over is free and 250 are
    // charged.
    while ((next = FindEquipStep(piece, forging.Level + 1)) && forging.Exp >= next->MaterialCost) {
        forging.Exp -= next->MaterialCost;
        ++forging.Level;
    }
    if (!next) forging.Charged = std::max<int64_t>(added - forging.Exp, 0);
    return forging;
}

int64_t ForgeGold(int64_t charged) {
    return charged * GameDefines::EQUIP_LEVEL_UP_GOLD_RATE;
}

int64_t GetSingeExp(const Item& material) {
    if (const auto* const piece = dynamic_cast<const Equip*>(&material)) {
        const auto& energies = ConfigManager::Global()->EquipmentEnergys;
        const auto energy =
            std::ranges::find(energies, piece->Quality(), &std::decay_t<decltype(energies.front())>::Class);
        return piece->TotalExp() + (energy == energies.end() ? 0 : energy->Energy);
    }
    const auto* const item = dynamic_cast<const PackItem*>(&material);
    const auto* const effect = item ? item->ItemEffect() : nullptr;
    return effect && effect->Param1 == GameDefines::EQUIP_EXP_ITEM_ID ? effect->Num : 0;
}

std::vector<Goods> BackEquipmentItems(const Card& card, const std::vector<int32_t>& slots) {
    std::vector<Goods> goods;
    for (const std::shared_ptr<Equip>& piece : card.Equipments()) {
        if (std::ranges::count(slots, piece->Slot())) AddRefund(goods, *piece, card.Profession());
    }
    return goods;
}

}  // namespace VelmorGames
