/*
 * Declares the event screen: its model holds the list, its controller fills and thins it out, and
 * its view shows a row for each entry or a sign when there is none.
 */
#pragma once

#include "features/tasks/EventRow.h"
#include "platform/rx/Collection.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"

namespace VelmorGames {

// What is going on in the village.
class UIActivityViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIActivityViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    // Shared by controller and view. After Wire it only shrinks while the screen is open.
    Collection<EventItem> BindList;
};

class UIActivityController : public UIScreenControllerOf<UIActivityViewModel> {
    VELMOR_CLASS(UIActivityController);
    void Setup() override;
    void Wire(UIActivityViewModel& model) override;
};

class UIActivityView : public UIScreenView<UIActivityViewModel> {
    VELMOR_CLASS(UIActivityView);
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    Link<UIActivityListItemView> objTemplate;
    Link<SceneObject> rows, objEmpty;
    // Tied to BindList in Bind, so nothing here adds or removes a row by hand.
    RowList<UIActivityListItemView> m_rows;
};

}  // namespace VelmorGames
