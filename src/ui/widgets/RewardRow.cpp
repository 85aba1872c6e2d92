/*
 * Shows rewards as one row in two groups, artifacts first and the other goods after them. Show
 * sorts the rewards into two lists, then fills each from its own template object under the shared
 * root.
 */
#include "ui/widgets/RewardRow.h"

#include "session/model/Artifact.h"

namespace VelmorGames {

void RewardRow::Describe(Description& d) {
    d.Link("objRewardsRoot", objRewardsRoot)
        .Template("objRewardItem", objRewardItem)
        .Template("objRewardArtifacts", objRewardArtifacts);
}

void RewardRow::Show(const std::vector<Goods>& rewards) {
    std::vector<Goods> goods;
    std::vector<std::shared_ptr<Artifact>> artifacts;
    for (const Goods& reward : rewards) {
        if (reward.Type != Protocol::ItemChangeProto::ItemType::Artifact) {
            goods.push_back(reward);
        } else if (const std::shared_ptr<Artifact> artifact = Artifact::Create(reward.Id)) {
            // A reward for which Create gives null is left out of the row.
            artifacts.push_back(artifact);
        }
    }
    // Going from 1 artifact to 2 clears the goods, and the second Fill adds them again.
    if (artifacts.size() != m_artifacts.Views().size()) m_goods.Clear();  // they stand behind the artifacts
    m_artifacts.Fill(objRewardArtifacts.Get(), objRewardsRoot.Get(), artifacts,
                     [](UIArtifactIconComponent& cell, const auto& artifact) { cell.SetData(artifact); });
    m_goods.Fill(objRewardItem.Get(), objRewardsRoot.Get(), goods,
                 [](UIListGoodsView& cell, const Goods& item) { cell.Bind(item); });
}

}  // namespace VelmorGames
