#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/mvvm/ViewBase.h"
#include "framework/services/DebugLogger.h"
#include "platform/template/Description.h"
#include "ui/core/IPanelView.h"
#include "ui/core/UIScreenViewModel.h"
#include "ui/core/ViewAnimation.h"

namespace platform {
class Button;
class Canvas;
class CanvasGroup;
}  // namespace platform

namespace VelmorGames {

// What all screen views do, whatever their view model. See UIScreenView.
class AnyScreenView : public AnyView, public IPanelView {
public:
    using Callback = std::function<void()>;

    // --- IPanelView
    void Show(Callback callback, bool instantAction) override;
    void Hide(Callback callback, bool instantAction) override;
    void ClearData() override {}
    void ChangeSortingLayer(int order) override;
    // By how much the last ChangeSortingLayer has lifted the screen, and what was loaded into it since:
    // without this call that would lie beneath the screen. Once for each object.
    int AddOrderLayer() const { return addOrderLayer; }
    void AddOrderLayerTo(SceneObject* loaded);
    void OnGetToForeground() override;
    void OnGetToBackground() override;
    void ResetParent(SceneObject* parent) override;
    std::shared_ptr<UIScreenViewModel> ModelObject() const override;
    void SetModelObject(std::shared_ptr<UIScreenViewModel> model) override;
    void PreparePanel() override { Prepare(); }
    SceneObject* PanelObject() const override { return Object(); }
    std::string_view PanelName() const override { return ClassName(); }

    // The return button was pressed.
    virtual void OnReturnClicked();
    void ShowHelp(int type);
    // Also at once when the view model is marked as dirty. Overrides call the base.
    void Refresh() override;

    void OnCreated() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void PlayShowAnimation(Callback callback, bool instantAction) override;
    void PlayHideAnimation(Callback callback, bool instantAction) override;
    void DoPrepare() override;
    void DoArrange() override;
    void OnHidden() override;

    DebugLogger m_logger{"UIScreenView"};   // named after the view
    Link<platform::Button> m_closeBtn;      // optional
    std::string m_sortingLayerName = "UI";  // see SortingLayers.h
    int addOrderLayer = 0;
    ViewAnimation m_animation;

private:
    UIScreenViewModel* ScreenModel() const;
    void SetStatus(ScreenState state);
    void ChooseSlide(bool isShowing);

    Ref<platform::Canvas> m_canvas;  // every screen has one, for its place in the drawing order
    Ref<platform::CanvasGroup> m_canvasGroup;
    std::vector<Ref<SceneObject>> m_lifted;
};

// Base of every screen's view:
//
//     class UIShopView : public UIScreenView<UIShopViewModel> {
//         VELMOR_CLASS(UIShopView);
//         void Describe(Description& d) override;          // call the base first, here and below
//     protected:
//         void Bind() override;                            // subscribe to *Model() with Bindings()
//         void DoArrange() override;                       // fully shown
template <class T>
class UIScreenView : public ViewBase<T, AnyScreenView> {
public:
    std::string_view ViewModelType() const override { return TypeName<T>(); }
};

}  // namespace VelmorGames
