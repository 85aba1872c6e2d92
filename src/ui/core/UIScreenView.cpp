/*
 * Ties a screen's view to its view model and to the animations that show and hide it. The model
 * has to be set before Bind subscribes to its alpha and dirty flag; the view in turn writes its
 * progress into the model's status, from Perform to Performed when it is shown and from Revoke to
 * Destroyed when it is hidden. The drawing order is changed by adding to the orders that are
 * there, so lifts and drops have to cancel out.
 */
#include "ui/core/UIScreenView.h"

#include <algorithm>

#include "platform/ui/Button.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/ViewMotion.h"
#include "ui/core/SortingLayers.h"

namespace VelmorGames {

namespace {

// Adds instead of setting, so the canvases keep their order among themselves: 0 and 3 lifted by
// 100 become 100 and 103. A second call with the same value lifts them again.
void AddOrder(SceneObject& object, int order) {
    for (Canvas* const canvas : object.InChildren<Canvas>(true))
        canvas->SetOrder(canvas->Order() + order);
    for (ISortingOrder* const sorted : object.InChildren<ISortingOrder>(true))
        sorted->AddSortingOrder(order);
}

}  // namespace

std::string UIScreenViewModel::ViewAddress() const {
    const std::string_view name = ClassName();
    return "UI/" + std::string(name.substr(0, name.rfind("ViewModel")));
}

void AnyScreenView::Describe(Description& d) {
    AnyView::Describe(d);
    d.Link("m_closeBtn", m_closeBtn, Optional);
}

void AnyScreenView::OnCreated() {
    AnyView::OnCreated();
    m_logger.Name = ClassName();
    m_canvas = Object()->GetOrAdd<Canvas>();
    m_canvasGroup = Object()->GetOrAdd<CanvasGroup>();
    m_animation.Attach(Object());
}

void AnyScreenView::Bind() {
    AnyView::Bind();
    UIScreenViewModel& model = *ScreenModel();
    if (m_closeBtn) m_closeBtn->Clicked.Subscribe([this] { OnReturnClicked(); }).EndWith(Bindings());
    model.GroupAlphaProperty
        .Subscribe([this](float alpha) {
            m_canvasGroup->SetAlpha(alpha);
            // A view faded to 0 would otherwise be invisible and still catch the touches meant for
            // what lies beneath it.
            m_canvasGroup->SetBlocksTouches(alpha > 0);
        })
        .EndWith(Bindings());
    model.IsDirtyPropeprty
        .Subscribe([this](bool isDirty) {
            if (isDirty) Refresh();
        })
        .EndWith(Bindings());
}

UIScreenViewModel* AnyScreenView::ScreenModel() const {
    return dynamic_cast<UIScreenViewModel*>(ViewModelObject().get());
}

std::shared_ptr<UIScreenViewModel> AnyScreenView::ModelObject() const {
    return std::dynamic_pointer_cast<UIScreenViewModel>(ViewModelObject());
}

void AnyScreenView::SetModelObject(std::shared_ptr<UIScreenViewModel> model) {
    // Held here so that the old model outlives its removal and is disposed of last, when the view
    // no longer refers to it. Setting the same model again doesn't end it; null just ends the old
    // one, as when the view goes into the manager's pool.
    const std::shared_ptr<ViewModel> former = ViewModelObject();
    if (former && former != model) {
        // A view that is kept gets a new model each time; nobody else ends the old one.
        SetViewModelObject(nullptr);
        SetIsBound(false);
        former->Dispose();
    }
    if (!model) return;
    SetIdentifier(model->Identifier());
    SetViewModelObject(std::move(model));
}

void AnyScreenView::OnReturnClicked() {
    if (UIScreenViewModel* const model = ScreenModel()) model->RevokeCmd.Execute(model);
}

void AnyScreenView::ShowHelp(int type) {
    if (const UIScreenViewModel* const model = ScreenModel()) model->HelpCmd.Execute(type);
}

void AnyScreenView::Refresh() {
    if (UIScreenViewModel* const model = ScreenModel()) model->SetIsDirty(false);
}

// --- Showing and hiding

void AnyScreenView::SetStatus(ScreenState state) {
    // The last word to a model may end it.
    if (const std::shared_ptr<UIScreenViewModel> model = ModelObject()) model->SetStatus(state);
}

void AnyScreenView::ChooseSlide(bool isShowing) {
    constexpr struct {
        SlideType m_type;
        bool m_isForShowing;
        const char* m_preset;
    } SLIDES[] = {{SlideType::FromRight, true, "FromRight"},
                  {SlideType::FromLeft, true, "FromLeft"},
                  {SlideType::ToRight, false, "ToRight"},
                  {SlideType::ToLeft, false, "ToLeft"}};
    // Null for a model without ISlide, and then no preset is loaded. FromRight has a row for
    // showing but none for hiding, so the motion is then left as it was; None and the Rush values
    // match no row.
    const ISlide* const wanted = dynamic_cast<const ISlide*>(ScreenModel());
    for (const auto& slide : SLIDES) {
        if (wanted && wanted->SlideType == slide.m_type && isShowing == slide.m_isForShowing)
            m_animation.Motion()->LoadPreset("Slide", slide.m_preset);
    }
}

void AnyScreenView::Show(Callback callback, bool instantAction) {
    AnyView::Show(std::move(callback), instantAction);
}

void AnyScreenView::Hide(Callback callback, bool instantAction) {
    AnyView::Hide(std::move(callback), instantAction);
}

void AnyScreenView::PlayShowAnimation(Callback callback, bool instantAction) {
    SetStatus(ScreenState::Perform);
    ChooseSlide(true);
    m_canvas->SetOwnSorting(true);
    m_canvas->SetSortingLayer(SortingLayerOf(m_sortingLayerName));
    m_animation.Show(
        [this, callback = std::move(callback)] {
            // Comes before the status and may close the screen or take its model, so the model is
            // fetched afresh afterwards.
            if (callback) callback();
            // It may leave before it was there in full.
            const UIScreenViewModel* const model = ScreenModel();
            if (model && model->Status() != ScreenState::Revoke) SetStatus(ScreenState::Performed);
        },
        instantAction);
}

void AnyScreenView::PlayHideAnimation(Callback callback, bool instantAction) {
    SetStatus(ScreenState::Revoke);
    ChooseSlide(false);
    m_animation.Hide(
        [this, callback = std::move(callback)] {
            // Runs before the last status: if it takes the model from the view, SetStatus finds
            // none and Destroyed is not reported.
            if (callback) callback();
            SetStatus(ScreenState::Destroyed);
        },
        instantAction);
}

void AnyScreenView::DoPrepare() {
    AnyView::DoPrepare();
    m_animation.Prepare();
}

void AnyScreenView::DoArrange() {
    AnyView::DoArrange();
    ViewPerformedEvent event;
    event.View = this;
    Publish(event);
}

void AnyScreenView::OnHidden() {
    AnyView::OnHidden();
    if (Container) Container->OnPanelHidden(this);
}

void AnyScreenView::OnGetToForeground() {
    SetStatus(ScreenState::OnForeground);
}

void AnyScreenView::OnGetToBackground() {
    SetStatus(ScreenState::OnBackground);
}

void AnyScreenView::ChangeSortingLayer(int order) {
    // Holds the last difference, not the sum. After 100 and then -100 the canvases are back where
    // they began and this is -100, so AddOrderLayerTo lifts nothing until the next rise.
    addOrderLayer = order;
    AddOrder(*Object(), order);
}

void AnyScreenView::AddOrderLayerTo(SceneObject* loaded) {
    // An object is remembered even when nothing is lifted now, so a second call can't add the
    // order twice. Entries whose object has gone are dropped before the new one is added.
    if (std::ranges::find(m_lifted, loaded) != m_lifted.end()) return;
    std::erase(m_lifted, nullptr);
    m_lifted.push_back(loaded);
    // A screen that has closed meanwhile lifts it with everything else when it opens again.
    if (addOrderLayer > 0) AddOrder(*loaded, addOrderLayer);
}

void AnyScreenView::ResetParent(SceneObject* parent) {
    Object()->SetParent(parent, Keep::Local);
}

}  // namespace VelmorGames
