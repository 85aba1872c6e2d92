/*
 * Registers the components of stories and guides, and the story screen with the container.
 */
#include "features/tutorial/RegisterTutorial.h"

#include "features/tutorial/GuideCtrl.h"
#include "features/tutorial/GuideManager.h"
#include "features/tutorial/GuidePostionEditor.h"
#include "features/tutorial/StoryManager.h"
#include "features/tutorial/UIStory.h"
#include "features/tutorial/UIStoryAnimView.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterTutorialServices() {
    RegisterComponent<StoryManager>();
    RegisterComponent<GuideManager>();
}

void RegisterTutorial(GameContainer& container) {
    // StoryManager resolves this controller from the kernel's container; if it gets none, it logs
    // an error and ends the story.
    RegisterScreen<UIStoryController, UIStoryView>(container);
    RegisterComponent<TalkItem>();
    RegisterComponent<GuideCtrl>();
    RegisterComponent<RectGuide>();
    RegisterComponent<CircleGuide>();
    RegisterComponent<GuidePassthroughEvent>();
    RegisterComponent<UIStoryAnimView>();
    RegisterComponent<GuidePostionEditor>();
    // GuidePostionEditor adds this one to the pointer while the game runs.
    RegisterComponent<GuideDargEditor>();
}

}  // namespace VelmorGames
