#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "framework/kernel/GameComponent.h"
#include "framework/mvvm/ViewModel.h"

namespace VelmorGames {

class IScene;
class IViewBase;

// Binds its part of a view together with the view.
class IBindingProvider {
public:
    virtual ~IBindingProvider() = default;
    virtual void Bind(IViewBase& view) = 0;
    virtual void Unbind(IViewBase& view) = 0;  // never called by the framework
};

class IViewBase {
public:
    virtual ~IViewBase() = default;
    virtual const std::string& Identifier() const = 0;
    virtual void SetIdentifier(std::string identifier) = 0;
    virtual bool IsBound() const = 0;
    virtual const std::shared_ptr<ViewModel>& ViewModelObject() const = 0;
    virtual void SetViewModelObject(std::shared_ptr<ViewModel> viewModel) = 0;
    virtual std::vector<Ref<IBindingProvider>>& BindingProviders() = 0;
    virtual void Prepare() = 0;
    // Set once the view has come on screen.
    virtual bool IsDoArrange() const = 0;
    virtual void SetIsDoArrange(bool isDoArrange) = 0;
    virtual SceneObject* ViewObject() const = 0;
};

// What all views do, whatever their view model: prepared (inactive), bound, shown, hidden, and so on
// any number of times; destroyed, it disposes its view model.
class AnyView : public GameComponent, public IViewBase {
public:
    using Callback = std::function<void()>;

    const std::string& Identifier() const override { return m_identifier; }
    void SetIdentifier(std::string identifier) override { m_identifier = std::move(identifier); }
    bool IsBound() const override { return m_bound; }
    void SetIsBound(bool isBound) { m_bound = isBound; }
    const std::shared_ptr<ViewModel>& ViewModelObject() const override { return m_viewModelObject; }
    // Binds it. A view that was bound before gets its Unbind hook first; null only unbinds.
    void SetViewModelObject(std::shared_ptr<ViewModel> viewModel) override;
    std::vector<Ref<IBindingProvider>>& BindingProviders() override { return m_bindingProviders; }
    bool IsDoArrange() const override { return m_isDoArrange; }
    void SetIsDoArrange(bool isDoArrange) override { m_isDoArrange = isDoArrange; }
    SceneObject* ViewObject() const override { return Object(); }

    int ViewId() const { return Object()->Id(); }
    const std::string& ViewModelId() const { return m_viewModelId; }
    virtual void SetIdentifierSilently(const std::string& id) { m_viewModelId = id; }

    void Prepare() override { DoPrepare(); }
    // For one frame the view is active but far away, so that it is laid out before it is seen. Then it
    // is moved to its place and animated; `callback` comes after DoArrange.
    void Show(Callback callback = nullptr, bool instantAction = false);
    // `callback` comes before OnHidden.
    void Hide(Callback callback = nullptr, bool instantAction = false);

    // Draws what the view shows. Called by itself, see RefreshOn.
    virtual void Refresh() {}
    // Refresh runs once, before this frame is laid out, however often this is called. A view that can't be
    // seen is drawn when it can.
    void MarkStale() { m_isStale = true; }

    // Overrides call the base.
    void OnLateUpdate() override;
    void OnDestroyed() override;

protected:
    // Where a view puts what it subscribes to on its model: ends with the model's Unbind, with the view, and
    // when the view gets another model. Throws while nothing is bound.
    platform::Disposer& Bindings();
    // In Bind: the view is drawn at the end of its binding, and again after each change of these properties
    // and collections, and after each of these signals.
    //     RefreshOn(model.TabProperty, model.Goods, Me::Instance()->PlayerInfo->OnGoldChanged);
    template <class... Sources>
    void RefreshOn(const Sources&... sources) {
        MarkStale();
        (RefreshOnChange(sources), ...);
    }

    // Subscribe to the model here, and call the base first.
    virtual void Bind() {}
    virtual void Unbind() {}
    virtual void PreBind() {}
    virtual void AfterBind() {}

    // Views with animations override these and call back when the animation ends.
    virtual void PlayShowAnimation(Callback callback, bool instantAction);
    virtual void PlayHideAnimation(Callback callback, bool instantAction);
    virtual void DoPrepare() { Object()->SetActive(false); }
    virtual void DoOffscreen();
    virtual void DoOnscreen();
    virtual void DoArrange() {}  // fully shown
    virtual void OnHidden();

    virtual void OnViewModelChanged() {}

private:
    template <class Source>
    void RefreshOnChange(const Source& source) {
        const auto mark = [this](const auto&...) { MarkStale(); };
        if constexpr (requires { source.SubscribeChanges(mark); }) {
            source.SubscribeChanges(mark).EndWith(Bindings());
        } else if constexpr (requires { source.Reset; }) {
            RefreshOn(source.Added, source.Removed, source.Replaced, source.Reset);
        } else {
            source.Subscribe(mark).EndWith(Bindings());
        }
    }
    void RefreshIfStale();
    void SetupBindings();

    std::vector<Ref<IBindingProvider>> m_bindingProviders;
    std::shared_ptr<ViewModel> m_viewModelObject;
    std::string m_viewModelId;
    std::string m_identifier;
    bool m_bound = false;
    bool m_isDoArrange = false;
    bool m_isStale = false;
};

// Base of every screen, popup and list cell that shows a T. `Base` is what a family of views has in common.
template <class T, class Base = AnyView>
class ViewBase : public Base {
public:
    using ViewModelType = T;

    // Null when nothing is bound; throws std::bad_cast when it is no T.
    T* Model() const {
        if (!m_model && this->ViewModelObject()) throw std::bad_cast();
        return m_model;
    }

protected:
    void OnViewModelChanged() override { m_model = dynamic_cast<T*>(this->ViewModelObject().get()); }

private:
    T* m_model = nullptr;
};

// For views that need no more than that: list cells and popup contents.
template <class T>
class SampleView : public ViewBase<T> {};

// A part of a view with code of its own. Bound when it is created under a bound view, else with the
// view, before the view's own hooks, each time.
class ViewComponent : public Component, public IBindingProvider {
public:
    IViewBase* View();  // the nearest above, or null
    void SetView(IViewBase* view) { m_view = view; }

    void Bind(IViewBase& /*view*/) override {}
    void Unbind(IViewBase& /*view*/) override {}
    // Overrides call this one.
    void OnCreated() override;

private:
    Ref<IViewBase> m_view;
};

// Published when views come and go. The framework itself publishes ViewDestroyedEvent only.
struct ViewEvent {
    bool IsInstantiated = false;
    IScene* Scene = nullptr;
    IViewBase* View = nullptr;
};
struct ViewCreatedEvent : ViewEvent {};
struct ViewDestroyedEvent : ViewEvent {};
struct ViewPerformedEvent : ViewEvent {};  // its show animation has ended
struct ViewSwitchEvent : ViewEvent {};
struct ViewForegroundEvent : ViewEvent {};
struct ViewBackgroundEvent : ViewEvent {};

// Asks for a view in a scene.
struct InstantiateViewCommand {
    std::string Identifier;
    std::shared_ptr<SceneObject> Template;
    IScene* Scene = nullptr;
};

}  // namespace VelmorGames
