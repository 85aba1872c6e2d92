/*
 * Carries a view from binding through showing and hiding to its end. Its subscriptions lie in the
 * model, filed under the view's id, so a change of model ends them on the old one before the new
 * one is bound. Changes only mark the view as stale; drawing waits for the end of binding or the
 * next late update. Components created under an unbound view wait in its list and are bound with
 * it.
 */
#include "framework/mvvm/ViewBase.h"

#include <stdexcept>

#include "framework/mvvm/MVVMKernelExtensions.h"
#include "framework/mvvm/UIViewResolver.h"
#include "framework/util/Format.h"

namespace VelmorGames {
namespace {

// Where a view is laid out before it is seen.
constexpr float OFFSCREEN = 100'000;

// Relative, so the way back is the same step with the other sign: z 5 becomes 100005, then 5
// again.
void MoveAlongZ(SceneObject& object, float distance) {
    Vec3 position = object.LocalPosition();
    position.z += distance;
    object.SetLocalPosition(position);
}

}  // namespace

platform::Disposer& AnyView::Bindings() {
    if (!m_viewModelObject) throw std::logic_error("a view without view model has no bindings");
    return m_viewModelObject->Bindings(ViewId());
}

void AnyView::SetViewModelObject(std::shared_ptr<ViewModel> viewModel) {
    if (viewModel == m_viewModelObject) return;
    if (!viewModel || m_bound) Unbind();
    // Lists bind their cells again and again: what the last model still says is no longer meant for this
    // view.
    if (m_viewModelObject) m_viewModelObject->EndBindings(ViewId());
    m_viewModelObject = std::move(viewModel);
    // Must precede SetupBindings: ViewBase stores its typed pointer here, and the Bind hooks read
    // it through Model().
    OnViewModelChanged();
    if (!m_viewModelObject) return;
    SetIdentifierSilently(m_viewModelObject->Identifier());
    SetupBindings();
}

void AnyView::SetupBindings() {
    m_viewModelObject->BindInternal();
    ++m_viewModelObject->References;
    // Only those that are there now.
    const size_t count = m_bindingProviders.size();
    for (size_t i = 0; i < count && i < m_bindingProviders.size(); ++i) {
        // An index and a copied Ref, since a provider's Bind may lengthen the list and move its
        // storage. With three providers, a fourth added meanwhile isn't bound in this pass.
        const Ref<IBindingProvider> provider = m_bindingProviders[i];
        if (provider) provider->Bind(*this);
    }
    PreBind();
    Bind();
    m_bound = true;
    AfterBind();
    RefreshIfStale();
}

void AnyView::RefreshIfStale() {
    // The mark is cleared before drawing, so a MarkStale inside Refresh asks for another drawing
    // at the next late update. Without a model the mark stays.
    if (m_viewModelObject && std::exchange(m_isStale, false)) Refresh();
}

void AnyView::OnLateUpdate() {
    RefreshIfStale();
}

void AnyView::Show(Callback callback, bool instantAction) {
    Post(this, [this, callback = std::move(callback), instantAction] {
        DoOffscreen();
        AfterFrames(this, 1, [this, callback, instantAction] {
            DoOnscreen();
            m_isDoArrange = true;
            PlayShowAnimation(
                [self = Ref<AnyView>(this), callback] {
                    if (!self) return;
                    self->DoArrange();
                    if (callback) callback();
                },
                instantAction);
        });
    });
}

void AnyView::Hide(Callback callback, bool instantAction) {
    PlayHideAnimation(
        [self = Ref<AnyView>(this), callback = std::move(callback)] {
            if (callback) callback();
            // Checked after the callback, which may have destroyed the view.
            if (self) self->OnHidden();
        },
        instantAction);
}

void AnyView::PlayShowAnimation(Callback callback, bool /*instantAction*/) {
    if (callback) callback();
}

void AnyView::PlayHideAnimation(Callback callback, bool /*instantAction*/) {
    if (callback) callback();
}

void AnyView::DoOffscreen() {
    MoveAlongZ(*Object(), OFFSCREEN);
    Object()->SetActive(true);
}

void AnyView::DoOnscreen() {
    MoveAlongZ(*Object(), -OFFSCREEN);
}

void AnyView::OnHidden() {
    Unbind();
    if (!Disposer().IsDisposed()) Disposer().Rearm();
}

void AnyView::OnDestroyed() {
    Disposer().Dispose();
    ViewDestroyedEvent event;
    event.View = this;
    Publish(event);
    // Comes after the event, so that listeners can still read the model through the view.
    if (const std::shared_ptr<ViewModel> viewModel = m_viewModelObject) viewModel->Dispose();
}

// --- ViewComponent

IViewBase* ViewComponent::View() {
    if (!m_view && Object()) m_view = Object()->InParents<IViewBase>();
    return m_view.Get();
}

void ViewComponent::OnCreated() {
    IViewBase* const view = View();
    if (!view) return;
    if (view->IsBound()) {
        Bind(*view);
    } else {
        // SetupBindings calls its Bind with the first model and each later one.
        view->BindingProviders().push_back(this);
    }
}

// --- UIViewResolver

LoadHandle<SceneObject> UIViewResolver::FindView(const ViewModel& model) {
    return FindView(ReplaceAll(model.ClassName(), "ViewModel", ""));
}

// Both overloads end here, so the folder is added once: callers pass "UIShop", not "UI/UIShop".
LoadHandle<SceneObject> UIViewResolver::FindView(std::string_view viewName) {
    return Content::Load<SceneObject>(Format("UI/{0}", viewName));
}

}  // namespace VelmorGames
