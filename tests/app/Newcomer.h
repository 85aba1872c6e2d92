/*
 * Plays the guided first evening through the screens, one story step at a time. WaitForStep holds
 * until a step is current and its view is shown, Obey answers the step with one drag or tap, and
 * Finish repeats Obey until the step number changes. Follow chains the two for a known list of
 * steps, while PlayUntil deals with whatever comes up before the wanted step. Enter comes first,
 * since it creates the role and passes the entry screen, and the parts of the evening then follow
 * in the order of their step numbers.
 */
#pragma once

#include "app/Visit.h"
#include "battle/flow/BattleSettings.h"
#include "features/tutorial/GuideCtrl.h"
#include "features/tutorial/GuideManager.h"
#include "features/tutorial/StoryManager.h"
#include "features/tutorial/UIStoryAnimView.h"

namespace VelmorGames {

// Somebody who plays for the first time, and does nothing but what he is shown: taps what a hand points at,
// drags where it draws, and reads on.
class Newcomer : public Road {
protected:
    Newcomer() : Road(Start::FirstEvening) {}

    void Enter() {
        WaitUntilShown("pnlCreateRole/btnOK");
        m_platform.Tap("pnlCreateRole/inputAccount");
        m_platform.Write("Robin");
        m_platform.Tap("pnlCreateRole/btnOK");
        WaitUntilShown("Entry/btnEnter");
        m_platform.Tap("Entry/btnEnter");
    }

    // The present step; 0 while nothing is told.
    static int Step() {
        const auto* const step = Story::Current().CurStoryTemplate();
        return step ? step->ID : 0;
    }
    // Called by WaitForStep after its pause and before anything is tapped, so a derived class can
    // look at the screen the player sees. Steps that PlayUntil passes on its way don't come here.
    virtual void OnStep(int /*step*/) {}
    void WaitForStep(int step) {
        WaitFor(("step " + std::to_string(step)).c_str(),
                [&] { return Step() == step && m_platform.IsShown("UIStory"); });
        m_platform.Run(0.6f);
        OnStep(step);
    }
    // What the hand shows; null while somebody only speaks.
    const SceneObject* Target() const {
        for (const char* const target : {"UIStory/rectImage", "UIStory/circleImage"})
            if (m_platform.IsShown(target)) return m_platform.Find(target);
        return nullptr;
    }
    // Does what the step asks for.
    void Obey() {
        const int step = Step();
        if (m_platform.IsShown("UIStory/passthroughEvent")) {
            const Vec2 from = test::TestPlatform::CentreOf(m_platform.Find("UIStory/passthroughEvent"));
            const Vec2 to = test::TestPlatform::CentreOf(m_platform.Find("UIStory/DargUpAnim/target"));
            m_platform.Touch().Down(from).MoveTo(from + Vec2{0, 60}).MoveTo(to).MoveTo(to).Up();
            m_platform.Run(0.3f);
        } else if (const SceneObject* const target = Target()) {
            m_platform.Tap(target);
        } else {
            m_platform.Tap(m_platform.At({540, 960}));
        }
        m_platform.Run(0.1f);
        // A step that hasn't changed yet gets another half second before the caller answers it
        // again.
        if (Step() == step) m_platform.Run(0.5f);
    }
    void Follow(std::initializer_list<int> steps) {
        for (const int step : steps) {
            WaitForStep(step);
            Finish(step);
        }
    }

    // Goes on until it is this step's turn.
    void PlayUntil(int step) {
        // A round lasts at least 0.1 seconds, so giving up after 3000 rounds means at least 300
        // seconds of play.
        for (int tries = 0; Step() != step || !m_platform.IsShown("UIStory"); ++tries) {
            if (tries == 3000) throw std::runtime_error("no step " + std::to_string(step));
            if (Step() != 0 && m_platform.IsShown("UIStory") && !UIViewManager::Instance()->IsBlock()) Obey();
            const auto* const scene = GameManager::GetActiveScene<BattleScene>();
            // Battles numbered below 510100 are left to the story's own steps. In others Defend
            // plays on between two looks at the current step.
            const bool isLed = scene && scene->Settings() && scene->Settings()->DuplicateId < 510100;
            if (State() == BattleState::Playing && !isLed) Defend(1);
            // Back is pressed only while no step is current and nothing is blocked, so it can't
            // close a screen that the story points at.
            for (const char* const end :
                 {"UICardDrawShow/objCloseText", "UIGameFinished/btnBack", "UIChapter/btnBack"})
                if (Step() == 0 && m_platform.IsShown(end) && !UIViewManager::Instance()->IsBlock())
                    m_platform.Key(Key::Back);
            m_platform.Run(0.1f);
        }
        // The step is already current here; this adds its pause and its OnStep call.
        WaitForStep(step);
    }

    // --- The evening, part by part
    void FightTheLedBattles() {
        Follow({510000101, 510000102, 510000103, 510000201});
        Follow({510001101, 510001102, 510001103});
    }
    void CallSomebody() {
        Follow({510101101, 510102101});
        WaitUntilShown("UICardDrawShow/objCloseText");
        m_platform.Key(Key::Back);
    }
    void FightAlone() {
        Follow({510103101, 510104101, 510105101, 510106101});
        WaitFor("the battle", [] { return State() == BattleState::Playing; });
        Defend();
        LeaveResult("UIChapter/btnBack");
    }
    void TrainSomebody() { Follow({510107101, 510108101, 510109101}); }

    void Finish(int step) {
        // A step that isn't current ends the loop at once, so the caller has to wait for it first.
        for (int tries = 0; Step() == step; ++tries) {
            if (tries == 20) throw std::runtime_error("step " + std::to_string(step) + " can't be left");
            Obey();
        }
    }
};

}  // namespace VelmorGames
