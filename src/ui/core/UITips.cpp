/*
 * Shows short floating lines, and the panel that explains an item beside its widget. The lines
 * share the static list s_shown: a new one pushes earlier ones up before it joins them, and each
 * releases itself after a fixed time. The item panel takes its texts, waits a frame for the layout
 * and is then placed by its target's position on the canvas, while OnUpdate checks whether that
 * target is still there.
 */
#include "ui/core/UITips.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "framework/services/AssetManager.h"
#include "framework/services/LanguageManager.h"
#include "platform/motion/Tween.h"
#include "platform/template/Description.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "ui/core/Links.h"
#include "ui/core/UIViewManager.h"

namespace VelmorGames {
namespace {

constexpr float TIP_SECONDS = 1.5f;
constexpr float WIDEST_LINE = 820;

// Above this height of the canvas a panel hangs below its target, else it stands on it.
constexpr float HIGH_TARGET = 200;
constexpr float PANEL_PIVOT_LEFT = 0.18f;
constexpr float PANEL_PIVOT_RIGHT = 0.82f;
constexpr float HANGING_OFFSET = 20;

}  // namespace

void UITips::Describe(Description& d) {
    d.Link("textTips", textTips).Link("line", m_line, Optional);
    d.Link("sign", m_sign, Optional).Link("m_animation", m_animation, Optional);
}

// The capsule follows the words, which shrink only where a line would leave the screen.
void UITips::SetText(const std::string& msg, const std::string& sign) {
    // Meant for one call on each tip: at a second one the tip is in s_shown itself and would be
    // moved up, or released when the text is the same.
    MakeRoom(msg);
    textTips->SetText(msg);
    if (m_sign && !sign.empty()) m_sign->SetIcon(sign);
    UiRect* const words = textTips->GetRect();
    words->SetSize({std::min(textTips->PreferredSize(0).x, WIDEST_LINE), words->Size().y});
}

// Earlier ones move up, or go when they say the same.
void UITips::MakeRoom(const std::string& msg) {
    constexpr float LINE = 112;
    std::erase_if(s_shown, [](const Ref<UITips>& tip) { return !tip; });
    // From the newest to the oldest. With A, B and C shown from top to bottom, a new B moves C up
    // by 112 into the place of the old B, which is released; A stays where it is.
    for (size_t i = s_shown.size(); i-- > 0;) {
        UITips& tip = *s_shown[i];
        if (tip.textTips->Text() == msg) {
            AssetManager::Instance()->ReleaseInstance(tip.Object());
            break;  // there is room for one again
        }
        if (tip.m_line) tip.m_line->SetLocalPosition(tip.m_line->LocalPosition() + Vec3{0, LINE, 0});
    }
    s_shown.emplace_back(this);
}
void UITips::OnStarted() {
    if (m_animation) m_animation->PlayForward();
    After(this, TIP_SECONDS, [this] { AssetManager::Instance()->ReleaseInstance(Object()); });
}

void UIItemTips::Describe(Description& d) {
    VELMOR_LINKS(d, txtTitle, txtContent, root);
    // The order is the index that PlaceBeside works out: 2 for a high target, plus 1 for one on
    // the right.
    d.Link("bottomLeft", transBgs[0])
        .Link("bottomRight", transBgs[1])
        .Link("topLeft", transBgs[2])
        .Link("topRight", transBgs[3]);
}

void UIItemTips::SetItem(int id, SceneObject* target) {
    if (const Template::ItemTemplate* const item = ConfigManager::Instance().FindItemTemplate(id)) {
        SetText(LanguageManager::GetText(item->NameText), LanguageManager::GetText(item->DescriptionText),
                target);
    }
}

void UIItemTips::SetText(const std::string& title, const std::string& content, SceneObject* target) {
    txtTitle->SetText(title);
    txtContent->SetText(content);
    for (const Link<UiRect>& background : transBgs)
        background->Object()->SetActive(false);
    m_target = target;
    // Kept apart from m_target, which turns null when its object goes: OnUpdate could not tell a
    // lost target from a tip that never had one.
    m_hasTarget = target != nullptr;
    AfterFrames(this, 1, [this] {
        RebuildLayout(root);
        if (m_target) PlaceBeside(m_target.Get());
    });
}

void UIItemTips::OnUpdate() {
    // Gone with its screen while it was pressed, it will never be released.
    if (m_hasTarget && !(m_target && m_target->IsActive())) UIViewManager::Instance()->HideItemTips();
}

void UIItemTips::PlaceBeside(SceneObject* target) {
    const UiRect* const canvas = Object()->InParents<Canvas>()->Root()->Object()->Rect();
    const Vec3 world = target->Position();
    const std::optional<Vec2> point = ScreenToLocal(canvas, {world.x, world.y});
    const UiRect* const rect = target->Rect();
    if (!point || !rect) return;

    const Rect edges = rect->LocalRect();
    const bool isHigh = point->y > HIGH_TARGET;
    const bool isRight = point->x > 0;
    const Vec2 pivot{isRight ? PANEL_PIVOT_RIGHT : PANEL_PIVOT_LEFT, isHigh ? 1.0f : 0.0f};
    // The middle of the target's lower edge when it is high, else of its upper edge. With the
    // point at (150, 300) and edges from (-50, -50), 100 by 100, the place is (150, 250) and the
    // pivot (0.82, 1): the panel hangs from there, mostly to the left, with background 3 raised by
    // 20.
    const Vec3 place{point->x + edges.x + edges.width / 2, point->y + edges.y + (isHigh ? 0 : edges.height),
                     0};

    root->SetPivot(pivot);
    root->Object()->SetLocalPosition(place);
    const Link<UiRect>& background = transBgs[(isHigh ? 2u : 0u) + (isRight ? 1u : 0u)];
    background->SetSize(root->Size());
    background->SetPivot(pivot);
    background->Object()->SetLocalPosition(place + Vec3{0, isHigh ? HANGING_OFFSET : 0, 0});
    background->Object()->SetActive(true);
}

}  // namespace VelmorGames
