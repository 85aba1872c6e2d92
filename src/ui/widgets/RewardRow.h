#pragma once

#include <vector>

#include "session/model/Goods.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/UIItemIconComponent.h"
#include "ui/widgets/UIListGoodsView.h"

namespace VelmorGames {

// What a victory or a record brings, side by side; a tap tells what each is. From "UI/Widgets/RewardRow".
class RewardRow : public Component {
    VELMOR_CLASS(RewardRow);

    void Show(const std::vector<Goods>& rewards);
    // Rows of any table.
    template <class Rows>
    static std::vector<Goods> GoodsOf(const Rows& rows) {
        std::vector<Goods> rewards;
        for (const auto& row : rows)
            rewards.emplace_back().SetGoods(row);
        return rewards;
    }
    void Describe(Description& d) override;

private:
    Link<SceneObject> objRewardsRoot;
    Link<UIListGoodsView> objRewardItem;
    Link<UIArtifactIconComponent> objRewardArtifacts;
    RowList<UIListGoodsView> m_goods;
    RowList<UIArtifactIconComponent> m_artifacts;
};

}  // namespace VelmorGames
