#pragma once

#include <functional>

#include "ui/widgets/UICardList.h"

namespace VelmorGames {

// A hero who could go into battle, with the marks that say why he can't, or what he costs there.
class UILineupCardItem : public UICardListItem {
    VELMOR_CLASS(UILineupCardItem);

    void SetCostUp(bool isCostUp);
    void SetLimit(bool isLimited);
    void Lock(bool isLimit) override;
    void Unlock() override;
    void OnIconClick(UICardIconComponent& icon) override;
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void Unbind() override;

private:
    Link<SceneObject> objCostUp, objLimit, objIsFriend;
    platform::Disposer m_limit;
};

class UILineupCardList : public UICardList {
    VELMOR_CLASS(UILineupCardList);
    std::function<bool(const Card&)> CheckCostUp;

protected:
    void UpdateItem(SceneObject* item, int index, int realIndex) override;
};

}  // namespace VelmorGames
