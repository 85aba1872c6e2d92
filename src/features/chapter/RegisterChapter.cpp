/*
 * Registers the chapter screen with its controller and view, the popup that describes a stage, and
 * the component types used on both; only the screen registration needs the container.
 */
#include "features/chapter/RegisterChapter.h"

#include "features/chapter/ChapterTable.h"
#include "features/chapter/UIChapter.h"
#include "features/chapter/UIPopupMissionInfos.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterChapter(GameContainer& container) {
    RegisterScreen<UIChapterController, UIChapterView>(container);
    RegisterPopup<UIPopupMissionInfosView>();
    RegisterComponent<ChapterTable>();
    RegisterComponent<MissionIdView>();
    RegisterComponent<UIChapterRewardBarComponent>();
    RegisterComponent<UIChapterRewardItemView>();
    RegisterComponent<MonsterItemView>();
    RegisterComponent<MonsterTipsView>();
    RegisterComponent<RateView>();
}

}  // namespace VelmorGames
