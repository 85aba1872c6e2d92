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

    // Without a file: a plain form of everything that the class describes. Works as any other template does;
    // null for an unknown class. With a frame's class it becomes a panel in the middle of that frame, over a
    // veil.
    static std::shared_ptr<SceneObject> Plain(const std::string& address, std::string_view className,
                                              std::string_view frameClassName = {});

    // Whose plain form an address without a file gets. Without this it is the class named like the address's
    // last part. To be told after each start of the platform.
    static void SetClass(std::string address, std::string className, std::string frameClassName = {});

    // Fills the links of a component that was added by code: those that are still empty take the object of
    // their name below. A missing required one is logged and gets a stand-in.
    static void FillLinks(Component* component);

private:
    // A plain form goes only so deep: what is missing below is no mistake.
    static std::shared_ptr<SceneObject> Read(const std::string& address, std::string_view xml,
                                             bool isPlainForm);
};

}  // namespace platform
