/*
 * Keeps the list of open events and the rows that show it in step. Wire fills the model's list
 * once and then only takes events out, when one's own end command fires or when the server reports
 * it removed. The view follows the collection, so the controller never touches a row.
 */
#include "features/tasks/UIActivity.h"

#include <algorithm>

#include "features/tasks/UIActivityValuePackage.h"
#include "session/model/Me.h"
#include "session/net/NetNotifyManager.h"
#include "ui/core/Links.h"

namespace VelmorGames {

// Offers leave the lobby with their payment, also when nobody looks at them any more.
void UIActivityController::Setup() {
    UIScreenController::Setup();
    if (NetNotifyManager* const notices = NetNotifyManager::Instance()) {
        // Ends with the controller and not with a model, unlike the subscriptions in Wire.
        notices->OnCharge
            .Subscribe([](const std::string& payId, bool /*isLate*/) { RemoveBoughtOffer(payId); })
            .EndWith(Disposer());
    }
}

void UIActivityController::Wire(UIActivityViewModel& model) {
    // The first of its kind.
    const auto remove = [&model](UIActivityTypeEnum type) {
        const auto event =
            std::ranges::find(model.BindList, type, &UIActivityListItemViewModel::ActivityType);
        // A type that is not listed is passed over, so it does no harm when both notices come for
        // an event that is the only one of its type. The copy keeps Remove from working on a
        // reference into the collection it changes.
        if (event != model.BindList.end()) model.BindList.Remove(EventItem(*event));
    };
    for (const EventItem& event : OpenEvents()) {
        // `remove` holds the model by reference, so both subscriptions that use it have to end
        // with the model's own bindings.
        event->ActivityEndCmd
            .Subscribe([remove](UIActivityListItemViewModel* ended) { remove(ended->ActivityType()); })
            .EndWith(model.Bindings());
        model.BindList.Add(event);
    }
    Me::Instance()
        ->OnOpenInfoChanged
        .Subscribe([remove](int32_t operate, const EventInfo::OpenInfo& info) {
            constexpr int32_t REMOVED = 1;  // a new one shows at the next visit
            if (operate == REMOVED) remove(UIActivityTypeEnum(info.Type));
        })
        .EndWith(model.Bindings());
}

void UIActivityView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, rows, objEmpty);
    d.Template("objTemplate", objTemplate);
}
void UIActivityView::Bind() {
    UIScreenView::Bind();
    m_rows.Follow(objTemplate.Get(), rows.Get(), Model()->BindList,
                  [](UIActivityListItemView& row, const EventItem& event) { row.SetViewModelObject(event); });
    // The rows follow by themselves; this is for objEmpty, which Refresh switches.
    RefreshOn(Model()->BindList);
}
void UIActivityView::Refresh() {
    UIScreenView::Refresh();
    objEmpty->SetActive(Model()->BindList.IsEmpty());
}

}  // namespace VelmorGames
