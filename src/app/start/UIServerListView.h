#pragma once

#include <string>
#include <vector>

#include "app/start/PlayerPrefsX.h"
#include "app/start/UIServerItemView.h"
#include "platform/ui/Toggle.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"

namespace platform {
class Label;
}  // namespace platform

namespace VelmorGames {

// Where else the player may log in. While a player is logged in, another choice ends that session, and the
// entry goes on there.
class UIServerListViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIServerListViewModel);
    static constexpr const char* POPUP_NAME = "UIPopupServerList";

    Property<std::shared_ptr<UIServerItemViewModel>> SelectedServerProperty;
};

class UIServerListView : public UIPopupViewBase<UIServerListViewModel> {
    VELMOR_CLASS(UIServerListView);

    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void OnToggleValueChanged(const std::string& tab);
    void OnServerSelect(const std::shared_ptr<UIServerItemViewModel>& server);
    void OnConfirmClick();
    void OnCancelClick() { SetResult(DialogResult::Cancel); }

    Link<platform::Label> lblLastServerAlias;
    Link<SceneObject> toggleRoot, serverRoot;
    Link<platform::Toggle> tab;
    Link<UIServerItemView> serverItem;
    std::vector<ServerRecord> m_records;
    RowList<platform::Toggle> m_tabs;
    RowList<UIServerItemView> m_rows;
};

}  // namespace VelmorGames
