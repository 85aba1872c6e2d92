/*
 * Drives one screen's life on the view manager's stack. Perform either replaces what is shown or
 * lays the screen over it; both ways meet in InitAndOpenScreen, which gets a model and a view and
 * goes on to OpenView or FailToOpen. Revoke hides the top screen, takes it off the stack through
 * LeaveStack and LetGo, and can bring back the one below. Much of this runs in callbacks after
 * loading or animation, so the flags for opening, inited, present and closing tell late callbacks
 * and repeated calls what still holds. An opening holds an input block until it finishes or fails.
 */
#include "ui/core/UIScreenController.h"

#include "framework/kernel/GameKernel.h"
#include "framework/util/DelegateX.h"
#include "platform/app/Application.h"
#include "platform/content/Content.h"
#include "ui/core/UIActionManager.h"
#include "ui/core/UIViewManager.h"

namespace VelmorGames {
namespace {

// The screens' own steps: one that fails is logged, and the screen opens or closes all the same.
void Run(const std::function<void()>& step) {
    DelegateX::InvokeSafely(step);
}

}  // namespace

void UIScreenController::Setup() {
    Controller::Setup();
    m_switchEvent.Screen = this;
}

void UIScreenController::Initialize(ViewModel& viewModel) {
    Controller::Initialize(viewModel);
    if (!m_viewModelManager) {
        m_viewModelManager =
            GameKernel::Container().Resolve<IViewModelManager>(std::string(UIScreenViewModel::CLASS_NAME));
    }
    if (m_viewModelManager) m_viewModelManager->Add(viewModel.shared_from_this());
    // Held weakly: CurrentViewModel can find the model before a view is bound to it, without
    // keeping it alive.
    m_newViewModel = viewModel.weak_from_this();

    UIScreenViewModel& model = dynamic_cast<UIScreenViewModel&>(viewModel);
    model.RevokeCmd.Subscribe([this](UIScreenViewModel* leaving) { DoRevoke(leaving); })
        .EndWith(model.Bindings());
    model.StatusProperty.Subscribe([this](ScreenState state) { OnStatusChanged(state); })
        .EndWith(model.Bindings());
    if (m_help.Title)
        model.HelpCmd.Subscribe([help = m_help](int) { ShowPopupHelp(help.Title, help.Text); })
            .EndWith(model.Bindings());
}

void UIScreenController::DisposingViewModel(ViewModel& viewModel) {
    Controller::DisposingViewModel(viewModel);
    if (m_viewModelManager) m_viewModelManager->Remove(viewModel.weak_from_this().lock());
    if (m_newViewModel.lock().get() == &viewModel) m_newViewModel.reset();
}

void UIScreenController::Dispose() {
    // Lets the view go and ends a pending opening before the base controller is disposed.
    LetGo();
    Controller::Dispose();
}

std::shared_ptr<UIScreenViewModel> UIScreenController::CreateSubScreen(std::string_view viewModelType) {
    const std::shared_ptr<Controller> controller =
        GameKernel::Container().Resolve<Controller>(std::string(viewModelType));
    // Null both when the name has no controller and when its model isn't a screen's.
    return controller ? std::dynamic_pointer_cast<UIScreenViewModel>(controller->Create()) : nullptr;
}

std::shared_ptr<UIScreenViewModel> UIScreenController::GetViewModel() const {
    return m_bindView ? m_bindView->ModelObject() : nullptr;
}

std::shared_ptr<UIScreenViewModel> UIScreenController::CurrentViewModel() const {
    const auto filled = std::dynamic_pointer_cast<UIScreenViewModel>(m_newViewModel.lock());
    return filled ? filled : GetViewModel();
}

// --- Opening

bool UIScreenController::Perform(std::shared_ptr<UIScreenViewModel> viewModel, const PerformOptions& options,
                                 Callback callback) {
    UIViewManager* const manager = UIViewManager::Instance();
    if (!manager) return false;
    UIScreenController* const top = manager->Peek();
    if (!manager->IsActive() || top == this) return false;

    // Replacing needs a top that is fully shown. With A and B shown and B on top, performing A
    // with HidePreviousScreen is such a case: Replace first makes A leave the stack, which clears
    // its m_isInited, and A then opens anew. Without that option the same call is refused.
    const bool isReplacing = top && options.HidePreviousScreen && top->m_isPresent && top->m_isInited;
    if (m_isOpening || (m_isInited && !isReplacing)) {
        m_logger.Error("The screen has been initialized.");
        return false;
    }
    if (isReplacing) {
        Replace(*top, std::move(viewModel), options, std::move(callback));
        return true;
    }
    // A top that is still opening stays where it is.
    if (top && !options.HidePreviousScreen) top->GetToBackground(viewModel.get());
    m_hidePreviousPanelWhenPerforming = options.HidePreviousScreen;
    InitAndOpenScreen(std::move(callback), std::move(viewModel), options.PlayEnterEffects,
                      options.HidePreviousScreen ? 0 : 1);
    return true;
}

void UIScreenController::Replace(UIScreenController& top, std::shared_ptr<UIScreenViewModel> viewModel,
                                 const PerformOptions& options, Callback callback) {
    UIViewManager* const manager = UIViewManager::Instance();
    // Held from now on, or a touch on the screen that leaves could open yet another one.
    const auto block = std::make_shared<InputBlock>(manager->Block());
    // Screens below go without animation, up to the first that isn't present; only the top one may
    // play its exit effects.
    for (UIScreenController* const below : manager->GetScreens(1, 0)) {
        if (!below->m_isPresent) break;
        below->DisposeScreen([below] { below->LeaveStack(Leaving::ReplacedBelow); }, false);
    }
    top.DisposeScreen(
        [this, &top, block, viewModel = std::move(viewModel), options, callback = std::move(callback)] {
            // Taken before LeaveStack, which drops the view and with it the way to the model.
            const Memory replaced = top.Remember();
            top.LeaveStack(Leaving::Replaced);
            m_hidePreviousPanelWhenPerforming = true;
            InitAndOpenScreen(callback, viewModel, options.PlayEnterEffects, 0);
            if (m_isOpening) m_replaced = replaced;
            // If the opening is still running, it holds a block of its own by now, so input isn't
            // free between the two screens.
            block->Release();
            if (options.ReleaseMemory) Content::Trim();
        },
        options.PlayExitEffects);
}

void UIScreenController::InitAndOpenScreen(Callback callback, std::shared_ptr<UIScreenViewModel> viewModel,
                                           bool playEffects, int delayFrames) {
    if (m_isInited || m_isOpening) {
        // Somebody else was quicker, while the screens before it left.
        m_logger.Error("The screen has been initialized.");
        if (viewModel) viewModel->Dispose();
        return;
    }
    UIViewManager* const manager = UIViewManager::Instance();
    manager->Remove(this);  // where it stood without a view
    m_isOpening = true;
    m_isClosing = m_hasBeenShown = false;
    m_openCallback = std::move(callback);
    m_openingBlock = manager->Block();
    if (!viewModel) Run([&] { viewModel = MakeViewModel(); });
    // The remembered state serves one opening only, even when a ready model was passed in.
    m_rememberedModel.clear();

    // Runs once the view is there, or with null when there is none to be had. The manager's m_run
    // is copied now and compared later: if it has changed meanwhile, or the manager is no longer
    // active, the view isn't put on the stack.
    const auto open = [this, viewModel, playEffects, delayFrames, run = manager->m_run](IPanelView* view) {
        m_bindView = view;
        if (!view && viewModel) viewModel->Dispose();  // else its view does
        const auto step = [this, playEffects, run] {
            const UIViewManager& views = *UIViewManager::Instance();
            const bool isStackUnchanged = views.m_run == run && views.IsActive();
            if (m_bindView && isStackUnchanged) {
                OpenView(playEffects);
            } else {
                FailToOpen(isStackUnchanged);
            }
        };
        if (delayFrames > 0 && view) {
            AfterFrames(UIViewManager::Instance(), delayFrames, step);
        } else {
            step();
        }
    };
    if (!viewModel) return open(nullptr);
    if (IPanelView* const kept = manager->TryGetCachedScreen(*viewModel)) {
        Run([&] { kept->SetModelObject(viewModel); });
        open(kept);
    } else {
        manager->LoadPanel(open, viewModel);
    }
}

std::shared_ptr<UIScreenViewModel> UIScreenController::MakeViewModel() {
    if (m_rememberedModel.empty()) return std::dynamic_pointer_cast<UIScreenViewModel>(Create());

    const auto restored = std::dynamic_pointer_cast<UIScreenViewModel>(CreateEmpty(NewGuid()));
    if (!restored) return nullptr;
    // Read in before Initialize subscribes, so a status among the values isn't published as a
    // change.
    restored->DeserializeFromJSON(m_rememberedModel);
    Initialize(*restored);
    Publish(ViewModelCreatedEvent{restored});
    return restored;
}

void UIScreenController::OpenView(bool playEffects) {
    UIViewManager* const manager = UIViewManager::Instance();
    const std::shared_ptr<UIScreenViewModel> viewModel = GetViewModel();
    DoInit();

    // A screen that hides its predecessor takes the top depth as it is. A panel adds one delta for
    // itself and one for each screen met before the first that hid its own predecessor: with one
    // panel already on such a screen, the next gets two deltas. This must be reckoned before Push,
    // or the new screen would count itself.
    m_panelDepthSeaLevel = manager->TopDepth();
    if (!m_hidePreviousPanelWhenPerforming) {
        m_panelDepthSeaLevel += UIViewManager::PANEL_DEPTH_DELTA;
        for (const UIScreenController* const below : manager->GetScreens(0, 0)) {
            if (below->m_hidePreviousPanelWhenPerforming) break;
            m_panelDepthSeaLevel += UIViewManager::PANEL_DEPTH_DELTA;
        }
    }
    manager->Push(this);
    // Remembered because LetGo takes exactly this amount off the view again, and a cached view can
    // serve another opening.
    m_appliedDepth = m_panelDepthSeaLevel;
    manager->AdjustDepth(m_bindView.Get(), m_appliedDepth);

    Run([&] { SetData(viewModel.get()); });
    m_isInited = true;
    Run([&] { OnGetToForeground(viewModel.get()); });
    EnterScreen(
        [this, view = m_bindView] {
            // The animation may end after LetGo, or when another opening has begun with a
            // different view; such a late call must not mark the screen as present.
            if (!m_isOpening || !view || !(m_bindView == view)) return;
            m_isPresent = m_hasBeenShown = true;
            FinishOpening();
        },
        playEffects);
}

void UIScreenController::FinishOpening() {
    m_isOpening = false;
    m_replaced = {};
    m_openingBlock.Release();
    // Taken out before it runs and after the state is reset, so the callback may open another
    // screen and a later LetGo won't run it twice.
    DelegateX::InvokeSafely(std::exchange(m_openCallback, nullptr));
}

void UIScreenController::FailToOpen(bool isStackUnchanged) {
    UIViewManager* const manager = UIViewManager::Instance();
    manager->DestroyView(m_bindView.Get());
    m_isOpening = false;
    // The state moves into locals first, as the fallback may start another opening. The block
    // lives until this method returns, so input stays blocked while the replaced screen begins to
    // open.
    const Memory replaced = std::exchange(m_replaced, {});
    const InputBlock block = std::move(m_openingBlock);
    const Callback callback = std::exchange(m_openCallback, nullptr);
    if (isStackUnchanged) {
        m_logger.ErrorFormat("{0} could not be opened.", ClassName());
        if (UIScreenController* const top = manager->Top()) {
            top->GetToForeground();
        } else if (replaced.m_screen) {
            // With no screen on top, the replaced one comes back: its JSON goes to MakeViewModel,
            // as no model is passed, and the caller's callback then waits for that opening.
            replaced.m_screen->m_rememberedModel = replaced.m_viewModel;
            return replaced.m_screen->InitAndOpenScreen(callback, nullptr, true, 0);
        }
    }
    DelegateX::InvokeSafely(callback);
}

// --- Closing

void UIScreenController::Revoke(Callback callback, const RevokeOptions& options) {
    UIViewManager* const manager = UIViewManager::Instance();
    if (!manager || manager->Peek() != this) {
        m_logger.Error("This screen is not top of the stack.");
        return;
    }
    // A revoke already noted in the manager sets the options; the callbacks of both are run, this
    // call's first.
    const RevokeOptions chosen = manager->m_revoking ? manager->m_revoking->m_options : options;
    if (manager->m_revoking) {
        callback = [first = std::move(callback), second = std::move(manager->m_revoking->m_callback)] {
            DelegateX::InvokeSafely(first);
            DelegateX::InvokeSafely(second);
        };
        manager->m_revoking = nullptr;
    }
    CloseAndDestroyScreen(
        [manager, callback = std::move(callback), chosen] {
            UIScreenController* const below = manager->Top();
            if (chosen.RestorePreviousScreen && below) {
                below->Return(callback, chosen.PlayEnterEffects);
            } else {
                DelegateX::InvokeSafely(callback);
            }
        },
        chosen.PlayExitEffects);
}

void UIScreenController::CloseAndDestroyScreen(Callback callback, bool playEffects) {
    m_isClosing = true;
    DisposeScreen(
        [this, callback = std::move(callback)] {
            // Asked to close again meanwhile, it has gone already.
            if (std::exchange(m_isClosing, false)) LeaveStack(Leaving::Closed);
            callback();
        },
        playEffects);
}

void UIScreenController::LeaveStack(Leaving how) {
    UIViewManager::Instance()->Remove(this);
    m_isPresent = m_isInited = false;
    // DoDispose is for a closed screen only. A closed or replaced top also hears that it goes to
    // the background; screens replaced below it don't. Both steps come before LetGo, while the
    // view is still bound.
    if (how == Leaving::Closed) Run([this] { DoDispose(); });
    if (how != Leaving::ReplacedBelow) GetToBackground(GetViewModel().get());
    LetGo();
}

void UIScreenController::LetGo() {
    m_isPresent = m_isInited = m_isClosing = false;
    Run([this] { ClearData(); });
    // Must precede the reset of m_bindView, since GetViewModel reads through it. A newer model
    // that isn't bound yet stays known.
    if (m_newViewModel.lock() == GetViewModel()) m_newViewModel.reset();
    if (m_bindView) m_bindView->ChangeSortingLayer(-std::exchange(m_appliedDepth, 0));
    m_bindView = nullptr;
    if (m_isOpening) FinishOpening();
}

void UIScreenController::Return(const Callback& callback, bool playEffects) {
    // A screen below that has no view any more has to be opened again rather than brought forward.
    if (!m_bindView) return UIViewManager::Instance()->ReopenTop(callback, playEffects);
    GetToForeground();
    DelegateX::InvokeSafely(callback);
}

UIScreenController::Memory UIScreenController::Remember() {
    Memory memory{this, m_rememberedModel};
    if (const std::shared_ptr<UIScreenViewModel> viewModel = GetViewModel())
        Run([&] { memory.m_viewModel = viewModel->SerializeToJSON(); });
    return memory;
}

// --- Hooks

void UIScreenController::DoInit() {
    m_switchEvent.State = ScreenState::Init;
    Publish(m_switchEvent);
}

void UIScreenController::SetData(ViewModel* /*viewModel*/) {
    // OpenView calls this before m_isPresent is set, so the view is prepared while opening and not
    // again while shown.
    if (m_isPresent || !m_bindView) return;
    m_bindView->PreparePanel();
    m_logger.Debug("View prepare.");
}

void UIScreenController::EnterScreen(Callback callback, bool playEffects) {
    if (m_bindView) {
        m_bindView->Show(std::move(callback), !playEffects);
    } else if (callback) {
        callback();
    }
}

void UIScreenController::DisposeScreen(Callback callback, bool playEffects) {
    if (m_bindView) {
        m_bindView->Hide(std::move(callback), !playEffects);
    } else if (callback) {
        callback();
    }
}

void UIScreenController::GetToForeground() {
    if (m_bindView) Run([this] { OnGetToForeground(GetViewModel().get()); });
}

void UIScreenController::GetToBackground(UIScreenViewModel* viewModel) {
    Run([&] { OnGetToBackground(viewModel); });
}

void UIScreenController::OnGetToForeground(UIScreenViewModel* /*viewModel*/) {
    if (m_bindView) m_bindView->OnGetToForeground();
}

void UIScreenController::OnGetToBackground(UIScreenViewModel* /*viewModel*/) {
    if (m_bindView) m_bindView->OnGetToBackground();
}

// A quick second tap comes while it leaves, when it has left, or to the screen below.
void UIScreenController::DoRevoke(UIScreenViewModel* /*viewModel*/) {
    const UIViewManager* const manager = UIViewManager::Instance();
    if (!m_isClosing && manager && manager->Top() == this) Revoke();
}

void UIScreenController::OnStatusChanged(ScreenState state) {
    m_switchEvent.State = state;
    Publish(m_switchEvent);

    if (!m_isFullScreen || (state != ScreenState::Performed && state != ScreenState::Revoke)) return;
    // Through a panel the screen under it is seen as well.
    const UIViewManager& manager = *UIViewManager::Instance();
    // With A full, panel P on it and full B on top, B's Performed gives P and A alpha 0 and the
    // walk stops at A; B's Revoke gives both 1 again.
    for (const UIScreenController* below = manager.ScreenBelow(*this); below;
         below = manager.ScreenBelow(*below)) {
        const std::shared_ptr<UIScreenViewModel> covered = below->GetViewModel();
        if (!covered || below->m_isClosing) continue;
        covered->SetGroupAlpha(state == ScreenState::Performed ? 0.0f : 1.0f);
        if (below->m_isFullScreen) break;
    }
}

// --- Short ways to the services

void UIScreenController::ShowPopupBonus(const std::vector<std::shared_ptr<Item>>& collection,
                                        bool isDecompose) {
    // An empty reward list never reaches the queue.
    if (collection.empty()) return;
    UIActionManager* const queue = UIActionManager::Instance();
    queue->PushRewardList(collection, isDecompose);
    queue->PopAction();
}

void UIScreenController::ShowPopupHelp(int title, int description) {
    UIViewManager::Instance()->ShowPopupHelp(title, description);
}

}  // namespace VelmorGames
