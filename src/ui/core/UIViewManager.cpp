/*
 * Keeps the stack of screens and the views that belong to them. Screens close from the top, and
 * longer moves such as RevokeToBottom or Reopen take their next step in the callback of the one
 * before. The stack can be saved as JSON models, emptied and later rebuilt from the bottom up;
 * m_isActive says whether it may be used, and m_run lets a rebuilding notice that it is out of
 * date. A view is loaded or taken from the pool, registered under its name, and later pooled or
 * destroyed, which releases its template.
 */
#include "ui/core/UIViewManager.h"

#include <algorithm>
#include <optional>

#include "framework/kernel/GameKernel.h"
#include "framework/mvvm/MVVMKernelExtensions.h"
#include "framework/mvvm/UIViewResolver.h"
#include "framework/mvvm/ViewBase.h"
#include "framework/services/AssetManager.h"
#include "framework/services/LanguageManager.h"
#include "framework/util/DelegateX.h"
#include "ui/core/UIMainCanvas.h"

namespace VelmorGames {
namespace {

constexpr const char* INACTIVE = "Screen service is not active, call Restore() first.";

// "UIShopController" has the view "UIShopView".
std::string ViewNameOf(const UIScreenController& screen) {
    return ReplaceAll(screen.ClassName(), "Controller", "View");
}

}  // namespace

void UIViewManager::OnCreated() {
    Overlays::OnCreated();
    Popups::Provide(this);
    Utility::SetSpriteLoader(this);
}

void UIViewManager::OnDestroyed() {
    Utility::SetSpriteLoader(nullptr);
    Overlays::OnDestroyed();
}

void UIViewManager::Setup() {
    Overlays::Setup();
    OnEvent<ViewDestroyedEvent>()
        .Subscribe([this](const ViewDestroyedEvent& event) { OnViewDestroyed(event.View); })
        .EndWith(Disposer());
    OnEvent<ViewModelDestroyedEvent>()
        .Subscribe([this](const ViewModelDestroyedEvent& event) { ShowPopup(*event.ViewModel); })
        .EndWith(Disposer());
    OnEvent<ScreenSwitchEvent>()
        .Subscribe([this](const ScreenSwitchEvent& event) { OnScreenSwitched(event); })
        .EndWith(Disposer());
}

std::string UIViewManager::LocalStringFormat(int textID, int64_t num) {
    return LanguageManager::GetText(textID, num);
}

// === The stack

void UIViewManager::SetIsActive(bool isActive) {
    // Only a real change starts a new run. A Reopening holds the number it began with, say 5; once
    // a release has made it 6, its next step opens no more screens.
    if (m_isActive == isActive) return;
    m_isActive = isActive;
    ++m_run;
}

UIScreenController* UIViewManager::Peek() const {
    if (!m_isActive) {
        m_logger.Error(INACTIVE);
        return nullptr;
    }
    return Top();
}

UIScreenController* UIViewManager::Pop() {
    UIScreenController* const top = Peek();
    if (top) m_screenList.pop_back();
    return top;
}

void UIViewManager::Push(UIScreenController* screen) {
    if (m_isActive) {
        m_screenList.push_back(screen);
    } else {
        m_logger.Error(INACTIVE);
    }
}

void UIViewManager::ForceRemove(UIScreenController* screen) {
    if (std::erase(m_screenList, screen) == 0) m_logger.ErrorFormat("{0} is not exsit.", screen->ClassName());
}

std::vector<UIScreenController*> UIViewManager::GetScreens(int skipTopCount, int skipBottomCount) const {
    std::vector<UIScreenController*> screens;
    // From the top down. With A, B and C on the stack, skipping one at the top gives B, A;
    // skipping more than there are gives an empty list.
    for (int i = GetScreensCount() - 1 - skipTopCount; i >= skipBottomCount; --i)
        screens.push_back(m_screenList[static_cast<size_t>(i)]);
    return screens;
}

bool UIViewManager::HasScreen(std::string_view controllerName) const {
    return std::any_of(m_screenList.begin(), m_screenList.end(), [&](const UIScreenController* screen) {
        return screen->ClassName() == controllerName;
    });
}

UIScreenController* UIViewManager::ScreenBelow(const UIScreenController& screen) const {
    const auto it = std::find(m_screenList.begin(), m_screenList.end(), &screen);
    return it == m_screenList.begin() || it == m_screenList.end() ? nullptr : *std::prev(it);
}

int UIViewManager::TopDepth() const {
    const UIScreenController* const top = Peek();
    return top ? top->PanelDepthSeaLevel() : PANEL_DEFAULT_TOP_DEPTH;
}

void UIViewManager::AdjustDepth(IPanelView* panel, int order) {
    if (panel) panel->ChangeSortingLayer(order);
}

// === Navigation

void UIViewManager::RevokeCurrentScreen(Callback callback, const RevokeOptions& options) {
    // The callback doesn't run for an empty stack, so whoever waits for it has to test first, as
    // RevokeToBottom does.
    if (m_screenList.empty()) return;
    UIScreenController* const top = Peek();
    if (!top) return DelegateX::InvokeSafely(callback);

    Revoking revoking{options, std::move(callback)};
    // Points to a local while DoRevoke runs. If it is null afterwards, the request has been taken
    // up meanwhile, callback included, and nothing is left to do here. Otherwise the exchange
    // below clears it before the local ends.
    m_revoking = &revoking;
    DelegateX::InvokeSafely(Callback([top] { top->DoRevoke(top->GetViewModel().get()); }));
    // A screen that didn't see to it by itself is closed all the same.
    if (!std::exchange(m_revoking, nullptr)) return;
    // With something else on top by now, a close would hit the wrong screen; just the callback is
    // left to run.
    if (Top() == top) {
        top->Revoke(std::move(revoking.m_callback), options);
    } else {
        DelegateX::InvokeSafely(revoking.m_callback);
    }
}

void UIViewManager::RevokeToBottom(Callback callback, const RevokeOptions& options) {
    if (m_screenList.empty()) return DelegateX::InvokeSafely(callback);
    // Empties the stack, its bottom screen included: each close calls this again when it is done,
    // until the test above ends the chain and runs the callback.
    RevokeCurrentScreen([this, callback, options] { RevokeToBottom(callback, options); }, options);
}

void UIViewManager::RevokeToTargetScreen(std::string_view controllerName, Callback callback,
                                         const RevokeOptions& options) {
    if (const UIScreenController* const top = Top()) {
        if (top->ClassName() == controllerName) return DelegateX::InvokeSafely(callback);
        // The name is copied, since the caller's string may be gone when the close has finished.
        // With Lobby, Bag and Shop on the stack and Lobby as the target, Shop and Bag close in
        // turn. A target that isn't on the stack lets them all close and is then opened anew
        // below.
        RevokeCurrentScreen([this, name = std::string(controllerName), callback,
                             options] { RevokeToTargetScreen(name, callback, options); },
                            options);
        return;
    }
    const auto target = std::dynamic_pointer_cast<UIScreenController>(
        GameKernel::Container().Resolve<Controller>(std::string(controllerName)));
    const PerformOptions opening{.HidePreviousScreen = true,
                                 .PlayEnterEffects = options.PlayEnterEffects,
                                 .PlayExitEffects = options.PlayExitEffects};
    // Perform takes care of the callback unless it returns false, so it is run here for that case
    // and for a target that isn't found.
    if (!target || !target->Perform(nullptr, opening, callback)) DelegateX::InvokeSafely(callback);
}

void UIViewManager::ReleaseScreens() {
    // Each round has to shorten the stack: a close that leaves its screen on top falls through to
    // the removal by force, or the loop would not end.
    while (UIScreenController* const top = Top()) {
        if (top->m_isPresent) {
            m_logger.LogFormat("Revoking [{0}].", top->ClassName());
            top->CloseAndDestroyScreen([] {}, false);
            if (Top() != top) continue;
        }
        // Still opening, or without a view.
        IPanelView* const view = top->GetBindView();
        Remove(top);
        // The view was fetched before this, as the screen may give it up here. DestroyView accepts
        // null from a screen that has none.
        top->LetGo();
        DestroyView(view);
    }
    // Comes last: while the service is active, UnregisterScreen can still pool a slide panel's
    // view, and Peek answers without an error.
    SetIsActive(false);
}

void UIViewManager::ReleaseAllPanel(Callback callback) {
    ReleaseScreens();
    DelegateX::InvokeSafely(callback);
}

void UIViewManager::Clear() {
    m_screenBackup.clear();
    // The stack is emptied before the screens are told, so none of them finds itself or a
    // neighbour on it. The views are forgotten here, not destroyed.
    const std::vector<UIScreenController*> screens = m_screenList;
    m_screenList.clear();
    m_screenGameObjects.clear();
    SetIsActive(false);
    for (UIScreenController* const screen : screens)
        screen->LetGo();
}

// === Saving and restoring

void UIViewManager::SaveAndRelease(Callback callback, bool playEffects) {
    if (!m_isActive) {
        m_logger.Error("Service is released already.");
        return DelegateX::InvokeSafely(callback);
    }
    // With a screen on the stack this waits for the top one to close; the service stays active
    // until then, and Restore is refused meanwhile. The pool is emptied after the stack, because
    // screens closed here may still add to it.
    const auto release = [this, callback = std::move(callback)] {
        ReleaseScreens();
        for (const ScreenEntry& entry : std::exchange(m_screenPools, {}))
            DestroyView(entry.ScreenView.Get());
        DelegateX::InvokeSafely(callback);
    };
    UIScreenController* const top = Top();
    if (!top) return release();

    // From bottom to top, and before anything closes, while the view models are still there to be
    // remembered. The top counts as having a view even while it is opening, so Restore opens at
    // least that one.
    for (UIScreenController* const screen : m_screenList)
        m_screenBackup.push_back({screen->Remember(), screen->m_isPresent || screen == top});
    top->CloseAndDestroyScreen(release, playEffects);
}

void UIViewManager::Restore(Callback callback, bool playEffects) {
    if (m_isActive) {
        m_logger.Error("Screen service is active.");
        return DelegateX::InvokeSafely(callback);
    }
    std::string line = "Restoring screen stack, Screens: <Stack bottom>";
    for (const SavedScreen& saved : m_screenBackup) {
        const UIScreenController& screen = *saved.m_memory.m_screen;
        line += Format("{0}, {1}_____", screen.ClassName(),
                       screen.HidePreviousPanelWhenPerforming() ? "True" : "False");
    }
    m_logger.Log(line + "<Stack top>");

    // Has to precede Reopen: Push refuses while the service is inactive, and the Reopening must
    // copy m_run after it has changed.
    SetIsActive(true);
    if (m_screenBackup.empty()) return DelegateX::InvokeSafely(callback);
    Reopen(
        std::exchange(m_screenBackup, {}),
        [this, callback = std::move(callback)] {
            DelegateX::InvokeSafely(callback);
            m_logger.Log("Screen restored.");
        },
        playEffects);
}

void UIViewManager::ReopenTop(const Callback& callback, bool playEffects) {
    std::vector<SavedScreen> screens;
    while (UIScreenController* const top = Top()) {
        // Collects from the top down to the first screen that has a view, or up to and including
        // one that hides those below. If C lies over B, B hides A, and neither B nor C has a view,
        // both are taken off and opened again, B first; A stays as it is.
        if (top->m_bindView) break;
        screens.insert(screens.begin(), {top->Remember(), true});
        Remove(top);
        if (top->m_hidePreviousPanelWhenPerforming) break;
    }
    Reopen(std::move(screens), callback, playEffects);
}

void UIViewManager::Reopen(std::vector<SavedScreen> screens, Callback callback, bool playEffects) {
    Reopen(
        std::make_shared<Reopening>(Reopening{std::move(screens), std::move(callback), playEffects, m_run}),
        0);
}

void UIViewManager::Reopen(const std::shared_ptr<Reopening>& reopening, size_t index) {
    // Each opening continues here with the next index from its callback, and the shared Reopening
    // keeps the list alive until then. When m_run has changed, the remaining screens are dropped,
    // but the final callback runs all the same.
    for (; index < reopening->m_screens.size() && reopening->m_run == m_run; ++index) {
        const SavedScreen& saved = reopening->m_screens[index];
        UIScreenController& screen = *saved.m_memory.m_screen;
        // From before, and about to give up; or somebody has opened it meanwhile.
        if (screen.m_isOpening || screen.m_isInited) continue;
        screen.m_rememberedModel = saved.m_memory.m_viewModel;
        if (!saved.m_hasView) {
            // A place on the stack is enough for now; ReopenTop can give the screen a view once
            // those above it have gone.
            Push(&screen);
            continue;
        }
        if (UIScreenController* const below = Top()) below->GetToBackground(nullptr);
        const bool isTop = index + 1 == reopening->m_screens.size();
        return screen.InitAndOpenScreen([this, reopening, index] { Reopen(reopening, index + 1); }, nullptr,
                                        isTop && reopening->m_hasEffects, 1);
    }
    DelegateX::InvokeSafely(reopening->m_callback);
}

// === Views

bool UIViewManager::RegisterScreen(std::string_view name, IPanelView* screenView) {
    // Views that went with their scene make room.
    std::erase_if(m_screenGameObjects, [](const ScreenEntry& entry) { return !entry.ScreenView; });
    const auto isNamed = [&](const ScreenEntry& entry) { return entry.Name == name; };
    if (std::any_of(m_screenGameObjects.begin(), m_screenGameObjects.end(), isNamed)) {
        m_logger.ErrorFormat("Screen[{0}] already exists.", name);
        return false;
    }
    m_screenGameObjects.push_back({std::string(name), screenView});
    return true;
}

bool UIViewManager::UnregisterScreen(std::string_view name, bool cache) {
    const auto entry = std::find_if(m_screenGameObjects.begin(), m_screenGameObjects.end(),
                                    [&](const ScreenEntry& each) { return each.Name == name; });
    if (entry == m_screenGameObjects.end()) {
        m_logger.ErrorFormat("Screen[{0}] not exists.", name);
        return false;
    }
    const ScreenEntry found = *entry;
    m_screenGameObjects.erase(entry);
    // Views are pooled just while the service is active, and without a model: setting null ends
    // the old one. In the other case the object is destroyed, even if caching was asked for.
    if (m_isActive && cache) {
        if (found.ScreenView) found.ScreenView->SetModelObject(nullptr);
        m_screenPools.push_back(found);
    } else if (found.ScreenView) {
        found.ScreenView->PanelObject()->Destroy();
    }
    return true;
}

bool UIViewManager::UnregisterScreen(const UIScreenController& ctrl) {
    return UnregisterScreen(ViewNameOf(ctrl), ctrl.IsSlidePanel() && ctrl.m_hasBeenShown);
}

void UIViewManager::DestroyView(IPanelView* view) {
    if (!view) return;
    // Found by the view and not by its name, so that a different view registered under the same
    // name stays listed.
    std::erase_if(m_screenGameObjects, [&](const ScreenEntry& entry) { return entry.ScreenView == view; });
    view->PanelObject()->Destroy();
}

IPanelView* UIViewManager::TryGetCachedScreen(const UIScreenViewModel& viewModel) {
    std::erase_if(m_screenPools, [](const ScreenEntry& entry) { return !entry.ScreenView; });
    const std::string name = ReplaceAll(viewModel.ClassName(), "ViewModel", "View");
    const auto entry = std::find_if(m_screenPools.begin(), m_screenPools.end(),
                                    [&](const ScreenEntry& each) { return each.Name == name; });
    if (entry == m_screenPools.end()) return nullptr;
    IPanelView* const view = entry->ScreenView.Get();
    m_screenPools.erase(entry);
    RegisterScreen(name, view);
    return view;
}

IPanelView* UIViewManager::MakeView(const std::shared_ptr<SceneObject>& original, SceneObject* parent) {
    if (!original || !parent) return nullptr;
    SceneObject* const object = Clone(original, parent);
    IPanelView* const view = object->Get<IPanelView>();
    if (view) {
        // Marks the view as this manager's: its OnHidden reports here, and OnViewDestroyed passes
        // over views with another container.
        view->Container = this;
    } else {
        object->Destroy();
    }
    return view;
}

void UIViewManager::LoadPanel(std::function<void(IPanelView*)> callback,
                              std::shared_ptr<UIScreenViewModel> viewModel, SceneObject* parent) {
    // Whether a parent was given is kept apart from the parent, which may go during the load. The
    // place is then null and MakeView fails, instead of the view landing in the main canvas.
    const auto finish = [this, callback = std::move(callback), viewModel, isPlaceGiven = parent != nullptr,
                         place = Ref<SceneObject>(parent)](bool, const std::string& address,
                                                           const std::shared_ptr<SceneObject>& original) {
        const UIMainCanvas* const canvas = UIMainCanvas::MainCanvas();
        SceneObject* const mainRoot = canvas ? canvas->Root() : nullptr;
        IPanelView* const view = MakeView(original, isPlaceGiven ? place.Get() : mainRoot);
        if (!view) {
            m_logger.ErrorFormat("{0} gives no view.", address);
            // No view exists that could give the template back when it is destroyed, as
            // OnViewDestroyed does after a success.
            AssetManager::Instance()->Release(address);
            return callback(nullptr);
        }
        // What can't be shown in part can still be left.
        DelegateX::InvokeSafely(Callback([&] { view->SetModelObject(viewModel); }));
        RegisterScreen(ReplaceAll(viewModel->ClassName(), "Model", ""), view);
        callback(view);
    };
    AssetManager::Instance()->LoadObjectAsync<SceneObject>(FindViewPath(*viewModel), finish);
}

// Takes the name by value, because a coroutine goes on after the call that began it and needs its
// own copy. The view it makes has no model and waits in the pool for TryGetCachedScreen.
Routine UIViewManager::PreloadPanel(std::string controllerName) {
    co_await NextFrame();
    const std::string address = "UI/" + ReplaceAll(controllerName, "Controller", "");
    // The load may outlive this routine.
    const auto loaded = std::make_shared<std::optional<std::shared_ptr<SceneObject>>>();
    AssetManager::Instance()->LoadObjectAsync<SceneObject>(
        address, [loaded](bool, const std::string&, const std::shared_ptr<SceneObject>& original) {
            *loaded = original;
        });
    // Not written into the co_await: the compiler would end its captures twice.
    const Until isLoaded{[loaded] { return loaded->has_value(); }};
    // The outer optional tells that the load has answered, the pointer inside whether there is a
    // template. An answer of null ends the wait too, and MakeView then gives no view.
    co_await isLoaded;
    const UIMainCanvas* const canvas = UIMainCanvas::MainCanvas();
    if (IPanelView* const view = MakeView(**loaded, canvas ? canvas->Root() : nullptr)) {
        view->PreparePanel();
        m_screenPools.push_back({std::string(view->PanelName()), view});
    }
}

LoadHandle<SceneObject> UIViewManager::PreloadTemplate(std::string_view viewName) {
    return UIViewResolver().FindView(ReplaceAll(viewName, "View", ""));
}

void UIViewManager::OnScreenSwitched(const ScreenSwitchEvent& event) {
    if (event.State != ScreenState::Destroyed || !Object()->IsActive()) return;
    if (event.Screen->DestroyOnDisposed()) UnregisterScreen(*event.Screen);
}

void UIViewManager::OnViewDestroyed(IViewBase* view) {
    const IPanelView* const panel = dynamic_cast<IPanelView*>(view);
    if (!panel || panel->Container != this) return;
    const std::shared_ptr<UIScreenViewModel> viewModel = panel->ModelObject();
    // Gives back the load behind the view, so the address has to be the one it was loaded by. A
    // pooled view has no model and goes by its own name: UIShopView becomes "UI/UIShop", as in
    // PreloadPanel.
    AssetManager::Instance()->Release(viewModel ? FindViewPath(*viewModel)
                                                : "UI/" + ReplaceAll(panel->PanelName(), "View", ""));
    // Gone with its scene while it was being shown.
    const std::vector<UIScreenController*> screens = m_screenList;
    // Goes through a copy, since Remove changes m_screenList during the loop.
    for (UIScreenController* const screen : screens) {
        if (!screen->m_isOpening || screen->m_bindView) continue;
        Remove(screen);
        screen->LetGo();
    }
}

}  // namespace VelmorGames
