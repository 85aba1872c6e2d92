#pragma once

#include <memory>
#include <string>

#include "framework/mvvm/ViewBase.h"
#include "framework/services/DebugLogger.h"
#include "ui/core/IPanelView.h"
#include "ui/core/UIScreenViewModel.h"

namespace platform {
class Button;
class CanvasGroup;
class ViewMotion;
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
    // Redraw, then call the base.
    virtual void Refresh();

    void OnCreated() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void PlayShowAnimation(Callback callback, bool instantAction) override;
    void PlayHideAnimation(Callback callback, bool instantAction) override;
    void DoPrepare() override;
    void DoOffscreen() override;
    void DoArrange() override;
    void OnHidden() override;
    virtual void OnShowBehaviorFinished();
    virtual void OnHideBehaviorFinished();

    DebugLogger m_logger{"UIScreenView"};
    Link<platform::Button> m_closeBtn;  // optional
    std::string m_sortingLayerName = "UI";
    int addOrderLayer = 0;  // the last ChangeSortingLayer

private:
    UIScreenViewModel* ScreenModel() const;

    Ref<platform::ViewMotion> m_view;
    Ref<platform::CanvasGroup> m_canvasGroup;
    Callback m_showCallback, m_hideCallback;
    Subscription m_showFinished, m_hideFinished;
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
