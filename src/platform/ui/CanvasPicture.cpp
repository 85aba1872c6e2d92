/*
 * Turns the widgets under one canvas into a list of draw records and finds which of them lie under
 * a point. A walk of the object tree yields items in drawing order and a chain of surroundings:
 * the masks, groups, canvases and swaying widgets around them. Their looks are worked out from the
 * outside in. A picture then copies the records of items that stayed the same and paints the rest,
 * while touches run through the same items backwards. The structure has to be read before the
 * surroundings, and both before anything is compared or hit.
 */
#include "platform/ui/CanvasPicture.h"

#include <algorithm>

#include "platform/app/Application.h"
#include "platform/graphics/Material.h"
#include "platform/graphics/Particles.h"
#include "platform/input/Pointer.h"
#include "platform/motion/Effects.h"
#include "platform/object/Runtime.h"
#include "platform/object/UiChanges.h"
#include "platform/render/UiPainter.h"
#include "platform/time/Time.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Graphic.h"
#include "platform/ui/Layout.h"
#include "platform/ui/Mask.h"
#include "platform/ui/Selectable.h"
#include "platform/ui/WidgetKinds.h"

namespace platform {

using namespace detail;

// Sorts a component by dynamic_cast and stores the answer with its type, so it stands for other
// components of that type too. WIDGET_MET is set from the start, which keeps the result from being
// zero for a type that is none of these. The static_casts to Graphic, Selectable and the others
// further down rely on these bits.
uint8_t detail::LearnWidgetKinds(const Component& component) {
    uint8_t kinds = WIDGET_MET;
    if (dynamic_cast<const Graphic*>(&component)) kinds |= WIDGET_GRAPHIC;
    if (dynamic_cast<const Mask*>(&component)) kinds |= WIDGET_MASK;
    if (dynamic_cast<const CanvasGroup*>(&component)) kinds |= WIDGET_GROUP;
    if (dynamic_cast<const Canvas*>(&component)) kinds |= WIDGET_CANVAS;
    if (dynamic_cast<const ParticleSystem*>(&component)) kinds |= WIDGET_SPARKS;
    if (dynamic_cast<const LayoutGroup*>(&component)) kinds |= WIDGET_LAYOUT;
    if (dynamic_cast<const Selectable*>(&component)) kinds |= WIDGET_TOUCHED;
    component.Type().m_uiKinds = kinds;
    return kinds;
}

namespace {

// WIDGET_MET is left out, so Surround doesn't pick it up and the bit is free to mark the ON_FACE
// entries that Walk adds by itself.
constexpr uint8_t SURROUNDING = WIDGET_MASK | WIDGET_GROUP | WIDGET_CANVAS | WIDGET_TOUCHED;
// What stands on a widget moves with its face.
constexpr uint8_t ON_FACE = WIDGET_MET;

constexpr float LEAST_TOUCH = 96;  // of the canvas's units, whatever the drawing

// Keeps x and y of the object's axes and origin and drops the depth.
Affine2 ToScreen(const SceneObject* object) {
    const Affine& world = object->World();
    return {world.m_x.Xy(), world.m_y.Xy(), world.m_origin.Xy()};
}

// Rectangles that don't meet give a size of 0 instead of a negative one: spans 0 to 100 and 150 to
// 200 give x 150 and width 0. Rebuild paints nothing under such a clip.
Rect Overlap(const Rect& a, const Rect& b) {
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(0.0f, std::min(a.XMax(), b.XMax()) - x),
            std::max(0.0f, std::min(a.YMax(), b.YMax()) - y)};
}

}  // namespace

// --- What stands on the canvas

uint32_t CanvasPicture::Surround(const SceneObject* object, uint32_t surroundings, uint8_t kinds) {
    // Chains an entry for each fitting component to the one before and returns the index of the
    // innermost. With nothing to add the given index comes back, so objects share the entry of
    // their parent.
    for (const Component* component : object->Components()) {
        const uint8_t kind = WidgetKindsOf(*component) & kinds;
        // The canvas itself is entry 0 already. ReadSurroundings measures a mask by its object's
        // rectangle, so an object without one is passed over.
        if (!kind || !object->Rect() || component == &m_canvas || !component->IsActiveAndEnabled()) continue;
        // Asked while the structure is read, so a widget that begins to sway gets its entry with
        // the next reading.
        if (kind & WIDGET_TOUCHED && !static_cast<const Selectable*>(component)->IsSwaying()) continue;
        m_surroundings.push_back({surroundings, component, kind});
        surroundings = static_cast<uint32_t>(m_surroundings.size()) - 1;
    }
    return surroundings;
}

// Parents come before their children, so children are drawn over them. The index is passed by
// value: what one branch adds doesn't reach its siblings.
void CanvasPicture::Walk(SceneObject* object, uint32_t surroundings) {
    if (!object->IsActive()) return;
    uint8_t kinds = 0;
    for (const Component* component : object->Components())
        kinds |= WidgetKindsOf(*component);
    if (kinds & WIDGET_CANVAS && object != m_canvas.Object()) {
        const Canvas* const canvas = FindWidget<Canvas>(object, WIDGET_CANVAS);
        // A nested canvas with its own sorting is left out with everything below it. One without
        // becomes an entry in the surroundings and its widgets join this picture.
        if (canvas->OwnSorting() && canvas->IsActiveAndEnabled()) return;
    }
    if (kinds & SURROUNDING) surroundings = Surround(object, surroundings, SURROUNDING & ~WIDGET_MASK);
    if (kinds & (WIDGET_GRAPHIC | WIDGET_SPARKS) && object->Rect()) {
        for (Component* component : object->Components()) {
            const uint8_t kind = WidgetKindsOf(*component);
            if (!(kind & (WIDGET_GRAPHIC | WIDGET_SPARKS)) || !component->IsActiveAndEnabled()) continue;
            if (kind & WIDGET_GRAPHIC) {
                m_items.push_back({static_cast<Graphic*>(component), nullptr, object, surroundings});
            } else {
                m_items.push_back(
                    {nullptr, static_cast<const ParticleSystem*>(component), object, surroundings});
                m_hasSparks = true;
            }
        }
    }
    // The picture on the mask's own object isn't cut.
    if (kinds & WIDGET_MASK) surroundings = Surround(object, surroundings, WIDGET_MASK);
    // Children of a swaying widget get one more entry for its face, while graphics on the widget
    // itself keep the plain sway. Only the innermost entry is looked at, so the widget must have
    // been the last one added for this object.
    const Surroundings& around = m_surroundings[surroundings];
    if (around.kind == WIDGET_TOUCHED && around.cause->Object() == object) {
        // This may move the vector's storage, so `around` must not be read after it.
        m_surroundings.push_back({surroundings, around.cause, ON_FACE});
        surroundings = static_cast<uint32_t>(m_surroundings.size()) - 1;
    }
    for (SceneObject* child : object->Children())
        Walk(child, surroundings);
}

void CanvasPicture::ReadStructure() {
    if (m_structure == g_uiChanges.m_structure) return;
    m_structure = g_uiChanges.m_structure;
    // Only the items of a finished picture are worth keeping.
    if (!m_hasNewStructure) m_items.swap(m_itemsBefore);
    // Stays set until CompareWithBefore has matched the new items. Touches that read the structure
    // again in between thus leave m_itemsBefore alone.
    m_hasNewStructure = true;
    m_items.clear();
    m_hasSparks = false;
    m_surroundings.clear();
    // Entry 0 has no real outer one; ReadSurroundings starts it from the whole screen.
    m_surroundings.push_back({0, &m_canvas, WIDGET_CANVAS});
    // A canvas that sorts itself still obeys the groups and masks above it.
    std::vector<const SceneObject*> above;
    // Gathered from the nearest parent upwards and then taken in reverse, because an entry must
    // come after the one it refers to.
    for (const SceneObject* o = m_canvas.Object()->Parent(); o; o = o->Parent())
        above.push_back(o);
    uint32_t surroundings = 0;
    for (auto object = above.rbegin(); object != above.rend(); ++object)
        surroundings = Surround(*object, surroundings, SURROUNDING);
    Walk(m_canvas.Object(), surroundings);
}

void CanvasPicture::ReadSurroundings() {
    const Int2 screen = Application::ScreenSize();
    const Rect whole{0, 0, static_cast<float>(screen.x), static_cast<float>(screen.y)};
    // An outer entry has a lower index than what it surrounds, so one pass forwards finds it
    // finished.
    for (size_t i = 0; i < m_surroundings.size(); ++i) {
        Surroundings& s = m_surroundings[i];
        if (i > 0) {
            s.look = m_surroundings[s.outer].look;
            s.takesTouches = m_surroundings[s.outer].takesTouches;
        } else {
            s.look = {};
            s.look.clip = whole;
            s.takesTouches = true;
        }
        if (s.kind & WIDGET_MASK) {
            s.look.clip = Overlap(s.look.clip, s.cause->Object()->Rect()->ScreenRect());
        }
        if (s.kind & WIDGET_CANVAS) {
            s.takesTouches = s.takesTouches && static_cast<const Canvas*>(s.cause)->TakesTouches();
        }
        if (s.kind & WIDGET_GROUP) {
            const auto* const group = static_cast<const CanvasGroup*>(s.cause);
            // Alphas multiply inwards: 0.5 inside 0.5 gives 0.25, while a group that ignores its
            // parents starts from 1 and gives 0.5. It escapes their refusal of touches in the same
            // way, but not their clip or their being hidden.
            s.look.alpha = (group->IgnoreParents() ? 1 : s.look.alpha) * Clamp01(group->Alpha());
            s.takesTouches = (group->IgnoreParents() || s.takesTouches) && group->BlocksTouches();
            s.look.isHidden = s.look.isHidden || group->IsHidden();
        }
        if (s.kind & WIDGET_TOUCHED) {
            s.look.sway = s.look.sway * static_cast<const Selectable*>(s.cause)->SwayOnScreen();
        }
        if (s.kind & ON_FACE) {
            s.look.sway = s.look.sway * static_cast<const Selectable*>(s.cause)->FaceOnScreen();
        }
    }
}

// --- Picture

bool CanvasPicture::IsChanged(const Item& item) const {
    // Particles count as changed while they run and, once stopped, for as long as the picture
    // still holds records of them.
    if (item.sparks) return !item.sparks->IsStopped() || item.endRecord > item.firstRecord;
    // m_isPainted has to be tested first, since a graphic new to this picture has no paintedIn
    // worth looking up. m_hasMoved spares asking the objects for their counts when nothing has
    // moved.
    return !item.graphic->m_isPainted || (m_hasMoved && item.moveCount != item.object->MoveCount()) ||
           !(m_paintedLooks[item.paintedIn] == m_surroundings[item.surroundings].look);
}

void CanvasPicture::Paint(UiPainter& paint, const Item& item) const {
    paint.SetTransform(m_surroundings[item.surroundings].look.sway * ToScreen(item.object));
    if (item.sparks) return PaintParticles(paint, *item.sparks);
    const Graphic& graphic = *item.graphic;
    const bool isGrey = graphic.m_shade == Graphic::Shade::Grey;
    // Set anew for each graphic, because a Paint such as Image's may switch grey on and leave it
    // on.
    paint.SetGrey(isGrey ? 1 : 0);
    Colour tint;
    if (isGrey) tint = {0.8f, 0.8f, 0.8f, 0.75f};
    if (graphic.m_shade == Graphic::Shade::Dark) tint = {0.78f, 0.78f, 0.78f, 1};
    // Shade and material multiply into one tint: a dark 0.78 with a `_Color` of 0.5 gives 0.39. A
    // property that the material lacks changes nothing.
    if (const Material* const material = graphic.GetMaterial().get()) {
        const Colour colour = material->Has("_Color") ? material->GetColour("_Color") : Colour{};
        const float alpha = material->Has("_Alpha") ? material->Float("_Alpha") : 1;
        tint = {tint.r * colour.r, tint.g * colour.g, tint.b * colour.b, tint.a * colour.a * alpha};
    }
    const bool isTinted = !(tint == Colour{});
    if (isTinted) paint.PushTint(tint);
    Runtime::Get().CallHook(item.graphic, "Paint",
                            [&] { graphic.Paint(paint, item.object->Rect()->LocalRect()); });
    if (isTinted) paint.PopTint();
}

// Finds each item's records in the picture before. True when nothing has changed at all.
bool CanvasPicture::CompareWithBefore() {
    const std::vector<Item>& before = m_itemsBefore;
    // Items gone from the end leave the others at their old numbers, so the sizes are compared
    // too: with the third of three removed, the first two still match.
    bool isSame = !m_hasNewStructure || m_items.size() == before.size();
    for (size_t i = 0; i < m_items.size(); ++i) {
        Item& item = m_items[i];
        if (m_hasNewStructure && item.graphic) {
            const uint32_t old = item.graphic->m_item;
            // m_item is a number in whichever picture painted the graphic last, so it means
            // something here only if that was this one. Range and pointer are checked before the
            // old item is trusted.
            if (item.graphic->m_picture == m_id && old < before.size() &&
                before[old].graphic == item.graphic) {
                // The old item brings its records, move count and paintedIn, which still refers to
                // m_paintedLooks. The surroundings must stay those of the new walk.
                const uint32_t surroundings = item.surroundings;
                item = before[old];
                item.surroundings = surroundings;
            } else {
                item.graphic->m_isPainted = false;
            }
            isSame = isSame && old == i;
        }
        // Particles aren't matched with their old item, so after a new structure their presence
        // alone calls for a rebuild.
        isSame = isSame && !(item.sparks && m_hasNewStructure) && !IsChanged(item);
        // With a new structure the loop has to reach the end, since later items still need their
        // old records.
        if (!isSame && !m_hasNewStructure) break;
    }
    m_hasNewStructure = false;
    return isSame;
}

void CanvasPicture::Rebuild(bool isAllNew) {
    std::swap(m_list, m_listBefore);
    m_list.Clear();
    UiPainter paint(m_list);
    uint32_t entered = UINT32_MAX;
    // Clip and alpha stay in force for neighbours with the same surroundings. The transform is
    // reset before the clip is pushed because the clip is in screen units; Paint sets the item's
    // own afterwards.
    const auto enter = [&](uint32_t surroundings) {
        if (entered == surroundings) return;
        if (entered != UINT32_MAX) {
            paint.PopAlpha();
            paint.PopClip();
        }
        entered = surroundings;
        paint.SetTransform({});
        paint.PushClip(m_surroundings[surroundings].look.clip);
        paint.PushAlpha(m_surroundings[surroundings].look.alpha);
    };
    // Neighbours that did not change are copied together.
    size_t copyFrom = 0, copyEnd = 0;
    const auto copy = [&] {
        m_list.Append(m_listBefore, copyFrom, copyEnd);
        copyFrom = copyEnd = 0;
    };
    for (size_t i = 0; i < m_items.size(); ++i) {
        Item& item = m_items[i];
        // Counts the run still waiting to be copied: 10 records in the list and a waiting run from
        // 4 to 7 give 13. An unchanged item with the old records 7 to 9 then extends the run to 9
        // and ends at 15.
        const auto begin = static_cast<uint32_t>(m_list.Count() + copyEnd - copyFrom);
        if (!isAllNew && !IsChanged(item)) {
            // Old records that don't follow directly on the run end it.
            if (item.firstRecord != copyEnd) copy();
            if (copyFrom == copyEnd) copyFrom = item.firstRecord;
            copyEnd = item.endRecord;
            // Needs the old firstRecord, which is overwritten below.
            item.endRecord = begin + item.endRecord - item.firstRecord;
        } else {
            // The waiting run belongs beneath this item, so it must be in the list before anything
            // is painted.
            copy();
            const Look& look = m_surroundings[item.surroundings].look;
            // An item that can't be seen gets an empty range and still counts as painted. A change
            // of its look brings it back through IsChanged.
            if (!look.isHidden && look.alpha > 0 && look.clip.width > 0 && look.clip.height > 0) {
                enter(item.surroundings);
                Paint(paint, item);
            }
            item.object->World();  // from now on a move counts anew
            item.moveCount = item.object->MoveCount();
            item.endRecord = static_cast<uint32_t>(m_list.Count());
            if (item.graphic) item.graphic->m_isPainted = true;
        }
        item.firstRecord = begin;
        item.paintedIn = item.surroundings;
        if (item.graphic) {
            item.graphic->m_picture = m_id;
            item.graphic->m_item = static_cast<uint32_t>(i);
        }
    }
    copy();
    // Replaced after the loop, because IsChanged compares with the looks of the picture before.
    m_paintedLooks.clear();
    for (const Surroundings& s : m_surroundings)
        m_paintedLooks.push_back(s.look);
}

const UiDrawList& CanvasPicture::Record() {
    const bool isStale = m_list.IsStale();
    // Sparks fly from frame to frame, and a frame may ask twice.
    const bool areSparksStill = !m_hasSparks || m_frame == Time::Frame();
    if (!isStale && areSparksStill && !m_hasNewStructure && m_structure == g_uiChanges.m_structure &&
        m_moves == g_uiChanges.m_moves && m_changes == Graphic::s_changes) {
        return m_list;
    }
    ReadStructure();
    ReadSurroundings();
    // Must be taken before m_moves is brought up to date below; IsChanged relies on it.
    m_hasMoved = m_moves != g_uiChanges.m_moves;
    // Letters and icons may lose their place while others come in; a second time all of them are there.
    constexpr int MOST_TRIES = 3;
    // The comparison stands first so that it runs for a stale list too: it links new items to
    // their old ones and clears m_hasNewStructure.
    if (!CompareWithBefore() || isStale) Rebuild(isStale);
    // The rebuild above is the first try, so at most two follow.
    for (int i = 1; m_list.IsStale() && i < MOST_TRIES; ++i)
        Rebuild(true);
    m_moves = g_uiChanges.m_moves;
    m_changes = Graphic::s_changes;
    m_frame = Time::Frame();
    return m_list;
}

// --- Touches

template <class F>
void CanvasPicture::VisitHits(Vec2 point, F&& isEnough) {
    // Passes the numbers of the items under the point to isEnough, last drawn first, until it
    // returns true. Structure and looks are read here as well, since a touch may come between two
    // pictures.
    ReadStructure();
    ReadSurroundings();
    for (size_t i = m_items.size(); i-- > 0;) {
        const Item& item = m_items[i];
        const Surroundings& s = m_surroundings[item.surroundings];
        if (!item.graphic || !item.graphic->TakesTouches() || !s.takesTouches || s.look.isHidden) continue;
        if (!s.look.clip.Contains(point) || !item.graphic->IsActiveAndEnabled()) continue;
        // The point is taken into the object's own units, so a turned rectangle is hit exactly.
        // Sway is left out: a widget keeps its touch area while it gives way.
        const Affine2 toScreen = ToScreen(item.object);
        // A map squeezed flat, as by a scale of 0, has no inverse.
        if (toScreen.Determinant() == 0) continue;
        if (!item.object->Rect()->LocalRect().Contains(toScreen.Inverse().Apply(point))) continue;
        if (isEnough(i)) return;
    }
}

void CanvasPicture::Hit(Vec2 point, std::vector<SceneObject*>& hits) {
    VisitHits(point, [&](size_t i) {
        // Walk puts the graphics of one object next to each other, so a look at the last hit keeps
        // the object from being added twice.
        if (hits.empty() || hits.back() != m_items[i].object) hits.push_back(m_items[i].object);
        return false;
    });
}

SceneObject* CanvasPicture::TopmostAt(Vec2 point) {
    SceneObject* topmost = nullptr;
    // One past the topmost item. Without a hit it stays 0 and the search for small widgets takes
    // in the whole canvas.
    size_t above = 0;
    VisitHits(point, [&](size_t i) {
        topmost = m_items[i].object;
        above = i + 1;
        return true;
    });
    SceneObject* const small = SmallWidgetAt(point, above, NearestHandler(topmost, PointerKind::Click));
    return small ? small : topmost;
}

// Fingers are wide: what falls just beside a small widget is meant for it, unless `taker`, another one that
// it doesn't stand on, is there. The nearest of those drawn from `above` on, or null.
SceneObject* CanvasPicture::SmallWidgetAt(Vec2 point, size_t above, const SceneObject* taker) const {
    const float widest = LEAST_TOUCH * m_canvas.ScaleFactor();
    SceneObject* nearest = nullptr;
    float least = widest;
    for (size_t i = above; i < m_items.size(); ++i) {
        const Item& item = m_items[i];
        const Surroundings& s = m_surroundings[item.surroundings];
        if (!item.graphic || !(WidgetKindsOf(*item.graphic) & WIDGET_TOUCHED)) continue;
        if (!item.graphic->TakesTouches() || !s.takesTouches || s.look.isHidden) continue;
        if (!s.look.clip.Contains(point) || !item.graphic->IsActiveAndEnabled()) continue;
        const Rect rect = item.object->Rect()->ScreenRect();
        if (rect.width <= 0 || rect.height <= 0) continue;
        // Distances beyond the nearer side, negative when the point lies within the rectangle's
        // span.
        const float besideX = std::max(rect.x - point.x, point.x - rect.XMax());
        const float besideY = std::max(rect.y - point.y, point.y - rect.YMax());
        const float beside = std::max(besideX, besideY);
        // Widgets are widened to `widest` about their middle: at a scale of 1, one 40 wide reaches
        // (96 - 40) / 2 = 28 beyond either side. One wider than that gains nothing in this
        // direction, but may still gain in the other.
        if (besideX > (widest - rect.width) / 2 && besideX > 0) continue;
        if (besideY > (widest - rect.height) / 2 && besideY > 0) continue;
        // On a tie the one drawn first stays.
        if (beside >= least || (taker && !item.object->IsUnder(taker))) continue;
        least = beside;
        nearest = item.object;
    }
    return nearest;
}

}  // namespace platform
