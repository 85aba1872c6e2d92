/*
 * Draws what lies over the screens: the waiting sign, the loading view, the fade, item tips and a
 * shield against touches. SetupAsync builds most of it over several frames, so the other methods
 * have to work while parts are still null. Waiting and loading share one canvas, which is active
 * while m_loadingCounter is above zero; whoever raises the counter must lower it exactly once.
 * Touches are held off separately, by the blocks that each of them keeps.
 */
#include "ui/core/Overlays.h"

#include <algorithm>

#include "framework/kernel/SceneEvents.h"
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

namespace VelmorGames {
namespace {

constexpr const char* WAITING_TEMPLATE = "UI/UINetWaitting";
constexpr const char* LOADING_TEMPLATE = "UI/Loadings/Loading_new";
constexpr const char* ITEM_TIPS_TEMPLATE = "UI/UIItemTips";
constexpr const char* TIPS_TEMPLATE = "UI/UITips";

// Places within the one sorting layer that all these canvases share, so they matter only relative
// to each other.
constexpr int TRANSITION_ORDER = 1;
constexpr int BLOCKER_ORDER = 10;
constexpr int ITEM_TIPS_ORDER = 22;
constexpr int LOADING_ORDER = 23;

constexpr float FADE_SECONDS = 1;
constexpr float PAYMENT_SECONDS = 60;  // for the platform's answer; then the same goods can be ordered again
constexpr const char* PURCHASE_MESSAGE = "UI_PURCHASE_MSG_OVERTIME";

enum class Scaling { None, ToReference };

// The canvas outlives scene changes, so it stays until it is destroyed explicitly.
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

// The direction comes from the previous count: 1 to 2 logs "Block" and 2 to 1 "Unblock", with the
// shield active in both cases. Before the shield exists only the count is noted.
void Overlays::OnBlockChanged(int count) {
    if (m_blockerCanvas) m_blockerCanvas->Object()->SetActive(count > 0);
    Log::Plain(Format("{0} m_counter={1}", count > m_lastBlockCount ? "Block" : "Unblock", count));
    m_lastBlockCount = count;
}

// Made at first use, which may come before SetupAsync, and then shown or hidden by what has been
// counted so far.
Canvas* Overlays::LoadingCanvas() {
    if (!m_loadingCanvas) {
        m_loadingCanvas = CreateCanvas("LoadingCanvas", LOADING_ORDER, Scaling::ToReference);
        m_loadingCanvas->Object()->SetActive(m_loadingCounter > 0);
    }
    return m_loadingCanvas.Get();
}

// With loading and a wait both shown the counter is 2; when loading ends it is 1 and the canvas
// stays. It doesn't fall below zero.
void Overlays::CountLoadingCanvas(int change) {
    m_loadingCounter = std::max(0, m_loadingCounter + change);
    LoadingCanvas()->Object()->SetActive(m_loadingCounter > 0);
}

// Delayed and direct waits share this one object, so it follows the combined state and not the
// caller's own flag. Call it after that state has changed.
void Overlays::ShowWaitingObject() {
    if (m_netWaitting) m_netWaitting->SetActive(IsWaitShown());
}

// --- Service

void Overlays::OnCreated() {
    SystemServiceComponent::OnCreated();
    WaitingOverlay::Provide(this);
}

void Overlays::OnDestroyed() {
    // No scene change removes these canvases, and what was built on them goes with them.
    for (const Ref<Canvas>& canvas : {m_blockerCanvas, m_loadingCanvas, m_itemTipsCanvas, m_fadeCanvas}) {
        if (canvas) canvas->Object()->Destroy();
    }
    SystemServiceComponent::OnDestroyed();
}

void Overlays::Setup() {
    SystemServiceComponent::Setup();
    UiEvents::Sent()
        .Subscribe([](const std::string& name, SceneObject* sender) { Log::Plain(name, sender); })
        .EndWith(Disposer());
    Selectable::Refused()
        .Subscribe([this](const Selectable& widget) {
            // A reason without a translation is shown as it stands; a widget with an empty reason
            // is refused silently.
            const std::string* const text = Localisation::Find(widget.Why());
            if (!widget.Why().empty()) LocalizeTips(text ? *text : widget.Why());
        })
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

Routine Overlays::SetupAsync() {
    const auto load = [](const char* address, SceneObject* parent, std::function<void(SceneObject*)> take) {
        return AssetManager::Instance()->LoadAssetAsync<SceneObject>(
            address, [parent = Ref<SceneObject>(parent), take = std::move(take)](
                         bool, const std::string&, const std::shared_ptr<SceneObject>& original) {
                // The original is null when loading failed, and the parent may have been destroyed
                // in the meantime, which is why it is captured as a Ref.
                if (!original || !parent) return;
                SceneObject* const object = Clone(original, parent.Get());
                object->SetActive(false);
                take(object);
            });
    };

    SceneObject* const loadingCanvas = LoadingCanvas()->Object();
    co_await load(WAITING_TEMPLATE, loadingCanvas, [this](SceneObject* object) {
        m_netWaitting = object;
        // The text is recognised by place and name. In a template without it m_loadingText stays
        // null, and the waiting methods skip it.
        SceneObject* const second = object->ChildCount() > 1 ? object->Child(1) : nullptr;
        if (second && second->Name() == "Loading") m_loadingText = second;
    });
    co_await NextFrame();
    co_await load(LOADING_TEMPLATE, loadingCanvas,
                  [this](SceneObject* object) { m_loadingView = object->Get<UILoadingView>(); });
    co_await NextFrame();
    m_blockerCanvas = CreateCanvas("BlockerCanvas", BLOCKER_ORDER, Scaling::None);
    SceneObject* const shield = SceneObject::CreateUi("Shield", m_blockerCanvas->Object());
    shield->Rect()->Stretch();
    shield->Add<TouchArea>();
    // Catches up with blocks that were taken before there was a shield.
    m_blockerCanvas->Object()->SetActive(IsBlock());
    co_await NextFrame();
    m_itemTipsCanvas = CreateCanvas("ItemTipsCanvas", ITEM_TIPS_ORDER, Scaling::ToReference);
    m_itemTipsCanvas->Object()->SetActive(false);
    co_await load(ITEM_TIPS_TEMPLATE, m_itemTipsCanvas->Object(),
                  [this](SceneObject* object) { m_itemTips = object->Get<UIItemTips>(); });
    PopupLayer::Canvas()->Get<Canvas>()->SetSortingLayer(static_cast<int>(SortingLayer::Popups));
    co_await NextFrame();
    HideLoading();
}

void Overlays::Shutdown() {
    m_loadingText = nullptr;
    if (AssetManager* const assets = AssetManager::Instance()) {
        assets->Release(LOADING_TEMPLATE);
        assets->Release(WAITING_TEMPLATE);
    }
}

void Overlays::OnUpdate(int /*time*/, int delta) {
    // The delta comes in milliseconds, so 16 becomes 0.016 seconds.
    const float seconds = static_cast<float>(delta) / 1000;
    if (m_netTimer > 0) {
        m_netTimer -= seconds;
        if (m_netTimer <= 0) {
            // A value of zero or less means that no countdown runs, so the sign is tried once for
            // each countdown.
            m_netTimer = -1;
            TryShowWaiting();
        }
    }
    // The purchase limit counts only while the waiting sign is shown and a limit is set. Once it
    // has run out, this line also keeps the message from appearing again in the next frame.
    if (!IsWaitShown() || WaitPurchaseOverTime <= 0) return;
    if (OpenPurchaseOverTimer) {
        // One of two clocks applies. Here the limit itself runs down: 5 seconds less a delta of
        // 500 leaves 4.5. Otherwise the awaited payment adds up its own time, and at
        // PAYMENT_SECONDS the limit is set to zero to reach the same ending below.
        WaitPurchaseOverTime -= seconds;
    } else if (auto& payment = InterfaceSDK::AwaitedPayment;
               payment && (payment->Waited += seconds) >= PAYMENT_SECONDS) {
        WaitPurchaseOverTime = 0;
    }
    if (WaitPurchaseOverTime > 0) return;
    HideWaiting(true);
    Popups::Current().ShowConfirm(LanguageManager::GetText(LanguageManager::TITLE_REMINDER),
                                  LanguageManager::GetText(PURCHASE_MESSAGE), false);
}

// --- Waiting for the server

void Overlays::ShowWaiting(bool isHideLoadingText) {
    if (m_loadingText) m_loadingText->SetActive(!isHideLoadingText);
    // Touches are blocked at once, but the sign comes only after the delay, so a quick reply
    // doesn't make it flash. A second wait doesn't restart a running countdown.
    m_waits.push_back(Block());
    if (m_netTimer <= 0) m_netTimer = NET_WAITING_DELAY;
}

// Gives up one wait with its block; the blocks are alike, so it doesn't matter which. The sign and
// the countdown are ended only by an instant call that leaves no waits.
void Overlays::HideWaiting(bool instant) {
    if (m_loadingText) m_loadingText->SetActive(true);
    if (!m_waits.empty()) m_waits.pop_back();
    if (!m_waits.empty() || !instant) return;
    m_netTimer = -1;
    // If the reply came before the delay was over, the sign was never counted, and lowering the
    // counter would hide somebody else's canvas.
    if (!std::exchange(m_isWaitShown, false)) return;
    CountLoadingCanvas(-1);
    ShowWaitingObject();
}

void Overlays::TryShowWaiting() {
    // The countdown may run out after the last wait has gone. The order of the tests matters:
    // without waits the flag must stay unset, because nothing is counted for it.
    if (m_waits.empty() || std::exchange(m_isWaitShown, true)) return;
    CountLoadingCanvas(1);
    ShowWaitingObject();
}

void Overlays::ShowNetWaitting(bool show) {
    // This wait has no delay and doesn't nest: repeating the same value changes nothing, which
    // keeps the counter balanced.
    if (show == m_directBlock.IsHeld()) return;
    m_directBlock = show ? Block() : InputBlock();
    CountLoadingCanvas(show ? 1 : -1);
    ShowWaitingObject();
}

// --- Loading

void Overlays::ShowLoading(Callback callback) {
    // Whoever changes the scene in it must not wait for a picture.
    if (!m_loadingView) return DelegateX::InvokeSafely(callback);
    m_loadingView->Show();
    // Showing it again while it is up takes no second block or count, so a single HideLoading
    // undoes any number of calls.
    if (!m_loadingBlock.IsHeld()) {
        m_loadingBlock = Block();
        CountLoadingCanvas(1);
    }
    SetProgress(0);
    // Runs last, with touches already blocked and the progress back at zero.
    if (callback) callback();
}

void Overlays::SetProgress(float value) {
    Log::Plain(Format("Progress + {0}", value));
    if (m_loadingView) m_loadingView->SetProgress(value);
}

void Overlays::HideLoading() {
    if (m_loadingBlock.IsHeld()) {
        m_loadingBlock.Release();
        CountLoadingCanvas(-1);
    }
    if (m_loadingView) m_loadingView->Hide();
    // The list is emptied before the loop because LocalizeTips can add to it. The block was
    // released above, so these tips now go on to be instantiated instead of being put back.
    for (const auto& [text, sign] : std::exchange(m_laterTips, {}))
        LocalizeTips(text, sign);
}

// --- Fading

void Overlays::FadeIn(Callback action) {
    // Each fade out destroys the canvas, so the next fade in builds a new one.
    if (!m_fadeCanvas) {
        m_fadeCanvas = CreateCanvas("TransitionCanvas", TRANSITION_ORDER, Scaling::None);
        SceneObject* const overlay = SceneObject::CreateUi("Overlay", m_fadeCanvas->Object());
        overlay->Rect()->Stretch();
        m_fadeOverlay = overlay->Add<Image>();
    }
    m_fadeOverlay->SetColour(Colour{0, 0, 0, 0});
    Start(Fade(1, std::move(action)));
}

void Overlays::FadeOut() {
    Start(Fade(0, nullptr));
}

Routine Overlays::Fade(float alpha, Callback action) {
    const bool isIn = alpha > 0;
    // A fade out waits here until a fade in has finished, so it can be requested right after
    // FadeIn without cutting it short.
    while (!isIn && !m_isFadedIn)
        co_await EndOfFrame();
    // Used up by this fade; the next fade out needs a new fade in.
    m_isFadedIn = false;

    // Each direction takes half of FADE_SECONDS, here 0.5 seconds. After 0.125 seconds the share
    // is 0.25, which gives an alpha of 0.25 on the way in and 0.75 on the way out. The clamp
    // catches a long last frame, and the loop ends early if the overlay is destroyed.
    for (float time = 0; time < FADE_SECONDS / 2 && m_fadeOverlay; co_await EndOfFrame()) {
        time += Time::Delta().Seconds();
        const float share = std::clamp(time / (FADE_SECONDS / 2), 0.0f, 1.0f);
        m_fadeOverlay->SetAlpha(isIn ? share : 1 - share);
    }
    co_await EndOfFrame();
    if (isIn) {
        // Set before the action, so that a FadeOut begun inside it finds the screen already dark.
        m_isFadedIn = true;
        DelegateX::InvokeSafely(action);
    } else if (m_fadeCanvas) {
        m_fadeCanvas->Object()->Destroy();
    }
}

// --- Tips

void Overlays::LocalizeTips(const std::string& msg, bool useRes) {
    LocalizeTips(useRes ? LanguageManager::GetText(msg) : msg);
}

void Overlays::LocalizeTips(const std::string& text, const std::string& sign) {
    // Nobody would see it below the loading view, and it would go with the scene.
    if (m_loadingBlock.IsHeld()) return m_laterTips.push_back({text, sign});
    AssetManager::Instance()->InstantiateAsync(
        TIPS_TEMPLATE, nullptr, [self = Ref<Overlays>(this), text, sign](bool, SceneObject* object) {
            // Loading may have begun while the tip was being instantiated. The object is then
            // thrown away and the text kept for HideLoading, as if the tip had been requested
            // later.
            if (object && self && self->m_loadingBlock.IsHeld()) {
                object->Destroy();
                return self->m_laterTips.push_back({text, sign});
            }
            if (UITips* const tips = object ? object->Get<UITips>() : nullptr) tips->SetText(text, sign);
        });
}

void Overlays::ShowItemTips(int itemId, SceneObject* target) {
    if (!m_itemTips) return;
    // Both are switched because setup leaves the canvas and the tips object inactive separately.
    // Until the template has been loaded, requests are dropped.
    m_itemTipsCanvas->Object()->SetActive(true);
    m_itemTips->Object()->SetActive(true);
    m_itemTips->SetItem(itemId, target);
}

void Overlays::HideItemTips() {
    if (!m_itemTips) return;
    m_itemTipsCanvas->Object()->SetActive(false);
    m_itemTips->Object()->SetActive(false);
}

}  // namespace VelmorGames
