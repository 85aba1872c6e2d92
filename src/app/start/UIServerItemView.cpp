/*
 * Draws one row of the server list from its model: status colour, name, tag and, where the account
 * has a role, the role's head and level. Bind ties the row to the model's selection, and each
 * change of it redraws the whole row through Refresh. A click goes out with the model to whoever
 * set OnItemClicked.
 */
#include "app/start/UIServerItemView.h"

#include "framework/services/GameSettings.h"
#include "framework/services/LanguageManager.h"
#include "platform/template/Description.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/UIPlayerAvatarComponent.h"

namespace VelmorGames {
namespace {

Colour ColourOf(const ServerInfo& server) {
    // Offline is asked first, so a server that is both offline and full appears grey.
    if (server.IsOffline()) return Colour::Hex(0x6F6F6F);
    return Colour::Hex(server.IsFull() ? 0xF75231 : 0x4CC54A);
}

}  // namespace

std::shared_ptr<UIServerItemViewModel> UIServerItemViewModel::GetFromTemplate(const ServerInfo& server) {
    const auto model = std::make_shared<UIServerItemViewModel>();
    // The model keeps only a pointer, so the server must outlive it.
    model->Data = &server;
    return model;
}

void UIServerItemView::Describe(Description& d) {
    ViewBase::Describe(d);
    VELMOR_LINKS(d, status, objTag, txtAlias, objActiveBg);
    VELMOR_LINKS(d, objPlayer, avatarComponent, textName, textLevel);
    d.Handler("OnClick", &UIServerItemView::OnClick);
}

void UIServerItemView::Bind() {
    ViewBase::Bind();
    RefreshOn(Model()->IsSelectedProperty);
}

void UIServerItemView::Refresh() {
    const UIServerItemViewModel& model = *Model();
    status->SetColour(ColourOf(*model.Data));
    objActiveBg->SetActive(model.IsSelectedProperty.Value());
    for (Label* const label : {txtAlias.Get(), textName.Get(), textLevel.Get()})
        label->SetStyle(model.IsSelectedProperty.Value() ? "text.ink.title" : "text.outlined");
    // A model with server id 0 shows neither tag, name nor role. Its status colour is still drawn,
    // so Data must be set even then.
    const bool isListed = model.ServerId != 0;
    objTag->SetActive(isListed && model.Data->isNew);
    txtAlias->Object()->SetActive(isListed);
    LabelTextX::SetPlayerText(txtAlias, model.AliasName);
    objPlayer->SetActive(isListed && model.Record);
    if (isListed && model.Record) ShowRole(*model.Record);
}

void UIServerItemView::ShowRole(const ServerRecord& record) {
    // Of the realm that is being played the player model knows better.
    const Me* const me =
        Me::Exists() && record.ReamlId == GameSettings::Instance()->GameID ? Me::Instance() : nullptr;
    // The name is taken from the record in either case; only level and head are replaced by the
    // live values of the player model.
    LabelTextX::SetPlayerText(textName, record.RoleName);
    textLevel->SetText(LanguageManager::GetText("UI_LEVEL", me ? me->Level() : record.Level));
    avatarComponent->SetHead(me ? me->HeadIconId : record.IconHeroid);
}

void UIServerItemView::OnClick() {
    if (OnItemClicked) OnItemClicked(std::static_pointer_cast<UIServerItemViewModel>(ViewModelObject()));
}

}  // namespace VelmorGames
