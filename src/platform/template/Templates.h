#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "platform/object/SceneObject.h"

namespace platform {

// Object trees from XML, to be cloned:
//
//     <Object name="UIStage" size="900,1200">
//       <StagePopup delay="0.3"/>                                  a component with its fields
//       <Object name="textName" pos="0,500"><Label size="40"/></Object>
//       <Object name="btnFight"><Button text="FIGHT" click="OnFightClick"/></Object>
//     </Object>
//
// Objects take name, active, layer, pos, angles, scale and, in the UI, size, anchors ("0,1" or
// "0,0,1,1"), pivot and offsets. See docs/platform.md for links and handlers.
//
// What several templates share stands in one of its own, and each may change or add to it:
//
//     <Object name="hero" from="UI/Widgets/UICardItemView" pos="0,40"/>
class Templates {
public:
    // Content::Load<SceneObject>("UI/UIStage") and scenes come from here. Called with the platform's start.
    static void Register();

    // `address` names the file in the log. Throws FormatError for text that is no XML; an unknown class or
    // attribute is logged with its line and skipped.
    static std::shared_ptr<SceneObject> Parse(const std::string& address, std::string_view xml);

    // Fills the links of a component that was added by code: those that are still empty take the object of
    // their name below. A missing required one is logged and gets a stand-in.
    static void FillLinks(Component* component);
};

}  // namespace platform
