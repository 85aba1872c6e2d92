#pragma once

#include <cstdint>
#include <vector>

#include "platform/math/Affine2.h"
#include "platform/math/Colour.h"
#include "platform/math/Vec.h"
#include "platform/render/UiDrawList.h"

namespace platform {

class Canvas;
class Component;
class Graphic;
class ParticleSystem;
class SceneObject;
class UiPainter;

// Everything on one canvas in drawing order, for its picture and for touches. What did not change is copied
// from the picture before.
class CanvasPicture {
public:
    explicit CanvasPicture(Canvas& canvas) : m_canvas(canvas), m_id(++s_lastId) {}

    // The present picture. The same list, unchanged, as long as nothing changed.
    const UiDrawList& Record();
    // Adds what takes touches at that point of the screen, topmost first.
    void Hit(Vec2 point, std::vector<SceneObject*>& hits);
    // The same for the topmost alone; null without one.
    SceneObject* TopmostAt(Vec2 point);

private:
    // What the masks and groups above an object make of it. The first one is the canvas's own.
    struct Look {
        Rect clip;
        float alpha = 1;
        bool isHidden = false;
        Affine2 sway;  // of widgets that give way to a finger
        bool operator==(const Look&) const = default;
    };
    struct Surroundings {
        uint32_t outer;
        const Component* cause;  // a mask, group, canvas or widget
        uint8_t kind;
        // Worked out anew with each picture and touch.
        Look look{};
        bool takesTouches = true;
    };
    struct Item {
        Graphic* graphic;
        const ParticleSystem* sparks;  // in place of a graphic
        SceneObject* object;
        uint32_t surroundings;
        // As it was painted last.
        uint32_t paintedIn = 0;  // of m_paintedLooks
        uint32_t moveCount = 0;
        uint32_t firstRecord = 0, endRecord = 0;
    };

    void ReadStructure();
    void Walk(SceneObject* object, uint32_t surroundings);
    uint32_t Surround(const SceneObject* object, uint32_t surroundings, uint8_t kinds);
    void ReadSurroundings();
    bool IsChanged(const Item& item) const;
    void Paint(UiPainter& paint, const Item& item) const;
    bool CompareWithBefore();
    void Rebuild(bool isAllNew);
    template <class F>
    void VisitHits(Vec2 point, F&& isEnough);
    SceneObject* SmallWidgetAt(Vec2 point, size_t above, const SceneObject* taker) const;

    static inline uint32_t s_lastId = 0;
    Canvas& m_canvas;
    uint32_t m_id;
    std::vector<Item> m_items, m_itemsBefore;
    std::vector<Surroundings> m_surroundings;
    std::vector<Look> m_paintedLooks;
    UiDrawList m_list, m_listBefore;
    uint64_t m_structure = 0;  // as counted when last read; likewise the others
    uint64_t m_moves = 0, m_changes = 0;
    int64_t m_frame = -1;  // of the present picture
    bool m_hasNewStructure = true, m_hasSparks = false, m_hasMoved = true;
};

}  // namespace platform
