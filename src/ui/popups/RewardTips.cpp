/*
 * Fills a tip with rewards and places it above or below what was tapped, with its pointer aimed
 * there. SetData runs the steps in an order that matters: TrySetPosition picks the side and the
 * place, RewardStrip::SetWidth then sizes the strip for that side, and KeepOnScreen corrects the
 * place by the final width. The three share displayType, the root's position and the widths of the
 * strip's pieces. UIRewardBackgroundComponent uses the same strip without any placing.
 */
#include "ui/popups/RewardTips.h"

#include <algorithm>
#include <cmath>

#include "platform/ui/Label.h"
#include "ui/core/Links.h"
#include "ui/core/UIMainCanvas.h"

namespace VelmorGames {
namespace {

constexpr float TIPS_WIDTH = 356;  // for up to two rewards
constexpr int REWARDS_IN_BASE_WIDTH = 2;
constexpr float WIDTH_OF_ANOTHER = 100;
constexpr float POINTER_OFFSET = 112;  // from the middle

// Beyond this, to either side of the canvas's middle, the strip would leave the screen.
constexpr float SIDE = 340;
constexpr float ABOVE_ANCHOR = 150, BELOW_ANCHOR = 185;
constexpr float HALF_HEIGHT_OF_A_POINT = 20;
constexpr float EDGE = 12;  // between the strip and the screen's

void SetWidthOf(UiRect* rect, float width, float height) {
    rect->SetSize({width, height});
}

}  // namespace

// The outer pieces share what the middle one leaves, and the shift takes from one what it gives to
// the other, so the total stays `width`. Five rewards on a base of 356 make 656; with a middle
// piece of 40, half is 308, and a pointer on the left gives 196 and 420.
void RewardStrip::SetWidth(float base, int count, int side) const {
    const float width =
        base + static_cast<float>(std::max(count - REWARDS_IN_BASE_WIDTH, 0)) * WIDTH_OF_ANOTHER;
    if (m_container) SetWidthOf(m_container, width, m_container->Size().y);
    const float half = (width - m_middle->Size().x) / 2;
    const float shift = side < 0 ? -POINTER_OFFSET : side > 0 ? POINTER_OFFSET : 0;
    SetWidthOf(m_left, half + shift, m_left->Size().y);
    SetWidthOf(m_right, half - shift, m_right->Size().y);
}

void UIRewardTips::Describe(Description& d) {
    d.Link("root", root).Link("rtContainer", m_strip.m_container, Optional);
    d.Template("objRewardItem", objRewardItem).Link("objRewardsRoot", objRewardsRoot);
    d.Link("rectBordLeft", m_strip.m_left)
        .Link("rectBoardMiddle", m_strip.m_middle)
        .Link("rectBordRight", m_strip.m_right);
    d.Link("objPointerDown", objPointerDown, Optional).Link("objPointerUp", objPointerUp, Optional);
    VELMOR_LINKS(d, txtPopTitle);
    VELMOR_HANDLERS(d, OnHideClick);
}

void UIRewardTips::SetData(const std::vector<Goods>& rewards, const std::string& title,
                           const SceneObject* anchor) {
    TrySetPosition(anchor);
    txtPopTitle->SetText(title);
    m_rewards.Clear();
    if (UIListGoodsView* const cell = objRewardItem->Get<UIListGoodsView>()) {
        m_rewards.Fill(cell, objRewardsRoot, rewards,
                       [](UIListGoodsView& view, const Goods& goods) { view.Bind(goods); });
    }
    // With no rewards the strip keeps the widths that TrySetPosition gave it.
    if (rewards.empty()) return;
    // Left, Center and Right are 0, 1 and 2, so taking 1 away gives the -1, 0 and 1 that SetWidth
    // expects.
    m_strip.SetWidth(TIPS_WIDTH, static_cast<int>(rewards.size()), static_cast<int>(displayType) - 1);
    KeepOnScreen();
}

// The pointer stays below what was tapped.
void UIRewardTips::KeepOnScreen() {
    const UIMainCanvas* const canvas = UIMainCanvas::MainCanvas();
    if (!canvas || !m_strip.m_container) return;
    // The farthest the root may stand from the canvas's middle. A canvas of 1080 and a strip of
    // 656 give 200; a root at 260 then moves by -60, while the left piece grows by 60 and the
    // right one shrinks by 60, which holds the pointer still.
    const float most = (canvas->Object()->Rect()->Size().x - m_strip.m_container->Size().x) / 2 - EDGE;
    const Vec3 place = root->LocalPosition();
    // A negative limit means that the strip can't fit with its margins; it stays put, and clamp
    // needs its bounds in order.
    if (most < 0 || std::abs(place.x) <= most) return;
    const float shift = std::clamp(place.x, -most, most) - place.x;
    root->SetLocalPosition(place + Vec3{shift, 0, 0});
    SetWidthOf(m_strip.m_left, m_strip.m_left->Size().x - shift, m_strip.m_left->Size().y);
    SetWidthOf(m_strip.m_right, m_strip.m_right->Size().x + shift, m_strip.m_right->Size().y);
}

void UIRewardTips::TrySetPosition(const SceneObject* anchor) {
    const Vec2 middle = anchor->Rect() ? anchor->Rect()->LocalRect().Centre() : Vec2{};
    const Vec2 point = UIMainCanvas::WorldToLocalPointInRectangle(anchor->ToWorld({middle.x, middle.y, 0}));
    displayType = point.x < -SIDE   ? DisplayType::Left
                  : point.x >= SIDE ? DisplayType::Right
                                    : DisplayType::Center;
    struct Place {
        float m_left, m_right, m_shift;
    };
    // The outer widths differ by twice the shift: 80 and 320 put the pointer 120 left of the
    // strip's middle, and the root moves 120 to the right to make up for it.
    constexpr Place PLACES[] = {{80, 320, 120}, {200, 200, 0}, {320, 80, -120}};  // by DisplayType
    const Place& place = PLACES[static_cast<int>(displayType)];
    const float height = m_strip.m_left->Size().y;
    SetWidthOf(m_strip.m_left, place.m_left, height);
    SetWidthOf(m_strip.m_right, place.m_right, height);

    const float halfHeight = anchor->Rect() ? anchor->Rect()->Size().y / 2 : HALF_HEIGHT_OF_A_POINT;
    // An anchor 100 high at y 700 puts the strip's middle at 900. If the strip is 240 high, its
    // top at 1020 passes the 960 of a canvas 1920 high, so it goes below instead, to 700 - 185 -
    // 50 = 465.
    const float above = point.y + ABOVE_ANCHOR + halfHeight;
    const float halfStrip = m_strip.m_container ? m_strip.m_container->Size().y / 2 : 0;
    const UIMainCanvas* const canvas = UIMainCanvas::MainCanvas();
    const bool isBelow = canvas && above + halfStrip > canvas->Object()->Rect()->Size().y / 2;
    if (objPointerDown) objPointerDown->SetActive(!isBelow);
    if (objPointerUp) objPointerUp->SetActive(isBelow);
    root->SetLocalPosition(
        {point.x + place.m_shift, isBelow ? point.y - BELOW_ANCHOR - halfHeight : above, 0});
}

void UIRewardBackgroundComponent::Describe(Description& d) {
    d.Link("rtContainer", m_strip.m_container, Optional).Field("BackgroundWidth", BackgroundWidth);
    d.Link("rtLeft", m_strip.m_left).Link("rtMiddle", m_strip.m_middle).Link("rtRight", m_strip.m_right);
}

}  // namespace VelmorGames
