#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/services/DebugLogger.h"
#include "platform/content/Content.h"
#include "ui/core/IPanelView.h"
#include "ui/core/Overlays.h"
#include "ui/core/PictureLoader.h"
#include "ui/core/UIActionManager.h"
#include "ui/core/UIMessageBoxController.h"
#include "ui/core/UIScreenController.h"

namespace VelmorGames {

namespace Protocol {
struct PlayerSummaryInfoProto;
}
class Equip;
class IViewBase;
class PackItem;
enum class UIActivityTypeEnum;

// All that lies on the player's display, in one service for the whole game: here the stack of screens and the
// popups over them, in Overlays.h what lies above those, in PictureLoader.h what fills their pictures.
// Only this folder and the loaders of scenes include this. Everybody else takes Screens.h, Tips.h, Ask.h and
// ui/widgets/Pictures.h.
class UIViewManager : public Overlays, public PictureLoader, public IPanelContainer, public Popups {
    VELMOR_CLASS(UIViewManager);

    static constexpr int PANEL_DEPTH_DELTA = 10;
    static constexpr int PANEL_DEFAULT_TOP_DEPTH = 10;

    // === The stack of screens, bottom first. It takes work from Restore on, until it is released.

    bool IsActive() const { return m_isActive; }
    // For battles, which have their own screens and restore none.
    void SetIsActive(bool isActive);
    // Null, and an error while inactive; null for an empty stack.
    UIScreenController* Peek() const;
    UIScreenController* Pop();
    void Push(UIScreenController* screen);
    void ForceRemove(UIScreenController* screen);
    // Top first, without so many at either end.
    std::vector<UIScreenController*> GetScreens(int skipTopCount, int skipBottomCount) const;
    template <class T>
    bool HasScreen() const {
        return HasScreen(TypeName<T>());
    }
    bool HasScreen(std::string_view controllerName) const;
    int GetScreensCount() const { return static_cast<int>(m_screenList.size()); }

    // These leave each screen as the player would, through its DoRevoke.
    // Closes the top.
    void RevokeCurrentScreen(Callback callback = nullptr, const RevokeOptions& options = {});
    // Closes all, one after another.
    void RevokeToBottom(Callback callback = nullptr, const RevokeOptions& options = {});
    // Closes down to that screen, or opens it when it isn't there.
    template <class T>
    void RevokeToTargetScreen(Callback callback = nullptr, const RevokeOptions& options = {}) {
        RevokeToTargetScreen(TypeName<T>(), std::move(callback), options);
    }
    void RevokeToTargetScreen(std::string_view controllerName, Callback callback,
                              const RevokeOptions& options);
    // Closes all at once and switches the stack off: a battle begins.
    void ReleaseAllPanel(Callback callback = nullptr);
    // Forgets all and switches the stack off: the player is back at the entry.
    void Clear();

    // Before the lobby's scene goes, and once it is there again. The callbacks always run.
    void SaveAndRelease(Callback callback = nullptr, bool playEffects = false);
    void Restore(Callback callback = nullptr, bool playEffects = true);

    // --- IPanelContainer
    int TopDepth() const override;
    void AdjustDepth(IPanelView* panel, int order) override;
    void OnPanelHidden(IPanelView* /*panel*/) override {}

    // === The screens' views

    // False, with an error, when the name is taken.
    bool RegisterScreen(std::string_view name, IPanelView* screenView);
    // Destroys the view, or keeps it for the next time. False, with an error, for an unknown name.
    bool UnregisterScreen(std::string_view name, bool cache);
    bool UnregisterScreen(const UIScreenController& ctrl);
    // A view that was kept, or null.
    IPanelView* TryGetCachedScreen(const UIScreenViewModel& viewModel);
    // Loads the model's view, binds and registers it under `parent`, by default that of all screens.
    // `callback` gets it, or null when it couldn't be loaded.
    void LoadPanel(std::function<void(IPanelView*)> callback, std::shared_ptr<UIScreenViewModel> viewModel,
                   SceneObject* parent = nullptr);
    // Keeps a view ready for the first opening. Await it.
    template <class Controller>
    Routine PreloadPanel() {
        return PreloadPanel(std::string(TypeName<Controller>()));
    }
    Routine PreloadPanel(std::string controllerName);
    // Only loads the template of a view's class.
    LoadHandle<SceneObject> PreloadTemplate(std::string_view viewName);
    static std::string FindViewPath(const UIScreenViewModel& viewModel) { return viewModel.ViewAddress(); }

    // === Popups. Those for everyday use are in Screens.h.

    // Shown as soon as its template is there, subscribed to or not. The result comes once, when it closes.
    Observable<DialogResult> ShowPopup(std::string popupName,
                                       std::shared_ptr<UIMessageBoxContentViewModel> content = nullptr);
    bool HasPopup() const;
    // When a scene ends: what was asked there has no meaning any more. Notices stay until they have been read.
    void CloseQuestions();
    // Makes the popups that are open invisible while the screen of this view model needs the whole display:
    // until ShowPopup, or until the view model ends, whether or not the screen was ever opened. What that
    // screen itself asks is seen.
    void HidePopup(const ViewModel& screen);
    void ShowPopup(const ViewModel& screen);

    Observable<DialogResult> ShowConfirm(const std::string& title, const std::string& content,
                                         bool isPrompt) override;
    Observable<DialogResult> ShowBuyPopup(int cost, const std::string& key, const std::string& ext = "");
    // At once; UIScreenController's waits for its turn.
    Observable<DialogResult> ShowPopupBonus(const std::vector<std::shared_ptr<Item>>& collection,
                                            bool isDecompose);
    Observable<DialogResult> ShowPopupHelp(int title, int description, const std::string& ext = "");
    Observable<DialogResult> ShowPopupItem(int id, int count);
    Observable<DialogResult> ShowPopupItem(std::shared_ptr<PackItem> item);
    Observable<DialogResult> ShowPopupItem(std::shared_ptr<Equip> item);
    // One hero in full, on a screen of its own. `ower` is the player who has the card; null for one's own.
    void ShowCard(const std::shared_ptr<Card>& card, Callback callback = nullptr,
                  bool playEnterEffects = true,
                  std::shared_ptr<Protocol::PlayerSummaryInfoProto> ower = nullptr);

    // For the reward queue, which hears when they have been closed.
    void OpenRewardListView(const std::shared_ptr<UIActionManager::ParamRewardList>& param);
    void OpenTeamLevelUpDlg(const std::shared_ptr<UIActionManager::ParamTeamLevelUp>& param);
    void OpenPlayerLevelUpView(const std::shared_ptr<UIActionManager::ParamPlayerLevelUp>& param);
    void OpenPlayerVipLevelUpView(const std::shared_ptr<UIActionManager::ParamPlayerVipLevelUp>& param);
    void OpenNewCardListView(const std::shared_ptr<UIActionManager::ParamNewCardList>& param);
    void OpenPopupActivityBoardView(const std::shared_ptr<UIActionManager::ParamTimeLimitPackage>& param,
                                    UIActivityTypeEnum type);

    // A number in a text of the tables; "" in a language that they lack.
    static std::string LocalStringFormat(int textID, int64_t num);

    // --- Service
    void OnCreated() override;
    void OnDestroyed() override;
    void Setup() override;

private:
    friend class UIScreenController;

    // Views by name: those that serve a screen, and those that are kept for one.
    struct ScreenEntry {
        std::string Name;
        Ref<IPanelView> ScreenView;
    };

    // A screen that was open when the stack was saved, or whose view is away.
    struct SavedScreen {
        UIScreenController::Memory m_memory;
        bool m_hasView = true;  // else it gets one when it comes to the top
    };
    struct HiddenPopups {
        const ViewModel* m_screen;  // only compared
        std::vector<Ref<SceneObject>> m_frames;
    };
    // What a navigation wants of the screen that it closes.
    struct Revoking {
        RevokeOptions m_options;
        Callback m_callback;
    };

    // --- For the controllers
    UIScreenController* Top() const { return m_screenList.empty() ? nullptr : m_screenList.back(); }
    UIScreenController* ScreenBelow(const UIScreenController& screen) const;
    void Remove(UIScreenController* screen) { std::erase(m_screenList, screen); }
    // Gives the top its view back, and to those below that can be seen with it.
    void ReopenTop(const Callback& callback, bool playEffects);
    void DestroyView(IPanelView* view);

    // One after another, bottom first; `callback` runs at the end, or when the stack is switched meanwhile.
    struct Reopening {
        std::vector<SavedScreen> m_screens;
        Callback m_callback;
        bool m_hasEffects;  // of the top
        int m_run;
    };
    void Reopen(std::vector<SavedScreen> screens, Callback callback, bool playEffects);
    void Reopen(const std::shared_ptr<Reopening>& reopening, size_t index);
    void ReleaseScreens();
    void OnScreenSwitched(const ScreenSwitchEvent& event);
    void OnViewDestroyed(IViewBase* view);
    IPanelView* MakeView(const std::shared_ptr<SceneObject>& original, SceneObject* parent);
    void LoadPopup(const std::shared_ptr<UIMessageBoxViewModel>& popup);

    DebugLogger m_logger{"UIViewManager"};
    bool m_isActive = false;
    std::vector<UIScreenController*> m_screenList;
    std::vector<SavedScreen> m_screenBackup;
    int m_run = 0;  // another one each time the stack is switched
    Revoking* m_revoking = nullptr;
    std::vector<ScreenEntry> m_screenGameObjects, m_screenPools;
    std::vector<HiddenPopups> m_hiddenPopups;
};

}  // namespace VelmorGames
