#include "platform/sdk/GuestChooser.h"

#include <algorithm>

#include "platform/local/Localisation.h"
#include "platform/object/Scenes.h"
#include "platform/object/UiRect.h"
#include "platform/template/Templates.h"
#include "platform/ui/Button.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Label.h"

namespace platform {
namespace {

constexpr int ABOVE_ALL = 1000;
constexpr float FRAME_HEIGHT = 400, ROW_HEIGHT = 158;
constexpr size_t MOST_ROWS = 7;  // more are scrolled
constexpr const char* TEMPLATE = R"(
<Object name="GuestChooser" size="1080,1920"><Canvas/><CanvasScaler fit="true"/>
  <Object name="veil" anchors="0,0,1,1"><Image style="veil"/></Object>
  <Object name="panel" anchors="0.5,0.5" size="860,1240"><Image style="popup"/>
    <Object name="title" anchors="0,1,1,1" offsets="60,-150,-60,-50"><Label style="text.heading" size="48" colour="#FFE39A" align="centre" anchor="middle"/></Object>
    <Object name="list" anchors="0,0,1,1" offsets="60,220,-60,-170"><ScrollView horizontal="false" content="rows"/>
      <Object name="rows" anchors="0,1,1,1" pivot="0.5,1"><LayoutGroup kind="column" align="centre" spacing="0,22"/><FitToContent/>
        <Object name="guest" size="700,136" active="false"><Button style="button.secondary"/></Object></Object></Object>
    <Object name="close" anchors="0.5,0" pivot="0.5,0" pos="0,50" size="420,130"><Button style="button.plain" back="true"/></Object>
  </Object>
</Object>)";

std::string Text(const char* key, const char* fallback) {
    const std::string* const text = Localisation::Find(key);
    return text ? *text : fallback;
}

Ref<SceneObject> s_view;

}  // namespace

void ShowGuestChooser(const std::vector<GuestChoice>& guests, std::function<void(int)> choose) {
    if (s_view) s_view->Destroy();
    SceneObject* const view = Clone(Templates::Parse("GuestChooser", TEMPLATE).get(), nullptr);
    s_view = view;
    Scenes::KeepAcrossScenes(view);
    view->Get<Canvas>()->SetSortingLayer(ABOVE_ALL);
    view->FindDeep("title")->Get<Label>()->SetText(Text("SDK_GUEST_TITLE", "Who is playing?"));

    const auto answer = [choose = std::move(choose)](int number) {
        if (s_view) s_view->Destroy();
        choose(number);
    };
    UiRect* const panel = view->FindDeep("panel")->Rect();
    panel->SetSize({panel->Size().x,
                    FRAME_HEIGHT + ROW_HEIGHT * static_cast<float>(std::min(guests.size(), MOST_ROWS))});

    SceneObject* const rows = view->FindDeep("rows");
    SceneObject* const row = rows->Children().front();
    for (const GuestChoice& guest : guests) {
        SceneObject* const copy = Clone(row, rows);
        copy->SetName("guest" + std::to_string(guest.m_number));
        copy->SetActive(true);
        Button* const button = copy->Get<Button>();
        button->SetText(Label::Escape(guest.m_title));
        button->Clicked.Subscribe([answer, number = guest.m_number] { answer(number); }).ForGood();
    }
    Button* const close = view->FindDeep("close")->Get<Button>();
    close->SetText(Text("BUTTON_CANCEL", "Cancel"));
    close->Clicked.Subscribe([answer] { answer(-1); }).ForGood();
}

}  // namespace platform
