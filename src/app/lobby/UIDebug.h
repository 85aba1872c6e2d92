#pragma once

#include <functional>

#include "framework/PlatformNames.h"
#include "framework/services/DebugLogger.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"
#include "tables/items.h"
#include "ui/lists/RowList.h"

namespace platform {
class Label;
class TextInput;
}  // namespace platform

namespace VelmorGames {

// One thing that can be ordered.
class UIDebugItemView : public Component {
    VELMOR_CLASS(UIDebugItemView);
    using Thing = Template::ItemTemplate;

    void SetData(const Thing& item, std::function<void(const Thing&)> chosen);
    void OnClick();
    void Describe(Description& d) override;

private:
    Link<platform::Label> text;
    std::function<void(const Thing&)> action;
    const Thing* itemTemplate = nullptr;
};

// For developers: orders things, a hero and letters from the server, by the commands that it takes from chat texts.
class UIDebugView : public Component {
    VELMOR_CLASS(UIDebugView);

    void OpenSv();
    void ItemAddToServer();
    void HeroAddToServer();
    void MailAddToServer();

    void OnStarted() override;
    void Describe(Description& d) override;

private:
    void SelectedItem(const UIDebugItemView::Thing& item);
    void Send(const std::string& command);

    DebugLogger m_logger{"UIDebugView"};
    Link<SceneObject> objSv, objParam, objSvRoot;
    Link<UIDebugItemView> objSelecteItem;
    Link<platform::Label> textParam0;
    Link<platform::TextInput> inputField;
    bool m_isOpenSv = false;
    RowList<UIDebugItemView> m_itemList;
};

}  // namespace VelmorGames
