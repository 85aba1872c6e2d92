/*
 * Runs the gallery pages that need living objects. IsPage decides whether a name belongs here, and
 * RunPage sets up a canvas inside RunProgram and hands it to the widget page, a game page or the
 * list built from LIST. The list ties three things together by name: the classes registered in
 * RunPage, the tags in LIST and the links that HeroRow and UIList describe.
 */
#include <string>

#include "gallery/Scenes.h"
#include "platform/app/Program.h"
#include "platform/content/Content.h"
#include "platform/object/Scenes.h"
#include "platform/template/Classes.h"
#include "platform/template/Templates.h"
#include "platform/ui/Button.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/RecyclingList.h"

// Pages that run: objects, templates and input, as the game has them.
namespace gallery {
namespace {

using namespace platform;

// One row of the list. Its link names must match the object names inside "row" in LIST.
class HeroRow : public Component {
public:
    Link<Image> m_picture;
    Link<Label> m_name, m_level;
    Link<SceneObject> m_locked;
    Link<Button> m_train;
    void Describe(Description& d) override {
        d.Link("imgHero", m_picture).Link("textName", m_name).Link("textLevel", m_level);
        d.Link("objLocked", m_locked).Link("btnTrain", m_train);
    }
    // Cells are reused for other rows, so both states of the lock and the button are set each
    // time; setting just one would leave traces of the former row. Index 3 gives "Wickert 4" with
    // the owl, level 3 * 7 % 99 + 1 = 22, locked and not trainable.
    void Show(int index) {
        constexpr const char* NAMES[] = {"Bruna", "Gryphe", "Marlow", "Wickert", "Ottoline", "Fennimore"};
        constexpr const char* SIGNS[] = {"lion", "griffin-symbol", "hedgehog", "owl", "swan", "turtle"};
        m_picture->SetIcon(SIGNS[index % 6]);
        m_name->SetText(NAMES[index % 6] + std::string(" ") + std::to_string(index + 1));
        m_level->SetText("Lv " + std::to_string(index * 7 % 99 + 1));
        m_locked->SetActive(index % 4 == 3);
        m_train->SetInteractable(index % 4 != 3);
    }
};

// A list, from a template as somebody would write it.
constexpr const char* LIST = R"(
<Object name="UIList" anchors="0,0,1,1">
  <Image style="night"/>
  <UIList/>
  <Object name="heading" anchors="0,1,1,1" offsets="40,-170,-40,-50">
    <Label text="10,000 heroes" style="text.title" size="64" align="centre" anchor="middle"/></Object>
  <Object name="box" anchors="0,0,1,1" offsets="40,60,-40,-200"><Image style="panel"/>
    <Object name="list" anchors="0,0,1,1" offsets="32,36,-72,-36">
      <RecyclingList spacing="0,14" scrollBar="bar"/>
      <Object name="row" size="890,150"><HeroRow/><Image style="row"/>
        <Object name="imgHero" anchors="0,0.5" pivot="0,0.5" pos="18,0" size="118,118"><Image style="slot"/></Object>
        <Object name="textName" anchors="0,0,0.6,1" offsets="160,52,0,-14"><Label style="text.heading" align="left" anchor="middle"/></Object>
        <Object name="textLevel" anchors="0,0,0.6,1" offsets="160,14,0,-92"><Label style="text.quiet" anchor="middle"/></Object>
        <Object name="objLocked" anchors="0.62,0.5" size="140,52"><Image style="tag"/>
          <Object name="word" anchors="0,0,1,1"><Label text="Away" style="text.ink" size="30" align="centre" anchor="middle"/></Object></Object>
        <Object name="btnTrain" anchors="1,0.5" pivot="1,0.5" pos="-18,0" size="210,96"><Button text="Train" style="button.secondary"/></Object>
      </Object>
    </Object>
    <Object name="bar" anchors="1,0,1,1" pivot="1,0.5" offsets="-48,40,-24,-40"><ScrollBar/></Object>
  </Object>
</Object>)";

class UIList : public Component {
public:
    Link<RecyclingList> m_list;
    void Describe(Description& d) override { d.Link("list", m_list); }
    void OnStarted() override {
        // Expects a HeroRow on each cell, which the <HeroRow/> tag in the row template supplies.
        m_list->SetFill([](SceneObject* cell, int index) { cell->Get<HeroRow>()->Show(index); });
        m_list->SetCount(10'000);
        m_list->Refill(4321);
    }
};

// Any name after "popup." or "template:" passes, whether or not something answers to it. A bare
// "template" does not, as main adds the colon only when an address follows.
bool IsGamePage(std::string_view name) {
    return name == "tiles" || name == "heroes" || name == "stage" || name.starts_with("popup.") ||
           name.starts_with("template:");
}

}  // namespace

bool IsPage(std::string_view name) {
    return name == "widgets" || name == "list" || IsGamePage(name);
}

int RunPage(const std::string& name, const ProgramOptions& options) {
    // The name is captured by value, so the setup function does not depend on the caller's string.
    return RunProgram("Gallery", options, [name] {
        // Both classes are registered before LIST is parsed, since its tags refer to them by these
        // names.
        Classes::Add<HeroRow>("HeroRow");
        Classes::Add<UIList>("UIList");
        SceneObject* const canvas = SceneObject::CreateUi("canvas", nullptr);
        canvas->Add<Canvas>();
        canvas->Add<CanvasScaler>();
        if (name == "widgets") return BuildWidgets(canvas);
        if (IsGamePage(name)) return StartGamePage(name, canvas);
        // What is left after the other two checks is "list". Any name that IsPage does not know
        // would end up here too.
        Clone(Templates::Parse("UI/UIList", LIST), canvas);
    });
}

}  // namespace gallery
