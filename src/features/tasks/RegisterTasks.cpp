#include "features/tasks/RegisterTasks.h"

#include "features/tasks/TaskItemViews.h"
#include "features/tasks/UITask.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterTasks(GameContainer& container) {
    RegisterScreen<UITaskController, UITaskView>(container);
    RegisterComponent<UITaskItemView>();
    RegisterComponent<UITaskPointItemView>();
    RegisterComponent<UITaskActivityItemView>();
}

}  // namespace VelmorGames
