#include <algorithm>

#include "framework/kernel/GameKernel.h"
#include "framework/mvvm/ViewBase.h"
#include "framework/services/AssetManager.h"
#include "framework/services/InterfaceSDK.h"
#include "framework/services/LanguageManager.h"
#include "framework/util/DelegateX.h"
#include "platform/local/Localisation.h"
#include "platform/object/Scenes.h"
#include "platform/time/Time.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "platform/ui/PopupLayer.h"
#include "platform/ui/Selectable.h"
#include "platform/ui/TouchArea.h"
#include "platform/ui/UiEvents.h"
#include "ui/core/SortingLayers.h"
#include "ui/core/UILoadingView.h"
#include "ui/core/UITips.h"
#include "ui/core/UIViewManager.h"

// The view manager's set-up, and all that lies over every screen and survives every scene.
namespace VelmorGames {
namespace {

constexpr const char* WAITING_TEMPLATE = "UI/UINetWaitting";
constexpr const char* LOADING_TEMPLATE = "UI/Loadings/Loading_new";
constexpr const char* ITEM_TIPS_TEMPLATE = "UI/UIItemTips";
constexpr const char* TIPS_TEMPLATE = "UI/UITips";

constexpr int TRANSITION_ORDER = 1;
constexpr int BLOCKER_ORDER = 10;
constexpr int ITEM_TIPS_ORDER = 22;
constexpr int LOADING_ORDER = 23;

constexpr float FADE_SECONDS = 1;
constexpr float PAYMENT_SECONDS = 60;  // for the platform's answer; then the same goods can be ordered again
constexpr int PURCHASE_TITLE = 101000079;
constexpr const char* PURCHASE_MESSAGE = "UI_PURCHASE_MSG_OVERTIME";

enum class Scaling { None, ToReference };

Canvas* CreateCanvas(const char* name, int order, Scaling scaling) {
    SceneObject* const object = SceneObject::CreateUi(name, nullptr);
    Scenes::KeepAcrossScenes(object);
    Canvas* const canvas = object->Add<Canvas>();
    canvas->SetSortingLayer(static_cast<int>(SortingLayer::Overlays));
    canvas->SetOrder(order);
    if (scaling == Scaling::ToReference) object->Add<CanvasScaler>()->SetFits(true);
    return canvas;
}

}  // namespace

struct UIViewManager::Overlays {
    Ref<Canvas> m_blocker, m_loadingCanvas, m_itemTipsCanvas, m_fadeCanvas;
    int m_loadingCounter = 0;  // what is shown on the loading canvas

    Ref<SceneObject> m_netWaitting, m_loadingText;
    std::vector<InputBlock> m_waits;  // for replies that are awaited
    float m_netTimer = -1;            // seconds until the overlay comes, -1 while none is due
    bool m_isWaitShown = false;       // because of them
    InputBlock m_directBlock;         // while the overlay was opened directly

    Ref<UILoadingView> m_loadingView;
    InputBlock m_loadingBlock;
    std::vector<std::pair<std::string, std::string>> m_laterTips;  // texts and signs, for when it has gone

    Ref<UIItemTips> m_itemTips;

    Ref<Image> m_fadeOverlay;
    bool m_isFadedIn = false;

    Canvas* LoadingCanvas() {
        if (!m_loadingCanvas) {
            m_loadingCanvas = CreateCanvas("LoadingCanvas", LOADING_ORDER, Scaling::ToReference);
            m_loadingCanvas->Object()->SetActive(m_loadingCounter > 0);
        }
        return m_loadingCanvas.Get();
    }
    void CountLoadingCanvas(int change) {
        m_loadingCounter = std::max(0, m_loadingCounter + change);
        LoadingCanvas()->Object()->SetActive(m_loadingCounter > 0);
    }
    bool IsWaitShown() const { return m_isWaitShown || m_directBlock.IsHeld(); }
    void ShowWaitingObject() {
        if (m_netWaitting) m_netWaitting->SetActive(IsWaitShown());
    }
};

UIViewManager::UIViewManager()
    : m_overlays(std::make_unique<Overlays>()), m_blocker([this](int count) {
          if (m_overlays->m_blocker) m_overlays->m_blocker->Object()->SetActive(count > 0);
          Log::Plain(Format("{0} m_counter={1}", count > m_lastBlockCount ? "Block" : "Unblock", count));
          m_lastBlockCount = count;
      }) {}

UIViewManager::~UIViewManager() = default;

void UIViewManager::OnCreated() {
    SystemServiceComponent::OnCreated();
    WaitingOverlay::Provide(this);
    Popups::Provide(this);
    Utility::SetSpriteLoader(this);
}

void UIViewManager::OnDestroyed() {
    Utility::SetSpriteLoader(nullptr);
    const Overlays& overlays = *m_overlays;
    for (const Ref<Canvas>& canvas :
         {overlays.m_blocker, overlays.m_loadingCanvas, overlays.m_itemTipsCanvas, overlays.m_fadeCanvas}) {
        if (canvas) canvas->Object()->Destroy();
    }
    SystemServiceComponent::OnDestroyed();
}

void UIViewManager::Setup() {
    SystemServiceComponent::Setup();
    UiEvents::Sent()
        .Subscribe([](const std::string& name, SceneObject* sender) { Log::Plain(name, sender); })
        .EndWith(Disposer());
    Selectable::Refused()
        .Subscribe([this](const Selectable& widget) {
            const std::string* const text = Localisation::Find(widget.Why());
            if (!widget.Why().empty()) LocalizeTips(text ? *text : widget.Why());
        })
        .EndWith(Disposer());
    OnEvent<ViewDestroyedEvent>()
        .Subscribe([this](const ViewDestroyedEvent& event) { OnViewDestroyed(event.View); })
        .EndWith(Disposer());
    OnEvent<ViewModelDestroyedEvent>()
        .Subscribe([this](const ViewModelDestroyedEvent& event) { ShowPopup(*event.ViewModel); })
        .EndWith(Disposer());
    OnEvent<ScreenSwitchEvent>()
        .Subscribe([this](const ScreenSwitchEvent& event) { OnScreenSwitched(event); })
        .EndWith(Disposer());
    OnEvent<SceneLoaderEvent>()
        .Subscribe([this](const SceneLoaderEvent& event) {
            if (event.State == SceneState::Loading || event.State == SceneState::Update ||
                event.State == SceneState::Instantiating) {
                SetProgress(event.Progress);
            }
        })
        .EndWith(Disposer());
}

Routine UIViewManager::SetupAsync() {
    Overlays& overlays = *m_overlays;
    const auto load = [](const char* address, SceneObject* parent, std::function<void(SceneObject*)> take) {
        return AssetManager::Instance()->LoadAssetAsync<SceneObject>(
            address, [parent = Ref<SceneObject>(parent), take = std::move(take)](
                         bool, const std::string&, const std::shared_ptr<SceneObject>& original) {
                if (!original || !parent) return;
                SceneObject* const object = Clone(original, parent.Get());
                object->SetActive(false);
                take(object);
            });
    };

    SceneObject* const loadingCanvas = overlays.LoadingCanvas()->Object();
    co_await load(WAITING_TEMPLATE, loadingCanvas, [&overlays](SceneObject* object) {
        overlays.m_netWaitting = object;
        SceneObject* const second = object->ChildCount() > 1 ? object->Child(1) : nullptr;
        if (second && second->Name() == "Loading") overlays.m_loadingText = second;
    });
    co_await NextFrame();
    co_await load(LOADING_TEMPLATE, loadingCanvas, [&overlays](SceneObject* object) {
        overlays.m_loadingView = object->Get<UILoadingView>();
    });
    co_await NextFrame();
    overlays.m_blocker = CreateCanvas("BlockerCanvas", BLOCKER_ORDER, Scaling::None);
    SceneObject* const shield = SceneObject::CreateUi("Shield", overlays.m_blocker->Object());
    shield->Rect()->Stretch();
    shield->Add<TouchArea>();
    overlays.m_blocker->Object()->SetActive(IsBlock());
    co_await NextFrame();
    overlays.m_itemTipsCanvas = CreateCanvas("ItemTipsCanvas", ITEM_TIPS_ORDER, Scaling::ToReference);
    overlays.m_itemTipsCanvas->Object()->SetActive(false);
    co_await load(ITEM_TIPS_TEMPLATE, overlays.m_itemTipsCanvas->Object(),
                  [&overlays](SceneObject* object) { overlays.m_itemTips = object->Get<UIItemTips>(); });
    PopupLayer::Canvas()->Get<Canvas>()->SetSortingLayer(static_cast<int>(SortingLayer::Popups));
    co_await NextFrame();
    HideLoading();
}

void UIViewManager::Shutdown() {
    m_overlays->m_loadingText = nullptr;
    if (AssetManager* const assets = AssetManager::Instance()) {
        assets->Release(LOADING_TEMPLATE);
        assets->Release(WAITING_TEMPLATE);
    }
}

void UIViewManager::OnUpdate(int /*time*/, int delta) {
    const float seconds = static_cast<float>(delta) / 1000;
    Overlays& overlays = *m_overlays;
    if (overlays.m_netTimer > 0) {
        overlays.m_netTimer -= seconds;
        if (overlays.m_netTimer <= 0) {
            overlays.m_netTimer = -1;
            TryShowWaiting();
        }
    }
    if (!overlays.IsWaitShown() || WaitPurchaseOverTime <= 0) return;
    if (OpenPurchaseOverTimer) {
        WaitPurchaseOverTime -= seconds;
    } else if (auto& payment = InterfaceSDK::AwaitedPayment;
               payment && (payment->Waited += seconds) >= PAYMENT_SECONDS) {
        WaitPurchaseOverTime = 0;
    }
    if (WaitPurchaseOverTime > 0) return;
    HideWaiting(true);
    ShowConfirm(LanguageManager::GetText(PURCHASE_TITLE), LanguageManager::GetText(PURCHASE_MESSAGE), false);
}

InputBlock UIViewManager::Block() {
    return m_blocker.Block();
}

// --- Waiting for the server

void UIViewManager::ShowWaiting(bool isHideLoadingText) {
    Overlays& overlays = *m_overlays;
    if (overlays.m_loadingText) overlays.m_loadingText->SetActive(!isHideLoadingText);
    overlays.m_waits.push_back(Block());
    if (overlays.m_netTimer <= 0) overlays.m_netTimer = NET_WAITING_DELAY;
}

void UIViewManager::HideWaiting(bool instant) {
    Overlays& overlays = *m_overlays;
    if (overlays.m_loadingText) overlays.m_loadingText->SetActive(true);
    if (!overlays.m_waits.empty()) overlays.m_waits.pop_back();
    if (!overlays.m_waits.empty() || !instant) return;
    overlays.m_netTimer = -1;
    if (!std::exchange(overlays.m_isWaitShown, false)) return;
    overlays.CountLoadingCanvas(-1);
    overlays.ShowWaitingObject();
}

void UIViewManager::TryShowWaiting() {
    Overlays& overlays = *m_overlays;
    if (overlays.m_waits.empty() || std::exchange(overlays.m_isWaitShown, true)) return;
    overlays.CountLoadingCanvas(1);
    overlays.ShowWaitingObject();
}

void UIViewManager::ShowNetWaitting(bool show) {
    Overlays& overlays = *m_overlays;
    if (show == overlays.m_directBlock.IsHeld()) return;
    overlays.m_directBlock = show ? Block() : InputBlock();
    overlays.CountLoadingCanvas(show ? 1 : -1);
    overlays.ShowWaitingObject();
}

// --- Loading

void UIViewManager::ShowLoading(Callback callback) {
    Overlays& overlays = *m_overlays;
    // Whoever changes the scene in it must not wait for a picture.
    if (!overlays.m_loadingView) return DelegateX::InvokeSafely(callback);
    overlays.m_loadingView->Show();
    if (!overlays.m_loadingBlock.IsHeld()) {
        overlays.m_loadingBlock = Block();
        overlays.CountLoadingCanvas(1);
    }
    SetProgress(0);
    if (callback) callback();
}

void UIViewManager::SetProgress(float value) {
    Log::Plain(Format("Progress + {0}", value));
    if (m_overlays->m_loadingView) m_overlays->m_loadingView->SetProgress(value);
}

void UIViewManager::HideLoading() {
    Overlays& overlays = *m_overlays;
    if (overlays.m_loadingBlock.IsHeld()) {
        overlays.m_loadingBlock.Release();
        overlays.CountLoadingCanvas(-1);
    }
    if (overlays.m_loadingView) overlays.m_loadingView->Hide();
    for (const auto& [text, sign] : std::exchange(overlays.m_laterTips, {}))
        LocalizeTips(text, sign);
}

bool UIViewManager::IsLoading() const {
    return m_overlays->m_loadingBlock.IsHeld();
}

// --- Fading

void UIViewManager::FadeIn(Callback action) {
    Overlays& overlays = *m_overlays;
    if (!overlays.m_fadeCanvas) {
        overlays.m_fadeCanvas = CreateCanvas("TransitionCanvas", TRANSITION_ORDER, Scaling::None);
        SceneObject* const overlay = SceneObject::CreateUi("Overlay", overlays.m_fadeCanvas->Object());
        overlay->Rect()->Stretch();
        overlays.m_fadeOverlay = overlay->Add<Image>();
    }
    overlays.m_fadeOverlay->SetColour(Colour{0, 0, 0, 0});
    Start(Fade(1, std::move(action)));
}

void UIViewManager::FadeOut() {
    Start(Fade(0, nullptr));
}

Routine UIViewManager::Fade(float alpha, Callback action) {
    Overlays& overlays = *m_overlays;
    const bool isIn = alpha > 0;
    while (!isIn && !overlays.m_isFadedIn)
        co_await EndOfFrame();
    overlays.m_isFadedIn = false;

    for (float time = 0; time < FADE_SECONDS / 2 && overlays.m_fadeOverlay; co_await EndOfFrame()) {
        time += Time::Delta().Seconds();
        const float share = std::clamp(time / (FADE_SECONDS / 2), 0.0f, 1.0f);
        overlays.m_fadeOverlay->SetAlpha(isIn ? share : 1 - share);
    }
    co_await EndOfFrame();
    if (isIn) {
        overlays.m_isFadedIn = true;
        DelegateX::InvokeSafely(action);
    } else if (overlays.m_fadeCanvas) {
        overlays.m_fadeCanvas->Object()->Destroy();
    }
}

// --- Tips

void UIViewManager::LocalizeTips(const std::string& msg, bool useRes) {
    LocalizeTips(useRes ? LanguageManager::GetText(msg) : msg);
}

void UIViewManager::LocalizeTips(const std::string& text, const std::string& sign) {
    Overlays& overlays = *m_overlays;
    // Nobody would see it below the loading view, and it would go with the scene.
    if (overlays.m_loadingBlock.IsHeld()) return overlays.m_laterTips.push_back({text, sign});
    AssetManager::Instance()->InstantiateAsync(
        TIPS_TEMPLATE, nullptr, [self = Ref<UIViewManager>(this), text, sign](bool, SceneObject* object) {
            if (object && self && self->m_overlays->m_loadingBlock.IsHeld()) {
                object->Destroy();
                return self->m_overlays->m_laterTips.push_back({text, sign});
            }
            if (UITips* const tips = object ? object->Get<UITips>() : nullptr) tips->SetText(text, sign);
        });
}

void UIViewManager::ShowItemTips(int itemId, SceneObject* target) {
    Overlays& overlays = *m_overlays;
    if (!overlays.m_itemTips) return;
    overlays.m_itemTipsCanvas->Object()->SetActive(true);
    overlays.m_itemTips->Object()->SetActive(true);
    overlays.m_itemTips->SetItem(itemId, target);
}

void UIViewManager::HideItemTips() {
    Overlays& overlays = *m_overlays;
    if (!overlays.m_itemTips) return;
    overlays.m_itemTipsCanvas->Object()->SetActive(false);
    overlays.m_itemTips->Object()->SetActive(false);
}

}  // namespace VelmorGames
