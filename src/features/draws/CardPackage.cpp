/*
 * Prices a package and decides what a call for one hero or for ten leads to. The row picks the
 * prices, the purse holds what the player has, and AnswerTo weighs one against the other, without
 * sending or spending anything itself. A row and an item price must be there before CostOf or
 * AnswerTo is asked.
 */
#include "features/draws/CardPackage.h"

#include "config/Kinds.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

using LotteryType = UICardpackageViewModel::LotteryType;
using CostItem = UICardpackageViewModel::CostItem;

template <class Prices>
CostItem MakeCost(int item, const Prices& prices, const char* sprite) {
    CostItem cost{.ItemId = item, .CostAtlasName = ATLAS_NAME_COMMON, .CostSpriteName = sprite};
    // Both prices stay 0 when there are none for the group.
    if (prices) {
        cost.OnePrice = prices->OneShootPrice;
        cost.TenPrice = prices->TenShootPrice;
    }
    return cost;
}

}  // namespace

void UICardpackageViewModel::SetPackageTemplate(const Template::CardPackageTemplate* row) {
    // A null row leaves the old prices standing and only changes the property.
    if (row) SetCostData(*row);
    PackageTemplateProperty.Set(row);
}

void UICardpackageViewModel::SetCostData(const Template::CardPackageTemplate& row) {
    const Template::GlobalConfigTemplate& global = *ConfigManager::Global();
    // Cleared first, since the row can change and not every type sets both.
    DrawItemCost.reset();
    DrawCrystalCost.reset();
    switch (static_cast<LotteryType>(row.OneDrawTypeId)) {
        case LotteryType::SummonBook:
            DrawItemCost =
                MakeCost(GameDefines::SUMMON_CRYSTAL_ITEM_ID, global.DrawBaseGroupItemPrice, "icon_zhaohuan");
            if (row.IsUseCrystal == 1)
                DrawCrystalCost = MakeCost(0, global.DrawBaseGroupDiamondPrice, "icon_zuanshi");
            break;
        case LotteryType::Friendship:
            DrawItemCost = MakeCost(GameDefines::FRIEND_SHIP_ITEM_ID, global.DrawFriendshipGroupItemPrice,
                                    "icon_youqingdian");
            break;
        case LotteryType::ProfessionSummonBook:
            DrawItemCost = MakeCost(GameDefines::SUMMON_PROFESSION_ITEM_ID,
                                    global.DrawProfessionGroupItemPrice, "icon_zhiyezhaohuan");
            break;
        default:
            break;
    }
}

CallPurse UICardpackageViewModel::Purse(const UICardpackageViewModel& package) {
    const Me& me = *Me::Instance();
    return {.m_items = package.DrawItemCost ? me.GetItemCount(package.DrawItemCost->ItemId) : 0,
            .m_crystals = me.PlayerInfo->Crystal(),
            .m_isBagFull = me.CardBagIsFull()};
}

const CostItem& UICardpackageViewModel::CostOf(bool isTen, const CallPurse& purse) const {
    // Items and crystals are never mixed: with 9 items against a price of 10, the whole ten is
    // priced in crystals.
    return DrawCrystalCost && purse.m_items < DrawItemCost->PriceOf(isTen) ? *DrawCrystalCost : *DrawItemCost;
}

UICardpackageViewModel::Answer UICardpackageViewModel::AnswerTo(bool isTen, const CallPurse& purse) const {
    using Kind = Answer::Kind;
    const Template::CardPackageTemplate& row = *PackageTemplate();
    const CostItem& cost = CostOf(isTen, purse);
    // CostOf returns one of the two members by reference, so the address tells which it chose.
    const bool isForCrystals = DrawCrystalCost && &cost == &*DrawCrystalCost;
    // For ten, a full bag is told before a short purse. For one, the price is tested first, so a
    // player with neither room nor means gets NotEnough.
    if (isTen && purse.m_isBagFull) return {Kind::BagFull};
    if ((isForCrystals ? purse.m_crystals : purse.m_items) < cost.PriceOf(isTen)) return {Kind::NotEnough};
    if (purse.m_isBagFull) return {Kind::BagFull};
    if (!isForCrystals)
        return {Kind::Call, static_cast<LotteryType>(isTen ? row.TenDrawTypeId : row.OneDrawTypeId)};
    return isTen ? Answer{Kind::Question, static_cast<LotteryType>(row.TenCystalDrawTypeId)}
                 : Answer{Kind::Call, static_cast<LotteryType>(row.OneCystalDrawTypeId)};
}

}  // namespace VelmorGames
