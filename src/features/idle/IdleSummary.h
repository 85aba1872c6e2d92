#pragma once

#include <string_view>

#include "features/idle/IdleRules.h"
#include "ui/lists/RowList.h"
#include "ui/lists/ScrollViews.h"
#include "ui/widgets/ItemView.h"

namespace VelmorGames {

// What screen and popup of the idle rewards show alike. A part of the view, which describes it with its own links.
class IdleSummary {
public:
    void Describe(Description& d);

    void ShowTexts() const;
    void ShowTime(const std::string& time) const;
    // `pattern` holds the number: "+{0}/m". Rates that aren't there leave their labels alone.
    void ShowRates(const IdleRates& rates, std::string_view pattern) const;
    // In their order, at this scale.
    void ShowItems(const std::vector<std::shared_ptr<Item>>& items, float scale);
    UIScrollRect& List() const { return *scrollRect; }

private:
    Link<platform::Label> textTime, textAddGold, textAddPlayerEXP, textAddHeroExp, textConstTitle,
        textConstDesc, textConstBonusDesc, textConstBtnReceive;
    Link<ItemView> objItemView;
    Link<SceneObject> itemViewRoot;
    Link<UIScrollRect> scrollRect;
    RowList<ItemView> m_bonus;
};

}  // namespace VelmorGames
