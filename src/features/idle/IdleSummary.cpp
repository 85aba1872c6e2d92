/*
 * Draws what the idle screen and the bonus popup have in common, and fetches nothing itself. The
 * owning view calls Describe from its own, which binds the links, and later hands in finished
 * times, rates and items.
 */
#include "features/idle/IdleSummary.h"

#include "platform/ui/Label.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {

void IdleSummary::Describe(Description& d) {
    VELMOR_LINKS(d, textTime, textAddGold, textAddPlayerEXP, textAddHeroExp, textConstTitle, textConstDesc,
                 textConstBonusDesc, textConstBtnReceive, itemViewRoot, scrollRect);
    d.Template("objItemView", objItemView);
}

void IdleSummary::ShowTexts() const {
    LabelTextX::SetLocalText(textConstTitle, 101000078);
    LabelTextX::SetLocalText(textConstDesc, 101000077);
    LabelTextX::SetLocalText(textConstBonusDesc, 101000076);
    LabelTextX::SetLocalText(textConstBtnReceive, 101000075);
}

void IdleSummary::ShowTime(const std::string& time) const {
    textTime->SetText(time);
}

// A rate of 0 is still a rate and gets written; only an absent one is passed over. With "+{0}/m" a
// rate of 250 reads "+250/m".
void IdleSummary::ShowRates(const IdleRates& rates, std::string_view pattern) const {
    const auto show = [pattern](Label* label, const std::optional<int>& rate) {
        if (rate) LabelTextX::SetTextValue(label, pattern, *rate);
    };
    show(textAddGold, rates.m_gold);
    show(textAddPlayerEXP, rates.m_playerExp);
    show(textAddHeroExp, rates.m_heroExp);
}

// The scale is set along with the item on each tile, as both owners share this code but want
// different sizes.
void IdleSummary::ShowItems(const std::vector<std::shared_ptr<Item>>& items, float scale) {
    m_bonus.Fill(objItemView.Get(), itemViewRoot.Get(), items,
                 [scale](ItemView& tile, const std::shared_ptr<Item>& item) {
                     tile.ShowItem(item);
                     tile.SetScale(scale, scale, scale);
                 });
}

}  // namespace VelmorGames
