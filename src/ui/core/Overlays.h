#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "framework/kernel/SystemService.h"
#include "session/interfaces/WaitingOverlay.h"
#include "ui/core/InputBlocker.h"

namespace platform {
class Canvas;
class Image;
}  // namespace platform

namespace VelmorGames {

class UIItemTips;
class UILoadingView;
class UIViewManager;

// What lies over every screen and outlives every scene: the block on touches, the wait for the server, the
// loading view, the fade and the tips. A part of the view manager, and called there.
class Overlays : public SystemServiceComponent<UIViewManager>, public WaitingOverlay {
public:
    using Callback = std::function<void()>;

    static constexpr float NET_WAITING_DELAY = 1.5f;

    // No touch reaches the game until all blocks are released.
    InputBlock Block() { return m_blocker.Block(); }
    bool IsBlock() const { return m_blocker.Count() > 0; }

    // Waits for the server: input is blocked at once, the overlay comes after a moment.
    void ShowWaiting(bool isHideLoadingText) override;
    void HideWaiting(bool instant) override;
    void TryShowWaiting();
    // The overlay without delay.
    void ShowNetWaitting(bool show);

    // `callback` runs at once.
    void ShowLoading(Callback callback = nullptr);
    void SetProgress(float value);  // 0 to 1
    void HideLoading();
    bool IsLoading() const { return m_loadingBlock.IsHeld(); }

    // To a black screen, where `action` runs, and back again.
    void FadeIn(Callback action);
    void FadeOut();

    // A line that floats over the screen for a moment: a key's text, or one that is ready.
    void LocalizeTips(const std::string& msg, bool useRes);
    // `sign` is an icon's name; without one it keeps the template's.
    void LocalizeTips(const std::string& text, const std::string& sign = {});
    void ShowPrompt(const std::string& content) { LocalizeTips(content); }

    // What an item is, beside the widget that is being pressed.
    void ShowItemTips(int itemId, SceneObject* target);
    void HideItemTips();

    // --- Service
    void OnCreated() override;
    void OnDestroyed() override;
    void Setup() override;
    Routine SetupAsync() override;
    void OnUpdate(int time, int delta) override;
    void Shutdown() override;
    bool IgnoreTimeScale() const override { return true; }

private:
    void OnBlockChanged(int count);
    platform::Canvas* LoadingCanvas();
    void CountLoadingCanvas(int change);
    bool IsWaitShown() const { return m_isWaitShown || m_directBlock.IsHeld(); }
    void ShowWaitingObject();
    Routine Fade(float alpha, Callback action);

    Ref<platform::Canvas> m_blockerCanvas, m_loadingCanvas, m_itemTipsCanvas, m_fadeCanvas;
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

    Ref<platform::Image> m_fadeOverlay;
    bool m_isFadedIn = false;

    int m_lastBlockCount = 0;
    InputBlocker m_blocker{[this](int count) { OnBlockChanged(count); }};  // goes first: others hold blocks
};

}  // namespace VelmorGames
