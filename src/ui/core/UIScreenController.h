#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/mvvm/Controller.h"
#include "framework/mvvm/ViewModelManager.h"
#include "framework/services/DebugLogger.h"
#include "ui/core/IPanelView.h"
#include "ui/core/InputBlocker.h"
#include "ui/core/Tips.h"
#include "ui/core/UIScreenViewModel.h"

namespace VelmorGames {

class Item;

// How a screen is opened.
struct PerformOptions {
    bool HidePreviousScreen = false;  // takes the place of the screens below, which leave for good
    bool PlayEnterEffects = true;
    bool PlayExitEffects = true;  // of the screen that it replaces
    bool ReleaseMemory = true;    // after that one has gone
};
struct RevokeOptions {
    bool RestorePreviousScreen = true;
    bool PlayEnterEffects = true;  // of the screen below, when it was away
    bool PlayExitEffects = true;
};

// Opens, closes and serves one screen. One stem names its four parts: UIShopController, UIShopViewModel,
// UIShopView and the template "UI/UIShop". One instance for each screen lives in the container for as long
// as the program. Derive from UIScreenControllerOf below.
class UIScreenController : public Controller {
    VELMOR_CLASS(UIScreenController);

    using Callback = std::function<void()>;

    // False when the screen is open already, or while no screens can be opened; `callback` never runs then.
    // Without a view model a new one is made. `callback` runs once the screen is fully shown, or when nothing
    // came of it.
    bool Perform(std::shared_ptr<UIScreenViewModel> viewModel = nullptr, const PerformOptions& options = {},
                 Callback callback = nullptr);
    // Only from the top; otherwise an error is logged and `callback` never runs.
    void Revoke(Callback callback = nullptr, const RevokeOptions& options = {});

    // A new view model of another screen, to be filled before that is performed. Null when there is none.
    template <class T>
    static std::shared_ptr<T> CreateSubScreen() {
        return std::dynamic_pointer_cast<T>(CreateSubScreen(TypeName<T>()));
    }
    static std::shared_ptr<UIScreenViewModel> CreateSubScreen(std::string_view viewModelType);

    // Null while the screen has no view.
    virtual std::shared_ptr<UIScreenViewModel> GetViewModel() const;
    IPanelView* GetBindView() const { return m_bindView.Get(); }

    bool IsFullScreen() const { return m_isFullScreen; }
    bool IsSlidePanel() const { return m_isSlidePanel; }
    bool DestroyOnDisposed() const { return m_destoryOnDisposed; }
    // From the open step to the end of its close.
    bool IsInited() const { return m_isInited; }
    // Fully shown and not closed yet.
    bool IsPresent() const { return m_isPresent; }
    int PanelDepthSeaLevel() const { return m_panelDepthSeaLevel; }
    // As the screen was performed last.
    bool HidePreviousPanelWhenPerforming() const { return m_hidePreviousPanelWhenPerforming; }

    // A floating tip: a text of the tables or of a key, with its values.
    template <class Text, class... Args>
    static void ShowPrompt(const Text& text, const Args&... args) {
        VelmorGames::ShowPrompt(text, args...);
    }
    // Announces gains, one popup after another.
    static void ShowPopupBonus(const std::vector<std::shared_ptr<Item>>& collection,
                               bool isDecompose = false);
    static void ShowPopupHelp(int title, int description);

    // --- Hooks. Overrides call the base first.
    void Setup() override;
    // For each new view model, before whoever opens the screen fills it.
    void Initialize(ViewModel& viewModel) override;
    void DisposingViewModel(ViewModel& viewModel) override;
    void Dispose() override;
    // The view is bound and about to be shown.
    virtual void SetData(ViewModel* viewModel);
    // The screen lets go of its view.
    virtual void ClearData() {}
    virtual void OnGetToForeground(UIScreenViewModel* viewModel);
    virtual void OnGetToBackground(UIScreenViewModel* viewModel);
    // The player leaves: closes the screen.
    virtual void DoRevoke(UIScreenViewModel* viewModel);
    virtual void DoInit();
    virtual void DoDispose() {}

protected:
    // That which is being filled for the next opening, else the open screen's.
    std::shared_ptr<UIScreenViewModel> CurrentViewModel() const;

    bool m_isFullScreen = true;   // the screen below is made invisible; clear it for panels over another
    bool m_isSlidePanel = false;  // a panel of the lobby's bottom bar: its view is kept for the next time
    bool m_destoryOnDisposed = true;
    // What the help button explains, by their texts' ids. Whoever has several kinds subscribes to HelpCmd.
    struct HelpTexts {
        int Title = 0, Text = 0;
    } m_help;

    virtual void EnterScreen(Callback callback, bool playEffects);
    virtual void DisposeScreen(Callback callback, bool playEffects);

private:
    friend class UIViewManager;

    // What is left of a screen whose view is away.
    struct Memory {
        UIScreenController* m_screen = nullptr;
        std::string m_viewModel;  // as JSON
    };
    enum class Leaving { Closed, Replaced, ReplacedBelow };

    // --- Opening: the view is loaded and bound, the screen put on the stack, the view shown.
    void Replace(UIScreenController& top, std::shared_ptr<UIScreenViewModel> viewModel,
                 const PerformOptions& options, Callback callback);
    void InitAndOpenScreen(Callback callback, std::shared_ptr<UIScreenViewModel> viewModel, bool playEffects,
                           int delayFrames);
    void OpenView(bool playEffects);
    void FinishOpening();
    void FailToOpen(bool isStackUnchanged);

    // --- Closing
    void CloseAndDestroyScreen(Callback callback, bool playEffects);
    void LeaveStack(Leaving how);
    void LetGo();
    // The screen above has closed.
    void Return(const Callback& callback, bool playEffects);

    Memory Remember();
    std::shared_ptr<UIScreenViewModel> MakeViewModel();
    void GetToForeground();
    void GetToBackground(UIScreenViewModel* viewModel);
    void OnStatusChanged(ScreenState state);

    DebugLogger m_logger{"UIScreenController"};
    Ref<IPanelView> m_bindView;
    ScreenSwitchEvent m_switchEvent;
    std::weak_ptr<ViewModel> m_newViewModel;  // until its screen closes, or it ends
    std::shared_ptr<IViewModelManager> m_viewModelManager;
    int m_panelDepthSeaLevel = 0;
    int m_appliedDepth = 0;  // what the view has of it
    bool m_hidePreviousPanelWhenPerforming = true;
    bool m_isInited = false;
    bool m_isPresent = false;

    bool m_isOpening = false;
    InputBlock m_openingBlock;
    Callback m_openCallback;
    Memory m_replaced;              // comes back when this one can't be opened
    std::string m_rememberedModel;  // of its last view model, for the next opening
    bool m_isClosing = false;
    bool m_hasBeenShown = false;  // since it was opened last
};

// The base of a screen's controller:
//
//     class UIShopController : public UIScreenControllerOf<UIShopViewModel> {
//         VELMOR_CLASS(UIShopController);
//         void Wire(UIShopViewModel& model) override {
//             model.BuyCmd.Subscribe([this](int id) { Buy(id); }).EndWith(model.Bindings());
//         }
//
// OpenScreen<UIShopViewModel>() in Screens.h opens it.
template <class T>
class UIScreenControllerOf : public UIScreenController {
public:
    using ViewModelType = T;

    // Subscribe to a new view model here, before whoever opens the screen fills it.
    virtual void Wire(T& /*model*/) {}
    // Of the open screen, or of the one that is being filled. Null while it is closed.
    std::shared_ptr<T> Model() const { return std::dynamic_pointer_cast<T>(CurrentViewModel()); }

    using Controller::CreateEmpty;
    std::shared_ptr<ViewModel> CreateEmpty() override { return New<T>(); }
    void Initialize(ViewModel& viewModel) override {
        UIScreenController::Initialize(viewModel);
        if (T* const model = dynamic_cast<T*>(&viewModel)) Wire(*model);
    }
};

}  // namespace VelmorGames
