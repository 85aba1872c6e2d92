#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "framework/PlatformNames.h"

namespace VelmorGames {

class IPanelView;
class UIScreenViewModel;

// Who keeps the screens' views in order: the view manager.
class IPanelContainer {
public:
    virtual ~IPanelContainer() = default;
    // Of the screen on top; the next one goes above it.
    virtual int TopDepth() const = 0;
    virtual void AdjustDepth(IPanelView* panel, int order) = 0;
    virtual void OnPanelHidden(IPanelView* panel) = 0;
};

// A screen's view as its controller and the view manager drive it.
class IPanelView {
public:
    using Callback = std::function<void()>;

    virtual ~IPanelView() = default;
    virtual void Show(Callback callback, bool instantAction) = 0;
    virtual void Hide(Callback callback, bool instantAction) = 0;
    virtual void ClearData() = 0;
    // Adds to the drawing order of everything in the view; the negative value takes it out again.
    virtual void ChangeSortingLayer(int order) = 0;
    virtual void OnGetToForeground() = 0;
    virtual void OnGetToBackground() = 0;
    virtual void ResetParent(SceneObject* parent) = 0;
    virtual std::string_view ViewModelType() const = 0;
    // The model is bound when it is set.
    virtual std::shared_ptr<UIScreenViewModel> ModelObject() const = 0;
    virtual void SetModelObject(std::shared_ptr<UIScreenViewModel> model) = 0;
    // Hidden, so that the next Show begins from there.
    virtual void PreparePanel() = 0;
    virtual SceneObject* PanelObject() const = 0;
    // The view's class, by which it is registered and pooled.
    virtual std::string_view PanelName() const = 0;

    IPanelContainer* Container = nullptr;
};

}  // namespace VelmorGames
