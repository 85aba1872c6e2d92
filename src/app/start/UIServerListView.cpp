/*
 * Lets the player pick a server, sorted into tabs by continent, and checks the choice before it
 * counts. Bind reads the stored records and builds the tabs; a tab that goes on refills the rows,
 * and a tapped row becomes the selected one. Confirming turns down offline and full servers with a
 * popup, or else stores the realm, leaves a running session and closes with OK.
 */
#include "app/start/UIServerListView.h"

#include "app/start/ServerListRules.h"
#include "config/ConfigManager.h"
#include "framework/services/GameSettings.h"
#include "framework/services/LanguageManager.h"
#include "platform/local/Localisation.h"
#include "platform/ui/Label.h"
#include "platform/ui/Toggle.h"
#include "session/interfaces/SceneFlow.h"
#include "session/model/Me.h"
#include "session/net/NetManager.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/popups/UIPopupConfirm.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

// The callers return right after it without a result, so the list stays open behind the popup and
// another server can be picked.
void ShowReason(const std::string& text) {
    AskPopup<UIPopupConfirmViewModel>([&text](UIPopupConfirmViewModel& popup) {
        popup.Content = text;
        popup.HideCancelButton = true;
    });
}

// The server ends the session on request, and the entry follows. One that isn't reached needs no asking.
void LeaveServer() {
    if (!NetManager::IsConnected()) return SceneFlow::Current().OpenEntry();
    Network::NetChat("", "@kick")
        .SendAsObservable()
        .Subscribe([](const auto&) {}, [](const auto&) {})
        .ForGood();
}

}  // namespace

void UIServerListView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, lblLastServerAlias, toggleRoot, serverRoot);
    d.Template("tab", tab).Template("serverItem", serverItem);
    d.Handler("OnConfirmClick", &UIServerListView::OnConfirmClick);
    d.Handler("OnCancelClick", &UIServerListView::OnCancelClick);
}

void UIServerListView::Bind() {
    UIPopupViewBase::Bind();
    m_records = PlayerPrefsX::GetServerRecords();
    // Without records, or with a realm that finds no server, this is null, and the label is
    // emptied and hidden.
    const ServerInfo* const last =
        m_records.empty() ? nullptr : ConfigManager::Instance().GetServerByRealmId(m_records.front().ReamlId);
    LabelTextX::SetPlayerText(lblLastServerAlias, last ? NameOf(*last) : "");
    SetShown(lblLastServerAlias.Get(), last != nullptr);

    const std::vector<std::string> continents = Continents(ConfigManager::Instance().GetServerList());
    m_tabs.Fill(tab.Get(), toggleRoot.Get(), continents,
                [&](platform::Toggle& toggle, const std::string& continent) {
                    toggle.Object()->SetName(continent);
                    toggle.SetText(continent);
                    toggle.SetSilently(continent == continents.front());
                    // The handler takes a copy of the continent, since the vector behind it ends
                    // with Bind while the toggle goes on.
                    toggle.Changed
                        .Subscribe([this, continent](bool isOn) {
                            // A toggle that goes off is passed over; the one that goes on fills
                            // the rows.
                            if (isOn) OnToggleValueChanged(continent);
                        })
                        .EndWith(Bindings());
                });
    // The first toggle got its state before its handler was connected, so its rows are filled
    // here.
    if (!continents.empty()) OnToggleValueChanged(continents.front());
}

// Each call makes new models, so the marks start again from the realm in GameSettings and not from
// an earlier tap.
void UIServerListView::OnToggleValueChanged(const std::string& tab) {
    const auto show = [this](UIServerItemView& view, const ServerRow& row) {
        const auto model = UIServerItemViewModel::GetFromTemplate(*row.Server);
        model->ServerId = row.Server->id;
        model->RealmId = row.Server->realmId;
        model->AliasName = NameOf(*row.Server);
        if (row.Record) {
            model->Record = *row.Record;
            model->LastLoginTime = row.Record->LastLoginTime;
        }
        model->IsSelectedProperty.Set(row.Server->realmId == GameSettings::Instance()->GameID);
        view.Object()->SetName(std::to_string(model->RealmId));
        view.OnItemClicked = [this](const auto& server) { OnServerSelect(server); };
        view.SetViewModelObject(model);
    };
    m_rows.Fill(serverItem.Get(), serverRoot.Get(),
                RowsOf(tab, ConfigManager::Instance().GetServerList(), m_records), show);
}

void UIServerListView::OnServerSelect(const std::shared_ptr<UIServerItemViewModel>& server) {
    Model()->SelectedServerProperty.Set(server);
    // Goes over all the rows, which clears the old mark in the same pass that sets the new one.
    for (UIServerItemView* const row : m_rows.Views())
        row->Model()->IsSelectedProperty.Set(row->Model()->RealmId == server->RealmId);
}

void UIServerListView::OnConfirmClick() {
    // A Me without an ID doesn't count as a session yet.
    const bool isPlaying = Me::Exists() && !Me::Instance()->ID.empty();
    std::shared_ptr<UIServerItemViewModel> chosen = Model()->SelectedServerProperty.Value();
    // At the entry the marked row is a choice as well, and gets an answer.
    for (UIServerItemView* const row : m_rows.Views()) {
        // During a session the marked row may just be the realm being played, so only a tap counts
        // there.
        if (!chosen && !isPlaying && row->Model()->IsSelectedProperty.Value())
            chosen = std::static_pointer_cast<UIServerItemViewModel>(row->ViewModelObject());
    }
    // Realm 0 stands for no choice. Here, as with the realm already being played, the list simply
    // stays open.
    if (!chosen || chosen->RealmId == 0) return;
    if (isPlaying && chosen->RealmId == GameSettings::Instance()->GameID) return;
    const ServerInfo& server = *chosen->Data;
    if (server.IsOffline()) {
        if (server.message.empty())
            return ShowReason(LanguageManager::GetText("UI_SERVER_LIST_TEXT_SERVER_OFFLINE"));
        // The message may be a key for a localised text; if none is found, it is shown as it is.
        const std::string* const text = platform::Localisation::Find(server.message);
        return ShowReason(text ? *text : server.message);
    }
    // A full server still lets in a player who has a role there.
    if (server.IsFull() && !PlayerPrefsX::HasRoleAt(server.realmId)) {
        return ShowReason(LanguageManager::GetText("UI_SERVER_LIST_TEXT_SERVER_FULL"));
    }
    // Comes before LeaveServer, which opens the entry at once when there is no connection: the
    // entry must find the new realm.
    PlayerPrefsX::ChooseRealm(chosen->RealmId);
    if (isPlaying) LeaveServer();
    SetResult(DialogResult::OK);
}

}  // namespace VelmorGames
