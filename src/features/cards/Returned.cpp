/*
 * Fills a reward popup with returned things, leaving out null entries and counts below 1, and
 * merging equal bag items.
 */
#include "features/cards/Returned.h"

#include "session/model/Item.h"
#include "ui/popups/UIPopupReward.h"

namespace VelmorGames {

void ShowReturned(const std::vector<std::shared_ptr<Item>>& items, bool isGearApart) {
    AskPopup<UIPopupRewardViewModel>([&](UIPopupRewardViewModel& popup) {
        popup.IsEquipBack = isGearApart;
        for (const std::shared_ptr<Item>& item : items) {
            if (!item || item->Count < 1) continue;
            item->IsBackEquip = item->IsBackEquip && isGearApart;
            const auto& shown = popup.ItemCollection;
            const auto same = std::ranges::find_if(shown, [&](const auto& other) {
                return item->type == Item::Type::kItem && other->type == item->type && other->Id == item->Id;
            });
            // Only kItem entries merge: counts 2 and 3 of one Id become a single entry of 5. The
            // sum is written into the first item itself.
            same == shown.end() ? popup.ItemCollection.Add(item) : void((*same)->Count += item->Count);
        }
    });
}

}  // namespace VelmorGames
