#pragma once

#include <memory>
#include <span>
#include <vector>

#include "platform/motion/Tween.h"
#include "platform/object/UiRect.h"
#include "platform/template/FieldType.h"

namespace platform {

class Camera;
class CanvasPicture;
class Graphic;

// Overlay canvases lie above everything, camera canvases among them by the same order. Layout, size and
// touches are the same in both.
enum class CanvasMode { Overlay, Camera };
std::span<const EnumName<CanvasMode>> EnumNames(CanvasMode);

// What the screens are drawn on. The topmost one of a tree fills the screen. One below another only counts
// for itself with `OwnSorting`; else it is part of that.
class Canvas : public Component {
public:
    Canvas();
    ~Canvas() override;

    // Higher ones are drawn later and touched first; so are higher layers, before any order counts.
    int Order() const { return m_order; }
    void SetOrder(int order);
    int SortingLayer() const { return m_sortingLayer; }
    void SetSortingLayer(int layer);
    bool OwnSorting() const { return m_hasOwnSorting; }
    void SetOwnSorting(bool isOn);

    bool TakesTouches() const { return m_takesTouches; }
    void SetTakesTouches(bool takes) { m_takesTouches = takes; }

    CanvasMode Mode() const { return m_mode; }
    platform::Camera* GetCamera() const;

    // The topmost canvas above, itself when there is none.
    Canvas* Root() const;
    bool IsRoot() const { return Root() == this; }
    // Screen pixels for each of its units.
    float ScaleFactor() const;

    // Active ones that draw by themselves, lowest first. Copy it before calling anybody.
    static const std::vector<Canvas*>& InDrawingOrder();
    CanvasPicture& Picture() { return *m_picture; }

    void Describe(Description& d) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    int m_order = 0, m_sortingLayer = 0;
    bool m_hasOwnSorting = false, m_takesTouches = true;
    CanvasMode m_mode = CanvasMode::Overlay;
    Ref<platform::Camera> m_camera;
    std::unique_ptr<CanvasPicture> m_picture;
};

// Keeps a root canvas at the size for which the screens were laid out, on every screen.
class CanvasScaler : public Component {
public:
    // 0 keeps the width, 1 the height; between, a mixture.
    float Match() const { return m_match; }
    void SetMatch(float match);
    // Keeps width or height, so that the whole reference size can always be seen.
    void SetFits(bool fits);

    float ScaleFor(Int2 screen) const;

    void Describe(Description& d) override;
    void OnEnabled() override;

private:
    Vec2 m_reference{1080, 1920};
    float m_match = 0;
    bool m_fits = false;
};

// Acts on everything below its object.
class CanvasGroup : public Component, public IFading {
public:
    float Alpha() const override { return m_alpha; }
    void SetAlpha(float alpha) override;
    // False: the widgets below look disabled and answer to nothing.
    bool Interactable() const { return m_isInteractable; }
    void SetInteractable(bool isInteractable);
    // False: touches go through to what lies below.
    bool BlocksTouches() const { return m_blocksTouches; }
    void SetBlocksTouches(bool blocks);
    // The groups above don't count here.
    bool IgnoreParents() const { return m_ignoresParents; }
    void SetIgnoreParents(bool ignores);
    // Active and laid out, but neither drawn nor touched.
    bool IsHidden() const { return m_isHidden; }
    void SetHidden(bool isHidden);

    // All groups from the object upwards.
    static bool AllowInteraction(const SceneObject* object);

    void Describe(Description& d) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void RefreshWidgets() const;

    float m_alpha = 1;
    bool m_isInteractable = true, m_blocksTouches = true, m_ignoresParents = false, m_isHidden = false;
};

}  // namespace platform
