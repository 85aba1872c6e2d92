#pragma once

#include <string>
#include <vector>

#include "framework/mvvm/ViewBase.h"
#include "platform/template/Description.h"
#include "session/model/Goods.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/UIListGoodsView.h"

namespace platform {
class Label;
}

namespace VelmorGames {

// A strip of three pieces side by side, wide enough for its rewards. The middle piece keeps its width: it
// carries the pointer, and the others bring it below what was tapped.
struct RewardStrip {
    Link<UiRect> m_container;  // optional
    Link<UiRect> m_left, m_middle, m_right;

    // `side`: where the pointer stands, below 0 for left, 0 for the middle, above 0 for right.
    void SetWidth(float base, int count, int side) const;
};

// What a chest or a task brings, above the thing that was tapped, or below it at the screen's upper edge.
class UIRewardTips : public ViewComponent {
    VELMOR_CLASS(UIRewardTips);

    enum class DisplayType { Left = 0, Center = 1, Right = 2 };

    // Everything but showing it. `anchor` is what was tapped.
    void SetData(const std::vector<Goods>& rewards, const std::string& title, const SceneObject* anchor);
    void Show() { Object()->SetActive(true); }
    void OnHideClick() { Object()->SetActive(false); }

    void Describe(Description& d) override;

private:
    void TrySetPosition(const SceneObject* anchor);
    void KeepOnScreen();

    Link<SceneObject> root;
    RewardStrip m_strip;
    Link<SceneObject> objPointerDown, objPointerUp;  // optional
    Link<SceneObject> objRewardItem;                 // has a UIListGoodsView
    Link<SceneObject> objRewardsRoot;
    Link<platform::Label> txtPopTitle;
    DisplayType displayType = DisplayType::Center;
    RowList<UIListGoodsView> m_rewards;
};

// The same strip behind rewards that a screen fills in by itself.
class UIRewardBackgroundComponent : public ViewComponent {
    VELMOR_CLASS(UIRewardBackgroundComponent);

    void SetWidth(int count, int pos) const { m_strip.SetWidth(BackgroundWidth, count, pos); }

    void Describe(Description& d) override;

private:
    RewardStrip m_strip;
    float BackgroundWidth = 300;  // for up to two rewards
};

}  // namespace VelmorGames
