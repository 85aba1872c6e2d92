/*
 * Ties the widgets to the rest of the platform: it enters their classes under the names that
 * templates use, adds the input and layout steps to the frame, and gives the screen a layer that
 * draws the canvases. Classes and frame steps are added on each call of RegisterUi, the screen's
 * layer on the first alone.
 */
#include "platform/ui/RegisterUi.h"

#include "platform/app/Frame.h"
#include "platform/graphics/Screen.h"
#include "platform/input/Input.h"
#include "platform/render/Renderer.h"
#include "platform/template/Classes.h"
#include "platform/ui/Button.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/CanvasPicture.h"
#include "platform/ui/FitCanvases.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "platform/ui/LocalImage.h"
#include "platform/ui/LocalLabel.h"
#include "platform/ui/Mask.h"
#include "platform/ui/ModelView.h"
#include "platform/ui/RecyclingList.h"
#include "platform/ui/ScrollView.h"
#include "platform/ui/Slider.h"
#include "platform/ui/TextInput.h"
#include "platform/ui/Toggle.h"
#include "platform/ui/TouchArea.h"
#include "platform/ui/TrailRenderer.h"
#include "platform/ui/ViewMotion.h"

namespace platform {

namespace {

constexpr int CANVAS_LAYER = 100;  // the cameras are at 0

void DrawCanvases(Renderer& renderer) {
    // Canvases are drawn in the order of this list, so a later one covers an earlier one; an empty
    // picture is not handed to the renderer.
    const std::vector<Canvas*>& canvases = Canvas::InDrawingOrder();
    for (size_t i = 0; i < canvases.size(); ++i) {
        const UiDrawList& list = canvases[i]->Picture().Record();
        if (!list.IsEmpty()) renderer.Draw(list);
    }
}

}  // namespace

void RegisterUi() {
    Classes::Add<Label>("Label");
    Classes::Add<LocalLabel>("LocalLabel");
    Classes::Add<Image>("Image");
    Classes::Add<RawImage>("RawImage");
    Classes::Add<LocalImage>("LocalImage");
    Classes::Add<TouchArea>("TouchArea");
    Classes::Add<ModelView>("ModelView");
    Classes::Add<TrailRenderer>("TrailRenderer");
    Classes::Add<Button>("Button");
    Classes::Add<Toggle>("Toggle");
    Classes::Add<ToggleGroup>("ToggleGroup");
    Classes::Add<Slider>("Slider");
    Classes::Add<ScrollBar>("ScrollBar");
    Classes::Add<ProgressBar>("ProgressBar");
    Classes::Add<TextInput>("TextInput");
    Classes::Add<ScrollView>("ScrollView");
    Classes::Add<RecyclingList>("RecyclingList");
    Classes::Add<ViewMotion>("ViewMotion");
    Classes::Add<Canvas>("Canvas");
    Classes::Add<CanvasScaler>("CanvasScaler");
    Classes::Add<CanvasGroup>("CanvasGroup");
    Classes::Add<Mask>("Mask");
    Classes::Add<LayoutGroup>("LayoutGroup");
    Classes::Add<FitToContent>("FitToContent");
    Classes::Add<IgnoreLayout>("IgnoreLayout");

    Input::Reset();
    Frame::AddStep(Phase::Input, Input::RunPhase);
    // UpdateAll measures content, so sizes must be settled before it. Its listeners and cells may
    // change the layout again, which the second ArrangeChanged settles within the same frame; with
    // no view listed that is left out.
    Frame::AddStep(Phase::Layout, [] {
        FitCanvases();
        ArrangeChanged();
        if (ScrollView::UpdateAll()) ArrangeChanged();  // what listeners and cells changed
    });
    // The screen keeps its layers for good.
    static const bool isDrawn = [] {
        // A static's initialiser runs once, so calling RegisterUi again adds no second layer,
        // which would draw the canvases twice.
        Screen::AddLayer(CANVAS_LAYER, DrawCanvases);
        Screen::BeforeDrawing(ModelView::DrawAll);
        return true;
    }();
    static_cast<void>(isDrawn);
}

}  // namespace platform
