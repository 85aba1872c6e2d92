/*
 * Declares the model and the view for one row of a server list. UIServerListView makes a new model
 * for each row, connects OnItemClicked, then gives the model to the view, and later reads the
 * player's choice back from such models.
 */
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "app/start/PlayerPrefsX.h"
#include "framework/mvvm/ViewBase.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class UIPlayerAvatarComponent;
struct ServerInfo;

// One server, with the player's role there.
class UIServerItemViewModel : public ViewModel {
    VELMOR_CLASS(UIServerItemViewModel);

    // For the entry, which knows of no role yet.
    static std::shared_ptr<UIServerItemViewModel> GetFromTemplate(const ServerInfo& server);

    Property<bool> IsSelectedProperty;
    // Not owned. UIServerListView::OnConfirmClick reads through it once RealmId isn't 0, so such a
    // model needs a server that outlives it.
    const ServerInfo* Data = nullptr;
    // The list fills it together with LastLoginTime, and only for a server where the player has a
    // record.
    std::optional<ServerRecord> Record;
    int ServerId = 0;
    int RealmId = 0;
    std::string LastLoginTime;
    std::string AliasName;
};

class UIServerItemView : public ViewBase<UIServerItemViewModel> {
    VELMOR_CLASS(UIServerItemView);

    std::function<void(const std::shared_ptr<UIServerItemViewModel>&)> OnItemClicked;

    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    void OnClick();
    void ShowRole(const ServerRecord& record);

    Link<platform::Image> status;
    Link<UIPlayerAvatarComponent> avatarComponent;
    Link<SceneObject> objTag, objActiveBg, objPlayer;
    Link<platform::Label> txtAlias, textName, textLevel;
};

}  // namespace VelmorGames
