/*
 * Keeps the list of enabled canvases, fits the root ones to the screen and sorts them for drawing.
 * A canvas joins the list when enabled and leaves it when disabled; both raise a shared structure
 * counter, as do the sorting setters, and InDrawingOrder sorts again only once that counter has
 * moved. CanvasScaler supplies the factor for the fitting, so its setters run FitCanvases.
 * CanvasGroup settles whether widgets below it may interact, and has them refresh their state when
 * that may change.
 */
#include "platform/ui/Canvas.h"

#include <algorithm>
#include <cmath>

#include "platform/app/Application.h"
#include "platform/graphics/Camera.h"
#include "platform/object/UiChanges.h"
#include "platform/template/Description.h"
#include "platform/ui/CanvasPicture.h"
#include "platform/ui/FitCanvases.h"
#include "platform/ui/Selectable.h"
#include "platform/ui/WidgetKinds.h"

namespace platform {

std::span<const EnumName<CanvasMode>> EnumNames(CanvasMode) {
    // Static, because the returned span only points at the array. The function's argument merely
    // picks the overload.
    static constexpr EnumName<CanvasMode> NAMES[] = {{CanvasMode::Overlay, "overlay"},
                                                     {CanvasMode::Camera, "camera"}};
    return NAMES;
}

namespace {

std::vector<Canvas*> s_canvases;  // all active ones

// Whether `a` comes first when a tree is read from its top. Trees themselves stand in order of creation.
bool IsBefore(const SceneObject* a, const SceneObject* b) {
    const auto depth = [](const SceneObject* o) {
        int count = 0;
        for (; o->Parent(); o = o->Parent())
            ++count;
        return count;
    };
    const int depthA = depth(a), depthB = depth(b);
    // Brings both to the same depth, so that the climb below reaches their common parent in step.
    for (int i = depthA; i > depthB; --i)
        a = a->Parent();
    for (int i = depthB; i > depthA; --i)
        b = b->Parent();
    // Meeting here means that one lies above the other, or both are the same object. The upper one
    // comes first; for the same object the answer is false, as sorting requires.
    if (a == b) return depthA < depthB;
    // Stops at two siblings, or at the tops of two trees, whose parents are both null.
    while (a->Parent() != b->Parent()) {
        a = a->Parent();
        b = b->Parent();
    }
    return a->Parent() ? a->SiblingIndex() < b->SiblingIndex() : a->Id() < b->Id();
}

// Needs a UiRect on the object. The size is in canvas units and the position in screen pixels: a
// 1440 by 2560 screen at scale 4/3 gives a size of 1080 by 1920, and a centred pivot stands at
// (720, 1280). That puts the lower left corner at the origin.
void FitToScreen(Canvas* canvas) {
    UiRect* const rect = canvas->Object()->Rect();
    const Int2 screen = Application::ScreenSize();
    const CanvasScaler* const scaler = canvas->Object()->Get<CanvasScaler>();
    const float scale = scaler && scaler->IsActiveAndEnabled() ? scaler->ScaleFor(screen) : 1;
    const Vec2 size{static_cast<float>(screen.x), static_cast<float>(screen.y)};
    if (canvas->Object()->LocalScale().x != scale) canvas->Object()->SetLocalScale({scale, scale, scale});
    rect->SetSize(size / scale);
    const Vec2 pivot = size * rect->Pivot();
    if (!(canvas->Object()->Position() == Vec3{pivot.x, pivot.y, 0})) {
        canvas->Object()->SetPosition({pivot.x, pivot.y, 0});
    }
}

}  // namespace

void FitCanvases() {
    for (Canvas* canvas : s_canvases) {
        // Nested canvases are passed over, as only a root takes its size from the screen.
        if (canvas->IsRoot()) FitToScreen(canvas);
    }
}

// --- Canvas

Canvas::Canvas() : m_picture(std::make_unique<CanvasPicture>(*this)) {}
Canvas::~Canvas() = default;

void Canvas::SetOrder(int order) {
    m_order = order;
    // Makes the next InDrawingOrder sort again.
    ++detail::g_uiChanges.m_structure;
}

void Canvas::SetSortingLayer(int layer) {
    m_sortingLayer = layer;
    ++detail::g_uiChanges.m_structure;
}

void Canvas::SetOwnSorting(bool isOn) {
    m_hasOwnSorting = isOn;
    ++detail::g_uiChanges.m_structure;
}

platform::Camera* Canvas::GetCamera() const {
    return m_camera.Get();
}

Canvas* Canvas::Root() const {
    Canvas* root = const_cast<Canvas*>(this);
    for (const SceneObject* object = Object()->Parent(); object; object = object->Parent()) {
        // Each canvas met replaces the one before, so the climb must go on to the top of the tree.
        if (Canvas* const canvas = detail::FindWidget<Canvas>(object, detail::WIDGET_CANVAS)) root = canvas;
    }
    return root;
}

float Canvas::ScaleFactor() const {
    // FitToScreen gives all three axes the same scale, so x stands for them all.
    return Root()->Object()->LocalScale().x;
}

const std::vector<Canvas*>& Canvas::InDrawingOrder() {
    // Shared by all callers: the first call after a structure change refills the very vector that
    // earlier calls returned.
    static std::vector<Canvas*> sorted;
    static uint64_t structure = UINT64_MAX;
    if (structure == detail::g_uiChanges.m_structure) return sorted;
    structure = detail::g_uiChanges.m_structure;
    sorted.clear();
    for (Canvas* canvas : s_canvases) {
        if (canvas->IsActiveAndEnabled() && (canvas->m_hasOwnSorting || canvas->IsRoot())) {
            sorted.push_back(canvas);
        }
    }
    std::stable_sort(sorted.begin(), sorted.end(), [](const Canvas* a, const Canvas* b) {
        if (a->m_sortingLayer != b->m_sortingLayer) return a->m_sortingLayer < b->m_sortingLayer;
        if (a->m_order != b->m_order) return a->m_order < b->m_order;
        // With equal layer and order the tree decides, so a nested canvas is drawn after the one
        // that holds it.
        return IsBefore(a->Object(), b->Object());
    });
    return sorted;
}

void Canvas::OnCreated() {
    // Has to come before the fitting, which uses the rect without a test.
    if (!Object()->Rect()) Object()->Add<UiRect>();
    if (IsRoot()) FitToScreen(this);
}

void Canvas::OnEnabled() {
    s_canvases.push_back(this);
    ++detail::g_uiChanges.m_structure;
    // While it was off the list FitCanvases passed it over, so the screen or scale may have
    // changed since.
    if (IsRoot()) FitToScreen(this);
}

void Canvas::OnDisabled() {
    std::erase(s_canvases, this);
    // The cached drawing order may still hold this canvas, and the new count keeps it from being
    // handed out again.
    ++detail::g_uiChanges.m_structure;
}

void Canvas::Describe(Description& d) {
    d.Field("order", m_order).Field("sortingLayer", m_sortingLayer).Field("ownSorting", m_hasOwnSorting);
    d.Field("touch", m_takesTouches).Field("mode", m_mode);
}

// --- CanvasScaler

void CanvasScaler::SetMatch(float match) {
    m_match = match;
    FitCanvases();
}

void CanvasScaler::SetFits(bool fits) {
    m_fits = fits;
    FitCanvases();
}

float CanvasScaler::ScaleFor(Int2 screen) const {
    // A factor of 1 avoids dividing by an empty reference here, and by a scale of 0 in
    // FitToScreen.
    if (screen.x <= 0 || screen.y <= 0 || m_reference.x <= 0 || m_reference.y <= 0) return 1;
    const float width = static_cast<float>(screen.x) / m_reference.x;
    const float height = static_cast<float>(screen.y) / m_reference.y;
    // The smaller factor lets the whole reference fit: factors of 1.5 and 1.2 give 1.2.
    if (m_fits) return std::min(width, height);
    // Between both by their ratio, so that twice and half weigh the same.
    return width * std::pow(height / width, Clamp01(m_match));
}

void CanvasScaler::OnEnabled() {
    // The canvas may have been fitted before this scaler counted, at a scale of 1.
    FitCanvases();
}

void CanvasScaler::Describe(Description& d) {
    d.Field("reference", m_reference).Field("match", m_match).Field("fit", m_fits);
}

// --- CanvasGroup

void CanvasGroup::SetAlpha(float alpha) {
    if (alpha == m_alpha) return;
    m_alpha = alpha;
    ++Graphic::s_changes;
}

void CanvasGroup::SetInteractable(bool isInteractable) {
    if (isInteractable == m_isInteractable) return;
    m_isInteractable = isInteractable;
    RefreshWidgets();
}

void CanvasGroup::SetBlocksTouches(bool blocks) {
    m_blocksTouches = blocks;
}

void CanvasGroup::SetIgnoreParents(bool ignores) {
    m_ignoresParents = ignores;
    ++Graphic::s_changes;
    // Groups further up may now start or stop counting for the widgets below, so their state is
    // worked out anew.
    RefreshWidgets();
}

void CanvasGroup::SetHidden(bool isHidden) {
    if (isHidden == m_isHidden) return;
    m_isHidden = isHidden;
    ++Graphic::s_changes;
}

void CanvasGroup::RefreshWidgets() const {
    for (Selectable* widget : Object()->InChildren<Selectable>())
        widget->RefreshState();
}

bool CanvasGroup::AllowInteraction(const SceneObject* object) {
    for (; object; object = object->Parent()) {
        const CanvasGroup* const group = detail::FindWidget<CanvasGroup>(object, detail::WIDGET_GROUP);
        if (!group || !group->IsActiveAndEnabled()) continue;
        // Tested before the parents are ignored, so a group that is itself not interactable still
        // refuses. An interactable group that ignores its parents ends the climb with true, even
        // below one that refuses.
        if (!group->m_isInteractable) return false;
        if (group->m_ignoresParents) return true;
    }
    return true;
}

void CanvasGroup::OnEnabled() {
    ++detail::g_uiChanges.m_structure;
    // An interactable group refuses nothing, so its coming leaves the widgets' state alone.
    if (!m_isInteractable) RefreshWidgets();
}

void CanvasGroup::OnDisabled() {
    ++detail::g_uiChanges.m_structure;
    // The widgets are left alone when the group goes because it is being destroyed.
    if (!m_isInteractable && !IsDestroyed()) RefreshWidgets();
}

void CanvasGroup::Describe(Description& d) {
    d.Field("alpha", m_alpha).Field("interactable", m_isInteractable).Field("blocksTouches", m_blocksTouches);
    d.Field("ignoreParents", m_ignoresParents).Field("hidden", m_isHidden);
}

}  // namespace platform
