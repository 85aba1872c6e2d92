#include "platform/data/XmlElement.h"
#include "platform/template/Classes.h"
#include "platform/template/Description.h"
#include "platform/template/Templates.h"

namespace platform {

std::shared_ptr<SceneObject> Templates::Plain(const std::string& address, std::string_view className) {
    if (!Classes::Find(className)) return nullptr;
    XmlElement root("Object");
    root.SetAttribute("name", address.substr(address.rfind('/') + 1)).SetAttribute("size", "1080,1920");
    root.Add(std::string(className));
    const std::shared_ptr<SceneObject> probe = Parse(address, root.Write());
    return probe;
}

}  // namespace platform
