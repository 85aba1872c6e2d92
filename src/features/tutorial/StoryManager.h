#pragma once

#include <functional>

#include "features/tutorial/GuidePoint.h"
#include "features/tutorial/StoryTriggers.h"
#include "framework/kernel/SystemService.h"
#include "framework/services/DebugLogger.h"
#include "session/interfaces/Tutorial.h"

namespace VelmorGames {

class UIStoryController;

// Tells stories: short chains of steps in which somebody speaks, or a hand shows where to touch. Battles ask
// for theirs, and stand still meanwhile; all others belong to guides. One is told at a time. Also sends new
// players into their first battles, and knows the places at which steps point.
class StoryManager : public SystemServiceComponent<StoryManager>, public Story {
    VELMOR_CLASS(StoryManager);

    using Step = Template::StoryTemplateExt;

    static constexpr int FORCE_CHAPTER_ID = 5100;
    static constexpr int SCREEN_WIDTH = 1080, SCREEN_HEIGHT = 1920;  // on which the points are given

    // --- Story
    bool CheckStart(int32_t storyId, const StoryBattle& battle, bool& passed) override;
    bool StoryIsRunning() const override { return m_storyIsRunning; }
    const Step* CurStoryTemplate() const override { return m_curStoryTemplate; }
    bool IsHeroAwaited() const override;
    bool CheckNewPlayer(bool first) override;
    bool IsForceDuplicate(const Template::DuplicateTemplateX* stage) const override;
    // From outside: its view is hidden, or with `force` closed. Nobody hears that it has ended.
    void StopCurStory(bool force) override;
    void Shutdown() override;

    // --- For guides
    // False while another story is told. `finishCallback` runs when the story ends, also when it is skipped.
    bool CheckStart(int32_t storyId, std::function<void()> finishCallback);
    void SetStoryAsLastSibling() const;

    // --- For the story's screen
    // The next step, which is the present one from now on; null behind the last.
    const Step* GetNext();
    const std::function<void()>& StoryFinishCallback() const { return m_storyFinishCallback; }
    void Finish();
    void Reset() { Finish(); }
    // A lesson was skipped: heroes may still wait to be dragged onto the field.
    void RemindOfTheHand() const;

    // --- Places to point at
    const GuidePoint* GetGuidePoint(int id) const { return m_guidePointMap.Find(id); }
    void LoadXml(const platform::XmlElement* root);
    // For those who place them. SaveGuide writes "Package/Guide/guide.xml" below the data folder, unless
    // there are none.
    void UpdateGuidePoint(int id, const GuidePoint::Corners& corners, GuideImageType guideType, float angle);
    void SaveGuide() const;
    // Moves the points of steps that name a control to that control's middle.
    void GMResetPosion();

    void OnCreated() override;
    void OnUpdate(int time, int delta) override;
    Routine SetupAsync() override;

private:
    void Play();
    bool PointsAtADullSign(const Step& step) const;
    void GoOnWithoutAHero();
    static void StartForcedBattle(int stage, bool first);
    void SendLog(int storyId, int actionId) const;

    DebugLogger m_logger{"UIStoryManager"};
    GuidePoints m_guidePointMap;
    const Step* m_curStoryTemplate = nullptr;
    bool m_storyIsRunning = false;
    bool m_uplog = false;  // the server hears of its steps
    std::function<void()> m_storyFinishCallback;
    StoryTriggers m_triggers;
};

}  // namespace VelmorGames
