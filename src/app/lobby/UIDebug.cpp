/*
 * Makes chat commands out of an item picked from a list and a text typed in by hand, and sends
 * them through NetChat. OpenSv fills the list, a click on a row runs the callback that SetData
 * stored, and SelectedItem puts the id into a label. ItemAddToServer reads the id back from that
 * label, so the label holds state and must keep its format.
 */
#include "app/lobby/UIDebug.h"

#include "app/lobby/mail/UIMailBox.h"
#include "config/ConfigManager.h"
#include "framework/kernel/GameKernel.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextInput.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {

void UIDebugItemView::Describe(Description& d) {
    VELMOR_LINKS(d, text);
    VELMOR_HANDLERS(d, OnClick);
}
void UIDebugItemView::SetData(const Thing& item, std::function<void(const Thing&)> chosen) {
    // Only the address is kept, so the item must outlive the row; those passed in here come from
    // ConfigManager.
    itemTemplate = &item;
    action = std::move(chosen);
    LabelTextX::SetNumber(text, item.Id);
}
void UIDebugItemView::OnClick() {
    if (action) action(*itemTemplate);
}

void UIDebugView::Describe(Description& d) {
    VELMOR_LINKS(d, objSv, objParam, objSvRoot, textParam0, inputField);
    d.Template("objSelecteItem", objSelecteItem);
    VELMOR_HANDLERS(d, OpenSv, ItemAddToServer, HeroAddToServer, MailAddToServer);
}

void UIDebugView::OnStarted() {
    objParam->SetActive(false);
    objSv->SetActive(false);
}

void UIDebugView::OpenSv() {
    m_isOpenSv = !m_isOpenSv;
    objSv->SetActive(m_isOpenSv);
    if (!m_isOpenSv) return;
    std::vector<const UIDebugItemView::Thing*> items;
    for (const auto& [id, item] : ConfigManager::Instance().GetItemTemplateMap())
        items.push_back(item);
    m_itemList.Fill(objSelecteItem.Get(), objSvRoot.Get(), items,
                    [this](UIDebugItemView& view, const auto* item) {
                        view.SetData(*item, [this](const auto& chosen) { SelectedItem(chosen); });
                    });
}

void UIDebugView::SelectedItem(const UIDebugItemView::Thing& item) {
    // OpenSv toggles, so it may be called here only while the list is open; otherwise it would
    // open it.
    if (m_isOpenSv) OpenSv();
    objParam->SetActive(true);
    // The spaces are part of the command: for item 1001 and a typed 5, ItemAddToServer joins the
    // pieces to "@additem 1001 5".
    LabelTextX::SetTextValue(textParam0, " {0} ", item.Id);
}

void UIDebugView::ItemAddToServer() {
    if (!inputField->Text().empty()) Send("@additem" + textParam0->Text() + inputField->Text());
}
void UIDebugView::HeroAddToServer() {
    Send("@addhero 101120 20");
}

void UIDebugView::MailAddToServer() {
    GameKernel::Container().Resolve<UIMailBoxController>()->GenerateDebugData();
}

void UIDebugView::Send(const std::string& command) {
    m_logger.Log("message: " + command);
    Network::NetChat("", command)
        .SendAsObservable()
        .Subscribe([](const auto&) { DebugLogger("UIDebugView").Log("send itemAdd"); },
                   [](const std::exception_ptr&) {})
        .ForGood();
}

}  // namespace VelmorGames
