#pragma once

#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "config/Templates.h"
#include "framework/kernel/SceneEvents.h"
#include "framework/kernel/SystemService.h"
#include "framework/services/DebugLogger.h"
#include "framework/util/OrderedMap.h"
#include "session/interfaces/Tutorial.h"
#include "ui/core/ScreenEvents.h"

namespace VelmorGames {

// Leads new players through the game, screen by screen. The server says which groups of steps are open. When
// the screen or popup of a step comes to the front, the step's story begins; when that ends, or its target
// was touched, the step is finished. One that submits, or that was skipped, ends its whole group, which the
// server hears of.
//
//   screen comes -> step of that screen -> its story -> finished -> (Submit, or skipped) -> server -> groups
//   that are open now
//
// Until then finished steps are told again whenever their screen comes back, so each screen always shows the
// way on. The server itself ends a group once the player has done what it is about.
class GuideManager : public SystemServiceComponent<GuideManager>, public Guides {
    VELMOR_CLASS(GuideManager);

    struct GuideAcitonItem {
        const Template::GuideTemplate* Tempalte = nullptr;
        bool IsFinished = false;
        std::vector<const GuideAcitonItem*> PreGuideAcitons;  // siblings that come first
    };
    // One group.
    struct GuideAciton {
        GuideAcitonItem MainGuide;
        std::vector<GuideAcitonItem> ChildGuides;
    };

    // --- Guides
    void Init(const Protocol::PlayerAllInfoProto_GuideInfoProto& info) override;
    void RefreshGuideList(const std::vector<int32_t>& guideIds, bool isNtf) override;
    void Shutdown() override;
    bool IsHangupGuide() const override;
    void OnLobbyScene() override;

    // Begins what belongs to the screen that the player sees now.
    void TryRefreshGuide();
    // By the name of a screen or popup in lower case: "uidrawcard".
    void TryStartGuide(const std::string& uiName);
    // The player has used what a story pointed at.
    void TryFinishGuide() { StoryFinishCallback(false); }

    // The steps of this screen that may begin now, the best one first.
    std::vector<GuideAcitonItem*> Candidates(std::string_view uiName) const;
    static bool IsAllFinish(const std::vector<const GuideAcitonItem*>& preItems);
    const GuideAcitonItem* RunningGuide() const { return m_runningGuide; }
    // Its story can't begin yet.
    bool IsWaiting() const { return m_isWaiting; }

    void OnCreated() override;
    void Setup() override;
    void OnUpdate(int time, int delta) override;

private:
    static std::unique_ptr<GuideAciton> MakeGroup(const Template::GuideTemplate& main);
    static int GroupOf(const GuideAcitonItem& step);

    void OnScreenViewSwitch(const ScreenSwitchEvent& event);
    void OnPopupViewSwitch(const PopupSwitchEvent& event);
    void OnSceneLoaderEvent(const SceneLoaderEvent& /*event*/) {}

    // Shows the place that the step is about. False when it isn't meant for what the screen shows.
    static bool Accept(const Template::GuideTemplate& step);
    // Its screen has gone: the next time it begins anew.
    void Abandon();
    void TryStartStory();
    void StoryFinishCallback(bool isSkipped);

    DebugLogger m_logger{"GuideManager"};
    OrderedMap<int, std::unique_ptr<GuideAciton>> m_guideDic;  // by their main guide
    std::vector<GuideAcitonItem*> m_allAcionItems;             // in the server's order
    std::set<int> m_submitted;                                 // the server hasn't answered yet
    GuideAcitonItem* m_runningGuide = nullptr;
    bool m_isWaiting = false;
    std::string m_lastPopupName;
};

}  // namespace VelmorGames
